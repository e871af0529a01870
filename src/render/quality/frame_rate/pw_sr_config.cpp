/*
 * Builds the super resolution command as JSON from the two switches and the picture's size, with
 * the field names that the `Describe` functions give.
 */
#include "render/quality/frame_rate/pw_sr_config.h"

#include "host/object/describe.h"
#include "host/object/json_fields.h"

namespace Draxen
{

std::string PWSRConfig::GetSRConfig(bool isFRCOn, bool isSROn, std::string_view packageName, int hsize, int vsize)
{
    // Conversion on and super resolution off gives "frc-sr-off", 196 and type 2. Without
    // conversion the command is 192, and the type follows `isSROn` as 1 or 0.
    SRItem item{.name = std::string(isFRCOn ? "frc-sr-" : "pt-sr-") + (isSROn ? "on" : "off"),
                .owner = std::string(packageName),
                .cmd = isFRCOn ? 196 : 192,
                .type = isFRCOn ? 2 : int{isSROn}};
    // A command that switches off leaves the sizes and the four values at 0.
    if (isSROn) {
        item.hsize = hsize, item.vsize = vsize;
        item.value1 = 7, item.value2 = 12, item.value3 = 7, item.value4 = 9;
    }
    PWSRConfig config{{item}};
    return JsonFields::Write(config).Write();
}

void SRItem::Describe(TypeBuilder<SRItem>& t)
{
    t.Name("Draxen.SRItem");
    t.Saved("name", &SRItem::name);
    t.Saved("owner", &SRItem::owner);
    t.Saved("cmd", &SRItem::cmd);
    t.Saved("type", &SRItem::type);
    t.Saved("hsize", &SRItem::hsize);
    t.Saved("vsize", &SRItem::vsize);
    t.Saved("value1", &SRItem::value1);
    t.Saved("value2", &SRItem::value2);
    t.Saved("value3", &SRItem::value3);
    t.Saved("value4", &SRItem::value4);
}

void PWSRConfig::Describe(TypeBuilder<PWSRConfig>& t)
{
    t.Name("Draxen.PWSRConfig");
    t.Saved("sr_config", &PWSRConfig::sr_config);
}

static const Registered<SRItem, PWSRConfig> registered;

}
