/*
 * Copies trees of game objects after working out once what a copy has to do. `ClassPlan` sorts a
 * type's saved members into blocks of bytes, fields copied by their kind and properties, and notes
 * where references sit. `TemplatePlan` flattens a tree into nodes and parts and lists the plain
 * references that point back into it. `Copy` makes the objects in that order, fills them, and
 * turns inner references to the copies last, since they may point at something made later. The
 * plan keeps raw pointers to its source, which must outlive it unchanged in shape.
 */
#include "host/assets/template_plan.h"

#include "host/assets/references.h"
#include "host/scene/game_object.h"

namespace host
{

const ClassPlan& ClassPlan::Of(const Type& type)
{
    // The map is never freed, and an `unordered_map` doesn't move its elements when it grows, so a
    // returned plan can be kept by pointer, as the parts do.
    static auto& plans = *new std::unordered_map<const Type*, ClassPlan>;
    const auto [found, isNew] = plans.try_emplace(&type);
    ClassPlan& plan = found->second;
    if (!isNew) return plan;

    for (const Member* member : type.members()) {
        if (!member->saved || member->isStatic) continue;
        const FieldKind* kind = member->field;
        // Without a field kind the member is copied through its getter and setter. One whose
        // getter answers an object is listed a second time, for `ForEachReference`.
        if (!kind) {
            plan.properties.push_back(member);
            if (member->signature && member->signature->result.kind == Kind::Object) plan.given.push_back(member);
            continue;
        }
        // A field that begins where the last block ends makes it longer: two fields of 4 bytes at
        // 16 and 20 give one block of 8 at 16, and a field at 28 opens a new one.
        const auto offset = static_cast<uint32_t>(member->offset);
        if (!kind->isPlain)
            plan.rich.push_back(member);
        else if (!plan.plain.empty() && plan.plain.back().offset + plan.plain.back().size == offset)
            plan.plain.back().size += kind->size;
        else
            plan.plain.push_back({offset, kind->size});
        // This list comes on top of the sorting above: a plain reference still goes over with its
        // block, and its offset serves to patch it later.
        if (kind->isReference)
            plan.references.push_back(offset);
        else if (host::HasReferences(*kind))
            plan.deep.push_back(member);
    }
    return plan;
}

// Setters run last and so find the fields already filled. Afterwards references still name what
// the source named.
void ClassPlan::Copy(void* to, void* from) const
{
    for (const Block& block : plain)
        std::memcpy(static_cast<char*>(to) + block.offset, static_cast<const char*>(from) + block.offset, block.size);
    for (const Member* member : rich) member->field->copy(member->In(to), member->In(from));
    for (const Member* member : properties) member->Set(to, member->Get(from));
}

// Handles only the references inside lists and records; `TemplatePlan::Make` patches the plain
// ones by offset.
void ClassPlan::Redirect(void* object, const CopiedObjects& copies) const
{
    const auto redirect = [&](Ref<Object>& reference) {
        // An id that isn't in the map belongs to something outside the tree, and the copy goes on
        // sharing it.
        const auto copy = copies.find(reference.Id());
        if (copy != copies.end()) reference = Ref<Object>::FromUntyped(copy->second);
        return false;
    };
    for (const Member* member : deep) VisitReferences(*member->field, member->In(object), redirect);
}

// Skips empty references but not repeated ones: an object held by two members is visited twice.
// Getters of the listed properties run here.
void ClassPlan::ForEachReference(void* object, const std::function<void(const Ref<Object>&)>& visit) const
{
    const auto use = [&](const Ref<Object>& reference) {
        if (reference) visit(reference);
        return false;
    };
    for (const uint32_t offset : references)
        use(*reinterpret_cast<const Ref<Object>*>(static_cast<const char*>(object) + offset));
    for (const Member* member : deep) VisitReferences(*member->field, member->In(object), use);
    for (const Member* member : given) use(member->Get(object).OrDefault<Ref<Object>>());
}

TemplatePlan::TemplatePlan(GameObject& root)
{
    Add(root, -1);

    // The index has to be complete before the search below, because a part may refer to a node
    // that comes after it. Each node gives two ids, its object and its transform.
    std::unordered_map<int32_t, Target> inside;
    inside.reserve(2 * nodes.size() + parts.size());
    for (int i = 0; i < static_cast<int>(nodes.size()); ++i) {
        inside.emplace(nodes[i].source->Id(), Target{Target::Kind::Object, i});
        inside.emplace(nodes[i].source->transform().Id(), Target{Target::Kind::Transform, i});
    }
    for (int i = 0; i < static_cast<int>(parts.size()); ++i) inside.emplace(parts[i].source->Id(), Target{Target::Kind::Part, i});

    for (int i = 0; i < static_cast<int>(parts.size()); ++i) {
        hasDeepReferences |= parts[i].plan->hasDeepReferences();
        for (const uint32_t offset : parts[i].plan->references) {
            const auto& reference =
                *reinterpret_cast<const Ref<Object>*>(reinterpret_cast<const char*>(parts[i].source) + offset);
            const auto target = inside.find(reference.Id());
            if (target != inside.end()) patches.push_back({i, offset, target->second});
        }
    }
}

// Goes depth first, parents before children, so a node's parent has the smaller index and its own
// parts lie side by side.
void TemplatePlan::Add(GameObject& object, int parent)
{
    const int index = static_cast<int>(nodes.size());
    nodes.push_back({&object, parent, static_cast<int>(parts.size()), 0});
    std::vector<Ref<Component>> components;
    object.AddComponentsTo(components);
    for (size_t i = 1; i < components.size(); ++i) {  // the transform comes first and with the object
        const Type& type = *components[i].TypeOf();
        parts.push_back({components[i].Get(), &type, &ClassPlan::Of(type)});
    }
    // Counted before the children add theirs. A root with two components besides its transform
    // gets parts 0 and 1, and its first child begins at 2.
    nodes[index].partCount = static_cast<int>(parts.size()) - nodes[index].firstPart;
    for (Transform* child : object.transform().children()) Add(child->gameObject(), index);
}

GameObject* TemplatePlan::Copy() const
{
    // A copy may make others while it fills properties, so these belong to the call.
    std::vector<GameObject*> objects(nodes.size());
    std::vector<Component*> components(parts.size());
    try {
        Make(objects, components);
    } catch (const std::exception&) {
        // The objects made so far hang below the first one, so destroying it takes the half-made
        // tree away.
        DestroyNow(objects[0]);
        throw;
    }
    return objects[0];
}

void TemplatePlan::Make(std::vector<GameObject*>& objects, std::vector<Component*>& components) const
{
    for (size_t i = 0; i < nodes.size(); ++i) {
        const Node& node = nodes[i];
        GameObject& from = *node.source;
        // The parent's copy is there already, as parents come first among the nodes.
        GameObject* to = objects[i] = GameObject::Blank(from.name, i ? &objects[node.parent]->transform() : nullptr);
        to->layer = from.layer;
        to->tag = from.tag;
        to->hideFlags = from.hideFlags;
        to->SetActive(from.activeSelf());
        to->transform().CopyPlace(from.transform());
        to->transform().ExpectChildren(from.transform().childCount());
        for (int p = node.firstPart; p < node.firstPart + node.partCount; ++p) {
            const Part& part = parts[p];
            // The component has the same index as its part, which is how patches find it. It is
            // attached before `Copy` runs the setters.
            Component* component = components[p] = static_cast<Component*>(part.type->CreateBlank());
            to->Attach(*component);
            part.plan->Copy(component, part.source);
            component->SetEnabled(part.source->enabled());
        }
    }

    const auto find = [&](Target target) -> Referable* {
        if (target.kind == Target::Kind::Part) return components[target.index];
        return target.kind == Target::Kind::Object ? static_cast<Referable*>(objects[target.index])
                                                   : &objects[target.index]->transform();
    };
    // Only now does every target exist. Each patch overwrites a reference that came over with the
    // bytes and still names the source's object.
    for (const Patch& patch : patches) {
        *reinterpret_cast<Ref<Object>*>(reinterpret_cast<char*>(components[patch.part]) + patch.offset) =
            Ref<Object>::FromUntyped(find(patch.target));
    }
    // The map by id is built anew for each copy, so it is left out when no part has references
    // inside lists or records.
    if (hasDeepReferences) {
        CopiedObjects copies;
        for (size_t i = 0; i < nodes.size(); ++i) {
            copies.emplace(nodes[i].source->Id(), objects[i]);
            copies.emplace(nodes[i].source->transform().Id(), &objects[i]->transform());
        }
        for (size_t i = 0; i < parts.size(); ++i) copies.emplace(parts[i].source->Id(), components[i]);
        for (size_t i = 0; i < parts.size(); ++i) parts[i].plan->Redirect(components[i], copies);
    }
}

}
