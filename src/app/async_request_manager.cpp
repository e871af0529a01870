/*
 * Limits how many requests start in a frame and updates the held ones until they are done.
 * StartRequest queues what exceeds the limit, and CommonLateUpdate starts queued requests with
 * what the frame has left, then resets the counter. HoldRequest fills a separate list that
 * CommonUpdate merges before its walk, so the walked list does not grow under it.
 */
#include "app/async_request_manager.h"

#include "core/guarded.h"
#include "host/object/describe.h"
#include "resources/requests/async_request.h"

namespace Draxen::Manager
{

using Load::AsyncRequest;

static void AddOnce(std::vector<Held<AsyncRequest>>& requests, const Held<AsyncRequest>& request)
{
    if (std::find(requests.begin(), requests.end(), request) == requests.end()) requests.push_back(request);
}

Held<AsyncRequest> AsyncRequestManager::StartRequest(const Held<AsyncRequest>& request)
{
    // With five calls in one frame the counter reads 0, 1 and 2 for those that start, then 3 and 4
    // for those that are queued.
    if (currentFrameRequestCount++ < MAX_REQUEST_PER_FRAME)
        request->Start();
    else
        AddOnce(toStartRequests, request);
    return request;
}

void AsyncRequestManager::HoldRequest(const Held<AsyncRequest>& request)
{
    if (!request) throw std::invalid_argument("AsyncRequest is null!");
    AddOnce(newRequests, request);
}

void AsyncRequestManager::StopRequest(const Held<AsyncRequest>& request)
{
    request->Stop();
    if (request->HasAction()) return;
    // A place in the updated list is emptied, not erased, because CommonUpdate may be walking that
    // list by index.
    if (std::erase(toStartRequests, request) == 0) std::replace(requests.begin(), requests.end(), request, {});
}

void AsyncRequestManager::CommonUpdate()
{
    for (const Held<AsyncRequest>& request : newRequests) AddOnce(requests, request);
    newRequests.clear();

    for (size_t i = 0; i < requests.size(); ++i) {
        // The copy keeps the request alive if its own update leads to StopRequest, which empties
        // the place.
        const Held<AsyncRequest> request = requests[i];
        Guarded("AsyncRequestManager.CommonUpdate ", [&] {
            if (!request) return;
            request->CommonUpdate();
            if (request->isDone()) requests[i] = nullptr;
        });
    }
    std::erase(requests, nullptr);
}

void AsyncRequestManager::CommonLateUpdate()
{
    // After five calls the counter is 5 and nothing starts here. If the next frame brings no new
    // calls, both queued requests start then.
    while (currentFrameRequestCount < MAX_REQUEST_PER_FRAME && !toStartRequests.empty()) {
        const Held<AsyncRequest> request = toStartRequests.front();
        toStartRequests.erase(toStartRequests.begin());
        ++currentFrameRequestCount;
        Guarded("AsyncRequestManager.CommonLateUpdate ", [&] { request->Start(); });
    }
    currentFrameRequestCount = 0;
}

void AsyncRequestManager::Describe(TypeBuilder<AsyncRequestManager>& t)
{
    t.Name("Draxen.Manager.AsyncRequestManager").Base<DZ::Core::BaseManager>();
    t.Method("StartRequest", &AsyncRequestManager::StartRequest);
    t.Method("HoldRequest", &AsyncRequestManager::HoldRequest);
    t.Method("StopRequest", &AsyncRequestManager::StopRequest);
}

static const Registered<AsyncRequestManager> registered;

}
