#pragma once

#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

class Texture;

// Requests to the outside: https only, and http to this machine itself. Only a GET follows where it is sent
// on.
struct HttpRequest {
    std::string method = "GET";
    std::string address;
    std::vector<std::pair<std::string, std::string>> headers;  // sent in this order
    std::string body;
    float timeout = 30;  // seconds, for the whole of it
};

struct HttpAnswer {
    int code = 0;  // 0 when there was no answer
    std::string body;
    std::string error;  // why there was none

    bool Succeeded() const { return code >= 200 && code < 300; }
    bool NetworkFailed() const { return code == 0; }
    std::shared_ptr<Texture> Picture() const;  // none when the body is no picture
};

class HttpHandle {
public:
    void Cancel();  // the answer never comes
    int id = 0;
};

namespace Http {
// The answer arrives from the frame loop, exactly once, never inside this call.
HttpHandle Send(HttpRequest request, std::function<void(const HttpAnswer&)> answered);
}  // namespace Http
