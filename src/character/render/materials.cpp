/*
 * Classifies shaders by name and remembers the result for each shader. ShaderTraits::Of compares a
 * name with the configured ones the first time it meets a shader and from then on answers from the
 * table, until Forget empties it.
 */
#include "character/render/materials.h"

#include "app/const/shader_config_data.h"
#include "host/render/materials/shader.h"

#include <algorithm>
#include <unordered_map>

namespace Draxen::Game
{

static std::unordered_map<Ref<Shader>, ShaderTraits> knownTraits;

const ShaderConfigData& ShaderConfig()
{
    // Left on the heap, so references to it stay valid even while the program shuts down.
    static const ShaderConfigData& defaults = *new ShaderConfigData;
    const ShaderConfigData* shipped = ShaderConfigData::instance().Get();
    return shipped ? *shipped : defaults;
}

static ShaderKind KindByName(const Shader& shader, const ShaderConfigData& config)
{
    const std::pair<std::string_view, ShaderKind> kinds[] = {
        {config.characterShader, ShaderKind::CharacterPBR},
        {config.hqCharacterShader, ShaderKind::CharacterPBR},
        {config.characterTransparentShader, ShaderKind::CharacterPBRTransparent},
        {config.sceneShader, ShaderKind::ScenePBR},
        {config.characterSkinShader, ShaderKind::Skin},
        {config.hairShader, ShaderKind::Hair},
        {config.hairSimpleShader, ShaderKind::HairSimple},
        {config.eyeballShader, ShaderKind::Eyeball},
        {config.eyelashShader, ShaderKind::Eyelash},
        {config.eyewetnessShader, ShaderKind::Eyewetness}};
    // The first match wins, and fur is tested only when no listed name fits.
    for (const auto& [name, kind] : kinds) {
        if (ShaderConfigData::IsShader(shader, name, true)) return kind;
    }
    return ShaderConfigData::IsFur(shader) ? ShaderKind::Fur : ShaderKind::Other;
}

ShaderTraits ShaderTraits::Of(const Material* material)
{
    const Ref<Shader> shader = material ? material->shader() : nullptr;
    // Without a shader the kind is Other and late depth is not allowed; nothing is remembered.
    if (!shader) return {};
    if (const auto known = knownTraits.find(shader); known != knownTraits.end()) return known->second;

    const ShaderConfigData& config = ShaderConfig();
    const auto isInName = [&](const std::string& word) { return shader->NameContains(word); };
    return knownTraits[shader] = {.kind = KindByName(*shader, config),
                                  .allowsLateDepth = std::ranges::none_of(config.disableTransparentDepthShaders, isInName)};
}

void ShaderTraits::Forget()
{
    // Remembered results come from the configuration of their time, so a newly loaded one counts
    // only for shaders not yet met, until this runs.
    knownTraits.clear();
}

}
