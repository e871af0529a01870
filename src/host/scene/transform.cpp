/*
 * Works out poses in the world lazily from a tree of local ones. A setter stores the local value
 * and clears `seenAbove`; a later read goes through `World` to `LookAbove`, which brings the
 * ancestors up to date first and calls `WorkOut` where something differs. Each such calculation
 * raises `version_`, the number that children and cached matrices compare with. Nodes that are
 * skewed use matrices in place of position, rotation and scale. `MoveTo` keeps parent links,
 * sibling lists and the scene in step, and `SetParent` adds the care for the pose.
 */
#include "host/scene/transform.h"

#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/object/name_map.h"
#include "host/scene/scenes.h"
#include "host/scene/template_changes.h"

namespace host
{

namespace
{

bool Same(Vector3 a, Vector3 b)
{
    return a.x == b.x && a.y == b.y && a.z == b.z;
}

bool Same(const Quaternion& a, const Quaternion& b)
{
    return a.x == b.x && a.y == b.y && a.z == b.z && a.w == b.w;
}

/// By a scale, where an axis without extent gives 0.
Vector3 Divided(Vector3 v, Vector3 scale)
{
    return {scale.x != 0 ? v.x / scale.x : 0, scale.y != 0 ? v.y / scale.y : 0, scale.z != 0 ? v.z / scale.z : 0};
}

// The slack grows with the scale: at 100 the axes may differ by 0.0001. Signs count, so a mirrored
// (1, -1, 1) is not even.
bool IsEven(Vector3 scale)
{
    const float slack = 1e-6f * std::fabs(scale.x);
    return std::fabs(scale.x - scale.y) <= slack && std::fabs(scale.x - scale.z) <= slack;
}

// `w` needs no look: a unit quaternion whose other parts are 0 has 1 or -1 there, and both mean no
// turn.
bool IsTurned(const Quaternion& rotation)
{
    return rotation.x != 0 || rotation.y != 0 || rotation.z != 0;
}

}

struct Transform::Matrices {
    // 0 stands for a matrix not yet filled, which works because `WorkOut` skips 0 when it counts
    // versions.
    uint32_t toWorldVersion = 0, toLocalVersion = 0;  // of the pose that they show
    Matrix4 toWorld;
    std::unique_ptr<Matrix4> toLocal;  // few are asked for it

    // From the objects' allocator, so that the matrices of neighbours lie together.
    static void* operator new(size_t size) { return Referable::operator new(size); }
    static void operator delete(void* memory, size_t size) { Referable::operator delete(memory, size); }
};

/// The nodes of a tree by name. Trees that have the same names share the table of them, as the skeletons of a crowd do.
struct Transform::NameIndex {
    using Places = NameMap<uint32_t>;

    // In depth-first order, each parent before its children. The numbers in `places` are positions
    // in this list, so the two fit only while both follow the same order.
    std::vector<Ref<Transform>> nodes;  // from the top
    std::shared_ptr<const Places> places;

    explicit NameIndex(std::span<Transform* const> roots)
    {
        std::string names;
        for (Transform* const root : roots) Add(*root, names);
        nodes.shrink_to_fit();
        places = PlacesOf(names);
    }
    Transform* Find(std::string_view name) const
    {
        const auto found = places->find(name);
        return found == places->end() ? nullptr : nodes[found->second].Get();
    }

private:
    // Each name ends with a zero character, so that "ab", "c" and "a", "bc" give different keys.
    void Add(Transform& at, std::string& names)
    {
        nodes.push_back(&at);
        names.append(at.name()).push_back('\0');
        for (Transform* const child : at.children_) Add(*child, names);
    }
    std::shared_ptr<const Places> PlacesOf(const std::string& names) const
    {
        // The key is all names in order, so trees with equal keys can share one table of positions
        // while each keeps its own nodes. The map holds the tables weakly: one ends with the last
        // index that uses it.
        static auto& known = *new std::unordered_map<std::string, std::weak_ptr<const Places>>;
        static size_t beforeClearing = 64;
        std::weak_ptr<const Places>& place = known[names];
        if (auto shared = place.lock()) return shared;
        const auto made = std::make_shared<Places>();
        // `try_emplace` leaves an existing entry alone, so of equal names the one nearest the
        // front of `nodes` counts.
        for (size_t i = 0; i < nodes.size(); ++i) made->try_emplace(nodes[i]->name(), static_cast<uint32_t>(i));
        place = made;
        // Sweeps out the keys of ended tables. The limit follows what remains, so sweeps stay
        // rare: if 10 of 65 entries survive, the next comes above 84. The new entry survives,
        // since `made` still holds its table.
        if (known.size() > beforeClearing) {
            std::erase_if(known, [](const auto& entry) { return entry.second.expired(); });
            beforeClearing = 2 * known.size() + 64;
        }
        return made;
    }
};

// Both are defined here because the header only declares `Matrices` and `NameIndex`, and a
// `unique_ptr` needs the full type to delete it.
Transform::Transform() = default;
Transform::~Transform() = default;

// ---- the pose

void Transform::SetLocalPosition(Vector3 position)
{
    // An equal value ends here, so that setting the same place every frame doesn't make the
    // subtree work out its poses again.
    if (Same(position, localPosition_)) return;
    localPosition_ = position;
    if (rectangle) gameObject().rectTransform()->TakeLocalPosition();
    Changed();
}

void Transform::SetLocalRotation(const Quaternion& rotation)
{
    if (Same(rotation, localRotation_)) return;
    // This is the squared length. A rotation within 1e-6 of 1 is kept bit for bit; one of length
    // 1.001 gives about 1.002 and is normalized.
    const float length = Quaternion::Dot(rotation, rotation);
    localRotation_ = std::fabs(length - 1) < 1e-6f ? rotation : rotation.Normalized();
    Changed();
}

void Transform::SetLocalScale(Vector3 scale)
{
    if (Same(scale, localScale_)) return;
    localScale_ = scale;
    Changed();
}

void Transform::SetPosition(Vector3 position)
{
    SetLocalPosition(parent_ ? parent_->InverseTransformPoint(position) : position);
}

void Transform::SetRotation(const Quaternion& rotation)
{
    // In the world the rotation is the parent's times the local one, so the parent's inverse has
    // to stand on the left.
    SetLocalRotation(parent_ ? parent_->rotation().Inverse() * rotation : rotation);
}

void Transform::SetPositionAndRotation(Vector3 position, const Quaternion& rotation)
{
    SetPosition(position);
    SetRotation(rotation);
}

void Transform::LookAbove() const
{
    // What has lost its parent by ending keeps its place.
    const uint32_t above = parent_ ? parent_->version() : std::max(seenAbove, 1u);
    // Both marks are set before `WorkOut`, because a skewed node asks for its matrix there and
    // comes back through `World`.
    seenChange = lastChange;
    // For a node without a parent `above` is at least 1: after a change of its own `seenAbove` is
    // 0 and it is worked out, otherwise the two are equal and `world` stays.
    if (above == seenAbove) return;
    seenAbove = above;
    WorkOut();
}

void Transform::WorkOut() const
{
    // Raised before the pose is worked out, so that the matrix needed for a skewed node below
    // counts as outdated.
    if (++version_ == 0) ++version_;  // 0 is no version
    if (!parent_) {
        world = {localPosition_, localRotation_, localScale_};
        isSkewed = false;
        return;
    }
    // Read without `World`, since `LookAbove` has just refreshed the parent by asking for its
    // version.
    const Pose& above = parent_->world;
    world.rotation = above.rotation * localRotation_;
    if (parent_->isSkewed) [[unlikely]]
        world.position = parent_->TransformPoint(localPosition_);
    else
        world.position = above.position + above.rotation * Vector3::Scale(above.scale, localPosition_);
    // Take a parent scaled by (2, 1, 1) and a child turned by 45° about z: its axes, once at right
    // angles, now point along (2, 1) and (-2, 1). Skew passes on to all descendants. Any turn in
    // an uneven scale counts, even one of 90° that would keep the right angles.
    isSkewed = parent_->isSkewed || (IsTurned(localRotation_) && !IsEven(above.scale));
    if (!isSkewed) {
        world.scale = Vector3::Scale(above.scale, localScale_);
        return;
    }
    // With the rotation taken out, the diagonal holds the extent along the node's own axes. What
    // lies beside it is the skew, which `world.scale` leaves out.
    const Matrix4 straight = Matrix4::Rotate(world.rotation.Inverse()) * localToWorld();
    world.scale = {straight(0, 0), straight(1, 1), straight(2, 2)};
}

const Matrix4& Transform::localToWorld() const
{
    // Brings `version_` and `isSkewed` up to date, and both decide what follows. The reference
    // returned leads to the cache, so its content changes when the matrix is asked for again after
    // a move.
    World();
    if (!matrices) matrices = std::make_unique<Matrices>();
    if (matrices->toWorldVersion == version_) return matrices->toWorld;
    matrices->toWorldVersion = version_;
    if (isSkewed)
        matrices->toWorld = parent_->localToWorld() * Matrix4::Placement(localPosition_, localRotation_, localScale_);
    else
        matrices->toWorld = Matrix4::Placement(world.position, world.rotation, world.scale);
    return matrices->toWorld;
}

const Matrix4& Transform::worldToLocal() const
{
    // This call also creates `matrices` and refreshes `version_`, on which the lines below rely.
    const Matrix4& toWorld = localToWorld();
    if (!matrices->toLocal) matrices->toLocal = std::make_unique<Matrix4>();
    Matrix4& toLocal = *matrices->toLocal;
    if (matrices->toLocalVersion == version_) return toLocal;
    matrices->toLocalVersion = version_;
    if (isSkewed) {
        Matrix4 solid = toWorld;  // a flat panel's places are known, too
        // A matrix without depth has no inverse. If the third axis lies in the plane of the first
        // two, the product is about 0, and their perpendicular takes its place.
        const Vector3 depth = Vector3::Cross(solid.Column(0).XYZ().Normalized(), solid.Column(1).XYZ().Normalized());
        if (std::fabs(Vector3::Dot(depth, solid.Column(2).XYZ().Normalized())) < 1e-5f)
            solid.SetColumn(2, {depth.x, depth.y, depth.z, 0});
        toLocal = solid.Inverse();
    } else {
        // Undoes the placement in reverse order: position, rotation, then scale. With position
        // (10, 0, 0), no turn and scale 2, the point (14, 0, 0) becomes 4 and then 2 along x. An
        // axis of scale 0 gives 0.
        const Quaternion back = world.rotation.Inverse();
        toLocal =
            Matrix4::Scale(Divided(Vector3::One, world.scale)) * Matrix4::Placement(back * -world.position, back, Vector3::One);
    }
    return toLocal;
}

Vector3 Transform::TransformPoint(Vector3 point) const
{
    // `World` has to come before the test of `isSkewed`, which it refreshes along with the pose.
    const Pose& pose = World();
    if (isSkewed) return localToWorld().TransformPoint(point);
    return pose.position + pose.rotation * Vector3::Scale(pose.scale, point);
}

Vector3 Transform::TransformVector(Vector3 vector) const
{
    const Pose& pose = World();
    if (isSkewed) return localToWorld().TransformVector(vector);
    return pose.rotation * Vector3::Scale(pose.scale, vector);
}

Vector3 Transform::InverseTransformPoint(Vector3 point) const
{
    const Pose& pose = World();
    if (isSkewed) return worldToLocal().TransformPoint(point);
    // The steps of `TransformPoint` backwards. Along an axis of scale 0 the result is 0, so the
    // way there and back doesn't restore the point.
    return Divided(pose.rotation.Inverse() * (point - pose.position), pose.scale);
}

Vector3 Transform::InverseTransformVector(Vector3 vector) const
{
    const Pose& pose = World();
    if (isSkewed) return worldToLocal().TransformVector(vector);
    return Divided(pose.rotation.Inverse() * vector, pose.scale);
}

void Transform::Translate(Vector3 by, Space space)
{
    // A local step turns with the object but ignores its scale: `by` is a distance in the world
    // along the object's own axes.
    SetPosition(position() + (space == Space::Local ? TransformDirection(by) : by));
}

void Transform::Rotate(Vector3 axis, float degrees, Space space)
{
    const Quaternion turn = Quaternion::AngleAxis(degrees, axis);
    // A turn on the right happens about the object's own axes, one on the left about those of the
    // world.
    if (space == Space::Local)
        SetLocalRotation(localRotation_ * turn);
    else
        SetRotation(turn * rotation());
}

void Transform::RotateAround(Vector3 point, Vector3 axis, float degrees)
{
    const Quaternion turn = Quaternion::AngleAxis(degrees, axis);
    // Both arguments are worked out before anything is set. Half a turn about y around (1, 0, 0)
    // takes an object from (2, 0, 0) to the origin.
    SetPositionAndRotation(point + turn * (position() - point), turn * rotation());
}

// ---- the tree

Transform* Transform::root() const
{
    const Transform* at = this;
    while (at->parent_) at = at->parent_;
    return const_cast<Transform*>(at);
}

bool Transform::IsChildOf(const Transform& other) const
{
    const Transform* at = this;
    while (at && at != &other) at = at->parent_;
    return at;
}

std::vector<Transform*>* Transform::Siblings() const
{
    // A node below another is listed by its parent; only the top of a tree knows its scene.
    if (parent_) return &parent_->children_;
    Scene* scene = gameObject().inScene;
    return scene ? &scene->roots : nullptr;
}

/// Changes only the tree: under `parent`, or to the top of `scene`, or out of all scenes.
void Transform::MoveTo(Transform* parent, Scene* scene)
{
    for (const Transform* changed : {parent_, parent}) {
        if (changed && changed->gameObject().isAsset) ++templateChanges;
    }
    const RectTransform* const left = parent_ ? parent_->gameObject().rectTransform() : nullptr;
    // Marks the tree that it leaves, while `root` still leads there; the second call below marks
    // the one that it joins.
    if (rectangle) MarkTreeChanged();
    // Relies on each node standing in the list that `Siblings` gives; `parent_` and `inScene` may
    // change only after it has been taken out.
    if (std::vector<Transform*>* before = Siblings()) before->erase(std::find(before->begin(), before->end(), this));
    parent_ = parent;
    gameObject().inScene = parent ? nullptr : scene;
    if (std::vector<Transform*>* now = Siblings()) now->push_back(this);
    if (!rectangle) return;
    MarkTreeChanged();
    if (left) left->TellChildrenChanged();
    const RectTransform* const reached = parent_ ? parent_->gameObject().rectTransform() : nullptr;
    if (reached && reached != left) reached->TellChildrenChanged();
}

void Transform::SetParent(Transform* parent, bool keepWorld)
{
    if (parent == parent_) return;
    // `IsChildOf` is also true for the node itself, so this refuses both a loop and a node as its
    // own parent.
    if (parent && parent->IsChildOf(*this)) {
        Log::Write(LogType::Error, "\"" + name() + "\" can't be put below itself");
        return;
    }
    // Taken before the move, because afterwards `World` would follow the new parent.
    const Pose before = World();
    // The scene is looked up from the old root before the move. So a node set free from its parent
    // lands at the top of the scene it was in.
    MoveTo(parent, root()->gameObject().inScene);
    // Needed even if no local value changes: the new parent's version may happen to equal the one
    // seen from the old parent.
    Changed();
    if (keepWorld) {
        SetPositionAndRotation(before.position, before.rotation);
        // Comes after the rotation, since `LocalScaleFor` reads the new local one.
        SetLocalScale(LocalScaleFor(before));
    }
    RectTransform* const rect = gameObject().rectTransform();
    if (rect && keepWorld) rect->TakeLocalPosition();
    if (rect) rect->Refresh();
    gameObject().RefreshActive();
    static_cast<RectTransform*>(this)->TellParentChanged();  // parts of the interface may hang below a plain object
}

/// That gives the same extent in the world as `pose` has.
Vector3 Transform::LocalScaleFor(const Pose& pose) const
{
    if (!parent_) return pose.scale;
    // In an even scale the turn doesn't matter, so a division for each axis is enough.
    if (!parent_->isSkewed && IsEven(parent_->World().scale)) return Divided(pose.scale, parent_->world.scale);
    // Takes each own axis with its extent through the parent's inverse and back along the new
    // local rotation. Example: a parent scaled by (2, 1, 1), a child turned by 90° about z and a
    // wanted scale of 1. The child's y lies along the parent's x, so the result is (1, 0.5, 1).
    const Quaternion back = localRotation_.Inverse();
    Vector3 scale;
    for (int axis = 0; axis < 3; ++axis) {
        Vector3 extent;
        extent[axis] = pose.scale[axis];
        scale[axis] = (back * parent_->InverseTransformVector(pose.rotation * extent))[axis];
    }
    return scale;
}

int Transform::siblingIndex() const
{
    const std::vector<Transform*>* siblings = Siblings();
    return siblings ? static_cast<int>(std::find(siblings->begin(), siblings->end(), this) - siblings->begin()) : 0;
}

void Transform::SetSiblingIndex(int index)
{
    std::vector<Transform*>* siblings = Siblings();
    if (!siblings) return;
    const auto from = std::find(siblings->begin(), siblings->end(), this);
    // Any index is allowed: negative ones lead to the front and too large ones to the end, as
    // `SetAsLastSibling` uses.
    const auto to = siblings->begin() + std::clamp<ptrdiff_t>(index, 0, std::ssize(*siblings) - 1);
    // The others keep their order. In A B C D, moving A to 2 gives B C A D, and moving D to 1
    // gives A D B C.
    if (from < to)
        std::rotate(from, from + 1, to + 1);
    else
        std::rotate(to, from, from + 1);
    if (!rectangle) return;
    MarkTreeChanged();
    if (const RectTransform* above = parent_ ? parent_->gameObject().rectTransform() : nullptr) above->TellChildrenChanged();
}

Ref<Transform> Transform::Find(std::string_view pathBelow) const
{
    // The recursion relies on this, and it makes "a/" lead to the same node as "a".
    if (pathBelow.empty()) return const_cast<Transform*>(this);
    const size_t slash = pathBelow.find('/');
    const std::string_view first = pathBelow.substr(0, slash);
    for (Transform* child : children_) {
        if (!child->NameEquals(first)) continue;
        if (slash == std::string_view::npos) return child;
        // If the rest of the path fails below this child, the search goes on: of two children
        // called "a", the second is found for "a/b" if only that one has a "b".
        if (const Ref<Transform> found = child->Find(pathBelow.substr(slash + 1))) return found;
    }
    return nullptr;
}

bool Transform::EndsPath(std::string_view path) const
{
    const size_t slash = path.rfind('/');
    if (slash == std::string_view::npos) return NameEquals(path);
    // Goes from the end upwards: for "a/b" this node has to be "b" and its parent "a". What lies
    // above "a" doesn't matter.
    return NameEquals(path.substr(slash + 1)) && parent_ && parent_->EndsPath(path.substr(0, slash));
}

// The index shows the subtree as it is now. Nodes added or renamed later are not found by their
// new names until it is built again.
void Transform::BuildNameIndex()
{
    Transform* const self = this;
    nameIndex = std::make_unique<NameIndex>(std::span(&self, 1));
}

void Transform::ClearNameIndex()
{
    nameIndex = nullptr;
}

Ref<Transform> Transform::Indexed(std::string_view wanted) const
{
    // A path takes this way even if there is an index, which knows single names only. It starts
    // with a child's name, not with this node's own.
    if (wanted.find('/') != std::string_view::npos) return Find(wanted);
    if (nameIndex) return nameIndex->Find(wanted);
    Transform* found = nullptr;
    gameObject().Visit(true, [&](GameObject& object) { return object.NameEquals(wanted) && (found = &object.transform()); });
    return found;
}

void Transform::CopyPlace(const Transform& source)
{
    if (source.rectangle) {
        static_cast<RectTransform*>(this)->AddRectangle();
        *rectangle = *source.rectangle;
    }
    localPosition_ = source.localPosition_;
    localRotation_ = source.localRotation_;
    localScale_ = source.localScale_;
    // The fields are written directly, past the setters, so a single mark here covers all three.
    Changed();
}

void Transform::CopySameNamed(const Transform& source)
{
    // Built from the children, so `source` itself is left out, just as the pose of this node stays
    // as it is.
    const NameIndex names(source.children_);
    for (Transform* child : children_) child->TakePoses(names);
}

void Transform::TakePoses(const NameIndex& names)
{
    // The name alone decides, at any depth, so the two trees may be built differently. A node
    // without a match keeps its pose, but its children are still looked up.
    if (const Transform* const same = names.Find(name())) {
        SetLocalPosition(same->localPosition_);
        SetLocalRotation(same->localRotation_);
        SetLocalScale(same->localScale_);
    }
    for (Transform* child : children_) child->TakePoses(names);
}

void Transform::Describe(TypeBuilder<Transform>& t)
{
    t.Name("Host.Transform").Base<Component>();
    t.Property("position", &Transform::position, &Transform::SetPosition);
    t.Property("rotation", &Transform::rotation, &Transform::SetRotation);
    t.Property("eulerAngles", &Transform::eulerAngles, &Transform::SetEulerAngles);
    t.Property("localPosition", &Transform::localPosition, &Transform::SetLocalPosition);
    t.Property("localRotation", &Transform::localRotation, &Transform::SetLocalRotation);
    t.Property("localScale", &Transform::localScale, &Transform::SetLocalScale);
    t.Property("localEulerAngles", &Transform::localEulerAngles, &Transform::SetLocalEulerAngles);
    t.Property("worldScale", &Transform::worldScale, nullptr);
    t.Property("forward", &Transform::forward, &Transform::SetForward);
    t.Property("right", &Transform::right, &Transform::SetRight);
    t.Property("up", &Transform::up, &Transform::SetUp);
    // Assigning the parent uses the default of `keepWorld`, so the object keeps its place in the
    // world.
    t.Property("parent", &Transform::parent, [](Transform& self, Transform* parent) { self.SetParent(parent); });
    t.Property("root", &Transform::root, nullptr);
    t.Property("childCount", &Transform::childCount, nullptr);
    t.Method("Child", &Transform::Child);
    t.Method("Find", &Transform::Find);
    t.Method("SetParent", &Transform::SetParent, {Value::Of(true)});
    t.Method("siblingIndex", &Transform::siblingIndex);
    t.Method("SetSiblingIndex", &Transform::SetSiblingIndex);
    t.Method("SetAsFirstSibling", &Transform::SetAsFirstSibling);
    t.Method("SetAsLastSibling", &Transform::SetAsLastSibling);
    t.Method("TransformPoint", &Transform::TransformPoint);
    t.Method("InverseTransformPoint", &Transform::InverseTransformPoint);
}

static const Registered<Transform> registered;

}
