/*
 * Builds a game's application folder, its bundles and its update site from the source folders,
 * always from scratch. The order matters: the application's own files come first, since later
 * steps read its settings and version; banks and bundles must be there before PackageBuilder packs
 * or indexes them; and the site is published last, from the finished application. A step that
 * throws ends the build, and what was written until then stays.
 */
#include "resources/pack/game_builder.h"

#include "core/names.h"
#include "host/device/whole_file.h"
#include "host/object/json.h"
#include "resources/pack/bundle_builder.h"
#include "resources/pack/face_bank_builder.h"
#include "resources/pack/ground_checker.h"
#include "resources/pack/package_builder.h"
#include "resources/pack/sound_builder.h"
#include "resources/pack/source_text.h"
#include "update/publish/site_builder.h"

#include <filesystem>

namespace Draxen::Pack
{

namespace fs = std::filesystem;

/// The scripts, the grounds and films: what the game reads as it stands.
static std::vector<std::string> PackedFolders(const SourceFolders& game)
{
    std::vector<std::string> packed;
    for (const char* name : {"AssetsExtra", "lua"}) {
        // Folders of the same name from several games are kept side by side here. PackageBuilder
        // settles which one's file counts.
        for (const fs::path& folder : game.Below(name).folders) packed.push_back(folder.string());
    }
    return packed;
}

/// What an application brings along is as new as itself.
static void RecordPackVersion(const std::string& versionFile)
{
    // A missing version file is taken as an empty object.
    Json info = Json::Parse(ReadWholeFile(versionFile).value_or("{}"));
    ReplaceFile(versionFile, info.Set("res_pack_version", info.Text("version")).Write());
}

void GameBuilder::Build(const std::string& target, const std::vector<std::string>& games)
{
    const std::string application = target + "/application", bundles = target + "/bundles", site = target + "/site";
    // Leftovers would be packed again, and copy_file throws when its target exists. Removing a
    // folder that isn't there is no error.
    for (const std::string& old : {application, bundles, site}) fs::remove_all(old);

    const SourceFolders game(games);
    for (const auto& [path, file] : game.Below("app").Files()) {
        // The object is made for its constructor's sake alone; the file is copied as it stands.
        if (path == "build_settings.json" || path == "update.json" || path == "version.json") SourceText checked(file.string());
        fs::create_directories((application / fs::path(path)).parent_path());
        fs::copy_file(file, application / fs::path(path));
    }
    SiteBuilder::WriteConfig(application + "/update.json", application);
    RecordPackVersion(application + "/version.json");
    BundleBuilder::BuildBuiltin(game.Below("builtin"), application);
    CheckGrounds(game.Below("AssetsExtra").Below("Voxel"));
    SoundBuilder::Build(game.Below("sounds"), application + "/FMODAssets");
    FaceBankBuilder::Build(game.Below("faces"), application + "/FacialBanks");

    BundleBuilder::Build(game.Below("assets"), bundles);
    std::vector<std::string> packed = PackedFolders(game);
    // The bundles were written to the target rather than to a source folder, so they are added by
    // hand.
    packed.insert(packed.begin(), bundles);
    PackageBuilder::Build("base", application, packed);
    SiteBuilder::Publish(site, {application});
}

}
