#pragma once

#include "app/base_manager.h"

#include <string>

namespace Draxen::Manager
{

/// Draws QR codes into images, and reads them from pictures and from the phone's camera.
class QRCodeManager : public DZ::Core::BaseManager
{
public:
    static constexpr float QR_UPDATE_INTERVAL = 0.1f;

    Callback<void(const std::string&)> onScanned;

    void CommonUpdate() override;
    void Destroy() override;

    void DrawQRCode(RawImage& targetImage, std::string_view targetText);  // on a new texture, which the caller owns
    bool ScanTexture(Texture2D* texture);

    // Without the permission these ask for it and return false: start again once it is granted.
    bool StartScan(RawImage& targetImage);  // until a code is found
    bool StartPhotograph(RawImage& targetImage, int width, int height, bool frontFacing);
    void StopScan();
    void StopPhotograph();

    static void Describe(TypeBuilder<QRCodeManager>& t);

private:
    static std::string GetDeviceName(bool frontFacing);  // empty when no camera may be used
    void ShowFeed(RawImage& image, const std::string& device, int width, int height, int rate);
    void AdjustTargetImageWithWebCamTexture();
    void Scan();

    Ref<CameraFeed> webCamTexture;
    Ref<RawImage> targetImage;
    bool isScanning = false;
    double lastScanTimestamp = 0;  // the server's game time
};

}
