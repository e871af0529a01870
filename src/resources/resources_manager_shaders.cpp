/*
 * Finds shaders by name at a quality level and picks the bundle variant that is opened for them.
 * GetShaderByName turns the name into a level through LevelOf, GetShaderByLevel turns the level
 * into prefixed names, and GetShaderInternal answers from shaderCache or loads through shaderMap.
 * OnLoadShaderBundle is the hook of the bundle manager and makes the same choice of level for
 * bundle paths. InitShaderMap has to succeed before shaders that aren't cached can be found, and
 * SetShaderQuality before the levels follow the families.
 */
#include "app/app_facade.h"
#include "core/engine/game_object_ex.h"
#include "core/game_log.h"
#include "core/putil.h"
#include "host/assets/asset_bundle.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/renderer.h"
#include "host/scene/layers.h"
#include "host/ui/image.h"
#include "render/quality/shader_quality.h"
#include "resources/bundles/asset_bundle_manager.h"
#include "resources/pack_const.h"
#include "resources/resources_manager.h"
#include "resources/shader_map.h"
#include "script/lua_table.h"

namespace Draxen::Manager
{

using Loader::Shader::ShaderMap;
using Pack::PackConst;
using Quality::ShaderQuality;

void ResourcesManager::InitShaderMap()
{
    // A map that failed to load stays null, so a later call tries again. The hook is installed
    // even then, and OnLoadShaderBundle gives names back unchanged while there is no map.
    if (shaderMap) return;
    shaderMap = LoadAsset<ShaderMap>(PackConst::SHADER_MAP_BUNDLE, PackConst::SHADER_MAP_FILE_NAME, LoadSessionKey::InvalidKey);
    if (shaderMap) shaderMap->Init();
    Load::AssetBundles::AssetBundleManager::OnLoadShaderBundle = Call(this, &ResourcesManager::OnLoadShaderBundle);
}

void ResourcesManager::InitShaderBlobPath()
{
    AssetBundle::shaderBlobLoadFlag = 6;
    AssetBundle::shaderBlobVFSPath = PackConst::SHADER_BLOB_ABS_DIR;
    AssetBundle::shaderBlobNativePath = Utility::PUtil::persistentDataPath() + "/patch_res/" + PackConst::SHADER_BLOB_ABS_DIR;
    GameLog::Debug("InitShaderBlobPath {0} native {1} vfs {2}", AssetBundle::shaderBlobLoadFlag,
                   AssetBundle::shaderBlobNativePath, AssetBundle::shaderBlobVFSPath);
}

void ResourcesManager::SetShaderQuality(ShaderQuality* newQuality)
{
    // The first quality object that isn't null stays; later calls change nothing.
    if (!shaderQuality) shaderQuality = newQuality;
}

/// By the quality of its family. A shader of no family is always the lowest that there is.
int ResourcesManager::LevelOf(std::string_view shaderName) const
{
    static constexpr std::pair<std::string_view, int ShaderQuality::*> families[] = {
        {"Effect/", &ShaderQuality::effectMatQuality},
        {"Velmara Shaders/Tree/", &ShaderQuality::grassMatQuality},
        {"Velmara Shaders/SceneProp/", &ShaderQuality::sceneMatQuality},
        {"Velmara Shaders/Terrain/", &ShaderQuality::sceneMatQuality},
        {"Velmara Shaders/Character/", &ShaderQuality::characterMatQuality},
        {"PostProcessing/", &ShaderQuality::postFXMatQuality}};
    // The part may stand anywhere in the name, so "Effect/Glow" and "Mobile/Effect/Glow" both take
    // effectMatQuality. The first match in the table's order wins. shaderQuality must be set,
    // which both callers check.
    for (const auto& [part, quality] : families) {
        if (shaderName.find(part) != std::string_view::npos) return *shaderQuality.*quality;
    }
    return SHADER_LEVEL_LOW;
}

Ref<Shader> ResourcesManager::GetShaderByName(std::string_view shaderName)
{
    int level = SHADER_LEVEL_LOW;
    if (resConfigLevel != ResConfigLevel::Low) {
        if (!shaderQuality) GameLog::Error("Load shader error, QualityManager is null");
        level = shaderQuality ? LevelOf(shaderName) : SHADER_LEVEL_NORMAL;
    }
    const Ref<Shader> shader = GetShaderByLevel(shaderName, level);
    // The low pass tries the most names, so it serves as the last resort. For "X" at the mobile
    // level, "Mobile/X" and "X" are tried first; if both are missing, the low pass begins with
    // "Low/X".
    return shader || level == SHADER_LEVEL_LOW ? shader : GetShaderByLevel(shaderName, SHADER_LEVEL_LOW);
}

Ref<Shader> ResourcesManager::LoadShader(std::string_view name)
{
    return AppFacade::resManager ? AppFacade::resManager->GetShaderByName(name) : nullptr;
}

Ref<Shader> ResourcesManager::GetShaderByLevel(std::string_view name, int level)
{
    if (level <= SHADER_LEVEL_LOW) {
        if (const Ref<Shader> low = GetShaderInternal("Low/" + std::string(name))) return low;
    }
    if (level <= SHADER_LEVEL_MOBILE) {
        if (const Ref<Shader> mobile = GetShaderInternal("Mobile/" + std::string(name))) return mobile;
    }
    return GetShaderInternal(name);
}

Ref<Shader> ResourcesManager::GetShaderInternal(std::string_view shaderName)
{
    const auto cached = shaderCache.find(shaderName);
    // An entry whose shader is gone counts as missing, and a successful load below overwrites it.
    if (cached != shaderCache.end() && cached->second) return cached->second;
    const std::string bundle = shaderMap ? shaderMap->GetShaderPathByName(shaderName) : "";
    // A name that the map doesn't list fails without a log entry, because GetShaderByLevel probes
    // prefixed names that need not exist. Only a listed shader that can't be loaded is reported,
    // and as failures aren't cached, it is tried again at the next request.
    if (bundle.empty()) return nullptr;
    const Ref<Shader> shader = LoadAsset<Shader>(bundle, shaderName, LoadSessionKey::InvalidKey);
    if (shader)
        shaderCache[std::string(shaderName)] = shader;
    else
        GameLog::DevError("Load Shader Error, {0} at {1}", shaderName, bundle);
    return shader;
}

/// Returns the variant of a shader bundle that is to be opened, whichever was asked for.
std::string ResourcesManager::OnLoadShaderBundle(std::string_view assetBundleName, bool& manualUnload) const
{
    manualUnload = false;
    if (assetBundleName.empty()) GameLog::Error("OnLoadShaderBundle Error, assetBundleName is null");
    if (assetBundleName.empty() || !shaderMap) return std::string(assetBundleName);

    // Cuts the name at the last occurrence of the first suffix found, so the base is the path as
    // the map stores it. A suffix at position 0 is ignored, as it would leave an empty base.
    std::string_view base = assetBundleName;
    for (const std::string_view suffix : {PackConst::NORMAL_SUFFIX, PackConst::MOBILE_SUFFIX, PackConst::LOW_SUFFIX}) {
        const size_t at = assetBundleName.rfind(suffix);
        if (at == std::string_view::npos || at == 0) continue;
        base = assetBundleName.substr(0, at);
        break;
    }
    manualUnload = shaderMap->IsManualUnload(base);
    if (resConfigLevel == ResConfigLevel::Low) return FindBestMatchShaderBundlePath(base, SHADER_LEVEL_LOW);
    if (!shaderQuality) return FindBestMatchShaderBundlePath(base, SHADER_LEVEL_NORMAL);
    // The family is judged by the name of the normal variant, so a bundle without one in the map
    // ends in the error below and keeps the name that was asked for.
    const std::string shaderName = shaderMap->GetShaderName(base, SHADER_LEVEL_NORMAL);
    if (!shaderName.empty()) return FindBestMatchShaderBundlePath(base, LevelOf(shaderName));
    GameLog::Error("OnLoadShaderBundle Error, shader config error {0} baseName {1}", assetBundleName, base);
    return std::string(assetBundleName);
}

std::string ResourcesManager::FindBestMatchShaderBundlePath(std::string_view baseBundlePath, int bestLevel) const
{
    // bestLevel is the lowest level allowed, and the search goes up from there. For the low level
    // it is low, mobile, normal; for the mobile level a low variant is skipped even if it exists.
    // Normal is the answer when nothing else fits, without a check that the map lists it.
    const auto exists = [&](int level) { return bestLevel <= level && shaderMap->ContainsBundle(baseBundlePath, level); };
    const std::string base(baseBundlePath);
    if (exists(SHADER_LEVEL_LOW)) return base + PackConst::LOW_SUFFIX;
    return base + (exists(SHADER_LEVEL_MOBILE) ? PackConst::MOBILE_SUFFIX : PackConst::NORMAL_SUFFIX);
}

void ResourcesManager::ClearShaderCache(bool all)
{
    if (all || !shaderMap) return;
    // Keys hold the full name with any "Low/" or "Mobile/" prefix, so a prefixed shader is dropped
    // only if the list has it in that form.
    for (const std::string& name : shaderMap->noCacheShaders) shaderCache.erase(name);  // materials may still draw with it
}

std::string ResourcesManager::DumpShaderCache() const
{
    std::string text = Format("Shader Cache {0}\n", shaderCache.size());
    for (const auto& [name, shader] : shaderCache) text += name + " " + (shader ? shader->name : "") + "\n";
    return text + "\n";
}

void ResourcesManager::PreLoadAndCompileShader(const LuaTable* data)
{
    if (!data || data->Length() == 0) return;
    for (const Value& name : data->ToArray()) GetShaderByName(name.As<std::string>());
    Shader::WarmUpAll();
}

void ResourcesManager::PreLoadShader(const LuaTable* data, Transform* panel)
{
    if (shaderPreloaded || !data || data->Length() == 0) return;
    std::vector<Ref<Material>> materials;
    for (const Value& name : data->ToArray()) materials.push_back(New<Material>(GetShaderByName(name.As<std::string>()).Get()));

    Ref<Transform> preloader = panel->Find("shaderPreloader");
    if (!preloader) {
        preloader = &GameObject::Create("shaderPreloader")->transform();
        preloader->gameObject().layer = Layers::Index("UI");
        preloader->SetParent(panel);
    }
    GameObject& object = preloader->gameObject();
    GameObjectEx::GetOrAddComponent<Image>(object);
    object.rectTransform()->SetSizeDelta({1, 1});
    preloader->SetLocalScale(Vector3::One);
    preloader->SetPosition({});
    GameObjectEx::GetOrAddComponent<MeshRenderer>(object)->SetSharedMaterials(materials);
    // Set only after the work is done, so a call that was turned away for a missing or empty list
    // leaves a later one free to do it.
    shaderPreloaded = true;
}

}
