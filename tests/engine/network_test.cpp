// The real HTTP client and sockets, against a server in this process.
#include <gtest/gtest.h>
#include <httplib.h>

#include <thread>

#include "engine/devices.h"
#include "engine/files.h"

using namespace engine;

// Each test gets its own server on a thread, a new client and a folder named after the process.
// The folder isn't created here; it appears when a test writes its first file.
struct Network : testing::Test {
  httplib::Server server;
  std::thread thread;
  int port = 0;
  std::filesystem::path folder =
      std::filesystem::temp_directory_path() / ("engine-net-" + std::to_string(getpid()));
  std::unique_ptr<HttpTransport> http = makeHttp();

  void SetUp() override {
    server.Get("/hello", [](const httplib::Request& r, httplib::Response& a) {
      a.body = "hi " + r.get_header_value("Who");
    });
    server.Post("/echo", [](const httplib::Request& r, httplib::Response& a) { a.body = r.body; });
    // Binding before the thread starts makes the port known to url() at once. The system picks a
    // free one, so parallel runs don't collide.
    port = server.bind_to_any_port("127.0.0.1");
    thread = std::thread([this] { server.listen_after_bind(); });
    while (!server.is_running()) std::this_thread::yield();
  }
  void TearDown() override {
    http.reset();  // closes the connections; the server would wait for them
    server.stop();
    thread.join();
    std::filesystem::remove_all(folder);
  }
  std::string url(std::string path) { return "http://127.0.0.1:" + std::to_string(port) + path; }

  // Polls for about five seconds until the request is finished, which a part of 1 marks. Progress
  // reports and answers to other requests are dropped, so only one request may be under way. The
  // status of -1 differs from the 0 of a failed connection.
  HttpAnswer ask(HttpRequest request) {
    const int wanted = http->start(request);
    for (int i = 0; i < 5000; ++i) {
      int id = 0;
      double part = 0;
      HttpAnswer answer;
      while (http->next(id, part, answer))
        if (id == wanted && part == 1) return answer;
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return {-1, "", "never answered"};
  }
};

TEST_F(Network, AnswersRequests) {
  EXPECT_EQ(ask({.url = url("/hello"), .headers = {{"Who", "you"}}}).body, "hi you");
  const std::string text = "a=1&b=\xc3\xa4";
  EXPECT_EQ(ask({.url = url("/echo"), .method = "POST", .body = text}).body, text);
  EXPECT_EQ(ask({.url = url("/missing")}).status, 404);
  const auto none = ask({.url = "http://127.0.0.1:1/"});
  EXPECT_EQ(none.status, 0);
  EXPECT_NE(none.error, "");
  EXPECT_NE(ask({.url = "file:///etc/hostname"}).error, "");
}

// A failed download must leave the old file untouched. Without a "Who" header the server answers
// "hi ", and that text is then uploaded again. The single entry in the folder at the end proves
// that no temporary file was left.
TEST_F(Network, SavesWholeFilesOnly) {
  const auto file = folder / "got";
  writeFile(file, "old");
  EXPECT_EQ(ask({.url = url("/missing"), .saveTo = file}).status, 404);
  EXPECT_EQ(readFile(file), "old");
  EXPECT_EQ(ask({.url = url("/hello"), .saveTo = file}).status, 200);
  EXPECT_EQ(readFile(file), "hi ");
  EXPECT_EQ(ask({.url = url("/echo"), .upload = file}).body, "hi ");
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder), {}), 1);
}

TEST_F(Network, ConnectsSockets) {
  const auto sockets = makeSockets();
  const auto wait = [](auto until) {
    for (int i = 0; i < 5000 && !until(); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(1));
  };
  // Connecting doesn't block: both sockets count as open until the attempt to reach port 1 has
  // failed.
  auto socket = sockets->connect("127.0.0.1", port), nobody = sockets->connect("127.0.0.1", 1);
  EXPECT_EQ(sockets->openCount(), 2);
  wait([&] { return socket->state() != Socket::connecting && nobody->state() != Socket::connecting; });
  EXPECT_EQ(nobody->state(), Socket::closed);
  // With HTTP/1.0 the server closes the connection after its answer, so the closed state marks the
  // end of the text.
  ASSERT_TRUE(socket->write("GET /hello HTTP/1.0\r\nWho: me\r\n\r\n"));
  std::string got;
  // Reads before it looks at the state, in each round, so the text that came with the close isn't
  // lost.
  wait([&] { return got += socket->read(), socket->state() == Socket::closed; });
  EXPECT_EQ(socket->state(), Socket::closed);
  EXPECT_TRUE(got.ends_with("hi me"));
}
