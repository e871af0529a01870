/*
 * Decides whether a log line goes through, so that certain known errors don't repeat. The first
 * table entry whose prefix fits sets what counts as a repeat: the prefix, the full line or the
 * verdict of a function. What was seen is remembered in memory while the program runs. For archive
 * errors the function also collects the types of the broken packs and stores them in the
 * preferences.
 */
#include "core/device/log_process_util.h"

#include "core/prefs_key.h"
#include "core/prefs_util.h"
#include "core/text.h"
#include "host/codecs/crypto.h"

#include <set>

namespace DZ
{

using Draxen::Utility::PrefsKey;
using Draxen::Utility::PrefsUtil;

namespace
{

enum class LogRreqHashType { Prefix, Hash, Func };

struct LogFreqItem {
    std::string_view prefix;
    LogRreqHashType hashType;  // once for the prefix, once for each full line, or as the function says
    // True means a repeat, the opposite of what `CheckLogFreq` returns. `Func` entries must set
    // it, since it is called without a check.
    bool (*hashFunc)(std::string_view log) = nullptr;
    bool hit = false;
    // Only for `Hash`; it gains one digest for each different line.
    std::set<host::Md5Digest> cache;
};

LogFreqItem errorPrefix[] = {
    {"A filesystem error", LogRreqHashType::Hash},
    {"Mismatched serialization in the builtin class 'Material'", LogRreqHashType::Prefix},
    {"RenderTexture.Create failed", LogRreqHashType::Prefix},
    {"Unable to read header from archive file", LogRreqHashType::Func, &LogProcessUtil::ArchiveFileReadErrorHashFunc},
};

/// The type in a pack file's name: "music_ext" in "res_music_ext_12.dz". Empty for any other name.
std::string_view ResType(std::string_view fileName)
{
    constexpr std::string_view digits = "0123456789";
    constexpr std::string_view letters = "0123456789abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ_";
    if (!fileName.starts_with("res_") || !fileName.ends_with(".dz")) return {};
    // Cuts off "res_" and ".dz", 4 + 3 characters. The two can't overlap, so the name has at least
    // 7 and the length can't wrap below 0. The example leaves "music_ext_12".
    fileName = fileName.substr(4, fileName.size() - 7);
    const size_t split = fileName.rfind('_');
    // The last '_' must be followed by a number, so "res_music.dz" has no type.
    if (split == std::string_view::npos || split + 1 == fileName.size()) return {};
    if (fileName.find_first_not_of(digits, split + 1) != std::string_view::npos) return {};
    const std::string_view type = fileName.substr(0, split);
    return type.find_first_not_of(letters) == std::string_view::npos ? type : std::string_view();
}

}

bool LogProcessUtil::CheckLogFreq(std::string_view logString, std::string_view, host::LogType)
{
    for (LogFreqItem& item : errorPrefix) {
        if (!logString.starts_with(item.prefix)) continue;
        switch (item.hashType) {
            case LogRreqHashType::Func: return !item.hashFunc(logString);
            // `second` is true only if the digest is new.
            case LogRreqHashType::Hash: return item.cache.insert(Md5::Of(logString)).second;
            // `exchange` returns the old flag, so the first line passes and later ones don't.
            case LogRreqHashType::Prefix: return !std::exchange(item.hit, true);
        }
    }
    return true;
}

bool LogProcessUtil::ArchiveFileReadErrorHashFunc(std::string_view log)
{
    static std::vector<std::string> archiveFileReadErrorResTypeCache;
    // The pack's name must end the line. Without a slash `find_last_of` gives `npos`, and adding 1
    // wraps to 0, so the whole line is taken as the name.
    const std::string_view type = ResType(log.substr(log.find_last_of("/\\") + 1));
    // Without a type there is nothing to compare, so the line isn't a repeat and passes.
    if (type.empty()) return false;

    auto& known = archiveFileReadErrorResTypeCache;
    if (std::find(known.begin(), known.end(), type) != known.end()) return true;
    known.emplace_back(type);
    // `ResType` lets only letters, digits and '_' through, so "|" can't occur inside a type.
    PrefsUtil::SetStringImmediately(PrefsKey::BROKEN_RES_PACK, Join(known, "|"));
    PrefsUtil::Save();  // the game may not live to save it later
    return false;
}

}
