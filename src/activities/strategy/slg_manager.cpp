/*
 * Sets up, updates and clears the strategy map. InitSceneInfo builds the grid and its root, but
 * updates begin only after InitViewingPosition. From then on CommonUpdate watches which cell is in
 * view and moves the players. Clear returns everything to the state before InitSceneInfo, which
 * calls it first, so a new map can replace an old one directly.
 */
#include "activities/strategy/slg_manager.h"

#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "core/text.h"
#include "host/object/describe.h"
#include "host/scene/game_object.h"
#include "render/owned_resources.h"
#include "resources/resources_manager.h"
#include "script/lua_jit_arr_access.h"

namespace Draxen::Slg
{

SlgManager::SlgManager() = default;
SlgManager::~SlgManager() = default;

void SlgManager::SetArgAccess(LuaCSMemory::LuaJitArrAccess* array)
{
    access = array;
}

void SlgManager::InitSceneInfo(int numPerSide, float size, Vector3 offset)
{
    // Checked before anything is cleared, so a refused call leaves the old map standing. Written
    // as a negated comparison, the test for size also refuses NaN.
    if (numPerSide < 1 || numPerSide >= CELL_CODE || !(size > 0))
        throw std::invalid_argument(Format("A strategy map can't have {0} cells of size {1} a side", numPerSide, size));
    // The scripts may set this callback before the map is built, and Clear would drop it, so it is
    // carried across.
    const auto request = actionReqGridInfo;
    Clear();
    actionReqGridInfo = request;

    gridNumPerSide = numPerSide;
    gridSize = size;
    sceneOffset = offset;
    // One more than the cells in each direction: 10 cells a side give 11 times 11, or 121 heights,
    // all starting at the height of the offset.
    gridHeights.assign(static_cast<size_t>((numPerSide + 1) * (numPerSide + 1)), offset.y);
    cells.resize(static_cast<size_t>(numPerSide + 1));
    // Has to exist before the marker, which is loaded in its name and placed under it.
    root = GameObject::Create("GridRoot");

    AddAssetInfo(SlgConst::GRID_CAMP_EFFECT_ASSET_ID_SELF, SlgConst::GRID_CAMP_EFFECT_ASSET_PATH_SELF);
    AddAssetInfo(SlgConst::GRID_CAMP_EFFECT_ASSET_ID_FRIEND, SlgConst::GRID_CAMP_EFFECT_ASSET_PATH_FRIEND);
    AddAssetInfo(SlgConst::GRID_CAMP_EFFECT_ASSET_ID_ENEMY, SlgConst::GRID_CAMP_EFFECT_ASSET_PATH_ENEMY);
    AddAssetInfo(SlgConst::DETAIL_MOVE_LINE_ASSET_ID_SELF, SlgConst::DETAIL_MOVE_LINE_ASSET_PATH_SELF);
    AddAssetInfo(SlgConst::DETAIL_MOVE_LINE_ASSET_ID_FRIEND, SlgConst::DETAIL_MOVE_LINE_ASSET_PATH_FRIEND);
    AddAssetInfo(SlgConst::DETAIL_MOVE_LINE_ASSET_ID_ENEMY, SlgConst::DETAIL_MOVE_LINE_ASSET_PATH_ENEMY);

    const Ref<Object> marker =
        AppFacade::resManager->LoadAsset(SlgConst::GRID_SELECTING_EFFECT_PATH, TypeOf<GameObject>(), {}, root.Id(), true);
    gridSelectingEffect = Manager::ResourcesManager::ResInstantiate(marker.As<GameObject>(), &root->transform(), false);
    gridSelectingEffect->transform().SetLocalScale(Vector3::One * SlgConst::MARKER_SCALE);
    // Stays hidden until a cell is selected.
    gridSelectingEffect->SetActive(false);
}

void SlgManager::InitViewingPosition(Vector3 pos)
{
    AppFacade::cameraManager->ForceSetSlgCameraPos(pos);
    // Without a grid the camera is still moved, but updates stay off.
    inited = !gridHeights.empty();
}

void SlgManager::CommonUpdate()
{
    if (!inited) return;
    // After Clear the current index is empty and differs from any cell, so the first update always
    // counts as a change.
    if (const Vector2Int viewed = GetCurViewingGridIndex(); viewed != curGridIndex) DoCurGridChanged(viewed);
    for (const auto& [id, player] : playerDic) player->TickMoving();
}

void SlgManager::Clear()
{
    // The lines and the window go first, while the cells, assets and root they were built with
    // still exist.
    ClearDetailMoveLine();
    DestroyWindow(std::nullopt);
    cells.clear();
    simpleMoveLineDic.Clear();
    playerDic.Clear();
    assetDic.clear();
    gridHeights.clear();
    gridNumPerSide = 0;
    // Emptied so that the next map loads its surroundings even if the view falls on the same cell
    // as before.
    curGridIndex.reset();
    actionReqGridInfo = nullptr;
    gridSelectingEffect = nullptr;
    DestroyOwned(root);  // with the marker and all that was pooled
    inited = false;
}

void SlgManager::Destroy()
{
    Clear();
    // Clear leaves the array alone, so it serves one map after another; only Destroy lets go of
    // it.
    access = nullptr;
}

// These names are what the scripts call, so renaming a method here breaks them even though the C++
// still builds.
void SlgManager::Describe(TypeBuilder<SlgManager>& t)
{
    t.Name("Draxen.Slg.SlgManager").Base<DZ::Core::BaseManager>();
    t.Method("SetArgAccess", &SlgManager::SetArgAccess);
    t.Method("InitSceneInfo", &SlgManager::InitSceneInfo);
    t.Method("InitViewingPosition", &SlgManager::InitViewingPosition);
    t.Method("Clear", &SlgManager::Clear);
    t.Method("AddAssetInfo", &SlgManager::AddAssetInfo);
    t.Method("GetCurViewingGridIndex2Lua", &SlgManager::GetCurViewingGridIndex2Lua);
    t.Method("AddGridInfo", &SlgManager::AddGridInfo);
    t.Method("SetGridCamp", &SlgManager::SetGridCamp);
    t.Method("SelectGrid", &SlgManager::SelectGrid);
    t.Method("ForceSetViewingGrid", &SlgManager::ForceSetViewingGrid);
    t.Field<Access::Write>("actionReqGridInfo", &SlgManager::actionReqGridInfo);

    t.Method("AddPlayer", &SlgManager::AddPlayer);
    t.Method("RemovePlayer", &SlgManager::RemovePlayer);
    t.Method("SetPlayerCurPosition", &SlgManager::SetPlayerCurPosition);
    t.Method("ClearPlayerMovePath", &SlgManager::ClearPlayerMovePath);
    t.Method("AddPlayerMovePath", &SlgManager::AddPlayerMovePath);
    t.Method("SetViewMovingPlayerId", &SlgManager::SetViewMovingPlayerId);
    t.Method("ClearAllSimpleMoveLine", &SlgManager::ClearAllSimpleMoveLine);
    t.Method("AddSimpleMoveLine", &SlgManager::AddSimpleMoveLine);
}

static const Registered<SlgManager> registered;

}
