#pragma once

#include "weather/models/lightning_models.h"

namespace Draxen::Weather
{

/// Builds the mesh of a bolt as flat strips: a trunk, forks of forks, and every segment broken into a zigzag. It draws from
/// the shared random generator in a fixed order, so a seed always gives the same bolt.
///
/// The shader widens the strips. A normal is the line's direction with the width in z; a colour is the strip's side, the
/// brightness, and how far the bolt has grown when it gets there.
class LightningProcedural
{
public:
    static constexpr int MaxForkIteration = 5, MaxJitterIteration = 10;

    void Generate(const LightningProceduralSettings& shape, Mesh& mesh, Vector3 start, Vector3 end);  // in the xy plane

private:
    struct Node {
        Vector2 point;
        float width, alpha, growth;
        bool root = false;  // it starts a line
        int next = -1;      // in its line
    };

    void GenShape(Vector2 start, Vector2 end);
    void IterateNodes(int iteration, void (LightningProcedural::*process)(int));
    void ProcessFork(int segment);  // a segment is known by its first node
    void ProcessJitter(int segment);
    Vector2 Fork(Vector2 a, Vector2 b) const;
    void AddNewLine(Vector2 start, Vector2 end, Vector2 width, float alpha, Vector2 growth);
    Node InsertNode(int segment, float pos, float jitterRange);

    void GenMesh(Mesh& mesh);
    void GenStrip(const Node& root);
    void AddVertices(const Node& node, Vector2 dir, float width);
    void AddQuad(const Node& node, Vector2 dir, float width);

    LightningProceduralSettings settings;
    std::vector<Node> nodes;
    std::vector<Vector3> vertices, normals;
    std::vector<Color> colors;
    std::vector<int> indices;
};

}
