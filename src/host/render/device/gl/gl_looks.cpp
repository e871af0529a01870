/*
 * Turns a material's values into a GlLook, which holds the program, the bytes of its value block,
 * the pictures and the GL state, and keeps it for later draws. Find looks it up by family, form,
 * queue and the addresses of the value sets, and calls Read when versions or values behind them
 * have changed. EndRound drops entries whose usedIn is old; Find doesn't set usedIn, so that is
 * left to its caller. A reference from Find stays good until its entry is dropped there, as the
 * map doesn't move its entries.
 */
#include "host/render/device/gl/gl_looks.h"

#include "host/render/device/shader_values.h"
#include "host/render/materials/shader.h"
#include "host/render/materials/shader_globals.h"

#include <algorithm>
#include <bit>

namespace host
{

namespace
{

bool Has(const PropertyValues& globals, PropertyId id)
{
    return globals.FindFloat(id) || globals.FindVector(id) || globals.FindTexture(id) || !globals.FindArray(id).empty() ||
           !globals.FindMatrix(id).empty();
}

/// Differs when one of these values does, or a keyword that isn't the material's.
uint64_t SumOf(const ShaderValues& values, std::span<const PropertyId> ids)
{
    const PropertyValues& globals = *values.places[ShaderValues::OfAll];
    uint64_t sum = 0;
    // Rotating and multiplying at each step makes the order count: 1 and then 2 gives another sum
    // than 2 and then 1.
    const auto add = [&sum](uint32_t bits) { sum = (std::rotl(sum, 29) ^ bits) * 0x9E3779B97F4A7C15; };
    for (const Keywords* const keywords : {values.rendererKeywords, &std::as_const(ShaderGlobals::keywords())}) {
        if (keywords) std::ranges::for_each(keywords->ids(), add);
    }
    const auto addAll = [&add](std::span<const float> numbers) {
        for (const float number : numbers) add(std::bit_cast<uint32_t>(number));
    };
    for (const PropertyId id : ids) {
        if (const float* const number = globals.FindFloat(id)) addAll({number, 1});
        if (const Vector4* const vector = globals.FindVector(id)) addAll({&vector->x, 4});
        if (const Ref<Texture>* const texture = globals.FindTexture(id)) add(*texture ? static_cast<uint32_t>(texture->Id()) : 0);
        addAll(globals.FindArray(id));
    }
    return sum;
}

}

size_t GlLooks::Hash::operator()(const Key& key) const
{
    uint64_t sum =
        reinterpret_cast<uintptr_t>(key.family) + static_cast<uint64_t>(key.queue) * 16 + static_cast<uint64_t>(key.form);
    for (const PropertyValues* place : key.places)
        sum = (sum ^ (sum >> 29)) * 0x9E3779B97F4A7C15 + reinterpret_cast<uintptr_t>(place);
    return sum;
}

GlLook& GlLooks::Find(const GlFamily& family, GlForm form, const ShaderValues& values, int queue)
{
    Key key{&family, {}, queue, form};
    std::copy_n(values.places, ShaderValues::OfAll, key.places);
    GlLook& look = looks[key];
    const PropertyValues& globals = *values.places[ShaderValues::OfAll];
    // A new entry has no program and is read at once. A new version of the global values alone
    // isn't enough for that: it only has those that this program uses summed again, and the look
    // is read if the sum differs.
    bool isOld = !look.program || look.globalCount != globals.count();
    if (!isOld && std::exchange(look.globals, globals.version()) != globals.version())
        isOld = SumOf(values, look.globalsUsed) != look.globalsSum;
    for (size_t i = 0; i < ShaderValues::OfAll; ++i) {
        const uint64_t version = key.places[i] ? key.places[i]->version() : 0;
        // The loop goes on after the first difference so that all versions get stored; one left
        // behind would cause another reading at the next draw.
        isOld |= std::exchange(look.versions[i], version) != version;
    }
    if (isOld) Read(look, family, form, values, queue);
    return look;
}

/// The values of all shaders that matter to this program.
static void FindGlobals(GlLook& look, const GlFamily& family, const PropertyValues& globals)
{
    look.globalCount = globals.count();
    look.globalsUsed.clear();
    const auto note = [&](const auto& wanted) {
        if (Has(globals, wanted.id)) look.globalsUsed.push_back(wanted.id);
    };
    std::ranges::for_each(family.conditions, note);
    std::ranges::for_each(look.program->values, note);
    std::ranges::for_each(look.program->pictures, note);
}

void GlLooks::Read(GlLook& look, const GlFamily& family, GlForm form, const ShaderValues& values, int queue)
{
    constexpr int FirstTransparent = 2501;
    const GlProgram& program = programs.Choose(family, form, values);
    const PropertyValues& globals = *values.places[ShaderValues::OfAll];
    // The program has to be stored first, because FindGlobals walks its values and pictures. While
    // the program and the number of global values stay the same, the list is kept.
    if (std::exchange(look.program, &program) != &program || look.globalCount != globals.count())
        FindGlobals(look, family, globals);
    // Round 0 gives up the place in the stream, which holds the former values.
    look.round = 0;
    look.values.assign(static_cast<size_t>(program.valuesSize), {});
    for (const GlProgram::Value& value : program.values) value.Write(look.values, values);
    look.pictures.clear();
    for (const GlProgram::Picture& picture : program.pictures) {
        Ref<Texture> texture = values.TextureOf(picture.id);
        // Falls back from the material's picture to the one the shader declares, then to the one
        // noted in the program's text. PlainPicture makes white of a word it doesn't know.
        const ShaderProperty* declared = !texture && values.shader ? values.shader->FindProperty(picture.id) : nullptr;
        if (!texture)
            texture = GlPrograms::PlainPicture(declared && !declared->texture.empty() ? declared->texture : picture.unset);
        look.pictures.push_back(texture);
    }
    look.globals = globals.version();
    look.globalsSum = SumOf(values, look.globalsUsed);

    // Later settings win over earlier ones: blending for queues from 2501 on, then the family's
    // notes, then the material's own values.
    look.state = {};
    if (queue >= FirstTransparent) {
        look.state.sourceBlend = look.state.sourceAlphaBlend = GlState::SourceAlpha;
        look.state.targetBlend = look.state.targetAlphaBlend = GlState::OneMinusSourceAlpha;
        look.state.writesDepth = 0;
    }
    for (const auto& [id, unset] : family.state) look.state.Set(id, unset);
    ShaderValues own = values;
    own.places[ShaderValues::OfAll] = nullptr;  // the client sets blend factors there that only some shaders ask for
    look.state.Read(own);
    static const PropertyKey lateDepth("_LateDepth");  // asked of what writes no depth with its colours
    const bool knows = std::ranges::find(family.conditions, lateDepth.id, &GlFamily::Condition::id) != family.conditions.end();
    if (knows && values.Float(lateDepth) > 0) look.state.writesDepth = 1;
}

void GlLooks::EndRound(uint32_t round)
{
    constexpr uint32_t RoundsKept = 64;
    if (round % RoundsKept) return;
    // A look last used in round 100 survives the sweep at 128, as 164 isn't below that, and goes
    // at 192.
    std::erase_if(looks, [&](const auto& entry) { return entry.second.usedIn + RoundsKept < round; });
}

}
