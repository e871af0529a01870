/*
 * Creates the items once, then lets swipes drive `scroll`. Without a touch, `scroll` glides to a
 * whole item, while the displayed `s` follows the item nearest to it. `Sprial` turns `s` into a
 * place on the path for each item, and `Place` applies position, tilt, order and fading.
 */
#include "effects/components/ui/curve_list.h"

#include "core/game_log.h"
#include "host/assets/instantiate.h"
#include "host/device/device_input.h"
#include "host/device/screen_info.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas_group.h"

namespace Draxen
{

void CurveList::Init()
{
    // Later steps divide by `space` and by the number of items, so neither may be zero.
    if (!item || amount < 1 || amount > 1000 || space == 0) {
        GameLog::Error("CurveList {0} needs an item, an amount of 1 to 1000 and some space; it has {1} and {2}", name(), amount,
                       space);
        return SetEnabled(false);
    }
    for (int i = 0; i < amount; ++i)
        items.emplace_back(Instantiate(item.Get(), &transform(), false))->name = "item" + std::to_string(i);
    Sprial();
}

void CurveList::Update()
{
    // A failed `Init` leaves no items, so it is tried again if the component is switched back on.
    if (items.empty()) return Init();
    float swipe = 0;
    for (const Touch& touch : DeviceInput::touches()) swipe += touch.delta.y;
    if (swipe != 0) {
        // The swipe counts as a share of the screen's height: 108 of 1080 pixels at a `vScale` of
        // 0.5 add 0.05.
        velo = velo * inert + swipe * vScale / static_cast<float>(ScreenInfo::height);
        scroll += velo;
    } else {
        // Steps that shrink by `inert` each frame add up to `velo / (1 - inert)`: 0.01 at 0.95
        // leads 0.2 further. An `inert` of 1 would divide by zero and stops the list at once
        // instead.
        const float target = inert != 1 ? scroll + velo / (1 - inert) : scroll;  // where it would come to rest
        const float step = (space * Mathx::Round(target / space) - scroll) * (1 - inert);
        scroll += step;
        velo = step * inert;  // so that it would rest there still
    }

    const int nearest = Mathx::RoundToInt(scroll / space), count = static_cast<int>(items.size());
    s = Mathx::Lerp(s, space * static_cast<float>(nearest), magnet);
    // The second remainder brings negative positions into range: -1 of 5 items becomes 4.
    select = (nearest % count + count) % count;
    Sprial();
}

void CurveList::Sprial()
{
    const float length = space * static_cast<float>(items.size());
    // Each placed item goes beneath those before it, so the selected one comes first and ends on
    // top. With five items and 1 selected, the order is 1, 0, 4, 3, 2.
    for (size_t behind = items.size(); behind > 0; --behind) {
        const size_t index = (static_cast<size_t>(select) + behind) % items.size();
        if (items[index]) Place(*items[index], Mathx::Repeat(s - space * static_cast<float>(index + 1), length) / length);
    }
}

void CurveList::Place(GameObject& object, float t) const
{
    const Vector3 point{curvex.Evaluate(t), curvey.Evaluate(t), curvez.Evaluate(t)};
    const float depth = curvez.Evaluate(t + evaluate) - point.z, rise = curvey.Evaluate(t + evaluate) - point.y;
    // The angle comes from the slope to a point slightly further along, in which `scale` would
    // cancel out. Testing `depth` avoids zero by zero when both differences vanish.
    const float tilt = depth != 0 ? std::atan(depth / rise) * Mathx::RadiansToDegrees : 0;
    object.transform().SetLocalPosition(point * scale);
    object.transform().SetLocalEulerAngles(rotation + Vector3{tilt, 0, 0});
    object.transform().SetAsFirstSibling();
    if (const auto group = object.GetComponent<CanvasGroup>())
        group->alpha = t < range.x ? t / range.x : t > 1 - range.y ? (1 - t) / range.y : 1;
}

void CurveList::Describe(TypeBuilder<CurveList>& t)
{
    using T = CurveList;
    t.Name("CurveList").Base<Component>();
    t.Saved("item", &T::item);
    t.Saved("amount", &T::amount);
    t.Saved("curvex", &T::curvex);
    t.Saved("curvey", &T::curvey);
    t.Saved("curvez", &T::curvez);
    t.Saved("scale", &T::scale);
    t.Saved("space", &T::space);
    t.Saved("evaluate", &T::evaluate);
    t.Saved("rotation", &T::rotation);
    t.Saved("range", &T::range);
    t.Saved("inert", &T::inert);
    t.Saved("vScale", &T::vScale);
    t.Saved("magnet", &T::magnet);
}

static const Registered<CurveList> registered;

}
