#pragma once

#include "core/names.h"
#include "host/maths/values.h"

#include <vector>

namespace Draxen::Pack
{

struct ShapeGround;

/// The triangles of a ground. Where neighbouring cells are even, one larger square takes their place.
class GroundGrid
{
public:
    explicit GroundGrid(const ShapeGround& ground);

    struct Point {
        Vector3 place, color;
    };
    std::vector<Point> vertices;
    std::vector<int> triangles;

private:
    struct Square {
        int x, z, size;  // in cells
    };

    size_t Index(int x, int z) const { return static_cast<size_t>(z * (across + 1) + x); }
    Point PointAt(int x, int z, float grain) const;
    bool IsInHole(int x, int z) const;
    bool IsEven(const Square& square) const;
    void Split(const Square& square);
    int AddVertex(int x, int z);
    void Fill(const Square& square);

    const ShapeGround& ground;
    const int across, deep;     // cells
    std::vector<Point> points;  // the cells' corners
    std::vector<int> numbers;   // of the vertices there, or -1
    std::vector<Square> squares;
};

}
