/*
 * Unpacks a zlib-compressed MessagePack document into two tables, the events by path and a list of
 * bank names, and answers lookups from them. An event stores only the index of its bank, which is
 * resolved at lookup, so the two members may come in either order. A load replaces what was there
 * before.
 */
#include "audio/event_map_info.h"

#include "core/message_pack.h"
#include "host/codecs/compression.h"

namespace Draxen::Audio
{

void EventMapInfo::Load(std::string_view file)
{
    const std::string document = Compression::FromZlib(file);
    MessagePackReader reader(document);
    Clear();
    for (uint32_t member = reader.Map(); member > 0; --member) {
        const std::string_view name = reader.Text();
        if (name == "events") {
            for (uint32_t event = reader.Map(); event > 0; --event) {
                Entry& entry = eventInfos_[std::string(reader.Text())];
                uint32_t values = reader.List();
                if (values < 3) throw std::invalid_argument("an event of the event map lacks values");
                // A negative index becomes a huge one here, which the lookup treats as no bank.
                entry.bank = static_cast<size_t>(reader.Integer());
                entry.length = static_cast<int>(reader.Integer());
                entry.flags = static_cast<int>(reader.Integer());
                // Moves past further values, so that the reader stands at the next path.
                for (; values > 3; --values) reader.Skip();
            }
        } else if (name == "bankNames") {
            for (uint32_t bank = reader.List(); bank > 0; --bank) bankNames_.emplace_back(reader.Text());
        } else {
            reader.Skip();
        }
    }
}

void EventMapInfo::Clear()
{
    eventInfos_.clear();
    bankNames_.clear();
}

EventMapInfo::Entry EventMapInfo::Find(std::string_view eventPath) const
{
    const auto found = eventInfos_.find(eventPath);
    return found == eventInfos_.end() ? Entry() : found->second;
}

std::string EventMapInfo::GetBankNameOfEvent(std::string_view eventPath) const
{
    const size_t bank = Find(eventPath).bank;
    return bank < bankNames_.size() ? bankNames_[bank] : "";
}

}
