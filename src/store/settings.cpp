#include "store/settings.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <nlohmann/json.hpp>
#include <stdexcept>
#include <type_traits>
#include <unordered_map>
#include <utility>

#include "store/setting_names.h"
#include "store/store.h"
#include "store/table.h"

namespace store {

using nlohmann::json;

namespace {

struct Row {  // a saved setting; its value is in `text` or in `number`
  int id = 0;
  std::string_view var, text;
  std::int64_t number = 0;
  bool isText = false;
  std::int64_t modified = 0;

  std::string words() const {
    std::string words = "id=" + std::to_string(id) + ";var=";
    words.append(var).append(isText ? ";text=" : ";int=");
    if (isText)
      words.append(text);
    else
      words.append(std::to_string(number));
    return words.append(";modified=").append(std::to_string(modified));
  }
};

// The value for a damaged setting: 0 for money, otherwise its default.
std::int64_t safeValue(const NumberSetting& setting) {
  for (std::string_view money : {"balance", "steel", "soldiers", "badges", "horns", "gold"})
    if (setting.name == money) return 0;
  return setting.initial;
}
std::string safeValue(const TextSetting& setting) { return std::string(setting.initial); }

// Also accepts numbers with a decimal point, because some servers send 5 as 5.0. The limit leaves room for
// additions, which could overflow otherwise.
bool isUsableNumber(const json& value) { return value.is_number() && std::abs(value.get<double>()) < 1e15; }

struct Rows {
  explicit Rows(Store& store)
      : store(store),
        insert((create(store.database()), store.database()),
               "INSERT OR REPLACE INTO settings (id, var, text, int, modified, hash) VALUES (?,?,?,?,?,?)"),
        lastId(lastIdOf(store.database(), "settings")) {}

  static void create(Database& database) {
    database.run(
        "CREATE TABLE IF NOT EXISTS settings (id INTEGER PRIMARY KEY AUTOINCREMENT, var TEXT NOT NULL, "
        "text TEXT DEFAULT '', int INTEGER DEFAULT 0, modified INTEGER DEFAULT 0, hash TEXT NOT NULL DEFAULT "
        "'')");
  }

  void write(const Row& row) {
    const std::string hash = store.hash(row.words());
    insert.bind(0, std::int64_t(row.id));
    insert.bind(1, row.var);
    if (row.isText) {
      insert.bind(2, row.text);
      insert.bindNull(3);
    } else {
      insert.bindNull(2);
      insert.bind(3, row.number);
    }
    insert.bind(4, row.modified);
    insert.bind(5, std::string_view(hash));
    insert.run();
  }

  Store& store;
  Statement insert;
  int lastId;
};

template <class T>
struct Slot {
  std::string_view name;
  T value{};
  int row = 0;  // 0: not saved yet
  bool isDamaged = false;
};

template <class T>
struct Slots : std::vector<Slot<T>> {  // first the settings of setting_names.h, then all others
  int add(std::string_view name, std::uint64_t sum) {
    this->push_back({name});
    return places[sum] = int(this->size()) - 1;
  }
  Slot<T>* find(std::uint64_t sum) {
    const auto place = places.find(sum);
    return place == places.end() ? nullptr : &(*this)[std::size_t(place->second)];
  }
  std::unordered_map<std::uint64_t, int> places;  // by the hash of the name
};

// Replaces the value of a damaged setting. Even the name may be damaged, so unknown ones are ignored.
template <class T, class Known>
void reset(Slots<T>& slots, const Known& known, const Row& damaged) {
  for (std::size_t i = 0; i < std::size(known); ++i)
    if (known[i].name == damaged.var) slots[i] = {known[i].name, safeValue(known[i]), damaged.id, true};
}

}

struct Settings::Values final : Journal {
  Values(Store& store, std::function<std::int64_t()> now, std::string_view username);
  void load();
  void take(const Row&);
  void addMissing(std::string_view username);

  template <class T, class Key>
  static int place(const Slots<T>& slots, const Key& key) {
    const auto found = slots.places.find(key.sum);
    if (found == slots.places.end()) throw std::logic_error(std::string("no setting is called ") + key.name);
    return found->second;
  }
  auto& operator[](NumberKey key) const { return numbers[std::size_t(place(numbers, key))]; }
  auto& operator[](TextKey key) const { return texts[std::size_t(place(texts, key))]; }
  bool set(NumberKey key, std::int64_t value) { return set(numbers, place(numbers, key), value); }
  bool set(TextKey key, std::string value) { return set(texts, place(texts, key), std::move(value)); }
  template <class T>
  bool set(Slots<T>& slots, int place, T value);
  void saved() override;
  void undone() override;

  struct Before {
    bool isText;
    int place;
    Slot<std::int64_t> number;
    Slot<std::string> text;
  };
  Store& store;
  const std::function<std::int64_t()> now;
  Rows rows;
  Slots<std::int64_t> numbers;
  Slots<std::string> texts;
  std::vector<Before> journal;
  std::deque<std::string> madeNames;
};

Settings::Values::Values(Store& store, std::function<std::int64_t()> now, std::string_view username)
    : store(store), now(std::move(now)), rows(store) {
  for (const NumberSetting& key : NUMBER_SETTINGS) numbers.add(key.name, sumOf(key.name));
  for (const TextSetting& key : TEXT_SETTINGS) texts.add(key.name, sumOf(key.name));
  load();
  if (store.restoreRows("settings", "id, var, text, int, modified, hash")) load();
  store.change([&] {
    addMissing(username);
    return true;
  });
}

void Settings::Values::load() {
  Statement stored(store.database(), "SELECT id, var, text, int, modified, hash FROM settings ORDER BY id");
  while (stored.step()) {
    const Row row{int(stored.integer(0)), stored.text(1),   stored.text(2),
                  stored.integer(3),      stored.isNull(3), stored.integer(4)};
    if (store.hasValidHash(row.words(), stored.text(5))) {
      take(row);
      continue;
    }
    store.damaged.push_back({"settings", row.id, std::string(row.var)});
    reset(numbers, NUMBER_SETTINGS, row);
    reset(texts, TEXT_SETTINGS, row);
  }
}

void Settings::Values::take(const Row& row) {
  const std::uint64_t sum = sumOf(row.var);
  if (!numbers.find(sum) && !texts.find(sum)) {  // a name that isn't in setting_names.h
    const std::string_view name = madeNames.emplace_back(row.var);
    if (row.isText)
      texts.add(name, sum);
    else
      numbers.add(name, sum);
  }
  if (Slot<std::string>* text = texts.find(sum))
    *text = {text->name, std::string(row.text), row.id};
  else if (Slot<std::int64_t>* number = numbers.find(sum))
    *number = {number->name, row.number, row.id};
}

void Settings::Values::addMissing(std::string_view username) {
  const std::int64_t time = now();
  for (std::size_t i = 0; i < std::size(NUMBER_SETTINGS); ++i) {
    const auto& [name, initial, isInserted] = NUMBER_SETTINGS[i];
    if (!isInserted || numbers[i].row) continue;
    const bool isTime = name == "track1_arrival" || name == "track2_arrival" || name == "last_barrel_fill" ||
                        name == "game_started";
    set(numbers, int(i), isTime ? time : initial);
  }
  for (std::size_t i = 0; i < std::size(TEXT_SETTINGS); ++i) {
    const auto& [name, initial, isInserted] = TEXT_SETTINGS[i];
    if (isInserted && !texts[i].row) set(texts, int(i), std::string(name == "username" ? username : initial));
  }
}

Settings::Settings(Store& store, std::function<std::int64_t()> now, std::string_view username)
    : values(std::make_unique<Values>(store, std::move(now), username)) {}
Settings::~Settings() = default;

std::int64_t Settings::getSetting(NumberKey key) const { return (*values)[key].value; }
const std::string& Settings::getText(TextKey key) const { return (*values)[key].value; }
bool Settings::isDamaged(NumberKey key) const { return (*values)[key].isDamaged; }

template <class T>
bool Settings::Values::set(Slots<T>& slots, int place, T value) {
  constexpr bool isText = std::is_same_v<T, std::string>;
  {
    const Slot<T>& slot = slots[std::size_t(place)];
    if (slot.row && !slot.isDamaged && slot.value == value) return true;
  }
  return store.change([&] {
    store.enter(*this);
    Slot<T>& slot = slots[std::size_t(place)];
    Row row{slot.row ? slot.row : rows.lastId + 1, slot.name, {}, 0, isText, now()};
    if constexpr (isText)
      row.text = value;
    else
      row.number = value;
    rows.write(row);
    rows.lastId = std::max(rows.lastId, row.id);

    Before& before = journal.emplace_back(Before{isText, place, {}, {}});
    Slot<T> next{slot.name, std::move(value), row.id, false};
    if constexpr (isText)
      before.text = std::exchange(slot, std::move(next));
    else
      before.number = std::exchange(slot, std::move(next));
    return true;
  });
}

bool Settings::setSetting(NumberKey key, std::int64_t value) { return values->set(key, value); }
bool Settings::setSetting(TextKey key, std::string_view value) {
  return values->set(key, std::string(value));
}
bool Settings::setJson(TextKey key, const json& value) { return values->set(key, value.dump()); }
bool Settings::addSettingValue(NumberKey key, std::int64_t value) {
  return values->set(key, getSetting(key) + value);
}

json Settings::getJson(TextKey key) const {
  json value = json::parse(getText(key), nullptr, false);
  return value.is_discarded() ? json() : value;
}

NumberKey Settings::number(std::string_view family, int n) {
  const std::string name = std::string(family) + std::to_string(n);
  const std::uint64_t sum = sumOf(name);
  auto& numbers = values->numbers;
  if (!numbers.find(sum)) numbers.add(values->madeNames.emplace_back(name), sum);
  return {numbers.find(sum)->name.data(), sum};
}

json Settings::save() const {
  json rows = json::array();
  for (const auto& slot : values->numbers)
    if (slot.row && !slot.isDamaged) rows.push_back({{"var", slot.name}, {"int", slot.value}});
  for (const auto& slot : values->texts)
    if (slot.row && !slot.isDamaged) rows.push_back({{"var", slot.name}, {"text", slot.value}});
  return rows;
}

bool Settings::restore(const json& rows) {
  auto& numbers = values->numbers;
  auto& texts = values->texts;
  return values->store.change([&] {
    for (const json& row : rows) {
      const auto name = row.find("var"), number = row.find("int"), text = row.find("text");
      if (name == row.end() || !name->is_string()) continue;
      const auto isNamed = [&](const auto& slot) {
        return slot.name == name->template get_ref<const std::string&>();
      };
      const auto ofNumber = std::find_if(numbers.begin(), numbers.end(), isNamed);
      const auto ofText = std::find_if(texts.begin(), texts.end(), isNamed);
      if (ofNumber != numbers.end() && number != row.end() && isUsableNumber(*number))
        values->set(numbers, int(ofNumber - numbers.begin()), number->get<std::int64_t>());
      if (ofText != texts.end() && text != row.end())  // some backups contain JSON instead of a text
        values->set(texts, int(ofText - texts.begin()),
                    text->is_string() ? text->get<std::string>() : text->dump());
    }
    return true;
  });
}

void Settings::Values::undone() {
  for (; !journal.empty(); journal.pop_back()) {
    Before& before = journal.back();
    if (before.isText)
      texts[std::size_t(before.place)] = std::move(before.text);
    else
      numbers[std::size_t(before.place)] = std::move(before.number);
  }
}

void Settings::Values::saved() {
  for (const Before& before : std::exchange(journal, {})) {
    const std::size_t place = std::size_t(before.place);
    if (before.isText)
      store.announce(SettingChanged{texts[place].name});
    else
      store.announce(SettingChanged{numbers[place].name, numbers[place].value, before.number.value});
  }
}

}
