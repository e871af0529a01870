#pragma once

#include "core/names.h"
#include "host/maths/values.h"

#include <string>

namespace Draxen::Entites
{

/// The dyes, the cubemap light and the perm of a character's hair.
struct HairColor {
    static constexpr Vector4 DYE_DEFAULT{0, 0, 1, 1}, ORNATE_DEFAULT{0, 0, 0, 1};
    static constexpr uint64_t AllSlots = ~uint64_t(0);

    bool isOpenGradual = false;       // gradient dye
    bool isOpenTiaoRan = false;       // streak dye
    bool isOpenTanfa = false;         // perm
    Vector4 dye0Color = DYE_DEFAULT;  // the main colour
    Vector4 dye1Color = DYE_DEFAULT;  // the gradient's colour, and its position in w
    Color hairSpecColor;
    Color dyeMaskColor;  // of the streaks
    Vector4 ornateDye0 = ORNATE_DEFAULT, ornateDye1 = ORNATE_DEFAULT, ornateMask = ORNATE_DEFAULT, ornateHue = ORNATE_DEFAULT;
    Vector4 lightDye;  // colour of the cubemap light; zero switches it off
    float flColorStrength = -1, flLightStrength = -1, flVague = -1, flLightChangeSpeed = -1;  // negative: the material's own
    std::string flTexPath;
    int tiaoRanAreaIndex = 0;
    float tanFaLong = 0, tanFaFrequen = 0, tanFaBochang = 0;  // the perm's length, frequency and wavelength
    bool forceHideHairDress = false;

    /// Bit i of the mask takes slot i. The light's slots are taken with every mask but 0, which reads nothing.
    void Inflate(uint64_t mask = AllSlots);
    void Deflate() const;  // the four hair colours only

    void SetMainColor(Color color) { dye0Color = {color.r, color.g, color.b, dye0Color.w}; }
    void SetGradColor(Color color) { dye1Color = {color.r, color.g, color.b, dye1Color.w}; }
    void SetHairGradPos(float position) { dye1Color.w = position; }
    void SetSpecColor(Color color) { hairSpecColor = color; }
    void SetTiaoRanColor(Color color) { dyeMaskColor = color; }
    void SetHairTanfa(float frequency, float wavelength, float length);
};

/// Two colours that blend into each other along the hair.
struct HairBalayageColor {
    float hue = 0, saturation = 0, lightness = 0, range = 0;
    Color balayageColor1{0, 0, 0, 1}, balayageColor2{0, 0, 0, 1};
    float speed1 = 0, speed2 = 0;
    float colorWeight1 = 0, colorWeight2 = 0;
    float tilepos1 = 0, tilepos2 = 0;
    std::string balayageTexPath;

    void Inflate();
    void Deflate() const;
};

}
