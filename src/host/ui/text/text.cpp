/*
 * Shows a string as a mesh of glyph quads in a canvas. Setters mark what has gone stale; when the
 * geometry is due, `BuildMesh` has the generator lay out the text in pixels and copies its corners
 * into the stream in units. The preferred sizes come from the same generator. Enabled texts stand
 * in the shared list `all`, through which a rebuilt font texture reaches the texts that show that
 * font.
 */
#include "host/ui/text/text.h"

#include "host/object/describe.h"
#include "host/object/utf16.h"
#include "host/render/textures/texture.h"
#include "host/ui/canvas.h"
#include "host/ui/canvas_updates.h"
#include "host/ui/text/font.h"
#include "host/ui/vertex_stream.h"

namespace host
{

void Text::OnEnable()
{
    // One listener serves all texts; the static makes the first text enabled add it, and later
    // ones do not add it again.
    static const int listener = Font::textureRebuilt.Add(&Text::OnTextureRebuilt);
    static_cast<void>(listener);
    all.push_back(this);
    Graphic::OnEnable();
}

void Text::OnDisable()
{
    std::erase(all, this);
    Graphic::OnDisable();
}

/// Its characters stand elsewhere in the texture now, if they are there at all.
void Text::OnTextureRebuilt(Font& font)
{
    for (size_t i = 0; i < all.size(); ++i) {
        Text& text = *all[i];
        // A text in the middle of building is passed over, as its own request for characters may
        // be what rebuilt the texture. Comparing through `OrBuiltIn` also finds texts without a
        // font.
        if (text.isBuilding || &Font::OrBuiltIn(text.font_) != &font) continue;
        if (CanvasUpdates::IsUpdatingGraphics())
            text.UpdateGeometry();  // it may have had its turn
        else
            text.MarkVertices();
    }
}

void Text::SetText(std::string_view text)
{
    if (text_ == text) return;
    text_ = text;
    areUnitsStale = true;
    MarkVertices();
    MarkLayout();
}

std::u16string_view Text::units()
{
    // Converts only after a change. The view points into `units_`, so it lasts until the next
    // conversion.
    if (std::exchange(areUnitsStale, false)) units_ = ToUtf16(text_);
    return units_;
}

void Text::SetFont(Font* font)
{
    Set(font_, Ref<Font>(font));
    // The font brings its own texture, see `mainTexture`.
    MarkMaterial();
}

float Text::pixelsPerUnit() const
{
    const Canvas* above = canvas();
    return above ? above->scaleFactor() : 1;
}

GenerationSettings Text::SettingsFor(Vector2 extents) const
{
    // `extents` stay in units here; the generator multiplies them by `scaleFactor` itself.
    return {.font = font_,
            .fontSize = fontSize_,
            .fontStyle = fontStyle_,
            .color = color(),
            .lineSpacing = lineSpacing_,
            .richText = richText_,
            .textAnchor = alignment_,
            .horizontalOverflow = horizontalOverflow_,
            .verticalOverflow = verticalOverflow_,
            .bestFit = bestFit_,
            .minSize = minSize_,
            .maxSize = maxSize_,
            .generationExtents = extents,
            .pivot = rectTransform().pivot(),
            .scaleFactor = pixelsPerUnit()};
}

float Text::preferredWidth()
{
    // Nothing wraps in this measurement, so empty extents do, and resizing the rectangle keeps the
    // generator's last answer valid. At 2 pixels per unit, 90 pixels make 45 units.
    return generator_.PreferredWidth(ShownText(), SettingsFor({})) / pixelsPerUnit();
}

float Text::preferredHeight()
{
    // The width decides where lines wrap. The height has no influence and stays 0, so that
    // changing it causes no new measurement.
    return generator_.PreferredHeight(ShownText(), SettingsFor({rectTransform().rect().width, 0})) / pixelsPerUnit();
}

SizeHint Text::sizeHint(int axis)
{
    return {0, axis == 0 ? preferredWidth() : preferredHeight()};
}

Texture* Text::mainTexture() const
{
    return Font::OrBuiltIn(font_).texture();
}

void Text::UpdateGeometry()
{
    // Putting back the former value, not false, keeps the guard up when calls are nested.
    const bool before = std::exchange(isBuilding, true);
    Graphic::UpdateGeometry();
    isBuilding = before;
}

void Text::BuildMesh(VertexStream& mesh)
{
    AddGlyphs(mesh);
}

void Text::AddGlyphs(VertexStream& mesh, int omitted)
{
    generator_.Generate(ShownText(), SettingsFor(rectTransform().rect().size()));
    AddGlyphs(mesh, generator_, 1 / pixelsPerUnit(), omitted);
}

void Text::AddGlyphs(VertexStream& mesh, const TextGenerator& generator, float unitsPerPixel, int omitted)
{
    const std::span<const GlyphVertex> corners = generator.vertices();
    // Adding on the left avoids an unsigned subtraction below zero: with 8 corners and 3 quads
    // omitted, 12 < 8 ends the loop at once. The generator's closing quad counts as one of the
    // omitted.
    for (size_t i = 0; i + 4 * static_cast<size_t>(omitted) < corners.size(); ++i) {
        const GlyphVertex& corner = corners[i];
        mesh.AddVertex(corner.position * unitsPerPixel, corner.color, corner.uv);
        if (i % 4 == 3) mesh.AddQuadTriangles();
    }
}

void Text::Describe(TypeBuilder<Text>& t)
{
    t.Name("Host.UI.Text").Base<Graphic>();
    t.SavedProperty("text", &Text::text_, &Text::text, &Text::SetText);
    t.SavedProperty("font", &Text::font_, &Text::font, &Text::SetFont);
    t.SavedProperty("fontSize", &Text::fontSize_, &Text::fontSize, &Text::SetFontSize);
    t.SavedProperty("fontStyle", &Text::fontStyle_, &Text::fontStyle, &Text::SetFontStyle);
    t.SavedProperty("alignment", &Text::alignment_, &Text::alignment, &Text::SetAlignment);
    t.SavedProperty("horizontalOverflow", &Text::horizontalOverflow_, &Text::horizontalOverflow, &Text::SetHorizontalOverflow);
    t.SavedProperty("verticalOverflow", &Text::verticalOverflow_, &Text::verticalOverflow, &Text::SetVerticalOverflow);
    t.SavedProperty("lineSpacing", &Text::lineSpacing_, &Text::lineSpacing, &Text::SetLineSpacing);
    t.SavedProperty("supportRichText", &Text::richText_, &Text::richText, &Text::SetRichText);
    t.SavedProperty("resizeTextForBestFit", &Text::bestFit_, &Text::bestFit, &Text::SetBestFit);
    t.SavedProperty("resizeTextMinSize", &Text::minSize_, &Text::minSize, &Text::SetMinSize);
    t.SavedProperty("resizeTextMaxSize", &Text::maxSize_, &Text::maxSize, &Text::SetMaxSize);
    // These are worked out on demand and so have no setter.
    t.Property("preferredWidth", &Text::preferredWidth, nullptr);
    t.Property("preferredHeight", &Text::preferredHeight, nullptr);
    t.Property("pixelsPerUnit", &Text::pixelsPerUnit, nullptr);
}

static const Registered<Text> registered;

}
