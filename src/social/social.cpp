#include "social/social.h"

#include <nlohmann/json.hpp>

#include "api/text.h"
#include "engine/files.h"
#include "kit/open_windows.h"
#include "social/avatar_window.h"
#include "social/building_notices.h"
#include "social/friends.h"
#include "social/gifts.h"
#include "social/nickname_window.h"
#include "social/poll_window.h"
#include "social/rating.h"
#include "social/settings_window.h"
#include "social/share.h"
#include "social/translation.h"

namespace social {

Addresses readAddresses(const std::filesystem::path& file, std::string_view platform) {
  const auto named = nlohmann::json::parse(engine::readFile(file).value_or(""), nullptr, false);
  const auto read = [&](const char* name) {
    const auto found = named.is_object() ? named.find(name) : named.end();
    return named.is_object() && found != named.end() && found->is_string() ? found->get<std::string>() : "";
  };
  return {read("support"), read(platform == "Android" ? "games_android" : "games"), read("review"),
          read("vk"), read("fb")};
}

void addWindows(kit::Context& context, net::Client& client, kit::Payments& payments, Addresses addresses,
                SocialNet& network, GameServices& services) {
  addGiftWindows(context, payments);
  addFriendWindows(context);
  addPollWindow(context);
  addRateWindow(context, addresses);
  addTranslationWindows(context, client.app());
  addShareWindow(context, network);
  addAvatarWindow(context);
  addBuildingNotices(context);
  context.windows.add<SignIn>([&services](engine::Group&, const SignIn&) {
    services.signIn();
    return nullptr;
  });
  context.windows.add<CopyProfile>([&network](engine::Group&, const CopyProfile&) {
    network.copyProfile();
    return nullptr;
  });
  context.windows.add<kit::open::Nickname>([&context](engine::Group& view, const kit::open::Nickname&) {
    auto& window = view.add<NicknameWindow>(context);
    window.show();
    return &window;
  });
  if (!addresses.vk.empty() || !addresses.fb.empty())
    context.windows.add<kit::open::Community>(
        [&context, vk = addresses.vk, fb = addresses.fb](engine::Group& view, const kit::open::Community&) {
          const bool isVk = fb.empty() || (context.texts.language == "ru" && !vk.empty());
          view.app().ports().system.openUrl(isVk ? vk : fb);
          return nullptr;
        });
  if (!addresses.review.empty())
    context.windows.add<kit::open::StorePage>(
        [page = addresses.review](engine::Group& view, const kit::open::StorePage&) {
          view.app().ports().system.openUrl(page);
          return nullptr;
        });
  if (!addresses.support.empty())
    context.windows.add<kit::open::Support>(
        [address = addresses.support](engine::Group& view, const kit::open::Support& letter) {
          const auto encoded = [](const std::string& text) {
            std::string out = api::urlEncode(text);
            for (std::size_t i = 0; (i = out.find('+', i)) != out.npos; i += 3) out.replace(i, 1, "%20");
            return out;
          };
          const bool isMail = address.starts_with("mailto:");
          view.app().ports().system.openUrl(isMail ? address + "?subject=" + encoded(letter.subject) +
                                                         "&body=" + encoded(letter.text)
                                                   : address);
          return nullptr;
        });
  context.windows.add<kit::open::Settings>(
      [&context, &client, addresses = std::move(addresses)](engine::Group& view, const kit::open::Settings&) {
        return &view.add<SettingsWindow>(context, client, addresses);
      });
}

}
