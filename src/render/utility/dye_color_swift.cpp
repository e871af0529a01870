/*
 * Cycles dye colours over time on the materials in Mat. SetDyeNode stores one node per index and
 * converts its colours in advance for HSV or L*a*b* blending. While ColorSwiftEnable is set,
 * Update takes each animated node's phase, gets the blended colour from ColorAt and writes it to
 * the property of the node's area.
 */
#include "render/utility/dye_color_swift.h"

#include "app/const/shader_config_data.h"
#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/scene/game_object.h"
#include "host/scene/time_phase.h"

#include <algorithm>
#include <cmath>

namespace Draxen::GraphicUtility
{

using Const::ShaderConfigData;

namespace
{

PropertyKey PropertyOf(DyeColorSwift::DyeAreaEnum area)
{
    // In the enum's order, which the numbers in the names do not follow: DyeColor2 writes
    // _DyeColor3, DyeColor3 writes _DyeColor4 and hueDyeColor writes _DyeColor2.
    static const PropertyKey keys[] = {"_DyeColor0", "_DyeColor1", "_DyeMaskColor", "_DyeColor3",
                                       "_DyeColor4", "_DyeColor2", "_CubemapColor", "_SpecularColor"};
    const auto index = static_cast<size_t>(area);
    // Areas arrive as plain ints. One out of range, including a negative one that wraps to a huge
    // index, falls back to _DyeMaskColor.
    return index < std::size(keys) ? keys[index] : PropertyOf(DyeColorSwift::DyeAreaEnum::DyeColor);
}

bool TakesDye(const Shader& shader)
{
    // Hair is known by the shader's name alone.
    return ShaderConfigData::IsCharacterPBRTransparent(shader) || ShaderConfigData::IsCharacterPBR(shader, true) ||
           ShaderConfigData::IsFur(shader) || shader.NameContains("Hair");
}

Vector3 ToHsv(const Color& color)
{
    Vector3 hsv;
    color.ToHsv(hsv.x, hsv.y, hsv.z);
    return hsv;
}

/// The hue goes the short way round.
Color BlendHsv(Vector3 from, Vector3 to, float t)
{
    // From 0.9 to 0.1 the target becomes 1.1, so halfway is 1.0, which the floor below wraps to 0
    // (red) instead of passing through 0.5 (cyan).
    if (to.x - from.x > 0.5f)
        from.x += 1;
    else if (from.x - to.x > 0.5f)
        to.x += 1;
    const Vector3 hsv = from + (to - from) * t;
    return Color::FromHsv(hsv.x - std::floor(hsv.x), hsv.y, hsv.z);
}

constexpr float WhiteX = 0.95047f, WhiteZ = 1.08883f;  // D65

// Both directions take channels to run to 255, although dyes run to 1. The look of the blends depends on it.
Vector3 RGBtoLab(const Color& color)
{
    // A dye channel of 1 becomes 0.0039 here, below the threshold, so dyes up to 1 use only the
    // straight part of this curve and of the next.
    const auto linear = [](float v) { return v <= 0.04045f ? v / 12.92f : std::pow((v + 0.055f) / 1.055f, 2.4f); };
    const auto f = [](float t) { return t > 0.008856f ? std::cbrt(t) : (903.3f * t + 16) / 116; };
    const float r = linear(color.r / 255), g = linear(color.g / 255), b = linear(color.b / 255);
    const float fx = f((0.4124564f * r + 0.3575761f * g + 0.1804375f * b) / WhiteX);
    const float fy = f(0.2126729f * r + 0.7151522f * g + 0.072175f * b);
    const float fz = f((0.0193339f * r + 0.119192f * g + 0.9503041f * b) / WhiteZ);
    return {116 * fy - 16, 500 * (fx - fy), 200 * (fy - fz)};
}

Color LabtoRGB(Vector3 lab)
{
    // Undoes f above: 0.13793 is 16 / 116 and 7.787 is 903.3 / 116. Change the two together, or
    // colours shift even where nothing is blended.
    const auto g = [](float u) { return u * u * u > 0.008856f ? u * u * u : (u - 0.13793103f) / 7.787f; };
    const auto channel = [](float v) {
        return 255 * (v <= 0.0031308f ? 12.92f * v : 1.055f * std::pow(v, 0.41666666f) - 0.055f);
    };
    const float fy = (lab.x + 16) / 116;
    const float x = WhiteX * g(fy + lab.y / 500), y = g(fy), z = WhiteZ * g(fy - lab.z / 200);
    return {channel(3.2404542f * x - 1.5371385f * y - 0.4985314f * z), channel(-0.969266f * x + 1.8760108f * y + 0.041556f * z),
            channel(0.0556434f * x - 0.2040259f * y + 1.0572252f * z)};
}

}

Color DyeColorSwift::DyeNode::ColorAt(float timer) const
{
    const float t = Mathx::Clamp01(timer - std::floor(timer));
    if (area == DyeAreaEnum::hueDyeColor) {
        // A hue node may have no colours; black then stands in, and only red is animated.
        Color color = colors.empty() ? Color(0, 0, 0) : colors.front();
        color.r = t;  // the shader reads the hue's phase here
        return color;
    }
    const int count = static_cast<int>(colors.size());
    // The second modulo keeps negative timers in range: with 3 colours, -0.5 has floor -1 and
    // gives index 2, blending halfway towards index 0. The list must not be empty, as count
    // divides.
    const auto from = static_cast<size_t>((Mathx::FloorToInt(timer) % count + count) % count);
    const size_t to = (from + 1) % colors.size();
    switch (lerpType) {
        case LerpTypeEnum::RGB: return Color::Lerp(colors[from], colors[to], t);
        case LerpTypeEnum::HSV: return BlendHsv(converted[from], converted[to], t);
        case LerpTypeEnum::LAB: return LabtoRGB(converted[from] + (converted[to] - converted[from]) * t);
    }
    // Reached by a blend type outside the enum: the colour then steps without blending.
    return colors[from];
}

void DyeColorSwift::SetDyeNode(int nodeIndex, int dyeArea, int lerpType, bool enable, float speed, std::vector<Color> colorList)
{
    DyeNode node{
        nodeIndex, static_cast<DyeAreaEnum>(dyeArea), static_cast<LerpTypeEnum>(lerpType), enable, speed, std::move(colorList),
        {}};
    // One colour leaves nothing to blend, and none would divide by zero in ColorAt. Hue nodes are
    // exempt because they animate the phase itself.
    if (node.colors.size() < 2 && node.area != DyeAreaEnum::hueDyeColor) node.animates = false;
    for (const Color& color : node.colors) {
        // Converted once here, so each frame only has to convert the blend back. The entries must
        // match the colours one for one, as ColorAt uses the same indices for both.
        if (node.lerpType == LerpTypeEnum::HSV) node.converted.push_back(ToHsv(color));
        if (node.lerpType == LerpTypeEnum::LAB) node.converted.push_back(RGBtoLab(color));
    }
    // A replaced node keeps its place. The order matters when two nodes share an area, since the
    // later one overwrites the colour.
    if (const auto old = std::ranges::find(nodes, nodeIndex, &DyeNode::index); old != nodes.end())
        *old = std::move(node);
    else
        nodes.push_back(std::move(node));
}

void DyeColorSwift::Forget(GameObject& object, const std::vector<Ref<Material>>& materials)
{
    const Ref<DyeColorSwift> swift = object.GetComponent<DyeColorSwift>();
    if (!swift) return;
    // Drops every occurrence, so this component no longer recolours them.
    std::erase_if(swift->Mat, [&](const auto& material) { return std::ranges::find(materials, material) != materials.end(); });
}

void DyeColorSwift::Update()
{
    if (!ColorSwiftEnable) return;
    for (const DyeNode& node : nodes) {
        if (!node.animates) continue;
        // The cycle is as long as the colour list: 3 colours at a speed of 0.5 take 6 seconds. The
        // minimum of 1 serves hue nodes without colours.
        const Color color = node.ColorAt(TimePhase(node.speed, std::max<size_t>(node.colors.size(), 1)));
        for (const Ref<Material>& material : Mat) {
            // Materials that are null, have no shader or take no dye are skipped but stay in the
            // list.
            if (material && material->shader() && TakesDye(*material->shader())) material->SetColor(PropertyOf(node.area), color);
        }
    }
}

void DyeColorSwift::DyeNode::Describe(TypeBuilder<DyeNode>& t)
{
    t.Name("Draxen.GraphicUtility.DyeColorSwift.DyeNode");
    t.Saved("index", &DyeNode::index);
    t.Saved("area", &DyeNode::area);
    t.Saved("lerpType", &DyeNode::lerpType);
    t.Saved("animates", &DyeNode::animates);
    t.Saved("speed", &DyeNode::speed);
    t.Saved("colors", &DyeNode::colors);
    // Saved as well, because only SetDyeNode computes it and ColorAt would index an empty list
    // without it.
    t.Saved("converted", &DyeNode::converted);
}

void DyeColorSwift::Describe(TypeBuilder<DyeColorSwift>& t)
{
    t.Name("Draxen.GraphicUtility.DyeColorSwift").Base<Component>();
    t.Saved<Access::None>("nodes", &DyeColorSwift::nodes);
    t.Saved("ColorSwiftEnable", &DyeColorSwift::ColorSwiftEnable);
}

static const Registered<DyeColorSwift::DyeNode, DyeColorSwift> registered;

}
