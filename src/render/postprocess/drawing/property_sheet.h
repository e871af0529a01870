#pragma once

#include "core/names.h"
#include "host/object/name_map.h"
#include "host/render/materials/material.h"

namespace Draxen::PostProcessing
{

/// What a pass is drawn with. The properties are copied with each draw; keywords count as they are when the buffer runs.
class PropertySheet
{
public:
    PropertyValues properties;
    Ref<Material> material;

    explicit PropertySheet(Ref<Material> material) : material(material) {}

    void EnableKeyword(std::string_view keyword) { material->EnableKeyword(keyword); }
    void DisableKeyword(std::string_view keyword) { material->DisableKeyword(keyword); }
    void ClearKeywords() { material->SetShaderKeywords({}); }
    void ClearProperty();
    void Release() { DestroyLater(material.Get()); }
};

/// Keeps one sheet for each shader.
class PropertySheetFactory : public Shared
{
public:
    // Both throw `std::invalid_argument` for a missing shader.
    PropertySheet& Get(std::string_view shaderName);
    PropertySheet& Get(Ref<Shader> shader);
    void Release();

private:
    NameMap<Ref<Shader>> shaders;  // a look-up in the resources manager would allocate strings
    std::unordered_map<Ref<Shader>, PropertySheet> sheets;
};

}
