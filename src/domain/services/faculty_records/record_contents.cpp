/*
 * Writes the application, the call and the file into the XML of a request, with values from one
 * row and from code lists. Columns are read through Prefix, so the same steps serve rows of a
 * study and of an application. FillIfisSpis fills the file and, unless LifelongLearning is set,
 * puts the application document inside it. Views append what they make, so the order of the calls
 * decides the order of new elements in the request.
 */
#include "domain/services/faculty_records/record_contents.h"

#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/services/faculty_records/titles_and_references.h"
#include "domain/services/records_service/document_operations.h"
#include "domain/services/records_service/records_service_values.h"
#include "platform/house.h"

static QString Stamp(const QDateTime& time) { return time.toString("yyyy-MM-ddTHH:mm:ss.zzz"); }

QString RecordContents::Of(const QString& column) const { return ColumnText(&Row, Prefix + column); }
// Columns ending with "P" count once MESTOP has a value, else those without the ending: with the
// prefix "S" the postcode comes from SPSCP or from SPSC.
QString RecordContents::AddressSuffix() const { return Of("MESTOP").isEmpty() ? "" : "P"; }

QString RecordContents::Unit() const {
  return GetSpslMetadataValue({ .Item = "SSUIDNO", .Kind = Of("DRUH"), .Default = GetIdentPrefixCode("SSUIDNO") });
}

void RecordContents::FillIdentifier(const MetadataView& identifier, const QString& kind, const QString& value) const {
  identifier.Set("ZdrojID", IdPrefix + kind).Set("HodnotaID", value);
}

void RecordContents::AddOwners(const MetadataView& record) const {
  bool isNumber = false;
  // SPISID has the same name in both kinds of row, hence no prefix. When it is not a number, 1 is
  // written as the person.
  const int person = ColumnText(&Row, "SPISID").toInt(&isNumber);
  FillIdentifier(record["Identifikator"].Add(), "SSUIDNO", Unit());
  FillIdentifier(record["Identifikator"].Add(), "OSB_ID", QString::number(isNumber ? person : 1));
}

void RecordContents::SetRetention(const MetadataView& record, const QString& mark) const {
  // When the row has the column CZV, it decides even if it is empty, and LifelongLearning is not
  // asked. A given mark replaces just the default of SpisovyZnak; the other two values come from
  // the defaults in either case.
  const bool course = Row.FindField(Prefix + "CZV") ? !Of("CZV").isEmpty() : LifelongLearning;
  const auto usual = [&](const char* item) {
    return GetSpslRetentionDefault({ .Item = item, .Kind = Of("DRUH"), .LifelongLearning = course });
  };
  record.Set("SpisovyZnak", DefaultIfEmpty(mark, usual("SpisovyZnak")))
      .Set("SkartacniZnak", usual("SkartacniZnak"))
      .Set("SkartacniLhuta", usual("SkartacniLhuta").toInt());
}

void RecordContents::FillFaculty(const MetadataView& party) const {
  party["Subjekt"].Set("TypSubjektu", "Neurceno");
  FillIdentifier(party["Adresa"]["AdresaPostovni"]["Identifikator"], "SSUIDNO", Unit());
}

void RecordContents::FillAddressEnd(const MetadataView& address) const {
  const QString number = Of("CPORI" + AddressSuffix());
  // The part behind the last slash is the orientation number: "123/45" gives 123 and 45. Without a
  // slash the whole is the house number and the other one is written empty. Longer parts are cut
  // to 4 and 6 characters.
  const bool both = number.contains('/');
  address.Set("PopisneCislo", (both ? number.section('/', 0, -2) : number).left(4))
      .Set("OrientacniCislo", both ? number.section('/', -1).left(6) : QString())
      .Set("Psc", Of("PSC" + AddressSuffix()).left(10))
      .Set("Zeme", GetCodeListColumn("ZEM", Of("STAT" + AddressSuffix()), "ALFAKOD").left(3));
}

void RecordContents::FillApplicationExtraData(const MetadataView& details, const QString& reference) const {
  details["ZpusobDoruceni"].Set("ZpusobDoruceniId", -1).Set("ZpusobDoruceniText", "Elektronická pošta");
  details["TypDokumentu"].Set("TypDokumentuId", 5).Set("TypDokumentuText", "Přihláška");
  if (reference.isEmpty()) details.Set("GenerujCJ", "A");
  const MetadataView settlement = details["Vyrizeni"];
  settlement["Vyrizeno"].Set("DatVyrSkut", Row[Prefix + "DT"].AsDay().toString("yyyy-MM-dd")).Set("ZpusobVyrId", 3);
  const int person = ColumnText(&Row, "SPISID").toInt();
  // The responsible person needs both a name in REF and a positive number. Failing that, 1 is
  // written as the number, except at the first own service, where both elements are left out.
  if (!Of("REF").isEmpty() && person > 0) {
    settlement.Set("ZodpOsobaId", person).Set("ZodpOsobaText", Of("REF"));
  } else if (!AtFirstOwnService()) {
    settlement.Set("ZodpOsobaId", 1);
  }
}

void RecordContents::FillApplicationDocument(const MetadataView& document, const QString& reference,
                                             const QString& pid) const {
  const QString made = Stamp(Row[Prefix + "DT"].AsDate());
  document.Set("Nazev", "el.přihláška č." + Of("IDENT") + ": " + Of("DRUH") + ' ' + Of("SKR") + ' ')
      .Set("DatumCasVytvoreni", made);
  SetRetention(document);
  AddOwners(document);
  if (!pid.isEmpty()) FillIdentifier(document["Identifikator"].Add(), "PID", pid);
  FillApplicationExtraData(document["DoplnujiciData"]["DoplnujiciDataSPSL"], reference);

  const MetadataView delivery = document["Doruceni"];
  const MetadataView sender = delivery["Odesilatel"];
  sender["Subjekt"]
      .Set("TypSubjektu", "Fyzicka")
      .Set("Jmeno", Of("JMENO").left(24))
      .Set("Prijmeni", Of("PRIJMENI").left(35));
  const MetadataView address = sender["Adresa"]["AdresaPostovni"];
  address.Set("Obec", Of("MESTO" + AddressSuffix()).left(48)).Set("Ulice", Of("ULICE" + AddressSuffix()).left(48));
  FillAddressEnd(address);
  FillFaculty(delivery["Adresat"]);
  delivery["ZasilkaInfo"].Set("DatumVypraveni", made);
}

void RecordContents::FillCallDocument(const MetadataView& document, const QString& name,
                                      const QString& fileReference) const {
  // One reading of the clock serves all three times, so creation and dispatch are equal and
  // delivery is one day later.
  const QDateTime now = Clock();
  document.Set("Nazev", name + " - " + Of("IDENT") + ": " + Of("DRUH") + ' ' + Of("SKR"))
      .Set("DatumCasVytvoreni", Stamp(now));
  SetRetention(document, "D III/1");
  // Even an empty text would make an element, so without a reference both this one and the
  // identifier below are left out.
  if (!fileReference.isEmpty()) document.Set("SpisovaZnacka", fileReference);
  AddOwners(document);
  if (!fileReference.isEmpty()) FillIdentifier(document["Identifikator"].Add(), "SPZNACKA", fileReference);
  const MetadataView details = document["DoplnujiciData"]["DoplnujiciDataSPSL"];
  details["ZpusobDoruceni"].Set("ZpusobDoruceniId", -1).Set("ZpusobDoruceniText", "Elektronicky, e-mail");
  details["TypDokumentu"].Set("TypDokumentuId", 1).Set("TypDokumentuText", "Výzva");
  details.Set("GenerujCJ", "A");

  const MetadataView delivery = document["Doruceni"];
  FillFaculty(delivery["Odesilatel"]);
  const MetadataView addressee = delivery["Adresat"];
  addressee["Subjekt"].Set("TypSubjektu", "Fyzicka").Set("Jmeno", Of("JMENO")).Set("Prijmeni", Of("PRIJMENI"));
  const MetadataView address = addressee["Adresa"]["AdresaPostovni"];
  address.Set("Obec", Of("OBEC")).Set("Ulice", Of("ULICE"));
  FillAddressEnd(address);
  delivery["ZasilkaInfo"].Set("DatumVypraveni", Stamp(now)).Set("DatumDoruceni", Stamp(now.addDays(1)));
}

void RecordContents::FillIfisSpis(const MetadataView& spis, const File& file) const {
  AddOwners(spis);
  spis.Set("Nazev", file.Title)
      .Set("Popis", file.Description)
      .Set("DatumCasVytvoreni", QString())  // the service takes its own time
      .Set("SpisovaZnacka", file.FileReference)
      .Set("TypDokumentu", "Pro uzel");
  SetRetention(spis);
  // The field of the struct decides here, not the column CZV that SetRetention looks at. The
  // application gets its own owners and retention, apart from those of the file.
  if (!LifelongLearning) FillApplicationDocument(spis["VlozeneDokumenty"].Add()["Dokument"], file.Reference, file.Pid);
}
