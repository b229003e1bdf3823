// Numbers as the database shows them: at most 15 digits, without an exponent and without needless zeros.
// The connection fills answers with them, the functions of the dialect build texts with them.
#pragma once

constexpr int NumberTextSize = 400;  // room that WriteNumber may need

int WriteNumber(double value, char* to);        // "0.5", "-12", "1000000"; gives the length
int WriteOracleNumber(double value, char* to);  // the same as text within the database: ".5", "-.5"
QByteArray NumberText(double value);
double RoundToDecimal(double value);        // to 15 digits: takes away the remainders of binary arithmetic
bool LosesDigits(std::string_view number);  // its whole part has more significant digits than a double keeps
