/*
 * Works out what an add-on's load task needs: how the model hangs, which prefab to load and where
 * its animation lies. `TakeSettings` must run before `SetTemplate` and `ControllerPath`, which
 * build their paths from the folders it copies, and `loadInCharacter` must be set by then too.
 * `ControllerPath` also needs the model id from `SetTemplate`.
 */
#include "character/model/attachments/addon_model_load_task.h"

#include "app/app_facade.h"
#include "character/model/model_piece.h"
#include "core/text.h"
#include "entities/combat/combat_entity.h"
#include "entities/managers/entity_lod_manager.h"

namespace Draxen::Game
{

void AddonModelLoadTask::TakeSettings(const Entites::AddonItemInfo& item)
{
    hang = item.hangData.value();
    modelScale = item.showInUI ? hang.uiModelScale : item.modelScale;
    // Changes the task's own copy of the hang data, so the item keeps its normal offset for use
    // outside the UI.
    if (item.showInUI) hang.offset = hang.uiModelOffset;
    accessoryFolderId = item.accessoryFolderId;
    aniFolder = item.aniFolder;
    aniPath = item.aniPath;
    hasAni = item.hasAni;
    ignoreCull = item.ignoreCull;
}

void AddonModelLoadTask::SetTemplate(const Entites::AddonItemInfo& item, int folderId, LODType lodType)
{
    modelId = item.modelId;
    modelSubId = item.modelSubId;
    const std::string name = GetAssetName(modelId, modelSubId, loadInCharacter && folderId != HomeFolder);
    // The level of detail is part of the file name, so this has to come before the path is built.
    assetName = AppFacade::entityLodMgr->GetLODAssetName(lodType, loadInCharacter, accessoryFolderId, name);
    // An add-on with an accessory folder is found by that folder and its model id; `folderId` then
    // matters only for the name. Folder 7, model 12 and asset "a" give
    // item/7/accessory/12/prefabs/a.prefab.
    bundlePath = accessoryFolderId == 0
                     ? GetBundlePath(modelId, assetName, folderId)
                     : CheckedPath(Format("item/{0}/accessory/{1}/prefabs/{2}.prefab", accessoryFolderId, modelId, assetName));
}

std::string AddonModelLoadTask::ControllerPath() const
{
    std::string folder;
    // The accessory folder goes before the character, and `aniFolder` counts only when neither
    // applies.
    if (accessoryFolderId != 0)
        folder = Format("item/{0}/accessory/{1}", accessoryFolderId, modelId);
    else if (loadInCharacter)
        folder = Format("character/{0}", modelId);
    else
        folder = Format("item/{0}", aniFolder != 0 ? aniFolder : modelId);
    // For a plain item with model 30, animation folder 5 and no path of its own, this is
    // item/5/ani/30_ani.bytes.
    return CheckedPath(Format("{0}/ani/{1}_ani.bytes", folder, aniPath.empty() ? ToText(modelId) : aniPath));
}

void AddonModelLoadTask::Destroy()
{
    // Another add-on may have put its controller there since, so the entity's reference is cleared
    // only if it is still this one. The base class comes afterwards, because `piece` is needed
    // here.
    if (piece && animatedFor && animatedFor->addonController == piece->controller()) animatedFor->addonController = nullptr;
    PrefabLoadTask::Destroy();
}

}
