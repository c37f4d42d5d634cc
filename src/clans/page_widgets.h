// Colours, labels and signs that the pages of clans and tournaments share.
#pragma once
#include "kit/button.h"
#include "kit/colours.h"
#include "kit/overlays.h"
#include "kit/text.h"

namespace clans {

using kit::CREAM, kit::GOLD, kit::write;
constexpr engine::Colour SAND = engine::rgb(0xDDB76F), GREY = engine::rgb(0x9D9D9D);
constexpr engine::Colour FIELD = engine::rgb(0x0E1008, 0.5f);  // on which a part of a page lies

// Of a page: its name, and below it two columns.
constexpr float SIDE = 216, COLUMN = 420, TOP = -266, BOTTOM = 330, TITLE = -304;
void addTitle(kit::Group&, std::string text, const char* picture);
// What it is about, in a few lines beside a sign.
void addWords(kit::Group&, std::string_view text, engine::Vec at, engine::Vec size);
// Nothing is there to wait for: why.
void sayInstead(kit::Spinner&, std::string_view text, float width);
constexpr float DIVIDER = 18;  // height of the line between the rows of a list
// Somebody's name, so long that it can still be read at that width.
std::string shortened(engine::App&, const std::string& name, float size, float width);
// Does it when the player says yes. "#" in the text stands for the name.
void confirm(kit::Group& asker, kit::Context&, std::string_view text, std::string name,
             std::function<void()> action);
// The way into battle, between laurels.
kit::Button& addFightButton(kit::Group&, kit::Context&, std::string label, engine::Vec at,
                            std::function<void()> pressed);

}
