#pragma once

#include "core/names.h"
#include "host/object/no_case.h"

#include <vector>

namespace Draxen::Audio
{

/// What is known of every event before its bank is loaded. Paths are found without regard to case.
class EventMapInfo
{
public:
    static constexpr int EVENT_BIT_3D = 1, EVENT_BIT_ONESHOT = 4;

    void Load(std::string_view file);  // throws for a damaged one
    void Clear();
    bool IsInited() const { return !eventInfos_.empty() && !bankNames_.empty(); }

    // An unknown event has no bank and length -1, and is a one-shot that isn't 3D.
    std::string GetBankNameOfEvent(std::string_view eventPath) const;
    int GetEventLength(std::string_view eventPath) const { return Find(eventPath).length; }  // ms
    bool GetEventIs3D(std::string_view eventPath) const { return Find(eventPath).flags & EVENT_BIT_3D; }
    bool GetEventIsOneShot(std::string_view eventPath) const { return Find(eventPath).flags & EVENT_BIT_ONESHOT; }

private:
    struct Entry {
        size_t bank = SIZE_MAX;  // none
        int length = -1, flags = EVENT_BIT_ONESHOT;
    };
    Entry Find(std::string_view eventPath) const;

    NoCaseMap<Entry> eventInfos_;
    std::vector<std::string> bankNames_;
};

}
