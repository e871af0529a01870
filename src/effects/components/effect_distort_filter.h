#pragma once

#include "core/names.h"
#include "host/scene/component.h"

namespace Draxen::Utility
{

/// Lets at most two effects distort the screen. Any further one hides its distortion until it is enabled again.
class EffectDistortFilter : public Component
{
public:
    void SetGrabEnable(bool enable);

    static void Describe(TypeBuilder<EffectDistortFilter>& t);

protected:
    void OnEnable() override;
    void Update() override;
    void OnDisable() override;

private:
    static constexpr float updateTime = 0.06f;  // seconds

    inline static int grabExist = 2;  // free slots
    bool grabHere = false;            // it holds one
    Ref<GameObject> grabObject;
    double nextUpdateTime = 0;
};

}
