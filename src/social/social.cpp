/*
 * Reads the addresses of outside pages from a JSON file and registers the openers for this
 * folder's windows and requests. An opener returns the window it has made, or nullptr if it only
 * acts, as when it signs the player in or opens a page. The community, the store page and the logo
 * request are registered only if they have an address, so leaving the address empty switches them
 * off.
 */
#include "social/social.h"

#include <nlohmann/json.hpp>

#include "engine/files.h"
#include "kit/colours.h"
#include "kit/open_windows.h"
#include "social/avatar_window.h"
#include "social/building_notices.h"
#include "social/friends.h"
#include "social/nickname_window.h"
#include "social/poll_window.h"
#include "social/rating.h"
#include "social/settings_window.h"
#include "social/share.h"
#include "social/translation.h"

namespace social {

// A missing file, broken JSON or a value that isn't a text gives an empty string and no exception:
// parse() is told not to throw, and what it returns then is no object.
Addresses readAddresses(const std::filesystem::path& file, engine::Platform platform) {
  const auto named = nlohmann::json::parse(engine::readFile(file).value_or(""), nullptr, false);
  const auto read = [&](const char* name) {
    const auto found = named.is_object() ? named.find(name) : named.end();
    return named.is_object() && found != named.end() && found->is_string() ? found->get<std::string>() : "";
  };
  // The values go to the members of Addresses by position, so their order matters. On Android
  // "games" is no fallback for a missing "games_android".
  return {read("support"), read(platform == engine::Platform::android ? "games_android" : "games"),
          read("review"), read("vk"), read("fb")};
}

// Explains how a clan gets a logo of its own: the leader sends a picture to the support.
static kit::Window& askForLogo(kit::Context& context, engine::App& app, const std::string& support) {
  const std::string letter =
      "?subject=Change%20clan%20logo&body=Hi,%20I%20want%20to%20change%20clan%20logo.%20"
      "The%20picture%20in%20attachment.%20REQUEST:%20" +
      std::to_string(context.player.getSetting("id"));
  constexpr std::string_view MAIL = "mailto:";
  // The support may be a mail address or another link. For mail, the 7 characters of "mailto:" are
  // cut from the text on show, and the letter is added to the link; any other link is shown and
  // opened as it is.
  const bool isMail = support.starts_with(MAIL);
  auto& box = app.stage().add<kit::Window>(
      context, kit::WindowStyle{.kind = kit::WindowKind::info, .title = context.texts["information"]});
  box.body()
      .add<kit::RichText>(context.texts["send_logo_info"],
                          kit::RichStyle{.size = 28, .width = 460, .height = 90})
      .y = -50;
  kit::write(box.body(), support.substr(isMail ? MAIL.size() : 0), 28, {0, 22}, kit::GOLD, 460);
  box.body()
      .add<kit::Button>(context, kit::plateButton(context.texts["send"]),
                        [&box, link = isMail ? support + letter : support] {
                          box.app().ports().system.openUrl(link);
                          box.hide();
                        })
      .y = 118;
  box.show();
  return box;
}

// The openers keep references to the context, client, network and services, so these must outlive
// them. The addresses they need are copied.
void addWindows(kit::Context& context, net::Client& client, Addresses addresses, SocialNet& network,
                GameServices& services) {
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
          // If only one address is set, that one is opened. If both are, a player with Russian
          // texts gets vk and everyone else fb.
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
    context.windows.add<kit::open::AskForLogo>(
        [&context, support = addresses.support](engine::Group& view, const kit::open::AskForLogo&) {
          return &askForLogo(context, view.app(), support);
        });
  // The addresses are moved away here, so this must come after the registrations that read them.
  context.windows.add<kit::open::Settings>(
      [&context, &client, addresses = std::move(addresses)](engine::Group& view, const kit::open::Settings&) {
        return &view.add<SettingsWindow>(context, client, addresses);
      });
}

}
