// A caught exception no longer knows where it was thrown. So every throw notes its callers first.
#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>

#include <array>
#include <cstdlib>
#include <string>

#include "engine/loop.h"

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

std::string engine::lastTrace() {
  std::string text;
  for (int i = 1; i < last.count; i++) {  // the first is the throw itself
    Dl_info info{};
    dladdr(last.callers[std::size_t(i)], &info);
    if (!info.dli_sname) continue;
    int failed = 0;
    char* name = abi::__cxa_demangle(info.dli_sname, nullptr, nullptr, &failed);
    text += failed ? info.dli_sname : name;
    text += '\n';
    std::free(name);
  }
  return text;
}
