#pragma once

#include "core/names.h"
#include "host/maths/curve.h"
#include "host/maths/values.h"
#include "host/render/textures/texture.h"

namespace QXV3::UniversalParticleSystem
{

/// A value over a particle's life, baked into a row of pixels for the kernels. Its owner calls `Release`; a copy bakes its own.
class RampBase
{
public:
    static constexpr int Width = 1024;

    RampBase() = default;
    RampBase(const RampBase& other) : Enable(other.Enable), Format(other.Format) {}
    RampBase& operator=(const RampBase& other) { return Enable = other.Enable, Format = other.Format, *this; }

    void Setup();   // a new texture, baked
    void Update();  // bakes it again
    void Release();
    Ref<Texture2D> Texture() const { return texture; }

    bool Enable = false;
    TextureFormat Format = TextureFormat::RGBAFloat;

protected:
    ~RampBase() = default;
    virtual Color Evaluate(float time) const = 0;

private:
    Ref<Texture2D> texture;
};

class ColorRamp : public RampBase
{
public:
    virtual ~ColorRamp() = default;

    host::Gradient Gradient;

    static void Describe(TypeBuilder<ColorRamp>& t);

protected:
    Color Evaluate(float time) const override { return Gradient.Evaluate(time); }
};

class ColorRampRange final : public ColorRamp
{
public:
    float Range = 1;  // kept in assets, not baked

    static void Describe(TypeBuilder<ColorRampRange>& t);
};

class CurveRamp final : public RampBase
{
public:
    CurveRamp() { Format = TextureFormat::RFloat; }

    AnimationCurve Curve;

    static void Describe(TypeBuilder<CurveRamp>& t);

protected:
    Color Evaluate(float time) const override { return {Curve.Evaluate(time), 0, 0, 0}; }
};

/// The settings of a noise, which kernels get as numbers. It can also be baked; then its owner calls `Release`.
class NoiseTexture
{
public:
    static constexpr int textureWidth = 1024, textureHeight = 1024;

    void Setup();  // as the noise stands now
    void Release();
    Ref<Texture2D> Texture() const { return texture; }

    bool Enable = false;
    Vector3 NoiseAmplitude, NoiseScale = Vector3::One;
    Vector4 NoiseOffset, NoiseOffsetSpeed;

    static void Describe(TypeBuilder<NoiseTexture>& t);

private:
    Ref<Texture2D> texture;
};

}
