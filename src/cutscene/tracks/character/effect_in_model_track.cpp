// An effect that shows while its clip plays: an object of the scene, or an instance of a template.

#include "cutscene/tracks/effect_graph.h"
#include "cutscene/tracks/track_frame.h"
#include "host/render/camera.h"

namespace Draxen::StoryTelling
{

struct EffectInModelClip : TimelineClipAsset, EffectFields {
    bool followTheMainCamera = false;  // the instance hangs on that, not on the source

    Playable CreatePlayable(PlayableGraph graph, GameObject&) override
    {
        const Ref<GameObject> source = sourceObject.Resolve<GameObject>(graph);
        const Ref<Camera> camera = followTheMainCamera ? Camera::Main() : nullptr;
        Transform* parent = source ? &source->transform() : nullptr;
        if (camera && templateObject) parent = &camera->transform();
        EffectGraph effect(graph);
        effect.Show(*this, source, parent);
        return effect.Join();
    }

    static void Describe(TypeBuilder<EffectInModelClip>& t)
    {
        t.Name("Draxen.StoryTelling.EffectInModelClip").Base<TimelineClipAsset>();
        EffectFields::Save(t);
        t.Saved("followTheMainCamera", &EffectInModelClip::followTheMainCamera);
    }
};

using EffectInModelTrack = SimpleTrack<"Draxen.StoryTelling.EffectInModelTrack">;

static const Registered<EffectInModelClip, EffectInModelTrack> registered;

}
