/*
 * Declares the cutscene types ahead, so headers can refer to them without including each one's
 * definition.
 */
#pragma once

#include "core/names.h"

namespace Draxen
{
class LuaTable;
}

namespace Draxen::Timeline
{
class AssetFactory;
class AsyncAssetFactory;
class CutsceneInitializer;
class CutsceneLuaStub;
class CutscenePlayer;
class Data;
class RefAsset;
struct RefInfo;
}

namespace Draxen::StoryTelling
{
using namespace Timeline;
class EnvironmentHandle;
}
