#pragma once

/// An RSA key that signs nothing but what tests make.
inline constexpr char TestRsaKey[] =
    "<RSAKeyValue><Modulus>vr6dBDxg+/wo97jLvjU1fQhM9sZSiHW8ia+Lmtz8yCksGMQ8t9nXUDYy5iz07WGsoiAHPfSLHKJn1t"
    "TWfoGP3hq6eXQRgZ0ah22BhzdOfSgjF/dccC8QgYsfHXQcqqWwxE34y1uGlSKv5uy01QNNBlN9NwOLfjrXhSZPZepgP6k=</Modu"
    "lus><Exponent>AQAB</Exponent><P>5eLLJSmWnjDiUs72h3k/lyAgwBCnUNBL8BAVcWHbI0gPzg9e5oRqJE3ZdYO/vQC4I2hE"
    "Dg8s44zpDyaiE7LM2w==</P><Q>1GmRnuPoXrYPFrXEmkDmT3PUn2QsqBKEjcx9LJ/xC7rT+HMBFGg1cJvZfGg1sP5qnUMYxDGoc"
    "PcoTHyWesnKyw==</Q><DP>wyRR7anwATjd5g1pmHaEVHUhV+jLHv6yd4YvrZ+zta9mOzUxCd09fLPY9Lhx+q6xoNzRaF3ZbRAgh"
    "ov06WPOIQ==</DP><DQ>poMHa6Y/r5dKpsPhFgcQRHKJ2FVgCHVTwhDug3/yJv7TUi1dSFEUq20RBcxvYoteql9B1/MRl1S5G5SD"
    "JkhwFw==</DQ><InverseQ>c/73HlzQ39NPwHA+Dd6A31396vJYCkqsbKesxVRuQ9jczL1AXHYV1HdqVFkiitcDQRJXZvrHsyULg"
    "8vVO9NM1Q==</InverseQ><D>dLscRlpZE/zmaWurLFVNzZ3F1APcwGwlHLHUosp43FnuBZ4adn0XOpxgm+KJZbivuGwXYoAEnlp"
    "5Z8zLE5JgowJUgLPrUFwQFc+M5qySIrAZU5dZA41YexDdVy/eM6S3lj/wZZgxwEeqM2dXhRTPHOVeDcS6pxCFo8g1hHDGqq0=</D"
    "></RSAKeyValue>";
