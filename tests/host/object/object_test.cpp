/*
 * Covers the object model from lifetime to reflection. Ref watches an object and tests false once
 * it has ended, Held keeps a Shared alive, and Callback and Event must cope with owners and
 * listeners that go away, even during a call. The later tests use Lamp and Mood to reach members
 * by name through Type and Value, and run faulty descriptions in a child process.
 */
#include "host/object/describe.h"
#include "host/object/through.h"

#include <memory>

using namespace host;

namespace
{

struct Lamp : Named {
    int level = 1;
    float height = 2;
    std::string label = "lamp";
    std::vector<Vector3> points;
    Ref<Lamp> next;
    Callback<void(int)> onLevel;
    Event<int> changed;

    int Brighter(int by) { return level += by; }
    int Brighter(int by, int times) { return level += by * times; }
    // Both parameters are references, and count is read as well as written, so values have to
    // travel in and out of a call by name.
    void Measure(float& width, int& count) { width = height / 2, ++count; }
    float area() const { return height * height; }
    void SetArea(float area) { height = std::sqrt(area); }
    static void Describe(TypeBuilder<Lamp>& t);
};

void Lamp::Describe(TypeBuilder<Lamp>& t)
{
    t.Name("Test.Lamp").Base<Named>().Alias("OldLamp");
    t.Saved("level", &Lamp::level);
    t.Saved("points", &Lamp::points);
    t.Saved("next", &Lamp::next);
    t.Field("label", &Lamp::label);
    t.Field<Access::Write>("onLevel", &Lamp::onLevel);
    t.Property("area", &Lamp::area, &Lamp::SetArea);
    // Both overloads share one name, and a call picks between them by its arguments.
    t.Method("Brighter", Overload<int(int)>(&Lamp::Brighter));
    t.Method("Brighter", Overload<int(int, int)>(&Lamp::Brighter));
    t.Method("Measure", &Lamp::Measure);
    // Calls Brighter on the lamp that next refers to, not on the lamp itself.
    t.Method("Next Brighter", Through<&Lamp::next, Overload<int(int)>(&Lamp::Brighter)>());
    // The value in braces stands in for an argument that the caller leaves out.
    t.Method("Dim", [](Lamp& lamp, float by) { lamp.height -= by; }, {Value::Of(0.5f)});
    t.Method("Link", [](Lamp& lamp, Lamp* other) { lamp.next = other; });
    t.Event("changed", &Lamp::changed);
    t.Constant("Max", 8);
}

enum class Mood { Calm = 1, Wild = 5 };
void Describe(TypeBuilder<Mood>& t)
{
    t.Name("Test.Mood");
    t.Constant("Calm", Mood::Calm);
    t.Constant("Wild", Mood::Wild);
}

const Registered<Lamp, Mood> registered;

struct View : Shared {
    int calls = 0;
    void OnLevel(int) { ++calls; }
    void Keep(const std::shared_ptr<int>&, int) {}
};

}

TEST(Objects, WhatHasEndedTestsAsNoneAndThrows)
{
    Ref<Lamp> lamp = New<Lamp>();
    const Ref<Object> same = lamp;
    EXPECT_LT(lamp.Id(), -1000);
    EXPECT_EQ(same, Ref<Object>(lamp));
    EXPECT_EQ(lamp.TypeOf()->name, "Test.Lamp");

    DestroyNow(lamp.Get());
    EXPECT_FALSE(same);
    EXPECT_TRUE(lamp == nullptr);
    // Access through an ended reference throws instead of touching freed memory.
    EXPECT_THROW(lamp->level = 2, MissingObject);
    EXPECT_EQ(same.TypeOf(), &TypeOf<Lamp>());  // still known

    const Ref<Lamp> other = New<Lamp>();  // takes the free place, not the identity
    EXPECT_FALSE(lamp);
    EXPECT_NE(other, lamp);
    // The object stays usable until FreeEnded, unlike after DestroyNow.
    DestroyLater(other.Get());
    EXPECT_TRUE(other);
    FreeEnded();
    EXPECT_FALSE(other);
}

TEST(Objects, SharedLivesWhileHeld)
{
    Held<View> view = Make<View>();
    // A Ref to a Shared doesn't keep it alive: it turns false as soon as the last Held lets go.
    const Ref<View> watcher = view;
    Held<Shared> second = view;
    view = nullptr;
    EXPECT_TRUE(watcher);
    second = nullptr;
    EXPECT_FALSE(watcher);
    View value;
    // An object on the stack can't be owned by a Held, but a Ref may watch it.
    EXPECT_THROW(Held<View>{&value}, std::logic_error);
    EXPECT_TRUE(Ref<View>(&value));
    FreeEnded();
}

TEST(Callbacks, EndWithTheirOwnerAndOutliveTheirOwnClearing)
{
    Held<View> view = Make<View>();
    Callback<void(int)> callback = Call(view.Get(), &View::OnLevel);
    callback(1);
    EXPECT_EQ(view->calls, 1);
    view = nullptr;
    EXPECT_FALSE(callback);
    // The owner is gone, so this call must do nothing.
    callback(1);

    int runs = 0;
    // The lambda clears the callback that holds it and then still uses its captures, so a running
    // call has to keep the lambda alive. The second call finds an empty callback.
    callback = [&](int) { callback = nullptr, ++runs; };
    callback(1);
    callback(1);
    EXPECT_EQ(runs, 1);
    // An empty callback with a result returns the default value, here 0.
    EXPECT_EQ(Callback<int(int)>()(3), 0);
}

TEST(Callbacks, AreWithdrawnByWhatTheyCall)
{
    const Held<View> view = Make<View>(), other = Make<View>();
    Event<int> event;
    event.Add(Callback<void(int)>(Call(view.Get(), &View::OnLevel)));
    event.Add(Callback<void(int)>(Call(other.Get(), &View::OnLevel)));
    // A newly made callback removes the earlier one because both name the same object and method.
    // The listener of the other view has to stay.
    event.Remove(Callback<void(int)>(Call(view.Get(), &View::OnLevel)));
    event.Raise(1);
    EXPECT_EQ(view->calls, 0);
    EXPECT_EQ(other->calls, 1);

    // A lambda has no owner or method to compare, so the copy is matched by its origin. Were it
    // still there, it would set the calls back to 0 instead of leaving 2.
    const Callback<void(int)> own = [&](int) { other->calls = 0; };
    event.Add(own);
    event.Remove(own);
    event.Raise(1);
    EXPECT_EQ(other->calls, 2);
}

TEST(Events, ListenersMayAddRemoveAndDestroy)
{
    Held<View> view = Make<View>();
    // Lives on the heap because a listener deletes it further down.
    auto* event = new Event<int>;
    std::string order;
    int second = 0;
    // In the first round this listener removes b before its turn and adds n, which has to wait for
    // the next round, so the order is just "a".
    event->Add([&](int) {
        order += 'a';
        event->Remove(second);
        event->Add([&](int) { order += 'n'; });
    });
    second = event->Add([&](int) { order += 'b'; });
    event->Add(view.Get(), &View::OnLevel);
    event->Raise(1);
    EXPECT_EQ(order, "a");
    EXPECT_EQ(view->calls, 1);
    event->Remove(view.Get());
    // The second round runs a, n and d, which gives "aand". Deleting the event inside d must leave
    // the running lambda intact for its last step, and x must not run any more.
    event->Add([&](int) { delete event, order += 'd'; });
    event->Add([&](int) { order += 'x'; });
    event->Raise(1);
    EXPECT_EQ(order, "aand");
    EXPECT_EQ(view->calls, 1);
    FreeEnded();
}

TEST(Events, LetGoOfEndedListenersBeforeTheyGrow)
{
    Event<int> event;
    const auto kept = std::make_shared<int>();
    // Every listener holds a copy of kept. If ended listeners stayed in the list, the use count
    // would reach about 1000.
    for (int i = 0; i < 1000; ++i) event.Add(Make<View>().Get(), &View::Keep, kept);  // each view ends at once
    EXPECT_LT(kept.use_count(), 10);
    FreeEnded();
}

TEST(Events, AnEndingObjectWithdrawsOnlyItself)
{
    Event<int> event;
    int calls = 0;
    event.Add([&](int) { ++calls; });
    struct Leaver : Shared {
        Event<int>& event;
        explicit Leaver(Event<int>& event) : event(event) {}
        // Leaver was never added, and the lambda has no owner. Removing by owner must not take
        // such a listener for its own.
        ~Leaver() override { event.Remove(this); }
    };
    Make<Leaver>(event);
    FreeEnded();
    event.Raise(1);
    EXPECT_EQ(calls, 1);
}

TEST(Types, MembersByName)
{
    const Ref<Lamp> lamp = New<Lamp>();
    // The short name finds "Test.Lamp", and the alias leads to the same type.
    const Type& type = *Type::Find("Lamp");
    EXPECT_EQ(Type::Find("OldLamp"), &type);
    const auto call = [&](const char* name, std::vector<Value> args) { return type.FindMember(name)->Call(lamp.Get(), args); };

    // The level goes from 1 to 1 + 2 = 3, and then with two arguments to 3 + 2 * 3 = 9.
    EXPECT_EQ(call("Brighter", {Value::Of(2)}).As<int>(), 3);
    EXPECT_EQ(call("Brighter", {Value::Of(2), Value::Of(3)}).As<int>(), 9);
    EXPECT_THROW(call("Brighter", {Value::Of(std::string("much"))}), std::invalid_argument);
    // With next empty the call is skipped and returns 0, and the level stays 9.
    EXPECT_EQ(call("Next Brighter", {Value::Of(2)}).As<int>(), 0);  // there is none
    call("Dim", {});
    EXPECT_FLOAT_EQ(lamp->height, 1.5f);
    call("Link", {Value::Of(lamp)});
    EXPECT_EQ(lamp->next, lamp);
    // The lamp is now linked to itself, so this raises its own level from 9 to 11.
    EXPECT_EQ(call("Next Brighter", {Value::Of(2)}).As<int>(), 11);

    type.FindMember("area")->Set(lamp.Get(), Value::Of(16));
    EXPECT_FLOAT_EQ(lamp->height, 4);
    type.FindMember("points")->Set(lamp.Get(), Value::Of(std::vector<Vector3>{{1, 2, 3}}));
    EXPECT_EQ(lamp->points[0], Vector3(1, 2, 3));
    int heard = 0;
    type.FindMember("onLevel")->Set(lamp.Get(), Value::Of(Callback<void(int)>([&](int level) { heard = level; })));
    lamp->onLevel(7);
    EXPECT_EQ(heard, 7);

    // The first value is an empty place for the width. The call writes results back into the
    // array: width 4 / 2 = 2 and count 4 + 1 = 5.
    std::vector<Value> measured{Value(), Value::Of(4)};
    const Member& measure = *type.FindMember("Measure");
    Value none;
    measure.call(measure.target, lamp.Get(), measured.data(), none);
    EXPECT_FLOAT_EQ(measured[0].As<float>(), 2);
    EXPECT_EQ(measured[1].As<int>(), 5);

    EXPECT_EQ(TypeOf<Mood>().ValueName(5), "Wild");
    EXPECT_EQ(Value::Of(std::string("Calm")).As<Mood>(), Mood::Calm);
    // Lamp derives from Object by way of Named, so the list must go deeper than direct children.
    const auto derived = TypeOf<Object>().Derived();
    EXPECT_NE(std::find(derived.begin(), derived.end(), &type), derived.end());
    DestroyNow(lamp.Get());
    FreeEnded();
}

namespace
{

struct Twin {
    static void Describe(TypeBuilder<Twin>& t) { t.Name("Host.Transform"); }
};

// A list of maps has no saved form, so describing pages as Saved has to be refused.
struct Ledger {
    std::vector<std::map<int, int>> pages;

    static void Describe(TypeBuilder<Ledger>& t)
    {
        t.Name("Ledger");
        t.Saved("pages", &Ledger::pages);
    }
};

// Runs in the child process of a death test, so that the faulty type never enters the registry of
// the other tests. The error may come from registering or from All, hence both stand in the try
// block.
template <class T>
void RegisterAndLeave()
{
    try {
        Registered<T>();
        Type::All();
    } catch (const std::logic_error& error) {
        std::fputs(error.what(), stderr);
    }
    // Leaves without running static destructors. The code is 0 with or without an error, so only
    // the text on stderr decides the test.
    std::_Exit(0);
}

}

TEST(Types, RefuseANameUsedTwiceAndAFieldThatCannotBeSaved)
{
    // Shows that the types are in order before a faulty one is added.
    EXPECT_NO_THROW(Type::All());
    EXPECT_EXIT(RegisterAndLeave<Twin>(), testing::ExitedWithCode(0), "two classes are described as Host.Transform");
    EXPECT_EXIT(RegisterAndLeave<Ledger>(), testing::ExitedWithCode(0), "Ledger.pages can't be saved");
}
