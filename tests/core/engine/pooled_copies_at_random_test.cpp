/*
 * Checks that a used copy of a template can be put on a shelf and handed to its next owner as if
 * it were new. PooledCopy::Note records a copy's state and must come before the use; Shelve then
 * puts the copy back into that state or refuses. The first test uses copies at random and compares
 * them with untouched twins. The second builds one copy by hand, with parts that create, replace
 * or hide things once shown, and passes it through three owners.
 */
#include "effects/components/scene/pelto_uv_animation.h"
#include "host/assets/instantiate.h"
#include "host/particles/line_renderers.h"
#include "host/physics/primitive_colliders.h"
#include "host/render/materials/material.h"
#include "host/render/materials/shader.h"
#include "host/render/renderer.h"
#include "host/ui/controls/button.h"
#include "host/ui/image.h"
#include "render/utility/add_post_part.h"
#include "render/utility/renderer_serialization.h"
#include "resources/resources_manager.h"
#include "support/copy_differences.h"
#include "support/sample_game.h"
#include "ui/text/mesh_sprite_3d.h"
#include "ui/widgets/layout/ui_prefab_in_prefab.h"

#include <random>

using namespace Draxen;

/// Scripts write, read and call whatever they can reach on copies of templates before they give them back.
class PooledCopiesAtRandom : public SampleGame
{
protected:
    // The engine's sequence is fixed by the C++ standard, so a seed leads to the same choices on
    // every platform, which the standard distributions don't promise. The count must not be 0.
    size_t Below(size_t count) { return random() % count; }

    // Makes a value of the same kind that normally differs from the old one, so that a write
    // leaves a trace. Vectors and the like change in each float, such as 1 to 0.75. Kinds without
    // a case of their own, references for one, keep what they refer to.
    static Value Other(Value value)
    {
        for (int i = 0; i < FloatCount(value.kind); ++i) value.floats[i] = value.floats[i] / 2 + 0.25f;
        switch (value.kind) {
            case Kind::Bool: return Value::Of(!value.As<bool>());
            case Kind::Integer: return Value::Of(value.As<int>() + 1);
            case Kind::Number: return Value::Of(value.As<float>() * 2 + 1);
            case Kind::Text: return Value::Of(value.As<std::string>() + "x");
            default: return value;
        }
    }

    // Does to one part what a script could: reads and writes a random member, or calls it if it is
    // a method without parameters. What it changes has to be undone by Shelve later.
    void Use(Component& part)
    {
        const auto members = part.Class()->Built().members();
        const Member& member = *members[Below(members.size())];
        const std::string_view name = member.name;
        // The material and the property block are tried apart from the members, in about one of
        // three uses of a renderer that has a material.
        if (const auto renderer = Ref<Component>(&part).As<Renderer>(); renderer && renderer->material() && Below(3) == 0) {
            renderer->material()->SetMainColor(Color::Red);
            renderer->EditBlock().SetColor("_Color", Color::Green);
        }
        // A static member would reach beyond this copy and change its twin and later rounds as
        // well. Destroy would end the part instead of using it.
        if (member.isStatic || member.access == Access::None || name == "name" || name == "Destroy") return;
        try {
            // Methods with parameters are left alone, since there are no sensible arguments to
            // give them.
            if (member.role == Member::Role::Method && member.signature->count == 0)
                member.Call(&part, {});
            else if (member.access == Access::Full && member.role != Member::Role::Method)
                member.Set(&part, Other(member.Get(&part)));
        } catch (const std::exception&) {  // many refuse it
        }
    }

    std::mt19937 random;
};

TEST_ALONE(PooledCopiesAtRandom, ComeToTheirNextOwnerAsTheyWereAuthored)
{
    const auto shelf = GameObject::Create("shelf"), scene = GameObject::Create("scene");
    // Eight templates with 30 seeds each make 240 rounds of up to 12 uses.
    for (const char* path :
         {"Effect/prefabs/meadow/spark.prefab", "Effect/prefabs/meadow/ribbon.prefab", "Effect/prefabs/meadow/embers.prefab",
          "Effect/prefabs/meadow/frost.prefab", "GUI/prefabs/toplogo_panel/info.prefab",
          "GUI/prefabs/toplogo_panel/dialog.prefab", "GUI/prefabs/story_panel/Line.prefab", "GUI/prefabs/Note.prefab"}) {
        const auto source = AppFacade::resManager->LoadAsset<GameObject>(path, Manager::LoadSessionKey::UI);
        for (unsigned seed = 1; seed <= 30; ++seed) {
            // Seeding in each round lets a failure be repeated from the path and seed in its
            // message, without the rounds before it.
            random.seed(seed);
            const auto used = Instantiate(source.Get(), &scene->transform(), false);
            const auto fresh = Instantiate(source.Get(), &scene->transform(), false);
            // Both copies get the same additions before Note, so these count as part of the
            // template and can't show up as differences.
            for (const auto& copy : {used, fresh}) {  // as effects of many games have
                const auto trail = copy->AddComponent<TrailRenderer>();
                trail->SetSharedMaterial(Graphic::defaultMaterial().Get());
                copy->AddComponent<SphereCollider>();
                copy->AddComponent<PeltoUvAnimation>()->fDurationTime = 1e9f;  // so slow that it stands
            }
            // One frame lets the parts start, so that what they set up by themselves is in the
            // recorded state.
            Play(FRAME);
            for (const auto& copy : {used, fresh}) PooledCopy::Note(*copy);
            std::vector<Ref<Component>> parts;
            used->Collect(parts, true);
            for (int i = 0; i < 12; ++i) {
                // A part collected earlier may have ended through an earlier use, and its
                // reference is then empty.
                if (const auto part = parts[Below(parts.size())]) Use(*part);
                if (Below(4) == 0) Play(FRAME);
            }
            // Shelve may refuse a copy that can't be restored. Such a round compares nothing, and
            // both copies are simply destroyed.
            if (PooledCopy::Shelve(*used, &shelf->transform(), true)) {
                used->transform().SetParent(&scene->transform(), false);
                used->SetActive(true);
                Play(FRAME);
                // The used copy has to be shown again for a frame first, because its twin has been
                // active all the time.
                for (const std::string& difference : CopyDifferences::Of(*used, *fresh))
                    EXPECT_NE(difference.find("sharedMesh"), difference.npos)
                        << path << " " << seed << difference;  // a text's own
            }
            DestroyNow(used.Get());
            DestroyNow(fresh.Get());
        }
    }
}

TEST_ALONE(PooledCopiesAtRandom, ShowWhatTheirTemplateHidesToEachOwner)
{
    const auto shelf = GameObject::Create("shelf"), copy = GameObject::Create("copy"), hidden = GameObject::Create("hidden");
    hidden->transform().SetParent(&copy->transform(), false);
    // Hidden before its parts are added, so they start when an owner shows it and not while the
    // copy is being built.
    hidden->SetActive(false);
    hidden->AddComponent<MeshSprite3D>();
    const auto picture = GameObject::Create("button");
    picture->transform().SetParent(&hidden->transform(), false);
    const auto image = picture->AddComponent<Image>();
    const auto button = picture->AddComponent<Button>();
    const auto addQuad = [&] {
        const auto quad = GameObject::CreatePrimitive(Primitive::Quad);
        quad->transform().SetParent(&hidden->transform(), false);
        // Each quad has its own material, so the scrolling on one can't move the texture of the
        // other.
        quad->GetComponent<Renderer>()->SetSharedMaterial(New<Material>(Shader::Find("Standard").Get()).Get());
        return quad->GetComponent<Renderer>();
    };
    const Ref<Renderer> stream = addQuad(), shimmer = addQuad();
    stream->gameObject().AddComponent<PeltoUvAnimation>()->fScrollSpeedX = 1;
    stream->gameObject().AddComponent<GraphicUtility::RendererSerialization>()->materialSubMeshRemap = {1};
    stream->gameObject().GetComponent<GraphicUtility::RendererSerialization>()->overrideMaterialSubMeshRemap = true;
    shimmer->gameObject().AddComponent<GraphicUtility::AddPostPart>();
    const auto badge = GameObject::Create("badge template");
    for (const bool isShown : {true, false}) {
        const auto place = GameObject::Create("place");
        // Switched off while it is filled, because the component would otherwise start before it
        // knows its prefab.
        place->SetActive(false);
        place->transform().SetParent(&copy->transform(), false);
        place->AddComponent<PrefabInPrefab::UIPrefabInPrefab>()->prefab = badge;
        place->SetActive(isShown);
        EXPECT_TRUE(place) << "who shows it can go on with it";
    }
    PooledCopy::Note(*copy);
    // The shown place is replaced by its badge in this frame, after Note has recorded the copy, so
    // Shelve has to cope with a change it didn't record.
    Play(FRAME);  // the badge's place ends with it
    for (const char* owner : {"first", "second", "third"}) {
        // The hidden object, the badge in the slot of the first place, and the second place, still
        // hidden. The loop can't go on without all three, hence the assertion that stops the test.
        ASSERT_EQ(copy->transform().childCount(), 3);
        EXPECT_TRUE(copy->transform().Child(1)->gameObject().activeSelf()) << owner;
        EXPECT_FALSE(copy->transform().Child(2)->gameObject().activeSelf()) << "a hidden badge appeared to the " << owner;
        copy->SetActive(true);
        hidden->SetActive(true);
        Play(2 * FRAME);
        const auto filter = hidden->GetComponent<MeshFilter>();
        EXPECT_TRUE(hidden->GetComponent<MeshRenderer>() && filter && filter->sharedMesh) << owner;
        EXPECT_EQ(button->targetGraphic(), image) << owner;
        EXPECT_GT(stream->sharedMaterial()->GetTextureOffset("_MainTex").x, 0) << owner;
        EXPECT_EQ(stream->MaterialSubset(0), 1) << owner;
        EXPECT_TRUE(shimmer->enabled() && shimmer->leftOut() == Renderer::OnlyInMask)
            << "only its mask draws it for the " << owner;
        // Left behind on purpose, like the new sibling order below: the next owner must find the
        // renderer left out for its mask alone, and the picture at index 0 again.
        shimmer->LeaveOut(Renderer::OutOfRange, true);
        EXPECT_EQ(picture->transform().siblingIndex(), 0) << owner;
        picture->transform().SetAsLastSibling();
        ASSERT_TRUE(PooledCopy::Shelve(*copy, &shelf->transform(), true));
    }
    copy->SetActive(true);
    // Showing the second place starts its replacement, and no frame is played before shelving, so
    // the place is about to end. A part that ends can't be restored, so Shelve has to refuse.
    copy->transform().Child(2)->gameObject().SetActive(true);
    EXPECT_FALSE(PooledCopy::Shelve(*copy, &shelf->transform(), true)) << "the next owner would lack the place that ends now";

    const auto other = GameObject::Create("other");
    const auto part = other->AddComponent<Image>();
    PooledCopy::Note(*other);
    // The part still exists at this point but ends later, so Shelve must look for pending ends and
    // not just for missing parts.
    DestroyLater(part.Get());
    EXPECT_FALSE(PooledCopy::Shelve(*other, &shelf->transform(), true)) << "or this part";
}
