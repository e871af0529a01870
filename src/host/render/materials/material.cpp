/*
 * Ties a shader to the values, keywords, disabled passes and queue that a draw uses. Questions
 * about passes and properties go to the shader, and a material without one answers with 0, -1 or
 * false. Values live in the PropertyValues base, which calls back into Declared for the shader's
 * defaults when the material has no value of its own. Changes to the shader or keywords call
 * Changed, as the base does for values.
 */
#include "host/render/materials/material.h"

#include "host/render/immediate.h"
#include "host/render/materials/property_kind.h"
#include "host/render/materials/shader.h"
#include "host/render/textures/texture.h"

#include <algorithm>

namespace host
{

Material::Material(Shader* shader) : shader_(shader)
{
    if (shader) name = shader->name;
}

// CopiedAsset is not in the list, so that base starts out fresh in the copy. A member added to the
// class must be added here too.
Material::Material(const Material& other)
    : Named(other), PropertyValues(other), enableInstancing(other.enableInstancing), shader_(other.shader_),
      ownQueue(other.ownQueue), keywords_(other.keywords_), disabledPasses(other.disabledPasses)
{}

void Material::SetShader(Shader* shader)
{
    if (shader_ == Ref<Shader>(shader)) return;
    // A queue that was set before there was any shader survives the first one; replacing a shader
    // drops it.
    if (shader_) ownQueue = -1;
    shader_ = shader;
    Changed();
}

int Material::renderQueue() const
{
    // 0 is a queue of the material's own; a negative number hands the question to the shader.
    if (ownQueue >= 0) return ownQueue;
    const Shader* shader = shader_.Get();
    return shader ? shader->renderQueue : -1;
}

void Material::SetRenderQueue(int queue)
{
    // Anything below -1 becomes -1, so there is a single value for having no queue.
    ownQueue = std::max(queue, -1);
}

int Material::passCount() const
{
    const Shader* shader = shader_.Get();
    return shader ? shader->passCount() : 0;
}

int Material::FindPass(std::string_view nameOrTag) const
{
    const Shader* shader = shader_.Get();
    return shader ? shader->FindPass(nameOrTag) : -1;
}

void Material::SetShaderPassEnabled(std::string_view nameOrTag, bool enabled)
{
    // Each text is listed at most once, so enabling it again needs a single erase.
    const auto place = std::find(disabledPasses.begin(), disabledPasses.end(), nameOrTag);
    if (enabled && place != disabledPasses.end())
        disabledPasses.erase(place);
    else if (!enabled && place == disabledPasses.end())
        disabledPasses.emplace_back(nameOrTag);
}

bool Material::IsShaderPassEnabled(std::string_view nameOrTag) const
{
    // Compares the text with the list alone and never asks the shader, so a name that no pass has
    // counts as enabled.
    return std::find(disabledPasses.begin(), disabledPasses.end(), nameOrTag) == disabledPasses.end();
}

bool Material::IsPassEnabled(int pass) const
{
    const Shader* shader = shader_.Get();
    if (!shader || pass < 0 || pass >= shader->passCount()) return false;
    const ShaderPass& which = shader->passes[static_cast<size_t>(pass)];
    // Here the pass itself decides whether a disabled text means it, so one entry can switch off
    // several passes.
    return std::none_of(disabledPasses.begin(), disabledPasses.end(), [&](const std::string& off) { return which.Is(off); });
}

bool Material::SetPass(int pass)
{
    // Without a shader passCount is 0, so every index is refused. Whether the pass is disabled is
    // not asked here.
    if (pass < 0 || pass >= passCount()) return false;
    Immediate::Use(*this, pass);
    return true;
}

bool Material::HasProperty(PropertyKey key) const
{
    const Shader* shader = shader_.Get();
    // Asks the shader directly and not through Declared, so the stand-by value for _ST names does
    // not count as a property.
    return shader && shader->FindProperty(key.id);
}

const ShaderProperty* Material::Declared(PropertyId id) const
{
    const Shader* shader = shader_.Get();
    const ShaderProperty* declared = shader ? shader->FindProperty(id) : nullptr;
    // Lets a partly given vector be completed: setting x of an unset _MainTex_ST to 2, with NaN
    // for the rest, gives (2, 1, 0, 0). A declaration by the shader comes first.
    static const ShaderProperty& whole = *new ShaderProperty{.vector = {1, 1, 0, 0}};  // the scale and offset of a texture
    return !declared && PropertyName(id).ends_with("_ST") ? &whole : declared;
}

void Material::SetKeyword(std::string_view keyword, bool on)
{
    if (keywords_.Set(keyword, on)) Changed();
}

std::vector<std::string> Material::shaderKeywords() const
{
    const auto names = keywords_.names();
    return {names.begin(), names.end()};
}

void Material::SetShaderKeywords(const std::vector<std::string>& keywords)
{
    // The list replaces the whole set; repeated and empty texts add nothing.
    keywords_.Clear();
    for (const std::string& keyword : keywords) keywords_.Set(keyword, true);
    Changed();
}

void Material::CopyPropertiesFrom(const Material& other)
{
    // The base assignment brings textures, buffers and arrays along with the numbers.
    PropertyValues::operator=(other);
    keywords_ = other.keywords_;
    ownQueue = other.ownQueue;
    disabledPasses = other.disabledPasses;
    enableInstancing = other.enableInstancing;
}

void Material::ClearSavedProperties()
{
    Clear();
    keywords_.Clear();
    ownQueue = -1;
    disabledPasses.clear();
    enableInstancing = false;
    // Clear calls Changed only if there were values, so this call covers a material that had just
    // keywords or switches to lose.
    Changed();
}

void Material::Describe(TypeBuilder<Material>& t)
{
    t.Name("Host.Material").Base<Named>();
    // Goes through the accessors, so a shader set by this route follows the rules of SetShader.
    t.SavedProperty("shader", &Material::shader, &Material::SetShader);
    // Saves the material's own number, -1 included, whereas the renderQueue property below answers
    // with the shader's when there is none.
    t.Saved<Access::None>("queue", &Material::ownQueue);
    t.SavedProperty("shaderKeywords", &Material::shaderKeywords, &Material::SetShaderKeywords);
    t.Saved<Access::None>("disabledPasses", &Material::disabledPasses);
    // These lists are saved as they stand; OnCreated sorts them by the ids of the present run.
    t.Saved<Access::None>("floats", &Material::floats);
    t.Saved<Access::None>("vectors", &Material::vectors);
    t.Saved<Access::None>("textures", &Material::textures);
    t.Saved("enableInstancing", &Material::enableInstancing);

    t.Constructor<Shader*>();
    t.Property("renderQueue", &Material::renderQueue, &Material::SetRenderQueue);
    t.Property("passCount", &Material::passCount, nullptr);
    t.Property("color", &Material::color, &Material::SetMainColor);
    t.Property("mainTexture", &Material::mainTexture, &Material::SetMainTexture);
    t.Method("FindPass", &Material::FindPass);
    t.Method("SetShaderPassEnabled", &Material::SetShaderPassEnabled);
    t.Method("GetShaderPassEnabled", &Material::IsShaderPassEnabled);
    t.Method("HasProperty", &Material::HasProperty);
    t.Method("EnableKeyword", &Material::EnableKeyword);
    t.Method("DisableKeyword", &Material::DisableKeyword);
    t.Method("IsKeywordEnabled", &Material::IsKeywordEnabled);
    t.Method("CopyPropertiesFromMaterial", &Material::CopyPropertiesFrom);
    t.Method("SetTextureScale", &Material::SetTextureScale);
    t.Method("SetTextureOffset", &Material::SetTextureOffset);
    t.Method("GetTextureScale", &Material::GetTextureScale);
    t.Method("GetTextureOffset", &Material::GetTextureOffset);
    DescribeValues(t);
}

static const Registered<Material> registered;

}
