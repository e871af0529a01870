/*
 * Declares the manager through which scripts fill the profiler's slots, and the numbers of the
 * integer slots.
 */
#pragma once

#include "app/base_manager.h"

#include <string>

namespace Draxen::Manager
{

// The values are array positions. The first eight run from 0 to 7, then come 15, 20 and 21;
// inserting an entry would shift those that follow without a number.
enum class ProfilerCustomIntIndex : int {
    UI_PANEL_UID,
    UI_PNAEL_OPEN_TIME,
    MAIN_PLAYER_SPACE_ID,
    QA_RESERVE,
    BATCH_COUNT,
    APPEARANCE_LOW,
    APPEARANCE_HIGH,
    BODY_TYPE,
    Cutscene = 15,
    VISIBILITY_MEMORY = 20,
    VOLUMETRIC_LIGHTMAP_MEMORY
};
void Describe(TypeBuilder<ProfilerCustomIntIndex>& t);

/// Lets the scripts tell the engine's profiler what the game is doing.
class GameProfilerManager : public DZ::Core::BaseManager
{
public:
    void SetFloatCustomStateAtIndex(int index, float value);
    void SetIntCustomStateAtIndex(ProfilerCustomIntIndex index, int value);
    void SetCurPlayEffectKey(std::string_view key);
    std::string GetShaderVariantLog() const { return {}; }  // the client keeps none

    static void Describe(TypeBuilder<GameProfilerManager>& t);
};

}
