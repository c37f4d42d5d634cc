#include "net/uploads.h"

#include "engine/files.h"
#include "net/download.h"

namespace net {

void Uploads::sendPathCache(engine::Owner& owner, std::filesystem::path archive, int levelKind, Sent sent) {
  sendFile(owner, std::move(archive), {{"mapType", std::to_string(levelKind)}}, "application/octet-stream",
           std::move(sent));
}

void Uploads::sendAvatar(engine::Owner& owner, std::filesystem::path jpeg, Sent sent) {
  sendFile(owner, std::move(jpeg), {}, "image/jpeg", std::move(sent));
}

void Uploads::sendFile(engine::Owner& owner, std::filesystem::path file, FormFields headers, std::string type,
                       Sent sent) {
  const auto bytes = engine::readFile(file);
  if (!bytes) {
    owner.after(0, [sent = std::move(sent)] { sent(false); });
    return;
  }
  headers["action"] = "upload_image";
  headers["filename"] = file.filename().string();
  headers["id"] = std::to_string(connection.player.getSetting("id"));
  const auto form = parseForm(connection.sign(uploadForm(headers, *bytes)));
  for (const char* name : {"auth_number", "auth_hash"}) headers[name] = form->at(name);
  engine::HttpRequest request{.url = connection.access.address + std::string(UPLOAD),
                              .method = "POST",
                              .headers = {headers.begin(), headers.end()},
                              .upload = file,
                              .limit = FILE_TIMEOUT};
  request.headers.emplace_back("Content-Type", std::move(type));
  request.headers.emplace_back("gp", std::to_string(connection.player.getSetting("gp")));
  request.headers.emplace_back("gc", std::to_string(connection.player.getSetting("gc")));
  request.headers.emplace_back("username", urlEncode(connection.player.getText("username")));
  owner.app().http.send(owner, std::move(request),
                        [this, sent = std::move(sent)](const engine::HttpAnswer& answer) {
                          const bool isTaken = answer.status == 200 && answer.body == "1";
                          if (!isTaken)
                            connection.logFailure("upload", answer.status ? answer.body : answer.error);
                          sent(isTaken);
                        });
}

}
