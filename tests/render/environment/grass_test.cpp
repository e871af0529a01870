/*
 * Loads a packed field of grass and checks which tufts are drawn, at which level, under different
 * draw modes, threads, qualities, baked visibility and damaged bytes. The fixture packs 3600 tufts
 * and keeps the bytes in file; Load puts them into a new asset and switches the manager on, so a
 * test must change file beforehand. Drawn plays a frame and returns pairs of tuft and level, after
 * comparing them with the instances that reached the device. Threads and quality parameters are
 * static and outlive a test, so the destructor resets them.
 */
#include "core/binary.h"
#include "host/device/host_paths.h"
#include "render/environment/culling/visibility_runtime.h"
#include "render/environment/grass/grass_manager.h"
#include "stage.h"
#include "support/allocations.h"

#include <set>

using namespace Gazon;

namespace
{

/// Two kinds of grass on a square of 60 by 60 tufts, 2 units apart, around the camera.
class Grass : public Stage
{
protected:
    Grass()
    {
        for (const char* kind : {"Clover", "Reed"}) {
            GrassRenderInfo type;
            for (int level = 0; level < 4; ++level) {
                const auto mesh = New<Mesh>(*Mesh::Primitive(Primitive::Quad));
                // The level becomes part of the name, as in "Reed2", by which the quality test
                // tells the meshes apart.
                mesh->name = kind + std::to_string(level);
                type.lods.push_back({mesh, material});
            }
            int index = 0;
            data->AddGrassRenderInfo(type, index);
        }
        // Columns and rows run from -59 to 59: tuft 61 lies at x -57 and z -57. Even tufts are
        // Clover, odd ones Reed.
        for (int i = 0; i < 3600; ++i)
            data->AddGrassInfo(Matrix4::Translate({i % 60 * 2 - 59.0f, 0, i / 60 * 2 - 59.0f}), i % 2, {1, 2, 3, 4});
        file = data->Pack();
        grass->data = data;
    }

    ~Grass() override
    {
        Jobs::SetThreads(0);
        GrassManager::runtimeQualityParameters = Vector4::One;
    }

    void Load()
    {
        data->grassesBinary = New<TextAsset>();
        data->grassesBinary->SetText(file);
        // A test that loads again has switched the manager off meanwhile, so waking it is followed
        // by enabling it.
        Wake(grass)->SetEnabled(true);
    }

    /// The tufts of one frame, each with its level.
    std::set<std::pair<int, int>> Drawn()
    {
        Frames();
        std::set<std::pair<int, int>> tufts;
        for (const GrassRenderInfo& type : data->grassRenderInfos) {
            for (int level = 0; level < 4; ++level) {
                const InstancedDrawCallSender& sender = *type.lods[level].drawCallSender;
                for (int i = 0; i < sender.grassIndices.size; ++i) {
                    tufts.emplace(sender.grassIndices[i], level);
                    if (grass->gfxMode == InstancedDrawMode::DrawInstanced)
                        EXPECT_EQ(sender.matrixList[i], data->grasses[sender.grassIndices[i]].matrix());
                }
            }
        }
        // The set swallows duplicates, but a tuft drawn twice would still raise the number of
        // instances above the set's size.
        size_t instances = 0;
        for (const DrawRecord& draw : device.Draws({.material = "Grass"})) instances += draw.instances;
        if (grass->gfxMode == InstancedDrawMode::DrawSingle)
            EXPECT_GT(instances, tufts.size() * 3 / 4);  // the camera culls single draws once more
        else
            EXPECT_EQ(instances, tufts.size());
        return tufts;
    }

    const Ref<Material> material = MaterialOf("Unlit/Texture", "Grass");
    const Ref<GrassManagerData> data = New<GrassManagerData>();
    const Ref<GrassManager> grass = Asleep<GrassManager>();
    std::string file;
};

TEST_F(Grass, AllModesDrawTheSameTuftsWithAndWithoutThreads)
{
    Load();
    const auto expected = Drawn();
    const auto planes = camera->FrustumPlanes();
    for (int i = 0; i < 3600; ++i) {
        const Vector3 at = data->grasses[i].position();
        const bool isDrawn = expected.contains({i, 0}) || expected.contains({i, 1});
        if (Camera::Sees(planes, {at, {}})) EXPECT_TRUE(isDrawn);
        if (at.z < -10) EXPECT_FALSE(isDrawn);
        // Level 0 reaches to 50 units at full quality. The limits 40 and 60 leave a band in which
        // either level will do.
        if (at.Length() < 40) EXPECT_FALSE(expected.contains({i, 1}));
        if (at.Length() > 60) EXPECT_FALSE(expected.contains({i, 0}));
    }

    Jobs::SetThreads(3);
    for (const bool threads : {false, true}) {
        for (const auto mode :
             {InstancedDrawMode::DrawSingle, InstancedDrawMode::DrawInstanced, InstancedDrawMode::DrawIndirect}) {
            grass->multiThreaded = threads;
            grass->gfxMode = mode;
            EXPECT_EQ(Drawn(), expected);
        }
    }
}

TEST_F(Grass, AQuietFrameAllocatesNothing)
{
    Load();
    device.level = RecordingDevice::Level::Counts;
    // Gives buffers that grow on first use the time to do so; the count starts afterwards and
    // covers a single step.
    Frames(3);
    const Allocations allocations;
    FrameLoop::Step(0.04f);
    EXPECT_EQ(allocations.count(), 0u);
}

TEST_F(Grass, BakedVisibilityHidesItsSubtrees)
{
    const RunFolder folder;
    grass->fullVisibility = true;
    Load();
    grass->gfxMode = InstancedDrawMode::DrawIndirect;
    // With fullVisibility the heading makes no difference, so tufts missing later can be put down
    // to the baked file.
    for (const float heading : {180, 90, 0}) {
        camera->transform().SetEulerAngles({0, heading, 0});
        ASSERT_EQ(Drawn().size(), 3600u);
    }

    std::string hidden;
    for (int node = 0; node < 48; ++node) hidden += Format("1000 {0}\n", node);
    WriteFile(HostPaths::temporaryCachePath() + "/visibility/lawn.pvd", hidden);
    Place<Draxen::VisibilityData>()->dataPath = "lawn";
    Place<Draxen::VisibilityRuntime>();
    const auto shown = Drawn();
    // Hiding nodes 0 to 47 takes away tufts 0 to 2699, so 900 of the 3600 are left and the first
    // is 2700.
    EXPECT_EQ(shown.size(), 900u);
    EXPECT_EQ(shown.begin()->first, 2700);
}

TEST_F(Grass, LowerQualitiesTradeDensityForCoarserMeshes)
{
    struct Case {
        float density;
        std::array<std::string, 3> meshes;
        std::array<float, 3> densities;
    };
    Load();
    // At density 0.5 level 0 takes the mesh two steps coarser, and the next levels stop at Reed3,
    // the last there is. Density 1 comes last to show that the original meshes return.
    for (const Case& wanted :
         {Case{0.5f, {"Reed2", "Reed3", "Reed3"}, {1, 1, 0.75f}},
          Case{0.2f, {"Reed3", "Reed3", "Reed3"}, {0.875f, 0.875f, 0.75f}}, Case{1, {"Reed0", "Reed1", "Reed2"}, {1, 1, 1}}}) {
        GrassManager::runtimeQualityParameters = {1, wanted.density, 0.5f, 1};
        grass->ApplyRuntimeQualityParameters();
        for (int level = 0; level < 3; ++level) {
            EXPECT_EQ(data->grassRenderInfos[1].lods[level].renderMesh->name, wanted.meshes[level]);
            EXPECT_EQ(grass->lodParameters[level].y, wanted.densities[level]);
        }
        // The same in the three cases: the distance follows the third quality parameter, which
        // stays 0.5, and not the density.
        EXPECT_EQ(grass->lodParameters[2].x, 175);
    }
}

TEST_F(Grass, ARunningJobSurvivesAChangeOfQualityAndTheEnd)
{
    Jobs::SetThreads(3);
    grass->multiThreaded = true;
    // Leaves one kind with a single level, which has no coarser mesh to change to.
    data->grassRenderInfos[0].lods.resize(1);
    Load();
    grass->PreUpdate();
    // The change falls between PreUpdate and PostUpdate, when the job may still be at work on the
    // old levels.
    GrassManager::runtimeQualityParameters.y = 0.2f;
    grass->ApplyRuntimeQualityParameters();
    grass->PostUpdate();
    // No PostUpdate follows, so disabling the manager has to cope with the job itself.
    grass->PreUpdate();
    const Ref<Material> copy = data->grassRenderInfos[1].lods[0].material;
    grass->SetEnabled(false);
    // The Ref reads as false once its material is destroyed: this one was the manager's own and
    // goes with it.
    EXPECT_FALSE(copy);
    Frames();
}

TEST_F(Grass, TheNextAreasGrassStaysWhenTheLastAreasGoes)
{
    const auto lawn = New<GrassManagerData>();
    int type = 0;
    lawn->AddGrassRenderInfo(data->grassRenderInfos[0], type);
    lawn->AddGrassInfo(Matrix4::Translate({0, 1, 5}), type, {});
    const std::string tuft = lawn->Pack();

    Load();
    const auto expected = Drawn();
    const auto next = Asleep<GrassManager>();
    next->data = lawn;
    // In the first turn the next area's grass goes again and the old manager must take over; in
    // the second it stays and the old one goes.
    for (const bool stays : {false, true}) {
        lawn->grassesBinary = New<TextAsset>();
        lawn->grassesBinary->SetText(tuft);
        Wake(next)->SetEnabled(true);
        if (stays) continue;
        GrassManager::runtimeQualityParameters.z = 0.5f;
        next->ApplyRuntimeQualityParameters();
        next->SetEnabled(false);
        // The new quality was applied through the other manager, yet the old one has it on its
        // return: 50 units halved.
        EXPECT_EQ(grass->lodParameters[0].x, 25) << "the quality has changed meanwhile";
        GrassManager::runtimeQualityParameters.z = 1;
        grass->ApplyRuntimeQualityParameters();
        EXPECT_EQ(Drawn(), expected);
    }
    grass->SetEnabled(false);
    Frames();
    EXPECT_EQ(device.Draws({.material = "Grass"}).size(), 1u);
    next->SetEnabled(false);
    EXPECT_FALSE(GrassManager::instance || GrassManagerData::active);
}

TEST_F(Grass, ADamagedFileIsRefused)
{
    const std::string whole = file;
    const size_t tree = 3600 * sizeof(GrassInfo);
    const auto with = [&](size_t offset, int32_t number) {
        return std::string(whole).replace(offset, 4, reinterpret_cast<const char*>(&number), 4);
    };
    // The tufts come first, with the type of the first one at byte 72; types 0 and 1 exist, 2
    // doesn't. In the tree behind them a node begins with its first tuft and its count, and 3601
    // is one more than there are. The next node begins 36 bytes on, and a 0 there repeats tufts of
    // the node before.
    const std::pair<std::string, const char*> cases[] = {
        {whole.substr(0, whole.size() - 1), "can't hold"},
        {with(72, 2), "no grass type 2"},
        {with(tree + 4, 3601), "outside the elements"},
        {with(tree, -1), "outside the elements"},
        {with(tree + 36, 0), "leaves overlap"},
        {with(tree + 36 + 8, 0), "lacks its children"},
    };
    for (const auto& [damaged, error] : cases) {
        file = damaged;
        Load();
        Frames();
        EXPECT_EQ(log.Take(error), 1) << error;
        EXPECT_FALSE(data->isLoaded());
        EXPECT_FALSE(grass->IsGrassCuttable({}, 5));
        EXPECT_TRUE(device.Draws({.material = "Grass"}).empty());
        grass->SetEnabled(false);
    }
    // The same manager and data must still take a whole file after the refused ones.
    file = whole;
    Load();
    EXPECT_TRUE(data->isLoaded());
    EXPECT_TRUE(data->IsPositionInCullerBound({}, 2));
    EXPECT_FALSE(data->IsPositionInCullerBound({100, 0, 0}, 2));
    // The ratio is the share that stays, not the share that goes: 3600 * 0.25 = 900, give or take
    // 200.
    data->RemoveGrassesByRatio(0.25f);
    EXPECT_NEAR(data->grasses.size(), 900, 200);
}

TEST(GrassLight, TwoValuesShareOneFloat)
{
    // The first value is rounded to steps of 1/32768 and the second, limited to 1, is added to
    // that number. 1/65536 is half a step and rounds to 0, which leaves 0.25; 3/65536 is 1.5 steps
    // and rounds to 2, which makes 3. Halves thus go to the even number.
    EXPECT_EQ(GrassRenderInfo::PackHalf2({1 / 65536.0f, 0.25f}), 0.25f);
    EXPECT_EQ(GrassRenderInfo::PackHalf2({3 / 65536.0f, 1.2f}), 3);
    // Unpacking divides the float with its fraction still in it: 16384.25 / 32768 = 0.5000076.
    EXPECT_EQ(GrassRenderInfo::UnpackHalf2(16384.25f), (Vector2{0.5000076f, 0.25f}));
}

}
