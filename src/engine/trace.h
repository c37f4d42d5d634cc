// Names of functions, for the log and for whoever looks into a running game.
#pragma once
#include <filesystem>
#include <string>
#include <string_view>

namespace engine {

std::string lastTrace();             // where the last exception of this thread was thrown
std::string functionAt(void* code);  // with its parameters; empty: it has no name outside its file
// "void app::Game::start(int)" is app::Game::start; what runs in a lambda belongs to the function around it.
std::string_view nameIn(std::string_view signature);
// From now on a crash leaves this file: the version, the signal and the functions it came from, a line each.
void noteCrashes(const std::filesystem::path& file, std::string_view version);
// Who is to blame: the nearest function on the way here that isn't in this namespace ("data::").
std::string callerOutside(std::string_view space);

}
