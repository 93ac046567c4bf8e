#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

class Texture;

// Requests to the outside. The answer arrives from the frame loop, exactly once, never inside the call
// that asked; destroying nothing stops it but Cancel. https only, and http to this machine itself.
struct HttpRequest {
    std::string method = "GET";
    std::string address;
    std::vector<std::pair<std::string, std::string>> headers;
    std::string body;
    float timeout = 30;  // seconds, for the whole of it
};

struct HttpAnswer {
    int code = 0;        // 0 when there was no answer
    std::string body;
    std::string error;   // why there was none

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
HttpHandle Send(HttpRequest request, std::function<void(const HttpAnswer&)> answered);
}  // namespace Http
