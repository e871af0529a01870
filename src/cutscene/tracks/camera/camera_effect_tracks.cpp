// The tracks that change how the camera renders, and who controls it.

#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "core/containers/requests.h"
#include "core/engine/animation_clip_ex.h"
#include "cutscene/cutscene_initializer.h"
#include "cutscene/environment_handle.h"
#include "cutscene/tracks/track_frame.h"
#include "host/animation/animation_clip.h"
#include "host/render/camera.h"
#include "render/postprocess/radial_blur_fx.h"

namespace Draxen::StoryTelling
{

// Empty without an environment camera, which the callers have to expect. They ask again in later
// frames as long as they have none.
static Ref<Camera> CameraOf(const Ref<EnvironmentHandle>& env)
{
    const auto cameras = EnvironmentHandle::GetCamera(env);
    return cameras ? cameras->camera : nullptr;
}

// ---- Radial blur

struct CameraBlurBehaviour : PlayableBehaviour {
    // Without a clip the behaviour counts as no blur.
    Ref<AnimationClip> blurClip;  // animates the camera's `RadialBlurFX`

    static void Describe(TypeBuilder<CameraBlurBehaviour>& t)
    {
        t.Name("Draxen.StoryTelling.CameraBlurBehaviour").Base<PlayableBehaviour>();
        t.Saved("blurClip", &CameraBlurBehaviour::blurClip);
    }
};

// Keeps the effect on while a clip plays at full weight, and off in the gaps. The component
// belongs to the camera, so it is switched and animated but not created or deleted here.
class CameraBlurMixerBehaviour : public FrameEffect, public IRequireEnv
{
public:
    void OnPlay(Playable, const FrameData&) override
    {
        FindBlur();
        Enable(true);
    }

    void ProcessFrame(Playable node, const FrameData&, Object*) override
    {
        FindBlur();
        if (!radial) return;
        bool isBlurred = false;
        for (const auto& input : Inputs<CameraBlurBehaviour>(node)) {
            // Two sampled animations cannot be mixed, so a clip counts fully or not at all.
            if (input.weight < 1 || !input.behaviour.blurClip) continue;
            isBlurred = true;
            // Needed again after a gap in the track, which has switched the effect off. The sample
            // comes after it, so a value that the clip animates has the last word.
            Enable(true);
            AnimationClipEx::SampleAnimationEx(input.behaviour.blurClip.Get(), &radial->gameObject(),
                                               static_cast<float>(input.time()));
        }
        // Reached with no full clip in this frame, though the track itself is still playing.
        if (!isBlurred) Enable(false);
    }

protected:
    void Undo() override { Enable(false); }

private:
    // The search stops at the first hit and starts again once the component has been destroyed
    // with its camera. A camera without the component leaves the track without effect.
    void FindBlur()  // a new scene brings another camera
    {
        const Ref<Camera> camera = radial ? nullptr : CameraOf(env);
        if (camera) radial = camera->gameObject().GetComponent<PostProcessing::RadialBlurFX>();
    }
    // The component and its own switch are kept equal, so that neither is left on alone.
    void Enable(bool enabled) const
    {
        if (!radial) return;
        radial->SetEnabled(enabled);
        radial->activeFX = enabled;
    }

    Ref<PostProcessing::RadialBlurFX> radial;
};

using CameraBlurClip = SimpleClip<"Draxen.StoryTelling.CameraBlurClip", CameraBlurBehaviour, Can::Nothing>;
using CameraBlurTrack = SimpleTrack<"Draxen.StoryTelling.CameraBlurTrack", CameraBlurMixerBehaviour>;

// ---- Clipping planes

struct CameraClippingPnesBehaviour : PlayableBehaviour {
    float nearDistance = 0.1f, farDistance = 2000;  // 0: as it is

    static void Describe(TypeBuilder<CameraClippingPnesBehaviour>& t)
    {
        t.Name("Draxen.StoryTelling.CameraClippingPnesBehaviour").Base<PlayableBehaviour>();
        t.Saved("nearDistance", &CameraClippingPnesBehaviour::nearDistance);
        t.Saved("farDistance", &CameraClippingPnesBehaviour::farDistance);
    }
};

// Blends the planes of its clips and writes them to the camera. In a gap between clips the last
// planes stay; the end of the graph puts back the game's.
class CameraClippingPnesMixBehaviour : public PlayableBehaviour, public IRequireEnv
{
public:
    void PrepareFrame(Playable node, const FrameData&) override
    {
        if (!mainCamera) mainCamera = CameraOf(env);  // also after a change of the scene
        // Sums of weighted values, divided by the total weight at the end, so that easing does not
        // shrink the distances.
        float nearDistance = 0, farDistance = 0, weight = 0;
        for (const auto& input : Inputs<CameraClippingPnesBehaviour>(node)) {
            nearDistance += input.weight * input.behaviour.nearDistance;
            farDistance += input.weight * input.behaviour.farDistance;
            weight += input.weight;
        }
        // A clip with a near plane of 0.2 that eases in at weight 0.5 adds 0.1, and 0.1 / 0.5 is
        // 0.2 again.
        if (weight > 0) SetPlanes(nearDistance / weight, farDistance / weight);  // an easing clip alone counts as a whole one
    }

    // Writes fixed values and not remembered ones, so the result does not depend on what the
    // camera had when the cutscene began.
    void OnGraphStop(Playable) override { SetPlanes(gameNearDistance, gameFarDistance); }

private:
    static constexpr float gameNearDistance = 0.3f, gameFarDistance = 2000;

    void SetPlanes(float nearDistance, float farDistance) const
    {
        if (!mainCamera) return;
        // Each plane is judged by itself: a clip can move one and leave the other alone.
        if (farDistance != 0) mainCamera->farClip = farDistance;
        if (nearDistance != 0) mainCamera->nearClip = nearDistance;
    }

    Ref<Camera> mainCamera;
};

using CameraClippingPnesClip = SimpleClip<"Draxen.StoryTelling.CameraClippingPnesClip", CameraClippingPnesBehaviour, Can::Blend>;
using CameraClippingPnesTrack = SimpleTrack<"Draxen.StoryTelling.CameraClippingPnesTrack", CameraClippingPnesMixBehaviour>;

// ---- Culling mask

/// The mask stays after the clip, until the cutscene is over.
struct CameraCullingMaskBehaviour : PlayableBehaviour {
    int layerMask = 0x7fffffff;
    // Shared, because cutscenes may overlap: when one ends, a mask that another still asks for has
    // to come back.
    static inline Requests<std::optional<int>> masks;  // of all cutscenes

    void OnPlay(Playable, const FrameData&) override
    {
        // A clip that is played again renews its request and does not add a second one.
        masks.Withdraw(this);
        masks.Ask(this, layerMask);
        if (const auto camera = Camera::Main()) camera->cullingMask = layerMask;
    }
    void OnDestroyed(Playable) override
    {
        // Comes before the early return and before `value()` is read, so that a finished clip can
        // no longer have a say in the mask.
        masks.Withdraw(this);
        const auto camera = Camera::Main();
        // A different mask on the camera means that a later clip, or the game, has set it since.
        // Then dropping the request is enough.
        if (!AppFacade::cameraManager || !camera || camera->cullingMask != layerMask) return;
        // The game's own mask is restored first. The next line reads it back as the fallback and
        // replaces it if another clip still has a request.
        AppFacade::cameraManager->ForceRefreshLayerMask(camera.Get());
        camera->cullingMask = masks.value().value_or(camera->cullingMask);
    }

    static void Describe(TypeBuilder<CameraCullingMaskBehaviour>& t)
    {
        t.Name("Draxen.StoryTelling.CameraCullingMaskBehaviour").Base<PlayableBehaviour>();
        t.Saved("layerMask", &CameraCullingMaskBehaviour::layerMask);
    }
};

using CameraCullingMaskClip = SimpleClip<"Draxen.StoryTelling.CameraCullingMaskClip", CameraCullingMaskBehaviour>;
using CameraCullingMaskTrack = SimpleTrack<"Draxen.StoryTelling.CameraCullingMaskTrack">;

// ---- Control

/// Hands the camera to the player or takes it back, until the next such clip. Its track is `CameraControlTrack`.
struct CameraControlClipBehaviour : PlayableBehaviour, ILuaCutsceneCmd, ICutsceneInitializer {
    bool isShowMainpanel = false;  // the player gets it

    // There is no counterpart in `OnPause`, which is why the choice outlasts the clip.
    void OnPlay(Playable, const FrameData&) override
    {
        // `PlayerHasCamera` reads this flag: the rigs stop moving, and the mixer takes its virtual
        // camera off the stack or puts it back.
        if (const auto initializer = InitializerOf(*this)) initializer->isInTimelineCamera = !isShowMainpanel;
        // The scripts are told of the same change, so the flag and the command must go on naming
        // the same side.
        cmdLua(isShowMainpanel ? "exitCameraControlMast" : "enterCameraControlMast");
    }

    static void Describe(TypeBuilder<CameraControlClipBehaviour>& t)
    {
        t.Name("Draxen.StoryTelling.CameraControlClipBehaviour").Base<PlayableBehaviour>();
        t.Saved("isShowMainpanel", &CameraControlClipBehaviour::isShowMainpanel);
    }
};

using CameraControlClip = SimpleClip<"Draxen.StoryTelling.CameraControlClip", CameraControlClipBehaviour>;

static const Registered<CameraBlurBehaviour, CameraBlurClip, CameraBlurTrack, CameraClippingPnesBehaviour, CameraClippingPnesClip,
                        CameraClippingPnesTrack, CameraCullingMaskBehaviour, CameraCullingMaskClip, CameraCullingMaskTrack,
                        CameraControlClipBehaviour, CameraControlClip>
    registered;

}
