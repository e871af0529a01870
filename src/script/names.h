/*
 * Forward declarations for the script code, so headers can name these types without including
 * them; `Draxen` takes two from `LuaCSMemory`.
 */
#pragma once

#include "core/names.h"

namespace LuaCSMemory
{
using namespace host;
class LuaArrAccess;
class LuaJitArrAccess;
}

namespace VoxelRuntime
{
using namespace host;
using DZ::Utils::GameLog;
class SceneTable;
struct VoxelVector3;
}

namespace Draxen
{
using LuaCSMemory::LuaArrAccess;
using LuaCSMemory::LuaJitArrAccess;
class LuaFunction;
class LuaLooper;
class LuaState;
class LuaTable;
class MessageRegistry;
}
