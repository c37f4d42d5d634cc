#include <curl/curl.h>

#include <algorithm>
#include <cerrno>
#include <cmath>
#include <cstdio>
#include <deque>

#include "engine/devices.h"

namespace engine {

namespace {

// In bytes. Answers that are saved to a file have another limit.
constexpr std::size_t LONGEST_ANSWER = std::size_t(64) << 20;
constexpr int REDIRECTS = 5;

#ifdef GAME_SANITIZE
// Sanitizer builds delay answers by this many calls of next(). So callbacks run later, and the sanitizer
// reports those that use an object deleted in the meantime.
constexpr int ON_THE_WAY = 12;
#else
constexpr int ON_THE_WAY = 0;
#endif

struct Transfer {
  int id = 0;
  HttpRequest request;
  HttpAnswer answer;
  CURL* curl = nullptr;
  curl_slist* headers = nullptr;
  std::FILE *save = nullptr, *upload = nullptr;
  std::uint64_t saved = 0;        // bytes
  double part = 0, reported = 0;  // progress, 0 to 1

  ~Transfer() {
    curl_easy_cleanup(curl);
    curl_slist_free_all(headers);
    if (upload) std::fclose(upload);
    if (save) {  // not finished: delete the partial file
      std::fclose(save);
      std::error_code error;
      std::filesystem::remove(partial(), error);
    }
  }
  std::filesystem::path partial() const {
    auto path = request.saveTo;
    return path += ".part";
  }
};

std::size_t receive(char* bytes, std::size_t, std::size_t count, void* to) {
  auto& transfer = *static_cast<Transfer*>(to);
  if (transfer.save) {
    transfer.saved += count;
    return transfer.saved <= transfer.request.largest ? std::fwrite(bytes, 1, count, transfer.save) : 0;
  }
  if (transfer.answer.body.size() + count > LONGEST_ANSWER) return 0;
  transfer.answer.body.append(bytes, count);
  return count;
}

int progressed(void* of, curl_off_t down, curl_off_t downNow, curl_off_t up, curl_off_t upNow) {
  auto& transfer = *static_cast<Transfer*>(of);
  const auto [all, now] = transfer.upload ? std::pair(up, upNow) : std::pair(down, downNow);
  if (all > 0) transfer.part = std::min(double(now) / double(all), 0.999);
  return 0;
}

class CurlHttp : public HttpTransport {
 public:
  CurlHttp() {
    curl_global_init(CURL_GLOBAL_DEFAULT);
    multi = curl_multi_init();
  }
  ~CurlHttp() override {
    for (auto& [id, transfer] : transfers) curl_multi_remove_handle(multi, transfer->curl);
    transfers.clear();
    curl_multi_cleanup(multi);
    curl_global_cleanup();
  }

  int start(const HttpRequest& request) override {
    auto transfer = std::make_unique<Transfer>();
    Transfer& t = *transfer;
    t.id = ++lastId;
    t.request = request;
    t.curl = curl_easy_init();
    const auto set = [&](CURLoption option, auto value) { curl_easy_setopt(t.curl, option, value); };
    set(CURLOPT_URL, t.request.url.c_str());
    set(CURLOPT_PROTOCOLS_STR, "http,https");
    set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
    set(CURLOPT_FOLLOWLOCATION, 1L);
    set(CURLOPT_MAXREDIRS, long(REDIRECTS));
    set(CURLOPT_NOSIGNAL, 1L);
    // Curl takes the proxy from variables like http_proxy. It couldn't reach the server inside the game.
    if (t.request.url.find("://127.0.0.1:") != t.request.url.npos) set(CURLOPT_PROXY, "");
    // Otherwise curl waits for a dead name server, and the game hangs for half a minute.
    set(CURLOPT_QUICK_EXIT, 1L);
    // Curl remembers the authorities' certificates only if they come from one file. With a folder, it would read
    // them again for each request, and the game would stand still meanwhile.
    if (curl_version_info(CURLVERSION_NOW)->cainfo) set(CURLOPT_CAPATH, nullptr);
    if (!t.request.fingerprint.empty()) {
      set(CURLOPT_PINNEDPUBLICKEY, t.request.fingerprint.c_str());
      set(CURLOPT_SSL_VERIFYPEER, 0L);
      set(CURLOPT_SSL_VERIFYHOST, 0L);
      set(CURLOPT_CAINFO, nullptr);  // otherwise curl reads all authorities' certificates for each request
    }
    set(CURLOPT_ACCEPT_ENCODING, "");
    set(CURLOPT_TIMEOUT_MS, long(t.request.limit));
    set(CURLOPT_CONNECTTIMEOUT_MS, long(std::min(t.request.limit, 10000.0)));
    set(CURLOPT_WRITEFUNCTION, receive);
    set(CURLOPT_WRITEDATA, &t);
    set(CURLOPT_NOPROGRESS, 0L);
    set(CURLOPT_XFERINFOFUNCTION, progressed);
    set(CURLOPT_XFERINFODATA, &t);
    set(CURLOPT_PRIVATE, &t);
    for (const auto& [name, value] : t.request.headers)
      t.headers = curl_slist_append(t.headers, (name + ": " + value).c_str());
    // Removes curl's Expect header, because curl waits a second for servers that ignore this header.
    t.headers = curl_slist_append(t.headers, "Expect:");
    set(CURLOPT_HTTPHEADER, t.headers);
    if (!t.request.upload.empty()) {
      t.upload = std::fopen(t.request.upload.c_str(), "rb");
      std::error_code error;
      set(CURLOPT_UPLOAD, 1L);
      set(CURLOPT_READDATA, t.upload);
      set(CURLOPT_INFILESIZE_LARGE, curl_off_t(std::filesystem::file_size(t.request.upload, error)));
      set(CURLOPT_CUSTOMREQUEST, t.request.method == "GET" ? "POST" : t.request.method.c_str());
    } else if (t.request.method != "GET") {
      set(CURLOPT_POSTFIELDS, t.request.body.c_str());
      set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(t.request.body.size()));
      set(CURLOPT_CUSTOMREQUEST, t.request.method.c_str());
    }
    if (!t.request.saveTo.empty()) {
      std::error_code error;
      std::filesystem::create_directories(t.request.saveTo.parent_path(), error);
      t.save = std::fopen(t.partial().c_str(), "wb");
    }
    const bool unreadable = !t.request.upload.empty() && !t.upload,
               unwritable = !t.request.saveTo.empty() && !t.save;
    if (unreadable || unwritable) {
      t.answer.error = unreadable ? "the file to send can't be read" : "the file to save can't be written";
      over.push_back({t.id, 0});
    } else {
      curl_multi_add_handle(multi, t.curl);
    }
    transfers[t.id] = std::move(transfer);
    return lastId;
  }

  void cancel(int id) override {
    const auto found = transfers.find(id);
    if (found == transfers.end()) return;
    curl_multi_remove_handle(multi, found->second->curl);
    transfers.erase(found);
  }

  bool next(int& id, double& part, HttpAnswer& answer) override {
    if (transfers.empty()) return false;
    ++looks;
    int running = 0, left = 0;
    curl_multi_perform(multi, &running);
    while (const CURLMsg* message = curl_multi_info_read(multi, &left)) {
      if (message->msg != CURLMSG_DONE) continue;
      Transfer* t = nullptr;
      curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &t);
      long status = 0;
      curl_easy_getinfo(message->easy_handle, CURLINFO_RESPONSE_CODE, &status);
      if (message->data.result == CURLE_OK)
        t->answer.status = int(status);
      else
        t->answer = {0, "", curl_easy_strerror(message->data.result)};
      over.push_back({t->id, looks + ON_THE_WAY});
    }
    if (!over.empty() && over.front().second <= looks) {
      id = over.front().first;
      over.pop_front();
      return finish(id, part, answer);
    }
    for (auto& [number, transfer] : transfers)
      if (transfer->part > transfer->reported) {
        id = number;
        part = transfer->reported = transfer->part;
        return true;
      }
    return false;
  }

  void wait(Ms longest) { curl_multi_poll(multi, nullptr, 0, int(std::ceil(longest)), nullptr); }

 private:
  bool finish(int id, double& part, HttpAnswer& answer) {
    const auto found = transfers.find(id);
    if (found == transfers.end()) return false;
    Transfer& t = *found->second;
    if (t.save) {
      std::error_code error, ignored;
      if (std::fclose(std::exchange(t.save, nullptr)) != 0)  // the disk is full
        error.assign(errno, std::generic_category());
      if (t.answer.status == 200) {
        if (!error) std::filesystem::rename(t.partial(), t.request.saveTo, error);
        if (error) t.answer = {0, "", error.message()};
      }
      std::filesystem::remove(t.partial(), ignored);
    }
    answer = std::move(t.answer);
    part = 1;
    curl_multi_remove_handle(multi, t.curl);
    transfers.erase(found);
    return true;
  }

  CURLM* multi;
  std::map<int, std::unique_ptr<Transfer>> transfers;
  // Finished transfers: the id, and the value that the counter `looks` must reach before next() reports the
  // answer.
  std::deque<std::pair<int, int>> over;
  int lastId = 0, looks = 0;
};

}

void waitForAnswer(HttpTransport& http, Ms longest) { static_cast<CurlHttp&>(http).wait(longest); }
std::unique_ptr<HttpTransport> makeHttp() { return std::make_unique<CurlHttp>(); }

}
