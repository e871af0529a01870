#pragma once

#include <gtest/gtest.h>
#include <iostream>
#include <random>

/// The seed of a random test: a new one for each run, or that of GTEST_RANDOM_SEED. It is printed, to repeat a failure.
inline unsigned RandomSeed()
{
    const int given = GTEST_FLAG_GET(random_seed);
    const unsigned seed = given ? static_cast<unsigned>(given) : 1 + std::random_device()() % 99999;
    std::cout << "GTEST_RANDOM_SEED=" << seed << std::endl;
    return seed;
}
