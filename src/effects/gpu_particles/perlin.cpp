/*
 * Computes gradient noise in one, two or three dimensions. Each coordinate is split into a lattice
 * cell and a place inside it; the cell's corners are hashed through a fixed table, each hash picks
 * a slope, and the slopes' values are blended. No state is kept, so equal input gives equal noise.
 */
#include "effects/gpu_particles/perlin.h"

namespace QXV3::UniversalParticleSystem
{

namespace
{

// The last entry repeats the first, so looking up cell 255 + 1 wraps round to cell 0 without
// another mask.
constexpr uint8_t perm[257] = {
    151, 160, 137, 91,  90,  15,  131, 13,  201, 95,  96,  53,  194, 233, 7,   225, 140, 36,  103, 30,  69,  142, 8,   99,
    37,  240, 21,  10,  23,  190, 6,   148, 247, 120, 234, 75,  0,   26,  197, 62,  94,  252, 219, 203, 117, 35,  11,  32,
    57,  177, 33,  88,  237, 149, 56,  87,  174, 20,  125, 136, 171, 168, 68,  175, 74,  165, 71,  134, 139, 48,  27,  166,
    77,  146, 158, 231, 83,  111, 229, 122, 60,  211, 133, 230, 220, 105, 92,  41,  55,  46,  245, 40,  244, 102, 143, 54,
    65,  25,  63,  161, 1,   216, 80,  73,  209, 76,  132, 187, 208, 89,  18,  169, 200, 196, 135, 130, 116, 188, 159, 86,
    164, 100, 109, 198, 173, 186, 3,   64,  52,  217, 226, 250, 124, 123, 5,   202, 38,  147, 118, 126, 255, 82,  85,  212,
    207, 206, 59,  227, 47,  16,  58,  17,  182, 189, 28,  42,  223, 183, 170, 213, 119, 248, 152, 2,   44,  154, 163, 70,
    221, 153, 101, 155, 167, 43,  172, 9,   129, 22,  39,  253, 19,  98,  108, 110, 79,  113, 224, 232, 178, 185, 112, 104,
    218, 246, 97,  228, 251, 34,  242, 193, 238, 210, 144, 12,  191, 179, 162, 241, 81,  51,  145, 235, 249, 14,  239, 107,
    49,  192, 214, 31,  181, 199, 106, 157, 184, 84,  204, 176, 115, 121, 50,  45,  127, 4,   150, 254, 138, 236, 205, 93,
    222, 114, 67,  29,  24,  72,  243, 141, 128, 195, 78,  66,  215, 61,  156, 180, 151};

/// A coordinate as its cell of the lattice and its place inside.
struct Axis {
    // The mask also wraps negative cells: -0.25 has floor -1, which gives cell 255 and place 0.75.
    explicit Axis(float coordinate)
        : cell(std::isinf(coordinate) ? 0 : Mathx::FloorToInt(coordinate) & 255), at(coordinate - std::floor(coordinate))
    {}
    int Hash(int before) const { return (perm[before] + cell) & 255; }
    // The weight has zero slope and curvature at both ends, so neighbouring cells join without a
    // crease. At 0.5 it is 0.125 * 4 = 0.5.
    float Blend(float low, float high) const { return Mathx::LerpUnclamped(low, high, at * at * at * (at * (6 * at - 15) + 10)); }

    int cell;
    float at;
};

float Grad(int hash, float x, float y = 0)
{
    // The two low bits choose the signs: hash 2 gives x - y.
    return (hash & 1 ? -x : x) + (hash & 2 ? -y : y);
}

float Grad(int hash, float x, float y, float z)
{
    const int h = hash & 15;
    // Picks two of the three axes, which makes twelve directions; values 12 to 15 repeat four of
    // them to fill the sixteen.
    return Grad(h, h < 8 ? x : y, h < 4 ? y : h == 12 || h == 14 ? x : z);
}

}

float Perlin::Noise(float coordinate)
{
    const Axis x(coordinate);
    // Midway between two corners that slope towards each other both give 0.5, so doubling lifts
    // the peak to 1.
    return 2 * x.Blend(Grad(perm[x.cell], x.at), Grad(perm[x.cell + 1], x.at - 1));
}

float Perlin::Noise(float first, float second)
{
    const Axis x(first), y(second);
    const auto corner = [&](int dx, int dy) {
        return Grad(perm[y.Hash(x.cell + dx) + dy], x.at - static_cast<float>(dx), y.at - static_cast<float>(dy));
    };
    return y.Blend(x.Blend(corner(0, 0), corner(1, 0)), x.Blend(corner(0, 1), corner(1, 1)));
}

float Perlin::Noise(float first, float second, float third)
{
    const Axis x(first), y(second), z(third);
    const auto corner = [&](int dx, int dy, int dz) {
        return Grad(perm[z.Hash(y.Hash(x.cell + dx) + dy) + dz], x.at - static_cast<float>(dx), y.at - static_cast<float>(dy),
                    z.at - static_cast<float>(dz));
    };
    const auto face = [&](int dz) {
        return y.Blend(x.Blend(corner(0, 0, dz), corner(1, 0, dz)), x.Blend(corner(0, 1, dz), corner(1, 1, dz)));
    };
    return z.Blend(face(0), face(1));
}

}
