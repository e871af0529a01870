#pragma once

namespace Draxen
{

/// Whose model it is, which decides how its detail falls with the distance.
enum class LODType : int { HDLod = -1, NoLod, MainPlayer, OtherPlayer, Npc, UIAvatar };

/// From high definition, over full detail at 0, down to the lowest.
enum class LODLevel : int { LODLevelHD = -1, LODLevel0, LODLevel1, LODLevel2 };

}
