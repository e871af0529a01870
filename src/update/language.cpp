#include "update/language.h"

namespace Draxen::Const
{

int Language::locale()
{
    return 1;
}

LanguageText::operator std::string_view() const
{
    return Language::locale() == 1 ? traditional : simplified;
}

}
