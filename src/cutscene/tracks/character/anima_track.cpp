// Body animations for the bound animator, one for each branch of the story.

#include "cutscene/tracks/character/cross_fader.h"
#include "cutscene/tracks/field_clip.h"
#include "host/animation/animator.h"

namespace Draxen::Timeline
{

struct AnimaFields : BodyFields {
    std::vector<Ref<AnimationClip>> clips;  // one for each branch

    static void Save(auto& t)
    {
        BodyFields::Save(t);
        t.Saved("clips", &AnimaFields::clips);
    }
};

struct AnimaBehaviour : PlayableBehaviour, AnimaFields, ITrackBranchID {
    // The branch is settled once, at creation, by overwriting `clip`. From then on the mixer and
    // the fader read only the fields of `BodyFields` and need not know of branches.
    void OnCreated(Playable) override { clip = SelectBranch(clip, clips, trackBranchID); }
};

class AnimaMixerBehaviour : public PlayableBehaviour
{
public:
    void Bind(const CutsceneTrack& owner, PlayableGraph)
    {
        track = &owner;
        if (!owner.clips.empty() && owner.clips.front()) firstClipIn = static_cast<float>(owner.clips.front()->clipIn);
    }

    void OnPlay(Playable node, const FrameData&) override
    {
        isPlaying = true;
        FollowBinding(target, *track, node.graph());
        // OnPause has destroyed the graph, so this rebuilds even when the binding is still the
        // same.
        Rebuild(node);
    }
    void PrepareFrame(Playable node, const FrameData&) override
    {
        // The order matters: in a pause the binding is not even looked at, so no graph is built
        // while the track stands still. OnPlay catches up with a change made meanwhile.
        if (isPlaying && FollowBinding(target, *track, node.graph())) Rebuild(node);
        if (target) fader.Follow<AnimaBehaviour>(node);
    }
    void OnPause(Playable, const FrameData&) override
    {
        isPlaying = false;
        fader.Destroy();
    }

private:
    void Rebuild(Playable node)
    {
        // Comes before the check of `target`, so that losing the binding also ends the old graph.
        fader.Destroy();
        const BodyFields* first = CrossFader::FirstOf<AnimaBehaviour>(node);
        if (!target) return;
        fader.Build(*target, first ? *first : BodyFields(), firstClipIn);
        fader.Resume<AnimaBehaviour>(node);
    }

    Ref<const CutsceneTrack> track;
    bool isPlaying = false;
    Ref<Animator> target;
    float firstClipIn = CrossFader::tinyStep;
    CrossFader fader;
};

using AnimaClip = FieldClip<"Draxen.Timeline.AnimaClip", AnimaBehaviour, AnimaFields, Can::ClipIn | Can::Speed | Can::Blend>;
using AnimaTrack = BindingTrack<"Draxen.Timeline.AnimaTrack", AnimaMixerBehaviour>;

static const Registered<AnimaClip, AnimaTrack> registered;

}
