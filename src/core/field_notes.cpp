/*
 * Copies the members of objects into one byte buffer and later writes them back. `Add` takes the
 * member list for a type, appends fields to `bytes` and computed numbers to `values`, and records
 * where both begin. `PutBack` walks the same list with a `Reader` set to that start. The buffer
 * holds no type marks, so writing and reading must meet the same fields in the same order.
 */
#include "core/field_notes.h"

#include "host/assets/references.h"
#include "host/object/member.h"

#include <algorithm>
#include <cstring>
#include <map>

namespace Draxen
{

namespace
{

bool IsText(const FieldKind& kind)
{
    return kind.holds.kind == Kind::View && !kind.isPlain;
}

bool IsPlainList(const FieldKind& kind)
{
    return kind.element && kind.element->isPlain && kind.element->holds.kind != Kind::Bool;  // those are packed
}

bool IsCallback(const FieldKind& kind)
{
    return kind.holds.kind == Kind::Script;
}

bool IsEmpty(const FieldKind& callback, const void* field)
{
    Value value;
    callback.get(field, value);
    return value.kind == Kind::None;
}

// What passes here needs a branch in both `WriteField` and `PutBackField`: their `!kind.isPlain`
// branch takes the rest for records.
bool CanNote(const FieldKind& kind)
{
    return kind.isPlain || IsText(kind) || IsPlainList(kind) || IsCallback(kind) || kind.record;
}

// Rests on the order of `Kind`: whatever is listed ahead of `View` passes.
bool IsNumeric(const Holds& computed)
{
    return computed.kind < Kind::View;
}

/// Of a record inside an object, such as a curve.
template <class F>
void ForEachPart(const FieldKind& record, F&& visit)
{
    for (const Member* part : record.record->Built().members()) {
        // Writing and putting back share this filter, so both meet the same parts.
        if (part->saved && part->field && CanNote(*part->field)) visit(*part);
    }
}

/// A value stands where its type may: its size is a multiple of its alignment.
size_t PlaceFor(size_t valueSize, size_t at)
{
    // The lowest set bit is the largest power of two that divides the size: 12 gives 4, so from 5
    // such a value moves to (5 + 3) / 4 * 4 = 8.
    const size_t step = std::min(valueSize & (~valueSize + 1), alignof(std::max_align_t));
    return (at + step - 1) / step * step;
}

void Write(std::vector<std::byte>& bytes, const void* values, size_t valueSize, size_t count = 1)
{
    // The padding is added even for a count of 0, as `Reader::Values` skips it then too.
    const size_t at = PlaceFor(valueSize, bytes.size());
    bytes.resize(at + valueSize * count);
    if (count) std::memcpy(&bytes[at], values, valueSize * count);
}

template <class T>
void Write(std::vector<std::byte>& bytes, const T& value)
{
    Write(bytes, &value, sizeof value);
}

/// Goes through what was written, in the same order.
struct Reader {
    const std::byte* bytes;
    size_t at;

    const std::byte* Values(size_t valueSize, size_t count = 1)
    {
        const size_t from = PlaceFor(valueSize, at);
        at = from + valueSize * count;
        return bytes + from;
    }
    template <class T>
    T Read()
    {
        return *reinterpret_cast<const T*>(Values(sizeof(T)));
    }
};

// A text or list is its count and then its elements: "abc" written at 5 has its count in bytes 8
// to 11 and its characters in 12 to 14.
void WriteField(const FieldKind& kind, void* field, std::vector<std::byte>& bytes)
{
    if (IsCallback(kind)) {
        Write(bytes, IsEmpty(kind, field));
    } else if (IsText(kind)) {
        Value text;
        kind.get(field, text);
        Write(bytes, static_cast<uint32_t>(text.AsText().size()));
        Write(bytes, text.AsText().data(), 1, text.AsText().size());
    } else if (IsPlainList(kind)) {
        const size_t count = kind.count(field);
        Write(bytes, static_cast<uint32_t>(count));
        Write(bytes, count ? kind.at(field, 0) : nullptr, kind.element->size, count);
    } else if (!kind.isPlain) {
        ForEachPart(kind, [&](const Member& part) { WriteField(*part.field, part.In(field), bytes); });
    } else {
        Write(bytes, field, kind.size);
    }
}

// Each branch takes its bytes from `noted` before it may return, or the next member would read
// this one's. Fields that still hold the noted value are left alone, so their setters don't run.
void PutBackField(const Member& member, void* object, Reader& noted)
{
    const FieldKind& kind = *member.field;
    void* const field = member.In(object);
    const bool hasSetter = member.role == Member::Role::Property && member.set;  // others follow that
    if (IsCallback(kind)) {
        const bool wasEmpty = noted.Read<bool>();
        // The callback itself was not noted, so one that was set before stays as it is now.
        if (wasEmpty && !IsEmpty(kind, field)) kind.set(field, {});
    } else if (IsText(kind)) {
        const size_t size = noted.Read<uint32_t>();
        const std::string_view before(reinterpret_cast<const char*>(noted.Values(1, size)), size);
        Value now;
        kind.get(field, now);
        if (now.AsText() == before) return;
        if (hasSetter)
            member.Set(object, Value::Of(before));
        else
            kind.set(field, Value::Of(before));
    } else if (IsPlainList(kind)) {
        const size_t count = noted.Read<uint32_t>();
        const std::byte* const before = noted.Values(kind.element->size, count);
        const size_t size = count * kind.element->size;
        if (kind.count(field) == count && (!count || std::memcmp(kind.at(field, 0), before, size) == 0)) return;
        kind.resize(field, count);
        if (count) std::memcpy(kind.at(field, 0), before, size);
    } else if (!kind.isPlain) {
        ForEachPart(kind, [&](const Member& part) { PutBackField(part, field, noted); });
    } else {
        const std::byte* const before = noted.Values(kind.size);
        if (std::memcmp(field, before, kind.size) == 0) return;
        if (hasSetter) {
            Value value;
            // The noted bytes have the layout of the field, so `get` can read them in its place.
            kind.get(before, value);
            member.Set(object, value);
        } else {
            std::memcpy(field, before, kind.size);
        }
    }
}

}

// The list is built on first use and kept for good. Notes point to it, which holds because a map
// doesn't move its entries when others are added.
const FieldNotes::Members& FieldNotes::MembersOf(const Type& type, Which which, bool isStatic)
{
    static auto& known = *new std::map<std::tuple<const Type*, Which, bool>, Members>;
    const auto [found, isNew] = known.try_emplace({&type, which, isStatic});
    if (!isNew) return found->second;
    for (const Member* member : type.members()) {
        if (isStatic && member->owner != &type) continue;  // the base notes its own
        const bool isWritten = static_cast<uint8_t>(member->access) & static_cast<uint8_t>(Access::Write);
        const bool canNote = member->field ? CanNote(*member->field) : member->saved && IsNumeric(member->signature->result);
        if (member->isStatic != isStatic || !canNote) continue;
        // `Saved` also takes writable callbacks that aren't saved themselves; `ScriptsWrite` takes
        // no computed members.
        const bool isWanted = which == Which::Saved ? member->saved || (isWritten && member->field && IsCallback(*member->field))
                                                    : isWritten && member->field && !HasReferences(*member->field);
        if (isWanted) found->second.push_back(member);
    }
    return found->second;
}

void FieldNotes::Add(const Ref<Referable>& object, Which which)
{
    Add(object, MembersOf(object.TypeOf()->Built(), which, false));
}

void FieldNotes::AddStatics(const Type& type, Which which)
{
    Add(nullptr, MembersOf(type, which, true));
}

void FieldNotes::Add(const Ref<Referable>& object, const Members& members)
{
    if (members.empty()) return;
    // Both starts are taken before anything is appended. Padding ahead of the first field lies
    // behind `at`, and `Reader` skips it again.
    notes.push_back({object, &members, bytes.size(), values.size()});
    for (const Member* member : members) {
        if (member->field)
            WriteField(*member->field, member->In(object.Get()), bytes);
        else
            values.push_back(member->Get(object.Get()));
    }
}

void FieldNotes::ShrinkToFit()
{
    notes.shrink_to_fit();
    bytes.shrink_to_fit();
    values.shrink_to_fit();
}

// Changes no note, so it can run again. Breaking off in the middle of a note is fine, since the
// next has its own starts.
void FieldNotes::PutBack() const
{
    for (const Note& note : notes) {
        Reader noted{bytes.data(), note.at};
        const Value* value = values.data() + note.firstValue;
        for (const Member* member : *note.members) {
            if (!note.object && !member->isStatic) break;  // a setter may also end it
            if (member->field)
                PutBackField(*member, note.object.Get(), noted);
            else
                member->Set(note.object.Get(), *value++);
        }
    }
}

}
