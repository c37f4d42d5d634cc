/*
 * Interprets the server's data on a clan, works out the points for a victory, and pays out the
 * clan's prize. Reading is all or nothing: a value out of range, or a prize that the dictionary
 * doesn't know, gives no result instead of a half-filled one. The setting "upclan" decides whether
 * a prize is still due.
 */
#include "progress/clan_growth.h"

#include "net/reader.h"
#include "player/player.h"
#include "player/wallet.h"
#include "store/dictionary.h"
#include "store/goods.h"

namespace progress {

using nlohmann::json;

std::optional<ClanGrowth> readClanGrowth(const player::Player& player, const json& answer) {
  if (!answer.is_object() || !answer.contains("clan_level_data")) return {};
  ClanGrowth clan;
  int line = 0, prize = 0, number = 0;
  net::Reader reader(answer);
  reader.number("current_prize_type", line, 1, 3).optional().text("flag", clan.flag, 20);
  for (std::size_t i = 0; i < clan.points.size(); ++i)
    reader.number("prize_type" + std::to_string(i + 1) + "_number", clan.points[i], 0);
  if (!reader) return {};

  const std::string name = "prize_type_" + std::to_string(line);
  net::Reader level(answer["clan_level_data"]);
  level.number(name, prize, 1)
      .number(name + "_number", number, 1, 100'000)
      .number("need_wins", clan.needWins, 1);
  if (!level) return {};
  using store::Goods;
  if (line == 1) {
    clan.prize = {Goods::unit, number, prize};
    if (!player.dict.units.find(prize)) return {};
  } else if (line == 2) {
    const store::dict::Gadget* gadget = player.dict.gadgets.find(prize);
    if (!gadget) return {};
    // The number counts packs: 2 packs of a gadget with a count of 5 give 10.
    clan.prize = {Goods::gadget, number * gadget->count, prize};
  } else {
    // In the third line, the prize isn't a dictionary id but chooses the currency: 2 is steel, 3
    // is soldiers, and other values mean money.
    clan.prize = {prize == 2 ? Goods::steel : prize == 3 ? Goods::soldiers : Goods::balance, number};
  }
  return clan;
}

int growthPoints(const player::Player& player) {
  // Each level may have come as text within the text.
  const auto decode = [](json value) {
    return value.is_string() ? json::parse(value.get<std::string>(), nullptr, false) : value;
  };
  const auto part = [&](const json& of, const char* name) {
    // A missing part becomes null, and looping over null does nothing, so a player without a last
    // battle simply gets no extra points.
    return of.is_object() && of.contains(name) ? decode(of[name]) : json();
  };
  int extra = 0;
  const json general = part(decode(player.settings.getJson("last_used_gadgets")), "gadgets");
  for (const json& gadget : part(general, "gadgets")) {
    constexpr std::pair<int, int> CLAN_GADGETS[] = {{36, 2}, {37, 3}, {38, 10}};
    // The best gadget counts, not the sum: 36 and 38 together give 10 extra points, so 13 with
    // premium.
    for (const auto& [id, points] : CLAN_GADGETS)
      if (net::wholeNumber(gadget) == id) extra = std::max(extra, points);
  }
  return (player.isPremium() ? 3 : 1) + extra;
}

bool payClanPrize(player::Player& player, const store::Goods& prize) {
  // Giving the prize and clearing the setting share a transaction: if either fails, the prize
  // stays due, and after success a second call returns false.
  return player.getSetting("upclan") == 1 &&
         player.transaction([&] { return player.wallet.give({prize}) && player.setSetting("upclan", 0); });
}

}
