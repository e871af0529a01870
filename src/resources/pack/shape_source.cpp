/*
 * Builds one mesh from a written list of simple bodies and an optional ground.
 * `ShapeSource::Build` hands the ground and then each part to a `MeshWriter`, which gathers
 * vertices and triangles, and `Finish` copies them into a new mesh. The bodies break down into
 * faces that pass through `AddFace`, which drops empty ones, chooses normals and shares vertices
 * within a part. The ground brings its own triangles and gets its normals from `SmoothNormals`.
 * The `Describe` functions tie each field to the name it is saved under.
 */
#include "resources/pack/shape_source.h"

#include "host/object/describe.h"
#include "host/render/mesh.h"
#include "resources/pack/ground_grid.h"

#include <numbers>
#include <stdexcept>

namespace Draxen::Pack
{

namespace
{

// The messages in `Add` spell these limits out as numbers, so they have to change together.
constexpr int MostSides = 64, MostMaterials = 4;

// `vertices`, `normals` and `colors` stay equally long, and so does `weights` if the source has
// bones. The writer keeps only a reference to the source, which has to outlive it.
class MeshWriter
{
public:
    explicit MeshWriter(const ShapeSource& source) : source(source) {}

    void Add(const ShapePart& part)
    {
        this->part = &part;
        // Vertices are shared only from here on, because an earlier part may have another colour
        // or other bones.
        firstOfPart = vertices.size();
        // The checks come before the first vertex, so a refused part leaves nothing behind. If the
        // source lists no bones, even bone 0 is refused.
        for (const int bone : part.bones) {
            if (bone < 0 || bone >= std::ssize(source.bones)) throw std::out_of_range("a part names a bone that isn't listed");
        }
        if (part.material < 0 || part.material >= MostMaterials) throw std::out_of_range("a part has a material from 0 to 3");
        // This holds for a box too, though its faces don't depend on `sides`.
        if (part.sides < 3 || part.sides > MostSides) throw std::out_of_range("a part has from 3 to 64 sides");
        turn = Quaternion::Euler(part.turn);
        if (part.form == "box") return AddBox();
        if (part.form == "ball") return AddBall();
        if (part.form == "tube") return AddTube();
        throw std::invalid_argument("there is no form \"" + part.form + "\"");
    }

    void Add(const ShapeGround& ground)
    {
        if (ground.size == Vector2::Zero) return;
        const GroundGrid grid(ground);
        // The grid numbers its vertices from 0. If 10 vertices were there already, its number 3
        // would become 13.
        const int first = static_cast<int>(vertices.size());
        // The normals start empty, and `SmoothNormals` sums them up once the triangles are known.
        for (const auto& [place, color] : grid.vertices) AddVertex(place, {}, color);
        for (const int number : grid.triangles) triangles[0].push_back(first + number);
        SmoothNormals(first);
    }

    // Call this once, at the end: it moves the weights out of the writer.
    Ref<Mesh> Finish()
    {
        const Ref<Mesh> mesh = New<Mesh>();
        mesh->SetVertices(vertices);
        mesh->SetNormals(normals);
        mesh->SetColors(std::span<const Color>(colors));
        std::vector<Vector2> uvs;  // once over the whole height
        // The lower limit keeps a flat mesh from dividing by zero. For a mesh from y = 1 to y = 3
        // the height is 2, so a vertex at (1, 2, 3) gets u = (1 + 3) / 2 = 2 and v = (2 - 1) / 2 =
        // 0.5.
        const float low = mesh->bounds.min().y, height = std::max(mesh->bounds.size().y, 0.001f);
        for (const Vector3& at : vertices) uvs.push_back({(at.x + at.z) / height, (at.y - low) / height});
        mesh->SetUvs(0, std::span<const Vector2>(uvs));
        for (int material = 0; material < MostMaterials; ++material) {
            if (triangles[material].empty()) continue;
            // A submesh has the number of its material. If only material 2 is used, there are
            // three submeshes and the first two stay empty.
            mesh->SetSubMeshCount(std::max(mesh->subMeshCount(), material + 1));
            mesh->SetTriangles(triangles[material], material);
        }
        if (source.bones.empty()) return mesh;
        mesh->boneWeights = std::move(weights);
        // A bind pose takes a place in the mesh to one seen from the bone, which isn't turned.
        // With a bone at height 1.5, a vertex at height 2 lies 0.5 above it.
        for (const ShapeBone& bone : source.bones) mesh->bindPoses.push_back(Matrix4::Translate(-bone.at));
        return mesh;
    }

private:
    void AddBox()
    {
        // Each sign picks one side of the centre. With size {2, 1, 2} and top {1, 0}, the upper
        // corners lie at x = -1 or 1 and z = 0. They meet in pairs as a ridge, and `AddFace` then
        // drops the upper face.
        const auto corner = [&](int x, int y, int z) {
            const Vector2 share = y > 0 ? part->top : Vector2::One;
            return Placed({0.5f * part->size.x * share.x * static_cast<float>(x), 0.5f * part->size.y * static_cast<float>(y),
                           0.5f * part->size.z * share.y * static_cast<float>(z)});
        };
        const Vector3 low[] = {corner(-1, -1, -1), corner(-1, -1, 1), corner(1, -1, 1), corner(1, -1, -1)};
        const Vector3 high[] = {corner(-1, 1, -1), corner(-1, 1, 1), corner(1, 1, 1), corner(1, 1, -1)};
        // The lower corners go in reverse so that this face looks down; the order of the corners
        // decides the direction of the normal.
        AddFace({low[3], low[2], low[1], low[0]});
        AddFace({high[0], high[1], high[2], high[3]});
        for (int side = 0; side < 4; ++side) {
            const int next = (side + 1) % 4;
            AddFace({low[side], low[next], high[next], high[side]});
        }
    }

    void AddBall()
    {
        // Three sides would give a single ring, which has no width between the two poles, so there
        // are at least two.
        const int rings = std::max(part->sides / 2, 2);
        const auto point = [&](int ring, int side) {
            // Rings count from the bottom up. With 8 sides there are 4 rings: ring 0 is the lowest
            // point, ring 2 the middle and ring 4 the top.
            const float pitch = std::numbers::pi_v<float> * static_cast<float>(ring) / static_cast<float>(rings);
            const Vector3 way = Around(side, std::sin(pitch)) - Vector3::Up * std::cos(pitch);
            return Placed(Vector3::Scale(way, part->size) * 0.5f);
        };
        for (int ring = 0; ring < rings; ++ring) {
            for (int side = 0; side < part->sides; ++side)
                AddFace({point(ring, side), point(ring, side + 1), point(ring + 1, side + 1), point(ring + 1, side)}, part->at);
        }
    }

    void AddTube()
    {
        const Vector3 way = part->to - part->at;
        // A look rotation needs a direction that differs from up, so upright tubes are turned by
        // hand: not at all, or by 180 degrees if they lead down. Either way this replaces the
        // part's own `turn`.
        const bool isUpright = Vector2{way.x, way.z}.Length() < 1e-5f;
        turn = isUpright ? Quaternion::Euler(way.y < 0 ? 180.0f : 0.0f, 0, 0)
                         : Quaternion::LookRotation(way) * Quaternion::Euler(90, 0, 0);
        const auto point = [&](bool atEnd, int side) {
            return (atEnd ? part->to : part->at) + turn * Around(side, atEnd ? part->radius.y : part->radius.x);
        };
        for (int side = 0; side < part->sides; ++side) {
            const Vector3 begin = point(false, side), beginNext = point(false, side + 1);
            const Vector3 end = point(true, side), endNext = point(true, side + 1);
            // If one radius is 0, two of the corners are the same and the face becomes a triangle,
            // which makes a cone.
            AddFace({begin, beginNext, endNext, end}, part->at, way);
            if (part->isOpen) continue;
            // The ends are fans of triangles about the axis. They pass no centre, so they stay
            // flat and keep a sharp rim on a smooth tube too.
            AddFace({beginNext, begin, part->at});
            AddFace({end, endNext, part->to});
        }
    }

    Vector3 Placed(Vector3 place) const { return part->at + turn * place; }

    // Side 0 points along z. Of 8 sides, side 2 is a quarter turn further, along x.
    Vector3 Around(int side, float radius) const
    {
        const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(side) / static_cast<float>(part->sides);
        return {std::sin(angle) * radius, 0, std::cos(angle) * radius};
    }

    /// A flat face, or one of a round body about `centre`, which may be as long as `axis`.
    void AddFace(std::initializer_list<Vector3> corners, std::optional<Vector3> centre = {}, Vector3 axis = {})
    {
        std::vector<Vector3> face;  // where a body comes to a point, corners lie together
        for (const Vector3& corner : corners) {
            if (face.empty() || (corner != face.back() && corner != face.front())) face.push_back(corner);
        }
        Vector3 normal;
        // The sum is as long as twice the area of a flat face. Fewer than three corners leave it
        // zero, and the next line drops the face.
        for (size_t i = 2; i < face.size(); ++i) normal += Vector3::Cross(face[i - 1] - face[0], face[i] - face[0]);
        if (normal.Length() < 1e-8f) return;
        normal = normal.Normalized();
        std::vector<int> numbers;
        for (const Vector3& corner : face) {
            Vector3 facing = normal;
            if (part->isSmooth && centre) {
                facing = corner - *centre;
                // Takes away the share along the axis, so that the normal points straight out of a
                // tube. With axis (0, 2, 0), (1, 3, 0) loses 6 / 4 of the axis and becomes (1, 0,
                // 0).
                if (axis != Vector3::Zero) facing -= axis * (Vector3::Dot(facing, axis) / axis.SquaredLength());
                facing = facing.Length() < 1e-6f ? normal : facing.Normalized();  // a tip has no side of its own
            }
            numbers.push_back(VertexAt(corner, facing));
        }
        std::vector<int>& faces = triangles[part->material];
        // Four corners give the triangles 0, 1, 2 and 0, 2, 3.
        for (size_t i = 2; i < numbers.size(); ++i) faces.insert(faces.end(), {numbers[0], numbers[i - 1], numbers[i]});
    }

    /// The faces of a part share what is the same for them.
    int VertexAt(Vector3 place, Vector3 normal)
    {
        // Place and normal both have to match exactly. So a plain box has 24 vertices, three at
        // each corner, and its edges stay sharp.
        size_t number = firstOfPart;
        while (number < vertices.size() && (vertices[number] != place || normals[number] != normal)) ++number;
        if (number == vertices.size()) AddVertex(place, normal, part->color);
        return static_cast<int>(number);
    }

    void AddVertex(Vector3 place, Vector3 normal, Vector3 color)
    {
        vertices.push_back(place);
        normals.push_back(normal);
        colors.push_back({color.x, color.y, color.z, 1});
        if (source.bones.empty()) return;
        BoneWeight& weight = weights.emplace_back();
        weight.weight[0] = 1;
        // Each vertex follows one bone entirely. For the ground, which has no part, and for parts
        // without bones, the number stays as `BoneWeight` sets it.
        if (part && !part->bones.empty()) weight.bone[0] = IsNearEnd(place) ? part->bones.back() : part->bones.front();
    }

    // At equal distance the beginning wins. Boxes and balls use their first bone throughout.
    bool IsNearEnd(Vector3 place) const
    {
        return part->form == "tube" && Vector3::Distance(place, part->to) < Vector3::Distance(place, part->at);
    }

    void SmoothNormals(int first)
    {
        const std::vector<int>& faces = triangles[0];
        const auto at = [&](size_t index) -> size_t { return static_cast<size_t>(faces[index]); };
        for (size_t i = 0; i + 2 < faces.size(); i += 3) {
            if (faces[i] < first) continue;
            const Vector3 a = vertices[at(i)];
            // It isn't normalized here, so larger triangles count for more in the sum.
            const Vector3 normal = Vector3::Cross(vertices[at(i + 1)] - a, vertices[at(i + 2)] - a);
            for (size_t corner = i; corner < i + 3; ++corner) normals[at(corner)] += normal;
        }
        for (size_t i = static_cast<size_t>(first); i < normals.size(); ++i) normals[i] = normals[i].Normalized();
    }

    const ShapeSource& source;
    const ShapePart* part = nullptr;
    size_t firstOfPart = 0;
    Quaternion turn;
    std::vector<Vector3> vertices, normals;
    std::vector<Color> colors;
    std::vector<BoneWeight> weights;
    std::vector<int> triangles[MostMaterials];
};

}

Ref<Mesh> ShapeSource::Build() const
{
    MeshWriter mesh(*this);
    // The ground goes first, while `part` is still null. After a part, its vertices would take on
    // that part's bones.
    mesh.Add(ground);
    for (const ShapePart& part : parts) mesh.Add(part);
    return mesh.Finish();
}

void ShapeBone::Describe(TypeBuilder<ShapeBone>& t)
{
    t.Name("Draxen.Pack.ShapeBone");
    t.Saved("at", &ShapeBone::at);
}

void ShapePart::Describe(TypeBuilder<ShapePart>& t)
{
    t.Name("Draxen.Pack.ShapePart");
    t.Saved("form", &ShapePart::form);
    t.Saved("at", &ShapePart::at);
    t.Saved("size", &ShapePart::size);
    t.Saved("top", &ShapePart::top);
    t.Saved("to", &ShapePart::to);
    t.Saved("radius", &ShapePart::radius);
    t.Saved("sides", &ShapePart::sides);
    t.Saved("turn", &ShapePart::turn);
    t.Saved("color", &ShapePart::color);
    t.Saved("bones", &ShapePart::bones);
    // The saved names of the two flags leave out the "is" of their fields.
    t.Saved("smooth", &ShapePart::isSmooth);
    t.Saved("open", &ShapePart::isOpen);
    t.Saved("material", &ShapePart::material);
}

void GroundMark::Describe(TypeBuilder<GroundMark>& t)
{
    t.Name("Draxen.Pack.GroundMark");
    t.Saved("along", &GroundMark::along);
    t.Saved("width", &GroundMark::width);
    t.Saved("soft", &GroundMark::soft);
    t.Saved("color", &GroundMark::color);
    t.Saved("colored", &GroundMark::isColored);
    t.Saved("height", &GroundMark::height);
    t.Saved("peak", &GroundMark::isPeak);
}

void ShapeGround::Describe(TypeBuilder<ShapeGround>& t)
{
    t.Name("Draxen.Pack.ShapeGround");
    t.Saved("size", &ShapeGround::size);
    t.Saved("hole", &ShapeGround::hole);
    t.Saved("cell", &ShapeGround::cell);
    t.Saved("at", &ShapeGround::at);
    t.Saved("color", &ShapeGround::color);
    t.Saved("unevenness", &ShapeGround::unevenness);
    t.Saved("marks", &ShapeGround::marks);
}

void ShapeSource::Describe(TypeBuilder<ShapeSource>& t)
{
    t.Name("Draxen.Pack.ShapeSource");
    t.Saved("bones", &ShapeSource::bones);
    t.Saved("parts", &ShapeSource::parts);
    t.Saved("ground", &ShapeSource::ground);
}

static const Registered<ShapeBone, ShapePart, GroundMark, ShapeGround, ShapeSource> registered;

}
