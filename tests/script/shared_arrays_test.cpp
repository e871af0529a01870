/*
 * Tests arrays whose memory Lua tables and client code use directly, without a call through the
 * Lua API for each element. Scripts create a pair with share(), a table and its access object; the
 * client then reads and writes slots by indexes starting at 1. Covered are type conversion,
 * compiled loops, bounds, and the moment the memory goes away. The last test needs no virtual
 * machine: it lays out a Lua 5.3 table by hand.
 */
#include "script/lua_arr_access_53.h"
#include "script/lua_table.h"
#include "script/share_mem.h"
#include "support/captured_log.h"
#include "support/script_test.h"

using namespace LuaCSMemory;

class SharedArrayTest : public ScriptTest
{
protected:
    Held<LuaJitArrAccess> Share(const char* script)
    {
        // The script has to return the access object, not the table; it is then narrowed to the
        // LuaJIT variant.
        return lua->DoString(script).As<Held<LuaArrAccess>>().As<LuaJitArrAccess>();
    }
};

TEST_F(SharedArrayTest, EveryTypeIsSeenByBothSides)
{
    const auto array = Share("t, a = share(8, 0) t[1] = 2.9 t[2] = -7 t[3] = false t[4] = 'hat' t[5] = {} return a");
    EXPECT_EQ(array->GetArrayCapacity(), 8u);
    // Reading as an integer cuts off the fraction, 2.9 to 2, while the slot keeps its full value.
    EXPECT_EQ(array->GetInt(1), 2);
    EXPECT_DOUBLE_EQ(array->GetDouble(1), 2.9);
    EXPECT_EQ(array->GetVector2(1), (Vector2{2.9f, -7}));
    EXPECT_FALSE(array->GetBool(3));
    EXPECT_TRUE(array->GetBool(2));
    EXPECT_EQ(array->GetString(4), "hat");
    // Slot 1 holds a number, and reading it as text gives an empty string instead of a conversion.
    EXPECT_EQ(array->GetString(1), "");

    array->SetInt(1, 0);
    array->SetDouble(2, 1.5);
    array->SetBool(3, true);
    // The explicit length keeps the zero byte inside the string; a plain literal would end at "a".
    array->SetString(4, std::string("a\0b", 3));
    array->SetBool(5, false);
    EXPECT_TRUE(array->GetBool(1));  // 0 is true in Lua
    EXPECT_FALSE(array->GetBool(5));
    lua->DoString("assert(t[1] == 0 and t[2] == 1.5 and t[3] == true and t[4] == 'a\\0b' and t[5] == false)");

    // All four patterns are NaN, and LuaJIT stores its type tags in that same range. A write has
    // to bring them into a form that Lua still reads as a number.
    for (const uint32_t bits : {0x7FC00000u, 0xFFC00000u, 0xFFFFFFFFu, 0xFFE80001u}) {  // the last two look like false and a text
        array->SetDouble(1, std::bit_cast<float>(bits));
        EXPECT_EQ(lua->DoString("return type(t[1])").AsText(), "number") << std::hex << bits;
    }
}

TEST_F(SharedArrayTest, CompiledScriptsSeeEachWrite)
{
    const auto array = Share("t, a = share(2, 0) return a");
    lua->SetGlobal("write", Value::Of(Callback<void(int)>([&](int i) { array->SetInt(1, i); })));
    // The loop runs long enough to be compiled. The compiled code must load t[1] again after each
    // client write instead of reusing a value it has already read.
    lua->DoString(R"(
        local stale = 0
        for i = 1, 20000 do
            write(i)
            if t[1] ~= i then stale = stale + 1 end
            t[2] = i
        end
        assert(stale == 0, stale)
    )");
    EXPECT_EQ(array->GetInt(2), 20000);
}

TEST_F(SharedArrayTest, IndexesOutsideThrow)
{
    const auto array = Share("t, a = share(5, 1) return a");
    const auto message = [&](auto read) -> std::string {
        try {
            read();
        } catch (const LuaAdapterException& e) {
            return e.what();
        }
        return "";
    };
    EXPECT_EQ(array->GetInt(5), 1);
    EXPECT_EQ(message([&] { array->GetInt(6); }), "index error 6 5");
    EXPECT_EQ(message([&] { array->SetBool(-1, true); }), "index error -1 5");
    // A vector covers three slots, here 4 to 6, and the error names the first one outside the
    // capacity of 5.
    EXPECT_EQ(message([&] { array->GetVector3(4); }), "index error 6 5");
    EXPECT_EQ(message([&] { array->GetString(9); }), "index error 9 5");
}

TEST_F(SharedArrayTest, UnpinnedWhenTheTableOrTheMachineEnds)
{
    // Nothing refers to the first table once its script has returned, so it can be collected; the
    // second stays alive through the global t.
    const auto collected = Share("return select(2, share(3, 1))"), kept = Share("t, a = share(3, 1) return a");
    // Removing the guard field takes away what a script can reach of the link, yet the access
    // still has to become invalid with the machine.
    const auto unguarded = Share("u, a = share(3, 1) u.guard = nil return a");
    host::FreeEnded();
    lua->DoString("collectgarbage()");
    EXPECT_FALSE(collected->IsValid());
    // Once unpinned, reads give the default and writes do nothing, even for an index that would
    // otherwise throw.
    EXPECT_EQ(collected->GetInt(99), 0);
    collected->SetString(1, "nothing happens");
    EXPECT_EQ(kept->GetInt(1), 1);
    lua->Dispose();
    EXPECT_FALSE(kept->IsValid());
    EXPECT_FALSE(unguarded->IsValid());
}

TEST_F(SharedArrayTest, DetectionFindsTheEncodingAtOnce)
{
    CapturedLog log;
    lua->DoString("local t, a = share(3, 0) t[1], t[2], t[3] = 32167, 9527.5, -2000000 a:AutoDetectArch()");
    EXPECT_EQ(log.Count(host::LogType::Message, "luajit with default arch"), 1);
    // Pinning accepts only a table; a plain number is refused with an exception before any memory
    // is touched.
    EXPECT_THROW(lua->DoString("local t, a = share(3, 0) LuaCSMemory.LuaArrAccessAPI.PinFunction(12345, a)"),
                 Draxen::LuaException);
}

TEST(SharedArray, ReadsTablesOfLua53)
{
    // Three slots of 12 bytes each, an eight-byte value followed by a four-byte type, fill the 36
    // bytes.
    std::byte slots[36] = {};
    LuaTableRawDef table{nullptr, 0, 3, slots};
    LuaArrAccess64 array;
    EXPECT_EQ(array.GetInt(1), 0);
    array.OnPin(&table);
    array.SetDouble(1, 2.9);
    array.SetInt(2, -7);
    array.SetDouble(3, 4);
    EXPECT_EQ(array.GetInt(1), 2);
    // The slot was written as an integer, so reading a double has to look at the stored type and
    // convert.
    EXPECT_EQ(array.GetDouble(2), -7);
    EXPECT_EQ(array.GetInt(3), 4);
    EXPECT_THROW(array.GetInt(4), LuaAdapterException);
    // Byte 16 lies four bytes into the second slot, which starts at 12, so it belongs to the upper
    // half of the value.
    slots[16] = std::byte{1};
    EXPECT_EQ(array.GetInt(2), -7);  // the low half of what may be longer
}
