#pragma once

#include "host/object/member.h"

#include <functional>
#include <unordered_map>

namespace host
{

class Component;
class GameObject;
class Transform;

/// Which object of a source became which of its copy, by id.
using CopiedObjects = std::unordered_map<int32_t, Referable*>;

/// What a copy of a class does, worked out once: plain fields go over as blocks of bytes.
class ClassPlan
{
public:
    static const ClassPlan& Of(const Type& type);

    void Copy(void* to, void* from) const;
    void Redirect(void* object, const CopiedObjects& copies) const;  // references inside lists and records
    /// Calls `visit` with each object that the saved members refer to.
    void ForEachReference(void* object, const std::function<void(const Ref<Object>&)>& visit) const;
    bool HasReferences() const { return !references.empty() || !deep.empty() || !given.empty(); }

    std::vector<uint32_t> references;  // offsets of the plain ones
    bool hasDeepReferences() const { return !deep.empty(); }

private:
    struct Block {
        uint32_t offset, size;
    };
    std::vector<Block> plain;         // the references among them
    std::vector<const Member*> rich;  // texts, lists and records
    std::vector<const Member*> properties;
    std::vector<const Member*> deep;   // lists and records with references inside
    std::vector<const Member*> given;  // properties that answer a reference
};

/// A tree of objects flattened for copying: a copy parses nothing and looks up no names.
class TemplatePlan
{
public:
    explicit TemplatePlan(GameObject& root);

    GameObject* Copy() const;  // its hooks haven't run

private:
    struct Node {
        GameObject* source;
        int parent;
        int firstPart, partCount;
    };
    struct Part {
        Component* source;
        const Type* type;
        const ClassPlan* plan;
    };
    struct Target {
        enum class Kind : uint8_t { Object, Transform, Part } kind;
        int index;
    };
    struct Patch {  // a plain reference that points inside
        int part;
        uint32_t offset;
        Target target;
    };

    void Add(GameObject& object, int parent);
    void Make(std::vector<GameObject*>& objects, std::vector<Component*>& components) const;

    std::vector<Node> nodes;
    std::vector<Part> parts;
    std::vector<Patch> patches;
    bool hasDeepReferences = false;
};

}
