/*
 * Copies the saved place and party index of a clip into its behaviour and, in the same step, has
 * the scripts create the model there; it also registers this clip and two marker clips.
 */
#include "cutscene/tracks/story/team_mode_clips.h"

namespace Draxen::Timeline
{

void TeamModeCreatClip::Fill(TeamModeCreatClipBehaviour& behaviour, PlayableGraph graph)
{
    behaviour.modelPostion = modelPostion;
    behaviour.modelRotation = modelRotation;
    behaviour.posIndex = posIndex;
    cmdLua("creatTeamModel", posIndex, modelPostion, modelRotation);
}

void TeamModeCreatClip::Describe(TypeBuilder<TeamModeCreatClip>& t)
{
    t.Name("TeamModeCreatClip").Base<TimelineClipAsset>();
    t.Saved("modelPostion", &TeamModeCreatClip::modelPostion);
    t.Saved("modelRotation", &TeamModeCreatClip::modelRotation);
    t.Saved("posIndex", &TeamModeCreatClip::posIndex);
}

static const Registered<TeamModeCreatClip, MultiGameModeCreatClip, PosGameModeCreatClip> registered;

}
