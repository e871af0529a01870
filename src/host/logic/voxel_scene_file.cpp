/*
 * Builds a scene from two JSON files in a folder: one gives the number of regions and the minimum
 * corner, the other the list of shapes. World units become hundredths counted from that corner,
 * the measure the scene works in. Either file may be missing. A JSON error is logged, and the
 * scene is made from what had been read until then. Without a single shape it gets a flat ground.
 */
#include "host/logic/client_world.h"
#include "host/object/json.h"

namespace host
{

namespace
{

// 128 columns of 50 hundredths are the 64 world units that a region measures below; the two must
// change together.
constexpr int ColumnsPerRegion = 128;

float Number(const Json& value)
{
    // Numbers may also be written as text. Text that isn't a number gives 0.
    return value.kind() == Json::Kind::Text ? std::strtof(value.AsText().c_str(), nullptr) : static_cast<float>(value.AsDouble());
}

Vector3 Point(const Json& shape, std::string_view name, Vector3 otherwise)
{
    const Json* const value = shape.Find(name);
    return value ? Vector3{Number((*value)[size_t{0}]), Number((*value)[1]), Number((*value)[2])} : otherwise;
}

/// In the file everything is in world units. "at" is the middle of the underside, "turn" is in degrees.
VoxelShape ReadShape(const Json& json, Vector3 minimum, Vector3 size)
{
    const std::string& kind = json["shape"].AsText();
    const Vector3 middle = minimum + Vector3{size.x / 2, 0, size.z / 2};
    // With a minimum of -32, a place at 0 becomes 3200. A shape without "at" lies in the middle of
    // the scene, at its lowest height.
    const Vector3 at = (Point(json, "at", middle) - minimum) * 100;
    const Vector3 extent = Point(json, "size", size) * 100;

    VoxelShape shape{at.x, at.z, extent.x, extent.z, static_cast<float>(json.Double("turn")), at.y};
    // "y" is a height in the world, not above the shape's underside: 0 over a minimum of -50 gives
    // 5000.
    const float surface = (static_cast<float>(json.Double("y")) - minimum.y) * 100;
    if (kind == "plane" || kind == "water") {
        shape.heights = {surface};
    } else if (kind == "box") {
        shape.heights = {at.y + extent.y};
    } else if (kind == "ramp") {
        shape.heights = {at.y, at.y + extent.y};  // rises towards +z
    } else if (kind == "heightmap") {
        shape.heightsAcross = json["across"].AsInt();
        for (const Json& height : json["heights"].Items()) shape.heights.push_back(at.y + Number(height) * extent.y);  // 0 to 1
        // The test for less than 1 comes first, as it keeps the remainder from dividing by 0.
        if (shape.heightsAcross < 1 || shape.heights.empty() || shape.heights.size() % shape.heightsAcross) {
            throw JsonError("heights don't fill their rows");
        }
    } else {
        throw JsonError("unknown shape " + kind);
    }
    for (float& height : shape.heights) height = std::max(height, shape.bottom + 1);  // else there would be no ground
    shape.isGround = kind == "plane" || kind == "heightmap";
    const int layer = json.Int("layer", kind == "water" ? 3 : 1);
    // Three bits of layer, then four of material, then eight of trigger: layer 3, material 2 and
    // trigger 1 give 3 + 16 + 128 = 147. Larger values lose their upper bits.
    shape.customData = (layer & 7) | (json.Int("material") & 15) << 3 | (json.Int("trigger") & 255) << 7;
    return shape;
}

}

std::shared_ptr<VoxelScene> LoadVoxelScene(const std::string& folder)
{
    ClientWorld& world = ClientWorld::Get();
    // Without an info file the scene is one region, with the world's origin in its middle.
    Vector3 minimum{-32, -50, -32};
    int regionsX = 1, regionsZ = 1;
    std::vector<VoxelShape> shapes;
    try {
        if (const auto text = world.ReadFile(folder + "/info.json")) {
            const Json info = Json::Parse(*text);
            const float x = Number(info["regionXCount"]), z = Number(info["regionZCount"]);
            // Checked before the conversion to int, and as a negation so that NaN is refused too.
            // An error here also skips the shapes, which share the `try`.
            if (!(x >= 1 && z >= 1 && x * z <= VoxelScene::MostRegions)) throw JsonError("wrong number of regions");
            regionsX = static_cast<int>(x);
            regionsZ = static_cast<int>(z);
            minimum = {Number(info["minPosX"]), Number(info["minPosY"]), Number(info["minPosZ"])};
        }
        if (const auto text = world.ReadFile(folder + "/scene.json")) {
            const Vector3 size{regionsX * 64.0f, 0, regionsZ * 64.0f};
            const Json list = Json::Parse(*text);
            // A bad shape ends the list: those before it stay, those after it aren't read.
            for (const Json& shape : list.Items()) shapes.push_back(ReadShape(shape, minimum, size));
        }
    } catch (const JsonError& error) {
        world.Log(LogicLogLevel::Warning, "voxel scene " + folder + ": " + error.what());
    }
    const int columnsX = regionsX * ColumnsPerRegion, columnsZ = regionsZ * ColumnsPerRegion;
    if (shapes.empty()) {
        const float width = float(columnsX) * VoxelScene::ColumnSize, depth = float(columnsZ) * VoxelScene::ColumnSize;
        // Ground on layer 1 with its top at world height 0, or 1 above the bottom if the minimum
        // isn't below that. `isGround` stays false; it gives way to a terrain no larger than
        // itself because of its size.
        shapes.push_back({width / 2, depth / 2, width, depth, 0, 0, {std::max(-minimum.y * 100, 1.0f)}, 1, 1});
    }
    return std::make_shared<VoxelScene>(minimum, columnsX, columnsZ, std::move(shapes));
}

}
