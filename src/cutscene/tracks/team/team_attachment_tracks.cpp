// The tracks that put something on a team model: a material, an object or an effect.

#include "app/app_facade.h"
#include "app/common_interface.h"
#include "character/model/body/physique_model_loader.h"
#include "character/model/model_view.h"
#include "character/render/drawers/hair_depth_drawer.h"
#include "core/text.h"
#include "cutscene/cutscene_initializer.h"
#include "cutscene/loan.h"
#include "cutscene/tracks/effect_graph.h"
#include "cutscene/tracks/team/team_model.h"
#include "entities/entity.h"
#include "host/render/materials/material.h"
#include "resources/resources_manager.h"

namespace Draxen::Timeline
{

// ---- One material for the whole model

struct TeamModelReplaceMaterialFields {
    int posIndex = 0;
    std::string materialPath;  // the bundle without its ending, a slash, and the material's name

    static void Save(auto& t)
    {
        t.Saved("posIndex", &TeamModelReplaceMaterialFields::posIndex);
        t.Saved("materialPath", &TeamModelReplaceMaterialFields::materialPath);
    }
};

struct HairDepth {
    using Thing = Ref<Game::HairDepthDrawer>;

    static bool Read(const Thing& hair) { return hair->enabled(); }
    static void Restore(const Thing& hair, bool wasEnabled)
    {
        if (hair) hair->SetEnabled(wasEnabled);
    }
};

// Once the material is on, ProcessFrame returns early until the model's parts change, the model
// goes, or some clip recovers its materials; then it collects the hair drawers and sets the
// material again.
class TeamModelReplaceMaterialBehaviour : public FrameEffect, public TeamModelReplaceMaterialFields, public ILuaCutsceneCmd
{
public:
    void ProcessFrame(Playable node, const FrameData&, Object*) override
    {
        if (replaceEntity && !replaceEntity->modelRoot) replaceEntity = nullptr;
        const bool isOther = replaceEntity && parts.HaveChanged(replaceEntity->modelRoot->gameObject());
        // Clips A and B both set theirs at count 0. A ends and raises the count to 1, so B, still
        // at 0, sets its material again.
        if (replaceEntity && shownSince == recoveries && !isOther) return;
        EnableHairDepth();  // of one that may have left the team or changed
        if (!replaceEntity) replaceEntity = cmdLua("getTeamModelEntity", posIndex).OrDefault<Ref<Entites::Entity>>();
        if (!replaceEntity || !node.IsValid()) return;
        // With an empty path the clip puts nothing on and takes off what the model wears instead.
        if (materialPath.empty()) return Restore();
        std::vector<Ref<Game::HairDepthDrawer>> found;
        if (replaceEntity->modelRoot) replaceEntity->modelRoot->gameObject().Collect(found);
        for (const auto& hair : found) {
            // Lent before it is switched off, so that the state read is the one from before.
            hairs.emplace_back().Borrow(hair);
            hair->SetEnabled(false);
        }
        // Loaded once and kept until Restore, so a change of parts sets the same material without
        // another load. Backslashes in the saved path become slashes first.
        if (!mat) mat = CommonInterface::LoadEffectMaterialAsset(Replace(materialPath, "\\", "/"));
        // A failed load leaves `shownSince` as it was, so the next frame tries again.
        if (!mat) return;
        replaceEntity->DirectSetMaterial(mat.Get(), true);
        shownSince = recoveries;
    }

protected:
    void Undo() override
    {
        // A clip that has put nothing on must not recover the model, since that would take off
        // another clip's material.
        if (!hairs.empty() || mat) Restore();
    }

private:
    void EnableHairDepth()
    {
        for (Loan<HairDepth>& hair : std::exchange(hairs, {})) hair.GiveBack();
    }

    void Restore()
    {
        EnableHairDepth();
        if (replaceEntity) replaceEntity->RecoverMaterial();
        ++recoveries;
        shownSince = -1;
        // Comes after RecoverMaterial, so the model has let go of the material before it is
        // unloaded. Without a manager the reference is just dropped.
        if (mat && AppFacade::resManager) AppFacade::resManager->UnloadAsset(mat, Manager::LoadSessionKey::InvalidKey);
        mat = nullptr;
    }

    Ref<Entites::Entity> replaceEntity;
    TeamModelParts parts;
    Ref<Material> mat;
    std::vector<Loan<HairDepth>> hairs;  // those that it has disabled

    // Of all clips: one that ends also takes off what another has put on the same model.
    inline static int recoveries = 0;
    int shownSince = -1;
};

using TeamModelReplaceMaterialClip =
    FieldClip<"Draxen.Timeline.TeamModelReplaceMaterialClip", TeamModelReplaceMaterialBehaviour, TeamModelReplaceMaterialFields>;
using TeamModelReplaceMaterialTrack = SimpleTrack<"Draxen.Timeline.TeamModelReplaceMaterialTrack">;

// ---- The bound object, which stays there after the clip

struct TeamModelBindFields {
    int posIndex = 0;
    std::string bindToObjectName;     // a path below the model's root
    Vector3 offset, rotation, scale;  // under that node. Mind the scale of 0
    bool isNoneParent = false;        // binds to the cutscene's root instead
    ExposedRef bindToObject;          // without effect

    static void Save(auto& t)
    {
        t.Saved("posIndex", &TeamModelBindFields::posIndex);
        t.Saved("bindToObjectName", &TeamModelBindFields::bindToObjectName);
        t.Saved("offset", &TeamModelBindFields::offset);
        t.Saved("rotation", &TeamModelBindFields::rotation);
        t.Saved("scale", &TeamModelBindFields::scale);
        t.Saved("isNoneParent", &TeamModelBindFields::isNoneParent);
        t.Saved("bindToObject", &TeamModelBindFields::bindToObject);
    }
};

/// Where an object of the scene was before somebody holds it. If that place has gone, the object ends with the holder's body.
struct PlaceBeforeHeld {
    struct Thing {
        Ref<Transform> node, holder;
        bool operator==(const Thing& other) const { return node == other.node; }
    };

    static auto Read(const Thing& held) { return Loan<PlaceInScene>::Original(held.node); }
    static void Restore(const Thing& held, const PlaceInScene::Home& home)
    {
        const bool isHeld = held.node && held.holder && held.node->IsChildOf(*held.holder);  // the scripts may have given it away
        // An object that has moved elsewhere stays there, and one with neither a parent nor a
        // scene to return to is left on the holder.
        if (!isHeld || (!home.place.parent && !home.scene)) return;
        // Detached first, so that it is a root when its scene is restored; the local place, which
        // counts from the parent, comes last.
        held.node->SetParent(nullptr);
        PlaceInScene::Restore(held.node, home);
        LocalPlace::Restore(held.node, home.place);
    }
};

class TeamModelBindBehaviour : public PlayableBehaviour,
                               public TeamModelBindFields,
                               public ILuaCutsceneCmd,
                               public ICutsceneInitializer
{
public:
    void ProcessFrame(Playable, const FrameData&, Object* bound) override
    {
        auto* object = dynamic_cast<GameObject*>(bound);
        if (!object) return;
        if (!target) target = &object->transform();
        const auto cutscene = InitializerOf(*this);
        if (isNoneParent && cutscene) cutscene->MoveUnderRoot(*target);
        // With isNoneParent the work ends here, without a search for the model. Otherwise a model
        // that isn't there yet is looked for again in the next frame.
        if (isNoneParent || !FindTeamModel(parentObj, cmdLua, posIndex) || !target) return;

        Transform& model = parentObj->transform();
        const Ref<Transform> node = model.Find(bindToObjectName);
        // Once the object hangs on the node, this ends the frame's work, so the pose is applied at
        // the moment of attaching and later movements are kept.
        if (!node || target->parent() == node.Get()) return;
        if (const auto holder = parentObj->InParents<Game::ModelView>()) {  // who may leave long after the cutscene
            // The place is read before SetParent changes it. The handler holds its own copy of the
            // loan, so the object can go home when the skeleton is unloaded, even if this
            // behaviour has gone.
            Loan<PlaceBeforeHeld> place;
            place.Borrow({target, &holder->transform()});
            holder->physiqueModel->eventSkeletonUnload.Add([place]() mutable { place.GiveBack(); });
        }
        if (cutscene) cutscene->RememberHome(*target);  // for a model that ends with it
        target->SetParent(node.Get());
        LocalPose{offset, rotation, scale}.ApplyTo(*target);
    }

private:
    Ref<GameObject> parentObj;
    Ref<Transform> target;
};

using TeamModelBindClip = FieldClip<"Draxen.Timeline.TeamModelBindClip", TeamModelBindBehaviour, TeamModelBindFields>;
using TeamModelBindTrack = SimpleTrack<"Draxen.Timeline.TeamModelBindTrack">;

// ---- An effect

/// A node of a team model.
struct TeamModelNode {
    CmdLua cmdLua;
    int posIndex = 0;
    std::string path;
    Ref<GameObject> model;

    // The model is kept between calls, but the path is searched each time, as a changed body
    // brings new nodes.
    Ref<Transform> Find() { return FindTeamModel(model, cmdLua, posIndex) ? model->transform().Find(path) : nullptr; }
};

/// Moves the effect onto its node as soon as that exists.
class PlayTeamModelEffectBehaviour : public PlayableBehaviour
{
public:
    PlayTeamModelEffectBehaviour(Ref<GameObject> effect, TeamModelNode place, const LocalPose& pose)
        : gameEffect(effect), place(std::move(place)), pose(pose)
    {}

    void ProcessFrame(Playable, const FrameData&, Object*) override
    {
        const Ref<Transform> node = place.Find();
        if (!node || !gameEffect) return;
        Transform& effect = gameEffect->transform();
        // On the first call `gameParent` is empty, so the pose is applied even if the effect
        // already hangs there. Afterwards the work is repeated when the path leads to a new node
        // or somebody has moved the effect away.
        if (std::exchange(gameParent, node) == node && effect.IsChildOf(*node)) return;
        // The effect can be the node itself; it is then posed where it is, as it can't be its own
        // parent.
        if (node.Get() != &effect) effect.SetParent(node.Get());
        pose.ApplyTo(effect);
    }

private:
    Ref<GameObject> gameEffect;
    TeamModelNode place;
    LocalPose pose;
    Ref<Transform> gameParent;
};

struct TeamModelEffectInModelClip : TimelineClipAsset, EffectFields {
    int posIndex = 0;
    std::string sourceObjectName;  // a path below the model's root; it replaces `sourceObject`

    Playable CreatePlayable(PlayableGraph graph, GameObject&) override
    {
        TeamModelNode place{cmdLua, posIndex, sourceObjectName};
        // This search runs while the graph is built. If the node isn't there yet but there is an
        // effect to show, PlayTeamModelEffectBehaviour attaches it in a later frame.
        const Ref<Transform> node = place.Find();
        EffectGraph effect(graph);
        if (const auto shown = effect.Show(*this, node ? &node->gameObject() : nullptr, node.Get()))
            effect.Add(CreateBehaviour(graph, Make<PlayTeamModelEffectBehaviour>(shown, place, pose()), 0));
        // Finding the node has filled `place.model`, which is why it can be used here. The watcher
        // gets its own copy of the place.
        if (node) effect.Watch(*this, &place.model->transform(), [place]() mutable { return place.Find(); });
        return effect.Join();
    }

    static void Describe(TypeBuilder<TeamModelEffectInModelClip>& t)
    {
        t.Name("Draxen.Timeline.TeamModelEffectInModelClip").Base<TimelineClipAsset>();
        t.Saved("posIndex", &TeamModelEffectInModelClip::posIndex);
        t.Saved("sourceObjectName", &TeamModelEffectInModelClip::sourceObjectName);
        EffectFields::Save(t);
    }
};

using TeamModelEffectInModelTrack = SimpleTrack<"Draxen.Timeline.TeamModelEffectInModelTrack">;

static const Registered<TeamModelReplaceMaterialClip, TeamModelReplaceMaterialTrack, TeamModelBindClip, TeamModelBindTrack,
                        TeamModelEffectInModelClip, TeamModelEffectInModelTrack>
    registered;

}
