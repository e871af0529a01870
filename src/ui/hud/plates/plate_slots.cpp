/*
 * Hands out numbered slots for plates, adding a whole set when none is free, and takes them back.
 */
#include "ui/hud/plates/plate_slots.h"

#include "ui/hud/plates/top_logo.h"

#include <algorithm>
#include <numeric>

namespace Draxen::TopLogos
{

PlateSlots::Place PlateSlots::Add(const Ref<TopLogo>& plate)
{
    auto free = std::ranges::find_if(freeIndices, [](const std::vector<int>& indices) { return !indices.empty(); });
    if (free == freeIndices.end()) {
        free = freeIndices.emplace(freeIndices.end(), SET_SIZE);
        std::iota(free->begin(), free->end(), 0);
        slots.resize(slots.size() + SET_SIZE);
    }
    const Place place{static_cast<int>(free - freeIndices.begin()), free->front()};
    free->erase(free->begin());
    // Sets lie one after another in a flat list: with ten to a set, set 2 and index 3 is slot 23.
    slots[Flat(place)] = plate;
    ++count_;
    return place;
}

void PlateSlots::Remove(Place place)
{
    slots.at(Flat(place)) = nullptr;
    // Goes to the back while Add takes from the front, so a freed slot is reused last. A place may
    // be removed only once, or its index would be free twice.
    freeIndices[static_cast<size_t>(place.set)].push_back(place.index);
    --count_;
}

TopLogo* PlateSlots::At(Place place) const
{
    const bool exists = place.isValid() && place.index >= 0 && place.index < SET_SIZE && Flat(place) < slots.size();
    return exists ? slots[Flat(place)].Get() : nullptr;
}

}
