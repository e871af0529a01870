/*
 * Checks the binary form of a controller from both ends: what is read and written byte by byte,
 * and what the packer makes of text sources. The first test builds the bytes by hand, the next two
 * damage a baked controller by cutting it or changing one byte, and the last packs sources into
 * bundles and plays the result. Damaged data must either be refused with an exception or run
 * without harm, and a refusal must leave the running controller as it was.
 */
#include "resources/pack/bundle_builder.h"
#include "resources/pack/source_text.h"
#include "support/animation_world.h"

using namespace DZ::Animations;
using namespace host;
using namespace std::string_literals;

namespace
{

// Has a bit of everything, so that damage can hit each kind of record: parameters, a trigger from
// any state, an entry condition, a timed transition, a blend tree, a behaviour and an additive
// layer.
constexpr char Source[] = R"({"name": "all", "parameters": {"f": "float", "go": "trigger"}, "layers": [
    {"name": "Base", "anyState": [{"to": "@entry", "when": ["go"], "interruption": "next"}], "entry": [{"to": "b", "when": ["f > 0"]}],
     "states": [{"name": "a", "motion": "10004_a", "behaviour": "PlayableSkillAnimEndEvent",
                 "transitions": [{"to": "b", "exitTime": 0.1, "duration": 0.3, "interruption": "current", "ordered": true}]},
                {"name": "b", "motion": {"blend": "f", "children": [{"at": 0, "clip": "10004_a"}, {"at": 1, "clip": "10004_b"}]}}]},
    {"name": "Top", "additive": true, "states": [{"name": "empty"}]}]})";

using ControllerFileTest = AnimationWorld;

}

TEST_F(ControllerFileTest, KeepsItsLayoutAndTellsNullFromEmpty)
{
    // Numbers are four bytes, lowest first: -1, 0 and 1. As a count, -1 stands for null and 0 for
    // empty. The s suffix matters where a literal holds zero bytes, which would otherwise end it.
    const std::string none = "\xFF\xFF\xFF\xFF", zero(4, '\0'), one = "\1\0\0\0"s;
    // The third number is the float 1.0, whose bytes are 00 00 80 3F.
    const std::string layer = zero + zero + "\0\0\x80\x3F"s + none;
    // A string is its length followed by its bytes, here 4 and Idle.
    const std::string state = "\4\0\0\0Idle"s + one + zero + "\0\1"s + none;
    const std::string machine = one + state + zero + zero + none + zero + none;
    const std::string bytes = one + layer + one + machine + one + "\2\0\0\0ab\7\0\0\0"s + one + zero + none;

    // Reading stops where the record ends, so the text behind it does no harm and isn't written
    // back.
    const ControllerData read = ControllerFile::Read(bytes + "ignored");
    const StateConstant& idle = read->stateMachines[0].states[0];
    EXPECT_TRUE(idle.name == "Idle" && idle.stateId == 1 && idle.loop && !idle.blendTree && idle.behaviourIndex == -1);
    EXPECT_EQ(read->parameters[0].id, 7);
    EXPECT_EQ(ControllerFile::Write(*read), bytes);
    ControllerUtil::SaveControllerConst(*read, ControllerUtil::fileName);
    EXPECT_EQ(ControllerFile::Write(*ControllerUtil::LoadControllerConst()), bytes);
    // Four empty counts lead to a name of one byte, FF, which isn't valid UTF-8 and is read as the
    // replacement character.
    EXPECT_EQ(ControllerFile::Read(zero + zero + zero + zero + one + "\xFF")->name, "\uFFFD");

    const std::string shape = none + one + one + zero + one + one + one + one + zero + none;
    EXPECT_EQ(ControllerFile::Write(ControllerFile::ReadBlendShape(shape)), shape);
}

TEST_F(ControllerFileTest, CutAnywhereItLeavesTheCallersGraphAlone)
{
    Start(Source);
    const std::string bytes = ControllerFile::Write(*Bake(Source));
    const Ref<TextAsset> asset = Asset<TextAsset>();
    // Each shorter length must throw before the graph that is passed in is touched: it belongs to
    // the controller that is still running.
    for (size_t length = 0; length < bytes.size(); ++length) {
        asset->SetText(bytes.substr(0, length));
        EXPECT_THROW(ControllerUtil::InitPlayableController(asset.Get(), animator.Get(), graph), std::out_of_range) << length;
    }
    // A file that isn't there gives null instead of an exception.
    EXPECT_FALSE(ControllerUtil::InitPlayableByPath("character/none.bytes", animator.Get(), graph));
    EXPECT_TRUE(controller->IsInitialized());
    EXPECT_EQ(manager->controllerCount(), 1);
    log.Take("");
}

TEST_F(ControllerFileTest, ChangedAnywhereItIsRefusedOrRunsSafely)
{
    CacheClip("10004_a", 1, 1), CacheClip("10004_b", 1, 2);
    const std::string bytes = ControllerFile::Write(*Bake(Source));
    int refused = 0, ran = 0;
    for (size_t at = 0; at < bytes.size(); ++at) {
        // In the highest byte of a number 7F makes it huge and FF makes it negative; 0 and 2 give
        // small counts and indices that may not fit the rest.
        for (const char value : {'\0', '\2', '\x7F', '\xFF'}) {
            std::string changed = bytes;
            changed[at] = value;
            ControllerData data;
            try {
                data = ControllerFile::Read(changed);
            } catch (const std::logic_error&) {
                ++refused;
                continue;
            }
            Start(data);
            for (int frame = 0; frame < 4; ++frame) {
                // 0.5 lies between the two children of the blend tree, so both are mixed, and the
                // trigger is pulled in the third frame.
                controller->SetFloat("f", 0.5f), controller->SetBool("go", frame == 2);
                controller->UpdateGraph(Frame, frame);
                graph.Evaluate(Frame);
            }
            ++ran;
        }
        Frames(1);
    }
    // Without both limits the test would also pass if all the changes were refused, or none.
    EXPECT_GT(refused, 100);
    EXPECT_GT(ran, 100);
    log.Take("");  // clips and masks that aren't there
}

TEST_F(ControllerFileTest, SourcesArePackedIntoWhatAModelPlays)
{
    const std::string sources = content.run.folder.path + "/sources/";
    const auto write = [&](const std::string& path, std::string_view text) {
        std::filesystem::create_directories(std::filesystem::path(sources + path).parent_path());
        ReplaceFile(sources + path, text);
    };
    // The doubled braces are an escape: Format turns them into single ones.
    const auto curve = [](const char* path) {
        return Format(R"({{"path": "{0}", "member": "localPosition.x", "curve": {{"keys": [{{"time": 0, "value": 3}}]}}}})",
                      path);
    };
    // The clip moves both the hip and the hand, but the mask names only the hand. The first layer
    // has no states, so the hip must stay at 0.
    write("Character/10004/ani/10004_wave.FBX", R"({"curves": [)" + curve("hip") + "," + curve("hip/hand") + "]}");
    // The mask asset refers to the mask by its id, 2, and the animator finds the asset by its
    // name.
    write("Character/Upper/bundle.json", R"({"assets": [{"id": 2, "type": "Host.AvatarMask", "paths": ["hip/hand"]},
        {"id": 1, "type": "DZ.Animations.PlayableMaskAsset", "names": ["character/upper"], "mask": 2}]})");
    write("Character/10004/ani/person.animator", R"({"layers": [{"states": []},
        {"mask": "character/upper", "states": [{"name": "wave", "motion": "10004_wave"}]}]})");
    Draxen::Pack::BundleBuilder::Build(sources, Draxen::Load::LoadUtils::FileBundleRootPath);

    controller = ControllerUtil::InitPlayableByPath("character/10004/ani/person.bytes", animator.Get(), graph);
    Frames(10);
    EXPECT_EQ(X(hand), 3);
    EXPECT_EQ(X(hip), 0);
    EXPECT_EQ(manager->GetCtrlCache("character/10004/ani/person.bytes"), controller->ctrlConstant);

    // A misspelt key, a transition to a state that doesn't exist and a condition on an undeclared
    // parameter. The packer must refuse them by name rather than leave them out.
    for (const char* state : {R"({"name": "a", "lop": true})", R"({"name": "a", "transitions": [{"to": "b"}]})",
                              R"({"name": "a", "transitions": [{"to": "a", "when": ["moving"]}]})"}) {
        write("broken.animator", R"({"layers": [{"states": [)"s + state + "]}]}");
        EXPECT_THROW(Draxen::Pack::BundleBuilder::Build(sources, sources + "../out"), Draxen::Pack::SourceError) << state;
    }
}
