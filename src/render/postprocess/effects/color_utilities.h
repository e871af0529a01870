#pragma once

#include "core/names.h"
#include "host/maths/values.h"

namespace Draxen::PostProcessing::ColorUtilities
{

float GammaToLinear(float value), LinearToGamma(float value);

// White balance. Temperature and tint run from -100 to 100; the result scales the long, medium and short cones.
float StandardIlluminantY(float x);
Vector3 CIExyToLMS(float x, float y);
Vector3 ComputeColorBalance(float temperature, float tint);

// From a trackball: a colour in x, y and z, an offset in w.
Vector3 ColorToLift(const Vector4& color), ColorToInverseGamma(const Vector4& color), ColorToGain(const Vector4& color);

float LinearToLogC(float x), LogCToLinear(float x);

uint32_t ToHex(const Color& color);  // 0xAARRGGBB
Color ToRGBA(uint32_t hex);

}
