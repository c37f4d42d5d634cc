/*
 * Describes players and the server's commanders in one common form. personOf decides by the id: a
 * commander is calculated from his Rival entry and the current time, anybody else is read from the
 * database. cardOf converts the result and adds the clan's logo, without having to know which kind
 * of person it is.
 */
#include "server/people.h"

#include <algorithm>

#include "api/text.h"
#include "server/calendar.h"
#include "server/clans.h"
#include "server/standing.h"

namespace server {

std::optional<Person> personOf(Books& books, std::int64_t id) {
  if (isCommander(id)) {
    const Rival one = commander(id);
    // `skill` serves as the percentage of battles won and must not be 0. With 60 wins and a skill
    // of 40, there are 60 * 100 / 40 = 150 battles, from which cardOf gets 40 percent again.
    const int number = int(id - FIRST_COMMANDER), wins = winsOf(one, number, Period::total, books.now());
    return Person{.id = id,
                  .name = std::string(one.name),
                  .flag = std::string(one.flag),
                  .avatar = one.avatar,
                  .stars = one.stars,
                  .party = one.party,
                  .wins = wins,
                  .battles = wins * 100 / one.skill,
                  .isPremium = number % 7 == 0};
  }
  // Stays empty if no player has this id. The LEFT JOINs keep players without a row in `standings`
  // or `told`.
  std::optional<Person> person;
  books.each(
      R"(SELECT p.name, lower(p.country), p.avatar, p.stars, p.party, s.wins, s.wins + s.loses, t.value, p.rewards,
           p.seen
           FROM players p LEFT JOIN standings s ON s.player = p.id LEFT JOIN told t ON t.player = p.id
           AND t.setting = 'premium_end' WHERE p.id = ?)",
      [&](const store::Statement& row) {
        // Limits the 64-bit value before it becomes an int, so a huge number can't wrap around. A
        // stored party of 5 becomes 3.
        const auto within = [&](int column, int lowest, int highest) {
          return int(std::clamp<std::int64_t>(row.integer(column), lowest, highest));
        };
        person = Person{
            .id = id,
            .name = std::string(row.text(0)),
            .flag = std::string(row.text(1)),
            .avatar = within(2, 1, 20),
            .stars = within(3, 0, 1'000'000),
            .party = within(4, 1, 3),
            .wins = row.integer(5),
            .battles = row.integer(6),
            .isPremium = row.integer(7) > books.now(),
            .daysAway = int(std::clamp<std::int64_t>(upSince(books, row.integer(9)) / DAY, 0, 100'000))};
        api::read(row.text(8), person->medals);
      },
      id);
  return person;
}

// An unknown id gives a card with default values. The divisor is at least 1, so nobody's lack of
// battles causes a division by zero.
api::PlayerCard cardOf(Books& books, std::int64_t id) {
  const auto person = personOf(books, id);
  if (!person) return {};
  return {.name = person->name,
          .flag = person->flag,
          .photo = person->avatar,
          .wins = int(100 * person->wins / std::max<std::int64_t>(person->battles, 1)),
          .clanLogo = logoOf(books, id),
          .party = person->party,
          .stars = person->stars,
          .rewards = person->medals};
}

}
