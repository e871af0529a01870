/*
 * Edits the point lists of line graphics for a drawing puzzle and can copy them into the scene as
 * trails. The graphics themselves hold the points, so each change reads a list, alters the copy
 * and sets it again. Pairs of line and mirror are added first, and their order gives the index
 * that the other methods take. Changing a line leaves its mirror as it was until
 * UpdateSymmetricPath or SetSymmetricLastPointPos is called. DisplaySceneEffect reads whatever
 * both hold at that moment.
 */
#include "activities/puzzle/one_touch_drawing.h"

#include "effects/components/trails/polyline_render.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/ui/line_graphic.h"
#include "script/lua_table.h"

namespace Draxen::GUIs
{

using Utility::PolylineRender;

namespace
{

// 200 units of the interface become 1 in the scene, before the scale given to DisplaySceneEffect.
constexpr float SCENE_UNITS = 0.005f;  // for each unit of the interface

// The axis is x = 0 of the graphic's own points, so (30, 40) becomes (-30, 40).
Vector2 Mirrored(Vector2 point)
{
    return {-point.x, point.y};
}

// An empty line stays empty, as there is no end to move.
void MoveLastPoint(LineGraphic& line, Vector2 to)
{
    std::vector<Vector2> points = line.points();
    if (!points.empty()) points.back() = to;
    line.SetPoints(std::move(points));
}

void QueuePoints(PolylineRender& trail, const std::vector<Vector2>& points, const Matrix4& toScene)
{
    using enum PolylineRender::PointType;
    // The first test wins, so a single point is a START without an END. Two points give START and
    // END, and further ones between them are MID.
    for (size_t i = 0; i < points.size(); ++i)
        trail.points.push_back({toScene.TransformPoint((points[i] * SCENE_UNITS).WithZ()), i == 0                   ? START
                                                                                           : i + 1 == points.size() ? END
                                                                                                                    : MID});
}

}

void OneTouchDrawing::SetLineRenderer(const RectTransform& bgLine)
{
    bgLineRenderer = bgLine.gameObject().GetComponent<LineGraphic>();
}

// The first pair gets index 0, although the entries of the Lua tables count from 1.
void OneTouchDrawing::AddLineRenderer(const RectTransform& line, const RectTransform& symmetricLine)
{
    paths.push_back({line.gameObject().GetComponent<LineGraphic>(), symmetricLine.gameObject().GetComponent<LineGraphic>()});
}

void OneTouchDrawing::SetLineThickness(int lineWidth, int bgLineWidth)
{
    if (bgLineRenderer) bgLineRenderer->SetThickness(static_cast<float>(bgLineWidth));
    for (const auto& [line, mirror] : paths) {
        line->SetThickness(static_cast<float>(lineWidth));
        mirror->SetThickness(static_cast<float>(lineWidth));
    }
}

void OneTouchDrawing::SetLineSprite(Sprite* lineSprite, Sprite* symmetricSprite)
{
    for (const auto& [line, mirror] : paths) {
        if (line) line->SetSprite(lineSprite);
        if (mirror) mirror->SetSprite(symmetricSprite);
    }
}

// Reads pairs from entry 1 on and drops an odd number at the end: of 5 numbers, 1 to 4 make two
// points. A missing number counts as 0. SetLineRenderer must have supplied the line before.
void OneTouchDrawing::SetBgPath(const LuaTable& numbers)
{
    const auto wholeAt = [&](int i) { return static_cast<float>(std::nearbyint(numbers.Get(i, 0.0))); };
    std::vector<Vector2> points;
    for (int i = 1, length = numbers.Length(); i < length; i += 2) points.push_back({wholeAt(i), wholeAt(i + 1)});
    bgLineRenderer->SetPoints(std::move(points));
}

// Inner nodes appear twice, because each piece has its own two ends: nodes A, B, C give A, B, B,
// C, startPos, curPos. One node gives just the piece to the finger, and no nodes empty the line.
void OneTouchDrawing::UpdateMovePath(const LuaTable& nodes, Vector2 startPos, Vector2 curPos, int index)
{
    const auto placeOf = [&](int i) { return nodes[i].As<Held<LuaTable>>()->Get("pos", Vector2::Zero); };
    const int count = nodes.Length();
    std::vector<Vector2> points;  // two for each piece
    for (int i = 1; i < count; ++i) points.insert(points.end(), {placeOf(i), placeOf(i + 1)});
    if (count > 0) points.insert(points.end(), {startPos, curPos});
    PathAt(index).line->SetPoints(std::move(points));
}

void OneTouchDrawing::clearMovePath(int index)
{
    PathAt(index).line->SetPoints({});
    PathAt(index).mirror->SetPoints({});
}

// After UpdateMovePath the last point is curPos, so this follows the finger without building the
// list from the nodes again.
void OneTouchDrawing::SetLastPointPos(Vector2 pos, int index)
{
    MoveLastPoint(*PathAt(index).line, pos);
}

// Takes the place on the player's side, not one that is mirrored already.
void OneTouchDrawing::SetSymmetricLastPointPos(Vector2 pos, int index)
{
    MoveLastPoint(*PathAt(index).mirror, Mirrored(pos));
}

void OneTouchDrawing::UpdateSymmetricPath()
{
    for (const auto& [line, mirror] : paths) {
        std::vector<Vector2> points = line->points();
        std::ranges::transform(points, points.begin(), Mirrored);
        mirror->SetPoints(std::move(points));
    }
}

// Empties lines and mirrors but keeps the pairs, so indices stay valid. The background line is
// left alone.
void OneTouchDrawing::ClearPathPoints()
{
    for (int i = 0; i < std::ssize(paths); ++i) clearMovePath(i);
}

// The coordinates change places as they are, without being mirrored; thickness and sprite stay
// with their graphic. The copy is needed because the first SetPoints overwrites the line.
void OneTouchDrawing::SwapPathPoints()
{
    for (const auto& [line, mirror] : paths) {
        std::vector<Vector2> drawn = line->points();
        line->SetPoints(mirror->points());
        mirror->SetPoints(std::move(drawn));
    }
}

Ref<GameObject> OneTouchDrawing::DisplaySceneEffect(Vector3 pos, Vector3 rotate, float scale, const Color& color, float speed,
                                                    float width) const
{
    const Ref<GameObject> root = GameObject::Create("Polyline Root");
    const Matrix4 toScene = Matrix4::Placement(pos, Quaternion::Euler(rotate), Vector3::One * scale);
    for (const auto side : {&Path::line, &Path::mirror}) {
        for (const Path& path : paths) {
            const Ref<GameObject> object = GameObject::Create("Polyline Render");
            object->transform().SetParent(&root->transform());
            PolylineRender& trail = *object->AddComponent<PolylineRender>();
            trail.color = color;
            trail.speed = speed;
            trail.width = width;
            // The points already include pos, rotate and scale, which is why the root is given no
            // placement of its own.
            QueuePoints(trail, (path.*side)->points(), toScene);
        }
    }
    return root;
}

void OneTouchDrawing::Describe(TypeBuilder<OneTouchDrawing>& t)
{
    using D = OneTouchDrawing;
    t.Name("Draxen.GUIs.OneTouchDrawing").Base<Shared>();
    t.Constructor<>();
    t.Method("SetLineRenderer", &D::SetLineRenderer);
    t.Method("AddLineRenderer", &D::AddLineRenderer);
    t.Method("SetBgPath", &D::SetBgPath);
    t.Method("UpdateMovePath", &D::UpdateMovePath);
    t.Method("clearMovePath", &D::clearMovePath);
    t.Method("SetLastPointPos", &D::SetLastPointPos);
    t.Method("SetSymmetricLastPointPos", &D::SetSymmetricLastPointPos);
    t.Method("UpdateSymmetricPath", &D::UpdateSymmetricPath);
    t.Method("ClearPathPoints", &D::ClearPathPoints);
    t.Method("SwapPathPoints", &D::SwapPathPoints);
    t.Method("SetLineThickness", &D::SetLineThickness);
    t.Method("SetLineSprite", &D::SetLineSprite);
    t.Method("DisplaySceneEffect", &D::DisplaySceneEffect);
}

static const Registered<OneTouchDrawing> registered;

}
