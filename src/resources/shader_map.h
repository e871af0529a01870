#pragma once

#include "core/names.h"
#include "host/object/data_asset.h"
#include "host/object/no_case.h"

#include <map>
#include <unordered_set>
#include <vector>

namespace Draxen::Loader::Shader
{

/// A shader and the bundle that brings it.
struct ShaderItem {
    enum class ShaderVariant : int { Normal, Low, Mobile };

    std::string shaderName;
    std::string shaderPath;  // of the bundle, without the ending of its variant
    ShaderVariant variant = ShaderVariant::Normal;

    static void Describe(TypeBuilder<ShaderItem>& t);
};

/// All shaders that come with content. Names and paths compare without regard to case.
class ShaderMap : public DataAsset
{
public:
    std::vector<ShaderItem> shaders;
    std::vector<std::string> noCacheShaders;  // given up when caches are cleared

    void Init();  // after the lists have been filled

    const ShaderItem* GetShaderItem(std::string_view name) const;  // these three answer none, or an empty text, when unknown
    std::string GetShaderPathByName(std::string_view name) const;
    std::string GetShaderName(std::string_view bundlePath, int shaderLevel) const;
    bool ContainsBundle(std::string_view bundlePath, int shaderLevel) const;
    bool IsManualUnload(std::string_view bundlePath) const;  // it brings a shader that isn't cached

    static void Describe(TypeBuilder<ShaderMap>& t);

private:
    using ShaderVariant = ShaderItem::ShaderVariant;

    static ShaderVariant ConvertLevelToVariant(int shaderLevel);
    const ShaderItem* GetShaderItemByBundlePath(std::string_view bundlePath, int shaderLevel) const;

    NoCaseMap<const ShaderItem*> shaderMap;  // the first of each name
    NoCaseMap<std::map<ShaderVariant, const ShaderItem*>> bundlePathMap;
    std::unordered_set<std::string, NoCase, NoCase> noCacheBundles;
};

}
