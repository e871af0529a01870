/*
 * Declares a panel without fields of its own, which gives TuningPanel a language entry, a source
 * check and rows.
 */
#pragma once

#include "tools/debug_windows/tuning_panel.h"

namespace Draxen::GUIs
{

/// Tunes the main player's flight.
class AdjustFlyPanel : public TuningPanel
{
public:
    AdjustFlyPanel() : TuningPanel(Language::ADJUST_FLY_PARAMS) {}

    static void Describe(TypeBuilder<AdjustFlyPanel>& t);

private:
    bool FindSources() override;
    std::vector<Row> Rows() override;
};

}
