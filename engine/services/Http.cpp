/*
 * Sends HTTP requests with libcurl's multi interface, without a thread of its own: the frame loop
 * moves them on. A request is checked first and either started or marked as finished with an
 * error; both kinds wait in the same list. The step of a frame lets curl work, takes over what has
 * ended and then calls the listeners, so that a refused request is answered from the loop like the
 * others. The transfers belong to one client that is a part of the loop, and a handle holds just
 * the number of its transfer.
 */
#include "engine/services/Http.h"

#include <curl/curl.h>

#include <algorithm>
#include <chrono>
#include <memory>

#include "engine/core/Loop.h"
#include "engine/render/Texture.h"

namespace {
// Limits the rounds of network work in one step. It is looked at between rounds, and the
// listeners' own time is not counted.
constexpr auto SHARE_OF_A_FRAME = std::chrono::milliseconds(4);

// Curl keeps pointers to the transfer itself, its problem text and both bodies until the handle is
// released. It must therefore not move in memory, which is why the list holds pointers and not the
// transfers themselves.
struct Transfer {
    int id;
    HttpRequest request;
    std::function<void(const HttpAnswer&)> answered;
    HttpAnswer answer;
    CURL* curl = nullptr;
    curl_slist* headers = nullptr;
    char problem[CURL_ERROR_SIZE] = "";
    bool finished = false;
};

bool IsThisMachine(const std::string& host) {
    return host == "127.0.0.1" || host == "[::1]" || host == "localhost";
}

// Why the request is not sent at all; empty when it is fine.
std::string FindProblem(const HttpRequest& request) {
    // An address that curl cannot parse gives an empty text for its parts. The scheme is then
    // neither https nor http, and the request is refused.
    auto part = [url = std::unique_ptr<CURLU, decltype(&curl_url_cleanup)>(curl_url(), &curl_url_cleanup),
                 &request](CURLUPart part) {
        char* text = nullptr;
        curl_url_set(url.get(), CURLUPART_URL, request.address.c_str(), 0);
        curl_url_get(url.get(), part, &text, 0);
        std::string result = text ? text : "";
        curl_free(text);
        return result;
    };
    std::string scheme = part(CURLUPART_SCHEME);
    if (scheme != "https" && (scheme != "http" || !IsThisMachine(part(CURLUPART_HOST))))
        return "the address is neither https nor on this machine";
    // A line break would let a value start another header. The zero byte would cut the text short,
    // as curl takes C strings; the explicit length of 3 is needed to have it among the characters
    // searched for.
    for (auto& [name, value] : request.headers)
        if ((name + value).find_first_of(std::string_view("\r\n\0", 3)) != name.npos)
            return "a header has a line break";
    return "";
}

class Client {
public:
    Client() {
        static const CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);
        if (ready != CURLE_OK) throw Error("there is no HTTP on this system");
        multi = curl_multi_init();
        Loop::Get().At(Phase::Services, [this] { Step(); });
    }
    Client(const Client&) = delete;
    // Curl wants the easy handles removed before the multi handle goes. Requests still under way
    // end here without an answer.
    ~Client() {
        for (auto& transfer : transfers) Release(*transfer);
        curl_multi_cleanup(multi);
    }

    // A refused request is finished at once, but its listener is not called here: it waits for the
    // next time answers are given. Numbers start at 1, so 0 is free to mean a handle without a
    // request.
    int Send(HttpRequest request, std::function<void(const HttpAnswer&)> answered) {
        auto& transfer = *transfers.emplace_back(std::make_unique<Transfer>());
        transfer.id = ++lastId;
        transfer.request = std::move(request);
        transfer.answered = std::move(answered);
        transfer.answer.error = FindProblem(transfer.request);
        transfer.finished = !transfer.answer.error.empty();
        if (!transfer.finished) Start(transfer);
        return transfer.id;
    }

    // A number that is no longer in the list is ignored. That includes a listener cancelling its
    // own request, since the transfer is taken out before the call.
    void Cancel(int id) {
        auto found = Find(id);
        if (found == transfers.end()) return;
        Release(**found);
        transfers.erase(found);
    }

private:
    using Transfers = std::vector<std::unique_ptr<Transfer>>;

    Transfers::iterator Find(int id) {
        return std::find_if(transfers.begin(), transfers.end(), [id](auto& one) { return one->id == id; });
    }

    void Start(Transfer& transfer) {
        HttpRequest& request = transfer.request;
        CURL* curl = transfer.curl = curl_easy_init();
        // Leads from curl's handle back to the transfer when Step reads that it is done.
        curl_easy_setopt(curl, CURLOPT_PRIVATE, &transfer);
        curl_easy_setopt(curl, CURLOPT_URL, request.address.c_str());
        curl_easy_setopt(curl, CURLOPT_ERRORBUFFER, transfer.problem);
        curl_easy_setopt(curl, CURLOPT_NOSIGNAL, 1L);
        curl_easy_setopt(curl, CURLOPT_QUICK_EXIT, 1L);  // else cancelling waits for a name look-up
        // The empty text switches proxies off, even those named in environment variables.
        curl_easy_setopt(curl, CURLOPT_PROXY, "");
        // Empty means every encoding that this curl can decode; the body arrives unpacked.
        curl_easy_setopt(curl, CURLOPT_ACCEPT_ENCODING, "");
        curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, "http,https");
        // The default of 30 gives 30000 ms for the whole and 10000 ms for connecting; with a
        // timeout of 5 both are 5000 ms.
        curl_easy_setopt(curl, CURLOPT_TIMEOUT_MS, long(request.timeout * 1000));
        curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT_MS, long(std::min(request.timeout, 10.0f) * 1000));
        if (request.method == "GET") {
            curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, 1L);
            curl_easy_setopt(curl, CURLOPT_MAXREDIRS, 5L);
            // A request to this machine may start with http, but a redirect has to lead to https.
            curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR, "https");
        } else {
            // POST makes curl send a body, and the custom request then replaces the method's name,
            // as with PUT or DELETE. The size is given because the body may contain zero bytes.
            curl_easy_setopt(curl, CURLOPT_POST, 1L);
            curl_easy_setopt(curl, CURLOPT_CUSTOMREQUEST, request.method.c_str());
            curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.body.size()));
            curl_easy_setopt(curl, CURLOPT_POSTFIELDS, request.body.data());  // stays with the transfer
        }
        // Curl takes "Name:" as an order to leave the header out; "Name;" sends it with an empty
        // value.
        for (auto& [name, value] : request.headers)
            transfer.headers =
                curl_slist_append(transfer.headers, (name + (value.empty() ? ";" : ": " + value)).c_str());
        transfer.headers = curl_slist_append(transfer.headers, "Expect:");  // no round trip before a body
        curl_easy_setopt(curl, CURLOPT_HTTPHEADER, transfer.headers);
        curl_easy_setopt(curl, CURLOPT_WRITEDATA, &transfer.answer.body);
        // The plus turns the lambda into a plain function pointer, which the variadic setopt
        // needs. Returning another number than was received would abort the transfer.
        curl_easy_setopt(
            curl, CURLOPT_WRITEFUNCTION, +[](char* data, size_t size, size_t count, void* body) {
                static_cast<std::string*>(body)->append(data, size * count);
                return size * count;
            });
        curl_multi_add_handle(multi, curl);
    }

    // May be called again after Finish, as the cleared handle shows that nothing is left to do.
    // The header list is freed after the handle, because curl uses it without copying it.
    void Release(Transfer& transfer) {
        if (!transfer.curl) return;
        curl_multi_remove_handle(multi, transfer.curl);
        curl_easy_cleanup(transfer.curl);
        curl_slist_free_all(transfer.headers);
        transfer.curl = nullptr;
    }

    void Step() {
        if (transfers.empty()) return;
        auto end = std::chrono::steady_clock::now() + SHARE_OF_A_FRAME;
        int running = 0, ready = 0;
        // Polling with a timeout of 0 does not wait. Another round follows while a socket has
        // something ready and the 4 ms are not used up; the first round runs in any case.
        do {
            curl_multi_perform(multi, &running);
            curl_multi_poll(multi, nullptr, 0, 0, &ready);
        } while (running && ready && std::chrono::steady_clock::now() < end);

        int left = 0;
        while (CURLMsg* message = curl_multi_info_read(multi, &left)) {
            if (message->msg != CURLMSG_DONE) continue;
            // The result is copied now because the message becomes invalid once Finish removes the
            // handle.
            CURLcode result = message->data.result;
            Transfer* transfer = nullptr;
            curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &transfer);
            Finish(*transfer, result);
        }
        GiveAnswers();
    }

    // To curl a 404 is a success: the code is 404 and the error stays empty. When the transfer
    // itself fails, the code stays 0 and the part of the body that had arrived is dropped. The
    // handle is asked before it is released.
    void Finish(Transfer& transfer, CURLcode result) {
        HttpAnswer& answer = transfer.answer;
        long code = 0;
        curl_easy_getinfo(transfer.curl, CURLINFO_RESPONSE_CODE, &code);
        if (result == CURLE_OK) {
            answer.code = int(code);
        } else {
            answer.error = *transfer.problem ? transfer.problem : curl_easy_strerror(result);
            answer.body.clear();
        }
        Release(transfer);
        transfer.finished = true;
    }

    // Whoever is told may send, and cancel what has finished but was not told yet.
    void GiveAnswers() {
        // Numbers are collected first, since listeners may change the list and make iterators
        // invalid. What is sent and refused during these calls is told in a later step.
        std::vector<int> finished;
        for (auto& transfer : transfers)
            if (transfer->finished) finished.push_back(transfer->id);
        for (int id : finished) {
            auto found = Find(id);
            if (found == transfers.end()) continue;
            // Out of the list before the call, so it cannot be told twice, and it lives on until
            // the listener returns. An exception is reported and the next listener still gets its
            // answer.
            auto transfer = std::move(*found);
            transfers.erase(found);
            try {
                if (transfer->answered) transfer->answered(transfer->answer);
            } catch (...) {
                ReportListenerError();
            }
        }
    }

    CURLM* multi = nullptr;
    Transfers transfers;
    int lastId = 0;
};
}  // namespace

std::shared_ptr<Texture> HttpAnswer::Picture() const { return Texture::DecodePng(body); }

// The handle may outlive the loop, and there is nothing to cancel then. Clearing the number makes
// a second call do nothing.
void HttpHandle::Cancel() {
    if (id && Loop::Exists()) Loop::Get().Part<Client>().Cancel(id);
    id = 0;
}

HttpHandle Http::Send(HttpRequest request, std::function<void(const HttpAnswer&)> answered) {
    return {Loop::Get().Part<Client>().Send(std::move(request), std::move(answered))};
}
