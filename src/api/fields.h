// Serialisation of requests and answers. Each type lists its fields once; game and server read and write with
// that list:
//   struct TopPlace { std::string name; int wins = 0, avatar = 1; };
//   inline void fields(Fields& f, TopPlace& p) {
//     f("name", p.name)("wins", p.wins, 0, 1'000'000).maybe("avatar", p.avatar, 1, 100);
//   }
// Limits follow a value: lowest and highest of a number, longest length of a text (bytes), most entries of a
// list and then the limits of an entry. A request or answer is invalid if a required field is missing, or if a
// field has the wrong type or exceeds its limits. But a list of records stays valid: only its invalid and
// surplus records are left out.
#pragma once
#include <algorithm>
#include <array>
#include <concepts>
#include <cstdint>
#include <limits>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace api {

constexpr std::int64_t HIGHEST = std::int64_t(1) << 53;  // no valid number is higher: a double can hold it

class Fields;
template <class T>
concept Record =
    std::is_empty_v<T> || (std::is_class_v<T> && requires(Fields& f, T& value) { fields(f, value); });

class Fields {
 public:
  virtual ~Fields() = default;

  template <class T, class... Limits>
  Fields& operator()(std::string_view name, T& to, Limits... limits) {
    return field(name, true, to, limits...);
  }
  // A field that may be missing or null. `to` then keeps its value.
  template <class T, class... Limits>
  Fields& maybe(std::string_view name, T& to, Limits... limits) {
    return field(name, false, to, limits...);
  }
  // A list or record that is written as a text of its own: JSON inside JSON.
  template <class T, class... Limits>
  Fields& packed(std::string_view name, T& to, Limits... limits) {
    field(name, false, to, limits...);
    pack(name);
    return *this;
  }
  // An index that is sent as a word from a list: f.word("type", period, PERIODS).
  template <class T>
  Fields& word(std::string_view name, T& to, std::span<const std::string_view> words) {
    if (enter(name, true)) {
      int number = int(to);
      choice(number, words);
      to = T(number);
      leave();
    }
    return *this;
  }

  // A value that is sent as a text. `write` makes the text. `read` returns nothing if the text is invalid.
  template <class T>
  Fields& spelled(std::string_view name, T& to, std::string (*write)(const T&),
                  std::optional<T> (*read)(std::string_view), std::size_t longest = 50'000) {
    std::string text = isWriting ? write(to) : "";
    if (!enter(name, true)) return *this;
    this->text(text, longest);
    if (!isWriting) {
      if (auto value = read(text))
        to = std::move(*value);
      else
        spoil("makes no sense");
    }
    leave();
    return *this;
  }
  // An optional field with any JSON value. `to` contains the value as JSON text.
  Fields& raw(std::string_view name, std::string& to) {
    if (!enter(name, false)) return *this;
    verbatim(to);
    leave();
    return *this;
  }

  // --- the value of a field, or of an entry of a list
  template <class T>
    requires std::integral<T> || std::is_enum_v<T>
  void value(T& to, std::int64_t lowest = lowestOf<T>(), std::int64_t highest = highestOf<T>()) {
    auto number = std::int64_t(to);
    this->number(number, std::max(lowest, lowestOf<T>()), std::min(highest, highestOf<T>()));
    to = T(number);
  }
  void value(double& to, double lowest, double highest) { real(to, lowest, highest); }
  void value(std::string& to, std::size_t longest = 200) { text(to, longest); }
  template <class T, class... Limits>
  void value(std::optional<T>& to, Limits... limits) {
    if (!to) to = T{};
    value(*to, limits...);
  }
  template <class T, class... Limits>
  void value(std::vector<T>& to, std::size_t most = 100, Limits... limits) {
    const std::size_t count = list(to.size(), most, Record<T>);
    if (!isWriting) to.clear();
    for (std::size_t i = 0; i < count; ++i) {
      enter(i);
      T& one = isWriting ? to[i] : to.emplace_back();
      value(one, limits...);
      if (!leaveEntry(Record<T>)) to.pop_back();
    }
  }
  template <class T, std::size_t N, class... Limits>
  void value(std::array<T, N>& to, Limits... limits) {
    const std::size_t count = list(N, N, true);
    for (std::size_t i = 0; i < count && i < N; ++i) {
      enter(i);
      value(to[i], limits...);
      leave();
    }
  }
  template <class T, class... Limits>
  void value(std::map<int, T>& to, std::size_t most = 100, Limits... limits) {
    record();
    if (!isWriting) {
      to.clear();
      for (const int key : keys(most)) to[key];
    }
    for (auto& [key, one] : to) field(std::to_string(key), true, one, limits...);
  }
  template <Record T>
  void value(T& to) {
    if constexpr (!std::is_empty_v<T>) {
      record();
      fields(*this, to);
    }
  }

  virtual void spoil(std::string_view why) = 0;  // makes the whole value invalid
  const bool isWriting;

 protected:
  explicit Fields(bool isWriting) : isWriting(isWriting) {}
  virtual bool enter(std::string_view name, bool isNeeded) = 0;  // false: the field is missing or null
  virtual void enter(std::size_t entry) = 0;                     // an entry of the current list
  virtual void leave() = 0;
  virtual bool leaveEntry(bool isRecord) = 0;  // false: the entry is invalid and must be left out
  virtual void pack(std::string_view name) = 0;
  virtual void record() = 0;
  virtual std::size_t list(std::size_t count, std::size_t most, bool isCut) = 0;
  virtual void number(std::int64_t&, std::int64_t lowest, std::int64_t highest) = 0;
  virtual void real(double&, double lowest, double highest) = 0;
  virtual void text(std::string&, std::size_t longest) = 0;
  virtual void choice(int&, std::span<const std::string_view> words) = 0;
  virtual void verbatim(std::string&) = 0;
  // Reads the keys of a std::map, which is sent as a record.
  virtual std::vector<int> keys(std::size_t most) = 0;

 private:
  template <class T, class... Limits>
  Fields& field(std::string_view name, bool isNeeded, T& to, Limits... limits) {
    if constexpr (requires { to.has_value(); }) {  // an empty std::optional isn't sent
      if (!isWriting || to) isNeeded = false;
      if (isWriting && !to) return *this;
    }
    if (enter(name, isNeeded)) {
      value(to, limits...);
      leave();
    }
    return *this;
  }
  template <class T>
  static constexpr std::int64_t lowestOf() {
    if constexpr (std::is_enum_v<T>)
      return lowestOf<std::underlying_type_t<T>>();
    else
      return std::max<std::int64_t>(-HIGHEST, std::int64_t(std::numeric_limits<T>::min()));
  }
  template <class T>
  static constexpr std::int64_t highestOf() {
    if constexpr (std::is_enum_v<T>)
      return highestOf<std::underlying_type_t<T>>();
    else if constexpr (sizeof(T) == 8)
      return HIGHEST;
    else
      return std::int64_t(std::numeric_limits<T>::max());
  }
};

struct Nothing {};  // an answer without content

}
