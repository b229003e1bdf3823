// Names and choices of countries, districts, postcodes and towns.
#pragma once
struct TControl;
struct TEdit;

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
