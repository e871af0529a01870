#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/object.h"

namespace Draxen
{
class LuaTable;
}

namespace Draxen::GUIs
{

/// The lines of a figure that is to be drawn in one stroke: the figure itself, the player's paths, and a mirror image of each.
/// The rules are the scripts'. An index without a path throws.
class OneTouchDrawing : public Shared
{
public:
    void SetLineRenderer(const RectTransform& bgLine);
    void AddLineRenderer(const RectTransform& line, const RectTransform& symmetricLine);
    void SetLineThickness(int lineWidth, int bgLineWidth);
    void SetLineSprite(Sprite* lineSprite, Sprite* symmetricSprite);

    void SetBgPath(const LuaTable& numbers);  // x1, y1, x2, y2 and so on
    /// The nodes visited, each with a field "pos", and then the piece that follows the finger.
    void UpdateMovePath(const LuaTable& nodes, Vector2 startPos, Vector2 curPos, int index);
    void clearMovePath(int index);
    void SetLastPointPos(Vector2 pos, int index);
    void SetSymmetricLastPointPos(Vector2 pos, int index);  // mirrors it
    void UpdateSymmetricPath();
    void ClearPathPoints();
    void SwapPathPoints();

    /// Draws all paths again as glowing trails in the scene. The caller owns their root.
    Ref<GameObject> DisplaySceneEffect(Vector3 pos, Vector3 rotate, float scale, const Color& color, float speed,
                                       float width) const;

    static void Describe(TypeBuilder<OneTouchDrawing>& t);

private:
    struct Path {
        Ref<LineGraphic> line, mirror;
    };

    const Path& PathAt(int index) const { return paths.at(static_cast<size_t>(index)); }

    std::vector<Path> paths;
    Ref<LineGraphic> bgLineRenderer;
};

}
