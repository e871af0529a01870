#pragma once

#include "host/object/object.h"
#include "host/scene/frame_loop.h"

namespace host
{

/// Runs once in every frame, at a place of its own. Its class is made known by a static `FrameSystems::Registered`.
class FrameSystem : public Shared
{
public:
    const FramePoint point;
    const int order;  // among the hooks of that point
    bool enabled = true;

    FrameSystem(FramePoint point, int order) : point(point), order(order) {}
    virtual void OnUpdate() = 0;
};

/// One of each kind, from the first `Ensure` until the process ends.
class FrameSystems
{
public:
    static void Ensure();

    template <class T>
    static Ref<T> Get()
    {
        Ensure();
        return static_cast<T*>(instance<T>.Get());
    }

    template <class T>
    struct Registered {
        Registered()
        {
            Add([]() -> FrameSystem& {
                instance<T> = Make<T>();
                return *instance<T>;
            });
        }
    };

private:
    static void Add(FrameSystem& (*make)());

    template <class T>
    inline static Held<FrameSystem> instance;
};

}
