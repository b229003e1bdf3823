/*
 * Takes a user's PDF through the steps of a document import and stores it as a delivery row of one
 * person. Prepare makes a work copy, the date, bar code and signature steps turn it into further
 * files, and Store or StoreCall writes the result to the database. A bar code needs the number of
 * a row, so UndispatchedRow or NewRow comes before WithBarcode, and stamping comes before Signed
 * because signed files are normally passed over. The AskAbout questions belong ahead of the files:
 * their answers stay in leftOut_, reserved_ and KeepsBefore for the rest of the run. An Error
 * carries a report line, while an ImportBreak ends the run.
 */
#include "domain/documents/import/import_steps.h"

#include <QFile>
#include <QFileInfo>
#include <QRegularExpression>

#include "common/private_folder.h"
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "domain/applicants/applicant_records.h"
#include "domain/documents/bulk/document_deletion_and_export.h"
#include "domain/documents/delivery/decision_links.h"
#include "domain/documents/delivery/delivery_record_creation.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/pdf/pdf_a_and_signature_tests.h"
#include "domain/documents/pdf/pdf_pages.h"
#include "domain/documents/signing/pdf_signer.h"
#include "domain/letters/calls/call_detail_dialog.h"
#include "domain/letters/calls/who_is_called.h"
#include "domain/services/web_application/web_requests.h"
#include "platform/files/file_bytes.h"
#include "platform/house.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// The digits behind "STIPID".
static QString ExtractStipId(const QString& text) {
  // The search is not anchored and ignores case, so "rozh_stipid4711.pdf" gives "4711". The result
  // is empty both when the word is missing and when no digit follows it directly.
  static const QRegularExpression number("STIPID([0-9]*)", QRegularExpression::CaseInsensitiveOption);
  return number.match(text).captured(1);
}

// Also runs when an exception unwinds the run, so work files and the PIN thread do not outlive a
// broken import.
ImportRun::~ImportRun() {
  Discard();
  Attempt(StopAutoPinThread);
}

// The caller passes how many lines it wrote itself before the work began. With openingLines 2 and
// one Note the report has 3 lines, so the run counts as finished but not as smooth. The comparison
// has to come before the closing lines are added.
void ImportRun::Close(qsizetype openingLines) {
  const bool smooth = Report.size() == openingLines;
  Report << "" << (smooth ? "Import proběhl v pořádku" : "Import byl dokončen");
}

// Registers a work file for Discard and hands the name back, so that a step can return it
// directly. A name that is already listed is not added twice, which keeps WorkFiles() a true count
// of different files.
QString ImportRun::Keep(const QString& file) {
  if (!files_.contains(file)) files_ << file;
  return file;
}

// Deletes from the newest backwards until the first ones remain. A caller can take WorkFiles() as
// a mark: if it was 1 and two steps added files, Discard(1) removes just those two. With the
// default 0 all of them go.
void ImportRun::Discard(qsizetype kept) {
  while (files_.size() > kept) QFile::remove(files_.takeLast());
}

QString ImportRun::Prepare(const QString& source) {
  const QByteArray bytes = LoadFile(source);
  if (!IsWholePdf(bytes)) throw Error("Soubor " + QFileInfo(source).fileName() + " není celý dokument PDF.");
  // The name is registered before anything is written, so a copy that fails halfway is still
  // removed by Discard.
  const QString copy = Keep(PrivateFileName());
  SaveFile(copy, bytes);
  const QString merged = MergePdfPages(copy, Choices.EvenPages, Choices.Attachment);
  // This is an ImportBreak, not an Error: a failed merge stops the whole run, while a source that
  // is not a whole PDF only fails by itself.
  if (merged.isEmpty()) throw ImportBreak{ "Nepodařilo se připojit PDF soubor, import byl přerušen" };
  Keep(merged);
  // Once it is signed it can no longer be converted.
  if (!DetectPdfAConformance(merged) && !IsPdfSigned(merged)) ConvertToPdfA(merged);
  return merged;
}

bool ImportRun::Signs() const { return SigningMode != kNoSignature; }

// A signing mode other than the key file and the token does not count as a change here, although
// Signs() is true for it.
bool ImportRun::StaysAsSigned(const QString& file) const {
  const bool changed = Choices.EvenPages || !Choices.Attachment.isEmpty() || SigningMode == kSignWithKeyFile ||
                       SigningMode == kSignWithToken;
  return Choices.Replace && !changed && IsPdfSigned(file);
}

bool ImportRun::EndangersSignature(const QString& file) const {
  return GetFacultyParams().pmTiskSpSlJID && IsPdfSigned(file);
}

// A signed file comes back untouched, because stamping would change what was signed. The caller
// must go on with the returned name, which may or may not be a new file. stamped_ goes to this
// step and to WithBarcode alike, so both work with the same time of the run.
QString ImportRun::WithImportDate(const QString& file) {
  if (AtUniversity() || IsPdfSigned(file)) return file;
  const ChangedPdf dated = StampImportDate(file, stamped_);
  if (dated.OutFile.isEmpty()) throw Error("SELHAL TISK DATUMU IMPORTU: " + dated.Message);
  return Keep(dated.OutFile);
}

// Without overSignature a signed file is returned with no bar code and no error. The flag matches
// the answer of AskAboutSignature, where true means that the signature may be lost.
QString ImportRun::WithBarcode(const QString& file, const NumberedRow& row, bool overSignature) {
  if (!overSignature && IsPdfSigned(file)) return file;
  // The date is printed together with the bar code under the same university rule as in
  // WithImportDate. A signed file that WithImportDate left alone therefore gets its date here when
  // overSignature is set.
  const ChangedPdf coded = StampBarcodeOnPdf({ .FileName = file,
                                               .Barcode = row.Pid,
                                               .BarcodeText = row.Cj,
                                               .DeliveryId = row.Id,
                                               .StampDate = !AtUniversity(),
                                               .AllowSigned = overSignature },
                                             stamped_);
  if (coded.OutFile.isEmpty()) throw Error(coded.Message);
  return Keep(coded.OutFile);
}

QString ImportRun::Signed(const QString& file, DocumentPerson& person) {
  if (!Signs()) return file;
  const SignedPdf result = SignPdfFile({ .FileName = file,
                                         .SignatureFile = Choices.Key.SignatureFile,
                                         .Password = Choices.Key.Password,
                                         .English = person.Text("VYJAZYK") == "ENG" });
  const QString failure = "Nepodařilo se vytvořit podepsaný PDF soubor";
  // The break is tested before the missing output, since otherwise it would be reported as the
  // failure of one file and the run would go on. trimmed() drops the line break left at the end
  // when the signer gives no error text.
  if (result.Break) throw ImportBreak{ QString(failure + ", import byl přerušen\r\n" + result.Error).trimmed() };
  if (result.OutFile.isEmpty()) throw Error(failure + ": " + result.Error);
  return Keep(result.OutFile);
}

// The limit is in bytes and still allowed itself: 48,000,000 passes and 48,000,001 does not. A
// file that does not exist has size 0 and so is not too large.
bool ImportRun::TooLarge(const QString& file) { return QFileInfo(file).size() > 48'000'000; }

// The result is the reverse of the button: Yes keeps the signature and gives false, No prints the
// bar code and gives true. Cancel does not return at all.
bool ImportRun::AskAboutSignature() {
  const int answer = ShowMessageDlgCz(
      { .Caption = "Info import",
        .Text =
            "Importovaná písemnost obsahuje el. podpis/pečeť. Při generování CK o tento podpis/pečeť příjde. Přejete si:",
        .Icon = Symbol::Warning,
        .Buttons = { mrYes, mrNo, mrCancel },
        .Default = mrYes,
        .YesCaption = "Zach. el.p.",
        .NoCaption = "Gener. CK",
        .CancelCaption = "Přerušit" });
  if (answer == mrCancel) throw ImportBreak{ "Akce přerušena užívatelem" };
  return answer == mrNo;
}

// A row that awaited its file when the connection ended holds none, and the next import must bring it.
bool HasLiveDocument(DocumentPerson& person, const QString& type, bool onlyDispatched) {
  // This text starts with "or" and must stay inside the brackets of the query, or it would match
  // rows of other persons. A row with a reserved number but no file yet counts by default, but not
  // with onlyDispatched.
  const QString waits = " or DATUMREZCJ is not null or DOCYID in (select DOCID from DOCY where DOCUMENT is not null)";
  return Value("select count(*) from DORUCOVANI d where TYPSOUBORU = :TYP and " + QString(person.Kind) +
                   "IDENT = :IDENT and " + NotCancelled("d") +
                   " and (ULOZISTEID is not null or DATUMODESLANI is not null" + (onlyDispatched ? "" : waits) + ")",
               { { "TYP", type }, { "IDENT", person.Ident } })
             .toInt() > 0;
}

// The text in more is put at the end of the where clause, so it has to begin with "and".
void ImportRun::AskAboutStored(const QMultiMap<QString, QString>& names, const QString& more) {
  if (!Choices.Multi || Choices.Replace) return;
  QMultiMap<QString, QString> stored;
  for (Dataset& row : Rows(QString("select distinct %1IDENT IDENT, IMPORTFILENAME from DORUCOVANI d"
                                   " where TYPSOUBORU = :TYP and %1IDENT is not null and IMPORTFILENAME is not null"
                                   " and KDY > add_months(sysdate, -1) and %2 %3")
                               .arg(AgendaLetter())
                               .arg(NotCancelled("d"), more),
                           { { "TYP", Choices.Type } })) {
    // Person and file name must match as a pair. The same file name stored for somebody else does
    // not count.
    if (names.contains(row["IDENT"].Text(), row["IMPORTFILENAME"].Text()))
      stored.insert(row["IDENT"].Text(), row["IMPORTFILENAME"].Text());
  }
  if (stored.isEmpty() || AskYesNo("Počet písemností, které už byly z těchto souborů uloženy: " +
                                       QString::number(stored.size()) + "\r\nChcete je uložit ještě jednou",
                                   true))
    return;
  // Replacing the whole map loses nothing from AskAboutOld: that one fills it only with
  // Choices.Replace, and this method returns early then.
  leftOut_ = stored;
}

// Call this before AskAboutPersonal, which reads leftOut_ and adds to it, while the assignment
// here would overwrite what it had added.
void ImportRun::AskAboutOld(const QMultiMap<QString, QString>& names, bool deletes) {
  if ((!deletes && !Choices.Replace) || Choices.Type == "STORNO" || IsCallDocument(Choices.Type)) return;
  const QDate since = Clock().date().addMonths(-3);
  QMultiMap<QString, QString> old;
  // A deletion concerns all of a person's rows, so the oldest one decides (min); a replacement
  // takes the newest, so that one decides (max). With rows five months and one month old, the
  // person is counted for a deletion but not for a replacement.
  for (Dataset& row : Rows(QString(R"(
         select d.%1IDENT IDENT from DORUCOVANI d join DOCY y on y.DOCID = d.DOCYID
          where d.TYPSOUBORU = :TYP and d.%1IDENT is not null and d.DATUMODESLANI is null and y.DOCUMENT is not null
            and %2 and %3
          group by d.%1IDENT having %4(d.KDY) < :SINCE)")
                               .arg(AgendaLetter())
                               .arg(OwnDocuments("d"), NotCancelled("d"), deletes ? "min" : "max"),
                           { { "TYP", Choices.Type }, { "SINCE", since } })) {
    for (const QString& file : names.values(row["IDENT"].Text())) old.insert(row["IDENT"].Text(), file);
  }
  const QString question = "Počet osob, kterým zůstala neodeslaná písemnost tohoto typu starší než tři měsíce: " +
                           QString::number(old.uniqueKeys().size()) + "\r\nMá se " +
                           (deletes ? "odstranit" : "nahradit") + " i ta";
  if (old.isEmpty() || AskYesNo(question, true)) return;
  // After a No, a deletion keeps a date limit instead of a list of files, because it concerns rows
  // already stored and not the files to import.
  if (deletes)
    KeepsBefore = since;
  else
    leftOut_ = old;
}

void ImportRun::AskAboutPersonal(const QMultiMap<QString, QString>& names) {
  if (!Choices.Replace || IsCallDocument(Choices.Type)) return;
  QMultiMap<QString, QString> personal;
  for (Dataset& row : Rows(QString(R"(
         select d.%1IDENT IDENT, d.IMPORTFILENAME from DORUCOVANI d join DOCY y on y.DOCID = d.DOCYID
          where d.TYPSOUBORU = :TYP and d.%1IDENT is not null and d.DATUMODESLANI is null and y.DOCUMENT is not null
            and %2 and %3
          order by d.ID)")
                               .arg(AgendaLetter())
                               .arg(OwnDocuments("d"), NotCancelled("d")),
                           { { "TYP", Choices.Type } })) {
    // Rows come in ascending ID and each one first clears the person's entry, so the last row
    // decides. If row 10 has no import file name and row 12 has one, row 10 adds the person and
    // row 12 takes him out again.
    const QString person = row["IDENT"].Text();
    personal.remove(person);  // the newest one is replaced
    if (!row["IMPORTFILENAME"].IsNull() || leftOut_.contains(person)) continue;
    for (const QString& file : names.values(person)) personal.insert(person, file);
  }
  if (!personal.isEmpty() &&
      !AskYesNo("Počet osob, kterým čeká na odeslání písemnost vytvořená programem: " +
                    QString::number(personal.uniqueKeys().size()) + "\r\nMá se společným souborem nahradit i ta",
                true))
    leftOut_.unite(personal);
}

void ImportRun::AskAboutReserved(const QMultiMap<QString, QString>& names) {
  if (Choices.Replace || Choices.Type == "STORNO" || IsCallDocument(Choices.Type) || !IsSpslActive()) return;
  for (Dataset& row : Rows(QString(R"(
         select d.%1IDENT IDENT, d.ID, d.CJ, d.PID from DORUCOVANI d left join DOCY y on y.DOCID = d.DOCYID
          where d.TYPSOUBORU = :TYP and d.%1IDENT is not null and d.DATUMREZCJ > add_months(sysdate, -3)
            and d.DATUMODESLANI is null and d.ULOZISTEID is null and d.CJ is not null and y.DOCUMENT is null
            and %2 and %3
          order by d.ID)")
                               .arg(AgendaLetter())
                               .arg(OwnDocuments("d"), NotCancelled("d")),
                           { { "TYP", Choices.Type } })) {
    // A later row overwrites an earlier one, so a person with several reserved numbers keeps the
    // one with the highest ID.
    if (names.contains(row["IDENT"].Text()))
      reserved_[row["IDENT"].Text()] = { row["ID"].AsInt(), row["CJ"].Text(), row["PID"].Text() };
  }
  if (!reserved_.isEmpty() && !AskYesNo("Počet osob, které mají číslo jednací této písemnosti už rezervované: " +
                                            QString::number(reserved_.size()) + "\r\nMá se použít",
                                        true))
    reserved_.clear();
}

// The folder is cut off before comparing, so the names given to the AskAbout methods must be bare
// file names too.
bool ImportRun::IsLeftOut(const DocumentPerson& person, const QString& file) const {
  return leftOut_.contains(person.Ident, QFileInfo(file).fileName());
}

// Goes from the newest row back and takes the first that has a PID or a number of the records
// service; others are skipped, and the result is empty if none fits. The text in more stands
// before "order by" and must begin with "and".
std::optional<NumberedRow> ImportRun::UndispatchedRow(DocumentPerson& person, const QString& more) const {
  for (Dataset& row :
       Rows("select ID, CJ, PID from DORUCOVANI d where TYPSOUBORU = :TYP and " + QString(person.Kind) +
                "IDENT = :IDENT and " + OwnDocuments("d") + " and " + NotCancelled("d") +
                " and DATUMODESLANI is null and CJ is not null and DOCYID is not null " + more + " order by ID desc",
            { { "TYP", Choices.Type }, { "IDENT", person.Ident } })) {
    if (!row["PID"].IsNull() || IsRecordsServiceCj(row["CJ"].Text(), true))
      return NumberedRow{ row["ID"].AsInt(), row["CJ"].Text(), row["PID"].Text() };
  }
  return {};
}

NumberedRow ImportRun::NewRow(DocumentPerson& person, const QString& failure) {
  // take() also removes the entry, so a second document for the same person gets a row of its own
  // instead of the same number again.
  if (HasReserved(person)) return reserved_.take(person.Ident);
  DeliveryRecord record;
  const DeliveryRequest request{ .RecordPrefix = person.Kind,
                                 .RecordKey = person.Ident,
                                 .PersonKey = person.Text("OIDENT"),
                                 .WebId = person.Text("WEBID"),
                                 .DocumentType = Choices.Type,
                                 .SendByMail = "A",
                                 .LookupExisting = !Choices.Multi };
  if (!CreateDeliveryRecord(request, record)) throw Error(failure + record.ErrorText);
  return { record.Id.toInt(), record.ReferenceNumber, record.Pid };
}

// Rows with a reserved number are kept, so a reserved row that NewRow handed out survives a failed
// file and can be offered again.
void ImportRun::DropIfEmpty(int deliveryId) {
  const QVariant empty = Value(R"(
      select 1 from DORUCOVANI D join DOCY on DOCID = D.DOCYID
       where D.ID = :ID and DOCUMENT is null and D.DATUMREZCJ is null and D.DATUMODESLANI is null)",
                               { { "ID", deliveryId } });
  if (!empty.isNull()) GiveBackDocument(deliveryId);
}

int ImportRun::Store(DocumentPerson& person, const QString& source, DeliveryToSave delivery) {
  delivery.Prefix = person.Kind;
  delivery.PersonRow = &person.Row;
  delivery.DocType = Choices.Type;
  delivery.Combined = "N";
  // This is the name of the user's file, not of the work copy. AskAboutStored later recognises
  // repeated files by it, and AskAboutPersonal takes a row without it for a letter made by the
  // program.
  delivery.ImportFileName = QFileInfo(source).fileName();
  delivery.ShowErrors = false;
  const SavedDelivery saved = SaveDeliveryRecord(delivery);
  if (!saved) throw Error("SELHAL IMPORT PDF SOUBORU: " + saved.ErrorText);
  return saved.RowId;
}

// Which values are needed depends on the kind, and any kind but the two named needs the longest
// list. An empty text equals a null one in this test, so both count as missing.
bool ImportRun::KnowsCall() const {
  const QStringList needed = call_.Kind == "VYZVY" ? QStringList{ call_.Days, call_.Reason, call_.State }
                             : call_.Kind == "VYZVYZ"
                                 ? QStringList{ call_.Measure, call_.EnrolmentDate, call_.HoursFrom, call_.HoursTo }
                                 : QStringList{ call_.Reason,  call_.EnrolmentDate, call_.State, call_.HoursFrom,
                                                call_.HoursTo, call_.Text,          call_.Note };
  return !needed.contains(QString());
}

int ImportRun::StoreCall(DocumentPerson& person, const QString& source, DeliveryToSave delivery) {
  const Error unknown("NEZNAME CISLO SPISU/PRERUSENO OBSLUHOU");
  // Only a student has a number to use here; for any other kind it stays empty and the call is
  // refused below.
  delivery.Cj = person.Kind == 'S' ? person.Text("STCISLO") : QString();
  if (const QString why = WhyNotCalled(person, Choices.Type, false); !why.isEmpty()) throw Error(why);
  if (delivery.Cj.isEmpty() || callRefused_) throw unknown;
  // The dialog appears only while something is missing, and its answers stay in call_ for the
  // following files. A refusal is remembered as well, so later files fail at the check above
  // without another question.
  callRefused_ = !KnowsCall() && !AskImportCallDefaults(call_);
  if (callRefused_) throw unknown;
  // The key and number of this person go into a copy, so that call_ keeps only what the calls have
  // in common.
  StudentCall call = call_;
  call.StudyKey = person.Ident;
  call.ReferenceNumber = delivery.Cj;
  DbTransaction together;  // no call without its document
  if (!SaveStud2Vyzva(call, delivery.Note)) throw unknown;
  const int row = Store(person, source, delivery);
  // Store throws when it fails, which skips this line and leaves the call uncommitted as well.
  together.Commit();
  return row;
}

// Without digits after STIPID in the file name the scholarship step is skipped, and only the
// general linking is done.
void ImportRun::LinkMatter(const QString& source, int deliveryId) const {
  // A number in a file's name must not tie another student's scholarship to this decision.
  if (const QString scholarship = ExtractStipId(QFileInfo(source).fileName()); !scholarship.isEmpty())
    Change(
        "update STIP set IDROZH = :ID where STIPID = :STIP and SIDENT = (select SIDENT from DORUCOVANI where ID = :ID)",
        { { "ID", deliveryId }, { "STIP", scholarship } },
        "Písemnost byla uložena, ale nepodařilo se ji připojit ke stipendiu");
  LinkMatterOfFile(deliveryId);
}

// With no date chosen nothing is written, so callers need not check for it first.
void ImportRun::WriteDecisionDate(DocumentPerson& person) const {
  if (!Choices.DecisionDate.isNull())
    SetApplicantDecisionField({ person.Ident.toInt(), Choices.DecisionDate, Choices.Type, Choices.OverwriteDate });
}
