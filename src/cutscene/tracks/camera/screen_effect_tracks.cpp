// The tracks that put one of the camera's effects over the whole screen.

#include "app/app_facade.h"
#include "cutscene/tracks/effect_graph.h"
#include "cutscene/tracks/track_frame.h"
#include "effects/manager/camera_effect_manager.h"
#include "host/render/camera.h"

namespace Draxen::StoryTelling
{

/// Frames the screen by eyelids.
class OpenEyeBehaviour : public FrameEffect
{
public:
    // Read anew in each frame, so a change during the clip shows at once.
    float intensity = 0;

    // The third power keeps low values faint and lets the effect grow towards the end: 0.5 gives
    // 0.125, and 1 stays 1.
    void PrepareFrame(Playable, const FrameData&) override { SetVignette(true, intensity * intensity * intensity); }

    static void Describe(TypeBuilder<OpenEyeBehaviour>& t)
    {
        t.Name("Draxen.StoryTelling.OpenEyeBehaviour").Base<PlayableBehaviour>();
        t.Saved("intensity", &OpenEyeBehaviour::intensity);
    }

protected:
    void Undo() override
    {
        // A clip that has not shown the vignette leaves it alone, since it may be somebody else's.
        if (isOn) SetVignette(false, 0);
    }

private:
    void SetVignette(bool on, float strength)
    {
        // Remembered even while there is no effect manager, so `Undo` still tries to switch the
        // vignette off.
        isOn = on;
        if (const auto effects = AppFacade::cameraEffectManager) effects->SetEyeVignette(on, strength);
    }

    bool isOn = false;
};

using OpenEyeClip = SimpleClip<"Draxen.StoryTelling.OpenEyeClip", OpenEyeBehaviour, Can::Nothing>;
using OpenEyeTrack = SimpleTrack<"Draxen.StoryTelling.OpenEyeTrack">;

/// Freezes the picture and fades it out over the clip, so that the next shot shows through.
class OverLapBehaviour : public PlayableBehaviour
{
public:
    float duration = 0;  // seconds; the clip's, once it has started

    // Lets the effect start once more each time the clip is played.
    void OnPlay(Playable, const FrameData&) override { hasStartOverLap = false; }
    void ProcessFrame(Playable node, const FrameData&, Object*) override
    {
        const auto effects = AppFacade::cameraEffectManager;
        // The start is tried here and not in `OnPlay`, because the manager's view may not be ready
        // when the clip begins. Each frame tries again until it succeeds, and after that the flag
        // blocks it.
        if (hasStartOverLap || !effects || !effects->InitView) return;
        // Replaces the saved value. The effect gets the full length of the clip even if it had to
        // wait for the view.
        duration = static_cast<float>(node.duration());
        effects->LensOverayEffect(duration);
        hasStartOverLap = true;
    }

    static void Describe(TypeBuilder<OverLapBehaviour>& t)
    {
        t.Name("Draxen.StoryTelling.OverLapBehaviour").Base<PlayableBehaviour>();
        t.Saved("duration", &OverLapBehaviour::duration);
    }

private:
    bool hasStartOverLap = false;
};

struct OverLapClip : ClipOf<OverLapBehaviour> {
    float initDuration = 1;  // without effect: the director gives each node the length of its clip

    static void Describe(TypeBuilder<OverLapClip>& t)
    {
        t.Name("Draxen.StoryTelling.OverLapClip").Base<TimelineClipAsset>();
        // The template is saved under another name here than in `CameraAnimClip`; assets hold this
        // one, so it has to stay.
        t.Saved("overLapBehaviour", &OverLapClip::prototype);
        t.Saved("initDuration", &OverLapClip::initDuration);
    }
};

using OverLapTrack = SimpleTrack<"Draxen.StoryTelling.OverLapTrack">;

// Sets a filter when the clip starts and the normal style when it ends. It has no mixer, so of two
// clips the one that started last decides.
struct ColorFilterBehaviour : PlayableBehaviour {
    static constexpr char NORMAL[] = "NORMAL";

    std::string type = "GRAY";  // a style, or a lookup texture
    bool isUseColor = false;
    Color useColor{0, 0, 0, 0};

    void OnPlay(Playable, const FrameData&) override
    {
        const auto effects = AppFacade::cameraEffectManager;
        if (!effects) return;
        // Marks this clip as the owner of the filter, which takes the right to reset it from the
        // clip before.
        shown = this;
        if (isUseColor)
            effects->SetColorFilter(type, useColor);
        else
            effects->SetColorFilter(type, 0, 0);
    }
    void OnPause(Playable, const FrameData&) override
    {
        // If A starts, then B, then A ends, `shown` is B and the filter of B remains. When B ends
        // it finds itself there and sets the normal style.
        if (shown != Ref<ColorFilterBehaviour>(this)) return;  // a later clip's filter stays, such as the next cutscene's
        if (const auto effects = AppFacade::cameraEffectManager) effects->SetColorFilter(NORMAL, 0, 0);
    }

    static void Describe(TypeBuilder<ColorFilterBehaviour>& t)
    {
        t.Name("Draxen.StoryTelling.ColorFilterBehaviour").Base<PlayableBehaviour>();
        t.Saved("type", &ColorFilterBehaviour::type);
        t.Saved("isUseColor", &ColorFilterBehaviour::isUseColor);
        t.Saved("useColor", &ColorFilterBehaviour::useColor);
    }

private:
    // One for all clips, as they share the one filter of the effect manager.
    inline static Ref<ColorFilterBehaviour> shown;
};

using ColorFilterClip = SimpleClip<"Draxen.StoryTelling.ColorFilterClip", ColorFilterBehaviour, Can::Nothing>;
using ColorFilterTrack = SimpleTrack<"Draxen.StoryTelling.ColorFilterTrack">;

/// Starts a wave or a crack of the screen. Both end by themselves.
struct ScreenFadeBehaviour : PlayableBehaviour {
    // Independent of each other: with both set, both effects start.
    bool wave = false, crush = false;

    // Starts the effects once and keeps no state, so an early end of the clip does not stop them.
    void OnPlay(Playable, const FrameData&) override
    {
        const auto effects = AppFacade::cameraEffectManager;
        if (effects && wave) effects->PlayWaterWaveLoop();
        if (effects && crush) effects->PlayScreenCrushLoop();
    }

    static void Describe(TypeBuilder<ScreenFadeBehaviour>& t)
    {
        t.Name("Draxen.StoryTelling.ScreenFadeBehaviour").Base<PlayableBehaviour>();
        t.Saved("wave", &ScreenFadeBehaviour::wave);
        t.Saved("crush", &ScreenFadeBehaviour::crush);
    }
};

using ScreenFadeClip = SimpleClip<"Draxen.StoryTelling.ScreenFadeClip", ScreenFadeBehaviour, Can::Nothing>;
using ScreenFadeTrack = SimpleTrack<"Draxen.StoryTelling.ScreenFadeTrack">;

/// Shows an instance of an effect on the main camera.
struct ScreenEffectClip : TimelineClipAsset {
    Ref<GameObject> templateObject;
    float scale = 1;

    // Needs no behaviour of its own, as the graph of the effect is the playable. The camera is
    // looked up when the playable is created, and the instance stays attached to that one.
    Playable CreatePlayable(PlayableGraph graph, GameObject&) override
    {
        EffectGraph effect(graph);
        const Ref<Camera> camera = Camera::Main();
        // Without a camera or a template nothing is spawned, yet the clip still returns a playable
        // for the track.
        if (camera && templateObject) effect.Spawn(*templateObject, &camera->transform(), {.scale = Vector3::One * scale});
        return effect.Join();
    }

    static void Describe(TypeBuilder<ScreenEffectClip>& t)
    {
        t.Name("Draxen.StoryTelling.ScreenEffectClip").Base<TimelineClipAsset>();
        t.Saved("templateObject", &ScreenEffectClip::templateObject);
        t.Saved("scale", &ScreenEffectClip::scale);
    }
};

using ScreenEffectTrack = SimpleTrack<"Draxen.StoryTelling.ScreenEffectTrack">;

// `ScreenEffectClip` has no behaviour beside it in this list, because it builds its playable
// directly.
static const Registered<OpenEyeBehaviour, OpenEyeClip, OpenEyeTrack, OverLapBehaviour, OverLapClip, OverLapTrack,
                        ColorFilterBehaviour, ColorFilterClip, ColorFilterTrack, ScreenFadeBehaviour, ScreenFadeClip,
                        ScreenFadeTrack, ScreenEffectClip, ScreenEffectTrack>
    registered;

}
