/*
 * Tests what decides that something isn't drawn: visibility baked into files, the tool that
 * explains a baked result, occlusion queries and the frustum shell. A baked file hides objects by
 * number, and VisibilityRuntime passes this on to the targets registered under those numbers. The
 * registry is reached through static calls, so the test that fills it removes its entries at the
 * end. The query and frustum tests stand by themselves.
 */
#include "host/device/host_paths.h"
#include "host/render/command_buffer.h"
#include "host/render/debug_lines.h"
#include "host/render/graphics.h"
#include "render/environment/binary_values.h"
#include "render/environment/culling/frustum.h"
#include "render/environment/culling/occlusion_query_manager.h"
#include "render/environment/culling/visibility_debug.h"
#include "render/environment/culling/visibility_runtime.h"
#include "stage.h"

using namespace Draxen;

namespace
{

// Starts as shown, so a false proves that the runtime has called SetVisible.
struct Lod : JobStream::IVisible {
    bool isShown = true;

    void SetVisible(bool visible) override { isShown = visible; }
    Ref<GameObject> GetTarget() const override { return nullptr; }
};

class Culling : public Stage
{
protected:
    const RunFolder folder;
};

TEST_F(Culling, BakedVisibilityReachesTheRegisteredObjects)
{
    // An object's number is its group times 10000 plus its number in the group: "12 3456" hides
    // 123456 and "13 1" hides 130001. No line names 120001, so the wall stays visible.
    WriteFile(HostPaths::temporaryCachePath() + "/visibility/town.pvd", "12 3456\n13 1\n");
    Lod tower, wall, late;
    for (const int id : {123456, 120001, 130001}) VisibilityRuntime::RegisterVisibilityObject(id);
    VisibilityRuntime::RegisterTarget(123456, &tower);
    VisibilityRuntime::RegisterTarget(120001, &wall);

    const auto runtime = Place<VisibilityRuntime>();
    // No file is written for "gone". The exchange hands over the previous scene's data, null in
    // the first turn, and destroying it must not undo what "town" has just hidden.
    for (Ref<VisibilityData> last; const char* scene : {"gone", "town"}) {
        const auto data = Place<VisibilityData>();
        data->dataPath = scene;
        Frames();
        DestroyNow(std::exchange(last, data).Get());  // the last scene goes after the next has come
    }
    VisibilityRuntime::RegisterTarget(130001, &late);
    EXPECT_EQ(std::tie(tower.isShown, wall.isShown, late.isShown), std::tuple(false, true, false));
    EXPECT_TRUE(VisibilityRuntime::QueryVisibility(12, -1));
    EXPECT_GT(runtime->GetVisibilityDataMemory(), 0);

    VisibilityRuntime::OnVisibilityChanged(12, -1, 1);
    EXPECT_EQ(std::tie(tower.isShown, late.isShown), std::tuple(true, false));
    VisibilityRuntime::UnregisterTarget(123456);
    // With -1 as the group the call reaches the wall in group 12. The tower keeps its state
    // because it is no longer registered.
    VisibilityRuntime::OnVisibilityChanged(-1, 0, 0);
    EXPECT_EQ(std::tie(tower.isShown, wall.isShown), std::tuple(true, false));
    runtime->SetEnabled(false);
    EXPECT_TRUE(late.isShown);

    EXPECT_FALSE(VisibilityRuntime::LoadVisibilityData("../town"));
    EXPECT_EQ(log.Take("outside its folder"), 1);
    for (const int id : {123456, 120001, 130001}) VisibilityRuntime::UnregisterVisibilityObject(id);
}

std::string ReportOfAHiddenObject(int rayCount)
{
    // The order of these writes is the format. Four vectors follow whatever rayCount says, so a
    // huge count promises more than the bytes hold.
    BinaryWriter report;
    const auto writeVectors = [&](int count) {
        while (count-- > 0) WriteVector3(report, {2, 4, 6});
    };
    report.Write(7);
    writeVectors(2);
    for (const int number : {1, 12, 5}) report.Write(number);
    writeVectors(2);
    for (const int number : {1, rayCount}) report.Write(number);
    writeVectors(4);
    report.Write(0);
    return report.bytes;
}

TEST_F(Culling, TheBakeToolGetsItsArgumentsUntouchedAndItsReportIsShown)
{
    const auto before = std::filesystem::current_path();
    std::filesystem::current_path(HostPaths::temporaryCachePath());
    const std::string tools = VisibilityDebug::workDir, tool = tools + VisibilityDebug::bakeProcessFile;
    // Prints a bar after each argument, so a scene name split at its space or cut at its semicolon
    // would show.
    WriteFile(tool, "#!/bin/sh\nprintf '%s|' \"$@\" > arguments\n");
    std::filesystem::permissions(tool, std::filesystem::perms::owner_all);
    WriteFile(tools + "visibility.debug", ReportOfAHiddenObject(1));

    const auto debug = Place<VisibilityDebug>({1, 2.5f, 3});
    debug->sceneFile = "a b; exit";
    debug->DebugPosition();
    EXPECT_EQ(ReadWholeFile("arguments"), Format("debug|{0}a b; exit|{0}visibility.debug|1|2.5|3|", tools));
    debug->DebugMesh(12, 5);
    EXPECT_EQ(debug->GetDebugResultText(), "<color=#FF3333>不可见</color>");
    // Half of {2, 4, 6}, the value of the vectors in the report: it holds a size, not extents.
    EXPECT_EQ(debug->debugResult->bounds.extents, (Vector3{1, 2, 3}));
    Frames();

    WriteFile(tools + "visibility.debug", ReportOfAHiddenObject(INT32_MAX));
    // The cell stands before the count in the report, so it has been read by the time the bytes
    // run out. The earlier result must not linger beside it.
    EXPECT_THROW(debug->DebugPosition(), std::out_of_range);
    EXPECT_EQ(debug->cell->cellIndex, 7);
    EXPECT_FALSE(debug->debugResult);
    std::filesystem::current_path(before);
}

TEST_F(Culling, AnOcclusionQueryIsPendingUntilItsAnswerIsPolled)
{
    OcclusionQueryManager& queries = OcclusionQueryManager::instance();
    OcclusionQueryManager::queryMaterial()->SetShader(Shader::Find(OcclusionQueryManager::OCCLUSION_QUERY_SHADER).Get());
    const auto cmd = Make<CommandBuffer>();
    // Makes room for queries 0 to 2, so -1 and 7 below lie outside.
    queries.PrepareQueryData(3);
    queries.QueryAABB(*cmd, 1, {{}, {1, 2, 3}});
    Graphics::Execute(*cmd);
    queries.UpdateQueries();
    EXPECT_FALSE(queries.IsPending(1));

    OcclusionQueryManager::OnOcclusionQueryPolled(2, false);
    OcclusionQueryManager::OnOcclusionQueryPolled(7, false);
    EXPECT_FALSE(queries.GetVisible(2));
    // Without an answer an object counts as visible, so a late or lost query hides nothing.
    for (const int unanswered : {-1, 0, 7}) EXPECT_TRUE(queries.IsPending(unanswered) && queries.GetVisible(unanswered));
}

TEST(Frustum, AShellTakesWhatLiesBetweenItsSpheres)
{
    // Planes 1000 units away reject none of these boxes, so the spheres alone decide.
    const Plane wide{Vector3::Up, 1000};
    Gazon::FourPlaneTwoSphereFrustum shell;
    shell.SetCone(std::array{wide, wide, wide, wide});
    shell.SetSpheres({}, 20, 10);
    // The boxes reach 1 unit to either side. At 0 the box lies within the inner sphere and is out,
    // at 10 and 20 it straddles a sphere and gives 0, at -15 it lies wholly between them and gives
    // 1.
    for (const auto& [x, side] : {std::pair{0.0f, -1}, {10, 0}, {-15, 1}, {20, 0}, {30, -1}})
        EXPECT_EQ(shell.TestAABB({{x, 0, 0}, Vector3::One}, false), side) << x;
    // With true, the box that straddles the outer sphere counts as outside instead of 0.
    EXPECT_EQ(shell.TestAABB({{20, 0, 0}, Vector3::One}, true), -1);
}

}
