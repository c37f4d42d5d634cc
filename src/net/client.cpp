#include "net/client.h"

#include <nlohmann/json.hpp>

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
  // If `owner` is destroyed before the answer arrives, `done` is never called. But the request is not
  // cancelled.
  const int number = ++requests;
  auto self = std::make_shared<engine::Task>();
  *self = (owner ? owner : this)
              ->listen<Answered>(answers, [this, number, self, done = std::move(done)](const Answered& came) {
                if (came.request != number) return;
                self->cancel();
                passAnswer(came.answer, done);
              });
  const std::string name(request.name);
  const api::RequestOptions& options = request.options;
  player::Player& player = connection.player;
  const PendingReports::Report report{name, form};
  if (options.isRepeated) reports.begin(report);
  if (player.getSetting("id") <= 0 && !options.isEarly) {
    if (options.isRepeated) reports.end(report, false);
    lastRequest = name;
    after(0, [this, number] { answers.send(Answered{number, {Outcome::refused, nullptr}}); });
    return;
  }
  if (options.savesFirst) backup.doAutosave(true);
  lastRequest = name;

  std::string body =
      (options.isShort ? connection.idFields() : connection.profileFields()) + "&action=" + urlEncode(name);
  if (!form.empty()) (body += '&') += form;
  const auto read = [this, &player, number, options, report](Outcome outcome, const nlohmann::json& answer,
                                                             bool isHeard) {
    if (options.isRepeated) reports.end(report, isHeard);
    if (!isHeard && !options.isEarly) player.addSettingValue("http_error", 1);
    if (outcome == Outcome::failed) connection.logFailure(report.request, answer.get<std::string>());
    if (outcome == Outcome::refused) app().log("server: " + report.request + " is refused: " + answer.dump());
    answers.send(Answered{number, {outcome, answer}});
    if (isHeard && options.refreshes) updateMyData();
  };
  connection.post({.path = GATEWAY,
                   .agent = options.isEarly ? Connection::STARTING : Connection::PLAYING,
                   .form = std::move(body),
                   .done = read,
                   .longest = options.longest,
                   .isRepeated = options.isRepeated});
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
  if (!isNew) handler({Outcome::refused, nullptr});
}

void Client::resendReports() {
  for (const PendingReports::Report& report : reports.unsent())
    exchange(nullptr, {report.request, {.isRepeated = true, .refreshes = true}}, report.form,
             [](const RawAnswer&) {});
}

}
