#pragma once

/// Counts the memory that is in use, by the code that took it.
struct OwnedMemory {
    static void Mark();             // what is in use now doesn't count
    static void Print(int people);  // what came since then, for each of so many people
};
