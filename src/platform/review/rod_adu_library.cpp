/*
 * Turns a C library that reports through function pointers and context numbers into calls with
 * strings and `std::function`. `Contexts` keeps functions under numbers; `Request` lends such a
 * number to the library, whose report brings it back to `OnReport`, which takes the function out
 * and runs it. The blocking forms use `Ask`, a `Request` whose callback stores the result, while
 * the asynchronous forms pass on the caller's callback. HTTP handlers stay in their table from one
 * request to the next, until `SetHook` replaces them.
 */
#include "platform/review/rod_adu_library.h"

#include "host/device/log.h"
#include "host/kits/native_libraries.h"

#include <mutex>

namespace RodADUWrapper
{

namespace
{

constexpr const char* Removed = nullptr;  // as the value of a key
constexpr int HttpFailed = -1;

// The C signature is deduced from the arguments, so their types must match the library's exactly:
// a `const char*` and an `int*` with `R` as `int` call an `int(const char*, int*)`. The compiler
// can't check this against the library, which is why callers pass `c_str()` and not the string.
template <class R = void, class... A>
R CallEntry(const char* entryPoint, A... args)
{
    return NativeFunction<R(A...)>(RodADU::ENV_SDK_LIB, entryPoint)(args...);
}

std::string FromCString(const char* text)
{
    // A `std::string` must not be built from a null pointer.
    return text ? text : "";
}

/// The functions that the library refers to by their contexts. A context that was given back finds an empty function.
template <class Function>
class Contexts
{
public:
    // Numbers start at 1 and aren't used again, so 0 stays free for "no function" and an old
    // number can't reach a newer function. Each `Function` type has its own table and counter; a
    // number means nothing without its type.
    static intptr_t Add(Function function)
    {
        const std::lock_guard guard(lock);
        functions[++last] = std::move(function);
        return last;
    }
    // Returns a copy, so the caller runs the function after the lock is released, and it stays
    // alive even if it is taken out of the table meanwhile.
    static Function Find(intptr_t context)
    {
        const std::lock_guard guard(lock);
        const auto found = functions.find(context);
        return found == functions.end() ? Function() : found->second;
    }
    // Finding and removing happen under one lock, so of two threads with the same number only one
    // gets the function.
    static Function Take(intptr_t context)
    {
        const std::lock_guard guard(lock);
        const auto entry = functions.extract(context);
        return entry ? std::move(entry.mapped()) : Function();
    }

    /// Runs `call` with a new context, which is given back if the call throws.
    template <class F>
    static void Lend(Function function, F call)
    {
        // An empty function takes no place in the table and goes to the library as context 0.
        const intptr_t context = function ? Add(std::move(function)) : 0;
        try {
            call(context);
        } catch (const std::exception&) {
            // Without this the entry would stay in the table, as no report would come to take it.
            // For context 0 it finds nothing.
            Take(context);
            throw;
        }
    }

private:
    static inline std::mutex lock;
    static inline std::map<intptr_t, Function> functions;
    static inline intptr_t last = 0;
};

// ---- reports

void OnReport(int code, const char* message, intptr_t context)
{
    // Taken, not just found: a callback serves one report, and a second one with the same number
    // finds nothing to run.
    const RodADU::Callback callback = Contexts<RodADU::Callback>::Take(context);
    // The caller is C code, which a C++ exception must not unwind into. The callback runs outside
    // the table's lock, so it may start another request.
    if (callback) Log::Guard([&] { callback(code, FromCString(message)); });
}

// Entries take their texts first, then the report function and its context.
// `RodADU_reviewNicknameAsync` with one text is thus called as (nickname, `&OnReport`, context).
template <class... Texts>
void Request(RodADU::Callback callback, const char* entryPoint, const Texts&... texts)
{
    Contexts<RodADU::Callback>::Lend(std::move(callback),
                                     [&](intptr_t context) { CallEntry(entryPoint, texts.c_str()..., &OnReport, context); });
}

// Makes a call through `Request` and returns what was reported by the time the entry returns. It
// doesn't wait any longer: if nothing has come by then, the code is `NoReport` (100) and the
// message is empty.
template <class... Texts>
int Ask(std::string& message, const char* entryPoint, const Texts&... texts)
{
    struct Result {
        std::mutex lock;
        int code = RodADU::NoReport;
        std::string message;
    };
    const auto result = std::make_shared<Result>();  // a late report still finds it
    // Holds its own share of the result, since the library may keep the callback longer than this
    // call lasts.
    const auto keep = [result](int code, const std::string& text) {
        const std::lock_guard guard(result->lock);
        result->code = code;
        result->message = text;
    };
    Request(keep, entryPoint, texts...);
    // A report on another thread may be writing just now; the lock keeps code and message from the
    // same report together.
    const std::lock_guard guard(result->lock);
    message = result->message;
    return result->code;
}

// ---- extra information

template <class... Game>
bool SetBatch(const char* entryPoint, const RodADU::Pairs& addInfos, const RodADU::Keys& removeKeys, Game... gameId)
{
    // A flat list of key and value in turn. Removing "a" and adding "b" = "1" gives "a", null,
    // "b", "1", with a count of 2. The pointers lead into the caller's containers, which therefore
    // must not change before the call is over.
    std::vector<const char*> slots;
    for (const std::string& key : removeKeys) slots.insert(slots.end(), {key.c_str(), Removed});
    // Has to bind by reference: pointers into a copied pair would dangle after each round.
    for (const auto& [key, value] : addInfos) slots.insert(slots.end(), {key.c_str(), value.c_str()});
    // `as_const` makes the argument a `const char* const*`, which `CallEntry` puts into the
    // signature. The count is of pairs, not of pointers.
    return CallEntry<int>(entryPoint, gameId..., std::as_const(slots).data(), static_cast<int>(slots.size() / 2));
}

// ---- HTTP hooks

std::mutex httpLock;

/// Completes the request exactly once, whatever the handler does.
template <class Handler, class... Body>
void Serve(const char* url, const char* const* headers, int headerSize, int timeoutMSecs, intptr_t context,
           HttpCallbackInl completion, intptr_t callbackCtx, const Body&... body)
{
    // Stands if there is no handler, or if the handler leaves the status alone: the library then
    // hears -1 and an empty body.
    int status = HttpFailed;
    std::string response;
    try {
        RodADU::Pairs named;
        // Moves on by two pointers per header, so a `headerSize` of 2 reads four. For a repeated
        // name `emplace` keeps the first value.
        for (int i = 0; headers && i < headerSize; ++i, headers += 2)
            named.emplace(FromCString(headers[0]), FromCString(headers[1]));
        // Found, not taken, because the same handler serves further requests. It comes back empty
        // if the handler has been replaced since the library read the context.
        if (const Handler handler = Contexts<Handler>::Find(context))
            handler(FromCString(url), named, body..., timeoutMSecs, status, response);
    } catch (const std::exception& error) {
        Log::Write(error);
        // The handler may have set a status and part of a response before it threw.
        status = HttpFailed;
        response.clear();
    }
    // The response is given with its length, so it may contain zero bytes. It is freed when this
    // function returns, so its pointer holds only during the completion call.
    if (completion) completion(status, response.data(), static_cast<int>(response.size()), callbackCtx);
}

// Has the parameters of `HttpPostInl` and turns the posted bytes into a string by length, not up
// to a zero byte. Null data or a size of 0 or less gives an empty body.
void ServePost(const char* url, const char* const* headers, int headerSize, const char* postData, int postDataSize,
               int timeoutMSecs, intptr_t context, HttpCallbackInl completion, intptr_t callbackCtx)
{
    const std::string body = postData && postDataSize > 0 ? std::string(postData, postDataSize) : std::string();
    Serve<RodADU::HttpPost>(url, headers, headerSize, timeoutMSecs, context, completion, callbackCtx, body);
}

template <class Handler, class Function>
Handler GetHook(const char* entryPoint)
{
    // Keeps `SetHook` from taking the handler out between the reading of its context and the
    // lookup.
    const std::lock_guard guard(httpLock);
    return Contexts<Handler>::Find(CallEntry<HttpConfigInl<Function>>(entryPoint).Context);
}

// Installs the new handler before the old one leaves the table. If the entry throws, `Lend` gives
// the new context back and the old handler stays in its place.
template <class Handler, class Function>
Handler SetHook(const char* entryPoint, Handler handler, Function serve)
{
    const std::lock_guard guard(httpLock);
    HttpConfigInl<Function> previous;
    Contexts<Handler>::Lend(std::move(handler), [&](intptr_t context) {
        // The library writes the former hook to `previous`. An empty handler is passed as a null
        // function with context 0.
        CallEntry(entryPoint, &previous, HttpConfigInl<Function>{context ? serve : nullptr, context});
    });
    // Moves the old handler out to the caller. Requests that have already looked it up run on with
    // their own copy.
    return Contexts<Handler>::Take(previous.Context);
}

}

// Like the other blocking forms, this only names the entry and lines up the texts in its order.
// Both are matched at run time, so a slip in either still compiles.
int RodADU::InitSDK(Utf8 gameId, Utf8 secretKey, Utf8 host, std::string& message)
{
    return Ask(message, "RodADU_initSDK", gameId, secretKey, host);
}

int RodADU::InitSDKEx(Utf8 gameId, Utf8 secretKey, Utf8 host, Utf8 jsonCfgs, std::string& message)
{
    return Ask(message, "RodADU_initSDKEx", gameId, secretKey, host, jsonCfgs);
}

int RodADU::ReviewNickname(Utf8 nickname, std::string& message)
{
    return Ask(message, "RodADU_reviewNickname", nickname);
}

int RodADU::ReviewNickname(Utf8 gameId, Utf8 nickname, std::string& message)
{
    return Ask(message, "RodADU_reviewNicknameByGame", gameId, nickname);
}

int RodADU::ReviewNicknameEx(Utf8 nickname, Utf8 jsonCfgs, std::string& message)
{
    return Ask(message, "RodADU_reviewNicknameEx", nickname, jsonCfgs);
}

int RodADU::ReviewNicknameEx(Utf8 gameId, Utf8 nickname, Utf8 jsonCfgs, std::string& message)
{
    return Ask(message, "RodADU_reviewNicknameByGameEx", gameId, nickname, jsonCfgs);
}

int RodADU::ReviewWords(Utf8 content, Utf8 level, Utf8 channel, std::string& message)
{
    return Ask(message, "RodADU_reviewWords", content, level, channel);
}

int RodADU::ReviewWords(Utf8 gameId, Utf8 content, Utf8 level, Utf8 channel, std::string& message)
{
    return Ask(message, "RodADU_reviewWordsByGame", gameId, content, level, channel);
}

int RodADU::ReviewWordsEx(Utf8 content, Utf8 level, Utf8 channel, Utf8 jsonCfgs, std::string& message)
{
    return Ask(message, "RodADU_reviewWordsEx", content, level, channel, jsonCfgs);
}

int RodADU::ReviewWordsEx(Utf8 gameId, Utf8 content, Utf8 level, Utf8 channel, Utf8 jsonCfgs, std::string& message)
{
    return Ask(message, "RodADU_reviewWordsByGameEx", gameId, content, level, channel, jsonCfgs);
}

int RodADU::MatchOneProfile(Utf8 regexLib, Utf8 text, std::string& message)
{
    return Ask(message, "RodADU_matchOneProfile", regexLib, text);
}

int RodADU::MatchOneProfile(Utf8 gameId, Utf8 regexLib, Utf8 text, std::string& message)
{
    return Ask(message, "RodADU_matchOneProfileByGame", gameId, regexLib, text);
}

int RodADU::MatchAllProfile(Utf8 regexLib, Utf8 text, std::string& message)
{
    return Ask(message, "RodADU_matchAllProfile", regexLib, text);
}

int RodADU::MatchAllProfile(Utf8 gameId, Utf8 regexLib, Utf8 text, std::string& message)
{
    return Ask(message, "RodADU_matchAllProfileByGame", gameId, regexLib, text);
}

// The callback is moved into the table of contexts and stays there until the library reports.
void RodADU::InitSDKAsync(Utf8 gameId, Utf8 secretKey, Utf8 host, Callback callback)
{
    Request(std::move(callback), "RodADU_initSDKAsync", gameId, secretKey, host);
}

void RodADU::InitSDKExAsync(Utf8 gameId, Utf8 secretKey, Utf8 host, Utf8 jsonCfgs, Callback callback)
{
    Request(std::move(callback), "RodADU_initSDKExAsync", gameId, secretKey, host, jsonCfgs);
}

void RodADU::ReviewNicknameAsync(Utf8 nickname, Callback callback)
{
    Request(std::move(callback), "RodADU_reviewNicknameAsync", nickname);
}

void RodADU::ReviewNicknameAsync(Utf8 gameId, Utf8 nickname, Callback callback)
{
    Request(std::move(callback), "RodADU_reviewNicknameByGameAsync", gameId, nickname);
}

void RodADU::ReviewNicknameExAsync(Utf8 nickname, Utf8 jsonCfgs, Callback callback)
{
    Request(std::move(callback), "RodADU_reviewNicknameExAsync", nickname, jsonCfgs);
}

void RodADU::ReviewNicknameExAsync(Utf8 gameId, Utf8 nickname, Utf8 jsonCfgs, Callback callback)
{
    Request(std::move(callback), "RodADU_reviewNicknameByGameExAsync", gameId, nickname, jsonCfgs);
}

void RodADU::ReviewWordsAsync(Utf8 content, Utf8 level, Utf8 channel, Callback callback)
{
    Request(std::move(callback), "RodADU_reviewWordsAsync", content, level, channel);
}

void RodADU::ReviewWordsAsync(Utf8 gameId, Utf8 content, Utf8 level, Utf8 channel, Callback callback)
{
    Request(std::move(callback), "RodADU_reviewWordsByGameAsync", gameId, content, level, channel);
}

void RodADU::ReviewWordsExAsync(Utf8 content, Utf8 level, Utf8 channel, Utf8 jsonCfgs, Callback callback)
{
    Request(std::move(callback), "RodADU_reviewWordsExAsync", content, level, channel, jsonCfgs);
}

void RodADU::ReviewWordsExAsync(Utf8 gameId, Utf8 content, Utf8 level, Utf8 channel, Utf8 jsonCfgs, Callback callback)
{
    Request(std::move(callback), "RodADU_reviewWordsByGameExAsync", gameId, content, level, channel, jsonCfgs);
}

void RodADU::ClearSDK()
{
    CallEntry("RodADU_clearSDK");
}

std::string RodADU::GetVersion()
{
    // The version comes as the message of the report. The code is dropped, so without a report the
    // result is empty.
    std::string version;
    Ask(version, "RodADU_getVersion");
    return version;
}

std::string RodADU::GetVersion(Utf8 gameId)
{
    std::string version;
    Ask(version, "RodADU_getVersionByGame", gameId);
    return version;
}

bool RodADU::GetSwitch(Utf8 name, std::string& value)
{
    const bool isKnown = Ask(value, "RodADU_getSwitchString", name) == Ok;
    // With another code the message isn't the switch's value, so the caller gets an empty string
    // instead.
    if (!isKnown) value.clear();
    return isKnown;
}

bool RodADU::GetSwitch(Utf8 name, int& value)
{
    // The library's `int` becomes a `bool`: anything but 0 is true.
    return CallEntry<int>("RodADU_getSwitch", name.c_str(), &value);
}

bool RodADU::SetSwitch(Utf8 name, int value)
{
    return CallEntry<int>("RodADU_setSwitch", name.c_str(), value);
}

bool RodADU::SetSwitch(Utf8 name, Utf8 value)
{
    return CallEntry<int>("RodADU_setSwitchString", name.c_str(), value.c_str());
}

bool RodADU::SetExtraInfos(Utf8 key, Utf8 value)
{
    return CallEntry<int>("RodADU_setExtraInfo", key.c_str(), value.c_str());
}

bool RodADU::SetExtraInfos(Utf8 gameId, Utf8 key, Utf8 value)
{
    return CallEntry<int>("RodADU_setExtraInfoByGame", gameId.c_str(), key.c_str(), value.c_str());
}

bool RodADU::RemoveExtraInfos(Utf8 key)
{
    // Removal uses the same entry as setting, with a null value. An empty string would instead be
    // passed as a value.
    return CallEntry<int>("RodADU_setExtraInfo", key.c_str(), Removed);
}

bool RodADU::RemoveExtraInfos(Utf8 gameId, Utf8 key)
{
    return CallEntry<int>("RodADU_setExtraInfoByGame", gameId.c_str(), key.c_str(), Removed);
}

void RodADU::ClearExtraInfos()
{
    CallEntry("RodADU_clearExtraInfos");
}

void RodADU::ClearExtraInfos(Utf8 gameId)
{
    CallEntry("RodADU_clearExtraInfosByGame", gameId.c_str());
}

bool RodADU::SetExtraInfos(const Pairs& addInfos, const Keys& removeKeys)
{
    return SetBatch("RodADU_setExtraInfos", addInfos, removeKeys);
}

bool RodADU::SetExtraInfos(Utf8 gameId, const Pairs& addInfos, const Keys& removeKeys)
{
    // The game's id goes first, before the list and its count.
    return SetBatch("RodADU_setExtraInfosByGame", addInfos, removeKeys, gameId.c_str());
}

RodADU::HttpGet RodADU::GetHttpGet()
{
    return GetHook<HttpGet, HttpGetInl>("RodADU_getHttpGet");
}

RodADU::HttpGet RodADU::SetHttpGet(HttpGet handler)
{
    // With no `Body` arguments `Serve` has exactly the parameters of `HttpGetInl`, so it can be
    // the hook itself. Posts need `ServePost` in between.
    return SetHook<HttpGet, HttpGetInl>("RodADU_setHttpGet", std::move(handler), &Serve<HttpGet>);
}

RodADU::HttpPost RodADU::GetHttpPost()
{
    return GetHook<HttpPost, HttpPostInl>("RodADU_getHttpPost");
}

RodADU::HttpPost RodADU::SetHttpPost(HttpPost handler)
{
    return SetHook<HttpPost, HttpPostInl>("RodADU_setHttpPost", std::move(handler), &ServePost);
}

}
