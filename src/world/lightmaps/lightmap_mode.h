#pragma once

namespace Draxen
{

/// Which variant of a scene's baked light shows.
enum class LightmapMode : int { Unknown = -1, Day, Night, Preview, LightmapModeCount };

}
