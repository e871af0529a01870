#pragma once

#include "host/object/ref.h"

#include <optional>
#include <span>
#include <string_view>
#include <vector>

namespace host
{

class MemberPath;
class Object;
class Shared;
struct Member;

/// What is known of a class beyond C++: its name, members and attributes. Content, copies, scripts and calls by name read it.
class Type
{
public:
    std::string_view name;  // with its namespace, as scripts know it
    const Type* base = nullptr;
    bool isAbstract = false;
    bool runsWhileEditing = false;
    uint64_t hooks = 0;  // which life-cycle functions the class overrides
    uint32_t size = 0;

    std::string_view ShortName() const { return name.substr(name.rfind('.') + 1); }
    bool Is(const Type& other) const
    {
        for (const Type* t = this; t; t = t->base) {
            if (t == &other) return true;
        }
        return false;
    }

    Ref<Object> Create() const;  // as `New`; throws for an abstract class
    Held<Shared> Make() const;   // the same for a `Shared`
    /// For loaders and copiers, which fill the fields before they call `ObjectTable::Created`.
    Referable* CreateBlank() const;

    std::span<const Member* const> members() const;  // the base's first, then as described
    const Member* FindMember(std::string_view memberName) const;
    std::vector<const Type*> Derived() const;  // every class below this one, by name
    template <class A>
    const A* Attribute() const
    {
        return static_cast<const A*>(FindAttribute(&attributeKey<A>));
    }
    std::string_view ValueName(int64_t value) const;  // of an enumeration; empty when unknown
    std::optional<int64_t> ValueOf(std::string_view valueName) const;
    MemberPath Path(std::string_view path) const;  // "waves[2].height"; one that leads nowhere tests as none

    static const Type* Find(std::string_view name);  // a full name, an alias, or a last part that only one class has
    static std::span<const Type* const> All();       // every described class, by name
    struct OtherName {
        std::string_view name;
        const Type* type;
    };
    static std::span<const OtherName> Aliases();

    const Type& Built() const
    {
        if (!isBuilt) Build();
        return *this;
    }
    uint32_t Number() const { return number ? number : TakeNumber(); }

private:
    template <class T>
    friend class TypeBuilder;
    template <class T>
    friend struct Describer;
    friend class TypeTable;
    template <class A>
    inline static char attributeKey = 0;

    struct Details;

    void Build() const;
    uint32_t TakeNumber() const;
    const void* FindAttribute(const void* key) const;

    mutable bool isBuilt = false;
    mutable uint32_t number = 0;
    void (*describe)(Type& type) = nullptr;
    Referable* (*create)() = nullptr;
    Details* details = nullptr;
};

/// Its address is known everywhere, whether or not the description has been built.
template <class T>
inline constinit Type typeOf;

/// Needs only a declaration of `T`.
template <class T>
const Type& TypeOf()
{
    return typeOf<std::remove_const_t<T>>.Built();
}
/// The run-time class. For a class without a description it is the nearest described base.
inline const Type* TypeOf(const Referable* object)
{
    return object ? object->Class() : nullptr;
}

}
