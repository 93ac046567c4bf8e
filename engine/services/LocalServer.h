#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

// A small web server for programs on this machine. It answers within the frame loop, one request a
// connection, and drops a connection that has been silent for ten seconds.
class LocalServer {
public:
    struct Request {
        std::string method, path;
        std::map<std::string, std::string> headers;  // names in lower case
        std::string body;
    };
    struct Response {
        int code = 200;
        std::string body;
        std::vector<std::pair<std::string, std::string>> headers;
    };
    // Nothing: this one never gets an answer.
    using Handler = std::function<std::optional<Response>(const Request&)>;

    // Sees a request before its body is read: nothing lets it in, a response turns it away.
    using Gate = std::function<std::optional<Response>(const Request& head)>;

    explicit LocalServer(Handler handler, Gate gate = {});
    LocalServer(const LocalServer&) = delete;
    ~LocalServer();

    const std::string& Address() const { return address; }  // "http://127.0.0.1:49152"

private:
    struct Connection;
    void Step();
    void Accept();
    void Serve(Connection& connection);

    Handler handler;
    Gate gate;
    std::string address;
    int listener = -1;
    std::vector<std::unique_ptr<Connection>> connections;
    std::shared_ptr<bool> alive = std::make_shared<bool>(true);  // the loop may go on after the server
};
