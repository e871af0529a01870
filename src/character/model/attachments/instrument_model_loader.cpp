/*
 * Turns an instrument record into load tasks for the instrument, its chair, its support and its
 * add-ons, and hangs each loaded model on the wearer. The first three have one slot each in
 * fixedModels, which is compared and emptied when a task's turn comes in the queue and filled once
 * its model is loaded. Add-ons instead enter addonModels when they are requested, so a later
 * request can drop them while they still wait. Visibility is remembered for models that arrive
 * later, while animation parameters reach only controllers that exist at the time of the call.
 */
#include "character/model/attachments/instrument_model_loader.h"

#include "character/animation/controller/playable_controller.h"
#include "character/model/model_piece.h"
#include "character/model/model_view.h"
#include "character/model/tasks/prefab_load_task.h"
#include "character/model/tasks/task_queued_scheduler.h"
#include "character/render/shader_view.h"
#include "core/text.h"
#include "entities/combat/combat_entity.h"
#include "host/animation/animator.h"
#include "host/animation/name_hash.h"

#include <algorithm>

namespace Draxen::Game
{

using enum InstrumentModelType;

static constexpr int END_HASH = NameHash("end"), PLAY_HASH = NameHash("playing");

/// With model id 0 it removes the model of its type.
class InstrumentModelLoadTask : public PrefabLoadTask
{
public:
    // Add-ons always move with the player. The hang data come from the instrument's record here;
    // ChangeAddons replaces them with the add-on's own before the task is queued.
    InstrumentModelLoadTask(InstrumentModelType modelType, int modelId, int modelSubId, const Entites::InstrumentInfo& request)
        : modelType(modelType), modelId(modelId), modelSubId(modelSubId), modelScale(request.modelScale),
          moveWithPlayer(modelType == Addon || request.moveWithPlayer), hang(request.hangData.value_or(Entites::HangData{}))
    {
        assetName = GetAssetName(modelId, modelSubId, true);
        bundlePath = GetBundlePath(modelId, assetName, true);
        // A chair or a support keeps an empty name, so no controller is started for it.
        if (modelType == Instrument) animatorName = request.modelAnimatorName;
    }

    const InstrumentModelType modelType;
    const int modelId, modelSubId;
    const float modelScale;
    const bool moveWithPlayer;
    Entites::HangData hang;  // the instrument's node `hangHp` is put at the bone `attachHp`, or else at the model root
    std::string animatorName;
    int hangId = 0;
};

InstrumentModelLoader::InstrumentModelLoader() = default;
InstrumentModelLoader::~InstrumentModelLoader() = default;

// ---- Requests

void InstrumentModelLoader::InitializeInstrumentModel(const Entites::InstrumentInfo* info)
{
    // With no info a default record takes its place, so that clearing runs through the same queue
    // as loading and keeps its order among earlier requests.
    static const Entites::InstrumentInfo none;
    const Entites::InstrumentInfo& request = info ? *info : none;
    if (info) {
        // For a transparent instrument, isRed gives {1, 0, 0, 0.7}, a red tint, and otherwise {1,
        // 1, 1, 0.7}. An opaque one gets plain white at full alpha.
        const float rest = info->isRed ? 0 : 1;
        modelView->shaderView->SetInstrumentTransparent(info->transParent,
                                                        info->transParent ? Color{1, rest, rest, 0.7f} : Color{1, 1, 1, 1});
    }
    PushTask(Make<Task>(Instrument, request.modelId, request.modelSubId, request));
    PushTask(Make<Task>(Chair, request.chairModelId, request.chairModelSubId, request));
    PushTask(Make<Task>(Support, request.supportModelId, request.supportModelSubId, request));
    ChangeAddons(request);
}

void InstrumentModelLoader::ChangeAddons(const Entites::InstrumentInfo& info)
{
    // This starts as a copy of all the present add-ons, and each listed one strikes out a single
    // match. If the list names the same add-on twice and one is present, the first entry keeps it
    // and the second makes a new task.
    std::vector<Held<Task>> unwanted = addonModels;
    for (const Entites::InstrumentAddonInfo& addon : info.addonModelList) {
        const auto kept = std::ranges::find_if(unwanted, [&](const Held<Task>& task) {
            return !task->expired && task->modelId == addon.modelId && task->modelSubId == addon.modelSubId &&
                   task->hangId == addon.hangId;
        });
        if (kept != unwanted.end()) {
            unwanted.erase(kept);
        } else if (addon.modelId != 0) {
            const auto task = addonModels.emplace_back(Make<Task>(Addon, addon.modelId, addon.modelSubId, info));
            task->hang = addon.hangData.value_or(Entites::HangData{});
            task->hangId = addon.hangId;
            task->animatorName = addon.animatorName;
            PushTask(task);
        }
    }
    // What is left was not asked for. Destroying comes before the erase, which looks for expired
    // tasks and so also drops any that had expired earlier.
    for (const Held<Task>& task : unwanted) task->Destroy();
    std::erase_if(addonModels, [](const Held<Task>& task) { return task->expired; });
}

void InstrumentModelLoader::PushTask(const Held<Task>& task)
{
    modelView->queue->PushTask(task, Call(this, &InstrumentModelLoader::OnPreloadInstrumentModel, task),
                               Call(this, &InstrumentModelLoader::OnPostloadInstrumentModel, task));
}

bool InstrumentModelLoader::OnPreloadInstrumentModel(const Held<Task>& task)
{
    // Add-ons were matched when they were requested, so only a task dropped since then is refused.
    // They must not go further: fixedModels has three places and ModelByType would throw for a
    // fourth.
    if (task->modelType == Addon) return !task->expired;
    if (Held<Task>& current = ModelByType(task->modelType)) {
        // The same model stays as it is. A change of moveWithPlayer alone reloads it, because that
        // decides which parent Place gives it.
        if (current->modelId == task->modelId && current->modelSubId == task->modelSubId &&
            current->moveWithPlayer == task->moveWithPlayer)
            return false;
        std::exchange(current, nullptr)->Destroy();
    }
    // Model id 0 ends here, after the old model has been removed.
    return task->modelId != 0;
}

void InstrumentModelLoader::OnPostloadInstrumentModel(const Held<Task>& task)
{
    if (!task->modelObj) return task->Destroy();
    // The slot is filled only now, so GetInstrumentTransform gives null while the model is
    // loading.
    if (task->modelType != Addon) ModelByType(task->modelType) = task;

    ModelPiece& piece = task->Wear(*modelView);
    piece.TakeModelLayer();
    piece.RegisterRenderers(ModelPart::Instrument, Search::All, ModelPiece::Motion::Skinned);
    // This carries over a SetModelVisible call that came before the model.
    piece.SetRenderersEnabled(isVisible);
    piece.AddChains(Search::All);
    Place(*task);
    piece.AddColliders();
    if (task->animatorName.empty()) return;
    // Model id 12 with the animator name "idle" gives character/12/ani/idle.bytes.
    piece.StartController(Format("character/{0}/ani/{1}.bytes", task->modelId, task->animatorName),
                          piece.object->GetComponent<Animator>().Get());
}

void InstrumentModelLoader::Place(const Task& task) const
{
    Transform& node = task.piece->transform();
    // Only add-ons look for a bone; the others, and an add-on whose bone isn't found, go under the
    // model root.
    const Ref<Transform> bone = task.modelType == Addon ? task.piece->FindHangBone(task.hang.attachHp) : nullptr;
    PlaceUnder(node, (bone ? bone : modelView->modelRoot).Get(), task.modelScale);
    MeetAnchor(node, task.hang.hangHp);
    // The model is first placed on the body and then handed to the player's own transform, since
    // PlaceUnder would set the parent again. This concerns players alone; for other owners the
    // model stays under the model root.
    if (const auto owner = entity(); !task.moveWithPlayer && owner && owner->isPlayer())
        node.SetParent(owner->transform.Get(), true);
}

void InstrumentModelLoader::DestroyAllModel()
{
    for (Held<Task>& model : fixedModels) {
        if (model) std::exchange(model, nullptr)->Destroy();
    }
    // The list is emptied before the tasks are destroyed, so the loop runs over its own copy.
    for (const Held<Task>& addon : std::exchange(addonModels, {})) addon->Destroy();
}

// ---- The loaded models

void InstrumentModelLoader::SetModelVisible(bool visible)
{
    isVisible = visible;
    const auto show = [visible](const Held<Task>& task) {
        if (task && task->piece) task->piece->SetRenderersEnabled(visible);
    };
    std::ranges::for_each(fixedModels, show);
    std::ranges::for_each(addonModels, show);
}

Ref<Transform> InstrumentModelLoader::GetInstrumentTransform() const
{
    const Held<Task>& instrument = fixedModels[static_cast<size_t>(Instrument)];
    return instrument && instrument->modelObj ? &instrument->modelObj->transform() : nullptr;
}

void InstrumentModelLoader::SetAddonAnimationEnd(bool state)
{
    SetParameter(END_HASH, state);
}

void InstrumentModelLoader::SetAddonAnimationPlayState(bool state)
{
    SetParameter(PLAY_HASH, state);
}

void InstrumentModelLoader::SetParameter(int hash, bool value)
{
    const auto set = [=](const Held<Task>& task) {
        if (task && task->piece && task->piece->controller()) task->piece->controller()->SetBool(hash, value);
    };
    // The chair and the support are left out; add-ons and the instrument share the parameter.
    std::ranges::for_each(addonModels, set);
    set(ModelByType(Instrument));
}

}
