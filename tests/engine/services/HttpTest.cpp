/*
 * Sends requests through the HTTP client to a small web server and checks what the listeners are
 * told. Ask sends one request and steps the world until the answer comes, since nothing may be
 * delivered inside Send itself. The server picks its reply by path, and /echo writes method,
 * headers and body back as one string to compare. The last test calls Send directly, because it
 * needs several requests open at once and handles to cancel them.
 */
#include "engine/services/Http.h"

#include "engine/core/Error.h"
#include "engine/services/LocalServer.h"
#include "tests/support/Complaints.h"
#include "tests/support/World.h"

// With a web server that tells what it was sent.
class HttpTest : public World {
protected:
    static std::optional<LocalServer::Response> Serve(const LocalServer::Request& request) {
        // No reply keeps the request open, which the timeout and cancelling tests need.
        if (request.path == "/never") return {};
        if (request.path == "/large") return {{200, std::string(5'000'000, 'x')}};
        if (request.path == "/away" && request.method == "GET")
            return {{302, "", {{"Location", "http://localhost/"}}}};
        if (request.path == "/away") return {{302, "", {{"Location", "https://example.invalid/"}}}};
        if (request.path != "/echo") return {{404}};
        std::string text = request.method + ":";
        // Only x- headers are echoed, so whatever else a client adds cannot upset the comparison.
        // X-One arrives here as x-one.
        for (auto& [name, value] : request.headers)
            if (name.starts_with("x-")) text += name + "=" + value + ";";
        return {{200, text + request.body}};
    }

    std::string At(std::string_view path) { return server.Address() + std::string(path); }

    HttpAnswer Ask(HttpRequest request) {
        std::vector<HttpAnswer> answers;
        Http::Send(std::move(request), [&](auto& answer) { answers.push_back(answer); });
        EXPECT_TRUE(answers.empty()) << "inside the call";
        while (answers.empty()) Step();
        // A second call of the listener would have these steps to come in and break the count of
        // one.
        Step(5);
        EXPECT_EQ(answers.size(), 1u);
        return answers[0];
    }

    LocalServer server{&Serve};
};

TEST_F(HttpTest, BringsAnswers) {
    std::string body = "raw \0 bytes \xFF";
    auto posted = Ask({"POST", At("/echo"), {{"X-One", "1"}, {"X-Two", ""}}, body});
    EXPECT_TRUE(posted.Succeeded());
    EXPECT_EQ(posted.body, "POST:x-one=1;x-two=;" + body);
    EXPECT_EQ(Ask({"POST", At("/echo")}).body, "POST:");
    std::string picture(3'000'000, 'p');
    EXPECT_EQ(Ask({"POST", At("/echo"), {}, picture}).body, "POST:" + picture);

    auto large = Ask({"GET", At("/large")});
    EXPECT_EQ(large.body.size(), 5'000'000u);
    EXPECT_FALSE(large.Picture());

    auto missing = Ask({"GET", At("/nothing")});
    EXPECT_EQ(missing.code, 404);
    EXPECT_FALSE(missing.Succeeded() || missing.NetworkFailed());

    // Sent on: a POST stays where it is, and nobody gets from https to plain http.
    EXPECT_EQ(Ask({"POST", At("/away")}).code, 302);
    EXPECT_TRUE(Ask({"GET", At("/away")}).NetworkFailed());
}

TEST_F(HttpTest, SaysWhyThereIsNoAnswer) {
    for (std::string address : {"http://example.com/", "ftp://127.0.0.1/", "file:///etc/passwd", "no address",
                                "", "http://127.0.0.1.example.com/", "http://127.0.0.1@example.com/"}) {
        auto answer = Ask({"GET", address});
        EXPECT_TRUE(answer.NetworkFailed()) << address;
        EXPECT_EQ(answer.error, "the address is neither https nor on this machine") << address;
    }
    // The line break inside the value would otherwise start a header of its own.
    EXPECT_TRUE(Ask({"POST", At("/echo"), {{"X-Key", "a\r\nX-Other: b"}}}).NetworkFailed());
    EXPECT_TRUE(Ask({"GET", "http://127.0.0.1:1/"}).NetworkFailed());
    auto late = Ask({.address = At("/never"), .timeout = 0.05f});
    EXPECT_TRUE(late.NetworkFailed());
    EXPECT_FALSE(late.error.empty());
}

TEST_F(HttpTest, ListenersSendAndCancel) {
    ExpectedErrors expected{"a listener's own"};
    std::string told;
    HttpHandle second, never;
    never = Http::Send({"GET", At("/never")}, [&](auto&) { told += "never "; });
    // Runs in a later step, when second already holds its handle, so the cancel takes effect. The
    // error thrown at the end must not stop the request just sent: third is told, though nobody
    // keeps its handle.
    Http::Send({"GET", "refused:"}, [&](auto&) {
        told += "first ";
        second.Cancel();
        Http::Send({"GET", "refused:"}, [&](auto&) { told += "third "; });
        throw Error("a listener's own");
    });
    second = Http::Send({"GET", "refused:"}, [&](auto&) { told += "second "; });
    Step(3);
    never.Cancel();
    never.Cancel();
    Step(3);
    EXPECT_EQ(told, "first third ");
    Http::Send({"GET", At("/never")}, [&](auto&) { told += "after the end "; });  // the loop goes first
    Step();
}
