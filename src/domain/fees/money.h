// Amounts of fees and payments. They are counted in whole hundredths, so that parts always add up to their whole.
#pragma once

class Dataset;
using Money = qint64;

QVariant SqlMoney(Money amount);        // as the value of a bind
Money MoneyOf(const QVariant& number);  // of a value that a statement gave; 0 for NULL
QString MoneyText(Money amount);        // "500" and "500,5": the shortest form, with the workstation's separator
QString MoneyTextFixed(Money amount);   // "12 500,00"
void AddCalculatedAmount(Dataset& rows, const QString& column);  // windows show it like the stored ones
Money Converted(Money amount, double rate);
// Reads "1 250,50" and "1250.5". Anything else gives none: an empty text, and fractions of a hundredth, too.
std::optional<Money> ReadMoney(const QString& text);
