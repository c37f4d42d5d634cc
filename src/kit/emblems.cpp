#include "kit/emblems.h"

#include <algorithm>

#include "core/tuning.h"
#include "player/player.h"

namespace kit {

using namespace engine;

ClanLogo::ClanLogo(Parent parent, Context& context, int logo, float size, bool isChosen) : Group(parent) {
  const core::Tuning& tuning = context.player.tuning;
  logo = std::clamp(logo, 1, tuning.clan_coats_num + tuning.clan_flags_num);
  const bool isCoat = logo <= tuning.clan_coats_num;
  const std::string plate = isCoat ? "gui/clans/clan-logo" : "gui/clans/clan-logoflag";
  add<Picture>(plate + (isChosen ? "-sel" : "-def"), Vec{size, size * 1.016f});
  auto& sign = add<Picture>("gui/translate/flags/coat/" + std::to_string(logo), Vec{size, size} * 0.69f);
  constexpr float MASK = 121;  // natural size of the round mask
  sign.mask = {.picture = "gui/hq/avatar-mask", .scale = size * 0.69f / MASK};
  // The coat of arms has a white background. Multiplying lets the metal plate show through.
  if (isCoat) sign.look.blend = Blend::multiply;
}

Picture& addCountryFlag(Group& to, std::string_view country, Vec size) {
  const bool isCode = std::ranges::all_of(country, [](char c) { return c >= 'a' && c <= 'z'; });
  const std::string flag = "gui/translate/flags/" + std::string(country);
  const bool isThere = isCode && !country.empty() && to.app().pictures.exists(flag);
  return to.add<Picture>(isThere ? flag : "gui/translate/flags/uk", size);
}

}
