#pragma once

#include "core/names.h"
#include "host/maths/values.h"

namespace Draxen
{

/// A rectangle's place in its parent, as templates store it.
struct SafePlacement {
    Vector2 anchoredPosition, anchorMin, anchorMax, pivot, sizeDelta;
    Vector2 safeOffset;  // on an iOS device with a notch
    bool enableIOSSafeArea = false;

    void ApplyTo(RectTransform& rect) const;
    bool operator==(const SafePlacement&) const = default;

protected:
    template <class Record>
    static void DescribeFields(TypeBuilder<Record>& t)
    {
        t.Saved("anchoredPosition", &Record::anchoredPosition);
        t.Saved("anchorMin", &Record::anchorMin);
        t.Saved("anchorMax", &Record::anchorMax);
        t.Saved("pivot", &Record::pivot);
        t.Saved("sizeDelta", &Record::sizeDelta);
        t.Saved("safeOffset", &Record::safeOffset);
        t.Saved("enableIOSSafeArea", &Record::enableIOSSafeArea);
    }
};

}
