#include "kit/price_button.h"

#include <algorithm>

#include "kit/pane.h"
#include "player/player.h"
#include "player/wallet.h"

namespace kit {

using namespace engine;

bool offerMissingMoney(Context& context, const store::Price& price, open::NoMoney::Offer offer) {
  const std::int64_t missing = context.player.wallet.missing(price);
  if (missing > 0) context.windows.open(open::NoMoney{price.currency, missing, offer});
  return missing > 0;
}

static std::string platePicture(Vec size, ButtonColour colour) {
  const ButtonSize kind = size.y < 70              ? ButtonSize::small
                          : size.x > 3.6f * size.y ? ButtonSize::wide
                                                   : ButtonSize::normal;
  return plateButton("", colour, kind).image.name;
}

PriceButton::PriceButton(Parent parent, Context& context, PriceStyle priceStyle,
                         std::optional<store::Price> price, std::function<void()> pressed)
    : Button(
          parent, context,
          {.image = {platePicture(priceStyle.size, priceStyle.colour), priceStyle.size.x, priceStyle.size.y},
           .tapPause = priceStyle.tapPause}),
      context(context),
      style(std::move(priceStyle)),
      content(add<Group>()) {
  listener = [this, pressed = std::move(pressed)] {
    if (!style.checksMoney || !offerMissingMoney(this->context, this->price)) pressed();
  };
  setLocked(!style.isOpen);
  listen<store::SettingChanged>([this](const store::SettingChanged&) { colourPlate(); });
  setPrice(price);
}

void PriceButton::setPrice(std::optional<store::Price> newPrice) {
  price = newPrice.value_or(store::Price{});
  colourPlate();
  content.clear();
  const float letters = 21 + size().y / 8, icon = letters * 1.7f;
  const std::string amount = core::formatNumber(price.amount);
  // The content stands a little higher than the middle, as the lower edge of the plate is thicker.
  Pane plate(content, size() - Vec{1, 1} * (size().y * 0.4f), {0, -size().y / 20});
  const float width = std::min(measure(app(), amount, {.size = letters}).x, plate.width() - icon);
  if (!style.sign.empty()) plate.left(icon).fit<Picture>(style.sign);
  if (!newPrice)
    return void(plate.text(
        style.words, {.size = letters * 0.8f, .height = size().y * 0.8f, .lineHeight = letters * 0.8f}));
  if (style.words.empty() && style.sign.empty()) plate.right((plate.width() - width - icon) / 2);
  plate.right(icon).add<Icon>(context, price.currency, letters / 64);
  plate.right(width, letters / 3).write(amount, letters, {}, Align::right);
  plate.inside(letters / 4, 0).write(style.words, letters * 0.9f);
}

void PriceButton::colourPlate() {
  const bool isGrey = !style.isOpen || (style.checksMoney && !context.player.wallet.canPay(price));
  const std::string picture = platePicture(size(), isGrey ? ButtonColour::grey : style.colour);
  if (image->name() != picture) image->set(picture, size());
}

}
