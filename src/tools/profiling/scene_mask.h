#pragma once

#include "core/names.h"

#include <array>
#include <map>
#include <string>
#include <vector>

namespace Draxen
{

/// Hides whole categories of the scene, or draws them with trivial shaders, so that testers can measure what each one costs.
class SceneMask
{
public:
    enum Type : int {
        // hidden
        SMALL,
        TREE,
        GRASS,
        STONE,
        TERRAIN,
        EFFECT,
        BUILDING,
        WATER,
        // simplified
        SCENE_PBR_SHADER,
        WATER_SHADER,
        TERRAIN_SHADER,
        SKY_SHADER,
        MOON_SHADER,
        CLOUD_SHADER,
        STARRY_SHADER,
        TypeCount
    };
    using Switches = std::array<bool, TypeCount>;

    inline static Switches maskSwitches{};  // of the last apply
    inline static int grassDensity = 100;   // per cent; kept for the panel, it thins nothing yet

    static void ApplyChange(const Switches& values);
    static void MaskObject(Type type);
    static void ChangeShader(Type type);

private:
    struct Original {
        Ref<Shader> shader;
        int renderQueue;
    };

    static void CollectRenderers();
    static void ChangeSky();
    static void Simplify(Material& material, std::string_view shaderName);
    static void Restore(Material& material, const Original& original);

    inline static std::string preSceneName;                   // that the originals belong to
    inline static std::map<std::string, Original> originals;  // by the material's name
    inline static std::vector<Ref<MeshRenderer>> sceneRenderers, skyRenderers;
};

}
