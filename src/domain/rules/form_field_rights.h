// Shows, hides, locks and unlocks the fields of a window as the role's rights on groups of fields say. Also small
// services of the same windows: how many records the filter leaves, pickers and names of places.
#pragma once
class Dataset;
struct TControl;
struct TEdit;
struct TForm;

// Bit n of a mask stands for the fields of group n. Controls get the Tag -1 when they may be edited, else 0; those with
// a Tag above 10000 are left alone. A picker with the Tag 50 follows the field that its name tells after two letters.
void ApplyFieldRightsToForm(Dataset& dataset, TForm& form, int readMask, int writeMask);

QString CountRecordsInFilter(bool showResult);  // of CurrentAgendaTable; "" = it failed, which was told

QString GetForeignCountryName(const QString& country);  // "" for the home country
QString GetForeignCountryNameEn(const QString& country);
QString GetDistrictByPostcode(const QString& postcode);
// Offer the places of the district, as long as the user does not ask for all.
void PickPostcode(const QString& district, TEdit& target);
struct TownTargets {
  TEdit& Code;
  TControl& Name;
};
void PickObec(const QString& town, const QString& district, const TownTargets& targets);
