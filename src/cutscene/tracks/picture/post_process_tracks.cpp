// The tracks that write into a post-processing volume of the cutscene. What they write ends with that volume.

#include "app/app_facade.h"
#include "cutscene/environment_handle.h"
#include "cutscene/tracks/field_clip.h"
#include "host/object/value_range.h"
#include "host/render/camera.h"
#include "render/postprocess/effects/color_effects.h"
#include "render/postprocess/post_process_volume.h"

#include <array>

namespace Draxen::StoryTelling
{

using namespace PostProcessing::PostProcessAnimationAdapter;

// ---- Bloom

struct BloomBehaviour : PlayableBehaviour {
    BloomModel bloom;

    static void Describe(TypeBuilder<BloomBehaviour>& t)
    {
        t.Name("Draxen.StoryTelling.BloomBehaviour").Base<PlayableBehaviour>();
        t.Saved("bloom", &BloomBehaviour::bloom);
    }
};

/// Clips blend into each other, and the glow fades in and out. Outside them it switches the bloom off, also the scene's.
class BloomMixerBehaviour : public PlayableBehaviour, public IRequireEnv
{
public:
    // Writes a complete bloom model in each frame, also when no clip has weight.
    void PrepareFrame(Playable node, const FrameData&) override
    {
        // Starts switched off. Without an enabled clip that has weight, exactly this is written.
        BloomModel bloom{false, false, 0, 0, 0, 0, 0, 0, 0, false, 0, 0};
        float weights = 0;
        for (const auto& [clip, weight, input, index] : Inputs<BloomBehaviour>(node)) {
            // A disabled clip doesn't count towards the weights, so it neither pulls the values
            // down nor keeps the glow from fading.
            if (weight <= 0 || !clip.bloom.enabled) continue;
            bloom.enabled = true;
            weights += weight;
            // This is a running weighted mean. The first clip has a share of 1 and replaces the
            // zeros. An intensity of 2 at weight 0.25 followed by 6 at 0.75 gives 2, then 2 + 4 *
            // 0.75 = 5.
            for (const auto value : values) bloom.*value += (clip.bloom.*value - bloom.*value) * weight / weights;
        }
        // Only the intensity fades, while thresholds and radius keep their mean. A lone clip of
        // intensity 2 at weight 0.5 gives 1. The limit keeps overlapping weights above 1 from
        // brightening the glow.
        bloom.intensity *= std::min(weights, 1.0f);
        EnvironmentHandle::GetPPS(env)->ModifyBloom(bloom);
    }

private:
    // The members that are blended. The array deduces a single element type, so only members of
    // the same type fit in. Any other member, apart from `enabled`, keeps its starting value
    // whatever the clips say.
    static constexpr std::array values{&BloomModel::intensity,       &BloomModel::threshold,         &BloomModel::thresholdFar,
                                       &BloomModel::startMultiBloom, &BloomModel::thresholdFarScale, &BloomModel::softKnee,
                                       &BloomModel::radius,          &BloomModel::hackBrightness,    &BloomModel::hackRadius};
};

using BloomClip = SimpleClip<"Draxen.StoryTelling.BloomClip", BloomBehaviour, Can::Blend>;
using BloomTrack = SimpleTrack<"Draxen.StoryTelling.BloomTrack", BloomMixerBehaviour>;

// ---- Depth of field

enum class BlurState : int { None, Weak, Strong };

void Describe(TypeBuilder<BlurState>& t)
{
    t.Name("Draxen.StoryTelling.DepthOfFieldClip.BlurState");
    // The upper limit follows the last enumerator, so a state added after Strong has to be entered
    // here too.
    t.Attribute(ValueRange{0, static_cast<int>(BlurState::Strong)});
}

struct DepthOfFieldFields {
    bool isLegacy = false;                           // focuses on one target or on `distance`, with `focalLength`
    ExposedRef targetRef, targetRef2;                // the one in focus, the blurred one
    BlurState targetBlurState2 = BlurState::Strong;  // `None` switches the effect off
    float distance = 3, focalLength = 1;
    int aperture = 3;
    float blurStrength = 2;  // without effect
    float nearDensity = 1, farDensity = 1;
    bool exEffect = false, viewCOC = false;

    static void Save(auto& t)
    {
        t.Saved("isLegacy", &DepthOfFieldFields::isLegacy);
        t.Saved("targetRef", &DepthOfFieldFields::targetRef);
        t.Saved("targetRef2", &DepthOfFieldFields::targetRef2);
        t.Saved("targetBlurState2", &DepthOfFieldFields::targetBlurState2);
        t.Saved("distance", &DepthOfFieldFields::distance);
        t.Saved("focalLength", &DepthOfFieldFields::focalLength);
        t.Saved("aperture", &DepthOfFieldFields::aperture);
        t.Saved("blurStrength", &DepthOfFieldFields::blurStrength);
        t.Saved("nearDensity", &DepthOfFieldFields::nearDensity);
        t.Saved("farDensity", &DepthOfFieldFields::farDensity);
        t.Saved("exEffect", &DepthOfFieldFields::exEffect);
        t.Saved("viewCOC", &DepthOfFieldFields::viewCOC);
    }
};

class DepthofFieldBehaviour : public PlayableBehaviour, public DepthOfFieldFields
{
public:
    // The legacy mode ignores the blur state, so None can't switch it off.
    bool enableDof() const { return isLegacy || targetBlurState2 != BlurState::None; }

    // Has to run before GetDofParams, which reads the two transforms found here.
    void FindTargets(PlayableGraph graph)
    {
        Find(focusTarget, targetRef, graph);
        Find(blurTarget, targetRef2, graph);
    }

    DepthOfFieldModel GetDofParams(const Camera& camera) const
    {
        DepthOfFieldModel model{.exEffect = exEffect,
                                .viewCOC = viewCOC,
                                .focusDistance = distance,
                                .aperture = aperture,
                                .focalLength = focalLength,
                                .nearFieldDensity = nearDensity,
                                .farFieldDensity = farDensity};
        // In legacy mode the depth of a found target replaces `distance`, which otherwise stays.
        // In the other mode both the focus distance and the focal length are computed from the two
        // targets, and the clip's own values are overwritten.
        if (!isLegacy)
            CalcDynamicDof(camera, model);
        else if (focusTarget)
            model.focusDistance = camera.WorldToViewportPoint(focusTarget->position()).z;
        return model;
    }

private:
    /// A weakly blurred target counts as four times as far from the focus.
    void CalcDynamicDof(const Camera& camera, DepthOfFieldModel& model) const
    {
        const bool isWeak = targetBlurState2 == BlurState::Weak;
        Vector3 focus, blur;
        // Both targets are needed. If one is missing, the two points stay equal, so `apart` and
        // the focal length come to 0.
        if (focusTarget && blurTarget) {
            focus = focusTarget->position();
            // With the focus at depth 5 and the target at 6, a weak blur calculates with a depth
            // of 9.
            blur = isWeak ? focus + (blurTarget->position() - focus) * 4 : blurTarget->position();
        }
        // The z of a viewport point is the depth in front of the camera, so sideways distance
        // between the targets doesn't count.
        const float focusDepth = camera.WorldToViewportPoint(focus).z, blurDepth = camera.WorldToViewportPoint(blur).z;
        const float apart = std::abs(blurDepth - focusDepth);
        const bool areClose = apart < 2;
        // Targets at depths 5 and 6 are close: the focal length is 1 / 0.8 = 1.25 and the focus
        // stays at 5. At depths 5 and 8 it is 3 / 0.6 = 5.
        model.focalLength = apart / (areClose ? 0.8f : 0.6f);

        const bool isBlurBehind = blurDepth > focusDepth;
        const float shift = areClose ? 0 : 0.2f * model.focalLength, density = isWeak ? 0.5f : 1;
        // Focus moves away from the blurred target by a fifth of the focal length. With depths 5
        // and 8 the shift is 1 and the focus lies at 4. With the blurred target in front it moves
        // back instead.
        model.focusDistance = isBlurBehind ? focusDepth - shift : focusDepth + shift;
        model.nearFieldDensity = isBlurBehind ? density : 1;
        model.farFieldDensity = isBlurBehind ? 1 : density;
    }

    Ref<Transform> focusTarget, blurTarget;
};

class DepthofFieldMixerBehaviour : public PlayableBehaviour, public IRequireEnv
{
public:
    void PrepareFrame(Playable node, const FrameData&) override
    {
        const auto cameras = EnvironmentHandle::GetCamera(env);
        // Without a camera no depths can be measured. The volume then keeps what was written last.
        if (!cameras || !cameras->camera || !AppFacade::cameraEffectManager) return;
        Blend(node, *cameras->camera);
        EnvironmentHandle::GetPPS(env)->ModifyDof(dof);
    }

private:
    static constexpr DepthOfFieldModel sharp{true, false, false, 0, 0, 0, 0, 0, 2};

    /// One clip that switches the effect off wins over all others. Whoever is in focus stays so while the blur fades.
    void Blend(Playable node, const Camera& camera)
    {
        DepthOfFieldModel sum = sharp;
        float aperture = 0, weights = 0;
        for (const auto& input : Inputs<DepthofFieldBehaviour>(node)) {
            if (input.weight <= 0) continue;
            if (!input.behaviour.enableDof()) {
                // Only the switch changes. The other values remain from the last blended frame,
                // and PrepareFrame still passes the model on.
                dof.enabled = false;
                return;
            }
            input.behaviour.FindTargets(node.graph());
            const DepthOfFieldModel clip = input.behaviour.GetDofParams(camera);
            weights += input.weight;
            // The first clip has a share of 1, so the starting values don't pull the distances
            // down, however small its weight. Focus distances of 4 at weight 0.25 and 8 at 0.75
            // give 4, then 7.
            const float share = input.weight / weights;
            sum.focusDistance = std::lerp(sum.focusDistance, clip.focusDistance, share);
            sum.focalLength = std::lerp(sum.focalLength, clip.focalLength, share);
            // Blended as a float, because the model's aperture is an integer and would lose the
            // fraction after each clip.
            aperture = std::lerp(aperture, static_cast<float>(clip.aperture), share);
            // The densities are added up without dividing by the weights, so they are what fades:
            // a density of 1 at weight 0.5 adds 0.5.
            sum.nearFieldDensity += input.weight * clip.nearFieldDensity;
            sum.farFieldDensity += input.weight * clip.farFieldDensity;
            // Switches can't be blended, so the last clip with weight sets them.
            sum.exEffect = clip.exEffect;
            sum.viewCOC = clip.viewCOC;
        }
        sum.aperture = Mathx::ToInt(aperture);
        // Replaces the whole model, including the `enabled` that an earlier frame may have
        // cleared.
        dof = sum;
    }

    // Kept between frames because Blend may change no more than its switch.
    DepthOfFieldModel dof = sharp;
};

using DepthOfFieldClip = FieldClip<"Draxen.StoryTelling.DepthOfFieldClip", DepthofFieldBehaviour, DepthOfFieldFields, Can::Blend>;
using DepthOfFieldTrack = SimpleTrack<"Draxen.StoryTelling.DepthOfFieldTrack", DepthofFieldMixerBehaviour>;

// ---- Small profiles

struct PostProcessBehaviour : PlayableBehaviour {
    LutModel userLut;
    StencilModel stencilModel;
    ColorFilterModel colorFilter;

    // Stored without effect: these have tracks of their own.
    DepthOfFieldModel depthOfField;
    BloomModel bloom;
    WaveModel wave;
    ScreenCrushModel crushM;

    static void Describe(TypeBuilder<PostProcessBehaviour>& t)
    {
        t.Name("Draxen.StoryTelling.PostProcessBehaviour").Base<PlayableBehaviour>();
        t.Saved("depthOfField", &PostProcessBehaviour::depthOfField);
        t.Saved("bloom", &PostProcessBehaviour::bloom);
        t.Saved("wave", &PostProcessBehaviour::wave);
        t.Saved("crushM", &PostProcessBehaviour::crushM);
        t.Saved("userLut", &PostProcessBehaviour::userLut);
        t.Saved("stencilModel", &PostProcessBehaviour::stencilModel);
        t.Saved("colorFilter", &PostProcessBehaviour::colorFilter);
    }
};

struct PostProcessClip : ClipOf<PostProcessBehaviour, Can::Nothing> {
    static void Describe(TypeBuilder<PostProcessClip>& t)
    {
        t.Name("Draxen.StoryTelling.PostProcessClip").Base<TimelineClipAsset>();
        // The settings are saved under the name `profile`, not under that of the member.
        t.Saved("profile", &PostProcessClip::prototype);
    }
};

/// Has a volume of its own. What none of its clips has on is left to the others: the cutscene's profile, the scene.
class PostProcessMixerBehaviour : public PlayableBehaviour
{
public:
    void ProcessFrame(Playable node, const FrameData&, Object*) override
    {
        // Its default values are written when no clip has weight, which replaces whatever the last
        // clip left in the volume.
        const PostProcessBehaviour none;
        const PostProcessBehaviour* shown = &none;
        for (const auto& input : Inputs<PostProcessBehaviour>(node)) {
            // Profiles aren't blended: the last input with weight is shown in full, even at a
            // weight of 0.1.
            if (input.weight > 0) shown = &input.behaviour;
        }
        effects->ModifyColorFilter(shown->colorFilter);
        effects->ModifyLut(shown->userLut);
        effects->ModifyStencil(shown->stencilModel);
        const auto profile = effects->ppv->profile();
        // Each effect is active only if the shown clip has it enabled. An active but disabled one
        // would still override the volumes beneath.
        profile->GetSettings<PostProcessing::ColorFilter>()->active = shown->colorFilter.enabled;
        profile->GetSettings<PostProcessing::Lut>()->active = shown->userLut.enabled;
    }

    void OnGraphStop(Playable) override { effects->Dispose(); }

private:
    // Created together with the mixer and disposed of when the graph stops, so it belongs to this
    // track alone.
    const Held<EnvironmentHandle::PostProcessingSet> effects = Make<EnvironmentHandle::PostProcessingSet>(nullptr);
};

using PostProcessTrack = SimpleTrack<"Draxen.StoryTelling.PostProcessTrack", PostProcessMixerBehaviour>;

static const Registered<BloomBehaviour, BloomClip, BloomTrack, BlurState, DepthOfFieldClip, DepthOfFieldTrack,
                        PostProcessBehaviour, PostProcessClip, PostProcessTrack>
    registered;

}
