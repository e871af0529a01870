#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen::GUIs
{

/// Curls one page: an animation moves its back, and the mask and the shadows follow the fold.
class PageCurl : public Component
{
public:
    Ref<RectTransform> root, Back, Front, Mask, ShadowBack, ShadowFront;
    bool enableShadow = true;

    static void Describe(TypeBuilder<PageCurl>& t);

protected:
    void OnEnable() override;
    void LateUpdate() override;

private:
    bool isComplete() const { return root && Back && Front && Mask; }
    bool hasShadows() const { return enableShadow && ShadowBack && ShadowFront; }
    void ResetFront();
};

/// Plays a clip on its object whatever the time scale is, from its start at each enabling.
class UnscaleAnimation : public Component
{
public:
    Ref<AnimationClip> clip;
    bool loop = false;

    static void Describe(TypeBuilder<UnscaleAnimation>& t);

protected:
    void OnEnable() override;
    void Update() override;

private:
    double startTick = 0;
};

}
