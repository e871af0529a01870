#include "core/prefs_util.h"

#include "app/app_facade.h"
#include "app/build_settings.h"
#include "app/const/time.h"
#include "app/coroutine_manager.h"
#include "core/game_log.h"
#include "core/prefs_key.h"
#include "host/codecs/crypto.h"
#include "host/device/preferences.h"
#include "host/object/describe.h"
#include "host/scene/routine.h"

namespace Draxen::Utility
{

namespace
{

template <class T>
using Buffer = std::map<std::string, T, std::less<>>;

Buffer<int> intWriteBuffer;
Buffer<float> floatWriteBuffer;
Buffer<std::string> stringWriteBuffer;
RoutineRef writer;

constexpr Const::BuildSetting PREFERENCES_KEY{"PREFERENCES_KEY"};

/// The password lies in the store enciphered, under the build's key. An empty one needs neither.
std::string Seal(std::string_view text)
{
    const std::string key = Crypto::HmacSha256(PREFERENCES_KEY, PrefsKey::LOGIN_PASSWORD);
    const std::string iv = Crypto::HmacSha256(key, text).substr(0, 16);
    return Crypto::ToBase64(iv + Crypto::AesEncrypt(text, key, iv));
}

std::optional<std::string> Unseal(std::string_view sealed)
{
    try {
        const std::string bytes = Crypto::FromBase64(sealed);
        if (bytes.size() < 32) return std::nullopt;
        const std::string key = Crypto::HmacSha256(PREFERENCES_KEY, PrefsKey::LOGIN_PASSWORD), iv = bytes.substr(0, 16);
        const std::string text = Crypto::AesDecrypt(std::string_view(bytes).substr(16), key, iv);
        if (Crypto::HmacSha256(key, text).starts_with(iv)) return text;
    } catch (const CryptoError&) {}
    return std::nullopt;
}

/// Whoever refuses a password deletes the one before it, which would come back at each login.
bool IsRefused(std::string_view key, std::string_view value)
{
    if (key != PrefsKey::LOGIN_PASSWORD || value.empty() || !PREFERENCES_KEY.empty()) return false;
    GameLog::Error("{0} isn't stored: PREFERENCES_KEY, which enciphers it, is missing in build_settings.json", key);
    return true;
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
    while (StoreFirst(intWriteBuffer) || StoreFirst(floatWriteBuffer) || StoreFirst(stringWriteBuffer))
        co_await WaitRealSeconds{0.1f};
}

template <class T>
void Write(Buffer<T>& buffer, std::string_view key, const T& value)
{
    const auto waiting = buffer.find(key);
    if (waiting == buffer.end() || waiting->second != value) {
        Forget(key);
        buffer[std::string(key)] = value;
    }
    if (writer.finished() && AppFacade::coroutineManager)
        writer = AppFacade::coroutineManager->BeginCoroutine(DelaySavePlayerPrefs());
}

template <class T>
void WriteImmediately(std::string_view key, const T& value)
{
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
    if (IsRefused(key, value)) return DeleteKey(key);
    Write(stringWriteBuffer, key, std::string(value));
}

void PrefsUtil::SetStringImmediately(std::string_view key, std::string_view value)
{
    if (IsRefused(key, value)) return DeleteKey(key);
    WriteImmediately(key, std::string(value));
}

int PrefsUtil::GetInt(std::string_view key, int defaultValue)
{
    const auto waiting = intWriteBuffer.find(key);
    return waiting != intWriteBuffer.end() ? waiting->second : Preferences::GetInt(key, defaultValue);
}

bool PrefsUtil::GetBool(std::string_view key, bool defaultValue)
{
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
    if (key != PrefsKey::LOGIN_PASSWORD || stored.empty() || !Preferences::Has(key)) return stored;

    if (const auto password = Unseal(stored)) return *password;
    if (!PREFERENCES_KEY.empty()) SetStringImmediately(key, stored);  // an earlier version kept it as it was
    return stored;
}

void PrefsUtil::DeleteKey(std::string_view key)
{
    Preferences::Delete(key);
    Forget(key);
}

void PrefsUtil::Save()
{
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
    t.Method("GetString", &PrefsUtil::GetString);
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
