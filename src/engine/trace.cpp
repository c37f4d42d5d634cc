// A caught exception doesn't know where it was thrown. So this file replaces __cxa_throw, which then notes
// the callers at each throw.
#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>
#include <fcntl.h>
#include <unistd.h>

#include <array>
#include <charconv>
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <string>

#include "engine/trace.h"

namespace {
struct Trace {
  std::array<void*, 32> callers;
  int count = 0;
};
thread_local Trace last;

// Allocated in advance, because a crashed program can't rely on its heap.
std::array<char, 4096> crashFile;
std::array<char, 64> crashHead, crashBuild;
std::array<char, 64 << 10> crashStack;  // an alternative stack, because the usual one may have overflowed

// The id that the linker gave this build, in hexadecimal digits. It is in the first page of the program.
std::string buildId() {
  Dl_info program{};
  dladdr(crashFile.data(), &program);
  const std::string_view page(static_cast<const char*>(program.dli_fbase), 4096);
  const auto note = page.find({"\3\0\0\0GNU", 8});  // type and name of the note; its length comes before them
  std::string id;
  if (note != page.npos)
    for (const unsigned char byte : page.substr(note + 8, std::size_t(page[note - 4])))
      for (const int digit : {byte / 16, byte % 16}) id += "0123456789abcdef"[digit];
  return id;
}

void crashed(int signal) {
  const int file = open(crashFile.data(), O_WRONLY | O_CREAT | O_TRUNC, 0600);
  const auto write = [file](const auto&... texts) {
    for (const std::string_view text : {std::string_view(texts)..., std::string_view("\n")})
      if (::write(file, text.data(), text.size()) < 0) return;
  };
  if (file >= 0) {
    write(crashHead.data());
    const char* name = sigdescr_np(signal);
    write(name ? name : "Unknown signal");
    write("Build ", crashBuild.data());
    std::array<void*, 32> callers;
    const int count = backtrace(callers.data(), int(callers.size()));
    for (int i = 2; i < count; ++i) {  // the first two are this function and the signal frame
      // A call returns to the next instruction, which may belong to another function.
      const char* code = static_cast<const char*>(callers[std::size_t(i)]) - (i > 2);
      Dl_info found{};
      dladdr(code, &found);
      std::array<char, 17> offset{};
      std::to_chars(offset.begin(), offset.end(), code - static_cast<const char*>(found.dli_fbase), 16);
      const std::string_view module = found.dli_fname ? found.dli_fname : "";
      write(module.substr(module.rfind('/') + 1), "+0x", offset.data(), " ",
            found.dli_sname ? found.dli_sname : "");
    }
    close(file);
  }
  raise(signal);  // the default action ends the program
}
}

void engine::noteCrashes(const std::filesystem::path& file, std::string_view version) {
#ifdef __SANITIZE_ADDRESS__
  return;  // the sanitizer reports more
#endif
  file.string().copy(crashFile.data(), crashFile.size() - 1);
  version.copy(crashHead.data(), crashHead.size() - 1);
  buildId().copy(crashBuild.data(), crashBuild.size() - 1);
  std::array<void*, 1> first;
  backtrace(first.data(), 1);  // loads libraries now, which isn't safe in a crash
  stack_t stack{};
  stack.ss_sp = crashStack.data();
  stack.ss_size = crashStack.size();
  sigaltstack(&stack, nullptr);
  struct sigaction action{};
  action.sa_handler = crashed;
  action.sa_flags = int(SA_RESETHAND) | SA_ONSTACK | SA_NODEFER;
  for (const int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT}) sigaction(signal, &action, nullptr);
}

// Clang accepts only the types with which <cxxabi.h> declares this function.
#ifdef __clang__
extern "C" void __cxa_throw(void* object, std::type_info* type, void (*destroy)(void*)) {
#else
extern "C" [[noreturn]] void __cxa_throw(void* object, void* type, void (*destroy)(void*)) {
#endif
  using Throw = void (*)(void*, void*, void (*)(void*));
  static const auto next = reinterpret_cast<Throw>(dlsym(RTLD_NEXT, "__cxa_throw"));
  last.count = backtrace(last.callers.data(), int(last.callers.size()));
  next(object, type, destroy);
  std::abort();
}

namespace engine {

std::string functionAt(void* code) {
  Dl_info info{};
  dladdr(code, &info);
  if (!info.dli_sname) return {};
  int failed = 0;
  char* name = abi::__cxa_demangle(info.dli_sname, nullptr, nullptr, &failed);
  std::string text = failed ? info.dli_sname : name;
  std::free(name);
  return text;
}

std::string lastTrace() {
  std::string text;
  for (int i = 1; i < last.count; ++i)  // the first one is __cxa_throw itself
    if (const std::string name = functionAt(last.callers[std::size_t(i)]); !name.empty()) text += name + '\n';
  return text;
}

std::string callerOutside(std::string_view space) {
  std::array<void*, 32> callers;
  const int count = backtrace(callers.data(), int(callers.size()));
  for (int i = 0; i < count; ++i) {
    const std::string signature = functionAt(callers[std::size_t(i)]);
    const std::string_view name = nameIn(signature);
    if (name.empty() || name.ends_with("backtrace") || name.starts_with("engine::callerOutside")) continue;
    if (!name.starts_with(space) && !name.starts_with("std::")) return std::string(name);
  }
  return "?";
}

std::string_view nameIn(std::string_view signature) {
  // The signature of a std::function begins with its own type; the called function comes after that.
  if (const auto called = signature.find("), "); signature.starts_with("std::_Function_handler<"))
    signature.remove_prefix(called + 3);
  std::size_t start = 0;
  int depth = 0;  // of nested template arguments
  for (std::size_t i = 0; i < signature.size(); ++i) {
    const char c = signature[i];
    if (c == '<') ++depth;
    if (c == '>') --depth;
    if (depth > 0) continue;
    if (c == ' ') start = i + 1;
    if (c != '(') continue;
    if (!signature.substr(i).starts_with("(anonymous")) return signature.substr(start, i - start);
    i = signature.find(')', i);
  }
  return signature.substr(start);
}

}
