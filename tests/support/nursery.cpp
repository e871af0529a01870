/*
 * Runs tests in forked copies of this process and brings their status and output back. Begin forks
 * two servers: one forks its copies from the loaded program, the other from a booted game. Test
 * numbers reach them through the pipes `loaded` and `booted` when an iteration starts. Statuses
 * return through `ended`, which both share, and printed text through one memory file for each
 * test. Await picks out the status it wants and keeps the others. Every Add must come before
 * Begin, as the numbers are positions in a list that the forks inherit.
 */
#include "support/nursery.h"

#include "support/booted_game.h"

#include <fcntl.h>
#include <poll.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>
#include <csignal>
#include <fstream>
#include <map>
#include <thread>

namespace
{

struct Test {
    const testing::TestInfo* info;
    bool sharesStart;
    int output = -1;  // what its copy prints
};
// Tests are added while static objects are still being initialized, so the list is made at its
// first use.
std::vector<Test>& Tests()
{
    static std::vector<Test> all;
    return all;
}

/// Carries numbers between processes, whole and in order.
struct Line {
    int reader = -1, writer = -1;

    void Open()
    {
        int ends[2];
        if (pipe2(ends, O_CLOEXEC)) throw std::runtime_error("no line to the tests");
        reader = ends[0], writer = ends[1];
    }
    template <class T>
    void Write(const T& value) const
    {
        // A pipe takes a write this small in one piece, so both servers can use `ended` without
        // mixing their records.
        if (write(writer, &value, sizeof value) != sizeof value) throw std::runtime_error("the line to the tests is closed");
    }
    template <class T>
    bool Read(T& value) const
    {
        // False once the pipe is empty and every process has closed its writing end.
        return read(reader, &value, sizeof value) == sizeof value;
    }
};

struct Ended {
    int test, status;
};

Line loaded, booted;  // the tests that wait, by number
Line ended;
std::map<int, int> results;  // not yet asked for

[[noreturn]] void BeCopy(const Test& test)
{
    signal(SIGCHLD, SIG_DFL);
    if (dup2(test.output, STDOUT_FILENO) < 0 || dup2(test.output, STDERR_FILENO) < 0) _exit(1);
    // The copy inherits the caller's flags. These settings narrow it to one test, run once, and
    // keep it from writing a report over the caller's.
    GTEST_FLAG_SET(filter, std::string(test.info->test_suite_name()) + "." + test.info->name());
    GTEST_FLAG_SET(brief, true);
    GTEST_FLAG_SET(output, "");
    GTEST_FLAG_SET(repeat, 1);
    exit(RUN_ALL_TESTS());
}

/// Two tasks for each core, of whatever programs: those with many tests get more of a busy machine, and end with the others.
bool HasRoom()
{
    double load[3];
    unsigned running = 0;
    // The fourth field looks like 9/812, and reading a number stops at the slash: 9 tasks are
    // running. With 8 cores there is room up to 16.
    std::ifstream("/proc/loadavg") >> load[0] >> load[1] >> load[2] >> running;
    return running <= 2 * std::thread::hardware_concurrency();
}

/// Runs a copy of this process for each test of a line until that is closed: one at any time, and more where there is room.
void Serve(const Line& waiting)
{
    // The handler is empty, but it makes the signal interrupt the sleep below. Ignoring the signal
    // instead would lose the statuses of the copies.
    signal(SIGCHLD, [](int) {});
    std::map<pid_t, int> copies;  // and their tests
    for (;;) {
        pollfd line{waiting.reader, POLLIN, 0};
        const bool takesMore = copies.empty() || (copies.size() < std::thread::hardware_concurrency() && HasRoom());
        // Without copies there is nothing to collect, so this waits for the line. Otherwise it
        // only takes a look.
        if (takesMore && poll(&line, 1, copies.empty() ? -1 : 0) > 0) {
            int test;
            if (!waiting.Read(test)) return;
            const pid_t copy = fork();
            if (copy == 0) BeCopy(Tests()[static_cast<size_t>(test)]);
            if (copy < 0) throw std::runtime_error("no process for a test");
            copies[copy] = test;
            continue;
        }
        int status;
        if (const pid_t copy = waitpid(-1, &status, WNOHANG); copy > 0)
            ended.Write(Ended{copies.extract(copy).mapped(), status});
        else
            usleep(100'000);  // or until a copy ends
    }
}

template <class F>
pid_t Fork(F run)
{
    const pid_t process = fork();
    if (process < 0) throw std::runtime_error("no process for the tests");
    if (process > 0) return process;
    run();
    // Leaves without the exit handlers and static destructors, which belong to the process that
    // forked.
    _exit(0);
}

void ServeBooted()
{
    // The game boots in a further process, so that this one keeps the merely loaded state to fork
    // from if the boot fails.
    const pid_t game = Fork([] {
        pollfd line{booted.reader, POLLIN, 0};
        poll(&line, 1, -1);
        // A line that closes without a test reports no input, and the game isn't booted for
        // nothing.
        if (!(line.revents & POLLIN)) return;
        BootedGame::Begin();
        Serve(booted);
        BootedGame::End();
    });
    int status;
    waitpid(game, &status, 0);
    if (status != 0) Serve(booted);  // the game doesn't boot: each test will tell why
}

class Listener : public testing::EmptyTestEventListener
{
    void OnTestIterationStart(const testing::UnitTest&, int) override
    {
        for (int i = 0; i < std::ssize(Tests()); ++i) {
            const Test& test = Tests()[static_cast<size_t>(i)];
            if (!test.info->should_run()) continue;
            // The file and its position are shared with the copies, so a repeated run would
            // otherwise add to the text of the last one.
            if (ftruncate(test.output, 0) || lseek(test.output, 0, SEEK_SET)) throw std::runtime_error("can't empty the output");
            (test.sharesStart ? booted : loaded).Write(i);
        }
    }
    void OnTestProgramEnd(const testing::UnitTest&) override
    {
        // With the last writing ends closed, the servers' reads fail and they return. Only then
        // can the wait below end.
        for (const Line& line : {loaded, booted}) close(line.writer);
        while (wait(nullptr) > 0) {}
    }
};

}

void Nursery::Add(const testing::TestInfo& test, bool sharesStart)
{
    Tests().push_back({&test, sharesStart});
}

void Nursery::Begin()
{
    if (Tests().empty()) return;
    for (Line* line : {&loaded, &booted, &ended}) line->Open();
    for (Test& test : Tests()) test.output = memfd_create("output", MFD_CLOEXEC);
    for (void (*serve)() : {+[] { Serve(loaded); }, &ServeBooted}) {
        Fork([serve] {
            // A server that kept these ends open would never see its own line close.
            for (const Line& line : {loaded, booted}) close(line.writer);
            // Makes IsAlone true in the copies, so that they create the real test and not another
            // Starter.
            setenv("TEST_IN_PLACE", "1", true);
            serve();
        });
    }
    // Once both servers are gone, Await's read then fails and doesn't block forever.
    close(ended.writer);
    testing::UnitTest::GetInstance()->listeners().Append(new Listener);
}

OwnProcess::Result Nursery::Await(const testing::TestInfo& info)
{
    const auto test = std::ranges::find(Tests(), &info, &Test::info);
    const auto number = static_cast<int>(test - Tests().begin());
    // The status just read is stored after each round, whichever test it belongs to. Taking it out
    // below makes a repeated run wait for a new one.
    for (Ended next; !results.contains(number); results[next.test] = next.status) {
        if (!ended.Read(next)) throw std::runtime_error("the tests' processes are gone");
    }
    const int status = results.extract(number).mapped();
    std::string text(static_cast<size_t>(lseek(test->output, 0, SEEK_END)), '\0');
    text.resize(static_cast<size_t>(std::max<ssize_t>(0, pread(test->output, text.data(), text.size(), 0))));
    return {WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status), text};
}
