// What the pages of clans and tournaments share: their columns, colours, titles and the rows of their lists.
#pragma once
#include "api/clans.h"
#include "kit/colours.h"
#include "kit/overlays.h"
#include "kit/pane.h"

namespace clans {

using kit::CREAM, kit::GOLD, kit::Pane, kit::write;
constexpr engine::Colour SAND = engine::rgb(0xDDB76F), GREY = engine::rgb(0x9D9D9D);
constexpr engine::Colour DARK = engine::rgb(0x0E1008, 0.5f);  // the dark ground of lists and forms

// SIDE: how far the middles of the two columns are from the middle of the page. COLUMN: their width. TITLE: y
// of the page's name.
constexpr float SIDE = 216, COLUMN = 420, TOP = -266, BOTTOM = 330, TITLE = -304;
constexpr float COLUMN_GAP = 2 * SIDE - COLUMN;
Pane columns(kit::Group& page);  // room for both columns, with the gap between them
void addTitle(kit::Group&, std::string text, const char* picture);
engine::Box& addDarkBox(const Pane&);
// Adds an explanation: some lines of text beside an information sign.
void addExplanation(Pane, std::string_view text);
void addExplanationPlate(const Pane&, std::string_view text);  // like addExplanation(), but on a plate
// Replaces the spinner's picture by the text.
void replaceByText(kit::Spinner&, std::string_view text, float width);
// Cuts the name and adds "…" if it needs letters smaller than 0.65 * `size` to fit into `width`.
std::string shortened(engine::App&, const std::string& name, float size, float width);
// Asks the player, and calls `action` after a yes. "#" in `text` stands for `name`.
void confirm(kit::Group& asker, kit::Context&, std::string_view text, std::string name,
             std::function<void()> action);
kit::Button& addFightButton(const Pane&, kit::Context&, std::string label, std::function<void()> pressed);
// The picture of a prize, as large as the pane allows.
kit::Icon& addPrize(const Pane&, kit::Context&, api::ServerPrize::Type, int id);

}
