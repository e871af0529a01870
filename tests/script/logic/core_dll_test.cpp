/*
 * Checks that scripts survive being enciphered and read back through CoreDll, and how its native
 * entries are called. One test puts its own functions into two entries to see which buffers are
 * handed over, and takes them out afterwards because the entries are static and shared with the
 * other tests.
 */
#include "script/logic/core_dll.h"

#include <gtest/gtest.h>

using namespace Draxen::Core;

namespace
{

constexpr std::string_view Key = "0123456789abcdef", Iv = "fedcba9876543210";

const void* lastBuffer = nullptr;
int freed = 0;
// Notes the input buffer and answers with length 0. The address of `freed` is merely a non-null
// result that the replaced free function can recognise.
void* AnswerNothing(int32_t* outLen, const void* buf, int32_t len, const char* key, const char* iv)
{
    lastBuffer = buf;
    *outLen = 0;
    return &freed;
}

}

TEST(CoreDll, ScriptBytesComeBackWhateverTheirLength)
{
    // 524288 is the last length that uses the common buffer, 524289 the first that does not.
    // Length 0 shows that even an empty script is stored as something.
    for (const size_t length : {0, 1, 524288, 524289}) {
        std::string script(length, '\0');
        for (size_t i = 0; i < length; ++i) script[i] = static_cast<char>(i * 2654435761u >> 13);
        const auto stored = CoreDll::SerializeLua(script, Key, Iv);
        ASSERT_TRUE(stored);
        EXPECT_NE(*stored, script);
        EXPECT_EQ(CoreDll::DeserializeLua(*stored, Key, Iv), script) << length;
    }
}

TEST(CoreDll, DamagedScriptsGiveNone)
{
    const std::string stored = *CoreDll::SerializeLua("return 1", Key, Iv);
    EXPECT_EQ(CoreDll::DeserializeLua("return 1", Key, Iv), "return 1");  // stored as plain text
    EXPECT_EQ(CoreDll::DeserializeLua(stored, Iv, Key), std::nullopt);
    EXPECT_EQ(CoreDll::DeserializeLua(stored.substr(0, stored.size() - 3), Key, Iv), std::nullopt);
    EXPECT_EQ(CoreDll::DeserializeLua(stored, "short", Iv), std::nullopt);
    EXPECT_EQ(CoreDll::SerializeLua("return 1", "short", Iv), std::nullopt);
}

TEST(CoreDll, OnlyLargeTransfersGetTheirOwnBuffer)
{
    CoreDll::decryptAndDecompress.function = &AnswerNothing;
    CoreDll::freeCEBuffer.function = [](void* buffer) { freed += buffer == &freed; };
    EXPECT_EQ(CoreDll::DeserializeLua(std::string(524288, 'x'), Key, Iv), "");
    const void* const common = lastBuffer;
    CoreDll::DeserializeLua(std::string(524289, 'x'), Key, Iv);
    EXPECT_NE(lastBuffer, common);
    CoreDll::DeserializeLua("x", Key, Iv);
    EXPECT_EQ(lastBuffer, common);
    // One for each of the three calls: a result of length 0 has to be given back too.
    EXPECT_EQ(freed, 3);
    CoreDll::decryptAndDecompress.function = nullptr;
    CoreDll::freeCEBuffer.function = nullptr;
}

TEST(CoreDll, AMissingEntryIsAnError)
{
    NativeEntry<void()> missing{"corerun"};
    EXPECT_THROW(missing(), std::runtime_error);
}
