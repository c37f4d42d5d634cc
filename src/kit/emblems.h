// Signs by which players and clans are known.
#pragma once
#include "kit/context.h"

namespace kit {

// A clan's logo: a coat of arms, or from number 20 on a flag.
class ClanLogo : public Group {
 public:
  ClanLogo(Parent, Context&, int logo, float size, bool isChosen = false);
};

// By its code, such as "de". A country without a picture gets the flag of the others.
engine::Picture& addCountryFlag(Group&, std::string_view country, Vec size);

}
