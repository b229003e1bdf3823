// Lists of document codes as menus carry them ("ROZH,POZVZAP"), and the words for dispatch codes.
#pragma once

QStringList DocumentCodes(const QString& codes);                  // in capitals, without empty ones
QString QuoteList(const QString& codes);                          // as literals of Oracle SQL, for IN
bool ListHasAnyCode(const QString& codes, const QString& stars);  // stars: "*VYZVY*VYZVYZ*"
QString DispatchTypeLabel(const QString& code);
