// The tracks that move the face, the head and the eyes of the character that is bound to them.

#include "app/base_manager.h"
#include "character/animation/look_at_view.h"
#include "character/facial/facial_animation_manager.h"
#include "character/model/model_view.h"
#include "core/engine/transform_ex.h"
#include "cutscene/environment_handle.h"
#include "cutscene/loan.h"
#include "cutscene/story_utils.h"
#include "cutscene/tracks/character/face_mixer.h"
#include "cutscene/tracks/field_clip.h"
#include "host/render/camera.h"
#include "host/scene/scenes.h"

namespace Draxen::StoryTelling
{

// ---- Facial animations

struct FaceAnimFields : FaceFields {
    std::vector<std::string> animations;  // one for each branch

    static void Save(auto& t)
    {
        FaceFields::Save(t);
        t.Saved("animations", &FaceAnimFields::animations);
    }
};

struct FaceAnimBehaviour : FaceBehaviour, FaceAnimFields, ITrackBranchID {
    const FaceFields& face() const override { return *this; }
    // The branch is chosen at each load, not at creation. The category is the same for every
    // branch.
    const std::string& GetAnimation() const { return SelectBranch(animation, animations, trackBranchID); }
    void Load(FacialAnimation::FacialAnimationPlayer& player) const override { player.Load(GetAnimation(), category); }
};

class FaceAnimMixerBehaviour : public FaceMixer
{
public:
    void Bind(CutsceneTrack& track, PlayableGraph) { faceAnimTrack = &track; }

    void PrepareFrame(Playable node, const FrameData&) override
    {
        FindFace(node);
        if (actor) Sample(node);
    }

private:
    /// The actor, and the face of a model, may come late or be replaced.
    void FindFace(Playable node)
    {
        // The old face is given up before the new one is sought. Release also empties `component`,
        // which is what lets the search below go on for the new actor.
        if (FollowBinding(actor, *faceAnimTrack, node.graph())) Release();
        // A face is kept if it was made here for an actor without a model, or if the model's face
        // still has its render. Otherwise the search runs again in each frame, so a model whose
        // face has lost its render is looked up afresh.
        if (!actor || (component && (!view || hasFace()))) return;
        view = OwnerOf<Game::ModelView>(&actor->transform());
        if (view) return TakeFaceOf(*view);
        component = Manager::FacialAnimationManager::CreateComponent(actor.Get(), "", FacialAnimation::Category::None);
        player()->stopMode = FacialAnimation::StopMode::Stay;
    }

    Ref<CutsceneTrack> faceAnimTrack;
    Ref<GameObject> actor;
    Ref<Game::ModelView> view;
};

using FaceAnimClip = FieldClip<"Draxen.StoryTelling.FaceAnimClip", FaceAnimBehaviour, FaceAnimFields, Can::ClipIn>;
using FaceAnimTrack = BindingTrack<"Draxen.StoryTelling.FaceAnimTrack", FaceAnimMixerBehaviour>;

// ---- Looking at something

enum class LookAtConfig : int { CONFIG_10004, CONFIG_10005, CONFIG_10006, CONFIG_20060, CONFIG_23000, CONFIG_27000 };

static std::string_view GetRealConfig(LookAtConfig config)
{
    switch (config) {
        case LookAtConfig::CONFIG_10004: return "dialogue/Lookat_10004";
        case LookAtConfig::CONFIG_10006: return "dialogue/Lookat_10006";
        case LookAtConfig::CONFIG_20060: return "dialogue/Lookat_20060";
        case LookAtConfig::CONFIG_23000: return "dialogue/Lookat_23000";
        case LookAtConfig::CONFIG_27000: return "dialogue/Lookat_27000";
        // Catches CONFIG_10005 and also a stored number that is not in the enum.
        default: return "dialogue/Lookat_10005";
    }
}

struct LookAtFields {
    ExposedRef target;
    LookAtConfig config = LookAtConfig::CONFIG_10004;

    static void Save(auto& t)
    {
        t.Saved("target", &LookAtFields::target);
        t.Saved("config", &LookAtFields::config);
    }
};

struct LookAtBehaviour : PlayableBehaviour, LookAtFields {
    Ref<Transform> resolvedTarget;
};

/// Ticks a view that belongs to no model.
class LookAtUpdater : public DZ::Core::DZBehaviour
{
public:
    Ref<IK::ILookatView> lookAtView;

    static void Describe(TypeBuilder<LookAtUpdater>& t) { t.Name("Draxen.StoryTelling.LookAtUpdater").Base<DZBehaviour>(); }

protected:
    void Update() override
    {
        if (lookAtView) lookAtView->CommonUpdate();
    }
    void LateUpdate() override
    {
        if (lookAtView) lookAtView->CommonLateUpdate();
    }
};

/// A target stays until the next clip. The view keeps the data set that the first frame chose.
class LookAtMixerBehaviour : public PlayableBehaviour
{
public:
    void Bind(const CutsceneTrack& owner, PlayableGraph) { track = &owner; }

    void PrepareFrame(Playable node, const FrameData&) override
    {
        for (const auto& input : Inputs<LookAtBehaviour>(node)) {
            // While clips cross there may be none at full weight; then the last target and config
            // stay. Where several are at full weight, the last one wins.
            if (input.weight < 1) continue;
            Find(input.behaviour.resolvedTarget, input.behaviour.target, node.graph());
            target = input.behaviour.resolvedTarget;
            config = input.behaviour.config;
        }
        // Runs after the loop, since CreateView is the one place that reads `config`: the first
        // view thus gets the data of the clip at full weight in that frame. A later clip with
        // another config changes only the target, until another actor is bound.
        if (FollowBinding(actor, *track, node.graph())) {
            DestroyView();
            CreateView();
        }
        if (!lookatView) return;

        // A target that tests as empty becomes a plain null, so that the comparison below knows a
        // single value for "no target".
        const Ref<Transform> wanted = target ? target : nullptr;
        if (std::exchange(appliedTarget, wanted) == wanted) return;
        if (wanted)
            lookatView->SetLookAtTarget(wanted.Get(), 1);
        else
            lookatView->DisableLookat(1);
    }

    void OnPause(Playable, const FrameData&) override
    {
        if (lookatView) lookatView->DisableLookat(0);
    }

    void OnDestroyed(Playable) override { DestroyView(); }

private:
    void DestroyView()
    {
        // Empties the member before the call, so that a second DestroyView, as when OnDestroyed
        // follows a lost binding, does not end the same view twice.
        if (const auto view = std::exchange(lookatView, nullptr)) view->OnDestroyView();
        Utils::DeleteObjectOf(lookatUpdater);
        // The next view knows no target yet. With this empty, PrepareFrame hands it the current
        // one in the same frame that creates it.
        appliedTarget = nullptr;
    }

    void CreateView()
    {
        if (!actor) return;
        lookatView = Make<Game::LookAtView>();
        lookatView->Initialize(&actor->transform(), GetRealConfig(config));
        lookatUpdater = GameObject::Create("LookAtUpdater")->AddComponent<LookAtUpdater>();
        lookatUpdater->lookAtView = lookatView.Get();
        // The updater lives on an object of its own, which a scene load would otherwise delete
        // while the view is still in use. DestroyView removes it.
        Scenes::KeepAcrossLoads(&lookatUpdater->gameObject());
    }

    Ref<const CutsceneTrack> track;
    Ref<GameObject> actor;
    Ref<Transform> target, appliedTarget;
    LookAtConfig config = LookAtConfig::CONFIG_10004;
    Held<Game::LookAtView> lookatView;
    Ref<LookAtUpdater> lookatUpdater;
};

using LookAtClip = FieldClip<"Draxen.StoryTelling.LookAtClip", LookAtBehaviour, LookAtFields, Can::ClipIn>;
using LookAtTrack = BindingTrack<"Draxen.StoryTelling.LookAtTrack", LookAtMixerBehaviour>;

// ---- Looking into the camera

/// Afterwards the eyes return to their rest, as animations may leave them out. In a pause they stay as they are.
class EyeLookCameraBehaviour : public FrameEffect, public IRequireEnv
{
public:
    Vector3 offset;  // degrees

    /// An eyeball of the game's rigs looks along its negative x axis.
    void ProcessFrame(Playable, const FrameData&, Object* bound) override
    {
        const auto cameras = EnvironmentHandle::GetCamera(env);
        if (!cameras || !cameras->camera) return;
        // Init runs only when the bound character changes. OnPause empties `character`, so the
        // first frame after a pause counts as a change, and the bones are found and borrowed
        // again.
        if (FollowBinding(character, bound) && character) Init();
        if (!character || !lEye || !rEye || !lEyeBone || !rEyeBone) return;

        const Vector3 toCamera = cameras->camera->transform().position() - (lEye->position() + rEye->position()) * 0.5f;
        const Vector3 right = Vector3::Cross(toCamera.Normalized(), Vector3::Up);
        // Sets the eye's y axis to `right` and its z axis to the cross product of `right` and
        // `toCamera`, which leaves the opposite of `toCamera` for x, so the negative x axis points
        // at the camera. With `toCamera` (0, 0, 1), `right` is (-1, 0, 0), z is (0, 1, 0) and x is
        // (0, 0, -1). The offset is multiplied last and so turns about the eye's own axes.
        lEyeBone->SetRotation(Quaternion::LookRotation(Vector3::Cross(right, toCamera), right) * Quaternion::Euler(offset));
        // Derived from the left eye's new rotation, which must be set first.
        rEyeBone->SetRotation(fromLR * lEyeBone->rotation());
    }

    void OnPause(Playable, const FrameData&) override { character = nullptr; }

    static void Describe(TypeBuilder<EyeLookCameraBehaviour>& t)
    {
        t.Name("Draxen.Timeline.EyeLookCameraBehaviour").Base<PlayableBehaviour>();
        t.Saved("offset", &EyeLookCameraBehaviour::offset);
    }

protected:
    void Undo() override
    {
        for (Loan<LocalPlace>& eye : eyes) eye.GiveBack();
    }

private:
    void Init()
    {
        lEye = TransformEx::FindRecursive(character.Get(), "Eyeball_Rotate_L");
        rEye = TransformEx::FindRecursive(character.Get(), "Eyeball_Rotate_R");
        lEyeBone = TransformEx::FindRecursive(character.Get(), "Bn_Eye_Eyeball_L");
        rEyeBone = TransformEx::FindRecursive(character.Get(), "Bn_Eye_Eyeball_R");
        // Comes before anything is borrowed: with a bone missing, ProcessFrame leaves the eyes
        // alone too, so there is nothing to give back.
        if (!lEyeBone || !rEyeBone) return;
        // This and the loans are taken before ProcessFrame turns the bones in this frame, as the
        // loans would otherwise return the turned pose. The minus signs give the lines of sight.
        fromLR = Quaternion::FromTo(-lEyeBone->right(), -rEyeBone->right());
        eyes[0].Borrow(lEyeBone);
        eyes[1].Borrow(rEyeBone);
    }

    Ref<Transform> character;  // whose eyes these are
    Ref<Transform> lEye, rEye, lEyeBone, rEyeBone;
    Loan<LocalPlace> eyes[2];
    Quaternion fromLR;  // from the left eye's line of sight to the right one's
};

using EyeLookCameraClip = SimpleClip<"Draxen.Timeline.EyeLookCameraClip", EyeLookCameraBehaviour, Can::Nothing>;
using EyeLookCameraTrack = SimpleTrack<"Draxen.Timeline.EyeLookCameraTrack">;

static const Registered<FaceAnimClip, FaceAnimTrack, LookAtUpdater, LookAtClip, LookAtTrack, EyeLookCameraBehaviour,
                        EyeLookCameraClip, EyeLookCameraTrack>
    registered;

}
