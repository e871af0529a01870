/*
 * Gives each shader one material and one set of values, made at the first request and shared by
 * later ones. A name leads to the shader, and the shader to its sheet. The returned reference
 * outlasts the adding of other sheets, as `std::unordered_map` doesn't move its elements, but not
 * `Release`.
 */
#include "render/postprocess/drawing/property_sheet.h"

#include "core/text.h"
#include "host/object/hide_flags.h"
#include "host/render/materials/shader.h"
#include "render/postprocess/drawing/post_process_resources.h"

namespace Draxen::PostProcessing
{

void PropertySheet::ClearProperty()
{
    material->Clear();
    properties.Clear();
}

static std::invalid_argument InvalidShader(std::string_view name)
{
    return std::invalid_argument(Format("Invalid shader ({0})", name));
}

PropertySheet& PropertySheetFactory::Get(std::string_view shaderName)
{
    if (const auto known = shaders.find(shaderName); known != shaders.end() && known->second) return Get(known->second);
    const Ref<Shader> shader = PostProcessResources::LoadShader(shaderName);
    if (!shader) throw InvalidShader(shaderName);
    shaders[std::string(shaderName)] = shader;
    return Get(shader);
}

PropertySheet& PropertySheetFactory::Get(Ref<Shader> shader)
{
    if (!shader) throw InvalidShader({});
    if (const auto known = sheets.find(shader); known != sheets.end()) return known->second;

    // A shader that is gone leaves a null key. Its material would stay behind, so it is destroyed
    // here, whenever a new sheet is due.
    std::erase_if(sheets, [](const auto& entry) {
        if (!entry.first) DestroyLater(entry.second.material.Get());
        return !entry.first;
    });
    const Ref<Material> material = New<Material>(shader.Get());
    // `Hidden/PostProcessing/Bloom` becomes `PostProcess - Bloom`; without a slash, `npos + 1` is
    // 0 and the whole name stays.
    material->name = Format("PostProcess - {0}", shader->name.substr(shader->name.rfind('/') + 1));
    material->hideFlags = HideFlags::NotSaved;
    return sheets.try_emplace(shader, material).first->second;
}

void PropertySheetFactory::Release()
{
    for (auto& [shader, sheet] : sheets) sheet.Release();
    sheets.clear();
    shaders.clear();
}

}
