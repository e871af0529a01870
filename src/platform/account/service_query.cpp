#include "platform/account/service_query.h"

#include "core/game_log.h"
#include "host/net/http_fetch.h"
#include "host/object/json.h"
#include "host/scene/time.h"

namespace Draxen::Manager
{

namespace
{

std::string Masked(const std::string& line, std::string_view secret)
{
    return secret.empty() ? line : Replace(line, secret, Format("{0}=***", secret.substr(0, secret.find('='))));
}

template <class... A>
void Complain(const ServiceQuery& query, const ServiceQuery::Complaint& complaint, const A&... values)
{
    const std::string line = Masked(Format(complaint.pattern, values...), query.secret);
    if (complaint.isForDevelopers)
        GameLog::DevError(line);
    else
        GameLog::Error(line);
}

}

Routine Ask(ServiceQuery query)
{
    for (int attempt = 0; attempt < query.attempts; ++attempt) {
        std::string url = query.url;
        if (query.defeatsCaches) url += "?timestamp=" + ToText(static_cast<float>(Time::realtimeSinceStartup()));
        GameLog::Debug("{0} {1}", query.urlLabel, Masked(url, query.secret));

        const auto fetch = Make<HttpFetch>(url);
        fetch->request.headers = query.headers;
        fetch->Send();
        size_t arrived = 0;
        for (double latest = Time::realtimeSinceStartup(); !fetch->isDone();) {
            co_await NextFrame{};
            if (std::exchange(arrived, fetch->data.size()) != arrived) latest = Time::realtimeSinceStartup();
            if (Time::realtimeSinceStartup() - latest >= ServiceQuery::TimeOut) fetch->Abort();
        }
        if (!fetch->error.empty()) {
            Complain(query, query.failed, fetch->error, url);
            continue;
        }
        try {
            query.read(DecodeText(fetch->data));
            co_return;
        } catch (const JsonError& error) {
            Complain(query, query.unreadable, url, fetch->error, error.what());
        }
    }
}

std::string EscapeId(std::string_view id)
{
    return Replace(Replace(id, "&", "%26"), "#", "%23");
}

}
