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

/// Remembers what described fields hold, to put it back later. Numbers, texts, references and lists of them are noted; of
/// callbacks only that they were empty.
class FieldNotes
{
public:
    enum class Which {
        Saved,        // what comes with content
        ScriptsWrite  // what scripts may write, but no references
    };

    void Add(const Ref<Referable>& object, Which which);  // its own fields, not the static ones
    void AddStatics(const Type& type, Which which);

    void PutBack() const;  // objects that have ended are left out

private:
    struct Note {
        Ref<Referable> object;  // none for a static field
        const Member* member;
        size_t at;     // in `bytes` or `values`
        size_t count;  // of a list
    };

    void Add(const Ref<Referable>& object, const Type& type, Which which, bool isStatic);
    bool HasChanged(const Note& note) const;

    std::vector<Note> notes;
    std::vector<std::byte> bytes;
    std::vector<Value> values;
};

}
