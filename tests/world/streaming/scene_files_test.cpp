/*
 * Checks how the world is cut into chunks, when layers are due again, how lightmap data is packed,
 * and what a load leaves behind when its files are bad. The first three groups call helpers
 * directly with plain numbers. The fixture writes small scene files, loads them through the stream
 * manager in the facade and then counts entities, objects and log messages.
 */
#include "host/scene/scenes.h"
#include "support/clean_log.h"
#include "support/loaded_content.h"
#include "support/scoped_manager.h"
#include "world/lightmaps/lightmap_config.h"
#include "world/streaming/asset_object.h"
#include "world/streaming/chunk_manager.h"
#include "world/streaming/stream_manager.h"
#include "world/streaming/stream_utils.h"

using namespace Draxen;
using namespace Draxen::JobStream;
using Stream::ChunkHelper;

TEST(ChunkHelper, CutsTheWorldAsTheSceneBuildDoes)
{
    // An id holds the layer from bit 28, the x cell from bit 14 and the z cell below that; the
    // origin lies in cell 5000, 2886.
    EXPECT_EQ(ChunkHelper::GetTriChunkId(6, {}), 5000 << 14 | 6 << 28 | 2886);
    EXPECT_EQ(ChunkHelper::GetPlayerCells({20, 0, 0})[6].x, 5001);
    EXPECT_EQ(ChunkHelper::GetTriChunkId(1, {700, 0, -9000}), 1 << 28);

    const auto isNear = [](Vector2Int player, int x, int z) { return ChunkHelper::ChunkNearby(player, x << 14 | 6 << 28 | z); };
    // For x = 10 the cell 12, 6 is near and 12, 4 is not; for x = 11 it is the other way round, as
    // neighboring triangles point opposite ways.
    EXPECT_TRUE(isNear({10, 5}, 12, 6) && isNear({11, 5}, 13, 4) && isNear({10, 5}, 9, 4));
    EXPECT_FALSE(isNear({10, 5}, 12, 4) || isNear({11, 5}, 13, 6) || isNear({10, 5}, 10, 7) || isNear({10, 5}, 13, 5));
}

TEST(TickIntervalManager, NeedsTimeAndDistanceExceptAfterAReset)
{
    TickIntervalManager ticks;
    ticks.ResetPositionCheck();
    ticks.CheckAllLayer(0.1, {});
    EXPECT_TRUE(ticks.CheckChunkDirty(1)) << "long before its 16 seconds";
    ticks.UpdateTickInfo();
    // First the time is too short, then the distance. Neither refusal may store its time or place,
    // or the check at 1.2 would fail.
    EXPECT_FALSE(ticks.CheckAllLayer(1, {100, 0, 0}) || ticks.CheckAllLayer(100, {5, 0, 0}));
    EXPECT_TRUE(ticks.CheckAllLayer(1.2, {6, 0, 0}) && ticks.CheckChunkDirty(6) && !ticks.CheckChunkDirty(0));
}

TEST(LightmapConfig, EncodesValuesAndSlots)
{
    // The whole part carries x and the fraction y. Whole steps cost precision: 0.25 becomes 8192
    // and returns as 8192 / 32766.
    EXPECT_EQ(LightmapConfig::PackHalf2({0.25f, 0.5f}), 8192.5f);
    EXPECT_EQ(LightmapConfig::PackHalf2({0.5f / 32768, 0}), 0);
    EXPECT_EQ(LightmapConfig::UnpackHalf2(8192.5f), (Vector2{0.2500153f, 0.5f}));
    EXPECT_NEAR(LightmapConfig::QuantizeLightSamples(Vector3::One).x, 0.500352f, 1e-5);
    EXPECT_NEAR(LightmapConfig::UnquantizeLightSamples(LightmapConfig::QuantizeLightSamples({1, 2, 3})).z, 3, 1e-3);

    LightmapConfigEncodeHelper helper;
    helper.Add("Daytime", 3, {}, {});
    helper.Add("Nighttime", 4, {}, {});
    helper.EndObject();
    helper.BeginObject();
    EXPECT_EQ(helper.Add("Daytime", 5, {}, {}), 1);
    helper.EndObject();
    const LightmapConfig night = helper.EncodeLightmapConfig().at(1);
    EXPECT_EQ(night.lightmapMode, LightmapMode::Night);
    // The second object has no night map, so its slot is filled with -1 and NoOffset to keep the
    // slots aligned with the day's.
    EXPECT_EQ(night.lightmapIds, (std::vector<int16_t>{4, -1}));
    EXPECT_EQ(night.lightmapOffsets[1], LightmapConfig::NoOffset);
}

namespace
{

struct SceneFiles : testing::Test {
    LoadedContent content;
    CleanLog log;
    ScopedManager<StreamManager> stream{AppFacade::jobStreamManager};

    // This body runs before the members are destroyed, so the manager shuts down while content and
    // log still exist.
    ~SceneFiles() override { stream->Destroy(); }

    /// All assets stand in the base layer's file.
    static void WriteScene(const std::string& name, const std::string& chunks, int layerFiles = 7)
    {
        const std::string folder = "level/" + name + "/";
        LoadedContent::Write(folder + name + "_map.asset", R"("type": "Draxen.Stream.SceneAssetMap", "pathMap": ["rock.prefab"],
            "treeMap": ["a/b"], "lights": [0], "lightmapConfigs": [{"lightmapIds": [32]}])");
        for (size_t layer = 0; std::cmp_less(layer, layerFiles); ++layer) {
            LoadedContent::Write(folder + Format(Stream::StreamConst::TYPE_FMT[layer], name),
                                 R"("type": "Draxen.Stream.SceneChunks", "chunks": [)" + (layer == 0 ? chunks : "") + "]");
        }
    }
};

}

TEST_F(SceneFiles, AMissingOrDamagedOneLeavesNothingBehind)
{
    const std::string rock = R"({"assets": [{"ocObjId": 7, "plant": [true]}]})";
    // Four of seven layer files exist, among them the base layer with its rock, so a count of 0
    // shows that a half-read scene is dropped whole.
    WriteScene("short", rock, 4);
    WriteScene("damaged", rock);
    LoadedContent::Write("level/damaged/damaged_3.asset", R"("type": "Draxen.Stream.SceneChunks", "chunks": [{)");
    WriteScene("sound", rock);

    for (const char* name : {"absent", "short", "damaged"}) {
        const Held<StreamRequest> request = content.res->JobStreamLoadLevel(name, {});
        content.Frames(3);
        EXPECT_FALSE(stream->running || request->isDone) << name;
        EXPECT_EQ(EntityQuery::Of<ObjectConfig>().count(), 0);
    }
    EXPECT_EQ(log.Count(LogType::Warning, "CreateSceneAndLoadAsset error"), 3);
    log.Take("");
    content.res->JobStreamLoadLevel("sound", {});
    EXPECT_TRUE(stream->running);
    EXPECT_EQ(EntityQuery::Of<ObjectConfig>().count(), 1);
}

TEST_F(SceneFiles, FaultyAssetsAndValuesAreSkippedAlone)
{
    WriteScene("faulty", R"({"chunkId": 1879048192, "assets": [{}]}, {"chunkId": -5, "assets": [{}]}, {"assets": [
        {"assetId": 1}, {"parentId": -1}, {"lodRanges": [5], "shaderLods": [5]}, {"lodRanges": [5], "lodAssets": [0]},
        {"lodRanges": [5], "lodAssets": [9], "shaderLods": [5]}, {"propIds": [1]}, {"lightmapConfigIndices": [0]},
        {"propIds": [1, 5, 1], "propVals": ["9", "Wall", "many"], "hide": true, "scale": [2, 2, 2]}]})");
    content.res->JobStreamLoadLevel("faulty", {});
    // The first chunk's id is 7 << 28, past the last layer, 6, and the second's is negative: one
    // asset each. Seven of the eight in the third chunk make nine.
    EXPECT_EQ(log.Take("skipped asset"), 9);
    ASSERT_EQ(stream->chunkMgr->objList.size(), 1u);

    const Ref<GameObject> rock = GameObject::Create("rock");
    StreamUtils::PrepareInstance(*rock, stream->GetAssetObjectById(0));
    // Properties apply in order: 9 sets the layer, Wall the tag, and many is no number, so the
    // layer stays 9.
    EXPECT_EQ(log.Take("bad value"), 1);
    EXPECT_TRUE(rock->layer == 9 && rock->tag == "Wall" && !rock->activeSelf() && rock->transform().localScale().x == 2);
}
