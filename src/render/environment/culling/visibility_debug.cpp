/*
 * Shows in the scene why a baked visibility cell sees an object or not. DebugPosition runs the
 * bake program for the object's position and loads its report into a cell with a map of mesh
 * results. DebugMesh then picks one result from that map and asks the runtime about the same
 * object, and Update draws the cell and the picked result in every frame.
 */
#include "render/environment/culling/visibility_debug.h"

#include "core/text.h"
#include "host/device/program.h"
#include "host/device/whole_file.h"
#include "host/object/describe.h"
#include "host/render/debug_lines.h"
#include "host/scene/transform.h"
#include "render/environment/binary_values.h"
#include "render/environment/culling/visibility_runtime.h"

#include <filesystem>

namespace Draxen
{

static int64_t VisibilityId(int key, int index)
{
    // Widened before the multiplication, so a large key does not overflow 32 bits. Ids are
    // distinct as long as the index stays from 0 to below IdsPerPack.
    return int64_t{key} * VisibilityRuntime::IdsPerPack + index;
}

static VisibilityDebug::RayPair ReadRay(BinaryReader& reader)
{
    return {ReadVector3(reader), ReadVector3(reader)};
}

static VisibilityDebug::MeshResult ReadResult(BinaryReader& reader)
{
    // The reads follow the order of the report, with each list led by its count, so none of them
    // can be moved.
    VisibilityDebug::MeshResult mesh;
    mesh.key = reader.Read<int32_t>();
    mesh.index = reader.Read<int32_t>();
    mesh.bounds = ReadBounds(reader);
    mesh.result = static_cast<VisibilityDebug::CalculateResult>(reader.Read<int32_t>());
    mesh.rays.resize(ReadCount(reader, sizeof(VisibilityDebug::RayPair)));
    for (auto& ray : mesh.rays) ray = ReadRay(reader);
    mesh.hitRay = ReadRay(reader);
    mesh.discardSamples.resize(ReadCount(reader, sizeof(Vector3)));
    for (Vector3& sample : mesh.discardSamples) sample = ReadVector3(reader);
    return mesh;
}

void VisibilityDebug::DebugPosition()
{
    if (sceneFile.empty()) return;
    // The names are appended without a separator, so a folder that is not empty has to end in one.
    const std::string folder = workDir, report = folder + "visibility.debug";
    const Vector3 at = transform().position();
    RunProgram(std::filesystem::current_path() / (folder + bakeProcessFile),
               {"debug", folder + sceneFile, report, ToText(at.x), ToText(at.y), ToText(at.z)});
    LoadData(report);
}

void VisibilityDebug::LoadData(const std::string& path)
{
    // The picked result belongs to the old report and goes first. If the file is missing, the old
    // cell itself stays, because it is replaced only after the bytes are there.
    debugResult.reset();
    const std::optional<std::string> bytes = ReadWholeFile(path);
    if (!bytes) throw std::runtime_error("There is no visibility report at " + path);

    BinaryReader reader(*bytes);
    cell = CellDebug();
    cell->cellIndex = reader.Read<int32_t>();
    cell->cellBounds = ReadBounds(reader);
    // A count of zero or less leaves the cell without meshes.
    for (int left = reader.Read<int32_t>(); left > 0; --left) {
        MeshResult mesh = ReadResult(reader);
        // Taken before the mesh is moved into the map.
        const int64_t id = VisibilityId(mesh.key, mesh.index);
        if (!cell->meshResults.emplace(id, std::move(mesh)).second)
            throw std::invalid_argument(Format("The visibility report has the object {0} twice", id));
    }
}

void VisibilityDebug::DebugMesh(int key, int index)
{
    if (!cell) return;
    const auto found = cell->meshResults.find(VisibilityId(key, index));
    // Holds a copy. An object that the report does not mention clears the previous pick, so
    // nothing stale is drawn.
    debugResult = found != cell->meshResults.end() ? std::optional(found->second) : std::nullopt;
    queryResult = VisibilityRuntime::QueryVisibility(key, index);
}

std::string_view VisibilityDebug::GetDebugResultText(const MeshResult* result)
{
    static constexpr std::string_view verdicts[] = {
        "<color=#33FF33>可见</color>",
        "<color=#FF3333>不可见</color>",
        "<color=#FF3333>组检测不可见</color>",
        "<color=#33FF33>Cell和模型距离太近</color>",
        "<color=#FFFF33>Cell和模型距离太远</color>",
        "<color=#FFFF33>Cell 在地下</color>",
    };
    if (!result) return {};
    // The texts stand in the order of the enum's values. A negative value turns into a huge
    // unsigned one, so the single comparison below rejects it too and gives an empty text.
    const auto verdict = static_cast<size_t>(result->result);
    return verdict < std::size(verdicts) ? verdicts[verdict] : std::string_view();
}

void VisibilityDebug::Update()
{
    constexpr float Faint = 0.3f;
    if (cell) DebugLines::AddBox(Matrix4::Identity, cell->cellBounds, Color::Cyan.WithAlpha(Faint));
    if (!debugResult) return;

    const bool isSeen = debugResult->result == CalculateResult::RayCheckVisible;
    const bool isHidden = debugResult->result == CalculateResult::RayCheckInvisible;
    // Gray stands for the verdicts that were reached without a ray check deciding either way.
    const Color color = isSeen ? Color::Green : isHidden ? Color::Red : Color::Gray;
    DebugLines::AddBox(Matrix4::Identity, debugResult->bounds, color.WithAlpha(Faint));
    // A visible object shows just the ray that hit. A hidden one shows the rays and the discarded
    // samples listed for it.
    if (isSeen) DebugLines::Add(debugResult->hitRay.src, debugResult->hitRay.dst, Color::Red);
    if (!isHidden) return;
    for (const RayPair& ray : debugResult->rays) DebugLines::Add(ray.src, ray.dst, Color::Magenta);
    // A point has no length to draw, so each sample becomes a short line downwards.
    for (const Vector3 sample : debugResult->discardSamples) DebugLines::Add(sample, sample + Vector3::Down, Color::Magenta);
}

void VisibilityDebug::Describe(TypeBuilder<VisibilityDebug>& t)
{
    t.Name("VisibilityDebug").Base<Component>();
    t.Saved("sceneFile", &VisibilityDebug::sceneFile);
    t.Saved("key", &VisibilityDebug::key);
    t.Saved("index", &VisibilityDebug::index);
}

static const Registered<VisibilityDebug> registered;

}
