/*
 * Looks up names of foreign countries and the district of a postcode, and opens the picker for
 * postcodes and towns narrowed to a district. The user may lift that restriction in the picker.
 */
#include "domain/codelists/places.h"

#include "domain/codelists/code_list_metadata.h"
#include "domain/codelists/code_list_picker.h"

static bool IsForeign(const QString& country) { return !country.isEmpty() && country != "203" && country != "999"; }

QString GetForeignCountryName(const QString& country) {
  return IsForeign(country) ? GetCodeName("ZEM", country) : QString();
}

QString GetForeignCountryNameEn(const QString& country) {
  return IsForeign(country) ? GetCodeNameEn("ZEM", country) : QString();
}

QString GetDistrictByPostcode(const QString& postcode) {
  bool whole = false;
  // Spaces around are ignored, but "110 00" is no number and gives nothing. Neither does "01234",
  // which shrinks to the four digits 1234.
  const QString code = QString::number(postcode.trimmed().toInt(&whole));
  return whole && code.size() == 5 ? GetCodeListColumn("PSC", code, "KROK") : QString();
}

// Other districts lie abroad, or are not known.
static Where OfDistrict(const QString& district) {
  // Compared as text, which suits codes of four digits. The empty condition offers all places. For
  // the capital, "3105" becomes "3100".
  if (district.isEmpty() || district >= "5000") return {};
  // One for the whole capital.
  return { "KROK = :KROK", { { "KROK", district.startsWith("31") ? "3100" : district } } };
}

void PickPostcode(const QString& district, TEdit& target) {
  CodeChoice choice{ .Table = "PSC", .Condition = OfDistrict(district), .AllowLiftRestriction = true };
  PickCodeIntoEdits(choice, { .CodeEdit = &target });
}

void PickObec(const QString& town, const QString& district, const TownTargets& targets) {
  // Only the first word is searched for: "Brno 2" looks for "Brno".
  CodeChoice choice{ .Table = "OBEC",
                     .Condition = OfDistrict(district),
                     .AllowLiftRestriction = true,
                     .NameFilter = town.trimmed().section(' ', 0, 0) };
  PickCodeIntoEdits(choice, { .CodeEdit = &targets.Code, .NameEdit = &targets.Name });
}
