#include "server/profiles.h"

#include <algorithm>

#include "api/text.h"
#include "server/clans.h"
#include "server/leaderboard.h"

namespace server {

std::optional<Profile> profileOf(ServerDatabase& db, std::int64_t id) {
  if (isBot(id)) {
    const Bot one = botOf(id);
    const int number = int(id - FIRST_BOT), wins = winsOf(one, number, Period::total, db.now());
    return Profile{.id = id,
                   .name = std::string(one.name),
                   .flag = std::string(one.flag),
                   .avatar = one.avatar,
                   .stars = one.stars,
                   .party = one.party,
                   .wins = wins,
                   .battles = wins * 100 / one.winPercentage,
                   .isPremium = number % 7 == 0};
  }
  std::optional<Profile> profile;
  db.each(
      R"(SELECT p.name, lower(p.country), p.avatar, p.stars, p.party, s.wins, s.wins + s.loses, t.value, p.rewards,
           p.seen
           FROM players p LEFT JOIN standings s ON s.player = p.id LEFT JOIN told t ON t.player = p.id
           AND t.setting = 'premium_end' WHERE p.id = ?)",
      [&](const store::Statement& row) {
        profile =
            Profile{.id = id,
                    .name = std::string(row.text(0)),
                    .flag = std::string(row.text(1)),
                    .avatar = int(row.integer(2)),
                    .stars = int(row.integer(3)),
                    .party = int(row.integer(4)),
                    .wins = row.integer(5),
                    .battles = row.integer(6),
                    .isPremium = row.integer(7) > db.now(),
                    .daysAway = int(std::clamp<std::int64_t>((db.now() - row.integer(9)) / DAY, 0, 100'000))};
        api::read(row.text(8), profile->medals);
      },
      id);
  return profile;
}

api::PlayerCard cardOf(ServerDatabase& db, std::int64_t id) {
  const auto profile = profileOf(db, id);
  if (!profile) return {};
  return {.name = profile->name,
          .flag = profile->flag,
          .photo = profile->avatar,
          .wins = int(100 * profile->wins / std::max<std::int64_t>(profile->battles, 1)),
          .clanLogo = logoOf(db, id),
          .party = profile->party,
          .stars = profile->stars,
          .rewards = profile->medals};
}

}
