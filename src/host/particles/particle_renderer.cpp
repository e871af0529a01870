/*
 * Turns the living particles of a system into vertices: pictures, meshes and the ribbons behind
 * them. Emit reads the view once into a Viewer, then builds a Look for each particle, which gets
 * its axes from Orient before the particle's own rotation is applied. AddTrail and then AddPicture
 * or AddMesh write that Look to the stream. The system is found on the same game object and kept,
 * and AddTrail relies on Emit having found it.
 */
#include "host/particles/particle_renderer.h"

#include "host/object/describe.h"
#include "host/particles/particle_system.h"
#include "host/render/mesh.h"
#include "host/scene/game_object.h"
#include "host/ui/vertex_stream.h"

namespace host
{

struct ParticleRenderer::Viewer {
    Vector3 eye, right, up, ahead;
    bool isPerspective;
    float height;  // of what it sees, for each unit ahead of it if the view is perspective

    // A perspective projection has 0 in its last corner, a parallel one 1. Element (1, 1) is 2
    // over the height seen, taken at one unit ahead for perspective: 1 for a 90 degree view gives
    // a height of 2, and 0.2 for a parallel view gives 10.
    Viewer(const Matrix4& view, const Matrix4& projection) : isPerspective(projection(3, 3) == 0), height(2 / projection(1, 1))
    {
        const Matrix4 place = view.Inverse();
        eye = place.position();
        right = place.TransformVector(Vector3::Right), up = place.TransformVector(Vector3::Up);
        // View space looks along its negative z.
        ahead = place.TransformVector(Vector3::Back);
    }
    Vector3 SightOf(Vector3 point) const { return isPerspective ? (point - eye).Normalized() : ahead; }
};

/// One particle as it is drawn.
struct ParticleRenderer::Look {
    Vector3 place, size;
    Vector3 right, up, forward;  // its own axes
    Color32 color;
    Vector4 uv;  // left, bottom, right, top
    float age = 0, chance = 0;
    Vector4 custom;  // for the shader

    void Face(const Quaternion& rotation)
    {
        right = rotation * Vector3::Right, up = rotation * Vector3::Up, forward = rotation * Vector3::Forward;
    }
    Vector3 ToWorld(Vector3 vector) const { return right * vector.x + up * vector.y + forward * vector.z; }
    void Turn(const Quaternion& by)
    {
        // Each new axis mixes all three old ones, so they are read from a copy; writing `right` in
        // place would spoil `up`.
        const Look before = *this;
        right = before.ToWorld(by * Vector3::Right), up = before.ToWorld(by * Vector3::Up);
        forward = before.ToWorld(by * Vector3::Forward);
    }
    // `at` runs along the look's own axes with the size already applied by the caller; `on` goes
    // from 0 to 1 across the picture.
    UiVertex Vertex(Vector3 at, Vector2 on) const
    {
        UiVertex vertex;
        vertex.position = place + ToWorld(at);
        vertex.color = color;
        vertex.uv0 = {uv.x + (uv.z - uv.x) * on.x, uv.y + (uv.w - uv.y) * on.y, age, chance};
        vertex.uv1 = custom;
        vertex.normal = -forward;
        return vertex;
    }
};

ParticleSystem* ParticleRenderer::FindSystem() const
{
    if (!system) system = gameObject().GetComponent<ParticleSystem>();
    return system.Get();
}

Bounds ParticleRenderer::bounds() const
{
    ParticleSystem* const shown = FindSystem();
    if (!shown) return Renderer::bounds();
    return shown->main.worldSpace ? shown->bounds() : shown->bounds().Placed(localToWorldMatrix());
}

void ParticleRenderer::Emit(const Matrix4& view, const Matrix4& projection, VertexStream& stream) const
{
    ParticleSystem* const shown = FindSystem();
    if (!shown || renderMode == None) return;
    const Viewer viewer(view, projection);
    const Matrix4& toWorld = shown->main.worldSpace ? Matrix4::Identity : localToWorldMatrix();
    // The object's scale applies to sizes even when the particles live in world space.
    const Vector3 scale = transform().worldScale();
    for (const Particle& particle : shown->living()) {
        Look look{.place = toWorld.TransformPoint(particle.position),
                  .size = Vector3::Scale(shown->SizeOf(particle), scale),
                  .color = Color32(shown->ColorOf(particle)),
                  .age = ParticleSystem::AgeOf(particle),
                  .chance = particle.chance,
                  .custom = shown->customData};
        look.uv = shown->textureSheet.Uv(look.age, look.chance);
        // Comes before Turn, which rotates about the axes set here, and before the trail, which
        // starts from a place that Stretch may shift.
        Orient(look, viewer, toWorld.TransformVector(shown->VelocityOf(particle, look.age)));
        // One that lies on the ground turns as a heading does: clockwise from above.
        const Vector3 turn = renderMode == HorizontalBillboard ? -particle.rotation : particle.rotation;
        if (renderMode != Stretch && turn != Vector3::Zero) look.Turn(Quaternion::Euler(turn));
        if (shown->trails.enabled) AddTrail(particle, look, viewer, stream);
        renderMode == Shape ? AddMesh(look, stream) : AddPicture(look, viewer, stream);
    }
}

/// Fades away from the particle, and shows the middle of its picture from side to side.
void ParticleRenderer::AddTrail(const Particle& particle, const Look& look, const Viewer& viewer, VertexStream& stream) const
{
    constexpr int Pieces = 6;
    const Matrix4& toWorld = system->main.worldSpace ? Matrix4::Identity : localToWorldMatrix();
    const float width = look.size.x * system->trails.width / 2;
    Vector3 last = look.place;
    for (int i = 0; i <= Pieces; ++i) {
        // The first place lies 0.01 of the time back instead of 0, so that there is a step from
        // the particle to take a direction from. With 0.3 seconds the places are those of 0.003,
        // 0.05, 0.1 and so on to 0.3 seconds ago.
        const float part = static_cast<float>(i) / Pieces, before = system->trails.seconds * std::max(part, 0.01f);
        const Vector3 place = toWorld.TransformPoint(system->PlaceBefore(particle, before));
        const Vector3 across = Vector3::Cross(last - place, viewer.SightOf(place)).Normalized() * (width * (1 - part));
        last = place;
        UiVertex vertex;
        vertex.color = look.color;
        vertex.color.a = static_cast<uint8_t>(static_cast<float>(look.color.a) * (1 - part));
        for (const float edge : {0.0f, 1.0f}) {
            vertex.position = place + across * (2 * edge - 1);
            vertex.uv0 = {Mathx::Lerp(look.uv.x, look.uv.z, edge), (look.uv.y + look.uv.w) / 2, look.age, look.chance};
            vertex.uv1 = look.custom;
            stream.AddVertex(vertex);
        }
        if (i == 0) continue;
        const int corner = stream.count() - 4;
        stream.AddTriangle(corner, corner + 2, corner + 1);
        stream.AddTriangle(corner + 1, corner + 2, corner + 3);
    }
}

void ParticleRenderer::Orient(Look& look, const Viewer& viewer, Vector3 flight) const
{
    // These axes stay for pictures aligned to View, and for Stretch or Velocity when the particle
    // stands still.
    look.right = viewer.right, look.up = viewer.up, look.forward = viewer.ahead;
    switch (renderMode) {
        case Stretch:
            if (const Vector3 along = flight.Normalized(); along != Vector3::Zero) {
                look.forward = viewer.SightOf(look.place);
                look.up = along, look.right = Vector3::Cross(along, look.forward).Normalized();
                look.size.y *= lengthScale;
                // Uses the stretched length: a size of 1 with a scale of 2 moves the middle back
                // by 1, which without a pivot puts the front end at the particle.
                look.place -= along * (look.size.y / 2);  // its head flies ahead
            }
            return;
        case HorizontalBillboard: return look.Face(Quaternion::LookRotation(Vector3::Down, Vector3::Forward));
        case VerticalBillboard: return look.Face(Quaternion::LookRotation(Vector3::ProjectOnPlane(viewer.ahead, Vector3::Up)));
        default: break;
    }
    // A mesh aligned to View takes the object's rotation, where a picture keeps the viewer's axes.
    const bool isShape = renderMode == Shape;
    if (alignment == World)
        look.Face({});
    else if (alignment == Local || (isShape && alignment == View))
        look.Face(transform().rotation());
    else if (alignment == Facing)
        look.Face(Quaternion::LookRotation(viewer.SightOf(look.place), viewer.up));
    else if (alignment == Velocity && flight != Vector3::Zero)
        look.Face(Quaternion::LookRotation(flight));
}

void ParticleRenderer::AddPicture(const Look& look, const Viewer& viewer, VertexStream& stream) const
{
    // Depth along the view, not the straight distance, since the height seen grows with depth. A
    // parallel view sees the same height everywhere, hence 1.
    const float distance = viewer.isPerspective ? Vector3::Dot(look.place - viewer.eye, viewer.ahead) : 1;
    const float least = minParticleSize * viewer.height * distance, largest = std::max(look.size.x, look.size.y);
    // minParticleSize is a share of the height seen: 0.01 at depth 10 with 2 per unit asks for
    // 0.2, so a size of 0.1 is doubled, keeping its proportions. A size of 0 stays 0, and behind
    // the eye the minimum isn't above 0 and does nothing.
    const Vector3 size = largest > 0 && largest < least ? look.size * (least / largest) : look.size;
    // The pivot counts in sizes: 0.5 in y puts the lower edge at the particle's place.
    const Vector3 low = Vector3::Scale(pivot - Vector3{0.5f, 0.5f, 0}, size);
    const Vector3 high = Vector3::Scale(pivot + Vector3{0.5f, 0.5f, 0}, size);
    const UiVertex corners[] = {look.Vertex(low, {0, 0}), look.Vertex({low.x, high.y, low.z}, {0, 1}), look.Vertex(high, {1, 1}),
                                look.Vertex({high.x, low.y, low.z}, {1, 0})};
    stream.AddQuad(corners);
}

void ParticleRenderer::AddMesh(const Look& look, VertexStream& stream) const
{
    const Mesh* const mesh = shape.Get();
    if (!mesh) return;
    // The mesh's corners count from its own first vertex, so they are moved past what is already
    // in the stream.
    const int first = stream.count();
    const std::span<const Vector4> uvs = mesh->uvs(0);
    const std::span<const Vector3> normals = mesh->normals();
    const std::span<const Color> colors = mesh->colors();
    for (size_t i = 0; i < mesh->vertices().size(); ++i) {
        // The mesh may have fewer uvs, normals or colours than vertices; the rest get a default
        // uv, the normal against `forward` and the particle's plain colour.
        const Vector2 uv = i < uvs.size() ? Vector2{uvs[i].x, uvs[i].y} : Vector2();
        UiVertex vertex = look.Vertex(Vector3::Scale(mesh->vertices()[i] + pivot, look.size), uv);
        if (i < normals.size()) {
            const Vector3 normal = normals[i];
            vertex.normal = look.right * normal.x + look.up * normal.y + look.forward * normal.z;
        }
        if (i < colors.size()) vertex.color = Color32(Color(look.color) * colors[i]);
        stream.AddVertex(vertex);
    }
    const std::vector<int> corners = mesh->AllTriangles();
    for (size_t i = 0; i + 2 < corners.size(); i += 3)
        stream.AddTriangle(first + corners[i], first + corners[i + 1], first + corners[i + 2]);
}

void ParticleRenderer::Describe(TypeBuilder<ParticleRenderer>& t)
{
    t.Name("Host.ParticleRenderer").Base<Renderer>().RunsWhileEditing();
    // Described as `mesh`, though the field is `shape`.
    t.Saved("mesh", &ParticleRenderer::shape);
    t.Saved("renderMode", &ParticleRenderer::renderMode);
    t.Saved("alignment", &ParticleRenderer::alignment);
    t.Saved("lengthScale", &ParticleRenderer::lengthScale);
    t.Saved("minParticleSize", &ParticleRenderer::minParticleSize);
    t.Saved("pivot", &ParticleRenderer::pivot);
    t.Saved("trailMaterial", &ParticleRenderer::trailMaterial);
}

static const Registered<ParticleRenderer> registered;

}
