#pragma once

#include "core/names.h"
#include "host/object/value.h"

#include <cstddef>
#include <vector>

namespace host
{
struct Member;
}

namespace Draxen
{

/// Remembers what described fields hold, to put it back later. Numbers, texts, references, lists and records of them are noted;
/// of callbacks only whether they were empty.
class FieldNotes
{
public:
    enum class Which {
        Saved,        // what comes with content, and the callbacks that scripts may set
        ScriptsWrite  // what scripts may write, but no references
    };

    void Add(const Ref<Referable>& object, Which which);  // its own fields, not the static ones
    void AddStatics(const Type& type, Which which);
    void ShrinkToFit();

    void PutBack() const;  // objects that have ended are left out

private:
    using Members = std::vector<const Member*>;
    struct Note {
        Ref<Referable> object;  // none for static fields
        const Members* members;
        size_t at;          // where their values begin in `bytes`, one behind the other
        size_t firstValue;  // of those that are computed
    };

    static const Members& MembersOf(const Type& type, Which which, bool isStatic);
    void Add(const Ref<Referable>& object, const Members& members);

    std::vector<Note> notes;
    std::vector<std::byte> bytes;
    std::vector<Value> values;
};

}
