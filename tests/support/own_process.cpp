/*
 * Registers each TEST_ALONE with GoogleTest and the nursery, and runs other programs of the build
 * through the shell. The same registration serves two kinds of process: where TEST_IN_PLACE is set
 * it creates the real test, elsewhere a Starter, which waits for the copy's result and reports its
 * output on failure.
 */
#include "support/own_process.h"

#include "support/nursery.h"

#include <sys/wait.h>
#include <cstdio>
#include <filesystem>

namespace OwnProcess
{

namespace
{

std::filesystem::path ThisProgram()
{
    return std::filesystem::read_symlink("/proc/self/exe");
}

Result RunCommand(const std::string& command)
{
    FILE* const pipe = popen((command + " 2>&1").c_str(), "r");
    if (!pipe) throw std::runtime_error("can't run " + command);
    std::string output;
    char buffer[4096];
    while (const size_t size = std::fread(buffer, 1, sizeof buffer, pipe)) output.append(buffer, size);
    const int status = pclose(pipe);
    // A program ended by signal 11 gives 139.
    return {WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status), output};
}

/// Stands for a test in the program that lists it, where the nursery's copies have the test itself.
class Starter : public testing::Test
{
    void TestBody() override
    {
        const testing::TestInfo& test = *testing::UnitTest::GetInstance()->current_test_info();
        const Result result = Nursery::Await(test);
        // The failure is reported at the place of the test itself, not at this line.
        if (result.exitCode != 0) ADD_FAILURE_AT(test.file(), test.line()) << result.output;
    }
};

}

Result RunProgram(const std::string& name, const std::string& arguments)
{
    return RunCommand("'" + (ThisProgram().parent_path() / name).string() + "' " + arguments);
}

bool IsAlone()
{
    return getenv("TEST_IN_PLACE") != nullptr;
}

bool Register(const char* suite, const char* name, const char* file, int line, testing::Test* (*make)(), bool sharesStart)
{
    // The choice is made when the test is about to run, not at registration, which happens before
    // the nursery sets the variable for its copies.
    Nursery::Add(*testing::RegisterTest(suite, name, nullptr, nullptr, file, line,
                                        [make] { return IsAlone() ? make() : Make<Starter>(); }),
                 sharesStart);
    return true;
}

}
