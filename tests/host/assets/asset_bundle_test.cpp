/*
 * Takes a small bundle through loading, copying, unloading and refusal, with component types made
 * for these tests. The fixture writes the bundle into a run folder and points the bundle root
 * there, so that tests open it by the name gate. Hinge notes in a static string which copies woke
 * and whether their door was set by then, and the fixture clears that string before each test.
 * Open bundles and living objects are global as well, so the fixture's destructor unloads all
 * bundles with their assets and then frees what has ended.
 */
#include "host/assets/asset_requests.h"
#include "host/assets/instantiate.h"
#include "host/device/whole_file.h"
#include "host/object/data_asset.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "support/captured_log.h"
#include "support/run_folder.h"

using namespace host;

namespace
{

// Contains itself through a vector, so a reference can sit several levels below the component's
// own fields. The copy test reads chain.branches[0].end to see that such deep references are
// redirected too.
struct Chain {
    Ref<GameObject> end;
    std::vector<Chain> branches;
    static void Describe(TypeBuilder<Chain>& t)
    {
        t.Name("Test.Chain");
        t.Saved("end", &Chain::end);
        t.Saved("branches", &Chain::branches);
    }
};

struct Hinge : Component {
    float angle = 0;
    std::string label;
    Ref<GameObject> door;
    Ref<Hinge> partner;
    std::vector<Ref<Transform>> pins;
    Ref<TextAsset> notes;
    std::vector<float> steps;
    Chain chain;
    // Left out of Describe, so a copy starts from this initial 5 even when the original was set to
    // 7.
    int cache = 5;
    static std::string woken;

    // Appends the object's name and a plus if door is set, else a minus. One string thus shows
    // which hooks ran, in what order, and whether references were in place.
    void Awake() override { woken += gameObject().name + (door ? "+" : "-"); }
    static void Describe(TypeBuilder<Hinge>& t);
};
std::string Hinge::woken;

void Hinge::Describe(TypeBuilder<Hinge>& t)
{
    t.Name("Test.Hinge").Base<Component>();
    t.Saved("angle", &Hinge::angle);
    t.Saved("label", &Hinge::label);
    t.Saved("door", &Hinge::door);
    t.Saved("partner", &Hinge::partner);
    t.Saved("pins", &Hinge::pins);
    t.Saved("notes", &Hinge::notes);
    t.Saved("steps", &Hinge::steps);
    t.Saved("chain", &Hinge::chain);
}

/// Brings another copy of its template along.
struct Nest : Component {
    Ref<GameObject> inner;

    // The copy holds a Nest too, whose Awake copies again, so only a check inside Instantiate can
    // end the chain.
    void Awake() override { Instantiate(inner.Get()); }
    static void Describe(TypeBuilder<Nest>& t)
    {
        t.Name("Test.Nest").Base<Component>();
        t.Saved("inner", &Nest::inner);
    }
};

struct Jammed : Component {
    int width() const { return 1; }
    // Throws while saved values are being set, which makes a copy fail after work on it has begun.
    void SetWidth(int) { throw std::runtime_error("jammed"); }
    static void Describe(TypeBuilder<Jammed>& t)
    {
        t.Name("Test.Jammed").Base<Component>();
        t.SavedProperty("width", &Jammed::width, &Jammed::SetWidth);
    }
};

// Constructed before main runs, so that type names in the JSON such as Test.Hinge can be resolved
// once a test loads the bundle.
const Registered<Chain, Hinge, Nest, Jammed> registered;

// Ids tie the pieces together: partner 5 is the Hinge on leaf, while pins 4 and 2 name objects and
// arrive as their transforms. Blobs count from 0 in the list given to BundleFile::Write, so steps
// gets the float bytes and notes gets the text. Template and text share the name gate, which
// leaves the requested type to tell them apart.
constexpr const char* Gate = R"({"name": "props/gate.prefab", "assets": [
    {"id": 1, "type": "Template", "names": ["props/gate.prefab", "gate"], "objects": [
        {"id": 2, "name": "gate", "layer": 8, "components": [
            {"id": 3, "type": "Test.Hinge", "fields": {"angle": 30, "label": "left", "door": 4, "partner": 5, "pins": [4, 2], "notes": 9,
                "chain": {"branches": [{"end": 4}]}}}]},
        {"id": 4, "name": "leaf", "parent": 2, "position": [0, 1, 0], "components": [
            {"id": 5, "type": "Test.Hinge", "fields": {"partner": 3, "door": 2, "steps": {"blob": 0}}}]}]},
    {"id": 9, "type": "TextAsset", "names": ["gate", "notes.txt"], "blob": 1}]})";

struct AssetBundleTest : testing::Test {
    RunFolder folder;
    AssetBundleTest()
    {
        Hinge::woken.clear();
        const float steps[] = {1, 2.5f};
        const std::string bytes(reinterpret_cast<const char*>(steps), sizeof steps);
        ReplaceFile(folder.path + "/gate", BundleFile::Write(Json::Parse(Gate), {bytes, "oil them"}));
        AssetBundle::SetAssetBundleRootPath("bundles/", folder.path + "/");
    }
    ~AssetBundleTest() override
    {
        // Passing true also ends assets whose bundle was closed earlier without them, so nothing
        // loaded here reaches the next test.
        AssetBundle::UnloadAllAssetBundles(true);
        FreeEnded();
    }
};

}

TEST_F(AssetBundleTest, NamesMatchWithoutCaseAndTheTypeDecides)
{
    const Ref<AssetBundle> bundle = AssetBundle::LoadFromFile("gate");
    ASSERT_TRUE(bundle);
    EXPECT_EQ(bundle->name, "props/gate.prefab");
    const Ref<GameObject> gate = bundle->LoadAsset("GATE", TypeOf<GameObject>()).As<GameObject>();
    const Ref<TextAsset> notes = bundle->LoadAsset("Gate", TypeOf<TextAsset>()).As<TextAsset>();
    ASSERT_TRUE(gate && notes);
    EXPECT_EQ(notes->text(), "oil them");
    // A loaded template is no part of the scene: it counts as inactive, Find passes over it, and
    // no Awake has run for it yet.
    EXPECT_FALSE(gate->activeInHierarchy());
    EXPECT_FALSE(GameObject::Find("gate"));
    EXPECT_EQ(Hinge::woken, "");
    EXPECT_FALSE(bundle->LoadAsset("fence", TypeOf<Object>()));
    EXPECT_FALSE(bundle->LoadAssetAsync("", TypeOf<Object>())->result());

    // Closing keeps the assets and their identity.
    bundle->Unload(false, false);
    EXPECT_TRUE(gate);
    const Ref<AssetBundle> again = AssetBundle::LoadFromFile("gate");
    // The asset outlived its first bundle, so the reopened bundle hands out that same object
    // instead of a second one. It also takes it over, which is why the unloading below ends it.
    EXPECT_EQ(again->LoadAsset("gate", TypeOf<GameObject>()), Ref<Object>(gate));
    again->Unload(true);
    EXPECT_FALSE(gate);
}

TEST_F(AssetBundleTest, UnloadingEverythingReachesTheAssetsOfClosedBundles)
{
    const Ref<AssetBundle> bundle = AssetBundle::LoadFromFile("gate");
    const Ref<Object> notes = bundle->LoadAsset("gate", TypeOf<TextAsset>());
    bundle->Unload(false, false);
    AssetBundle::UnloadAllAssetBundles(false);
    EXPECT_TRUE(notes);
    AssetBundle::UnloadAllAssetBundles(true);
    EXPECT_FALSE(notes);
}

TEST_F(AssetBundleTest, CopiesPointIntoThemselves)
{
    const Ref<AssetBundle> bundle = AssetBundle::LoadFromFile("gate");
    const Ref<GameObject> gate = bundle->LoadAsset("gate", TypeOf<GameObject>()).As<GameObject>();
    const Ref<Hinge> original = gate->GetComponent<Hinge>();
    original->cache = 7;
    // Copying a component copies its whole object with the children, and returns the counterpart
    // of the component passed in.
    const Ref<Hinge> copy = Instantiate(original.Get(), Vector3(1, 2, 3), Quaternion());
    ASSERT_TRUE(copy);
    EXPECT_EQ(Hinge::woken, "gate(Clone)+leaf+");  // references stand before the hooks run
    EXPECT_EQ(copy->gameObject().transform().position(), Vector3(1, 2, 3));
    EXPECT_EQ(copy->gameObject().layer, 8);
    const Ref<Transform> leaf = copy->transform().Find("leaf");
    EXPECT_EQ(copy->door, Ref<GameObject>(&leaf->gameObject()));
    EXPECT_EQ(copy->partner->partner, copy);
    EXPECT_EQ(copy->pins[0], leaf);
    EXPECT_EQ(copy->pins[1], Ref<Transform>(&copy->transform()));
    EXPECT_EQ(copy->chain.branches[0].end, copy->door);
    EXPECT_EQ(copy->notes, original->notes);  // other assets stay shared
    // A reference to an asset is shared by copies, but an asset passed directly is copied. The
    // result belongs to no bundle, so it is ended by hand.
    const Ref<TextAsset> ownNotes = Instantiate(copy->notes.Get());
    EXPECT_EQ(ownNotes->text(), "oil them");
    DestroyNow(ownNotes.Get());
    EXPECT_EQ(copy->partner->steps, (std::vector{1.0f, 2.5f}));
    EXPECT_EQ(copy->label, "left");
    EXPECT_EQ(copy->cache, 5);  // not saved
    DestroyNow(&copy->gameObject());

    // The template loses a part and gets another one.
    DestroyNow(&gate->transform().Find("leaf")->gameObject(), true);
    // The root now has its loaded Hinge and this new one, and the leaf's is gone, hence the two
    // found below. The next copy has to follow the template as it stands, not anything remembered
    // from the first copy.
    gate->AddComponent<Hinge>();
    FreeEnded();
    const Ref<GameObject> next = Instantiate(gate.Get());
    std::vector<Ref<Hinge>> hinges;
    next->Collect(hinges);
    EXPECT_EQ(hinges.size(), 2u);
    EXPECT_FALSE(next->transform().Find("leaf"));
    DestroyNow(next.Get());
}

TEST_F(AssetBundleTest, ATemplateThatContainsItselfEndsWithAnError)
{
    const CapturedLog log;
    const Ref<GameObject> nest = GameObject::Create("nest");
    // Inactive while it is being set up, or Awake could run before inner is assigned. Activating
    // it afterwards starts the chain.
    nest->SetActive(false);
    nest->AddComponent<Nest>()->inner = nest;
    nest->SetActive(true);
    EXPECT_EQ(log.Count(LogType::Exception, "contains itself"), 1);
    // The error ends only the innermost attempt, and a later call still returns a copy.
    EXPECT_TRUE(Instantiate(nest.Get()));
}

TEST_F(AssetBundleTest, ACopyThatFailsLeavesNothing)
{
    const Ref<GameObject> source = GameObject::Create("door");
    source->AddComponent<Hinge>();
    source->AddComponent<Jammed>();
    // Objects that have ended but are not yet freed would otherwise blur the count taken next.
    FreeEnded();
    const size_t living = ObjectTable::living();
    EXPECT_THROW(Instantiate(source.Get()), std::runtime_error);
    // An equal count right after the throw means that the half-made copy was freed too, without
    // another FreeEnded.
    EXPECT_EQ(ObjectTable::living(), living);
    DestroyNow(source.Get());
}

TEST_F(AssetBundleTest, UnreadableFilesGiveNone)
{
    const CapturedLog log;
    EXPECT_FALSE(AssetBundle::LoadFromFile("missing"));
    EXPECT_FALSE(AssetBundle::LoadFromFileDZCompressed("missing"));
    std::string whole = BundleFile::Write(Json::Parse(Gate), {"12345678", "x"});
    for (const size_t length : {3u, 20u, 60u, 400u}) {
        ReplaceFile(folder.path + "/cut", whole.substr(0, length));
        EXPECT_FALSE(AssetBundle::LoadFromFile("cut")) << length;
    }
    const Ref<AssetBundle> bundle = AssetBundle::LoadFromFile("gate");
    EXPECT_FALSE(AssetBundle::LoadFromFile("gate"));  // it is open already
    EXPECT_TRUE(bundle);
}

TEST_F(AssetBundleTest, TemplatesThatCantBeMadeAreRefused)
{
    // Each case supplies the remaining keys of one object with id 2, and the message expected for
    // them. In the first, notes names that object itself, which is a GameObject and not a text. In
    // the third, the template includes the very name it is loaded under.
    const std::pair<std::string, const char*> cases[] = {
        {R"("components": [{"type": "Test.Hinge", "fields": {"notes": 2}}])", "it takes a TextAsset, not a GameObject"},
        {R"("components": [{"type": "Test.Hinge", "fields": {"pins": ["builtin#Cube"]}}])", "it takes a Transform, not a Mesh"},
        {R"("children": [{"include": "bad"}])", "includes itself"},
        {R"("include": "closed")", "no open bundle has the template"},
        {R"("layer": 32)", "there is no layer 32"},
    };
    for (const auto& [keys, error] : cases) {
        CapturedLog log;
        ReplaceFile(folder.path + "/bad",
                    R"({"name": "bad", "assets": [{"id": 1, "type": "Template", "names": ["bad"], "objects": [{"id": 2, )" +
                        keys + "}]}]}");
        // The bundle opens without trouble, since the faulty template is only built on LoadAsset.
        // It is unloaded after each case because a bundle that is still open can't be opened
        // again.
        const Ref<AssetBundle> bundle = AssetBundle::LoadFromFile("bad");
        EXPECT_FALSE(bundle->LoadAsset("bad", TypeOf<GameObject>())) << keys;
        EXPECT_EQ(log.Count(LogType::Error, error), 1) << keys;
        bundle->Unload(true);
    }
}
