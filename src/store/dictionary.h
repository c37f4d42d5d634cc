// The game's read-only database of units, buildings, missions and products.
#pragma once
#include <filesystem>
#include <string_view>

#include "core/edition.h"
#include "store/dict_base.h"
#include "store/dict_missions.h"
#include "store/dict_shop.h"
#include "store/dict_units.h"
#include "store/list.h"

namespace store {

// Loaded completely at the start, so that each access is an array access. It contains the tables of one
// edition and the texts of one language.
//
// The file is part of the program, like its pictures: no server sends tables, and no saved game contains them.
// So a new column is only a member of the row type and its values in content/dictionary. A file without the
// column is older than the program, and the constructor refuses it.
class Dictionary {
 public:
  Dictionary();  // empty, for tests that fill in what they need
  // Throws if the file can't be read.
  Dictionary(const std::filesystem::path& file, const core::Edition&, std::string_view language);
  Dictionary(const Dictionary&);
  Dictionary(Dictionary&&) noexcept;
  Dictionary& operator=(const Dictionary&);  // if no row was added or removed, all rows keep their addresses
  ~Dictionary();

  List<dict::Unit> units;
  List<dict::IngameBuilding> buildings_ingame;
  List<dict::General> generals;
  List<dict::MilitaryRank> generals_military_rank;
  List<dict::Specialization> generals_specialization;
  List<dict::Gadget> gadgets;
  List<dict::GadgetOffer> gadget_shop;
  List<dict::Reward> rewards;

  List<dict::Building> buildings;
  List<dict::BuildingLevelPic> building_level_pic;
  List<dict::Headquarters> headquarters;
  List<dict::Railway> railway;
  List<dict::PumpPrice> pump_price;
  List<dict::Storage> storage;
  List<dict::Research> research;

  List<dict::Mission> missions, pack_missions;
  const List<dict::Mission>& missionsOf(bool isPacked) const { return isPacked ? pack_missions : missions; }
  List<dict::Event> events, pack_events;
  List<dict::Pack> packs;
  List<dict::MissionLimit> mis_limit;
  List<dict::MissionBackup> mission_backups;
  List<dict::HForce> h_force;
  List<dict::Help> help;
  List<dict::MissionHelp> help_missons;
  List<dict::OnlineHelp> help_online;

  List<dict::LocalQuest> quests_local;
  List<dict::BigQuest> big_quests;
  List<dict::BigQuestTask> big_quests_tasks;
  List<dict::BigQuestTarget> big_quests_targets;
  List<dict::BigQuestEvent> big_quests_events;
  List<dict::Product> products;
  List<dict::SpecialOffer> special_offer;
  List<dict::SpecialEventText> special_events_translation;
  List<dict::PromoTarget> promo_targets;
  List<dict::PromoPrizeType> promo_prize_type;

  // The lines of a mission's script in their order.
  std::vector<const dict::Event*> getMissionEvents(int mission, bool isPacked) const;
};

}
