#pragma once
#include "kit/context.h"
#include "store/dictionary.h"

namespace kit {

// What a big quest brings, as large as a square of this side allows. Its origin is the middle.
class QuestIcon : public Group {
 public:
  QuestIcon(Parent, Context&, const store::dict::BigQuest&, float side);
};

}
