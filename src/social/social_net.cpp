/*
 * Passes requests on to the social network and stores what comes back. The answer to copyProfile()
 * may come when this object is gone, so it checks a Ref first; the name is saved even if there is
 * no photo.
 */
#include "social/social_net.h"

#include "api/account.h"
#include "api/server.h"
#include "player/player.h"

namespace social {

void SocialNet::joinCommunity(std::function<void(bool)> done) { network.joinCommunity(std::move(done)); }

void SocialNet::share(std::function<void(bool)> done) {
  // The flag is set before the network is asked and stays set if sharing fails. An ignored call
  // never calls `done`.
  if (!std::exchange(alreadyShared, true))
    network.tellFriends(context.texts["share_message"], std::move(done));
}

void SocialNet::copyProfile() {
  network.networkUser([ref = engine::Ref<SocialNet>(*this)](const engine::Person& person) {
    if (!ref || person.name.find(' ') == person.name.npos) return;  // needs both first and last name
    player::Player& player = ref->context.player;
    player.setSetting("username", person.name);
    if (person.photo.empty()) return;
    ref->context.server.send(api::SetUserPhoto{person.photo});
    player.setSetting("is_img_uploaded", 1);
  });
}

}
