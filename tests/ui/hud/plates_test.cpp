/*
 * Drives the plates over entities the way the game does, through frames, touches and Lua scripts,
 * then reads back scales, alphas, texts and screen positions. The fixture turns entity ids and
 * paths into visible objects and holds three scenarios, which run once with the default settings
 * and once with the job switch turned on. Most checks follow one pattern: change a state, let a
 * few frames pass, and look at the result, since plates are placed and faded in the frame update.
 * Other tests cover what outlives a plate: pooled pieces, entity registrations, alpha indices and
 * the state left over after a login or a restart.
 */
#include "hud_test.h"

#include "app/const/game_config.h"
#include "app/game_manager.h"
#include "entities/managers/entity_manager.h"
#include "host/device/screen_info.h"
#include "host/physics/primitive_colliders.h"
#include "host/render/device/recording_device.h"
#include "host/render/materials/material.h"
#include "resources/caches/asset_cache_base.h"
#include "resources/caches/instance_pools.h"
#include "resources/resources_manager.h"
#include "support/allocations.h"
#include "support/copy_differences.h"
#include "ui/effects/ui_play_effect.h"
#include "ui/hud/plates/position_jobs.h"
#include "ui/hud/plates/text/head_text_assets.h"

#include <random>

class Plates : public HudTest
{
protected:
    // Call this before the first plate is made, as the tests here do, so that the whole scenario
    // runs with the switch on.
    static void UseJobs()
    {
        AppFacade::gameManager->GetGameConfig(GameConfig::CONFIG_ENABLE_TOPLOGO_ECS);  // only known switches can be changed
        AppFacade::gameManager->UpdateGameConfig(GameConfig::CONFIG_ENABLE_TOPLOGO_ECS, true);
    }
    // The scale tells whether a plate shows: the tests read 0 as hidden and 1 as full size, with
    // smaller values in the distance.
    static float ScaleOf(const Ref<TopLogo>& plate) { return plate->transform().localScale().x; }

    /// The object that takes touches in a node of the entity's interactions; null while that node is hidden.
    static Ref<Transform> Shown(uint32_t entityId, std::string_view path)
    {
        // Several children may bear the same entity id, so a hidden one, or one without the path,
        // is passed over and the search goes on.
        for (Transform* const node : AppFacade::uiManager->toplogoRoot()->transform().children()) {
            if (node->name() == std::to_string(entityId) && node->localScale().x > 0 && node->Find(path)) return node->Find(path);
        }
        return nullptr;
    }

    /// Each text draws into a mesh of its own.
    static std::vector<std::string> Leftovers(const GameObject& used, const GameObject& fresh)
    {
        std::vector<std::string> differences = CopyDifferences::Of(used, fresh);
        std::erase_if(differences, [](const std::string& each) { return each.find("MeshFilter.sharedMesh") != each.npos; });
        return differences;
    }

    // Counts the texts that can really be seen. The world scale includes the scales of the
    // parents, so a text under a node collapsed to zero does not count, even though its own scale
    // and alpha are untouched.
    static ptrdiff_t TimesShown(std::string_view words)
    {
        TextMeshList texts;
        AppFacade::uiManager->toplogoRoot()->Collect(texts, false);
        return std::ranges::count_if(texts, [&](const Ref<HeadTextMesh>& text) {
            return text->text() == words && text->realAlpha() > 0 && text->transform().worldScale().x > 0;
        });
    }

    void StandsOnItsAnchor();
    void OffersInteractions();
    void SurvivesAnyUse();
};

// Follows one plate and its node through camera, resolution, visibility and distance changes. Each
// block leaves its last state to the next, so their order matters.
void Plates::StandsOnItsAnchor()
{
    const Vector3 place = HOME + Vector3{2, 1, 6};
    const auto plate = PlateAt(place);
    const auto info = NewNode("info");
    // A node stays collapsed until it is attached, and the plate below stays at 0 until its first
    // update, so neither flashes up in a wrong place.
    EXPECT_EQ(info->root()->localScale(), Vector3::Zero);
    plate->AttachNode(28, *info, true);
    EXPECT_EQ(ScaleOf(plate), 0);

    AppFacade::cameraManager->SetFPS(-1);
    const Ref<Camera> camera = Manager::CameraManager::worldCamera();
    // Roll and field of view both change where a world point falls on the screen, so the plate has
    // to follow the camera even though its anchor stands still.
    for (const auto [roll, fov] : {std::pair(0.0f, 45.0f), {30, 45}, {30, 70}}) {
        camera->transform().SetPositionAndRotation(HOME + Vector3{0, 3, -2}, Quaternion::Euler(10, 0, roll));
        camera->fieldOfView = fov;
        Play(2 * FRAME);
        EXPECT_LT(ApartOnScreen(plate->transform().position(), place), 1) << roll << " " << fov;
        EXPECT_LT(ApartOnScreen(info->root()->position(), place), 1);
    }
    // Ends with false, which leaves a perspective camera for the distance checks further down.
    for (const bool flat : {true, false}) {
        camera->orthographic = flat;
        Play(2 * FRAME);
        EXPECT_LT(ApartOnScreen(plate->transform().position(), place), 1) << flat;
    }
    for (const auto [width, height] : {std::pair(1300, 500), {700, 700}, {1920, 1080}}) {
        ScreenInfo::SetResolution(width, height, false);
        Play(4 * FRAME);
        EXPECT_LT(ApartOnScreen(plate->transform().position(), place), 1) << width;
        EXPECT_LT(ApartOnScreen(info->root()->position(), place), 1) << width;
    }

    // Both flags collapse the plate on their own, and taking the flag back has to restore the full
    // scale without any other call.
    for (const auto hide : {&TopLogo::SetMissing, &TopLogo::SetOcclusion}) {
        (*plate.*hide)(true);
        Play(2 * FRAME);
        EXPECT_EQ(ScaleOf(plate), 0);
        (*plate.*hide)(false);
        Play(2 * FRAME);
        EXPECT_EQ(ScaleOf(plate), 1);
    }

    // The anchor is more than 6 away from both HOME and the camera, so a reach of 1 hides the
    // plate, while a negative reach sets no limit. The comparison itself gives the expected scale:
    // 0 for 1 and 1 for -1.
    for (const float reach : {1.0f, -1.0f}) {
        plate->SetTopLogoProp(0, false, 0, false, reach, false, false, 0);
        Play(2 * FRAME);
        EXPECT_EQ(ScaleOf(plate), reach < 0) << "nothing else changes";
    }

    // The scale falls from 1 at distance 10 to 0.5 at 60, the alpha from 1 at 20 to 0 at 60. At
    // 39.9 that gives 1 - 0.5 * 29.9 / 50 = 0.701 and 20.1 / 40 = 0.5025, which is uploaded as
    // 0.5.
    TopLogoManager::worldDistances = {10, 0.5f, 20, 0, 60};
    TopLogoManager::SetInCutscene(true);
    TopLogoManager::cutsceneDistances = TopLogoManager::worldDistances;
    // The point is given in the camera's own space, so its depth is exactly 39.9 wherever the
    // loops above left the camera.
    plate->SetFixedPosition(camera->transform().TransformPoint({0, 0, 39.9f}));
    plate->SetPhotographValue(1);
    Play(2 * FRAME);
    EXPECT_NEAR(ScaleOf(plate), 0.701f, 0.001f);
    // This child carries the inverse of the plate's scale, so what hangs under it keeps its size
    // however far away the plate is.
    EXPECT_NEAR(plate->transform().Find("PhotographOffset")->localScale().x, 1 / 0.701f, 0.003f);
    EXPECT_EQ(UploadedAlpha(plate->alphaIndex()), 0.5f);
    // A point behind the camera could still project onto the screen, so the plate has to collapse
    // instead.
    plate->SetFixedPosition(camera->transform().TransformPoint({0, 0, -5}));
    Play(2 * FRAME);
    EXPECT_EQ(ScaleOf(plate), 0);
}

TEST_ALONE(Plates, StandOnTheirAnchors)
{
    StandsOnItsAnchor();
}

TEST_ALONE(Plates, StandOnTheirAnchorsByJobs)
{
    UseJobs();
    StandsOnItsAnchor();
    // Shows that the scenario really ran with the switch on and did not fall back to the other
    // way.
    EXPECT_TRUE(TopLogoManager::enableEcs);
}

TEST_ALONE(Plates, TakeTurnsWithinTheBudgetAndAllocateNothing)
{
    // At most 5 plates are placed in a frame, so the limit has to be set before the plates exist.
    // Twelve new ones then appear as 5, 10 and finally 12.
    TopLogoManager::InitConfig(5, 100);
    std::vector<Ref<TopLogo>> plates;
    for (int i = 0; i < 12; ++i) plates.push_back(PlateAt(HOME + Vector3::Forward * 3));
    // Places are handed out in groups of ten when a plate is made: plates 0 to 9 fill group 0, and
    // plate 10 opens group 1.
    EXPECT_EQ(plates[10]->place(), (PlateSlots::Place{1, 0}));
    for (const int placed : {5, 10, 12}) {
        Play(FRAME);
        EXPECT_EQ(std::ranges::count_if(plates, [](const auto& plate) { return ScaleOf(plate) > 0; }), placed);
    }

    // Repeated calls must count once. Two plates leave and one returns, so 12 - 2 + 1 = 11 remain,
    // and plate 3 comes back in the place that plate 7 gave up first, not in its own.
    plates[7]->OnRecycle(), plates[3]->OnRecycle(), plates[3]->OnRecycle();
    plates[3]->OnGet(), plates[3]->OnGet();
    EXPECT_EQ(plates[3]->place(), (PlateSlots::Place{0, 7}));
    EXPECT_EQ(TopLogoManager::toplogoSet.count(), 11);

    // Moving the camera makes the positions out of date, so the measured update has real work to
    // do.
    Manager::CameraManager::worldCamera()->transform().Translate({1, 0, 0});
    const Allocations allocations;
    AppFacade::toplogoManager->CommonLateUpdate();
    EXPECT_EQ(allocations.count(), 0u);
}

TEST_ALONE(Plates, HideBehindTheGroundAndFullScreenPanels)
{
    // With scene depth off, colliders decide what is hidden. The hill at depth 8 stands between
    // the plate at 4 and the one at 12, so the second collapses. With depth on, the plates keep
    // their scale and the shaders hide them.
    TopLogoManager::SetEnableSceneDepth(false);
    const auto open = PlateAt(HOME + Vector3{0, 1, 4}), buried = PlateAt(HOME + Vector3{0, 1, 12});
    const Ref<GameObject> hill = GameObject::Create("hill");
    hill->layer = 10;
    hill->transform().SetPosition(HOME + Vector3{0, 0, 8});
    hill->AddComponent<BoxCollider>()->SetSize({20, 20, 1});
    Play(0.5);
    EXPECT_GT(ScaleOf(open), 0);
    EXPECT_EQ(ScaleOf(buried), 0);
    TopLogoManager::SetEnableSceneDepth(true);  // now the plates' shaders find out
    Play(2 * FRAME);
    EXPECT_GT(ScaleOf(buried), 0);

    const auto seesPlates = [] { return AppFacade::uiManager->uiCamera()->cullingMask.Contains(27); };
    EXPECT_TRUE(seesPlates());
    // A full-screen panel and HideTopLogo are separate reasons to hide the plates. Closing the
    // panel must not undo the other one, so the layer returns to the camera's mask only after
    // RestoreTopLogo.
    AppFacade::uiManager->OpenFullScreen();
    AppFacade::uiManager->HideTopLogo();
    AppFacade::uiManager->CloseFullScreen();
    EXPECT_FALSE(seesPlates());
    AppFacade::uiManager->RestoreTopLogo();
    EXPECT_TRUE(seesPlates());
    EXPECT_LT(ApartOnScreen(open->transform().position(), HOME + Vector3{0, 1, 4}), 1);
}

TEST_ALONE(Plates, DriveBarsBubblesAndEffects)
{
    // The script creates the player's own plate with its nodes, which the lookups below rely on.
    Run("hud.show()");
    Play(0.2);
    const auto plate = TopLogoManager::GetToplogoByEntityId(AppFacade::me()->id);
    const auto info = Lua<Held<TopLogoNode>>("dz.me.plate.info"), dialog = Lua<Held<TopLogoNode>>("dz.me.plate.dialog");
    const auto lengthOf = [&](int key) { return info->GetTextMesh(key)->transform().localScale().x; };
    plate->SetHp(50, 100, 0, 100);
    // A third is 50 of 150. Measured against the second argument alone, the bar would stand at
    // 0.5.
    EXPECT_FLOAT_EQ(lengthOf(5), 1 / 3.0f);
    // With all values at zero there is nothing to divide by, and the bar has to be empty rather
    // than an invalid number.
    plate->SetHp(0, 0, 0, 0);
    EXPECT_EQ(lengthOf(5), 0);
    info->GetObject(6)->gameObject().SetActive(true);
    plate->SetBuffEnable(true);
    // 5 of 10 seconds are left at the start, so after one more second the bar stands at 4 / 10 =
    // 0.4.
    plate->SetBuffStart("icon", 5, 10);
    plate->StartDialogAlpha(0, 0.5f, 4);  // its steps are far below a hundredth
    Play(1);
    EXPECT_NEAR(lengthOf(8), 0.4f, 0.01f);
    // Eight seconds have passed in all, twice the length of the fade, so the alpha must have
    // reached its end value exactly although each single step was tiny.
    Play(7);
    EXPECT_EQ(UploadedAlpha(dialog->GetTextMesh(100)->alphaIndex()), 0.5f);

    const auto board = NewNode("dialog");
    plate->AttachNode(38, *board, false);
    // A second node under a name that is in use is refused, and the first one stays attached and
    // visible.
    EXPECT_THROW(plate->AttachNode(38, *board, false), std::invalid_argument);
    EXPECT_EQ(board->root()->localScale(), Vector3::One);
    // Scales are not negative here, so a sum of zero means that both nodes are hidden while the
    // new one is attached.
    EXPECT_EQ(info->root()->localScale() + dialog->root()->localScale(), Vector3::Zero);
    plate->DetachNode(38);

    // The array holds a count and then pairs of text key and string index, so this binds key 49 to
    // string 8. The global farm keeps slots from being collected after the chunk ends.
    Run("local slots, access = require('arrays').of {1, 49, 8} farm = slots "
        "Draxen.TopLogos.TopLogoManager.SetToplogoArgAccess(access)");
    board->FindTextMeshs();
    Play(FRAME);
    const auto next = PlateAt(HOME);
    // The plate gets these texts before it goes back to the pool. After OnGet neither the node
    // attached later nor the debug text may still show them.
    next->SetHomeFarmStateInfo("of its former owner", Manager::GameManager::GameTime() + 9);
    next->SetDebugInfo("of its former owner");
    next->OnRecycle();
    next->OnGet();
    next->AttachNode(50, *board, true);
    Play(2 * FRAME);
    EXPECT_NE(board->GetTextMesh(49)->text(), "of its former owner");
    EXPECT_EQ(next->transform().Find("Debug")->gameObject().GetComponent<HeadTextMesh>()->text(), "");
    next->DetachNode(50);
    plate->AttachNode(50, *board, true);
    // 3725.5 seconds are 1 hour, 2 minutes and 5.5 seconds, and the fraction is dropped. The extra
    // half second keeps the text from changing during the check.
    plate->SetHomeFarmStateInfo("ripe in {0}", Manager::GameManager::GameTime() + 3725.5);
    EXPECT_EQ(board->GetTextMesh(49)->text(), "ripe in 01:02:05");

    plate->OnPlayLifetime(1, 7, 0, 1, 0);
    plate->SetPhotographValue(1);
    Play(FRAME);
    // Keeps hold of the first number's material to see later that a following effect releases it:
    // the reference turns false once the material is destroyed.
    const Ref<Material> number = plate->transform().Find("LifetimeOffset")->gameObject().InChildren<Renderer>()->sharedMaterial();
    EXPECT_TRUE(number->GetTexture("_Maintex"));
    // The info node gives way while a number plays and comes back after OnStopLifetime.
    EXPECT_EQ(info->root()->localScale(), Vector3::Zero);
    EXPECT_FLOAT_EQ(plate->transform().Find("PhotographOffset")->localScale().x, 1 / ScaleOf(plate));
    plate->OnPlayLifetimeByPath("Effect/prefabs/ui/toplogo/ef_ui_toplogo_num_1.prefab", 0, 1, 0);
    Play(FRAME);
    EXPECT_FALSE(number);
    plate->ResetAttachInfo();
    const Vector3 start = HOME + Vector3{0, 1, 5}, end = start + Vector3{0.5f, 0, 0};
    // The plate moves while the effect is playing, so the effect has to follow it to the second
    // place, one unit above the anchor, and not stay where it began.
    for (const Vector3 place : {start, end}) plate->SetFixedPosition(place), Play(2 * FRAME);
    EXPECT_LT(ApartOnScreen(plate->transform().Find("LifetimeOffset")->children()[0]->position(), end + Vector3::Up), 1);
    plate->OnStopLifetime();
    Play(FRAME);
    EXPECT_GT(info->root()->localScale().x, 0);

    const Ref<Transform> health = info->GetObject(22), buff = info->GetObject(6);
    // Health is hidden by deactivating its object, the buff by its scale. The buff's active flag
    // therefore stays as it was set, and the scale alone decides whether it comes back.
    plate->SetHpVisible(false);
    EXPECT_FALSE(health->gameObject().activeSelf());
    EXPECT_EQ(buff->localScale(), Vector3::Zero);
    plate->SetHpVisible(true);
    EXPECT_EQ(buff->localScale(), Vector3::One);
    plate->SetBuffEnd();
    EXPECT_EQ(buff->localScale(), Vector3::Zero);
    Run("dz.me.plate.logo:SetDebugInfo('here') dz.me.plate.logo:UpdateHpScale(2, 1, 1)");
    EXPECT_EQ(health->localScale().x, 2);
}

TEST_ALONE(Plates, HideTheirPiecesWhileTheGameAsksForIt)
{
    const auto plate = PlateAt(HOME + Vector3{0, 1, 3});
    const auto info = NewNode("info"), dialog = NewNode("dialog");
    plate->AttachNode(28, *info, true);
    plate->AttachNode(29, *dialog, false);
    plate->StartDialogAlpha(0, 1, 0.01f);
    Play(0.2);
    const auto isShown = [](const Held<TopLogoNode>& node) { return node->root()->localScale().x > 0; };
    // The field hides is the value that makes a switch hide something, because two setters take
    // true for that and two take false. The other fields say which nodes remain visible meanwhile.
    const struct {
        void (*set)(bool);
        bool hides, info, dialog;
    } switches[] = {{&TopLogoManager::SetPlayingQteEvent, true, false, true},
                    {&TopLogoManager::SetInDialogueHide, true, false, true},
                    {&TopLogoManager::SetVisibleInPhotographSetting, false, false, true},
                    {&TopLogoManager::SetVisibleInPhotographCapture, false, true, false}};
    // Each switch is set back before the next one, so each is tested alone. No frame passes in
    // between: these switches act at once, whereas SetVisible below is given frames to work.
    for (const auto& [set, hides, showsInfo, showsDialog] : switches) {
        set(hides);
        EXPECT_EQ(std::pair(isShown(info), isShown(dialog)), std::pair(showsInfo, showsDialog));
        set(!hides);
        EXPECT_TRUE(isShown(info) && isShown(dialog));
    }
    plate->SetVisible(false);
    Play(2 * FRAME);
    EXPECT_FALSE(isShown(info));
    plate->SetVisible(true);
    Play(2 * FRAME);
    EXPECT_TRUE(isShown(info));

    // The node named 32 gives way to a bubble, unlike the one named 28, which was visible together
    // with it above. Detaching the bubble brings it back, and starting a fade without a bubble
    // must not hide it again.
    const auto warning = NewNode("info");
    plate->AttachNode(32, *warning, false);
    EXPECT_FALSE(isShown(warning)) << "a bubble shows";
    plate->DetachNode(29);
    EXPECT_TRUE(isShown(warning));
    plate->StartDialogAlpha(0, 1, 0.01f);
    EXPECT_TRUE(isShown(warning)) << "there is no bubble any more";
}

TEST_ALONE(Plates, StayFaintWhenANodeComesLate)
{
    // The two sets differ in where the fade begins, 20 or 0. At a distance of about 40 that gives
    // (60 - 40) / 40 = 0.5 in the world and (60 - 40) / 60 = 0.33 in a cutscene.
    TopLogoManager::worldDistances = {10, 0.5f, 20, 0, 60};
    TopLogoManager::cutsceneDistances = {10, 0.5f, 0, 0, 60};
    const auto plate = PlateAt(HOME + Vector3{0, 1, 40});
    Play(2 * FRAME);
    const float faint = UploadedAlpha(plate->alphaIndex());
    EXPECT_NEAR(faint, 0.5f, 0.04f);
    // A node that arrives after the plate has faded must take over the current alpha and not bring
    // it back to full.
    plate->AttachNode(28, *NewNode("info"), true);
    Play(2 * FRAME);
    EXPECT_EQ(UploadedAlpha(plate->alphaIndex()), faint);
    for (const bool inCutscene : {true, false}) {  // in which they begin to fade sooner
        TopLogoManager::SetInCutscene(inCutscene);
        Play(2 * FRAME);
        EXPECT_EQ(UploadedAlpha(plate->alphaIndex()) < faint, inCutscene);
    }
    // The fade now begins beyond the plate, so it must be opaque. Neither camera nor plate has
    // moved, so the change of the setting alone has to cause the new upload.
    TopLogoManager::worldDistances.alphaDistance = 50;
    Play(2 * FRAME);
    EXPECT_EQ(UploadedAlpha(plate->alphaIndex()), 1) << "while nothing moves";
}

TEST_ALONE(Plates, StayWithTheirEntityBetweenTwoModels)
{
    Run("hud.show()");
    Play(0.5);
    const auto me = AppFacade::me();
    const auto plate = TopLogoManager::GetToplogoByEntityId(me->id);
    const Ref<Transform> head = me->headNode();
    const Vector3 place = head->position();
    EXPECT_LT(ApartOnScreen(plate->transform().position(), place + Vector3{0, 0.05f, 0}), 1);
    const auto hidden = PlateAt({});
    // No frame runs between attaching to the head and destroying it, so no update can have noted
    // where the head was. Once visible, the plate must still appear there and not at the origin it
    // was made at.
    hidden->AttachNodeTransform(head.Get(), *me);
    hidden->SetVisible(false);
    DestroyNow(&head->gameObject());
    Play(2 * FRAME);
    // Without the head only a rough place near the entity can be expected, hence the wide
    // tolerance. It must hold even after the entity is unregistered.
    EXPECT_LT(ApartOnScreen(plate->transform().position(), place + Vector3{0, 0.05f, 0}), 50);
    AppFacade::entityManager->UnRegister(me->id, me.Get());
    hidden->SetVisible(true);
    Play(2 * FRAME);
    EXPECT_LT(ApartOnScreen(plate->transform().position(), place + Vector3{0, 0.05f, 0}), 50);
    EXPECT_LT(ApartOnScreen(hidden->transform().position(), place), 1);
}

TEST_ALONE(Plates, TakeTheValuesOfTheirElementsInBulk)
{
    const auto node = NewNode("info");
    // Hands over one array from Lua and runs the operation that reads it. The doubled braces give
    // a literal brace, so the values end up inside a Lua table.
    const auto send = [&](std::string_view values, void (TopLogoNode::*operation)()) {
        Run(Format("Draxen.TopLogos.TopLogoManager.SetToplogoArgAccess(require('arrays').lend {{{0}}})", values));
        (node.Get()->*operation)();
    };
    send("2, 1, 3, 13, 5", &TopLogoNode::FindTextMeshs);     // the static strings of the sample: Name, Hp/Progress
    send("2, 22, 4, 27, 6", &TopLogoNode::FindGameObjects);  // Hp, Buff
    Play(FRAME);
    const auto name = node->GetTextMesh(1);
    const RectTransform& hp = *node->GetObject(22)->gameObject().rectTransform();
    // An array starts with its number of entries, here two, each a key followed by red, green and
    // blue. Key 99 belongs to no text and has to be skipped without harming the other entry.
    send("2, 1, 1, 0, 0, 99, 0, 0, 0", &TopLogoNode::RefreshTextMeshsColor);
    send("1, 1, 0, 0, 1, 0.5", &TopLogoNode::RefreshTextMeshsOutlineColor);
    send("1, 1, 7, 8", &TopLogoNode::RefreshTextMeshsPosition);
    send("1, 22, 5, 6, 0", &TopLogoNode::RefreshNodePosition);
    EXPECT_EQ(std::pair(name->color(), name->outlineColor()), std::pair(Color::Red, Color(0, 0, 1, 0.5f)));
    EXPECT_EQ(name->transform().localPosition().XY(), (Vector2{7, 8}));
    EXPECT_EQ(hp.anchoredPosition(), (Vector2{5, 6}));
    send("1, 22, 0", &TopLogoNode::SetGameObjectsActive);
    EXPECT_FALSE(hp.gameObject().activeSelf());

    const auto plate = PlateAt(HOME + Vector3{0, 1, 3});
    plate->AttachNode(31, *node, true);
    node->SetNodeInfo(3);
    EXPECT_EQ(name->gameObject().GetComponent<MeshRenderer>()->sortingOrder, 3);
    // One value drives both parts of the progress display: the fill of text 13 and the right
    // anchor of object 27.
    plate->RefreshCaptureProgressValue(0.25f);
    EXPECT_EQ(node->GetTextMesh(13)->fillAmount(), 0.25f);
    EXPECT_EQ(node->GetObject(27)->gameObject().rectTransform()->anchorMax(), (Vector2{0.25f, 0.5f}));

    plate->DetachNode(31);
    // The fresh object is taken while node still holds its own, so the two differ. After UnLoad
    // the next node gets the used object back, which must then equal the fresh one in spite of the
    // colors, positions and sorting order set above.
    const Ref<GameObject> used = &node->root()->gameObject(), fresh = &NewNode("info")->root()->gameObject();
    node->UnLoad();
    const auto next = NewNode("info");
    Play(FRAME);
    EXPECT_EQ(&next->root()->gameObject(), used);
    EXPECT_EQ(Leftovers(*used, *fresh), std::vector<std::string>());
}

// Being ahead counts before height, and height before distance. In the first two cases the heights
// agree and the nearer point wins, 4.2 against 5.2 and 5.2 against 6.1. Then height 1 beats height
// 3 though it is farther, a point ahead beats a closer one behind, and of two behind the nearer
// wins.
TEST(InteractionRank, PrefersWhatIsAheadLevelAndNear)
{
    const auto beats = [](Vector3 a, Vector3 b) {
        return InteractionRank::CalCompare(a, {}, Vector3::Forward).Beats(InteractionRank::CalCompare(b, {}, Vector3::Forward));
    };
    EXPECT_TRUE(beats({1.0005f, 1, 4}, {1, 1, 5}));
    EXPECT_FALSE(beats({0.5f, 1, 6}, {1, 1, 5}));
    EXPECT_TRUE(beats({0.5f, 1, 9}, {1, 3, 2}));
    EXPECT_TRUE(beats({5, 0, 9}, {0, 0, -1}));
    EXPECT_TRUE(beats({3, 0, -1}, {0, 0, -9}));
}

// Leads one entity through the states Near, Interactive and Far and back, and checks what is
// shown, what a touch picks and what the scripts are told.
void Plates::OffersInteractions()
{
    // The callbacks write to Lua globals, so a check can read the last click and the last entity
    // reported as viewed.
    Run(R"(dz.me.entity.actionClickInteractive = function(entity, id) clicked = entity .. ":" .. id end
           dz.me.entity.actionShowInteractive = function(entity, hidden) viewed, hiddenIds = entity, hidden end)");
    const auto idle = TopLogoManager::GetInstance(TopLogoConst::INTERACTION_ITEM_PATH, true);  // which the plate will take
    const Ref<GameObject> effect = &idle->target->Find("Effect")->gameObject();
    // The object is off while the component is added and its path set, so that the effect is
    // switched on with the path already in place.
    effect->SetActive(false);
    effect->AddComponent<GUIs::UIPlayEffect>()->effectPath = Format(TopLogoConst::PHOTOGRAPH_ITEM_PATH, 1);
    effect->SetActive(true);
    TopLogoManager::ReturnInstance(idle);
    const auto plate = PlateAt(HOME + Vector3{0, 1, 5}, 77);
    plate->SetInteractionConfig(1, 0);
    plate->SetNameTitle("Nell", "miller");
    plate->AddInteractiveInfo(1, 11, 1, false, false, 8, 3, 12, "Talk", true);
    plate->AddInteractiveInfo(2, 12, 2, false, true, 8, 3, 12, "Trade", true);
    // This entry has 1 where the other two have 3. At a distance of about 2 it is therefore out of
    // reach and ends up in the list of hidden ids.
    plate->AddInteractiveInfo(3, 13, 2, false, true, 0, 1, 1, "Hug", true);
    EXPECT_THROW(plate->AddInteractiveInfo(5, 14, 1, false, false, 1, 1, 1, "", true), std::out_of_range);
    // Goes the way of a real touch: from the icon's position to a point on the screen, which the
    // player object then has to match to an icon again.
    const auto touch = [](const Ref<Transform>& icon) {
        return AppFacade::me()->OnClickToplogo(AppFacade::uiManager->uiCamera()->WorldToScreenPoint(icon->position()).XY());
    };

    Play(0.5);
    EXPECT_EQ(plate->interactionState(), InteractionState::Near);
    // The name has three possible places, beside the icon, above several items and beside a single
    // one. A count of exactly 1 shows that the old place is cleared when the state changes.
    EXPECT_EQ(TimesShown("Nell"), 1) << "beside the icon";
    EXPECT_TRUE(touch(Shown(77, "PosOffset/IconArea")));
    // The icon stands for the entity as a whole, so the click reports -1 in place of an item's id.
    EXPECT_EQ(Lua<std::string>("clicked"), "77:-1");
    EXPECT_FALSE(AppFacade::me()->OnClickToplogo({5, 5}));

    plate->SetFixedPosition(HOME + Vector3{0, 1, 2});
    Play(0.5);
    EXPECT_EQ(plate->interactionState(), InteractionState::Interactive);
    EXPECT_EQ(TimesShown("Nell"), 1) << "above two items";
    EXPECT_TRUE(Lua<bool>("viewed == 77 and hiddenIds.Count == 1 and hiddenIds[0] == 13"));
    EXPECT_EQ(plate->GetForceHideIdList(), std::vector{13});
    EXPECT_FALSE(Shown(77, "PosOffset/IconArea"));
    const auto words = Shown(77, "PosOffset/Item2/Text");
    TopLogoManager::SetShowInteractiveName(false);
    EXPECT_EQ(words->localScale(), Vector3::Zero);
    TopLogoManager::SetShowInteractiveName(true);
    EXPECT_EQ(words->localScale(), Vector3::One);
    EXPECT_TRUE(touch(Shown(77, "PosOffset/Item2")));
    EXPECT_EQ(Lua<std::string>("clicked"), "77:12");
    // The remaining item moves up into the first row, so a touch on Item1 must now report 12, not
    // the removed 11.
    plate->RemoveInteractiveInfo(11);
    Play(0.5);
    EXPECT_FALSE(Shown(77, "PosOffset/Item2"));
    EXPECT_EQ(TimesShown("Nell"), 1) << "beside a single one";
    const auto name = Shown(77, "PosOffset/NameArea"), title = name->Find("Title");
    EXPECT_EQ(title->gameObject().GetComponent<HeadTextMesh>()->text(), "miller");
    plate->SetNameTitleVisible(false);
    EXPECT_EQ(name->localScale(), Vector3::Zero);
    plate->SetNameTitleVisible(true);
    EXPECT_EQ(name->localScale(), Vector3::One);
    EXPECT_TRUE(touch(Shown(77, "PosOffset/Item1")));
    EXPECT_EQ(Lua<std::string>("clicked"), "77:12");

    plate->SetFixedPosition(HOME + Vector3{0, 1, 10});
    Play(1);
    EXPECT_EQ(plate->interactionState(), InteractionState::Far);
    EXPECT_EQ(TimesShown("Nell"), 0);
    EXPECT_TRUE(Lua<bool>("viewed == -1 and hiddenIds == nil"));
    EXPECT_FALSE(Shown(77, "PosOffset/Item2"));

    // An entity can end its offer by moving away, here while also occluded, or by being recycled.
    // Both ways must report -1, or the scripts would go on believing that it is viewed.
    for (const bool isLeft : {true, false}) {
        plate->SetFixedPosition(HOME + Vector3{0, 1, 2});
        Play(1);
        EXPECT_EQ(Lua<int>("viewed"), 77);
        plate->SetOcclusion(isLeft);
        isLeft ? plate->SetFixedPosition(HOME + Vector3{0, 1, 10}) : plate->OnRecycle();
        Play(0.5);
        EXPECT_EQ(Lua<int>("viewed"), -1);
        plate->SetOcclusion(false);
    }
    EXPECT_FALSE(plate->GetForceHideIdList());
    EXPECT_FALSE(effect->transform().Child(0)->gameObject().activeSelf()) << "the next plate would show it";
}

TEST_ALONE(Plates, OfferInteractionsThatThePlayerPicksByATouch)
{
    OffersInteractions();
}

TEST_ALONE(Plates, OfferInteractionsByJobsToo)
{
    UseJobs();
    OffersInteractions();
}

TEST_ALONE(Plates, ShowABuffOverEachOwnerOfAPooledPiece)
{
    const auto plate = PlateAt(HOME + Vector3{0, 1, 3});
    // The second round can get the piece that the first one returned. Its buff bar must have an
    // enabled renderer and a material again, although the first owner has already given them up.
    for (const char* owner : {"first", "second"}) {
        const auto info = NewNode("info");
        plate->AttachNode(28, *info, true);
        const Ref<Transform> buff = info->root()->Find("Buff");
        buff->gameObject().SetActive(true);
        Play(3 * FRAME);
        const Ref<MeshRenderer> bar = buff->Find("Progress")->gameObject().GetComponent<MeshRenderer>();
        ASSERT_TRUE(bar) << owner;
        EXPECT_TRUE(bar->enabled() && bar->sharedMaterial()) << owner;
        plate->DetachNode(28);
        info->UnLoad();
    }
}

// Puts 24 plates through random actions, also from inside their own callback, then returns
// everything and checks that pools, counters and registrations are as if nothing had happened.
void Plates::SurvivesAnyUse()
{
    struct User {
        Ref<TopLogo> plate;
        std::map<int, Held<TopLogoNode>> nodes;
    };
    std::vector<User> users(24);
    // Taken before any random use, so these two nodes serve as the model of an untouched one of
    // each kind.
    const Held<TopLogoNode> unused[] = {NewNode("info"), NewNode("dialog")};
    // The fixed seed gives the same numbers in each run, so that a failure can be repeated.
    std::mt19937 random(7);
    const auto below = [&](unsigned limit) { return static_cast<int>(random() % limit); };
    const auto release = [&](User& user, bool destroy) {
        // Emptied before anything is released: releasing can call back into this code, which must
        // then find the slot free and not release the same plate twice.
        const User leaving = std::exchange(user, {});
        if (!leaving.plate) return;
        // Here the plate dies with its nodes still attached, without a detach or recycle. The
        // nodes go back to the pool all the same.
        if (destroy) DestroyNow(&leaving.plate->gameObject());
        for (const auto& [nameId, node] : leaving.nodes) {
            if (!destroy) leaving.plate->DetachNode(nameId);
            TopLogoManager::ReturnTopLogoNode(*node);
        }
        if (!destroy) leaving.plate->OnRecycle(), TopLogoManager::ReturnTopLogoInstance(leaving.plate.Get());
    };
    // Does one random step for one of the users, creating its plate first if there is none. Entity
    // ids are the index plus one, which the callback below reverses.
    const auto act = [&] {
        const int index = below(24), nameId = std::array{28, 29, 32, 37, 38}[static_cast<size_t>(below(5))];
        User& user = users[static_cast<size_t>(index)];
        if (!user.plate)
            user.plate = PlateAt(HOME + Vector3{0, 1, static_cast<float>(below(6))}, static_cast<uint32_t>(index + 1));
        TopLogo& plate = *user.plate;
        // Seven of the ten values pick an action on the plate. The remaining three fall through
        // and toggle a node: detach and return it if the name is in use, else attach a new one.
        switch (below(10)) {
            case 0: return release(user, below(3) == 0);
            case 1: return plate.SetInteractionConfig(below(4), 5);
            case 2: return plate.AddInteractiveInfo(1, below(5), 1 + below(2), false, below(2), 8, 3, 12, "Talk", true);
            case 3: return plate.SetMissing(below(4) == 0);
            case 4: return plate.SetPhotographValue(below(2));
            case 5: return below(2) ? plate.OnStartSocial(plate.socialNode->gameObject()) : plate.OnEndSocial();
            case 6: return below(2) ? plate.OnPlayLifetime(1, 7, 0, 0, 0) : plate.StartDialogAlpha(0, 1, 0.1f);
        }
        if (const auto attached = user.nodes.extract(nameId)) return plate.DetachNode(nameId), attached.mapped()->UnLoad();
        const Held<TopLogoNode> node = user.nodes[nameId] = NewNode(nameId == 29 ? "dialog" : "info");
        plate.AttachNode(nameId, *node, below(2));
        TextMeshList texts;
        node->root()->gameObject().Collect(texts, true);
        HeadTextMesh& text = *texts[static_cast<size_t>(below(texts.size()))];
        // The markup makes the text use an atlas sprite, whose reference count is checked at the
        // end.
        text.SetText(below(2) ? "<#toplogo_atlas/bar>" : "Ann");
        text.SetColor(Color::Red);
        text.gameObject().SetActive(below(2));
    };
    int callbacks = 0;
    AppFacade::me()->actionShowInteractive = [&](int entityId, auto) {
        // Every second report about an entity releases the very plate that is reporting, and each
        // report also triggers another action. This changes the set of plates while it is being
        // updated.
        if (entityId > 0 && ++callbacks % 2) release(users[static_cast<size_t>(entityId - 1)], below(2));
        act();
    };

    for (int frame = 0; frame < 300; ++frame) {
        for (int i = 0; i < 8; ++i) act();
        Play(FRAME);
        std::set<int> groups;
        // Two live plates with the same alpha index would fade each other, so each index may occur
        // once. The count below also finds plates that were lost or remained registered.
        for (const User& user : users) ASSERT_TRUE(!user.plate || groups.insert(user.plate->alphaIndex()).second);
        ASSERT_EQ(std::ssize(groups), TopLogoManager::toplogoSet.count());
    }
    // Makes sure that the release from inside a callback was really exercised.
    EXPECT_GT(callbacks, 10);

    // The callback refers to local variables of this method, so it has to go before they do. It
    // also keeps the releases below from starting new actions.
    AppFacade::me()->actionShowInteractive = nullptr;
    const Ref<Sprite> bar = AppFacade::uiManager->GetAtlasSprite("toplogo_atlas", "bar");
    for (User& user : users) release(user, false);
    std::vector<Held<TopLogoNode>> next;
    // Even positions are info nodes and odd ones dialogs, matching the order in unused, so that
    // each is compared with its own kind.
    for (int i = 0; i < 60; ++i) next.push_back(NewNode(i % 2 ? "dialog" : "info"));
    Play(2 * FRAME);
    for (size_t i = 0; i < next.size(); ++i)
        EXPECT_EQ(Leftovers(next[i]->root()->gameObject(), unused[i % 2]->root()->gameObject()), std::vector<std::string>());
    for (const auto& node : next) node->UnLoad();
    for (const auto& node : unused) node->UnLoad();
    TopLogoManager::ClearTopLogoCache(true);
    Play(FRAME);
    EXPECT_EQ(TopLogoManager::toplogoSet.count(), 0);
    EXPECT_EQ(TopLogoManager::textMeshSet.count(), 0);
    EXPECT_EQ(AlphaTable::Instance().usedCount(), 0);
    EXPECT_EQ(EntityQuery::Of<ToplogoBaseConfig>().count(), 0);
    int spriteUsers = 0;
    // Releasing all texts must also have given back the sprite from their markup. Without a loaded
    // sprite the count stays at 0.
    if (bar) AppFacade::resManager->atlasSpriteCache->TryGetAssetRefCount(bar, spriteUsers);
    EXPECT_EQ(spriteUsers, 0);
    for (uint32_t id = 1; id <= 24; ++id) EXPECT_EQ(TopLogoManager::GetToplogoByEntityId(id).Id(), 0);
}

TEST_ALONE(Plates, LeaveNothingHeldAfterAnyUse)
{
    SurvivesAnyUse();
}

TEST_ALONE(Plates, LeaveNothingHeldAfterAnyUseWithJobs)
{
    UseJobs();
    SurvivesAnyUse();
}

TEST_ALONE(Plates, RunOutOfAlphaIndicesAndKeepAnotherPlatesEntity)
{
    const auto first = PlateAt(HOME, 5), second = PlateAt(HOME);
    // Entity 5 already has a plate, so the second one is refused. Recycling the refused plate must
    // not remove the registration of the first.
    EXPECT_THROW(second->SetTopLogoProp(5, false, 0, false, -1, false, false, 0), std::invalid_argument);
    second->OnRecycle();
    EXPECT_EQ(TopLogoManager::GetToplogoByEntityId(5), first);

    std::vector<AlphaIndex> all;
    // Index 0 means that none was left. One plate still holds an index, so 3198 of the 3199 real
    // ones remain: all[3197] gets the last, and the three requests after it get 0 but log the
    // message once.
    for (int i = 0; i < 3201; ++i) all.push_back(AlphaIndex::NewGroup());
    EXPECT_EQ(all[3197], 3199);
    EXPECT_EQ(all.back(), 0);
    EXPECT_EQ(log.Take("TopLogo下标达到最大数量3200"), 1);
}

TEST_ALONE(Plates, GoBackInARestartAlsoWhenTheirFontHasGone)
{
    const auto node = NewNode("info");
    DestroyNow(HeadTextAssets::Instance().font().Get(), true);
    // Imitates a restart in which the resource manager is already gone when a node is returned. It
    // is put back afterwards because later code needs it.
    const auto resources = std::exchange(AppFacade::resManager, nullptr);
    EXPECT_NO_THROW(node->UnLoad());
    AppFacade::resManager = resources;
}

TEST_ALONE(Plates, AreDrawnAsAtFirstAfterTheLoginAndARestart)
{
    // Runs the same steps after the start, after a return to the login and after a restart, so
    // that whatever one round leaves behind shows up in the next.
    const auto expectDraws = [] {
        Run("hud = require 'game.hud' dz.me:standAt(Vector4(0, 0, -20, 0)) hud.show()");
        Play(1);
        // The offered item and the damage number have to be on screen before the draws are read,
        // as some of the materials below belong to such elements.
        Run("dz.me.plate:offer(1, 1, 'Talk') hud.showDamage(dz.me, 7)");
        RecordingDevice::Get().level = RecordingDevice::Level::Draws;
        Play(0.5);
        for (const char* material : {"UIDefault", "UIMiniMapImage", "UIMiniMapSoftEdge", "NoGoDamageNumberSprite"}) {
            const auto draws =
                RecordingDevice::Get().Draws({.camera = AppFacade::uiManager->uiCamera().Get(), .material = material});
            EXPECT_FALSE(draws.empty()) << material;
        }
        EXPECT_TRUE(Shown(AppFacade::me()->id, "PosOffset/Item1"));
        EXPECT_EQ(TopLogoManager::toplogoSet.count(), 4);
    };
    expectDraws();

    Run("hud.hide()");
    AppFacade::resManager->OnBackToLogin();
    Run("dz.cmd.changeScene(6)");
    ASSERT_TRUE(PlayUntil("dz.me"));
    expectDraws();

    PlateAt(HOME, 99);  // which the scripts forget, as they do the next ones
    // The open panel, the running event and the skill frame are deliberately left set, so the
    // draws after the restart show whether they were reset.
    AppFacade::uiManager->OpenFullScreen();
    TopLogoManager::SetPlayingQteEvent(true);
    Run("Draxen.GUIs.SkillSlot.SetSkillNextCanDoFrame(1000000, 10)");
    Run("Draxen.CommonInterface.ChangeToGameClean()");
    Play(0.5);
    // The old scripts know dz as well. Waiting until hud is unset makes sure that the new Lua
    // state is the one being asked.
    ASSERT_TRUE(PlayUntil("dz and dz.me and not hud"));
    EXPECT_FALSE(TopLogoManager::GetToplogoByEntityId(99));
    expectDraws();
    Run("hud.skill:SetShowNextCanDo(true) hud.skill:SetSkillNf(0, 1, 0, 0)");
    Play(2 * FRAME);
    // The frame number set before the restart must no longer count, or the cooldown display would
    // appear here.
    EXPECT_EQ(Lua<float>("hud.skill.transform:Find('Slot/Scale/CD').localScale.x"), 0);
}
