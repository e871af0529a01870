/*
 * Starts a program with `posix_spawn`, which takes the path as it is, and blocks until it ends.
 */
#include "host/device/program.h"

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>
#include <cerrno>
#include <system_error>

namespace host
{

int RunProgram(const std::string& path, std::vector<std::string> arguments)
{
    arguments.insert(arguments.begin(), path);
    std::vector<char*> argv;
    // Points into the strings, so `arguments` must not change until the spawn is done.
    for (std::string& argument : arguments) argv.push_back(argument.data());
    argv.push_back(nullptr);

    pid_t child = 0;
    if (const int error = posix_spawn(&child, path.c_str(), nullptr, nullptr, argv.data(), environ))
        throw std::system_error(error, std::generic_category(), path);
    int status = 0;
    while (waitpid(child, &status, 0) < 0) {
        // A signal to this process may interrupt the wait; the child still has to be collected.
        if (errno != EINTR) throw std::system_error(errno, std::generic_category(), path);
    }
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

}
