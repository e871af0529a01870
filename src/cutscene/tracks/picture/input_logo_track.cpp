// A card with a name and a title that follows a character on the screen.

#include "camera/screen_places.h"
#include "core/text.h"
#include "cutscene/story_utils.h"
#include "cutscene/tracks/track_frame.h"
#include "host/assets/instantiate.h"
#include "host/render/camera.h"
#include "host/scene/time.h"
#include "host/ui/canvas.h"
#include "ui/widgets/labels/text_pro.h"

namespace Draxen::StoryTelling
{

/// On the card's root. It shows once, and hides itself when its time is over.
class InputLogoSetting : public Component
{
public:
    Ref<TextPro> nameText, titleText;
    bool isShow = false;
    double showTime = 0;  // the game time at which it hides, or `Spent`

    // Has to come before `SetNameTitleColor`, which colours only the lines that are switched on
    // here.
    void SetNameTitle(std::string_view name, std::string_view title) const
    {
        SetLine(nameText, name);
        SetLine(titleText, title);
    }

    void SetNameTitleColor(const Color& nameColor, const Color& titleColor) const
    {
        if (nameText && nameText->gameObject().activeSelf()) nameText->SetColor(nameColor);
        if (titleText && titleText->gameObject().activeSelf()) titleText->SetColor(titleColor);
    }

    void StartShow(float duration)
    {
        // `InputLogoBehaviour` calls again whenever it finds the card off, so this is what keeps a
        // spent card from coming back.
        if (showTime == Spent) return;
        isShow = true;
        gameObject().SetActive(true);
        // With a duration of 3 at game time 10, the card hides in the first `Update` from 13.02
        // on.
        showTime = Time::time + duration + 0.02f;
    }

    static void Describe(TypeBuilder<InputLogoSetting>& t)
    {
        t.Name("Draxen.StoryTelling.InputLogoSetting").Base<Component>();
        t.Saved("nameText", &InputLogoSetting::nameText);
        t.Saved("titleText", &InputLogoSetting::titleText);
        t.Saved("isShow", &InputLogoSetting::isShow);
        t.Saved("showTime", &InputLogoSetting::showTime);
    }

protected:
    void Update() override
    {
        // `isShow` is needed beside the time: a card not shown yet has `showTime` 0 and would
        // otherwise be spent at once.
        if (!isShow || showTime > Time::time) return;
        isShow = false;
        gameObject().SetActive(false);
        showTime = Spent;
    }

private:
    static constexpr float Spent = -1;

    static void SetLine(const Ref<TextPro>& line, std::string_view text)
    {
        if (!line) return;
        // A line of blanks is switched off, though it still gets its text.
        line->gameObject().SetActive(!Trim(text).empty());
        line->SetText(text);
    }
};

class InputLogoBehaviour : public PlayableBehaviour, public IRequireEnv
{
public:
    Vector3 offset;      // from the target, on the canvas
    float showTime = 0;  // seconds
    std::string nameStr, titleStr;
    Color nameColor{0, 0, 0, 0}, titleColor{0, 0, 0, 0};

    // Not saved here but filled in by the clip, as is `target`.
    Ref<GameObject> logoTemplate;
    ExposedRef target;
    Ref<Transform> targetObject;

    void OnGraphStart(Playable) override
    {
        // A start while the card is still there makes no second one.
        if (!logoTemplate || logoInstance) return;
        pictureCanvas = Utils::CreateSubCanvas(env, "CutsceneLogo", 0);
        logoInstance = Instantiate(logoTemplate.Get());
        Transform& place = logoInstance->transform();
        place.SetParent(&pictureCanvas->transform());
        place.SetLocalPosition(offset);
        place.SetLocalRotation(Quaternion::Identity);
        place.SetLocalScale(Vector3::One);

        inputLogoSetting = logoInstance->GetComponent<InputLogoSetting>();
        if (inputLogoSetting) {
            inputLogoSetting->SetNameTitle(nameStr, titleStr);
            inputLogoSetting->SetNameTitleColor(nameColor, titleColor);
        }
        // The card waits switched off until `ProcessFrame` has both a target and a camera.
        logoInstance->SetActive(false);
    }

    void ProcessFrame(Playable node, const FrameData&, Object*) override
    {
        if (!logoInstance) return;
        const Ref<Camera> camera = Camera::Main();
        // Without a target or a camera the card goes off. If its time wasn't spent, it starts
        // again with the full duration once both are back.
        if (!Find(targetObject, target, node.graph()) || !camera) return logoInstance->SetActive(false);

        // Only `StartShow` switches the card on, so a template without an `InputLogoSetting` stays
        // hidden.
        if (!logoInstance->activeSelf() && inputLogoSetting) inputLogoSetting->StartShow(showTime);
        const Vector3 pixel = ScreenPlaces::FromWorld(*camera, targetObject->position());
        // Behind the camera the canvas is scaled to zero and the card left on, because a card
        // switched off would be started afresh by the check above.
        pictureCanvas->transform().SetLocalScale(pixel.z < 0 ? Vector3::Zero : Vector3::One);  // unseen, its time runs on
        // Pixels become canvas units before the offset is added: pixel 960 at scale factor 1.5
        // with offset 20 gives 640 + 20 = 660.
        const Vector2 place = pixel.XY() / pictureCanvas->GetComponent<Canvas>()->scaleFactor() + offset.XY();
        if (RectTransform* uiElement = logoInstance->rectTransform()) uiElement->SetAnchoredPosition(place);
    }

    void OnGraphStop(Playable) override
    {
        // The card goes before the canvas that is its parent.
        DestroyNow(logoInstance.Get());
        Utils::DeleteEngineObject(std::exchange(pictureCanvas, nullptr).Get());
    }

    static void Describe(TypeBuilder<InputLogoBehaviour>& t)
    {
        t.Name("Draxen.StoryTelling.InputLogoBehaviour").Base<PlayableBehaviour>();
        t.Saved("offset", &InputLogoBehaviour::offset);
        t.Saved("showTime", &InputLogoBehaviour::showTime);
        t.Saved("nameStr", &InputLogoBehaviour::nameStr);
        t.Saved("titleStr", &InputLogoBehaviour::titleStr);
        t.Saved("nameColor", &InputLogoBehaviour::nameColor);
        t.Saved("titleColor", &InputLogoBehaviour::titleColor);
    }

private:
    Ref<GameObject> pictureCanvas, logoInstance;
    Ref<InputLogoSetting> inputLogoSetting;
};

class InputLogoClip : public ClipOf<InputLogoBehaviour>
{
public:
    ExposedRef target;
    Ref<GameObject> logoTemplate;
    int topLogoIndex = 0;  // which of the names that the scripts set is this one's

    static void Describe(TypeBuilder<InputLogoClip>& t)
    {
        t.Name("Draxen.StoryTelling.InputLogoClip").Base<TimelineClipAsset>();
        t.Saved("target", &InputLogoClip::target);
        t.Saved("logoTemplate", &InputLogoClip::logoTemplate);
        t.Saved("topLogoIndex", &InputLogoClip::topLogoIndex);
        // Holds the texts, colours, offset and show time, which the behaviour's own `Describe`
        // lists.
        t.Saved("template", &InputLogoClip::prototype);
    }

protected:
    // Adds the two values that are saved on the clip and not in its `prototype`. `topLogoIndex`
    // isn't passed on.
    void Fill(InputLogoBehaviour& behaviour, PlayableGraph) override
    {
        behaviour.target = target;
        behaviour.logoTemplate = logoTemplate;
    }
};

using InputLogoTrack = SimpleTrack<"Draxen.StoryTelling.InputLogoTrack">;

static const Registered<InputLogoSetting, InputLogoBehaviour, InputLogoClip, InputLogoTrack> registered;

}
