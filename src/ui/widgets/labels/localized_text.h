#pragma once

#include "core/names.h"
#include "host/ui/text/text.h"

namespace Draxen
{

/// A text that translates what its template says, unless another text was set before it woke.
class LocalizedText : public Text
{
public:
    void SetText(std::string_view text) override;

protected:
    void Awake() override;

private:
    bool isAssigned = false;
};

}
