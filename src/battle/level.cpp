/*
 * Turns the text of a level file into a checked LevelFile in two passes. Text first parses the
 * characters into a tree of Value nodes that remember their lines. Then typed() and its helpers
 * walk this tree through Reading, which checks types and ranges, and they copy what they need, so
 * the tree can go afterwards. Both passes stop at the first error by throwing Wrong, and
 * readLevel() turns that into a `problem`. The finished LevelFile finds its layers by name and its
 * tiles by number.
 */
#include "battle/level.h"

#include <array>
#include <charconv>
#include <cmath>
#include <cstring>
#include <fstream>
#include <memory>
#include <sstream>
#include <stdexcept>
#include <variant>

namespace battle {

namespace {
// Limits of a level file. Real levels stay far below them.
constexpr std::size_t LONGEST_LEVEL = 16u << 20, MOST_VALUES = 2'000'000;
// DEEPEST limits recursion: value(), table() and field() call each other, so each table within a
// table takes more of the stack.
constexpr int DEEPEST = 24, LONGEST_SIDE = 256, MOST_OBJECTS = 50'000, MOST_CARS = 30;
// The two highest bits of an object's `gid` are flip flags, and the bits below them are the tile
// number.
constexpr std::uint32_t FLIPPED_Y = 1u << 30, FLIPPED_X = 1u << 31;

// The message starts with the line, and readLevel() puts the level's name before it: "level3:12:
// reason".
struct Wrong : std::runtime_error {
  Wrong(int line, const std::string& reason) : std::runtime_error(std::to_string(line) + ": " + reason) {}
};

// A level file holds one table, with or without `return` before it. Each value in the table is a number, a
// text, true, false or another table. The parser refuses everything else, such as code.
struct Value;
struct Field;
using Table = std::vector<Field>;
// A table is held by pointer because Field, the type of its items, is still incomplete here. The
// pointer also means that a Value can be moved but not copied.
struct Value {
  std::variant<std::monostate, bool, double, std::string, std::unique_ptr<Table>> what;
  int line = 0;
};
struct Field {
  std::string name;  // empty for an item of a list
  Value value;
};

// A recursive descent parser. `at` only moves forward: a method starts at the first character of
// its construct and leaves `at` just behind the last one. The text isn't copied, so it must
// outlive the parser.
class Text {
 public:
  explicit Text(std::string_view text) : text(text) {}

  Value read() {
    space();
    // Only the whole word counts: `return{` is accepted, but `returned {` isn't skipped and fails
    // at the check for a brace.
    if (text.substr(at, 6) == "return" && !isName(peek(6))) at += 6;
    space();
    if (peek() != '{') fail("expected a table");
    Value table = value(0);
    space();
    if (at < text.size()) fail("nothing may follow the table");
    return table;
  }

 private:
  static bool isName(char c) { return std::isalnum((unsigned char)c) || c == '_'; }
  // Gives '\0' behind the end, so callers can compare characters without checking the length
  // first.
  char peek(std::size_t ahead = 0) const { return at + ahead < text.size() ? text[at + ahead] : '\0'; }
  [[noreturn]] void fail(const std::string& reason) const { throw Wrong(line, reason); }
  // The only place that counts lines. This is enough because no other method steps over a line
  // break; quoted() refuses one inside a text.
  void space() {
    for (; at < text.size(); ++at)
      if (text[at] == '\n')
        ++line;
      else if (text[at] != ' ' && text[at] != '\t' && text[at] != '\r')
        break;
  }

  Value value(int depth) {
    // `values` counts through the whole file, not per table, so it limits the memory of the entire
    // tree.
    if (++values > MOST_VALUES) fail("too many values");
    if (depth > DEEPEST) fail("tables lie too deep in each other");
    Value result;
    // Noted before the value is parsed, so an error about a table names the line of its opening
    // brace.
    result.line = line;
    const char c = peek();
    if (c == '{')
      result.what = std::make_unique<Table>(table(depth));
    else if (c == '"')
      result.what = quoted();
    else if (c == '-' || std::isdigit((unsigned char)c))
      result.what = number();
    else if (word("true"))
      result.what = true;
    else if (word("false"))
      result.what = false;
    else
      fail("expected a number, a text, true, false or a table");
    return result;
  }

  // Moves on only if the word matches and ends there: `trueish` isn't `true`.
  bool word(std::string_view expected) {
    if (text.substr(at, expected.size()) != expected || isName(peek(expected.size()))) return false;
    at += expected.size();
    return true;
  }

  Table table(int depth) {
    Table fields;
    ++at;
    // A separator before the closing brace is fine, because the loop looks for the brace again
    // after each separator. If the text ends early, value() fails on the missing character, so the
    // loop can't run on.
    for (;;) {
      space();
      if (peek() == '}') break;
      fields.push_back(field(depth));
      space();
      if (peek() == ',' || peek() == ';')
        ++at;
      else if (peek() != '}')
        fail("expected a comma or the end of the table");
    }
    ++at;
    return fields;
  }

  // Accepts four forms: `["name"] = value`, `[1] = value`, `name = value` and a bare `value`. The
  // second and the last give a field without a name, that is, an item of a list.
  Field field(int depth) {
    Field result;
    if (peek() == '[') {
      ++at;
      space();
      if (peek() == '"')
        result.name = quoted();
      else
        number();  // an index is ignored: entries keep the order of the file
      space();
      if (peek() != ']') fail("expected ]");
      ++at;
      assign();
    } else if (std::isalpha((unsigned char)peek()) || peek() == '_') {
      std::size_t end = at;
      while (end < text.size() && isName(text[end])) ++end;
      auto name = text.substr(at, end - at);
      // `true` and `false` look like names but are list items here. `at` stays before them so that
      // value() reads them again.
      if (name != "true" && name != "false") {
        at = end;
        result.name = name;
        assign();
      }
    }
    result.value = value(depth + 1);
    return result;
  }

  void assign() {
    space();
    if (peek() != '=') fail("expected =");
    ++at;
    space();
  }

  std::string quoted() {
    std::string result;
    for (++at;; ++at) {
      char c = peek();
      if (at >= text.size() || c == '\n') fail("a text has no end");
      if (c == '"') break;
      // Steps over the backslash; the loop then steps over the character behind it. A backslash at
      // the very end yields '\0' and fails as an unknown character.
      if (c == '\\') {
        c = peek(1);
        ++at;
        if (c == 'n')
          c = '\n';
        else if (c == 't')
          c = '\t';
        else if (c == 'r')
          c = '\r';
        else if (c != '"' && c != '\\')
          fail("unknown character after a backslash");
      }
      result += c;
    }
    ++at;
    return result;
  }

  double number() {  // doubles hold every whole number up to 2^53, and tile numbers end at 2^32
    double result = 0;
    auto [end, error] = std::from_chars(text.data() + at, text.data() + text.size(), result);
    if (error != std::errc() || !std::isfinite(result)) fail("not a number");
    at = std::size_t(end - text.data());
    // Refuses a number that runs into letters: of `0x10`, from_chars takes just the 0, and the x
    // left behind is an error.
    if (isName(peek())) fail("not a number");
    return result;
  }

  std::string_view text;
  std::size_t at = 0, values = 0;
  int line = 1;
};

// Reads the fields of a table. number(), whole() and text() throw Wrong if a field has an unsuitable value. A
// missing field isn't an error.
class Reading {
 public:
  // Keeps a pointer into the Value, so the Value must outlive this object.
  explicit Reading(const Value& value) : line(value.line) {
    auto table = std::get_if<std::unique_ptr<Table>>(&value.what);
    if (!table) throw Wrong(line, "expected a table");
    fields = table->get();
  }
  // If a name occurs twice, the first field counts.
  static const Value* field(const Table& table, std::string_view name) {
    for (const auto& field : table)
      if (field.name == name) return &field.value;
    return nullptr;
  }
  const Value* find(std::string_view name) const { return field(*fields, name); }
  // `otherwise` is returned without the range check, so a caller can choose a default outside the
  // range to recognise a missing field.
  double number(std::string_view name, double from, double to, double otherwise = 0) const {
    auto value = find(name);
    if (!value) return otherwise;
    double result = 0;
    if (auto plain = std::get_if<double>(&value->what))
      result = *plain;
    else if (auto text = std::get_if<std::string>(&value->what)) {  // "12" counts as a number, too
      auto [end, error] = std::from_chars(text->data(), text->data() + text->size(), result);
      if (error != std::errc() || end != text->data() + text->size())
        throw Wrong(value->line, std::string(name) + " is no number");
    } else
      throw Wrong(value->line, std::string(name) + " is no number");
    // Written as a negation so that NaN fails, too: from_chars accepts the text "nan", and NaN
    // compares false with both limits.
    if (!(result >= from && result <= to)) throw Wrong(value->line, std::string(name) + " is out of range");
    return result;
  }
  int whole(std::string_view name, int from, int to, int otherwise = 0) const {
    const double result = number(name, from, to, otherwise);
    if (result != std::floor(result)) throw Wrong(line, std::string(name) + " is no whole number");
    return int(result);
  }
  std::string text(std::string_view name) const {
    auto value = find(name);
    if (!value) return {};
    auto text = std::get_if<std::string>(&value->what);
    if (!text) throw Wrong(value->line, std::string(name) + " is no text");
    return *text;
  }
  // A value of another type counts as true, even the number 0 or an empty text.
  bool flag(std::string_view name) const {  // false if missing or `false`
    auto value = find(name);
    auto plain = value ? std::get_if<bool>(&value->what) : nullptr;
    return value && (!plain || *plain);
  }
  // Visits the items of a list in the order of the file and skips named fields, although size()
  // counts those as well.
  template <class Visit>
  void each(Visit visit) const {
    for (const auto& field : *fields)
      if (field.name.empty()) visit(field.value);
  }
  std::size_t size() const { return fields->size(); }
  const int line;

 private:
  const Table* fields;
};

// Reads a picture's path. The path must not lead out of the game's folders.
std::string picture(const Reading& look, std::string_view name) {
  // A missing field gives an empty path, which passes: a tile needs no picture.
  auto path = look.text(name);
  bool plain = path.find("..") == std::string::npos && (path.empty() || path[0] != '/');
  for (const char c : path) plain = plain && (std::isalnum((unsigned char)c) || std::strchr("_-./", c));
  if (!plain) throw Wrong(look.line, std::string(name) + " is no picture of the game");
  return path;
}

Tile readTile(const Value& value) {
  const Reading look(value);
  Tile tile;
  tile.id = look.whole("id", 0, 1 << 20);
  tile.image = picture(look, "image");
  tile.width = float(look.number("width", 0, 8192));
  tile.height = float(look.number("height", 0, 8192));
  if (auto properties = look.find("properties")) {
    const Reading has(*properties);
    tile.isBuilding = has.flag("isBuilding");
    tile.isBridge = has.flag("isBridge");
    tile.isTower = has.flag("isTower");
    tile.isDestructible = has.flag("isDestructible");
    tile.ruin = picture(has, "pathToImg");
    tile.offsetX = float(has.number("offset_x", -4096, 4096));
    tile.sortedByFoot = has.number("anchor_y", -100, 100) == 1;
    tile.zone = has.whole("eventID", 0, 255);
    tile.startOf = has.whole("playerSide", 0, 2);
    tile.seaWay = has.whole("type", 0, 100);
    // A missing distance becomes 255, which the file itself can't state because its range ends at
    // 254.
    tile.sightLimit = has.whole("minDistance", 0, 254, 255);
    tile.noArtillery = has.flag("noArt");
    tile.unitKind = has.whole("unit_dict_id", 0, 100'000);
    tile.side = has.whole("player_side", 0, 2);
  } else {
    // Without properties the limit must be the same 255 as for a missing `minDistance`; the
    // default in Tile is 0.
    tile.sightLimit = 255;
  }
  return tile;
}

// Reads a text such as "[12, 15]": it is split at the commas, leading spaces and brackets are
// skipped, and whatever follows the digits is ignored, which gives 12 and 15. A part without a
// number, an id below 1 or one car too many is an error. An empty or missing text gives no cars.
std::vector<int> readCars(const Reading& look) {
  std::vector<int> cars;
  std::istringstream text(look.text("cars"));
  for (std::string part; std::getline(text, part, ',');) {
    int id = 0;
    const std::size_t first = part.find_first_not_of(" [");
    auto [end, error] =
        std::from_chars(part.data() + std::min(first, part.size()), part.data() + part.size(), id);
    if (error != std::errc() || id <= 0 || cars.size() >= MOST_CARS)
      throw Wrong(look.line, "cars is no list of units");
    cars.push_back(id);
  }
  return cars;
}

LevelObject readObject(const Value& value) {
  const Reading look(value);
  LevelObject object;
  // For example, 2147483653 is 2^31 + 5: tile 5, flipped in x. A missing `gid` gives tile 0, which
  // LevelFile::tile() never finds.
  auto tile = std::uint32_t(look.number("gid", 1, 4294967295.0));
  object.flippedX = tile & FLIPPED_X;
  object.flippedY = tile & FLIPPED_Y;
  object.tile = tile & ~(FLIPPED_X | FLIPPED_Y);
  object.x = float(look.number("x", -1e6, 1e6));
  object.y = float(look.number("y", -1e6, 1e6));
  object.rotation = float(look.number("rotation", -3600, 3600));
  object.height = float(look.number("height", 0, 8192));
  object.name = look.text("name");
  if (auto properties = look.find("properties")) {
    const Reading has(*properties);
    object.garrisonUnit = has.whole("unitDictID", 0, 100'000);
    object.garrisonCount = has.whole("unitsNumber", 0, 100);
    object.garrisonSide = has.whole("playerSide", 0, 2);
    object.trainHeading = has.whole("direction", 0, 4);
    object.cars = readCars(has);
  }
  return object;
}

LevelLayer readLayer(const Value& value) {
  const Reading look(value);
  LevelLayer layer;
  layer.name = look.text("name");
  layer.isObjects = look.text("type") == "objectgroup";
  // A layer of objects has no cells: its width, height and data stay empty, so code that wants
  // cells must check `isObjects` first.
  if (layer.isObjects) {
    if (auto objects = look.find("objects")) {
      const Reading list(*objects);
      if (list.size() > MOST_OBJECTS) throw Wrong(list.line, "too many objects");
      list.each([&](const Value& object) { layer.objects.push_back(readObject(object)); });
    }
    return layer;
  }
  layer.width = look.whole("width", 1, LONGEST_SIDE);
  layer.height = look.whole("height", 1, LONGEST_SIDE);
  auto data = look.find("data");
  // A missing width or height arrives as 0 here, since whole() doesn't check its default against
  // the range from 1.
  if (!data || !layer.width || !layer.height)
    throw Wrong(look.line, "layer \"" + layer.name + "\" has no cells");
  const Reading list(*data);
  layer.data.reserve(list.size());
  list.each([&](const Value& cell) {
    auto number = std::get_if<double>(&cell.what);
    if (!number || *number < 0 || *number > 4294967295.0 || *number != std::floor(*number))
      throw Wrong(cell.line, "a cell of layer \"" + layer.name + "\" is no tile number");
    layer.data.push_back(std::uint32_t(*number));
  });
  // Later code turns a position in `data` into a cell by the layer's width, so a layer with too
  // few or too many cells is refused.
  if (layer.data.size() != std::size_t(layer.width) * layer.height)
    throw Wrong(list.line, "layer \"" + layer.name + "\" has " + std::to_string(layer.data.size()) + " of " +
                               std::to_string(layer.width * layer.height) + " cells");
  return layer;
}

LevelFile typed(const Value& root, std::string name) {
  const Reading look(root);
  LevelFile level;
  level.name = std::move(name);
  if (auto value = look.find("properties")) {
    const Reading has(*value);
    level.trenchType = has.text("trenchType");
    for (const char c : level.trenchType)
      if (!std::isalnum((unsigned char)c)) throw Wrong(has.line, "trenchType is no kind of trench");
  }
  auto tilesets = look.find("tilesets"), layers = look.find("layers");
  if (!tilesets || !layers) throw Wrong(look.line, "layers or tilesets are missing");
  Reading(*tilesets).each([&](const Value& value) {
    const Reading set(value);
    Tileset tileset{set.whole("firstgid", 1, 1 << 29, 1), {}};
    // LevelFile::tile() relies on strictly rising first numbers, so equal ones are refused as
    // well.
    if (!level.tilesets.empty() && tileset.firstId <= level.tilesets.back().firstId)
      throw Wrong(set.line, "tilesets are not in the order of firstgid");
    if (auto tiles = set.find("tiles"))
      Reading(*tiles).each([&](const Value& tile) { tileset.tiles.push_back(readTile(tile)); });
    level.tilesets.push_back(std::move(tileset));
  });
  Reading(*layers).each([&](const Value& layer) { level.layers.push_back(readLayer(layer)); });
  return level;
}
}

const LevelLayer* LevelFile::layer(std::string_view name) const {
  for (auto layer = layers.rbegin(); layer != layers.rend(); ++layer)
    if (layer->name == name) return &*layer;
  return nullptr;
}

// Tilesets rise by `firstId`, so the first one from the back that doesn't start above `id` is the
// one that covers it. With sets from 1 and 101, id 105 is tile 4 of the second set. If that set
// doesn't list the tile, no earlier set is tried. Id 0, the empty cell, lies below every set and
// gives nullptr.
const Tile* LevelFile::tile(std::uint32_t id) const {
  for (auto set = tilesets.rbegin(); set != tilesets.rend(); ++set) {
    if (std::uint32_t(set->firstId) > id) continue;
    for (auto tile = set->tiles.rbegin(); tile != set->tiles.rend(); ++tile)
      if (std::uint32_t(tile->id) == id - set->firstId) return &*tile;
    return nullptr;
  }
  return nullptr;
}

Read<LevelFile> readLevel(std::string_view text, std::string name) {
  if (text.size() > LONGEST_LEVEL) return {{}, name + ": the file is too long"};
  try {
    // The tree lives until the end of this statement, long enough for typed() to copy from it.
    // `name` is copied, not moved, because the handler below needs it.
    return {typed(Text(text).read(), name), {}};
  } catch (const Wrong& wrong) {
    return {{}, name + ":" + wrong.what()};
  }
}

Read<LevelFile> readLevelFile(const std::string& path) {
  auto slash = path.find_last_of('/'), start = slash == std::string::npos ? 0 : slash + 1;
  // Without a dot in the file's name the length becomes huge, and substr() cuts it to the rest of
  // the path.
  auto name = path.substr(start, path.find_last_of('.') - start);
  std::ifstream file(path, std::ios::binary);
  if (!file) return {{}, name + ": the file cannot be opened"};
  std::string text;
  std::array<char, 64 << 10> part;
  // Stops soon after the limit instead of reading a huge file to its end; readLevel() then refuses
  // the text by its length. The last part is usually shorter than the buffer, so gcount() decides
  // how much to append, not the state of the stream.
  while (text.size() <= LONGEST_LEVEL && (file.read(part.data(), part.size()), file.gcount() > 0))
    text.append(part.data(), std::size_t(file.gcount()));
  return readLevel(text, name);
}

}
