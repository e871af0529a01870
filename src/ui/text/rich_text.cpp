/*
 * Turns the label's raw text into shown text, draws it with a gradient and inline pictures, and
 * answers clicks and long presses. A changed text goes through RefreshOutput, which converts the
 * tags; BuildMesh then makes the glyphs and records a box for each piece of a link. OnPointerClick
 * searches those boxes, so a click relies on the last built mesh. The two press flags are shared
 * by the pointer handlers and the routine that waits for a long press.
 */
#include "ui/text/rich_text.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "host/object/utf16.h"
#include "host/render/camera.h"
#include "host/render/materials/material.h"
#include "host/scene/time.h"
#include "host/ui/add_look.h"
#include "host/ui/events/pointer_event.h"
#include "host/ui/rect_math.h"
#include "host/ui/vertex_stream.h"
#include "render/property_id.h"
#include "ui/text/even_gradient.h"

namespace Draxen
{

void RichText::SetGradientColors(const std::vector<Color>& colors)
{
    if (colors.empty()) return;  // nil from a script
    effectGradient = EvenGradient(colors);
    MarkVertices();
}

// Replaces earlier listeners instead of adding to them. Both functions get the same parameter on a
// click, the given one first.
bool RichText::SetClickAction(Callback<void(std::string_view)> call, Callback<void(std::string_view)> defCall)
{
    onHrefClick.Clear();
    onHrefClick.Add(std::move(call));
    if (defCall) onHrefClick.Add(std::move(defCall));
    return true;
}

void RichText::MarkVertices()
{
    UIText::MarkVertices();
    RefreshOutput();
}

void RichText::RefreshOutput()
{
    // Called from several places, so an unchanged text must cost little and must not disturb the
    // pictures.
    if (text() == convertedText) return;
    convertedText = text();
    outputText = sprites.Convert(ToUtf16(convertedText), isRelyOnFontSize);
    // There are two ways to the links. With all vertices kept, a link's range follows from its
    // character positions and is known now. With trimmed vertices the tags stay in the text, and
    // TakeGeneratedLinks asks the generator after layout.
    if (!TextGenerator::trimVertices) outputText = ConvertLinkTags(outputText, links);
    // The boxes hold indices into links, which may just have been rebuilt.
    linkBoxes.clear();
    sprites.Fill(outputText);
}

void RichText::BuildMesh(VertexStream& mesh)
{
    AddGlyphs(mesh);
    if (TextGenerator::trimVertices) TakeGeneratedLinks();
    if (enableGradient) ApplyGradient(mesh);
    FindLinkBoxes(mesh);  // with the places of pictures
    SetRollParameters();
    sprites.Place(mesh);  // in the material that rolls
}

void RichText::TakeGeneratedLinks()
{
    links.clear();
    for (const LinkRange& link : generator().links()) {
        const size_t start = static_cast<size_t>(link.startArgument), end = static_cast<size_t>(link.endArgument);
        links.push_back({link.startVertex, link.endVertex, ToUtf8(ShownText().substr(start, end - start))});
    }
}

// A link over vertices 40 to 80 with a line beginning at vertex 60 gets two boxes, one for 40 to
// 59 and one for 60 to 79. A link that lies wholly beyond the mesh gets none. The search needs the
// lines in ascending order of their first vertex.
void RichText::FindLinkBoxes(const VertexStream& mesh)
{
    linkBoxes.clear();
    for (size_t link = 0; link < links.size(); ++link) {
        const int start = links[link].startVertex, end = std::min(links[link].endVertex, mesh.count());
        for (int i = start; i < end; ++i) {
            const Vector3 point = mesh.At(i).position;
            const bool beginsLine = std::ranges::binary_search(generator().lines(), i, {}, &TextLine::firstVertex);
            // A box starts as a single point and grows below. The first vertex of a link opens
            // one, so back() belongs to this link.
            if (i == start || beginsLine) linkBoxes.push_back({{point.x, point.y, 0, 0}, link});
            Rect& box = linkBoxes.back().area;
            box = Rect::MinMax(box.x, std::min(box.y, point.y), std::max(box.xMax(), point.x), std::max(box.yMax(), point.y));
        }
    }
}

void RichText::ApplyGradient(VertexStream& mesh) const
{
    float left = Mathx::Infinity, right = -Mathx::Infinity;
    for (int i = 0; i < mesh.count(); ++i) {
        left = std::min(left, mesh.At(i).position.x);
        right = std::max(right, mesh.At(i).position.x);
    }
    // If the mesh spans x from 10 to 110 the scale is 0.01, and a vertex at 60 takes the colour at
    // 0.5. A mesh without width would divide by zero, so it uses 1.
    const float scale = Mathx::Approximately(left, right) ? 1 : 1 / (right - left);
    // Moves forward alongside the vertices, which works because the links are in text order.
    auto link = links.begin();
    for (int i = 0; i < mesh.count(); ++i) {
        while (link != links.end() && i >= link->endVertex) ++link;
        if (link != links.end() && i >= link->startVertex) continue;  // links keep their colour
        UiVertex& vertex = mesh.At(i);
        const float part = scale * (vertex.position.x - left);
        Color32 shade(effectGradient.Evaluate(part > 0 ? std::min(part, 1.0f) : 0));
        // Keeps the vertex's own transparency and replaces just the colour.
        shade.a = vertex.color.a;
        vertex.color = shade;
    }
}

void RichText::OnPointerDown(PointerEvent&)
{
    isPress = true;
    isLongPress = false;
    if (actionLongPress && AppFacade::coroutineManager) AppFacade::coroutineManager->BeginMonoCoroutine(TrackLongPress(), this);
}

Routine RichText::TrackLongPress()
{
    const double start = Time::realtimeSinceStartup();
    while (isPress && Time::realtimeSinceStartup() - start <= longPressTime) co_await NextFrame{};
    // The loop also ends on release, so the press has to be checked again.
    if (!isPress || isLongPress || !IsActive()) co_return;  // or another finger has told it
    // Set before the call, so that the click which follows the release is swallowed in
    // OnPointerClick.
    isLongPress = true;
    actionLongPress();
}

void RichText::OnPointerClick(PointerEvent& event)
{
    if (std::exchange(isLongPress, false)) return;
    Vector2 point;
    RectMath::ScreenToLocal(rectTransform(), event.position, event.pressCamera().Get(), point);
    // The boxes are in mesh coordinates, while the material shifts what is drawn. With an offset
    // of 30, a click at x 10 looks for a link at 40.
    point.x += material()->GetFloat("_RollOffset"_id);
    const auto hit = std::ranges::find_if(linkBoxes, [&](const LinkBox& box) { return box.area.Contains(point); });
    const std::string parameter = hit == linkBoxes.end() ? "" : links[hit->link].parameter;  // listeners may change the text
    onHrefClick.Raise(parameter);
}

void RichText::OnEnable()
{
    RefreshOutput();
    sprites.Fill(outputText);  // a pool may have taken them off
    UIText::OnEnable();
}

void RichText::Update()
{
    sprites.Animate(Time::deltaTime);
    UIText::Update();
}

void RichText::OnDestroy()
{
    OnClear();
    if (AppFacade::coroutineManager) AppFacade::coroutineManager->OnObjectDestroy(this);
    sprites.Release();
    UIText::OnDestroy();
}

// The described base is Text, so the rolling fields inherited from UIText are listed here again.
void RichText::Describe(TypeBuilder<RichText>& t)
{
    t.Name("RichText").Base<Text>();
    AddLook<&RichText::enableGradient>(t, "enableGradient");
    t.Saved<Access::None>("longPressTime", &RichText::longPressTime);
    t.Saved<Access::None>("isRelyOnFontSize", &RichText::isRelyOnFontSize);
    t.Saved<Access::None>("effectGradient", &RichText::effectGradient);
    t.Saved<Access::None>("autoRoll", &RichText::autoRoll);
    t.Saved<Access::None>("updateRollPerFrame", &RichText::updateRollPerFrame);
    t.Saved<Access::None>("rollHeadStopTime", &RichText::rollHeadStopTime);
    t.Saved<Access::None>("rollTailStopTime", &RichText::rollTailStopTime);
    t.Saved<Access::None>("rollSpeed", &RichText::rollSpeed);
    t.Field<Access::Write>("actionLongPress", &RichText::actionLongPress);
    t.Method("SetRaycastTarget", &RichText::SetRaycastTarget);
    t.Method("SetGradientColors", &RichText::SetGradientColors);
    t.Method("SetClickAction", &RichText::SetClickAction, {Value()});
}

static const Registered<RichText> registered;

}
