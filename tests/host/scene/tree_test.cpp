/*
 * Checks which hooks components get, and in what order, as objects are switched, moved, woken,
 * destroyed and searched for. Each Logger appends its mark and the hook to the shared string
 * heard, which a test compares through Heard(), emptying it. Through onHook a test can also act
 * from inside a hook, where the tree changes while it is being walked. The passes are run
 * directly, without the frame loop.
 */
#include "host/object/describe.h"
#include "host/object/hide_flags.h"
#include "host/scene/application.h"
#include "host/scene/passes.h"
#include "host/scene/scenes.h"
#include "support/captured_log.h"

using namespace host;

namespace
{

std::string heard;

/// Writes down its hooks. Has no description, as many small components.
class Logger : public Component
{
public:
    std::string mark;
    Callback<void(std::string_view)> onHook;

private:
    void Awake() override { Hear("awake"); }
    void OnEnable() override { Hear("on"); }
    void OnDisable() override { Hear("off"); }
    void Start() override { Hear("start"); }
    void Update() override { Hear("update"); }
    void OnDestroy() override { Hear("end"); }

    void Hear(std::string_view hook)
    {
        // Loggers without a mark go by their object's name, so two on one object look the same in
        // the text.
        heard += (mark.empty() ? name() : mark) + ":" + std::string(hook) + " ";
        // A copy, because the callback may destroy this very component, and what it has captured
        // must last until it returns.
        const auto call = onHook;
        call(hook);
    }
};

/// A logger that scenes being edited hear too.
class EditLogger : public Logger
{
public:
    // Names Component as the base and passes over Logger, which has no description to refer to.
    static void Describe(TypeBuilder<EditLogger>& t) { t.Name("Test.EditLogger").Base<Component>().RunsWhileEditing(); }
};
const Registered<EditLogger> registered;

struct IFlag {
    virtual ~IFlag() = default;
};
class Flag : public Component, public IFlag
{};

struct Tree : testing::Test {
    Ref<GameObject> root = GameObject::Create("root");

    // Each unloading shortens the list, so the first scene is taken until none is left. The string
    // is cleared last, since the unloading itself writes hooks into it.
    ~Tree() override
    {
        while (Scenes::count()) Scenes::Unload(*Scenes::At(0).Get());
        FreeEnded();
        heard.clear();
    }
    Ref<GameObject> Add(std::string_view name, const Ref<GameObject>& parent)
    {
        const Ref<GameObject> object = GameObject::Create(name);
        object->transform().SetParent(&parent->transform(), false);
        return object;
    }
    static std::string Heard() { return std::exchange(heard, {}); }
};

TEST_F(Tree, HooksFollowActivityInTreeOrder)
{
    const Ref<GameObject> child = Add("child", root);
    const Ref<GameObject> other = Add("other", root);
    root->SetActive(false);
    child->AddComponent<Logger>();
    root->AddComponent<Logger>();
    const Ref<Logger> sleeper = other->AddComponent<Logger>();
    sleeper->SetEnabled(false);
    // Nothing wakes below an inactive object, even when a component is added.
    EXPECT_EQ(Heard(), "");

    root->SetActive(true);
    // The disabled sleeper is woken with the others, but it is not switched on.
    EXPECT_EQ(Heard(), "root:awake root:on child:awake child:on other:awake ");
    Passes::Run(Passes::Update);
    // The pass starts all new components before it updates the first.
    EXPECT_EQ(Heard(), "root:start child:start root:update child:update ");
    sleeper->SetEnabled(true);
    child->SetActive(false);
    child->SetActive(true);
    EXPECT_EQ(Heard(), "other:on child:off child:on ");
    Passes::Run(Passes::Update);
    // Child was switched off and on after other came on, so it now stands last: updates follow the
    // order of enabling and not the tree.
    EXPECT_EQ(Heard(), "other:start root:update other:update child:update ");

    child->transform().SetParent(nullptr);
    root->SetActive(false);
    // Child hangs elsewhere at this moment and hears nothing of it.
    EXPECT_EQ(Heard(), "root:off other:off ");
    child->transform().SetParent(&root->transform());
    // Moving below an inactive parent switches a component off just as deactivating does.
    EXPECT_EQ(Heard(), "child:off ");
    DestroyNow(root.Get());
    EXPECT_EQ(Heard(), "root:end other:end child:end ");
}

TEST_F(Tree, FewComponentsRunWhileAnEditorShowsTheScene)
{
    Application::playing = false;
    root->AddComponent<Logger>();
    root->AddComponent<EditLogger>();
    Passes::Run(Passes::Update);
    // Set back before the check, as the other tests share this switch.
    Application::playing = true;
    // Both loggers have the name root, so a single set of hooks shows that only one of them was
    // called.
    EXPECT_EQ(Heard(), "root:awake root:on root:start root:update ");
}

TEST_F(Tree, WhatIsEnabledInAPassJoinsTheNext)
{
    root->AddComponent<Logger>()->onHook = [&](std::string_view hook) {
        // The Flag marks that this has been done, so the new logger is added only once.
        if (hook == "update" && !root->GetComponent<Flag>())
            root->AddComponent<Flag>(), root->AddComponent<Logger>()->mark = "new";
    };
    Heard();
    Passes::Run(Passes::Update);
    // The new logger wakes inside AddComponent, before its mark is set, and therefore appears as
    // root. Its start and update are left out of the running pass.
    EXPECT_EQ(Heard(), "root:start root:update root:awake root:on ");
    Passes::Run(Passes::LateUpdate);
    // Start comes with the next pass of whatever kind, here LateUpdate.
    EXPECT_EQ(Heard(), "new:start ");
}

TEST_F(Tree, AFailingHookIsLoggedAndTheOthersRun)
{
    const CapturedLog log;
    root->AddComponent<Logger>()->onHook = [](std::string_view) { throw std::runtime_error("torn"); };
    Add("child", root)->AddComponent<Logger>();
    Heard();
    Passes::Run(Passes::Update);
    DestroyNow(root.Get());
    EXPECT_EQ(Heard(), "root:start child:start root:update child:update root:off child:off root:end child:end ");
    // Start, update, off and end threw. Awake and on ran inside AddComponent, before the callback
    // was set.
    EXPECT_EQ(log.Count(LogType::Exception, "torn"), 4);
}

TEST_F(Tree, EverythingTestsAliveUntilAllHooksOfItsEndHaveRun)
{
    const Ref<GameObject> child = Add("child", root);
    const Ref<Logger> first = root->AddComponent<Logger>();
    const Ref<Logger> last = child->AddComponent<Logger>();
    // Called for off and for end, so the references and the parent are tested at both.
    last->onHook = [&](std::string_view) {
        EXPECT_TRUE(root && first && last && child);
        EXPECT_EQ(child->transform().parent(), &root->transform());
    };
    DestroyLater(root.Get());
    // DestroyLater only notes the object. The hooks come with DestroyPending.
    EXPECT_TRUE(root);
    Heard();
    DestroyPending();
    // The whole tree is switched off before the first object hears its end, parents first in both
    // rounds.
    EXPECT_EQ(Heard(), "root:off child:off root:end child:end ");
    EXPECT_FALSE(root || first || last || child);
}

TEST_F(Tree, HooksMayDestroyWhateverTheyLike)
{
    // each row: who acts, at which hook, upon whom; every one of the three ends exactly once
    for (const char* who : {"root", "child", "leaf"}) {
        for (const char* when : {"awake", "on", "off", "end", "update", "start"}) {
            // 0 to 2 destroy one of the three objects, which may be the actor, its parent or its
            // child. 3 destroys only the acting component, and 4 deactivates the actor.
            for (int whom = 0; whom < 5; ++whom) {
                const Ref<GameObject> top = GameObject::Create("top");
                Ref<GameObject> objects[] = {Add("root", top), nullptr, nullptr};
                objects[1] = Add("child", objects[0]);
                objects[2] = Add("leaf", objects[1]);
                // Inactive while the callbacks are set, so that they are in place for the first
                // awake.
                top->SetActive(false);
                for (const Ref<GameObject>& object : objects) {
                    object->AddComponent<Logger>()->onHook = [&, object](std::string_view hook) {
                        if (hook != when || !object || !object->NameEquals(who)) return;
                        if (whom < 3)
                            DestroyNow(objects[whom].Get());
                        else if (whom == 3)
                            DestroyNow(object->GetComponent<Logger>().Get());
                        else
                            object->SetActive(false);
                    };
                }
                top->SetActive(true);
                Passes::Run(Passes::Update);
                DestroyNow(top.Get());
                const std::string all = Heard();
                for (const char* name : {"root", "child", "leaf"}) {
                    const auto count = [&](const char* hook) {
                        const std::string text = std::string(name) + ":" + hook + " ";
                        int n = 0;
                        for (size_t at = all.find(text); at != std::string::npos; at = all.find(text, at + 1)) ++n;
                        return n;
                    };
                    // Compared with each other and not with 1, because an object destroyed before
                    // its turn may never have woken.
                    EXPECT_EQ(count("awake"), count("end")) << who << when << whom << ": " << all;
                    EXPECT_EQ(count("on"), count("off")) << who << when << whom << ": " << all;
                }
                // Frees the memory first, so the pass below would meet a dead component if one
                // were still listed.
                FreeEnded();
                Passes::Run(Passes::Update);  // nobody is left in the passes
                EXPECT_EQ(Heard(), "");
            }
        }
    }
}

TEST_F(Tree, SearchesSeeActiveObjectsInTreeOrder)
{
    const Ref<GameObject> a = Add("a", root), b = Add("b", root), inner = Add("inner", a);
    const Ref<Flag> second = b->AddComponent<Flag>();
    // Added after the one on b, yet found first, because a and all below it come before b in the
    // tree.
    const Ref<Flag> first = inner->AddComponent<Flag>();
    inner->AddComponent<Flag>();
    inner->tag = "Found";

    std::vector<Ref<IFlag>> flags;
    root->Collect(flags);
    EXPECT_EQ(flags.size(), 3u);
    EXPECT_EQ(root->InChildren<IFlag>().Get(), first.Get());
    EXPECT_EQ(FindFirst<Flag>(), first);
    // The search upwards begins with the object itself.
    EXPECT_EQ(inner->InParents<Transform>().Get(), &inner->transform());
    EXPECT_EQ(GameObject::Find("inner"), inner);
    EXPECT_EQ(GameObject::Find("a/inner"), inner);
    // A leading slash ties the path to the top of the scene, where a does not stand. Without it
    // the path may begin anywhere.
    EXPECT_FALSE(GameObject::Find("/a/inner"));
    EXPECT_EQ(GameObject::Find("/root/a/inner"), inner);
    EXPECT_FALSE(GameObject::Find("b/inner"));
    EXPECT_EQ(root->transform().Find("a/inner").Get(), &inner->transform());

    a->SetActive(false);
    first->SetEnabled(false);
    // Inner now lies below an inactive object, so the search passes on to b.
    EXPECT_EQ(root->InChildren<IFlag>().Get(), second.Get());
    // With true the search takes in inactive objects and disabled components too.
    EXPECT_EQ(root->InChildren<Flag>(true), first);
    EXPECT_FALSE(GameObject::Find("inner"));
    EXPECT_FALSE(GameObject::Find("/root/a"));
    std::vector<Ref<GameObject>> tagged;
    GameObject::FindWithTag("Found", tagged);
    EXPECT_TRUE(tagged.empty());
    // A search from a transform goes by names alone and also finds the inactive.
    EXPECT_EQ(root->transform().Find("a/inner").Get(), &inner->transform());
}

TEST_F(Tree, TemplatesSleepUntilTheyAreWoken)
{
    GameObject* copy = GameObject::Blank("copy");
    GameObject* part = GameObject::Blank("part", &copy->transform());
    part->AddComponent<Logger>();
    copy->AddComponent<Logger>();
    // Blank makes an object outside any scene, which searches don't see and whose components get
    // no hooks.
    EXPECT_FALSE(copy->scene());
    EXPECT_FALSE(GameObject::Find("copy"));
    copy->transform().SetParent(&root->transform(), false);
    // Hanging below an active parent is not enough. Only Wake starts the hooks.
    EXPECT_EQ(Heard(), "");
    copy->Wake();
    // The parent comes first, although the part got its logger earlier.
    EXPECT_EQ(Heard(), "copy:awake copy:on part:awake part:on ");
    EXPECT_EQ(part->scene(), root->scene());

    GameObject* asset = GameObject::Blank("asset");
    asset->isAsset = true;
    const Ref<GameObject> ref = asset;
    const CapturedLog log;
    // An object marked as an asset is refused with an error unless the second argument allows it.
    DestroyNow(asset);
    EXPECT_TRUE(ref);
    EXPECT_EQ(log.Count(LogType::Error), 1);
    DestroyNow(asset, true);
    EXPECT_FALSE(ref);
}

TEST_F(Tree, KeptObjectsOutliveTheirScene)
{
    const Ref<GameObject> kept = Add("kept", root), lost = GameObject::Create("lost");
    const Ref<Scene> scene = root->scene();
    const Ref<GameObject> window = GameObject::Create("window"), listed = GameObject::Create("listed");
    window->hideFlags = HideFlags::HiddenAndNotSaved;
    listed->hideFlags = HideFlags::NotInspected | HideFlags::NotBuilt;
    // Called for a child, it moves the whole tree from the root up, as the next check shows.
    Scenes::KeepAcrossLoads(kept.Get());
    EXPECT_EQ(root->scene()->name, "DontDestroyOnLoad");
    Scenes::Unload(*scene.Get());
    // The window was never marked as kept. Its hide flags are enough to save it, while those of
    // listed are not.
    EXPECT_TRUE(kept && window);
    EXPECT_FALSE(lost || listed || scene);
    // Both have outlived their scene, so the test destroys them itself.
    DestroyNow(root.Get());
    DestroyNow(window.Get());
}

}
