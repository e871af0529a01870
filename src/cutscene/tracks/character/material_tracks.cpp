// The tracks that change how the bound model is drawn. What they change stays.

#include "character/render/shader_view.h"
#include "cutscene/references/asset_factory.h"
#include "cutscene/tracks/field_clip.h"
#include "host/render/materials/property_values.h"
#include "host/render/renderer.h"

namespace Draxen::Timeline
{

using Game::ShaderView;

// ---- Transparent by the clip's weight, or a ghost

struct MaterialFxBehaviour : PlayableBehaviour {
    // Wins over `ghost` when both are set.
    bool updateTransparent = false;  // then the model is invisible outside the clip
    bool ghost = false;
    Color ghostColor{0, 0, 0, 0};

    // The alpha is written at weight 0 too, which is what hides the model outside the clip. Ghost
    // mode needs a weight above 0 and is only switched on here, not off.
    void UpdateWeight(ShaderView& view, float weight) const
    {
        if (updateTransparent)
            view.SetTransparentAlpha(weight);
        else if (ghost && weight > 0)
            view.SetGhostMode(true, ghostColor);
    }

    static void Describe(TypeBuilder<MaterialFxBehaviour>& t)
    {
        t.Name("Draxen.StoryTelling.MaterialFxBehaviour").Base<PlayableBehaviour>();
        t.Saved("updateTransparent", &MaterialFxBehaviour::updateTransparent);
        t.Saved("ghost", &MaterialFxBehaviour::ghost);
        t.Saved("ghostColor", &MaterialFxBehaviour::ghostColor);
    }
};

class MaterialFxMixerBehaviour : public PlayableBehaviour
{
public:
    void ProcessFrame(Playable node, const FrameData&, Object* bound) override
    {
        // The shader view is looked up only when `FollowBinding` reports a change, and is kept for
        // the frames after. With no model it becomes null and the frame ends below.
        if (FollowBinding(model, bound)) shaderView = model ? AssetFactory::GetShaderView(model->gameObject()) : nullptr;
        if (!shaderView) return;
        // The clips write to the same view in input order. Their weights aren't summed first.
        for (const auto& input : Inputs<MaterialFxBehaviour>(node)) input.behaviour.UpdateWeight(*shaderView, input.weight);
    }

private:
    Ref<Transform> model;
    Held<ShaderView> shaderView;
};

using MaterialFxClip = SimpleClip<"Draxen.StoryTelling.MaterialFxClip", MaterialFxBehaviour, Can::Blend>;
using MaterialFxTrack = SimpleTrack<"Draxen.StoryTelling.MaterialFxTrack", MaterialFxMixerBehaviour>;

// ---- Fading over the clip's length

struct ModelFadeFields {
    bool isUse = false;
    bool isShow = false;  // fades in, not out

    // A template, so that the clip, which derives from this record, can list the fields in its own
    // `Describe`. `FieldClip::Fill` then copies them into the behaviour.
    static void Save(auto& t)
    {
        t.Saved("isUse", &ModelFadeFields::isUse);
        t.Saved("isShow", &ModelFadeFields::isShow);
    }
};

struct ModelFadeBehaviour : PlayableBehaviour, ModelFadeFields {};

/// The last clip that has begun decides, also after its end. Before the first one the model is as that one finds it.
class ModelFadeMixerBehaviour : public PlayableBehaviour
{
public:
    // `ProcessFrame` finds a clip by the index of its input, so this list must keep the order of
    // the mixer's inputs.
    void Bind(const CutsceneTrack& track, PlayableGraph) { clips = track.clips; }

    void ProcessFrame(Playable node, const FrameData&, Object* bound) override
    {
        if (FollowBinding(actor, bound)) shaderView = actor ? AssetFactory::GetShaderView(*actor) : nullptr;
        // Stays empty when no clip is in use, and then the model's alpha isn't touched.
        std::optional<float> alpha;
        for (const auto& input : Inputs<ModelFadeBehaviour>(node)) {
            const Ref<TimelineClip>& clip = clips[static_cast<size_t>(input.index)];
            // The first usable clip sets the alpha even before it starts; a later one in the list
            // replaces it only from its own start on. With starts at 2 and 6, the first decides at
            // times 1 and 5, the second from 6. This needs the clips listed by start time. The
            // input's weight isn't asked, so a clip still counts after its end.
            if (!input.behaviour.isUse || !clip || (alpha && node.time() < clip->start)) continue;
            // A local time of 1 in a clip that lasts 4 gives 0.25: an alpha of 0.25 when showing,
            // 0.75 when hiding. A clip without length counts as done, which avoids a division by
            // zero. The clamp covers local times outside the clip.
            const auto progress = static_cast<float>(clip->duration > 0 ? clip->LocalTime(node.time()) / clip->duration : 1);
            alpha = Mathx::Clamp01(input.behaviour.isShow ? progress : 1 - progress);
        }
        if (alpha && shaderView) shaderView->SetTransparentAlpha(*alpha);
    }

private:
    std::vector<Ref<TimelineClip>> clips;
    Ref<GameObject> actor;
    Held<ShaderView> shaderView;
};

using ModelFadeClip = FieldClip<"Draxen.Timeline.ModelFadeClip", ModelFadeBehaviour, ModelFadeFields>;
using ModelFadeTrack = BindingTrack<"Draxen.Timeline.ModelFadeTrack", ModelFadeMixerBehaviour>;

// ---- Shader values for all its renderers

template <ClassName className, class T>
struct NamedShaderValue {
    std::string name;
    T value{};
    std::optional<PropertyId> id;  // of a name that isn't empty

    // Has to run before the first write, as the id isn't saved with the name and value. An empty
    // name leaves the id unset, and the entry is then skipped.
    void LookUp()
    {
        if (!name.empty()) id = PropertyKey(name).id;
    }

    static void Describe(TypeBuilder<NamedShaderValue>& t)
    {
        t.Name(className.text);
        t.Saved("name", &NamedShaderValue::name);
        t.Saved("value", &NamedShaderValue::value);
    }
};

using MaterialProperty = NamedShaderValue<"Draxen.Timeline.MaterialProperty", float>;
using MaterialVectorProperty = NamedShaderValue<"Draxen.Timeline.MaterialVectorProperty", Vector4>;
using MaterialColorProperty = NamedShaderValue<"Draxen.Timeline.MaterialColorProperty", Color>;

class MultifyMaterialGroupBehaviour : public PlayableBehaviour
{
public:
    std::vector<MaterialProperty> floatProperties;
    std::vector<MaterialVectorProperty> vectorProperties;
    std::vector<MaterialColorProperty> colorProperties;

    void OnCreated(Playable) override
    {
        // Names become ids once here, so that `ProcessFrame` needn't look them up for each
        // renderer in each frame. A name changed later isn't noticed.
        for (auto& property : floatProperties) property.LookUp();
        for (auto& property : vectorProperties) property.LookUp();
        for (auto& property : colorProperties) property.LookUp();
    }

    void ProcessFrame(Playable, const FrameData&, Object* bound) override
    {
        const auto* model = dynamic_cast<Transform*>(bound);
        if (!model) return;
        model->gameObject().Collect(renderers);  // its parts may still load, or change
        for (const Ref<Renderer>& renderer : renderers) WriteInto(renderer->EditBlock());
    }

    static void Describe(TypeBuilder<MultifyMaterialGroupBehaviour>& t)
    {
        t.Name("Draxen.Timeline.MultifyMaterialGroupBehaviour").Base<PlayableBehaviour>();
        t.Saved("floatProperties", &MultifyMaterialGroupBehaviour::floatProperties);
        t.Saved("vectorProperties", &MultifyMaterialGroupBehaviour::vectorProperties);
        t.Saved("colorProperties", &MultifyMaterialGroupBehaviour::colorProperties);
    }

private:
    // Floats go first, then colours, then vectors, so a name that is in more than one list gets
    // the later kind last.
    void WriteInto(PropertyValues& block) const
    {
        for (const auto& property : floatProperties) {
            if (property.id) block.SetFloat(*property.id, property.value);
        }
        for (const auto& property : colorProperties) {
            if (property.id) block.SetColor(*property.id, property.value);
        }
        for (const auto& property : vectorProperties) {
            if (property.id) block.SetVector(*property.id, property.value);
        }
    }

    std::vector<Ref<Renderer>> renderers;
};

using MultifyMaterialGroupClip =
    SimpleClip<"Draxen.Timeline.MultifyMaterialGroupClip", MultifyMaterialGroupBehaviour, Can::Nothing>;
using MultifyMaterialGroupTrack = SimpleTrack<"Draxen.Timeline.MultifyMaterialGroupTrack">;

// `ModelFadeBehaviour` isn't listed because its clip saves the fields itself. The three property
// types are, as `MultifyMaterialGroupBehaviour` saves lists of them.
static const Registered<MaterialFxBehaviour, MaterialFxClip, MaterialFxTrack, ModelFadeClip, ModelFadeTrack, MaterialProperty,
                        MaterialVectorProperty, MaterialColorProperty, MultifyMaterialGroupBehaviour, MultifyMaterialGroupClip,
                        MultifyMaterialGroupTrack>
    registered;

}
