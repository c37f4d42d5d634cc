/*
 * Compiles the storage code for the row types of the player's tables, and defines how two nested
 * types look as JSON. Both are written as short arrays without names, so the position of a value
 * carries its meaning.
 */
#include "player/army.h"
#include "player/device_data.h"
#include "player/generals.h"
#include "player/home_base.h"
#include "player/offers.h"
#include "player/quests.h"
#include "player/records.h"
#include "store/table_code.h"

namespace player {

using nlohmann::json;
using store::decode, store::decodeList, store::encode;

// Column 3 and row 5 are saved as [3, 5]. Reading and writing must keep the same order, or saved
// roads would be misread.
bool decode(const json& from, RoadCell& to) { return decodeList(from, to.column, to.row); }
json encode(const RoadCell& from) { return json::array({from.column, from.row}); }
bool decode(const json& from, BuildingPlace& to) { return decodeList(from, to.x, to.y, to.cell); }
json encode(const BuildingPlace& from) { return json::array({encode(from.x), encode(from.y), from.cell}); }

}

namespace store {

using namespace player;

// Lists the same row types as the tables below; a new row type belongs in both places. One
// instantiation serves all tables with that row type, such as `goals` and `pack_goals`.
template struct Generated<Building, Unit, Research, Road, General, GeneralRental, Gadget, Reward,
                          ReachedObjective, Barrel, LocalQuest, BigQuest, PremiumQuest, Event, BuildingStock,
                          SpecialOffer, Promo, CachedImage, LevelCache, LeaderboardRow, Parcel>;
template class Table<Building>;
template class Table<Unit>;
template class Table<Research>;
template class Table<Road>;
template class Table<General>;
template class Table<GeneralRental>;
template class Table<Gadget>;
template class Table<Reward>;
template class Table<ReachedObjective>;
template class Table<Barrel>;
template class Table<LocalQuest>;
template class Table<BigQuest>;
template class Table<PremiumQuest>;
template class Table<Event>;
template class Table<BuildingStock>;
template class Table<SpecialOffer>;
template class Table<Promo>;
template class Table<CachedImage>;
template class Table<LevelCache>;
template class Table<LeaderboardRow>;
template class Table<Parcel>;

}
