/*
 * Keeps the worn decorations in line with the latest request, using each decoration's type as its
 * slot. InitDecorationModel notes the request in `wanted`, removes what is no longer listed and
 * queues the rest; a finished load is checked against `wanted` again, because the request may have
 * changed meanwhile. Hiding, moving or culling a decoration ends in TellWhetherItIsWorn, which
 * raises eventLoaded or eventUnload. The queries about hair, ears and tail use the same IsWorn
 * test, so they agree with the events.
 */
#include "character/model/attachments/decoration_model_loader.h"

#include "app/const/shader_config_data.h"
#include "character/appearance/character_util.h"
#include "character/model/attachments/float_decoration_view.h"
#include "character/model/dyes.h"
#include "character/model/model_piece.h"
#include "character/model/model_view.h"
#include "core/engine/game_object_ex.h"
#include "host/animation/animation_clip.h"
#include "host/animation/clip_player.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"

#include <algorithm>

namespace Draxen::Game
{

using Entites::DecorationItemInfo;

// An add-on task that also keeps the decoration's record and its floating view. The record's type
// becomes the addonId, so two decorations of one type compete for the same slot.
class DecorationModelLoadTask : public AddonModelLoadTask
{
public:
    explicit DecorationModelLoadTask(const DecorationItemInfo& record) : AddonModelLoadTask(record.type), record(record) {}

    void Destroy() override
    {
        StopFloating();
        AddonModelLoadTask::Destroy();
    }
    void StopFloating()
    {
        // Without an owner the view's Update returns at once and no longer moves the object. The
        // component itself stays, and OnSetAfloat can take it up again.
        if (fdView) std::exchange(fdView, nullptr)->ClearOwner();
    }

    DecorationItemInfo record;  // for its dye, how it cuts the hair and which fox part it hides
    Ref<FloatDecorationView> fdView;
};

/// Only clearing tasks are of another class, and they never enter a slot.
static DecorationModelLoadTask& AsDecoration(AddonModelLoadTask& task)
{
    return static_cast<DecorationModelLoadTask&>(task);
}

// ---- Loading

void DecorationModelLoader::InitDecorationModel(std::span<const DecorationItemInfo> decorations, LODType lodType)
{
    // Rewritten before anything else because IsListed reads it, both for the removal below and for
    // loads still under way. After an empty request, a decoration that arrives late matches
    // nothing and is dropped.
    wanted.clear();
    for (const DecorationItemInfo& record : decorations)
        wanted.push_back({record.type, record.appearanceId, record.decorationColor});
    if (decorations.empty()) return PushClearingTasks();

    DestroyOldDecoration([this](const Task& task) { return IsListed(task); });
    for (int position = 0; position < std::ssize(decorations); ++position) {
        const DecorationItemInfo& record = decorations[position];
        if (!record.hangData || record.modelId == 0) {
            PushTask(Make<Task>(position));
            continue;
        }
        const auto task = Make<DecorationModelLoadTask>(record);
        task->appearanceId = record.appearanceId;
        UpdateDecorationInfo(*task, record);
        task->SetTemplate(record, Task::ItemFolder, lodType);
        PushTask(task);
        PushLodGroup(record.type);
        // Dyes a decoration that is already worn, for which the queue loads nothing new. One that
        // is still to come is not in its slot yet and gets its dye in OnAddonModelLoaded.
        SetDecorationColor(record.type, record.decorationColor);
    }
}

bool DecorationModelLoader::IsListed(const Task& task) const
{
    return std::ranges::any_of(wanted, [&](const Wanted& decoration) {
        // Both must match: if type 1 is wanted with appearance 20, a worn type 1 with appearance
        // 21 is not listed and has to go.
        return decoration.type == task.addonId && decoration.appearanceId == task.appearanceId;
    });
}

void DecorationModelLoader::OnAddonModelLoaded(const Held<Task>& task)
{
    // The task has not entered a slot yet, so it is destroyed directly, without Release and
    // without an unload event.
    if (!IsListed(*task)) return task->Destroy();
    PutOn(task);
    if (task->expired) return;
    // Goes through the whole request; SetDecorationColor skips slots that are still empty.
    for (const Wanted& decoration : wanted) SetDecorationColor(decoration.type, decoration.color);
    TellWhetherItIsWorn(*task);
}

void DecorationModelLoader::OnSetAfloat(Task& task, Transform& floatBone)
{
    const auto view = AsDecoration(task).fdView = ComponentEx::GetOrAddComponent<FloatDecorationView>(task.piece->transform());
    view->Init(modelView.Get(), task.hang.offset, &floatBone);
}

void DecorationModelLoader::OnUnload(Task& task)
{
    // Raised without asking IsWorn, since the decoration is leaving in any case. Its slot is
    // already empty, so a listener that calls FindHairCutter or HidesFoxEar gets the answer
    // without it.
    eventUnload.Raise(AsDecoration(task).record);
    OrnamentModelLoader::OnUnload(task);
}

// ---- Dyes

static void Dye(Material& material, const Entites::DecorationColor& color)
{
    using Shaders = Const::ShaderConfigData;
    const Shader& shader = *material.shader();
    if (Shaders::IsCharacterPBR(shader, true) || Shaders::IsCharacterPBRTransparent(shader) || Shaders::IsFur(shader)) {
        // The fourth component carries the fur fade, so the dye must be written as three
        // components plus that value.
        material.SetVector(CharacterUtil::DECORATION_DYE_0, {color.color2.x, color.color2.y, color.color2.z, color.furFade});
        material.SetVector(CharacterUtil::DECORATION_DYE_1, color.color3);
        material.SetVector(CharacterUtil::DECORATION_DYE_MASK_COLOR, color.color1);
        material.SetVector(CharacterUtil::DECORATION_DYE_HUD, color.hueDye);
    }
    // Hair shaders take their second dye from color4, not color3, and get no hue vector. Materials
    // with a shader of neither group keep their values.
    if (Shaders::IsHair(shader) || Shaders::IsHairUltraTransparent(shader) || Shaders::IsHairUltraOpaque(shader)) {
        material.SetVector(CharacterUtil::DECORATION_DYE_0, color.color2);
        material.SetVector(CharacterUtil::DECORATION_DYE_1, color.color4);
        material.SetVector(CharacterUtil::DECORATION_DYE_MASK_COLOR, color.color1);
    }
}

void DecorationModelLoader::SetDecorationColor(int slot, const std::optional<Entites::DecorationColor>& color)
{
    const Held<Task> task = TaskIn(slot);
    if (!task) return;
    const std::vector<Ref<Material>> materials = MaterialsOf(*task->piece);
    // Stores the new colour and learns in the same step whether there was an old one. Going from a
    // dye to none takes the dyes off; going from one dye to another just overwrites the values.
    const bool wasDyed = std::exchange(AsDecoration(*task).record.decorationColor, color).has_value();
    if (wasDyed && !color) TakeOffDyes(*modelView, materials);
    for (const Ref<Material>& material : materials) {
        if (color) Dye(*material, *color);
    }
}

// ---- By appearance id

std::vector<Held<AddonModelLoadTask>> DecorationModelLoader::WithAppearance(int appearanceId) const
{
    // The handles are copied, so callers can go on with their loop even if a listener to their
    // events empties a slot.
    std::vector<Held<Task>> found;
    for (const Held<Task>& task : addonModels) {
        if (task && task->modelObj && task->appearanceId == appearanceId) found.push_back(task);
    }
    return found;
}

Ref<Transform> DecorationModelLoader::GetDecorationTransform(int appearanceId) const
{
    // Widened before negating, because the lowest int has no positive counterpart. For example,
    // -12034 gives the key 12034, which stands for model 12 with sub id 34.
    const int64_t modelKey = -int64_t{appearanceId};
    for (const Held<Task>& task : addonModels) {
        if (!task) continue;
        if (appearanceId < 0 ? task->modelId == modelKey / 1000 && task->modelSubId == modelKey % 1000
                             : task->appearanceId == appearanceId)
            return GetAddonTrans(task->addonId);
    }
    return nullptr;
}

static void PlayInTurn(ClipPlayer& player, std::string_view first, std::string_view second)
{
    player.Stop();
    // The first clip starts at once, and the second waits until the others have finished.
    player.PlayQueued(first, QueueMode::PlayNow);
    if (!second.empty()) player.PlayQueued(second, QueueMode::CompleteOthers);
}

void DecorationModelLoader::PlayDecorationAnims(int appearanceId, std::string_view anim1, std::string_view anim2)
{
    for (const Held<Task>& task : WithAppearance(appearanceId)) {
        if (const auto player = task->modelObj->GetComponent<ClipPlayer>()) PlayInTurn(*player, anim1, anim2);
    }
}

void DecorationModelLoader::PlayDecorationAnimOnce(int appearanceId, std::string_view anim)
{
    for (const Held<Task>& task : WithAppearance(appearanceId)) {
        // Whether something is playing is evaluated with the arguments, before PlayInTurn stops
        // the player. If nothing was, the empty name means that no clip follows.
        if (const auto player = task->modelObj->GetComponent<ClipPlayer>())
            PlayInTurn(*player, anim, player->IsPlaying() && player->defaultClip ? player->defaultClip->name : "");
    }
}

void DecorationModelLoader::ResetDecorationSetting(int appearanceId, const DecorationItemInfo& record)
{
    for (const Held<Task>& task : WithAppearance(appearanceId)) {
        // Without hang data the old settings stay, and the decoration is only hung anew.
        if (record.hangData) {
            UpdateDecorationInfo(*task, record);
            // This does not move the task to another slot, but HidesFoxTail goes by the record's
            // type and can change its answer.
            AsDecoration(*task).record.type = record.type;
            AsDecoration(*task).record.hideFoxEar = record.hideFoxEar;
        }
        AsDecoration(*task).StopFloating();  // it may get a bone
        Hang(task, false);
        TellWhetherItIsWorn(*task);
    }
}

void DecorationModelLoader::ChangeDecorationHang(int appearanceId, std::string_view hangRoot)
{
    for (const Held<Task>& task : WithAppearance(appearanceId)) {
        if (ShowIfHangable(*task, hangRoot)) {
            // The new parent is not stored as the hold position, so the next Hang brings the
            // decoration back to its configured bone.
            const Ref<Transform> parent = task->hang.hangOnRoot ? modelView->modelRoot : FindBoneOrHide(*task, hangRoot);
            if (parent) task->piece->transform().SetParent(parent.Get(), false);
        }
        TellWhetherItIsWorn(*task);
    }
}

void DecorationModelLoader::SetDecorationVisible(int appearanceId, bool visible)
{
    for (const Held<Task>& task : WithAppearance(appearanceId)) {
        SetAddonVisible(task->addonId, visible);
        TellWhetherItIsWorn(*task);
    }
}

void DecorationModelLoader::SetCulled(bool culled)
{
    // Comes first because IsWorn reads the culling flag.
    OrnamentModelLoader::SetCulled(culled);
    for (const Held<Task>& task : addonModels) {
        if (task) TellWhetherItIsWorn(*task);
    }
}

/// What is hidden, culled, or moved from the head into a hand, covers neither hair nor ears.
bool DecorationModelLoader::IsWorn(const Task& task) const
{
    if (!task.modelObj || !task.modelObj->activeSelf() || (isCulled && !task.ignoreCull)) return false;
    // This is the configured bone, not the one given to ChangeDecorationHang. A mask moved from
    // the head to a hand is not below it and so doesn't count as worn.
    const Ref<Transform> bone = task.piece->FindHangBone(HoldPositionOf(task));
    return task.hang.hangOnRoot || (bone && task.piece->transform().IsChildOf(*bone));
}

// No earlier answer is remembered: the same event can come several times in a row, and listeners
// must cope with repeats.
void DecorationModelLoader::TellWhetherItIsWorn(Task& task)
{
    (IsWorn(task) ? eventLoaded : eventUnload).Raise(AsDecoration(task).record);
}

// ---- Queries

std::vector<Ref<FloatDecorationView>> DecorationModelLoader::GetAllFloatDecoration() const
{
    std::vector<Ref<FloatDecorationView>> views;
    for (const Held<Task>& task : addonModels) {
        if (task && task->appearanceId != 0 && AsDecoration(*task).fdView) views.push_back(AsDecoration(*task).fdView);
    }
    return views;
}

const DecorationItemInfo* DecorationModelLoader::FindHairCutter() const
{
    const DecorationItemInfo* found = nullptr;
    for (const Held<Task>& task : addonModels) {
        // The loop doesn't stop at the first match, so the highest slot wins. The pointer leads
        // into that task's record and must not be kept beyond the task.
        if (task && IsWorn(*task) && AsDecoration(*task).record.affectHair == 1) found = &AsDecoration(*task).record;
    }
    return found;
}

bool DecorationModelLoader::HidesFoxEar() const
{
    return std::ranges::any_of(
        addonModels, [this](const Held<Task>& task) { return task && IsWorn(*task) && AsDecoration(*task).record.hideFoxEar; });
}

bool DecorationModelLoader::HidesFoxTail() const
{
    return std::ranges::any_of(addonModels, [this](const Held<Task>& task) {
        return task && IsWorn(*task) && AsDecoration(*task).record.type == DECORATION_TYPE_TAIL;
    });
}

}
