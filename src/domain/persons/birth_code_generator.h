// Substitute birth codes for foreigners: the date as in a birth number, the number of the school, a letter, and a
// digit.
#pragma once

// The ninth character is a digit, and not the letter of a substitute code.
inline bool IsRealBirthNumber(const QString& number) { return number.size() >= 9 && number[8].isDigit(); }

// A code that nobody has or had, for the date with which the number begins. When the letters of one case are used up
// the user is asked for the other one; none: he declined. Throws when the used codes cannot be read.
std::optional<QString> GenerateBirthCode(const QString& birthNumber);
