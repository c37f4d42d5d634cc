// Pictures that identify players and clans: coats of arms and flags.
#pragma once
#include "kit/context.h"

namespace kit {

// A clan's logo: a coat of arms, or from number 20 on a flag.
class ClanLogo : public Group {
 public:
  ClanLogo(Parent, Context&, int logo, float size, bool isChosen = false);
};

// `country`: a code such as "de". Countries without a picture get a common flag.
engine::Picture& addCountryFlag(Group&, std::string_view country, Vec size);

}
