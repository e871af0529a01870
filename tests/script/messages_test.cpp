/*
 * Exercises the message channel between client and scripts, and the callbacks and events built on
 * it. Arguments and answers travel through a shared array, so the tests first call SetBuffer() to
 * hand its access object to the message system. Script functions are turned into client callbacks
 * that carry ids of their own, and the tests follow these through reuse, release, recursion,
 * coroutines and the end of the machine. Bell is the client object whose fields, events and
 * methods the scripts reach.
 */
#include "host/object/describe.h"
#include "script/lua_exception.h"
#include "script/lua_jit_arr_access.h"
#include "script/lua_message.h"
#include "script/lua_table.h"
#include "support/script_test.h"

#include <lua.hpp>

#include <thread>

using namespace Draxen;

namespace
{

// Client class with one member for each way a script function can arrive: callback fields of three
// signatures, events with and without arguments, and methods that take a listener.
class Bell : public Shared
{
public:
    Callback<int(int)> onNumber;
    Callback<float(Vector3)> onPlace;
    Callback<bool(int)> onTest;
    Event<int, Vector3> rung;
    Event<> muted;
    Event<int> struck;

    static void Describe(TypeBuilder<Bell>& t)
    {
        t.Name("Test.Bell").Base<Shared>();
        t.Constructor<>();
        t.Field("onNumber", &Bell::onNumber);
        t.Field("onPlace", &Bell::onPlace);
        t.Field("onTest", &Bell::onTest);
        t.Event("rung", &Bell::rung);
        t.Event("muted", &Bell::muted);
        t.Method("Listen", [](Bell& bell, Callback<void(int)> listener) { bell.struck.Add(listener); });
        // Removing works only if the same script function is converted to an equal callback on
        // both calls; a new wrapper each time would never match.
        t.Method("Leave", [](Bell& bell, Callback<void(int)> listener) { bell.struck.Remove(listener); });
    }
};
const Registered<Bell> registered;

}

class MessageTest : public ScriptTest
{
protected:
    // Creates the shared array as Lua globals but does not connect it yet, so that a test can also
    // see how messages behave before SetBuffer().
    MessageTest() { lua->DoString("buffer, access = share(32)"); }
    void SetBuffer() { lua->messages().InitMsgBufferAccess(lua->DoString("return access").As<Held<LuaArrAccess>>()); }
};

TEST_F(MessageTest, TravelThroughTheBuffer)
{
    lua->DoString("onMessage(22, 0x2005, function(key, place) seen = place return key * 2 end)");
    // No buffer is connected at this point, so the message gives the default answer and leaves the
    // array untouched.
    EXPECT_EQ(LuaMessage::InvokeMsg<int>(LuaMsgId::getServerConfig, 4, Vector3{1, 2, 3}), 0);
    EXPECT_EQ(lua->DoString("return buffer[1]").As<int>(), 0);

    SetBuffer();
    // The key takes slot 1, the vector slots 2 to 4, and the answer follows in slot 5: 4 * 2 = 8.
    EXPECT_EQ(LuaMessage::InvokeMsg<int>(LuaMsgId::getServerConfig, 4, Vector3{1, 2, 3}), 8);
    lua->DoString("assert(buffer[1] == 4 and buffer[2] == 1 and buffer[4] == 3 and buffer[5] == 8 and seen.y == 2)");

    lua->DoString("onMessage(14, 2, function(text) key = text end)");
    LuaMessage::CallMsg(LuaMsgId::setFunctionKey, "jump");
    EXPECT_EQ(lua->DoString("return key").As<std::string>(), "jump");

    // The handler is a named global because offMessage has to be given the same function again.
    // The second message no longer reaches it, so the count stays at 1.
    lua->DoString("function jump() jumps = (jumps or 0) + 1 end onMessage(13, 0, jump)");
    LuaMessage::CallMsg(LuaMsgId::updateDuration);
    lua->DoString("offMessage(13, jump)");
    LuaMessage::CallMsg(LuaMsgId::updateDuration);
    EXPECT_EQ(lua->DoString("return jumps").As<int>(), 1);

    // A message without arguments would have its answer in the first slot. The value left there
    // must not be taken for an answer when no handler has run.
    lua->DoString("buffer[1] = true");  // nobody answers this one
    EXPECT_FALSE(LuaMessage::InvokeMsg<bool>(LuaMsgId::useDynamicBone));
}

TEST_F(MessageTest, LongIdsTravelAsText)
{
    SetBuffer();
    lua->DoString("onMessage(22, 3, function(id) kind = type(id) return id end)");
    // The choice goes by size, not by whether a double could hold the value: 1152921504606846976
    // is 2 to the power of 60 and exactly representable, yet travels as text. The negative id is
    // one beyond 2 to the power of 53, where doubles begin to skip integers. Each id has to come
    // back unchanged.
    const std::pair<int64_t, const char*> ids[] = {{5'000'000'000, "number"},
                                                   {1'152'921'504'606'846'976, "string"},
                                                   {1'152'921'504'606'846'977, "string"},
                                                   {-9'007'199'254'740'993, "string"},
                                                   {INT64_MAX, "string"}};
    for (const auto& [id, kind] : ids) {
        EXPECT_EQ(LuaMessage::InvokeMsg<int64_t>(LuaMsgId::getServerConfig, id), id);
        EXPECT_EQ(lua->DoString("return kind").As<std::string>(), kind);
    }
}

TEST_F(MessageTest, NestedMessagesKeepTheirArguments)
{
    SetBuffer();
    lua->DoString("onMessage(24, 2, function(id) order = (order or '') .. id end)");
    // The inner message writes 5 into the same buffer while the outer one is still being
    // delivered. The second outer handler must nevertheless receive 1, 2, 3, and its answer "321"
    // replaces the "123" of the first.
    lua->SetGlobal("nested", Value::Of(Callback<void()>([] { LuaMessage::CallMsg(LuaMsgId::onDestroyEffect, 5); })));
    lua->DoString("onMessage(25, 7, function(a, b, c) nested() return a .. b .. c end)");
    lua->DoString("onMessage(25, 7, function(a, b, c) return c .. b .. a end)");
    EXPECT_EQ(LuaMessage::InvokeMsg<std::string>(LuaMsgId::getAnimEffectInfo, 1, 2, 3), "321");
    EXPECT_EQ(lua->DoString("return order").As<std::string>(), "5");

    // One that only listens sends a message of its own, over the place of the answer.
    lua->SetGlobal("long", Value::Of(Callback<void()>([] { LuaMessage::CallMsg(LuaMsgId::hideAllUI, 6, 7, 8, 9); })));
    // Three arguments put the answer in slot 4, and the 9 of the nested message is written over
    // it. The answer given earlier has to survive, since this handler returns nothing.
    lua->DoString("onMessage(25, 6, function() long() end)");
    EXPECT_EQ(LuaMessage::InvokeMsg<std::string>(LuaMsgId::getAnimEffectInfo, 1, 2, 3), "321");
}

TEST_F(MessageTest, AFailingHandlerThrowsAfterTheOthersHaveHeard)
{
    SetBuffer();
    // Fails on its first call only. The later message raises the count to 2, which shows that a
    // handler stays registered after an error.
    lua->DoString("onMessage(19, 0, function() count = (count or 0) + 1 if count == 1 then error('not now', 0) end end)");
    lua->DoString("onMessage(19, 0, function() others = (others or 0) + 1 end)");
    const int top = lua_gettop(lua->L());
    EXPECT_THROW(LuaMessage::CallMsg(LuaMsgId::onQuitGame), LuaException);
    EXPECT_EQ(lua->DoString("return others").As<int>(), 1);
    // The failure must not leave an error value or a handler on the Lua stack, or repeated
    // failures would fill it.
    EXPECT_EQ(lua_gettop(lua->L()), top);
    LuaMessage::CallMsg(LuaMsgId::onQuitGame);
    EXPECT_EQ(lua->DoString("return count").As<int>(), 2);

    lua->SetGlobal("again", Value::Of(Callback<void()>([] { LuaMessage::CallMsg(LuaMsgId::onQuitGame); })));
    // Two handlers that both send the message again double the calls with every level: 2, 4, 8 and
    // so on. If every branch ran on to the depth limit after a failure, this would practically
    // never return.
    lua->DoString("for _ = 1, 2 do onMessage(19, 0, function() again() end) end");
    EXPECT_THROW(LuaMessage::CallMsg(LuaMsgId::onQuitGame), LuaException) << "it comes to an end";
}

TEST_F(MessageTest, FunctionsStandInForCallbacks)
{
    SetBuffer();
    const auto bell = lua->DoString(R"(
        bell = Test.Bell()
        function twice(x) return type(x) == "number" and x * 2 or x.y end
        bell.onTest, bell.onNumber, bell.onPlace = twice, twice, twice  -- the same function in three shapes
        return bell
    )")
                          .As<Held<Bell>>();
    EXPECT_EQ(bell->onNumber(4), 8);
    // The function returns 0 here, and 0 is true in Lua, also when it is converted to a bool.
    EXPECT_TRUE(bell->onTest(0));
    EXPECT_FLOAT_EQ(bell->onPlace({1, 2, 3}), 2);
    lua->DoString("assert(bell.onNumber(5) == 10) bell.onNumber = nil");
    // Assigning nil empties the callback, and calling an empty one gives the default of its return
    // type.
    EXPECT_EQ(bell->onNumber(4), 0);
    EXPECT_THROW(lua->DoString("bell.onNumber = 5"), LuaException);
    EXPECT_EQ(lua->DoString("return twice").As<Callback<int(int)>>()(6), 12);  // one that a call has returned

    lua->DoString("heard = 0 function add(x) heard = heard + x end function add10(x) heard = heard + 10 * x end");
    // Only add10 remains, so raising with 2 adds 10 * 2 = 20; had add stayed too, the sum would be
    // 22.
    lua->DoString("bell:Listen(add) bell:Listen(add10) bell:Leave(add)");
    bell->struck.Raise(2);
    EXPECT_EQ(lua->DoString("return heard").As<int>(), 20);
}

TEST_F(MessageTest, ReleasedIdsReturnOnlyWhenNobodyUsesThem)
{
    SetBuffer();
    auto& messages = lua->messages();
    const Holds& shape = ValueKind<Callback<int(int)>>::holds;
    lua_State* L = lua->L();
    lua->DoString("function f(x) return x + 1 end function g(x) return x + 2 end");
    // The functions are pushed onto the stack because CallbackOf() takes a stack index: f is at 1,
    // g at 2 and later h at 3.
    lua_getglobal(L, "f");
    lua_getglobal(L, "g");
    const auto idOf = [](const Held<ScriptHandle>& callback) { return static_cast<LuaMessage*>(callback.Get())->msgId; };

    auto first = messages.CallbackOf(L, 1, shape);
    // The same function in the same shape gives the same handle for as long as one is held.
    EXPECT_EQ(first, messages.CallbackOf(L, 1, shape));
    const int id = idOf(first);
    // Callback ids stay clear of the small numbers that the named messages in these tests use.
    EXPECT_GE(id, 10000);

    first = nullptr;
    // The function is requested again after its last reference has gone but before FreeEnded()
    // runs. The release that follows belongs to the earlier handle, so it must not take the id
    // away from this one.
    const auto second = messages.CallbackOf(L, 1, shape);  // asked for again before the first is released
    FreeEnded();
    // Reports the id as released from another thread; the call without an argument then works
    // through such reports on the thread that owns the Lua state. The id is in use again by then,
    // so it has to be kept.
    std::thread([&] { messages.CollectLuaMessage(id); }).join();
    messages.CollectLuaMessage();
    EXPECT_EQ(idOf(second), id);
    EXPECT_EQ((ValueKind<Callback<int(int)>>::From(Value::Of(Callback<int(int)>(nullptr)))(1)), 0);
    Value answer;
    const Value arg = Value::Of(1);
    second.Get()->Invoke(&arg, 1, answer);
    // Calling through the surviving handle still reaches f, which gives 1 + 1 = 2.
    EXPECT_EQ(answer.As<int>(), 2);

    auto third = messages.CallbackOf(L, 2, shape);
    const int thirdId = idOf(third);
    EXPECT_NE(thirdId, id);
    third = nullptr;
    FreeEnded();
    messages.CollectLuaMessage();
    lua->DoString("function h(x) return x + 3 end");
    lua_getglobal(L, "h");
    // Nobody holds the callback of g any longer, so its id is free and goes to the next function
    // that asks.
    EXPECT_EQ(idOf(messages.CallbackOf(L, 3, shape)), thirdId);
    lua_settop(L, 0);
}

TEST_F(MessageTest, EventsTakeAndLoseListeners)
{
    SetBuffer();
    // Scripts change an event by assigning the result of adding or subtracting a function. The
    // same listener is also added to the second bell, so the later removal has to affect one event
    // only.
    const auto bell = lua->DoString(R"(
        bell, other = Test.Bell(), Test.Bell()
        log = {}
        function listen(times, place) log[#log + 1] = times + place.x end
        bell.rung = bell.rung + listen
        bell.rung = bell.rung + listen  -- counts once
        bell.rung = bell.rung + function(times) log[#log + 1] = -times end
        other.rung = other.rung + listen
        bell.muted = bell.muted + function() log = {} end
        return bell
    )")
                          .As<Held<Bell>>();
    bell->rung.Raise(2, {10, 0, 0});
    // The raise with 2 and x = 10 logged 12 from listen and -2 from the anonymous function. After
    // the subtraction only the latter hears the next raise.
    lua->DoString("assert(#log == 2 and log[1] == 12 and log[2] == -2) bell.rung = bell.rung - listen");
    bell->rung.Raise(3, {10, 0, 0});
    lua->DoString("assert(#log == 3 and log[3] == -3)");
    bell->muted.Raise();
    lua->DoString("assert(#log == 0)");
    // A bare function is refused, since storing it would silently drop the other listeners.
    EXPECT_THROW(lua->DoString("bell.rung = listen"), LuaException);

    // This listener removes itself while the event is being raised, so the list changes under the
    // running loop.
    lua->DoString(
        "local function once() log[1] = 'once' other.rung = other.rung - once end other.rung = other.rung - listen + once");
    const auto other = lua->DoString("return other").As<Held<Bell>>();
    other->rung.Raise(1, {});
    EXPECT_EQ(lua->DoString("return log[1]").AsText(), "once");
    EXPECT_TRUE(other->rung.empty());
    // A listener added during a raise first hears the following one: three raises give "first next
    // next".
    lua->DoString(R"(
        log = {}
        local function first()
            log[#log + 1] = 'first'
            other.rung = other.rung - first + function() log[#log + 1] = 'next' end
        end
        other.rung = other.rung + first)");
    for (int i = 0; i < 3; ++i) other->rung.Raise(1, {});
    EXPECT_EQ(lua->DoString("return table.concat(log, ' ')").AsText(), "first next next");

    bell->rung.Clear();  // the client forgets its listeners
    // Adding must work again even though the scripts never removed the listener themselves; a
    // remembered registration would make this look like a duplicate. 5 + 10 = 15.
    lua->DoString("log = {} bell.rung = bell.rung + listen");
    bell->rung.Raise(5, {10, 0, 0});
    lua->DoString("assert(#log == 1 and log[1] == 15)");

    lua->Dispose();
    // The event outlives the machine, so listeners that came from scripts must do nothing now.
    bell->rung.Raise(4, {});  // nobody is left to hear it
}

TEST_F(MessageTest, ScriptsThatCallThemselvesThroughTheClientGetAnError)
{
    SetBuffer();
    // Each level passes from Lua through a client callback and back, using native stack as well as
    // Lua stack. An error has to stop it between 50 and 1000 levels, before the native stack runs
    // out, and pcall() catches it.
    EXPECT_TRUE(lua->DoString(R"(
        local deepest, depth = 0, 0
        local bell = Test.Bell()
        bell.onNumber = function(x)
            depth = depth + 1
            deepest = math.max(deepest, depth)
            return bell.onNumber(x) + 1
        end
        pcall(bell.onNumber, 1)
        return deepest > 50 and deepest < 1000)")
                    .As<bool>());
    // The machine has to remain usable after the deep recursion has been unwound.
    EXPECT_EQ(lua->DoString("return 1 + 1").As<int>(), 2);
}

TEST_F(MessageTest, CoroutinesTakePartAsWell)
{
    SetBuffer();
    // The callback runs a script on the machine while a coroutine is suspended in the call, so two
    // Lua threads are active on the same native stack.
    lua->SetGlobal(
        "again",
        Value::Of(Callback<int(int)>([&](int x) { return lua->DoString("return twice(" + std::to_string(x) + ")").As<int>(); })));
    // The first run returns 4 * 2 = 8. The second sets step to 20, and the callback made earlier
    // shares that variable, so it gives 1 * 2 + 20 = 22.
    lua->DoString(R"(
        function twice(x) return x * 2 end
        bell = Test.Bell()
        local run = coroutine.wrap(function(step)
            bell.onNumber = function(x) return x + step end
            bell.rung = bell.rung + function(times) heard = times end
            local doubled = again(4)
            step = coroutine.yield(doubled)
            return bell.onNumber(again(1))
        end)
        assert(run(10) == 8 and run(20) == 22)
    )");
    // The listener was added inside a coroutine that has finished by now, so it must not depend on
    // that thread.
    lua->DoString("return bell").As<Held<Bell>>()->rung.Raise(3, {});
    EXPECT_EQ(lua->DoString("return heard").As<int>(), 3);
}

TEST_F(MessageTest, AnAnswerOfAnotherTypeIsTheDefault)
{
    SetBuffer();
    lua->DoString("onMessage(22, 0x1, function() return answer end)");
    // Lua itself would turn the text '7' into a number, but an answer is taken only if its type
    // fits; only the empty table passes, and only for a table answer.
    for (const std::string answer : {"'7'", "{}", "true", "print"}) {
        lua->DoString("answer = " + answer);
        EXPECT_EQ(LuaMessage::InvokeMsg<int>(LuaMsgId::getServerConfig), 0) << answer;
        EXPECT_EQ(LuaMessage::InvokeMsg<float>(LuaMsgId::getServerConfig), 0) << answer;
        EXPECT_EQ(LuaMessage::InvokeMsg<Held<LuaTable>>(LuaMsgId::getServerConfig) != nullptr, answer == "{}") << answer;
    }
    EXPECT_THROW(lua->DoString("onMessage(22, 0 / 0, print)"), LuaException);
    // An answer that is not a number in the arithmetic sense has no integer value, so the default
    // is returned instead of an undefined conversion.
    lua->DoString("answer = 0 / 0");
    EXPECT_EQ(LuaMessage::InvokeMsg<int>(LuaMsgId::getServerConfig), 0);
    EXPECT_EQ(LuaMessage::InvokeMsg<std::string>(LuaMsgId::getServerConfig), "");
}
