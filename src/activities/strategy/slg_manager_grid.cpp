/*
 * Converts between cells and world positions, and keeps scene objects only for the window of cells
 * around the viewed one. DoCurGridChanged moves the window: cells that leave it go through
 * DestroyGrid, new ones through InstantiateGrid, which asks the scripts for a cell it doesn't know
 * yet. Both pass the item and the camp of a cell on to InstantiateGridObj and DestroyGridObj,
 * which reuse pooled objects or load new ones in two asynchronous steps. The state of the SlgGrid
 * tells the callbacks whether the object is still wanted.
 */
#include "activities/strategy/slg_manager.h"
#include "app/app_facade.h"
#include "camera/camera_manager.h"
#include "core/guarded.h"
#include "core/text.h"
#include "host/scene/game_object.h"
#include "resources/resources_manager.h"

namespace Draxen::Slg
{

using JobStream::AsyncState;

// ---- Cells

size_t SlgManager::PlaceOf(int x, int y) const
{
    // Index 0 is accepted although valid cells start at 1, so a row takes gridNumPerSide + 1
    // places: with 100 cells per side, (2, 3) lies at 2 * 101 + 3 = 205.
    if (gridHeights.empty() || x < 0 || x > gridNumPerSide || y < 0 || y > gridNumPerSide)
        throw std::out_of_range(Format("The cell ({0}, {1}) lies outside the strategy map", x, y));
    return static_cast<size_t>(x * (gridNumPerSide + 1) + y);
}

SlgManager::Cell* SlgManager::FindCell(int x, int y)
{
    if (!CheckIsValidGrid(x, y)) return nullptr;
    std::vector<Cell>& row = cells[static_cast<size_t>(x)];
    return row.empty() ? nullptr : &row[static_cast<size_t>(y)];
}

SlgManager::Cell& SlgManager::AddCell(int x, int y)
{
    std::vector<Cell>& row = cells.at(static_cast<size_t>(x));
    // The first known cell allocates its whole row; later calls find it at full length, so
    // references to its cells stay valid.
    row.resize(cells.size());
    return row.at(static_cast<size_t>(y));
}

Vector3 SlgManager::GetGridPosition(int x, int y) const
{
    // With a gridSize of 1 and no offset, the centre of (1, 1) is at x 0.5 and z 0.5, that of (2,
    // 1) at x 1 and z 1.5.
    const float shift = x % 2 == 1 ? 0.5f : 0;
    return {sceneOffset.x + (static_cast<float>(y) - shift) * gridSize, gridHeights[PlaceOf(x, y)],
            sceneOffset.z + (static_cast<float>(x) - 0.5f) * gridSize};
}

Vector3 SlgManager::GetGroundPosition(int x, int y) const
{
    return GetGridPosition(x, y) + Vector3::Up * SlgConst::GROUND_HEIGHT;
}

Vector2Int SlgManager::GetGridIndexByPosition(Vector3 position) const
{
    const auto cellAt = [this](float distance) {
        const float cell = distance / gridSize;
        // Dividing by a gridSize of 0 can give infinity, which no int can hold; the lowest int
        // replaces it and fails CheckIsValidGrid.
        return std::isinf(cell) ? std::numeric_limits<int>::min() : Mathx::CeilToInt(cell);
    };
    const int x = cellAt(position.z - sceneOffset.z);
    // The row has to be known first, as it decides the shift. With a gridSize of 1, x 1 in row 2
    // becomes 0.5 and rounds up to column 1.
    return {x, cellAt(position.x - sceneOffset.x - (x % 2 == 0 ? 0.5f * gridSize : 0))};
}

Vector2Int SlgManager::GetCurViewingGridIndex() const
{
    const Vector2Int index = GetGridIndexByPosition(AppFacade::cameraManager->GetSlgLookAtPosition());
    // std::clamp needs an upper bound that isn't below the lower one; without a map the result is
    // (1, 1).
    const int last = std::max(1, gridNumPerSide);
    return {std::clamp(index.x, 1, last), std::clamp(index.y, 1, last)};
}

int SlgManager::GetCurViewingGridIndex2Lua() const
{
    const Vector2Int index = GetCurViewingGridIndex();
    return index.x * CELL_CODE + index.y;
}

void SlgManager::AddGridInfo(int x, int y, float height, float rot, int resId)
{
    const size_t place = PlaceOf(x, y);
    Cell& cell = AddCell(x, y);
    if (cell.item) throw std::invalid_argument(Format("The cell ({0}, {1}) has already been added", x, y));
    // The height is stored first because GetGridPosition reads it back from gridHeights.
    gridHeights[place] = height;
    cell.item = Make<SlgGridItem>(resId, GetGridPosition(x, y), rot);
    // A camp may have been set, or the marker placed, before this height was known, so both are
    // moved to the new ground.
    if (cell.camp) cell.camp->position = GetGroundPosition(x, y);
    Transform& marker = gridSelectingEffect->transform();
    if (GetGridIndexByPosition(marker.position()) == Vector2Int{x, y}) marker.SetPosition(GetGroundPosition(x, y));
}

void SlgManager::SetGridCamp(int x, int y, int campId)
{
    if (!CheckIsValidGrid(x, y)) return;  // it would never be shown
    const Vector3 place = GetGroundPosition(x, y);
    Cell& cell = AddCell(x, y);
    if (cell.camp) throw std::invalid_argument(Format("The cell ({0}, {1}) already has a camp", x, y));
    // A camp from SELF to ENEMY takes its negated id as asset id; other ids give asset 0, for
    // which InstantiateGridObj does nothing.
    const bool isCamp = campId >= static_cast<int>(SlgCampType::SELF) && campId <= static_cast<int>(SlgCampType::ENEMY);
    cell.camp = Make<SlgGridCampEffect>(isCamp ? -campId : 0, place);
}

void SlgManager::SelectGrid(int x, int y)
{
    const bool isValid = CheckIsValidGrid(x, y);
    if (isValid) gridSelectingEffect->transform().SetPosition(GetGroundPosition(x, y));
    gridSelectingEffect->SetActive(isValid);
}

void SlgManager::ForceSetViewingGrid(int x, int y) const
{
    const Vector3 centre = GetGridPosition(x, y);
    AppFacade::cameraManager->ForceSetSlgCameraPos({centre.x, sceneOffset.y, centre.z});
}

// ---- The window

bool SlgManager::CheckNearby(Vector2Int centre, int x, int y)
{
    return std::abs(x - centre.x) <= scanRange && std::abs(y - centre.y) <= scanRange;
}

/// The cells that are new come ring by ring, so that the ground under the camera fills first.
void SlgManager::DoCurGridChanged(Vector2Int viewed)
{
    // This has to run while curGridIndex still names the old window.
    DestroyWindow(viewed);
    const std::optional<Vector2Int> before = std::exchange(curGridIndex, viewed);
    const auto enter = [&](int x, int y) {
        const bool isSameMap = curGridIndex == viewed;  // the scripts may have cleared or rebuilt it when asked for a cell
        if (isSameMap && !(before && CheckNearby(*before, x, y))) InstantiateGrid(x, y);
    };

    enter(viewed.x, viewed.y);
    // A cell in ring r is at most r + step cells away from the old centre, so the rings up to
    // scanRange - step were in view already. A move by 3 cells starts at ring 48, a first window
    // at ring 1.
    const int step = before ? std::max(std::abs(viewed.x - before->x), std::abs(viewed.y - before->y)) : scanRange;
    const int firstNewRing = std::max(1, scanRange - step + 1);
    for (int ring = firstNewRing; ring <= scanRange; ++ring) {
        for (int x = viewed.x - ring; x <= viewed.x + ring; ++x) {
            enter(x, viewed.y + ring);
            enter(x, viewed.y - ring);
        }
        // The corners were entered with the two rows above, so the columns leave them out: ring 1
        // has 2 * 3 + 2 * 1 = 8 cells.
        for (int y = viewed.y - ring + 1; y < viewed.y + ring; ++y) {
            enter(viewed.x + ring, y);
            enter(viewed.x - ring, y);
        }
    }
}

void SlgManager::DestroyWindow(std::optional<Vector2Int> keptAround)
{
    if (!curGridIndex) return;
    const Vector2Int centre = *curGridIndex;
    for (int x = centre.x - scanRange; x <= centre.x + scanRange; ++x) {
        for (int y = centre.y - scanRange; y <= centre.y + scanRange; ++y) {
            // If the centre goes from column 60 to 55 in the same row, columns 5 to 105 stay: y
            // jumps from 10 to 105, and 106 to 110 are destroyed.
            if (keptAround && CheckNearby(*keptAround, x, y))
                y = keptAround->y + scanRange;  // the last one of this row that stays
            else
                DestroyGrid(x, y);
        }
    }
}

void SlgManager::InstantiateGrid(int x, int y)
{
    if (!CheckIsValidGrid(x, y)) return;
    const Cell* cell = FindCell(x, y);
    if (!cell || !cell->item) {
        // Only an AddGridInfo made within this call shows the cell now; a later one is stored
        // until the cell enters the window again.
        Guarded("SlgManager.actionReqGridInfo ", [&] { actionReqGridInfo(x, y); });
        cell = inited ? FindCell(x, y) : nullptr;  // the scripts may have cleared the map
        if (!cell || !cell->item) return;
    }
    InstantiateGridObj(*cell->item);
    if (cell->camp) InstantiateGridObj(*cell->camp);
}

void SlgManager::DestroyGrid(int x, int y)
{
    const Cell* cell = FindCell(x, y);
    if (cell && cell->item) DestroyGridObj(*cell->item);
    if (cell && cell->camp) DestroyGridObj(*cell->camp);
}

// ---- Objects

void SlgManager::AddAssetInfo(int id, const std::string& path)
{
    if (!assetDic.try_emplace(id, SlgAsset{path + ".prefab"}).second)
        throw std::invalid_argument(Format("The map asset {0} has already been added", id));
}

void SlgManager::InstantiateGridObj(SlgGrid& grid)
{
    // A grid that is loading, instantiating or done is left alone, so its object isn't requested
    // twice.
    if (grid.assetId() == 0 || (grid.state() != AsyncState::AS_INIT && grid.state() != AsyncState::AS_CANCELED)) return;
    const auto found = assetDic.find(grid.assetId());
    if (found == assetDic.end()) return;

    SlgAsset& asset = found->second;
    while (!asset.pool.empty()) {
        const Ref<GameObject> pooled = asset.pool.front();
        asset.pool.pop_front();
        // A pooled object may have been destroyed in the meantime, which leaves an empty Ref.
        if (!pooled) continue;
        pooled->SetActive(true);
        return grid.OnInstantiateDone(pooled.Get());
    }

    // The state has to change before the request, since OnAssetLoadDone ignores a grid that isn't
    // in AS_LOAD_ASSET.
    grid.OnAssetLoadStart();
    int64_t taskId = 0;
    AppFacade::resManager->LoadAssetAsync(asset.path, TypeOf<GameObject>(), taskId,
                                          Call(this, &SlgManager::OnAssetLoadDone, Ref<SlgGrid>(&grid)),
                                          Manager::LoadSessionKey::InvalidKey);
    grid.OnRegiserAsyncLoadId(taskId);
}

void SlgManager::OnAssetLoadDone(Ref<SlgGrid> grid, Ref<Object> loaded)
{
    if (!grid || grid->state() != AsyncState::AS_LOAD_ASSET) return;
    const Ref<GameObject> asset = loaded.As<GameObject>();
    if (!asset || !root) return grid->OnAssetLoadFailed(asset.Get());
    grid->OnAssetLoadDone(asset.Get());
    const int taskId = AppFacade::resManager->ResInstantiateAsync(nullptr, asset, &root->transform(), false,
                                                                  Call(this, &SlgManager::OnInstantiateDone, grid, asset), 0);
    if (taskId != 0) grid->OnInstantiateStart(taskId);
}

void SlgManager::OnInstantiateDone(Ref<SlgGrid> grid, Ref<GameObject> asset, Ref<GameObject> instance)
{
    // The grid went away or was canceled during the instantiation, so the new instance has no
    // owner and would stay in the scene.
    if (!grid || grid->state() != AsyncState::AS_INSTANTIATE) return DestroyLater(instance.Get());
    if (!instance) return grid->OnInstantiateFailed(nullptr);
    instance->name = asset->name;
    grid->OnInstantiateDone(instance.Get());
}

// Undoes as much as InstantiateGridObj has reached: a finished object goes back to the pool of its
// asset, a running task is stopped. In other states there is nothing to undo.
void SlgManager::DestroyGridObj(SlgGrid& grid)
{
    const auto& resources = AppFacade::resManager;
    switch (grid.state()) {
        case AsyncState::AS_DONE:
            if (grid.obj) {
                grid.obj->SetActive(false);
                assetDic.at(grid.assetId()).pool.push_back(grid.obj);
            }
            return grid.OnObjRebycle();
        case AsyncState::AS_INSTANTIATE:
            if (resources) resources->StopResInstantiateAsync(nullptr, grid.asyncInstId(), 0);
            return grid.OnCanceled();
        case AsyncState::AS_LOAD_ASSET:
            if (resources) resources->CancelAssetAsyncTask(grid.asyncLoadId());
            return grid.OnCanceled();
        default: return;
    }
}

}
