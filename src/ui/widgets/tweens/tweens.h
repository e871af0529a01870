#pragma once

#include "ui/widgets/tweens/base_tween.h"

namespace Draxen
{

class AlphaTween : public BaseTween
{
public:
    float from = 0, to = 1;
    Ref<Graphic> target;  // by default that of its object

    void ResetTween() override;
    static void Describe(TypeBuilder<AlphaTween>& t);

protected:
    void BeginPlay() override;
};

class ColorTween : public BaseTween
{
public:
    Color from{1, 1, 1, 0}, to = Color::White;
    Ref<Graphic> target;  // by default that of its object

    void ResetTween() override;
    static void Describe(TypeBuilder<ColorTween>& t);

protected:
    void BeginPlay() override;
};

class CanvasGroupTween : public BaseTween
{
public:
    float from = 0, to = 1;
    Ref<GameObject> target;  // by default its own; it gets a canvas group if it has none

    void ResetTween() override;
    static void Describe(TypeBuilder<CanvasGroupTween>& t);

protected:
    void Awake() override { Group(); }
    void BeginPlay() override;

private:
    CanvasGroup& Group();
};

/// Moves its object by an offset from where it stood at the first play.
class MoveTween : public BaseTween
{
public:
    Vector3 add;

    void ResetTween() override;
    static void Describe(TypeBuilder<MoveTween>& t);

protected:
    void BeginPlay() override;
    void OnShelved() override { BaseTween::OnShelved(), origin.reset(); }

private:
    RectTransform& Moved();

    std::optional<Vector3> origin;  // as anchored, which holds also after the window was turned
};

class PositionTween : public BaseTween
{
public:
    Vector3 from, to;

    void ResetTween() override;
    static void Describe(TypeBuilder<PositionTween>& t);

protected:
    void BeginPlay() override;
};

class RotationTween : public BaseTween
{
public:
    Vector3 from, to;  // degrees
    RotateMode rotateMode = RotateMode::Shortest;

    void ResetTween() override;
    static void Describe(TypeBuilder<RotationTween>& t);

protected:
    void BeginPlay() override;
};

class ScaleTween : public BaseTween
{
public:
    float from = 1, to = 0.9f;

    void ResetTween() override;
    static void Describe(TypeBuilder<ScaleTween>& t);

protected:
    void BeginPlay() override;
};

class ScaleTweenEx : public BaseTween
{
public:
    Vector3 from, to = Vector3::One;
    Ref<GameObject> target;  // by default its own

    void ResetTween() override;
    static void Describe(TypeBuilder<ScaleTweenEx>& t);

protected:
    void BeginPlay() override;

private:
    Transform& Scaled();
};

class SizeDeltaTween : public BaseTween
{
public:
    Vector2 from, to;
    Ref<RectTransform> target;  // by default its own

    void ResetTween() override;
    static void Describe(TypeBuilder<SizeDeltaTween>& t);

protected:
    void BeginPlay() override;

private:
    bool FindTarget();
};

/// Moves `target` between two marker objects, in the world.
class MovePosition : public BaseTween
{
public:
    Ref<GameObject> target, from, to;

    void Inverse() { isReverse = false, ReadMarkers(); }
    void Reverse() { isReverse = true, ReadMarkers(); }
    void ResetTween() override;
    static void Describe(TypeBuilder<MovePosition>& t);

protected:
    void Awake() override { ReadMarkers(); }
    void BeginPlay() override;

private:
    void ReadMarkers();

    Vector3 fromPos, toPos;
    bool isReverse = false;
};

}
