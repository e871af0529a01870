#pragma once

#include "host/object/value.h"
#include "script/names.h"

/// An object of each class that scripts can get hold of in the running game. They lie in the global table `samples` too.
class Samples
{
public:
    Samples();

    void Add(const host::Value& value);  // an object, or a list of them; the first one of a class that lives is kept
    void AddReachable();                 // from static members, living objects, and the members of all those
    void AddForParameters();             // bare objects of classes that only parameters ask for

    bool Has(const host::Type& type) const;
    std::string Expression(const host::Type& type) const;  // "samples[7]", of that class or a derived one; empty without any

private:
    void AddMembers(const host::Type& type, void* self);
    void AddObject(host::Referable* object);

    std::vector<const host::Type*> types;
    std::vector<host::Ref<host::Referable>> objects;
    std::unordered_map<const host::Type*, size_t> places;  // in both
};

/// A new object of the class, on a scene object of its own if it is a component. Throws where none can be made.
host::Value MakeBare(const host::Type& type);
