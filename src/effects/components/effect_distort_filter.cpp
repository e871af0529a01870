/*
 * Shares a fixed number of distortion slots among the enabled effects. An effect takes a free slot
 * in OnEnable and gives it back in OnDisable; the count is static, so all instances draw on the
 * same one. An effect without a slot gets its distorting objects switched off, and Update repeats
 * this at intervals.
 */
#include "effects/components/effect_distort_filter.h"

#include "effects/components/effect_level_setting.h"
#include "host/object/describe.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "host/scene/time.h"

#include <algorithm>

namespace Draxen::Utility
{

static bool Distorts(const Ref<Material>& material)
{
    return material && material->shader() && material->shader()->name == "Effect/Normal Distort";
}

void EffectDistortFilter::SetGrabEnable(bool enable)
{
    std::vector<Ref<Renderer>> renderers;
    gameObject().Collect(renderers, true);
    for (const Ref<Renderer>& renderer : renderers) {
        if (std::ranges::none_of(renderer->sharedMaterials(), Distorts)) continue;
        grabObject = &renderer->gameObject();
        grabObject->SetActive(enable);
    }
}

void EffectDistortFilter::OnEnable()
{
    // With 2 slots free, the first two effects lower the count to 1 and then 0; a third finds 0
    // and holds none.
    grabHere = grabExist > 0;
    if (grabHere) --grabExist;
    SetGrabEnable(grabHere);
    // Must follow SetGrabEnable, which switches the objects on without regard to their level.
    const auto levels = grabHere ? gameObject().InParents<EffectLevel::EffectLevelSetting>(true) : nullptr;
    if (levels) levels->ShowAgain();  // a low one hides the distortion all the same
}

void EffectDistortFilter::Update()
{
    if (Time::time < nextUpdateTime) return;
    nextUpdateTime = Time::time + updateTime;
    if (!grabHere && grabObject) grabObject->SetActive(false);
}

void EffectDistortFilter::OnDisable()
{
    // Clears the flag as it tests it, so only a holder returns a slot, and only once.
    if (std::exchange(grabHere, false)) ++grabExist;
}

void EffectDistortFilter::Describe(TypeBuilder<EffectDistortFilter>& t)
{
    t.Name("Draxen.Utility.EffectDistortFilter").Base<Component>();
}

static const Registered<EffectDistortFilter> registered;

}
