/*
 * Checks the translation between battle reports and JSON messages in both directions. A table
 * pairs reports with the exact text expected for them: the first test encodes and decodes each
 * pair, and the second gives malformed values to the decoder, then uses the same table as raw
 * material for random damage. Both tests compare reports through their encoded text, so the report
 * types need no comparison of their own.
 */
#include "online/report_codec.h"

#include <gtest/gtest.h>

#include <random>

#include "net/protocol.h"

namespace {

using namespace battle::report;
using battle::BuildingId, battle::EndReason, battle::Report, battle::Side, battle::TrenchId;
using nlohmann::json;

// Reports of each kind, and their messages. A kind can have several actions, such as "enter_b" and "leave_b".
const std::pair<Report, std::string_view> REPORTS[] = {
    {UnitPlace{12, core::toMap({1234, -567}), 88.5f, 3, 16},
     R"({"action":"sync_unit","value":{"cf":16,"hp":88.5,"s":3,"uID":12,"x":1234,"y":-567}})"},
    // Coordinates are rounded towards the middle of the cell, so that the unit doesn't leave its cell.
    {UnitPlace{12, {1071.7f, 1050}, 88.5f, 3, 16},
     R"({"action":"sync_unit","value":{"cf":16,"hp":88.5,"s":3,"uID":12,"x":21,"y":1060}})"},
    {SetOut{3, {{1, 2}, {2, 3}}, 7, {}},
     R"({"action":"move","value":{"f":7,"path":[{"x":1,"y":2},{"x":2,"y":3}],"uID":3}})"},
    {SetOut{3, {{1, 2}}, 0, BuildingId{4, 1}},
     R"({"action":"move_to_b","value":{"bID":5,"path":[{"x":1,"y":2}],"uID":3}})"},
    {HitPoints{4, 0.04f}, R"({"action":"change_hp","value":{"hp":0.1,"uID":4}})"},
    {HitPoints{4, 0.00001f}, R"({"action":"change_hp","value":{"hp":0.1,"uID":4}})"},
    {Died{4, false}, R"({"action":"explode_unit","value":{"uID":4}})"},
    {Died{4, true}, R"({"action":"explode_unit","value":{"eT":4,"uID":4}})"},
    {Joined{200'005, 9, Side::enemy, {4, 5}},
     R"({"action":"create_unit","value":{"id":9,"nNPC":true,"p":2,"uID":200005,"x":4,"y":5}})"},
    {InBuilding{3, BuildingId{0, 1}}, R"({"action":"enter_b","value":{"bID":1,"uID":3}})"},
    {InBuilding{3, {}}, R"({"action":"leave_b","value":{"uID":3}})"},
    {BuildingLost{BuildingId{6, 1}}, R"({"action":"destroy_b","value":7})"},
    {InTrench{3, TrenchId{1, 1}, 2}, R"({"action":"move_to_trench","value":{"tID":2,"tsID":3,"uID":3}})"},
    {InTrench{3, {}, 0}, R"({"action":"move_out_from_trench","value":{"uID":3}})"},
    {Aboard{3, 8}, R"({"action":"enter_ship","value":{"sID":8,"uID":3}})"},
    {Landed{8}, R"({"action":"leave_ship","value":{"sID":8}})"},
    {Hooked{3, 8, 40}, R"({"action":"hook","value":{"cUID":8,"d":40,"uID":3}})"},
    {Hooked{3, 0, 0}, R"({"action":"unhook","value":{"uID":3}})"},
    {Dug{3, true}, R"({"action":"bury_unit","value":{"uID":3}})"},
    {Dug{3, false}, R"({"action":"unbury_unit","value":{"uID":3}})"},
    {Lying{3, true}, R"({"action":"lie","value":{"uID":3}})"},
    {Lying{3, false}, R"({"action":"stand","value":{"uID":3}})"},
    {Deployed{3, true}, R"({"action":"set_fire_mode","value":{"m":"f","uID":3}})"},
    {Aimed{3, 7}, R"({"action":"aim","value":{"tUID":7,"uID":3}})"},
    {Raised{3, true, 5}, R"({"action":"set_k","value":{"f":5,"uID":3}})"},
    {Raised{3, false, 0}, R"({"action":"unset_k","value":{"uID":3}})"},
    {FiredAtCell{3, {4, 5}, 3'123'456, 9},
     R"({"action":"fire_a","value":{"c":{"x":128,"y":160},"f":9,"s":3123456,"uID":3}})"},
    {MineLaid{Side::enemy, core::toMap({40, 50}), 900},
     R"({"action":"deploy_m","value":{"d":900,"p":2,"x":40,"y":50}})"},
    {Raid{66, Side::enemy, {4, 5}, 3, {{4, 5}, {5, 5}}, 99, 1'000'009, 17},
     R"({"action":"airstrike","value":{"to":[{"x":4,"y":5}],"units":[{"count":3,"dictUnitID":66,"formation":[{"x":4,"y":5},{"x":5,"y":5}],"group":99,"planeuID":1000009,"playerSide":2,"randomSeed":17}]}})"},
    {Patrol{60, Side::enemy, 17}, R"({"action":"scout_plane","value":{"id":60,"p":2,"s":17}})"},
    {Beaten{true}, R"({"action":"i_surrendered","value":{}})"},
    {Beaten{false}, R"({"action":"i_lose","value":{}})"},
    {Score{{Side::own, Side::none, Side::enemy, Side::own, Side::own}, 12, EndReason::winZones, {4, 200'005}},
     R"({"action":"score","value":{"d":[4,200005],"e":6,"t":12,"z":[1,0,2,1,1]}})"},
};

// nlohmann::json keeps the keys of an object sorted, so the text doesn't depend on the order in
// which the encoder sets the fields. For the same reason, the strings in the table must have
// sorted keys.
std::string textOf(const Report& report) {
  const online::EncodedReport told = online::encodeReport(report);
  // A null value is written as {}, which is what the table expects where a report has nothing to
  // tell, as for Beaten.
  return json{{"action", told.action}, {"value", told.value.is_null() ? json::object() : told.value}}.dump();
}

// Compares texts instead of reports after decoding, because encoding rounds: HitPoints 0.04 is
// sent as 0.1 and comes back as about 0.1. Only the second encoding must agree with the first one.
TEST(ReportCodec, EncodesAndDecodesEveryReport) {
  // Collects the variant index of each report in the table. If a new kind of report is added
  // without an entry in the table, the count at the end no longer matches the size of the variant.
  std::set<std::size_t> kinds;
  for (const auto& [report, text] : REPORTS) {
    EXPECT_EQ(textOf(report), text);
    const json told = json::parse(text);
    const auto back = online::decodeReport(told["action"].get<std::string>(), told["value"]);
    ASSERT_TRUE(back) << text;
    EXPECT_EQ(textOf(*back), text);
    kinds.insert(report.index());
  }
  EXPECT_EQ(kinds.size(), std::variant_size_v<Report>);
  // The decoder also understands "dead_unit" as a death, although the table has "explode_unit" for
  // both forms of Died.
  EXPECT_TRUE(std::get<Died>(*online::decodeReport("dead_unit", {{"uID", 4}})).number == 4);
  // An action that isn't a report must give an empty result, not an exception.
  EXPECT_FALSE(online::decodeReport("ping", {}));
}

TEST(ReportCodec, RejectsInvalidMessages) {
  // The entries are well-formed JSON with unusable content: missing fields, wrong types, or values
  // out of range. For example, 1e39 doesn't fit into a float, whose limit is about 3.4e38, a raid
  // of 51 planes is one too many, and "z" needs five zones but gets four.
  for (
      const char* bad : {
          R"({"a":"move","v":{"uID":3}})",
          R"({"a":"move","v":{"uID":3,"f":17,"path":[]}})",
          R"({"a":"move","v":{"uID":3,"f":1,"path":[{"x":0,"y":2}]}})",
          R"({"a":"sync_unit","v":{"cf":1,"hp":1e39,"s":3,"uID":12,"x":1,"y":1}})",
          R"({"a":"sync_unit","v":{"cf":1,"hp":5,"s":3,"uID":12,"x":1e300,"y":1}})",
          R"({"a":"change_hp","v":{"uID":-1,"hp":5}})",
          R"({"a":"change_hp","v":{"uID":99999999999999999999,"hp":5}})",
          R"({"a":"change_hp","v":{"uID":"4","hp":"5"}})",
          R"({"a":"change_hp","v":[4,5]})",
          R"({"a":"create_unit","v":{"id":9,"nNPC":true,"p":3,"uID":5,"x":4,"y":5}})",
          R"({"a":"airstrike","v":{"to":[],"units":[{"count":3,"dictUnitID":66,"playerSide":2,"randomSeed":17}]}})",
          R"({"a":"airstrike","v":{"to":[{"x":4,"y":5}],"units":[{"count":51,"dictUnitID":66,"playerSide":2,"randomSeed":17}]}})",
          R"({"a":"airstrike","v":{"to":[{"x":4,"y":5}],"units":[]}})",
          R"({"a":"score","v":{"d":[],"e":99,"t":12,"z":[1,0,2,1,1]}})",
          R"({"a":"score","v":{"d":[],"e":0,"t":12,"z":[1,0,2,1]}})",
      }) {
    // This parser throws on a syntax error, so whatever reaches the decoder here has to be refused
    // because of its content. The number with twenty digits arrives as a floating-point value,
    // because it exceeds 64 bits.
    const json told = json::parse(bad);
    EXPECT_FALSE(online::decodeReport(told["a"].get<std::string>(), told["v"])) << bad;
  }

  // Whatever a damaged message contains: if it can be read, writing and reading it again gives the same
  // report.
  std::mt19937 dice(7);
  // Counts the damaged messages that can still be decoded. Without this count, the test would also
  // pass if the decoder refused everything.
  int sound = 0;
  for (int i = 0; i < 100'000; ++i) {
    std::string text(REPORTS[dice() % std::size(REPORTS)].second);
    for (int changes = 1 + int(dice() % 3); changes--;) {
      const std::string_view other = REPORTS[dice() % std::size(REPORTS)].second;
      // The remainder needs a text that isn't empty. At most three changes remove at most five
      // characters each, and the shortest message, "i_lose", has 30.
      const std::size_t at = dice() % text.size(), length = dice() % 6, from = dice() % other.size();
      // Replaces up to five characters by up to five from another message. A length of 0 makes it
      // an insertion, and an empty fragment a deletion.
      text.replace(at, std::min(length, text.size() - at), other.substr(from, dice() % 6));
    }
    // Damage often breaks the syntax, so the parser that returns an empty result is used here. The
    // type checks must come before get<std::string>(), which throws if the action isn't a string.
    const auto told = net::parseJson(text);
    if (!told || !told->is_object() || !told->contains("action") || !(*told)["action"].is_string()) continue;
    // If the key "value" was damaged, the decoder gets null and has to cope with that too.
    const auto report =
        online::decodeReport((*told)["action"].get<std::string>(), told->value("value", json()));
    if (!report) continue;
    ++sound;
    // What was read must survive being written: rounding in the encoder must not produce a value
    // that the decoder then refuses.
    const std::string written = textOf(*report);
    const json again = json::parse(written);
    const auto back = online::decodeReport(again["action"].get<std::string>(), again["value"]);
    ASSERT_TRUE(back) << written;
    EXPECT_EQ(textOf(*back), written);
  }
  EXPECT_GT(sound, 1000);
}

}
