#pragma once

#include "programs/client/faults.h"
#include "support/captured_log.h"

#include <gtest/gtest.h>

/// A captured log that fails the test with every error, exception and script warning that it holds at its end.
class CleanLog : public CapturedLog
{
public:
    ~CleanLog()
    {
        for (const Line& line : lines) {
            if (IsFault(line.type, line.text)) ADD_FAILURE() << "logged: " << line.text;
        }
    }

    /// Excuses the faults so far whose text contains `part`, and returns how many: `EXPECT_EQ(log.Take("no such bone"), 1)`.
    static int Take(std::string_view part)
    {
        const auto isMeant = [&](const Line& line) {
            return IsFault(line.type, line.text) && line.text.find(part) != line.text.npos;
        };
        return static_cast<int>(std::erase_if(lines, isMeant));
    }
};
