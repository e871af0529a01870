#pragma once

#include "host/maths/values.h"
#include "host/scene/component.h"

#include <memory>
#include <span>
#include <vector>

namespace host
{

struct RectBlock;
class Scene;

enum class Space : uint8_t { Local, World };

/// The place of an object: its pose and its parent, children and siblings. It ends with its object, never alone.
/// A change marks only its own node. Whoever reads a pose in the world looks whether anything has changed since the last time
/// anywhere, then whether the parent has moved, and only then works it out again.
class Transform : public Component
{
public:
    Vector3 localPosition() const { return localPosition_; }
    Quaternion localRotation() const { return localRotation_; }
    Vector3 localScale() const { return localScale_; }
    Vector3 localEulerAngles() const { return localRotation_.EulerAngles(); }
    void SetLocalPosition(Vector3 position);
    void SetLocalRotation(const Quaternion& rotation);
    void SetLocalScale(Vector3 scale);
    void SetLocalEulerAngles(Vector3 degrees) { SetLocalRotation(Quaternion::Euler(degrees)); }

    Vector3 position() const { return World().position; }
    Quaternion rotation() const { return World().rotation; }
    Vector3 worldScale() const { return World().scale; }  // along the own axes
    Vector3 eulerAngles() const { return rotation().EulerAngles(); }
    Vector3 forward() const { return rotation() * Vector3::Forward; }
    Vector3 right() const { return rotation() * Vector3::Right; }
    Vector3 up() const { return rotation() * Vector3::Up; }
    void SetPosition(Vector3 position);
    void SetRotation(const Quaternion& rotation);
    void SetPositionAndRotation(Vector3 position, const Quaternion& rotation);
    void SetEulerAngles(Vector3 degrees) { SetRotation(Quaternion::Euler(degrees)); }
    void SetForward(Vector3 direction) { SetRotation(Quaternion::LookRotation(direction)); }
    void SetRight(Vector3 direction) { SetRotation(Quaternion::FromTo(Vector3::Right, direction)); }
    void SetUp(Vector3 direction) { SetRotation(Quaternion::FromTo(Vector3::Up, direction)); }

    const Matrix4& localToWorld() const;
    const Matrix4& worldToLocal() const;
    Vector3 TransformPoint(Vector3 point) const;
    Vector3 TransformVector(Vector3 vector) const;
    Vector3 TransformDirection(Vector3 direction) const { return rotation() * direction; }  // ignores the scale
    Vector3 InverseTransformPoint(Vector3 point) const;
    Vector3 InverseTransformVector(Vector3 vector) const;
    Vector3 InverseTransformDirection(Vector3 direction) const { return rotation().Inverse() * direction; }

    void Translate(Vector3 by, Space space = Space::Local);
    void Rotate(Vector3 axis, float degrees, Space space = Space::Local);
    void RotateAround(Vector3 point, Vector3 axis, float degrees);
    void LookAt(Vector3 worldPoint, Vector3 up = Vector3::Up)
    {
        SetRotation(Quaternion::LookRotation(worldPoint - position(), up));
    }

    Transform* parent() const { return parent_; }
    Transform* root() const;
    int childCount() const { return static_cast<int>(children_.size()); }
    Transform* Child(int index) const { return children_.at(static_cast<size_t>(index)); }
    void ExpectChildren(int count) { children_.reserve(static_cast<size_t>(count)); }
    std::span<Transform* const> children() const { return children_; }  // while none comes or goes
    bool IsChildOf(const Transform& other) const;                       // or that one itself
    /// It becomes the last child; without a parent, the last at the top of its scene.
    void SetParent(Transform* parent, bool keepWorld = true);
    int siblingIndex() const;
    void SetSiblingIndex(int index);
    void SetAsFirstSibling() { SetSiblingIndex(0); }
    void SetAsLastSibling() { SetSiblingIndex(1 << 30); }
    Ref<Transform> Find(std::string_view pathBelow) const;  // a child's name or "a/b/c"; inactive ones too
    bool EndsPath(std::string_view path) const;             // whose last name is its own, and those before it of those above

    /// Counts the changes of the pose in the world and of the rectangle. Whoever keeps the last number sees whether it moved.
    uint32_t version() const { return World(), version_; }

    /// Counts the changes of the whole tree that matter to its drawing order: rectangles that move, graphics that come and go.
    uint32_t treeVersion() const { return root()->treeVersion_; }
    void MarkTreeChanged() { root()->treeVersion_ = ++lastTreeVersion; }

    // names of the whole subtree, itself included; the first of equal ones counts
    void BuildNameIndex();
    void ClearNameIndex();
    Ref<Transform> Indexed(std::string_view name) const;  // searches the subtree without an index; a path below it leads too
    void CopyPlace(const Transform& source);              // the local pose and the rectangle
    void CopySameNamed(const Transform& source);          // the local poses of descendants

    static void Describe(TypeBuilder<Transform>& t);

protected:
    friend class GameObject;
    friend class RectTransform;
    friend class Scene;
    friend class Scenes;

    struct Pose {
        Vector3 position;
        Quaternion rotation;
        Vector3 scale = Vector3::One;
    };
    struct Matrices;
    struct NameIndex;

    Transform();
    ~Transform() override;

    const Pose& World() const
    {
        if (seenChange != lastChange) LookAbove();
        return world;
    }
    void LookAbove() const;
    void WorkOut() const;
    void Changed()
    {
        if (!seenAbove) return;  // nobody has read it or one below since the change before
        seenAbove = 0;
        ++lastChange;
    }
    std::vector<Transform*>* Siblings() const;  // none for the root of a tree outside any scene
    void MoveTo(Transform* parent, Scene* scene);
    Vector3 LocalScaleFor(const Pose& pose) const;
    void TakePoses(const NameIndex& names);

    inline static uint64_t lastChange = 1;  // of any node
    inline static uint32_t lastTreeVersion = 1;

    std::vector<Transform*> children_;

    // What is written fills one cache line, and what follows from it a second (see `Referable::operator new`).
    Transform* parent_ = nullptr;
    Vector3 localPosition_;
    Quaternion localRotation_;
    Vector3 localScale_ = Vector3::One;
    mutable uint32_t seenAbove = 0;  // the parent's version that `world` follows from; 0 after a change of its own
    uint32_t treeVersion_ = 1;       // of a top-most one; no two trees have the same after a change
    mutable uint64_t seenChange = 0;

    mutable Pose world;
    mutable uint32_t version_ = 0;
    mutable bool isSkewed = false;  // turned inside an uneven scale: no position, rotation and scale describe it fully
    std::unique_ptr<RectBlock> rectangle;
    mutable std::unique_ptr<Matrices> matrices;

    std::unique_ptr<NameIndex> nameIndex;
};

}
