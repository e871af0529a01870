/*
 * Checks the C++ wrapper of a native text review library against entry points written as lambdas.
 * Calls go from Library into `library`, and results come back through a report function with a
 * context value, during the call, after it or from another thread. The HTTP hooks run the other
 * way: the library keeps a method pointer and a context, calls them and expects a completion. The
 * last test goes through the operations and compares the entry point and the texts that each one
 * passes on.
 */
#include "host/kits/native_libraries.h"
#include "platform/review/rod_adu_library.h"
#include "support/clean_log.h"

#include <thread>

using namespace RodADUWrapper;
using Library = RodADUWrapper::RodADU;

namespace
{

class ReviewLibrary : public testing::Test
{
protected:
    // The defined functions capture the fixture and locals of the tests, so they must not outlast
    // the test.
    ~ReviewLibrary() override { NativeLibraries::Reset(); }

    /// An entry point with one text that keeps its report for later.
    void DefineSilent(const char* entryPoint)
    {
        // The entry point returns without reporting. The context is stored along with the report
        // function, because the wrapper expects it back with the code and the message.
        library.Function(entryPoint, [this](const char*, CallbackInl report, intptr_t context) {
            reportLater = [=](int code, const char* message) { report(code, message, context); };
        });
    }

    NativeLibrary& library = NativeLibraries::Define("RodADULib");
    std::function<void(int, const char*)> reportLater;
    const CleanLog log;
};

}

TEST_F(ReviewLibrary, ASynchronousCallReturnsItsReport)
{
    // Joining the five texts in the order received shows that none is swapped or lost, and that
    // "話" arrives unchanged.
    library.Function(
        "RodADU_reviewWordsByGameEx",
        [](const char* game, const char* content, const char* level, const char* channel, const char* cfgs, CallbackInl report,
           intptr_t context) { report(202, (std::string(game) + content + level + channel + cfgs).c_str(), context); });
    std::string message;
    EXPECT_EQ(Library::ReviewWordsEx("g", "話", "1", "c", "{}", message), 202);
    EXPECT_EQ(message, "g話1c{}");
    // The library is defined but this entry point is not yet, which is enough for MissingLibrary.
    EXPECT_THROW(Library::ReviewNickname("Ann", message), MissingLibrary);

    DefineSilent("RodADU_reviewNickname");
    // Without a report during the call the result is 100, and `message`, filled by the earlier
    // call, is emptied. A report that comes after the return must not touch the caller's string,
    // which may no longer exist by then.
    EXPECT_EQ(Library::ReviewNickname("Ann", message), 100);
    reportLater(200, "too late, and long enough to be written to the heap");
    EXPECT_EQ(message, "");

    // The text "on" is reported both times. With 200 it is handed over; with 201 the result is
    // false and `message` ends up empty, so the code decides and not the text.
    library.Function("RodADU_getSwitchString",
                     [](const char* name, CallbackInl report, intptr_t context) { report(*name ? 200 : 201, "on", context); });
    EXPECT_TRUE(Library::GetSwitch("log", message) && message == "on");
    EXPECT_FALSE(Library::GetSwitch("", message) || !message.empty());
}

TEST_F(ReviewLibrary, ACallbackIsCalledOnceAndThrowsNothingAtTheLibrary)
{
    DefineSilent("RodADU_reviewNicknameAsync");
    std::string heard;
    // The callback throws after noting its call. An exception that escaped from the library's
    // thread would end the program through std::terminate, so the wrapper has to stop it and log
    // it.
    Library::ReviewNicknameAsync("Ann", [&](int code, const std::string& message) {
        heard += std::to_string(code) + message;
        throw std::runtime_error("clumsy caller");
    });
    // The null message arrives as an empty string, which leaves "200" in `heard`. Joining the
    // thread before the second report keeps the two from running at once; the second must not
    // reach the callback.
    std::thread([this] { reportLater(200, nullptr); }).join();
    reportLater(500, "again");
    EXPECT_EQ(heard, "200");
    EXPECT_EQ(log.Take("clumsy caller"), 1);

    // Calling an empty std::function would throw std::bad_function_call, so a report without a
    // callback has to pass quietly.
    Library::ReviewNicknameAsync("Ann", {});
    reportLater(200, "");
}

TEST_F(ReviewLibrary, ABatchRemovesBeforeItAdds)
{
    std::string slots;
    // `count` is the number of pairs, so twice as many texts follow. A null value means removal
    // and is written as "-": removing "a" and setting it to "1" gives a, -, a, 1. In the other
    // order the removal would take away the new value.
    library.Function("RodADU_setExtraInfos", [&](const char* const* pairs, int count) {
        for (int i = 0; i < 2 * count; ++i) slots += pairs[i] ? pairs[i] : "-";
        return 2;
    });
    EXPECT_TRUE(Library::SetExtraInfos(Library::Pairs{{"a", "1"}}, Library::Keys{"a"}));
    EXPECT_EQ(slots, "a-a1");
}

TEST_F(ReviewLibrary, HooksCompleteEveryRequest)
{
    using Config = HttpConfigInl<HttpPostInl>;
    Config installed;
    // Keeps one configuration as the library would and hands the former one back through
    // `previous`. That is where the result of SetHttpPost comes from: false for the first handler,
    // true once one was installed.
    library.Function("RodADU_setHttpPost", [&](Config* previous, Config next) { *previous = std::exchange(installed, next); });
    library.Function("RodADU_getHttpPost", [&] { return installed; });
    // Plays the library sending a request. One header means two texts, name and value, and the
    // size 4 cuts "body!" to "body", so the handler must go by the size and not by the terminator.
    // The completion captures nothing, as it has to become a plain function pointer; the address
    // of `answer` travels as an integer and is valid because the completion runs before `post`
    // returns.
    const auto post = [&] {
        const char* const headers[] = {"Host", "h"};
        const HttpCallbackInl complete = [](int status, const char* bytes, int size, intptr_t answer) {
            *reinterpret_cast<std::string*>(answer) += std::to_string(status) + std::string(bytes, size);
        };
        std::string answer;
        installed.Method("u", headers, 1, "body!", 4, 30, installed.Context, complete, reinterpret_cast<intptr_t>(&answer));
        return answer;
    };

    EXPECT_FALSE(Library::SetHttpPost([](auto& url, auto& headers, auto& body, int, int& status, std::string& response) {
        status = 200;
        response = url + headers.at("Host") + body;
    }));
    EXPECT_EQ(post(), "200uhbody");
    EXPECT_TRUE(Library::GetHttpPost());

    // The status is set to 200 before the exception on purpose: the request must still be
    // completed, with -1 and no body, or its sender would wait forever.
    EXPECT_TRUE(Library::SetHttpPost([](auto&, auto&, auto&, int, int& status, std::string&) {
        status = 200;
        throw std::runtime_error("clumsy handler");
    }));
    EXPECT_EQ(post(), "-1");
    EXPECT_EQ(log.Take("clumsy handler"), 1);

    // An empty handler takes the hook out: the library is given a null method, and true still
    // reports the handler that was there before.
    EXPECT_TRUE(Library::SetHttpPost({}));
    EXPECT_EQ(installed.Method, nullptr);
    EXPECT_FALSE(Library::GetHttpPost());
}

TEST_F(ReviewLibrary, EachOperationHasItsEntryPoint)
{
    library.AcceptAll();
    std::string message;
    int number = 0;
    using L = Library;
    // Each pair holds an operation and the expected name without "RodADU_", followed by its texts.
    // Many operations share a name and differ in their arguments, so a wrong overload shows up as
    // a wrong entry point.
    const std::pair<std::function<void()>, const char*> cases[] = {
        {[&] { L::InitSDK("a", "b", "c", message); }, "initSDK abc"},
        {[&] { L::InitSDKEx("a", "b", "c", "d", message); }, "initSDKEx abcd"},
        {[&] { L::ReviewNickname("a", "b", message); }, "reviewNicknameByGame ab"},
        {[&] { L::ReviewNicknameEx("a", "b", message); }, "reviewNicknameEx ab"},
        {[&] { L::ReviewNicknameEx("a", "b", "c", message); }, "reviewNicknameByGameEx abc"},
        {[&] { L::ReviewWords("a", "b", "c", message); }, "reviewWords abc"},
        {[&] { L::ReviewWords("a", "b", "c", "d", message); }, "reviewWordsByGame abcd"},
        {[&] { L::ReviewWordsEx("a", "b", "c", "d", message); }, "reviewWordsEx abcd"},
        {[&] { L::MatchOneProfile("a", "b", message); }, "matchOneProfile ab"},
        {[&] { L::MatchOneProfile("a", "b", "c", message); }, "matchOneProfileByGame abc"},
        {[&] { L::MatchAllProfile("a", "b", message); }, "matchAllProfile ab"},
        {[&] { L::MatchAllProfile("a", "b", "c", message); }, "matchAllProfileByGame abc"},
        {[] { L::InitSDKAsync("a", "b", "c", {}); }, "initSDKAsync abc"},
        {[] { L::InitSDKExAsync("a", "b", "c", "d", {}); }, "initSDKExAsync abcd"},
        {[] { L::ReviewNicknameAsync("a", "b", {}); }, "reviewNicknameByGameAsync ab"},
        {[] { L::ReviewNicknameExAsync("a", "b", {}); }, "reviewNicknameExAsync ab"},
        {[] { L::ReviewNicknameExAsync("a", "b", "c", {}); }, "reviewNicknameByGameExAsync abc"},
        {[] { L::ReviewWordsAsync("a", "b", "c", {}); }, "reviewWordsAsync abc"},
        {[] { L::ReviewWordsAsync("a", "b", "c", "d", {}); }, "reviewWordsByGameAsync abcd"},
        {[] { L::ReviewWordsExAsync("a", "b", "c", "d", {}); }, "reviewWordsExAsync abcd"},
        {[] { L::ReviewWordsExAsync("a", "b", "c", "d", "e", {}); }, "reviewWordsByGameExAsync abcde"},
        {[] { EXPECT_EQ(L::GetVersion(), ""); }, "getVersion "},
        {[] { EXPECT_EQ(L::GetVersion("a"), ""); }, "getVersionByGame a"},
        {[&] { L::GetSwitch("a", number); }, "getSwitch a"},
        {[] { L::SetSwitch("a", 7); }, "setSwitch a"},
        {[] { L::SetSwitch("a", std::string("b")); }, "setSwitchString ab"},
        {[] { L::SetExtraInfos("a", std::string("b")); }, "setExtraInfo ab"},
        {[] { L::SetExtraInfos("a", "b", "c"); }, "setExtraInfoByGame abc"},
        {[] { L::RemoveExtraInfos("a"); }, "setExtraInfo a"},
        {[] { L::RemoveExtraInfos("a", std::string("b")); }, "setExtraInfoByGame ab"},
        {[] { L::RemoveExtraInfos(L::Keys{"a"}); }, "setExtraInfos "},
        {[] { L::RemoveExtraInfos("a", L::Keys{"b"}); }, "setExtraInfosByGame a"},
        {[] { L::ClearExtraInfos(); }, "clearExtraInfos "},
        {[] { L::ClearExtraInfos("a"); }, "clearExtraInfosByGame a"},
        {[] { L::ClearSDK(); }, "clearSDK "},
        {[] { L::SetHttpGet({}); }, "setHttpGet "},
        {[] { EXPECT_FALSE(L::GetHttpGet()); }, "getHttpGet "},
    };
    // Looks at the last call alone and adds only its text arguments. Numbers, callbacks and arrays
    // leave no trace, which is why SetSwitch("a", 7) is expected as "setSwitch a" and the removal
    // of a list of keys ends in a bare space.
    for (const auto& [operation, expected] : cases) {
        operation();
        std::string call = library.calls.back().function + " ";
        for (const Value& arg : library.calls.back().args) call += arg.kind == Kind::Text ? arg.text : "";
        EXPECT_EQ(call, std::string("RodADU_") + expected);
    }
}
