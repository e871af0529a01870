/*
 * Passes values from scripts straight into the profiler's global slots. The manager holds no state
 * of its own: a call overwrites what its slot or key held before, and the last value stays until
 * the next call. The descriptions at the end make the methods and the slot numbers known by name.
 */
#include "tools/profiling/game_profiler_manager.h"

#include "host/device/profiler_slots.h"
#include "host/object/describe.h"
#include "tools/qa/diagnostic_placeholders.h"

namespace Draxen::Manager
{

void GameProfilerManager::SetFloatCustomStateAtIndex(int index, float value)
{
    // The index isn't checked here, so the caller must keep it within the array.
    ProfilerSlots::floats[index] = value;
}

void GameProfilerManager::SetIntCustomStateAtIndex(ProfilerCustomIntIndex index, int value)
{
    // The enumerator's number is the slot itself, so changing one in the enum moves its value to
    // another slot.
    ProfilerSlots::integers[static_cast<int>(index)] = value;
}

void GameProfilerManager::SetCurPlayEffectKey(std::string_view key)
{
    CustomProfilerData::CurPlayEffectKey = key;
}

void Describe(TypeBuilder<ProfilerCustomIntIndex>& t)
{
    using enum ProfilerCustomIntIndex;
    t.Name("Draxen.Manager.ProfilerCustomIntIndex");
    t.Constant("UI_PANEL_UID", UI_PANEL_UID);
    // The string repeats the enumerator's spelling; scripts that use this name depend on it letter
    // by letter.
    t.Constant("UI_PNAEL_OPEN_TIME", UI_PNAEL_OPEN_TIME);
    t.Constant("MAIN_PLAYER_SPACE_ID", MAIN_PLAYER_SPACE_ID);
    t.Constant("QA_RESERVE", QA_RESERVE);
    t.Constant("BATCH_COUNT", BATCH_COUNT);
    t.Constant("APPEARANCE_LOW", APPEARANCE_LOW);
    t.Constant("APPEARANCE_HIGH", APPEARANCE_HIGH);
    t.Constant("BODY_TYPE", BODY_TYPE);
    t.Constant("Cutscene", Cutscene);
    t.Constant("VISIBILITY_MEMORY", VISIBILITY_MEMORY);
    t.Constant("VOLUMETRIC_LIGHTMAP_MEMORY", VOLUMETRIC_LIGHTMAP_MEMORY);
}

void GameProfilerManager::Describe(TypeBuilder<GameProfilerManager>& t)
{
    t.Name("Draxen.Manager.GameProfilerManager").Base<DZ::Core::BaseManager>();
    t.Constructor<>();
    t.Method("SetFloatCustomStateAtIndex", &GameProfilerManager::SetFloatCustomStateAtIndex);
    t.Method("SetIntCustomStateAtIndex", &GameProfilerManager::SetIntCustomStateAtIndex);
    t.Method("SetCurPlayEffectKey", &GameProfilerManager::SetCurPlayEffectKey);
    t.Method("GetShaderVariantLog", &GameProfilerManager::GetShaderVariantLog);
}

static const Registered<GameProfilerManager, ProfilerCustomIntIndex> registered;

}
