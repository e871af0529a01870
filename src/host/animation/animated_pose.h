#pragma once

#include "host/animation/pose_values.h"
#include "host/object/ref.h"

#include <memory>
#include <span>
#include <vector>

namespace host
{

struct AnimatedProperty;
class GameObject;
class Object;
class PoseLayout;
struct PoseSum;
class Transform;

/// What clips write on one object and all below it.
class AnimatedPose
{
public:
    /// What clips leave out stays as they left it. Otherwise it has the value from before them.
    bool keepsRest = false;

    /// The members whose writing is allowed, for an object and all below it.
    struct WriteMode {
        static constexpr int Position = 4, Rotation = 2, Scale = 1, All = 7;

        Ref<Transform> root;
        int bits;
    };

    explicit operator bool() const { return layout_ != nullptr; }
    /// Looks at the hierarchy again. What it had written before is put back first.
    void Bind(GameObject& root, std::span<const Ref<Transform>> excluded = {});
    void SetWriteModes(std::span<const WriteMode> modes);

    const std::shared_ptr<PoseLayout>& sharedLayout() const { return layout_; }
    /// A sum without any weight leaves everything as it is, and so does each for what another writer has written.
    void Write(const PoseSum& pose, uint32_t writer, bool isTimeline);
    /// It has ended. The next pose puts back what it leaves out itself, but a timeline's doesn't: a door stays open.
    void Release(uint32_t writer);
    Float4 Initial(size_t slot);  // from before the clips

    const Transform* body() const;    // the first bone that moves; the object itself while none does
    Quaternion bodyRotation() const;  // leaves out how that bone lay when it was bound

private:
    static constexpr uint32_t Ended = ~0u;  // as a writer

    struct Field {
        size_t slot;
        Ref<Object> object;
    };

    void AddTargets();
    Float4 FromBefore(size_t slot, size_t known, Object& object) const;
    bool IsLocked(size_t slot) const;
    /// Whether the slot is to be written, which is then noted.
    bool Claim(size_t slot, const PoseSum& pose, uint32_t writer, bool isTimeline);
    Float4 Mixed(size_t slot, const PoseSum& pose, const AnimatedProperty& property) const;
    void WriteFields(const PoseSum& pose, uint32_t writer, bool isTimeline);

    std::shared_ptr<PoseLayout> layout_;
    std::vector<Ref<Transform>> objects;
    std::vector<uint8_t> modes;     // for each object; none: all is written
    std::vector<uint32_t> writers;  // for each slot of the layout: who wrote last
    std::vector<Float4> initials;   // likewise: from before the clips
    std::vector<Field> fields;      // the slots that don't move an object, and what has them
    int bodySlot = -1;
    Quaternion bodyAtRest;  // relative to the object
};

}
