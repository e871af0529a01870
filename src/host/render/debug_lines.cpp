/*
 * Keeps one list of world lines and shows it through the main camera. Code adds lines at any
 * moment of a frame; a hook at the start of each frame takes the passed game time off them and
 * drops those that have run out. A camera layer, which enters itself among the layers when the
 * program starts, turns what is left into line meshes, one for lines that can be hidden and one
 * for the rest.
 */
#include "host/render/debug_lines.h"

#include "host/render/camera.h"
#include "host/render/camera_layer.h"
#include "host/render/drawing/command_executor.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/mesh.h"
#include "host/scene/frame_loop.h"
#include "host/scene/time.h"

#include <climits>
#include <vector>

namespace host
{

static std::vector<DebugLines::Line>& Lines()
{
    // Made on first use, so start-up code elsewhere may add lines before this file's own statics
    // exist. It is never destroyed, so it can still be used while the program ends.
    static std::vector<DebugLines::Line>& lines = *new std::vector<DebugLines::Line>;
    return lines;
}

void DebugLines::Add(Vector3 from, Vector3 to, const Color& color, float seconds, bool depthTest)
{
    Lines().push_back({from, to, color, seconds, depthTest});
}

void DebugLines::AddBox(const Matrix4& place, const Bounds& box, const Color& color)
{
    const auto corner = [&](int i) {
        // The bits of `i` choose the signs: corner 5 is binary 101 and gives (1, -1, 1).
        const Vector3 side{i & 1 ? 1.0f : -1.0f, i & 2 ? 1.0f : -1.0f, i & 4 ? 1.0f : -1.0f};
        return place.TransformPoint(box.center + Vector3::Scale(box.extents, side));
    };
    for (int i = 0; i < 8; ++i) {
        for (const int axis : {1, 2, 4}) {
            // An edge joins two corners that differ in one bit. Starting only where that bit is 0
            // gives each of the 12 edges once.
            if (!(i & axis)) Add(corner(i), corner(i | axis), color);
        }
    }
}

std::span<const DebugLines::Line> DebugLines::Shown()
{
    return Lines();
}

static const int hook = FrameLoop::AddHook(FramePoint::FrameStart, -10, [] {
    // A line of 0 seconds goes even if no game time has passed. One of 0.05 at 0.02 a frame goes
    // at the third start.
    std::erase_if(Lines(), [](DebugLines::Line& line) { return (line.seconds -= Time::deltaTime) <= 0; });
});

namespace
{

/// Draws them over what the main camera shows.
class LineLayer : public CameraLayer
{
public:
    LineLayer() { all.push_back(this); }

    bool IsSeenBy(const Camera& camera, Turn& turn) const override
    {
        turn.sortingOrder = turn.number = INT_MAX;
        return !Lines().empty() && Camera::Main().Get() == &camera;
    }
    void Draw() override
    {
        Draw(true, occluded);
        Draw(false, open);
    }

private:
    struct Kind {
        Ref<Mesh> mesh;
        Ref<Material> material;
    };

    void Draw(bool depthTest, Kind& kind)
    {
        points.clear(), colors.clear(), indices.clear();
        for (const DebugLines::Line& line : Lines()) {
            if (line.depthTest != depthTest) continue;
            for (const Vector3 end : {line.from, line.to}) {
                // Ends are not shared between lines, as each line has its own colour.
                indices.push_back(static_cast<int>(points.size()));
                points.push_back(end), colors.push_back(line.color);
            }
        }
        if (points.empty()) return;
        if (!kind.mesh) {
            constexpr int LessEqual = 4, Always = 8;
            kind.mesh = New<Mesh>();
            kind.mesh->name = "Debug lines";
            kind.material = New<Material>(Shader::Find("Sprites/Default").Get());
            // The depth test belongs to the material, so each kind needs its own.
            kind.material->SetInt("_ZTest", depthTest ? LessEqual : Always);
        }
        kind.mesh->Clear();
        kind.mesh->SetVertices(points);
        kind.mesh->SetColors(std::span<const Color>(colors));
        kind.mesh->SetIndices(indices, MeshTopology::Lines);
        // The points are in world space already, hence the identity.
        CommandExecutor::Get().DrawMesh({.mesh = kind.mesh.Get(),
                                         .material = kind.material.Get(),
                                         .pass = CommandExecutor::ForwardPasses,
                                         .models = {&Matrix4::Identity, 1}});
    }

    Kind occluded, open;
    std::vector<Vector3> points;
    std::vector<Color> colors;
    std::vector<int> indices;
};

const LineLayer& layer = *new LineLayer;

}

}
