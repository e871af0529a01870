/*
 * Produces hash, signature and cipher text, encodes URL text, deletes paths and sets a few game
 * switches. `Crypto`, `Md5` and `FileUtil` do the cryptography, while the functions here pick
 * hexadecimal, Base64 or raw bytes for the result. The state kept here is the file reader and the
 * buffer behind `ReadFileContentForC`, so `SetFileIO` has to run before native code asks for a
 * file. `Describe` offers part of the functions by name.
 */
#include "core/utils.h"

#include "app/const/branches.h"
#include "app/const/services.h"
#include "core/file_util.h"
#include "core/game_log.h"
#include "core/prefs_key.h"
#include "core/prefs_util.h"
#include "core/putil.h"
#include "host/codecs/crypto.h"
#include "host/device/log.h"
#include "host/device/whole_file.h"
#include "host/object/describe.h"
#include "host/scene/application.h"
#include "host/scene/time.h"

#include <filesystem>

namespace DZ::Utils
{

namespace fs = std::filesystem;
namespace GameConst = Draxen::Const::GameConst;
using Draxen::Utility::FileUtil;
using Draxen::Utility::PrefsKey;
using Draxen::Utility::PrefsUtil;
using Draxen::Utility::PUtil;

static Held<Utils::FileIO> fileIO;

std::string Utils::GetMD5(std::string_view bytes)
{
    return Crypto::ToHex(Md5::Of(bytes));
}

std::string Utils::GetMD5Bytes(std::string_view bytes)
{
    // The digest is binary and may contain zero bytes, so callers must go by the string's length
    // and not by a terminator.
    const Md5Digest digest = Md5::Of(bytes);
    return {digest.begin(), digest.end()};
}

std::string Utils::GetFileMD5(const std::string& filePath)
{
    return fs::exists(filePath) ? Crypto::ToHex(Md5::OfFile(filePath)) : std::string();
}

std::string Utils::GetFileMD5Ex(const std::string& filePath, int tryCount)
{
    // With an error code `exists` returns false instead of throwing, so a path that can't be
    // examined counts as missing: empty result, no retry and no error log.
    std::error_code unreachable;
    if (!fs::exists(filePath, unreachable)) return {};
    // `tryCount` is the number of reads, not of repeats: 3 means at most three, each failure
    // followed by a sleep of one millisecond. With 0 or less nothing is read and the error below
    // is logged.
    for (int failures = 0; failures < tryCount; ++failures) {
        try {
            return Crypto::ToHex(Md5::OfFile(filePath));
        } catch (const std::exception& error) {
            host::Log::Write(LogType::Message, host::Log::TextOf(error));
        }
        Clock::Sleep(1);
    }
    GameLog::Error("Utils.GetFileMD5Ex error {0}", filePath);
    return {};
}

std::string Utils::HMAC_SHA256(std::string_view key, std::string_view value)
{
    return Crypto::ToHex(Crypto::HmacSha256(key, value));
}

std::string Utils::SHA256WithRsa(std::string_view privateXmlKey, std::string_view content)
{
    return Crypto::ToBase64(Crypto::SignSha256(privateXmlKey, content));
}

std::string Utils::EncryptContent(std::string_view content, std::string_view key, std::string_view IV)
{
    return Crypto::ToBase64(FileUtil::AESEncrypt(content, key, IV));
}

std::string Utils::DecryptContent(std::string_view content, std::string_view key, std::string_view IV)
{
    // Undoes `EncryptContent` in reverse order, Base64 first and then AES, so it needs the same
    // key and IV.
    return FileUtil::AESDecrypt(Crypto::FromBase64(content), key, IV);
}

std::string Utils::UrlEncode(std::string_view source)
{
    static constexpr std::string_view reserved = "@&;:<>=?\"'/\\!#%+$,{}|^[]`";
    std::string url;
    // Goes byte by byte, so a UTF-8 character of two bytes becomes two escapes: "é" gives
    // "%c3%a9". Where `char` is unsigned, the test against 126 catches such bytes.
    for (const char c : source) {
        if (c == ' ') {
            // A real plus sign is in `reserved` and becomes "%2b", so it stays distinct from a
            // space: "a b+c" gives "a+b%2bc".
            url += '+';
        } else if (c < 32 || c > 126 || reserved.find(c) != std::string_view::npos) {  // bytes above 127 are negative
            url += '%';
            url += Crypto::ToHex(std::string_view(&c, 1));
        } else {
            url += c;
        }
    }
    return url;
}

std::string Utils::streamingAssetsUrl()
{
    const std::string platform = PUtil::GetPlatformName();
    const bool readsPaths = platform == "android" || platform == "openharmony";
    return (readsPaths ? "" : "file://") + PUtil::streamingAssetsPath();
}

void Utils::DeletePath(const std::string& path)
{
    // `remove_all` returns 0 for a path that doesn't exist and throws when a deletion fails, so
    // this message covers only the first case. `DeletePathEx` relies on the exception.
    if (fs::remove_all(path) == 0) GameLog::Debug("{0} is not a dir or file", path);
}

void Utils::DeletePathEx(const std::string& path, int maxRetryCount)
{
    std::error_code unreachable;
    // The default of 3 allows three attempts and blocks for up to six seconds, as the last failure
    // is also followed by a sleep. With 0 only the final check runs.
    for (int attempt = 0; attempt < maxRetryCount; ++attempt) {
        try {
            DeletePath(path);
        } catch (const std::exception&) {
            GameLog::Debug("DeletePathEx error, retry {0} {1}", attempt, path);
        }
        // Existence decides, not the exception: a path that something else removed meanwhile
        // counts as deleted.
        if (!fs::exists(path, unreachable)) return;
        Clock::Sleep(2000);
    }
    if (fs::exists(path, unreachable)) throw std::runtime_error("DeletePathEx error, can't delete path " + path);
}

void Utils::SetFileIO(Held<FileIO> io)
{
    fileIO = std::move(io);
}

const void* Utils::ReadFileContentForC(const char* fileName, int32_t* size)
{
    // One buffer serves all callers, so the next call from any thread invalidates the pointer
    // returned before.
    static std::optional<std::string> content;
    content = fileIO ? fileIO->ReadAllBytes(fileName) : std::nullopt;
    // The size has to fit the 32-bit result, so a larger file is reported like a missing one. An
    // empty file still gives a pointer that isn't null, with size 0.
    const bool fits = content && content->size() <= INT32_MAX;
    *size = fits ? static_cast<int32_t>(content->size()) : 0;
    return fits ? content->data() : nullptr;
}

void Utils::SetTimeScale(float scale)
{
    constexpr float Fastest = 100;  // a frame runs all the fixed steps of its game time
    // Written as a negated range so that NaN, which fails every comparison, is rejected too. Both
    // ends are allowed; a rejected value leaves the scale as it was.
    if (!(scale >= 0 && scale <= Fastest)) return GameLog::Error("SetTimeScale: {0} is not between 0 and {1}", scale, Fastest);
    Time::timeScale = scale;
}

void Utils::SetDisableUpdateGame(bool disable)
{
    if (disable && !GetDisableUpdate()) CreateFlag();
    if (!disable && GetDisableUpdate()) ClearFlag();
    PrefsUtil::SetBool(PrefsKey::DISABLE_UPDATE, disable);
    PrefsUtil::Save();
}

std::string Utils::GetFlagPath()
{
    return PUtil::persistentDataPath() + "/DisableUpdateGame";
}

void Utils::CreateFlag()
{
    host::Log::Guard([] {
        if (!fs::exists(GetFlagPath())) ReplaceFile(GetFlagPath(), "");
    });
}

void Utils::ClearFlag()
{
    // `remove` merely returns false for a missing file, so clearing twice does no harm.
    host::Log::Guard([] { fs::remove(GetFlagPath()); });
}

bool Utils::Is360PCChannel()
{
    return GetPCChannelID(GameConst::PC_CHANNEL_KEY, GameConst::PC_CHANNEL_IV) == GameConst::PCChannel::C360;
}

bool Utils::IsAliYunGame()
{
    return GetPCChannelID(GameConst::PC_CHANNEL_KEY, GameConst::PC_CHANNEL_IV) == GameConst::PCChannel::AliYun;
}

void Utils::ClearAliYunGamePatchFlag()
{
    const std::string flag = PUtil::persistentDataPath() + "/aliyun_patch_finish.txt";
    // The check avoids the log entry for a missing path. A flag that can't be deleted blocks for
    // six seconds and then throws.
    if (fs::exists(flag)) DeletePathEx(flag, 3);
}

void Utils::Launch360Game(const std::string& url)
{
    Application::OpenUrl(url);
}

void Utils::Describe(TypeBuilder<Utils>& t)
{
    t.Name("DZ.Utils.Utils");
    t.Method("GetMD5", &Utils::GetMD5);
    t.Method("HMAC_SHA256", &Utils::HMAC_SHA256);
    t.Method("SHA256WithRsa", &Utils::SHA256WithRsa);
    t.Method("SetTimeScale", &Utils::SetTimeScale);
    t.Method("GetMD5Bytes", &Utils::GetMD5Bytes);
    t.Method("UrlEncode",
             [](const std::optional<std::string>& source) { return source ? std::optional(UrlEncode(*source)) : std::nullopt; });
    t.Method("GetPCChannelID", &Utils::GetPCChannelID);
    t.Method("SetDisableUpdateGame", &Utils::SetDisableUpdateGame);
}

// Constructing this object during static initialization registers the type; nothing has to refer
// to it.
static const Registered<Utils> registered;

}
