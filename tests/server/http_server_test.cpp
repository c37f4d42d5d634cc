/*
 * Talks to the HTTP server over real loopback sockets: a test sends the raw text of a request and
 * looks for an expected piece in whatever comes back before the connection ends. The fixture
 * starts one server, whose handler reports the method and the size of the body, or returns a large
 * file for one path. Tests that need another handler or a smaller limit start a second server and
 * pass its port to the same helpers. Clients and server share one process, which matters wherever
 * memory or descriptors are counted.
 */
#include "server/http_server.h"

#include <gtest/gtest.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <chrono>
#include <fstream>
#include <future>
#include <thread>

#include "engine/files.h"
#include "server/sockets.h"

namespace {

using server::HttpServer, server::Socket;

struct HttpServerTest : testing::Test {
  static void SetUpTestSuite() { server::raiseFileLimit(); }
  // Port 0 selects the fixture's own server. The connection belongs to the returned socket, so a
  // test keeps a client idle by holding on to it. MSG_NOSIGNAL turns a connection that the server
  // has already closed into a failed send, where SIGPIPE would end the test process.
  Socket say(const std::string& text, int port = 0) const {
    Socket socket(::socket(AF_INET, SOCK_STREAM, 0));
    sockaddr_in at{.sin_family = AF_INET, .sin_port = htons(std::uint16_t(port ? port : http.port()))};
    at.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    EXPECT_EQ(connect(socket, reinterpret_cast<sockaddr*>(&at), sizeof at), 0);
    send(socket, text.data(), text.size(), MSG_NOSIGNAL);
    return socket;
  }
  std::string ask(const std::string& text, int port = 0) const {
    const Socket socket = say(text, port);
    std::string answer;
    char part[1 << 14];
    // Reads until recv returns 0, because the server has closed the connection, or -1 after an
    // error. A connection that stayed open after the answer would block here.
    for (ssize_t count = 0; (count = recv(socket, part, sizeof part, 0)) > 0;)
      answer.append(part, std::size_t(count));
    return answer;
  }

  static constexpr std::size_t LARGE = 3 << 20;
  // The process id keeps test processes that run at the same time from sharing a file.
  const std::filesystem::path picture =
      std::filesystem::temp_directory_path() / ("http-test-" + std::to_string(getpid()));
  // Members are initialised in the order of their declaration, so the file is written before the
  // server below starts.
  const bool isThere = engine::writeFile(picture, std::string(LARGE, 'x'));
  // With port 0, the system picks a free port, which port() then reports.
  HttpServer http{
      "127.0.0.1", 0, 2, {}, [this](server::HttpRequest& request) {
        if (request.path == "/picture") return server::HttpResponse{.file = picture};
        return server::HttpResponse{.text = request.method + ' ' + std::to_string(request.body.size())};
      }};
  ~HttpServerTest() override { std::filesystem::remove(picture); }
};

TEST_F(HttpServerTest, PassesRequestsOnUnchanged) {
  using namespace std::string_literals;
  // The suffix s keeps the zero bytes. Without it, the string would end at the first of them. The
  // answer "POST 29" shows that the handler gets the 29 packed bytes, not the unpacked text.
  const std::string packed =  // gzip of a thousand letters
      "\x1f\x8b\x08\x00\x00\x00\x00\x00\x02\x03\x4b\x4c\x1c\x05\xa3\x60\x14\x0c\x77\x00\x00\x03\xda\x38\x9a\xe8\x03\x00\x00"s;
  const std::string start = " / HTTP/1.1\r\nHost: x\r\n", end = "\r\n\r\n";
  // Builds 201 ranges that each cover the whole file. A server that honoured them all would send
  // about 603 MiB, while the limit at the end leaves room for one copy of 3 MiB and the headers.
  std::string parts = "Range: bytes=0-";
  for (int i = 0; i < 200; ++i) parts += ",0-";
  // The length 25165825 is one byte more than 24 MiB. It must be refused on the strength of the
  // header, since no body follows. The long header line has 17 KiB.
  const struct {
    std::string request;
    const char* answer;
  } cases[] = {
      {"GET" + start + end, "GET 0"},
      {"POST" + start + "Content-Encoding: gzip\r\nContent-Length: 29" + end + packed, "POST 29"},
      {"POST" + start + "Content-Length: 25165825" + end, "HTTP/1.1 413"},
      {"POST" + start + "Transfer-Encoding: chunked" + end, "HTTP/1.1 411"},
      {"GET" + start + "Long: " + std::string(17 << 10, 'x') + end, "HTTP/1.1 431"},
  };
  for (const auto& c : cases) EXPECT_NE(ask(c.request).find(c.answer), std::string::npos) << c.answer;
  EXPECT_LE(ask("GET /picture HTTP/1.1\r\nHost: x\r\n" + parts + end).size(), LARGE + 1000);
}

// Two requests from one address wait in the handler for up to 20 seconds. The request from the
// other address must be answered within 15, so it can't have waited for them to finish. Setting
// the promise at the end releases them early; the future is shared because both wait on it.
TEST_F(HttpServerTest, LetsNoClientOccupyAllWorkers) {
  std::promise<void> end;
  const HttpServer two{
      "127.0.0.1", 0, 2, {}, [&, ended = end.get_future().share()](server::HttpRequest& request) {
        if (request.address == "10.0.0.1") ended.wait_for(std::chrono::seconds(20));
        return server::HttpResponse{.text = request.address};
      }};
  const auto from = [](const std::string& address) {  // as a reverse proxy passes it on
    return "GET / HTTP/1.1\r\nHost: x\r\nX-Real-IP: " + address + "\r\n\r\n";
  };
  const Socket slow[] = {say(from("10.0.0.1"), two.port()), say(from("10.0.0.1"), two.port())};
  const auto start = std::chrono::steady_clock::now();
  EXPECT_NE(ask(from("10.0.0.2"), two.port()).find("10.0.0.2"), std::string::npos);
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(15));
  end.set_value();
}

// The file counts in pages. The second number is the resident part, so the first is read just to
// get past it.
long memory() {  // bytes in use
  long all = 0, resident = 0;
  std::ifstream("/proc/self/statm") >> all >> resident;
  return resident * sysconf(_SC_PAGESIZE);
}

// Silent clients, clients that send half a request, and clients that don't read the response.
TEST_F(HttpServerTest, AnswersWhileManyClientsAreIdle) {
  const long before = memory();
  std::vector<Socket> idle;
  // Each connection takes two descriptors, because both ends are in this process. With a limit of
  // 1024, 128 silent clients and 32 that request the picture need 320.
  const std::size_t silent = std::min<std::size_t>(2000, server::maxOpenFiles() / 8);
  for (std::size_t i = 0; i < silent; ++i)
    idle.push_back(say(i % 2 ? "POST / HTTP/1.1\r\nHost: x\r\nContent-Length: 100\r\n\r\nid=" : ""));
  for (std::size_t i = 0; i < silent / 4; ++i)
    idle.push_back(say("GET /picture HTTP/1.1\r\nHost: x\r\n\r\n"));
  const auto start = std::chrono::steady_clock::now();
  for (int i = 0; i < 20; ++i)
    EXPECT_NE(ask("GET / HTTP/1.1\r\nHost: x\r\n\r\n").find("GET 0"), std::string::npos);
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::minutes(1))
      << "the server must answer while the idle clients are still connected";
  // With 2000 silent clients, 500 more request 3 MiB each and read nothing. One copy of the file
  // for each of them would take 1500 MiB.
  EXPECT_LT(memory() - before, 100 << 20);
}

// When memory is short, the server disconnects clients that have stopped sending, not the client with the
// largest request.
TEST_F(HttpServerTest, AcceptsALargeRequestWhileOthersStall) {
  // The seven stalled uploads send 980,000 of the 1,048,576 bytes allowed here, so another 600,000
  // don't fit until some of them are dropped. Each announces 200,000 bytes but stops at 140,000,
  // and so stays incomplete.
  const HttpServer small{"127.0.0.1", 0, 2, {.held = 1 << 20}, [](server::HttpRequest& request) {
                           return server::HttpResponse{.text = std::to_string(request.body.size())};
                         }};
  const auto upload = [](std::size_t length, std::size_t sent) {
    return "POST / HTTP/1.1\r\nHost: x\r\nContent-Length: " + std::to_string(length) + "\r\n\r\n" +
           std::string(sent, 'x');
  };
  std::vector<Socket> stalled;
  for (int i = 0; i < 7; ++i) stalled.push_back(say(upload(200'000, 140'000), small.port()));
  // Gives the server time to take in the stalled uploads before the large one arrives.
  std::this_thread::sleep_for(std::chrono::milliseconds(300));
  EXPECT_NE(ask(upload(600'000, 600'000), small.port()).find("600000"), std::string::npos);
  char byte = 0;
  // The result 0 means that the server closed the connection, ECONNRESET that it was reset.
  // MSG_DONTWAIT makes a connection that is still open fail the check at once, where a plain recv
  // would hang.
  EXPECT_TRUE(recv(stalled[0], &byte, 1, MSG_DONTWAIT) == 0 || errno == ECONNRESET)
      << "the server must have disconnected the oldest of them";
}

}
