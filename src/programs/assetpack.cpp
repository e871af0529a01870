/*
 * Runs one packing or publishing command from the command line. The first argument picks the
 * builder, and the number of the others decides whether the command is complete; otherwise the
 * usage is printed. The exit code is 0 for success, 1 when a builder throws and 2 for wrong usage.
 */
#include "host/device/log.h"
#include "resources/pack/bundle_builder.h"
#include "resources/pack/game_builder.h"
#include "resources/pack/package_builder.h"
#include "update/publish/site_builder.h"

#include <cstdio>
#include <exception>

using namespace Draxen::Pack;

// Takes the list by value, since the flag is removed from it. "A --next B" becomes the builds A
// and B with announcesLast true, so the order of the builds has to survive.
static void Publish(const std::string& site, std::vector<std::string> builds)
{
    const bool announcesLast = std::erase(builds, "--next") > 0;
    SiteBuilder::Publish(site, builds, announcesLast);
}

/// Turns the sources of a game into the packages that its application brings along, and its builds into an update server's files.
int main(int argc, char** argv)
{
    // Ordinary messages are dropped, so that only warnings, errors and the like reach stderr.
    host::Log::SetOutput([](const host::Log::Line& line) {
        if (line.type != host::LogType::Message) host::Log::ToStderr(line);
    });
    const std::string command = argc > 1 ? argv[1] : "";
    try {
        // The program and the command count in argc, so more than 3 means at least two further
        // arguments. For a bundle the last is the target: with "bundle a b out" the sources are a
        // and b.
        if (command == "game" && argc > 3)
            GameBuilder::Build(argv[2], {argv + 3, argv + argc});
        else if (command == "bundle" && argc > 3)
            BundleBuilder::Build(std::vector<std::string>(argv + 2, argv + argc - 1), argv[argc - 1]);
        else if (command == "package" && argc > 4)
            PackageBuilder::Build(argv[2], argv[3], {argv + 4, argv + argc});
        else if (command == "publish" && argc > 3)
            Publish(argv[2], {argv + 3, argv + argc});
        else {
            std::fprintf(
                stderr,
                "usage: assetpack game TARGET GAME...\n"
                "           packs a game from its folders, such as MYGAME game/library; the earlier one's files count.\n"
                "           TARGET gets \"application\", which the game plays, and \"site\", its update server.\n"
                "       assetpack bundle SOURCES... BUNDLES\n"
                "       assetpack package TYPE APPLICATION FOLDER...\n"
                "       assetpack publish SITE BUILD... [--next BUILD]\n"
                "           steps of their own, for packs and patches. A FOLDER keeps its name: BUNDLES is called \"bundles\"\n");
            return 2;
        }
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
