#include "support/nursery.h"

#include <sys/mman.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

namespace
{

int line = -1;    // from the program to the nursery, and back
int output = -1;  // what a copy prints
pid_t nursery = 0;

[[noreturn]] void BeCopy(const std::string& test)
{
    close(line);
    if (dup2(output, STDOUT_FILENO) < 0 || dup2(output, STDERR_FILENO) < 0) _exit(1);
    setenv("TEST_IN_PLACE", "1", true);
    GTEST_FLAG_SET(filter, test);
    GTEST_FLAG_SET(brief, true);
    GTEST_FLAG_SET(output, "");
    GTEST_FLAG_SET(repeat, 1);
    exit(RUN_ALL_TESTS());
}

/// Until the program that asks has ended.
[[noreturn]] void Serve()
{
    char test[1024];
    for (ssize_t size; (size = recv(line, test, sizeof test, 0)) > 0;) {
        const pid_t copy = fork();
        if (copy == 0) BeCopy({test, static_cast<size_t>(size)});
        int status = 1;
        if (copy > 0) waitpid(copy, &status, 0);
        send(line, &status, sizeof status, 0);
    }
    _exit(0);
}

}

void Nursery::Begin()
{
    int ends[2];
    output = memfd_create("output", MFD_CLOEXEC);
    if (output < 0 || socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, ends)) throw std::runtime_error("no nursery");
    nursery = fork();
    if (nursery < 0) throw std::runtime_error("no process for the nursery");
    line = ends[nursery == 0];
    close(ends[nursery != 0]);
    if (nursery == 0) Serve();
}

OwnProcess::Result Nursery::Run(const std::string& test)
{
    if (ftruncate(output, 0) || lseek(output, 0, SEEK_SET)) throw std::runtime_error("can't empty the output");
    int status = 1;
    if (send(line, test.data(), test.size(), MSG_NOSIGNAL) < 0 || recv(line, &status, sizeof status, 0) != sizeof status)
        throw std::runtime_error("the nursery has ended");
    std::string text(static_cast<size_t>(lseek(output, 0, SEEK_END)), '\0');
    text.resize(static_cast<size_t>(std::max<ssize_t>(0, pread(output, text.data(), text.size(), 0))));
    return {WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status), text};
}

void Nursery::End()
{
    close(line);
    waitpid(nursery, nullptr, 0);
}
