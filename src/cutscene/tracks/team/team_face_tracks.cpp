// The tracks that move the face of a team model: by a baked animation, or by one that is made of a text.

#include "character/model/model_view.h"
#include "cutscene/tracks/character/face_mixer.h"
#include "cutscene/tracks/team/team_model.h"
#include "cutscene/tracks/team/text_to_face.h"

namespace Draxen::Timeline
{

using namespace FacialAnimation;

// Both mixers below share this: they look up `actor` themselves and call `CreateFaceAnim` in each
// frame, until the base has a face to drive.
class TeamFaceMixer : public FaceMixer, public ILuaCutsceneCmd
{
protected:
    // Can be repeated at no cost, since it returns at once while a face is held or no model is
    // known.
    void CreateFaceAnim()
    {
        if (hasFace() || !actor) return;
        // A model that is still loading may lack its view, animator or face mesh. Then nothing is
        // taken, and the next frame tries again.
        const auto view = actor->InParents<Game::ModelView>();
        if (view && view->animator() && view->GetFacePartSkinnedMeshRendererInAllType()) TakeFaceOf(*view);
    }

    Ref<GameObject> actor;
};

// ---- Baked

struct TeamModeFaceAnimFields : FaceFields {
    int posIndex = 0;

    static void Save(auto& t)
    {
        FaceFields::Save(t);
        t.Saved("posIndex", &TeamModeFaceAnimFields::posIndex);
    }
};

struct TeamModelFaceAnimBehaviour : FaceBehaviour, TeamModeFaceAnimFields {
    const FaceFields& face() const override { return *this; }
};

/// It keeps the first model that it finds.
struct TeamModeFaceAnimMixerBehaviour : TeamFaceMixer {
    // `TeamTrack::Fill` sets this from the track before the mixer starts; a clip at full weight
    // replaces it in `PrepareFrame`.
    int posIndex = 0;

    // Asks with the track's place, before a clip has had its say. If that finds a model, a clip
    // with another `posIndex` no longer changes it.
    void OnPlay(Playable, const FrameData&) override { FindTeamModel(actor, cmdLua, posIndex); }

    void PrepareFrame(Playable node, const FrameData&) override
    {
        for (const auto& input : Inputs<TeamModelFaceAnimBehaviour>(node)) {
            // Two clips that blend at 0.6 and 0.4 both fall short of 1, so the place of before
            // stays.
            if (input.weight >= 1) posIndex = input.behaviour.posIndex;
        }
        // The scripts may not have the model yet. They are asked again in the next frame, and
        // nothing is sampled until then.
        if (!FindTeamModel(actor, cmdLua, posIndex)) return;
        CreateFaceAnim();
        Sample(node);
    }
};

using TeamModeFaceAnimClip =
    FieldClip<"Draxen.Timeline.TeamModeFaceAnimClip", TeamModelFaceAnimBehaviour, TeamModeFaceAnimFields, Can::ClipIn>;
using TeamModeFaceAnimTrack = TeamTrack<"Draxen.Timeline.TeamModeFaceAnimTrack", TeamModeFaceAnimMixerBehaviour>;

// ---- Made of a text

/// Its `animation` is the text, unless the scripts have one.
struct TeamModeFaceAnimRuntimeFields : FaceFields {
    // Belongs to the clip here: the runtime track has no place of its own to begin with.
    int posIndex = 1;
    int faceAnimIndex = 1;  // of the scripts' text
    TextToFace::EmotionTag emotionTag = TextToFace::EmotionTag::Neutral;
    int modelid = 1;
    float browPercentage = 0.8f;  // without effect
    float emotionPercentage = 0.5f;
    int frame = 0;  // above 0: the cutscene jumps there when the animation ends

    TeamModeFaceAnimRuntimeFields() { category = Category::Mocap_Cutscene; }

    static void Save(auto& t)
    {
        using Self = TeamModeFaceAnimRuntimeFields;
        FaceFields::Save(t);
        t.Saved("posIndex", &Self::posIndex);
        t.Saved("faceAnimIndex", &Self::faceAnimIndex);
        t.Saved("emotionTag", &Self::emotionTag);
        t.Saved("modelid", &Self::modelid);
        t.Saved("browPercentage", &Self::browPercentage);
        t.Saved("emotionPercentage", &Self::emotionPercentage);
        t.Saved("frame", &Self::frame);
    }
};

class FaceAnimRuntimeBehaviour : public FaceBehaviour, public TeamModeFaceAnimRuntimeFields, public ILuaCutsceneCmd
{
public:
    const FaceFields& face() const override { return *this; }
    // The text goes along as the name of the animation. `rawData` is empty until the service has
    // answered.
    void Load(FacialAnimationPlayer& player) const override { player.Load(animation, category, rawData); }

    void OnGraphStart(Playable node) override
    {
        const Value text = cmdLua("getExtraInfoMouthText", faceAnimIndex);
        // An empty answer of the scripts leaves the clip's own text in place.
        if (!text.AsText().empty()) animation = text.AsText();
        // The command above may have ended the cutscene and its graph, so the node is tested again
        // before a request goes out.
        if (node.IsValid()) LoadAnimationRawData();
    }

    /// Of two answers to requests with different texts only that for the present one counts, whichever comes last.
    void LoadAnimationRawData()
    {
        // The answer may come when the behaviour is gone, hence the reference that is tested and
        // the copy of the text.
        const auto keep = [self = Ref<FaceAnimRuntimeBehaviour>(this), text = animation](const TextToFace::Frames& frames) {
            if (!self || self->animation != text) return;
            // On the scale of 0 to 100, a step from 40 to 40.05 is too small for a key, one from
            // 40 to 41 is not.
            self->rawData = TextToFace::CompressData(frames, AnimMarker::BlendShape | AnimMarker::TolvaneEyes, 0.1f, 0.1f);
            self->isRenewed = true;
        };
        TextToFace::NewGetAnimationRawData({animation, emotionTag, modelid, emotionPercentage}, keep);
    }

private:
    std::string rawData;
};

class FaceAnimRuntimeMixerBehaviour : public TeamFaceMixer
{
public:
    void OnGraphStart(Playable node) override
    {
        for (const auto& input : Inputs<FaceAnimRuntimeBehaviour>(node)) {
            if (input.weight >= 1) input.behaviour.LoadAnimationRawData();
        }
    }

    void PrepareFrame(Playable node, const FrameData& frame) override
    {
        // Runs before the model is looked up below, so a model found in this frame gets its face
        // in the next one.
        CreateFaceAnim();
        // How far the timeline moves in this frame: 0.03 seconds at double speed make a step of
        // 0.06.
        const float step = frame.deltaTime * node.graph().Root(0).speed();
        for (const auto& input : Inputs<FaceAnimRuntimeBehaviour>(node)) {
            if (input.weight < 1) continue;
            if (!FindTeamModel(actor, cmdLua, input.behaviour.posIndex)) return;
            if (input.behaviour.frame > 0 && IsAtEnd(input.time(), step)) JumpTo(input.behaviour.frame, node);
        }
        Sample(node);
    }

private:
    // Frames seldom fall on the end itself, so the last one before it counts. With a length of 2
    // and a step of 0.03, a time of 1.98 is at the end and 1.95 is not. A length of 0, as without
    // a player, never is.
    bool IsAtEnd(double time, float frameStep) const
    {
        constexpr float tolerance = 0.02f;
        const float length = player() ? player()->animLength() : 0, left = length - static_cast<float>(time);
        return length != 0 && -tolerance <= left && left <= std::max(tolerance, frameStep);
    }

    static void JumpTo(int frame, Playable node)
    {
        // `Seek` takes seconds, so the frame is converted first. A graph that no director plays is
        // left where it is.
        if (const auto director = DirectorOf(node.graph())) Seek(*director, static_cast<float>(frame) / FRAME_COUNT);
    }
};

using TeamModeFaceAnimRuntimeClip =
    FieldClip<"Draxen.Timeline.TeamModeFaceAnimRuntimeClip", FaceAnimRuntimeBehaviour, TeamModeFaceAnimRuntimeFields>;
using TeamModeFaceAnimRuntimeTrack = SimpleTrack<"Draxen.Timeline.TeamModeFaceAnimRuntimeTrack", FaceAnimRuntimeMixerBehaviour>;

static const Registered<TeamModeFaceAnimClip, TeamModeFaceAnimTrack, TeamModeFaceAnimRuntimeClip, TeamModeFaceAnimRuntimeTrack>
    registered;

}
