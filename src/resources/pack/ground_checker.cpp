/*
 * Checks the sources of the grounds before they are packed, and changes nothing. Files are told
 * apart by name: an info.json has its keys and its number of regions checked, a scene.json the
 * keys and the name of each of its shapes, and other files are passed over. The first fault found
 * ends the check with an exception.
 */
#include "resources/pack/ground_checker.h"

#include "host/logic/voxel_scene.h"
#include "resources/pack/source_text.h"

namespace Draxen::Pack
{

using Kind = Json::Kind;

// Exporters write some numbers as texts.
static constexpr SourceText::Key InfoKeys[] = {
    {"regionXCount", Kind::Null}, {"regionZCount", Kind::Null}, {"regionXSize", Kind::Null}, {"regionZSize", Kind::Null},
    {"minPosX", Kind::Null},      {"minPosY", Kind::Null},      {"minPosZ", Kind::Null}};
// One table serves for the keys of all shapes, so a key that belongs to another shape isn't
// refused.
static constexpr SourceText::Key ShapeKeys[] = {
    {"shape", Kind::Text}, {"at", Kind::List},      {"size", Kind::List}, {"turn", Kind::Double},  {"y", Kind::Double},
    {"across", Kind::Int}, {"heights", Kind::List}, {"layer", Kind::Int}, {"material", Kind::Int}, {"trigger", Kind::Int}};
static constexpr std::string_view Shapes[] = {"plane", "water", "box", "ramp", "heightmap"};

void CheckGrounds(const SourceFolders& grounds)
{
    for (const auto& [path, file] : grounds.Files()) {
        if (file.filename() == "info.json") {
            const SourceText info(file.string());
            info.CheckKeys(info.json, InfoKeys);
            // The product counts, not either side: 32 by 32 regions make 1024 and pass, 33 by 32
            // make 1056 and are refused.
            if (info.json.Double("regionXCount") * info.json.Double("regionZCount") > host::VoxelScene::MostRegions)
                info.Refuse(info.json, "it has more than 1024 regions");
        } else if (file.filename() == "scene.json") {
            // A scene is a list at its root, unlike the info.
            const SourceText shapes(file.string(), Kind::List);
            for (const Json& shape : shapes.json.Items()) {
                shapes.CheckKeys(shape, ShapeKeys);
                const Json* const name = shape.Find("shape");
                // This must come before the name is read through the pointer, which is null for a
                // shape without one.
                if (!name) shapes.Refuse(shape, "it has no \"shape\"");
                // The comparison is exact, so "Box" is refused, too.
                if (std::ranges::find(Shapes, name->AsText()) == std::end(Shapes)) shapes.Refuse(*name, "there is no such shape");
            }
        }
    }
}

}
