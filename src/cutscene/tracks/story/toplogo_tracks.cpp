// The tracks that give their bound transform a name plate, and show emotions and lines on it.

#include "cutscene/tracks/field_clip.h"

namespace Draxen::StoryTelling
{

// ToplogoMixBehaviour overwrites the saved id in its clips whenever it takes up another transform.
struct ToplogoBehaviour : PlayableBehaviour, ILuaCutsceneCmd {
    int id = 10000;  // of the plate; with a bound transform, that one's id
};

struct EmotionToplogoBehaviour : ToplogoBehaviour {
    std::string socialName;

    void OnPlay(Playable, const FrameData&) override
    {
        if (!socialName.empty()) cmdLua("playSocialTopLogo", id, socialName);
    }
    // The scripts get just the plate's id to stop; a clip without an emotion has started none and
    // must not stop one.
    void OnPause(Playable, const FrameData&) override
    {
        if (!socialName.empty()) cmdLua("stopSocialTopLogo", id);
    }

    static void Describe(TypeBuilder<EmotionToplogoBehaviour>& t)
    {
        // ToplogoBehaviour isn't registered, so the description names the base above it and saves
        // the id itself.
        t.Name("Draxen.StoryTelling.EmotionToplogoBehaviour").Base<PlayableBehaviour>();
        t.Saved("id", &ToplogoBehaviour::id);
        t.Saved("socialName", &EmotionToplogoBehaviour::socialName);
    }
};

struct ToplogoDialogBehaviour : ToplogoBehaviour {
    std::string text;

    void OnPlay(Playable node, const FrameData&) override
    {
        // The scripts get the duration in seconds along with the text; the clip sends nothing more
        // when it ends.
        cmdLua("addSingleDialog", id, text, static_cast<float>(node.duration()));
    }

    static void Describe(TypeBuilder<ToplogoDialogBehaviour>& t)
    {
        t.Name("Draxen.StoryTelling.ToplogoDialogBehaviour").Base<PlayableBehaviour>();
        t.Saved("id", &ToplogoBehaviour::id);
        t.Saved("text", &ToplogoDialogBehaviour::text);
    }
};

/// Keeps an entity of the scripts, with its plate, from the graph's start to its stop. The bound transform may come later, and
/// another may take its place.
class ToplogoMixBehaviour : public PlayableBehaviour, public ILuaCutsceneCmd
{
public:
    // Has to come before the graph starts, because PrepareFrame dereferences the track.
    void Bind(const CutsceneTrack& owner, PlayableGraph) { track = &owner; }

    // Doesn't wait for the first frame, so a transform that is bound already passes its id to the
    // clips at once.
    void OnGraphStart(Playable node) override { PrepareFrame(node, {}); }
    void PrepareFrame(Playable node, const FrameData&) override
    {
        if (!FollowBinding(target, *track, node.graph())) return;
        // The old entity goes first, also when the new target is empty and nothing takes its
        // place.
        OnGraphStop(node);
        if (!target || !node.IsValid()) return;
        // Set before the answer is known: even if the scripts return no table, the stop sends the
        // matching destroy call.
        hasAsked = true;
        entity = cmdLua("createEntityAndToplogo", target.Id(), target->name(), target).OrDefault<Held<LuaTable>>();
        for (const auto& input : Inputs<ToplogoBehaviour>(node)) input.behaviour.id = target.Id();
    }
    void OnGraphStop(Playable) override
    {
        // The flag is cleared here, so a second stop, or one without a target, sends nothing.
        if (std::exchange(hasAsked, false)) cmdLua("destroyEntityAndToplogo", std::exchange(entity, nullptr));
    }

private:
    Ref<const CutsceneTrack> track;
    Ref<Transform> target;
    bool hasAsked = false;
    Held<LuaTable> entity;
};

using EmotionToplogoClip = SimpleClip<"Draxen.StoryTelling.EmotionToplogoClip", EmotionToplogoBehaviour, Can::Nothing>;
using EmotionToplogoTrack = BindingTrack<"Draxen.StoryTelling.EmotionToplogoTrack", ToplogoMixBehaviour>;
using ToplogoDialogClip = SimpleClip<"Draxen.StoryTelling.ToplogoDialogClip", ToplogoDialogBehaviour, Can::Nothing>;
using ToplogoDialogTrack = BindingTrack<"Draxen.StoryTelling.ToplogoDialogTrack", ToplogoMixBehaviour>;

static const Registered<EmotionToplogoBehaviour, EmotionToplogoClip, EmotionToplogoTrack, ToplogoDialogBehaviour,
                        ToplogoDialogClip, ToplogoDialogTrack>
    registered;

}
