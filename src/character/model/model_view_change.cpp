/*
 * Turns an appearance record into loads on the model's queue and keeps the model's state in step
 * with them. `ChangeModel` sorts out NPCs of parts, then `DoChangeModel` queues body, parts and
 * ride, a step that shows the model, the attachments, and a step that rebinds effects and reports
 * the end. Because the queue runs in order, these closing steps find the work before them done.
 * Loaders are made on first use and kept, so later records reuse them, also to remove what is no
 * longer worn. Flags such as `isInLoading`, `isMounted` and `isInVehicle` change at once, ahead of
 * the loads.
 */
#include "character/model/model_view.h"

#include "app/app_facade.h"
#include "character/animation/controller/playable_controller.h"
#include "character/animation/physics/dynamic_bone_type.h"
#include "character/animation/view/animator_view.h"
#include "character/appearance/npc_combine_view.h"
#include "character/model/attachments/addon_model_loader.h"
#include "character/model/attachments/decoration_model_loader.h"
#include "character/model/attachments/fox_part_model_loader.h"
#include "character/model/attachments/instrument_model_loader.h"
#include "character/model/attachments/ride_fly_model_loader.h"
#include "character/model/attachments/vehicle_model_loader.h"
#include "character/model/attachments/weapon_model_loader.h"
#include "character/model/body/hair_part_model_loader.h"
#include "character/model/body/part_colors.h"
#include "character/model/body/physique_model_loader.h"
#include "character/model/lod_view.h"
#include "character/model/tasks/task_queued_scheduler.h"
#include "character/physique/character_component_manager.h"
#include "character/render/shader_view.h"
#include "effects/manager/effect_generator.h"
#include "entities/combat/combat_entity.h"
#include "entities/managers/entity_utility.h"
#include "entities/records/view_info_entity.h"
#include "host/scene/time.h"

namespace Draxen::Game
{

using namespace Entites;
using Utility::EntityUtility;

// The pointer leads into the record itself, so it is valid only as long as that record lives.
template <class Record>
static const Record* OrNull(const Rare<Record>& record)
{
    return record ? &*record : nullptr;
}

// Null and an empty list become the same empty span, so the loaders have one case to handle for
// "remove all". The span doesn't own the list.
template <class Record>
static std::span<const Record> OrEmpty(const std::vector<Record>* list)
{
    return list ? std::span<const Record>(*list) : std::span<const Record>();
}

bool ModelView::ChangeModel(ViewInfoEntity* viewInfo)
{
    // The record must not be null, as the next line reads it.
    const Held<ViewInfoEntity> record(viewInfo);  // handlers may run within the call and drop it
    if (record->hasNpcModelPart) return SetNPCCombineDefaultModel(*record);
    // This comes before `DoChangeModel`, because it empties the face, hair and eye loaders; done
    // afterwards it would throw away what the new record had just asked for.
    ForgetNPC();
    return DoChangeModel(*record);
}

/// The look of an NPC of parts has been written to its skin, face, hair and eyes, so a person gets new ones.
void ModelView::ForgetNPC()
{
    if (!npcCombineView || !npcCombineView->isPartLoaderNPC) return;
    RemoveNPCFaceTexture();
    npcCombineView = nullptr;
    // A skin colour that was set expressly stays. Otherwise the NPC's tint is replaced by white,
    // and a record with `skinInfo` overrides that later in the same change.
    if (!shaderView->IsSetSkinColorMarker()) SetSkinColorInner(Color::White, -1);
    // The cast gives the list one element type, as hair has a loader class of its own. The loaders
    // themselves remain for the next record; the body isn't among them, since
    // `ChangePhysiqueAndAnim` deals with it.
    for (AvatarPartModelLoader* part :
         {facePartModel.Get(), static_cast<AvatarPartModelLoader*>(hairPartModel.Get()), eyeballPartModel.Get()}) {
        if (part) part->Destroy();
    }
}

bool ModelView::DoChangeModel(const ViewInfoEntity& viewInfo)
{
    // This compares the record with the body held now, so it has to be asked before
    // `ChangeBodyAndAnim` replaces that. The answer is passed on to `OnChangeDone`, which runs too
    // late to find it out.
    const bool needReparentEffect = CheckNeedReparentEffect(viewInfo);
    // No test for null is needed: the check is false without a generator.
    if (needReparentEffect) GetEffectGenerator()->OnChangeModelBegin();

    ChangeBodyAndAnim(viewInfo);
    // The ride is queued ahead of `OnBodyLoadsDone`, so the character doesn't appear before the
    // loading of its mount or wings has had its turn. An existing loader is also told of a missing
    // ride, which is how the old one is removed.
    if (viewInfo.rideFlyInfo || rideFlyModel) ChangeRideFly(OrNull(viewInfo.rideFlyInfo));
    queue->PushAction(Call(this, &ModelView::OnBodyLoadsDone));
    ChangeAttachments(viewInfo);
    queue->PushAction(Call(this, &ModelView::OnChangeDone, needReparentEffect));
    // Draining the queue here, after the last push, also runs the two closing steps, so
    // `eventFinishTask` is raised before the call returns.
    if (forceSyncLoad) ImmediatelyRunAllLoadTask();
    return true;
}

void ModelView::OnBodyLoadsDone()
{
    // The flag must fall before the refresh, because `isVisible` reads it and would still report a
    // hidden model.
    isInLoading = false;
    if (dynamicBoneView) SetDynamicBoneRenderRoots();  // parts that haven't come are not in this record
    RefreshModelVisible(true);
}

void ModelView::OnChangeDone(bool needReparentEffect)
{
    // With a new body this closes the `OnChangeModelBegin` of `DoChangeModel`; with the same body
    // the effects only need the bones of new attachments. The generator is fetched again because
    // this runs later and it may be null by then.
    if (const auto generator = GetEffectGenerator())
        needReparentEffect ? generator->OnChangeModelEnd() : generator->BindEffectsToNewBones();
    // The attachments came after `OnBodyLoadsDone` had refreshed the visibility, so they get their
    // own refresh.
    RefreshNoneBodyModelVisible(true);
    shaderView->RefreshTransparentMaterials();  // the attachments were dyed after they had been registered
    // Raised last, so that handlers find effects, visibility and materials in their final state.
    eventFinishTask.Raise();
}

bool ModelView::CheckNeedReparentEffect(const ViewInfoEntity& viewInfo) const
{
    if (!GetEffectGenerator()) return false;
    // `modelId` has precedence, and the parts' `physique` counts only when it is 0. With body 11
    // held, a record with `modelId` 0 and `physique` 12 gives true; one with neither an id nor
    // parts gives false.
    if (viewInfo.modelId != 0) return IsChangeModel(viewInfo.modelId, viewInfo.modelSubId);
    return viewInfo.modelInfo && IsChangeModel(viewInfo.modelInfo->physique, viewInfo.modelInfo->modelSubId);
}

bool ModelView::IsChangeModel(int modelId, int modelSubId) const
{
    // A first body is no change: with none held, asking for 5 gives false, while with 4 held it
    // gives true.
    return physiqueModel->HasModelId() && physiqueModel->IsDifferentModel(modelId, modelSubId);
}

void ModelView::LoadVehicleEnt(Callback<void()> action)
{
    queue->PushAction(std::move(action));
}

void ModelView::ImmediatelyRunAllLoadTask()
{
    if (queue) queue->ImmediatelyRunAllTask();
}

// ---- Body and parts

void ModelView::ChangeBodyAndAnim(const ViewInfoEntity& viewInfo)
{
    ChangePhysiqueAndAnim(viewInfo);
    // The parts come second because `LoadPartModel` reads the `physiqueId` set by the call above,
    // and because a change of body first empties the part loaders.
    ChangeModelPart(viewInfo);
}

void ModelView::ChangePhysiqueAndAnim(const ViewInfoEntity& viewInfo)
{
    // `modelId` is the body to load and `physiqueId` the one the parts are loaded for. They can
    // differ for a clone of the main player; otherwise both calls are the same.
    const int modelId = EntityUtility::GetModelId(viewInfo, viewInfo.isCloneMainPlayer);
    physiqueId = EntityUtility::GetModelId(viewInfo, false);
    // Id 0 means no body, so everything goes, including the effects.
    if (modelId == 0) return DestroyAllModel(true);

    // All of this block is for another body; with the same one, parts and attachments stay and the
    // model isn't hidden.
    if (physiqueModel->IsDifferentModel(modelId, EntityUtility::GetModelSubId(viewInfo))) {
        if (physiqueModel->HasModelId()) {
            // The effects are spared, since `DoChangeModel` moves them to the new body.
            DestroyAllModel(false);
        } else {  // what was made without a skeleton hangs nowhere
            if (instrumentModel) instrumentModel->DestroyAllModel();
            // Being queued, this runs after loads already waiting for those attachments and before
            // the ones this record is about to queue, so it can't remove the new ones.
            queue->PushAction(Call(this, &ModelView::DestroyAttachments));
        }
        // Parts can exist without a body of their own, so they are dropped in both cases. The list
        // holds null for loaders not yet made.
        for (AvatarPartModelLoader* part : partLoaders()) {
            if (part && part->modelObj) part->Destroy();
        }
        // Set before the refresh, which hides the model through `isVisible`. `OnBodyLoadsDone`
        // clears it once body, parts and ride have been through the queue.
        isInLoading = true;
        RefreshModelVisible(false);
    }
    // Called for an unchanged body too, so that the loader sees the rest of the record.
    physiqueModel->ChangeModel(forceSyncLoad, lodView->lodType, viewInfo);
}

void ModelView::ChangeAnimator(const ViewInfoEntity* viewInfo, CombatEntity* owner)
{
    // An animator fits one body, so a record for another model id is ignored, as is one that is
    // null or has id 0.
    if (!viewInfo || viewInfo->modelId == 0 || !physiqueModel->IsSameModelId(viewInfo->modelId)) return;
    physiqueModel->ChangeAnimator(*queue, *viewInfo);
    // Whether the owner fights is asked when the task runs, after the new controller has been
    // loaded, and not now. The owner may be null.
    queue->PushAction([fighter = Ref(owner)] {
        if (fighter && fighter->InCombat()) fighter->OnEnterCombat();  // the new controller knows nothing of it
    });
}

template <class Loader>
void ModelView::CreateLoader(Held<Loader>& field, Held<Loader> loader)
{
    // The field is filled before `Initialize`, so whatever that reaches through the model already
    // finds the loader. A loader made while the model is hidden, or shows only its ride, starts
    // out hidden. Ride, vehicle and weapons are set up without this helper.
    field = std::move(loader);
    field->Initialize(this);
    field->SetModelVisible(IsVisible(false));
}

void ModelView::InitPartModel()
{
    // The four loaders are made together, so the body's stands for all. Without this test a second
    // record would replace them and lose what they hold.
    if (bodyPartModel) return;
    CreateLoader(bodyPartModel, Make<AvatarPartModelLoader>());
    CreateLoader(facePartModel, Make<AvatarPartModelLoader>());
    CreateLoader(hairPartModel, Make<HairPartModelLoader>());
    CreateLoader(eyeballPartModel, Make<AvatarPartModelLoader>());
    bodyPartModel->eventModelObjectChanged.Add(this, &ModelView::OnBodyModelChange);
    facePartModel->eventModelObjectChanged.Add(this, &ModelView::OnFaceModelChanged);
    facePartModel->eventModelMeshChanged.Add(this, &ModelView::OnFaceMeshChanged);
    hairPartModel->eventModelObjectChanged.Add(this, &ModelView::OnHairModelChanged);
    eyeballPartModel->eventModelObjectChanged.Add(this, &ModelView::OnEyeballModelChanged);
}

void ModelView::LoadPartModel(const ModelInfo& modelInfo, LODType lodType)
{
    // `InitPartModel` must have run. The parts go by the record's `physiqueId`, even where a clone
    // shows another body.
    bodyPartModel->ChangeModel(forceSyncLoad, "body", physiqueId, modelInfo.body, modelInfo.bodyEffect, lodType);
    facePartModel->ChangeModel(forceSyncLoad, "face", physiqueId, modelInfo.face, {}, lodType);
    hairPartModel->ChangeModel(forceSyncLoad, "hair", physiqueId, modelInfo.hair, modelInfo.hairEffect, lodType);
}

void ModelView::ChangeModelPart(const ViewInfoEntity& viewInfo)
{
    // This guards the dereference below. A record without parts leaves the present ones as they
    // are, unless a change of body has already removed them.
    if (!EntityUtility::HasModelPart(viewInfo)) return;
    const ModelInfo& info = *viewInfo.modelInfo;
    InitPartModel();
    LoadPartModel(info, lodView->lodType);

    // Colours go to the loaders and not to renderers, because the loads asked for above may still
    // be waiting in the queue.
    bodyPartModel->colors->SetEffectColor(info.bodyEffectColor, info.bodyEffectParticleNames);
    hairPartModel->colors->SetEffectColor(info.hairEffectColor, info.hairEffectParticleNames);
    hairPartModel->SetHairColor(info.hairColor, info.hairColorfulColor, info.hairBalayageColor);
    // A record without a hair colour passes false, so a hair dress hidden by an earlier record
    // shows again.
    hairPartModel->SetForceHideHairDress(info.hairColor && info.hairColor->forceHideHairDress);
    bodyPartModel->colors->SetBodyDecalColor(info.bodyDecal, info.bodyColor, info.bodyParams, info.bodyColorfulColor);
    // The effect colours were handed over above and are applied only now, after the body's own
    // colours.
    bodyPartModel->colors->ApplyEffectColor();
    hairPartModel->colors->ApplyEffectColor();
    SetFurColorFromHair(info);

    // Eyeball 0 doesn't remove anything: eyes already loaded for this body stay.
    if (info.eyeball != 0)
        eyeballPartModel->ChangeModel(forceSyncLoad, "eyeball", info.physique, info.eyeball, {}, lodView->lodType);
    // Without `skinInfo` the skin keeps its colour.
    if (info.skinInfo) SetSkinColorInner(info.skinInfo->skinColor, info.skinInfo->skinSpecIntensity);
}

void ModelView::ChangeBeardModel(int beardPhysiqueId, int beardModelID, const Vector4& beardColor)
{
    // Ids of 0 and below take the beard off but keep the loader, so the next beard doesn't add the
    // handlers again.
    if (beardModelID <= 0) {
        if (beardPartModel) beardPartModel->Destroy();
        return;
    }
    if (!beardPartModel) {
        CreateLoader(beardPartModel, Make<AvatarPartModelLoader>());
        beardPartModel->eventModelObjectChanged.Add(this, &ModelView::OnBeardModelChange);
        // A new beard mesh needs the same follow-up as a new face mesh, hence the shared handler.
        beardPartModel->eventModelMeshChanged.Add(this, &ModelView::OnFaceMeshChanged);
    }
    beardPartModel->ChangeModel(forceSyncLoad, "beard", beardPhysiqueId, beardModelID, {}, lodView->lodType);
    beardPartModel->colors->SetBeardColor(beardColor);
    // A beard isn't part of `DoChangeModel`, so a synchronous caller needs the queue drained here.
    if (forceSyncLoad) ImmediatelyRunAllLoadTask();
}

// ---- Attachments

void ModelView::ChangeAttachments(const ViewInfoEntity& viewInfo)
{
    // Each part is handled if the record has it or a loader exists. After a record with two
    // swords, one with none still reaches `ChangeWeapon`, whose empty list removes them; a
    // character that never had weapons gets no loader.
    if (!viewInfo.weaponsInfo.empty() || weaponModel) ChangeWeapon(&viewInfo.weaponsInfo);
    if (viewInfo.vehicleInfo || vehicleModel) ChangeVehicle(OrNull(viewInfo.vehicleInfo));
    if (!viewInfo.addonInfo.empty() || addonModel) ChangeAddon(&viewInfo.addonInfo);
    if (!viewInfo.decorationInfo.empty() || decorationModel) ChangeDecotarion(&viewInfo.decorationInfo);
    if (viewInfo.instrumentInfo || instrumentModel) ChangeInstrument(OrNull(viewInfo.instrumentInfo));

    const ModelInfo* parts = viewInfo.modelInfo.Get();
    if (viewInfo.foxEarInfo || foxEarModel) ChangeFoxEar(OrNull(viewInfo.foxEarInfo), parts);
    // This follows `ChangeFoxEar`, which may just have made the loader. Ears and tail take the
    // hair's colours, so they are dyed anew even if only the hair has changed.
    if (foxEarModel && parts) foxEarModel->SetColorFromHair(parts->hairColor, parts->hairColorfulColor);
    if (viewInfo.foxTailInfo || foxTailModel) ChangeFoxTail(OrNull(viewInfo.foxTailInfo));
    if (foxTailModel && parts) foxTailModel->SetColorFromHair(parts->hairColor, parts->hairColorfulColor);
}

/// Effects hang on the bones of what is worn, whichever piece of it changes.
static void BindEffectsOnceLoaded(const ModelView& model)
{
    // Queued behind the load just asked for, since the new bones don't exist before it has run.
    // Without a generator nothing is queued.
    if (const auto generator = model.GetEffectGenerator())
        model.queue->PushAction(Call(generator.Get(), &EffectGenerator::BindEffectsToNewBones));
}

void ModelView::ChangeRideFly(const RideFlyInfo* rideFlyInfo)
{
    const bool isWing = rideFlyInfo && rideFlyInfo->isWing;
    // `exchange` returns the old state and stores the new one, so the physics are updated on
    // mounting, on a change of ride and on dismounting, but not when there was and is none. A
    // mount gives (true, false), wings (false, true), and dismounting (false, false), unless a
    // vehicle still carries the character.
    if (std::exchange(isMounted, rideFlyInfo != nullptr) || isMounted) SetOnRidePhysic(IsCarried() && !isWing, isWing);
    if (!rideFlyModel) {
        rideFlyModel = Make<RideFlyModelLoader>();
        rideFlyModel->Initialize(this);
        rideFlyModel->eventVehicleLoaded.Add(this, &ModelView::OnVehicleModelChange);
        rideFlyModel->eventVehicleUnload.Add(this, &ModelView::OnVehicleModelUnload);
    }
    rideFlyModel->InitVehicleModel(forceSyncLoad, rideFlyInfo);
    // Holds the queue until the wings' clips are in or have timed out, so that
    // `OnRideFlyLoadsDone` has clips to pose them with.
    if (isWing) queue->PushAsyncAction(WaitWingTask());
    queue->PushAction(Call(this, &ModelView::OnRideFlyLoadsDone, isWing));
    BindEffectsOnceLoaded(*this);
}

void ModelView::OnRideFlyLoadsDone(bool isWing)
{
    if (isWing) {
        // The wings get their pose before the flier is released and before the refresh below can
        // show them.
        ManualUpdateWing();
        rideFlyModel->LetFlierMove();  // he waits for the wings, which may have failed
    }
    RefreshRideFlyVisible();
    if (addonModel) addonModel->HangStrays();
}

void ModelView::SetOnRidePhysic(bool isOnRide, bool isOnFly)
{
    // Only on foot do the skeleton's scale offset and the dynamic bones of the lower body work.
    // Riding and flying each switch both off.
    const bool isOnFoot = !isOnRide && !isOnFly;
    if (const auto components = AppFacade::characterComponentManager)
        components->SetSkeletonScaleOffsetEnable(instanceId(), isOnFoot);
    const Ref<MovableEntity> owner = entity();
    // Even on foot the bones stay off while the entity holds them still. A model without an entity
    // counts as not holding them.
    SetDynamicBoneActiveWithQuality(isOnFoot && !(owner && owner->HoldsBonesStill()), DynamicBone::DYNAMIC_BONE_TYPE::LOWER_BODY);
}

void ModelView::ChangeVehicle(const VehicleInfo* vehicleInfo)
{
    // `IsCarried` covers both kinds of ride, so leaving a vehicle while `isMounted` is still set
    // doesn't switch the bones of the lower body back on.
    if (std::exchange(isInVehicle, vehicleInfo != nullptr) || isInVehicle) SetOnRidePhysic(IsCarried(), false);
    if (!vehicleModel) {
        vehicleModel = Make<VehicleModelLoader>();
        vehicleModel->Initialize(this);
    }
    vehicleModel->InitVehicleModel(vehicleInfo);
    BindEffectsOnceLoaded(*this);
}

void ModelView::ChangeWeapon(const std::vector<WeaponItemInfo>* weaponsInfo)
{
    if (!weaponModel) {
        weaponModel = Make<WeaponModelLoader>();
        weaponModel->Initialize(this);
    }
    // The list is the full set wanted, not an addition to what is carried.
    weaponModel->InitWeaponModel(forceSyncLoad, OrEmpty(weaponsInfo), lodView->lodType);
    BindEffectsOnceLoaded(*this);
}

void ModelView::ChangeInstrument(const InstrumentInfo* instrumentInfo)
{
    if (!instrumentModel) CreateLoader(instrumentModel, Make<InstrumentModelLoader>());
    instrumentModel->InitializeInstrumentModel(instrumentInfo);
}

void ModelView::ChangeAddon(const std::vector<AddonItemInfo>* addonInfo)
{
    if (!addonModel) {
        CreateLoader(addonModel, Make<AddonModelLoader>());
        // Subscribed only when the loader is made, so later lists don't make the event fire twice.
        addonModel->eventOnLoaded.Add(this, &ModelView::OnAddonModelChange);
    }
    addonModel->InitAddonModel(OrEmpty(addonInfo), lodView->lodType);
    BindEffectsOnceLoaded(*this);
}

void ModelView::ChangeDecotarion(const std::vector<DecorationItemInfo>* decorationInfo)
{
    // Set from the request and not from what has loaded, so `GetAllFloatDecoration` gives nothing
    // as soon as an empty list comes in.
    existDecoration = !OrEmpty(decorationInfo).empty();
    if (!decorationModel) {
        CreateLoader(decorationModel, Make<DecorationModelLoader>());
        // Culling may have been switched on before there was a loader to tell, so a new one takes
        // the state from `lodView`.
        decorationModel->SetCulled(lodView->decorationCulled);
        decorationModel->eventLoaded.Add(this, &ModelView::OnDecorationModelLoaded);
        decorationModel->eventUnload.Add(this, &ModelView::OnDecorationModelUnload);
    }
    decorationModel->InitDecorationModel(OrEmpty(decorationInfo), lodView->lodType);
}

void ModelView::ChangeFoxEar(const FoxPartItemInfo* foxEarInfo, const ModelInfo* modelInfo)
{
    if (!foxEarModel) {
        CreateLoader(foxEarModel, Make<FoxPartModelLoader>(FoxPartModelLoader::Kind::Ear));
        foxEarModel->eventLoaded.Add(this, &ModelView::OnFoxEarModelLoaded);
    }
    foxEarModel->InitFoxPartModel(foxEarInfo, lodView->lodType);
    // Without parts in the record, an earlier decision to hide the ears stands.
    if (modelInfo) foxEarModel->SetForceHide(modelInfo->forceHideFoxEar);
}

void ModelView::ChangeFoxTail(const FoxPartItemInfo* foxTailInfo)
{
    if (!foxTailModel) {
        CreateLoader(foxTailModel, Make<FoxPartModelLoader>(FoxPartModelLoader::Kind::Tail));
        foxTailModel->eventLoaded.Add(this, &ModelView::OnFoxTailModelLoaded);
    }
    foxTailModel->InitFoxPartModel(foxTailInfo, lodView->lodType);
}

// ---- Waiting for clips

Routine ModelView::WaitClipTask()
{
    constexpr int FramesToSettle = 2;
    // If the clips are found in frame 100, `firstClipLoaded` becomes 102: the loop yields in
    // frames 100 and 101 and ends in 102. Called later than that, it ends at once.
    while (firstClipLoaded == 0 || Time::frameCount < firstClipLoaded) {
        // Without an animator no clips can come, so the wait ends instead of going on for ever.
        if (!AnimatorView::IsPresent(animatorView().Get())) co_return;
        // The test for 0 makes this happen once. Wings have to be ready or timed out as well,
        // while a model without wings waits for its own clips alone.
        if (firstClipLoaded == 0 && CheckAniLoaded() && (!wingController || wingController->ClipInitedOrTimeOut())) {
            firstClipLoaded = Time::frameCount + FramesToSettle;
            // Body and wings are both posed at once, so the frames left to wait already start from
            // the loaded clips.
            ManualUpdateAnimator();
            ManualUpdateWing();
        }
        // The frame count can't advance without this pause.
        co_await NextFrame{};
    }
}

Routine ModelView::WaitWingTask()
{
    while (wingController && !wingController->ClipInitedOrTimeOut()) co_await NextFrame{};
}

}
