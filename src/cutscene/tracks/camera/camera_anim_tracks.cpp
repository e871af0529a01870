// The tracks that move cameras. Each clip animates a hidden rig, and the mixers blend the rigs' poses.

#include "app/app_facade.h"
#include "camera/virtual/virtual_camera_base.h"
#include "camera/virtual/virtual_camera_processor.h"
#include "core/engine/animation_clip_ex.h"
#include "cutscene/cutscene_initializer.h"
#include "cutscene/environment_handle.h"
#include "cutscene/loan.h"
#include "cutscene/references/asset_factory.h"
#include "cutscene/story_utils.h"
#include "cutscene/tracks/track_frame.h"
#include "entities/player/entity_main_player.h"
#include "host/animation/animation_clip.h"
#include "host/object/hide_flags.h"
#include "host/render/camera.h"
#include "host/render/quality_settings.h"
#include "host/render/textures/render_texture.h"
#include "host/ui/image.h"
#include "render/environment/ocean/fft_ocean.h"
#include "render/quality/quality_manager.h"
#include "render/shadows/shadow_manager.h"
#include "world/streaming/stream_manager.h"

namespace Draxen::StoryTelling
{

using Game::CameraState;
using Game::VirtualCameraProcessor;

// Without an initializer the answer is no, and the cutscene keeps the camera.
// `CameraControlClipBehaviour` switches the flag in the middle of a cutscene, so the rigs and the
// mixer ask again in every frame.
static bool PlayerHasCamera(const ICutsceneInitializer& caller)
{
    const auto initializer = InitializerOf(caller);
    return initializer && !initializer->isInTimelineCamera;
}

/// A rotation has two quaternions. Only parts of similar ones add up to something between them.
static Quaternion NearTo(const Quaternion& reference, const Quaternion& turn)
{
    // q and -q turn alike, but half of each adds up to zero. A negative dot product shows that the
    // two lie on opposite sides, and the turned sign brings them together. A reference of zero
    // gives 0 and leaves the rotation as it is.
    return Quaternion::Dot(reference, turn) < 0 ? Quaternion{-turn.x, -turn.y, -turn.z, -turn.w} : turn;
}

// ---- The rig

class CameraAnimBehaviour : public PlayableBehaviour, public ITrackBranchID, public ICutsceneInitializer
{
public:
    // Local to the bind target if there is one. An animation clip on a bind target replaces
    // offset, rotation and look-at point altogether.
    Vector3 offset;
    Quaternion rotation;  // counts while `euler` is zero
    float fov = 45;       // counts while the animation drives none
    Ref<AnimationClip> clip;
    std::vector<Ref<AnimationClip>> clips;  // one for each branch
    float clipDelay = 0;                    // seconds
    Vector3 euler;
    bool useLookat = false;
    Vector3 lookat;  // in the world

    // This and the next three fields are not saved with the behaviour: `CameraAnimClip::Fill`
    // copies them from the clip.
    int loadSceneRange = 0;
    float shadowDistance = 0;
    ExposedRef bindTo;
    bool followMainPlayer = false;  // instead
    // Found while the graph runs, and possibly late: `PrepareFrame` goes on searching as long as
    // it is empty.
    Ref<Transform> bindTarget;

    const Ref<AnimationClip>& GetClip() const { return SelectBranch(clip, clips, trackBranchID); }
    // The pose is read from the animated node, so it holds both the placement of the rig and the
    // movement of the clip. The mixers call this also when there is no rig, hence the fallback.
    Vector3 currentPosition() const { return animNode ? animNode->transform().position() : Vector3::Zero; }
    Quaternion currentRotation() const { return animNode ? animNode->transform().rotation() : Quaternion::Identity; }
    float currentFieldOfView() const
    {
        if (!animCameraNode || !cameraNode) return 30;
        // An animation may drive the camera on the animated node or the one on its child. Both
        // start at 0, so the larger value is the driven one: 0 and 50 give 50, while 0 and 0 fall
        // through to `fov`.
        const float animated = std::max(animCameraNode->fieldOfView, cameraNode->fieldOfView);
        return animated < 1 ? fov : animated;
    }

    // Builds the rig once. `PrepareFrame` calls it again when the rig has been destroyed, so it
    // must work in the middle of a clip too.
    void OnGraphStart(Playable node) override
    {
        FindBindTarget(node);
        if (sampleNode) return;
        const Ref<AnimationClip>& selected = GetClip();
        if (selected) selected->legacy = true;  // the rig has no animator

        sampleNode = CreateHidden("CVCSample:" + (selected ? selected->name : std::string()), nullptr);
        // Two nodes keep two movements apart: the outer one holds the placement, the inner one
        // takes the animation. On a single node each sample would overwrite the offset.
        animNode = CreateHidden("CVCAnim", sampleNode);
        animCameraNode = AddRigCamera(*animNode);
        // The name matters if a clip addresses this child by its path, so keep it in step with the
        // animations.
        cameraNode = AddRigCamera(*CreateHidden("MainCamera", animNode));
        if (const auto initializer = InitializerOf(*this)) initializer->timeineCamera = animCameraNode;
        // `PrepareFrame` sets the local position and rotation afterwards, so it does not matter
        // here which of them the change of parent keeps.
        if (bindTarget) sampleNode->transform().SetParent(bindTarget.Get());
    }

    void PrepareFrame(Playable node, const FrameData&) override
    {
        // The rig rests while the player steers, and jumps to the clip's current time when the
        // cutscene takes over again, since sampling goes by time and not by steps.
        if (PlayerHasCamera(*this)) return;
        if (!sampleNode)
            OnGraphStart(node);  // it has gone with its parent
        else if (!bindTarget && FindBindTarget(node))
            sampleNode->transform().SetParent(bindTarget.Get());
        const Ref<AnimationClip>& selected = GetClip();
        const float time = static_cast<float>(node.time());
        // With a delay of 0.5, second 2 of the clip shows second 1.5 of the animation. Until the
        // delay is over the inner node keeps its pose.
        if (selected && time >= clipDelay) AnimationClipEx::SampleAnimationEx(selected.Get(), animNode.Get(), time - clipDelay);

        Transform& rig = sampleNode->transform();
        // Such an animation is made relative to its target, so the rig must lie exactly on it.
        // With a target but no animation, the offset and the rotation count from the target.
        const bool sitsOnTarget = selected && bindTarget;
        rig.SetLocalPosition(sitsOnTarget ? Vector3::Zero : offset);
        const Quaternion turn = euler == Vector3::Zero ? rotation : Quaternion::Euler(euler);
        rig.SetLocalRotation(sitsOnTarget ? Quaternion::Identity : turn);
        // Comes after the position and rotation, because the direction depends on the first and
        // replaces the second. From the point itself there is no direction to look in.
        if (useLookat && !sitsOnTarget && lookat != rig.position()) rig.LookAt(lookat);
    }

    // Deleting the outer node takes the inner one and both cameras along. Deletion is deferred, so
    // the reference is cleared at once and a restarted graph builds a new rig.
    void OnGraphStop(Playable) override { Utils::DeleteEngineObject(std::exchange(sampleNode, nullptr).Get()); }

    static void Describe(TypeBuilder<CameraAnimBehaviour>& t)
    {
        t.Name("Draxen.StoryTelling.CameraAnimBehaviour").Base<PlayableBehaviour>();
        t.Saved("offset", &CameraAnimBehaviour::offset);
        t.Saved("rotation", &CameraAnimBehaviour::rotation);
        t.Saved("fov", &CameraAnimBehaviour::fov);
        t.Saved("clip", &CameraAnimBehaviour::clip);
        t.Saved("clips", &CameraAnimBehaviour::clips);
        t.Saved("clipDelay", &CameraAnimBehaviour::clipDelay);
        t.Saved("euler", &CameraAnimBehaviour::euler);
        t.Saved("useLookat", &CameraAnimBehaviour::useLookat);
        t.Saved("lookat", &CameraAnimBehaviour::lookat);
    }

private:
    // A rig belongs to the running cutscene alone, so it must not turn up in a saved scene.
    static Ref<GameObject> CreateHidden(std::string_view name, const Ref<GameObject>& parent)
    {
        const Ref<GameObject> object = GameObject::Create(name);
        object->hideFlags = HideFlags::HiddenAndNotSaved;
        if (parent) object->transform().SetParent(&parent->transform());
        return object;
    }

    /// It draws nothing: it is there for the animation to write a field of view into.
    static Ref<Camera> AddRigCamera(GameObject& object)
    {
        const Ref<Camera> camera = object.AddComponent<Camera>();
        camera->kind = CameraKind::Preview;
        camera->SetEnabled(false);
        // Zero marks a field of view that no animation has written; `currentFieldOfView` relies on
        // it.
        camera->fieldOfView = 0;
        return camera;
    }

    // The player comes before the exposed reference, and is asked for only while nothing is bound.
    // If there is no player yet, the search is repeated in a later frame.
    bool FindBindTarget(Playable node)
    {
        const auto me = followMainPlayer && !bindTarget ? AppFacade::me() : nullptr;
        if (me) bindTarget = me->positionAgent;
        return Find(bindTarget, bindTo, node.graph());
    }

    Ref<GameObject> sampleNode, animNode;
    Ref<Camera> animCameraNode, cameraNode;
};

class CameraAnimClip : public ClipOf<CameraAnimBehaviour, Can::Blend | Can::Speed>
{
public:
    ExposedRef bindTarget;  // the rig's parent
    bool followMainPlayer = false;
    int loadSceneRange = 0;    // how far ahead of the camera the world is streamed; 0: around the player
    float shadowDistance = 0;  // 0: as it is

    static void Describe(TypeBuilder<CameraAnimClip>& t)
    {
        t.Name("Draxen.StoryTelling.CameraAnimClip").Base<TimelineClipAsset>();
        t.Saved("template", &CameraAnimClip::prototype);
        t.Saved("bindTarget", &CameraAnimClip::bindTarget);
        t.Saved("followMainPlayer", &CameraAnimClip::followMainPlayer);
        t.Saved("loadSceneRange", &CameraAnimClip::loadSceneRange);
        t.Saved("shadowDistance", &CameraAnimClip::shadowDistance);
    }

protected:
    // These settings lie beside the saved template, so each new behaviour has to be given them
    // before its graph starts and looks for the target.
    void Fill(CameraAnimBehaviour& behaviour, PlayableGraph) override
    {
        behaviour.loadSceneRange = loadSceneRange;
        behaviour.shadowDistance = shadowDistance;
        behaviour.followMainPlayer = followMainPlayer;
        behaviour.bindTo = bindTarget;
    }
};

// ---- The game's camera

/// Keeps a virtual camera on the stack. Its weight is that of the clips, so easing them blends with the game's camera.
class CameraAnimMixerBehaviour : public PlayableBehaviour, public ICutsceneInitializer
{
public:
    /// Not before: the first shot eases in from where the game's camera is now.
    void OnGraphStart(Playable) override { Push(); }

    /// Before anybody sets it in this frame: a shot without a shadow distance leaves the game's, or that of a light.
    void PrepareFrame(Playable, const FrameData&) override { shadowDistance.GiveBack(); }

    // Goes from the clips' rigs to one blended shot, and from there to streaming, shadows and the
    // virtual camera. The rigs must have been posed before, which they do in their `PrepareFrame`.
    void ProcessFrame(Playable node, const FrameData&, Object*) override
    {
        if (PlayerHasCamera(*this)) {
            // `Pop` clears the flag, so streaming and shadows are given back in the first frame
            // after the handover and then left to the game.
            if (isHasVirtualCamera) GiveBackWorld();
            return Pop();
        }
        // Does nothing while the camera is on the stack. It matters in the first frame after the
        // player has given the camera back.
        Push();
        const Shot shot = BlendInputs(node);
        if (shot.state.weight > 0) {
            SteerStreaming(shot, static_cast<float>(node.duration() - node.time()));
            ApplyShadowDistance(shot);
            vcam->UpdateCameraState(shot.state.position, shot.state.rotation, shot.state.fov, shot.state.weight);
        }
        VirtualCameraProcessor::master().ForceProcess();
    }

    void OnDestroyed(Playable) override
    {
        GiveBackWorld();
        Pop();
        FFTOcean::refreshCameraMatrix = true;
    }

private:
    // The sums over all clips that play, each weighted. Range and shadow distance are not divided
    // by the weight afterwards.
    struct Shot {
        CameraState state;
        float streamingRange = 0, shadowDistance = 0;
        float shadowWeight = 0;  // of the clips that set a distance
    };

    static Shot BlendInputs(Playable node)
    {
        Shot shot;
        CameraState sum;
        for (const auto& input : Inputs<CameraAnimBehaviour>(node)) {
            if (input.weight == 0) continue;
            const CameraAnimBehaviour& rig = input.behaviour;
            // A range fades with its clip: one of 80 at weight 0.25, beside a clip without a
            // range, gives 20.
            shot.streamingRange += input.weight * static_cast<float>(rig.loadSceneRange);
            // A clip without a distance of its own must not pull the sum towards 0, so its weight
            // is left out and goes to the game's distance later.
            const float shadowWeight = rig.shadowDistance > 0 ? input.weight : 0;
            shot.shadowDistance += shadowWeight * rig.shadowDistance;
            shot.shadowWeight += shadowWeight;

            const bool isFirst = sum.weight == 0;
            // The reference is the blend so far and not the last clip, so that a third rotation
            // also fits what has been added up. The first one is measured against identity, which
            // merely picks its sign.
            const Quaternion turn = NearTo(isFirst ? Quaternion::Identity : shot.state.rotation, rig.currentRotation());
            const CameraState pose{rig.currentPosition(), turn, rig.currentFieldOfView(), CameraState::All, input.weight};
            sum.Add(pose);
            // One clip alone is passed on exactly as its rig stands. From the second on the pose
            // comes from the sum.
            shot.state = isFirst ? pose : sum.GetActualState();
        }
        // The loop leaves a pose behind, and the total weight is set here for certain. A lone shot
        // that is easing in has 0.3, for instance, and the rest is left to the cameras below it.
        shot.state.weight = sum.weight;
        return shot;
    }

    // Opens, moves or closes the point around which the world is streamed, as the blended range
    // asks. It runs in each frame with a weighted shot, so each case checks what is open already.
    static void SteerStreaming(const Shot& shot, float secondsLeft)
    {
        const auto streaming = AppFacade::jobStreamManager;
        if (!streaming) return;
        // The point lies ahead in the direction of view: a range of 50 puts it 50 units in front
        // of the camera, where a fast shot will soon be.
        const Vector3 centre = shot.state.position + shot.state.forward() * shot.streamingRange;
        // The range is a blend, so a small remainder of a clip fading out counts as none.
        if (shot.streamingRange <= 0.1f) {
            if (streaming->ProxyEnabled()) streaming->CloseProxy();
        } else if (streaming->ProxyEnabled()) {
            streaming->UpdateProxyPosition(centre);
        } else {
            // The time left is handed over on opening alone; later frames just move the centre.
            streaming->OpenProxy(secondsLeft, centre);
        }
    }

    void GiveBackWorld()
    {
        shadowDistance.GiveBack();
        if (const auto streaming = AppFacade::jobStreamManager) streaming->CloseProxy();
    }

    /// The game's own distance makes up what is missing to 1, as in the light on characters.
    void ApplyShadowDistance(const Shot& shot)
    {
        // Without a clip that sets a distance nothing is borrowed, and the value given back in
        // `PrepareFrame` stands.
        if (shot.shadowWeight <= 0 || !AppFacade::qualityManager || !AppFacade::qualityManager->current) return;
        shadowDistance.Borrow(&QualitySettings::shadowDistance);
        // With 50 as the current setting, a clip of 100 at weight 0.6 gives 60 + 50 * 0.4 = 80.
        // Weights that add up to more than 1 leave no share for the setting, instead of a negative
        // one.
        const float own = QualitySettings::shadowDistance * std::max(1 - shot.shadowWeight, 0.0f);
        Manager::ShadowManager::UpdateShadowDistance(shot.shadowDistance + own, false);
    }

    // May be called in every frame, since the flag lets one call through until the next `Pop`. The
    // camera object is made once and used again.
    void Push()
    {
        if (std::exchange(isHasVirtualCamera, true)) return;
        if (!vcam) {
            vcam = Make<Game::VirtualCameraBase>();
            vcam->name = "CameraAnimMixerBehaviour";
            // It is on the stack before the first shot is blended, and must not affect the picture
            // until `UpdateCameraState` gives it a pose and a weight.
            vcam->SetWeight(0);
        }
        VirtualCameraProcessor::master().PushVirtualCamera(vcam.Get(), 0);
    }

    // The stack is processed again at once, so that the result no longer contains the camera just
    // removed.
    void Pop()
    {
        isHasVirtualCamera = false;
        VirtualCameraProcessor::master().PopVirtualCamera(vcam.Get(), 0);
        VirtualCameraProcessor::master().ForceProcess();
    }

    Held<Game::VirtualCameraBase> vcam;
    // Whether `vcam` is on the stack. `Push` and `Pop` alone change it.
    bool isHasVirtualCamera = false;
    Loan<GameSetting> shadowDistance;
};

using CameraAnimTrack = SimpleTrack<"Draxen.StoryTelling.CameraAnimTrack", CameraAnimMixerBehaviour>;

// ---- A second camera

class SecondCameraAnimMixerBehaviour : public PlayableBehaviour, public IRequireEnv
{
public:
    // The rigs' field of view is written to the camera in `ProcessFrame`, which a projection
    // matrix set by hand would override.
    void OnGraphStart(Playable) override
    {
        if (const auto cameras = EnvironmentHandle::GetCamera(env)) mainCamera = cameras->InitSecondCamera();
        if (mainCamera) mainCamera->ResetProjectionMatrix();  // its clips' field of view counts, and the shape of its picture
    }

    void ProcessFrame(Playable node, const FrameData&, Object*) override
    {
        Vector3 position;
        // Quaternions are added up part by part here and made a rotation again at the end. At
        // first the sum is zero, so `NearTo` takes the first rotation unchanged.
        Vector4 rotation;
        float fov = 0, weight = 0;
        for (const auto& input : Inputs<CameraAnimBehaviour>(node)) {
            if (input.weight == 0) continue;
            const Quaternion turn = NearTo({rotation.x, rotation.y, rotation.z, rotation.w}, input.behaviour.currentRotation());
            position += input.behaviour.currentPosition() * input.weight;
            rotation = rotation + Vector4{turn.x, turn.y, turn.z, turn.w} * input.weight;
            fov += input.behaviour.currentFieldOfView() * input.weight;
            weight += input.weight;
        }
        // Between clips the camera stays where it was. This also keeps the divisions below from
        // dividing by zero.
        if (weight == 0 || !mainCamera) return;
        // The rotation needs no division by the weight, as normalizing removes any common factor.
        mainCamera->transform().SetPositionAndRotation(position / weight,  // an easing clip alone counts as a whole one
                                                       Quaternion{rotation.x, rotation.y, rotation.z, rotation.w}.Normalized());
        // For one clip of 60 degrees at weight 0.5 the sum is 30, and 30 / 0.5 is 60 again.
        mainCamera->fieldOfView = fov / weight;
    }

    // The second camera lasts as long as the graph, and its whole object goes with it.
    void OnGraphStop(Playable) override { Utils::DeleteObjectOf(mainCamera); }

private:
    Ref<Camera> mainCamera;
};

using SecondCameraAnimTrack = SimpleTrack<"Draxen.StoryTelling.SecondCameraAnimTrack", SecondCameraAnimMixerBehaviour>;

// Holds values alone; `DisplaySecondCameraMixerBehaviour` reads them and draws.
struct DisplaySecondCameraBehaviour : PlayableBehaviour {
    float zAngle = 0;        // degrees
    Vector2 position, size;  // on the canvas

    static void Describe(TypeBuilder<DisplaySecondCameraBehaviour>& t)
    {
        t.Name("Draxen.StoryTelling.DisplaySecondCameraBehaviour").Base<PlayableBehaviour>();
        t.Saved("zAngle", &DisplaySecondCameraBehaviour::zAngle);
        t.Saved("position", &DisplaySecondCameraBehaviour::position);
        t.Saved("size", &DisplaySecondCameraBehaviour::size);
    }
};

/// Shows what the second camera sees as a picture in the picture. The last clip that plays decides how.
class DisplaySecondCameraMixerBehaviour : public PlayableBehaviour, public IRequireEnv
{
public:
    // Links the camera to the screen: it renders into a texture, and an image on a canvas of its
    // own shows that texture. `OnPause` takes the same chain apart.
    void OnPlay(Playable, const FrameData&) override
    {
        cameraCanvas = Utils::CreateSubCanvas(env, "SecondCamera", 0);
        cameraCanvas->transform().SetAsFirstSibling();
        raw = AssetFactory::CreateSceneRtImage(&cameraCanvas->transform());
        const auto ui = EnvironmentHandle::GetUI(env);
        // The texture is as large as the interface, whatever the size of the picture.
        // `FitViewport` then chooses the part of it that is used.
        rt = New<RenderTexture>(ui->width, ui->height, 4);
        if (const auto camera = secondCamera()) camera->SetTargetTexture(rt.Get());
        raw->SetTexture(rt.Get());
    }

    void ProcessFrame(Playable node, const FrameData&, Object*) override
    {
        if (!raw || !rt) return;
        Color color = raw->color();
        // If no clip has weight, the picture stays in place but cannot be seen.
        color.a = 0;
        for (const auto& input : Inputs<DisplaySecondCameraBehaviour>(node)) {
            if (input.weight == 0) continue;
            // Clips are not mixed here. Where two overlap at 0.4 and 0.6, the later one sets the
            // place, size and angle, and the picture has its alpha of 0.6.
            color.a = input.weight;
            RectTransform& rect = raw->rectTransform();
            rect.SetAnchoredPosition(input.behaviour.position);
            rect.SetSizeDelta(input.behaviour.size);
            rect.SetEulerAngles({0, 0, input.behaviour.zAngle});
            FitViewport(input.behaviour.size);
        }
        raw->SetColor(color);
    }

    // The camera is taken off the texture first, so that it does not render into one that is about
    // to be deleted.
    void OnPause(Playable, const FrameData&) override
    {
        if (const auto camera = secondCamera()) camera->SetTargetTexture(nullptr);
        Utils::DeleteEngineObject(cameraCanvas.Get());
        // The cleared reference makes `ProcessFrame` return early until `OnPlay` has made a new
        // texture.
        Utils::DeleteEngineObject(std::exchange(rt, nullptr).Get());
    }

private:
    Ref<Camera> secondCamera() const
    {
        const auto cameras = EnvironmentHandle::GetCamera(env);
        return cameras ? cameras->secondCamera : nullptr;
    }

    // Gives the camera the largest part of the texture that has the shape of the picture, so that
    // nothing looks stretched.
    void FitViewport(Vector2 size) const
    {
        const Ref<Camera> camera = secondCamera();
        // A picture without height has no ratio, so the last viewport is kept.
        if (!camera || size.y == 0) return;
        // In a texture of 1920 x 1080, a picture of 400 x 400 gives 1 / 1.78 = 0.56: the full
        // height and 56% of the width. One of 800 x 300 gives 1.5: the full width and 1 / 1.5 =
        // 67% of the height.
        const float ratio = size.x / size.y / (static_cast<float>(rt->width()) / static_cast<float>(rt->height()));
        camera->rect.width = std::min(ratio, 1.0f);
        camera->rect.height = ratio > 1 ? 1 / ratio : 1;
        // The image must show the same part that the camera fills, or the unused rest of the
        // texture would appear in it.
        raw->SetUvRect(camera->rect);
    }

    Ref<GameObject> cameraCanvas;
    Ref<RawImage> raw;
    Ref<RenderTexture> rt;
};

using DisplaySecondCameraClip =
    SimpleClip<"Draxen.StoryTelling.DisplaySecondCameraClip", DisplaySecondCameraBehaviour, Can::Blend>;
using DisplaySecondCameraTrack = SimpleTrack<"Draxen.StoryTelling.DisplaySecondCameraTrack", DisplaySecondCameraMixerBehaviour>;

// The mixers are not listed: they save nothing and have no `Describe`, and they are reached
// through their tracks.
static const Registered<CameraAnimBehaviour, CameraAnimClip, CameraAnimTrack, SecondCameraAnimTrack, DisplaySecondCameraBehaviour,
                        DisplaySecondCameraClip, DisplaySecondCameraTrack>
    registered;

}
