/*
 * Gives the renderer's material the texture of the scene text's font, once at start, and leaves an
 * object without a renderer alone.
 */
#include "ui/widgets/labels/dynamic_bind_font_texture.h"

#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/render/renderer.h"
#include "host/render/textures/texture.h"
#include "host/scene/game_object.h"
#include "host/ui/text/font.h"
#include "host/ui/text/scene_text.h"

namespace Draxen
{

void DynamicBindFontTexture::Start()
{
    const Ref<Renderer> renderer = gameObject().GetComponent<Renderer>();
    if (!renderer) return;
    Font& font = Font::OrBuiltIn(gameObject().GetComponent<SceneText>()->font);
    // This changes the shared material, so other renderers that use it show the same texture.
    renderer->sharedMaterial()->SetMainTexture(font.material()->mainTexture().Get());
}

void DynamicBindFontTexture::Describe(TypeBuilder<DynamicBindFontTexture>& t)
{
    t.Name("DynamicBindFontTexture").Base<Component>();
}

static const Registered<DynamicBindFontTexture> registered;

}
