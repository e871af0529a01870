// One line for each clip. The first press completes its typing; a later one jumps to the clip's end where that is allowed.

#include "cutscene/story_utils.h"
#include "cutscene/tracks/script_answers.h"
#include "cutscene/tracks/story/press_gate.h"
#include "cutscene/tracks/story/subtitle_label.h"
#include "cutscene/tracks/track_frame.h"
#include "host/ui/canvas.h"
#include "host/ui/image.h"
#include "host/ui/mesh_effect.h"
#include "ui/text/ui_text_type_effect.h"
#include "ui/widgets/labels/text_pro.h"

namespace Draxen::StoryTelling
{

// ---- Clips

struct SubtitleBehaviour : PlayableBehaviour {
    std::string text;
    Rect rect;  // without a size the line is a band at the bottom of the scripts' canvas
    TextAnchor anchor = TextAnchor::LowerLeft;
    bool vertical = false;  // only without typing
    bool skip = false;
    // Counted here and not read from the timeline, so a press can complete the typing while the
    // clip's own time stays as it is.
    double stepTextTime = 0;  // seconds of typing

    /// For a press. Returns whether the timeline is to jump.
    bool RequestJump(float letterInterval)
    {
        // With a full typing time of 2 s, a press at 0.5 s sets the clock to 2 and answers false.
        // The next press finds 2 or more and answers with `skip`, so a clip without it stays until
        // its end.
        const double typed = FullTypingTime(text, letterInterval);
        if (stepTextTime >= typed) return skip;
        stepTextTime = typed;
        return false;
    }

    // Back at zero, the clock also makes the mixer set the text anew and start its typing from the
    // beginning.
    void OnPlay(Playable, const FrameData&) override { stepTextTime = 0; }  // after a pause, too
    void PrepareFrame(Playable, const FrameData& frame) override { stepTextTime += frame.deltaTime; }

    static void Describe(TypeBuilder<SubtitleBehaviour>& t)
    {
        t.Name("Draxen.StoryTelling.SubtitleBehaviour").Base<PlayableBehaviour>();
        t.Saved("text", &SubtitleBehaviour::text);
        t.Saved("rect", &SubtitleBehaviour::rect);
        t.Saved("anchor", &SubtitleBehaviour::anchor);
        t.Saved("vertical", &SubtitleBehaviour::vertical);
    }
};

/// A line that the scripts may replace, such as one with a name that the player has typed.
struct InputSubtitleBehaviour : SubtitleBehaviour, ILuaCutsceneCmd {
    int titleIndex = 0;

    // An empty answer keeps the saved text. The replacement is in place before the mixer parses
    // the line, which it does when the line begins.
    void OnGraphStart(Playable) override
    {
        const Value supplied = cmdLua("getExtraInfoInputSubtitleText", titleIndex);
        if (!supplied.AsText().empty()) text = supplied.AsText();
    }

    static void Describe(TypeBuilder<InputSubtitleBehaviour>& t)
    {
        t.Name("Draxen.StoryTelling.InputSubtitleBehaviour").Base<SubtitleBehaviour>();
        t.Saved("titleIndex", &InputSubtitleBehaviour::titleIndex);
    }
};

template <ClassName className, class Behaviour>
class LineClip final : public ClipOf<Behaviour, Can::Blend>
{
public:
    bool skip = false;

    static void Describe(TypeBuilder<LineClip>& t)
    {
        t.Name(className.text).template Base<TimelineClipAsset>();
        t.Saved("skip", &LineClip::skip);
        t.Saved("template", &LineClip::prototype);
    }

protected:
    void Fill(Behaviour& behaviour, PlayableGraph) override { behaviour.skip = skip; }
};

// ---- Mixers

class SubtitleMixer : public PlayableBehaviour, public ILuaCutsceneCmd, public IRequireEnv
{
public:
    int fontSize = 30;
    float lineSpacing = 1;
    TextAnchor alignment = TextAnchor::MiddleCenter;
    Color textColor = Color::White;  // its alpha is the clip's weight
    Color backgroundColor = Color::Clear;
    bool typeEffect = true;
    float letterInterval = 0.1f;  // seconds

    void OnCreated(Playable node) override;
    void OnPlay(Playable node, const FrameData& frame) override;
    void PrepareFrame(Playable node, const FrameData& frame) override;
    void OnPause(Playable, const FrameData&) override
    {
        // OnPlay makes a new label when it resumes, so this one would otherwise stay on the
        // scripts' canvas beside its successor.
        Utils::DeleteObjectOf(std::exchange(luaTextCom, nullptr));
        shownLine = -1;  // the next label has no text yet
    }
    void OnDestroyed(Playable) override { Utils::DeleteObjectOf(subtitleCanvas); }

    static void Describe(TypeBuilder<SubtitleMixer>& t);

protected:
    bool isInputTrack = false;  // its canvas has no order of its own, and its label is never disabled

private:
    bool hasBackground() const { return backgroundColor.a > 0 || bg; }
    // Decides the canvas. A line with an empty rect on a track without a background goes to the
    // scripts' canvas; a rect of 400 by 60, or a background, sends it to the track's own. The
    // answer follows `rect`, so it can change inside PrepareFrame when a new line is taken up.
    bool isSubtitle() const { return rect.width <= 0 && rect.height <= 0 && !hasBackground(); }
    Ref<Text> textComponent() const { return isSubtitle() ? luaTextCom : cutsceneTextCom; }
    float runtimeScale() const { return isSubtitle() ? SubtitleScale(cmdLua) : 1; }

    Ref<Text> CreateText(Transform& parent);
    void Hide(const Ref<Text>& label) const;
    void ApplyStyle(Text& label, const SubtitleBehaviour& line) const;
    void LayOutAsFrame(Text& label, TextAnchor anchor) const;

    Rect rect;  // of the last line
    Ref<Canvas> subtitleCanvas;
    Ref<Image> bg;
    Ref<Text> cutsceneTextCom, luaTextCom;  // on the track's own canvas; on the scripts'
    int shownLine = -1;                     // the input whose text the label has
    PressGate presses;
};

struct InputSubtitleMixer : SubtitleMixer {
    // Set in the constructor because OnCreated already reads it to choose the canvas order.
    InputSubtitleMixer() { isInputTrack = true; }

    static void Describe(TypeBuilder<InputSubtitleMixer>& t)
    {
        t.Name("Draxen.StoryTelling.InputSubtitleMixer").Base<SubtitleMixer>();
    }
};

void SubtitleMixer::OnCreated(Playable)
{
    subtitleCanvas = Utils::CreateSubCanvas(env, "CutsceneText", isInputTrack ? 0 : 10)->GetComponent<Canvas>();
    cutsceneTextCom = CreateText(subtitleCanvas->transform());
}

/// It may resume in a framed line, and still have others to show on the scripts' canvas.
void SubtitleMixer::OnPlay(Playable node, const FrameData&)
{
    const Ref<Transform> canvas = hasBackground() ? nullptr : ScriptCanvas(cmdLua);
    if (canvas && node.IsValid()) luaTextCom = CreateText(*canvas);
}

Ref<Text> SubtitleMixer::CreateText(Transform& parent)
{
    // This branch runs only for the track's own canvas, since OnPlay makes no label once there is
    // a background. The image is made before the label, so the text comes after it among the
    // siblings and is drawn over it.
    if (backgroundColor.a > 0) {
        RectTransform& background = Utils::CreateRect("backgroud", &parent);
        Utils::Stretch(background);
        bg = background.gameObject().AddComponent<Image>();
    }
    const Ref<Text> label = CreateSubtitleLabel(parent, typeEffect);
    if (typeEffect) AddTypewriter(*label, letterInterval, letterInterval);
    return label;
}

/// It runs before its clips, so a line that has just begun has no typing time yet.
void SubtitleMixer::PrepareFrame(Playable node, const FrameData&)
{
    if (subtitleCanvas && !isInputTrack) subtitleCanvas->overrideSorting = true;
    const bool isPressed = presses.AcceptAfterInterval(node.time());
    if (node.inputCount() == 0) return;

    Playable clip;
    int index = -1;
    for (const auto& input : Inputs<SubtitleBehaviour>(node)) {
        if (!(input.weight > 0)) continue;
        textColor.a = input.weight;
        clip = input.node;
        index = input.index;
    }
    const bool isOther = std::exchange(shownLine, index) != index;  // also when a line within it is over
    SubtitleBehaviour* const line = clip.Behaviour<SubtitleBehaviour>();
    // Must be asked before `rect` changes: the new rect may select the other label, and then the
    // old one has to be hidden.
    const Ref<Text> lastLabel = textComponent();
    if (!line) {
        if (bg) bg->SetColor(Color::Clear);
        return Hide(lastLabel);
    }

    rect = line->rect;
    const Ref<Text> label = textComponent();
    if (label != lastLabel) Hide(lastLabel);
    const auto typewriter = label ? label->gameObject().GetComponent<UITextTypeEffect>() : nullptr;
    if (label) ApplyStyle(*label, *line);
    // A clock at zero means that the clip has just begun or resumed; the flag covers a return to a
    // line whose clock has gone on. In other frames the label keeps its text and the typewriter is
    // merely moved along.
    if (line->stepTextTime <= 0 || isOther) {
        if (typewriter)
            typewriter->ShowText(ParseDialogue(cmdLua, line->text));
        else if (label)
            label->SetText(ParseDialogue(cmdLua, line->text));
    }
    if (line->stepTextTime <= 0) return;
    // The typewriter gets the whole time since the line began, not a step, so a line taken up
    // again in the middle reaches its place in the same frame.
    if (typewriter) typewriter->ProcessToTime(line->stepTextTime);
    // The press comes after the typing of this frame, so the line that it completes is seen in
    // full from the next frame on.
    if (isPressed && line->RequestJump(letterInterval)) JumpToClipEnd(clip);
}

// Undone by ApplyStyle, which sets the colour again and enables the label. On the input track the
// transparent colour alone hides it.
void SubtitleMixer::Hide(const Ref<Text>& label) const
{
    if (!label) return;
    label->SetColor(Color::Clear);
    if (!isInputTrack) label->SetEnabled(false);
}

void SubtitleMixer::ApplyStyle(Text& label, const SubtitleBehaviour& line) const
{
    label.SetLineSpacing(lineSpacing);
    label.SetFontSize(Mathx::ToInt(runtimeScale() * static_cast<float>(fontSize)));
    label.SetAlignment(alignment);
    label.SetColor(textColor);
    if (!isInputTrack) label.SetEnabled(true);
    // One side other than zero is enough for a frame. A line without a size over a background
    // becomes a band on the track's own canvas.
    if (rect.width != 0 || rect.height != 0)
        LayOutAsFrame(label, line.anchor);
    else
        LayOutAsBand(label, runtimeScale());

    if (bg) bg->SetColor(backgroundColor);
    if (auto* plain = dynamic_cast<TextPro*>(&label); plain && std::exchange(plain->m_Virtical, line.vertical) != line.vertical)
        plain->MarkVertices();
    if (const auto outline = label.gameObject().GetComponent<TextOutline>()) {
        // The outline contrasts with the text: white has brightness 1 and yellow 0.886, so both
        // get black, while pure red with 0.299 gets white. Its alpha is that of the text, so both
        // fade together.
        const bool isBright = 0.299f * textColor.r + 0.587f * textColor.g + 0.114f * textColor.b >= 0.6f;
        const float shade = isBright ? 0 : 1;
        outline->SetEffectColor({shade, shade, shade, textColor.a});
        outline->SetEffectDistance({1, -1});
    }
}

void SubtitleMixer::LayOutAsFrame(Text& label, TextAnchor anchor) const
{
    // The nine anchors run row by row. Value 6, the lower left, gives column 0 and row 2, hence
    // the point (0, 0); value 4 gives (0.5, 0.5).
    const int column = static_cast<int>(anchor) % 3, row = static_cast<int>(anchor) / 3;  // from the upper left
    const Vector2 point{static_cast<float>(column) / 2, 1 - static_cast<float>(row) / 2};
    RectTransform& frame = label.rectTransform();
    // With both anchors and the pivot on one point, the size delta is the size itself and the
    // position is the offset from that point of the parent.
    frame.SetAnchorMin(point);
    frame.SetAnchorMax(point);
    frame.SetPivot(point);
    frame.SetAnchoredPosition({rect.x, rect.y});
    frame.SetSizeDelta({rect.width, rect.height});
}

void SubtitleMixer::Describe(TypeBuilder<SubtitleMixer>& t)
{
    t.Name("Draxen.StoryTelling.SubtitleMixer").Base<PlayableBehaviour>();
    t.Saved("fontSize", &SubtitleMixer::fontSize);
    t.Saved("lineSpacing", &SubtitleMixer::lineSpacing);
    t.Saved("alignment", &SubtitleMixer::alignment);
    t.Saved("textColor", &SubtitleMixer::textColor);
    t.Saved("backgroundColor", &SubtitleMixer::backgroundColor);
    t.Saved("typeEffect", &SubtitleMixer::typeEffect);
    t.Saved("letterInterval", &SubtitleMixer::letterInterval);
}

using SubtitleClip = LineClip<"Draxen.StoryTelling.SubtitleClip", SubtitleBehaviour>;
using SubtitleTrack = SimpleTrack<"Draxen.StoryTelling.SubtitleTrack", SubtitleMixer>;
using InputSubtitleClip = LineClip<"Draxen.StoryTelling.InputSubtitleClip", InputSubtitleBehaviour>;
using InputSubtitleTrack = SimpleTrack<"Draxen.StoryTelling.InputSubtitleTrack", InputSubtitleMixer>;

static const Registered<SubtitleBehaviour, SubtitleMixer, SubtitleClip, SubtitleTrack, InputSubtitleBehaviour, InputSubtitleMixer,
                        InputSubtitleClip, InputSubtitleTrack>
    registered;

}
