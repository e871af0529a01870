/*
 * Translates between the paths of shader sources, the names of shaders and those of their bundles,
 * and gathers the shaders into a map. One table drives it: a variant shows as a folder in a source
 * path, as a prefix in a shader's name and as an ending in a bundle's name. The bundles of all
 * variants share one folder. Add is called for each shader first, then ToShaderMap.
 */
#include "resources/pack/shader_list.h"

#include "host/object/no_case.h"
#include "resources/pack_const.h"
#include "resources/shader_map.h"

#include <algorithm>

namespace Draxen::Pack
{

namespace
{

using ShaderVariant = Loader::Shader::ShaderItem::ShaderVariant;

struct Variant {
    std::string_view sourceFolder, namePrefix, ending;
    ShaderVariant number;
};
// The normal variant has to stay last: its empty prefix fits each name, so before the others it
// would hide them.
constexpr Variant Variants[] = {{"shader/shaders_mobile/", "Mobile/", PackConst::MOBILE_SUFFIX, ShaderVariant::Mobile},
                                {"shader/shaders_low/", "Low/", PackConst::LOW_SUFFIX, ShaderVariant::Low},
                                {"shader/shaders/", "", PackConst::NORMAL_SUFFIX, ShaderVariant::Normal}};
constexpr std::string_view BundleFolder = "shader/shaders/";

const Variant* ByEnding(std::string_view bundleName)
{
    const auto found = std::ranges::find_if(Variants, [&](const Variant& each) { return bundleName.ends_with(each.ending); });
    // Null stands for a bundle that isn't a shader's. The folder has to fit as well as the ending.
    return bundleName.starts_with(BundleFolder) && found != std::end(Variants) ? found : nullptr;
}

std::string BundleName(std::string_view base, const Variant& variant)
{
    return std::string(BundleFolder).append(base).append(variant.ending);
}

}

std::string ShaderList::BundleOfSource(std::string_view path)
{
    const std::string_view ending = PackConst::SHADER_EXT;
    for (const Variant& variant : Variants) {
        if (!path.starts_with(variant.sourceFolder) || !path.ends_with(ending)) continue;
        // From "shader/shaders_low/water/lake" plus the extension, "water/lake" is left, which
        // gets the common folder and the low ending. Other paths come back unchanged.
        path.remove_prefix(variant.sourceFolder.size());
        path.remove_suffix(ending.size());
        return BundleName(path, variant);
    }
    return std::string(path);
}

std::string ShaderList::BundleOfShader(std::string_view shaderName)
{
    // The search can't fail, as the empty prefix fits in the end, so its result may be used
    // unchecked.
    const auto& variant = *std::ranges::find_if(Variants, [&](auto& each) { return shaderName.starts_with(each.namePrefix); });
    // "Mobile/Water/Lake" becomes "water/lake" with the mobile ending. Names are lowered here, but
    // source paths keep their case.
    return BundleName(NoCase::Lower(shaderName.substr(variant.namePrefix.size())), variant);
}

std::string ShaderList::CommonName(std::string_view bundleName)
{
    const Variant* variant = ByEnding(bundleName);
    if (!variant) return std::string(bundleName);
    // The variants of a shader thus get one name, that of the normal bundle.
    return std::string(bundleName.substr(0, bundleName.size() - variant->ending.size())) + PackConst::NORMAL_SUFFIX;
}

void ShaderList::Add(std::string_view bundleName, std::string_view shaderName)
{
    const Variant* variant = ByEnding(bundleName);
    if (!variant) return;
    // The path keeps the folder but loses the ending, so variants share it and differ by their
    // number.
    const std::string_view base = bundleName.substr(0, bundleName.size() - variant->ending.size());
    shaders.Add(
        Json::Object({{"shaderName", shaderName}, {"shaderPath", base}, {"variant", static_cast<int32_t>(variant->number)}}));
}

Json ShaderList::ToShaderMap()
{
    // The gathered shaders are moved out, so this is for one call, after the last Add.
    return Json::Object({{"id", 1},
                         {"type", "Draxen.Loader.Shader.ShaderMap"},
                         {"names", Json::List({PackConst::SHADER_MAP_FILE_NAME, PackConst::SHADER_MAP_BUNDLE})},
                         {"shaders", std::move(shaders)}});
}

}
