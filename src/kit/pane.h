// A layout helper for windows: a rectangle that is divided by cutting strips from its sides. Fill the strip
// that was cut off, and go on with the rest:
//   Pane row = list.top(72, 8);                                // 8 stay free beneath it
//   row.left(80).add<Picture>("gui/hq/icon-1", Vec{58, 58});   // in the middle of its strip
//   row.right(110).write(std::to_string(limit), 34, GOLD);     // one line; a long one gets smaller letters
//   row.text(context.texts["hq_param_text_1"], {.size = 24});  // wraps into lines, then gets smaller letters
// A pane is a rectangle in a group, not a node. The nodes that it creates are children of this group.
#pragma once
#include <algorithm>
#include <array>
#include <numeric>

#include "engine/widgets.h"
#include "kit/button.h"
#include "kit/icon.h"

namespace kit {

class Pane {
 public:
  Pane(Group& where, Vec size, Vec middle = {});
  // You can cut more strips than fit into the view. The player scrolls to the others.
  explicit Pane(engine::ScrollView&);

  float width() const { return at.width; }
  float height() const { return at.height; }
  Vec size() const { return {at.width, at.height}; }

  // Each cuts a strip off this pane and returns it. `gap`: free space between the strip and the rest.
  Pane left(float width, float gap = 0);
  Pane right(float width, float gap = 0);
  Pane top(float height, float gap = 0);
  Pane bottom(float height, float gap = 0);
  // Leaves out a margin: `sides` at the left and right, `ends` above and below.
  Pane inside(float sides, float ends = 0) const;

  // The cells of a table's row, from the left. Cells of width 0 share the room that the others leave.
  template <std::size_t N>
  std::array<Pane, N> cells(const float (&widths)[N]) const {
    const float fixed = std::accumulate(widths, widths + N, 0.f);
    const float share = (at.width - fixed) / std::max(float(std::count(widths, widths + N, 0.f)), 1.f);
    Pane rest = *this;
    return [&]<std::size_t... I>(std::index_sequence<I...>) {
      return std::array{rest.left(widths[I] > 0 ? widths[I] : share)...};
    }(std::make_index_sequence<N>());
  }

  template <class T, class... A>
  T& add(A&&... args) const {  // a new child in the middle of the pane
    T& made = where->add<T>(std::forward<A>(args)...);
    made.place(at.centre());
    return made;
  }
  template <class T, class... A>
  T& fit(A&&... args) const {  // the same, scaled so that it just fits into the pane
    T& made = where->add<T>(std::forward<A>(args)...);
    fitInto(made, size(), at.centre());
    return made;
  }
  engine::Box& darken(float alpha = 0.28f, float radius = 8) const;
  engine::Box& frame() const;  // adds a dark background with an edge
  // A progress bar: `part` is done, from 0 to 1. Returns the picture that fills the bar.
  engine::Picture& bar(double part, std::string_view colour = "green") const;
  Label& write(std::string words, float size, Colour = {}, Align = Align::centre) const;
  // The text is as wide as the pane. If the style sets no height, the text may fill 85 % of the pane's
  // height.
  RichText& text(std::string_view words, RichStyle = {},
                 std::span<const core::Placeholder> values = {}) const;

 private:
  Pane(engine::Rect at, Group& where) : where(&where), at(at) {}
  Group* where;
  engine::Rect at;
};

}
