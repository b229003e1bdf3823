// Letters without their accents, for searches and for files whose code page lacks the letter.
#pragma once

char32_t WithoutAccent(char32_t letter);  // within ASCII; "?" when it is no Latin letter and no common sign
