/*
 * Draws textured quads with OpenGL, in an SDL window or, without one, in a texture through EGL.
 * The constructor opens one of these two contexts and then calls prepare(), which needs a current
 * context. For a frame, draw() clears the window, uploads the vertices and goes through the
 * batches. drawPart() picks a shader by the number of textures, and software renderers get there
 * through drawInRuns(). Captures and screenshots are read back after the last batch, before the
 * window shows the frame. Colours are premultiplied by alpha throughout.
 */
#include "engine/gl_screen.h"

#include <SDL.h>
#include <SDL_image.h>
#include <epoxy/egl.h>
#include <epoxy/gl.h>

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstdlib>
#include <stdexcept>

namespace engine {

namespace {

// Four corners for each quad make 65536 vertices, numbered 0 to 65535, the largest 16-bit index.
constexpr int QUADS_AT_ONCE = 16384;  // 16-bit indexes reach this many quads

// Logical units start at the upper left and grow downwards, so y is flipped: the point (0, 0)
// becomes (-1, 1). OpenGL hands over the saturation byte divided by 255, and the factor 255 / 128
// turns a byte of 128 into exactly 1, the unchanged colour. `alpha` scales all four channels
// because the colours are premultiplied.
constexpr const char* VERTEX = R"(
uniform vec4 turn;   // a 2x2 matrix: rotates and scales the vertices
uniform vec2 shift;  // moves the rotated vertices
uniform vec2 size;  // width and height of the screen in logical units
uniform float alpha;
attribute vec2 at, uv, maskUv, level;
attribute vec4 tint;
attribute float hue;
attribute vec2 parts;  // Vertex::saturation and Vertex::cover
attribute vec2 slot;
varying vec2 p, q;
varying vec4 colour;
varying vec2 slots;
varying float covers;
varying vec4 effect;  // cosine and sine of the hue's angle, saturation, unused
varying vec2 levels;
void main() {
  vec2 place = turn.xy * at.x + turn.zw * at.y + shift;
  gl_Position = vec4(place / size * vec2(2.0, -2.0) + vec2(-1.0, 1.0), 0.0, 1.0);
  p = uv;
  q = maskUv;
  colour = tint * alpha;
  slots = slot;
  covers = parts.y;
  float angle = -radians(hue);
  effect = vec4(cos(angle), sin(angle), parts.x * 255.0 / 128.0, 0.0);
  levels = level;
}
)";

// SLOTS: how many textures the shader can read: 1, 2, 4 or 8. PLAIN: the shader without masks and effects.
constexpr const char* FRAGMENT = R"(
#ifdef GL_ES
#ifdef GL_FRAGMENT_PRECISION_HIGH
precision highp float;
#else
precision mediump float;
#endif
#endif
uniform sampler2D texture0, texture1, texture2, texture3, texture4, texture5, texture6, texture7;
varying vec2 p, q;
varying vec4 colour;
varying vec2 slots;
varying float covers;
varying vec4 effect;
varying vec2 levels;
vec4 pick(float slot, vec2 at) {
#if SLOTS > 4
  if (slot > 3.5) {
    if (slot > 5.5) return slot > 6.5 ? texture2D(texture7, at) : texture2D(texture6, at);
    return slot > 4.5 ? texture2D(texture5, at) : texture2D(texture4, at);
  }
#endif
#if SLOTS > 2
  if (slot > 1.5) return slot > 2.5 ? texture2D(texture3, at) : texture2D(texture2, at);
#endif
#if SLOTS > 1
  if (slot > 0.5) return texture2D(texture1, at);
#endif
  return texture2D(texture0, at);
}
void main() {
  vec4 c = pick(slots.x, p) * colour;
#ifndef PLAIN
  const vec3 grey = vec3(0.57735);
  c.rgb = c.rgb * effect.x + cross(grey, c.rgb) * effect.y + grey * dot(grey, c.rgb) * (1.0 - effect.x);
  c.rgb = mix(vec3(dot(c.rgb, vec3(0.299, 0.587, 0.114))), c.rgb, effect.z);
  c.rgb = clamp(c.rgb * levels.x + levels.y * c.a, 0.0, c.a);
#if SLOTS > 1
  c *= pick(slots.y, q).r;  // without a mask, slots.y is 0, the white texture
#endif
#endif
  c.a *= covers;
  gl_FragColor = c;
}
)";

// Throws with the driver's message, cut to 1999 characters, if the source has an error.
GLuint compile(GLenum kind, const std::string& source) {
  const GLuint shader = glCreateShader(kind);
  const char* text = source.c_str();
  glShaderSource(shader, 1, &text, nullptr);
  glCompileShader(shader);
  GLint good = 0;
  glGetShaderiv(shader, GL_COMPILE_STATUS, &good);
  if (good) return shader;
  char log[2000] = "";
  glGetShaderInfoLog(shader, sizeof log, nullptr, log);
  throw std::runtime_error(std::string("The shader doesn't compile: ") + log);
}

// The places of the uniforms differ from program to program. An `id` of 0 means not linked yet,
// which use() relies on.
struct Program {
  GLuint id = 0;
  GLint turn = 0, shift = 0, size = 0, alpha = 0;
};

// The position in this list is the attribute's number. pointTo() uses the same numbers, so "hue"
// must stay 4 in both places, and prepare() enables as many arrays as there are names here.
constexpr std::array<const char*, 8> ATTRIBUTES{"at",  "uv",    "maskUv", "tint",
                                                "hue", "parts", "level",  "slot"};

Program link(int slots, bool plain, bool es) {
  // The #version line has to come before everything else in a shader, so the source is put
  // together here. The two language versions belong to OpenGL ES 2 and OpenGL 2.1.
  const std::string head = std::string(es ? "#version 100\n" : "#version 120\n") + "#define SLOTS " +
                           std::to_string(slots) + (plain ? "\n#define PLAIN\n" : "\n");
  Program program{glCreateProgram()};
  glAttachShader(program.id, compile(GL_VERTEX_SHADER, head + VERTEX));
  glAttachShader(program.id, compile(GL_FRAGMENT_SHADER, head + FRAGMENT));
  // Numbers given to attributes count only from the next linking on, so this has to come before
  // glLinkProgram().
  for (unsigned i = 0; i < ATTRIBUTES.size(); ++i) glBindAttribLocation(program.id, i, ATTRIBUTES[i]);
  glLinkProgram(program.id);
  GLint good = 0;
  glGetProgramiv(program.id, GL_LINK_STATUS, &good);
  if (!good) throw std::runtime_error("The shader doesn't link");
  // glUniform1i() writes to the program in use. With fewer SLOTS some of the eight samplers don't
  // exist; their location is then -1, which OpenGL ignores.
  glUseProgram(program.id);
  for (int i = 0; i < 8; ++i) {
    const std::string name = "texture" + std::to_string(i);
    glUniform1i(glGetUniformLocation(program.id, name.c_str()), i);
  }
  program.turn = glGetUniformLocation(program.id, "turn");
  program.shift = glGetUniformLocation(program.id, "shift");
  program.size = glGetUniformLocation(program.id, "size");
  program.alpha = glGetUniformLocation(program.id, "alpha");
  return program;
}

// Gives the window the display's shape, so that the picture fills the whole screen after F11. Scales the window
// so that it fits into the desktop, together with its title bar. On a large desktop the window grows, so that
// the player can read the texts.
void fit(int& width, int& height) {
  constexpr int TITLE = 40;
  constexpr float USUAL = 0.7f;  // a smaller window is enlarged, up to this share of the desktop's height
  constexpr float NARROWEST = 4.f / 3, WIDEST = 2.4f;  // a display may stand upright, or be two monitors
  SDL_Rect room{}, display{};
  // Without a sensible desktop size, the width and height stay as they were.
  if (SDL_GetDisplayUsableBounds(0, &room) != 0 || room.w < 100 || room.h < 100) return;
  float shape = float(width) / float(height);
  if (SDL_GetDisplayBounds(0, &display) == 0 && display.h > 0)
    shape = std::clamp(float(display.w) / float(display.h), NARROWEST, WIDEST);
  // The window may grow, but must fit in both directions. On a display of 3840 x 2160 with 3840 x
  // 2100 usable, a height of 768 gives 1.91 for growth, 2.81 for the width and 2.68 for the
  // height. The smallest wins, so the window becomes about 2613 x 1470.
  const float part =
      std::min({std::max(1.f, USUAL * float(room.h) / float(height)), float(room.w) / (float(height) * shape),
                float(room.h - TITLE) / float(height)});
  // The width is computed from the new height, so the order matters.
  height = int(float(height) * part), width = int(std::lround(float(height) * shape));
}

// Needs a current context, because glGetString() returns null without one. The names are those of
// renderers that run on the processor.
bool hasNoCard() {
  const std::string_view renderer = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
  for (const char* name : {"llvmpipe", "softpipe", "SwiftShader"})
    if (renderer.find(name) != std::string_view::npos) return true;
  return false;
}

}

// Either `window` and `context` are set, or `display` and `hidden`. The destructor and many
// methods tell the two cases apart by these fields.
struct GlScreen::Inner {
  Log& log;
  SDL_Window* window = nullptr;
  SDL_GLContext context = nullptr;
  EGLDisplay display = EGL_NO_DISPLAY;  // for drawing without a window
  EGLContext hidden = EGL_NO_CONTEXT;
  // With a window, `canvas` stays 0, which is OpenGL's name for the window's own framebuffer. So
  // copy() can bind `canvas` again in both cases.
  GLuint canvas = 0, canvasTexture = 0, copier = 0;

  Vec size;  // the screen's size in pixels at the start; stays the same if the player resizes the window
  int refreshRate = 0;  // of the display that shows the window
  Ms frameTime = 1000.0 / 60;
  float unitsAcross = 0;  // width of this frame in logical units
  bool es = true;
  std::map<std::pair<int, bool>, Program> programs;
  GLuint indexes = 0, stream = 0;
  // Valid only during one draw(), because texture(), update() and copy() bind textures without
  // noting it here.
  std::array<unsigned, 8> bound{};  // the bound texture of each slot
  bool software = false;            // true: draws in the way that is fast without a graphics card
  std::map<unsigned, std::vector<Vertex>> buffers;  // the vertices in each buffer, for drawInRuns
  std::filesystem::path shot;
  std::vector<std::function<void(Pixels)>> captures;

  // The game has no room for its windows on a screen narrower than 4:3, like that of an unfolded phone. There,
  // the picture gets black bars above and below.
  void setSize(int width, int height) { size = {float(width), float(std::min(height, width * 3 / 4))}; }

  void openWindow(WindowOptions w) {
    // Some task bars show this name.
    setenv("SDL_VIDEO_X11_WMCLASS", w.title.c_str(), false);
    // The desktop's list of volumes shows this one.
    SDL_SetHint(SDL_HINT_APP_NAME, w.title.c_str());
    // Otherwise some desktops switch off their shadows and effects while the game runs.
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
    // SDL reads the class name when it starts its X11 driver, so the variable has to be set before
    // this. An existing value of the variable is kept.
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) throw std::runtime_error(SDL_GetError());
    // Without a display, SDL may choose its driver "offscreen", and the player would see nothing.
    if (SDL_GetCurrentVideoDriver() == std::string_view("offscreen") && !std::getenv("SDL_VIDEODRIVER"))
      throw std::runtime_error("no display was found");
    // Asks for the desktop's size, so it must come after the start of SDL's video part.
    if (w.fitsScreen) fit(w.width, w.height);
    // SDL chooses the window's pixel format by these attributes, so they are set before the window
    // exists, and a failed attempt throws its window away too.
    for (const bool phone : {true, false}) {  // OpenGL ES first; some desktops offer only the full OpenGL
      SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, phone ? SDL_GL_CONTEXT_PROFILE_ES : 0);
      SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 2);
      SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, phone ? 0 : 1);
      window =
          SDL_CreateWindow(w.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, w.width, w.height,
                           SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
      if (window) context = SDL_GL_CreateContext(window);
      if (context) break;
      if (window) SDL_DestroyWindow(std::exchange(window, nullptr));
    }
    if (!context) throw std::runtime_error(SDL_GetError());
    // Without a graphics card a large window would be slow, so make it smaller.
    if (const WindowOptions usual; w.fitsScreen && w.height > usual.height && hasNoCard()) {
      // Keeps the shape that fit() chose: 2613 x 1470 becomes 1365 x 768. This can't happen before
      // the window is made, because hasNoCard() needs its context.
      SDL_SetWindowSize(window, int(std::lround(float(w.width * usual.height) / float(w.height))),
                        usual.height);
      SDL_SetWindowPosition(window, SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED);
    }
    followDisplay();
    // A missing or unreadable icon is no reason to stop. SDL copies the picture, so it can be
    // freed at once.
    if (SDL_Surface* icon = w.icon.empty() ? nullptr : IMG_Load(w.icon.c_str())) {
      SDL_SetWindowIcon(window, icon);
      SDL_FreeSurface(icon);
    }
    int width = 0, height = 0;
    // Read before the window is maximised or fills the screen, so `size` describes the ordinary
    // window. On a dense display it has more pixels than `w.width` and `w.height` say. setSize()
    // turns 1000 x 900 into 1000 x 750.
    SDL_GL_GetDrawableSize(window, &width, &height);
    setSize(width, height);
    if (w.state == WindowState::maximised) SDL_MaximizeWindow(window);
    if (w.state == WindowState::full) SDL_SetWindowFullscreen(window, SDL_WINDOW_FULLSCREEN_DESKTOP);
  }

  // Lets each frame stay for the same number of refreshes. Otherwise motion would be uneven.
  void followDisplay() {
    SDL_DisplayMode mode{};
    SDL_GetCurrentDisplayMode(SDL_GetWindowDisplayIndex(window), &mode);
    const int rate = std::max(mode.refresh_rate, 60);  // 0: unknown
    // draw() calls this for each frame, since the player may move the window to another display.
    // The swap interval is touched only if the rate has changed.
    if (rate == std::exchange(refreshRate, rate)) return;
    // At 60 Hz a frame stays for 1 refresh, at 144 Hz for 145 / 60 = 2, which makes 13.9 ms. A
    // reported 119 still gives 2, thanks to the added 1.
    const int refreshes = (rate + 1) / 60;  // some drivers round 119.9 down
    if (SDL_GL_SetSwapInterval(refreshes) != 0) SDL_GL_SetSwapInterval(1);
    frameTime = 1000.0 * refreshes / rate;
  }

  // Mesa can draw into memory without a display server, and also without a graphics card.
  void openHidden(const WindowOptions& w) {
    setSize(w.width, w.height);
    const auto platform = [&](EGLenum kind) {
      display = eglGetPlatformDisplayEXT(kind, EGL_DEFAULT_DISPLAY, nullptr);
      return display != EGL_NO_DISPLAY && eglInitialize(display, nullptr, nullptr);
    };
    // Has to come before the first EGL call, because epoxy ends the program if it can't load the
    // library.
    if (!epoxy_has_egl()) throw std::runtime_error("There is no EGL library");
    if (!platform(EGL_PLATFORM_SURFACELESS_MESA))
      throw std::runtime_error("Mesa can't draw without a display");
    eglBindAPI(EGL_OPENGL_ES_API);
    // If the surface type were left out, EGL would look for configs that can draw into windows,
    // and this platform has no windows.
    const EGLint wanted[]{EGL_SURFACE_TYPE, EGL_DONT_CARE, EGL_RENDERABLE_TYPE, EGL_OPENGL_ES2_BIT, EGL_NONE};
    const EGLint version[]{EGL_CONTEXT_CLIENT_VERSION, 2, EGL_NONE};
    EGLConfig config = nullptr;
    EGLint found = 0;
    eglChooseConfig(display, wanted, &config, 1, &found);
    hidden = eglCreateContext(display, found ? config : nullptr, EGL_NO_CONTEXT, version);
    // The context has no surface and so no framebuffer of its own. That's why the lines below make
    // a canvas from a texture; it stays bound for all drawing.
    if (hidden == EGL_NO_CONTEXT || !eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, hidden))
      throw std::runtime_error("OpenGL ES 2 doesn't start");
    glGenTextures(1, &canvasTexture);
    glBindTexture(GL_TEXTURE_2D, canvasTexture);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, w.width, w.height, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glGenFramebuffers(1, &canvas);
    glBindFramebuffer(GL_FRAMEBUFFER, canvas);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, canvasTexture, 0);
    if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE)
      throw std::runtime_error("There is no canvas to draw on");
  }

  void prepare() {
    es = !epoxy_is_desktop_gl();
    software = hasNoCard();
    std::vector<std::uint16_t> corners;
    // Two triangles for each quad, which share a diagonal. Quad 1 gets the indexes 4, 5, 6 and 4,
    // 6, 7, so its corners must be stored in order around its edge.
    for (int i = 0; i < QUADS_AT_ONCE; ++i)
      for (int k : {0, 1, 2, 0, 2, 3}) corners.push_back(std::uint16_t(4 * i + k));
    glGenBuffers(1, &indexes);
    // Stays bound from here on; glDrawElements() in drawPart() reads its indexes from it.
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indexes);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(corners.size() * 2), corners.data(), GL_STATIC_DRAW);
    glGenBuffers(1, &stream);
    glEnable(GL_BLEND);
    for (unsigned i = 0; i < ATTRIBUTES.size(); ++i) glEnableVertexAttribArray(i);
  }

  // The picture's place in the window. A window of another shape has black bars at two sides. The sizes are
  // rounded up, so that full screen has no bar of a single pixel.
  void viewport(int& x, int& y, int& w, int& h) const {
    w = int(size.x), h = int(size.y), x = y = 0;
    if (!window) return;
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(window, &width, &height);
    // For a size of 1366 x 768 in a window of 1920 x 1200 the scale is 1.406. The picture gets
    // 1920 x 1080 pixels, with bars of 60 above and below. Rounding up could exceed the window by
    // a pixel, hence the limits in the next line.
    const float scale = std::min(float(width) / size.x, float(height) / size.y);
    w = std::min(int(std::ceil(size.x * scale)), width), h = std::min(int(std::ceil(size.y * scale)), height);
    // The two bars are equal to within a pixel, so `y` serves draw() as the distance from the
    // bottom and toUnits() as the distance from the top.
    x = (width - w) / 2, y = (height - h) / 2;
  }

  // Moves the start of the vertex data to vertex `first`, because the indexes begin at 0 in each
  // draw call. OpenGL takes the data from the buffer that is bound to GL_ARRAY_BUFFER at this
  // moment.
  static void pointTo(std::size_t first) {
    const auto at = [first](std::size_t field) {
      return reinterpret_cast<const void*>(first * sizeof(Vertex) + field);
    };
    constexpr GLsizei STEP = sizeof(Vertex);
    glVertexAttribPointer(0, 2, GL_FLOAT, false, STEP, at(offsetof(Vertex, x)));
    glVertexAttribPointer(1, 2, GL_FLOAT, false, STEP, at(offsetof(Vertex, u)));
    glVertexAttribPointer(2, 2, GL_FLOAT, false, STEP, at(offsetof(Vertex, maskU)));
    // `true` maps the bytes 0 to 255 to 0 to 1. The slots in attribute 7 are numbers and must not
    // be mapped. Attributes with two values read the field named here and the one stored right
    // behind it, so the order of fields in Vertex matters.
    glVertexAttribPointer(3, 4, GL_UNSIGNED_BYTE, true, STEP, at(offsetof(Vertex, tint)));
    glVertexAttribPointer(4, 1, GL_SHORT, false, STEP, at(offsetof(Vertex, hue)));
    glVertexAttribPointer(5, 2, GL_UNSIGNED_BYTE, true, STEP, at(offsetof(Vertex, saturation)));
    glVertexAttribPointer(6, 2, GL_FLOAT, false, STEP, at(offsetof(Vertex, gain)));
    glVertexAttribPointer(7, 2, GL_UNSIGNED_BYTE, false, STEP, at(offsetof(Vertex, texture)));
  }

  void use(const Batch& batch, int slots, bool plain) {
    // A new entry has an `id` of 0, so each variant is compiled when it is first needed.
    Program& program = programs[{slots, plain}];
    if (!program.id) program = link(slots, plain, es);
    glUseProgram(program.id);
    const auto& m = batch.transform;
    // A point (x, y) lands at (m[0] * x + m[2] * y + m[4], m[1] * x + m[3] * y + m[5]). Uniforms
    // belong to a program, so they are set again after each change of program.
    glUniform4f(program.turn, m[0], m[1], m[2], m[3]);
    glUniform2f(program.shift, m[4], m[5]);
    glUniform2f(program.size, unitsAcross, SCREEN_HEIGHT);
    glUniform1f(program.alpha, batch.alpha);
  }

  void drawPart(const Batch& batch, int first, int count, bool plain,
                const std::array<unsigned, 8>& textures) {
    // Finds the smallest shader that reaches all textures. With three of them, slot 4 is empty and
    // slot 2 is used, so it takes 4 slots. The textures must fill the slots from 0 without gaps.
    int slots = 8;
    while (slots > 1 && !textures[std::size_t(slots / 2)]) slots /= 2;
    use(batch, slots, plain);
    for (std::size_t i = 0; i < textures.size(); ++i)
      if (textures[i] && textures[i] != bound[i]) {
        glActiveTexture(GLenum(GL_TEXTURE0 + i));
        glBindTexture(GL_TEXTURE_2D, textures[i]);
        bound[i] = textures[i];
      }
    // A long batch is split where the indexes end. 100000 vertices need two calls: 65536 vertices
    // with 98304 indexes, then 34464 with 51696. `count` must be a multiple of 4.
    for (int done = 0; done < count; done += 4 * QUADS_AT_ONCE) {
      pointTo(std::size_t(first + done));
      glDrawElements(GL_TRIANGLES, std::min(count - done, 4 * QUADS_AT_ONCE) / 4 * 6, GL_UNSIGNED_SHORT,
                     nullptr);
    }
  }

  // For software rendering. There the shader reads all of its textures for each pixel, so many draw calls
  // with one texture are cheaper than one call with several.
  void drawInRuns(const Batch& batch, const std::vector<Vertex>& vertices) {
    // These values leave the colour as it is in the full shader. Tint and cover aren't tested,
    // because the plain shader applies them too.
    const auto plain = [](const Vertex& v) {
      return v.hue == 0 && v.saturation == 128 && v.gain == 1 && v.offset == 0 && v.mask == 0;
    };
    const int end = batch.first + batch.count;
    for (int first = batch.first; first < end;) {
      const Vertex& v = vertices[std::size_t(first)];
      int next = first + 4;
      // Looks only at the first corner of each quad, so all four corners must have the same
      // textures and effects.
      while (next < end && vertices[std::size_t(next)].texture == v.texture &&
             vertices[std::size_t(next)].mask == v.mask && plain(vertices[std::size_t(next)]) == plain(v))
        next += 4;
      // A masked run needs two textures, so all keep their slots. Otherwise the one texture moves
      // to slot 0: the shader for one slot ignores the slot number in the vertices and reads
      // texture0.
      if (v.mask)
        drawPart(batch, first, next - first, false, batch.textures);
      else
        drawPart(batch, first, next - first, plain(v), {batch.textures[v.texture]});
      first = next;
    }
  }

  Pixels read(int x, int y, int w, int h) {
    Pixels pixels{w, h, std::vector<std::uint32_t>(std::size_t(w) * std::size_t(h))};
    glReadPixels(x, y, w, h, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data.data());
    // Makes the picture opaque, since blending may leave other alpha values in the framebuffer.
    for (std::uint32_t& pixel : pixels.data) pixel |= 0xff000000;
    // Swaps rows from the outside in. With 5 rows, 0 and 4 change places, then 1 and 3, and row 2
    // stays.
    for (int row = 0; row < h / 2; ++row)  // OpenGL starts with the lowest row
      std::swap_ranges(pixels.data.begin() + row * w, pixels.data.begin() + (row + 1) * w,
                       pixels.data.begin() + (h - 1 - row) * w);
    return pixels;
  }

  void save(int x, int y, int w, int h) {
    Pixels pixels = read(x, y, w, h);
    // The surface uses the memory of `pixels` without copying it, so `pixels` must outlive it.
    SDL_Surface* picture =
        SDL_CreateRGBSurfaceWithFormatFrom(pixels.data.data(), w, h, 32, w * 4, SDL_PIXELFORMAT_RGBA32);
    std::error_code error;
    if (shot.has_parent_path()) std::filesystem::create_directories(shot.parent_path(), error);
    if (IMG_SavePNG(picture, shot.c_str()) != 0) log.write(Level::error, "Can't write " + shot.string());
    SDL_FreeSurface(picture);
    // An empty path means that no screenshot is wanted. It is cleared after a failure too, so
    // there is one attempt for each request.
    shot.clear();
  }
};

GlScreen::GlScreen(WindowOptions window, Log& log)
    : inner(std::make_unique<Inner>(Inner{log})), notch(float(window.notch)) {
  if (window.hidden)
    inner->openHidden(window);
  else
    inner->openWindow(window);
  inner->prepare();
  // The caller's choice replaces what prepare() found out. It must be settled before the first
  // buffer(), which keeps copies of vertices only for software drawing.
  inner->software = window.software.value_or(inner->software);
}

GlScreen::~GlScreen() {
  if (inner->context) SDL_GL_DeleteContext(inner->context);
  if (inner->window) {
    SDL_DestroyWindow(inner->window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
  }
  if (inner->hidden != EGL_NO_CONTEXT) {
    // EGL doesn't destroy a context while it is current, so it is released first.
    eglMakeCurrent(inner->display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    eglDestroyContext(inner->display, inner->hidden);
    eglTerminate(inner->display);
  }
}

bool GlScreen::needsFrame() {
  // A maximised window that is minimised may only count as hidden.
  const bool isSeen =
      inner->window && !(SDL_GetWindowFlags(inner->window) & (SDL_WINDOW_MINIMIZED | SDL_WINDOW_HIDDEN));
  return isSeen || always || !inner->shot.empty() || !inner->captures.empty();
}
bool GlScreen::waitsForPictures() { return !inner->window || !inner->shot.empty(); }
Vec GlScreen::pixels() {
  int x, y, width, height;
  inner->viewport(x, y, width, height);
  return {float(width), float(height)};
}
void GlScreen::capture(std::function<void(Pixels)> got) { inner->captures.push_back(std::move(got)); }
void GlScreen::saveScreenshot(std::filesystem::path png) { inner->shot = std::move(png); }
Ms GlScreen::frameTime() const { return inner->frameTime; }
// Full screen is tested first, because a window can be maximised and full screen at once.
WindowState GlScreen::state() const {
  const Uint32 flags = inner->window ? SDL_GetWindowFlags(inner->window) : 0;
  return flags & SDL_WINDOW_FULLSCREEN_DESKTOP ? WindowState::full
         : flags & SDL_WINDOW_MAXIMIZED        ? WindowState::maximised
                                               : WindowState::usual;
}

Vec GlScreen::toUnits(float x, float y) const {
  int left, top, width, height, windowWidth, windowHeight;
  inner->viewport(left, top, width, height);
  SDL_GetWindowSize(inner->window, &windowWidth, &windowHeight);
  int pixelWidth, pixelHeight;
  SDL_GL_GetDrawableSize(inner->window, &pixelWidth, &pixelHeight);
  // Window coordinates can be coarser than pixels. With 1366 coordinates across 2732 pixels
  // `dense` is 2, so with a left bar of 100 pixels x = 150 lies 200 pixels inside the picture.
  // Points on the bars give values outside the screen.
  const float dense = float(pixelWidth) / float(std::max(windowWidth, 1)),
              unitsPerPixel = SCREEN_HEIGHT / float(std::max(height, 1));
  return {(x * dense - float(left)) * unitsPerPixel, (y * dense - float(top)) * unitsPerPixel};
}

unsigned GlScreen::texture(int width, int height, const std::uint32_t* pixels) {
  GLuint id = 0;
  glGenTextures(1, &id);
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_2D, id);
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
  // The default filter reads mipmaps, and there are none here. Clamping is needed as well: OpenGL
  // ES 2 can't repeat textures whose sides aren't powers of two.
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
  return id;
}

void GlScreen::update(unsigned texture, int x, int y, int width, int height, const std::uint32_t* pixels) {
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(GL_TEXTURE_2D, texture);
  glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
}

// Copies within the graphics memory, by reading `from` as a framebuffer. Returns false and copies
// nothing if the driver can't read it that way.
bool GlScreen::copy(unsigned from, int x, int y, int width, int height, unsigned to, int toX, int toY) {
  if (!inner->copier) glGenFramebuffers(1, &inner->copier);
  glBindFramebuffer(GL_FRAMEBUFFER, inner->copier);
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, from, 0);
  const bool isReadable = glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
  if (isReadable) {
    glActiveTexture(GL_TEXTURE0);
    glBindTexture(GL_TEXTURE_2D, to);
    glCopyTexSubImage2D(GL_TEXTURE_2D, 0, toX, toY, x, y, width, height);
  }
  // A texture that is still attached here would keep its memory after its release.
  glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, 0, 0);
  glBindFramebuffer(GL_FRAMEBUFFER, inner->canvas);
  return isReadable;
}

unsigned GlScreen::buffer(const std::vector<Vertex>& vertices) {
  GLuint id = 0;
  glGenBuffers(1, &id);
  glBindBuffer(GL_ARRAY_BUFFER, id);
  glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(vertices.size() * sizeof(Vertex)), vertices.data(),
               GL_STATIC_DRAW);
  // drawInRuns() has to look at the vertices, and OpenGL ES 2 can't read them back from a buffer.
  if (inner->software) inner->buffers[id] = vertices;
  return id;
}

void GlScreen::releaseTexture(unsigned texture) { glDeleteTextures(1, &texture); }
void GlScreen::releaseBuffer(unsigned buffer) {
  glDeleteBuffers(1, &buffer);
  inner->buffers.erase(buffer);
}

void GlScreen::draw(const std::vector<Vertex>& vertices, const std::vector<Batch>& batches) {
  int left, bottom, width, height;
  inner->viewport(left, bottom, width, height);
  const float pixelsPerUnit = float(height) / SCREEN_HEIGHT;
  inner->unitsAcross = float(width) / pixelsPerUnit;
  // The last frame may have left clipping on, and glClear() obeys it. It ignores the viewport, so
  // it also blackens the bars.
  glDisable(GL_SCISSOR_TEST);
  glClearColor(0, 0, 0, 1);
  glClear(GL_COLOR_BUFFER_BIT);
  glViewport(left, bottom, width, height);
  glBindBuffer(GL_ARRAY_BUFFER, inner->stream);
  glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(vertices.size() * sizeof(Vertex)), vertices.data(),
               GL_STREAM_DRAW);

  // Textures may have been bound or released since the last frame, so what was noted then no
  // longer holds.
  inner->bound = {};
  for (const Batch& batch : batches) {
    if (batch.count == 0) continue;
    if (batch.clip.width > 0) {
      const Rect& c = batch.clip;
      const auto pixel = [pixelsPerUnit](float units) { return int(std::lround(units * pixelsPerUnit)); };
      glEnable(GL_SCISSOR_TEST);
      // OpenGL counts from the bottom. Edges are rounded, not widths, so that neighbours meet: at
      // 1.5 pixels per unit, clips from 0 to 3 and from 3 to 6 become 0 to 5 and 5 to 9.
      glScissor(left + pixel(c.left), bottom + height - pixel(c.bottom()), pixel(c.right()) - pixel(c.left),
                pixel(c.bottom()) - pixel(c.top));
    } else {
      glDisable(GL_SCISSOR_TEST);
    }
    // The colour is added to what its alpha leaves of the background, so a cover of 0 gives pure
    // addition. With `multiply`, an opaque colour is multiplied by the background, and a fully
    // transparent one changes nothing.
    glBlendFunc(batch.multiply ? GL_DST_COLOR : GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    glBindBuffer(GL_ARRAY_BUFFER, batch.buffer ? batch.buffer : inner->stream);
    if (inner->software)
      inner->drawInRuns(batch, batch.buffer ? inner->buffers[batch.buffer] : vertices);
    else
      inner->drawPart(batch, batch.first, batch.count, batch.plain, batch.textures);
  }
  // The list is emptied first, so a callback may ask for another capture, which then gets the next
  // frame. The pixels must be read before the swap, after which the back buffer's content is
  // undefined.
  for (const auto& got : std::exchange(inner->captures, {})) got(inner->read(left, bottom, width, height));
  if (!inner->shot.empty()) inner->save(left, bottom, width, height);
  if (inner->window) {
    inner->followDisplay();
    SDL_GL_SwapWindow(inner->window);
  }
  if (inner->software) glFinish();  // otherwise frames pile up, with megabytes each
}

}
