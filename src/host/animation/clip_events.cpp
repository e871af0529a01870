/*
 * Collects the events that clips pass while they advance, and calls them on the receiver's
 * components later in the frame. Pass fills the queue and Deliver empties it, hooked in at the
 * Events turn, which comes after those of players, controllers, graphs and directors. Neither
 * keeps a receiver or clip from going away in between, so Deliver checks both.
 */
#include "host/animation/clip_events.h"

#include "host/animation/animation_clip.h"
#include "host/animation/animation_order.h"
#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/object/lent.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"

#include <set>

namespace host
{

namespace
{

struct Passed {
    Ref<GameObject> receiver;
    Ref<const AnimationClip> clip;
    // An index, as the clip's list may move in memory before delivery.
    size_t event;
};
std::vector<Passed>& Queue()
{
    // Never destroyed, so that it outlives other statics at exit.
    static std::vector<Passed>& queue = *new std::vector<Passed>;
    return queue;
}

Value Argument(const AnimationEvent& event, const Holds& wanted)
{
    switch (wanted.kind) {
        case Kind::Bool:
        case Kind::Integer: return Value::Of(event.intParameter);
        case Kind::Number: return Value::Of(event.floatParameter);
        case Kind::View:
        case Kind::Text: return Value::Of(event.stringParameter);
        default: return {};
    }
}

/// On each component that has the method, as `GameObject::CallByName` does.
void Call(GameObject& receiver, const AnimationClip& clip, const AnimationEvent& event)
{
    const Lent<std::vector<Ref<Component>>> components;
    components->clear();
    receiver.AddComponentsTo(*components);
    bool isHeard = false;
    for (const Ref<Component>& component : *components) {
        const Member* method = component ? component->Class()->FindMember(event.function) : nullptr;
        if (!method || method->role != Member::Role::Method) continue;
        isHeard = true;
        const bool takesOne = method->signature->count > 0;
        const Value argument = takesOne ? Argument(event, method->signature->params[0]) : Value();
        Log::Guard([&] { method->Call(component.Get(), {&argument, takesOne ? 1u : 0u}); });
    }
    if (isHeard) return;

    // Told once for each clip and function; a looping clip would otherwise repeat it in every
    // round.
    static auto& told = *new std::set<std::pair<int32_t, std::string>>;
    if (told.emplace(clip.Id(), event.function).second)
        Log::Write(LogType::Warning, "\"" + receiver.name + "\" has no receiver for the event " + event.function +
                                         " of the clip \"" + clip.name + "\"");
}

}

void ClipEvents::Pass(const AnimationClip& clip, double from, double to, GameObject& receiver)
{
    clip.VisitEvents(from, to, [&](const AnimationEvent& event) {
        // The visitor gets a reference into the clip's own list, so the difference of addresses is
        // the index.
        Queue().push_back({&receiver, &clip, static_cast<size_t>(&event - clip.events().data())});
    });
}

void ClipEvents::Deliver()
{
    std::vector<Passed>& queue = Queue();
    for (size_t i = 0; i < queue.size(); ++i) {  // receivers may play further clips
        // Copied, since a receiver may add to the queue and move it; what is added is still
        // delivered in this call.
        const Passed passed = queue[i];
        if (!passed.receiver || !passed.clip || passed.event >= passed.clip->events().size()) continue;
        // Copied too, as the called method may change the clip's events.
        const AnimationEvent event = passed.clip->events()[passed.event];
        Call(*passed.receiver, *passed.clip, event);
    }
    queue.clear();
}

static const int eventsHook = FrameLoop::AddHook(FramePoint::Animation, AnimationOrder::Events, &ClipEvents::Deliver);

}
