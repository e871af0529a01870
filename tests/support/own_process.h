#pragma once

#include <gtest/gtest.h>

/// Like `TEST_F`, but fixture and body run in a process of their own, side by side with others. For tests that boot or quit the
/// game, which a process does only once: they neither see the program's other tests nor leave anything behind for them.
/// To debug one, run it in place: `TEST_IN_PLACE=1 build/test/test_game --gtest_filter=Suite.Name`.
#define TEST_ALONE(Fixture, Name)                                                                                        \
    class Fixture##_##Name : public Fixture                                                                              \
    {                                                                                                                    \
        void TestBody() override;                                                                                        \
        inline static const bool isRegistered = OwnProcess::Register(                                                    \
            #Fixture, #Name, __FILE__, __LINE__, &OwnProcess::Make<Fixture##_##Name>, OwnProcess::SharesStart<Fixture>); \
    };                                                                                                                   \
    void Fixture##_##Name::TestBody()

namespace OwnProcess
{

struct Result {
    int exitCode;        // 128 + the signal for a process that was ended by one
    std::string output;  // both streams
};
/// Runs one of the build's programs to its end. The shell reads `arguments`.
Result RunProgram(const std::string& name, const std::string& arguments);

bool IsAlone();  // this process runs a single `TEST_ALONE`

/// See `SampleGame`.
template <class Fixture>
concept SharesStart = requires { requires Fixture::sharesStart; };

template <class T>
testing::Test* Make()
{
    return new T;
}
bool Register(const char* suite, const char* name, const char* file, int line, testing::Test* (*make)(), bool sharesStart);

}
