#include "net/client.h"

#include <nlohmann/json.hpp>

#include "api/battles.h"
#include "player/device_data.h"

namespace net {

Client::Client(engine::App& app, player::Player& player, const core::Texts& texts, Access access)
    : Owner(app),
      connection(app, player, texts, std::move(access)),
      account(*this, connection),
      deliveries(*this, connection),
      backup(*this, connection),
      levels(connection),
      pictures(connection),
      uploads(connection),
      relay(connection.access, app.ports().sockets, app.ports().clock),
      reports(player, connection.access.server) {
  connection.onUnknownPlayer = [this] { account.registerUser(); };
}

void Client::updateMyData(Done done) {
  account.getMyData([this, done = std::move(done)](Outcome outcome) {
    if (done) done(outcome);
    if (outcome != Outcome::value) return;
    backup.doAutosave();
    resendReports();
  });
}

void Client::remind(std::int64_t seconds, std::string text) { account.remind(seconds, std::move(text)); }

void Client::getOnlineLevel(engine::Owner& owner, std::string level, FileDone done) {
  levels.getOnlineLevel(owner, std::move(level), std::move(done));
}
void Client::getMissionLevel(engine::Owner& owner, std::string level, FileDone done) {
  levels.getMissionLevel(owner, std::move(level), std::move(done));
}
void Client::getMissionPathCache(int mission, bool isPacked) {
  levels.getMissionPathCache(mission, isPacked);
}
void Client::sendPathCache(engine::Owner& owner, std::filesystem::path archive, int levelKind,
                           Uploads::Sent sent) {
  uploads.sendPathCache(owner, std::move(archive), levelKind, std::move(sent));
}

void Client::exchange(engine::Owner* owner, const Request& request, std::string form, AnswerHandler done) {
  // The request goes on if its owner is destroyed.
  const AnswerHandler answered = [this, asker = engine::Ref<engine::Owner>(owner ? *owner : *this),
                                  done = std::move(done)](const RawAnswer& answer) {
    if (asker) passAnswer(answer, done);
  };
  const api::RequestOptions& options = request.options;
  const PendingReports::Report report{std::string(request.name), std::move(form)};
  if (options.isRepeated) reports.begin(report);
  const bool isAllowed = options.isEarly || connection.player.isRegistered();
  if (isAllowed && options.savesFirst) backup.saveGameBackup();
  lastRequest = report.name;
  if (!isAllowed) {
    if (options.isRepeated) reports.end(report, false);
    after(0, [answered] { answered({Outcome::unsent, nullptr}); });
    return;
  }
  connection.post(
      {.path = GATEWAY,
       .agent = options.isEarly ? Connection::STARTING : Connection::PLAYING,
       .form = wholeForm(report, options),
       .done = [this, report, options,
                answered](const Connection::Answer& answer) { receive(report, options, answer, answered); },
       .longest = options.longest,
       .isRepeated = options.isRepeated});
}

std::string Client::wholeForm(const PendingReports::Report& request,
                              const api::RequestOptions& options) const {
  const std::string start = options.isShort ? connection.idFields() : connection.profileFields();
  return start + "&action=" + urlEncode(request.name) + (request.form.empty() ? "" : '&' + request.form);
}

void Client::receive(const PendingReports::Report& request, const api::RequestOptions& options,
                     const Connection::Answer& answer, const AnswerHandler& answered) {
  constexpr engine::Ms PAUSE = 60'000;
  if (options.isRepeated) reports.end(request, answer.hasArrived);
  if (options.isRepeated && !answer.hasArrived && !resending.active())
    resending = after(PAUSE, [this] { resendReports(); });
  if (!answer.hasArrived && !options.isEarly) connection.player.addSettingValue("http_error", 1);
  if (answer.outcome == Outcome::failed) connection.logFailure(request.name, answer.problem);
  if (answer.outcome == Outcome::refused)
    app().log("server: " + request.name + " is refused: " + answer.body.dump());
  invalidate(options.invalidates);
  answered({answer.outcome, answer.body});
  if (answer.hasArrived && options.refreshes) updateMyData();
}

// Goods in an answer come in a numbered parcel. The handler's changes and the number are stored in one
// transaction, so the goods count once. If the handler's owner was destroyed, nothing is stored. Then the next
// request of this kind brings the same parcel again.
void Client::passAnswer(const RawAnswer& answer, const AnswerHandler& handler) {
  std::int64_t parcel = 0;
  if (answer.outcome == Outcome::value && answer.body.is_object() && answer.body.contains("parcel"))
    parcel = api::wholeNumber(answer.body["parcel"]).value_or(0);
  if (parcel <= 0) return handler(answer);
  player::Player& player = connection.player;
  bool isNew = false;
  std::ignore = player.transaction([&] {
    isNew = player.deviceData.takeParcel(parcel);
    if (isNew) handler(answer);
    return isNew;
  });
  if (!isNew) handler({Outcome::failed, nullptr});
}

void Client::resendReports() {
  // Reports are stored without their options. These are enough for all of them.
  constexpr api::RequestOptions OPTIONS{.isRepeated = true, .refreshes = true, .invalidates = api::STANDINGS};
  for (const PendingReports::Report& report : reports.unsent())
    exchange(nullptr, {report.name, OPTIONS}, report.form, [](const RawAnswer&) {});
}

}
