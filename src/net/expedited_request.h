// An HTTP request for bad connections. It is repeated until a valid answer comes. The server can receive it
// several times, and must carry it out only once.
#pragma once
#include <functional>

#include "engine/app.h"

namespace net {

// Sends the request up to seven times, until a valid answer comes, which may be empty. The second attempt begins
// after 6 s; each further wait is 1.2 times as long. Each attempt cancels the attempt before it. `done` gets the
// valid answer, or the result of the seventh attempt. `prepare` may change the request before each attempt.
void expeditedRequest(engine::Owner&, engine::HttpRequest,
                      std::function<void(const engine::HttpAnswer&)> done,
                      std::function<void(engine::HttpRequest&)> prepare = {});

}
