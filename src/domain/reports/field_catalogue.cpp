/*
 * Turns an agenda into one or two catalogue names and reads the field descriptions kept under them
 * in FF. The list from CatalogueTables goes to LoadFieldCatalogue, and FindCatalogueField searches
 * the vector that comes back. The search returns a pointer into that vector, so it holds only
 * while the caller keeps the vector alive and unchanged.
 */
#include "domain/reports/field_catalogue.h"

#include "common/sql/statements.h"

QStringList CatalogueTables(tCo agenda, tCo link) {
  // A table that is missing here maps to itself, while SREZ3 is read under SREZ1. The linked table
  // below is not mapped.
  static const QHash<QString, QString> shared{ { "SREZ2", "SREZ1" }, { "SREZ3", "SREZ1" }, { "OREZ2", "OREZ1" },
                                               { "UREZ2", "UREZ1" }, { "UREZ3", "UREZ1" }, { "UREZ4", "UREZ1" },
                                               { "UREZ5", "UREZ1" } };
  const QString table = TableNames.at(agenda);
  QStringList tables{ shared.value(table, table) };
  if (link != tbNic) tables << TableNames.at(link);
  return tables;
}

FieldCatalogue LoadFieldCatalogue(const QStringList& tables) {
  static const QString sql = R"(
    select CISLO, NAZEV, NADPIS, DBFNADPIS, SQL, NUMNAME, FUNKCE, DELKA, DTYP, T, IUSED
      from FF
     where VSELE in (:OWN, :LINKED) and TYP = 'P' and RUSED = 'T'
     order by BCISLO)";
  FieldCatalogue catalogue;
  // value(1) tolerates a list of one table, so both parameters are bound either way.
  const QVariantMap values{ { "OWN", tables.value(0) }, { "LINKED", tables.value(1) } };
  for (Dataset& row : Rows(sql, values, "Nelze načíst katalog položek")) {
    const auto text = [&](const char* column) { return row[column].Text().trimmed(); };
    // The added blank gives at(0) a character even when the column is empty: "I" yields I, an
    // empty text yields a blank.
    catalogue.push_back({ .Number = text("CISLO"),
                          .Name = text("NAZEV"),
                          .Heading = text("NADPIS"),
                          .DbfName = text("DBFNADPIS"),
                          .Sql = text("SQL"),
                          .CodeList = text("NUMNAME"),
                          .Function = text("FUNKCE"),
                          .Width = text("DELKA"),
                          .DataType = (text("DTYP") + ' ').at(0),
                          .SubType = (text("T") + ' ').at(0),
                          .Sorts = text("IUSED") == "T" });
  }
  return catalogue;
}

const CatalogueField* FindCatalogueField(const FieldCatalogue& catalogue, const QString& number) {
  const auto found = std::ranges::find(catalogue, number, &CatalogueField::Number);
  return found == catalogue.end() ? nullptr : &*found;
}
