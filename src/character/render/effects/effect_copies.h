#pragma once

#include "app/const/shader_config_data.h"
#include "character/render/materials.h"

namespace Draxen::Game
{

/// How the materials of one kind of shader are copied for the transparent and the ghost look.
struct EffectCopies {
    using Config = ShaderConfigData;

    ShaderKind kind = ShaderKind::Other;
    int Config::* transparentQueue = nullptr;           // null: the transparent copy is a plain one
    std::string Config::* transparentShader = nullptr;  // null: that of the source
    int Config::* ghostQueue = &Config::defaultGhostEffectRenderQueue;

    static const EffectCopies& Of(ShaderKind kind)
    {
        using enum ShaderKind;
        static constexpr EffectCopies plain,
            table[] = {
                {CharacterPBR, &Config::defaultTransparentEffectRenderQueue, &Config::charaterPreZTransparentShader},
                {ScenePBR, &Config::defaultTransparentEffectRenderQueue},
                {Skin, &Config::transparentEffectFaceRenderQueue, &Config::characterSkinTransparentShader,
                 &Config::ghostEffectFaceRenderQueue},
                {Hair, &Config::transparentEffectHairRenderQueue, &Config::hairSimpleShader, &Config::ghostEffectHairRenderQueue},
                {HairSimple, &Config::transparentEffectHairRenderQueue, &Config::hairSimpleShader,
                 &Config::ghostEffectHairRenderQueue},
                {Eyeball, &Config::transparentEffectEyeballRenderQueue, nullptr, &Config::ghostEffectEyeballRenderQueue}};
        for (const EffectCopies& row : table) {
            if (row.kind == kind) return row;
        }
        return plain;
    }
};

}
