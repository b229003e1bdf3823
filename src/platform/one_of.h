// Many codes are told apart by their first letter alone. Stored routines, rules and windows all ask this way.
#pragma once

// IsOneOf(state, "AZ") is true when the code begins with one of the letters, and false for an empty code.
// The letters are no QString, so that swapped arguments do not compile.
inline bool IsOneOf(QChar code, const char* letters) { return !code.isNull() && QLatin1String(letters).contains(code); }
inline bool IsOneOf(const QString& code, const char* letters) { return !code.isEmpty() && IsOneOf(code[0], letters); }
