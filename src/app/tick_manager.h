#pragma once

#include "app/base_manager.h"

namespace Draxen::Manager
{

enum class ETickType : int32_t { Loop, Once };

/// Timers in milliseconds, on a wheel of five levels: 4096 slots of one millisecond, and four times 32 slots that each hold
/// all of the level below. A timer moves down as its time comes near.
///
/// The wheel's clock advances by the whole milliseconds of each frame; timers outlive a restart.
class TickManager : public DZ::Core::BaseManager
{
public:
    // Both answer a callback that cancels; it may be called at any time and more than once.
    // Without an interval, one that is registered by a timer waits for the wheel to come round, 4096 milliseconds later.
    static Callback<void()> Register(Callback<void()> action, uint32_t interval, ETickType type);
    static Callback<void()> RegisterUpdate(Callback<void(uint32_t milliseconds)> action, ETickType type);  // every frame

    static uint64_t now() { return now_; }

    void CommonUpdate() override;

    static void Describe(TypeBuilder<TickManager>& t);

private:
    static constexpr int TVN_BITS = 5, TVR_BITS = 12;
    static constexpr int TVN_SIZE = 1 << TVN_BITS, TVR_SIZE = 1 << TVR_BITS;
    static constexpr int TVN_MASK = TVN_SIZE - 1, TVR_MASK = TVR_SIZE - 1;

    struct CTick : Shared {
        Callback<void()> action;
        uint32_t interval;
        uint64_t nextTickTime;
        ETickType type;
        bool valid = true;

        CTick(Callback<void()> action, uint32_t interval, uint64_t expire, ETickType type)
            : action(std::move(action)), interval(interval), nextTickTime(expire), type(type)
        {}
        void Cancel() { valid = false; }
        void OnTick();
    };
    struct UpdateTick : Shared {
        Callback<void(uint32_t)> action;
        ETickType type;
        bool valid = true;

        UpdateTick(Callback<void(uint32_t)> action, ETickType type) : action(std::move(action)), type(type) {}
        void Cancel() { valid = false; }
        void OnTick(uint32_t milliseconds);
    };
    using Slot = std::vector<Held<CTick>>;

    static void RegisterInternal(const Held<CTick>& tick);
    static void TickStep();
    static int Cascade(int level);  // returns the slot that it emptied

    inline static uint64_t now_ = 0;
    inline static Slot vec1[TVR_SIZE];
    inline static Slot upper[4][TVN_SIZE];
    inline static Slot vecBack;  // the slot that is running; it changes places with each one
    inline static std::vector<Held<UpdateTick>> updateTickList;
};

}
