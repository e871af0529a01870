/*
 * Shows a text in the scene through a mesh of its own, handed to the object's MeshFilter.
 * LateUpdate compares text, settings and the font's refill count with those of the last build and
 * rebuilds only on a difference, so fields can be changed freely without notifying anyone.
 */
#include "host/ui/text/scene_text.h"

#include "host/object/describe.h"
#include "host/object/lent.h"
#include "host/object/utf16.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "host/ui/text/font.h"
#include "host/ui/text/text.h"
#include "host/ui/vertex_stream.h"

namespace host
{

SceneText::~SceneText()
{
    if (mesh) DestroyNow(mesh.Get(), true);
}

void SceneText::LateUpdate()
{
    const GenerationSettings settings{.font = font,
                                      .fontSize = fontSize,
                                      .color = color,
                                      .textAnchor = anchor,
                                      .horizontalOverflow = HorizontalWrap::Overflow,
                                      .verticalOverflow = VerticalWrap::Overflow};
    std::u16string wanted = ToUtf16(text);
    Font& used = Font::OrBuiltIn(font);
    // The refill count belongs here because a refilled font texture puts characters elsewhere,
    // which makes the mesh's uvs stale even if the text is unchanged.
    if (mesh && wanted == shown && settings == shownSettings && rebuilds == used.rebuilds()) return;

    if (!mesh) {
        mesh = New<Mesh>();
        Ref<MeshFilter> filter = gameObject().GetComponent<MeshFilter>();
        if (!filter) filter = gameObject().AddComponent<MeshFilter>();
        filter->SetMesh(mesh.Get());
    }
    generator.Generate(wanted, settings);
    const Lent<VertexStream> stream;
    stream->Clear();
    // Scales pixels so that a line is `lineHeight` high: 1 with a font line of 20 pixels gives
    // 0.05. The lower limit of 1 prevents a division by zero.
    Text::AddGlyphs(*stream, generator, lineHeight / static_cast<float>(std::max(used.LineHeight(fontSize), 1)));
    stream->FillMesh(*mesh, 0);
    shown = std::move(wanted), shownSettings = settings, rebuilds = used.rebuilds();
}

void SceneText::Describe(TypeBuilder<SceneText>& t)
{
    t.Name("Host.UI.SceneText").Base<Component>();
    t.Saved("text", &SceneText::text);
    t.Saved("font", &SceneText::font);
    t.Saved("fontSize", &SceneText::fontSize);
    t.Saved("lineHeight", &SceneText::lineHeight);
    t.Saved("anchor", &SceneText::anchor);
    t.Saved("color", &SceneText::color);
    t.Method<Access::None>("OnShelved", [](SceneText& text) { DestroyNow(text.mesh.Get(), true); });  // its filter has lost it
}

static const Registered<SceneText> registered;

}
