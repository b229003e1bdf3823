// The imports of one chosen file: for everybody in the list, and for one person.
#include <QFileInfo>

#include "common/sql/statements.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/import/import_steps.h"
#include "domain/letters/calls/who_is_called.h"
#include "domain/services/records_service/document_registration.h"
#include "domain/services/records_service/soap_exchange.h"
#include "platform/web/xml_element.h"
#include "shell/message_window.h"
#include "shell/role_reach.h"

namespace {

const QString kTooLarge = "Příliš velký soubor, import byl přerušen";

// Empty for a type other than ROZH, whatever Positive says; for ROZH it is "A" when Positive is
// set and "N" when it is not.
QString DecisionFlag(const ImportChoices& choices) {
  return choices.Type != "ROZH" ? "" : choices.Positive ? "A" : "N";
}

// Imports one file for a list of persons and keeps what they have in common: the prepared file,
// the copies for persons without a number, and the answer about the signature. An Error thrown for
// one person becomes a note and the next one follows; an ImportBreak ends the run with a line in
// the report.
class ListRun : public ImportRun {
 public:
  ListRun(const QString& file, const ImportChoices& choices) : ImportRun(choices), source_(file) {}

  void Run(const QStringList& idents) {
    try {
      prepared_ = Prepare(source_);
      if (IsSpslActive() && TooLarge(prepared_)) throw Error(kTooLarge);
      QMultiMap<QString, QString> names;
      for (const QString& ident : idents) names.insert(ident, QFileInfo(source_).fileName());
      if (!IsCallDocument(Choices.Type)) AskAboutStored(names);
      AskAboutOld(names, false);
      AskAboutPersonal(names);
      AskAboutReserved(names);
      for (int done = 0; done < idents.size(); ++done) {
        if (Choices.Progress) Choices.Progress(done, int(idents.size()));
        DocumentPerson person(idents[done]);
        if (const QString why = WhyLeftOut(person.Ident); !why.isEmpty()) {
          Note(person, why);
          continue;
        }
        // Calls are never numbered here. The flag decides between the shared plain file and a row
        // with its own number and barcode.
        const bool numbered = !IsCallDocument(Choices.Type) && person.ServiceActive(true) && person.FileRequired();
        try {
          ImportPerson(person, numbered);
        } catch (const Error& error) {
          Note(person, error.Text);
        }
      }
      // Reached when the loop has run to its end, even if single persons failed; both handlers
      // below bypass it.
      Close();
    } catch (const ImportBreak& stop) {
      Report << stop.Line;
    } catch (const Error& error) {
      Report << error.Text;
    }
  }

 private:
  // Refusals come before a new row is made, so a refused person uses up no number. The thrown text
  // becomes the person's note in Run.
  void ImportPerson(DocumentPerson& person, bool numbered) {
    if (IsSpslActive() && person.FileElsewhere()) throw Error("NEBYL PROVEDEN IMPORT PDF SOUBORU, SPIS JE UZAVREN");
    if (!Choices.Multi && HasLiveDocument(person, Choices.Type, true))
      throw Error("SOUBOR TYPU " + Choices.Type + " JIŽ BYL DŘÍVE ODESLÁN");
    RequireCallable(person);
    if (IsLeftOut(person, source_)) {
      if (Choices.Replace) Note(person, "PONECHÁNA DOSAVADNÍ PÍSEMNOST");
      return;
    }
    // Of a type that a person has only once, the undispatched document gives way.
    DeliveryToSave delivery{ .ForceNew = Choices.Multi && !Choices.Replace,
                             .ReuseUndispatched = Choices.Replace,
                             .PositiveDecision = DecisionFlag(Choices),
                             .SendMail = "A" };
    if (!numbered) {
      delivery.PdfFile = PlainFile(person);
      if (Choices.Replace && UndispatchedRow(person)) delivery.SpslSend = "A";  // a call has its number already
    }
    // This stays 0 unless the call creates a row, and the guard reads it by reference on leaving,
    // so a reused row is never passed to DropIfEmpty. The list of work files is taken by value at
    // this point: later than PlainFile, whose result serves further persons, and earlier than the
    // barcode and signature of this one.
    int made = 0;
    const auto tidy = qScopeGuard([&, shared = WorkFiles()] {
      Discard(shared);
      if (made) Attempt([&] { DropIfEmpty(made); });
    });
    if (numbered) {
      // The user is asked before NewRow, so skipping or stopping leaves no new row behind. The
      // question stands last in the condition and is put only when both checks of the file call
      // for it.
      const bool overSignature = !StaysAsSigned(prepared_) && EndangersSignature(prepared_) && MayLoseSignature(person);
      // A type allowed more than once, without Replace, gets a fresh row each time. Otherwise an
      // undispatched row is reused with its number; if there is none, Replace fails while an
      // ordinary import goes on to NewRow.
      std::optional<NumberedRow> row = Choices.Replace || !Choices.Multi ? UndispatchedRow(person) : std::nullopt;
      if (!row && Choices.Replace)
        throw Error("NENÍ CO NAHRADIT, NEMÁ NEODESLANOU PÍSEMNOST TYPU " + Choices.Type + " S ČÍSLEM JEDNACÍM");
      if (!row) {
        row = NewRow(person, "SELHALO NAČTENÍ ČJ ZE SPSL: ");
        made = row->Id;
      }
      delivery.RowId = row->Id;
      delivery.Cj = row->Cj;
      delivery.Pid = row->Pid;
      delivery.SpslSend = "A";
      // The barcode must be in the file before it is signed, as changing a PDF afterwards would
      // break the new signature.
      delivery.PdfFile = Signed(WithBarcode(prepared_, *row, overSignature), person);
    }
    // A new call ends here, without the link to a matter or the decision date; a replaced call
    // takes the common path below.
    if (IsCallDocument(Choices.Type) && !Choices.Replace) {
      delivery.ForceNew = true;
      StoreCall(person, source_, delivery);
      return;
    }
    LinkMatter(source_, Store(person, source_, delivery));
    WriteDecisionDate(person);
  }

  // Whoever stands in the list need not be concerned by a call.
  void RequireCallable(DocumentPerson& person) const {
    if (!IsCallDocument(Choices.Type) || Choices.Replace) return;
    QString why = WhyNotCalled(person, Choices.Type, true);
    if (why.isEmpty()) why = WhyCalledAlready(person, Choices.Type);
    if (!why.isEmpty()) throw Error(why);
  }

  // Persons without a reference number share one file, which is signed once for each language of the stamp.
  QString PlainFile(DocumentPerson& person) {
    // The bool is the index: ENG uses 1 and other languages 0. The reference lets the assignment
    // below fill the cache, so 100 persons with 3 of them ENG need two files.
    QString& file = plain_[person.Text("VYJAZYK") == "ENG"];
    try {
      if (file.isEmpty()) file = Signs() ? Signed(prepared_, person) : WithImportDate(prepared_);
    } catch (const Error& error) {
      // An Error would leave out one person only; this file serves many, so its failure ends the
      // run.
      throw ImportBreak{ error.Text + ", import byl přerušen" };
    }
    return file;
  }

  // The answer holds for the rest of the run.
  bool MayLoseSignature(DocumentPerson& person) {
    // The buttons differ from their names: mrYes keeps the signature, mrNo gives it up for the
    // barcode, mrYesToAll skips the person and mrCancel stops the run. Only mrNo returns true. As
    // the answer is kept, a skip also applies to each later person who gets here.
    if (answer_ == mrNone) {
      answer_ = ShowMessageDlgCz(
          { .Caption = "Info import",
            .Text =
                "Importovaná písemnost obsahuje el. podpis/pečeť. Při generování CK o tento podpis/pečeť příjde. Přejete si pro všechny studenty/uchazeče:",
            .Icon = Symbol::Warning,
            .Buttons = { mrYes, mrNo, mrYesToAll, mrCancel },
            .Default = mrYes,
            .YesCaption = "Zach. el.p.",
            .NoCaption = "Gener. CK",
            .YesToAllCaption = "Přeskočit",
            .CancelCaption = "Přerušit" });
    }
    if (answer_ == mrCancel) throw ImportBreak{ Label(person) + " - přerušeno užívatelem" };
    if (answer_ == mrYesToAll) throw Error("přeskočeno užívatelem");
    Note(person, answer_ == mrYes ? "zachován podpis" : "potvrzen ČK užívatelem");
    return answer_ == mrNo;
  }

  const QString source_;
  QString prepared_;
  QString plain_[2];
  int answer_ = mrNone;
};

// Called once the delivery is stored, because it sends the delivery's id along. A failed upload
// becomes a line in the report, not an exception, so the import goes on.
void Upload(ImportRun& run, DocumentPerson& person, const PersonImport& import) {
  // Only the last suffix is cut off: "a.b.pdf" gives "a.b". A name such as ".pdf" leaves nothing,
  // and the name of the document type is sent instead.
  const QString name = QFileInfo(import.File).completeBaseName();
  QString error;
  const bool sent =
      SendDocumentFileToSpsl({ .Ident = person.Ident,
                               .Surname = person.Text("PRIJMENI"),
                               .FirstName = person.Text("JMENO"),
                               .DeliveryId = import.DeliveryId,
                               .DocumentType = run.Choices.Type,
                               .Description = name.isEmpty() ? GetCodeName("TPISEMNOSTI", run.Choices.Type) : name,
                               .ReferenceNumber = person.Kind == 'U' ? person.Text("CJ") : QString() },
                             error);
  if (!sent) run.Report << "SELHAL EXPORT PDF SOUBORU DO SPSL: \r\n" + error;
}

// The number comes from the filed document, from the row to be replaced or from a new row. Without
// a number the file gets an import date in place of a barcode. DeliveryId in import is also a
// result, from which the caller sees whether the document was stored.
void ImportForPerson(ImportRun& run, PersonImport& import) {
  DocumentPerson person(import.Ident);
  QString work = run.Prepare(import.File);
  const bool registered = !import.Filed && person.ServiceActive() && person.KeepsFile();
  if (registered && run.TooLarge(work)) throw ImportBreak{ kTooLarge };
  const bool replaces = registered && import.ReplacedRow != 0;
  const bool overSignature =
      (import.Filed || registered) && !replaces && run.EndangersSignature(work) && run.AskAboutSignature();

  NumberedRow row;
  if (import.Filed) {
    row = { 0, import.Filed->Cj, import.Filed->Pid };
  } else if (replaces) {
    const auto marked = run.UndispatchedRow(person, "and ID = " + QString::number(import.ReplacedRow));
    if (!marked) throw Error("Označenou písemnost již nelze nahradit.");
    row = *marked;
  } else if (registered) {
    run.AskAboutReserved({ { person.Ident, import.File } });
    row = run.NewRow(person, "Nepodařilo se zjistit ČJ ze spisovky pro soubor " + import.File + ": ");
  }
  // Only a row made by this call is dropped, and only while no delivery is stored. A failure after
  // Store, for instance in LinkMatter, leaves it.
  const auto tidy = qScopeGuard([&] {
    if (row.Id && !replaces && !import.DeliveryId) Attempt([&] { run.DropIfEmpty(row.Id); });
  });
  work = run.Signed(row.Cj.isEmpty() ? run.WithImportDate(work) : run.WithBarcode(work, row, overSignature), person);

  const SpslId filed = import.Filed ? import.Filed->Id : SpslId();
  DeliveryToSave delivery{ .PdfFile = work,
                           .RowId = row.Id,
                           .ForceNew = true,
                           .Cj = row.Cj,
                           .Pid = row.Pid,
                           .PositiveDecision = DecisionFlag(run.Choices),
                           .FilingId = filed.Value,
                           .FilingSource = filed.Source,
                           .SendMail = "A" };
  import.DeliveryId = run.Store(person, import.File, delivery);
  if (registered) Upload(run, person, import);
  run.LinkMatter(import.File, import.DeliveryId);
  run.WriteDecisionDate(person);
}

const QStringList kNoFile = { "Nebyl nalezen importní soubor" };

}  // namespace

QStringList ImportDleFile(const QString& file, const QStringList& idents, const ImportChoices& choices) {
  if (!QFileInfo(file).isFile()) return kNoFile;
  ListRun run(file, choices);
  run.Run(idents);
  return run.Report;
}

QStringList ImportDleFileIS(PersonImport& import, const ImportChoices& choices) {
  if (!QFileInfo(import.File).isFile()) return kNoFile;
  ImportRun run(choices);
  try {
    ImportForPerson(run, import);
    run.Close();
  } catch (const ImportBreak& stop) {
    run.Report << stop.Line;
  } catch (const Error& error) {
    // Once Store has set DeliveryId, a later error no longer undoes the import, so the report
    // gives the error and then says that the import was completed.
    run.Report << error.Text << (import.DeliveryId ? "Import byl dokončen" : "Import byl přerušen.");
  }
  return run.Report;
}

// Offers the person's documents in SPSL whose numbers are not known here. An empty result means
// either an unusable answer, after a message, or that nothing new was found, without one.
std::vector<FiledDocument> LoadFileDocuments(DocumentPerson& person) {
  // Kind completes the column names: 'S' gives UPSIDENT and SIDENT, 'U' gives UPUIDENT and UIDENT.
  // Numbers from both tables serve the filter below.
  QSet<QString> known;
  for (
      Dataset& row : Rows(
          QString(
              "select UPSPSLCJ CJ from UPPRILOHA where UP%1IDENT = :ID union select CJ from DORUCOVANI where %1IDENT = :ID")
              .arg(person.Kind),
          { { "ID", person.Ident } }))
    known << row["CJ"].Text();
  const SpslAnswer answer =
      SendSpslRequest({ .Kind = SpslKind::AssignedImport,
                        .PersonName = person.Name(),
                        .Params = { "1000", "0", GetCodeListColumn("FAK", CurrentFaculty, "IDORG"), "",
                                    person.Kind == 'S' ? person.Ident : "", person.Kind == 'U' ? person.Ident : "" } });
  const XmlElement* body = answer && answer.Xml ? FindChildNode(&answer.Xml->Root(), "Body") : nullptr;
  if (!body || body->Children().empty()) {
    ShowMsg("Nepovedlo se načíst seznam dokumentu ze spisovky pro daného uchazeče/studenta");
    return {};
  }
  std::vector<FiledDocument> documents;
  const XmlElement* list = FindChildNode(body->Children().front(), "Dokumenty");
  for (const XmlElement* document : list ? list->Children() : std::vector<XmlElement*>()) {
    const QString number = ChildText(document, "CisloJednaci");
    const XmlElement* id = FindChildNode(document, "Identifikator");
    if (!number.isEmpty() && !known.contains(number))
      documents.push_back({ { ChildText(id, "HodnotaID"), ChildText(id, "ZdrojID") },
                            ChildText(document, "Nazev"),
                            number,
                            ChildText(document, "BarCode") });
  }
  return documents;
}
