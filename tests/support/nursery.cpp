#include "support/nursery.h"

#include "support/booted_game.h"

#include <sys/mman.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

namespace
{

int output = -1;  // what the copies print

[[noreturn]] void BeCopy(const std::string& test)
{
    if (dup2(output, STDOUT_FILENO) < 0 || dup2(output, STDERR_FILENO) < 0) _exit(1);
    GTEST_FLAG_SET(filter, test);
    GTEST_FLAG_SET(brief, true);
    GTEST_FLAG_SET(output, "");
    GTEST_FLAG_SET(repeat, 1);
    exit(RUN_ALL_TESTS());
}

int RunCopy(const std::string& test)
{
    const pid_t copy = fork();
    if (copy == 0) BeCopy(test);
    int status = 1;
    if (copy > 0) waitpid(copy, &status, 0);
    return status;
}

/// A process that answers each test with how its copy ended.
class Server
{
public:
    template <class Answer>
    void Begin(const Answer& serve)
    {
        int ends[2];
        if (socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, ends)) throw std::runtime_error("no line to the tests");
        process = fork();
        if (process < 0) throw std::runtime_error("no process for the tests");
        line = ends[process == 0];
        close(ends[process != 0]);
        if (process > 0) return;
        serve(*this);
        _exit(0);
    }
    bool hasBegun() const { return process > 0; }

    /// In the process itself, until `End`.
    template <class Answer>
    void Serve(const Answer& run)
    {
        char test[1024];
        for (ssize_t size; (size = recv(line, test, sizeof test, 0)) > 0;) {
            const int status = run(std::string(test, static_cast<size_t>(size)));
            send(line, &status, sizeof status, MSG_NOSIGNAL);
        }
    }
    int Run(const std::string& test) const
    {
        int status = 1;
        send(line, test.data(), test.size(), MSG_NOSIGNAL);
        return recv(line, &status, sizeof status, 0) == sizeof status ? status : 1;
    }
    void End() const
    {
        close(line);
        waitpid(process, nullptr, 0);
    }

private:
    int line = -1;
    pid_t process = 0;
};

Server loaded, booted;  // the second is a child of the first

void ServeBooted(Server& server)
{
    BootedGame::Begin();
    server.Serve([](const std::string& test) {
        const int status = RunCopy(test);
        BootedGame::Renew();
        return status;
    });
    BootedGame::End();
}

void ServeLoaded(Server& server)
{
    setenv("TEST_IN_PLACE", "1", true);
    server.Serve([](const std::string& test) {
        if (!BootedGame::Serves(test)) return RunCopy(test);
        if (!booted.hasBegun()) booted.Begin(ServeBooted);
        return booted.Run(test);
    });
    if (booted.hasBegun()) booted.End();
}

}

void Nursery::Begin()
{
    output = memfd_create("output", MFD_CLOEXEC);
    loaded.Begin(ServeLoaded);
}

OwnProcess::Result Nursery::Run(const std::string& test)
{
    if (ftruncate(output, 0) || lseek(output, 0, SEEK_SET)) throw std::runtime_error("can't empty the output");
    const int status = loaded.Run(test);
    std::string text(static_cast<size_t>(lseek(output, 0, SEEK_END)), '\0');
    text.resize(static_cast<size_t>(std::max<ssize_t>(0, pread(output, text.data(), text.size(), 0))));
    return {WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status), text};
}

void Nursery::End()
{
    loaded.End();
}
