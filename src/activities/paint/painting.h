#pragma once

#include "core/names.h"
#include "host/maths/color.h"
#include "host/object/object.h"

#include <vector>

namespace Draxen
{
class LuaTable;
}

// What the painters share.
namespace Draxen::Painter
{

/// The colour of a brush, which can drift through a list of colours while it paints.
class BrushColor
{
public:
    Color brushColor = Color::White;
    bool colorful = false;
    float colorfulChangeRate = 0;  // colours a second

    void SetColorList(const LuaTable& colors);  // its other values are skipped

protected:
    void AdvanceColor();  // by the frame's time, however often it is called in that frame

    template <class T>
    static void DescribeColor(TypeBuilder<T>& t)
    {
        t.Saved("brushColor", &BrushColor::brushColor);
        t.Saved("colorful", &BrushColor::colorful);
        t.Saved("colorfulChangeRate", &BrushColor::colorfulChangeRate);
        t.Method("SetColorList", [](T& painter, const LuaTable& colors) { painter.SetColorList(colors); });
    }

private:
    std::vector<Color> colorfulColor;
    size_t colorfulCurIndex = 0;
    float colorfulTime = 0;
};

/// The shader comes from the resources, or from the engine while there are none. Null without the shader.
Ref<Material> CreateMaterial(std::string_view shaderName);

void CopyInto(RenderTexture& target, Texture& source, Material* material = nullptr);  // the active target stays
/// A readable copy that the caller owns, made by way of a render texture of that name.
Ref<Texture2D> ReadBack(RenderTexture& painting, std::string_view copyName, bool gammaToLinear);

}
