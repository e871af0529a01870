#pragma once

#include "cutscene/loan.h"
#include "host/render/quality_settings.h"
#include "render/shadows/shadow_manager.h"

#include <variant>

namespace Draxen::Timeline
{

/// For a loan of something that there is only one of: a setting of the game.
template <class Setting>
struct TheOnly {
    using Thing = std::monostate;

    static auto Read(Thing) { return Setting::Get(); }
    static void Restore(Thing, const auto& value) { Setting::Set(value); }
};

template <class Setting>
struct BorrowedSetting : Loan<TheOnly<Setting>> {
    void Borrow() { Loan<TheOnly<Setting>>::Borrow({}); }
};

struct ShadowDistanceSetting {
    static float Get() { return QualitySettings::shadowDistance; }
    static void Set(float distance) { Manager::ShadowManager::UpdateShadowDistance(distance, false); }
};

}
