#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/callback.h"
#include "host/scene/component.h"
#include "host/ui/events/event_handlers.h"

#include <vector>

namespace Draxen
{

/// Wind across the width of the screen: a row of cells through which one damped wave runs to the right and one to the left, fed
/// by gusts at the edges and by drags. It also tells how the device is shaken.
class UIWindField : public Component, public IDrag
{
public:
    /// At an x of the world, which spans the screen from `-screenRatio` to `screenRatio`. Positive wind blows to the right.
    float Sample(float x, float screenRatio) const;
    void TouchFlow(float x, float v, float push);  // over the cells from x to x + v
    void WindPropagation();
    void OnDrag(PointerEvent& event) override;

    static float ScreenRatio();
    static float ViewUnit(const GameObject& shown);  // from the middle of its canvas's view to the upper edge

    // A cell holds the rightward wave's value and velocity in x and y, the leftward one's in z and w. At the edge where a wave
    // begins, its velocity is the base level of the gusts.
    std::vector<Vector4> windField;
    float k = 0, friction = 0, push = 0;
    float fixedGravity = 0, acclerp = 0.2f;
    float swingRegression = 0.9f, swingThreshold = 0.1f;
    bool swingtest = false;  // `tilt` stands in for the device's
    float tilt = 0;
    Callback<void()> ChimeStart, ChimeStop, SwingStart, SwingStop;

    std::vector<float> power;  // the net wind of each cell
    Vector3 g;                 // the force that shaking the device and gravity put on the cards
    float vel = 0;             // of the drag, in cells; 0 while nobody drags
    float ratio = 1;           // the screen's, at the start

    static void Describe(TypeBuilder<UIWindField>& t);

protected:
    void Start() override;
    void FixedUpdate() override;
    void OnDisable() override;  // ends the chiming and the swinging

private:
    void FeelShaking();

    Vector3 acc, acclast;  // the latter follows slowly
    float swing = 0;
    float viewUnit = 1;
    bool chiming = false, swining = false;
};

}
