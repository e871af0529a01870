#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/object.h"

#include <vector>

namespace Draxen
{

/// Asks the GPU whether boxes can be seen. A query without an answer counts as pending and visible.
class OcclusionQueryManager
{
public:
    static constexpr char OCCLUSION_QUERY_SHADER[] = "Unlit/OcclusionQuery";

    static OcclusionQueryManager& instance();
    static Ref<Material> queryMaterial();
    static Ref<Mesh> queryMesh();  // a unit cube

    void PrepareQueryData(int count) { queryCount = count; }  // the queries in use are numbered from 0
    void QueryAABB(CommandBuffer& cmd, int queryId, const Bounds& bounds);
    void QueryCube(CommandBuffer& cmd, int queryId, const Matrix4& matrix);

    void UpdateQueries();  // forgets the old answers and collects those that have arrived
    static void OnOcclusionQueryPolled(int queryID, bool visible);
    bool IsPending(int queryID) const { return ResultOf(queryID).pending; }
    bool GetVisible(int queryID) const { return ResultOf(queryID).visible; }

private:
    struct Result {
        bool pending = true, visible = true;
    };

    bool HasEntry(int queryID) const { return queryID >= 0 && queryID < std::ssize(results); }
    Result ResultOf(int queryID) const { return HasEntry(queryID) ? results[queryID] : Result(); }

    std::vector<Result> results;
    int queryCount = 0;
};

}
