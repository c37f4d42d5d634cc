#include "checks.h"

#include "data/dictionary.h"

namespace content {

void checkDictionary(const std::filesystem::path&, const std::filesystem::path& database, Problems&) {
  for (const int party : {1, 2, 3}) data::Dictionary(database, core::edition(party), "en");
}

}
