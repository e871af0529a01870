/*
 * Feeds extreme numbers into the components of the host and steps the frame loop after each.
 * ChangesOf turns the described members of a type into named setters, and Try applies one setter
 * with one number to a freshly built scene, runs two frames and destroys it. Since members are
 * found by reflection, a newly described component is covered without a change here.
 */
#include "host/object/json_fields.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/ui/canvas.h"
#include "host/ui/image.h"
#include "host/ui/text/text.h"
#include "support/captured_log.h"
#include "support/run_folder.h"

#include <gtest/gtest.h>

using namespace host;

namespace
{

// Zero, a negative, both ends of the 32 bit integers, a value so small that dividing by it
// explodes, and NaN, which fails every ordered comparison.
constexpr double Numbers[] = {0, -1, 99, 1e9, 2147483647, -2147483648.0, 1e-30, std::numeric_limits<double>::quiet_NaN()};

/// None for what takes no number.
Value Filled(const Holds& holds, double number)
{
    if (holds.kind == Kind::Integer || holds.kind == Kind::Number) return Value::Of(number);
    // A kind made of several floats gets the same number in each of them.
    return FloatCount(holds.kind) ? Value::Of(std::vector<double>(FloatCount(holds.kind), number)) : Value();
}

using Change = std::function<void(void* object, double number)>;
using Changes = std::vector<std::pair<std::string, Change>>;

/// Every way in which content or a script gives the class a number.
Changes ChangesOf(const Type& type)
{
    Changes changes;
    for (const Member* member : type.members()) {
        if (member->isStatic) continue;
        // A field takes what it holds, a property what the first parameter of its setter takes.
        // For the rest this is null, and methods are dealt with below.
        const Holds* holds = member->field ? &member->field->holds : member->set ? member->setSignature->params : nullptr;
        if (member->field && member->field->record) {
            // Goes down into records held by value. The inner change expects the address of the
            // record, so In moves from the object to the member first, and the names are joined
            // with a dot.
            for (const auto& [name, change] : ChangesOf(*member->field->record))
                changes.emplace_back(member->name + ('.' + name), [=](void* object, double n) { change(member->In(object), n); });
        } else if (holds && Filled(*holds, 0).kind != Kind::None) {
            changes.emplace_back(member->name, [=](void* object, double n) { member->Set(object, Filled(*holds, n)); });
        } else if (member->role == Member::Role::Method && member->signature->count > 0) {
            const std::span params(member->signature->params, static_cast<size_t>(member->signature->count));
            // One parameter that can't be made from a number rules out the whole method.
            if (std::ranges::any_of(params, [](const Holds& param) { return Filled(param, 0).kind == Kind::None; })) continue;
            changes.emplace_back(member->name, [=](void* object, double n) {
                std::vector<Value> args;
                for (const Holds& param : params) args.push_back(Filled(param, n));
                member->Call(object, args);
            });
        }
    }
    return changes;
}

// Finds out by trying, on an object that is thrown away in either case.
bool CanBeAdded(const Type& type)
{
    const Ref<GameObject> object = GameObject::Create("object");
    bool isAdded = true;
    try {
        object->AddComponent(type);
    } catch (const std::logic_error&) {
        isAdded = false;  // only a base of others
    }
    DestroyNow(object.Get());
    return isAdded;
}

void Try(const Type& type, const Change& change, double number)
{
    // Each try gets new objects, so that damage done by one number can't show up under another.
    const Ref<GameObject> root = GameObject::Create("root"), object = GameObject::Create("object");
    object->transform().SetParent(&root->transform());
    const Ref<Component> component = object->AddComponent(type);
    // Interface components get a canvas above them and words below them, so that a bad number
    // meets real content.
    if (object->rectTransform()) {
        root->AddComponent<Canvas>();
        const Ref<GameObject> child = GameObject::Create("child");
        child->transform().SetParent(&object->transform());
        child->AddComponent<Text>()->SetText("some words");
        if (const auto text = component.As<Text>()) text->SetText("some words");
    }
    try {
        change(component.Get(), number);
    } catch (const std::exception&) {}  // refusing is fine
    // Stands outside the try block on purpose: a setter may refuse a number, but a frame may not
    // throw.
    for (int frame = 0; frame < 2; ++frame) FrameLoop::Step(0.02f);
    DestroyNow(root.Get());
}

}

/// Fails by a crash, a sanitizer's report or the time limit.
TEST(HostileNumbersTest, NoNumberInAComponentEndsOrFreezesTheFrame)
{
    const RunFolder folder;
    const CapturedLog log;
    int tried = 0;
    for (const Type* type : TypeOf<Component>().Derived()) {
        // Leaves out types which tests describe for themselves, such as those named "Test.".
        if (!type->name.starts_with("Host.") || !CanBeAdded(*type)) continue;
        for (const auto& [name, change] : ChangesOf(*type)) {
            for (const double number : Numbers) Try(*type, change, number);
            ++tried;
        }
    }
    // Guards against passing with nothing tested, for example if the reflection found no members.
    // It counts members, not the eight numbers tried on each.
    EXPECT_GT(tried, 100);
}
