#pragma once

#include "core/names.h"
#include "host/maths/shapes.h"
#include "host/scene/component.h"

#include <optional>
#include <unordered_map>

namespace Draxen
{

/// Asks the bake tool why objects are visible or not from its place, and draws the answer for one of them.
class VisibilityDebug : public Component
{
public:
    enum class CalculateResult : int {
        RayCheckVisible,
        RayCheckInvisible,
        GroupCheckInvisible,
        DiscardTooNear,
        DiscardTooFar,
        DiscardCellUnderground,
    };
    struct RayPair {
        Vector3 src, dst;
    };
    struct MeshResult {
        int key = 0, index = 0;  // pack and object
        Bounds bounds;
        CalculateResult result{};
        std::vector<RayPair> rays;
        RayPair hitRay;
        std::vector<Vector3> discardSamples;
    };
    struct CellDebug {
        int cellIndex = -1;
        Bounds cellBounds;
        std::unordered_map<int64_t, MeshResult> meshResults;  // by visibility id
    };

    static constexpr char workDir[] = "Assets/1stLibrary/VisibilityBake/", bakeProcessFile[] = "VisibilityBake.exe";

    std::string sceneFile;   // the scene's bake data, below `workDir`
    int key = 0, index = 0;  // the object to inspect

    std::optional<CellDebug> cell;
    std::optional<MeshResult> debugResult;
    bool queryResult = false;  // what the runtime says of the same object

    bool cellReady() const { return cell.has_value(); }

    void DebugPosition();                    // blocks until the tool has ended, then reads its report
    void LoadData(const std::string& path);  // throws for a missing or damaged report; what was read of it stays
    void DebugMesh() { DebugMesh(key, index); }
    void DebugMesh(int key, int index);

    static std::string_view GetDebugResultText(const MeshResult* result);
    std::string_view GetDebugResultText() const { return GetDebugResultText(debugResult ? &*debugResult : nullptr); }

    static void Describe(TypeBuilder<VisibilityDebug>& t);

protected:
    void Update() override;  // draws
};

}
