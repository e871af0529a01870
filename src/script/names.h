#pragma once

#include "core/names.h"

namespace LuaCSMemory
{
using namespace host;
class LuaArrAccess;
class LuaJitArrAccess;
}

namespace Draxen
{
using LuaCSMemory::LuaArrAccess;
using LuaCSMemory::LuaJitArrAccess;
class LuaFunction;
class LuaState;
class LuaTable;
class MessageRegistry;
}
