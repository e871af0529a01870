#include "support/booted_game.h"

#include "host/jobs/workers.h"
#include "support/sample_game.h"
#include "tools/console/socket_manager.h"

#include <filesystem>
#include <set>

using namespace Draxen;
namespace files = std::filesystem;

namespace
{

class Booted : public SampleGame
{
public:
    Booted()
    {
        SetUp();
        if (HasFailure()) _exit(1);
        hadConsole = AppFacade::socketManager->IsEnabled();
        AppFacade::socketManager->Enable(false);
        Workers::Finish();  // a copy has only the main thread
        kept = folder.path + ".kept";
        files::copy(folder.path, kept, files::copy_options::recursive);
        lines = log.lines;
    }
    const std::string& path() const { return folder.path; }

    bool hadConsole;
    std::string kept;  // the run's files as they were
    std::vector<CapturedLog::Line> lines;

private:
    void TestBody() override {}
};

const Booted* game = nullptr;

std::set<std::string>& Fixtures()
{
    static std::set<std::string> all;
    return all;
}

}

void BootedGame::Begin()
{
    game = new Booted;
}

bool BootedGame::isHere()
{
    return game;
}

void BootedGame::TakeOver(const std::string& folder)
{
    files::remove_all(folder);
    files::create_directory_symlink(game->path(), folder);
    HostPaths::Use(game->path());
    CapturedLog::lines = game->lines;
    AppFacade::socketManager->Enable(game->hadConsole);
}

/// Files that stay are written anew in their places, as the game may have them open.
void BootedGame::Renew()
{
    std::vector<files::path> added;
    for (const auto& entry : files::recursive_directory_iterator(game->path())) {
        if (!files::exists(game->kept / entry.path().lexically_relative(game->path()))) added.push_back(entry.path());
    }
    for (const files::path& path : added) files::remove_all(path);
    files::copy(game->kept, game->path(), files::copy_options::recursive | files::copy_options::overwrite_existing);
}

void BootedGame::End()
{
    files::remove_all(game->path());
    files::remove_all(game->kept);
}

bool BootedGame::Serve(const char* fixture)
{
    return Fixtures().insert(fixture).second;
}

bool BootedGame::Serves(const std::string& test)
{
    return Fixtures().contains(test.substr(0, test.find('.')));
}
