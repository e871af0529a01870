/*
 * Checks the damage numbers and the minimap, which both hand their drawing to the shader as packed
 * data. The number tests pass a record through a table shared with Lua and decode the digits from
 * the mesh's uvs. The minimap tests place icons and maps and read the global arrays, where entry 0
 * of the quads belongs to the map and the icons' pictures follow. Most checks need a played frame
 * first.
 */
#include "hud_test.h"

#include "support/allocations.h"
#include "ui/hud/damage/damage_number_manager.h"
#include "ui/hud/damage/hud_number_render.h"
#include "ui/hud/minimap/ui_mini_map_images.h"
#include "ui/hud/minimap/ui_mini_map_manager.h"

using namespace Draxen::UIMiniMap;

class DamageNumbers : public HudTest
{
protected:
    static void Add(double entityId, double number, int stateWord = 0)
    {
        // The table is made and handed over once and then refilled for each number, since
        // AddDamageNumber takes no arguments and reads it from there.
        Run("if not record then local access record, access = share(20) DamageNumberManager.SetDamageNumberArgAccess(access) "
            "end");
        Run(Format("record[8], record[9], record[16], record[18], record[19], record[20] = 2, {0}, {1}, {2}, 'dn_monster', ''",
                   entityId, number, stateWord));
        AppFacade::damageNumberManager->AddDamageNumber();
    }

    /// The digits of the mesh, by their places in the atlas, without its padding. A head image reads as '#'.
    static std::string Drawn()
    {
        // Each call moves the game on by a frame, so numbers age while a test looks at them.
        Play(FRAME);
        std::string text;
        // With no command buffer nothing is on screen, and mesh() needs a list that is not empty.
        if (AppFacade::uiManager->uiCamera()->CommandBuffers(CameraEvent::AfterImageEffectsOpaque).empty()) return text;
        const auto uvs = mesh().uvs(0);
        // A padding quad has two opposite corners with the same uv, which ends the loop. Digits
        // are 20 pixels apart in an atlas 256 wide, so a corner at 60 / 256 reads as '3'.
        for (size_t i = 0; i < uvs.size() && uvs[i] != uvs[i + 2]; i += 4)
            text += uvs[i + 3].y > 0 ? '#' : static_cast<char>('0' + Mathx::RoundToInt(uvs[i + 3].x * 256 / 20));
        return text;
    }
    static const Mesh& mesh() { return *HudNumberRender::Instance().meshes().front()->mesh(); }
};

TEST_ALONE(DamageNumbers, ShowMagnitudesAndHeadImagesInOnePaddedMesh)
{
    // The magnitude of the first number does not fit a signed 32-bit integer. Zero shows as a
    // digit when it stands alone but is left out beside a head image.
    const std::tuple<double, int, const char*> cases[] = {
        {-2147483648, 0, "2147483648"}, {0, 0, "0"}, {0, 1, "#"}, {-25, 1, "#25"}};
    for (const auto& [number, stateWord, shown] : cases) {
        Add(0, number, stateWord);
        EXPECT_EQ(Drawn(), shown);
        // Ten quads of 4 vertices, whether ten digits fill them or a single image leaves nine as
        // padding.
        EXPECT_EQ(mesh().vertexCount(), 40);
        // After a second the number is gone, so the next case starts from an empty screen.
        Play(1);
        EXPECT_EQ(Drawn(), "");
    }
}

TEST_ALONE(DamageNumbers, FollowStackGiveWayAndHide)
{
    DamageNumberManager::maxCount = 3;
    const uint32_t me = AppFacade::me()->id;
    Add(me, 1);
    Play(0.3);
    Add(me, 2);
    // An id above the signed 32-bit range must come through the script unchanged.
    Add(4000000000, 3);
    EXPECT_EQ(Drawn(), "123");
    EXPECT_LT(ApartOnScreen(mesh().vertices()[0], AppFacade::me()->positionAgent->position()), 1);
    const float canvasScale = AppFacade::uiManager->uiRootCanvasRt()->localScale().x;
    // The player's older number has been shifted by 15, measured in canvas units once the scale is
    // divided out, while the newer one stays at 0.
    EXPECT_NEAR(mesh().uvs(1)[3].x / canvasScale, 2 * 5 * 1.5f, 0.01f);
    EXPECT_EQ(mesh().uvs(1)[7].x, 0);

    // An update with no new number must not allocate.
    const Allocations allocations;
    AppFacade::damageNumberManager->CommonUpdate();
    EXPECT_EQ(allocations.count(), 0u);

    // With room for three, the fourth number pushes out the oldest, 1.
    Add(me, 4);
    EXPECT_EQ(Drawn(), "234");
    // Only numbers on the given entity stay visible. Setting the id to 0 brings the others back,
    // and hiding does not discard them either.
    Run("DamageNumberManager.SetBlindEntId(4000000000)");
    EXPECT_EQ(Drawn(), "3");
    Run("DamageNumberManager.SetBlindEntId(0) DamageNumberManager.SetDamageNumberVisible(false)");
    EXPECT_EQ(Drawn(), "");
    Run("DamageNumberManager.SetDamageNumberVisible(true)");
    EXPECT_EQ(Drawn(), "234");
    AppFacade::damageNumberManager->TestDamage();
    EXPECT_EQ(Drawn(), "24123456");
    AppFacade::damageNumberManager->Destroy();
    EXPECT_EQ(Drawn(), "");
}

class MiniMap : public HudTest
{
protected:
    static Ref<UIMiniMapImage> NewIcon(std::string_view sprite)
    {
        const auto icon =
            AppFacade::uiManager
                ->InstantiateItem("GUI/parts/MiniMapIcon.prefab", AppFacade::uiManager->uiRootCanvasRt().Get(), true)
                ->GetComponent<UIMiniMapImage>();
        icon->SetSprite(AppFacade::uiManager->GetAtlasSprite("minimap_atlas", sprite).Get());
        return icon;
    }
    static std::vector<Vector4> Array(const char* name) { return ShaderGlobals::values().GetVectorArray(name); }
};

TEST_ALONE(MiniMap, PacksItsIconsIntoTheShaderArrays)
{
    const auto first = NewIcon("player"), second = NewIcon("villager"), third = NewIcon("player");
    AppFacade::uiMiniMapManager->SetMapOffset(10, 20);
    first->SetEnableRotation(true);
    first->rectTransform().SetPivot({0.5f, 0});
    first->SetRotation(90);
    // The canvas centre is at 960, 540, so the icon goes 100 to the right of it and 50 up.
    const Vector2 place = AppFacade::uiManager->CanvasPositionToWorldPosition({960 + 100, 540 + 50});
    first->SetPosition(place.x, place.y);
    Play(2 * FRAME);

    EXPECT_EQ(first->mesh()->uvs(0)[0].x, 1010);
    EXPECT_EQ(first->mesh()->uvs(0)[2], (Vector4{1011, 1, 0, 0}));
    // The pivot is at the bottom middle of an icon 48 high. A quarter turn swings its centre from
    // 24 above the pivot to 24 left of it, so x loses 24 as well as the map's offset.
    EXPECT_NEAR(Array("ItemPosArray")[0].z, 100 - 10 - 24, 0.01f);
    EXPECT_NEAR(Array("ItemPosArray")[0].w, 50 - 20, 0.01f);
    EXPECT_NEAR(Array("ItemRotArray")[0].y, 500 + 2 / 3.0f, 0.001f);
    // Sizes are packed as width * 1000 + height, so 32048 is 32 by 48. The two player icons share
    // entry 1.
    EXPECT_EQ(Array("QuadSizeArray")[0], (Vector4{0, 32048, 16016, 0}));
    EXPECT_EQ(Array("QuadUvArray")[1], (Vector4{0, 0, 0.5f, 0.75f}));
    // One float holds two items, the even slot plus 100 times the odd one. Slots 2 and 3 show
    // pictures 2 and 1, giving 102, and hiding the third icon leaves 2.
    EXPECT_EQ(Array("ItemUvIndexArray")[0], (Vector4{100, 102, 0, 0}));
    third->SetShowing(false);
    Play(FRAME);
    EXPECT_EQ(Array("ItemUvIndexArray")[0].y, 2);

    UIMiniMapManager::Slots& slots = AppFacade::uiMiniMapManager->itemSlots;
    // The slots up to 239 run out, after which each request gets 0. Three requests fail here, but
    // the message is logged once.
    for (int slot = 4; slot < 243; ++slot) EXPECT_EQ(slots.Take(), slot < 240 ? slot : 0);
    EXPECT_EQ(log.Take("小地图item数量达到最大数量241"), 1);
    // All slots are taken, so the next one can only be the one this icon gives back.
    DestroyNow(&second->gameObject());
    EXPECT_EQ(slots.Take(), 2);

    const auto unseen = GameObject::Create("unseen");  // on a map that stays hidden
    unseen->SetActive(false);
    unseen->AddComponent<UIMiniMapImage>()->SetEnableRotation(true);
    // Its rotation slot must come back even though the object was never active. Slot 1 is still
    // held by the first icon.
    DestroyNow(unseen.Get());
    EXPECT_EQ(AppFacade::uiMiniMapManager->rotationSlots.Take(), 2);
}

TEST_ALONE(MiniMap, KeepsEachPictureWhenOthersComeAndGo)
{
    UIMiniMapManager& manager = *AppFacade::uiMiniMapManager;
    manager.SetEnable(false);
    const auto plain = NewIcon("player");
    manager.SetEnable(true);
    NewIcon("player");
    const Ref<Sprite> bar = AppFacade::uiManager->GetAtlasSprite("toplogo_atlas", "bar");
    NewIcon("player")->SetSprite(bar.Get());
    Play(2 * FRAME);
    EXPECT_GT(plain->mesh()->vertices()[2].x, 1);  // a unit square would be the map's

    const Vector4 player = Array("QuadUvArray")[1];
    manager.ClearAllAssets();  // as on the way to the login, before the textures go
    manager.OnTextureUnloaded(bar->texture);
    NewIcon("villager");
    Play(FRAME);
    // Unloading another atlas must leave the player's entry in place, since icons refer to it by
    // number. The villager then takes entry 2.
    EXPECT_EQ(Array("QuadUvArray")[1], player);
    EXPECT_EQ(Array("QuadSizeArray")[0].z, 16016);

    const auto addMap = [](float fadeOutRatio) {
        const auto object = GameObject::Create("map");
        object->transform().SetParent(AppFacade::uiManager->uiRootCanvasRt().Get(), false);
        const auto map = object->AddComponent<UIMiniMapRawImage>();
        map->fadeOutRatio = fadeOutRatio;
        return map;
    };
    const auto corner = addMap(0.5f), large = addMap(1);
    corner->SetUvRect(0, 0, 0.5f, 0.5f);
    large->SetUvRect(0, 0, 1, 1);
    DestroyNow(&large->gameObject());
    // The rectangle is the same as before but must be written again, because the large map has
    // since replaced it in entry 0. The fade ratio is uploaded squared, 0.5 * 0.5 = 0.25.
    corner->SetUvRect(0, 0, 0.5f, 0.5f);
    Play(FRAME);
    EXPECT_EQ(Array("QuadUvArray")[0], (Vector4{0, 0, 0.5f, 0.5f}));
    EXPECT_EQ(ShaderGlobals::values().GetFloat("sqrFadeOutRatio"), 0.25f);

    const auto folded = GameObject::Create("map");
    folded->SetActive(false);
    // A rectangle set while the map is inactive must count once it is shown. It goes in as corner
    // and size and comes out as two corners: 0.25 + 0.5 = 0.75.
    folded->AddComponent<UIMiniMapRawImage>()->SetUvRect(0.25f, 0, 0.5f, 1);
    folded->SetActive(true);
    addMap(1);  // nobody has aimed it
    Play(FRAME);
    EXPECT_EQ(Array("QuadUvArray")[0], (Vector4{0.25f, 0, 0.75f, 1}));
}
