#pragma once

#include "cutscene/tracks/field_clip.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"

// Team models are characters that the scripts create and own, one for each place in the party. No timeline can be bound to
// them, so their tracks ask for them by that place.

namespace Draxen::Timeline
{

/// Asks the scripts only while `model` is missing. Returns whether there is one now.
inline bool FindTeamModel(Ref<GameObject>& model, const CmdLua& cmdLua, int posIndex)
{
    if (!model) model = cmdLua("getTeamModel", posIndex).OrDefault<Ref<GameObject>>();
    return static_cast<bool>(model);
}

/// A team model may still load when its clip begins, or get new clothes during it.
class TeamModelParts
{
public:
    bool HaveChanged(const GameObject& model)  // since the last call
    {
        model.Collect(found);
        if (found == parts) return false;
        parts.swap(found);
        return true;
    }
    void Forget() { parts.clear(); }

private:
    std::vector<Ref<Renderer>> parts, found;
};

/// A track that stores a place in the party, for its mixer to begin with.
template <ClassName className, class Mixer>
class TeamTrack final : public TrackOf<Mixer>
{
public:
    int posIndex = 0;

    static void Describe(TypeBuilder<TeamTrack>& t)
    {
        t.Name(className.text).template Base<CutsceneTrack>();
        t.Saved("posIndex", &TeamTrack::posIndex);
    }

protected:
    void Fill(Mixer& mixer, PlayableGraph) override { mixer.posIndex = posIndex; }
};

}
