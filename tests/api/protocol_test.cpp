#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "api/army.h"
#include "api/gateway.h"
#include "engine/testgame.h"

using nlohmann::json;

namespace api {

struct Dish {
  std::string name;
  int price = 1;
  bool operator==(const Dish&) const = default;
};
void fields(Fields& f, Dish& d) { f("name", d.name, 10).maybe("price", d.price, 1, 99); }

constexpr std::string_view TIMES[] = {"noon", "evening"};
struct GetMenu {
  static constexpr std::string_view NAME = "getMenu";
  static constexpr RequestOptions OPTIONS{.isCached = true};
  struct Answer {
    std::vector<Dish> dishes;
    Dish today;
    std::optional<int> guests;
    std::array<int, 2> tables{};
  };
  enum Time { noon, evening } time = noon;
  std::vector<int> without;
};
void fields(Fields& f, GetMenu& m) { f.word("time", m.time, TIMES)("without", m.without, 3, 1, 9); }
void fields(Fields& f, GetMenu::Answer& a) {
  f("dishes", a.dishes, 3)
      .packed("today", a.today)
      .maybe("guests", a.guests, 0, 50)
      .maybe("tables", a.tables);
}
struct GetTrain {
  static constexpr std::string_view NAME = "getTrain";
  static constexpr RequestOptions OPTIONS{.isCached = true};
  struct Answer {
    std::int64_t leaves = 0;  // s from now
    void pass(std::int64_t seconds) { api::pass(leaves, seconds); }
  };
};
void fields(Fields&, GetTrain&) {}
void fields(Fields& f, GetTrain::Answer& a) { f("leaves", a.leaves, 0); }
struct Order {
  static constexpr std::string_view NAME = "order";
  static constexpr RequestOptions OPTIONS{.invalidates = NAMES<GetMenu>};
  using Answer = Nothing;
  Army guests;
  std::map<int, int> dishes;  // number of each
};
void fields(Fields& f, Order& o) {
  f.spelled("guests", o.guests, writeArmy, readArmy)("dishes", o.dishes, 9, 1, 20);
}

}

using namespace api;

TEST(Fields, ReadAndWriteEachKindOfValue) {
  const GetMenu::Answer menu{{{"soup", 4}, {"fish & chips", 9}}, {"stew", 5}, {}, {3, 4}};
  const json written = jsonOf(menu);
  EXPECT_EQ(written,
            json::parse(R"({"dishes": [{"name": "soup", "price": 4}, {"name": "fish & chips", "price": 9}],
                                     "today": "{\"name\":\"stew\",\"price\":5}", "tables": [3, 4]})"));
  GetMenu::Answer back;
  EXPECT_EQ(read(written, back), "");
  EXPECT_EQ(back.dishes, (std::vector<Dish>{{"soup", 4}}))
      << "a dish with a name that is too long is dropped, the others stay";
  EXPECT_EQ(back.today, menu.today);
  EXPECT_FALSE(back.guests);
  EXPECT_EQ(back.tables, menu.tables);

  const GetMenu asked{GetMenu::evening, {2, 7}};
  EXPECT_EQ(formOf(asked), "time=evening&without=%5B2%2C7%5D");
  GetMenu heard;
  EXPECT_EQ(read(*parseForm(formOf(asked)), heard), "");
  EXPECT_EQ(heard.time, asked.time);
  EXPECT_EQ(heard.without, asked.without);

  const Order order{{{1, 25, true, 3, 7}}, {{5, 2}, {17, 1}}};
  Order taken;
  EXPECT_EQ(read(*parseForm(formOf(order)), taken), "");
  EXPECT_EQ(taken.guests, order.guests);
  EXPECT_EQ(taken.dishes, order.dishes);
  EXPECT_EQ(read(*parseForm("guests={1}&dishes={\"5\":2}"), taken), "guests makes no sense");
  EXPECT_EQ(read(*parseForm("guests=&dishes={\"5\":21}"), taken), "dishes.5 is beyond all limits");
  EXPECT_EQ(readArmy(textOf(order.guests)), order.guests);
}

TEST(Fields, NameTheInvalidField) {
  const struct {
    const char *answer, *problem;
  } CASES[] = {
      {R"([])", "is no record"},
      {R"({"dishes": 3})", "dishes is no list"},
      {R"({"dishes": [], "today": {"name": 3}})", "today.name is no text"},
      {R"({"dishes": [], "today": "{\"price\": 3}"})", "today.name is missing"},
      {R"({"dishes": [], "today": "}{"})", "today is no record"},
      {R"({"dishes": [], "guests": 51})", "guests is beyond all limits"},
      {R"({"dishes": [], "guests": "12.5"})", "guests is no whole number"},
      {R"({"dishes": [], "guests": "12", "tables": [1.0, 1e99]})", "tables.1 is no whole number"},
      {R"({"dishes": [{"name": 1}, 2, null, {}], "guests": null})", ""},
  };
  for (const auto& test : CASES) {
    GetMenu::Answer menu;
    EXPECT_EQ(read(json::parse(test.answer), menu), test.problem) << test.answer;
  }
  GetMenu asked;
  EXPECT_EQ(read(*parseForm("time=night&without=[]"), asked), "time is none of the words");
  EXPECT_EQ(read(*parseForm("time=noon&without=[1,2,3,4]"), asked), "without is too long");
}

TEST(Gateway, CachesAnswersUntilTheyChange) {
  struct Line : Gateway {
    json answer = {{"dishes", json::array()}};
    Outcome outcome = Outcome::value;
    int asked = 0;
    void exchange(engine::Owner* owner, const Request& request, std::string, AnswerHandler done) override {
      ++asked;
      invalidate(request.options.invalidates);
      if (owner)
        owner->after(0, [this, done = std::move(done)] { done({outcome, answer}); });
      else
        done({outcome, answer});
    }
  } line;
  engine::TestGame game;
  engine::Owner owner(game.app);
  const auto ask = [&](GetMenu request = {}) {
    std::optional<Outcome> came;
    line.ask(owner, request, [&](const Result<GetMenu>& menu) { came = menu.outcome(); });
    EXPECT_FALSE(came) << "the answer must never arrive inside the call";
    game.run(100);
    return came.value_or(Outcome(9));
  };
  line.outcome = Outcome::failed;
  EXPECT_EQ(ask(), Outcome::failed);
  line.outcome = Outcome::value;
  EXPECT_EQ(ask(), Outcome::value);
  EXPECT_EQ(ask(), Outcome::value);
  EXPECT_EQ(line.asked, 2) << "only answers are cached, failures aren't";
  ask({GetMenu::evening});
  EXPECT_EQ(line.asked, 3);
  line.send(Order{});
  ask();
  EXPECT_EQ(line.asked, 5);
  game.run(181'000);
  line.answer = json::array();
  EXPECT_EQ(ask(), Outcome::failed) << "an answer that can't be read counts as a failure";
  line.answer = {{"refused", "closed"}}, line.outcome = Outcome::refused;
  EXPECT_EQ(ask(), Outcome::refused);

  line.answer = {{"leaves", 90}}, line.outcome = Outcome::value;
  const auto trainLeaves = [&] {
    std::int64_t left = 0;
    line.ask(owner, GetTrain{}, [&](const Result<GetTrain>& train) { left = train ? train->leaves : 0; });
    game.run(100);
    return left;
  };
  EXPECT_EQ(trainLeaves(), 90);
  game.run(30'000);
  EXPECT_EQ(trainLeaves(), 60) << "the time in a cached answer must run on";
  game.run(80'000);
  EXPECT_EQ(trainLeaves(), 1)
      << "a cached time must stop at 1, so that a countdown still shows its last second";
}
