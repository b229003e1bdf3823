// Conversions that only the applicants' program needs.
#pragma once

QString GetMimeTypeForFile(const QString& fileName);  // by its ending, as the service of thesis files expects it
QString IntToRoman(int number);                       // empty below 1
