#include "shop/no_money.h"

#include "home/economy.h"
#include "kit/animations.h"
#include "kit/icon.h"
#include "kit/open_windows.h"
#include "player/home_base.h"
#include "player/offers.h"
#include "player/wallet.h"
#include "store/goods.h"

namespace shop {

using namespace engine;
using Shortage = kit::open::NoMoney;

namespace {
constexpr float MIDDLE = 44;  // y of the offer in the window

bool hasShopButton(const Shortage& shortage) {
  return shortage.offer != Shortage::packsAlone && shortage.currency != store::Currency::gold;
}

int amountOf(const Product& pack, store::Currency resource) {
  return resource == store::Currency::steel      ? pack.steel
         : resource == store::Currency::soldiers ? pack.soldiers
                                                 : pack.coins;
}

// Returns several packs of medals. The largest of them contains at least `needed` medals, if the shop has such
// a pack.
std::vector<const Product*> medalPacks(const player::Player& player, std::int64_t needed) {
  std::vector<const Product*> packs;
  for (const char* tag : {"medals2", "medals3", "medals4"})
    if (packs.empty() || packs.front()->badges < needed) packs = player.offers.getProducts(tag);
  return packs;
}

// How the player gets this resource without paying. Empty: there is no such way, or the train that waits at the
// station has none of it.
std::string freeWay(const kit::Context& context, engine::Bus& bus, const Shortage& shortage) {
  using store::Currency;
  player::Player& player = context.player;
  const Currency resource = shortage.currency;
  const bool isLimited = resource == Currency::balance || resource == Currency::steel;
  const std::int64_t limit = player.homeBase.treasuryLimit();
  if (isLimited && player.wallet.amount(resource) + shortage.missing > limit)  // waiting wouldn't help
    return context.texts.withColon("total_coin_limit") + " @" + core::formatNumber(limit) + "@. " +
           context.texts["upgrade_oil_rigs"];
  const home::Economy economy(player, bus);
  if (const std::int64_t waiting = economy.uncollected(resource))
    return core::fill(context.texts[resource == Currency::balance ? "waits_at_rigs" : "waits_at_station"],
                      "##1", core::formatNumber(waiting));
  if (resource == Currency::balance) return context.texts["rigs_bring_coins"];
  if (resource == Currency::badges) return context.texts["stars_bring_medals"];
  if (resource != Currency::steel && resource != Currency::soldiers) return {};
  const auto wait = [&](int track) {
    return player.getSetting(home::TRACKS[track - 1].arrival) - player.now();
  };
  const int track = economy.trackCount() == 2 && wait(2) < wait(1) ? 2 : 1;
  if (wait(track) <= 0) return {};
  const home::Economy::Cargo cargo = economy.trainLoad(track);
  return core::fill(core::fill(context.texts["next_train"], "##1",
                               std::to_string(resource == Currency::steel ? cargo.steel : cargo.soldiers)),
                    "##2", std::to_string((wait(track) + 59) / 60) + ' ' + context.texts["min"]);
}
}

NoMoneyWindow::NoMoneyWindow(Parent parent, kit::Context& context, Checkout& checkout,
                             const Shortage& shortage)
    : SellingWindow(parent, context, checkout,
                    {.kind = kit::WindowKind::small_empty, .title = context.texts["not_enough_resources"]}) {
  Group& info = body().add<Group>();
  info.y = -142;
  info.add<Box>(Vec{600, 74}, Colour{0, 0, 0, 0.3f}, 10);
  info.add<Picture>("gui/nii/info-icon-big", Vec{50, 51}).x = -264;
  auto& text =
      write(info, context.texts["for_purchase_you_do_not_have"], 27, {-226, 0}, CREAM, 260, Align::left);
  auto& amount = write(info, core::formatNumber(shortage.missing), 46,
                       {text.x + std::min(text.width * text.xScale, 260.f) + 22, -2}, GOLD, 150, Align::left);
  Group& icon = info.add<Group>();
  icon.place({amount.x + std::min(amount.width * amount.xScale, 150.f) + 44, 0});
  kit::fitInto(icon.add<kit::Icon>(context, shortage.currency), {70, 58});
  kit::pulse(icon, {.time = 700, .range = 0.05f});

  const auto way = [&context, &bus = app().bus, shortage] { return freeWay(context, bus, shortage); };
  auto& advice = body().add<kit::RichText>(
      way(), kit::RichStyle{.size = 23, .width = 590, .height = 27, .colour = CREAM});
  advice.y = -91;
  advice.every(1000, [&advice, way](int) { advice.setText(way()); });  // a train may come meanwhile

  if (shortage.currency == store::Currency::gold)
    addPacks(goldOffers(player, shortage.missing));
  else if (shortage.currency == store::Currency::horns)
    addPacks(player.offers.getProducts("horns"));
  else if (shortage.currency != store::Currency::badges)
    addResources(shortage);
  else if (shortage.offer == Shortage::headquarters)
    addBuilding();
  else
    addPacks(medalPacks(player, shortage.missing));

  if (hasShopButton(shortage))
    body()
        .add<kit::Button>(context, kit::plateButton(context.texts["shop"], kit::ButtonColour::orange),
                          [this, currency = shortage.currency] { openShop(currency); })
        .y = 208;
}

void NoMoneyWindow::buy(const Product& product) {
  sellAndHide(product, product.purchase_id == "special"        ? "shop"
                       : product.purchase_id == "pack_special" ? "popap_ingame_noresource"
                                                               : "");
}

// Opens the shop and hides this window. Removing the window now could end the scene, which would also close
// the shop.
void NoMoneyWindow::openShop(store::Currency currency) {
  using Shop = kit::open::Shop;
  Node* shop = context.windows.open(
      Shop{currency == store::Currency::badges ? Shop::medals : Shop::resources}, parent());
  if (!shop) return hide();
  visible = false;
  own(shop->onRemove([this] { remove(); }));
}

void NoMoneyWindow::addResources(const Shortage& shortage) {
  const Product* found = nullptr;
  for (const char* name : {"pack_special", "pack_bronze", "pack_ultra"})
    if (!found || amountOf(*found, shortage.currency) < shortage.missing)
      found = player.offers.getProduct(name);
  if (!found) return;
  const Product& pack = *found;
  const bool isAboveLimit =
      player.wallet.amount(store::Currency::balance) + pack.coins > player.homeBase.treasuryLimit() ||
      player.wallet.amount(store::Currency::steel) + pack.steel > player.homeBase.treasuryLimit();
  Group& offer = body().add<Group>();
  offer.y = MIDDLE;
  Pane rest(offer, {600, 240});
  rest.frame();
  rest = rest.inside(15);
  rest.top(isAboveLimit ? 42 : 56).write(context.texts["special_offer_only_for_you"], 28, GOLD);
  if (isAboveLimit) rest.top(18).write(context.texts["comes_in_full"], 20, CREAM);
  rest.bottom(84);  // room for the price
  const struct {
    const char* word;
    int amount;
  } items[] = {{"money", pack.coins}, {"metal", pack.steel}, {"sol", pack.soldiers}};
  for (const auto& [word, amount] : items) {
    Group& item = rest.left(190).add<Group>();
    item.add<Picture>(std::string("gui/hq/icon-") + word, Vec{0, 72}).y = -12;
    item.add<Picture>(std::string("gui/store/") + word + '-' + std::to_string(amount), Vec{130, 48}).y = 38;
    kit::shake(item, 1000, {0, 2}, 0, item.x + 190);
    if (rest.width() > 0) offer.add<Picture>("gui/kit/plus", Vec{36, 36}).place({item.x + 95, item.y - 4});
  }
  if (pack.price_2 > 0) addOldPrice(offer, context, pack.price_2, 27, {-130, 82});
  Group& price = addPricePlate(offer, checkout.priceText(pack), {80, 82}, 1.1f);
  kit::onPress(context, price, [this, &pack] { buy(pack); }, kit::Press::press);
}

void NoMoneyWindow::addBuilding() {
  const Product* product = player.offers.getProduct("hq_and_extension_1");
  if (!product) return;
  const Pane place(body(), {600, 240}, {0, MIDDLE});
  place.frame();
  Group& inner = place.add<Group>();
  inner.scale(0.78f);
  addBuildingOffer(inner, context, checkout, *product, [this, product] { buy(*product); });
}

void NoMoneyWindow::addPacks(const std::vector<const Product*>& products) {
  addCards(Pane(body(), {606, 190}, {0, MIDDLE + 18}), products,
           [this](const Product& product) { buy(product); });
}

}
