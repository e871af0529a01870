// A whole exchange of spoken lines in one clip. A press completes a line, the next moves on, and one after the last line jumps
// to the clip's end.

#include "cutscene/story_utils.h"
#include "cutscene/tracks/field_clip.h"
#include "cutscene/tracks/script_answers.h"
#include "cutscene/tracks/story/press_gate.h"
#include "cutscene/tracks/story/subtitle_label.h"
#include "host/ui/mesh_effect.h"
#include "host/ui/text/text.h"
#include "ui/text/ui_text_type_effect.h"

namespace Draxen::StoryTelling
{

struct Subtitle {
    std::string text;
    float duration = 2;  // seconds until the next line
    std::string fmod;    // its voice; without one, the last voice goes on

    static void Describe(TypeBuilder<Subtitle>& t)
    {
        t.Name("Draxen.StoryTelling.Subtitle");
        t.Saved("text", &Subtitle::text);
        t.Saved("duration", &Subtitle::duration);
        t.Saved("fmod", &Subtitle::fmod);
    }
};

// ---- The clip

struct MultSubtitleFields {
    std::vector<Subtitle> subtitleList;

    static void Save(auto& t) { t.Saved("subtitleList", &MultSubtitleFields::subtitleList); }
};

// Keeps the place in one exchange: stepIndex is -1 before the first line, 0 to n-1 during the
// lines and n once they are over. MultSubtitleMixer asks either CheckAutoChange or RequestAdvance,
// and on true has to call StartLine, because the index has already moved.
class MultSubtitleBehaviour : public PlayableBehaviour, public MultSubtitleFields, public ILuaCutsceneCmd
{
public:
    double stepTextTime = 0;  // seconds since the line began

    // Both return whether another line is due.
    bool CheckAutoChange();
    bool RequestAdvance(Playable node, float letterInterval);
    void StartLine(UITextTypeEffect& typewriter);

    void OnPlay(Playable, const FrameData&) override { stepIndex = -1; }  // after a pause, too
    void PrepareFrame(Playable, const FrameData& frame) override { stepTextTime += frame.deltaTime; }
    void OnPause(Playable node, const FrameData& frame) override;

private:
    // std::ssize is signed. Compared with size(), the -1 from before the first line would turn
    // into a huge number and count as over.
    bool isOver() const { return stepIndex >= std::ssize(subtitleList); }
    // Valid only while stepIndex is at least 0 and not over; callers rule out both ends first.
    const Subtitle& line() const { return subtitleList[static_cast<size_t>(stepIndex)]; }
    bool MoveOn();
    void StartVoice(const std::string& event);

    int stepIndex = -1;
    int audioKey = 0;
};

using MultSubtitleClip =
    FieldClip<"Draxen.StoryTelling.MultSubtitleClip", MultSubtitleBehaviour, MultSubtitleFields, Can::Nothing>;

void MultSubtitleBehaviour::OnPause(Playable, const FrameData&)
{
    if (audioKey > 0) cmdLua("stopFmod", std::exchange(audioKey, 0));
}

bool MultSubtitleBehaviour::MoveOn()
{
    // May step past the last line, which is what makes isOver true.
    ++stepIndex;
    stepTextTime = 0;
    return true;
}

bool MultSubtitleBehaviour::CheckAutoChange()
{
    // An index of -1 makes the first line due at once. An empty list goes from -1 to 0, which is
    // already over, and StartLine then hides the label. A line of 2 s still stands at exactly 2.0
    // and gives way just after.
    const bool isDue = stepIndex < 0 || (!isOver() && stepTextTime > line().duration);
    return isDue && MoveOn();
}

bool MultSubtitleBehaviour::RequestAdvance(Playable node, float letterInterval)
{
    if (isOver()) JumpToClipEnd(node);
    // Checked after the jump as well, since line() needs an index within the list.
    if (isOver() || stepIndex < 0) return false;
    // Five letters at 0.1 take 0.5 s. A press at 0.2 sets the line's clock to 0.5, and a press at
    // 0.7 moves on. The 0.3 s skipped also count towards the line's duration.
    const double typed = FullTypingTime(line().text, letterInterval);
    if (stepTextTime >= typed) return MoveOn();
    stepTextTime = typed;
    return false;
}

void MultSubtitleBehaviour::StartLine(UITextTypeEffect& typewriter)
{
    if (isOver()) return typewriter.gameObject().SetActive(false);
    const Subtitle& spoken = line();  // a command may end the clip, which forgets the line
    StartVoice(spoken.fmod);
    // A line without text hides the label but still has its voice and its duration.
    typewriter.gameObject().SetActive(!spoken.text.empty());
    if (!spoken.text.empty()) typewriter.ShowText(ParseDialogue(cmdLua, spoken.text));
}

void MultSubtitleBehaviour::StartVoice(const std::string& event)
{
    if (event.empty()) return;
    // The key is cleared while the argument is made, before the command runs. If the command
    // itself pauses the clip, OnPause finds 0 and doesn't stop the same voice twice.
    if (audioKey > 0) cmdLua("stopFmod", std::exchange(audioKey, 0));
    audioKey = AudioKeyOf(cmdLua("playFmod", event), 0);
}

// ---- The track

struct MultSubtitleStyle {
    int fontSize = 30;
    float lineSpacing = 1;
    float letterInterval = 0.1f;  // seconds
};

class MultSubtitleMixer : public PlayableBehaviour, public ILuaCutsceneCmd, public MultSubtitleStyle
{
public:
    void OnPlay(Playable node, const FrameData& frame) override;
    void ProcessFrame(Playable node, const FrameData& frame, Object* bound) override;
    void OnPause(Playable node, const FrameData& frame) override;

private:
    void FitScreen(Text& label) const;

    static constexpr float lineInterval = 1;  // seconds at a stop mark

    Ref<Transform> subtitleCanvas;
    Ref<UITextTypeEffect> textEff;
    PressGate presses;
};

class MultSubtitleTrack : public TrackOf<MultSubtitleMixer>, public MultSubtitleStyle
{
public:
    static void Describe(TypeBuilder<MultSubtitleTrack>& t)
    {
        t.Name("Draxen.StoryTelling.MultSubtitleTrack").Base<CutsceneTrack>();
        t.Saved("fontSize", &MultSubtitleStyle::fontSize);
        t.Saved("lineSpacing", &MultSubtitleStyle::lineSpacing);
        t.Saved("letterInterval", &MultSubtitleStyle::letterInterval);
    }

protected:
    // Copies just the MultSubtitleStyle part. A new field there reaches the mixer by itself, but
    // needs its own Saved line above.
    void Fill(MultSubtitleMixer& mixer, PlayableGraph) override { static_cast<MultSubtitleStyle&>(mixer) = *this; }
};

void MultSubtitleMixer::OnPlay(Playable node, const FrameData&)
{
    const Ref<Transform> canvas = ScriptCanvas(cmdLua);
    // Without a canvas textEff stays empty, and ProcessFrame then does nothing.
    if (!canvas || !node.IsValid()) return;
    RectTransform& group = Utils::CreateRect("SubtitleGroup", canvas.Get());
    Utils::Stretch(group);
    subtitleCanvas = &group;

    Text& label = *CreateSubtitleLabel(group, true);
    label.gameObject().GetComponent<TextOutline>()->SetEffectColor(Color::Black);
    textEff = AddTypewriter(label, lineInterval, letterInterval);
    label.SetLineSpacing(lineSpacing);
    label.SetAlignment(TextAnchor::MiddleCenter);
    label.SetColor(Color::White);
}

void MultSubtitleMixer::FitScreen(Text& label) const
{
    const float scale = SubtitleScale(cmdLua);
    // Has to come before LayOutAsBand, which reads the size back from the label.
    label.SetFontSize(Mathx::ToInt(scale * static_cast<float>(fontSize)));
    LayOutAsBand(label, scale);
}

void MultSubtitleMixer::OnPause(Playable, const FrameData&)
{
    textEff = nullptr;
    Utils::DeleteObjectOf(std::exchange(subtitleCanvas, nullptr));
}

void MultSubtitleMixer::ProcessFrame(Playable node, const FrameData&, Object*)
{
    if (!textEff) return;
    UITextTypeEffect& typewriter = *textEff;
    // Asked before the loop, so that the gate is also asked in frames without a clip; after a gap
    // it would ignore that frame's press.
    const bool isPressed = presses.AcceptAfterInterval(node.time());
    for (const auto& input : Inputs<MultSubtitleBehaviour>(node)) {
        if (!(input.weight > 0)) continue;
        MultSubtitleBehaviour& clip = input.behaviour;
        // At time 0 a press is passed over, so CheckAutoChange can still begin a line that is due.
        const bool takesPress = isPressed && clip.stepTextTime > 0;
        const bool isNext = takesPress ? clip.RequestAdvance(input.node, letterInterval) : clip.CheckAutoChange();
        if (isNext) {
            FitScreen(*typewriter.gameObject().GetComponent<Text>());  // which may have been turned since the last line
            clip.StartLine(typewriter);
        }
        // The first input with weight takes the label, and one that overlaps it has to wait. The
        // typing follows the clip's clock, so a press that moves the clock also moves the text.
        return typewriter.ProcessToTime(clip.stepTextTime);
    }
    typewriter.gameObject().SetActive(false);
}

static const Registered<Subtitle, MultSubtitleClip, MultSubtitleTrack> registered;

}
