/*
 * Builds small animation packs as MessagePack bytes in memory and plays them through the loader,
 * the player, the composite player and the renderer component. The helpers nest: Head writes a tag
 * with a length, Packed, Bin and List wrap values with it, and Pack joins the lists into a whole
 * pack. Coordinates are chosen so that a result tells its frame: in walk x is ten times the frame,
 * in jump it is minus the frame. The component's tests share a fixture that steps the frame loop
 * and reads the mesh shown by the filter.
 */
#include "character/mesh2d/tessik_pack_renderer.h"
#include "character/mesh2d/tessik_pack_state_machine_behavior.h"
#include "character/mesh2d/tessik_sorting_order_controller.h"
#include "core/engine/pooled_copy.h"
#include "host/animation/animator.h"
#include "host/animation/name_hash.h"
#include "host/jobs/jobs.h"
#include "host/object/data_asset.h"
#include "host/render/mesh.h"
#include "host/render/renderer.h"
#include "host/scene/frame_loop.h"
#include "host/scene/game_object.h"
#include "host/scene/transform.h"
#include "support/allocations.h"
#include "support/clean_log.h"
#include "support/largest_allocation.h"

#include <bit>

using namespace Draxen;
using namespace TessikPackModule;

namespace
{

// MessagePack values, each in its 32-bit form.
using Values = std::vector<std::string>;

// Writes the tag byte and then the number in four bytes, highest first, as MessagePack wants it.
// The cast keeps the low eight bits of each shift, so 258 becomes 00 00 01 02.
std::string Head(int kind, size_t number)
{
    std::string bytes(1, static_cast<char>(kind));
    for (int shift = 24; shift >= 0; shift -= 8) bytes += static_cast<char>(number >> shift);
    return bytes;
}
std::string Packed(int value)
{
    return Head(0xD2, static_cast<uint32_t>(value));
}
std::string Packed(float value)
{
    return Head(0xCA, std::bit_cast<uint32_t>(value));
}
std::string Packed(const std::string& text)
{
    return Head(0xDB, text.size()) + text;
}
std::string Bin(const std::string& bytes)
{
    return Head(0xC6, bytes.size()) + bytes;
}
std::string List(const Values& values)
{
    // The header counts values, not bytes, so each entry must be exactly one packed value.
    std::string bytes = Head(0xDD, values.size());
    for (const std::string& value : values) bytes += value;
    return bytes;
}
template <class T>
std::string ListOf(const std::vector<T>& items)
{
    Values values;
    for (const T& item : items) values.push_back(Packed(item));
    return List(values);
}
std::string Floats(size_t count, float value)
{
    return ListOf(std::vector(count, value));
}

// One key frame. Its lists are kept packed, so that a test can put a binary blob or a list of the
// wrong length in their place.
struct Key {
    float time;
    std::string points, uvs = List({}), colors = List({});
};

Key At(float time, float coordinate)
{
    return {time, Floats(12, coordinate)};
}

/// Six vertices at (1, 1) in two triangles.
struct Pack {
    // The key at 10.9 counts as frame 10. Jump names its later key first, yet plays from frame 2.
    std::vector<std::pair<std::string, std::vector<Key>>> animations = {
        {"walk", {At(0, 0), {10.9f, Floats(12, 100), Floats(12, 0.5f), ListOf(std::vector(24, 7))}, At(30, 300)}},
        {"jump", {At(40, -40), At(2, -2)}}};
    Values modes = {};
    // Vertices 3 to 5 come first, which tells the order of the index list from that of the
    // vertices.
    std::vector<int> indices = {3, 4, 5, 0, 1, 2};

    // Lays out one flat list: header, positions, indices, rest points, rest coordinates, the name
    // and keys of each animation, and the bounds. By default walk fills entries 5 to 17 and jump
    // 18 to 26, so the positions are 5, 18, 18, 27, 27 and the bounds stand at 27.
    std::string Bytes() const
    {
        Values header = modes, file = {"", "", ListOf(indices), Floats(12, 1), Floats(12, 0.25f)};
        std::vector<int> pairs;
        for (const auto& [name, keys] : animations) {
            header.push_back("animation");
            pairs.push_back(static_cast<int>(file.size()));
            file.push_back(Packed(name));
            for (const Key& key : keys) file.insert(file.end(), {Packed(key.time), key.points, key.uvs, key.colors});
            pairs.push_back(static_cast<int>(file.size()));
        }
        pairs.push_back(static_cast<int>(file.size()));
        file.push_back(ListOf<float>({-2, -4, 2, 4}));
        // The first two entries were held open, as the positions are known only once the
        // animations are in the list.
        file[0] = ListOf(header);
        file[1] = ListOf(pairs);
        return List(file);
    }
};

TessikPackPlayer PlayerOf(const std::string& bytes)
{
    return TessikPackPlayer(std::make_shared<TessikPackLoader>(bytes, true));
}

float XAfter(TessikPackPlayer& player, float frames)
{
    player.stepTime(frames);
    player.syncRenderData();
    return player.render_points()[0];
}

TEST(PackFile, ExpandsEveryCompressionMode)
{
    // Three encodings of the same points. A stored value is spread over the bounds and added to
    // the rest point 1: for x, 13107 of 65535 is 0.2, so -2 + 0.2 * 4 + 1 = -0.2. For y, 65535
    // gives 4 + 1 = 5.
    const std::pair<Values, std::string> cases[] = {
        {{"deform_comp1", "deform_comp2"}, ListOf<int>({0, 65535, 13107, 0})},
        {{"other", "deform_comp2"}, Bin({0, '\xFF', 51, 0})},
        {{"deform_comp1_1"}, Bin({0, 0, '\xFF', '\xFF', 0x34, 0x33, 0, 0, 9})},
    };
    // In single bytes 51 of 255 is the same 0.2. Byte pairs have the low byte first, so 34 33 is
    // 13108, and the odd ninth byte is dropped.
    for (const auto& [modes, points] : cases) {
        const TessikPackFile file = ReadPackFile(Pack{{{"a", {{0, points}}}}, modes}.Bytes(), false);
        const std::vector<float>& read = file.clips.at(0).clip.sampleTime(0).first.points;
        const float expected[] = {-1, 5, -0.2f, -3};
        ASSERT_EQ(read.size(), 4u);
        for (size_t i = 0; i < 4; ++i) EXPECT_NEAR(read[i], expected[i], 1e-3) << modes.back();
    }
}

TEST(PackFile, RefusesWhatCannotBePlayedAlsoOnWorkerThreads)
{
    Jobs::SetThreads(2);
    EXPECT_EQ(PlayerOf(Pack().Bytes()).data().animClipMap().Count(), 2);
    // The vertices are 0 to 5, so index 6 points past them.
    EXPECT_THROW(PlayerOf(Pack{.indices = {0, 1, 6}}.Bytes()), std::out_of_range);
    // Binary points need a compression mode in the header, and this pack names none.
    EXPECT_THROW(PlayerOf(Pack{{{"a", {{0, Bin("ab")}}}}}.Bytes()), std::invalid_argument);
    // One byte per coordinate makes 13, while six vertices take 12.
    EXPECT_THROW(PlayerOf(Pack{{{"a", {{0, Bin(std::string(13, 'x'))}}}}, {"deform_comp2"}}.Bytes()), std::out_of_range);
    Jobs::SetThreads(0);
}

TEST(PackFile, DamagedAtAnyByteFailsOrPlaysSafely)
{
    const std::string whole = Pack().Bytes();
    // A damaged length can claim gigabytes. The reader must not reserve them before it finds the
    // data too short, so the largest single allocation is watched from here on.
    const LargestAllocation largest;
    for (size_t i = 0; i < whole.size(); ++i) {
        EXPECT_THROW(PlayerOf(whole.substr(0, i)), std::logic_error);
        // A changed byte may still leave a playable pack. Either a logic_error, the base of both
        // refusals above, or a player that survives stepping and blending is accepted.
        for (const char byte : {'\0', '\x7F', '\xFF'}) {
            std::string changed = whole;
            changed[i] = byte;
            std::optional<TessikPackPlayer> player;
            try {
                player = PlayerOf(changed);
            } catch (const std::logic_error&) {
                continue;
            }
            XAfter(*player, 5);
            player->blendToAnimation("jump", 0.5f);
            XAfter(*player, 8);
        }
    }
    EXPECT_LT(largest.bytes(), 64 * whole.size());
}

TEST(PackFile, FindsRegionsInTheOrderOfTheIndexList)
{
    // Triangles that share a vertex form one region, given by its lowest and highest vertex: 1 2 3
    // and 5 4 3 meet in 3 and give 1 to 5. Two indices make no triangle and so no region.
    const std::pair<std::vector<int>, std::vector<IndexRange>> cases[] = {
        {{3, 4, 5, 0, 1, 2}, {{3, 5}, {0, 2}}}, {{1, 2, 3, 5, 4, 3}, {{1, 5}}}, {{0, 1}, {}}};
    for (const auto& [indices, regions] : cases)
        EXPECT_TRUE(std::ranges::equal(TessikPackLoader(Pack{.indices = indices}.Bytes(), false).meshRegionsList(), regions));
}

TEST(PackPlayer, MixesOnlyBetweenKeysAndWrapsOrClamps)
{
    TessikPackPlayer player = PlayerOf(Pack().Bytes());
    // Between keys x is mixed: at 4.6 it is 46, at 20 it is halfway from 100 to 300. Less than a
    // frame away from a key, as at 0.5, 9.5 and 10.5, the key counts whole. Past 30 the time wraps
    // to the start, below 0 to the end.
    for (const auto& [time, x] :
         {std::pair{0.5f, 0.0f}, {4.6f, 46}, {9.5f, 100}, {10.5f, 100}, {20, 200}, {30.5f, 0}, {-1, 300}}) {
        player.setRunTime(time);
        EXPECT_NEAR(XAfter(player, 0), x, 1e-3) << time;
    }
    EXPECT_EQ(player.render_colors()[23], 7);  // only frame 10 has colours and coordinates
    EXPECT_EQ(player.render_uvs()[11], 0.5f);
    player.isLooping = false;
    EXPECT_EQ(XAfter(player, 99), 300);

    // Of two keys on frame 0 the later one in the file counts. Mixing at half of 2e9 would give 7,
    // but a key with 11 of the 12 numbers is left out.
    TessikPackPlayer sparse = PlayerOf(Pack{{{"a", {At(0, 1), At(0, 5), {2e9f, Floats(11, 9)}}}}}.Bytes());
    EXPECT_EQ(XAfter(sparse, 0), 5);
    EXPECT_EQ(XAfter(sparse, 1e9f), 5);  // too few points
}

TEST(PackPlayer, CrossFadesByStepsWhileBothClipsRun)
{
    TessikPackPlayer player = PlayerOf(Pack().Bytes());
    player.blendToAnimation("none", 1);
    player.blendToAnimation("jump", 0.25f);
    // Jump starts at its first key, so four frames later it is at 6 with x = -6, while walk is at
    // 4 with x = 40. This first step has already raised the factor to 0.25.
    EXPECT_NEAR(XAfter(player, 4), 0.75f * 40 - 0.25f * 6, 1e-3);
    // Asking again for the clip that is fading in changes nothing. The factor still grows by 0.25
    // a step, even for a step of zero frames, and stays at 1.
    player.blendToAnimation("jump", 1);
    for (const float factor : {0.5f, 0.75f, 1.0f, 1.0f}) EXPECT_NEAR(XAfter(player, 0), 40 - 46 * factor, 1e-3);
}

TEST(PackPlayer, SplitClipsComeAndGo)
{
    TessikPackPlayer player = PlayerOf(Pack().Bytes());
    const auto split = [](int type) {
        return List({Packed(type), Packed("walk"), ListOf<int>({0, 1}), "\xC0", Packed(6.0f), Floats(12, 8), List({}), List({})});
    };
    // Sixty bytes end within the points. The failed addition must leave the old walk playable, as
    // the next line shows.
    EXPECT_THROW(player.data().addSplitAnimClip(split(0).substr(0, 60), player), std::out_of_range);
    EXPECT_EQ(XAfter(player, 10), 100);
    player.data().addSplitAnimClip(split(0), player);
    EXPECT_EQ(player.getRunTime(), 6);
    EXPECT_EQ(XAfter(player, 0), 8);
    player.data().addSplitAnimClip(split(1), player);
    EXPECT_EQ(XAfter(player, 1), 8);
    EXPECT_TRUE(player.data().removeSplitAnimClip("walk", player));
    EXPECT_FALSE(player.data().removeSplitAnimClip("walk", player));
    // The last picture stays when its clip has been removed.
    EXPECT_EQ(XAfter(player, 1), 8);
    EXPECT_FALSE(player.setActiveAnimation("walk"));
    // With no clip to fade from, jump shows in full at once; half a fade from 8 would give 1.
    player.blendToAnimation("jump", 0.5f);
    EXPECT_EQ(XAfter(player, 4), -6);
}

TEST(CompositePlayer, PlaysItsEntriesInTurn)
{
    TessikPackPlayer player = PlayerOf(Pack().Bytes());
    TessikCompositePlayer composites;
    composites.composite_clips = {{"show", {{"walk", 0, 10}, {"jump", 5, 20}}}, {"empty", {}}};
    EXPECT_FALSE(composites.hasCompositeName("empty"));
    composites.setActiveName("show", false, player);
    // Each pass adds 8 frames: 16 is past walk's end at 10 and moves on to jump at 5, then comes
    // 13, and 21 is held at 20. Naming the active composite again must not restart it.
    for (const int time : {8, 5, 13, 20, 20}) {
        composites.update(8, player, false);
        composites.setActiveName("show", false, player);
        EXPECT_EQ(player.getRunTime(), static_cast<float>(time));
    }
    composites.update(8, player, true);
    EXPECT_EQ(player.activeAnimationName(), "walk");
    EXPECT_EQ(player.getRunTime(), 0);

    composites.composite_clips["beyond"] = {{"jump", 5, 999}};
    composites.setActiveName("beyond", false, player);
    composites.update(500, player, false);
    const float last = player.getRunTime();
    EXPECT_GE(last, 20);
    composites.update(8, player, false);
    EXPECT_EQ(player.getRunTime(), last) << "it stays at the animation's end";
}

struct PackRenderer : testing::Test {
    CleanLog log;
    Ref<TextAsset> file = New<TextAsset>();
    Ref<GameObject> sign = GameObject::Create("Sign");
    Ref<MeshFilter> filter = sign->AddComponent<MeshFilter>();
    Ref<TessikPackAsset> asset = sign->AddComponent<TessikPackAsset>();
    Ref<TessikPackRenderer> renderer = sign->AddComponent<TessikPackRenderer>();

    PackRenderer()
    {
        file->SetText(Pack().Bytes());
        asset->tessikPackBytes = file;
        renderer->pack_asset = asset;
    }
    ~PackRenderer() override
    {
        // A test may have destroyed the sign already. Otherwise it goes before the file that its
        // renderer reads.
        if (sign) DestroyNow(sign.Get());
        DestroyNow(file.Get());
        DestroyPending();
    }
    // A step of 1/30 second moves the animation on by two of its frames, so walk first shows x =
    // 20 and jump x = -4.
    Ref<Mesh> Frame()
    {
        FrameLoop::Step(1.0f / 30);
        return filter->sharedMesh;
    }
};

TEST_F(PackRenderer, FillsTwoMeshesInTurnAndEndsThem)
{
    asset->tessikPackBytes = nullptr;
    EXPECT_FALSE(Frame());
    EXPECT_GT(log.Take("Input TessikPack file not set for TessikPackAsset: Sign"), 0);

    asset->tessikPackBytes = file;
    const Ref<Mesh> first = Frame();
    EXPECT_EQ(renderer->active_animation_name, "walk");
    EXPECT_NEAR(first->vertices()[0].x, 20, 1e-3);
    // Each region lies 0.01 further in z than the one before it in the index list.
    EXPECT_EQ(first->vertices()[0].z, 0.01f);
    EXPECT_EQ(first->vertices()[3].z, 0);
    EXPECT_EQ(first->uvs(0)[0].y, 0.75f);

    renderer->counter_clockwise = true;
    renderer->PlayAnimation("jump");
    const Ref<Mesh> second = Frame();
    EXPECT_NE(first, second);
    EXPECT_NEAR(second->vertices()[0].x, -4, 1e-3);
    EXPECT_EQ(second->AllTriangles(), (std::vector{3, 5, 4, 0, 2, 1}));
    EXPECT_EQ(second->normals()[0].z, -1);

    const Allocations allocations;
    // Once both meshes exist they take turns, and a frame must manage without any allocation.
    EXPECT_EQ(Frame(), first);
    EXPECT_EQ(allocations.count(), 0u);

    DestroyNow(sign.Get());
    DestroyPending();
    EXPECT_FALSE(first || second);
}

TEST_F(PackRenderer, SwapsSkinsOverridesAlphaAndAnchors)
{
    TessikPackMetaData& meta = asset->meta_data.emplace();
    // The ranges are positions in the index list, both ends included: hat at 3 to 5 covers
    // vertices 0, 1, 2 and body at 0 to 2 covers 3, 4, 5. The range of "broken" ends past the six
    // indices and must have no effect.
    meta.mesh_map = {{"hat", {3, 5}}, {"body", {0, 2}}, {"broken", {3, 6}}};
    meta.skin_swaps = {{"hatOnly", {"hat", "broken"}}};
    asset->anchor_points["walk"] = {5, 0};
    renderer->use_skin_swap = renderer->use_anchor_pts = true;
    renderer->skin_swap = "hatOnly";
    renderer->setAlphaRegionOverride("body", 0);
    renderer->setAlphaRegionOverride("broken", 0);
    Frame();
    const Ref<Mesh> mesh = Frame();
    EXPECT_EQ(mesh->AllTriangles(), (std::vector{0, 1, 2}));
    // After two steps walk is at frame 4 and the anchor's x is taken off: 40 - 5. Vertex 3 keeps
    // its value from frame 2, 20 - 5.
    EXPECT_NEAR(mesh->vertices()[0].x, 35, 1e-3);
    EXPECT_NEAR(mesh->vertices()[3].x, 15, 1e-3);  // no longer written
    EXPECT_EQ(mesh->colors()[0].r, 1);
    EXPECT_EQ(mesh->colors()[3].r, 0);

    renderer->skin_swap = "unknown";
    EXPECT_TRUE(Frame()->AllTriangles().empty());
}

TEST_F(PackRenderer, AnAnimatorStatePlaysARange)
{
    const auto behaviour = New<TessikPackStateMachineBehavior>();
    behaviour->play_animation_name = "jump";
    behaviour->custom_clip_range = true;
    behaviour->custom_start_frame = 20;
    behaviour->custom_end_frame = 25;
    const auto controller = New<AnimatorController>();
    controller->parameters = {{"CustomRangeDone", ControllerParameter::Kind::Bool, 1}};
    controller->layers = {{.name = "Base", .states = {{.name = "Jump", .behaviours = {behaviour}}}}};
    const auto animator = sign->AddComponent<Animator>();
    animator->SetController(controller.Get());

    EXPECT_NEAR(Frame()->vertices()[0].x, -22, 1e-3);
    EXPECT_FALSE(animator->GetBool(NameHash("CustomRangeDone")));
    // The range began at 20 and stands at 22; three more steps take it past 25, which sets the
    // parameter.
    for (int i = 0; i < 3; ++i) Frame();
    EXPECT_TRUE(animator->GetBool(NameHash("CustomRangeDone")));

    PooledCopy::Note(*sign);
    PooledCopy::Shelve(*sign, nullptr, true);
    const int lender = FrameLoop::AddHook(FramePoint::Update, 0, [this] { sign->SetActive(true); });
    EXPECT_NEAR(Frame()->vertices()[0].x, -22, 1e-3) << "an effect that is lent out again";
    FrameLoop::RemoveHook(lender);
    // Marked for later, so that the fixture destroys the animator before the controller it plays.
    DestroyLater(controller.Get());
    DestroyLater(behaviour.Get());
}

TEST_F(PackRenderer, APooledCopyPlaysFromTheStartForItsNextOwner)
{
    renderer->should_loop = false;
    // Noted before jump is asked for, so this is the state the copy must return to after jump has
    // run to its end.
    PooledCopy::Note(*sign);
    renderer->PlayAnimation("jump");
    for (int i = 0; i < 30; ++i) Frame();
    PooledCopy::Shelve(*sign, nullptr, true);
    sign->SetActive(true);
    EXPECT_NEAR(Frame()->vertices()[0].x, 20, 1e-3);
}

TEST_F(PackRenderer, OnlyAChangedSortingOrderIsApplied)
{
    const auto drawn = sign->AddComponent<MeshRenderer>();
    drawn->sortingOrder = 9;
    const auto controller = sign->AddComponent<TessikSortingOrderController>();
    EXPECT_EQ(drawn->sortingOrder, 0);
    controller->SetSortingOrder(4);
    // Planting 9 after each read makes any further write visible.
    EXPECT_EQ(std::exchange(drawn->sortingOrder, 9), 4);
    controller->SetSortingOrder(4);
    EXPECT_EQ(drawn->sortingOrder, 9);
    sign->SetActive(false);
    controller->SetSortingOrder(5);
    sign->SetActive(true);
    EXPECT_EQ(std::exchange(drawn->sortingOrder, 9), 5);
    sign->SetActive(false);
    sign->SetActive(true);
    EXPECT_EQ(drawn->sortingOrder, 9);
}

}
