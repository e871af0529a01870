#pragma once

#include "host/object/object.h"
#include "host/render/materials/property_values.h"

namespace host
{

struct ShaderProperty {
    std::string name;
    float number = 0;  // what it is without a value
    Vector4 vector;
    std::string texture;  // "white", "black", "gray" or "bump": seen by the device only

    static void Describe(TypeBuilder<ShaderProperty>& t);
};

struct ShaderPass {
    std::string name;
    std::string tag;  // when the pass is drawn, such as "ForwardBase"

    bool Is(std::string_view text) const { return name == text || tag == text; }
    static void Describe(TypeBuilder<ShaderPass>& t);
};

/// What the client may know of a shader. How it draws is the device's business.
class Shader : public Named
{
public:
    int renderQueue = 2000;
    std::vector<ShaderPass> passes;
    std::vector<ShaderProperty> properties;
    std::vector<std::string> keywords;

    int passCount() const { return static_cast<int>(passes.size()); }
    int FindPass(std::string_view nameOrTag) const;  // -1 when missing
    /// True for those that every camera draws.
    bool IsForward(int pass) const { return pass >= 32 || (forwardPasses >> pass & 1); }
    const ShaderProperty* FindProperty(PropertyId id) const;
    void GetTextureProperties(std::vector<PropertyId>& ids) const;

    static PropertyId PropertyToId(std::string_view name) { return PropertyKey(name).id; }

    /// One of the shaders built into the application; the others come with content.
    static Ref<Shader> Find(std::string_view name);
    static std::vector<Ref<Shader>> AllBuiltin();  // by name
    /// Adds built-in shaders, or replaces those of the same name: a JSON list in the form of builtin_shaders.cpp.
    static void AddBuiltin(std::string_view json);
    static void WarmUpAll() {}  // nothing needs to be compiled

    static void Describe(TypeBuilder<Shader>& t);

protected:
    void OnCreated() override;

private:
    uint32_t forwardPasses = 1;
    std::vector<std::pair<PropertyId, size_t>> byId;  // places in `properties`
};

/// Shaders with keywords that are to be made ready before they are needed.
class ShaderVariantCollection : public Named
{
public:
    /// False without a shader, and for what is there already.
    bool Add(const Shader* shader, int passType, std::span<const std::string> keywords);
    void Clear() { variants.clear(); }
    void WarmUp() { warmedUp += variantCount(); }

    int variantCount() const { return static_cast<int>(variants.size()); }
    inline static int warmedUp = 0;  // in all

    static void Describe(TypeBuilder<ShaderVariantCollection>& t);

private:
    std::vector<std::string> variants;
};

}
