/*
 * Copies, moves, frees and converts what a Value carries. Convert picks its way by the kind asked
 * for, lets a helper read the source and, for plain data, sets the result's kind last;
 * ConvertOrThrow turns a refusal into an exception. All of it rests on kind naming the live member
 * of the union, so the two have to change together.
 */
#include "host/object/describe.h"

#include <charconv>
#include <cmath>
#include <cstring>

namespace host
{

Value::Value(Value&& other) noexcept
{
    std::memcpy(static_cast<void*>(this), static_cast<const void*>(&other), sizeof(Value));
    // A string can point into itself, so moving its bytes isn't enough: it is built anew, and the
    // emptied one is destroyed here because its owner will count as None.
    if (kind == Kind::Text) new (&text) std::string(std::move(other.text)), other.text.~basic_string();
    other.kind = Kind::None;  // the other owners can be moved as bytes
}

Value& Value::operator=(Value&& other) noexcept
{
    if (this != &other) {
        if (kind >= Kind::Text) Release();
        new (this) Value(std::move(other));
    }
    return *this;
}

void Value::Copy(const Value& other)
{
    // The union must own nothing yet. The kind is set after the switch, so when an allocation
    // throws the value still counts as None and frees nothing.
    switch (other.kind) {
        case Kind::None: break;
        case Kind::View: new (&text) std::string(other.view); break;
        case Kind::Text: new (&text) std::string(other.text); break;
        case Kind::Shared: new (&shared) Held<host::Shared>(other.shared); break;
        case Kind::Script: new (&script) Held<ScriptHandle>(other.script); break;
        case Kind::List: list = new std::vector<Value>(*other.list); break;
        default: std::memcpy(floats, other.floats, sizeof floats);
    }
    kind = other.kind == Kind::View ? Kind::Text : other.kind;
}

void Value::Release()
{
    switch (kind) {
        case Kind::Text: text.~basic_string(); break;
        case Kind::Shared: shared.~Held(); break;
        case Kind::Script: script.~Held(); break;
        case Kind::List: delete list; break;
        default: break;
    }
    kind = Kind::None;
}

namespace
{

Referable* ObjectIn(const Value& value)
{
    if (value.kind == Kind::Object) return static_cast<Referable*>(value.object);
    return value.kind == Kind::Shared ? value.shared.Untyped() : nullptr;
}

bool Fits(const Referable* object, const Holds& to)
{
    if (!object) return to.optional;
    const Type* type = TypeOf(object);
    // A class without a description has an empty name, and then the object passes whatever its
    // class.
    return !to.type || to.type->Built().name.empty() || (type && type->Is(*to.type));
}

/// Scripts hold ids as text that are too long for their numbers.
bool IsLongId(std::string_view text, int64_t& id)
{
    constexpr size_t Digits = 16;
    const char* const end = text.data() + text.size();
    const auto read = std::from_chars(text.data(), end, id);
    // The whole text must be a number of at least 16 characters, a minus sign included, that fits
    // 64 bits: 1234567890123456 passes, 42 doesn't.
    return text.size() >= Digits && read.ec == std::errc() && read.ptr == end;
}

bool ToInteger(const Value& from, const Holds& to, int64_t& result)
{
    if (from.kind == Kind::Integer || from.kind == Kind::Bool) return result = from.integer, true;
    if (from.kind == Kind::Number) {
        // Negated so that NaN fails too. The limit lies just under 2^63; the cast then cuts
        // towards zero, so -2.9 gives -2.
        if (!(std::fabs(from.number) < 9.2e18)) return false;
        return result = static_cast<int64_t>(from.number), true;
    }
    if (from.kind != Kind::Text && from.kind != Kind::View) return false;
    if (!to.type) return IsLongId(from.AsText(), result);
    const auto named = to.type->Built().ValueOf(from.AsText());
    return named && (result = *named, true);
}

bool ToFloats(const Value& from, Kind to, float* result)
{
    const int count = FloatCount(to);
    if (FloatCount(from.kind)) {  // the smaller part of a longer one, as a shorter one filled up
        const int given = FloatCount(from.kind);
        // The Vector3 {1, 2, 3} gives the Vector2 {1, 2}, and the Vector2 {1, 2} gives the Vector4
        // {1, 2, 0, 0}.
        for (int i = 0; i < count; ++i) result[i] = i < given ? from.floats[i] : 0;
        return true;
    }
    if (from.kind != Kind::List || static_cast<int>(from.list->size()) > count) return false;
    // A short list is filled up with zeros, but a colour's alpha with 1: the list {1, 0, 0}
    // becomes opaque red.
    for (int i = 0; i < count; ++i) {
        Value item;
        if (i >= static_cast<int>(from.list->size()))
            result[i] = to == Kind::Color && i == 3 ? 1.0f : 0.0f;
        else if (!(*from.list)[i].Convert({Kind::Number}, item))
            return false;
        else
            result[i] = static_cast<float>(item.number);
    }
    return true;
}

}

bool Value::Convert(const Holds& to, Value& result) const
{
    // Empties the result before the source is read, so the two must be different values.
    result.Clear();
    switch (to.kind) {
        case Kind::None: result = *this; return true;
        case Kind::Bool:
        case Kind::Integer:
            if (!ToInteger(*this, to, result.integer)) return false;
            if (to.kind == Kind::Bool) result.integer = result.integer != 0;
            break;
        case Kind::Number:
            if (kind == Kind::Number)
                result.number = number;
            else if (kind == Kind::Integer || kind == Kind::Bool)
                result.number = static_cast<double>(integer);
            else
                return false;
            break;
        case Kind::Vector2:
        case Kind::Vector3:
        case Kind::Vector4:
        case Kind::Quaternion:
        case Kind::Color:
            if (!ToFloats(*this, to.kind, result.floats)) return false;
            break;
        case Kind::View:
        case Kind::Text:
            // Borrows the source's characters, so the result mustn't outlive them. From None the
            // result stays None, which reads as empty text.
            if (kind == Kind::Text || kind == Kind::View) new (&result.view) std::string_view(AsText()), result.kind = Kind::View;
            return kind == Kind::None || result.kind == Kind::View;
        case Kind::Object:
        case Kind::Shared: {
            if (kind != Kind::None && kind != Kind::Object && kind != Kind::Shared) return false;
            Referable* object = ObjectIn(*this);
            if (!Fits(object, to)) return false;
            // An Object result is a bare pointer even when the source is a Shared; the source has
            // to keep it alive.
            if (to.kind == Kind::Object)
                result.object = object;
            else
                new (&result.shared) Held<host::Shared>(Held<host::Shared>::FromUntyped(object));
            break;
        }
        case Kind::List: {
            if (kind != Kind::List) return kind == Kind::None;
            auto* items = new std::vector<Value>(list->size());
            // Handed over before the items convert, so that the result frees the list if one
            // fails. After a failure it may hold a half-converted list.
            result.list = items, result.kind = Kind::List;
            for (size_t i = 0; i < items->size(); ++i) {
                if (to.element && !(*list)[i].Convert(*to.element, (*items)[i])) return false;
            }
            return true;
        }
        case Kind::Script:
            if (kind != Kind::Script) return kind == Kind::None;
            result = *this;
            return true;
    }
    result.kind = to.kind;
    return true;
}

void Value::ConvertOrThrow(const Holds& to, Value& result) const
{
    if (!Convert(to, result)) throw std::invalid_argument("the value is of another kind");
}

void RefField::Get(const void* field, Value& value)
{
    // Reads the field as a Ref to Object whatever class it names. It writes over the union without
    // clearing, so the value must own nothing.
    value.object = static_cast<const Ref<Object>*>(field)->Untyped();
    value.kind = Kind::Object;
}

void RefField::Set(void* field, const Value& value)
{
    if (value.kind != Kind::None && value.kind != Kind::Object && value.kind != Kind::Shared)
        throw std::invalid_argument("an object is expected");
    *static_cast<Ref<Object>*>(field) = Ref<Object>::FromUntyped(ObjectIn(value));
}

void ScriptHandle::Describe(TypeBuilder<ScriptHandle>& t)
{
    t.Name("Host.ScriptHandle").Base<host::Shared>();
}

static const Registered<ScriptHandle> registered;

}
