/*
 * Draws QR codes into images and looks for them in still pictures or in the camera's feed.
 * StartScan and StartPhotograph share one feed and one target image through ShowFeed, and
 * isScanning tells the two uses apart. CommonUpdate has to run regularly: it makes the scan
 * attempts, and it stops the camera once the target image is gone. A text that is found goes to
 * onScanned, whether it came from a picture or from the camera.
 */
#include "net/pictures/qr_code_manager.h"

#include "app/app_facade.h"
#include "app/game_manager.h"
#include "host/codecs/qr_code.h"
#include "host/device/camera_feed.h"
#include "host/object/describe.h"
#include "host/ui/image.h"
#include "net/pictures/pictures.h"
#include "platform/device/user_permission_manager.h"

namespace Draxen::Manager
{

namespace
{

constexpr int Margin = 2;             // modules
constexpr int FeedSide = 600;         // pixels, for scanning
constexpr int PreviewRate = 20;       // frames a second
constexpr double ScanDuration = 0.2;  // seconds between two attempts

}

void QRCodeManager::DrawQRCode(RawImage& image, std::string_view targetText)
{
    const Rect rect = image.rectTransform().rect();
    const int width = Mathx::ToInt(rect.width), height = Mathx::ToInt(rect.height);
    CheckSides(width, height);
    const std::vector<Color32> pixels = QrCode::Draw(targetText, width, height, Margin);
    const Ref<Texture2D> texture = New<Texture2D>(width, height);
    texture->SetPixels32(pixels);
    texture->Apply();
    image.SetTexture(texture.Get());
    image.SetUvRect({0, 0, 1, 1});  // a scan may have shown its middle there
    // An image that shows no feed is finished here. For the one that does, the turn made for the
    // camera is undone, and the next CommonUpdate finds no target and stops the feed.
    if (targetImage != &image) return;
    image.transform().SetLocalEulerAngles(Vector3::Zero);
    targetImage = nullptr;  // so the camera goes off
}

bool QRCodeManager::ScanTexture(Texture2D* texture)
{
    if (!texture) return false;
    // The pixels are taken out at once, because a readable copy lasts no longer than the frame. It
    // has the size of the original, so the sides of the original can be used below.
    const std::vector<Color32> pixels = Pictures::Readable(*texture)->GetPixels32();
    const auto text = pixels.empty() ? std::nullopt : QrCode::Read(pixels, texture->width(), texture->height());
    if (text) onScanned(*text);
    return text.has_value();
}

// Prefers a camera that faces the wanted way, but takes the first of the list when none does: on a
// device with a rear camera alone, asking for the front one gives the rear one.
std::string QRCodeManager::GetDeviceName(bool frontFacing)
{
    if (!AppFacade::userPermissionManager->CheckAndRequestPermission(UserPermissionManager::PermissionKey::Camera)) return {};
    const auto& devices = CameraFeed::devices;
    if (!CameraFeed::isAuthorised || devices.empty()) return {};
    const auto found = std::ranges::find(devices, frontFacing, &CameraFeed::Device::isFrontFacing);
    return (found != devices.end() ? *found : devices.front()).name;
}

bool QRCodeManager::StartScan(RawImage& image)
{
    const std::string device = GetDeviceName(false);
    // Nothing has been changed yet, so a failed start leaves a running feed as it is.
    if (device.empty()) return false;
    isScanning = true;
    lastScanTimestamp = 0;  // the server may have set the clock back since
    ShowFeed(image, device, FeedSide, FeedSide, 0);
    // Must follow ShowFeed, which sets the target image and the feed that this reads.
    AdjustTargetImageWithWebCamTexture();
    return true;
}

bool QRCodeManager::StartPhotograph(RawImage& image, int width, int height, bool frontFacing)
{
    const std::string device = GetDeviceName(frontFacing);
    if (device.empty()) return false;
    // Ends a running scan, or CommonUpdate would go on searching the preview for codes and
    // cropping it.
    isScanning = false;
    ShowFeed(image, device, width, height, PreviewRate);
    image.SetUvRect({0, 0, 1, 1});
    // The half turn about the vertical axis mirrors the front camera's picture, as people expect
    // to see themselves. The last angle turns back the rotation that the feed reports.
    image.transform().SetLocalEulerAngles({0, frontFacing ? 180.0f : 0, -static_cast<float>(webCamTexture->rotationAngle())});
    return true;
}

/// One feed serves both uses, so each sets its camera and size again.
void QRCodeManager::ShowFeed(RawImage& image, const std::string& device, int width, int height, int rate)
{
    if (!webCamTexture) webCamTexture = New<CameraFeed>(device, width, height, rate);
    // The feed may still be running for the other use. It is stopped before its settings change,
    // and Play below starts it with the new ones.
    StopPhotograph();
    webCamTexture->deviceName = device;
    webCamTexture->requestedWidth = width;
    webCamTexture->requestedHeight = height;
    webCamTexture->requestedRate = rate;
    image.SetTexture(webCamTexture.Get());
    webCamTexture->Play();
    targetImage = &image;
}

void QRCodeManager::StopScan()
{
    StopPhotograph();
    isScanning = false;
}

// Leaves isScanning and the target image alone, so ShowFeed can use it in the middle of a start
// without undoing what StartScan has set.
void QRCodeManager::StopPhotograph()
{
    if (webCamTexture && webCamTexture->isPlaying()) webCamTexture->Stop();
}

/// Shows the middle of the square feed the right way up, so that it fills the image without distortion.
void QRCodeManager::AdjustTargetImageWithWebCamTexture()
{
    if (!webCamTexture || !targetImage) return;
    const Rect rect = targetImage->rectTransform().rect();
    // An image of 300 x 200 has an aspect of 1.5: it shows the full width and 1 / 1.5 = 0.667 of
    // the height, from 0.167 to 0.833. When the feed is upside down the height becomes -0.667 and
    // starts at 0.833, which flips the picture.
    const float aspect = rect.width / rect.height, width = std::min(1.0f, aspect);
    const float height = std::min(1.0f, 1 / aspect) * (webCamTexture->isUpsideDown() ? -1 : 1);
    targetImage->SetUvRect({0.5f - 0.5f * width, 0.5f - 0.5f * height, width, height});
    targetImage->transform().SetLocalEulerAngles({0, 0, -static_cast<float>(webCamTexture->rotationAngle())});
}

void QRCodeManager::CommonUpdate()
{
    if (!targetImage) StopScan();  // its panel has closed: the camera must not stay on
    if (!isScanning || !AppFacade::gameManager) return;
    const double now = GameManager::GameTime();
    if (now - lastScanTimestamp <= ScanDuration) return;
    lastScanTimestamp = now;
    // Repeated before each attempt, since the feed's rotation may change while the phone is being
    // turned.
    AdjustTargetImageWithWebCamTexture();
    Scan();
}

void QRCodeManager::Scan()
{
    if (!webCamTexture || !webCamTexture->isPlaying()) return;
    const std::vector<Color32> pixels = webCamTexture->GetPixels32();
    const auto text = QrCode::Read(pixels, webCamTexture->width(), webCamTexture->height());
    if (!text) return;
    // Comes before the callback: afterwards it would stop the scan that the callback may have
    // begun.
    StopScan();
    onScanned(*text);  // may start the next scan
}

void QRCodeManager::Destroy()
{
    StopScan();
    onScanned = nullptr;  // a function of the scripts, which end with the managers
    // The exchange empties the member first, so the checks for a null feed hold if anything is
    // called after this.
    DestroyLater(std::exchange(webCamTexture, nullptr).Get());
}

void QRCodeManager::Describe(TypeBuilder<QRCodeManager>& t)
{
    t.Name("Draxen.Manager.QRCodeManager").Base<DZ::Core::BaseManager>();
    t.Field<Access::Write>("onScanned", &QRCodeManager::onScanned);
    t.Method("DrawQRCode", &QRCodeManager::DrawQRCode);
    t.Method("ScanTexture", &QRCodeManager::ScanTexture);
}

static const Registered<QRCodeManager> registered;

}
