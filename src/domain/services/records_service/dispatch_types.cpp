/*
 * Translates between the number, the code and the Czech text of a way of dispatch, in both
 * directions over one constant table.
 */
#include "domain/services/records_service/dispatch_types.h"

namespace {

struct DispatchType {
  int Number;
  const char* Code;
  const char* Text;
};

// Both lookups stop at the first match, so numbers and codes have to be unique. A code with a
// second letter D must begin with the letter of its plain type, as PD (7) does with P (2), because
// the base code is cut from it.
constexpr DispatchType kTypes[] = {
  { -1, "A", "automatická volba typu vypravení" },
  { 1, "D", "datová schránka" },
  { 2, "P", "česká pošta do vlastních rukou" },
  { 3, "S", "pomocí Tevoru" },
  { 4, "O", "osobní předání" },
  { 5, "R", "česká pošta doporučeně s dodejkou" },
  { 6, "K", "kurýr" },
  { 7, "PD", "vypravení poštou, datová schránka má přednost" },
  { 8, "KD", "vypravení kurýrem, datová schránka má přednost" },
  { 9, "RD", "vypravení poštou s dodejkou, datová schránka má přednost" },
  { 10, "U", "na úřední desku" },
  { 11, "V", "česká pošta do vlastních rukou (nevracet)" },
  { 12, "L", "česká pošta do vlastních rukou (nevracet; uložit jen 10 dní)" },
  { 13, "C", "česká pošta doporučeně" },
  { 14, "CD", "vypravení poštou doporučeně, datová schránka má přednost" },
  { 15, "M", "e-mailem pomocí ESS" },
  { 16, "Z", "česká pošta s konverzí" },
  { 17, "ZD", "česká pošta s konverzí, datová schránka má přednost" },
};

}  // namespace

QString GetTypVypraveni(int number, DispatchForm form) {
  for (const DispatchType& type : kTypes) {
    if (type.Number != number) continue;
    const QString code = type.Code;
    if (form == DispatchForm::Text) return code + " - " + type.Text;
    // For 9 the code "RD" is cut to "R", which FindTypVypraveni turns into 5, the same way without
    // the data box.
    return form == DispatchForm::BaseCode ? code.left(1) : code;
  }
  return {};
}

int FindTypVypraveni(const QString& code) {
  for (const DispatchType& type : kTypes) {
    // The test of the number passes over the automatic entry, which would otherwise return -1.
    // Case matters: "pd" is not found.
    if (type.Number > 0 && code == type.Code) return type.Number;
  }
  return 0;
}
