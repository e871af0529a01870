/*
 * Checks when singletons are made, found and reset, for plain objects and for components. The
 * hooks append words to one shared text, and Heard returns and empties it, so each check sees what
 * happened since the last. Each test resets its instance and clears the text at the end, because
 * both outlive it.
 */
#include "core/singleton.h"
#include "core/singleton_mono.h"
#include "host/object/describe.h"

using namespace host;
using namespace Draxen::Utility;

namespace
{

std::string heard;

class Service : public TSingleton<Service>
{
    // Instance must already answer with this object while the hook runs; a hook that uses it would
    // otherwise meet another one.
    void OnCreateInstance() override { heard += &Instance() == this ? "create " : "another "; }
    // The instance still counts as present during the reset, so the hook can use it.
    void OnResetInstance() override { heard += HasInstance() ? "reset " : "late "; }
};

class Holder : public TSingletonMono<Holder>
{
public:
    static void Describe(TypeBuilder<Holder>& t) { t.Name("Test.Holder").Base<Component>(); }

private:
    void OnCreateInstance() override { heard += "create "; }
    void OnResetInstance() override { heard += "reset "; }
};
const Registered<Holder> registered;

std::string Heard()
{
    return std::exchange(heard, {});
}

}

TEST(Singletons, HooksRunAroundEachInstance)
{
    // With no instance there is nothing to reset, and no hook may run: the first word heard below
    // is "create".
    Service::TryResetInstance();
    EXPECT_FALSE(Service::HasInstance());
    const Ref<Service> first = &Service::Instance();
    Service::Instance();
    EXPECT_EQ(Heard(), "create ");
    Service::TryResetInstance();
    // The Ref turns empty once its object has ended, which shows that the reset really ended it.
    EXPECT_FALSE(first || Service::HasInstance());
    Service::Instance();
    EXPECT_EQ(Heard(), "reset create ");
    Service::TryResetInstance();
    Heard();
}

TEST(Singletons, ComponentsAreFoundOrMade)
{
    Holder& made = Holder::Instance();
    EXPECT_EQ(Heard(), "create ");
    EXPECT_EQ(made.name(), "Test.Holder");
    // A component made on demand lives in the scene that survives scene changes.
    EXPECT_EQ(made.gameObject().scene()->name, "DontDestroyOnLoad");
    Holder::TryResetInstance();
    EXPECT_EQ(Heard(), "reset ");
    EXPECT_FALSE(Holder::HasInstance());

    // One that is already in a scene is taken as it is, without the create hook.
    const Ref<Holder> placed = GameObject::Create("placed")->AddComponent<Holder>();
    EXPECT_EQ(&Holder::Instance(), placed.Get());
    EXPECT_EQ(Heard(), "");
    DestroyNow(&GameObject::Create("stray")->AddComponent<Holder>()->gameObject());
    EXPECT_EQ(Heard(), "reset ");  // any of them resets the one that counts
    EXPECT_FALSE(Holder::HasInstance());
    EXPECT_EQ(&Holder::Instance(), placed.Get());
    Scenes::UnloadAll();
    EXPECT_FALSE(Holder::HasInstance());
    // Objects that have ended are freed here, before the words their hooks left are thrown away.
    FreeEnded();
    heard.clear();
}
