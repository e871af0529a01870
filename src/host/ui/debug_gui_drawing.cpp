/*
 * Paints the debug windows' elements onto the display, in the order in which the list holds them.
 * DrawShown sets the target and a projection in pixels, then hands the visible elements to Draw,
 * which turns each into boxes, pictures and text according to its kind. Sheet gathers boxes and
 * text in one vertex stream, as both use the font's texture, and sends it off before a picture and
 * once more when it is destroyed. The mesh, material and stream are shared by all sheets, so two
 * sheets must not be filled at the same time.
 */
#include "host/object/utf16.h"
#include "host/render/drawing/command_executor.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/mesh.h"
#include "host/ui/debug_gui.h"
#include "host/ui/text/font.h"
#include "host/ui/text/text.h"
#include "host/ui/vertex_stream.h"

namespace host
{

namespace
{

/// Collects rectangles and texts, which all come from the font's texture, and draws them at once.
class Sheet
{
public:
    explicit Sheet(const RenderTexture& target) : height(static_cast<float>(target.height())), font(*Font::builtIn())
    {
        if (!mesh) {
            mesh = New<Mesh>();
            mesh->name = "Debug windows";
            material = New<Material>(Shader::Find("UI/Default").Get());
        }
        stream.Clear();
    }
    // Sends off what was added since the last picture. DrawShown makes its sheet after the target
    // and projection are set, and the sheet ends before the scope declared ahead of it.
    ~Sheet() { Draw(font.texture()); }

    // Gives all four corners the same texture point, the middle of a solid glyph, so that a plain
    // colour needs no texture of its own. With a glyph from u 0.2 to 0.3, each corner reads 0.25.
    void AddBox(const Rect& area, const Color& color)
    {
        constexpr char16_t Full = 0x2588;  // a character that fills its place
        constexpr int Size = 16;
        // Requested first, so that the font has the glyph at this size when the next line looks it
        // up.
        font.Request({&Full, 1}, Size);
        const GlyphInfo* const glyph = font.FindGlyph(Full, Size);
        const float u = (glyph->uv.x + glyph->uv.z) / 2, v = (glyph->uv.y + glyph->uv.w) / 2;
        stream.AddRect(Flipped(area), {u, v, u, v}, Color32(color));
    }
    // Lays the text out for the area's size alone, then moves it into place. A font size of 13 at
    // scale 2 is generated at 26, not stretched. Text taller than its area runs over the edge.
    void AddText(const Rect& area, std::string_view text, const GuiStyle& style, float scale)
    {
        if (text.empty()) return;
        generator.Generate(ToUtf16(text), {.fontSize = Mathx::RoundToInt(static_cast<float>(style.fontSize) * scale),
                                           .fontStyle = style.fontStyle,
                                           .color = style.textColor,
                                           .textAnchor = style.alignment,
                                           .horizontalOverflow = style.wordWrap ? HorizontalWrap::Wrap : HorizontalWrap::Overflow,
                                           .verticalOverflow = VerticalWrap::Overflow,
                                           .generationExtents = area.size()});
        // Vertices before this index belong to earlier elements that already stand in place, so
        // the loop must not move them.
        const int first = stream.count();
        Text::AddGlyphs(stream, generator, 1);
        const Vector3 corner = Flipped(area).position().WithZ();
        for (int i = first; i < stream.count(); ++i) stream.At(i).position += corner;
    }
    // One draw has one texture. What was collected goes out first with the font's, which also
    // keeps it beneath the picture; then the picture's rectangle is drawn by itself.
    void AddPicture(const Rect& area, Texture* picture)
    {
        Draw(font.texture());
        stream.AddRect(Flipped(area), {0, 0, 1, 1}, {255, 255, 255});
        Draw(picture);
    }

private:
    // Areas count y down from the top, the projection up from the bottom. On a display 1000 high,
    // an area at y 100 with height 50 has its lower edge at 1000 - 150 = 850.
    Rect Flipped(const Rect& area) const { return {area.x, height - area.yMax(), area.width, area.height}; }
    // An empty stream draws nothing, so two pictures in a row cost no extra draw between them.
    // Clearing after the mesh is filled lets the next batch start from nothing.
    void Draw(Texture* picture)
    {
        if (stream.count() == 0) return;
        stream.FillMesh(*mesh, 0);
        stream.Clear();
        values.SetTexture("_MainTex", picture);
        CommandExecutor::Get().DrawMesh({.mesh = mesh.Get(),
                                         .material = material.Get(),
                                         .pass = CommandExecutor::ForwardPasses,
                                         .models = {&Matrix4::Identity, 1},
                                         .block = &values});
    }

    const float height;
    Font& font;
    inline static Ref<Mesh>& mesh = *new Ref<Mesh>;
    inline static Ref<Material>& material = *new Ref<Material>;
    inline static VertexStream& stream = *new VertexStream;
    inline static PropertyValues& values = *new PropertyValues;
    inline static TextGenerator& generator = *new TextGenerator;
};

// Moves each edge inwards, with sizes stopping at 0: an area 6 wide, inset by 4, gets width 0
// rather than -2.
Rect Inset(const Rect& area, float by)
{
    return {area.x + by, area.y + by, std::max(area.width - 2 * by, 0.0f), std::max(area.height - 2 * by, 0.0f)};
}

void Draw(const DebugGui::Element& element, Sheet& sheet)
{
    using Kind = DebugGui::Element::Kind;
    constexpr Color Window{0.11f, 0.12f, 0.14f, 0.92f}, Raised{0.27f, 0.3f, 0.35f}, Sunk{0, 0, 0, 0.55f}, Mark{0.45f, 0.7f, 1};
    constexpr float Gap = 4;
    const float gap = Gap * element.scale;
    const Rect& area = element.area;
    Rect text = Inset(area, gap / 2);
    switch (element.kind) {
        case Kind::OfWindow: sheet.AddBox(area, Window); break;
        case Kind::OfBox:
        case Kind::OfField: sheet.AddBox(area, Sunk); break;
        case Kind::OfButton: sheet.AddBox(area, Raised); break;
        case Kind::OfToggle: {
            // The box is a square as high as the font, centred in the height, and its mark is half
            // as wide. For size 13 at scale 1 the mark is 6.5 wide, and the text starts 13 + 4 =
            // 17 further right and loses as much width.
            const float side = static_cast<float>(element.style.fontSize) * element.scale;
            const Rect box{area.x, area.y + (area.height - side) / 2, side, side};
            sheet.AddBox(box, Sunk);
            if (element.value > 0) sheet.AddBox(Inset(box, side / 4), Mark);
            text.x += side + gap, text.width -= side + gap;
            break;
        }
        case Kind::OfSlider: {
            // The knob's left edge travels over the width less the knob, so that it ends flush at
            // value 1. With width 100 and a knob of 8, value 0.5 puts it at 46.
            const float knob = std::min(2 * gap, area.width);
            sheet.AddBox(Inset(area, area.height / 3), Sunk);
            sheet.AddBox({area.x + (area.width - knob) * element.value, area.y, knob, area.height}, Mark);
            break;
        }
        default: break;
    }
    // Laid over the box of the element's kind, not in its place, and under the picture or text
    // that follows.
    if (element.style.background) sheet.AddPicture(area, element.style.background.Get());
    // A button's picture keeps the margin of a text, which leaves the raised box visible as a
    // frame. Other pictures fill the area.
    if (element.picture)
        sheet.AddPicture(element.kind == Kind::OfButton ? text : area, element.picture.Get());
    else
        sheet.AddText(text, element.text, element.style, element.scale);
}

}

void DebugGui::DrawShown()
{
    CommandExecutor& executor = CommandExecutor::Get();
    const CommandExecutor::Scope scope(executor);
    const RenderTexture& display = RenderTexture::display();
    executor.state.camera = nullptr;
    executor.SetRenderTarget(TargetId::DisplayColor, TargetId::DisplayDepth);
    executor.state.view = Matrix4::Identity;
    // One unit is one pixel, with the origin at the lower left. Sheet flips by the height of this
    // same display, so both must come from the same target.
    executor.state.projection =
        Matrix4::Orthographic(0, static_cast<float>(display.width()), 0, static_cast<float>(display.height()), -1, 1);
    Sheet sheet(display);
    for (const Element& element : shown()) {
        if (element.isInSight) host::Draw(element, sheet);
    }
}

}
