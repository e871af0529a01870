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

    bool isDone() const { return done; }
    virtual float progress() const { return done ? 1.0f : 0.0f; }

    /// For callers that can't wait for a frame. Whatever comes from a network fails.
    void FinishNow();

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

    virtual bool IsReady() { return true; }  // asked at the start of each frame
    virtual void Finish() {}                 // makes the result, once, on the main thread

private:
    friend class FrameLoop;
    static void CompleteReady();

    bool done = false;
};

}
