// Pictures that identify players and clans: coats of arms and flags.
#pragma once
#include "kit/context.h"

namespace kit {

// A clan's logo: a coat of arms, or a flag if the number is above Tuning::clan_coats_num.
class ClanLogo : public Group {
 public:
  ClanLogo(Parent, Context&, int logo, float size, bool isChosen = false);
};

// `country`: a code such as "de". If there is no flag for this code, adds the British flag.
engine::Picture& addCountryFlag(Group&, std::string_view country, Vec size);

}
