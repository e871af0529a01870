// One more light for the characters of a cutscene.

#include "cutscene/environment_handle.h"
#include "cutscene/story_utils.h"
#include "cutscene/tracks/field_clip.h"
#include "host/render/light.h"
#include "host/render/quality_settings.h"

namespace Draxen::Timeline
{

// Adds one extra light to a cutscene and drives it from the clips. The mixer creates the light
// when play starts and deletes it at a pause. In between, each frame sums the weighted clips into
// one set of fields and writes them to the light. All clips share that single light, so the type
// of the last clip with weight decides whether the sum is placed as a near light or as a far one.
struct LightFields {
    LightType lightType = LightType::Point;
    ExposedRef target;  // an anchor, whose local position counts
    Vector3 position;   // of a point light, from the anchor; of a directional one only without an anchor
    Vector3 euler;      // of a directional light
    Color color = Color::White;
    float intensity = 1, range = 10;

    static void Save(auto& t)
    {
        t.Saved("lightType", &LightFields::lightType);
        t.Saved("target", &LightFields::target);
        t.Saved("position", &LightFields::position);
        t.Saved("euler", &LightFields::euler);
        t.Saved("color", &LightFields::color);
        t.Saved("intensity", &LightFields::intensity);
        t.Saved("range", &LightFields::range);
    }
};

struct LightBehaviour : PlayableBehaviour, LightFields {
    Ref<Transform> anchor;
};

/// The light is always a point light. One that is far away and wide stands for a directional one.
class LightMixerBehaviour : public PlayableBehaviour, public IRequireEnv
{
public:
    void OnPlay(Playable, const FrameData&) override
    {
        light = GameObject::Create("CinemaLight")->AddComponent<Light>();
        light->type = LightType::Point;
        light->cullingMask = litLayers;
        // The position and rotation that ProcessFrame sets are local to this root.
        light->transform().SetParent(StoryTelling::EnvironmentHandle::GetRoot(env).Get());
    }

    void ProcessFrame(Playable node, const FrameData&, Object*) override
    {
        if (!light) return;
        LightFields sum = BlendInputs(node);
        if (sum.lightType != LightType::Point) {
            // The light is moved 768 units back against its forward direction and reaches 1024, so
            // its range ends 256 units beyond the summed position.
            const Quaternion rotation = Quaternion::Euler(sum.euler);
            light->transform().SetLocalRotation(rotation);
            sum.position += rotation * Vector3::Forward * -farDistance;
            sum.range = farRange;
            sum.intensity *= 2;
        }
        light->transform().SetLocalPosition(sum.position);
        light->range = sum.range;
        light->intensity = sum.intensity;
        light->color = sum.color;
    }

    // Emptying the member makes a later ProcessFrame return at once, until OnPlay creates a new
    // light.
    void OnPause(Playable, const FrameData&) override { StoryTelling::Utils::DeleteObjectOf(std::exchange(light, nullptr)); }

private:
    static constexpr int litLayers = 1 << 11 | 1 << 12 | 1 << 13 | 1 << 16 | 1 << 20 | 1 << 21 | 1 << 22;
    static constexpr float farDistance = 768, farRange = 1024;

    static LightFields BlendInputs(Playable node)
    {
        // Spot stays only if no clip has weight. ProcessFrame then takes the branch for far
        // lights, but the intensity of 0 keeps the light dark.
        LightFields sum{.lightType = LightType::Spot, .color = Color::Black, .intensity = 0, .range = 0};
        for (const auto& [clip, weight, input, index] : Inputs<LightBehaviour>(node)) {
            if (weight <= 0) continue;
            // The anchor must be looked up before the branches below read it. Without one, the
            // clip's position counts alone.
            Find(clip.anchor, clip.target, node.graph());
            sum.lightType = clip.lightType;
            if (clip.lightType == LightType::Directional) {
                sum.position += (clip.anchor ? clip.anchor->localPosition() : clip.position) * weight;
                sum.euler += clip.euler * weight;
            } else if (clip.lightType == LightType::Point) {
                sum.position += (clip.anchor ? clip.anchor->localPosition() + clip.position : clip.position) * weight;
                sum.range += clip.range * weight;
            }
            sum.color = sum.color + clip.color * weight;
            // Nothing is divided by the total weight, so a lone clip of intensity 4 at weight 0.5
            // gives 2, along with half its colour. That is how the light fades.
            sum.intensity += clip.intensity * weight;
        }
        return sum;
    }

    Ref<Light> light;
};

using LightClip = FieldClip<"Draxen.Timeline.LightClip", LightBehaviour, LightFields, Can::Blend>;

struct LightTrack : TrackOf<LightMixerBehaviour> {
    int advance = 1;  // the per-pixel lights that the device must allow

    Playable CreateMixer(PlayableGraph graph, GameObject& owner, int inputs) override
    {
        // This is decided once, when the mixer is built. With advance at 1 and a pixelLightCount
        // of 0, the track gets a plain mixer and no light is created.
        if (QualitySettings::pixelLightCount < advance) return host::CreateMixer(graph, inputs);
        return TrackOf::CreateMixer(graph, owner, inputs);
    }

    static void Describe(TypeBuilder<LightTrack>& t)
    {
        t.Name("Draxen.Timeline.LightTrack").Base<CutsceneTrack>();
        t.Saved("advance", &LightTrack::advance);
    }
};

static const Registered<LightClip, LightTrack> registered;

}
