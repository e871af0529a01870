/*
 * Draws and reads QR codes with ZXing. The library has the top row first and the callers the
 * bottom row, so `Draw` walks the matrix from its last row up and `Read` hands over the pixels
 * with a negative row length. An impossible size throws in `Draw` but only gives no result in
 * `Read`.
 */
#include "host/codecs/qr_code.h"

#include "host/maths/values.h"

// Must stand before the ZXing headers, where it chooses the interface with UTF-8 in `std::string`.
#define ZX_USE_UTF8 1
#include <BarcodeFormat.h>
#include <BitMatrix.h>
#include <CharacterSet.h>
#include <MultiFormatWriter.h>
#include <ReadBarcode.h>

namespace host
{

std::vector<Color32> QrCode::Draw(std::string_view text, int width, int height, int margin)
{
    constexpr int LargestSide = 4096;
    if (std::min(width, height) < 1 || std::max(width, height) > LargestSide)
        throw std::invalid_argument("a code can't have the size " + std::to_string(width) + " x " + std::to_string(height));
    ZXing::MultiFormatWriter writer(ZXing::BarcodeFormat::QRCode);
    writer.setEncoding(ZXing::CharacterSet::UTF8).setMargin(margin);
    const ZXing::BitMatrix dark = writer.encode(std::string(text), width, height);
    // The writer makes the matrix larger when the modules don't fit, and callers count on exactly
    // `width * height` pixels.
    if (dark.width() != width || dark.height() != height) throw std::invalid_argument("the text needs a larger picture");

    std::vector<Color32> pixels;
    pixels.reserve(static_cast<size_t>(dark.width()) * static_cast<size_t>(dark.height()));
    for (int y = dark.height() - 1; y >= 0; --y) {
        for (int x = 0; x < dark.width(); ++x) {
            const uint8_t light = dark.get(x, y) ? 0 : 255;
            pixels.emplace_back(light, light, light);
        }
    }
    return pixels;
}

std::optional<std::string> QrCode::Read(std::span<const Color32> pixels, int width, int height)
{
    if (width <= 0 || height <= 0 || pixels.size() < static_cast<size_t>(width) * static_cast<size_t>(height))
        return std::nullopt;
    const int rowBytes = width * static_cast<int>(sizeof(Color32));
    // The last row in memory is the top of the picture: at 100 x 50 it begins at pixel 4900, and
    // the library steps back from there.
    const auto* topRow = reinterpret_cast<const uint8_t*>(pixels.data() + static_cast<ptrdiff_t>(width) * (height - 1));
    const ZXing::ImageView picture(topRow, width, height, ZXing::ImageFormat::RGBX, -rowBytes);
    const ZXing::Result result = ZXing::ReadBarcode(picture, ZXing::DecodeHints().setFormats(ZXing::BarcodeFormat::QRCode));
    if (!result.isValid()) return std::nullopt;
    return result.text();
}

}
