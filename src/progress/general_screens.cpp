/*
 * Connects requests for windows with the code that builds them, from the list of generals to the
 * gadget boxes. The constructor does all of this once and also sets up the sale of gadgets. The
 * object has to outlive the registrations, because the promotion handler reads and writes its
 * member.
 */
#include "progress/general_screens.h"

#include "kit/open_windows.h"
#include "player/generals.h"
#include "player/player.h"
#include "progress/gadget_boxes.h"
#include "progress/gadget_shop.h"
#include "progress/gadget_stock.h"
#include "progress/generals_window.h"
#include "progress/promotion_window.h"

namespace progress {

using engine::Group, engine::Node;

GeneralScreens::GeneralScreens(engine::App& app, kit::Context& context, kit::Payments& payments,
                               shop::Checkout& checkout)
    : Owner(app) {
  sellGadgets(payments, context.player);
  kit::Windows& windows = context.windows;
  windows.add<kit::open::Generals>([&context](Group& view, const kit::open::Generals&) -> Node* {
    // Runs before the window is built, so that the list is drawn from the updated state. A
    // promotion opens after this window has been added to the view.
    const int promoted = context.player.generals.updateCurrentGeneral();
    auto& window = view.add<GeneralsWindow>(context);
    if (promoted) context.windows.open(kit::open::Promotion{promoted});
    return &window;
  });
  windows.add<kit::open::Promotion>(
      [this, &context](Group& view, const kit::open::Promotion& request) -> Node* {
        // While a promotion window is open, a further request returns that window, even if it
        // names another general. An unknown general yields null.
        if (!promotion && context.player.generals.generals.find(request.general))
          promotion = view.add<PromotionWindow>(context, request.general);
        return promotion.get();
      });
  windows.add<OpenGadgets>([&context](Group& view, const OpenGadgets& request) -> Node* {
    return &view.add<GadgetStock>(context, request.general, request.slot);
  });
  windows.add<OpenGadgetShop>([&context, &payments](Group& view, const OpenGadgetShop&) -> Node* {
    return &view.add<GadgetShop>(context, payments);
  });
  windows.add<OpenGadgetBoxes>([&context, &checkout](Group& view, const OpenGadgetBoxes&) -> Node* {
    auto& window = view.add<GadgetBoxes>(context, checkout);
    window.show();
    return &window;
  });
}

}
