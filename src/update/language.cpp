/*
 * Picks a text's spelling at conversion: traditional for locale 1, simplified for any other.
 */
#include "update/language.h"

#include "app/locale_setting.h"

namespace Draxen::Const
{

int Language::locale()
{
    return LocaleSetting::Instance().GetCurLocale();
}

LanguageText::operator std::string_view() const
{
    return Language::locale() == 1 ? traditional : simplified;
}

}
