/*
 * Gives tests the streaming of the valley with nothing else in the way: it leaves the sample
 * game's scene, puts in a quality of its own and turns on two switches. A test enters the level,
 * steps frames until the streaming rests, moves the start position and looks at the asset objects
 * or at the instances in the scene. At the end it can check that leaving has freed the entities,
 * caches, lightmaps and prefabs.
 */
#pragma once

#include "app/const/game_config.h"
#include "app/game_manager.h"
#include "core/text.h"
#include "host/scene/frame_loop.h"
#include "host/scene/scenes.h"
#include "render/quality/quality_manager.h"
#include "resources/caches/asset_cache_base.h"
#include "resources/resources_manager.h"
#include "support/sample_game.h"
#include "world/lightmaps/lightmap_utils.h"
#include "world/streaming/asset_object.h"
#include "world/streaming/chunk_manager.h"
#include "world/streaming/crossfade_manager.h"
#include "world/streaming/fsm_system.h"
#include "world/streaming/stream_manager.h"
#include "world/streaming/stream_utils.h"

#include <map>

using namespace Draxen;
using namespace Draxen::JobStream;

/// The sample game without a player or a scene. The test streams the valley itself, around `startPos`.
class Valley : public SampleGame
{
protected:
    void SetUp() override
    {
        SampleGame::SetUp();
        Run("require('game.scene').leave()");
        Play(0.2);
        stream = AppFacade::jobStreamManager;
        // A fresh quality object, which `SetFades` then changes in place.
        AppFacade::qualityManager->current = Make<Quality::CustomDetailQuality>();
        SetSwitch(GameConfig::CONFIG_ENABLE_CROSSFADE_LOAD);
        SetSwitch(GameConfig::CONFIG_ENABLE_STREAM_DUPPLICATE_ERROR);
    }

    static void SetSwitch(int key)
    {
        AppFacade::gameManager->GetGameConfig(key);
        AppFacade::gameManager->UpdateGameConfig(key, true);
    }
    static void SetFades(bool on)
    {
        using enum Quality::LODCrossfadeLevel;
        AppFacade::qualityManager->current->sceneMat.lodCrossfadeLevel = on ? ALL : NONE;
    }

    // Returns the request without stepping a frame after it, so the caller has to step until the
    // level is there. The old scene gets two frames to go before the new one is asked for.
    Held<StreamRequest> Enter(Vector3 place = {})
    {
        AppFacade::resManager->UnloadActiveScene();
        Frames(2);
        Scenes::Create("loading");
        return AppFacade::resManager->JobStreamLoadLevel("valley", place);
    }
    void MoveTo(Vector3 place)
    {
        stream->startPos = place;
        stream->RefreshSceneAsset();
    }
    static void Frames(int count)
    {
        while (count-- > 0) FrameLoop::Step(FRAME);
    }
    // At rest every object is either untouched or loaded: of 10 objects, 4 in INIT and 5 loaded
    // leave one on its way. Eight quiet frames in a row are needed, and one busy frame starts the
    // count again, because finished work may set off more. After 600 frames the assertion leaves
    // this method only, not the test.
    void Settle()
    {
        const FSMSystem& fsm = *stream->fsmSys;
        const auto isBusy = [&] {
            return fsm.CountOf(AssetState::INIT) + fsm.loadedAll() < std::ssize(stream->chunkMgr->objList);
        };
        for (int frame = 0, quiet = 0; quiet < 8; ++frame) {
            ASSERT_LT(frame, 600) << "the streaming never comes to rest";
            Frames(1);
            quiet = isBusy() || !fsm.refreshLodList.empty() ? 0 : quiet + 1;
        }
    }

    /// How many instances there are of each name.
    static std::map<std::string, int> Instances()
    {
        // The children of the scenery are groups, and the instances are one level below them.
        // Without the scenery the map is empty.
        std::map<std::string, int> counts;
        if (const Ref<GameObject> scenery = GameObject::Find("root/scenery")) {
            for (const Transform* sort : scenery->transform().children()) {
                for (const Transform* instance : sort->children()) ++counts[instance->name()];
            }
        }
        return counts;
    }
    // Takes the first object whose first property is the name; an unknown name throws, so a
    // misspelt one ends the test.
    AssetObject& Asset(std::string_view name) const
    {
        for (const Held<AssetObject>& object : stream->chunkMgr->objList) {
            if (object->meta.propVals[0] == name) return *object;
        }
        throw std::invalid_argument("no such asset");
    }
    // Call it once the current level of detail has its target, which is used at once.
    Renderer& RendererOf(std::string_view name) const { return *Asset(name).curLod().GetTarget()->GetComponent<Renderer>(); }

    void ExpectNothingLeft()
    {
        // What was released gets six frames to go before anything is counted.
        Frames(6);
        EXPECT_FALSE(stream->running);
        EXPECT_EQ(EntityQuery::Of<ObjectConfig>().count(), 0);
        EXPECT_TRUE(Instances().empty());
        EXPECT_EQ(StreamUtils::lruCache.Count(), 0);
        EXPECT_EQ(CrossfadeManager::instance().count(), 0);
        EXPECT_FALSE(LightmapUtils::sceneAssetMap || LightmapUtils::CheckLightmapAvailable(0) ||
                     LightmapUtils::CheckLightmapAvailable(1));
        for (const char* name :
             {"Ground", "Block", "BlockCoarse", "BlockFar", "Hills", "TreeFar", "Stem", "Door", "Tree", "Swallows"}) {
            const std::string path = Format("Valley/{0}.prefab", name);
            EXPECT_FALSE(AppFacade::resManager->TryGetFromCache(path, path, TypeOf<GameObject>(), -1))
                << name << " is still loaded";
        }
    }

    Ref<StreamManager> stream;
};
