// The list in which the player chooses a mission of the campaign or of a mission pack.
#pragma once
#include "campaign/open_campaign.h"
#include "campaign/progress.h"
#include "engine/widgets.h"
#include "kit/context.h"
#include "player/player.h"
#include "store/dictionary.h"

namespace campaign {

// A tap on a mission pack shows or hides its missions if the player owns the pack. Other packs can be bought
// for medals or won in a quest.
class MissionList : public engine::ScrollView {
 public:
  static constexpr float WIDTH = 366;
  MissionList(engine::Parent, kit::Context&, const Progress&, std::function<void(MissionChoice)> tapped);
  void select(MissionChoice);
  bool show(MissionChoice);  // scrolls to the mission and opens its pack; false: it can't be selected
  const engine::Node* firstRow() const { return rows.empty() ? nullptr : rows.front(); }

 private:
  struct Plate {
    MissionChoice choice;
    engine::Picture* picture;
  };
  struct Pack {
    const store::dict::Pack& row;
    std::vector<const store::dict::Mission*> missions;  // sorted by `mission_number`
    std::size_t rowIndex;                               // index of `entry` in `rows`
    engine::Group *entry, *price = nullptr, *drawer = nullptr;
    engine::Task buyTap;
    bool isOpen = false, isMoving = false;
  };
  engine::Group& addRow();
  engine::Group& addMission(engine::Group& row, const store::dict::Mission&, MissionChoice, bool isOpen);
  // Writes on a locked mission how many victories the player has and needs.
  void addVictoryCount(engine::Group& row, int won, int needed);
  void addCondition(engine::Group& row, const std::string& words);
  void addPack(const store::dict::Pack&);
  std::string countText(const Pack&) const;
  void addPrice(Pack&);
  const store::dict::BigQuest* questFor(const Pack&) const;  // the quest with this pack as its prize
  void buy(Pack&);
  void showOwned(Pack&);
  void fill(Pack&);
  void unlock(Pack&);
  void toggle(Pack&);
  void arrange(engine::Ms delay);

  kit::Context& context;
  const std::function<void(MissionChoice)> tapped;
  std::vector<Plate> plates;  // the missions that can be selected
  std::vector<engine::Group*> rows;
  std::vector<std::unique_ptr<Pack>> packs;
};

}
