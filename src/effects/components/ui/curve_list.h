#pragma once

#include "core/names.h"
#include "host/maths/curve.h"
#include "host/maths/values.h"
#include "host/scene/component.h"

namespace Draxen
{

/// Lays copies of an item out along a closed path, and scrolls them by vertical swipes. It comes to rest on whole items.
class CurveList : public Component
{
public:
    Ref<GameObject> item;  // with a canvas group
    int amount = 0;
    AnimationCurve curvex, curvey, curvez;  // the path, from 0 to 1
    float scale = 0;
    float space = 0;     // between two items, as the scroll counts
    float evaluate = 0;  // how far an item looks ahead along the path for its tilt
    Vector3 rotation;
    Vector2 range;  // the shares of the path over which items fade in and out
    float inert = 0.95f, vScale = 0.5f, magnet = 0.06f;

    float scroll = 0;
    int select = 0;  // it is drawn on top

    static void Describe(TypeBuilder<CurveList>& t);

protected:
    void Start() override { Init(); }
    void Update() override;

private:
    void Init();
    void Sprial();
    void Place(GameObject& object, float t) const;

    std::vector<Ref<GameObject>> items;
    float s = 0;  // the scroll that is shown
    float velo = 0;
};

}
