#pragma once

#include "cutscene/tracks/track_frame.h"

namespace Draxen::Timeline
{

class TeamModeCreatClipBehaviour : public PlayableBehaviour
{
public:
    Vector3 modelPostion, modelRotation;
    int posIndex = 0;
};

/// Has the scripts put a member of the party at a place, as soon as the graph is built.
class TeamModeCreatClip : public ClipOf<TeamModeCreatClipBehaviour>
{
public:
    Vector3 modelPostion;   // in the world
    Vector3 modelRotation;  // degrees
    int posIndex = 0;       // in the party

    static void Describe(TypeBuilder<TeamModeCreatClip>& t);

protected:
    void Fill(TeamModeCreatClipBehaviour& behaviour, PlayableGraph graph) override;
};

// Mere markers: the mixers of their tracks call the scripts.
using MultiGameModeCreatClip = SimpleClip<"MultiGameModeCreatClip", PlayableBehaviour>;
using PosGameModeCreatClip = SimpleClip<"PosGameModeCreatClip", PlayableBehaviour>;

}
