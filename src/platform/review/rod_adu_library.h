#pragma once

#include "core/names.h"

#include <functional>
#include <map>
#include <set>
#include <string>

namespace RodADUWrapper
{

/// The content-review kit as a native library, for platforms without its Java class. Everything throws `MissingLibrary` where the
/// library isn't installed. Callbacks and HTTP handlers run on the library's threads. The forms without a `gameId` leave the
/// choice of game to the library.
class RodADU
{
public:
    using Utf8 = const std::string&;
    using Callback = std::function<void(int code, const std::string& message)>;
    using Pairs = std::map<std::string, std::string>;
    using Keys = std::set<std::string>;
    using HttpGet =
        std::function<void(Utf8 url, const Pairs& headers, int timeoutMSecs, int& httpStatus, std::string& responseData)>;
    using HttpPost = std::function<void(Utf8 url, const Pairs& headers, const std::string& postData, int timeoutMSecs,
                                        int& httpStatus, std::string& responseData)>;

    static constexpr char ENV_SDK_LIB[] = "RodADULib";
    static constexpr int NoReport = 100, Ok = 200;

    // ---- these return the library's code and message, or `NoReport` and an empty message
    static int InitSDK(Utf8 gameId, Utf8 secretKey, Utf8 host, std::string& message);
    static int InitSDKEx(Utf8 gameId, Utf8 secretKey, Utf8 host, Utf8 jsonCfgs, std::string& message);
    static int ReviewNickname(Utf8 nickname, std::string& message);
    static int ReviewNickname(Utf8 gameId, Utf8 nickname, std::string& message);
    static int ReviewNicknameEx(Utf8 nickname, Utf8 jsonCfgs, std::string& message);
    static int ReviewNicknameEx(Utf8 gameId, Utf8 nickname, Utf8 jsonCfgs, std::string& message);
    static int ReviewWords(Utf8 content, Utf8 level, Utf8 channel, std::string& message);
    static int ReviewWords(Utf8 gameId, Utf8 content, Utf8 level, Utf8 channel, std::string& message);
    static int ReviewWordsEx(Utf8 content, Utf8 level, Utf8 channel, Utf8 jsonCfgs, std::string& message);
    static int ReviewWordsEx(Utf8 gameId, Utf8 content, Utf8 level, Utf8 channel, Utf8 jsonCfgs, std::string& message);
    static int MatchOneProfile(Utf8 regexLib, Utf8 text, std::string& message);
    static int MatchOneProfile(Utf8 gameId, Utf8 regexLib, Utf8 text, std::string& message);
    static int MatchAllProfile(Utf8 regexLib, Utf8 text, std::string& message);
    static int MatchAllProfile(Utf8 gameId, Utf8 regexLib, Utf8 text, std::string& message);

    // ---- these return at once; the callback, which may be empty, is called once
    static void InitSDKAsync(Utf8 gameId, Utf8 secretKey, Utf8 host, Callback callback);
    static void InitSDKExAsync(Utf8 gameId, Utf8 secretKey, Utf8 host, Utf8 jsonCfgs, Callback callback);
    static void ReviewNicknameAsync(Utf8 nickname, Callback callback);
    static void ReviewNicknameAsync(Utf8 gameId, Utf8 nickname, Callback callback);
    static void ReviewNicknameExAsync(Utf8 nickname, Utf8 jsonCfgs, Callback callback);
    static void ReviewNicknameExAsync(Utf8 gameId, Utf8 nickname, Utf8 jsonCfgs, Callback callback);
    static void ReviewWordsAsync(Utf8 content, Utf8 level, Utf8 channel, Callback callback);
    static void ReviewWordsAsync(Utf8 gameId, Utf8 content, Utf8 level, Utf8 channel, Callback callback);
    static void ReviewWordsExAsync(Utf8 content, Utf8 level, Utf8 channel, Utf8 jsonCfgs, Callback callback);
    static void ReviewWordsExAsync(Utf8 gameId, Utf8 content, Utf8 level, Utf8 channel, Utf8 jsonCfgs, Callback callback);

    static void ClearSDK();
    static std::string GetVersion();
    static std::string GetVersion(Utf8 gameId);

    // ---- switches and extra information: true on success
    static bool GetSwitch(Utf8 name, int& value);
    static bool GetSwitch(Utf8 name, std::string& value);
    static bool SetSwitch(Utf8 name, int value);
    static bool SetSwitch(Utf8 name, Utf8 value);
    static bool SetExtraInfos(Utf8 key, Utf8 value);
    static bool SetExtraInfos(Utf8 gameId, Utf8 key, Utf8 value);
    static bool RemoveExtraInfos(Utf8 key);
    static bool RemoveExtraInfos(Utf8 gameId, Utf8 key);
    static void ClearExtraInfos();
    static void ClearExtraInfos(Utf8 gameId);

    // In a batch all removals come before the additions.
    static bool SetExtraInfos(const Pairs& addInfos, const Keys& removeKeys = {});
    static bool SetExtraInfos(Utf8 gameId, const Pairs& addInfos, const Keys& removeKeys = {});
    static bool RemoveExtraInfos(const Keys& removeKeys) { return SetExtraInfos(Pairs(), removeKeys); }
    static bool RemoveExtraInfos(Utf8 gameId, const Keys& removeKeys) { return SetExtraInfos(gameId, Pairs(), removeKeys); }

    // ---- the library has the client make its requests. Setting a handler, or an empty one, returns the one before.
    static HttpGet GetHttpGet();
    static HttpGet SetHttpGet(HttpGet handler);
    static HttpPost GetHttpPost();
    static HttpPost SetHttpPost(HttpPost handler);
};

// ---- the library's C types. A context is a number that it hands back; 0 is none.

using CallbackInl = void (*)(int code, const char* message, intptr_t context);
using HttpCallbackInl = void (*)(int status, const char* response, int length, intptr_t callbackCtx);
/// `headers` holds a name and a value for each of `headerSize`.
using HttpGetInl = void (*)(const char* url, const char* const* headers, int headerSize, int timeoutMSecs, intptr_t context,
                            HttpCallbackInl completion, intptr_t callbackCtx);
using HttpPostInl = void (*)(const char* url, const char* const* headers, int headerSize, const char* postData, int postDataSize,
                             int timeoutMSecs, intptr_t context, HttpCallbackInl completion, intptr_t callbackCtx);

template <class Function>
struct HttpConfigInl {
    Function Method = nullptr;
    intptr_t Context = 0;
};

}
