#include "cutscene/cutscene_initializer.h"
#include "cutscene/tracks/track_frame.h"

namespace Draxen::Timeline
{

/// Has the cutscene look for the scene's objects again, after the scene has changed.
struct SceneReBindBehaviour : PlayableBehaviour, ICutsceneInitializer {
    void OnPlay(Playable, const FrameData&) override
    {
        if (cutsceneInitializer) cutsceneInitializer->ReBindRefInstance();
    }
};

using SceneReBindClip = SimpleClip<"Draxen.Timeline.SceneReBindClip", SceneReBindBehaviour, Can::Nothing>;
using SceneReBindTrack = SimpleTrack<"Draxen.Timeline.SceneReBindTrack">;

static const Registered<SceneReBindClip, SceneReBindTrack> registered;

}
