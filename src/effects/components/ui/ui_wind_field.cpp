/*
 * Works in fixed steps: FixedUpdate turns the device's acceleration into `g` and a level of
 * swinging, moves both waves on, then lets the drag's speed fade, and reports changes through the
 * callbacks. Between steps OnDrag adds wind to the cells and speed to `vel`. Sample reads `power`,
 * so it feels a drag only after the next propagation.
 */
#include "effects/components/ui/ui_wind_field.h"

#include "core/game_log.h"
#include "host/device/device_input.h"
#include "host/device/screen_info.h"
#include "host/object/describe.h"
#include "host/render/camera.h"
#include "host/scene/game_object.h"
#include "host/scene/random.h"
#include "host/scene/time.h"
#include "host/ui/canvas.h"
#include "host/ui/events/pointer_event.h"

#include <algorithm>

namespace Draxen
{

float UIWindField::ScreenRatio()
{
    return static_cast<float>(ScreenInfo::width) / static_cast<float>(ScreenInfo::height);
}

float UIWindField::ViewUnit(const GameObject& shown)
{
    const auto canvas = shown.InParents<Canvas>(true);
    const Camera* const camera = canvas ? canvas->eventCamera() : nullptr;
    return camera && camera->orthographic ? camera->orthographicSize : 1;
}

void UIWindField::Start()
{
    viewUnit = ViewUnit(gameObject());
    ratio = ScreenRatio();
    power.assign(windField.size(), 0);
    if (windField.empty()) GameLog::Error("UIWindField {0} has no cells", name());
}

float UIWindField::Sample(float x, float screenRatio) const
{
    if (power.empty()) return 0;
    // Maps x to a place in the row: with a screenRatio of 2, a viewUnit of 5 and 5 cells, x = 5
    // gives (0.5 + 1) * 0.5 * 4 = 3.
    const float last = static_cast<float>(power.size() - 1), at = (x / (screenRatio * viewUnit) + 1) * 0.5f * last;
    if (at >= last) return power.back();
    // NaN ends here too, so it never becomes an index.
    if (!(at >= 0)) return power.front();
    const auto cell = static_cast<size_t>(at);
    return Mathx::Lerp(power[cell], power[cell + 1], at - std::floor(at));
}

void UIWindField::FixedUpdate()
{
    FeelShaking();
    WindPropagation();
    // A speed of 1 fades to 0.53 in six steps, and the seventh cuts it to 0, which ends the
    // chiming.
    vel *= 0.9f;
    if (std::abs(vel) < 0.5f) vel = 0;
    if (chiming == (vel != 0)) return;
    chiming = !chiming;
    (chiming ? ChimeStart : ChimeStop)();
}

void UIWindField::OnDisable()
{
    // Stops are called only for what has started, and the cleared flags let a later start be
    // reported again.
    vel = swing = 0;
    if (std::exchange(chiming, false)) ChimeStop();
    if (std::exchange(swining, false)) SwingStop();
}

void UIWindField::FeelShaking()
{
    // A reading counts by the share of the step it covers: half a step moves `acc` halfway.
    for (const AccelerationEvent& reading : DeviceInput::accelerationEvents())
        acc = Vector3::Lerp(acc, reading.acceleration, reading.deltaTime / Time::deltaTime);
    if (swingtest) acc.x = tilt;
    g = acc - acclast;
    // Jolts add up and fade: a steady `g` of length 1 with a swingRegression of 0.9 nears 9. This
    // comes before fixedGravity enters `g`, or a device at rest would seem to swing.
    swing = (swing + g.Length()) * swingRegression;
    acclast = Vector3::Lerp(acclast, acc, acclerp);
    g.y -= fixedGravity;

    if (swining ? swing >= swingThreshold : swing <= swingThreshold) return;
    swining = !swining;
    (swining ? SwingStart : SwingStop)();
}

void UIWindField::WindPropagation()
{
    std::vector<Vector4>& cells = windField;
    if (cells.empty()) return;
    power.resize(cells.size());
    cells.front().x = Mathx::Lerp(cells.front().y, Random::Value() * Random::Value(), k);
    cells.back().z = Mathx::Lerp(cells.back().w, Random::Value() * Random::Value(), k);
    // The pass skips `y` of the first cell and `w` of the last, which must keep the gusts' base
    // levels. Each neighbour has already moved: from rest, with k = 0.5, a first value of 0.4
    // gives 0.2 and then 0.1 in the next cells within one step.
    for (size_t right = 1; right < cells.size(); ++right) {
        const size_t left = cells.size() - 1 - right;
        cells[right].y = friction * cells[right].y + k * (cells[right - 1].x - cells[right].x);
        cells[left].w = friction * cells[left].w + k * (cells[left + 1].z - cells[left].z);
        cells[right].x += cells[right].y;
        cells[left].z += cells[left].w;
        power[right] = cells[right].x - cells[right].z;
    }
    power[0] = cells[0].x - cells[0].z;
}

void UIWindField::OnDrag(PointerEvent& event)
{
    if (windField.empty()) return;
    const float cellsPerPixel = static_cast<float>(windField.size() - 1) / static_cast<float>(ScreenInfo::width);
    vel += event.delta.x * cellsPerPixel;
    TouchFlow(event.position.x * cellsPerPixel, event.delta.x * cellsPerPixel, push);
}

/// Each cell gets the part of the span that lies inside it. Those at the edges also get what lies beyond.
void UIWindField::TouchFlow(float x, float v, float strength)
{
    if (windField.empty()) return;
    const float from = std::min(x, x + v), to = std::max(x, x + v);
    const auto cellAt = [this](float at) { return std::clamp(Mathx::RoundToInt(at), 0, static_cast<int>(windField.size()) - 1); };
    const int first = cellAt(from), last = cellAt(to);
    // For x = 1.2 and v = 2, cells 1 to 3 get 0.3, 1 and 0.7 times `strength`, which adds up to
    // the drag's length.
    for (int i = first; i <= last; ++i) {
        const float begin = i == first ? from : static_cast<float>(i) - 0.5f, end = i == last ? to : static_cast<float>(i) + 0.5f;
        Vector4& cell = windField[static_cast<size_t>(i)];
        (v > 0 ? cell.x : cell.z) += (end - begin) * strength;
    }
}

void UIWindField::Describe(TypeBuilder<UIWindField>& t)
{
    t.Name("UIWindField").Base<Component>();
    t.Saved("k", &UIWindField::k);
    t.Saved("friction", &UIWindField::friction);
    t.Saved("fixedGravity", &UIWindField::fixedGravity);
    t.Saved("push", &UIWindField::push);
    t.Saved("windField", &UIWindField::windField);
    t.Saved("swingRegression", &UIWindField::swingRegression);
    t.Saved("swingThreshold", &UIWindField::swingThreshold);
    t.Saved("swingtest", &UIWindField::swingtest);
    t.Saved("tilt", &UIWindField::tilt);
    t.Saved("acclerp", &UIWindField::acclerp);
    t.Field("ChimeStart", &UIWindField::ChimeStart);
    t.Field("ChimeStop", &UIWindField::ChimeStop);
    t.Field("SwingStart", &UIWindField::SwingStart);
    t.Field("SwingStop", &UIWindField::SwingStop);
}

static const Registered<UIWindField> registered;

}
