/*
 * Turns the materials of one scene object into the flat arrays that the ray tracing plug-in takes.
 * SendObjectMaterialsToNative walks the sub-meshes, finds the configuration entry for each
 * material's shader, and sends a shader type, a list of textures and a list of floats. The
 * configuration names what to send and in which order. A name is looked up in the material, in a
 * table of special readers, or in both. A vector or float that neither supplies is still sent, as
 * a marker value, so the positions in the array stay fixed.
 */
#include "character/lighting/character_light_controller.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/materials/shader_globals.h"
#include "host/render/render_settings.h"
#include "host/render/skinned_mesh_renderer.h"
#include "host/render/textures/cubemap.h"
#include "render/quality/ray_tracing/huawei_rt_core.h"
#include "render/quality/ray_tracing/huawei_rt_core_plugin.h"
#include "render/quality/ray_tracing/rt_core_config.h"
#include "weather/weather_context.h"
#include "world/lightmaps/lightmap_utils.h"

namespace Huawei
{

using namespace Draxen;
using Native = HuaweiRTCorePlugin;

namespace
{

// Marks a number that could not be found. It takes up the slot of the missing value, so the values
// after it keep their positions.
constexpr float NoValue = -1000000;
constexpr Vector4 NoVector{NoValue, NoValue, NoValue, NoValue};

// Holds references only, so it must not outlive the renderer and the material.
// SendObjectMaterialsToNative makes a new one for each sub-mesh.
struct Surface {
    const Renderer& renderer;
    const Material& material;
};

/// A name by which the configuration asks for something that is no property of the material.
template <class T>
struct Special {
    std::string_view name;
    // A plain function pointer, so a lambda in the tables below can't capture anything; whatever
    // it needs must come through the Surface or from global state.
    T (*read)(const Surface&);
};

// Reads a shader global only once the character light controller is ready; before that the result
// is NoVector rather than whatever the global holds.
Vector4 LitGlobal(const char* name)
{
    return CharacterLightController::ready() ? ShaderGlobals::GetVector(name) : NoVector;
}

Vector4 CharacterLightColor(const Surface&)
{
    if (!CharacterLightController::ready()) return NoVector;
    const Color color = CharacterLightController::instance().GetLightColor();
    return {color.r, color.g, color.b, color.a};
}

// Packs the tiling of the decal texture into one vector, scale in x and y, offset in z and w. A
// scale of (2, 3) with an offset of (0.5, 0) gives (2, 3, 0.5, 0).
Vector4 DecalPlacement(const Surface& s)
{
    const Vector2 scale = s.material.GetTextureScale("_DecalTex"), offset = s.material.GetTextureOffset("_DecalTex");
    return {scale.x, scale.y, offset.x, offset.y};
}

// The template argument is a pointer to a member of Lightmap, so one body serves both the colour
// and the direction texture. An index without lightmap data gives null, which TexturesOf turns
// into an empty description.
template <Ref<Texture> Lightmap::* part>
Ref<Texture> OfLightmap(const Surface& s)
{
    const Lightmap* lightmap = LightmapUtils::GetLightMapData(s.renderer.lightmapIndex);
    return lightmap ? lightmap->*part : nullptr;
}

// Used for names in vectorPropertyNames that the material doesn't have. The strings must match the
// configuration exactly, including their case.
constexpr Special<Vector4> specialVectors[] = {
    {"spec_LightMapOffset", [](const Surface& s) { return s.renderer.lightmapScaleOffset; }},
    {"spec_LightmapColorDirScaleOffset", [](const Surface& s) { return s.renderer.lightmapColorDir; }},
    {"spec_CharacterLightDir", [](const Surface&) { return LitGlobal("_CharacterLightDir"); }},
    {"spec_CharacterShadowDir", [](const Surface&) { return LitGlobal("_CharacterShadowDir"); }},
    {"spec_CharacterGlobalParams", [](const Surface&) { return ShaderGlobals::GetVector("_CharacterGlobalParams"); }},
    {"spec_DecalTexST", DecalPlacement},
};

// Kept apart from the vectors because FactorsOf searches each table only for its own list: a
// colour name placed in vectorPropertyNames isn't found here and yields NoVector.
constexpr Special<Vector4> specialColors[] = {
    {"spec_CharacterLightColor", CharacterLightColor},
    {"spec_CharacterAmbient", [](const Surface&) { return ShaderGlobals::GetVector("_CharacterAmbient"); }},
    {"spec_CharacterSkinColorScale", [](const Surface&) { return ShaderGlobals::GetVector("_CharacterSkinColorScale"); }},
    {"spec_MainColor", [](const Surface&) { return Vector4::One; }},
    {"spec_AmbientColor", [](const Surface&) { return ShaderGlobals::GetVector("_AmbientColor"); }},
};

// The lightmap setting is reduced to a switch at one half: a nightLightmap of 0.49 is sent as 0,
// and 0.5 as 1.
constexpr Special<float> specialFloats[] = {
    {"spec_OutputAlpha", [](const Surface&) { return ShaderGlobals::GetFloat("_OutputAlpha"); }},
    {"spec_LightmapConfig", [](const Surface&) { return Weather::WeatherContext::nightLightmap < 0.5f ? 0.0f : 1.0f; }},
};

// These readers take precedence over the material's own properties, unlike the vectors, colours
// and floats. So "_ReflectionCube" is taken from the render settings even if the material has a
// property of that name.
constexpr Special<Ref<Texture>> specialTextures[] = {
    {"_Cube", [](const Surface& s) { return s.material.GetTexture("_Cube"); }},
    {"spec_LightMapLightTex", OfLightmap<&Lightmap::color>},
    {"spec_LightMapDirTex", OfLightmap<&Lightmap::direction>},
    {"spec_sssTex", [](const Surface&) { return ShaderGlobals::GetTexture("_SSSTex"); }},
    {"_ReflectionCube", [](const Surface&) { return RenderSettings::customReflection; }},
};

// Searches the table from the front and calls the reader only on a match. A name that isn't listed
// gives the fallback of the caller.
template <class T, size_t N>
T ReadSpecial(const Special<T> (&specials)[N], std::string_view name, const Surface& surface, T otherwise)
{
    const auto special = std::ranges::find(specials, name, &Special<T>::name);
    return special == std::end(specials) ? otherwise : special->read(surface);
}

// Builds one array in a fixed order: vectors, colours, keywords, floats. Vectors and colours take
// four slots each, the others one. Two vectors, one colour, three keywords and two floats make 8 +
// 4 + 3 + 2 = 17 values. Changing the order of the steps or skipping a name would shift all that
// follows.
std::vector<float> FactorsOf(const Surface& surface, const RTMaterialInfo& info)
{
    const Material& material = surface.material;
    std::vector<float> factors;
    const auto addVectors = [&](const std::vector<std::string>& names, const auto& specials) {
        for (const std::string& name : names) {
            const Vector4 v =
                material.HasProperty(name) ? material.GetVector(name) : ReadSpecial(specials, name, surface, NoVector);
            factors.insert(factors.end(), {v.x, v.y, v.z, v.w});
        }
    };
    addVectors(info.vectorPropertyNames, specialVectors);
    addVectors(info.colorPropertyNames, specialColors);
    for (const std::string& name : info.keywordEnabledNames) factors.push_back(material.IsKeywordEnabled(name) ? 1 : 0);
    for (const std::string& name : info.floatPropertyNames)
        factors.push_back(material.HasProperty(name) ? material.GetFloat(name)
                                                     : ReadSpecial(specialFloats, name, surface, NoValue));
    return factors;
}

// Gives exactly one description for each configured name, in the configured order, so an index in
// the result is also an index in texPropertyNames.
std::vector<TextureDesc> TexturesOf(const Surface& surface, const RTMaterialInfo& info, int id)
{
    std::vector<TextureDesc> descs;
    for (const std::string& name : info.texPropertyNames) {
        const Ref<Texture> own = surface.material.HasProperty(name) ? surface.material.GetTexture(name) : nullptr;
        // The material's texture is only the fallback here. If a special reader exists and returns
        // null, the result is null even when the material has a texture of its own.
        const Ref<Texture> texture = ReadSpecial(specialTextures, name, surface, own);
        TextureDesc& desc = descs.emplace_back();
        // The description added above stays in the list with its zero defaults, which keeps the
        // slot of the missing texture.
        if (!texture) continue;
        desc = {.tid = static_cast<uint32_t>(texture.Id()),
                .type = texture.As<Cubemap>() ? TexShape::Cube : TexShape::Tex2D,
                .width = texture->width(),
                .height = texture->height(),
                .objId = id,
                .handle = texture->NativeHandle()};
    }
    return descs;
}

// The configuration is keyed by the last part of the shader's name, so "A/B/Wall" is looked up as
// "Wall". Without a slash, rfind gives npos, and npos + 1 wraps to 0, so the whole name is used.
const RTMaterialInfo* InfoOf(const Ref<Material>& material)
{
    if (!material || !material->shader()) return nullptr;
    const std::string& path = material->shader()->name;
    return RTCoreConfig::MaterialNames.Find(path.substr(path.rfind('/') + 1));
}

}

// Sends nothing for an object without a renderer or mesh, or for one that isn't in the BVH, such
// as an object that is only reflectable. The materials must hold a list, since it is dereferenced
// without a test; RTObject::Validate checks for that.
void HuaweiRTCore::SendObjectMaterialsToNative(const RTObject& object, int id)
{
    const Native::ScopedTrace trace("SendObjectMaterialsToNative");
    const Renderer* renderer = object.skinnedMeshRenderer ? object.skinnedMeshRenderer.Get() : object.meshRenderer.Get();
    if (!renderer || !object.mesh || !IsBVHObject(*object.obj)) return;

    const std::vector<Ref<Material>>& materials = *object.materials;
    // Stops at the shorter of the two lists: three sub-meshes with two materials send two. ssize
    // is signed, so it compares correctly with the int index.
    for (int subMesh = 0; subMesh < object.mesh->subMeshCount() && subMesh < std::ssize(materials); ++subMesh) {
        const RTMaterialInfo* info = InfoOf(materials[subMesh]);
        if (!info) return;  // the later sub-meshes get nothing either
        const Surface surface{*renderer, *materials[subMesh]};
        Native::SendMaterialShaderTypeToNative(static_cast<int>(info->shaderType), id, subMesh);
        // Kept in a local so that the array stays alive until the call that reads it has returned.
        const std::vector<TextureDesc> textures = TexturesOf(surface, *info, id);
        Native::SendMaterialTexturesToNative(static_cast<int>(textures.size()), textures.data(), id, subMesh);
        const std::vector<float> factors = FactorsOf(surface, *info);
        Native::SendMaterialFactorsToNative(static_cast<int>(factors.size()), factors.data(), id, subMesh);
    }
}

}
