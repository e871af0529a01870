// The tracks that have team models created, and place and animate them.

#include "app/const/layer_define.h"
#include "character/model/model_view.h"
#include "core/engine/game_object_ex.h"
#include "cutscene/references/asset_factory_base.h"
#include "cutscene/tracks/character/cross_fader.h"
#include "cutscene/tracks/effect_graph.h"
#include "cutscene/tracks/team/team_model.h"
#include "host/animation/animator.h"

namespace Draxen::Timeline
{

// ---- Creation

struct TeamModeCreatFields {
    Vector3 modelPostion;   // in the world
    Vector3 modelRotation;  // degrees
    int posIndex = 0;       // in the party

    static void Save(auto& t)
    {
        t.Saved("modelPostion", &TeamModeCreatFields::modelPostion);
        t.Saved("modelRotation", &TeamModeCreatFields::modelRotation);
        t.Saved("posIndex", &TeamModeCreatFields::posIndex);
    }
};

/// Has the scripts put a member of the party at a place, as soon as the graph is built.
struct TeamModeCreatClipBehaviour : PlayableBehaviour, TeamModeCreatFields, ILuaCutsceneCmd {
    void OnCreated(Playable) override { cmdLua("creatTeamModel", posIndex, modelPostion, modelRotation); }
};

/// Asks once more for the models whose clips are playing when it starts or resumes, each only once.
class GameModePlayableBehaviour : public PlayableBehaviour, public ILuaCutsceneCmd
{
public:
    void OnPlay(Playable node, const FrameData&) override
    {
        for (const auto& input : Inputs<TeamModeCreatClipBehaviour>(node)) {
            const TeamModeCreatClipBehaviour& clip = input.behaviour;
            // A clip that is still blending in, say at 0.5, is passed over. The list outlasts a
            // pause, so two clips with posIndex 2, or one that plays again, lead to a single call
            // here.
            if (input.weight < 1 || std::count(allIndex.begin(), allIndex.end(), clip.posIndex)) continue;
            allIndex.push_back(clip.posIndex);
            cmdLua("creatTeamModel", clip.posIndex, clip.modelPostion, clip.modelRotation);
        }
    }

private:
    std::vector<int> allIndex;
};

struct MultiGameModePlayableBehaviour : PlayableBehaviour, ILuaCutsceneCmd {
    void OnGraphStart(Playable) override { cmdLua("creatMultiTeamModel"); }
};

struct PosGameModePlayableBehaviour : PlayableBehaviour, ILuaCutsceneCmd {
    void OnGraphStart(Playable) override { cmdLua("creatPosTeamModel"); }
};

using TeamModeCreatClip = FieldClip<"TeamModeCreatClip", TeamModeCreatClipBehaviour, TeamModeCreatFields>;
using TeamModeCreatTrack = SimpleTrack<"Draxen.Timeline.TeamModeCreatTrack", GameModePlayableBehaviour>;

// The clips of these two are mere markers.
using MultiGameModeCreatClip = SimpleClip<"MultiGameModeCreatClip", PlayableBehaviour>;
using MultiGameModeCreatTrack = SimpleTrack<"Draxen.Timeline.MultiGameModeCreatTrack", MultiGameModePlayableBehaviour>;
using PosGameModeCreatClip = SimpleClip<"PosGameModeCreatClip", PlayableBehaviour>;
using PosGameModeCreatTrack = SimpleTrack<"Draxen.Timeline.PosGameModeCreatTrack", PosGameModePlayableBehaviour>;

// ---- Place

struct TeamModeUpdatePosFields {
    Vector3 teampMoodelPostion, teampMoodelRotation, teampMoodelScale = Vector3::One;
    bool isUseWorld = true;
    int posIndex = 0;

    static void Save(auto& t)
    {
        t.Saved("teampMoodelPostion", &TeamModeUpdatePosFields::teampMoodelPostion);
        t.Saved("teampMoodelRotation", &TeamModeUpdatePosFields::teampMoodelRotation);
        t.Saved("teampMoodelScale", &TeamModeUpdatePosFields::teampMoodelScale);
        t.Saved("isUseWorld", &TeamModeUpdatePosFields::isUseWorld);
        t.Saved("posIndex", &TeamModeUpdatePosFields::posIndex);
    }
};

// The model can appear, or change its body, after the clip has begun. So the mixer calls Place in
// each frame in which the clip has weight, and OnPlay calls it while no model is known.
class TeamModeUpdatePosClipBehaviour : public PlayableBehaviour, public TeamModeUpdatePosFields, public ILuaCutsceneCmd
{
public:
    void OnPlay(Playable, const FrameData&) override
    {
        if (!actor) Place();
    }

    void Place()
    {
        if (!actor) {
            // A model that isn't there yet is no error: the next call looks again. For a new model
            // the known parts are forgotten, so that HaveChanged reports a change and the layer is
            // set on it.
            if (!FindTeamModel(actor, cmdLua, posIndex)) return;
            parts.Forget();
        }
        // The layer is set again when the parts have changed, as the new ones haven't had it yet.
        if (parts.HaveChanged(*actor)) GameObjectEx::SetLayer(actor.Get(), LayerDefine::LAYER_CUT_CHARACTER1);
        Transform& model = actor->transform();
        // The local pose comes first in both modes because it carries the scale; the world place
        // then overrides the rest. Under an unturned, unscaled parent at x = 10, a position of x =
        // 1 means 1 in the world with isUseWorld and 11 without.
        LocalPose{teampMoodelPostion, teampMoodelRotation, teampMoodelScale}.ApplyTo(model);
        if (isUseWorld) model.SetPositionAndRotation(teampMoodelPostion, Quaternion::Euler(teampMoodelRotation));
        Loan<LocalPlace>::Settle(&model);  // where he stays
    }

private:
    Ref<GameObject> actor;
    TeamModelParts parts;
};

/// It doesn't blend: the later clip wins.
struct TeamModeUpdatePosMixerBehaviour : PlayableBehaviour {
    void PrepareFrame(Playable node, const FrameData&) override
    {
        // With weights 0.7 and 0.3 the model ends at the second clip's place in full, as its call
        // comes last.
        for (const auto& input : Inputs<TeamModeUpdatePosClipBehaviour>(node)) {
            if (input.weight > 0) input.behaviour.Place();
        }
    }
};

using TeamModeUpdatePosClip =
    FieldClip<"Draxen.Timeline.TeamModeUpdatePosClip", TeamModeUpdatePosClipBehaviour, TeamModeUpdatePosFields>;
using TeamModeUpdatePosTrack = SimpleTrack<"Draxen.Timeline.TeamModeUpdatePosTrack", TeamModeUpdatePosMixerBehaviour>;

// ---- Animation

struct TeamModelAnimatorFields : BodyFields {
    int posIndex = 0;

    static void Save(auto& t)
    {
        BodyFields::Save(t);
        t.Saved("posIndex", &TeamModelAnimatorFields::posIndex);
    }
};

// Just carries the fields; the mixer reads them and does the work.
struct TeamModelAnimatorBehaviour : PlayableBehaviour, TeamModelAnimatorFields {};

/// Its graph stays through a pause, and is replaced when it resumes or finds a new animator.
class GameModelAnimaMixerBehaviour : public PlayableBehaviour, public ILuaCutsceneCmd
{
public:
    int posIndex = 0;  // without effect: the clips' counts

    // The first clip is taken before any has a weight, because Load needs its posIndex and body
    // fields to find the model and build the graph.
    void OnGraphStart(Playable node) override { mainInput = CrossFader::FirstOf<TeamModelAnimatorBehaviour>(node); }
    void OnPlay(Playable node, const FrameData&) override { Load(node); }

    void PrepareFrame(Playable node, const FrameData&) override
    {
        // The animator can go while the model stays, when the body is exchanged. An animator
        // outside the model then makes Load start over, as does a missing one, frame after frame
        // until it is there.
        if (!target || !cacheObject || !target->transform().IsChildOf(cacheObject->transform())) return Load(node);
        AnimatorSetup::LeaveToCutscene(target);  // his own animations may have come only now
        // No answer keeps the last clip, so a reload in a gap between clips still has its fields.
        if (auto* main = fader.Follow<TeamModelAnimatorBehaviour>(node)) mainInput = main;
    }

    void OnDestroyed(Playable) override
    {
        // The graph goes before the loans, so it no longer drives the animator when his settings
        // and place are put back.
        fader.Destroy();
        lent.GiveBack();
        place.GiveBack();
    }

private:
    void Load(Playable node)
    {
        // It also comes before the early returns, so a load that fails leaves no old graph
        // running.
        fader.Destroy();  // another may have got the body
        if (!mainInput || !FindTeamModel(cacheObject, cmdLua, mainInput->posIndex) || !node.IsValid()) return;
        const auto view = cacheObject->GetComponent<Game::ModelView>();
        target = view ? view->animator() : cacheObject->InChildren<Animator>();  // not that of his mount
        if (!target) return;
        // Both loans come before LeaveToCutscene and the fader touch a newly found animator, so
        // that they read his state from before.
        lent.Borrow(target);
        place.Borrow(&target->transform());
        AnimatorSetup::LeaveToCutscene(target);
        fader.Build(*target, *mainInput, CrossFader::tinyStep);
        // The new graph goes on with the clips as they are now; if one is returned, it replaces
        // the first clip as the source for later loads.
        if (auto* main = fader.Resume<TeamModelAnimatorBehaviour>(node)) mainInput = main;
    }

    Ref<TeamModelAnimatorBehaviour> mainInput;
    Ref<GameObject> cacheObject;
    Ref<Animator> target;
    Loan<AnimatorSetup> lent;
    Loan<LocalPlace> place;  // a clip may move his root
    CrossFader fader;
};

using TeamModelAnimatorClip = FieldClip<"Draxen.Timeline.TeamModelAnimatorClip", TeamModelAnimatorBehaviour,
                                        TeamModelAnimatorFields, Can::ClipIn | Can::Speed | Can::Blend>;
using TeamModelAnimatorTrack = TeamTrack<"Draxen.Timeline.TeamModelAnimatorTrack", GameModelAnimaMixerBehaviour>;

static const Registered<TeamModeCreatClip, TeamModeCreatTrack, MultiGameModeCreatClip, MultiGameModeCreatTrack,
                        PosGameModeCreatClip, PosGameModeCreatTrack, TeamModeUpdatePosClip, TeamModeUpdatePosTrack,
                        TeamModelAnimatorClip, TeamModelAnimatorTrack>
    registered;

}
