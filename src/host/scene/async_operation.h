#pragma once

#include "host/object/event.h"
#include "host/object/object.h"

namespace host
{

/// Work that completes at the start of a later frame: a load, a request, a bake. The frame loop holds it until then.
class AsyncOperation : public Shared
{
public:
    /// Raised at the start of a frame, in the order in which the operations began.
    Event<AsyncOperation*> completed;

    /// Some kinds finish at once when asked 16 times in one frame: callers wait for them in a loop without frames.
    bool isDone();
    virtual float progress() const { return done ? 1.0f : 0.0f; }

    /// Makes an operation and gives it its place in the frame loop.
    template <class T, class... Args>
    static Held<T> Start(Args&&... args)
    {
        const Held<T> operation = Make<T>(std::forward<Args>(args)...);
        static_cast<AsyncOperation&>(*operation).Begin();
        return operation;
    }

    static void Describe(TypeBuilder<AsyncOperation>& t);

protected:
    void Begin();
    void FinishNow();

    virtual bool IsReady() { return true; }  // asked at the start of each frame
    virtual void Finish() {}                 // makes the result, once, on the main thread
    bool finishesWhenAsked = false;

private:
    friend class FrameLoop;
    static void CompleteReady();

    bool done = false;
    int polls = 0;
    int pollFrame = 0;
};

}
