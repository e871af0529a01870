// The tracks that give their bound object another parent while their clips play. Afterwards it lies under the cutscene's root,
// whose end returns it to the scene.

#include "core/text.h"
#include "cutscene/cutscene_initializer.h"
#include "cutscene/environment_handle.h"
#include "cutscene/story_utils.h"
#include "cutscene/tracks/effect_graph.h"
#include "cutscene/tracks/field_clip.h"
#include "cutscene/tracks/script_answers.h"

namespace Draxen::StoryTelling
{

// ---- Keeping its pose in the world

struct BindFields {
    ExposedRef bindTo;
    bool isNoneParent = false;       // binds to the cutscene's root instead
    bool isRestoreLocal = false;     // its local scale becomes 1
    bool dontRemoveOnPause = false;  // without effect

    static void Save(auto& t)
    {
        t.Saved("bindTo", &BindFields::bindTo);
        t.Saved("isNoneParent", &BindFields::isNoneParent);
        t.Saved("isRestoreLocal", &BindFields::isRestoreLocal);
        t.Saved("dontRemoveOnPause", &BindFields::dontRemoveOnPause);
    }
};

class BindBehaviour : public FrameEffect, public BindFields, public IRequireEnv, public ICutsceneInitializer
{
public:
    void OnPlay(Playable node, const FrameData&) override
    {
        if (isUnresolved()) ResolveParent(node);
    }

    void ProcessFrame(Playable node, const FrameData&, Object* bound) override
    {
        // The frame that resolves the parent does no more; the object is moved from the next frame
        // on. OnPlay tries first, so this costs a frame only when the parent was not there yet.
        if (isUnresolved()) return ResolveParent(node);
        auto* object = dynamic_cast<GameObject*>(bound);
        target = object ? &object->transform() : nullptr;
        if (!target) return;
        const auto cutscene = InitializerOf(*this);
        // Must precede the move, as afterwards the object's parent would be the one set here.
        if (cutscene) cutscene->RememberHome(*target);
        if (isNoneParent) {
            if (cutscene) cutscene->MoveUnderRoot(*target);
        } else if (parent) {
            target->SetParent(parent.Get());
            if (isRestoreLocal) target->SetLocalScale(Vector3::One);
        }
    }

protected:
    void Undo() override
    {
        // Emptying `target` first makes a second Undo harmless. ProcessFrame sets it again in
        // every frame that gets past the lookup.
        const Ref<Transform> object = std::exchange(target, nullptr);
        if (!object) return;
        if (const auto cutscene = InitializerOf(*this)) cutscene->RememberHome(*object);  // another may have it by now
        object->SetParent(root.Get());
        object->SetLocalScale(Vector3::One);
    }

private:
    // An empty name means that no parent is asked for, which is no failure: the frame goes on, and
    // with neither `parent` nor `isNoneParent` the object stays where it is.
    bool isUnresolved() const { return !parent && !bindTo.name.empty(); }

    void ResolveParent(Playable node)
    {
        parent = bindTo.Resolve<Transform>(node.graph());
        root = EnvironmentHandle::GetRoot(env);
    }

    Ref<Transform> target, parent;
    Ref<Transform> root;  // none without `bindTo`: then the object goes to the top of the scene
};

using BindClip = FieldClip<"Draxen.StoryTelling.BindClip", BindBehaviour, BindFields, Can::Nothing>;
using BindTrack = SimpleTrack<"Draxen.StoryTelling.BindTrack">;

// ---- With a pose under the parent

class BindAdvancedBehaviour : public FrameEffect, public ICutsceneInitializer
{
public:
    Vector3 offset, euler, scale = Vector3::One;
    ExposedRef clipBindTo;
    ExposedRef bindTo;      // used when the clip's own finds nothing; it can only hold a stored object
    Ref<Transform> parent;  // without one, the cutscene's root

    void ProcessFrame(Playable node, const FrameData&, Object* bound) override
    {
        // The fallback is tried only when the clip's own reference yields nothing, and it is
        // resolved without a graph. If both fail, the object goes under the root below.
        if (!Find(parent, clipBindTo, node.graph())) Find(parent, bindTo, {});
        auto* object = dynamic_cast<GameObject*>(bound);
        target = object ? &object->transform() : nullptr;
        if (!target) return;
        const auto cutscene = InitializerOf(*this);
        if (cutscene) cutscene->RememberHome(*target);
        if (parent)
            target->SetParent(parent.Get());
        else if (cutscene)
            cutscene->MoveUnderRoot(*target);
        // Offset, angles and scale are relative to the parent, so they are applied after the
        // change of parent. This happens in each frame, so whatever else moved the object before
        // this step is overwritten.
        LocalPose{offset, euler, scale}.ApplyTo(*target);
    }

    static void Describe(TypeBuilder<BindAdvancedBehaviour>& t)
    {
        t.Name("Draxen.StoryTelling.BindAdvancedBehaviour").Base<PlayableBehaviour>();
        t.Saved("offset", &BindAdvancedBehaviour::offset);
        t.Saved("euler", &BindAdvancedBehaviour::euler);
        t.Saved("scale", &BindAdvancedBehaviour::scale);
        t.Saved("bindTo", &BindAdvancedBehaviour::bindTo);
    }

protected:
    void Undo() override
    {
        const Ref<Transform> object = std::exchange(target, nullptr);
        const auto cutscene = InitializerOf(*this);
        if (object && cutscene) cutscene->MoveUnderRoot(*object);
    }

private:
    Ref<Transform> target;
};

class BindAdvancedClip : public ClipOf<BindAdvancedBehaviour, Can::Blend>
{
public:
    ExposedRef bindTo;

    static void Describe(TypeBuilder<BindAdvancedClip>& t)
    {
        t.Name("Draxen.StoryTelling.BindAdvancedClip").Base<TimelineClipAsset>();
        t.Saved("template", &BindAdvancedClip::prototype);
        t.Saved("bindTo", &BindAdvancedClip::bindTo);
    }

protected:
    // The clip's reference is handed over beside the prototype's own `bindTo` instead of replacing
    // it, so that the stored one remains as the fallback.
    void Fill(BindAdvancedBehaviour& behaviour, PlayableGraph) override { behaviour.clipBindTo = bindTo; }
};

using BindAdvancedTrack = SimpleTrack<"Draxen.StoryTelling.BindAdvancedTrack">;

// ---- Lifted by the player's physique

struct PlayerHeightSetting {
    std::string physique;  // an id, or a part of one
    float height = 0;

    static void Describe(TypeBuilder<PlayerHeightSetting>& t)
    {
        t.Name("Draxen.StoryTelling.PlayerHeightBehaviour.PlayerHeightSetting");
        t.Saved("physique", &PlayerHeightSetting::physique);
        t.Saved("height", &PlayerHeightSetting::height);
    }
};

struct PlayerHeightFields {
    std::vector<PlayerHeightSetting> settings{{"10004", 0.2f}, {"10005", 0}, {"10006", 0}};

    static void Save(auto& t) { t.Saved("settings", &PlayerHeightFields::settings); }
};

struct PlayerHeightBehaviour : PlayableBehaviour, PlayerHeightFields {
    float GetHeight(std::string_view physique) const
    {
        // The first entry whose text occurs anywhere in the physique wins, so order counts: with
        // "1000" listed before "10004", the physique "10004" would get the height of "1000". With
        // the default settings it gets 0.2.
        for (const PlayerHeightSetting& setting : settings) {
            if (physique.find(setting.physique) != physique.npos) return setting.height;
        }
        return 0;
    }
};

/// Lifts the object, which lies under a helper meanwhile and goes wherever others move it. In a pause it leaves the helper, but
/// stays as high as it is.
class PlayerHeightMixerBehaviour : public PlayableBehaviour, public ICutsceneInitializer
{
public:
    void Bind(const CutsceneTrack& owner, PlayableGraph)
    {
        track = &owner;
        root = EnvironmentHandle::GetRoot(owner.env);
        const Value answer = owner.cmdLua("getPlayerPhysique");
        // The script may answer with a number or with text. Both end as text, since GetHeight
        // searches for a substring. The answer is read once, when the track is bound.
        const std::optional<double> number = NumberOf(answer);
        physique = number ? ToText(*number) : std::string(answer.AsText());
    }

    void OnPlay(Playable, const FrameData&) override
    {
        helper = &GameObject::Create("PlayerParent")->transform();
        helper->SetParent(root.Get(), false);
    }

    void PrepareFrame(Playable node, const FrameData&) override
    {
        if (!helper) return;
        if (const auto bound = track->Binding(node.graph()).As<Transform>(); bound != target) {
            // The old target is lowered before the new one is adopted. PutDown also clears `lift`,
            // so that the new one is lifted from 0.
            PutDown();
            target = bound;
        }
        if (!target) return;
        if (const auto cutscene = InitializerOf(*this)) cutscene->RememberHome(*target);
        // Heights add up by weight: 0.2 at weight 0.5 gives 0.1. With no clip the sum is 0, which
        // takes the object down again.
        float height = 0;
        for (const auto& input : Inputs<PlayerHeightBehaviour>(node))
            height += input.weight * input.behaviour.GetHeight(physique);
        // Only the difference is applied, so others may move the object meanwhile: from 0 to 0.2
        // it rises by 0.2, and back at 0 it sinks by 0.2. It leaves the helper first, as the
        // helper's own step below would otherwise lift it a second time.
        if (height != lift) {
            LeaveHelper();
            target->SetPosition(target->position() + Vector3(0, height - std::exchange(lift, height), 0));
        }
        helper->SetLocalPosition({0, height, 0});
        target->SetParent(height != 0 ? helper.Get() : root.Get());
    }

    void OnPause(Playable, const FrameData&) override
    {
        // The object must leave before the helper is deleted, or it would go with it as its child.
        // `lift` keeps its value, so after the pause the same height counts as reached and nothing
        // is added twice.
        LeaveHelper();
        Utils::DeleteObjectOf(std::exchange(helper, nullptr));
    }

    void OnGraphStop(Playable) override { PutDown(); }

private:
    /// Whom the scripts have seated elsewhere stays there.
    void LeaveHelper() const
    {
        if (helper && target && target->parent() == helper.Get()) target->SetParent(root.Get());
    }

    void PutDown()
    {
        LeaveHelper();
        // A lifted object is back under the root by now, so one under another parent has been
        // taken by someone else and keeps its height. `lift` is cleared in either case, so a
        // second call moves nothing.
        const float step = std::exchange(lift, 0);
        if (target && target->parent() == root.Get()) target->SetPosition(target->position() - Vector3(0, step, 0));
    }

    std::string physique;
    Ref<const CutsceneTrack> track;
    Ref<Transform> target, root, helper;
    float lift = 0;  // by how much the target is to be taken down again
};

using PlayerHeightClip =
    FieldClip<"Draxen.StoryTelling.PlayerHeightClip", PlayerHeightBehaviour, PlayerHeightFields, Can::Nothing>;
using PlayerHeightTrack = BindingTrack<"Draxen.StoryTelling.PlayerHeightTrack", PlayerHeightMixerBehaviour>;

static const Registered<BindClip, BindTrack, BindAdvancedBehaviour, BindAdvancedClip, BindAdvancedTrack, PlayerHeightSetting,
                        PlayerHeightClip, PlayerHeightTrack>
    registered;

}
