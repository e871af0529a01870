/*
 * Stands in for a network: AnswerFor picks an answer from the addresses set, then from the served
 * folders, and else makes a connection error. Start records the request and wraps its answer in a
 * transfer, which plays it back through Receive and Wait. One lock guards the answers, the folders
 * and the record, so tests or scripts can change them while other threads send.
 */
#include "host/net/scripted_transport.h"

#include "host/device/host_paths.h"
#include "host/device/whole_file.h"
#include "host/net/url.h"
#include "host/object/describe.h"

#include <charconv>

namespace host
{

namespace
{

class ScriptedTransfer : public HttpTransfer
{
public:
    ScriptedTransfer(ScriptedTransport::Answer given, const HttpRequest& request)
        : answer(std::move(given)), wantsBody(request.method != "HEAD")
    {}

    bool Receive(std::string& bytes) override
    {
        if (!error.empty()) return false;
        // With frames at 2, two calls bring nothing and the third brings the answer.
        if (answer.frames-- > 0) return true;
        const bool isWhole = answer.error.empty() && !answer.stalls;
        // A failure or stall without a body leaves the status at 0, as if nothing had come. With a
        // body, the status and headers are given but the length stays unknown, because the answer
        // is cut short.
        if (isWhole || !answer.body.empty()) {
            status = answer.status;
            headers = answer.headers;
            if (isWhole) length = static_cast<int64_t>(answer.body.size());
            if (wantsBody) bytes += answer.body;
            // A stalling answer is asked again and again, and must not deliver its body twice.
            answer.body.clear();
        }
        error = answer.error;
        return answer.stalls;
    }
    void Wait() override
    {
        // A caller that blocks skips the remaining frames. For a stalling answer the error is set
        // here, so the next Receive returns false instead of letting the caller wait forever.
        answer.frames = 0;
        timedOut = answer.stalls;
        if (timedOut) error = "timed out";
    }

private:
    ScriptedTransport::Answer answer;
    const bool wantsBody;
};

// Both ends are included, so 0 to 99 are 100 bytes.
struct ByteRange {
    size_t first, last;
};

/// "bytes=0-99,200-299" or "bytes=100-". Those beyond the end are left out.
std::vector<ByteRange> ReadRanges(std::string_view header, size_t size)
{
    std::vector<ByteRange> ranges;
    // Without an equals sign, find gives npos, which plus 1 is 0, and nothing is removed.
    header.remove_prefix(std::min(header.find('=') + 1, header.size()));
    while (!header.empty()) {
        const std::string_view range = header.substr(0, header.find(','));
        header.remove_prefix(std::min(range.size() + 1, header.size()));
        const char* end = range.data() + range.size();
        // from_chars leaves a value alone when it finds no number. An unreadable start therefore
        // stays at `size` and is dropped below, and "100-" of 500 bytes ends at 499.
        ByteRange read{size, size - 1};
        const char* dash = std::from_chars(range.data(), end, read.first).ptr;
        if (dash != end) std::from_chars(dash + 1, end, read.last);
        // "200-299" of 250 bytes is cut to 200-249. For an empty file size - 1 wraps round, but
        // then no start is below the size and nothing is added.
        read.last = std::min(read.last, size - 1);
        if (read.first < size && read.first <= read.last) ranges.push_back(read);
    }
    return ranges;
}

ScriptedTransport::Answer PartsOf(const std::string& file, std::string_view header)
{
    const std::vector<ByteRange> ranges = ReadRanges(header, file.size());
    if (ranges.empty()) return {.status = 416};

    const auto describe = [&](const ByteRange& range) {
        return "bytes " + std::to_string(range.first) + "-" + std::to_string(range.last) + "/" + std::to_string(file.size());
    };
    const auto bytes = [&](const ByteRange& range) { return file.substr(range.first, range.last - range.first + 1); };
    // A single range is sent bare, with its place in a header of the answer. Several need a
    // multipart body, where each part names its own place.
    if (ranges.size() == 1) {
        return {.status = 206, .body = bytes(ranges[0]), .headers = {{"Content-Range", describe(ranges[0])}}};
    }
    ScriptedTransport::Answer answer{.status = 206, .headers = {{"Content-Type", "multipart/byteranges; boundary=PART"}}};
    for (const ByteRange& range : ranges) {
        answer.body += "\r\n--PART\r\nContent-Type: application/octet-stream\r\nContent-Range: " + describe(range) + "\r\n\r\n" +
                       bytes(range);
    }
    answer.body += "\r\n--PART--\r\n";
    return answer;
}

ScriptedTransport::Answer FileAnswer(const std::string& folder, std::string_view relative, const HttpRequest& request)
{
    relative = relative.substr(0, relative.find('?'));
    std::optional<std::string> file;
    // A path that StaysBelow refuses ends as 404, just like a missing file.
    if (HostPaths::StaysBelow(relative)) file = ReadWholeFile(folder + "/" + std::string(relative));
    if (!file) return {.status = 404};
    for (const HttpHeader& header : request.headers) {
        if (header.name == "Range") return PartsOf(*file, header.value);
    }
    return {.body = *std::move(file)};
}

}

void ScriptedTransport::Set(std::string_view url, Answer answer)
{
    const std::lock_guard guard(lock);
    answers.insert_or_assign(std::string(url), std::move(answer));
}

void ScriptedTransport::Serve(std::string_view url, std::string_view folder)
{
    const std::lock_guard guard(lock);
    folders.insert_or_assign(std::string(url), std::string(folder));
}

std::vector<HttpRequest> ScriptedTransport::requests() const
{
    const std::lock_guard guard(lock);
    return requests_;
}

std::unique_ptr<HttpTransfer> ScriptedTransport::Start(const HttpRequest& request)
{
    const std::lock_guard guard(lock);
    // Recorded before the answer is chosen, so requests that fail to connect are in the list too.
    requests_.push_back(request);
    return std::make_unique<ScriptedTransfer>(AnswerFor(request), request);
}

// Expects the caller to hold the lock, which can't be taken twice.
ScriptedTransport::Answer ScriptedTransport::AnswerFor(const HttpRequest& request) const
{
    const std::string_view url = request.url;
    // The full address goes first, so an answer for "/a?x=1" beats the one for "/a".
    for (const std::string_view address : {url, url.substr(0, url.find('?'))}) {
        if (const auto found = answers.find(address); found != answers.end()) return found->second;
    }
    // The map is sorted, so of two nested beginnings the shorter one is tried first and wins.
    for (const auto& [start, folder] : folders) {
        if (url.starts_with(start)) return FileAnswer(folder, url.substr(start.size()), request);
    }
    return {.error = "can't connect to " + std::string(Url::WithoutQuery(url))};
}

void ScriptedTransport::Describe(TypeBuilder<ScriptedTransport>& t)
{
    t.Name("Host.ScriptedTransport");
    t.Method("Serve", [](std::string_view url, std::string_view folder) {
        const auto network = std::dynamic_pointer_cast<ScriptedTransport>(current());
        if (network) network->Serve(url, folder);
        return network != nullptr;
    });
}

static const Registered<ScriptedTransport> registered;

}
