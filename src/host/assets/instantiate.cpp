/*
 * Copies game objects, components and other assets. A component is copied with its whole game
 * object: a plan makes the tree, which is then placed, noted as a running copy and woken, in that
 * order. What belongs to no game object goes through `CopyAsset`. The kept plans and the stack of
 * running copies are shared without a lock, so copies must not run on two threads at once.
 */
#include "host/assets/instantiate.h"

#include "host/assets/template_plan.h"
#include "host/object/data_asset.h"
#include "host/scene/game_object.h"
#include "host/scene/template_changes.h"

namespace host
{

namespace
{

/// Plans of templates are kept. A live object may have changed since its last copy, and so may what was put below a template.
std::shared_ptr<const TemplatePlan> PlanOf(GameObject& source)
{
    using Kept = std::pair<Ref<GameObject>, std::shared_ptr<const TemplatePlan>>;
    static auto& plans = *new std::unordered_map<int32_t, Kept>;
    static int changes = 0;
    // One counted change of templates drops all plans, not just those it concerns.
    if (std::exchange(changes, templateChanges) != templateChanges) plans.clear();
    // A plan whose template is gone doesn't count, even under the same id.
    if (const auto kept = plans.find(source.Id()); kept != plans.end() && kept->second.first) return kept->second.second;

    auto plan = std::make_shared<const TemplatePlan>(source);
    if (source.Visit(true, [](const GameObject& object) { return !object.isAsset; })) return plan;
    std::erase_if(plans, [](const auto& entry) { return !entry.second.first; });
    plans.insert_or_assign(source.Id(), Kept{&source, plan});
    return plan;
}

Ref<Object> CopyAsset(Object& source)
{
    const Type& type = *TypeOf(&source);
    Named* copy = dynamic_cast<Named*>(type.CreateBlank());
    copy->name = source.GetName();
    ClassPlan::Of(type).Copy(copy, &source);
    if (auto* content = dynamic_cast<CopiedAsset*>(copy)) content->CopyContent(source);
    try {
        // Registered only with its members and content in place. If that fails, the blank object
        // has no other owner and is destroyed here.
        ObjectTable::Created(*copy);
    } catch (const std::exception&) {
        DestroyNow(copy);
        throw;
    }
    return copy;
}

/// Refuses what brings another copy of itself along whenever it wakes, which would never end.
class Copying
{
public:
    explicit Copying(const GameObject& source)
    {
        constexpr int MostNested = 8;
        int32_t origin = source.Id();  // a reference to its own template has become one to the copy
        // Leads the id of a copy back to its template. If 5 was copied as 90 and a hook now copies
        // 90, the origin is 5 again. One pass is enough, as the origins on the stack are already
        // resolved.
        for (const Step& step : running) {
            if (step.copy == origin) origin = step.origin;
        }
        // Eight copies of one origin may be under way inside each other; the ninth is refused.
        // Nothing has been pushed by then, which matters because the destructor won't run.
        if (std::ranges::count(running, origin, &Step::origin) >= MostNested)
            throw std::runtime_error('"' + source.name + "\" contains itself");
        running.push_back({origin, 0});
    }
    ~Copying() { running.pop_back(); }
    void Made(const GameObject& copy) { running.back().copy = copy.Id(); }

private:
    struct Step {
        int32_t origin, copy;
    };
    inline static std::vector<Step> running;
};

/// The component at the same place of a tree of the same shape.
Ref<Component> Corresponding(Component& source, const GameObject& sourceRoot, const GameObject& copyRoot)
{
    std::vector<Ref<Component>> sources, copies;
    sourceRoot.Collect(sources, true);
    copyRoot.Collect(copies, true);
    return copies.at(std::find(sources.begin(), sources.end(), Ref<Component>(&source)) - sources.begin());
}

}

Ref<Object> Instantiation::Copy(Object& source, const Placement& placement)
{
    Component* component = dynamic_cast<Component*>(&source);
    GameObject* object = component ? &component->gameObject() : dynamic_cast<GameObject*>(&source);
    if (!object) return CopyAsset(source);

    Copying copying(*object);
    GameObject* copy = PlanOf(*object)->Copy();
    copy->name += "(Clone)";
    // Looked up before the copy gets a parent and wakes, while both trees still have the same
    // shape.
    const Ref<Object> result = component ? Ref<Object>(Corresponding(*component, *object, *copy)) : Ref<Object>(copy);
    Transform& transform = copy->transform();
    // The parent comes first: a given position is one in the world, and joining a parent
    // afterwards with local values kept would shift it.
    if (placement.parent) transform.SetParent(placement.parent, placement.keep == Keep::World);
    if (placement.keep == Keep::Given) transform.SetPositionAndRotation(placement.position, placement.rotation);
    // Must precede `Wake`, whose hooks may copy this copy again.
    copying.Made(*copy);
    copy->Wake();
    return result;
}

}
