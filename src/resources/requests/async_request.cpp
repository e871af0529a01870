/*
 * Drives a request from its start to its completion actions. `Start` hands the request to the
 * manager, and `CommonUpdate` then moves it on until `isDone` holds. The waiter with a timeout
 * goes by the real clock instead of by updates.
 */
#include "resources/requests/async_request.h"

#include "app/app_facade.h"
#include "app/async_request_manager.h"
#include "core/guarded.h"
#include "host/object/describe.h"
#include "host/scene/time.h"

namespace Draxen::Load
{

void AsyncRequest::Start()
{
    // Held on each call, even when the work began earlier; only `OnStart` is limited to the first.
    AppFacade::asyncManager->HoldRequest(this);
    if (std::exchange(isStarted, true)) return;
    OnStart();
}

void AsyncRequest::CommonUpdate()
{
    OnUpdate();
    if (!isDone()) return;

    actions.RaiseWith([](const Callback<void()>& action) { Guarded("AsyncRequest action ", action); });
    // Without this a further update of a finished request would run the actions again.
    actions.Clear();
    Guarded("AsyncRequest.OnAsyncDone ", [this] { OnAsyncDone(); });
}

void SimpleRequestEnumeratorWithTimeout::Reset(float timeout)
{
    done = isTimeout = false;
    // After `Reset(5)` at 100 s the wait times out past 105 s, not at 105 exactly.
    expireTime = Time::realtimeSinceStartup() + timeout;
}

/// The time counts first: what was released too late has timed out.
bool SimpleRequestEnumeratorWithTimeout::isDone()
{
    if (Time::realtimeSinceStartup() > expireTime) done = isTimeout = true;
    return done;
}

void AsyncRequest::Describe(TypeBuilder<AsyncRequest>& t)
{
    t.Name("Draxen.Load.AsyncRequest").Base<Shared>();
    t.Method("Start", &AsyncRequest::Start);
    t.Property("isDone", &AsyncRequest::isDone, nullptr);
    t.Property("progress", &AsyncRequest::progress, nullptr);
}

static const Registered<AsyncRequest> registered;

}
