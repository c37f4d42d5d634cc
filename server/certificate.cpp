#include "server/certificate.h"

#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/x509.h>

#include <memory>
#include <stdexcept>

#include "engine/files.h"

namespace server {

namespace {

using Key = std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)>;
using Certificate = std::unique_ptr<X509, decltype(&X509_free)>;
using Bytes = std::unique_ptr<BIO, decltype(&BIO_free)>;

std::string newCertificate() {
  constexpr long CENTURY = 100L * 365 * 24 * 60 * 60;  // games check only the key, not the date
  const Key key(EVP_EC_gen("P-256"), EVP_PKEY_free);
  const Certificate certificate(X509_new(), X509_free);
  const Bytes pem(BIO_new(BIO_s_mem()), BIO_free);
  X509_gmtime_adj(X509_getm_notBefore(certificate.get()), 0);
  X509_gmtime_adj(X509_getm_notAfter(certificate.get()), CENTURY);
  X509_set_pubkey(certificate.get(), key.get());
  if (!X509_sign(certificate.get(), key.get(), EVP_sha256()) ||
      !PEM_write_bio_PrivateKey(pem.get(), key.get(), nullptr, nullptr, 0, nullptr, nullptr) ||
      !PEM_write_bio_X509(pem.get(), certificate.get()))
    throw std::runtime_error("Can't make a key for HTTPS");
  char* text = nullptr;
  const long length = BIO_get_mem_data(pem.get(), &text);
  return {text, std::size_t(length)};
}

}

std::string certificateIn(const std::filesystem::path& file, bool isNeeded) {
  if (!std::filesystem::exists(file)) {
    if (!isNeeded) return "";
    if (!engine::writePrivateFile(file, newCertificate()))
      throw std::runtime_error("Can't write " + file.string());
  }
  const auto certificate = engine::readFile(file);
  if (!certificate || certificate->empty()) throw std::runtime_error("Can't read " + file.string());
  return *certificate;
}

std::string fingerprint(const std::string& certificate) {
  const auto pem = [&] {
    return Bytes(BIO_new_mem_buf(certificate.data(), int(certificate.size())), BIO_free);
  };
  const Key key(PEM_read_bio_PrivateKey(pem().get(), nullptr, nullptr, nullptr), EVP_PKEY_free);
  const Certificate own(PEM_read_bio_X509(pem().get(), nullptr, nullptr, nullptr), X509_free);
  unsigned char* bytes = nullptr;
  const int length =
      key && own && X509_check_private_key(own.get(), key.get()) ? i2d_PUBKEY(key.get(), &bytes) : 0;
  if (length <= 0)
    throw std::runtime_error(
        "https.pem doesn't hold a private key and its certificate. Put the old file back. If it is lost, delete this "
        "one, and give all players the new access.json");
  unsigned char digest[32], text[45];  // SHA-256, also as base64
  EVP_Digest(bytes, std::size_t(length), digest, nullptr, EVP_sha256(), nullptr);
  OPENSSL_free(bytes);
  EVP_EncodeBlock(text, digest, sizeof digest);
  return "sha256//" + std::string(reinterpret_cast<const char*>(text));
}

}
