/*
 * Works out a path such as "waves[2].height" once and then follows it by offsets. `Type::Path` has
 * `Enter` walk the text: fields add to `offset`, an index closes the way so far into an `Element`,
 * and a property or a single letter comes last. `Place` repeats these steps on an object, and
 * `Read` and `Write` go on from there through the field's kind or the property. Where the value is
 * floats in memory, `GetFloats` and `SetFloats` copy it directly.
 */
#include "host/object/member_path.h"

#include "host/maths/values.h"

#include <charconv>

namespace host
{

namespace
{

/// How many numbers an animation gives for it.
int AnimatedCount(Kind kind)
{
    return kind == Kind::Bool || kind == Kind::Integer || kind == Kind::Number ? 1 : FloatCount(kind);
}

int PartNamed(std::string_view name, Kind kind)
{
    if (name.size() != 1) return -1;
    // A letter that isn't found gives npos, which fails the comparison below, just as z does for a
    // kind of two floats.
    const size_t at = std::string_view(kind == Kind::Color ? "rgba" : "xyzw").find(name[0]);
    return at < static_cast<size_t>(FloatCount(kind)) ? static_cast<int>(at) : -1;
}

}

MemberPath Type::Path(std::string_view path) const
{
    MemberPath found;
    // A path that fails halfway has left some members filled in, so a fresh one is returned.
    if (!found.Enter(*this, path)) return {};
    found.CountFloats();
    return found;
}

bool MemberPath::Enter(const Type& type, std::string_view path)
{
    const size_t end = path.find_first_of(".[");
    const Member* member = type.FindMember(path.substr(0, end));
    if (!member || member->isStatic) return false;
    path = end == std::string_view::npos ? std::string_view() : path.substr(end);

    if (member->role == Member::Role::Field) {
        offset += member->offset;
        field = member->field;
        while (path.starts_with('[')) {
            if (!EnterElement(path)) return false;
        }
        if (path.empty()) return true;
        if (!path.starts_with('.')) return false;
        path.remove_prefix(1);
        if (field->record) return Enter(*field->record, path);
    } else if (member->role == Member::Role::Property && member->call && member->set) {
        // A record around the property has left its own `field`, which `holds`, `Read` and `Write`
        // would look at first. `offset` stays, as it leads to that record.
        property = member, field = nullptr;
        if (path.empty()) return true;
        if (!path.starts_with('.')) return false;
        path.remove_prefix(1);
    } else {
        return false;
    }
    part = PartNamed(path, holds().kind);
    return part >= 0;
}

bool MemberPath::EnterElement(std::string_view& path)
{
    const size_t close = path.find(']');
    size_t index = 0;
    if (close == std::string_view::npos || !field->element) return false;
    // The digits must reach right up to the bracket, so [], [-1] and [2x] fail. Whether the list
    // is long enough is left to `Place`, since that depends on the object.
    const auto [end, error] = std::from_chars(path.data() + 1, path.data() + close, index);
    if (error != std::errc() || end != path.data() + close) return false;
    if (field->element->holds.kind == Kind::Bool) return false;  // packed lists are reached as a whole only

    // In "waves[2].height" the offset of `waves` moves into the element, and `offset` starts again
    // at 0 for `height`.
    elements.push_back({std::exchange(offset, 0), field, index});
    field = field->element;
    path.remove_prefix(close + 1);
    return true;
}

void MemberPath::CountFloats()
{
    const Kind kind = holds().kind;
    count = part >= 0 ? 1 : AnimatedCount(kind);
    // An integer of 4 bytes is as large as a float, so its kind must rule it out; a Number kept as
    // a double fails by its size. `count` won't do here, as it is 1 for a part.
    isPlain = field && field->isPlain && kind != Kind::Bool && kind != Kind::Integer &&
              field->size == sizeof(float) * static_cast<size_t>(AnimatedCount(kind));
}

const Holds& MemberPath::holds() const
{
    static constexpr Holds none;
    return field ? field->holds : property ? property->setSignature->params[0] : none;
}

void* MemberPath::Place(void* object) const
{
    // Done anew for each access, because a list may have moved its elements or become shorter.
    for (const Element& element : elements) {
        void* list = static_cast<char*>(object) + element.list;
        if (element.index >= element.kind->count(list)) return nullptr;
        object = element.kind->at(list, element.index);
    }
    return static_cast<char*>(object) + offset;
}

Value MemberPath::Read(void* place) const
{
    if (!field) return property->Get(place);
    Value value;
    field->get(place, value);
    return value;
}

void MemberPath::Write(void* place, const Value& value) const
{
    if (field)
        field->set(place, value);
    else
        property->Set(place, value);
}

Value MemberPath::Get(void* object) const
{
    void* const place = Place(object);
    if (!place || !*this) return {};
    Value value = Read(place);
    return part < 0 ? value : Value::Of(value.floats[part]);
}

bool MemberPath::Set(void* object, const Value& value) const
{
    void* const place = Place(object);
    if (!place || !*this) return false;
    if (part >= 0) {
        const float number = value.As<float>();
        SetFloats(object, &number);
        return true;
    }
    Value converted;
    if (!value.Convert(holds(), converted)) throw std::invalid_argument("the value is of another kind");
    Write(place, converted);
    return true;
}

void MemberPath::GetFloats(void* object, float* values) const
{
    void* const place = Place(object);
    if (!place) return;
    if (isPlain) {
        // `values` needs room for `floatCount` numbers. A whole value has part -1 and is copied
        // from 0.
        std::memcpy(values, static_cast<float*>(place) + std::max(part, 0), sizeof(float) * static_cast<size_t>(count));
        return;
    }
    const Value value = Read(place);
    if (value.kind == Kind::Bool || value.kind == Kind::Integer)
        *values = static_cast<float>(value.integer);
    else if (value.kind == Kind::Number)
        *values = static_cast<float>(value.number);
    else
        std::memcpy(values, value.floats + std::max(part, 0), sizeof(float) * static_cast<size_t>(count));
}

void MemberPath::SetFloats(void* object, const float* values) const
{
    void* const place = Place(object);
    if (!place) return;
    if (isPlain) {
        std::memcpy(static_cast<float*>(place) + std::max(part, 0), values, sizeof(float) * static_cast<size_t>(count));
        return;
    }
    Value value;
    const Kind kind = holds().kind;
    if (kind == Kind::Bool)
        value = Value::Of(*values >= 0.5f);
    else if (kind == Kind::Integer)
        value = Value::Of(static_cast<int64_t>(Mathx::RoundToInt(*values)));
    else if (kind == Kind::Number)
        value = Value::Of(*values);
    else {
        // `Write` replaces the whole value, so the other parts are read first: 0.5 for g in (1, 1,
        // 1, 1) gives (1, 0.5, 1, 1). Without a part all the numbers are given, and the getter
        // isn't needed.
        if (part >= 0) value = Read(place);
        value.kind = kind;
        std::memcpy(value.floats + std::max(part, 0), values, sizeof(float) * static_cast<size_t>(count));
    }
    Write(place, value);
}

}
