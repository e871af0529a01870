#pragma once

#include "app/base_manager.h"
#include "core/containers/ordered_map.h"
#include "entities/names.h"
#include "host/physics/ray_hit.h"
#include "host/scene/routine.h"

namespace Draxen::GUIs
{

class ModelPuzzlePainter;
class TouchPan;
class UIMultiAvatar;

/// One clue of a puzzle: a bone of the main model, a loose piece, or both.
struct PuzzleClueInfo {
    enum Mode : int {
        ClueModeClick = 1,
        ClueModePaint,
        ClueModeRotationCombine2d,
        ClueModeRotationCombine3d,
        ClueModeMoveCombine,
        ClueModeSplit,
        ClueModeChange,
    };

    int clueId = 0;
    int clueMode = ClueModeClick;
    std::string nodeName;      // empty without a bone
    bool interactable = true;  // until it is solved
    float visibleAngle = 0;    // degrees by which the bone may face away from the camera
    Ref<Transform> searchIcon;
    int subModelIndex = 0;  // the avatar's slot that shows its piece
    float outlineOffset = 0.04f;

    Ref<Transform> transform;          // the bone
    Ref<Collider> collider;            // on it or below
    Ref<Transform> subModelTransform;  // the mesh of its piece

    void InitInteractable();
    void SetInteractable(bool value);
};

/// A puzzle on a model that the interface shows. The player turns the model, taps its clues, paints a part of it, and turns,
/// moves or splits off its pieces. But for the painting it judges nothing: it reports to the scripts, and they answer.
/// The order is `AddClue` for each clue, `Init`, and `InitSubModels` for each piece once that is loaded.
class PuzzleAvatarHanlder : public DZ::Core::DZBehaviour
{
public:
    enum class ViewMode : int { Far, Near, Transition };

    float paintTransparentDuration = 0.5f;  // seconds in which the finished mask fades
    float finishPaintPercent = 0.8f;        // more than this finishes it
    float moveCombineDragZOffset = 0.2f;    // a dragged piece is lifted towards the camera

    Callback<void(int clueId)> actionPickClue;  // tapped, or painted over
    Callback<void(int clueId)> actionPickSubModel;
    Callback<void(int clueId, Vector3 distance)> actionCheckPosition;  // from its bone, along x and y
    Callback<void(int clueId, Vector3 angles)> actionCheckRotation, actionCheckRotation2D;
    Callback<void(int mode)> actionViewModeChanged;
    Callback<void(int clueId, bool shown)> actionClueVisibleChanged;

    // ---- Setting up. A rate is a place in the avatar's rectangle, from 0 to 1.
    void AddClue(std::string nodeName, bool interactable, float visibleAngle, int clueId, int clueMode, Transform* searchIcon,
                 int subModelIndex, float outlineOffset);
    void Init(UIMultiAvatar& avatar, TouchPan& pad, float distance, Vector2 rate, float scale);
    void UpdateClueInteractableInfo(int clueId, bool interactable);
    void ForceUpdateVisibleInfo() { UpdateCluesVisibleInfo(false); }
    Vector3 ConvertCluePosToLocal(int clueId) const;  // beside the avatar; zero for an unknown one
    void OnClose();

    // ---- Pieces
    void SetSubModelViewInfo(int index, Entites::ViewInfoEntity* viewInfo);
    Held<Entites::ViewInfoEntity> GetSubModelViewInfo(int index) const;
    void InitSubModels(int clueId);
    void SetSubModelRelativePos(int index, Vector2 rate);
    void SetSubModelRotation(int index, Vector3 rotation);
    void SetSubModelScale(int index, float scale);
    void StartMoveCombine(int clueId);
    void OnFinishMoveDrag(bool success);
    void OnFinishRotateDrag(bool success);
    void StartSplit(int clueId);
    void OnSplitFinish();
    void FinishCombineDirectly();

    // ---- Views, and painting in the near one
    ViewMode CurrentMode() const { return currentMode; }
    void SetCurrentMode(ViewMode mode);
    void FocusOnClue(int clueId, float distance, float duration);  // only from the far view
    void TransitToFarView(float duration);                         // only from the near one; the model stays turned
    void ResetFarViewRotate();
    void FinishPaintDirectly();

    static void Describe(TypeBuilder<PuzzleAvatarHanlder>& t);

protected:
    void OnDestroy() override;

private:
    enum class ClueTips { Icon, SubModel };  // what the player works on
    enum class ClickType { CanNotClick, FoundClue, ChangeRotateTarget };
    enum class DragType { RotateCenter, RotateCenterZ, Move };
    enum class CenterType { ModelCenter, RenderCenter };  // the pivot, or the middle of what is drawn

    /// A piece is being turned in the plane of the screen. Places are pixels of the avatar's camera.
    struct Twist {
        Vector2 centre, direction;
        Vector3 angles;
    };

    // Setting up
    PuzzleClueInfo& Clue(int clueId);
    void InitClues();
    void InitClickAndDragType(int clueMode);
    void UpdateCluesVisibleInfo(bool init);
    Vector3 ToInterface(Vector3 worldPos) const;
    Camera& camera() const;

    // Input
    void HandleClick();
    void HandleDrag(Vector2 delta);
    void HandleDragBegin(Vector2 pos);
    void HandleDragEnd(Vector2 pos);
    std::span<const RayHit> Pick(Vector2 screenPos);
    Vector2 ToAvatarScreen(Vector2 screenPos) const;
    PuzzleClueInfo* PlayableClueAt(const RayHit& hit, Ref<Transform> PuzzleClueInfo::* part);
    void HandleFarViewClick();
    bool ClickOn(const RayHit& hit);
    void Rotate(Vector2 degrees);
    void EndRotate();
    void BeginTwist(Vector2 pos);
    void DragTwist();
    void EndTwist();
    void BeginMove(Vector2 pos);
    void DragMove();
    void EndMove();

    // Pieces
    Transform& Slot(int index) const;
    void TakePiece(PuzzleClueInfo& clue);
    void CombineModel(const PuzzleClueInfo& clue);
    void Outline(const PuzzleClueInfo* piece);  // only that one; null for none
    static Vector3 CalcModelCenterPos(const Transform& model);

    // Views
    void SetDistanceToCamera(float distance);
    Vector3 GetModelPosByRate(Vector2 rate) const;
    void SetModelRelativePosAndScale();
    Quaternion FacingTheCamera(const Transform& bone) const;
    Routine FocusClueCorotine(Ref<Transform> bone, float distance, float duration);
    Routine BackToFarCoroutine(float duration);

    // Painting
    void InitPainter();
    void CheckPaintModel(Vector2 screenPos);
    Routine TransparentRoutine();

    Ref<UIMultiAvatar> uiAvatar;
    Ref<TouchPan> touchPan;
    Ref<Transform> modelParent;  // is placed and scaled, while the model below it is turned
    OrderedMap<int, PuzzleClueInfo> clueTable;
    std::unordered_map<int, Vector3> subModelPosOffset;  // by slot: from the middle of its piece to that one's pivot
    std::vector<RayHit> results;

    ViewMode currentMode = ViewMode::Far;
    float farDistance = 0, currentDistance = 0;
    Vector2 posRate;
    float modelScale = 1;
    Vector3 initialModelPos;  // gives rates their depth

    ClueTips currentTips = ClueTips::Icon;
    ClickType clickType = ClickType::FoundClue;
    DragType dragType = DragType::RotateCenter;
    CenterType centerType = CenterType::RenderCenter;
    PuzzleClueInfo* targetClueInfo = nullptr;  // in `clueTable`, from which nothing is removed
    Ref<Transform> rotateTarget;
    std::optional<Twist> twist;
    Ref<Transform> targetModel;  // the slot that was moved last
    Vector3 subModelOriginPos;
    std::optional<Vector3> dragOffset;  // while it is moved: from the pointer, and its depth

    Ref<ModelPuzzlePainter> painter;
    bool isPaintingFinished = false;
    RoutineRef maskFade;
};

}
