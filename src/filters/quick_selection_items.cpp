/*
 * Turns the current row of a dataset into a filter item. A column that the dataset lacks reads as
 * empty text, so queries with fewer columns can be used too.
 */
#include "filters/quick_selection_items.h"

TPolozka_Row NaplnRadek(Dataset& ff) {
  const auto text = [&](const char* column) {
    const Field* field = ff.FindField(column);
    return field ? field->Text() : QString();
  };
  TPolozka_Row item;
  item.druh = "Z";
  item.typ = text("TYP");
  item.DTyp = text("DTYP").toUpper();
  item.DPodTyp = text("T");
  // Type F takes its heading as the text of the condition; rozsah, ciselnik and varianty keep
  // their defaults.
  if (item.typ == "F") {
    item.ikona = "1";
    item.PodminkyText = text("NADPIS");
  } else {
    item.ikona = item.DTyp == "I" || item.DTyp == "D" ? item.DTyp : QString("A");
    item.rozsah = text("SHOWAL") == "T";
    item.ciselnik = !text("NUMNAME").isEmpty();
    item.varianty = text("SHOWV") == "T";
  }
  item.bcislo = text("BCISLO");
  item.cislo = text("CISLO");
  item.numname = text("NUMNAME");
  item.nazev = text("NAZEV");
  item.nazevUziv = text("NAZEVUZIV");
  item.SQLDotaz = text("SQL");
  item.Nadpis = text("NADPIS");
  item.USTyp = text("USTYP");
  item.Translit = text("TRANSLIT") == "T";
  item.PresnaShoda = true;
  return item;
}
