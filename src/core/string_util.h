#pragma once

#include "core/names.h"

#include <string>
#include <string_view>
#include <vector>

namespace host
{
class BinaryReader;
}

namespace Draxen
{

/// Tests of texts that no culture changes.
class StringUtil
{
public:
    // Ignoring the case concerns the letters A to Z only.
    static bool CustomStartsWith(std::string_view a, std::string_view b, bool ignoreCase = false);
    static bool CustomEndsWith(std::string_view a, std::string_view b, bool ignoreCase = false);

    // These know the case of all letters.
    static bool EqualsIgnoreCase(std::string_view a, std::string_view b);
    static bool StringContainsIgnoreCase(std::string_view str, std::string_view substr);
    static bool ListContainsIgnoreCase(const std::vector<std::string>& list, std::string_view value);

    static std::string Append(std::string_view s1, std::string_view s2, std::string_view s3, std::string_view s4,
                              std::string_view s5);

    /// A text of `length` bytes, or what is left of it at the end of the data. Throws `std::length_error` for a negative length.
    static std::string ReadBinaryString(BinaryReader& reader, int length);
};

/// Whether profiling samples are wanted. Callers ask before they build a tag.
class SampleUtil
{
public:
    enum SampleMode { Off, UWA, EngineProfiler };
    static inline SampleMode mode = Off;

    static bool SampleOn() { return mode != Off; }
    static void EnableSample(bool enabled) { mode = enabled ? EngineProfiler : Off; }
    static void BeginSample(std::string_view) {}  // no profiler is attached to this build
    static void EndSample() {}

    static void Describe(TypeBuilder<SampleUtil>& t);
};

}

namespace Draxen::Load
{

/// Compares paths and bundle names. The hash knows only the case of ASCII letters.
struct IgnoreCaseComparer {
    static bool Equals(std::string_view x, std::string_view y) { return StringUtil::EqualsIgnoreCase(x, y); }
    static int GetHashCode(std::string_view s);

    using is_transparent = void;
    bool operator()(std::string_view x, std::string_view y) const { return Equals(x, y); }
    size_t operator()(std::string_view s) const { return static_cast<size_t>(GetHashCode(s)); }
};

}
