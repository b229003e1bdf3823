/*
 * Turns one page of the service's XML answer into InboxDocument values. ReadInbox asks for the
 * page, finds the list in the answer and has DocumentOf build one document from each child of it.
 * A document's own fields are direct children of its element, while the sender's are searched at
 * any depth. Countries are put right last, for the whole page at once, so that one statement on
 * ZEM is enough.
 */
#include "domain/services/filing_office/inbox_documents.h"

#include "common/sql/statements.h"
#include "common/text/separated_text.h"
#include "domain/services/records_service/document_actions.h"
#include "platform/web/xml_element.h"

QString InboxDocument::SenderName() const {
  return Business.isEmpty() ? JoinFilled({ Sender.Surname, Sender.FirstName }, " ") : Business;
}

QString InboxDocument::SenderAddress() const {
  const QString house = JoinFilled({ Sender.DescriptiveNumber, Sender.OrientationNumber }, "/");
  return JoinFilled(
      { JoinFilled({ Sender.Street, house }, " "), JoinFilled({ Sender.Postcode, Sender.Town }, " "), Abroad });
}

// Read by position: the empty third value keeps the registry order at index 3 and the barcode at
// index 5.
QStringList InboxDocument::Given() const { return { Id.Value, Id.Source, {}, RegistryOrder, RegistryYear, Barcode }; }

// ---- reading

// The first element of this name, at any depth: the service nests the sender otherwise for persons and for businesses.
static const XmlElement* Find(const XmlElement* in, const QString& name) {
  // The starting element may match itself, and null gives null, so the result of another search
  // can be passed in unchecked.
  if (!in || in->LocalName().compare(name, Qt::CaseInsensitive) == 0) return in;
  for (const XmlElement* child : in->Children()) {
    // Depth first: a match deep inside an early child wins over a direct child that comes later.
    if (const XmlElement* found = Find(child, name)) return found;
  }
  return nullptr;
}

static QString TextIn(const XmlElement* in, const QString& name) {
  const XmlElement* found = Find(in, name);
  return found ? found->Text().trimmed() : QString();
}

static SpslId IdOf(const XmlElement* holder) {
  const XmlElement* id = FindChildNode(holder, "Identifikator");
  return { ChildText(id, "HodnotaID").trimmed(), ChildText(id, "ZdrojID").trimmed() };
}

static void TakeSender(const XmlElement* sender, InboxDocument& document) {
  document.Sender = { .FirstName = TextIn(sender, "Jmeno"),
                      .Surname = TextIn(sender, "Prijmeni"),
                      .Street = TextIn(sender, "Ulice"),
                      .OrientationNumber = TextIn(sender, "CisloOrientacni"),
                      .DescriptiveNumber = TextIn(sender, "CisloPopisne"),
                      .Town = TextIn(sender, "Mesto"),
                      .Postcode = TextIn(sender, "Psc"),
                      .Country = TextIn(sender, "Zeme") };
  document.Business = TextIn(sender, "ObchodniNazev");
  document.NaturalPerson = TextIn(sender, "TypSubjektu").contains("FYZICKA", Qt::CaseInsensitive);
}

static InboxDocument DocumentOf(const XmlElement& profile) {
  const auto of = [&](const char* name) { return ChildText(&profile, name).trimmed(); };
  // Of the creation time only the first 19 characters count, so "2024-05-01T10:20:30.123" loses
  // its fraction; text that is no such time gives an invalid QDateTime. The processor is what
  // stands before the first bar: "815|abc" gives "815", and text without a bar is kept whole.
  InboxDocument document{ .Id = IdOf(&profile),
                          .Barcode = of("BarCode"),
                          .ReferenceNumber = of("CisloJednaci"),
                          .RegistryOrder = of("PodaciDenikPoradi"),
                          .RegistryYear = of("PodaciDenikRok"),
                          .Type = of("TypDokumentu").toUpper(),
                          .Name = of("Nazev"),
                          .Description = of("Popis"),
                          .Note = of("Poznamka"),
                          .State = of("StavDokumentu"),
                          .Created = QDateTime::fromString(of("DatumCasVytvoreni").left(19), Qt::ISODate),
                          .Processor = of("VlastniKdo").section('|', 0, 0) };
  // Without this element the searches give empty text, which toInt makes 0: the sender has named
  // none.
  const XmlElement* more = FindChildNode(&profile, "DoplnujiciData");
  document.Application = TextIn(more, "idPrihlasky").toInt();
  document.Study = TextIn(more, "idStudia").toInt();
  document.PersonNumber = TextIn(more, "nomvarNumber");
  TakeSender(Find(&profile, "Odesilatel"), document);
  if (const XmlElement* files = FindChildNode(&profile, "OdkazyNaSoubory")) {
    for (const XmlElement* file : files->Children())
      document.Files.push_back({ IdOf(file), file->Attribute("dmFileDescr") });
  }
  return document;
}

// Countries come by their letters.
static void NameCountries(std::vector<InboxDocument>& documents) {
  struct Country {
    QString Code, Name;
  };
  QHash<QString, Country> countries;
  // A later row overwrites an earlier one with the same letters, so the descending order lets the
  // lowest KOD win.
  for (Dataset& country :
       Rows("select KOD, NAZEV, upper(ALFAKOD) ALFAKOD from ZEM where ALFAKOD is not null order by KOD desc"))
    countries[country["ALFAKOD"].Text()] = { country["KOD"].Text(), country["NAZEV"].Text() };
  for (InboxDocument& document : documents) {
    QString& country = document.Sender.Country;
    // Letters that ZEM lacks stand in for both code and name, so they stay in the sender and
    // appear in Abroad too. A country found under code 203 leaves Abroad empty.
    const Country known = countries.value(country.toUpper(), { country, country });
    country = known.Code;
    if (country != "203") document.Abroad = known.Name;
  }
}

std::vector<InboxDocument> ReadInbox(const InboxPage& page) {
  const SpslAnswer answer = RequestAssignedList(
      { .Name = "PODATELNA" },
      { .Faculty = CurrentFaculty, .Actor = page.Processor, .Size = page.Size, .Number = page.Number });
  if (!answer) throw Error("Seznam nezpracované podatelny se nepodařilo načíst.\r\n" + answer.ErrorText);
  std::vector<InboxDocument> documents;
  // An answer without the list gives an empty page, not an error.
  if (const XmlElement* list = Find(FindSoapElement(answer, {}), "Dokumenty")) {
    for (const XmlElement* profile : list->Children()) documents.push_back(DocumentOf(*profile));
  }
  NameCountries(documents);
  return documents;
}
