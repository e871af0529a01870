/*
 * Boots the sample game once in a long-lived object and lets another process carry on from that
 * state. `Begin` builds the object and keeps its log lines, since the static list is refilled
 * later. `TakeOver` then copies the run's folder, points the open files into the copy and restores
 * the log and the console.
 */
#include "support/booted_game.h"

#include "host/jobs/workers.h"
#include "support/sample_game.h"
#include "tools/console/socket_manager.h"

#include <fcntl.h>
#include <unistd.h>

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
        lines = log.lines;
    }
    const std::string& path() const { return folder.path; }

    bool hadConsole;
    std::vector<CapturedLog::Line> lines;

private:
    void TestBody() override {}
};

const Booted* game = nullptr;

/// What this process has open in one folder it has open in the other one from now on.
void Reopen(const std::string& folder, const std::string& other)
{
    for (const auto& entry : files::directory_iterator("/proc/self/fd")) {
        std::error_code gone;  // what the iterator itself had open
        const std::string path = files::read_symlink(entry, gone).string();
        if (!path.starts_with(folder + "/")) continue;
        // The new file goes onto the old number, so whoever holds that descriptor reads on at the
        // same offset. F_GETFL gives no creation or truncation flags, so the copied content stays.
        const int number = std::stoi(entry.path().filename());
        const int opened = open((other + path.substr(folder.size())).c_str(), fcntl(number, F_GETFL) | O_CLOEXEC);
        if (opened < 0 || lseek(opened, lseek(number, 0, SEEK_CUR), SEEK_SET) < 0 || dup3(opened, number, O_CLOEXEC) < 0)
            throw std::runtime_error("can't open a copy of " + path);
        close(opened);
    }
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
    // Must come before `Reopen`, which opens existing files and creates none.
    files::copy(game->path(), folder, files::copy_options::recursive | files::copy_options::overwrite_existing);
    Reopen(game->path(), folder);
    CapturedLog::lines = game->lines;
    AppFacade::socketManager->Enable(game->hadConsole);
}

void BootedGame::End()
{
    files::remove_all(game->path());
}
