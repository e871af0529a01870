/*
 * Freezes a character in a base pose and lets scripts pose, drag and clamp his bones. Entry takes
 * several frames: EnterCustomPoseMode starts a clip, OnClipChange waits for it, and JumpAndFreeze
 * stops the animation, records the pose and calls the enter action. Load copies angles from the
 * shared array and Apply writes them to the bones. For dragging, SetIkBoneByBoneId selects a bone,
 * SetIKTarget sets its goal and CalBoneIk moves it. Leaving restores the recorded pose and
 * restarts the animation.
 */
#include "character/pose/custom_pose_view.h"

#include "app/app_facade.h"
#include "app/coroutine_manager.h"
#include "character/animation/ik/ik_solver_hand.h"
#include "character/animation/view/animator_view.h"
#include "character/model/body/physique_model_loader.h"
#include "character/model/model_view.h"
#include "character/model/skeleton_view.h"
#include "character/pose/custom_pose_config.h"
#include "core/putil.h"
#include "core/text.h"
#include "host/animation/animator.h"
#include "host/object/describe.h"
#include "host/scene/transform.h"
#include "script/lua_arr_access.h"

namespace Draxen::Game
{

using Config = CustomPoseConfig;
using enum CustomPoseIkSolveType;

static_assert(Config::HAND_POSE_BONE_CNT == BODY_BONE_TOTAL_CNT, "body and hands share one layout");

CustomPoseView::CustomPoseView(ModelView* modelView) : modelView(modelView)
{
    // An unload forgets the cached bones, which belong to the skeleton and not to the model view.
    // A null model is accepted, and the getters then give 0 or null.
    if (modelView) modelView->physiqueModel->eventSkeletonUnload.Add(this, &CustomPoseView::OnSkeletonChange);
}
CustomPoseView::~CustomPoseView() = default;

int CustomPoseView::physiqueId() const
{
    return modelView ? modelView->physiqueId : 0;
}

Ref<AnimatorView> CustomPoseView::animatorView() const
{
    return modelView ? modelView->animatorView() : nullptr;
}

// ---- The bones

Ref<Transform> CustomPoseView::skeletonRoot() const
{
    return modelView && modelView->skeletonView ? modelView->skeletonView->skeletonRoot : nullptr;
}

// Finds the bones on first need and does nothing afterwards until OnSkeletonChange clears the
// flag. Without a skeleton it leaves the flag unset, so a later call tries again.
void CustomPoseView::InitBones()
{
    const Ref<Transform> root = skeletonRoot();
    if (boneInited || !root) return;
    for (int index = 0; Ref<Transform> & bone : body.bones) bone = root->Find(Config::GetBodyBoneBonePath(index++));
    FindFingers();
    for (size_t i = 0; i < toes.size(); ++i) toes[i] = root->Find(Config::OTHER_IMPORTANT_BONE_PATH[i]);
    // Must be set before the next call, because SetIkBoneByBoneId calls InitBones itself and would
    // recurse without end.
    boneInited = true;
    if (curIkCfg) SetIkBoneByBoneId(curIkBoneId);  // the body before may be a stranger's by now
}

// Needs the body bones, since fingers are searched below the hands. The left hand fills places 0
// to 9 and the right hand 10 to 19, two joints per finger, so the right hand's finger 3 has 16 and
// 17.
void CustomPoseView::FindFingers()
{
    constexpr int FingerCount = 5;
    auto place = hands.bones.begin();
    for (const auto& [index, side] : {std::pair{Config::LEFT_HAND_BONE_ID, "L"}, {Config::RIGHT_HAND_BONE_ID, "R"}}) {
        const Ref<Transform>& hand = body.bones[index];
        for (int finger = 0; finger < FingerCount; ++finger) {
            // A missing bone still takes its place as null. Otherwise the later fingers would
            // receive the angles of their neighbours.
            const Ref<Transform> base = hand ? hand->Find(Format(Config::HAND_POSE_BONE1_FORMAT, side, finger)) : nullptr;
            *place++ = base;
            *place++ = base ? base->Find(Format(Config::HAND_POSE_BONE2_FORMAT, side, finger)) : nullptr;
        }
    }
}

bool CustomPoseView::ShowPose() const
{
    // The result is the guard for dumping, dragging and clamping: false means that there are no
    // bones to work on.
    if (boneInited && modelView) modelView->PutBack();
    return boneInited;
}

void CustomPoseView::OnSkeletonChange()
{
    if (isInCustomPoseMode_) LeaveMode();  // the new one would stand still
    // A first entry that is still under way isn't cancelled. Its routine calls InitBones again and
    // picks up the next skeleton's bones.
    boneInited = false;
    body.bones = hands.bones = {};
    toes = {};
}

Ref<Transform> CustomPoseView::GetBodyBoneById(int index)
{
    InitBones();
    // Takes an index from 0, not an id: the head is 5 here but 6 in FixSingleBoneById. Other
    // values give null.
    return index >= 0 && index < BODY_BONE_TOTAL_CNT ? body.bones[static_cast<size_t>(index)] : nullptr;
}

// Compares world heights over body, fingers and toes. It doesn't look for bones itself, so the
// result is null before InitBones has succeeded.
Ref<Transform> CustomPoseView::GetBoneAtTheBottom() const
{
    Ref<Transform> lowest;
    for (const auto bones : std::initializer_list<std::span<const Ref<Transform>>>{body.bones, hands.bones, toes}) {
        for (const Ref<Transform>& bone : bones) {
            if (bone && (!lowest || bone->position().y < lowest->position().y)) lowest = bone;
        }
    }
    return lowest;
}

// ---- Pose mode

void CustomPoseView::EnterCustomPoseMode(const std::string& posAnimName, float normalizedTime, bool force)
{
    // Already posing and not forced: the clip and time are ignored, and the caller only gets the
    // action it is waiting for.
    if (isInCustomPoseMode_ && !force) return actionOnEnterCustomPoseMode();
    // An entry under way must end first, or its routine would finish alongside the new one.
    CancelEntry();
    // Also empties basePose, to which JumpAndFreeze appends; without this the old pose would be
    // recorded beside the new one.
    if (isInCustomPoseMode_) ResumeAnimation();
    basePoseAnimNormalizedTime = normalizedTime;
    InitBones();

    const Ref<AnimatorView> animator = animatorView();
    if (!animator) return;
    const std::string clip = posAnimName.empty() ? Config::Inst().BasePoseAction(physiqueId()) : posAnimName;
    isEntering = true;
    // Physiques without a base pose leave the clip empty. OnClipChange then accepts the first
    // change that comes, without asking for an outer action.
    hasBasePose = !clip.empty();
    // Listening starts before the clip is played, so a change raised during that call isn't
    // missed.
    animator->RegistOnClipChangeEvent(Call(this, &CustomPoseView::OnClipChange));
    animator->PlayOuterAction("", clip, /*quitLoop*/ true, /*forceLoop*/ false, /*fadeInTime*/ 0, /*force*/ true);
}

void CustomPoseView::OnClipChange()
{
    const Ref<AnimatorView> animator = animatorView();
    if (hasBasePose && animator && !animator->InOuterAction()) return;  // another clip's change, not yet the base pose's
    // One change is enough; a further one would start a second routine and lose the handle of the
    // first.
    StopListening();
    jumpAndFreeze = AppFacade::coroutineManager->BeginCoroutine(JumpAndFreeze());
}

Routine CustomPoseView::JumpAndFreeze()
{
    co_await EndOfFrame{};
    if (const auto animator = animatorView()) animator->JumpOuterTime(basePoseAnimNormalizedTime);
    co_await EndOfFrame{};
    // InitBones returns at once if the skeleton is still the same.
    InitBones();  // those of another body that has come meanwhile
    ShowPose();
    if (const auto animator = animatorView()) {
        const Ref<Animator> body = modelView->animator();
        const AnimatorCulling culling = std::exchange(body->culling, AnimatorCulling::AlwaysAnimate);  // he may be out of sight
        animator->GetPlayableGraph().Evaluate();  // until now he stood as when he was last seen
        Transform& figure = body->transform();
        // Read after the evaluation and written back after the rebind, so the figure keeps the
        // place that the evaluated animation gave him.
        const Vector3 place = figure.localPosition();  // a dance may have led him away from where it began
        const Quaternion turn = figure.localRotation();
        modelView->RebindAnimator(ANIMATOR_TYPE::CHARACTER);  // the base pose, over what a timeline shows
        figure.SetLocalPosition(place);
        figure.SetLocalRotation(turn);
        body->culling = culling;
        // These three settings hold the pose. ResumeAnimation undoes the first two and LeaveMode
        // the third, so a new setting here needs its counterpart there.
        animator->StartFrameFreeze();
        animator->ChangeAnimatorViewEnable(false);
        animator->forceEnableIk = true;
    }
    // Recorded only once the animation stands still. Toes are left out because Apply doesn't write
    // to them.
    for (const BoneSet* set : {&body, &hands}) {
        for (const Ref<Transform>& bone : set->bones) {
            if (bone) basePose.emplace_back(bone, bone->localPosition(), bone->localRotation());
        }
    }
    // The state is settled before the action runs. An action that quits at once then finds the
    // mode entered, and CancelEntry doesn't try to end the routine that is calling it.
    jumpAndFreeze = {};
    isEntering = false;
    isInCustomPoseMode_ = true;
    actionOnEnterCustomPoseMode();
}

void CustomPoseView::StopListening()
{
    // Builds the callback anew, so it must name the same object and method as the registration
    // did.
    if (const auto animator = animatorView()) animator->UnRegistOnClipChangeEvent(Call(this, &CustomPoseView::OnClipChange));
}

void CustomPoseView::CancelEntry()
{
    // The exchange makes repeated calls harmless. The routine's handle is still empty if the clip
    // change hasn't come yet.
    if (!std::exchange(isEntering, false)) return;
    StopListening();
    if (AppFacade::coroutineManager) AppFacade::coroutineManager->EndCoroutine(std::exchange(jumpAndFreeze, {}));
}

/// Clips needn't animate all the bones that were posed.
void CustomPoseView::ResumeAnimation()
{
    // Taking the list out means that a pose is restored only once. It happens before the animator
    // is switched on again, so bones that the clip does animate simply move on from there.
    for (const auto& [bone, position, rotation] : std::exchange(basePose, {})) {
        if (!bone) continue;
        bone->SetLocalPosition(position);
        bone->SetLocalRotation(rotation);
    }
    const Ref<AnimatorView> animator = animatorView();
    if (!animator) return;
    animator->ChangeAnimatorViewEnable(true);
    animator->StopFrameFreeze();
    animator->StopOuterAction();
}

void CustomPoseView::LeaveMode()
{
    // Read before CancelEntry clears it. An entry that was broken off has frozen nothing, so only
    // its clip needs stopping; a finished one needs the full restore.
    const bool wasEntering = isEntering;
    CancelEntry();
    const Ref<AnimatorView> animator = animatorView();
    if (std::exchange(isInCustomPoseMode_, false)) {
        ResumeAnimation();
        // Not part of ResumeAnimation, because a forced new entry goes through there too and stays
        // in pose mode.
        if (animator) animator->forceEnableIk = false;
    } else if (wasEntering && animator) {
        animator->StopOuterAction();
    }
}

void CustomPoseView::QuitCustomPoseMode()
{
    // The quit action follows even if the mode was never entered. A skeleton change calls
    // LeaveMode alone and so doesn't trigger it.
    LeaveMode();
    actionOnQuitCustomPoseMode();
}

// ---- Poses

void CustomPoseView::Load(BoneSet& set, bool withPos)
{
    const LuaArrAccess& slots = *Utility::PUtil::luaArrAccess;
    const auto vectorAt = [&](int slot) {
        const auto at = [&](int i) { return static_cast<float>(slots.GetDouble(slot + i)); };
        return Vector3{at(0), at(1), at(2)};
    };
    // With angles alone the third bone starts at slot 7. With positions it starts at 13, and its
    // angles at 16. Body and hands both start at slot 1, so one set must be loaded before the
    // scripts write the other.
    const int stride = withPos ? Config::BONE_INFO_WITH_POS_MEM_INDEX_LEN : Config::BONE_INFO_MEM_INDEX_LEN;
    for (int slot = 1; CustomBodyPoseBoneInfo & info : set.pose) {
        // Without positions the previously loaded ones stay in the set.
        if (withPos) info.pos = vectorAt(slot);
        info.rot = vectorAt(withPos ? slot + 3 : slot);
        slot += stride;
    }
}

void CustomPoseView::LoadBodyBoneInfoFromShareMem(bool autoPlay, bool withPos)
{
    Load(body, withPos);
    // Without autoPlay the angles only wait in the set until a refresh applies them.
    if (autoPlay) RefreshBodyPose(withPos);
}

void CustomPoseView::LoadHandPoseBoneInfoFromShareMem(bool autoPlay, bool withPos)
{
    Load(hands, withPos);
    if (autoPlay) RefreshHandPose(withPos);
}

void CustomPoseView::RefreshAllPose(bool withPos)
{
    RefreshHandPose(withPos);
    RefreshBodyPose(withPos);
}

void CustomPoseView::Apply(const BoneSet& set, bool withPos)
{
    InitBones();
    for (size_t i = 0; i < set.bones.size(); ++i) {
        // Skips bones that the skeleton lacks and entries that hold no valid pose, which keep
        // their current rotation.
        if (!set.bones[i] || !set.pose[i].IsValidBoneInfo()) continue;
        if (withPos) set.bones[i]->SetLocalPosition(set.pose[i].pos);
        set.bones[i]->SetLocalEulerAngles(set.pose[i].rot);
    }
}

CustomPoseView::Dump CustomPoseView::DumpLocal(const BoneSet& set, bool withPos) const
{
    if (!ShowPose()) return {};
    std::vector<Vector3> values;
    for (const Ref<Transform>& bone : set.bones) {
        // Missing bones are written as zeros so that the layout stays fixed. With positions, bone
        // i has its position at 2i and its angles at 2i + 1, 40 vectors for 20 bones.
        if (withPos) values.push_back(bone ? bone->localPosition() : Vector3::Zero);
        values.push_back(bone ? bone->localEulerAngles() : Vector3::Zero);
    }
    return values;
}

CustomPoseView::Dump CustomPoseView::DumpBodyBoneWorldPos() const
{
    if (!boneInited) return {};
    std::vector<Vector3> positions;
    for (const Ref<Transform>& bone : body.bones) positions.push_back(bone ? bone->position() : Vector3::Zero);
    return positions;
}

// ---- Dragging a bone

/// The ids of the bones above it that the solve type turns.
static std::span<const int> TurnedChain(const CustomPoseBoneIkConfig& config)
{
    // The forearm's chain is {7, 8}: ROTATE_PARENT takes {8} and IK_CHAIN_SOLVER takes both. The
    // spine has only {1}, so switching it to IK_CHAIN_SOLVER makes this throw. The span refers
    // into the configuration, which must outlive it.
    const size_t count = config.solveType == IK_CHAIN_SOLVER ? 2 : config.solveType == ROTATE_PARENT ? 1 : 0;
    if (config.ikChain.size() < count) throw std::out_of_range("the bone's chain is too short for its solve type");
    return std::span(config.ikChain).last(count);
}

void CustomPoseView::SetBoneIkSolveType(int boneId, int solveType)
{
    // Ids below 1 and unknown types are ignored here, ids above 20 by the callee. The change
    // reaches all characters.
    if (boneId < 1 || solveType < 0 || solveType > static_cast<int>(NONE)) return;
    CustomPoseIkConfig::SetBoneIkSolveType(boneId - 1, static_cast<CustomPoseIkSolveType>(solveType));
}

void CustomPoseView::SetIkBoneByBoneId(int id)
{
    // An unknown id throws here and a short chain throws below, both before the selection changes,
    // so the previous bone stays selected.
    auto config = CustomPoseIkConfig::getBoneIkCfg(id);
    InitBones();
    if (config->solveType == IK_CHAIN_SOLVER) {
        const auto chain = TurnedChain(*config);
        if (!ikSolver) ikSolver = Make<IK::IKSolverHand>();
        // Bones without a side, such as the neck and head, are solved as left.
        const bool isRight = bodyBones[BodyBoneIndex(id)].name.starts_with("Bip001 R ");
        ikSolver->curHandType = isRight ? IK::IKSolverHand::HandType::RightHand : IK::IKSolverHand::HandType::LeftHand;
        // Goes from the top down: for the left hand, id 10, these are upper arm, forearm and hand.
        ikSolver->SetChain(BodyBoneOf(chain[0]), BodyBoneOf(chain[1]), BodyBoneOf(id), skeletonRoot().Get());
    }
    curIkCfg = std::move(config);
    curIkBoneId = id;
}

void CustomPoseView::SetIkBendMode(int bendMode)
{
    if (ikSolver) ikSolver->bendModifier = static_cast<IK::IKSolverHand::BendModifier>(bendMode);
}

void CustomPoseView::SetIKWeight(float positionWeight, float rotationWeight)
{
    // The solver first appears when a chain bone is selected. Weights sent before that are
    // dropped, not remembered.
    if (!ikSolver) return;
    ikSolver->IKPositionWeight = positionWeight;
    ikSolver->IKRotationWeight = rotationWeight;
}

void CustomPoseView::SetIKTarget(Vector3 targetPos, const Quaternion& targetRotation, bool autoCal)
{
    if (ikSolver) {
        ikSolver->IKPosition = targetPos;
        ikSolver->IKRotation = targetRotation;
    }
    // Kept beside the solver's copy because MOVE_SELF and ROTATE_PARENT work without a solver. A
    // solver made later doesn't receive this target, so select the bone first.
    ikTargetPos = targetPos;
    ikTargetRot = targetRotation;
    if (autoCal) CalBoneIk();
}

void CustomPoseView::CalBoneIk()
{
    Transform* bone = curIkCfg ? BodyBoneOf(curIkBoneId) : nullptr;
    // The parent is the pivot of the calculation below, so a bone without one can't be dragged.
    if (!ShowPose() || !bone || !bone->parent() || curIkCfg->solveType == NONE) return;
    if (curIkCfg->solveType == IK_CHAIN_SOLVER) {
        if (ikSolver && ikSolver->IsValid()) ikSolver->LateUpdate();
        return;
    }

    Transform& parent = *bone->parent();
    const Vector3 toBone = bone->position() - parent.position(), toTarget = ikTargetPos - parent.position();
    // Moves the bone towards the target but keeps its distance from the parent. With the parent at
    // the origin, the bone at (0, 2, 0) and the target at (3, 0, 4), it lands at (1.2, 0, 1.6).
    if (curIkCfg->solveType == MOVE_SELF)
        bone->SetPosition(parent.position() + toTarget.Normalized() * toBone.Length());
    else
        parent.SetRotation(Quaternion::FromTo(toBone, toTarget) * parent.rotation());
    // Comes last, because turning the parent carries the bone along and would spoil a rotation set
    // earlier.
    bone->SetRotation(ikTargetRot);
}

// ---- Clamping

void CustomPoseView::FixAllBone()
{
    if (ShowPose()) constraintFixer.FixCustomPoseAll();
}

void CustomPoseView::FixSingleBoneById(int id)
{
    if (ShowPose()) constraintFixer.FixSingleBoneById(id);
}

void CustomPoseView::FixIkChainByBoneId(int id)
{
    if (!ShowPose() || !curIkCfg || curIkCfg->solveType == NONE) return;
    // Fetched before anything is clamped, so a chain that is too short throws with the pose
    // untouched. It belongs to the selected bone, while id names only the bone clamped first.
    const auto chain = TurnedChain(*curIkCfg);
    constraintFixer.FixSingleBoneById(id);
    for (const int above : chain) constraintFixer.FixSingleBoneById(above);
}

// ---- Scripts

void CustomPoseView::Describe(TypeBuilder<CustomPoseView>& t)
{
    using View = CustomPoseView;
    // Stands in for boolean arguments that scripts leave out. EnterCustomPoseMode without
    // arguments thus uses the physique's own base pose at time 0 and doesn't force a new entry.
    const Value no = Value::Of(false);
    t.Name("Draxen.Game.CustomPoseView").Base<Shared>();
    t.Constructor<ModelView*>();
    t.Property("isInCustomPoseMode", &View::isInCustomPoseMode, nullptr);
    t.Property("physiqueId", &View::physiqueId, nullptr);
    t.Field<Access::Write>("actionOnEnterCustomPoseMode", &View::actionOnEnterCustomPoseMode);
    t.Field<Access::Write>("actionOnQuitCustomPoseMode", &View::actionOnQuitCustomPoseMode);
    t.Method("EnterCustomPoseMode", &View::EnterCustomPoseMode, {Value::Of(std::string()), Value::Of(0.0f), no});
    t.Method("QuitCustomPoseMode", &View::QuitCustomPoseMode);
    t.Method("GetBodyBoneById", &View::GetBodyBoneById);
    t.Method("GetBoneAtTheBottom", &View::GetBoneAtTheBottom);
    t.Method("RefreshAllPose", &View::RefreshAllPose, {no});
    t.Method("RefreshBodyPose", &View::RefreshBodyPose, {no});
    t.Method("RefreshHandPose", &View::RefreshHandPose, {no});
    t.Method("LoadBodyBoneInfoFromShareMem", &View::LoadBodyBoneInfoFromShareMem, {no, no});
    t.Method("LoadHandPoseBoneInfoFromShareMem", &View::LoadHandPoseBoneInfoFromShareMem, {no, no});
    t.Method("DumpBodyBoneInfo", &View::DumpBodyBoneInfo, {no});
    t.Method("DumpHandBoneInfo", &View::DumpHandBoneInfo, {no});
    t.Method("DumpBodyBoneWorldPos", &View::DumpBodyBoneWorldPos);
    t.Method("ResetBoneIkCfgs", &View::ResetBoneIkCfgs);
    t.Method("SetBoneIkSolveType", &View::SetBoneIkSolveType);
    t.Method("SetIkBoneByBoneId", &View::SetIkBoneByBoneId);
    t.Method("SetIkBendMode", &View::SetIkBendMode);
    t.Method("SetIKWeight", &View::SetIKWeight);
    t.Method("SetIKTarget", &View::SetIKTarget);
    t.Method("CalBoneIk", &View::CalBoneIk);
    t.Method("FixAllBone", &View::FixAllBone);
    t.Method("FixSingleBoneById", &View::FixSingleBoneById);
    t.Method("FixIkChainByBoneId", &View::FixIkChainByBoneId);
}

static const Registered<CustomPoseView> registered;

}
