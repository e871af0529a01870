#pragma once

#include "core/names.h"
#include "host/scene/component.h"
#include "render/shared_assets.h"

// Rays are traced by the device's plug-in (render/quality). Content and scripts still name these classes.

namespace Draxen::RayTracing
{

enum class RayTracingMatType : int {
    None,
    ScenePBR,
    FastOcean,
    ScenePBRUnMerge,
    ScenePBRBlend,
    RayTracingUnlit,
    CharacterPBR,
    CharacterSkin,
    TreeLeaf,
    EyeBall,
    Eyelash,
    Hair,
    FurShader,
    SceneLandscapeWater
};

class RayTracingLight : public Component
{
public:
    static void Describe(TypeBuilder<RayTracingLight>& t);
};

class RayTracingManager : public Component
{
public:
    static void Describe(TypeBuilder<RayTracingManager>& t);
};

class RayTracingObject : public Component
{
public:
    static void Describe(TypeBuilder<RayTracingObject>& t);
};

/// The assets of the plug-ins. Letting go of one leaves the reference null.
class CommonUtils
{
public:
    template <class T>
    static Ref<T> LoadAsset(std::string_view resPath)
    {
        return SharedAssets::Load<T>(resPath);
    }
    template <class T>
    static void UnloadAsset(Ref<T>& asset)
    {
        SharedAssets::Unload(std::exchange(asset, nullptr));
    }
    template <class T>
    static void DestroyEngineObject(Ref<T>& object)
    {
        DestroyLater(std::exchange(object, nullptr).Get());
    }
};

}
