// Asks the accounting system's register of organisations for the name and the office of a payer. Its address and
// account are columns of PARINST.
#pragma once

// By the company number, or without one by the tax number. Adds the lines "nazev=", and for the registered office
// "ulice=", "cpori=", "psc=", "obec=" and "zem="; with neither number it empties them. Shows its failures.
void LookupOrganisationByIcoDic(const QString& ico, const QString& dic, QStringList& lines);
