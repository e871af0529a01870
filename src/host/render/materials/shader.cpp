/*
 * Builds shaders from JSON descriptions, keeps them in one table by name, and answers questions
 * about their passes and properties. Find, AllBuiltin and AddBuiltin go through Builtin::Get,
 * whose first call reads the built-in list. A description may start from a copy of an earlier
 * shader and then add to it or override it. OnCreated derives the id index and the forward pass
 * bits from the lists, so it has to run after `passes` or `properties` change, or FindProperty and
 * IsForward answer from the old state.
 */
#include "host/render/materials/shader.h"

#include "host/object/describe.h"
#include "host/object/json.h"
#include "host/render/materials/builtin_shaders.h"

#include <algorithm>
#include <unordered_map>

namespace host
{

namespace
{

/// The built-in shaders by name, read at the first search.
struct Builtin {
    std::unordered_map<std::string, Ref<Shader>> shaders;

    // The table is allocated once and not destroyed, so shaders can still be found while other
    // static objects are being torn down.
    static Builtin& Get()
    {
        static Builtin& builtin = *new Builtin;
        return builtin;
    }
    Builtin() { Add(BuiltinShaders); }

    void Add(std::string_view json)
    {
        const Json list = Json::Parse(json);
        for (const Json& description : list.Items()) {
            const std::string& name = description["name"].AsText();
            Ref<Shader> shader = shaders[name];
            // A known name keeps its object and only gets new contents, so references handed out
            // earlier see the replacement.
            if (!shader) shader = New<Shader>();
            shader->name = name;
            Read(description, *shader);
            ObjectTable::Created(*shader);
            shaders[name] = shader;
        }
    }

    // Fills the shader from its description. The shader named by "like" must already be in the
    // table, from earlier in this list or from an earlier one; otherwise the shader starts with no
    // passes or properties. Passes, properties and the queue are copied at this moment, so
    // replacing the base later does not reach shaders made from it. Keywords are not inherited.
    void Read(const Json& description, Shader& shader)
    {
        const auto base = shaders.find(description.Text("like"));
        const Ref<Shader> like = base == shaders.end() ? nullptr : base->second;
        shader.passes = like ? like->passes : std::vector<ShaderPass>();
        shader.properties = like ? like->properties : std::vector<ShaderProperty>();
        shader.keywords.clear();
        shader.renderQueue = description.Int("queue", like ? like->renderQueue : 2000);
        if (const Json* passes = description.Find("passes")) {
            for (const Json& pass : passes->Items()) {
                const std::string_view text = pass.AsText();
                // Splits at the first colon: "Main:ForwardBase" gives the name "Main" and the tag
                // "ForwardBase", while "Main" alone gets an empty tag. These passes follow the
                // inherited ones.
                const size_t colon = text.find(':');
                shader.passes.push_back(
                    {std::string(text.substr(0, colon)), std::string(colon == text.npos ? "" : text.substr(colon + 1))});
            }
        }
        // There is at least one pass. This one has no tag, so OnCreated counts it as forward.
        if (shader.passes.empty()) shader.passes.push_back({});
        if (const Json* properties = description.Find("properties")) {
            for (const auto& [name, value] : properties->Members()) {
                // An inherited property of the same name goes first, so that the name stays unique
                // and the new default wins.
                std::erase_if(shader.properties, [&](const ShaderProperty& p) { return p.name == name; });
                shader.properties.push_back(Property(name, value));
            }
        }
        if (const Json* keywords = description.Find("keywords")) {
            for (const Json& keyword : keywords->Items()) shader.keywords.push_back(keyword.AsText());
        }
    }

    // The kind of the JSON value picks the default that is filled in: text names a texture, a list
    // fills the vector, and the rest is read as a number. A list of two sets only the first two
    // components; entries after the fourth are ignored.
    static ShaderProperty Property(const std::string& name, const Json& value)
    {
        ShaderProperty property{name};
        if (value.kind() == Json::Kind::Text) {
            property.texture = value.AsText();
        } else if (value.kind() == Json::Kind::List) {
            for (size_t i = 0; i < std::min<size_t>(value.size(), 4); ++i)
                property.vector[static_cast<int>(i)] = static_cast<float>(value[i].AsDouble());
        } else {
            property.number = static_cast<float>(value.AsDouble());
        }
        return property;
    }
};

}

// The first match in pass order wins, so a tag on pass 0 is found before an equal name on pass 1.
int Shader::FindPass(std::string_view nameOrTag) const
{
    const auto pass = std::find_if(passes.begin(), passes.end(), [&](const ShaderPass& p) { return p.Is(nameOrTag); });
    return pass == passes.end() ? -1 : static_cast<int>(pass - passes.begin());
}

// Searches the sorted index by halves. The pointer leads into `properties` and lasts only until
// that list changes.
const ShaderProperty* Shader::FindProperty(PropertyId id) const
{
    const auto place =
        std::lower_bound(byId.begin(), byId.end(), id, [](const auto& entry, PropertyId wanted) { return entry.first < wanted; });
    return place != byId.end() && place->first == id ? &properties[place->second] : nullptr;
}

// Ids come in ascending order, not in the order of declaration.
void Shader::GetTextureProperties(std::vector<PropertyId>& ids) const
{
    ids.clear();
    for (const auto& [id, place] : byId) {
        if (!properties[place].texture.empty()) ids.push_back(id);
    }
}

void Shader::OnCreated()
{
    byId.clear();
    for (size_t i = 0; i < properties.size(); ++i) byId.emplace_back(PropertyToId(properties[i].name), i);
    // Pairs sort by id and then by place, so of two properties with one name the first declared is
    // found.
    std::sort(byId.begin(), byId.end());

    forwardPasses = 0;
    // The mask has 32 bits, and IsForward counts later passes as forward. The tags "",
    // "ShadowCaster" and "Always" set bits 0 and 2, which makes 5.
    for (size_t i = 0; i < std::min<size_t>(passes.size(), 32); ++i) {
        const std::string& tag = passes[i].tag;
        if (tag.empty() || tag == "Always" || tag == "ForwardBase") forwardPasses |= 1u << i;
    }
}

Ref<Shader> Shader::Find(std::string_view name)
{
    const auto& shaders = Builtin::Get().shaders;
    const auto found = shaders.find(std::string(name));
    return found == shaders.end() ? nullptr : found->second;
}

std::vector<Ref<Shader>> Shader::AllBuiltin()
{
    std::vector<Ref<Shader>> all;
    for (const auto& [name, shader] : Builtin::Get().shaders) all.push_back(shader);
    // The hash map has no order of its own; sorting makes the result the same each time.
    std::ranges::sort(all, {}, [](const Ref<Shader>& shader) -> const std::string& { return shader->name; });
    return all;
}

void Shader::AddBuiltin(std::string_view json)
{
    Builtin::Get().Add(json);
}

// Sorting the keywords makes their order irrelevant: shader "Lit", type 1 and keywords B, A become
// "Lit|1|A|B", the same as with A, B. A repeated keyword is kept and makes a different variant.
bool ShaderVariantCollection::Add(const Shader* shader, int passType, std::span<const std::string> keywords)
{
    if (!shader) return false;
    std::vector<std::string_view> sorted(keywords.begin(), keywords.end());
    std::sort(sorted.begin(), sorted.end());
    std::string variant = shader->name + '|' + std::to_string(passType);
    for (const std::string_view keyword : sorted) variant += '|', variant += keyword;
    if (std::find(variants.begin(), variants.end(), variant) != variants.end()) return false;
    variants.push_back(std::move(variant));
    return true;
}

void ShaderProperty::Describe(TypeBuilder<ShaderProperty>& t)
{
    t.Saved<Access::None>("name", &ShaderProperty::name);
    t.Saved<Access::None>("number", &ShaderProperty::number);
    t.Saved<Access::None>("vector", &ShaderProperty::vector);
    t.Saved<Access::None>("texture", &ShaderProperty::texture);
}

void ShaderPass::Describe(TypeBuilder<ShaderPass>& t)
{
    t.Saved<Access::None>("name", &ShaderPass::name);
    t.Saved<Access::None>("tag", &ShaderPass::tag);
}

// The id index and the forward bits are not described, as OnCreated derives them from the saved
// lists.
void Shader::Describe(TypeBuilder<Shader>& t)
{
    t.Name("Host.Shader").Base<Named>();
    t.Saved<Access::Read>("renderQueue", &Shader::renderQueue);
    t.Saved<Access::None>("passes", &Shader::passes);
    t.Saved<Access::None>("properties", &Shader::properties);
    t.Saved<Access::None>("keywords", &Shader::keywords);
    t.Property("passCount", &Shader::passCount, nullptr);
    t.Method("Find", &Shader::Find);
    t.Method("PropertyToID", &Shader::PropertyToId);
}

void ShaderVariantCollection::Describe(TypeBuilder<ShaderVariantCollection>& t)
{
    t.Name("Host.ShaderVariantCollection").Base<Named>();
}

static const Registered<Shader, ShaderProperty, ShaderPass, ShaderVariantCollection> registered;

}
