/*
 * Plays a records service with two SOAP interfaces over one map of records, whose keys join a kind
 * and an identifier, such as "document 12" or "file TS5". Answer takes the lock, copies the map
 * and gives the request to a Message, whose General or Student changes the map in place. A Refusal
 * restores the copy, and success writes the map to the file, if there is one. Documents, stored
 * files, dispatches and files refer to each other by identifiers held in their fields, so a change
 * often has to touch two records.
 */
#include "records_service.h"

#include <QDataStream>
#include <QFile>

#include "platform/files/file_bytes.h"
#include "soap_answers.h"

namespace {

using Record = RecordsServiceStandIn::Record;

// Ends a message with this code and text. Content goes out in front of the status, such as the
// profile of a record that exists already.
struct Refusal {
  QString Code, Text;
  QString Content = {};
};

// For rules on the state or the completeness of a record, which share one code. Cases with a code
// of their own throw a Refusal directly.
void Require(bool holds, const QString& otherwise) {
  if (!holds) throw Refusal{ "1004", otherwise };
}

QString ValueOf(const XmlElement* holder) { return TextAt(holder, { "Identifikator", "HodnotaID" }); }
QString SourceOf(const XmlElement* holder) { return TextAt(holder, { "Identifikator", "ZdrojID" }); }

QString IdentifierOf(const Record& record) {
  return Tagged("ns1:Identifikator", Elements("ns1:", record, { "HodnotaID", "ZdrojID" }));
}

// A new file takes these over from its first document, and the profiles of both show them.
const QStringList kNumbers = { "CisloJednaci", "SpisovaZnacka", "PodaciDenikPoradi", "PodaciDenikRok" };
const QStringList kSenderElements = { "TypSubjektu", "Jmeno", "Prijmeni", "ObchodniNazev" };
const QStringList kAddressElements = { "Ulice", "CisloPopisne", "CisloOrientacni", "Mesto", "Psc", "Zeme" };
const QStringList kBoxElements = {
  "dbID",   "dbType", "dbState", "pnFirstName", "pnMiddleName",           "pnLastName",
  "biDate", "biCity", "adCity",  "adStreet",    "adNumberInMunicipality", "adZipCode"
};

}  // namespace

// One request. What a refused one has changed is taken back.
class RecordsServiceStandIn::Message {  // declared in the header
 public:
  // Works on the service's own map and not on a copy, so it may live only while Answer holds the
  // lock.
  explicit Message(RecordsServiceStandIn& service) : service_(service), records_(service.records_) {}
  QString General(const XmlElement& request);
  QString Student(const XmlElement& request);
  // The text that goes with success. Storing a file replaces it, and if a message holds several
  // such events, the last one stays.
  QString Said = "OK";

 private:
  Record& Known(const char* kind, const XmlElement* holder);
  Record& Document(const XmlElement* holder) { return Known("document", holder); }
  Record& LivingDocument(const XmlElement* holder);
  Record& DispatchOf(const Record& document, const XmlElement* holder);
  Record& CreateDocument(const XmlElement* profile);
  QString CreateFile(const XmlElement* profile);
  void PutIntoFile(Record& document, const Record& file);
  QString Profile(const Record& document) const;
  QString AssignedList(const XmlElement& request) const;
  QString FindBoxes(const XmlElement* owner) const;
  // This and the other event methods return false for a name that is not theirs, and General then
  // offers the event to the next one.
  bool DocumentEvent(const QString& name, const XmlElement& event);
  bool StoredFileEvent(const QString& name, const XmlElement* content);
  bool DispatchEvent(const QString& name, const XmlElement* content);
  void Send(const Record& document, const XmlElement* consignment);
  bool FileEvent(const QString& name, const XmlElement& event);

  RecordsServiceStandIn& service_;
  QMap<QString, Record>& records_;
};

// The identifier alone is not enough: its source has to be the stored one too, or the record
// counts as not found.
Record& RecordsServiceStandIn::Message::Known(const char* kind, const XmlElement* holder) {
  const auto found = records_.find(kind + (' ' + ValueOf(holder)));
  if (found == records_.end() || found->value("ZdrojID") != SourceOf(holder))
    throw Refusal{ "1003", "Záznam " + SourceOf(holder) + '/' + ValueOf(holder) + " nebyl nalezen." };
  return *found;
}

// For changes that a cancelled document no longer permits. Document is the way to one in whatever
// state.
Record& RecordsServiceStandIn::Message::LivingDocument(const XmlElement* holder) {
  Record& document = Document(holder);
  Require(document["StavDokumentu"] != "stornován", "Dokument je stornován.");
  return document;
}

Record& RecordsServiceStandIn::Message::DispatchOf(const Record& document, const XmlElement* holder) {
  // A dispatch may have an identifier of its own. If the message gives none, the one filed under
  // the document's identifier is meant.
  const auto found = records_.find("dispatch " + (ValueOf(holder).isEmpty() ? document["HodnotaID"] : ValueOf(holder)));
  Require(found != records_.end(), "Dokument nebyl vypraven.");
  return *found;
}

// ---- documents

QString RecordsServiceStandIn::Message::Profile(const Record& document) const {
  QString links;
  // The field holds the identifiers of the stored files with spaces between them, in the order in
  // which they were attached.
  for (const QString& id : document["Soubory"].split(' ', Qt::SkipEmptyParts)) {
    const Record file = records_.value("stored " + id);
    links += Tagged("ns1:dmFileLink dmFileDescr=\"" + XmlAttribute(file["dmFileDescr"]) + '"', IdentifierOf(file));
  }
  // Only a dispatch filed under the document's own identifier is shown. The record is looked up by
  // value, so a missing one gives an empty state and adds nothing to the map.
  const QString state = records_.value("dispatch " + document["HodnotaID"])["Stav"];
  const QString dispatch =
      state.isEmpty() ? "" : Tagged("ns1:Vypraveni", Tagged("ns1:ZasilkaInfo", Tagged("ns1:StavZasilky", state)));
  const QString sender =
      document["TypSubjektu"].isEmpty()
          ? ""
          : Tagged("ns1:Doruceni",
                   Tagged("ns1:Odesilatel",
                          Tagged("ns1:Subjekt", Elements("ns1:", document, kSenderElements)) +
                              Tagged("ns1:Adresa",
                                     Tagged("ns1:AdresaPostovni", Elements("ns1:", document, kAddressElements))))) +
                Tagged("ns1:DoplnujiciData", Elements("ns1:", document, { "idPrihlasky", "idStudia", "nomvarNumber" }));
  // The closed state is put into a copy for display only. Once the file is open again, the
  // document shows its own state as before.
  Record shown = document;
  if (records_.value("file " + document["Spis"])["Stav"] == "uzavren") shown["StavDokumentu"] = "uzavren";
  return Tagged("ns1:ProfilDokumentu",
                IdentifierOf(document) +
                    Elements("ns1:", shown,
                             kNumbers + QStringList{ "Nazev", "BarCode", "DatumCasVytvoreni", "TypDokumentu",
                                                     "Poznamka", "VlastniKdo", "StavDokumentu" }) +
                    sender + Tagged("ns1:OdkazyNaSoubory", links) + dispatch);
}

Record& RecordsServiceStandIn::NewDocument(const QString& id, const QString& source) {
  // The counter is a record in the same map, so it is saved with the others and goes back when a
  // message is refused. If the last number was 41, the new document gets 42 and the bar code
  // vquzes00000042.
  const QString number = QString::number(records_["counter"]["last"].toInt() + 1);
  const QString year = QString::number(QDate::currentDate().year());
  records_["counter"]["last"] = number;
  return records_["document " + id] = { { "HodnotaID", id },
                                        { "ZdrojID", source },
                                        { "CisloJednaci", "VQUZ/" + number + '/' + year + "-1" },
                                        { "PodaciDenikPoradi", number },
                                        { "PodaciDenikRok", year },
                                        { "BarCode", "vquzes" + number.rightJustified(8, '0') },
                                        { "StavDokumentu", "nevyřízen" } };
}

void RecordsServiceStandIn::Message::PutIntoFile(Record& document, const Record& file) {
  // The reference is copied into the document, so the file has to have its own before it comes
  // here.
  Require(file["Stav"] == "otevren", "Spis není otevřen.");
  document["Spis"] = file["HodnotaID"];
  document["SpisovaZnacka"] = file["SpisovaZnacka"];
}

Record& RecordsServiceStandIn::Message::CreateDocument(const XmlElement* profile) {
  Require(!ValueOf(profile).isEmpty() && !TextAt(profile, { "Nazev" }).isEmpty(),
          "Dokument nemá identifikátor nebo název.");
  // The refusal carries the profile of the known document, so a repeated request still learns the
  // numbers given the first time.
  if (const auto known = records_.constFind("document " + ValueOf(profile)); known != records_.constEnd())
    throw Refusal{ "1000", "Dokument již existuje.", Profile(*known) };
  Record& document = service_.NewDocument(ValueOf(profile), SourceOf(profile));
  for (const char* name : { "Nazev", "DatumCasVytvoreni", "TypDokumentu", "VlastniKdo" })
    document[name] = TextAt(profile, { name });
  document["Prijmeni"] = TextAt(profile, { "Vypraveni", "Adresat", "Subjekt", "Prijmeni" });
  // A document for study 123 goes straight into "file TS123" if Student has made that file. If the
  // file is closed, PutIntoFile refuses, and the new document vanishes with the rest of the
  // message.
  const Record file = records_.value("file TS" + TextAt(profile, { "DoplnujiciData", "idStudia" }));
  if (!file.isEmpty()) PutIntoFile(document, file);
  return document;
}

bool RecordsServiceStandIn::Message::DocumentEvent(const QString& name, const XmlElement& event) {
  if (name == "DokumentVyrizeni") {
    Record& document = LivingDocument(event.Child("IdDokument"));
    // "storno" takes a settlement back, and cancels a document that has none.
    const bool settled = document["StavDokumentu"] == "vyřízen";
    const bool cancels = TextAt(&event, { "Vyrizeni", "ZpusobVyrizeni" }) == "storno";
    // From here a settled document can only be one whose settlement is taken back. Without
    // "storno" the result is "vyřízen", with it "nevyřízen" for a settled document and "stornován"
    // for one that was not.
    Require(!settled || cancels, "Dokument je již vyřízen.");
    document["StavDokumentu"] = !cancels ? "vyřízen" : settled ? "nevyřízen" : "stornován";
  } else if (name == "DokumentVraceni") {
    Record& document = LivingDocument(event.Child("DokumentId"));
    document["StavDokumentu"] = "nevyřízen";
    if (document["Drzeni"] == "Tevor" && document["Spis"].isEmpty()) document["Drzeni"] = "essl";  // back to its office
  } else if (name == "DokumentZruseni") {
    // The identifier is held by a child that has the same name as the event.
    Record& document = LivingDocument(event.Child("DokumentZruseni"));
    Require(records_.value("dispatch " + document["HodnotaID"])["Stav"] != "doruceno",
            "Doručený dokument nelze zrušit.");
    document["StavDokumentu"] = "stornován";
  } else if (name == "DokumentZmenaZpracovatele") {
    LivingDocument(event.At({ "DokumentPredani", "IdDokument" }))["VlastniKdo"] =
        TextAt(&event, { "Prebirajici", "novyZpracovatel" });
  } else if (name == "DokumentUprava") {
    const XmlElement* profile = event.Child("ProfilDokumentuUprava");
    Record& document = Document(profile);
    // Each child overwrites the field of its local name, whatever the state of the document. The
    // identifier element lands in a field of its own and leaves HodnotaID and ZdrojID alone.
    for (const XmlElement* value : profile->Children()) document[value->LocalName()] = value->Text();
  } else {
    return false;
  }
  return true;
}

// ---- stored files

bool RecordsServiceStandIn::Message::StoredFileEvent(const QString& name, const XmlElement* content) {
  if (!name.startsWith("Soubor")) return false;
  const XmlElement* sent = content->Child("Soubor");
  const QString id = ValueOf(sent);
  if (name == "SouborZalozeni") {
    if (records_.contains("stored " + id)) throw Refusal{ "1001", "Soubor již existuje." };
    // Only the empty record is made here; the content follows in the step shared with new
    // versions. If that refuses, Answer takes the record back.
    records_["stored " + id] = { { "HodnotaID", id }, { "ZdrojID", SourceOf(sent) } };
  }
  Record& file = Known("stored", sent);
  if (name == "SouborZalozeni" || name == "SouborNovaVerze") {
    Require(!TextAt(sent, { "dmEncodedContent" }).isEmpty(), "Soubor je prázdný.");
    // An attached file has to be taken out of its document before it can get a new version.
    Require(file["Dokument"].isEmpty(), "Soubor je vložen k dokumentu.");
    file["Obsah"] = TextAt(sent, { "dmEncodedContent" });
    // A missing version counts as 0, so the first content becomes 1 and the next 2.
    file["Verze"] = QString::number(file["Verze"].toInt() + 1);
    for (const char* attribute : { "dmFileDescr", "dmMimeType" }) file[attribute] = sent->Attribute(attribute);
    Said = QString("Soubor uložen, ID: (%1), GUID: (soubor-%1-%2)").arg(records_.size()).arg(file["Verze"]);
    return true;
  }
  Record& document = LivingDocument(content->Child("IdDokument"));
  QStringList files = document["Soubory"].split(' ', Qt::SkipEmptyParts);
  const bool attaches = name == "SouborVlozitKDokumentu";
  if (!attaches && !files.contains(id)) throw Refusal{ "1002", "Soubor není vložen k dokumentu." };
  // Removing comes first in both cases, so attaching twice leaves one entry. With "a b", attaching
  // a gives "b a".
  files.removeAll(id);
  if (attaches) files << id;
  document["Soubory"] = files.join(' ');
  // The link is kept on both sides, here and in the document's list. They have to change together,
  // since this field decides whether a new version is accepted.
  file["Dokument"] = attaches ? document["HodnotaID"] : QString();
  return true;
}

// ---- dispatches

void RecordsServiceStandIn::Message::Send(const Record& document, const XmlElement* consignment) {
  // The way comes as an id or as a text, and joining them yields whichever is present. With both
  // filled in, the result would match none of the names below.
  const QString way = TextAt(consignment, { "ZasilkaInfo", "ZpusobManipulaceId" }) +
                      TextAt(consignment, { "ZasilkaInfo", "ZpusobManipulaceText" });
  const XmlElement* address = consignment ? consignment->At({ "Adresat", "Adresa" }) : nullptr;
  const QString box = TextAt(address, { "AdresaDS", "IdDb" });
  Require(!way.isEmpty() && address && !address->Children().empty(), "Vypravení nemá způsob nebo adresu.");
  if (QStringList{ "DatovaSchranka", "EPodatelnaMail", "PostaKonverze" }.contains(way))
    Require(!document["Soubory"].isEmpty(), "Dokument nemá soubor.");
  // An unknown box has no state and is refused like one whose state is not "1".
  if (way == "DatovaSchranka" && records_.value("box " + box)["dbState"] != "1")
    throw Refusal{ "2011", "Datová schránka neexistuje." };
  // A dispatch that is new starts as an empty record and passes the check. One that was there is
  // replaced whole, which sets its state back to "nevypraveno".
  Record& dispatch = records_["dispatch " + ValueOf(consignment)];
  Require(dispatch["Stav"] != "doruceno", "Zásilka je již doručena.");
  dispatch = { { "Zpusob", way },
               { "Stav", "nevypraveno" },
               { "IdDb", box },
               { "Ulice", TextAt(address, { "AdresaPostovni", "Ulice" }) } };
}

bool RecordsServiceStandIn::Message::DispatchEvent(const QString& name, const XmlElement* content) {
  if (!name.startsWith("Vypraveni")) return false;
  if (name == "VypraveniPredatVypravne") {
    // This event names no document, so the empty record leaves only the dispatch's own identifier
    // to search by.
    DispatchOf({}, content)["Stav"] = "vypraveno";
    return true;
  }
  Record& document = LivingDocument(content->Child("IdDokument"));
  const XmlElement* consignment = content->Child("Vypraveni");
  const QString state = TextAt(consignment, { "ZasilkaInfo", "StavZasilky" });
  if (name == "VypraveniZalozeni") {
    if (records_.contains("dispatch " + ValueOf(consignment))) throw Refusal{ "1000", "Vypravení již existuje." };
    Send(document, consignment);
  } else if (name == "VypraveniDoruceno") {
    Record& dispatch = DispatchOf(document, consignment);
    Require(dispatch["Stav"] != "zruseno", "Vypravení je zrušeno.");
    dispatch["Stav"] = state;
    dispatch["DatumDoruceni"] = TextAt(consignment, { "ZasilkaInfo", "DatumDoruceni" });
    document["Doruceno"] = "A";
  } else if (name == "VypraveniZruseni") {
    Record& dispatch = DispatchOf(document, consignment);
    Require(dispatch["Stav"] != "doruceno", "Doručenou zásilku nelze zrušit.");
    dispatch["Stav"] = "zruseno";
  } else if (!consignment) {
    // Without a consignment the event only adds a date to a document that was delivered, which the
    // branch for "VypraveniDoruceno" marks.
    Require(document["Doruceno"] == "A", "Dokument nebyl doručen.");
    document["DatumPM"] = TextAt(content, { "DoplnujiciData", "ParametryZdroje", "DatumPM" });
  } else if (state.startsWith("vraceno")) {
    // A returned document need not have a dispatch here. The test keeps DispatchOf from refusing,
    // so the note is stored either way.
    if (records_.contains("dispatch " + document["HodnotaID"])) DispatchOf(document, nullptr)["Stav"] = state;
    document["Poznamka"] = TextAt(consignment, { "ZasilkaInfo", "Poznamka" });
  } else {
    // Any other event with a consignment describes the dispatch afresh, so it goes through the
    // same checks as a new one.
    Send(document, consignment);
  }
  return true;
}

// ---- files

QString RecordsServiceStandIn::Message::CreateFile(const XmlElement* profile) {
  const auto shown = [](const Record& file) {
    return Tagged("ns1:ProfilSpisu", IdentifierOf(file) + Elements("ns1:", file, kNumbers));
  };
  const QString key = "file " + ValueOf(profile);
  if (records_.contains(key)) throw Refusal{ "1000", "Spis již existuje.", shown(records_[key]) };
  const XmlElement* inside = profile ? profile->Child("DokumentyVlozene") : nullptr;
  Require(inside && inside->Children().size() == 1, "Spis nemá iniciační dokument.");
  const XmlElement* whole = inside->At({ "DokumentUplnyVlozeny", "ProfilDokumentu" });
  // The first document comes either as a whole profile, and is then created, or as the identifier
  // of a known one.
  Record& first = whole ? CreateDocument(whole) : Document(inside->At({ "DokumentIdVlozeny", "IdDokument" }));
  Record file{ { "HodnotaID", ValueOf(profile) },
               { "ZdrojID", SourceOf(profile) },
               { "Stav", "otevren" },
               { "Nazev", TextAt(profile, { "Nazev" }) },
               { "VlastniKdo", TextAt(profile, { "VlastniKdo" }) } };
  for (const QString& number : kNumbers) file[number] = first[number];
  // The file's reference is the document's number without its place: "VQUZ/7/2030-1" gives
  // "VQUZ/7/2030". It has to be set before PutIntoFile copies it into the document.
  file["SpisovaZnacka"] = file["CisloJednaci"].section('-', 0, 0);
  PutIntoFile(first, file);
  // Lets FileEvent find the file when a message names it by this document.
  first["Zalozil"] = file["HodnotaID"];
  return shown(records_[key] = file);
}

bool RecordsServiceStandIn::Message::FileEvent(const QString& name, const XmlElement& event) {
  // Handled first, because this event names its file in the profile and may have no SpisId,
  // without which the next test gives up.
  if (name == "SpisUprava") {
    Known("file", event.Child("ProfilSpisuUprava"))["Nazev"] = TextAt(&event, { "ProfilSpisuUprava", "Nazev" });
    return true;
  }
  if (!event.Child("SpisId")) return false;
  // A file is also known by the document that began it.
  const QString begun = records_.value("document " + ValueOf(event.Child("SpisId")))["Zalozil"];
  Record& file = begun.isEmpty() ? Known("file", event.Child("SpisId")) : records_["file " + begun];
  if (name.startsWith("Dokument")) {
    Record& document = LivingDocument(event.At({ "DokumentyVlozene", "DokumentIdVlozeny", "IdDokument" }));
    if (name == "DokumentVlozeniDoSpisu") {  // it gets the file's number, with its own place behind it
      const auto inside = std::ranges::count_if(records_, [&](const Record& other) {
        return !other["Spis"].isEmpty() && other["Spis"] == file["HodnotaID"];
      });
      // With one document inside, the next gets the file's reference and "-2". One that already
      // lies in a file keeps its number when it moves.
      if (document["Spis"].isEmpty())
        document["CisloJednaci"] = file["SpisovaZnacka"] + '-' + QString::number(inside + 1);
      return PutIntoFile(document, file), true;
    }
    // take() removes the link and returns it, so this line does the work and checks it. If the
    // document was elsewhere, the refusal brings the link back.
    Require(document.take("Spis") == file["HodnotaID"], "Dokument není ve spisu.");
  } else if (name == "SpisOtevreni") {
    if (file["Stav"] == "otevren") throw Refusal{ "1000", "Spis je již otevřen." };
    file["Stav"] = "otevren";
  } else {
    Require(file["Stav"] == "otevren", "Spis není otevřen.");
    // Apart from opening, an event needs an open file, so a closed one has to be opened before it
    // can be cancelled.
    file["Stav"] = name == "SpisUzavreni" ? "uzavren" : "zrusen";
  }
  return true;
}

// ---- the two interfaces

// The actor says whose documents are wanted: "0" everybody's, "-1" nobody's, "-7" not those of 7.
QString RecordsServiceStandIn::Message::AssignedList(const XmlElement& request) const {
  // Only the part before the bar counts, so "7|x" asks for 7. "-1" has to be tested before the
  // general minus, or it would mean everybody but 1. A plain number also gets the documents that
  // nobody owns.
  const QString whose = TextAt(&request, { "Autorizace", "provedlKdo" }).section('|', 0, 0);
  const QStringList types =
      TextAt(&request, { "DoplnujiciData", "ParametryZdroje", "TypDokumentu" }).split(',', Qt::SkipEmptyParts);
  const auto wanted = [&](const Record& document) {
    const QString owner = document["VlastniKdo"].section('|', 0, 0), type = document["TypDokumentu"];
    const bool theirs = whose == "0"            ? true
                        : whose == "-1"         ? owner.isEmpty() || owner == "-1"
                        : whose.startsWith('-') ? owner != whose.mid(1)
                                                : owner.isEmpty() || owner == whose;
    // A document is listed only while "essl" holds it. An empty type, or a request without types,
    // fits everything.
    return document["Drzeni"] == "essl" && theirs && (type.isEmpty() || types.isEmpty() || types.contains(type));
  };
  QStringList profiles;
  for (auto record = records_.cbegin(); record != records_.cend(); ++record) {
    if (record.key().startsWith("document ") && wanted(*record)) profiles << Profile(*record);
  }
  // The start counts from 0, and a request without a number of records gets an empty list. The
  // order is that of the keys as text, so 10 comes before 9.
  return profiles.mid(TextAt(&request, { "odZaznamu" }).toInt(), TextAt(&request, { "pocetZaznamu" }).toInt()).join("");
}

QString RecordsServiceStandIn::Message::General(const XmlElement& request) {
  const QString name = request.LocalName();
  if (request.Attribute("Zdroj") != "Tevor" || request.Attribute("Cil") != "TmapEss")
    throw Error("Neznámý zdroj nebo cíl.");
  const auto authorise = [&](const XmlElement& element) {
    const QString actor = TextAt(&element, { "Autorizace", "provedlKdo" });
    Require(!actor.isEmpty() && !TextAt(&element, { "Autorizace", "provedlKdy" }).isEmpty(), "Chybí autorizace.");
    // Refuse may therefore name either a kind of message or event, or an actor as the request
    // writes it.
    for (const QString& what : { element.LocalName(), actor }) {
      if (service_.refusals_.contains(what)) throw Refusal{ service_.refusals_[what], "Požadavek byl odmítnut." };
    }
  };
  if (name == "UdalostiRequest" && request.Child("Udalosti")) {
    for (const XmlElement* event : request.Child("Udalosti")->Children()) {
      // Events are authorised and carried out one after another. A refusal of the third also
      // undoes the first two, since Answer restores the whole map.
      authorise(*event);
      const QString what = event->LocalName();
      // An event needs at least one child. For stored files and dispatches the first child holds
      // the content, while the other methods search the event itself.
      const XmlElement* content = event->Children()[0];
      if (!DocumentEvent(what, *event) && !StoredFileEvent(what, content) && !DispatchEvent(what, content) &&
          !FileEvent(what, *event))
        throw Error("Neznámá událost " + what);
    }
    return {};
  }
  authorise(request);
  if (name == "DokumentZalozeniRequest") return Profile(CreateDocument(request.Child("ProfilDokumentu")));
  if (name == "SpisZalozeniRequest") return CreateFile(request.Child("ProfilSpisu"));
  if (name == "PrideleneSeznamRequest") return Tagged("ns1:Dokumenty", AssignedList(request));
  if (name == "CiselnikZadostRequest")
    return Tagged("ns1:Ciselnik", Tagged("ns1:Kod", XmlText(TextAt(&request, { "Kod" }))));
  if (name == "ProfilSpisuZadostRequest")
    return Tagged("ns1:ProfilSpisu",
                  Elements("ns1:", Known("file", request.Child("IdSpisu")), kNumbers + QStringList{ "Nazev", "Stav" }));
  if (name == "ProfilDokumentuZadostRequest") {
    const XmlElement* asked = request.Child("IdDokument");
    // A jid such as "ts7|123" leads to "file TS123". The file's record uses the same field names
    // as a document, so Profile can show it.
    const Record typedFile = records_.value("file TS" + ValueOf(asked).section('|', 1));  // known by its jid
    return Profile(typedFile.isEmpty() ? Document(asked) : typedFile);
  }
  if (name == "DokumentPostoupeniZadostRequest") {
    Record& document = LivingDocument(request.Child("IdDokument"));
    // From now on AssignedList leaves the document out. "DokumentVraceni" gives it back to "essl"
    // if it lies in no file.
    document["Drzeni"] = "Tevor";
    return Profile(document);
  }
  if (name != "SouborZadostRequest") throw Error("Neznámý požadavek " + name);
  const Record& file = Known("stored", request.Child("Soubor"));
  return Tagged(QString("ns1:Soubor dmMimeType=\"%1\" dmFileDescr=\"%2\"")
                    .arg(XmlAttribute(file["dmMimeType"]), XmlAttribute(file["dmFileDescr"])),
                Tagged("ns1:dmEncodedContent", file["Obsah"]) + IdentifierOf(file));
}

std::vector<Record> RecordsServiceStandIn::BoxesOf(const QString& firstName, const QString& surname,
                                                   const QString& born) const {
  std::vector<Record> boxes;
  // The keys are sorted, so the boxes lie together: the walk starts at the first and stops at the
  // first key of another kind.
  for (auto box = records_.lowerBound("box "); box != records_.end() && box.key().startsWith("box "); ++box) {
    if (box->value("biDate") == born && box->value("pnFirstName").toUpper() == firstName.toUpper() &&
        box->value("pnLastName").toUpper() == surname.toUpper()) {
      boxes.push_back(*box);
    }
  }
  return boxes;
}

QString RecordsServiceStandIn::Message::FindBoxes(const XmlElement* owner) const {
  const QString id = TextAt(owner, { "dbID" });
  if (!id.isEmpty() && !records_.contains("box " + id)) throw Refusal{ "2011", "Datová schránka neexistuje." };
  // A box identifier decides alone, and names and birth date are then ignored. An unknown
  // identifier and a search without a result have different codes.
  const std::vector<Record> boxes = id.isEmpty()
                                        ? service_.BoxesOf(TextAt(owner, { "pnFirstName" }),
                                                           TextAt(owner, { "pnLastName" }), TextAt(owner, { "biDate" }))
                                        : std::vector{ records_.value("box " + id) };
  if (boxes.empty()) throw Refusal{ "0002", "Podmínkám neodpovídá žádná datová schránka." };
  QString found;
  for (const Record& box : boxes) found += Tagged("DbOwnerInfo", Elements({}, box, kBoxElements));
  return Tagged("dbResults", found);
}

QString RecordsServiceStandIn::Message::Student(const XmlElement& request) {
  const QString name = request.LocalName();
  if (service_.refusals_.contains(name)) throw Refusal{ service_.refusals_[name], "Požadavek byl odmítnut." };
  if (name == "findDataBox") return FindBoxes(request.Child("dbOwnerInfo"));
  const QString study = TextAt(&request, { "idStudia" });
  const QString key = "file TS" + study;
  // The file of a study is made when first asked for, and later requests get the same one. A
  // missing file is refused differently for deletion than for the other operations.
  if (name == "getTypovySpisStudent" && !records_.contains(key)) {
    Require(!study.isEmpty() && !TextAt(&request, { "sablonaTS" }).isEmpty(), "Chybí studium nebo šablona.");
    records_[key] = { { "HodnotaID", "TS" + study },
                      { "SpisovaZnacka", "VQUZ/S/" + study },
                      { "Stav", "otevren" },
                      { "VlastniKdo", TextAt(&request, { "zpracovatel" }) } };
  }
  if (name == "deleteTypovySpisStudent" && !records_.contains(key)) throw Refusal{ "1000", "Spis studia neexistuje." };
  if (!records_.contains(key)) throw Refusal{ "1003", "Typový spis studia " + study + " nebyl nalezen." };
  Record& file = records_[key];
  if (name == "getTypovySpisStudent")
    return Tagged("nazev", XmlText(file["SpisovaZnacka"])) + Tagged("jid", "ts7|" + XmlText(study));
  if (name == "openTypovySpisStudent") {
    if (file["Stav"] == "otevren") throw Refusal{ "1002", "Spis je již otevřen." };
    file["Stav"] = "otevren";
    return {};
  }
  // Reading and opening have returned by now, so what remains needs an open file.
  Require(file["Stav"] == "otevren", "Spis není otevřen.");
  if (name == "closeTypovySpisStudent") {
    file["Stav"] = "uzavren";
  } else if (name == "deleteTypovySpisStudent") {
    records_.remove(key);
  } else if (name == "setZpracTypovySpisStudent") {
    // The change of owner holds only if the caller knows the present one, so a request based on an
    // older state is refused.
    Require(file["VlastniKdo"] == TextAt(&request, { "zpracovatelPuvodni" }), "Spis má jiného vlastníka.");
    file["VlastniKdo"] = TextAt(&request, { "zpracovatelNovy" });
  } else {
    throw Error("Neznámý požadavek " + name);
  }
  return {};
}

PartnerAnswer RecordsServiceStandIn::Answer(const PartnerRequest& request) {
  const bool student = request.Path() == "/ost/posta/plugins/vq/interface/student/";
  if (!student && request.Path() != "/ost/posta/interface/BP/") throw Refused(404, "Rozhraní neexistuje.");
  return AnswerSoap(request, [&](const SoapCall& call) {
    call.RequireAccount(kUser, kPassword);
    const std::lock_guard lock(guard_);
    // The state before the message, the counter of documents included, for the case that it is
    // refused halfway.
    const QMap<QString, Record> before = records_;
    records_.detach();  // references into it must stay good
    Message message(*this);
    Refusal outcome;
    try {
      const QString content = student ? message.Student(call.Operation) : message.General(call.Operation);
      outcome = { "0000", message.Said, content };
      // Saved only after the whole message has succeeded, so the file never receives the changes
      // of a refused one.
      Keep();
    } catch (const Refusal& refusal) {
      outcome = refusal;
      records_ = before;
    }
    // The student interface names the parts of its status without a prefix, though its response
    // element has one.
    const QString prefix = student ? "" : "ns1:";
    // "DokumentZalozeniRequest" is answered by "DokumentZalozeniResponse". A name without
    // "Request", such as "findDataBox", just gets the ending.
    return Tagged(
        "ns1:" + call.Operation.LocalName().remove("Request") + "Response",
        outcome.Content + Tagged(prefix + "OperaceStatus", Tagged(prefix + "Kod", outcome.Code) +
                                                               Tagged(prefix + "Popis", XmlText(outcome.Text))));
  });
}

RecordsServiceStandIn::RecordsServiceStandIn(const QString& database, const QString& file)
    : database_(database), file_(file) {
  // Without a file from an earlier run the service starts with no records.
  if (!QFile::exists(file)) return;
  QDataStream kept(LoadFile(file));
  kept >> records_;
}

void RecordsServiceStandIn::Keep() const {
  // Without a file name the records live in memory only. This takes no lock, because Answer
  // already holds it.
  if (file_.isEmpty()) return;
  QByteArray bytes;
  QDataStream kept(&bytes, QIODevice::WriteOnly);
  kept << records_;
  SaveFile(file_, bytes);
}

Record RecordsServiceStandIn::Copy(const QString& key) const {
  // Answers with a copy, so a test can look at it while the server goes on. An unknown key gives
  // an empty record.
  const std::lock_guard lock(guard_);
  return records_.value(key);
}

void RecordsServiceStandIn::AddDataBox(const Record& box) {
  const std::lock_guard lock(guard_);
  Record& added = records_["box " + box["dbID"]] = { { "dbType", "FO" }, { "dbState", "1" } };
  // Inserted over the defaults, so a box may bring a type or a state of its own.
  added.insert(box);
}

void RecordsServiceStandIn::Receive(const QString& id, const Record& file, const QByteArray& content,
                                    const Record& profile) {
  const std::lock_guard lock(guard_);
  Record& document = NewDocument(id, "TmapEss");
  // The given profile goes in last and may override these defaults, among them the holder "essl",
  // which puts the document on the list of AssignedList.
  document.insert({ { "Nazev", "Podání " + id }, { "Soubory", id + 'F' }, { "Drzeni", "essl" } });
  document.insert(profile);
  Record& stored = records_["stored " + id + 'F'] = file;
  // Here the fixed fields go in last and win over those of `file`. Document 5 gets the stored file
  // 5F, linked from both sides as if it had been attached by a message.
  stored.insert({ { "HodnotaID", id + 'F' },
                  { "ZdrojID", "TmapEss" },
                  { "Dokument", id },
                  { "Obsah", content.toBase64() },
                  { "Verze", "1" } });
}

void RecordsServiceStandIn::Refuse(const QString& message, const QString& code) {
  const std::lock_guard lock(guard_);
  // An empty code ends the refusal. The casts give both branches one type, as the conditional
  // operator requires.
  code.isEmpty() ? void(refusals_.remove(message)) : void(refusals_[message] = code);
}
