/*
 * Hides objects by their path below "root" and swaps the shaders of shared materials, both driven
 * by `maskSwitches`. ApplyChange is the entry point: it deals with a change of scene, stores the
 * new switches, masks the objects, collects the renderers and then changes the shaders.
 * `originals` remembers each simplified material's shader and render queue by the material's name,
 * so that a switch turned off can bring them back. MaskObject and ChangeShader read the shared
 * state, so the switches, the scene's name and the renderer lists must be up to date before they
 * run.
 */
#include "tools/profiling/scene_mask.h"

#include "app/app_facade.h"
#include "core/game_log.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/render_settings.h"
#include "host/render/renderer.h"
#include "host/scene/scenes.h"
#include "render/pipeline/static_render_manager.h"
#include "resources/resources_manager.h"

namespace Draxen
{

namespace
{

using enum SceneMask::Type;

constexpr std::string_view FlatShader = "Velmara Shaders/Util/SimpleColor";
constexpr std::string_view TransparentShader = "Velmara Shaders/Util/SimpleTransparent";
constexpr std::string_view OpenWorld = "01_ysd", Town = "02_town";

/// Below the scene's object "root".
constexpr struct {
    SceneMask::Type type;
    std::string_view path;
    std::string_view onlyInScene = {};
} groups[] = {{SMALL, "root/model/small"},
              {TREE, "root/model/tree"},
              {GRASS, "root/model/grass"},
              {STONE, "root/model/stone"},
              {TERRAIN, "root/model/terrain"},
              {EFFECT, "root/effect"},
              {BUILDING, "root/model/build"},
              {WATER, "root/water"},
              {SMALL, "root/symbol", OpenWorld},
              {SMALL, "root/base", OpenWorld},
              {TREE, "root/model/tou_ying_tree", Town}};

// One type may have several rows, as WATER_SHADER does, and ChangeShader works through all of
// them. SKY_SHADER has none because ChangeSky handles it.
constexpr struct {
    SceneMask::Type type;
    std::string_view inShaderName, replacement;
} shaderCategories[] = {{SCENE_PBR_SHADER, "ScenePBR", FlatShader},
                        {WATER_SHADER, "FastOcean/Standard", TransparentShader},
                        {WATER_SHADER, "LandscapeWater", TransparentShader},
                        {WATER_SHADER, "SceneRiverFoam", TransparentShader},
                        {TERRAIN_SHADER, "Terrain", FlatShader},
                        {MOON_SHADER, "Moon", TransparentShader},
                        {CLOUD_SHADER, "Cloud", TransparentShader},
                        {STARRY_SHADER, "Starry", TransparentShader}};

std::vector<Ref<GameObject>> SceneRoots()
{
    std::vector<Ref<GameObject>> roots;
    Scenes::active().Roots(roots);
    return roots;
}

// A null shader matches nothing, so callers needn't test for it.
bool IsNamed(const Ref<Shader>& shader, std::string_view part)
{
    return shader && shader->NameContains(part);
}

}

void SceneMask::ApplyChange(const Switches& values)
{
    if (preSceneName != AppFacade::resManager->sceneName) {
        // The order matters here: cleared switches send ChangeShader into its restoring branch,
        // which still needs the old scene's `originals` and the `skyRenderers` of the last apply.
        // Only then can the originals be dropped. On the first apply the lists are empty and
        // nothing is restored.
        maskSwitches = {};
        for (const Type type : {MOON_SHADER, CLOUD_SHADER, STARRY_SHADER}) ChangeShader(type);  // the weather outlives a scene
        originals.clear();
        preSceneName = AppFacade::resManager->sceneName;
    }
    if (AppFacade::staticRenderMgr) AppFacade::staticRenderMgr->BackToNormalState();
    // Set before the loops, since MaskObject and ChangeShader look at `maskSwitches` and not at
    // the argument.
    maskSwitches = values;
    for (int type = SMALL; type <= WATER; ++type) MaskObject(Type(type));
    // ChangeShader walks these lists, so they are filled again before the first shader changes.
    CollectRenderers();
    for (int type = SCENE_PBR_SHADER; type < TypeCount; ++type) ChangeShader(Type(type));
}

void SceneMask::MaskObject(Type type)
{
    if (type < SMALL || type > WATER) return GameLog::Error("SceneMask: Non-supported type!");
    const std::vector<Ref<GameObject>> roots = SceneRoots();
    const auto root = std::ranges::find_if(roots, [](const Ref<GameObject>& object) { return object->name == "root"; });
    if (root == roots.end()) return;
    for (const auto& group : groups) {
        // An empty `onlyInScene` means every scene. "root/base", for example, is touched only
        // while the scene is "01_ysd".
        if (group.type != type || (!group.onlyInScene.empty() && group.onlyInScene != preSceneName)) continue;
        // A ticked switch hides the node and a cleared one shows it again; a path that the scene
        // lacks is skipped.
        if (const Ref<Transform> node = (*root)->transform().Find(group.path)) node->gameObject().SetActive(!maskSwitches[type]);
    }
}

void SceneMask::CollectRenderers()
{
    sceneRenderers.clear();
    for (const Ref<GameObject>& root : SceneRoots())
        root->Visit(false, [](GameObject& object) { object.AddComponentsTo(sceneRenderers); });

    skyRenderers.clear();
    const Ref<GameObject> weather = GameObject::Find("/_WeatherSystem");
    // Without a weather object the sky list stays empty, and the moon, cloud and starry types
    // change nothing.
    if (!weather) return;
    for (const Transform* child : weather->transform().children()) {
        if (child->NameContains("moon") || child->NameContains("cloud") || child->NameContains("starry"))
            skyRenderers.push_back(child->gameObject().InChildren<MeshRenderer>());
    }
}

void SceneMask::ChangeShader(Type type)
{
    if (type == SKY_SHADER) return ChangeSky();
    for (const auto& category : shaderCategories) {
        if (category.type != type) continue;
        // Types above SKY_SHADER belong to the weather object and use its own list; those below it
        // use the scene's renderers.
        for (const Ref<MeshRenderer>& renderer : type > SKY_SHADER ? skyRenderers : sceneRenderers) {
            const Ref<Material> material = renderer ? renderer->sharedMaterial() : nullptr;
            if (!material) continue;
            const auto original = originals.find(material->name);
            if (maskSwitches[type]) {
                // Renderers can share a material. The second one to reach it finds the
                // replacement, whose name no longer holds the category's part, and leaves it
                // alone.
                if (IsNamed(material->shader(), category.inShaderName)) Simplify(*material, category.replacement);
            } else if (original != originals.end() && IsNamed(original->second.shader, category.inShaderName)) {
                Restore(*material, original->second);
            }
        }
    }
}

void SceneMask::ChangeSky()
{
    const Ref<Material> sky = RenderSettings::skyMaterial;
    // The sky is changed in these two scenes only, and whatever shader it has, with no test of the
    // shader's name.
    if (!sky || (preSceneName != OpenWorld && preSceneName != Town)) return;
    if (maskSwitches[SKY_SHADER])
        Simplify(*sky, FlatShader);
    else if (const auto original = originals.find(sky->name); original != originals.end())
        Restore(*sky, original->second);
}

void SceneMask::Simplify(Material& material, std::string_view shaderName)
{
    // try_emplace keeps the first entry. When the sky is simplified by two applies in a row, the
    // second would otherwise store the flat shader as the original.
    const Original& original =
        originals.try_emplace(material.name, Original{material.shader(), material.renderQueue()}).first->second;
    // The resources manager is asked first; Shader::Find is the fallback when it returns nothing.
    const Ref<Shader> loaded = AppFacade::resManager->GetShaderByName(shaderName);
    material.SetShader((loaded ? loaded : Shader::Find(shaderName)).Get());
    material.SetRenderQueue(original.renderQueue);  // or the new shader would bring its own
}

void SceneMask::Restore(Material& material, const Original& original)
{
    material.SetShader(original.shader.Get());
    material.SetRenderQueue(original.renderQueue);
}

}
