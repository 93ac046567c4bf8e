/*
 * Talks to the local server over plain sockets, so that requests can be broken, slow or left
 * unfinished. Talk connects, sends, steps the world and then reads; the steps come before Hear,
 * which blocks until the connection ends. One of the server's two handlers answers whole requests
 * and counts them in served, the other sees the head first and can turn a request down early.
 */
#include "engine/services/LocalServer.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include "engine/core/Text.h"
#include "tests/support/World.h"

// Other programs on this machine may say anything to the server.
class LocalServerTest : public World {
protected:
    int Connect() {
        int client = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
        sockaddr_in place{};
        place.sin_family = AF_INET;
        place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        // The address has to end in its port: one ending in :8080 gives 8080, which htons puts
        // into network byte order.
        place.sin_port =
            htons(uint16_t(*ParseInteger(server.Address().substr(server.Address().rfind(':') + 1))));
        EXPECT_EQ(connect(client, reinterpret_cast<sockaddr*>(&place), sizeof place), 0);
        return client;
    }
    void Say(int client, std::string_view text) {
        EXPECT_EQ(send(client, text.data(), text.size(), 0), ssize_t(text.size()));
    }
    std::string Hear(int client) {
        std::string heard;
        char buffer[4096];
        // The append also runs after the last recv, which returns 0 or -1; max keeps a -1 from
        // turning into a huge length.
        for (ssize_t got = 1; got > 0; heard.append(buffer, std::max<ssize_t>(got, 0)))
            got = recv(client, buffer, sizeof buffer, 0);
        close(client);
        return heard;
    }
    std::string Talk(std::string_view text) {
        int client = Connect();
        Say(client, text);
        Step(3);
        return Hear(client);
    }

    int served = 0;
    LocalServer server{[this](const LocalServer::Request& request) {
                           served++;
                           return LocalServer::Response{200, request.method + request.path + request.body};
                       },
                       [](const LocalServer::Request& head) -> std::optional<LocalServer::Response> {
                           // A response here settles the request; the empty optional below lets it
                           // go on to the first handler.
                           if (head.path == "/locked") return {{403}};
                           return {};
                       }};
};

TEST_F(LocalServerTest, TurnsDownWhatIsNoRequest) {
    // The last text never ends its head, so 431 has to come from the size alone.
    struct {
        std::string text, code;
    } cases[] = {
        {"\r\n\r\n", "400"},
        {"GET / HTTP/1.1 and more\r\n\r\n", "400"},
        {"GET / FTP/1.1\r\n\r\n", "400"},
        {"GET / HTTP/1.1\r\nno colon\r\n\r\n", "400"},
        {"POST / HTTP/1.1\r\nContent-Length: -5\r\n\r\n", "400"},
        {"POST / HTTP/1.1\r\nContent-Length: five\r\n\r\n", "400"},
        {"POST / HTTP/1.1\r\nContent-Length: 99999999999\r\n\r\n", "413"},
        {"POST /locked HTTP/1.1\r\nContent-Length: 200000000\r\n\r\n",
         "403"},  // without waiting for the body
        {"POST / HTTP/1.1\r\nTransfer-Encoding: chunked\r\n\r\n", "411"},
        {"GET / HTTP/1.1\r\nX: " + std::string(70'000, 'x'), "431"},
    };
    // Twelve characters hold "HTTP/1.1 " and the three digits of the code.
    for (auto& [text, code] : cases)
        EXPECT_EQ(Talk(text).substr(0, 12), "HTTP/1.1 " + code) << text.substr(0, 60);
    EXPECT_EQ(served, 0);
    EXPECT_TRUE(Talk("GET /fine HTTP/1.1\r\n\r\n").ends_with("\r\n\r\nGET/fine"));
}

TEST_F(LocalServerTest, WaitsForTheWholeRequest) {
    int gaveUp = Connect(), slow = Connect();
    Say(gaveUp, "POST / HTTP/1.1\r\nContent-Length: 5\r\n\r\nab");
    // One byte a step splits every line end, and the header has a small first letter and no space
    // after its colon. The text stops one byte short of the five announced.
    for (char c : std::string_view("POST /slow HTTP/1.1\r\ncontent-length:5\r\n\r\nabcd")) {
        Say(slow, {&c, 1});
        Step();
    }
    close(gaveUp);
    EXPECT_EQ(served, 0);
    Say(slow, "e");
    Step(3);
    EXPECT_TRUE(Hear(slow).ends_with("POST/slowabcde"));
    EXPECT_EQ(served, 1);
}

TEST_F(LocalServerTest, SilentConnectionsMakeRoom) {
    std::vector<int> silent;
    while (silent.size() < 64) {
        silent.push_back(Connect());
        Step();
    }
    int client = Connect();
    Say(client, "GET /fine HTTP/1.1\r\n\r\n");
    // The 65th client is left waiting at first and is served only once the silent ones have had
    // their time, somewhere between 5 and 11 after it spoke.
    Run(5);
    EXPECT_EQ(served, 0);
    Run(6);
    EXPECT_EQ(served, 1);
    for (int one : silent) close(one);
    close(client);
}
