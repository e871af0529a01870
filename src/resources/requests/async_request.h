#pragma once

#include "core/names.h"
#include "host/object/event.h"
#include "host/object/object.h"

namespace Draxen::Load
{

/// Work over several frames: a download, a message box, the load of a level. `AsyncRequestManager` starts it, updates it every
/// frame until it is done and then runs its completion actions once. Routines wait for it: `co_await request`.
class AsyncRequest : public Shared
{
public:
    std::string error;  // why it failed

    virtual bool isDone() const { return true; }
    virtual float progress() const { return 1; }

    void Start();  // begins the work the first time, and has the request updated from now on
    bool Started() const { return isStarted; }
    void CommonUpdate();

    int AddAction(Callback<void()> action) { return actions.Add(std::move(action)); }
    void RemoveAction(int action) { actions.Remove(action); }
    bool HasAction() const { return !actions.empty(); }
    void ClearAction() { actions.Clear(); }

    virtual void Stop() {}
    virtual void Cancel() {}

    static void Describe(TypeBuilder<AsyncRequest>& t);

protected:
    virtual void OnStart() = 0;
    virtual void OnUpdate() = 0;
    virtual void OnAsyncDone() {}

private:
    bool isStarted = false;
    Event<> actions;
};

/// What a routine waits for when somebody else tells it to go on.
struct SimpleRequestEnumerator : Shared {
    bool done = false;
    bool isDone() const { return done; }
};

/// The same for a limited time.
struct SimpleRequestEnumeratorWithTimeout : Shared {
    explicit SimpleRequestEnumeratorWithTimeout(float timeout) { Reset(timeout); }
    void Reset(float timeout);  // seconds of real time from now

    bool done = false, isTimeout = false;
    bool isDone();

private:
    double expireTime = 0;
};

}
