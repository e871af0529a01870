#pragma once

#include "core/names.h"
#include "host/scene/transform.h"

namespace Draxen
{

/// Keeps a sheet of unit size just in front of the world camera, filling its view.
class ScreenEffectAutoAdjust : public Component
{
public:
    static void FitToView(Transform& sheet, const Camera& camera);  // the sheet is a child of the camera
    static void AutoAdjustAspectRatio(Transform& sheet, const Camera& camera, float z);

    static void Describe(TypeBuilder<ScreenEffectAutoAdjust>& t);

protected:
    void Awake() override { owner = transform().parent(); }
    void Update() override;

private:
    Ref<Transform> owner;  // its parent before it hung itself under the camera; it shows and ends with that
};

}
