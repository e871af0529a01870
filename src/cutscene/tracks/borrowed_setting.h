#pragma once

#include "host/render/quality_settings.h"
#include "render/shadows/shadow_manager.h"

#include <utility>

namespace Draxen::Timeline
{

/// A setting of the game that tracks overwrite in every frame. Each that ends gives back what the first of them found, at once:
/// unlike with a `Loan`, whoever still wants another value writes it in the same frame. Both operations may be repeated.
template <class Setting>
class BorrowedSetting
{
public:
    void Borrow()
    {
        if (!std::exchange(isBorrowed, true) && borrowers++ == 0) original = Setting::Get();
    }
    void GiveBack()
    {
        if (!std::exchange(isBorrowed, false)) return;
        --borrowers;
        Setting::Set(original);
    }

private:
    inline static decltype(Setting::Get()) original;
    inline static int borrowers = 0;
    bool isBorrowed = false;
};

struct ShadowDistanceSetting {
    static float Get() { return QualitySettings::shadowDistance; }
    static void Set(float distance) { Manager::ShadowManager::UpdateShadowDistance(distance, false); }
};

}
