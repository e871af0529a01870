/*
 * Plays clue puzzles on a tablet model with simulated fingers and checks what the handler reports
 * and how the model, its pieces and its paint mask react. Open builds the panel, shows the model,
 * registers the callbacks and the clue, and then calls Init; modes beyond painting also load a
 * piece. The callbacks write to picks and report, so the tests play the part of the scripts and
 * answer a drag with OnFinishRotateDrag or OnFinishMoveDrag.
 */
#include "activities/puzzle/climb_tower_avatar_handler.h"
#include "activities/puzzle/model_puzzle_painter.h"
#include "activities/puzzle/puzzle_avatar_hanlder.h"
#include "character/model/skeleton_view.h"
#include "host/device/device_input.h"
#include "host/render/materials/material.h"
#include "host/render/renderer.h"
#include "host/render/textures/texture.h"
#include "support/model_test.h"
#include "ui/avatar/ui_multi_avatar.h"
#include "ui/framework/ui_manager.h"
#include "ui/hud/controls/touch_pan.h"

using namespace Draxen;
using namespace Draxen::GUIs;
using enum PuzzleClueInfo::Mode;
using ViewMode = PuzzleAvatarHanlder::ViewMode;

/// The sample's tablet in the middle of the screen, with one clue.
class CluePuzzle : public ModelTest
{
protected:
    static constexpr int Tablet = 60001, Shard = 60002, Id = 7;
    static constexpr Vector2 Middle{960, 540}, Beside{1280, 540};

    void Open(int mode, const char* bone)
    {
        panel = Lua<Ref<GameObject>>(R"(Draxen.AppFacade.uiManager:InstantiateItem("GUI/prefabs/Puzzle.prefab",
            Draxen.AppFacade.uiManager.uiRootCanvas.transform, true))");
        puzzle = panel->GetComponent<PuzzleAvatarHanlder>();
        avatar = panel->InChildren<UIMultiAvatar>();
        icon = panel->transform().Find("Icon");
        avatar->rectTransform().SetPivot({0, 0.5f});  // it hangs on the side of its panel
        // The view is 1280 wide and its left edge lies 640 left of the middle, so it spans x from
        // 320 to 1600.
        avatar->rectTransform().SetAnchoredPosition({-640, 0});
        avatar->CreateRenderTexture(1280, 720, false);
        avatar->EnableSpecialCameraData(true, 0, 0, 4, 0, 180, 0);
        avatar->Show(Whole(Tablet).Get());
        Play(0.5);
        // Another id doesn't count, so a pick of the second clue that a split adds can't pass for
        // one of the first.
        puzzle->actionPickClue = puzzle->actionPickSubModel = [this](int id) { picks += id == Id; };
        puzzle->actionCheckPosition = puzzle->actionCheckRotation =
            puzzle->actionCheckRotation2D = [this](int, Vector3 v) { report = v; };
        puzzle->AddClue(bone, true, 60, Id, mode, icon.Get(), 0, 0);
        if (mode == ClueModeSplit) puzzle->AddClue(bone, true, 60, Id + 1, mode, icon.Get(), 1, 0);
        puzzle->Init(*avatar, *panel->InChildren<TouchPan>(), 4, {0.5f, 0.5f}, 1);
        if (mode > ClueModePaint) {
            puzzle->SetSubModelViewInfo(0, Whole(Shard).Get());
            Play(0.5);
            puzzle->InitSubModels(Id);
            // 0.75 of the view's width is 320 + 960 = 1280 and half its height is at 540, so the
            // piece appears at Beside, where the tests touch it.
            if (mode < ClueModeSplit) puzzle->SetSubModelRelativePos(0, {0.75f, 0.5f});
        }
        Play(1);
    }

    Vector2 CluePlace() const { return Middle + puzzle->ConvertCluePosToLocal(Id).XY(); }
    // Joining shows in the hierarchy: the piece then hangs under the tablet's skeleton root and
    // turns along with it.
    bool IsJoined() const { return avatar->subModels[0]->parent() == avatar->modelView()->skeletonView->skeletonRoot.Get(); }
    Material& dust() const
    {
        return *avatar->modelView()->skeletonView->GetBone("Tablet")->gameObject().GetComponent<Renderer>()->sharedMaterial();
    }

    Ref<GameObject> panel;
    Ref<PuzzleAvatarHanlder> puzzle;
    Ref<UIMultiAvatar> avatar;
    Ref<Transform> icon;
    int picks = 0;
    std::optional<Vector3> report;
};

TEST_ALONE(CluePuzzle, AClueIsFoundWhileItFacesThePlayer)
{
    Open(ClueModeClick, "Seal");
    EXPECT_GT(icon->localPosition().y, 50);
    InputDriver::Tap(Middle);
    EXPECT_EQ(picks, 0);
    InputDriver::Tap(CluePlace());
    EXPECT_EQ(picks, 1);

    const auto tower = Make<ClimbTowerAvatarHandler>();
    tower->Init(avatar.Get());
    EXPECT_EQ(tower->PickNode(CluePlace().x, CluePlace().y), "Seal");
    EXPECT_EQ(tower->PickNode(Beside.x, Beside.y), std::nullopt);
    Transform& seal = *tower->GetLevelNode("Seal");
    // On layer 0 the node can't be picked, though it hasn't moved. SetLevelNodesLayer, given the
    // parent's name, makes it pickable again.
    seal.gameObject().layer = 0;
    EXPECT_EQ(tower->PickNode(CluePlace().x, CluePlace().y), std::nullopt);
    tower->SetLevelNodesLayer(seal.parent()->name());
    EXPECT_EQ(tower->PickNode(CluePlace().x, CluePlace().y), "Seal");

    // The order matters: the clue is open after the second round, which the tap below needs.
    for (const bool isOpen : {false, true}) {
        puzzle->UpdateClueInteractableInfo(Id, isOpen);
        puzzle->ForceUpdateVisibleInfo();
        EXPECT_EQ(icon->gameObject().activeSelf(), isOpen);
    }
    InputDriver::Tap(CluePlace());
    EXPECT_EQ(picks, 2);

    // The drag turns the clue away from the player, which hides its icon. Focusing has to turn the
    // model back, and the far view then shows the icon again.
    InputDriver::Drag(Middle, {150, 0}, 10);
    EXPECT_FALSE(icon->gameObject().activeSelf());
    puzzle->FocusOnClue(Id, 2, 0);
    EXPECT_EQ(Lua<ViewMode>(
                  "Host.GameObject.Find('Avatar').transform.parent.gameObject:GetComponent('PuzzleAvatarHanlder').CurrentMode"),
              ViewMode::Near);
    EXPECT_EQ(avatar->model()->rotation(), Quaternion::Identity);
    puzzle->TransitToFarView(0.2f);
    // Longer than the transition of 0.2 seconds, so that it has ended when the icon is checked.
    Play(0.3);
    EXPECT_TRUE(icon->gameObject().activeSelf());

    InputDriver::Drag(Middle, {150, 0}, 10);
    puzzle->ResetFarViewRotate();
    EXPECT_EQ(avatar->model()->localRotation(), Quaternion::Identity);
    EXPECT_TRUE(icon->gameObject().activeSelf());
}

TEST_ALONE(CluePuzzle, AllFivePointsMustBePaintedAndClosingStopsTheFade)
{
    Open(ClueModePaint, "Inscription");
    puzzle->FocusOnClue(Id, 2, 0.2f);
    Play(1);
    for (const Vector2 corner : {Vector2{-95, 95}, {95, 95}, {-95, -95}}) InputDriver::Tap(Middle + corner);
    // After three corners and this tap near the centre, the lower right corner is still bare: the
    // mask reads 1 at (60, 60) and 0 at (60, 3). So the clue isn't found yet.
    InputDriver::Tap(Middle + Vector2{-20, 20});
    const PixelImage& mask = *dust().GetTexture("_MaskTex")->Pixels();
    EXPECT_EQ(mask.Get(60, 60).r, 1);
    EXPECT_EQ(mask.Get(60, 3).r, 0);
    EXPECT_EQ(picks, 0);

    InputDriver::Drag(Middle, {95, -95});
    EXPECT_EQ(picks, 1);
    // Enough for the fade to begin but not to end. The alpha must then lie strictly between 0 and
    // 1, or the comparison after closing would prove nothing.
    Play(0.1);
    puzzle->OnClose();
    const float alpha = dust().GetFloat("_MaskAlpha");
    puzzle->FinishPaintDirectly();  // it is already
    Play(1);
    EXPECT_TRUE(alpha > 0 && alpha < 1) << alpha;
    EXPECT_EQ(dust().GetFloat("_MaskAlpha"), alpha);

    puzzle->TransitToFarView(1);
    Play(0.2);
    // The handler dies 0.2 seconds into a transition of one second. The model must stay where it
    // was, with nothing left that moves it.
    DestroyNow(puzzle.Get());
    const Vector3 stopped = avatar->model()->position();
    Play(1);
    EXPECT_EQ(avatar->model()->position(), stopped);
}

TEST_ALONE(CluePuzzle, TheNextPuzzleOnTheModelBeginsWithAStrokeOfItsOwn)
{
    Open(ClueModePaint, "Inscription");
    puzzle->FocusOnClue(Id, 2, 0);
    InputDriver::Drag(Middle + Vector2{-95, 95}, {20, 0});
    DestroyNow(puzzle.Get());
    puzzle = panel->AddComponent<PuzzleAvatarHanlder>();
    puzzle->AddClue("Inscription", true, 60, Id, ClueModePaint, icon.Get(), 0, 0);
    puzzle->Init(*avatar, *panel->InChildren<TouchPan>(), 4, {0.5f, 0.5f}, 1);
    puzzle->FocusOnClue(Id, 2, 0);
    // The former stroke ended at (-75, 95) and this tap is at (95, -95). If the new handler went
    // on from the old point, the line would cross the middle of the mask, which is expected to be
    // bare.
    InputDriver::Tap(Middle + Vector2{95, -95});
    const PixelImage& mask = *dust().GetTexture("_MaskTex")->Pixels();
    EXPECT_EQ(mask.Get(60, 3).r, 1);
    EXPECT_EQ(mask.Get(32, 32).r, 0);
}

TEST_ALONE(CluePuzzle, APieceIsTwistedWithTheFinger)
{
    Open(ClueModeRotationCombine2d, "");
    panel->InChildren<TouchPan>()->gameObject().rectTransform()->SetSizeDelta({-400, 0});
    InputDriver::TouchDown(0, {60, 540});  // a thumb rests beside it
    Play(0.1);
    // The finger goes from (20, -20) to (20, 20) around the piece in eight steps of 5 pixels, at
    // most a quarter turn. It is reported as an angle below 360, hence the range from 270 to 350.
    InputDriver::TouchDown(1, Beside + Vector2{20, -20});
    for (int step = 0; step < 8; ++step) {
        Play(FRAME);
        InputDriver::TouchMove(1, {0, 5});
    }
    InputDriver::TouchUp(1);
    Play(0.1);
    ASSERT_TRUE(report);
    EXPECT_TRUE(report->z > 270 && report->z < 350) << report->z;
    puzzle->OnFinishRotateDrag(true);
    EXPECT_TRUE(IsJoined());
}

TEST_ALONE(CluePuzzle, APieceIsTurnedOnceItIsTapped)
{
    Open(ClueModeRotationCombine3d, "");
    InputDriver::Drag(Middle, {60, 0});
    EXPECT_FALSE(report);
    // The tap selects the piece. Afterwards the same drag in the middle turns it, although the
    // finger isn't on it; before, nothing was reported.
    InputDriver::Tap(Beside);
    InputDriver::Drag(Middle, {60, 0});
    ASSERT_TRUE(report);
    EXPECT_TRUE(report->y > 180 && report->y < 350) << report->y;
    puzzle->OnFinishRotateDrag(false);
    EXPECT_FALSE(IsJoined());

    EXPECT_EQ(puzzle->GetSubModelViewInfo(0)->modelId, Shard);
    puzzle->SetSubModelRotation(0, {0, 90, 0});
    // A scale other than one, so that the check below shows that joining resets it.
    puzzle->SetSubModelScale(0, 2);
    EXPECT_LT(Vector3::Distance(avatar->subModels[0]->forward(), Vector3::Right), 0.001f);
    puzzle->FinishCombineDirectly();
    EXPECT_TRUE(IsJoined());
    EXPECT_EQ(avatar->subModels[0]->localScale(), Vector3::One);
    const Vector3 joined = avatar->subModels[0]->localPosition();
    // The local position is compared, because in the world a joined piece moves along with the
    // tablet.
    InputDriver::Drag(Middle, {60, 0});
    EXPECT_EQ(avatar->subModels[0]->localPosition(), joined) << "the whole model turns";
}

TEST_ALONE(CluePuzzle, AMovedPieceReturnsOrJoins)
{
    Open(ClueModeMoveCombine, "Inscription");
    puzzle->StartMoveCombine(Id);
    const Vector3 before = avatar->subModels[0]->position();

    GameObject& pan = panel->InChildren<TouchPan>()->gameObject();
    InputDriver::TouchDown(0, Beside);
    Play(0.1);
    for (int step = 0; step < 5; ++step) {
        InputDriver::TouchMove(0, {0, 10});
        Play(FRAME);
    }
    EXPECT_NE(avatar->subModels[0]->position(), before);
    // Hiding the touch area must end the drag by itself, with the finger still down. The report is
    // then cleared, so that the next check can't be met by the old one.
    pan.SetActive(false);
    EXPECT_TRUE(report) << "the drag ended there";
    report.reset();
    InputDriver::TouchUp(0);
    Play(0.1);
    pan.SetActive(true);
    InputDriver::Drag(Middle, {60, 0});
    EXPECT_FALSE(report) << "the piece isn't under this finger";
    puzzle->OnFinishMoveDrag(false);
    Play(1);

    InputDriver::Drag(Beside, {0, 200}, 20);
    ASSERT_TRUE(report);
    EXPECT_GT(report->y, 0.8);
    puzzle->OnFinishMoveDrag(false);
    // Checked without a frame in between: a refused piece is back at once.
    EXPECT_EQ(avatar->subModels[0]->position(), before);

    Play(1);
    InputDriver::Drag(Beside, Middle - Beside, 40);
    // The report is small where the piece belongs: over 0.8 after 200 pixels upwards, under 0.3
    // once it has been brought to the middle.
    EXPECT_LT(report->Length(), 0.3);
    puzzle->OnFinishMoveDrag(true);
    EXPECT_TRUE(IsJoined());

    // Starting and finishing once more on a joined piece must leave it joined and the model free
    // to turn.
    puzzle->StartMoveCombine(Id);
    puzzle->FinishCombineDirectly();
    const Quaternion facing = avatar->model()->rotation();
    InputDriver::Drag(Middle, {60, 0});
    EXPECT_NE(avatar->model()->rotation(), facing) << "the whole model turns";
}

TEST_ALONE(CluePuzzle, ItsPanelMayBeHiddenAndClosedWhileAPieceIsMoved)
{
    Open(ClueModeMoveCombine, "Inscription");
    puzzle->StartMoveCombine(Id);
    const auto move = [] {
        InputDriver::TouchDown(0, Beside);
        Play(0.1);
        InputDriver::TouchMove(0, {0, 30});
        Play(0.1);
    };
    move();
    panel->SetActive(false);
    EXPECT_TRUE(report) << "the scripts wait for it";
    InputDriver::TouchUp(0);
    Play(0.1);
    panel->SetActive(true);
    puzzle->OnFinishMoveDrag(false);
    Play(0.1);
    move();
    // The panel goes while the finger is still down on its piece. Nothing is checked afterwards;
    // the test is that this doesn't crash.
    DestroyNow(panel.Get());
}

TEST_ALONE(CluePuzzle, APieceIsSplitOffByATap)
{
    Open(ClueModeSplit, "");
    EXPECT_TRUE(IsJoined());
    InputDriver::Tap(Middle);
    EXPECT_EQ(picks, 0);
    puzzle->StartSplit(Id);
    // Finishes the split from within the handler's own callback, as a script may do, so the
    // handler must bear the change while it is still calling.
    puzzle->actionPickSubModel = [this](int) { ++picks, puzzle->OnSplitFinish(); };
    InputDriver::Tap(Middle);
    EXPECT_EQ(picks, 1);
    EXPECT_TRUE(avatar->modelsTrans->Find("Shard"));

    // The piece that was split off belongs to slot 0. Filling slot 1 must leave it in place, while
    // filling slot 0 below removes it.
    puzzle->SetSubModelViewInfo(1, Whole(Shard).Get());  // the next clue's
    Play(0.5);
    EXPECT_TRUE(avatar->modelsTrans->Find("Shard"));
    for (const int model : {Shard, Tablet, Shard}) {  // the slot is used again
        puzzle->SetSubModelViewInfo(0, Whole(model).Get());
        Play(0.5);
        EXPECT_FALSE(avatar->modelsTrans->Find("Shard")) << model;
    }
    panel->SetActive(false);  // another one may cover it when the model has come
    puzzle->InitSubModels(Id);
}
