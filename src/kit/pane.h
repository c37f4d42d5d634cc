// A layout for windows: a pane is a rectangle that is shared out by cutting strips from its sides. Fill what was cut
// off, go on with the rest:
//   Pane row = list.top(72, 8);                                // 8 stay free beneath it
//   row.left(80).add<Picture>("gui/hq/icon-1", Vec{58, 58});   // in the middle of its strip
//   row.right(110).write(std::to_string(limit), 34, GOLD);     // in smaller letters where it would be too long
//   row.text(context.texts["hq_param_text_1"], {.size = 24});  // in as many lines as there is room for
// Panes are mere numbers. What they place are plain children of a group, which cost nothing more.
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
  explicit Pane(engine::ScrollView&);  // its content: strips may go on beyond its end

  float width() const { return at.width; }
  float height() const { return at.height; }
  Vec size() const { return {at.width, at.height}; }

  // Cut off a strip; the rest begins behind the gap.
  Pane left(float width, float gap = 0);
  Pane right(float width, float gap = 0);
  Pane top(float height, float gap = 0);
  Pane bottom(float height, float gap = 0);
  Pane inside(float sides, float ends = 0) const;  // so much smaller at both sides, above and below

  // The cells of a table's row, from the left; those of width 0 share what the others leave.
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
  T& add(A&&... args) const {  // in its middle
    T& made = where->add<T>(std::forward<A>(args)...);
    made.place(at.centre());
    return made;
  }
  template <class T, class... A>
  T& fit(A&&... args) const {  // as large as the pane allows
    T& made = where->add<T>(std::forward<A>(args)...);
    fitInto(made, size(), at.centre());
    return made;
  }
  engine::Box& darken(float alpha = 0.28f, float radius = 8) const;  // the ground of rows and fields
  engine::Box& frame() const;                                        // the same with an edge
  // Shows how much is done, from 0 to 1. Answers what fills it.
  engine::Picture& bar(double part, std::string_view colour = "green") const;
  TextShadow& write(std::string words, float size, Colour = {}, Align = Align::centre) const;
  // In lines as wide as the pane; as high as it, with some air, unless the style says otherwise.
  RichText& text(std::string_view words, RichStyle = {},
                 std::span<const core::Placeholder> values = {}) const;

 private:
  Pane(engine::Rect at, Group& where) : where(&where), at(at) {}
  Group* where;
  engine::Rect at;
};

}
