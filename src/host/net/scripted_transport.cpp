#include "host/net/scripted_transport.h"

namespace host
{

namespace
{

class ScriptedTransfer : public HttpTransfer
{
public:
    ScriptedTransfer(ScriptedTransport::Answer given, int timeout) : answer(std::move(given)), timeout(timeout) {}

    bool Receive(std::string& bytes) override
    {
        if (!error.empty()) return false;
        if (answer.stalls || answer.frames-- > 0) return true;
        error = answer.error;
        if (!error.empty()) return false;

        status = answer.status;
        headers = answer.headers;
        length = static_cast<int64_t>(answer.body.size());
        bytes = answer.body;
        return false;
    }
    void Wait() override
    {
        answer.frames = 0;
        if (answer.stalls) error = "timed out after " + std::to_string(timeout) + " ms";
    }

private:
    ScriptedTransport::Answer answer;
    const int timeout;
};

}

void ScriptedTransport::Set(std::string_view url, Answer answer)
{
    const std::lock_guard guard(lock);
    answers.insert_or_assign(std::string(url), std::move(answer));
}

std::vector<HttpRequest> ScriptedTransport::requests() const
{
    const std::lock_guard guard(lock);
    return requests_;
}

std::unique_ptr<HttpTransfer> ScriptedTransport::Start(const HttpRequest& request)
{
    const std::lock_guard guard(lock);
    requests_.push_back(request);
    const auto found = answers.find(request.url);
    Answer answer = found != answers.end() ? found->second : Answer{.error = "can't connect to " + request.url};
    return std::make_unique<ScriptedTransfer>(std::move(answer), request.timeout);
}

}
