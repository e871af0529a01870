#pragma once

#include "core/names.h"
#include "host/scene/component.h"

#include <string>

namespace Draxen
{

/// What the game tells a profiler beyond numbers.
struct CustomProfilerData {
    inline static std::string CurPlayEffectKey;

    static void Cleanup() { CurPlayEffectKey.clear(); }
};

/// The place in a scene for an outside performance analyser. This build never makes its object.
class UWAManager : public Component
{
public:
    Ref<GameObject> uwaPrefab;

    static void Describe(TypeBuilder<UWAManager>& t);
};

/// Marks an object in a scene with an entity's number, for those who inspect the scene.
class AssetDebug : public Component
{
public:
    int entIdx = 0;

    static void Describe(TypeBuilder<AssetDebug>& t);
};

}
