/*
 * Checks how a scene table turns its two text files into voxel columns and answers rays, moves and
 * obstacles on them. The fixture writes the scene and opens the voxel world before a test makes a
 * table. The table reads its description when it is constructed, but rays hit nothing until
 * InitScene has succeeded. Results come back through the fixture's `point`, `normal` and `data`,
 * the last being a packed word that VoxelCustomDataTools takes apart.
 */
#include "script/voxels/scene_table.h"

#include "app/const/scripts.h"
#include "core/file_util.h"
#include "script/voxels/voxel_runtime.h"
#include "support/captured_log.h"
#include "support/voxel_scene_files.h"

#include <gtest/gtest.h>

using host::Vector3;
using VoxelRuntime::SceneTable;
using VoxelRuntime::VoxelCustomData;
using VoxelRuntime::VoxelCustomDataTools;
using VoxelRuntime::VoxelLayer;
using VoxelRuntime::VoxelSpanInfo;
using VoxelRuntime::VoxelVector3;
using Voxels = VoxelRuntime::VoxelRuntime;

namespace
{

constexpr int GroundMask = 2;

/// A field of 64 x 64 units from (-10, -20, 0) with a wall 4 high across it at x 20.
class SceneTableTest : public testing::Test
{
protected:
    SceneTableTest()
    {
        // Two of the numbers are written as strings, since a description may hold either form. The
        // 128 columns of half a unit make the 64 units of the field.
        files.Add("walled", R"({"regionXCount": 1, "regionZCount": "1", "regionXSize": 128, "regionZSize": 128,
                               "minPosX": -10.0, "minPosY": "-20", "minPosZ": 0})",
                  R"([{"shape": "plane", "y": 0, "material": 2}, {"shape": "box", "at": [20.5, 0, 32], "size": [1, 4, 64]}])");
        SceneTable::InitWorld();
    }
    ~SceneTableTest() { SceneTable::UnInitWorld(); }

    VoxelSceneFiles files;
    Vector3 point, normal;
    int data = 0;
};

}

TEST(VoxelData, UnpacksTheWordOfASpan)
{
    // With every bit but the sign set, each field gives its maximum: 3 bits of layer, 4 of
    // material, 8 and 10 of the two triggers, 25 in all.
    const VoxelCustomData all = VoxelCustomDataTools::DecompressDataNoGC(0x7FFFFFFF);
    EXPECT_EQ(all.layer, 7);
    EXPECT_EQ(all.MateriaInfo, 15);
    EXPECT_EQ(all.TriggerInfo, 255);
    EXPECT_EQ(all.IndependentTriggerInfo, 1023);
    const int32_t word = VoxelCustomDataTools::CompressData(3, 5, 127);
    // The remaining 7 bits hold 127, which makes the word negative, so a signed shift would give
    // -1 here.
    EXPECT_EQ(VoxelCustomDataTools::DecompressData(word, VoxelCustomDataTools::Other), 127);
    EXPECT_EQ(word & 0x1FFFFFF, 3 | 5 << 3);

    VoxelSpanInfo info;
    info.ResetSpanData({0, 10, 3 | 9 << 7});
    EXPECT_EQ(info.TriggerID(), 9);
    info.ResetSpanData({});
    EXPECT_EQ(info.Layer(), -1);
    EXPECT_EQ(VoxelLayer::GetVoxelLayerName(8), "InValid");
    EXPECT_EQ(VoxelVector3(60000, 60000, 0).GetMagnitude(), std::sqrt(2.0f) * 60000);  // beyond 32 bits when squared
}

TEST_F(SceneTableTest, ReadsItsDescriptionFromThePackages)
{
    SceneTable table("walled");
    EXPECT_EQ(table.sceneName, "walled");
    EXPECT_EQ(table.maxPosition.x, 54);
    // The top is 65535 hundredths above the bottom: -20 + 655.35.
    EXPECT_NEAR(table.maxPosition.y, 635.35, 0.01);
    // x -11 lies outside and is clamped to 0, y is 20 above the bottom, and 123.9 is cut off, not
    // rounded.
    EXPECT_EQ(table.ChangePos2VoxelPos({-11, 0, 1.239f}), VoxelVector3(0, 2000, 123));

    CapturedLog log;
    files.Add("broken", R"({"regionXCount": 1})", "[]");
    for (const char* name : {"", "absent", "broken"}) {
        SceneTable none(name);
        EXPECT_FALSE(none.InitScene(false)) << name;
    }
    EXPECT_EQ(log.Count(host::LogType::Error), 3);
}

TEST_F(SceneTableTest, PatchedFilesGoBeforeThoseOfThePackages)
{
    const std::string root = Draxen::Const::GameConst::AssetsExtraPatchRootDir();
    Draxen::Core::CoreDll::setAssetsPatchFilePath(root);
    const auto patch = [&](const char* file, std::string_view text) {
        ASSERT_TRUE(Draxen::Utility::FileUtil::WriteText(root + "AssetsExtra/Voxel/walled/" + file, text));
    };
    patch("info.json", R"({"regionXCount": 2, "regionZCount": 1, "regionXSize": 128, "regionZSize": 128,
                           "minPosX": -10, "minPosY": -20, "minPosZ": 0})");
    patch("scene.json", R"([{"shape": "plane", "y": 3}])");
    SceneTable table("walled");
    ASSERT_TRUE(table.InitScene(false));
    // x 80 lies beyond the 64 units of the packaged scene, and the ground is at 3 only in the
    // patch, so both files must come from there.
    EXPECT_TRUE(table.Raycast({80, 9, 10}, {0, -1, 0}, 20, GroundMask, point, data));
    EXPECT_NEAR(point.y, 3, 0.01);
}

TEST_F(SceneTableTest, RaysStopAtTheWallAndTheBorder)
{
    SceneTable table("walled");
    EXPECT_FALSE(table.Raycast({0, 1, 10}, {1, 0, 0}, 50, GroundMask, point, data));  // not registered yet
    ASSERT_TRUE(table.InitScene(false));

    EXPECT_TRUE(table.Raycast({0, 1, 10}, {2, 0, 0}, 50, GroundMask, point, data));
    EXPECT_NEAR(point.x, 20, 0.01);
    EXPECT_EQ(VoxelCustomDataTools::DecompressData(data).layer, VoxelLayer::LAYER_GROUND);
    EXPECT_TRUE(table.RaycastWithNormal({30, 5, 10}, {30, -5, 12}, GroundMask, point, data, normal));
    EXPECT_NEAR(point.y, 0, 0.01);
    EXPECT_EQ(normal, Vector3::Up);
    EXPECT_EQ(VoxelCustomDataTools::DecompressData(data).MateriaInfo, 2);

    EXPECT_FALSE(table.Raycast({30, 1, 10}, {1, 0, 0}, 500, GroundMask, point, data));
    // A miss still fills `point` with the place where the ray ended: here the border, and below
    // the start, as that ray has no direction.
    EXPECT_NEAR(point.x, 54, 0.02);
    EXPECT_FALSE(table.Raycast({30, 1, 10}, {0, 0, 0}, 500, GroundMask, point, data));
    EXPECT_NEAR(point.x, 30, 0.02);

    // From outside: one leads away, though the wall lies behind it, one comes in.
    EXPECT_FALSE(table.Raycast({60, 1, 10}, {1, 0, 0}, 500, GroundMask, point, data));
    EXPECT_TRUE(table.Raycast({60, 1, 10}, {-1, 0, 0}, 500, GroundMask, point, data));
}

TEST_F(SceneTableTest, MovesAndObstacles)
{
    SceneTable table("walled");
    ASSERT_TRUE(table.InitScene(false));
    Vector3 target;
    EXPECT_TRUE(table.CheckMove({0, 0, 10}, {10, 0, 10}, 1.8f, GroundMask, target, data));
    EXPECT_FALSE(table.CheckMove({0, 0, 10}, {30, 0, 10}, 1.8f, GroundMask, target, data));
    // A blocked move stops one hundredth short of the wall.
    EXPECT_NEAR(target.x, 19.99, 0.01);

    // Static, so that the lambda can write to it without a capture. The 0 it returns means failure
    // to the table.
    static int sizes[3];
    Voxels::CreateCubiodObject.function = [](int, int, int length, int width, int height, int, int, VoxelVector3) {
        sizes[0] = length, sizes[1] = width, sizes[2] = height;
        return 0;
    };
    EXPECT_FALSE(table.CreateCubiodObject(5, {5, 0, 10}, {2.9f, 1, 2.9f, 0}, 1));
    // 2.9 is cut to whole units before it becomes hundredths, which gives 200, while the height of
    // 1 gives 100.
    EXPECT_EQ(std::vector(sizes, sizes + 3), (std::vector{200, 200, 100}));
    Voxels::CreateCubiodObject.function = nullptr;

    EXPECT_TRUE(table.CreateCubiodObject(5, {5, 0, 10}, {2.9f, 1, 2.9f, 0}, 1));
    EXPECT_FALSE(table.CheckMove({0, 0, 10}, {10, 0, 10}, 1.8f, GroundMask, target, data));
    EXPECT_FALSE(table.RemoveDyanmicObject(6));
    EXPECT_TRUE(table.RemoveDyanmicObject(5));
    EXPECT_TRUE(table.CheckMove({0, 0, 10}, {10, 0, 10}, 1.8f, GroundMask, data));
    EXPECT_TRUE(table.CreateCubiodObject(5, {5, 0, 10}, {2.9f, 1, 2.9f, 0}, 1));
    // Obstacle 5 is still in place: closing the scene has to drop it, so that the move is free
    // once the scene is opened again.
    table.UnInitScene();
    EXPECT_TRUE(table.InitScene(false));
    EXPECT_TRUE(table.CheckMove({0, 0, 10}, {10, 0, 10}, 1.8f, GroundMask, target, data));
}
