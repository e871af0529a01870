#include "host/render/device/gl/gl_looks.h"

#include "host/render/device/shader_values.h"
#include "host/render/materials/shader.h"

namespace host
{

namespace
{

/// The pictures that shaders and programs name by a word.
Ref<Texture> PlainPicture(std::string_view word)
{
    static Ref<Texture2D> bump;
    if (word == "black") return Texture2D::black();
    if (word == "gray") return Texture2D::gray();
    if (word == "transparent") return Texture2D::transparent();
    if (word != "bump") return Texture2D::white();
    if (!bump) {
        bump = New<Texture2D>(1, 1, TextureFormat::RGBA32, false, true);
        bump->name = "Bump";
        bump->SetPixel(0, 0, {0.5f, 0.5f, 1, 1});
    }
    return bump;
}

bool Has(const PropertyValues& globals, PropertyId id)
{
    return globals.FindFloat(id) || globals.FindVector(id) || globals.FindTexture(id) || !globals.FindArray(id).empty() ||
           !globals.FindMatrix(id).empty();
}

}

size_t GlLooks::Hash::operator()(const Key& key) const
{
    uint64_t sum = reinterpret_cast<uintptr_t>(key.family) + static_cast<uint64_t>(key.queue * 4 + static_cast<int>(key.form));
    for (const PropertyValues* place : key.places)
        sum = (sum ^ (sum >> 29)) * 0x9E3779B97F4A7C15 + reinterpret_cast<uintptr_t>(place);
    return sum;
}

GlLook& GlLooks::Find(const GlFamily& family, GlForm form, const ShaderValues& values, int queue)
{
    const auto& places = values.places;
    GlLook& look = looks[{&family, {places[0], places[1], places[2]}, queue, form}];
    const PropertyValues& globals = *places[3];
    bool isOld = !look.program || look.globalCount != globals.count() || (look.globals && look.globals != globals.version());
    for (size_t i = 0; i < 3; ++i) {
        const uint64_t version = places[i] ? places[i]->version() : 0;
        isOld |= std::exchange(look.versions[i], version) != version;
    }
    if (isOld) Read(look, family, form, values, queue);
    return look;
}

void GlLooks::Read(GlLook& look, const GlFamily& family, GlForm form, const ShaderValues& values, int queue)
{
    constexpr int FirstTransparent = 2501;
    const GlProgram& program = programs.Choose(family, form, values);
    const PropertyValues& globals = *values.places[3];
    look.program = &program;
    look.round = 0;
    look.values.assign(static_cast<size_t>(program.valuesSize), {});
    look.pictures.clear();
    bool usesGlobals = false;
    for (const GlProgram::Value& value : program.values) {
        value.Write(look.values, values);
        usesGlobals |= Has(globals, value.id);
    }
    for (const GlProgram::Picture& picture : program.pictures) {
        Ref<Texture> texture = values.TextureOf(picture.id);
        const ShaderProperty* declared = values.shader->FindProperty(picture.id);
        if (!texture) texture = PlainPicture(declared && !declared->texture.empty() ? declared->texture : picture.unset);
        look.pictures.push_back(texture);
        usesGlobals |= Has(globals, picture.id);
    }
    look.globals = usesGlobals ? globals.version() : 0;
    look.globalCount = globals.count();

    look.state = {};
    if (queue >= FirstTransparent) {
        look.state.sourceBlend = look.state.sourceAlphaBlend = 5;  // by the source's alpha
        look.state.targetBlend = look.state.targetAlphaBlend = 10;
        look.state.writesDepth = 0;
    }
    for (const auto& [id, unset] : family.state) look.state.Set(id, unset);
    look.state.Read(values);
}

void GlLooks::EndRound(uint32_t round)
{
    constexpr uint32_t RoundsKept = 64;
    if (round % RoundsKept) return;
    std::erase_if(looks, [&](const auto& entry) { return entry.second.usedIn + RoundsKept < round; });
}

}
