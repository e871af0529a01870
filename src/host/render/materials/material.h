#pragma once

#include "host/object/data_asset.h"
#include "host/render/materials/keywords.h"
#include "host/render/materials/property_values.h"

namespace host
{

class Shader;

/// A shader with the values and switches it is drawn with.
class Material : public Named, public PropertyValues, public CopiedAsset
{
public:
    Material() = default;
    explicit Material(Shader* shader);
    Material(const Material& other);

    bool enableInstancing = false;

    Ref<Shader> shader() const { return shader_; }
    /// Values and keywords stay; the material's own queue goes with the old shader.
    void SetShader(Shader* shader);
    int renderQueue() const;         // the shader's while the material has none of its own
    void SetRenderQueue(int queue);  // -1: as the shader

    int passCount() const;
    int FindPass(std::string_view nameOrTag) const;  // -1 when missing
    void SetShaderPassEnabled(std::string_view nameOrTag, bool enabled);
    bool IsShaderPassEnabled(std::string_view nameOrTag) const;
    bool IsPassEnabled(int pass) const;
    /// Makes it the material of `Graphics::DrawMeshNow` and `Immediate`. False when there is no such pass.
    bool SetPass(int pass);

    bool HasProperty(PropertyKey key) const;  // the shader has it, whether or not there is a value

    void EnableKeyword(std::string_view keyword) { SetKeyword(keyword, true); }
    void DisableKeyword(std::string_view keyword) { SetKeyword(keyword, false); }
    bool IsKeywordEnabled(std::string_view keyword) const { return keywords_.Has(keyword); }
    const Keywords& keywords() const { return keywords_; }
    std::vector<std::string> shaderKeywords() const;
    void SetShaderKeywords(const std::vector<std::string>& keywords);

    // All but the name and the shader: a material used before becomes like a fresh copy, or like a new one.
    void CopyPropertiesFrom(const Material& other);
    void ClearSavedProperties();

    Color color() const { return GetColor("_Color"); }
    void SetMainColor(const Color& color) { SetColor("_Color", color); }
    Ref<Texture> mainTexture() const { return GetTexture("_MainTex"); }
    void SetMainTexture(Texture* texture) { SetTexture("_MainTex", texture); }

    void CopyContent(const Object& source) override { PropertyValues::operator=(static_cast<const Material&>(source)); }
    static void Describe(TypeBuilder<Material>& t);

protected:
    void OnCreated() override { SortLoaded(); }
    const ShaderProperty* Declared(PropertyId id) const override;

private:
    void SetKeyword(std::string_view keyword, bool on);

    Ref<Shader> shader_;
    int ownQueue = -1;
    Keywords keywords_;
    std::vector<std::string> disabledPasses;
};

}
