#pragma once

#include "host/animation/pose_values.h"
#include "host/object/member_path.h"
#include "host/render/materials/property_values.h"

namespace host
{

class GameObject;
class Renderer;

/// What clips can animate: one for each member in the whole process, so that players compare addresses.
struct AnimatedProperty {
    enum class Kind : uint8_t {
        Position,
        Rotation,
        Scale,
        RootPosition,
        RootRotation,
        EulerAngles,  // single ones; all three are a `Rotation`
        Field,
        Active,
        ShaderNumber,  // "material._Alpha" of a renderer: it goes into the block of the renderer, never into the material
        ShaderVector,  // "material._Color.r"
    };

    Kind kind;
    uint8_t lanes;     // which of its numbers, one bit each
    bool isWhole;      // that is all of them
    const Type* type;  // of the component; none for `Active`
    MemberPath path;   // of a `Field`
    PropertyId shaderValue = 0;

    /// None for what there isn't. `isPart`: the curves name single numbers of the member.
    static const AnimatedProperty* Named(std::string_view type, std::string_view member, uint8_t lanes, bool isPart);

    bool IsRotation() const { return kind == Kind::Rotation || kind == Kind::RootRotation; }
    bool IsRootMotion() const { return kind == Kind::RootPosition || kind == Kind::RootRotation; }
    bool MovesObject() const { return kind <= Kind::RootRotation; }
    bool SharesMember(const AnimatedProperty& other) const  // of an object's place
    {
        const auto member = [](Kind k) { return k == Kind::EulerAngles ? Kind::Rotation : k; };
        return member(kind) == member(other.kind) && member(kind) <= Kind::Scale;
    }

    Object* Find(GameObject& object) const;  // where it is there
    Float4 Read(Object& target) const;
    void Write(Object& target, Float4 value) const;  // other lanes stay as they are
    void WriteAll(Object& target, Float4 value) const;
    void PutBack(Object& target, Float4 initial) const;
    Float4 Replace(Float4 all, Float4 by) const;  // its own lanes
    void TellWritten(Object& target) const;       // interface components refresh themselves

private:
    Float4 ReadShaderValue(const Renderer& renderer) const;
};

}
