/*
 * Turns each of two object trees into a sorted map from a key, such as "/Spine/Hand: layer", to a
 * text, and compares the maps. `LinesOf` walks a copy and writes the keys, `PathOf` names the
 * place, and the `Show` overloads turn a field into text, calling each other for nested values.
 * Texts must come out equal for equal copies, so references are told by their place inside the
 * copy rather than by identity.
 */
#pragma once

#include "core/engine/pooled_copy.h"
#include "core/text.h"
#include "host/object/member.h"
#include "host/render/renderer.h"
#include "host/scene/game_object.h"

#include <map>

/// How a used copy of a template differs from a fresh one, by all that their descriptions say: "Spine/Hand: Renderer.materials".
class CopyDifferences
{
public:
    static std::vector<std::string> Of(const host::GameObject& used, const host::GameObject& fresh)
    {
        const Lines now = LinesOf(used), wanted = LinesOf(fresh);
        std::vector<std::string> differences;
        // Reports first what the fresh copy has and the used one lacks or has otherwise. The
        // second loop finds only keys that the used copy has in addition. An empty result means
        // that both maps are equal.
        for (const auto& [key, value] : wanted) {
            const auto found = now.find(key);
            if (found == now.end())
                differences.push_back(key + " is missing");
            else if (found->second != value)
                differences.push_back(Draxen::Format("{0} is {1}, not {2}", key, found->second, value));
        }
        for (const auto& [key, value] : now) {
            if (!wanted.contains(key)) differences.push_back(key + " is foreign");
        }
        return differences;
    }

private:
    using Lines = std::map<std::string, std::string>;

    // The root gives "", its child Spine "/Spine" and the Hand below that "/Spine/Hand". The node
    // must be the root or stand below it, or the climb runs past the top. Siblings of one name get
    // the same path, and the later one overwrites the keys they share.
    static std::string PathOf(const host::Transform& node, const host::Transform& root)
    {
        return &node == &root ? "" : PathOf(*node.parent(), root) + "/" + node.name();
    }
    /// What stands inside the copy is told by its place in it.
    static std::string Show(const host::Ref<host::Object>& object, const host::Transform& root)
    {
        if (!object) return "none";
        const auto component = object.As<host::Component>();
        const auto node = component                       ? &component->transform()
                          : object.As<host::GameObject>() ? &object.As<host::GameObject>()->transform()
                                                          : nullptr;
        if (node && node->IsChildOf(root)) return PathOf(*node, root) + ":" + std::string(object.TypeOf()->ShortName());
        // A shared object from outside is told by name and id, so both copies must refer to the
        // very same one.
        if (!object->GetName().ends_with("(Instance)")) return Draxen::Format("{0} {1}", object->GetName(), object.Id());
        // The ids of instances differ between copies, so their saved fields are compared instead.
        std::string look(object->GetName());  // each has its own
        for (const host::Member* const member : object.TypeOf()->Built().members()) {
            if (member->saved && member->field) look += " " + Show(*member->field, member->In(object.Get()), root);
        }
        return look;
    }
    // A reference goes to the overload above; lists and records are taken apart, with a space
    // after each part, so a list of 4 and 7 gives "4 7 ". An empty list and a plain value without
    // a field both give "".
    static std::string Show(const host::FieldKind& kind, void* field, const host::Transform& root)
    {
        if (kind.isReference) return Show(*static_cast<host::Ref<host::Object>*>(field), root);
        std::string text;
        if (kind.element) {
            for (size_t i = 0; i < kind.count(field); ++i) text += Show(*kind.element, kind.at(field, i), root) + " ";
        } else if (kind.record) {
            for (const host::Member* member : kind.record->Built().members()) {
                if (member->saved && member->field) text += Show(*member->field, member->In(field), root) + " ";
            }
        } else if (field) {
            host::Value value;
            kind.get(field, value);
            // A value made of floats is written one number at a time; a count of zero falls
            // through to the other kinds.
            if (const int floats = host::FloatCount(value.kind)) {
                for (int i = 0; i < floats; ++i) text += Draxen::ToText(value.floats[i]) + " ";
            } else if (value.kind == host::Kind::Number) {
                text = Draxen::ToText(value.number);
            } else if (value.kind == host::Kind::Integer || value.kind == host::Kind::Bool) {
                text = Draxen::ToText(value.integer);
            } else {
                text = value.AsText();
            }
        }
        return text;
    }
    static Lines LinesOf(const host::GameObject& copy)
    {
        Lines lines;
        const host::Transform& root = copy.transform();
        copy.Visit(true, [&](host::GameObject& object) {
            const host::Transform& node = object.transform();
            const std::string path = PathOf(node, root) + ": ";
            lines[path + "layer"] = Draxen::ToText(object.layer);
            // Where the root stands and whether it is active is up to its user, so neither counts
            // as a difference. Its layer, rectangle and components still do.
            if (&node != &root) {
                lines[path + "active"] = Draxen::ToText(object.activeSelf());
                const host::Vector3 at = node.localPosition(), angles = node.localEulerAngles(), scale = node.localScale();
                lines[path + "place"] = Draxen::Format("{0} {1} {2}, {3} {4} {5}, {6} {7} {8}", at.x, at.y, at.z, angles.x,
                                                       angles.y, angles.z, scale.x, scale.y, scale.z);
            }
            if (const host::RectTransform* const rect = object.rectTransform())
                lines[path + "rectangle"] =
                    Draxen::Format("{0} {1} {2} {3}", rect->anchorMin(), rect->anchorMax(), rect->pivot(), rect->sizeDelta());
            std::vector<host::Ref<host::Component>> components;
            object.AddComponentsTo(components);
            for (const auto& component : components) {
                // The pool's own component says nothing about the template, so it is left out on
                // both sides.
                if (component.As<Draxen::PooledCopy>()) continue;
                const std::string name = path + std::string(component.TypeOf()->ShortName());
                lines[name + " enabled"] = Draxen::ToText(component->enabled());
                // Only whether there is a block is noted, not what it holds.
                if (const auto renderer = component.As<host::Renderer>())
                    lines[name + " has values of its own"] = Draxen::ToText(renderer->Block() != nullptr);
                for (const host::Member* member : component.TypeOf()->Built().members()) {
                    if (member->saved && member->field && !member->isStatic)
                        lines[name + "." + member->name] = Show(*member->field, member->In(component.Get()), root);
                }
            }
            return false;
        });
        return lines;
    }
};
