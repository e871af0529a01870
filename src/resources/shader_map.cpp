/*
 * Answers which bundle brings a shader, and which shaders and variants a bundle path has. Init
 * builds the lookup tables from the two saved lists, and the queries read only those tables, so
 * they find nothing until it has run. Levels are turned into variants in one place,
 * ConvertLevelToVariant.
 */
#include "resources/shader_map.h"

#include "host/object/describe.h"

namespace Draxen::Loader::Shader
{

void ShaderMap::Init()
{
    for (const ShaderItem& item : shaders) {
        // The tables point into the shaders vector, so it must not grow, shrink or be reordered
        // afterwards. try_emplace keeps the first item when a name, or a variant of one path,
        // comes twice.
        shaderMap.try_emplace(item.shaderName, &item);
        bundlePathMap[item.shaderPath].try_emplace(item.variant, &item);
    }
    for (const std::string& name : noCacheShaders) {
        // Needs the loop above to have filled shaderMap; unknown names are skipped. The path has
        // no variant ending, so one such shader marks all variants of its bundle.
        if (const ShaderItem* item = GetShaderItem(name)) noCacheBundles.insert(item->shaderPath);
    }
}

const ShaderItem* ShaderMap::GetShaderItem(std::string_view name) const
{
    const auto found = shaderMap.find(name);
    return found == shaderMap.end() ? nullptr : found->second;
}

std::string ShaderMap::GetShaderPathByName(std::string_view name) const
{
    const ShaderItem* item = GetShaderItem(name);
    return item ? item->shaderPath : "";
}

ShaderItem::ShaderVariant ShaderMap::ConvertLevelToVariant(int shaderLevel)
{
    // Any level other than 1 and 2 means Normal: level 3 gives Normal, whose own enum value is 0,
    // so a cast wouldn't do.
    return shaderLevel == 1 ? ShaderVariant::Low : shaderLevel == 2 ? ShaderVariant::Mobile : ShaderVariant::Normal;
}

const ShaderItem* ShaderMap::GetShaderItemByBundlePath(std::string_view bundlePath, int shaderLevel) const
{
    const auto bundle = bundlePathMap.find(bundlePath);
    if (bundle == bundlePathMap.end()) return nullptr;
    const auto item = bundle->second.find(ConvertLevelToVariant(shaderLevel));
    return item == bundle->second.end() ? nullptr : item->second;
}

std::string ShaderMap::GetShaderName(std::string_view bundlePath, int shaderLevel) const
{
    const ShaderItem* item = GetShaderItemByBundlePath(bundlePath, shaderLevel);
    return item ? item->shaderName : "";
}

bool ShaderMap::ContainsBundle(std::string_view bundlePath, int shaderLevel) const
{
    return GetShaderItemByBundlePath(bundlePath, shaderLevel) != nullptr;
}

bool ShaderMap::IsManualUnload(std::string_view bundlePath) const
{
    return noCacheBundles.contains(bundlePath);
}

void ShaderItem::Describe(TypeBuilder<ShaderItem>& t)
{
    t.Name("Draxen.Loader.Shader.ShaderItem");
    t.Saved<Access::None>("shaderName", &ShaderItem::shaderName);
    t.Saved<Access::None>("shaderPath", &ShaderItem::shaderPath);
    t.Saved<Access::None>("variant", &ShaderItem::variant);
}

void ShaderMap::Describe(TypeBuilder<ShaderMap>& t)
{
    t.Name("Draxen.Loader.Shader.ShaderMap").Base<DataAsset>();
    t.Saved<Access::None>("shaders", &ShaderMap::shaders);
    t.Saved<Access::None>("noCacheShaders", &ShaderMap::noCacheShaders);
}

static const Registered<ShaderItem, ShaderMap> registered;

}
