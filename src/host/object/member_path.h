#pragma once

#include "host/object/member.h"

namespace host
{

/// The way to a described value inside an object: "waves[2].height", "color.r". `Type::Path` works it out once; then it is
/// followed without looking anything up.
class MemberPath
{
public:
    MemberPath() = default;  // leads nowhere

    explicit operator bool() const { return field || property; }
    const Holds& holds() const;  // what the value may be

    // They throw `std::invalid_argument` for values that don't fit.
    Value Get(void* object) const;                     // none beyond the end of a list
    bool Set(void* object, const Value& value) const;  // false there

    /// How many numbers make up the value; 0 where it can't be animated.
    int floatCount() const { return count; }
    void GetFloats(void* object, float* values) const;
    /// Truth values are steps at one half; whole numbers are rounded.
    void SetFloats(void* object, const float* values) const;

    friend bool operator==(const MemberPath&, const MemberPath&) = default;

private:
    friend class Type;

    struct Element {
        ptrdiff_t list = 0;  // where the list lies in the object, or in the element before
        const FieldKind* kind = nullptr;
        size_t index = 0;

        friend bool operator==(const Element&, const Element&) = default;
    };

    bool Enter(const Type& type, std::string_view path);
    bool EnterElement(std::string_view& path);
    void CountFloats();
    void* Place(void* object) const;  // of the value, or of what has the property
    Value Read(void* place) const;
    void Write(void* place, const Value& value) const;

    std::vector<Element> elements;
    ptrdiff_t offset = 0;              // behind the last element
    const FieldKind* field = nullptr;  // the value is a field
    const Member* property = nullptr;  // or has a getter and a setter
    int part = -1;                     // one number of a vector or colour
    int count = 0;
    bool isPlain = false;  // floats in memory
};

}
