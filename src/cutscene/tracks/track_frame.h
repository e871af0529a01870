#pragma once

#include "cutscene/cutscene_links.h"
#include "host/animation/timeline/timeline_asset.h"
#include "host/animation/timeline/timeline_director.h"
#include "host/object/describe.h"

#include <algorithm>

// A family of tracks has four roles. Track and clip are assets; each graph makes a mixer of the track and a behaviour of each
// clip. The templates here do the copying and hand on the cutscene's links, so a family is mostly its behaviour:
//
//     class PlayChatBehaviour : public PlayableBehaviour, public ILuaCutsceneCmd { fields, hooks, Describe };
//     using PlayChatClip = SimpleClip<"Draxen.StoryTelling.PlayChatClip", PlayChatBehaviour, Can::Nothing>;
//     using PlayChatTrack = SimpleTrack<"Draxen.StoryTelling.PlayChatTrack">;
//     static const Registered<PlayChatBehaviour, PlayChatClip, PlayChatTrack> registered;
//
// What a hook begins, the matching hook undoes: `OnPlay` and `OnPause` (also around a pause), `OnGraphStart` and `OnGraphStop`,
// `OnCreated` and `OnDestroyed`. Any command may end the cutscene, and with it the graph, before it returns.

namespace Draxen::Timeline
{

/// The capabilities that a clip announces to the sequencer, joined by `|`.
namespace Can
{
inline constexpr int Unannounced = -1;  // counts as blending
inline constexpr int Nothing = 0;       // fully on or off
inline constexpr int ClipIn = ClipCaps::ClipIn, Speed = ClipCaps::Speed, Blend = ClipCaps::Blending;
}

/// The base of the client's clips.
class TimelineClipAsset : public ClipAsset, public CutsceneLinks
{
public:
    Playable CreatePlayable(PlayableGraph graph, GameObject& owner) override;  // throws: each clip has its own

    static void Describe(TypeBuilder<TimelineClipAsset>& t);
};

/// The base of the client's tracks.
class CutsceneTrack : public TimelineTrack, public CutsceneLinks
{
public:
    Ref<Object> Binding(PlayableGraph graph) const;  // what the graph's director has bound to it

    static void Describe(TypeBuilder<CutsceneTrack>& t);
};

/// A clip that plays a copy of its prototype. The copy is complete before its `OnCreated` runs.
template <class Behaviour, int caps = Can::Unannounced>
class ClipOf : public TimelineClipAsset
{
public:
    Behaviour prototype;  // assets that store it call it "template"

    Playable CreatePlayable(PlayableGraph graph, GameObject& owner) override
    {
        const Held<Behaviour> behaviour = Make<Behaviour>(prototype);
        HandOn(*behaviour);
        Fill(*behaviour, graph);
        return CreateBehaviour(graph, behaviour, 0);
    }
    std::optional<ClipCaps> Caps() override { return caps == Can::Unannounced ? std::nullopt : std::optional(ClipCaps{caps}); }

protected:
    virtual void Fill(Behaviour& behaviour, PlayableGraph graph) {}  // with the clip's own fields
};

/// The same for a track and its mixer.
template <class Mixer>
class TrackOf : public CutsceneTrack
{
public:
    Mixer prototype;

    Playable CreateMixer(PlayableGraph graph, GameObject& owner, int inputs) override
    {
        const Held<Mixer> mixer = Make<Mixer>(prototype);
        HandOn(*mixer);
        Fill(*mixer, graph);
        return CreateBehaviour(graph, mixer, inputs);
    }

protected:
    virtual void Fill(Mixer& mixer, PlayableGraph graph) {}
};

/// The name of a class, as a template's argument.
template <size_t length>
struct ClassName {
    char text[length];

    constexpr ClassName(const char (&name)[length]) { std::copy_n(name, length, text); }
};

/// A clip without fields of its own. A behaviour that has a description is stored as its "template".
template <ClassName className, class Behaviour, int caps = Can::Unannounced>
class SimpleClip final : public ClipOf<Behaviour, caps>
{
public:
    static void Describe(TypeBuilder<SimpleClip>& t)
    {
        t.Name(className.text).template Base<TimelineClipAsset>();
        if constexpr (!std::is_same_v<Described<Behaviour>, PlayableBehaviour>) t.Saved("template", &SimpleClip::prototype);
    }
};

/// A track without fields of its own, by the same rule. Without a mixer its clips do all the work.
template <ClassName className, class Mixer = PlayableBehaviour>
class SimpleTrack final : public TrackOf<Mixer>
{
public:
    static void Describe(TypeBuilder<SimpleTrack>& t)
    {
        t.Name(className.text).template Base<CutsceneTrack>();
        if constexpr (!std::is_same_v<Described<Mixer>, PlayableBehaviour>) t.Saved("template", &SimpleTrack::prototype);
    }
};

/// One clip as its mixer sees it.
template <class Behaviour>
struct MixerInput {
    Behaviour& behaviour;
    float weight;  // 0 outside the clip
    Playable node;
    int index;

    double time() const { return node.time(); }  // the clip's own
    double duration() const { return node.duration(); }
};

/// `for (const auto& input : Inputs<FadeBehaviour>(mixer))`: in the order of the clips, without those of other families. It
/// ends early when the graph does.
template <class Behaviour>
class Inputs
{
public:
    class Iterator
    {
    public:
        explicit Iterator(Playable mixer) : mixer(mixer) { ++*this; }

        MixerInput<Behaviour> operator*() const { return {*behaviour, mixer.InputWeight(index), node, index}; }
        bool operator==(std::default_sentinel_t) const { return !behaviour; }
        void operator++()
        {
            behaviour = nullptr;
            while (!behaviour && ++index < mixer.inputCount()) {
                node = mixer.Input(index);
                behaviour = node.Behaviour<Behaviour>();
            }
        }

    private:
        Playable mixer, node;
        Behaviour* behaviour = nullptr;
        int index = -1;
    };

    explicit Inputs(Playable mixer) : mixer(mixer) {}

    Iterator begin() const { return Iterator(mixer); }
    std::default_sentinel_t end() const { return {}; }

private:
    Playable mixer;
};

/// A behaviour that changes something in each frame, until its clip ends or the cutscene pauses. A paused cutscene that is
/// stepped through changes it again, and no further pause follows: then the end of the clip or of the graph undoes it.
class FrameEffect : public PlayableBehaviour
{
public:
    void OnPause(Playable, const FrameData&) override { Undo(); }
    void OnShown(Playable, bool) override { Undo(); }
    void OnGraphStop(Playable) override { Undo(); }

protected:
    virtual void Undo() = 0;  // does nothing where nothing has been changed
};

inline Ref<TimelineDirector> DirectorOf(PlayableGraph graph)
{
    return graph.resolver().As<TimelineDirector>();
}

/// Takes over what is bound to a track, which may change while it plays. True when it isn't the object of before.
template <class T>
bool FollowBinding(Ref<T>& object, Object* bound)
{
    const Ref<T> now = dynamic_cast<T*>(bound);
    return std::exchange(object, now) != now;
}
template <class T>
bool FollowBinding(Ref<T>& object, const CutsceneTrack& track, PlayableGraph graph)
{
    return FollowBinding(object, track.Binding(graph).Get());
}

/// Looks for what a clip refers to, as long as it is missing: it may come after the graph, or again in a new scene.
template <class T>
bool Find(Ref<T>& object, const ExposedRef& reference, PlayableGraph graph)
{
    if (!object && !reference.name.empty()) object = reference.Resolve<T>(graph);
    return static_cast<bool>(object);
}

/// Sets the time in single precision, within 10000 seconds of 0.
void Seek(TimelineDirector& director, double time);

/// Chooses between a clip's single item and its list of one item for each branch of the story.
template <class T>
const T& SelectBranch(const T& single, bool isSingleSet, const std::vector<T>& list, int branchId)
{
    if (list.empty()) return single;
    if (branchId == ITrackBranchID::NoBranch) return isSingleSet ? single : list.front();
    return branchId >= 0 && branchId < std::ssize(list) ? list[static_cast<size_t>(branchId)] : single;
}
template <class T>
const Ref<T>& SelectBranch(const Ref<T>& single, const std::vector<Ref<T>>& list, int branchId)
{
    return SelectBranch(single, static_cast<bool>(single), list, branchId);
}
const std::string& SelectBranch(const std::string& single, const std::vector<std::string>& list, int branchId);

}
