/*
 * Keeps settings in Preferences behind write buffers, so that frequent changes do not each reach
 * the store at once. A setter puts the value into the buffer of its type and starts a coroutine
 * that stores the entries one by one after a delay, while the getters look into the buffer first
 * and so see new values at once. The Immediately setters and Save bypass the wait. The login
 * password is sealed on its way into the store and unsealed when read from there.
 */
#include "core/prefs_util.h"

#include "app/app_facade.h"
#include "app/const/time.h"
#include "app/coroutine_manager.h"
#include "core/prefs_key.h"
#include "host/codecs/crypto.h"
#include "host/device/host_paths.h"
#include "host/device/preferences.h"
#include "host/device/whole_file.h"
#include "host/object/describe.h"
#include "host/scene/routine.h"

namespace Draxen::Utility
{

namespace
{

// std::less<> lets find take a string_view without building a string first.
template <class T>
using Buffer = std::map<std::string, T, std::less<>>;

// A key waits in at most one of the three buffers, since each write that changes something forgets
// it everywhere first. SetInt followed by SetString on one key leaves just the text.
Buffer<int> intWriteBuffer;
Buffer<float> floatWriteBuffer;
Buffer<std::string> stringWriteBuffer;
RoutineRef writer;

/// The device enciphers the stored password with a key that it makes for itself.
std::string DeviceKey()
{
    const std::string file = HostPaths::dataPath() + "/preferences.key";
    std::string key = ReadWholeFile(file).value_or("");
    // A missing file or one of another length leads to a new key, after which passwords sealed
    // under the old one no longer unseal.
    if (key.size() == 32) return key;
    key = Crypto::Random(32);
    ReplaceFileDurably(file, key);
    return key;
}

constexpr std::string_view SealMark = "sealed:";  // an earlier version kept the password as it was

std::string Seal(std::string_view text)
{
    // The first 16 bytes of the text's HMAC serve as the IV and also let Unseal check its result.
    // The same text under the same key thus gives the same sealed form.
    const std::string key = DeviceKey(), iv = Crypto::HmacSha256(key, text).substr(0, 16);
    // After the mark comes the Base64 of the 16 bytes of IV followed by the ciphertext.
    return std::string(SealMark) + Crypto::ToBase64(iv + Crypto::AesEncrypt(text, key, iv));
}

/// None when it was sealed under another key.
std::optional<std::string> Unseal(std::string_view sealed)
{
    try {
        const std::string bytes = Crypto::FromBase64(sealed.substr(SealMark.size())), key = DeviceKey(), iv = bytes.substr(0, 16);
        // With fewer than 16 bytes substr throws, which the handler below turns into no result.
        const std::string text = Crypto::AesDecrypt(std::string_view(bytes).substr(16), key, iv);
        if (Crypto::HmacSha256(key, text).starts_with(iv)) return text;
    } catch (const std::exception&) {}  // also of what is too short
    return std::nullopt;
}

void Store(const std::string& key, int value)
{
    Preferences::SetInt(key, value);
}

void Store(const std::string& key, float value)
{
    Preferences::SetFloat(key, value);
}

void Store(const std::string& key, const std::string& value)
{
    // An empty password stays empty instead of becoming a sealed text. Sealing happens here, so
    // the buffer holds the text as it was set and GetString returns it from there without
    // unsealing.
    Preferences::SetText(key, key == PrefsKey::LOGIN_PASSWORD && !value.empty() ? Seal(value) : value);
}

void Forget(std::string_view key)
{
    const auto from = [key](auto& buffer) {
        if (const auto found = buffer.find(key); found != buffer.end()) buffer.erase(found);
    };
    from(intWriteBuffer), from(floatWriteBuffer), from(stringWriteBuffer);
}

template <class T>
bool StoreFirst(Buffer<T>& buffer)
{
    if (buffer.empty()) return false;
    // Takes the entry out of the buffer together with its key, which therefore stays valid for
    // Store.
    const auto first = buffer.extract(buffer.begin());
    Store(first.key(), first.mapped());
    return true;
}

template <class T>
void StoreAll(Buffer<T>& buffer)
{
    while (StoreFirst(buffer)) {}
}

Routine DelaySavePlayerPrefs()
{
    co_await Const::GameConst::PLAYER_PREF_FLUSH_DELAY;
    // The || stops at the first buffer that had an entry, so one is stored per round, integers
    // first, then floats, then texts. Three entries are stored 0.1 seconds apart. Entries added
    // meanwhile are picked up too, as each round looks at the buffers anew.
    while (StoreFirst(intWriteBuffer) || StoreFirst(floatWriteBuffer) || StoreFirst(stringWriteBuffer))
        co_await WaitRealSeconds{0.1f};
}

template <class T>
void Write(Buffer<T>& buffer, std::string_view key, const T& value)
{
    const auto waiting = buffer.find(key);
    // An equal value that already waits is left alone. Otherwise the key leaves all buffers, as it
    // may wait with another type.
    if (waiting == buffer.end() || waiting->second != value) {
        Forget(key);
        buffer[std::string(key)] = value;
    }
    // One writer runs at a time. Without a coroutine manager the value just waits, readable, until
    // a later write starts the writer or Save is called.
    if (writer.finished() && AppFacade::coroutineManager)
        writer = AppFacade::coroutineManager->BeginCoroutine(DelaySavePlayerPrefs());
}

template <class T>
void WriteImmediately(std::string_view key, const T& value)
{
    // An older value still waiting would otherwise be stored later, over this one.
    Forget(key);
    Store(std::string(key), value);
}

}

void PrefsUtil::SetInt(std::string_view key, int value)
{
    Write(intWriteBuffer, key, value);
}

void PrefsUtil::SetIntImmediately(std::string_view key, int value)
{
    WriteImmediately(key, value);
}

void PrefsUtil::SetBool(std::string_view key, bool value)
{
    SetInt(key, value);
}

void PrefsUtil::SetBoolImmediately(std::string_view key, bool value)
{
    SetIntImmediately(key, value);
}

void PrefsUtil::SetFloat(std::string_view key, float value)
{
    Write(floatWriteBuffer, key, value);
}

void PrefsUtil::SetFloatImmediately(std::string_view key, float value)
{
    WriteImmediately(key, value);
}

void PrefsUtil::SetString(std::string_view key, std::string_view value)
{
    // Converted first, so that the template deduces the buffer's own type.
    Write(stringWriteBuffer, key, std::string(value));
}

void PrefsUtil::SetStringImmediately(std::string_view key, std::string_view value)
{
    WriteImmediately(key, std::string(value));
}

int PrefsUtil::GetInt(std::string_view key, int defaultValue)
{
    const auto waiting = intWriteBuffer.find(key);
    // Looks at waiting integers alone. A key that waits with another type is read from
    // Preferences.
    return waiting != intWriteBuffer.end() ? waiting->second : Preferences::GetInt(key, defaultValue);
}

bool PrefsUtil::GetBool(std::string_view key, bool defaultValue)
{
    // Just 1 counts as true, the value that SetBool stores for it. A stored 2 reads as false.
    return GetInt(key, defaultValue) == 1;
}

float PrefsUtil::GetFloat(std::string_view key, float defaultValue)
{
    const auto waiting = floatWriteBuffer.find(key);
    return waiting != floatWriteBuffer.end() ? waiting->second : Preferences::GetFloat(key, defaultValue);
}

std::string PrefsUtil::GetString(std::string_view key, std::string_view defaultValue)
{
    const auto waiting = stringWriteBuffer.find(key);
    if (waiting != stringWriteBuffer.end()) return waiting->second;
    const std::string stored = Preferences::GetText(key, defaultValue);
    // Without a stored entry the text is the caller's default, which must not be unsealed or
    // stored.
    if (key != PrefsKey::LOGIN_PASSWORD || !Preferences::Has(key)) return stored;
    if (stored.starts_with(SealMark)) return Unseal(stored).value_or(std::string(defaultValue));
    // A stored password without the mark is sealed on this first read, so later reads take the
    // branch above.
    SetStringImmediately(key, stored);
    return stored;
}

void PrefsUtil::DeleteKey(std::string_view key)
{
    Preferences::Delete(key);
    // A value still waiting would bring the deleted key back.
    Forget(key);
}

void PrefsUtil::Save()
{
    // The buffers are emptied before Preferences::Save so that it covers the waiting values. A
    // writer still running then finds nothing and ends.
    StoreAll(intWriteBuffer);
    StoreAll(floatWriteBuffer);
    StoreAll(stringWriteBuffer);
    Preferences::Save();
}

std::vector<std::string> PrefsUtil::GetPlayerPrefsKeys(std::string_view)
{
    return {};
}

void PrefsUtil::Describe(TypeBuilder<PrefsUtil>& t)
{
    t.Name("Draxen.Utility.PrefsUtil");
    t.Method("DeleteKey", &PrefsUtil::DeleteKey);
    t.Method("GetBool", &PrefsUtil::GetBool);
    t.Method("GetFloat", &PrefsUtil::GetFloat);
    t.Method("GetInt", &PrefsUtil::GetInt);
    t.Method("GetPlayerPrefsKeys", &PrefsUtil::GetPlayerPrefsKeys);
    t.Method("GetString", [](std::string_view key, const std::optional<std::string>& defaultValue) {
        // With no default and no value, waiting or stored, the caller gets nil. GetString alone
        // would return an empty text, which looks like a stored one.
        const bool isNil = !defaultValue && !stringWriteBuffer.contains(key) && !Preferences::Has(key);
        return isNil ? defaultValue : GetString(key, defaultValue.value_or(""));
    });
    t.Method("Save", &PrefsUtil::Save);
    t.Method("SetBool", &PrefsUtil::SetBool);
    t.Method("SetBoolImmediately", &PrefsUtil::SetBoolImmediately);
    t.Method("SetFloat", &PrefsUtil::SetFloat);
    t.Method("SetFloatImmediately", &PrefsUtil::SetFloatImmediately);
    t.Method("SetInt", &PrefsUtil::SetInt);
    t.Method("SetIntImmediately", &PrefsUtil::SetIntImmediately);
    t.Method("SetString", &PrefsUtil::SetString);
    t.Method("SetStringImmediately", &PrefsUtil::SetStringImmediately);
}

static const Registered<PrefsUtil> registered;

}
