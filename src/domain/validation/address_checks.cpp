/*
 * Compares the parts of a Czech address in pairs, the smaller place against the larger, by looking
 * the smaller one up in its code list. A postcode from another district only raises a question,
 * but a town or town part that lies elsewhere is refused. The first pair that fails ends the
 * check.
 */
#include "domain/validation/address_checks.h"

#include "common/program_kind.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/validation/checked_item.h"

static const QString lineBreak = "\r\n";

bool CheckAddressCodes(const AddressCodes& address) {
  if (address.Country != "203" || (!WorksOnStudies() && !(WorksOnApplications() && address.OfApplicant))) return true;
  const auto code = [](TControl* control) { return control ? EnteredText(*control) : QString(); };
  // Does the code list put the smaller place into the larger one?
  const auto agree = [&](const char* table, const char* column, TControl* smaller, TControl* larger) {
    // An absent control gives an empty code, and a pair with an empty code counts as agreeing, so
    // unfilled parts block nothing.
    return code(smaller).isEmpty() || code(larger).isEmpty() ||
           GetCodeListColumn(table, code(smaller), column) == code(larger);
  };
  const auto differ = [](const QString& a, const QString& b) {
    return "Položky \"" + a + "\" a \"" + b + "\" se dle číselníku neshodují.";
  };
  if (!agree("PSC", "KROK", address.Postcode, address.District) &&
      !Ask({ *address.District }, differ(address.PostcodeLabel, address.DistrictLabel) + lineBreak + "Je to v pořádku"))
    return false;
  const QString mend = " Opravte jednu z těchto položek.";
  if (!agree("OBEC", "KROK", address.Town, address.District))
    return Refuse({ *address.District }, differ(address.DistrictLabel, address.TownLabel) + mend);
  if (agree("COBEC", "OBEC", address.TownPart, address.Town)) return true;
  return Refuse({ *address.TownPart },
                differ(address.TownLabel, address.TownPartLabel) + mend + lineBreak + "Část obce nemusí být vyplněná");
}
