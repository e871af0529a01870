#include "core/field_notes.h"

#include "host/assets/references.h"
#include "host/object/member.h"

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

bool CanNote(const FieldKind& kind)
{
    return kind.isPlain || IsText(kind) || IsPlainList(kind) || IsCallback(kind);
}

using Members = std::vector<const Member*>;

const Members& MembersOf(const Type& type, FieldNotes::Which which, bool isStatic)
{
    static auto& known = *new std::map<std::tuple<const Type*, FieldNotes::Which, bool>, Members>;
    const auto [found, isNew] = known.try_emplace({&type, which, isStatic});
    if (!isNew) return found->second;
    for (const Member* member : type.members()) {
        const bool isWritten = static_cast<uint8_t>(member->access) & static_cast<uint8_t>(Access::Write);
        if (!member->field || member->isStatic != isStatic || !CanNote(*member->field)) continue;
        const bool isWanted = which == FieldNotes::Which::Saved ? member->saved : isWritten && !HasReferences(*member->field);
        if (isWanted) found->second.push_back(member);
    }
    return found->second;
}

}

void FieldNotes::Add(const Ref<Referable>& object, Which which)
{
    Add(object, object.TypeOf()->Built(), which, false);
}

void FieldNotes::AddStatics(const Type& type, Which which)
{
    Add(nullptr, type, which, true);
}

void FieldNotes::Add(const Ref<Referable>& object, const Type& type, Which which, bool isStatic)
{
    for (const Member* member : MembersOf(type, which, isStatic)) {
        if (isStatic && member->owner != &type) continue;  // the base notes its own
        const FieldKind& kind = *member->field;
        void* const field = member->In(object.Get());
        Note note{object, member, bytes.size(), 1};
        if (IsText(kind)) {
            note.at = values.size();
            kind.get(field, values.emplace_back());
        } else if (IsCallback(kind)) {
            if (!IsEmpty(kind, field)) continue;
        } else {
            note.count = kind.isPlain ? 1 : kind.count(field);
            const size_t size = note.count * (kind.isPlain ? kind.size : kind.element->size);
            bytes.resize(note.at + (size + 15) / 16 * 16);
            if (size) std::memcpy(&bytes[note.at], kind.isPlain ? field : kind.at(field, 0), size);
        }
        notes.push_back(note);
    }
}

bool FieldNotes::HasChanged(const Note& note) const
{
    const FieldKind& kind = *note.member->field;
    void* const field = note.member->In(note.object.Get());
    if (IsCallback(kind)) return !IsEmpty(kind, field);
    if (IsText(kind)) {
        Value now;
        kind.get(field, now);
        return now.AsText() != values[note.at].AsText();
    }
    if (kind.isPlain) return std::memcmp(field, &bytes[note.at], kind.size) != 0;
    return kind.count(field) != note.count ||
           (note.count && std::memcmp(kind.at(field, 0), &bytes[note.at], note.count * kind.element->size) != 0);
}

void FieldNotes::PutBack() const
{
    for (const Note& note : notes) {
        if ((!note.object && !note.member->isStatic) || !HasChanged(note)) continue;
        const FieldKind& kind = *note.member->field;
        void* const field = note.member->In(note.object.Get());
        if (IsCallback(kind)) {
            kind.set(field, {});
        } else if (IsPlainList(kind)) {
            kind.resize(field, note.count);
            if (note.count) std::memcpy(kind.at(field, 0), &bytes[note.at], note.count * kind.element->size);
        } else {
            Value before;
            if (IsText(kind))
                before = values[note.at];
            else
                kind.get(&bytes[note.at], before);
            if (note.member->role == Member::Role::Property && note.member->set)
                note.member->Set(note.object.Get(), before);  // others follow its setter
            else if (IsText(kind))
                kind.set(field, before);
            else
                std::memcpy(field, &bytes[note.at], kind.size);
        }
    }
}

}
