/*
 * Converts the small structs inside dictionary rows from and to JSON, and instantiates the schema
 * code for the row types. Most structs are short arrays whose positions give the meaning, while a
 * MapPiece is an object with named fields. Each decode() returns whether the JSON fitted, and must
 * accept what its encode() writes.
 */
#include "store/dict_base.h"
#include "store/dict_missions.h"
#include "store/dict_shop.h"
#include "store/dict_units.h"
#include "store/schema_code.h"

namespace store {

namespace dict {

using store::decode, store::encode;

bool decode(const json& from, Influence& to) { return decodeList(from, to.skill, to.points); }
json encode(const Influence& from) { return json::array({from.skill, from.points}); }
bool decode(const json& from, Wake& to) { return decodeList(from, to.offset, to.scale); }
json encode(const Wake& from) { return json::array({encode(from.offset), encode(from.scale)}); }
bool decode(const json& from, FlightScale& to) { return decodeList(from, to.high, to.low); }
json encode(const FlightScale& from) { return json::array({encode(from.high), encode(from.low)}); }
bool decode(const json& from, Steps& to) { return decodeList(from, to.i, to.j); }
json encode(const Steps& from) { return json::array({from.i, from.j}); }

// [5, 2] is two of unit 5, and [5, 2, [7, 7]] adds passengers. With the short form,
// `to.passengers` stays as it was.
bool decode(const json& from, EventUnits& to) {
  return from.is_array() && from.size() == 3 ? decodeList(from, to.unit, to.count, to.passengers)
                                             : decodeList(from, to.unit, to.count);
}
json encode(const EventUnits& from) {
  json list = json::array({from.unit, from.count});
  // Leaving out an empty list gives the short form, which decode() reads as a pair.
  if (!from.passengers.empty()) list.push_back(from.passengers);
  return list;
}

// The one list of names for both directions, so a field added here is read and written alike.
template <class Use>
void eachField(Use use) {
  use("objectId", &MapPiece::objectId);
  use("type", &MapPiece::type);
  use("x", &MapPiece::x);
  use("y", &MapPiece::y);
  use("xScale", &MapPiece::xScale);
  use("yScale", &MapPiece::yScale);
  use("rotation", &MapPiece::rotation);
  use("visibility", &MapPiece::visibility);
  use("alliance", &MapPiece::alliance);
}
bool decode(const json& from, MapPiece& to) {
  bool good = from.is_object();
  eachField([&](const char* name, auto member) {
    // A missing key keeps the member's default, such as 1 for `xScale`. After the first value that
    // doesn't fit, `good` stays false and the remaining fields are skipped.
    if (good && from.contains(name)) good = decode(from[name], to.*member);
  });
  return good;
}
json encode(const MapPiece& from) {
  json object = json::object();
  eachField([&](const char* name, auto member) { object[name] = encode(from.*member); });
  return object;
}

}

// Stands below the overloads above, so that they are declared when the code for rows such as Unit,
// with its Wake, is instantiated.
template struct Generated<
    dict::Unit, dict::IngameBuilding, dict::General, dict::MilitaryRank, dict::Specialization, dict::Gadget,
    dict::GadgetOffer, dict::Reward, dict::Building, dict::BuildingLevelPic, dict::Headquarters,
    dict::Railway, dict::PumpPrice, dict::Storage, dict::Research, dict::Mission, dict::Event, dict::Pack,
    dict::MissionLimit, dict::MissionBackup, dict::HForce, dict::Help, dict::MissionHelp, dict::OnlineHelp,
    dict::LocalQuest, dict::BigQuest, dict::BigQuestTask, dict::BigQuestTarget, dict::BigQuestEvent,
    dict::Product, dict::SpecialOffer, dict::SpecialEventText, dict::PromoTarget, dict::PromoPrizeType>;

}
