#pragma once

#include "host/scene/component.h"

namespace host
{

/// The wind of a scene, towards where its object looks.
class WindZone : public Component
{
public:
    float strength = 1, turbulence = 1, pulseMagnitude = 0.5f, pulseFrequency = 0.01f;

    static Ref<WindZone> First();  // the one that counts: it blows longest

    static void Describe(TypeBuilder<WindZone>& t);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    inline static std::vector<WindZone*> blowing;
};

/// How a kind of tree sways.
class WindAsset : public Named
{
public:
    static void Describe(TypeBuilder<WindAsset>& t);
};

/// Sways a tree: its shader reads the wind from the properties of the renderer beside it.
class SwayingTree : public Component
{
public:
    Ref<WindAsset> wind;

    void ComputeWind();
    int evaluations = 0;  // for tests

    static void Describe(TypeBuilder<SwayingTree>& t);
};

}
