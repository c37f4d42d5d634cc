// The reward of a big quest as a picture that fits into a square. The group's origin is the centre.
#pragma once
#include "kit/context.h"
#include "store/dictionary.h"

namespace kit {

class QuestIcon : public Group {
 public:
  QuestIcon(Parent, Context&, const store::dict::BigQuest&, float side);
};

}
