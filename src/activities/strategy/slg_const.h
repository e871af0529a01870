#pragma once

namespace Draxen::Slg
{

enum class SlgCampType : int { NONE, SELF, FRIEND, ENEMY };

/// The markers and lines of the strategy map. Their ids are negative, to differ from the scripts' own.
struct SlgConst {
    static constexpr float GROUND_HEIGHT = 0.3f;  // above the ground, for all of them
    static constexpr float MARKER_SCALE = 0.7f;
    static constexpr char GRID_SELECTING_EFFECT_PATH[] = "Effect/prefabs/scene/ef_1002_014.prefab";

    static constexpr int GRID_CAMP_EFFECT_ASSET_ID_SELF = -1, GRID_CAMP_EFFECT_ASSET_ID_FRIEND = -2,
                         GRID_CAMP_EFFECT_ASSET_ID_ENEMY = -3;
    static constexpr char GRID_CAMP_EFFECT_ASSET_PATH_SELF[] = "Effect/prefabs/scene/ef_1002_012";
    static constexpr char GRID_CAMP_EFFECT_ASSET_PATH_FRIEND[] = "Effect/prefabs/scene/ef_1002_011";
    static constexpr char GRID_CAMP_EFFECT_ASSET_PATH_ENEMY[] = "Effect/prefabs/scene/ef_1002_013";

    static constexpr int DETAIL_MOVE_LINE_ASSET_ID_SELF = -11, DETAIL_MOVE_LINE_ASSET_ID_FRIEND = -12,
                         DETAIL_MOVE_LINE_ASSET_ID_ENEMY = -13;
    static constexpr char DETAIL_MOVE_LINE_ASSET_PATH_SELF[] = "Effect/prefabs/scope/ef_1008_05";
    static constexpr char DETAIL_MOVE_LINE_ASSET_PATH_FRIEND[] = "Effect/prefabs/scope/ef_1008_05";
    static constexpr char DETAIL_MOVE_LINE_ASSET_PATH_ENEMY[] = "Effect/prefabs/scope/ef_1008_05";
};

}
