#pragma once
#include <cstddef>
#include <cstdint>
#include <string_view>

// The names under which the player's values are kept: currencies, counters, flags, times, small JSON
// documents. A name is checked and turned into a place of an array while the game is compiled:
// data.getSetting("balance") reads one number.
namespace store {

struct NumberSetting {
  std::string_view name;
  std::int64_t initial = 0;
  bool isInserted = true;  // has a row from the start
};
struct TextSetting {
  std::string_view name, initial = {};
  bool isInserted = true;
};

constexpr NumberSetting NUMBER_SETTINGS[] = {
    {"balance", 150},
    {"steel", 120},
    {"soldiers", 30},
    {"badges", 1},
    {"horns", 10},
    {"hd_graphics", 1},
    {"rewarded_day_of_week", 1},
    {"zoom_stage", 2},
    {"avatar", 1},
    {"base_location_size", 1},
    {"track1_arrival", 0},
    {"track2_arrival", 0},
    {"track1_percent", 500},
    {"track2_percent", 500},
    {"barrels", 1},
    {"last_barrel_fill", 0},
    {"tutorial_variant", 2},
    {"battle_type", 1},
    {"daily_award_timer", 1},
    {"main_shop_counter", 1},
    {"backups_left", 5},
    {"country"},
    {"vk"},
    {"gc"},
    {"gp"},
    {"fb"},
    {"account_norestore"},
    {"id"},
    {"subversion"},
    {"exp"},
    {"menu_enter"},
    {"is_premium"},
    {"is_banned"},
    {"rename_pending"},
    {"nomusic"},
    {"nosound"},
    {"fb_logged"},
    {"level"},
    {"rated"},
    {"units_destroyed"},
    {"units_lost"},
    {"version"},
    {"battles"},
    {"wins"},
    {"loses"},
    {"gold"},
    {"xz_end"},
    {"stat_participations"},
    {"init"},
    {"game_started"},
    {"current_mission", 1},
    {"current_mission_resource"},
    {"is_img_uploaded"},
    {"completed_mission"},
    {"last_rate"},
    {"banner_show"},
    {"ads_disabled"},
    {"is_telled"},
    {"is_joined"},
    {"is_locked"},
    {"game_time"},
    {"rewarded_showed"},
    {"rewarded_time"},
    {"rewarded_help_first_show"},
    {"server_time"},
    {"global_station_scene_counter"},
    {"peon_built"},
    {"last_rating"},
    {"first_shuttle_with_astronaut"},
    {"mission_start_time"},
    {"init_on_first_run"},
    {"tut_showed_place"},
    {"barrel1_value"},
    {"barrel2_value"},
    {"barrel3_value"},
    {"track1_arrived"},
    {"track2_arrived"},
    {"last_share"},
    {"lock_username"},
    {"track1_steel"},
    {"track2_steel"},
    {"track1_soldiers"},
    {"track2_soldiers"},
    {"avatar_changed"},
    {"game_version_min"},
    {"max_mission"},
    {"first_fail"},
    {"pches"},
    {"current_general"},
    {"online_wins"},
    {"online_battles"},
    {"online_loses"},
    {"premium_end"},
    {"ask_rosetta"},
    {"ask_rosetta_last"},
    {"base_scene_counter"},
    {"clan_id"},
    {"clan_war_start"},
    {"clan_war_end"},
    {"last_daily_top_updating"},
    {"last_month_top_updating"},
    {"last_total_top_updating"},
    {"check_upgrade_counter"},
    {"close_tank_factory"},
    {"moto_built"},
    {"nii_upgrade_show"},
    {"today_wins"},
    {"last_win_day"},
    {"rosetta_show"},
    {"quest_wins"},
    {"quest_kills1"},
    {"quest_kills2"},
    {"quest_kills3"},
    {"quest_kills4"},
    {"generated_gadget"},
    {"pushka_built"},
    {"clans_wnd_counter"},
    {"show_pieces"},
    {"player_leadership"},
    {"is_password_set"},
    {"royal_wins"},
    {"noob_armies"},
    {"online_viewd"},
    {"last_tutorial_step"},
    {"last_tutorial_step2"},
    {"netplay_wnd_counter"},
    {"last_save_date"},
    {"no_tutorial"},
    {"saved_early"},
    {"show_save"},
    {"quest_kills5"},
    {"quest_kills6"},
    {"free_premium_showed"},
    {"first_mission_first_time"},
    {"mission_pack1"},
    {"mission_pack2"},
    {"mission_pack3"},
    {"mission_pack4"},
    {"mission_pack5"},
    {"mission_pack6"},
    {"current_global_mission"},
    {"mission_highlighted2"},
    {"mission_highlighted3"},
    {"purchased_hq"},
    {"gadgets_processed"},
    {"mission2_first_start"},
    {"mission4_first_start"},
    {"last_war_check"},
    {"current_global_mission_progress"},
    {"search_retry"},
    {"allow_load"},
    {"rzd_upgrade_show"},
    {"base_no_enough"},
    {"recent_netplay_win"},
    {"daily_bonus_count"},
    {"daily_bonus_last"},
    {"last_army_reset"},
    {"units_scroll_position2"},
    {"units_scroll_position5"},
    {"units_scroll_position3"},
    {"units_scroll_position14"},
    {"units_scroll_position31"},
    {"build_tank"},
    {"build_oil"},
    {"stars"},
    {"first_tank"},
    {"first_research_needed"},
    {"tournament_active"},
    {"tournament_participation"},
    {"tournament_start"},
    {"opponent_id"},
    {"http_error"},
    {"http_error_reset_ver"},
    {"ping"},
    {"tournament_invited"},
    {"tournament_id"},
    {"tournament_round_award"},
    {"track_count"},
    {"activate_old_generals"},
    {"upclan"},
    {"last_daily_reward"},
    {"last_tournament_id"},
    {"online_loses_in_row"},
    {"special_offer_showed"},
    {"last_special_offer"},
    {"last_special_offer_time_end"},
    {"top_1_wins"},
    {"top_50_wins"},
    {"top_100_wins"},
    {"top_200_wins"},
    {"top_wins"},
    {"top_position"},
    {"top_bonus_last"},
    {"last_enemy_army_counter"},
    {"new_poll"},
    {"referer_received"},
    {"adid_received"},
    {"loses_show"},
    {"strike_until"},
    {"clan_id_temp"},
    {"join_notification"},
    {"extra_space"},
    {"registered", 0, false},
    {"logo", 0, false},
    {"zevo_building", 0, false},
    {"net_reward", 0, false},
    {"show_tanks_offer", 0, false},
    {"saw_defeat", 0, false},
    {"premium_owed", 0, false},   // days that are paid for; the server hasn't heard of them yet
    {"quest_current", 0, false},  // these four held the player's task before it had a table
    {"quest_missed", 0, false},
    {"quest_start", 0, false},
    {"quest_produced", 0, false},
};
constexpr TextSetting TEXT_SETTINGS[] = {
    {"username"},
    {"tutorial_steps", "[]"},
    {"base_landscape", R"({"top":[],"bot":[]})"},
    {"current_global_mission_data", "[]"},
    {"current_global_premium_mission_data", "[]"},
    {"last_enemy_army", "[]"},
    {"last_used_gadgets", "[]"},
    {"gift_purchased", "[]"},
    {"mission_editor_settings"},
    {"last_level_file"},
    {"hq_offer"},
    {"tanks_offer"},
    {"last_search_data"},
    {"last_net_army"},
    {"bonus_apps", "", false},  // other games whose bonus the player has: numbers, a space after each
    {"push_token"},
    {"open_app_url"},
    {"userdata", "", false},
    {"orders", "", false},  // at the store of the device, until it has answered
    {"saved_units_from_editor", "", false},
};

namespace detail {
template <class Setting, std::size_t N>
consteval int place(const Setting (&settings)[N], std::string_view name) {
  for (std::size_t i = 0; i < N; ++i)
    if (settings[i].name == name) return int(i);
  throw "no setting has this name";
}
}

class NumberKey {
 public:
  consteval NumberKey(const char* name) : place(detail::place(NUMBER_SETTINGS, name)) {}

 private:
  friend class Settings;
  explicit NumberKey(int place) : place(place) {}
  int place;
};

class TextKey {
 public:
  consteval TextKey(const char* name) : place(detail::place(TEXT_SETTINGS, name)) {}

 private:
  friend class Settings;
  explicit TextKey(int place) : place(place) {}
  int place;
};

}
