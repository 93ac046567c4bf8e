/*
 * Runs a small HTTP server on this machine from the frame loop, with non-blocking sockets in place
 * of threads. In a frame it accepts new connections, moves the open ones on as far as their
 * sockets allow, and drops those that are over or silent for too long. A connection carries one
 * request: its head is read and shown to the gate, then the body is collected and the handler
 * asked, and after the answer the connection closes. The handler may give no response, which keeps
 * the connection open.
 */
#include "engine/services/LocalServer.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>

#include "engine/core/Error.h"
#include "engine/core/Loop.h"
#include "engine/core/Text.h"
#include "engine/core/Time.h"

// A longer head is answered with 431, a longer body with 413. The number of connections is also
// the length of the system's queue for those not accepted yet.
static constexpr size_t LONGEST_HEAD = 64 * 1024, LONGEST_BODY = 256 * 1024 * 1024, MOST_CONNECTIONS = 64;
static constexpr float LONGEST_SILENCE = 10;
static constexpr float LONGEST_COUNTED_FRAME = 0.25f;  // a stall of the game is not the other side's silence

// Owns its socket and closes it when destroyed, hence no copies.
struct LocalServer::Connection {
    int socket;
    std::string received, toSend;
    std::optional<Request> request;  // once its head is there
    size_t bodyStart = 0, bodyLength = 0, sent = 0;
    bool answering = false, over = false;
    float silence = 0;  // in seconds

    explicit Connection(int socket) : socket(socket) {}
    Connection(const Connection&) = delete;
    ~Connection() { close(socket); }

    // No more than the request may have: of a body nothing to speak of, until its head was let in.
    void Receive() {
        // The extra byte lets ReadHead tell a head that is too long from one still arriving. With
        // a body start of 200 and a length of 50, reading stops once 250 bytes are there.
        size_t wanted = request ? bodyStart + bodyLength : LONGEST_HEAD + 1;
        char buffer[65536];
        while (received.size() < wanted) {
            ssize_t got = recv(socket, buffer, sizeof buffer, 0);
            if (got <= 0) {
                // A result of 0 means that the other side has finished sending. EAGAIN means that
                // there is nothing more for now, and the next frame goes on.
                over = got == 0 || (errno != EAGAIN && errno != EINTR);
                return;
            }
            received.append(buffer, got);
            silence = 0;
        }
    }

    // The code of what is wrong with the head, or 0; the request stays away until the head is whole.
    int ReadHead() {
        size_t end = received.find("\r\n\r\n");
        if (end == received.npos) return received.size() > LONGEST_HEAD ? 431 : 0;
        auto lines = Split(std::string_view(received).substr(0, end), '\n');
        auto first = Split(Trim(lines[0]), ' ');
        if (first.size() != 3 || !first[2].starts_with("HTTP/1.")) return 400;
        Request head{first[0], first[1]};
        for (size_t i = 1; i < lines.size(); i++) {
            size_t colon = lines[i].find(':');
            if (colon == std::string::npos) return 400;
            // Names are kept in lower case so that the look-ups below find them in any spelling.
            // When a header comes twice, the last one counts.
            head.headers[ToLower(lines[i].substr(0, colon))] =
                Trim(std::string_view(lines[i]).substr(colon + 1));
        }
        // Bodies are measured by Content-Length alone, so a chunked one is refused with 411, which
        // asks for a length.
        if (head.headers.contains("transfer-encoding")) return 411;
        auto length = head.headers.find("content-length");
        // Without the header the body is empty; a length that is negative or not a number gives
        // 400.
        auto size = length == head.headers.end() ? 0 : ParseInteger(length->second);
        if (!size || *size < 0) return 400;
        if (size_t(*size) > LONGEST_BODY) return 413;
        // The 4 skips the line breaks that end the head: found at 120, the body starts at 124.
        bodyStart = end + 4;
        bodyLength = size_t(*size);
        request = std::move(head);
        return 0;
    }

    // Just prepares the text. Once it is not empty, Serve turns to sending and reads no more.
    void Answer(const Response& response) {
        answering = true;
        toSend = Format("HTTP/1.1 {0} -\r\nContent-Length: {1}\r\nConnection: close\r\n", response.code,
                        response.body.size());
        for (auto& [name, value] : response.headers) toSend += name + ": " + value + "\r\n";
        toSend += "\r\n" + response.body;
    }

    // The socket may take a part only; the count of sent bytes lets a later frame go on from
    // there. MSG_NOSIGNAL turns writing to a closed connection into an error, where a signal would
    // end the game.
    void Send() {
        while (sent < toSend.size()) {
            ssize_t done = send(socket, toSend.data() + sent, toSend.size() - sent, MSG_NOSIGNAL);
            if (done < 0 && errno != EINTR) {
                over = errno != EAGAIN;
                return;
            }
            sent += done > 0 ? done : 0;
            silence = 0;
        }
        over = true;
    }
};

// Port 0 lets the system choose a free one, and getsockname then reads it back for the address.
// Binding to loopback keeps other machines out.
LocalServer::LocalServer(Handler handler, Gate gate) : handler(std::move(handler)), gate(std::move(gate)) {
    listener = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    sockaddr_in place{};
    place.sin_family = AF_INET;
    place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof place;
    auto* where = reinterpret_cast<sockaddr*>(&place);
    if (listener < 0 || bind(listener, where, size) != 0 || listen(listener, int(MOST_CONNECTIONS)) != 0 ||
        getsockname(listener, where, &size) != 0) {
        if (listener >= 0) close(listener);
        throw Error("no server can be started on this machine");
    }
    address = Format("http://127.0.0.1:{0}", ntohs(place.sin_port));
    // The loop may call this after the server is gone, so the weak pointer is checked before the
    // server is touched.
    Loop::Get().At(Phase::Services, [this, alive = std::weak_ptr(alive)] {
        if (!alive.expired()) Step();
    });
}

LocalServer::~LocalServer() { close(listener); }

// When all places are taken, further callers wait in the system's queue until a connection is
// dropped.
void LocalServer::Accept() {
    while (connections.size() < MOST_CONNECTIONS) {
        int socket = accept4(listener, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
        if (socket < 0) return;
        connections.push_back(std::make_unique<Connection>(socket));
    }
}

void LocalServer::Serve(Connection& connection) {
    if (!connection.toSend.empty()) return connection.Send();
    connection.Receive();
    // The handler has the request but gave no response. The silence is reset so that the time
    // limit does not end the wait; Receive still notices when the other side closes.
    if (connection.answering) {  // never, but the other side may give up
        connection.silence = 0;
        return;
    }
    auto& request = connection.request;
    if (!request) {
        if (int problem = connection.ReadHead()) connection.Answer({problem});
        // The gate sees the head before the body is waited for. A refusal sets answering, and the
        // handler is then not asked.
        if (auto refusal = request && gate ? gate(*request) : std::nullopt) connection.Answer(*refusal);
    }
    if (request && !connection.answering &&
        connection.received.size() >= connection.bodyStart + connection.bodyLength) {
        // The other side may close its sending half right after the request, which Receive took
        // for the end; it can still read an answer.
        connection.over = false;
        request->body = connection.received.substr(connection.bodyStart, connection.bodyLength);
        // Emptied so that Receive goes on reading while the answer is awaited; with a full buffer
        // it would not notice the other side leaving.
        connection.received.clear();
        connection.answering = true;
        if (auto response = handler(*request)) connection.Answer(*response);
    }
    if (!connection.toSend.empty()) connection.Send();
}

void LocalServer::Step() {
    Accept();
    for (size_t i = 0; i < connections.size(); i++) Serve(*connections[i]);
    // A stall of 3 seconds adds just 0.25, so it takes more than forty such frames to pass the
    // limit of 10.
    for (auto& connection : connections)
        connection->silence += std::min(Time::RealDelta(), LONGEST_COUNTED_FRAME);
    std::erase_if(connections,
                  [](auto& connection) { return connection->over || connection->silence > LONGEST_SILENCE; });
}
