/*
 * Connects the game to a desktop through SDL and POSIX calls. Small objects answer for the time,
 * the log and the dialogs, while free functions find the folders and describe the machine. The
 * folder from findHome() comes first, because HomeLock puts its lock file there and deviceOf()
 * keeps the device id in it. feedFromWindow() empties SDL's event queue and passes the events to
 * App as InputEvents. Key events take a detour through feedKey(), which deals with pasting and
 * full screen itself.
 */
#include "engine/desktop.h"

#include <SDL.h>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/utsname.h>
#include <unistd.h>

#include <cmath>
#include <ctime>
#include <iostream>
#include <random>
#include <sstream>
#include <thread>

#include "engine/files.h"
#include "engine/trace.h"

namespace engine {

Ms RealClock::now() {
  // A steady clock doesn't jump when the date of the system is corrected.
  return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}
std::int64_t RealClock::epoch() { return std::time(nullptr); }
int RealClock::zone(std::int64_t epoch) {
  const std::time_t t = epoch;
  std::tm local{};
  localtime_r(&t, &local);
  // Seconds east of UTC at that moment, including daylight saving time: 3600 for Berlin in winter,
  // 7200 in summer.
  return int(local.tm_gmtoff);
}

void ConsoleLog::write(Level level, std::string_view line, std::source_location where) {
  const char* mark = level == Level::error ? "ERROR: " : level == Level::warning ? "WARNING: " : "";
  if (picture) picture->add(mark + std::string(line));
  if (picture && level != Level::error) return;
  const std::string_view file = where.file_name(), function = nameIn(where.function_name());
  std::ostringstream text;
  // The default precision of 6 digits would turn 1234567.89 ms into 1.23457e+06.
  text.precision(14);
  text << std::round(clock.now() * 100) / 100 << "@../" << file.substr(file.rfind('/') + 1) << " ["
       << where.line() << "] (" << function.substr(function.rfind(':') + 1) << "): \t" << mark << line
       << '\n';
  (level == Level::info ? std::cout : std::cerr) << text.str() << std::flush;
}

void Desktop::openUrl(std::string url) {
  log.write(Level::info, "Open " + url);
  if (!isHidden) SDL_OpenURL(url.c_str());
}
void Desktop::alert(std::string title, std::string text) {
  log.write(Level::info, "Alert: " + title + ": " + text);
  if (!isHidden) SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_INFORMATION, title.c_str(), text.c_str(), nullptr);
}

// --- folders

std::filesystem::path findResources(const std::filesystem::path& fromOption) {
  if (!fromOption.empty()) return fromOption;
  const auto found = folderWith({"assets", "data"});
  return found.empty() ? "." : found;
}

// The option counts first, then XDG_DATA_HOME, then .local/share in the user's home. An empty
// XDG_DATA_HOME counts as missing. A relative path from the option becomes absolute, so that it
// stays valid if the working directory changes.
std::filesystem::path findHome(const std::filesystem::path& fromOption, const std::string& name) {
  if (!fromOption.empty()) return std::filesystem::absolute(fromOption);
  if (const char* data = std::getenv("XDG_DATA_HOME"); data && *data)
    return std::filesystem::path(data) / name;
  const char* home = std::getenv("HOME");
  return std::filesystem::path(home ? home : ".") / ".local/share" / name;
}

// O_CLOEXEC keeps the file out of programs that the game starts. They would otherwise inherit the
// lock and could hold it after the game has ended. If the file can't be opened, `file` is -1 and
// isWritable() returns false.
HomeLock::HomeLock(const std::filesystem::path& home)
    : file(open((home / "lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0644)) {}
HomeLock::~HomeLock() {
  if (file >= 0) close(file);
}
// LOCK_NB makes each try return at once; 30 tries with pauses of 100 ms make up the 3 s. The
// destructor closes the file and so releases the lock, which means the object must live as long as
// the lock is needed.
bool HomeLock::take() const {
  for (int tries = 0; tries < 30; ++tries) {
    if (flock(file, LOCK_EX | LOCK_NB) == 0) return true;
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
  }
  return false;
}

// --- the machine

namespace {

std::string deviceId(const std::filesystem::path& home) {  // 32 hex digits, kept in `home`
  const auto file = home / "device";
  // A file of another length, for example one cut short, is replaced by a new id.
  if (const auto kept = readFile(file); kept && kept->size() == 32) return *kept;
  std::random_device chance;
  std::string seed;
  for (int i = 0; i < 4; ++i) seed += std::to_string(chance());
  const std::string id = md5Hex(seed);
  writeFile(file, id);
  return id;
}

std::string_view setting(const char* name) {
  const char* value = std::getenv(name);
  return value ? value : "";
}

// LANGUAGE holds a list like "de:en"; only its first entry counts. LC_ALL, LC_MESSAGES or LANG holds the
// locale, like "de_AT.UTF-8". If neither names a language, as with "C", the device keeps its default one.
void readLanguage(Device& device) {
  std::string_view home;
  // The first variable with a value wins, in the same order of precedence as in the C library.
  for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"})
    if (home.empty()) home = setting(name);
  std::string_view wanted = home;
  if (const auto list = setting("LANGUAGE"); !list.empty()) wanted = list.substr(0, list.find(':'));
  // The part before the country must have exactly two characters. "de_AT.UTF-8" and "de" pass;
  // "C", "POSIX" and an empty value leave both language and country as they are.
  if (wanted.substr(0, wanted.find_first_of("_.@")).size() != 2) return;
  device.language = std::string(wanted.substr(0, 2));
  const auto countryIn = [](std::string_view name) {
    return name.size() >= 5 && name[2] == '_' ? std::string(name.substr(3, 2)) : "";
  };
  device.country = countryIn(wanted);
  // With LANGUAGE=en and LANG=de_AT, the player reads English and lives in Austria.
  if (device.country.empty()) device.country = countryIn(home);
}

}

Device deviceOf(const std::filesystem::path& home) {
  Device device;
  device.system = SDL_GetPlatform();
  device.model = "desktop";
  device.id = deviceId(home);
  device.hasAppStore = false;
  if (utsname machine; uname(&machine) == 0) {
    device.systemVersion = machine.release;
    device.architecture = machine.machine;
  }
  readLanguage(device);
  return device;
}

// --- the window

namespace {

std::string keyName(SDL_Keycode key) {
  switch (key) {
    case SDLK_ESCAPE:
    case SDLK_AC_BACK:
      return "back";
    case SDLK_MENU:
      return "menu";
    case SDLK_KP_ENTER:
      return "return";
    default:
      break;
  }
  // SDL's names have capitals, so "Left" becomes "left". The Enter key of the keypad gets the same
  // name above as Return gets here.
  std::string name = SDL_GetKeyName(key);
  for (char& c : name) c = char(std::tolower(static_cast<unsigned char>(c)));
  return name;
}

// The text in the clipboard, as one line.
std::string copiedText() {
  char* copied = SDL_GetClipboardText();
  std::string text = copied ? copied : "";
  SDL_free(copied);
  while (!text.empty() && (text.back() == '\n' || text.back() == '\r')) text.pop_back();
  // Carriage returns go first, so that a Windows line end becomes one space and not two.
  std::erase(text, '\r');
  for (char& c : text)
    if (static_cast<unsigned char>(c) < ' ') c = ' ';
  return text;
}

void toggleFullScreen(SDL_Window* window) {
  const bool isFull = SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN_DESKTOP;
  SDL_SetWindowFullscreen(window, isFull ? 0 : SDL_WINDOW_FULLSCREEN_DESKTOP);
}

void feedKey(App& app, const SDL_KeyboardEvent& key) {
  const bool isDown = key.type == SDL_KEYDOWN, isControl = key.keysym.mod & KMOD_CTRL;
  const SDL_Keycode code = key.keysym.sym;
  const auto isLetter = [&](SDL_Keycode letter, SDL_Scancode place) {
    // A Cyrillic or Greek keyboard has another letter on this key.
    return code == letter || (code > 0x7f && key.keysym.scancode == place);
  };
  // Press and release both end here, so the game doesn't see the V or Insert key. Only the press
  // pastes, and an empty clipboard sends nothing.
  if ((isControl && isLetter(SDLK_v, SDL_SCANCODE_V)) ||
      ((key.keysym.mod & KMOD_SHIFT) && code == SDLK_INSERT)) {
    if (std::string text; isDown && !(text = copiedText()).empty())
      app.feed({.kind = InputEvent::text, .name = text});
    return;
  }
  if (code == SDLK_F11 || (code == SDLK_RETURN && (key.keysym.mod & KMOD_ALT))) {
    // A held key sends repeats, and without this check the window would flip back and forth.
    if (isDown && !key.repeat) toggleFullScreen(SDL_GetWindowFromID(key.windowID));
    return;
  }
  const bool isSelectAll = isControl && isLetter(SDLK_a, SDL_SCANCODE_A);
  const std::string name = isSelectAll ? "select all" : keyName(code);
  if (key.repeat && name == "back") return;  // a long press closes only one of the game's windows
  app.feed({.kind = InputEvent::key, .phase = isDown ? Touch::began : Touch::ended, .name = name});
}

}

void feedFromWindow(App& app, const GlScreen& screen, Grid* grid) {
  bool isShortcut = false;  // on a Cyrillic keyboard, Ctrl and a letter also send that letter as a text
  for (SDL_Event e; SDL_PollEvent(&e);) {
    // Turns a mouse position into a touch in units of the stage. Only the beginning is checked
    // against the picture: a drag that leaves it must still send its moves and its end, or the
    // finger would stay down.
    const auto touch = [&](Touch::Phase phase, float x, float y) {
      constexpr float ROUNDED = 1;  // the stage may be that much narrower than the picture
      const Vec at = screen.toUnits(x, y), end{app.stage().width + ROUNDED, app.stage().height + ROUNDED};
      // A click on the black bars beside the picture only activates the window. It gives no order in a battle.
      if (phase == Touch::began && (at.x < 0 || at.y < 0 || at.x > end.x || at.y > end.y)) return;
      app.feed({.kind = InputEvent::touch, .phase = phase, .at = at});
    };
    switch (e.type) {
      case SDL_QUIT:
        app.feed({.kind = InputEvent::quit});
        break;
      case SDL_APP_WILLENTERBACKGROUND:
        app.feed({.kind = InputEvent::suspend});
        break;
      case SDL_APP_DIDENTERFOREGROUND:
        app.feed({.kind = InputEvent::resume});
        break;
      case SDL_WINDOWEVENT:
        if (e.window.event == SDL_WINDOWEVENT_FOCUS_LOST) app.feed({.kind = InputEvent::leave});
        // SDL keeps the screen on. While the window is minimised, the computer may lock it and go to sleep.
        if (e.window.event == SDL_WINDOWEVENT_MINIMIZED) {
          app.feed({.kind = InputEvent::hide});
          SDL_EnableScreenSaver();
        }
        if (e.window.event == SDL_WINDOWEVENT_RESTORED) {
          app.feed({.kind = InputEvent::show});
          SDL_DisableScreenSaver();
        }
        break;
      case SDL_MOUSEBUTTONDOWN:
      case SDL_MOUSEBUTTONUP:
        if (e.button.button == SDL_BUTTON_LEFT)
          touch(e.type == SDL_MOUSEBUTTONDOWN ? Touch::began : Touch::ended, float(e.button.x),
                float(e.button.y));
        break;
      case SDL_MOUSEMOTION:
        if (grid) grid->point(screen.toUnits(float(e.motion.x), float(e.motion.y)));
        // A finger moves only while it touches, so motion counts only with the left button down.
        if (e.motion.state & SDL_BUTTON_LMASK) touch(Touch::moved, float(e.motion.x), float(e.motion.y));
        break;
      case SDL_MOUSEWHEEL: {
        int x = 0, y = 0;
        SDL_GetMouseState(&x, &y);
        // The sign of preciseY is turned, so that positive steps mean down as well as right. The
        // larger direction wins: preciseX 0.2 and preciseY -1.5 give 1.5 steps.
        const float across = e.wheel.preciseX, down = -e.wheel.preciseY;  // a touchpad sends both at once
        app.feed({.kind = InputEvent::wheel,
                  .at = screen.toUnits(float(x), float(y)),
                  .steps = std::abs(across) > std::abs(down) ? across : down});
        break;
      }
      case SDL_KEYDOWN:
      case SDL_KEYUP:
        // Each key event sets the flag anew, and the text events that follow go by it.
        isShortcut = e.key.keysym.mod & KMOD_CTRL;
        feedKey(app, e.key);
        break;
      case SDL_TEXTINPUT:
        if (!isShortcut) app.feed({.kind = InputEvent::text, .name = e.text.text});
        break;
      default:
        break;
    }
  }
}

}
