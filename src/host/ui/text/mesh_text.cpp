/*
 * Draws a text on a canvas with the generator and font that plain texts use, translating its own
 * settings for them. A change of text, or a refill of the font's texture, marks the vertices, and
 * BuildMesh then lays the text out afresh. While active it also announces its text and `fontAsset`
 * through `textShown`.
 */
#include "host/ui/text/mesh_text.h"

#include "host/object/utf16.h"
#include "host/render/textures/texture.h"
#include "host/ui/add_look.h"
#include "host/ui/canvas.h"
#include "host/ui/text/font.h"
#include "host/ui/text/text.h"

namespace host
{

void MeshText::OnEnable()
{
    // The event is shared by all fonts and holds on to this object, so OnDisable has to remove it
    // again.
    Font::textureRebuilt.Add(this, &MeshText::OnTextureRebuilt);
    Graphic::OnEnable();
    Show();
}

void MeshText::OnDisable()
{
    Font::textureRebuilt.Remove(this);
    Graphic::OnDisable();
}

void MeshText::OnTextureRebuilt(Font& rebuilt)
{
    // Compared after the fallback, as a text without a font draws with the built-in one and
    // depends on its texture.
    if (&rebuilt == &Font::OrBuiltIn(font)) MarkVertices();
}

void MeshText::Show() const
{
    if (!text_.empty()) textShown.Raise(text_, fontAsset);
}

void MeshText::SetText(std::string_view text)
{
    if (text_ == text) return;
    text_ = text;
    MarkVertices();
    // An inactive text stays silent here; OnEnable announces it later.
    if (IsActive()) Show();
}

Texture* MeshText::mainTexture() const
{
    return Font::OrBuiltIn(font).texture();
}

void MeshText::BuildMesh(VertexStream& mesh)
{
    const Canvas* const above = canvas();
    const float pixelsPerUnit = above ? above->scaleFactor() : 1;
    const RectTransform& rect = rectTransform();
    // Line spacing arrives in hundredths and leaves as a factor: 20 becomes 1.2, and 0 keeps the
    // font's own. Sizes are rounded, since the generator gets whole ones.
    generator.Generate(ToUtf16(text_),
                       {.font = font,
                        .fontSize = Mathx::RoundToInt(fontSize),
                        .color = color(),
                        .lineSpacing = 1 + lineSpacing / 100,
                        .richText = richText,
                        .textAnchor = alignment,
                        .horizontalOverflow = enableWordWrapping ? HorizontalWrap::Wrap : HorizontalWrap::Overflow,
                        .verticalOverflow = overflowMode == 0 ? VerticalWrap::Overflow : VerticalWrap::Truncate,
                        .bestFit = enableAutoSizing,
                        .minSize = Mathx::RoundToInt(fontSizeMin),
                        .maxSize = Mathx::RoundToInt(fontSizeMax),
                        .generationExtents = rect.rect().size(),
                        .pivot = rect.pivot(),
                        .scaleFactor = pixelsPerUnit});
    // Takes the scale factor out again: at 2 pixels per unit, positions are multiplied by 0.5.
    Text::AddGlyphs(mesh, generator, 1 / pixelsPerUnit);
}

void MeshText::Describe(TypeBuilder<MeshText>& t)
{
    t.Name("Host.UI.MeshText").Base<Graphic>();
    t.SavedProperty("text", &MeshText::text_, &MeshText::text, &MeshText::SetText);
    AddLook<&MeshText::font>(t, "font");
    t.Saved("fontAsset", &MeshText::fontAsset);
    AddLook<&MeshText::fontSize>(t, "fontSize");
    AddLook<&MeshText::fontSizeMin>(t, "fontSizeMin");
    AddLook<&MeshText::fontSizeMax>(t, "fontSizeMax");
    AddLook<&MeshText::enableAutoSizing>(t, "enableAutoSizing");
    AddLook<&MeshText::enableWordWrapping>(t, "enableWordWrapping");
    AddLook<&MeshText::richText>(t, "richText");
    AddLook<&MeshText::overflowMode>(t, "overflowMode");
    AddLook<&MeshText::alignment>(t, "alignment");
    t.Saved("characterSpacing", &MeshText::characterSpacing);
    AddLook<&MeshText::lineSpacing>(t, "lineSpacing");
}

static const Registered<MeshText> registered;

}
