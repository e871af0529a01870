#pragma once

#include "activities/strategy/slg_const.h"
#include "activities/strategy/slg_grid.h"
#include "activities/strategy/slg_player_entity.h"
#include "app/base_manager.h"
#include "core/containers/ordered_map.h"

#include <deque>
#include <memory>
#include <optional>
#include <unordered_map>

namespace LuaCSMemory
{
class LuaJitArrAccess;
}

namespace Draxen::Slg
{

/// The square map of the strategy mode. Only the cells around the point that the camera looks at have scene objects; the
/// scripts are asked for a cell when it first comes into view. Rows (x) run along the world's z axis, columns (y) along its
/// x axis, both counted from 1, and odd rows are shifted by half a cell.
class SlgManager : public DZ::Core::BaseManager
{
public:
    static constexpr int scanRange = 50;     // cells to each side of the viewed one
    static constexpr int CELL_CODE = 10000;  // scripts know a cell as x * CELL_CODE + y

    SlgManager();
    ~SlgManager() override;
    void CommonUpdate() override;
    void Destroy() override;

    // ---- The map. Adding a key twice throws, and so does a cell outside 0 to `gridNumPerSide`.
    void SetArgAccess(LuaCSMemory::LuaJitArrAccess* array);
    void InitSceneInfo(int numPerSide, float size, Vector3 offset);
    void InitViewingPosition(Vector3 pos);  // from now on it ticks
    void Clear();
    void AddAssetInfo(int id, const std::string& path);
    void AddGridInfo(int x, int y, float height, float rot, int resId);
    void SetGridCamp(int x, int y, int campId);  // shows when the cell next comes into view
    void SelectGrid(int x, int y);               // an invalid cell hides the marker
    void ForceSetViewingGrid(int x, int y) const;
    int GetCurViewingGridIndex2Lua() const;

    Vector3 GetGridPosition(int x, int y) const;
    Vector2Int GetGridIndexByPosition(Vector3 position) const;
    Vector2Int GetCurViewingGridIndex() const;
    bool CheckIsValidGrid(int x, int y) const { return x >= 1 && x <= gridNumPerSide && y >= 1 && y <= gridNumPerSide; }

    Callback<void(int x, int y)> actionReqGridInfo;  // answers by `AddGridInfo`

    // ---- Units and their lines. An unknown id does nothing.
    void AddPlayer(int id, Entites::Entity* entity, Vector3 pos);
    void RemovePlayer(int id);
    void SetPlayerCurPosition(int id, Vector3 pos);
    void ClearPlayerMovePath(int id);
    void AddPlayerMovePath(int id);      // in the shared array: the count, then cell and time of each waypoint
    void SetViewMovingPlayerId(int id);  // whose path is drawn
    void AddSimpleMoveLine();            // in the shared array: the count, then an unused value, key, start and end of each
    void ClearAllSimpleMoveLine();

    static void Describe(TypeBuilder<SlgManager>& t);

private:
    friend class SlgPlayerEntity;

    struct SlgAsset {
        std::string path;
        std::deque<Ref<GameObject>> pool;  // inactive, the oldest first
    };
    struct Cell {
        Held<SlgGridItem> item;
        Held<SlgGridCampEffect> camp;
    };

    // Cells
    size_t PlaceOf(int x, int y) const;
    Cell& AddCell(int x, int y);
    Cell* FindCell(int x, int y);
    Vector3 GetGroundPosition(int x, int y) const;
    static bool CheckNearby(Vector2Int centre, int x, int y);
    void DoCurGridChanged(Vector2Int viewed);
    void DestroyWindow(std::optional<Vector2Int> keptAround);
    void InstantiateGrid(int x, int y);
    void DestroyGrid(int x, int y);

    // Their objects
    void InstantiateGridObj(SlgGrid& grid);
    void DestroyGridObj(SlgGrid& grid);
    void OnAssetLoadDone(Ref<SlgGrid> grid, Ref<Object> asset);
    void OnInstantiateDone(Ref<SlgGrid> grid, Ref<GameObject> asset, Ref<GameObject> instance);

    // The chosen unit's path
    void ClearDetailMoveLine();
    void AddDetailMoveLine(SlgCampType campType, Vector3 from, Vector3 to);
    void OnDetailMoveLineMoveNextPosition();
    void UpdateDetailMoveLineCurPosition(Vector3 position);

    bool inited = false;
    Held<LuaCSMemory::LuaJitArrAccess> access;
    int gridNumPerSide = 0;
    float gridSize = 1;
    Vector3 sceneOffset;
    std::vector<float> gridHeights;          // by `PlaceOf`; empty without a map
    std::vector<std::vector<Cell>> cells;    // by row and column; a row is empty until one of its cells is known
    std::optional<Vector2Int> curGridIndex;  // the centre of the window that has objects
    std::unordered_map<int, SlgAsset> assetDic;
    Ref<GameObject> root, gridSelectingEffect;

    int curViewMovingPlayerId = 0;
    std::deque<Held<SlgDetailMoveLine>> gridDetailMoveLineInfos;
    OrderedMap<int, Held<SlgSimpleMoveLine>> simpleMoveLineDic;
    OrderedMap<int, std::unique_ptr<SlgPlayerEntity>> playerDic;
};

}
