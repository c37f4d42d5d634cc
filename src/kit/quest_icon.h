// A picture of a big quest's reward, at most `side` units wide and high. The group's origin is the centre.
#pragma once
#include "kit/context.h"
#include "store/dictionary.h"

namespace kit {

class QuestIcon : public Group {
 public:
  QuestIcon(Parent, Context&, const store::dict::BigQuest&, float side);
};

}
