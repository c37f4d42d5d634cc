// Stack traces: names of functions for the log, crash reports and diagnostics.
#pragma once
#include <filesystem>
#include <string>
#include <string_view>

namespace engine {

std::string lastTrace();  // callers of the last throw on this thread
// The function at this address, with parameters. Empty if its name is unknown, as for functions that are
// local to a file.
std::string functionAt(void* code);
// "void app::Game::start(int)" becomes app::Game::start. Code in a lambda belongs to the function around it.
std::string_view nameIn(std::string_view signature);
// From now on a crash writes this file: the version, the signal, the build id, and the callers, one a line:
// the offset in the program, for addr2line, and the function's name, unless it is local to a file.
void noteCrashes(const std::filesystem::path& file, std::string_view version);
// `space` is a namespace, such as "player::". Returns the nearest caller outside it.
std::string callerOutside(std::string_view space);

}
