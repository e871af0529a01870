/*
 * Turns a result code into its name or into a sentence for logs. Both public functions go through
 * one linear search over a constant table, so the name and the text of a code come from the same
 * row. A code without a row gets a fallback entry instead of an error. The returned views point at
 * string literals, so they stay valid for the whole run and need not be copied.
 */
#include "host/sound/sound_result.h"

#include <algorithm>
#include <iterator>

namespace host
{

namespace
{

struct Entry {
    SoundResult result;
    std::string_view name, text;
};
// A code added to the enum needs a row here too, or it is reported as "ERR_UNKNOWN". The order of
// the rows doesn't matter, since the search compares codes and doesn't use them as indexes.
constexpr Entry Entries[] = {
    {SoundResult::OK, "OK", "No errors."},
    {SoundResult::ERR_CHANNEL_STOLEN, "ERR_CHANNEL_STOLEN", "The channel has been given to another sound."},
    {SoundResult::ERR_DSP_INUSE, "ERR_DSP_INUSE", "The DSP is in a chain already."},
    {SoundResult::ERR_FILE_NOTFOUND, "ERR_FILE_NOTFOUND", "There is no such file."},
    {SoundResult::ERR_FORMAT, "ERR_FORMAT", "The content is damaged or of an unknown format."},
    {SoundResult::ERR_INITIALIZED, "ERR_INITIALIZED", "The sound system is running already."},
    {SoundResult::ERR_INVALID_HANDLE, "ERR_INVALID_HANDLE", "The object behind the handle has ended."},
    {SoundResult::ERR_INVALID_PARAM, "ERR_INVALID_PARAM", "An argument is out of its range."},
    {SoundResult::ERR_NET_SOCKET_ERROR, "ERR_NET_SOCKET_ERROR", "A network port can't be opened."},
    {SoundResult::ERR_OUTPUT_INIT, "ERR_OUTPUT_INIT", "There is no such sound output."},
    {SoundResult::ERR_UNINITIALIZED, "ERR_UNINITIALIZED", "The sound system is not running."},
    {SoundResult::ERR_EVENT_ALREADY_LOADED, "ERR_EVENT_ALREADY_LOADED", "The bank is loaded already."},
    {SoundResult::ERR_EVENT_NOTFOUND, "ERR_EVENT_NOTFOUND", "There is no such event, bus or parameter."},
    {SoundResult::ERR_STUDIO_NOT_LOADED, "ERR_STUDIO_NOT_LOADED", "The bus has no channel group at present."},
    {SoundResult::ERR_TOOMANYSAMPLES, "ERR_TOOMANYSAMPLES", "There are too many samples."},
    {SoundResult::ERR_BANK_NOT_LOADED, "ERR_BANK_NOT_LOADED", "The event's bank is not loaded."},
    {SoundResult::ERR_CALLBACK_WRONG_RET, "ERR_CALLBACK_WRONG_RET", "A callback could not do its work."},
    {SoundResult::ERR_PROXY_INST_NOT_EXIST, "ERR_PROXY_INST_NOT_EXIST", "The event has no instance yet."},
};

const Entry& Find(SoundResult result)
{
    // `OK` merely fills the field here: the callers read the name and the text, so
    // `SoundResult(5)` gives "ERR_UNKNOWN".
    static constexpr Entry Unknown{SoundResult::OK, "ERR_UNKNOWN", "Unknown error."};
    const auto found = std::find_if(std::begin(Entries), std::end(Entries), [&](const Entry& e) { return e.result == result; });
    return found == std::end(Entries) ? Unknown : *found;
}

}

std::string_view ResultName(SoundResult result)
{
    return Find(result).name;
}

std::string_view ResultText(SoundResult result)
{
    return Find(result).text;
}

}
