// The HTTP server, built on libmicrohttpd.
//
// One thread serves all connections. Worker threads get only complete requests, and the kernel sends files.
// So a client that sends half a request or reads slowly (a "slowloris" attack) occupies a socket, but no
// thread. When sockets or memory run out, slow clients are disconnected.
#pragma once
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

namespace server {

struct HttpRequest {
  std::string method, path, address;           // "GET", "/ping.txt", "192.168.0.7"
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
    std::size_t connections = 4000;  // if there are more, the oldest that no worker handles is closed
    std::size_t header = 16 << 10;   // bytes
    std::size_t body = 24 << 20;     // a backup of 8 MB in which every byte is URL-encoded
    std::size_t held = 64 << 20;     // bytes of requests and responses in memory, of all connections
    int seconds = 10;                // to send a short request, and to read its response
    std::size_t slowest = 20 << 10;  // bytes a second; long bodies and files get more time, at this rate
  };

  // `handler` is called on the worker threads, on several at once. Port 0: any free one. Throws
  // std::runtime_error if the port is taken.
  HttpServer(const std::string& host, int port, int workers, const Limits&,
             std::function<HttpResponse(HttpRequest&)> handler);
  ~HttpServer();  // waits for complete requests to be answered

  int port() const;

 private:
  struct Inner;
  std::unique_ptr<Inner> inner;
};

// This machine's IPv4 address in the local network. Empty: there is none.
std::string localNetworkAddress();

}
