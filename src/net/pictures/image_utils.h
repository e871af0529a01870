#pragma once

#include "core/names.h"
#include "core/singleton.h"
#include "host/scene/routine.h"

namespace Draxen
{

/// A picture for one tab of the scripts' welfare window.
struct WelfareImageInfo : Shared {
    Ref<Texture> tex;
    std::string tabId;

    static void Describe(TypeBuilder<WelfareImageInfo>& t);
};

/// Downloads pictures for the scripts, which then own them.
class ImageUtils : public Utility::Singleton<ImageUtils>
{
public:
    static ImageUtils& instance() { return Instance(); }

    void GetImageByURL(std::string_view url, std::string_view tabId);

    static void Describe(TypeBuilder<ImageUtils>& t);

private:
    Routine GetImage(std::string url, std::string tabId);
};

}
