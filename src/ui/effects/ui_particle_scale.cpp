/*
 * Multiplies the effect's first local scale by a factor from the screen's aspect ratio, once at
 * Start and again whenever the window size changes. Working from the stored scale keeps repeated
 * changes from adding up.
 */
#include "ui/effects/ui_particle_scale.h"

#include "app/app_facade.h"
#include "app/const/interface.h"
#include "host/device/screen_info.h"
#include "host/object/describe.h"
#include "ui/framework/window_size_manager.h"

namespace Draxen
{

void UIParticleScale::Awake()
{
    // A zero vector means that nothing has been stored yet.
    if (beginScale == Vector3::Zero) beginScale = transform().localScale();  // else it is a copy, which has been scaled
    if (AppFacade::winSizeManager) AppFacade::winSizeManager->onWindowSizeChanged.Add(this, &UIParticleScale::ApplyScale);
}

void UIParticleScale::OnDestroy()
{
    if (AppFacade::winSizeManager) AppFacade::winSizeManager->onWindowSizeChanged.Remove(this);
}

void UIParticleScale::ApplyScale()
{
    const float aspect = static_cast<float>(ScreenInfo::width) / static_cast<float>(ScreenInfo::height);
    // Narrow screens never shrink the effect, as the factor is at least 1. On wide ones it is
    // constant up to the picture's own aspect, 2338 / 1080 = 2.165, and then grows in proportion:
    // at 2.4 it is about 1.11 times as large.
    const float factor = aspect < GameConst::RATIO_16_9
                             ? std::max(GameConst::DESIGN_LAND_W / aspect / bkgDesignHeight, 1.0f)
                             : std::max(aspect, bkgDesignWidth / bkgDesignHeight) * GameConst::DESIGN_LAND_H / bkgDesignWidth;
    transform().SetLocalScale(beginScale * factor);
}

void UIParticleScale::Describe(TypeBuilder<UIParticleScale>& t)
{
    t.Name("UIParticleScale").Base<Component>();
    t.Saved("bkgDesignWidth", &UIParticleScale::bkgDesignWidth);
    t.Saved("bkgDesignHeight", &UIParticleScale::bkgDesignHeight);
    t.Saved<Access::None>("beginScale", &UIParticleScale::beginScale);
}

static const Registered<UIParticleScale> registered;

}
