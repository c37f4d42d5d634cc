// Where requests come in and answers go out. One thread looks after all connections; workers get only what
// has arrived whole, and files go from the disk to the socket. So whoever sends half a request, or doesn't
// read his answer, costs a socket and holds up nobody.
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
  std::map<std::string, std::string> headers;  // their names in small letters
  std::string body;                            // as it was sent: nothing is unpacked
};
struct HttpResponse {
  int status = 200;
  std::string text = {};
  std::filesystem::path file = {};  // goes out instead of the text
};

class HttpServer {
 public:
  struct Limits {
    std::size_t connections = 4000;  // beyond it the oldest is closed
    std::size_t header = 16 << 10;   // bytes
    std::size_t body = 24 << 20;     // a backup of 8 MB, every byte of it escaped
    std::size_t held = 64 << 20;     // what has not come whole, and answers that wait for their readers
    int seconds = 10;                // for a request of usual length, and for its answer
    std::size_t slowest = 20 << 10;  // bytes a second: longer ones get more time
  };

  // The workers call `handler`, several at once. Throws std::runtime_error when the port is taken. Port 0: any
  // free one.
  HttpServer(const std::string& host, int port, int workers, const Limits&,
             std::function<HttpResponse(HttpRequest&)> handler);
  ~HttpServer();  // lets requests end that have come whole

  int port() const;

 private:
  struct Inner;
  std::unique_ptr<Inner> inner;
};

// The machine's own address for others of its network; empty: it has none.
std::string localNetworkAddress();

}
