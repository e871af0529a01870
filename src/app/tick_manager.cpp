/*
 * Runs timers on a clock of whole milliseconds. `CommonUpdate` first calls the per-frame
 * callbacks, then takes one `TickStep` for each millisecond that has passed. A step refills the
 * lowest level from above when its slot comes round to 0, runs the due slot and sorts looping
 * timers in again. Cancelling only clears `valid`; the entry is dropped when its list is next
 * worked through.
 */
#include "app/tick_manager.h"

#include "core/game_log.h"
#include "host/maths/values.h"
#include "host/object/describe.h"

namespace Draxen::Manager
{

Callback<void()> TickManager::Register(Callback<void()> action, uint32_t interval, ETickType type)
{
    const auto tick = Make<CTick>(std::move(action), interval, now_ + interval, type);
    RegisterInternal(tick);
    return Call(tick.Get(), &CTick::Cancel);
}

Callback<void()> TickManager::RegisterUpdate(Callback<void(uint32_t)> action, ETickType type)
{
    const auto tick = Make<UpdateTick>(std::move(action), type);
    updateTickList.push_back(tick);
    return Call(tick.Get(), &UpdateTick::Cancel);
}

void TickManager::CommonUpdate()
{
    const uint32_t milliseconds = std::max(0, Mathx::ToInt(deltaTime() * 1000));

    const size_t count = updateTickList.size();  // those that are added meanwhile begin in the next frame
    for (size_t i = 0; i < count; ++i) {
        // A copy, since a callback may register another and so move the vector's contents.
        const Held<UpdateTick> tick = updateTickList[i];
        if (tick->valid) tick->OnTick(milliseconds);
    }
    std::erase_if(updateTickList, [](const Held<UpdateTick>& tick) { return !tick->valid; });

    for (uint32_t i = 0; i < milliseconds; ++i) {
        TickStep();
        ++now_;
    }
}

void TickManager::RegisterInternal(const Held<CTick>& tick)
{
    const uint64_t time = tick->nextTickTime;
    const uint32_t wait = static_cast<uint32_t>(time - now_);
    if (wait < TVR_SIZE) {
        vec1[time & TVR_MASK].push_back(tick);
        return;
    }
    // Picks the lowest level whose span covers the wait. From time 0, a wait of 5000 goes to level
    // 0, slot 1 (5000 >> 12), and moves to `vec1[904]` at 4096. Stopping at 3 keeps the shift
    // below 32 bits.
    int level = 0;
    while (level < 3 && wait >> (TVR_BITS + (level + 1) * TVN_BITS)) ++level;
    upper[level][time >> (TVR_BITS + level * TVN_BITS) & TVN_MASK].push_back(tick);
}

void TickManager::TickStep()
{
    const int slot = now_ & TVR_MASK;
    // Must come before the slot runs: a timer due at this very millisecond may still be on an
    // upper level. A level that returns 0 has come round itself, so the next one follows.
    if (slot == 0) {
        int level = 0;
        while (level < 4 && Cascade(level) == 0) ++level;
    }

    // Callbacks then register into the emptied slot, not into the list being walked.
    vecBack.swap(vec1[slot]);
    for (const Held<CTick>& tick : vecBack) {
        if (tick->valid) tick->OnTick();
        if (tick->valid) RegisterInternal(tick);
    }
    vecBack.clear();
}

int TickManager::Cascade(int level)
{
    const int index = now_ >> (TVR_BITS + level * TVN_BITS) & TVN_MASK;
    const Slot ticks = std::exchange(upper[level][index], {});
    for (const Held<CTick>& tick : ticks) {
        if (tick->valid) RegisterInternal(tick);
    }
    return index;
}

void TickManager::CTick::OnTick()
{
    try {
        action();
    } catch (const std::exception& error) {
        GameLog::Debug("TickManager:{0}", error.what());
    }
    // `now_` is still the step being run, so a loop of 10 that fires at 10 is due again at 20,
    // even if its callback threw.
    nextTickTime = now_ + interval;
    if (type == ETickType::Once) valid = false;
}

void TickManager::UpdateTick::OnTick(uint32_t milliseconds)
{
    try {
        action(milliseconds);
    } catch (const std::exception& error) {
        GameLog::Debug("TickManager:{0}", error.what());
    }
    if (type == ETickType::Once) valid = false;
}

void TickManager::Describe(TypeBuilder<TickManager>& t)
{
    t.Name("Draxen.Manager.TickManager").Base<DZ::Core::BaseManager>();
    t.Method("Register", [](Callback<void()> action, int64_t interval, ETickType type) {
        // Checked before the cast, which would turn -1 into a wait of about 49 days.
        if (interval < 0 || interval > UINT32_MAX) throw std::invalid_argument("no timer waits that long");
        return Register(std::move(action), static_cast<uint32_t>(interval), type);
    });
    t.Method("RegisterUpdate", &TickManager::RegisterUpdate);
    t.Property("now", &TickManager::now, nullptr);
}

static const Registered<TickManager> registered;

}
