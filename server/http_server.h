// The HTTP server, built on libmicrohttpd.
//
// One thread serves all connections, and also sends files. Worker threads get only complete requests. So a
// client that sends half a request or reads slowly (a "slowloris" attack) occupies a socket, but no thread.
#pragma once
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

namespace server {

struct HttpRequest {
  std::string method, path;
  std::string address;                         // IP address of the client, not of a reverse proxy
  std::map<std::string, std::string> headers;  // names in lower case
  std::string body;                            // as received, not decompressed
};
struct HttpResponse {
  int status = 200;
  std::string text = {};
  std::filesystem::path file = {};  // sent instead of `text`
};

class HttpServer {
 public:
  struct Limits {
    // If there are more, the server closes the oldest connection that isn't waiting for `handler`.
    std::size_t connections = 4000;
    std::size_t header = 16 << 10;  // bytes
    std::size_t body = 24 << 20;    // a backup of 8 MB in which every byte is URL-encoded
    // Bytes of request bodies and response texts in memory. If there are more, the server closes the oldest
    // connections.
    std::size_t held = 64 << 20;
    int seconds = 10;  // a client that neither sends nor reads anything for so long is disconnected
  };

  // `handler` is called on the worker threads, on several at once. Port 0: any free one. Throws
  // std::runtime_error if the port is taken. With a certificate (certificate.h), the server speaks HTTPS.
  HttpServer(const std::string& host, int port, int workers, const Limits&,
             std::function<HttpResponse(HttpRequest&)> handler, const std::string& certificate = "");
  ~HttpServer();  // waits for running requests; their clients may get no response

  int port() const;

 private:
  struct Inner;
  std::unique_ptr<Inner> inner;
};

// The IPv4 address of this machine's first active network interface, except loopback. Empty: there is none.
std::string localNetworkAddress();

}
