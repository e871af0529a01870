/*
 * Checks that pictures and effects loaded for panels stay loaded while something uses them and are
 * given back afterwards. The fixture writes small assets, the tests load them through the
 * interface managers, and the outcome is read as reference counts straight from the resource
 * caches. Several tests release or destroy the user between request and arrival, so no frame may
 * pass between those two steps. The last test counts lent render textures instead.
 */
#include "host/object/living_objects.h"
#include "host/render/textures/render_texture.h"
#include "host/render/textures/sprite.h"
#include "host/ui/image.h"
#include "resources/caches/asset_cache_base.h"
#include "support/captured_log.h"
#include "support/loaded_content.h"
#include "support/scoped_manager.h"
#include "ui/effects/ui_play_effect.h"
#include "ui/framework/dynamic_atlas_packer.h"
#include "ui/framework/ui_manager.h"
#include "ui/framework/ui_sprite_atlas_manager.h"
#include "ui/framework/ui_util.h"
#include "ui/widgets/layout/ui_styles.h"

#include <random>
#include <set>

using namespace Draxen;
using Utility::UIUtil;

namespace
{

struct InterfaceAssets : testing::Test, LoadedContent {
    CapturedLog log;
    ScopedManager<Manager::UIManager> ui{AppFacade::uiManager};
    ScopedManager<Manager::UIEffectManager> effects{AppFacade::uiEffectManager};

    InterfaceAssets()
    {
        // The text begins inside the first object and stops inside the last, so Write has to
        // supply the outer braces. The ids that the atlas lists must match the objects below.
        Write("gui/atlas/icons", R"("type": "SpriteAtlas", "sprites": [2, 3], "textures": [4]},
            {"id": 2, "type": "Sprite", "name": "key", "names": ["key"], "atlas": "icons"},
            {"id": 3, "type": "Sprite", "name": "coin", "names": ["coin"], "atlas": "icons"},
            {"id": 4, "type": "Texture2D", "names": ["page"])",
              "GUI/atlas/icons/icons.spriteatlasv2");
        Write("gui/images/posters/sea.png", R"("type": "Texture2D"},
            {"id": 2, "type": "Sprite", "texture": 1, "names": ["GUI/images/posters/sea.png"])",
              "GUI/images/posters/sea.png");
        Write("spark", R"("type": "Template", "objects": [{"id": 2, "name": "spark"}])");
    }
    ~InterfaceAssets() override { Manager::UISpriteAtlasManager::TryResetInstance(); }

    // Asks the sprite cache first, then the prefab and texture caches, and stops at the first that
    // knows the asset. A null or already destroyed asset counts as 0, so callers may pass
    // references whose object has ended.
    int Users(const Ref<Object>& asset) const
    {
        int users = 0;
        if (asset && !res->atlasSpriteCache->TryGetAssetRefCount(asset, users))
            res->prefabCache->TryGetAssetRefCount(asset, users) || res->textureCache->TryGetAssetRefCount(asset, users);
        return users;
    }
    Ref<GameObject> AddUser()
    {
        const Ref<GameObject> user = GameObject::Create("user");
        user->transform().SetParent(&holder->transform());
        return user;
    }
};

}

// A random walk over three panels and two pictures, compared with a simple model: the set of
// panels per picture. The expected count is 1 as long as that set isn't empty, however many panels
// or loads there were. The fixed seed makes a failure repeatable.
TEST_F(InterfaceAssets, APictureStaysExactlyWhileAPanelUsesIt)
{
    std::mt19937 random(3);
    std::map<std::string, std::set<int>> owners;
    std::map<std::string, Ref<Sprite>> sprites;
    for (int round = 0; round < 200; ++round) {
        const int panel = static_cast<int>(random() % 3);
        const std::string name = random() % 2 ? "key" : "coin";
        if (random() % 2) {
            // Both spellings of the atlas must lead to the same cache entry, or the count would
            // split.
            sprites[name] = UIUtil::GetAtlasSprite(panel, name, random() % 2 ? "icons" : "ICONS");
            ASSERT_TRUE(sprites[name]->texture) << round;
            owners[name].insert(panel);
        } else {
            ui->RemoveAssetRef(panel);
            for (auto& [_, panels] : owners) panels.erase(panel);
        }
        Frames(static_cast<int>(random() % 2));
        for (const auto& [used, panels] : owners) ASSERT_EQ(Users(sprites[used]), panels.empty() ? 0 : 1) << round;
    }
}

// The reference is added before anything is loaded, and both requests are made before a frame
// passes, so they overlap. Ownership belongs to the path and the owner, not to a load: one removal
// brings the count from 1 to 0, although two callbacks got the sprite and the path is spelt
// differently.
TEST_F(InterfaceAssets, TwoLoadsOfOnePictureCountOnce)
{
    std::vector<Ref<Sprite>> loaded;
    ui->AddAssetRef("GUI/atlas/icons/key", 1);
    for (int i = 0; i < 2; ++i)
        EXPECT_NE(ui->GetAtlasSpriteAsync("icons", "key", [&](Ref<Sprite> s) { loaded.push_back(s); }), 0);
    Frames(20);
    ASSERT_EQ(loaded.size(), 2u);
    EXPECT_EQ(Users(loaded[0]), 1);
    ui->RemoveAssetRef("gui/atlas/icons/KEY", 1);
    EXPECT_EQ(Users(loaded[0]), 0);
}

TEST_F(InterfaceAssets, APictureThatItsPanelsDontLiveToSeeIsUnloaded)
{
    constexpr std::string_view Path = "GUI/atlas/icons/key";
    // Owners 1 and 2 both leave before the picture arrives, so it is dropped. Owner 1 leaves but 2
    // joins in time, so it stays. With no owner named at all it stays too, as there was nobody to
    // leave.
    const struct {
        std::vector<int> before, after;  // owners
        int users;
    } cases[] = {{{1, 2}, {}, 0}, {{1}, {2}, 1}, {{}, {}, 1}};
    for (const auto& [before, after, users] : cases) {
        Ref<Sprite> loaded;
        for (const int owner : before) ui->AddAssetRef(Path, owner);
        ui->GetAtlasSpriteAsync("icons", "key", [&](Ref<Sprite> sprite) { loaded = sprite; });
        for (const int owner : before) ui->RemoveAssetRef(owner);
        for (const int owner : after) ui->AddAssetRef(Path, owner);
        Frames(20);
        EXPECT_EQ(Users(loaded), users);
        ui->RemoveAsset(Path);
    }
}

TEST_F(InterfaceAssets, AStyleLetsGoOfItsPicturesWithItsElement)
{
    const Ref<GameObject> element = AddUser();
    const Ref<Image> icon = element->AddComponent<Image>();
    const auto states = element->AddComponent<UIStyleController>();
    const auto style = element->AddComponent<UIStyleImage>();
    states->styleItemList = {style.Get()};
    style->InitConfig(states.Get());
    style->configs = {{"icons", "key", true}, {"icons", "coin", true}};
    std::vector<Ref<Object>> shown;
    // States count from 1, so these two show the first and the second config.
    for (const int state : {1, 2}) {
        states->UpdateTargetState(state);
        shown.push_back(icon->sprite());
    }
    const Ref<GameObject> poster = AddUser();
    // As a child of the element the poster ends with it. It is inactive before its components are
    // added, so its release can't depend on its having been shown.
    poster->transform().SetParent(&element->transform());
    poster->SetActive(false);  // nobody opens its page
    poster->AddComponent<RawImage>();
    const auto posterStyle = poster->AddComponent<UIStyleImage>();
    posterStyle->InitConfig(states.Get());
    posterStyle->configs = {{}, {"posters", "sea"}};
    states->styleItemList = {posterStyle.Get()};
    states->UpdateAllItemState(true);
    const Ref<Object> sea = posterStyle->GetCurPic();
    EXPECT_EQ(Users(sea), 1);
    ASSERT_TRUE(UIUtil::GetImageSprite(posterStyle->Id(), "sea", "posters"));  // as a sprite too
    // The counts are read before the destruction in each pass: 1 while the element lives, 0 once
    // it has ended. The second pass repeats the destruction on an element that is already gone.
    for (const int users : {1, 0}) {
        for (const Ref<Object>& picture : shown) EXPECT_EQ(Users(picture), users);
        DestroyNow(element.Get());
        FreeEnded();
    }
    EXPECT_EQ(Users(sea), 0);
    EXPECT_EQ(log.Count(LogType::Error, ""), 0);
}

TEST_F(InterfaceAssets, AnItemWhoseParentHasGoneIsNotMade)
{
    const Ref<GameObject> panel = AddUser();
    // The optional tells a callback that never came from one that came with a null item; the
    // latter is wanted.
    std::optional<Ref<GameObject>> item;
    ui->InstantiateItemAsync("spark", &panel->transform(), [&](Ref<GameObject> made) { item = made; }, true);
    DestroyNow(panel.Get());
    Frames(20);
    EXPECT_TRUE(item && !*item);
    EXPECT_FALSE(GameObject::Find("spark"));
}

TEST_F(InterfaceAssets, AnEffectMovesBetweenItsUsersAndGoesWithTheLast)
{
    std::vector<Ref<GUIs::UIPlayEffect>> users;
    for (const bool reuse : {true, true, false}) {
        const Ref<GameObject> user = AddUser();
        // Kept inactive until the path and the reuse flag are set, so that the component doesn't
        // wake without them.
        user->SetActive(false);
        users.push_back(user->AddComponent<GUIs::UIPlayEffect>());
        users.back()->effectPath = "spark", users.back()->reuse = reuse;
        user->SetActive(true);
    }
    // Playing and stopping before the load arrives must still leave an instance, switched off. The
    // first user stops without having played and gets none.
    users[2]->Play(true), users[2]->Play(false);
    users[0]->Play(false);
    Frames(20);
    EXPECT_EQ(users[0]->transform().childCount(), 0);
    EXPECT_FALSE(users[2]->transform().Child(0)->gameObject().activeSelf());

    users[0]->Play(true), users[1]->Play(true);
    EXPECT_EQ(users[0]->transform().childCount(), 0);
    const Ref<Transform> shared = users[1]->transform().Child(0);
    const Ref<GameObject> asset = res->LoadUIAsset<GameObject>("spark", {}, false);
    for (const auto& user : users) {
        // One reference is the effect's and one comes from the load above. The 2 must hold before
        // each of the three destructions, since a user is still left, and fall to 1 only after the
        // last.
        EXPECT_EQ(Users(asset), 2);  // with this test
        DestroyNow(user.Get());
    }
    Frames(2);
    EXPECT_FALSE(shared);
    EXPECT_EQ(Users(asset), 1);
}

TEST_F(InterfaceAssets, AnEffectPlayedTwiceWhileItLoadsHasOneInstance)
{
    const Ref<GameObject> first = AddUser(), second = AddUser();
    int played = 0;
    effects->AddEffectRef("spark");
    for (const Ref<GameObject>& user : {first, second})
        effects->PlayUIEffectAsync("spark", &user->transform(), true, [&] { ++played; });
    Frames(20);
    EXPECT_EQ(played, 2);
    EXPECT_EQ(first->transform().childCount(), 0);
    EXPECT_EQ(second->transform().childCount(), 1);
    effects->RemoveEffectRef("spark");
    Frames(2);
    EXPECT_EQ(second->transform().childCount(), 0);
}

TEST_F(InterfaceAssets, AnEffectThatItsUserDoesntLiveToSeeIsUnloaded)
{
    const Ref<GameObject> panel = AddUser();
    bool hasArrived = false;
    effects->AddEffectRef("spark");
    effects->PlayUIEffectAsync("spark", &panel->transform(), true, [&] { hasArrived = true; });
    // Released under another spelling while the load is pending: the callback still comes, but no
    // object of that name may live on. Comparing the start of the name also catches names with
    // something appended.
    effects->RemoveEffectRef("SPARK");
    Frames(20);
    EXPECT_TRUE(hasArrived);
    for (const Ref<Object>& object : LivingObjects())
        EXPECT_FALSE(object.As<GameObject>() && object->GetName().starts_with("spark"));
}

TEST_F(InterfaceAssets, AButtonThatClosesWhileItsEffectLoadsTakesNothingFromTheNext)
{
    std::vector<Ref<GameObject>> buttons;
    for (int i = 0; i < 3; ++i) {
        const Ref<GameObject> button = buttons.emplace_back(AddUser());
        button->SetActive(false);
        const auto effect = button->AddComponent<GUIs::UIPlayEffect>();
        effect->effectPath = "spark", effect->reuse = false, effect->instantiateNow = true;
        button->SetActive(true);
    }
    // One of these requests was made before the survivor's and one after it, so a release charged
    // to the wrong button would show from either side.
    DestroyNow(buttons[0].Get());
    DestroyNow(buttons[2].Get());
    Frames(20);
    EXPECT_EQ(buttons[1]->transform().childCount(), 1);
    const Ref<GameObject> asset = res->LoadUIAsset<GameObject>("spark", {}, false);
    EXPECT_EQ(Users(asset), 2);  // with this test
    DestroyNow(buttons[1].Get());
    Frames(2);
    EXPECT_EQ(Users(asset), 1);
    EXPECT_EQ(log.Count(LogType::Error, ""), 0);
}

TEST_F(InterfaceAssets, ThePackerAddsPagesAndGivesThemBack)
{
    const int lent = RenderTexture::lentCount();
    const Held<DynamicAtlasPacker> packer = ui->GetPackerByName("bag");
    const Ref<RawImage> image = AddUser()->AddComponent<RawImage>();
    // The uv values show a page side of 512. 600 doesn't fit and gets no page. 64 takes the top
    // left: 64 / 512 = 0.125 wide, starting at 1 - 0.125 = 0.875. 512 needs a second page to
    // itself. 128 goes back to the first, at x = 64 + 2 pixels of gap = 66.
    const struct {
        int side, pages;
        Rect uv;
    } pictures[] = {{600, 0, {0, 0, 1, 1}},
                    {64, 1, {0, 0.875f, 0.125f, 0.125f}},
                    {512, 2, {0, 0, 1, 1}},
                    {128, 2, {66 / 512.0f, 0.75f, 0.25f, 0.25f}}};
    for (const auto& [side, pages, uv] : pictures) {
        const Ref<Texture2D> texture = New<Texture2D>(side, side);
        packer->AddSprite(std::to_string(side), Sprite(texture.Get(), {}));
        packer->SetRawImage(std::to_string(side), *image);
        EXPECT_EQ(RenderTexture::lentCount() - lent, pages);
        EXPECT_EQ(image->uvRect(), uv);
        EXPECT_FALSE(RenderTexture::active());
        DestroyNow(texture.Get());
    }
    EXPECT_EQ(log.Count(LogType::Error, "图片600"), 2);
    ui->DeletePackerByName("bag");
    EXPECT_EQ(RenderTexture::lentCount(), lent);
}
