/*
 * Collects wishes for another size or orientation and carries them out together once a frame. The
 * setters only fill two optionals, where a later wish replaces an earlier one; a hook at the input
 * point applies them and raises `changed` once. Until then the size and `orientation` keep their
 * old values.
 */
#include "host/device/screen_info.h"

#include "host/device/log.h"
#include "host/object/describe.h"
#include "host/scene/frame_loop.h"

#include <optional>

namespace host
{

namespace
{

ScreenOrientation current = ScreenOrientation::LandscapeLeft;
std::optional<ScreenOrientation> wantedOrientation;
std::optional<ScreenInfo::Resolution> wantedSize;
bool isTurned = false;  // from a wide picture to an upright one, so the way back is open

bool IsUpright(ScreenOrientation orientation)
{
    return orientation == ScreenOrientation::Portrait || orientation == ScreenOrientation::PortraitUpsideDown;
}

/// The present one if it is allowed, as nobody turns the device here.
ScreenOrientation Automatic()
{
    const std::pair<ScreenOrientation, bool> allowed[] = {
        {ScreenOrientation::Portrait, ScreenInfo::toPortrait},
        {ScreenOrientation::PortraitUpsideDown, ScreenInfo::toPortraitUpsideDown},
        {ScreenOrientation::LandscapeLeft, ScreenInfo::toLandscapeLeft},
        {ScreenOrientation::LandscapeRight, ScreenInfo::toLandscapeRight}};
    ScreenOrientation first = current;
    for (const auto& [orientation, isAllowed] : allowed) {
        if (!isAllowed) continue;
        if (orientation == current) return current;
        // `first` still equals `current` as long as nothing was found, for the present one would
        // have returned above. With nothing allowed the present one stays.
        if (first == current) first = orientation;
    }
    return first;
}

void ApplyChanges()
{
    if (!wantedSize && !wantedOrientation) return;
    // The size comes first, so that a turn asked for in the same frame acts on the new one: 1280 x
    // 720 with Portrait gives 720 x 1280.
    if (wantedSize) {
        ScreenInfo::width = wantedSize->width, ScreenInfo::height = wantedSize->height;
        isTurned = isTurned && ScreenInfo::width <= ScreenInfo::height;
    }
    if (wantedOrientation) {
        const ScreenOrientation next = *wantedOrientation == ScreenOrientation::AutoRotation ? Automatic() : *wantedOrientation;
        const bool isWide = ScreenInfo::width > ScreenInfo::height;
        // Only a turned picture is turned back: 1920 x 1080 goes to 1080 x 1920 in Portrait and
        // returns in landscape, while 1080 x 1920 set by size on an unturned screen stays so.
        const bool turns = IsUpright(next) ? isWide : isTurned && !isWide;
        if (turns) std::swap(ScreenInfo::width, ScreenInfo::height), isTurned = isWide;
        current = next;
    }
    // Cleared before the event, so that what a listener asks for is kept for the next frame.
    wantedSize.reset();
    wantedOrientation.reset();
    ScreenInfo::changed.Raise();
}

constexpr int Order = -90;  // after the input has been latched
const int screenHook = FrameLoop::AddHook(FramePoint::Input, Order, &ApplyChanges);

}

void ScreenInfo::SetResolution(int width, int height, bool fullScreen)
{
    constexpr int LargestSide = 16384;
    if (std::min(width, height) < 1 || std::max(width, height) > LargestSide) {
        Log::Write(LogType::Error, "The screen can't have the size " + std::to_string(width) + " x " + std::to_string(height));
        return;
    }
    wantedSize = {width, height};
    isFullScreen = fullScreen;
}

ScreenOrientation ScreenInfo::orientation()
{
    return current;
}

void ScreenInfo::SetOrientation(ScreenOrientation orientation)
{
    if (ignoredTurns > 0)
        --ignoredTurns;
    else
        wantedOrientation = orientation;
}

Rect ScreenInfo::safeArea()
{
    Rect area{0, 0, static_cast<float>(width), static_cast<float>(height)};
    if (IsUpright(current))
        area.height -= notch;
    else
        area.width -= notch;
    // y counts from the bottom, so in Portrait and LandscapeRight the cut at the far edge is
    // enough; here the area must also move. A notch of 80 on a width of 1920 gives x 80 and width
    // 1840.
    if (current == ScreenOrientation::LandscapeLeft) area.x = notch;
    if (current == ScreenOrientation::PortraitUpsideDown) area.y = notch;
    return area;
}

void ScreenInfo::Describe(TypeBuilder<ScreenInfo>& t)
{
    t.Name("Host.Screen");
    t.Field<Access::Read>("width", &ScreenInfo::width);
    t.Field<Access::Read>("height", &ScreenInfo::height);
    t.Field<Access::Read>("dpi", &ScreenInfo::dpi);
    t.Field("sleepTimeout", &ScreenInfo::sleepTimeout);
    t.Property("safeArea", &ScreenInfo::safeArea, nullptr);
    t.Property("orientation", &ScreenInfo::orientation, &ScreenInfo::SetOrientation);
    t.Method("SetResolution", &ScreenInfo::SetResolution);
    t.Constant("NeverSleep", NeverSleep);
    t.Constant("SystemSetting", SystemSleep);
}

static const Registered<ScreenInfo> registered;

}
