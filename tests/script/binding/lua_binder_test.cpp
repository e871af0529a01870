/*
 * Describes two small classes to the script binding, one that is ended explicitly and one that is
 * shared, and uses them from Lua to pin down how arguments, results, fields, operators and errors
 * cross over. Describe feeds each class to a TypeBuilder, and a constant at namespace scope
 * registers both before the tests run. The tests create objects on either side, pass them over as
 * globals and check what the other side sees.
 */
#include "support/script_test.h"

#include "host/object/describe.h"
#include "script/lua_exception.h"
#include "script/lua_table.h"

using namespace Draxen;

namespace
{

class Lamp : public Named
{
public:
    int level = 1;
    Ref<Lamp> next;
    Vector3 place{1, 2, 3};
    Callback<void(int, Vector3)> onDim;
    static inline int made = 0;

    // Describe gives times a default of 2: at level 9, Dim(0.5) is 9 - 0.5 * 2 = 8 and Dim(0.5, 4)
    // is 7.
    float Dim(float by, int times) const { return level - by * times; }
    // The overloads return which of them was picked, so a test can tell how the Lua arguments were
    // matched.
    std::string Turn(int) { return "int"; }
    std::string Turn(std::string_view) { return "text"; }
    std::string Turn(Vector3, bool) { return "vector"; }
    // The references come back to Lua as further results after the returned one: Split(8, 0, "so")
    // gives true, 4 and "so!". Both may be left out, and the text then starts empty, so Split(9)
    // gives false, 4 and "!".
    bool Split(int whole, int& half, std::string& text)
    {
        half = whole / 2;
        text += "!";
        return whole % 2 == 0;
    }
    void Fail() { throw std::runtime_error("the lamp is hot"); }
    // A reference parameter can't be nil, so lamp:Light(nil) is an error, whereas the pointer that
    // Same takes accepts nil.
    void Light(Lamp& other) { other.level = level; }
    int limit() const { return 8; }

    static void Describe(TypeBuilder<Lamp>& t)
    {
        t.Name("Test.Lights.Lamp").Base<Named>();
        t.Constructor<>();
        t.Field("level", &Lamp::level);
        t.Field("next", &Lamp::next);
        t.Field("place", &Lamp::place);
        t.Field("onDim", &Lamp::onDim);
        // Uses the storage of level but allows writing alone, which gives the tests a field whose
        // reading must fail.
        t.Field<Access::Write>("secret", &Lamp::level);
        t.Field("made", &Lamp::made);
        // There is no setter, so scripts can read limit but get an error when they assign it.
        t.Property("limit", &Lamp::limit, nullptr);
        t.Method("Dim", &Lamp::Dim, {Value::Of(2)});
        t.Method("Turn", Overload<std::string(int)>(&Lamp::Turn));
        t.Method("Turn", Overload<std::string(std::string_view)>(&Lamp::Turn));
        t.Method("Turn", Overload<std::string(Vector3, bool)>(&Lamp::Turn));
        t.Method("Split", &Lamp::Split);
        t.Method("Fail", &Lamp::Fail);
        t.Method("Light", &Lamp::Light);
        t.Method("Same", [](const Lamp& a, const Lamp* b) { return &a == b; });
    }
};
class Street : public Shared
{
public:
    std::string label = "high street";
    Held<Street> Meet(Ref<Street> other) const
    {
        const auto both = Make<Street>();
        both->label = label + " and " + other->label;
        return both;
    }
    static void Describe(TypeBuilder<Street>& t)
    {
        t.Name("Test.Lights.Lamp.Street").Base<Shared>();  // a class and a module at once
        t.Constructor<>();
        t.Field("label", &Street::label);
        t.Method("__add", &Street::Meet);
        // Equality goes by label, so two new streets are equal though they are separate objects.
        t.Method("__eq", [](const Street& a, Ref<Street> b) { return a.label == b->label; });
    }
};
const Registered<Lamp, Street> registered;

}

using LuaBinderTest = ScriptTest;

TEST_F(LuaBinderTest, ScriptsUseObjects)
{
    // One part of a vector field is changed by reading the vector, changing it and assigning it
    // back as a whole.
    lua->DoString(R"(
        local Lamp = Test.Lights.Lamp
        local lamp, other = Lamp(), Lamp.New()
        lamp.level = 9
        lamp.next = other
        assert(lamp.next == other and other.next == nil)
        assert(lamp:Dim(0.5) == 8 and lamp:Dim(0.5, 4) == 7 and lamp.limit == 8)
        assert(lamp:Turn(1) == "int" and lamp:Turn("a") == "text")
        local place = lamp.place
        assert(place.y == 2 and lamp:Turn(place, true) == "vector")
        place.y = 5
        lamp.place = place
        assert(lamp.place.y == 5)
        local even, half, text = lamp:Split(8, 0, "so")
        assert(even == true and half == 4 and text == "so!")
        even, half, text = lamp:Split(9)
        assert(even == false and half == 4 and text == "!")
        assert(lamp:Same(lamp) and not lamp:Same(other) and not lamp:Same(nil))
        lamp:Light(other)
        assert(other.level == 9)
        Lamp.made = 3
        assert(Lamp.made == 3)
        assert(Test.Lights.Lamp.Street().label == "high street")
        keys = {[lamp] = true}
        assert(keys[lamp] and tostring(lamp):find("Test.Lights.Lamp"))
    )");
    EXPECT_EQ(Lamp::made, 3);
}

TEST_F(LuaBinderTest, DescribedOperatorsWorkOnObjects)
{
    // The sum fails with 1 on either side, so Meet doesn't get a number in place of a street.
    lua->DoString(R"(
        local Street = Test.Lights.Lamp.Street
        local high, low = Street(), Street()
        assert(high == low and high ~= nil and high ~= Test.Lights.Lamp())
        low.label = "low street"
        assert(high ~= low and (high + low).label == "high street and low street")
        assert(not pcall(function() return high + 1 end) and not pcall(function() return 1 + high end))
    )");
}

TEST_F(LuaBinderTest, WrongUseIsALuaError)
{
    const auto lamp = New<Lamp>();
    lua->SetGlobal("lamp", Value::Of(lamp));
    // Each script is paired with a part of the message it must raise. Calling lamp.Fail() with a
    // dot passes no self, hence "got no value".
    const std::pair<const char*, const char*> cases[] = {
        {"lamp:Fail()", "the lamp is hot"},
        {"lamp.Fail()", "Test.Lights.Lamp expected, got no value"},
        {"lamp.Fail(newproxy(true))", "Test.Lights.Lamp expected, got userdata"},
        {"lamp:Dim('a')", "bad argument 1 of Dim: number expected, got string"},
        {"lamp:Turn({})", "no overload of Turn takes these arguments"},
        {"lamp:Light(nil)", "bad argument 1 of Light: Test.Lights.Lamp expected, got nil"},
        {"lamp.level = 'high'", "level: number expected, got string"},
        {"lamp.place = {x = 1}", "place: Vector3 expected, got nil"},
        {"lamp.place = 5", "place: Vector3 expected, got number"},
        {"lamp.onDim = 5", "onDim: function(number, Vector3) expected, got number"},
        {"return lamp.secret", "Test.Lights.Lamp has no secret to read"},
        {"lamp.limit = 1", "Test.Lights.Lamp has no limit to write"},
        {"lamp.next = Test.Lights.Lamp.Street()", "next: Test.Lights.Lamp expected, got Test.Lights.Lamp.Street"},
    };
    for (const auto& [script, message] : cases) {
        try {
            lua->DoString(script);
            // Getting here means that the script raised nothing. The loop goes on, so the
            // remaining cases still run.
            ADD_FAILURE() << script;
        } catch (const LuaException& e) {
            EXPECT_NE(std::string_view(e.what()).find(message), std::string_view::npos) << e.what();
        }
    }
}

TEST_F(LuaBinderTest, EndedObjectsGiveErrorsAndSharedOnesLive)
{
    const auto lamp = New<Lamp>();
    auto street = Make<Street>();
    // Doesn't keep the street alive, so it can show when the last owner has let go.
    const Ref<Street> watched = street;
    lua->SetGlobal("lamp", Value::Of(lamp));
    lua->SetGlobal("street", Value::Of(street));
    lua->DoString("assert(IsNull(nil) and not IsNull(lamp) and not IsNull(street))");
    // The global lamp outlasts the object it names: using it raises an error, and IsNull lets a
    // script ask first.
    DestroyNow(lamp.Get());
    FreeEnded();
    EXPECT_THROW(lua->DoString("lamp:Dim(1)"), LuaException);
    EXPECT_THROW(lua->DoString("return lamp.level"), LuaException);
    lua->DoString("assert(IsNull(lamp))");

    // C++ gives up its hold, but the script's value still owns the street, so the label can be
    // read. The street goes once the global is cleared and collected.
    street = nullptr;
    FreeEnded();
    EXPECT_EQ(lua->DoString("return street.label").As<std::string>(), "high street");
    lua->DoString("street = nil collectgarbage()");
    EXPECT_FALSE(watched);
}
