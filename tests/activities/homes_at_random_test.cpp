#include "activities/home/home_occlusion_manager.h"
#include "app/const/game_config.h"
#include "app/game_manager.h"
#include "camera/camera_manager.h"
#include "core/text.h"
#include "host/render/camera.h"
#include "host/render/device/pixel_programs.h"
#include "host/render/device_caps.h"
#include "host/render/materials/compute_shader.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"
#include "render/environment/culling/hiz_depth_drawer.h"
#include "support/sample_game.h"

#include <random>

using namespace Draxen;
using Home::HomeOcclusionManager;

/// Homes come, go and are hidden, while their furniture is placed, resized and taken away. The device says that small things
/// are covered.
class HomesAtRandom : public SampleGame
{
protected:
    void SetUp() override
    {
        SampleGame::SetUp();
        for (const int key : {GameConfig::CONFIG_ENABLE_HOME_OCCLUSION, GameConfig::CONFIG_ENABLE_HOME_HIZ_DEPTH_OCCLUSION}) {
            AppFacade::gameManager->GetGameConfig(key);  // only known switches are updated
            AppFacade::gameManager->UpdateGameConfig(key, true);
        }
        DeviceCaps::current() = DeviceCaps::Full();
        Run("dz.me:standAt(dz.me.position)");
        Play(1);
        eye = Manager::CameraManager::worldCamera();
        if (!HizDepthDrawer::main) eye->gameObject().AddComponent<HizDepthDrawer>();
        HizDepthDrawer::enableDepthSampling = true;
        PixelPrograms::Add(HizDepthDrawer::gpuCullingCS()->name, "VisibilityQueryAABB", [](const ResolvedDispatch& dispatch) {
            const auto& result = dispatch.values.BufferOf("_VisibilityBuffer");
            // A full cube has a half height of 0.5 and a small one 0.05, so a limit of 0.1 tells
            // them apart.
            std::vector<float> answers;
            for (const Bounds& box : dispatch.values.BufferOf("_AABBQueryDataBuffer")->GetData<Bounds>())
                answers.push_back(box.extents.y > 0.1f);
            // Cuts surplus answers when more boxes are queried than the result buffer can hold; it
            // never lengthens the list.
            answers.resize(std::min(answers.size(), static_cast<size_t>(result->count)));
            result->SetData(answers);
        });
    }

    // Gives 0 to count - 1, so count must be positive. Used as a condition, Below(3) holds two
    // times in three.
    int Below(int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); }
    static void Resize(Renderer& piece, bool isSmall) { piece.transform().SetLocalScale(Vector3::One * (isSmall ? 0.1f : 1)); }
    static bool IsSmall(const Renderer& piece) { return piece.transform().localScale().x < 1; }

    // An absent id gets a new piece; a present one is resized two times in three and otherwise
    // removed. The reference points into the map, so erasing has to come last.
    void MoveFurniture(int id)
    {
        Ref<Renderer>& piece = furniture[id];
        if (!piece) {
            piece = GameObject::CreatePrimitive(Primitive::Cube)->GetComponent<Renderer>();
            piece->transform().SetPosition(eye->transform().TransformPoint({0, 0, 30}));
            Resize(*piece, Below(2));
            HomeOcclusionManager::AddObject(id, &piece->gameObject());
        } else if (Below(3)) {
            Resize(*piece, !IsSmall(*piece));
            HomeOcclusionManager::UpdateObject(id, Below(2));
        } else {
            HomeOcclusionManager::RemoveObject(id);
            EXPECT_TRUE(piece->enabled()) << "it may stand elsewhere";
            DestroyNow(&piece->gameObject());
            furniture.erase(id);
        }
    }
    void MoveHome(Ref<GameObject>& home)
    {
        if (!home) {
            home = GameObject::Create("Home");
            home->AddComponent<HomeOcclusionManager>();
        } else if (Below(2)) {
            home->SetActive(!home->activeSelf());
        } else {
            // The slot isn't cleared here: the next call refills it because a destroyed object
            // tests as empty.
            DestroyNow(home.Get());
        }
    }

    std::mt19937 random;
    Ref<Camera> eye;
    std::map<int, Ref<Renderer>> furniture;
};

TEST_ALONE(HomesAtRandom, OfAHomeWithManyThingsJustTheCoveredOnesAreHidden)
{
    for (unsigned seed = 1; seed <= 12; ++seed) {
        SCOPED_TRACE(seed);
        random.seed(seed);
        Ref<GameObject> homes[3];
        for (int step = 0; step < 60; ++step) {
            Below(3) ? MoveFurniture(Below(12)) : MoveHome(homes[Below(3)]);
            // Two steps in three go unchecked, so several changes can pile up before the manager
            // sees a frame.
            if (Below(3)) continue;
            Play(0.2);
            const bool isShown = std::ranges::any_of(homes, [](const auto& home) { return home && home->activeSelf(); });
            // Without an active home, or with too few pieces, even small ones must be shown.
            const bool culls = isShown && std::ssize(furniture) >= HomeOcclusionManager::requireObjectCount;
            for (const auto& [id, piece] : furniture)
                ASSERT_EQ(piece->leftOut() != 0, culls && IsSmall(*piece))
                    << id << " of " << furniture.size() << ", step " << step;
        }
        for (const Ref<GameObject>& home : homes) DestroyNow(home.Get());
        // The homes went first, while furniture was still registered.
        EXPECT_FALSE(HizDepthDrawer::main->hizDepthActive()) << "nobody needs it";
        while (!furniture.empty()) MoveFurniture(furniture.begin()->first);
    }
}
