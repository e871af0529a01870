#pragma once

#include "host/object/event.h"
#include "host/object/value.h"

#include <span>

namespace host
{

/// What scripts may do with a member.
enum class Access : uint8_t { None = 0, Read = 1, Write = 2, Full = 3 };

struct Signature {
    Holds result;
    const Holds* params;
    int count;
};

/// How a kind of field is read, written and copied. One for each type of field, shared by all members of that type.
struct FieldKind {
    Holds holds;
    uint32_t size;
    bool isPlain = false;      // its bytes are its value
    bool isReference = false;  // a `Ref` of any class
    void (*get)(const void* field, Value& value);
    void (*set)(void* field, const Value& value);
    void (*copy)(void* to, const void* from);

    const FieldKind* element = nullptr;  // of a vector, with the three below
    size_t (*count)(const void* list) = nullptr;
    void (*resize)(void* list, size_t count) = nullptr;
    void* (*at)(void* list, size_t index) = nullptr;

    const Type* record = nullptr;  // a described value inside the object
};

struct EventKind {
    int (*add)(void* event, const Value& listener);
    void (*remove)(void* event, int id);
    const Holds* listener;
};

/// One described member of a class.
struct Member {
    enum class Role : uint8_t { Method, Constructor, Field, Property, Event, Constant };
    using Function = void (*)(const void* target, void* self, const Value* args, Value& result);

    const char* name = "";
    const Type* owner = nullptr;
    Role role = Role::Method;
    Access access = Access::Full;
    bool saved = false;  // comes with content and is copied when cloned
    bool isStatic = false;

    // methods, constructors and getters
    const Signature* signature = nullptr;
    const Member* overload = nullptr;  // the next one of the same name
    std::span<const Value> defaults;   // of the last parameters
    Function call = nullptr;
    alignas(8) char target[16] = {};

    // setters
    const Signature* setSignature = nullptr;
    Function set = nullptr;
    alignas(8) char setTarget[16] = {};

    const FieldKind* field = nullptr;  // also of a saved property that is kept in a field
    const EventKind* event = nullptr;
    ptrdiff_t offset = 0;     // of a field or event in its object
    void* address = nullptr;  // of a static one
    Value constant;

    void* In(void* self) const { return isStatic ? address : static_cast<char*>(self) + offset; }
    /// The member itself when it is an `A` or derives from it, else nullptr.
    template <class A>
    A* In(void* self) const
    {
        const Type* record = field ? field->record : nullptr;
        return record && record->Built().Is(TypeOf<A>()) ? static_cast<A*>(In(self)) : nullptr;
    }

    // by name, for everyone but the scripts; they throw `std::invalid_argument` for values that don't fit
    Value Get(void* self) const;
    void Set(void* self, const Value& value) const;
    Value Call(void* self, std::span<const Value> args) const;
};

}
