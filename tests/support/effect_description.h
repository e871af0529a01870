/*
 * Builds the record of an effect from C++ by backing its shared memory with plain containers. The
 * constructor fills in the defaults, a test changes slots through chained `Set` calls, and the
 * conversion hands the record to whoever plays it. Later calls of `Set` still reach the record,
 * which reads the same `slots`.
 */
#pragma once

#include "effects/manager/effect_mount.h"
#include "entities/records/effect_item_info.h"
#include "script/lua_arr_access.h"

#include <map>
#include <vector>

/// An effect as the scripts describe it, without scripts: it loops, at normal speed and size, on the skeleton.
class EffectDescription
{
public:
    using Slot = Draxen::Entites::EffectMemId::Slot;

    explicit EffectDescription(std::string file, Draxen::Game::EffectMountType mount = {}, size_t slotCount = 71)
    {
        using enum Slot;
        info->shareMem = slots;
        // One more than the count, so that the last slot is a valid index: 71 slots make indexes 0
        // to 71.
        slots->numbers.resize(slotCount + 1);
        Set(path, std::move(file)).Set(mountType, static_cast<int>(mount)).Set(scaleX, host::Vector3::One).Set(speed, 1);
        // A shorter array goes without these, since `at` throws for a slot beyond its end.
        if (slotCount > appearanceId) Set(appearanceId, -1).Set(effectGuid, -1).Set(linkLength, 1);
    }

    EffectDescription& Set(Slot slot, double value) { return slots->numbers.at(slot) = value, *this; }
    EffectDescription& Set(Slot slot, std::string text) { return slots->texts[slot] = std::move(text), *this; }
    // Fills three slots in a row, beginning with `x`.
    EffectDescription& Set(Slot x, host::Vector3 value)
    {
        return Set(x, value.x).Set(Slot(x + 1), value.y).Set(Slot(x + 2), value.z);
    }

    operator Draxen::Entites::EffectItemInfo*() const { return info.Get(); }

    host::Held<Draxen::Entites::EffectItemInfo> info = host::Make<Draxen::Entites::EffectItemInfo>();

private:
    struct Slots : LuaCSMemory::LuaArrAccess {
        uint32_t GetArrayCapacity() const override { return static_cast<uint32_t>(numbers.size() - 1); }
        double GetDouble(int index) const override { return numbers.at(static_cast<size_t>(index)); }
        int GetInt(int index) const override { return static_cast<int>(GetDouble(index)); }
        std::string GetString(int index) const override { return texts.contains(index) ? texts.at(index) : ""; }

        std::vector<double> numbers;
        std::map<int, std::string> texts;
    };

    host::Held<Slots> slots = host::Make<Slots>();
};
