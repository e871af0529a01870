#include "resources/pack/bundle_builder.h"
#include "resources/pack/face_bank_builder.h"
#include "resources/pack/package_builder.h"
#include "resources/pack/sound_builder.h"
#include "update/publish/site_builder.h"

#include <cstdio>
#include <exception>

using namespace Draxen::Pack;

static void Publish(const std::string& site, std::vector<std::string> builds)
{
    const bool announcesLast = std::erase(builds, "--next") > 0;
    SiteBuilder::Publish(site, builds, announcesLast);
}

/// Turns the sources of a game into the packages that its application brings along, and its builds into an update server's files.
int main(int argc, char** argv)
{
    const std::string command = argc > 1 ? argv[1] : "";
    try {
        if (command == "bundle" && argc == 4)
            BundleBuilder::Build(argv[2], argv[3]);
        else if (command == "builtin" && argc == 4)
            BundleBuilder::BuildBuiltin(argv[2], argv[3]);
        else if (command == "manifest" && argc == 3)
            BundleBuilder::WriteManifest(argv[2]);
        else if (command == "sounds" && argc == 4)
            SoundBuilder::Build(argv[2], argv[3]);
        else if (command == "faces" && argc == 4)
            FaceBankBuilder::Build(argv[2], argv[3]);
        else if (command == "package" && argc > 4)
            PackageBuilder::Build(argv[2], argv[3], {argv + 4, argv + argc});
        else if (command == "config" && argc == 4)
            SiteBuilder::WriteConfig(argv[2], argv[3]);
        else if (command == "publish" && argc > 3)
            Publish(argv[2], {argv + 3, argv + argc});
        else {
            std::fprintf(stderr,
                         "usage: assetpack bundle SOURCES BUNDLES\n"
                         "       assetpack builtin SOURCES APPLICATION\n"
                         "       assetpack manifest BUNDLES\n"
                         "       assetpack sounds SOURCES BANKS\n"
                         "       assetpack faces SOURCES BANKS\n"
                         "       assetpack package TYPE APPLICATION FOLDER...\n"
                         "       assetpack config SOURCE APPLICATION\n"
                         "       assetpack publish SITE BUILD... [--next BUILD]\n");
            return 2;
        }
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
