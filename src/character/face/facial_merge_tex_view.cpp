/*
 * Loads a merge material and two base textures for one face, then draws the face's makeup into
 * render textures and puts those on a target material. `Init` starts three loads that may finish
 * in any order; each one ends in `FinishLoadIfComplete`, and the last to arrive readies the
 * targets and raises the callback. After that, makeup is written to `layers` and one of the blit
 * methods bakes it. Changing the face releases the old inputs first, and late answers for them are
 * recognised by holder and path. The targets outlive that release, so the last merge stays
 * visible.
 */
#include "character/face/facial_merge_tex_view.h"

#include "app/app_facade.h"
#include "character/appearance/character_shader_util.h"
#include "character/appearance/character_util.h"
#include "core/game_log.h"
#include "host/render/graphics.h"
#include "host/render/materials/material.h"
#include "render/shader_values.h"
#include "resources/resources_manager.h"

namespace Draxen::Face
{

using Game::CharacterUtil;

namespace
{

constexpr int Albedo = 0, Normal = 1;  // the passes of the merge material, and the places of their targets
constexpr int LargestTexture = 16384;

std::string BaseTexturePath(int physique, int model, bool isHighQuality, std::string_view suffix)
{
    // Physique 1 and model 2 in high quality with the suffix "n" give
    // Character/1/models/face/2/surface/textures/1_2_head_n.tga.
    return Format("Character/{0}/models/face/{1}/{2}/textures/{0}_{1}_head_{3}.tga", physique, model,
                  isHighQuality ? "surface" : "surface_low", suffix);
}

void EnsureTarget(Ref<RenderTexture>& target, std::string_view name, int size)
{
    // An existing target is kept whatever its size. A change of size therefore needs `DestroyRT`
    // first, as in `FinishLoadIfComplete`.
    if (target) return;
    target = New<RenderTexture>(size, size, 0, RenderTextureFormat::ARGB32, true);
    target->name = name;
}

}

// ---- Loading

void FacialMergeTexView::Init(int instanceId, int physicID, int modelID, int size, bool isZOVI, bool highQuality,
                              bool isForceSync)
{
    if (!CharacterUtil::IsPhysicIDPlayer(physicID) || !CharacterUtil::IsEnableFacialCustom(physicID, modelID)) return;
    // Compares only physique and model. A call with another size, quality or holder for the same
    // face does nothing until the view is unloaded.
    if (physicID == curPhysicID && modelID == curModelID && load != Load::None) return;
    if (size < 1 || size > LargestTexture) return GameLog::Error("A merged face can't be {0} pixels wide", size);

    // Must run before the fields below change, because it releases the old assets under the old
    // `instanceID` and paths. It also resets `load`, so `Running` is set after it.
    UnloadUnuseResource();
    load = Load::Running;
    instanceID = instanceId;
    curPhysicID = physicID;
    curModelID = modelID;
    isHighQuality = isZOVI || highQuality;
    textureSize = size;
    LoadMaterial(isForceSync);

    // Both paths are set before either load starts, since an arriving texture is accepted only if
    // its path is held here.
    albedo.path = BaseTexturePath(physicID, modelID, highQuality, !highQuality ? "d_game_low" : isZOVI ? "d" : "d_game");
    normal.path = BaseTexturePath(physicID, modelID, highQuality, highQuality ? "n" : "n_low");
    for (const std::string& path : {albedo.path, normal.path}) {
        if (isForceSync)
            OnBaseTextureLoaded(instanceID, path, CharacterUtil::GetTextureByID(instanceID, path));
        else
            CharacterUtil::GetTextureByIDAsync(instanceID, path,
                                               Call(this, &FacialMergeTexView::OnBaseTextureLoaded, instanceID, path));
    }
}

void FacialMergeTexView::LoadMaterial(bool isForceSync)
{
    const auto resources = AppFacade::resManager;
    if (!resources) return;
    const std::string path = Format("Character/10000/facial_merge_mat/{0}_{1}_FacialMergeMat.mat", curPhysicID, curModelID);
    // The synchronous branch goes through the same handler as the asynchronous one, so both follow
    // one path to completion.
    if (isForceSync)
        OnMaterialLoaded(resources->LoadAsset<Material>(path, instanceID));
    else
        resources->LoadAssetAsync(path, TypeOf<Material>(), materialAsyncTaskId,
                                  Call(this, &FacialMergeTexView::OnMaterialLoaded), instanceID);
}

void FacialMergeTexView::OnMaterialLoaded(Ref<Object> asset)
{
    loadMat = asset.As<Material>();
    if (!loadMat) return GameLog::Warn("{0} 缺少对应的妆容材质！", curPhysicID);
    // Makeup is written to a copy, which keeps the loaded asset unchanged for its other users.
    layers = New<Material>(*loadMat);
    SwitchKeyword(*layers, SHADER_LOW_MODE_KEYWORD, !isHighQuality);
    FinishLoadIfComplete();
}

void FacialMergeTexView::OnBaseTextureLoaded(int holder, const std::string& path, Ref<Object> asset)
{
    // `holder` and `path` are those of the time of the request. If the view has since moved to
    // another face, they no longer match, and the texture is given back under the holder that
    // asked for it.
    const bool isWanted = holder == instanceID && Holds(path);
    if (!isWanted) return CharacterUtil::RemoveAssetByID(holder, path);  // its load was interrupted
    if (load != Load::Running) return;
    (path == albedo.path ? albedo : normal).texture = asset.As<Texture2D>();
    FinishLoadIfComplete();
}

void FacialMergeTexView::FinishLoadIfComplete()
{
    // Runs after each arrival and passes only once the material and both textures are there.
    if (!layers || !albedo.texture || !normal.texture) return;
    CharacterUtil::GetFacialData(curPhysicID, curModelID);
    if (RTs[Albedo] && RTs[Albedo]->width() != textureSize) DestroyRT();  // else kept: it shows until the next merge
    // The second face starts with the same base textures as the first.
    for (const char* property : {"_MainTex", "_MainTex2"}) layers->SetTexture(property, albedo.texture.Get());
    for (const char* property : {"_BumpMap", "_BumpMap2"}) layers->SetTexture(property, normal.texture.Get());
    InitRT(isNeedNormal);
    // Set before the callbacks run, because they may merge at once and every merge method checks
    // `isInit`.
    load = Load::Done;
    layers->DisableKeyword(SHADER_LEFT_RIGHT_KEYWORD);
    initCallBack.Raise();
}

void FacialMergeTexView::RegistInitCallback(Callback<void()> callback)
{
    // Removing first keeps a repeated registration from running twice. A view that is already
    // ready doesn't run the callback now, only after its next load.
    initCallBack.Remove(callback);
    initCallBack.Add(std::move(callback));
}

void FacialMergeTexView::UnloadUnuseResource()
{
    const int64_t task = std::exchange(materialAsyncTaskId, 0);
    if (task != 0 && AppFacade::resManager) AppFacade::resManager->CancelAssetAsyncTask(task);
    // Emptying the path along with the texture is what makes `Holds` reject a load that is still
    // on its way.
    CharacterUtil::RemoveAssetByID(instanceID, std::exchange(albedo, {}).path);
    CharacterUtil::RemoveAssetByID(instanceID, std::exchange(normal, {}).path);
    DestroyLater(std::exchange(layers, nullptr).Get());
    CharacterUtil::ForceUnloadAsset(std::exchange(loadMat, nullptr), instanceID);
    load = Load::None;
}

void FacialMergeTexView::DestroyView()
{
    UnloadUnuseResource();
    initCallBack.Clear();
    DestroyRT();
}

// ---- The targets

void FacialMergeTexView::SetIsNeedNormal(bool needNormal)
{
    isNeedNormal = needNormal;
    // With targets present the normal map's target is made or dropped at once. Otherwise the flag
    // waits for `FinishLoadIfComplete`.
    if (RTs[Albedo]) InitRT(needNormal);  // a face that is never merged needs no targets
}

void FacialMergeTexView::InitRT(bool needNormal)
{
    EnsureTarget(RTs[Albedo], ALBEDO_TEX_NAME, textureSize);
    if (needNormal)
        EnsureTarget(RTs[Normal], NORMAL_TEX_NAME, textureSize);
    else
        DestroyLater(std::exchange(RTs[Normal], nullptr).Get());
}

void FacialMergeTexView::DestroyRT()
{
    for (Ref<RenderTexture>& target : RTs) DestroyLater(std::exchange(target, nullptr).Get());
}

// ---- Merging

bool FacialMergeTexView::CheckMaterialValid() const
{
    if (!isInit() || !layers || !layers->GetTexture(CharacterUtil::SHADER_MAIN_TEX) ||
        !layers->GetTexture(CharacterUtil::SHADER_BUMP_TEX))
        return false;
    // Pass numbers start at 0, so the normal pass, number 1, needs a material with at least two
    // passes.
    if (layers->passCount() > Normal) return true;
    GameLog::DevError("CheckMaterialValid renderMat passCount {0} {1}", layers->name, layers->passCount());
    return false;
}

void FacialMergeTexView::RefreshTextureAlphaIfNone()
{
    // The strength sits in w, so a zero there hides the layer and leaves its colour alone. It
    // isn't restored later: whoever sets a mask again must write the strength again too.
    const auto fadeWithout = [this](const char* mask, const char* hsva) {
        if (!layers->GetTexture(mask)) Game::SetChannel(*layers, hsva, &Vector4::w, 0);
    };
    fadeWithout("_LipMask", "_LipHSV");
    fadeWithout("_EyeMakeUpMask", "_EyeMakeUpHSV");
    fadeWithout("_EyeMakeUpRightMask", "_EyeMakeUpRightHSV");
    // The beard has no mask property of its own here and depends on the blusher's.
    if (layers->IsKeywordEnabled(SHADER_BEARD_KEYWORD)) fadeWithout("_BlushMask", "_BeardHSV");
    if (!layers->GetTexture("_FaceShapeAlbedoTex")) layers->SetFloat("_FaceShapeAlbedoDepth", 0);
    if (!layers->GetTexture("_FaceShapeNormalTex")) layers->SetFloat("_FaceShapeNormalDepth", 0);
    // Unlike the other layers, the eyelid is set both ways on each merge, so it returns by itself
    // with its texture.
    layers->SetFloat("_EyeLidDepth", layers->GetTexture("_EyeLidNormalTex") ? 1 : 0);
}

bool FacialMergeTexView::BlitAndSet(Material& target)
{
    if (!CheckMaterialValid()) return false;
    // Comes first because it also refreshes the layer strengths, including the depths of the
    // normal map layers. `BlitNormalAndSet` alone uses them as they are.
    BlitDiffuseAndSet(target);
    BlitNormalAndSet(target);
    return true;
}

void FacialMergeTexView::BlitDiffuseAndSet(Material& target)
{
    if (!CheckMaterialValid()) return;
    RefreshTextureAlphaIfNone();
    BlitDiffuse();
    target.SetTexture(CharacterUtil::SHADER_MAIN_TEX, RTs[Albedo].Get());
}

void FacialMergeTexView::BlitNormalAndSet(Material& target)
{
    if (!CheckMaterialValid() || !isNeedNormal) return;
    // There is no source texture: the pass reads its inputs from the properties of `layers`.
    Graphics::Blit(nullptr, &*RTs[Normal], layers.Get(), Normal);
    target.SetTexture(CharacterUtil::SHADER_BUMP_TEX, RTs[Normal].Get());
}

// Redraws the albedo target only, without refreshing strengths or touching a target material. A
// material that already shows this render texture gets the new picture.
void FacialMergeTexView::BlitDiffuse()
{
    if (CheckMaterialValid()) Graphics::Blit(nullptr, &*RTs[Albedo], layers.Get(), Albedo);
}

}
