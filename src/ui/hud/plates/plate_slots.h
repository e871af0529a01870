#pragma once

#include "core/names.h"
#include "host/object/ref.h"
#include "ui/hud/plates/top_logo_const.h"

#include <vector>

namespace Draxen::TopLogos
{

class TopLogo;

/// The plates in use, in sets of ten. None ever changes its slot, so a walk can go on in the next frame where it stopped.
/// Plates may come and go during a walk.
class PlateSlots
{
public:
    static constexpr int SET_SIZE = TopLogoConst::TOPLOGO_SET_LIST_MAX_COUNT;

    struct Place {
        int set = -1, index = -1;

        bool isValid() const { return set >= 0; }
        friend bool operator==(const Place&, const Place&) = default;
    };

    Place Add(const Ref<TopLogo>& plate);  // in the first set with room, in the slot that has been free longest
    void Remove(Place place);
    void Clear() { *this = {}; }
    TopLogo* At(Place place) const;  // null for an empty slot and outside the sets
    int count() const { return count_; }
    int slotCount() const { return static_cast<int>(slots.size()); }

    /// Visits the plates from the cursor on, round and round, and leaves the cursor behind the last slot that it looked at.
    /// It stops after `maxSlots` slots, or when `visit` has returned true `budget` times.
    template <class F>
    void Resume(size_t& cursor, int maxSlots, int budget, F&& visit) const
    {
        for (; maxSlots > 0 && budget > 0 && !slots.empty(); --maxSlots) {
            if (cursor >= slots.size()) cursor = 0;
            const Ref<TopLogo> plate = slots[cursor];
            if (++cursor == slots.size()) cursor = 0;
            if (plate && visit(plate)) --budget;
        }
    }

    template <class F>
    void ForEach(F&& visit) const
    {
        for (size_t i = 0; i < slots.size(); ++i) {
            if (const Ref<TopLogo> plate = slots[i]) visit(plate);
        }
    }

private:
    static size_t Flat(Place place) { return static_cast<size_t>(place.set) * SET_SIZE + static_cast<size_t>(place.index); }

    std::vector<Ref<TopLogo>> slots;
    std::vector<std::vector<int>> freeIndices;  // of each set
    int count_ = 0;
};

}
