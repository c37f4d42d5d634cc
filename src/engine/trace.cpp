// A caught exception no longer knows where it was thrown. So every throw notes its callers first.
#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>

#include <array>
#include <cstdlib>
#include <string>

#include "engine/trace.h"

namespace {
struct Trace {
  std::array<void*, 32> callers;
  int count = 0;
};
thread_local Trace last;
}

// Clang knows this function from the start, and by another type.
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
  for (int i = 1; i < last.count; i++)  // the first is the throw itself
    if (const std::string name = functionAt(last.callers[std::size_t(i)]); !name.empty()) text += name + '\n';
  return text;
}

std::string_view nameIn(std::string_view signature) {
  // A std::function names its own type first, then what it calls.
  if (const auto called = signature.find("), "); signature.starts_with("std::_Function_handler<"))
    signature.remove_prefix(called + 3);
  std::size_t start = 0;
  int depth = 0;  // within the arguments of templates
  for (std::size_t i = 0; i < signature.size(); i++) {
    const char c = signature[i];
    if (c == '<') depth++;
    if (c == '>') depth--;
    if (depth > 0) continue;
    if (c == ' ') start = i + 1;
    if (c != '(') continue;
    if (!signature.substr(i).starts_with("(anonymous")) return signature.substr(start, i - start);
    i = signature.find(')', i);
  }
  return signature.substr(start);
}

}
