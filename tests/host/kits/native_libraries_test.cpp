/*
 * Checks how typed native function objects find their target, and how the Visibility library tells
 * a callback what it hides and shows. A NativeFunction holds just a library and function name, and
 * resolves them when it is called: the same constant object throws, then works, then throws again
 * as the library is defined and reset. The second test creates a system, hands its handle to the
 * other calls, and compares the text that the callback gathers.
 */
#include "host/kits/native_libraries.h"
#include "host/device/whole_file.h"
#include "host/maths/values.h"
#include "support/run_folder.h"

using namespace host;

namespace
{

// Global because the library takes a plain function pointer, which can't capture. Nothing clears
// it, so a later expectation repeats the earlier text.
std::string changes;

void OnChanged(int pack, int object, int isVisible)
{
    changes += std::to_string(pack) + "." + std::to_string(object) + (isVisible ? "+ " : "- ");
}

}

TEST(NativeLibrariesTest, FunctionsAreFoundByNameAndSignature)
{
    constexpr NativeFunction<int(const char*, int)> Send{"pipe", "Send"};
    constexpr NativeFunction<void(const float*)> Draw{"pipe", "Draw"};
    EXPECT_THROW(Send("a", 1), MissingLibrary);

    NativeLibrary& pipe = NativeLibraries::Define("pipe");
    EXPECT_THROW(Send("a", 1), MissingLibrary);
    pipe.Function("Send", [](const char* text, int number) { return static_cast<int>(std::strlen(text)) + number; });
    EXPECT_EQ(Send("abc", 2), 5);
    // The signature is part of the lookup: Send exists as int(const char*, int), so asking for
    // int(int) counts as not found instead of running it with the wrong arguments.
    EXPECT_THROW((NativeFunction<int(int)>{"pipe", "Send"}(1)), MissingLibrary);
    EXPECT_TRUE(pipe.calls.empty());

    // Before this, the Send that returned 5 left no record. From here on calls are recorded, and
    // Draw and Name succeed without having been defined, which makes three entries.
    pipe.AcceptAll();
    Send("abc", 2);
    Draw(nullptr);
    NativeFunction<void(const char*)>{"pipe", "Name"}(nullptr);
    ASSERT_EQ(pipe.calls.size(), 3u);
    EXPECT_EQ(pipe.calls[0].args[0].As<std::string>(), "abc");
    EXPECT_EQ(pipe.calls[0].args[1].As<int>(), 2);
    EXPECT_EQ(pipe.calls[1].function, "Draw");
    NativeLibraries::Reset();
    EXPECT_THROW(Send("a", 1), MissingLibrary);
}

TEST(NativeLibrariesTest, VisibilityFollowsItsDataWhileActive)
{
    const RunFolder run;
    ReplaceFile(run.path + "/a.pvd", "12 3456\n7 1\n");
    const auto call = [](auto function, auto... args) { return function(args...); };
    const auto handle = call(NativeFunction<intptr_t()>{"Visibility", "CreateVisibilitySystem"});
    const auto isVisible = [&](int pack, int object) {
        return call(NativeFunction<bool(intptr_t, int, int)>{"Visibility", "QueryVisibility"}, handle, pack, object);
    };
    constexpr NativeFunction<bool(intptr_t, const char*)> Load{"Visibility", "LoadVisibilityData"};
    constexpr NativeFunction<void(intptr_t, bool)> SetActive{"Visibility", "SetVisibilityActive"};

    NativeFunction<void(intptr_t, void (*)(int, int, int))>{"Visibility", "SetVisibilityChanged"}(handle, &OnChanged);
    EXPECT_TRUE(isVisible(7, 1));
    EXPECT_FALSE(Load(handle, (run.path + "/none").c_str()));
    EXPECT_TRUE(Load(handle, (run.path + "/a.pvd").c_str()));
    EXPECT_EQ(changes, "");
    SetActive(handle, true);
    // Loading alone reported nothing; activation hides the listed pairs. 7.1 comes before 12.3456,
    // which is not the order of the file.
    EXPECT_EQ(changes, "7.1- 12.3456- ");
    EXPECT_FALSE(isVisible(7, 1));
    EXPECT_TRUE(isVisible(7, 2));
    SetActive(handle, false);
    EXPECT_EQ(changes, "7.1- 12.3456- 7.1+ 12.3456+ ");
    EXPECT_TRUE(isVisible(7, 1));
    NativeFunction<void(intptr_t)>{"Visibility", "DestroyVisibilitySystem"}(handle);
}
