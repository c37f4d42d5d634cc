// The network client: sends the typed requests of api/ to the game server, and owns the services around it,
// one class and header each.
#pragma once
#include <string>
#include <vector>

#include "api/server.h"
#include "net/account.h"
#include "net/backup.h"
#include "net/connection.h"
#include "net/deliveries.h"
#include "net/level_downloads.h"
#include "net/pending_reports.h"
#include "net/picture_downloads.h"
#include "net/relay_client.h"
#include "net/uploads.h"

namespace net {

class Client : public engine::Owner, public api::Server {
 public:
  Client(engine::App&, player::Player&, const core::Texts&, Access);

  Connection connection;
  Account account;
  Deliveries deliveries;
  Backup backup;
  LevelDownloads levels;
  PictureDownloads pictures;
  Uploads uploads;
  const std::string& lastServerRequest() const { return lastRequest; }  // for error reports

  // The functions of api::Server. updateMyData() also sends the daily backup if it is due, and reports that
  // haven't reached the server yet.
  void updateMyData(Done = {}) override;
  void remind(std::int64_t seconds, std::string text) override;
  const std::string& address() const override { return connection.access.address; }
  std::unique_ptr<api::PeerConnection> join(std::string channel) override {
    return relay.join(std::move(channel));
  }
  void getOnlineLevel(engine::Owner&, std::string level, FileDone) override;
  void getMissionLevel(engine::Owner&, std::string level, FileDone) override;
  void getMissionPathCache(int mission, bool isPacked) override;
  void sendPathCache(engine::Owner&, std::filesystem::path archive, int levelKind, Uploads::Sent) override;

 private:
  void exchange(engine::Owner*, const Request&, std::string form, AnswerHandler) override;
  std::string wholeForm(const PendingReports::Report&, const api::RequestOptions&) const;
  void receive(const PendingReports::Report&, const api::RequestOptions&, const Connection::Answer&,
               const AnswerHandler&);
  void passAnswer(const RawAnswer&, const AnswerHandler&);
  void resendReports();
  engine::Task resending;  // one for all reports that haven't arrived

  RelayClient relay;
  PendingReports reports;
  std::string lastRequest;
};

}
