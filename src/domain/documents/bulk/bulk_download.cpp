/*
 * Collects stored PDFs of the listed persons, either merged in memory into one file or saved one
 * by one into a folder. BulkDownloadDocuments first lets Ask fix the copies, the period and the
 * target, because the query and the reading of each row depend on them. For each person
 * TakeDocumentsOf runs the query from Statement and passes its rows to Take, which fills the
 * merged PDF or the folder. Finish then saves the merged file, shows the notes gathered on the way
 * and may record the posting.
 */
#include "domain/documents/bulk/bulk_download.h"

#include <QFile>

#include "common/forms/zoom_and_forms.h"
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/dates_and_holidays.h"
#include "domain/codelists/document_option_dialog.h"
#include "domain/documents/bulk/document_list_walk.h"
#include "domain/documents/delivery/code_list_texts.h"
#include "domain/documents/delivery/delivery_files.h"
#include "domain/documents/delivery/delivery_record.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/dispatch/outdated_letters.h"
#include "domain/documents/dispatch/outgoing_document.h"
#include "platform/files/file_bytes.h"
#include "platform/house.h"
#include "platform/pdf/pdf_document.h"
#include "shell/main_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

namespace {
enum class Copies { Originals, Duplicates, Both };

// The state of one run. It keeps a reference to the caller's BulkDownload, which must therefore
// outlive it.
class Download {
 public:
  explicit Download(const BulkDownload& given) : given_(given) {}
  bool Ask();  // false = cancelled
  void TakeDocumentsOf(const Addressee& person);
  void Finish(const DocumentWalkEnd& end);

 private:
  bool AskCopies();
  bool AskFile();
  QString Statement() const;
  void Take(Dataset& row, const Addressee& person);
  void Merge(const QByteArray& file, Dataset* dividedBy = nullptr);
  void AskWhetherPosted() const;

  const BulkDownload& given_;
  Copies copies_ = Copies::Both;
  // Empty = no limit of time. Otherwise the column of DORUCOVANI that is compared with SINCE and
  // UNTIL in values_.
  QString dateColumn_;
  // Bound to the query of every person; only IDENT is replaced from one person to the next.
  QVariantMap values_;
  QString folder_, mergedFile_;  // one of them is set
  PdfDocument merged_;
  int count_ = 0;
  QStringList notes_;
  QList<int> ready_;  // to be posted as they are
};
}  // namespace

bool Download::AskCopies() {
  DialogQuestion question{ .Caption = "Typ stažení",
                           .Text = "Zvolte požadovaný typ stažení:",
                           .Buttons = { mrYes, mrNo, mrYesToAll, mrCancel },
                           .Default = mrYes,
                           .YesCaption = "o&riginály",
                           .NoCaption = "&stejnopisy",
                           .YesToAllCaption = "&obojí",
                           .CancelCaption = "&zmiz",
                           .StayOnTop = true };
  // Delivered documents are taken either as originals or as duplicates, so the button for both is
  // removed.
  if (given_.What == DownloadOf::Delivered) std::erase(question.Buttons, mrYesToAll);
  const int answer = ShowMessageDlgCz(question);
  // A cancelled dialog also ends as Both, but the false returned below stops the run before that
  // is used.
  copies_ = answer == mrYes ? Copies::Originals : answer == mrNo ? Copies::Duplicates : Copies::Both;
  return answer != mrCancel;
}

bool Download::AskFile() {
  TSaveDialog dialog;
  dialog.Filter = "*.pdf|*.pdf";
  dialog.AskOverwrite = false;  // asked here, of the name with its ending
  if (!dialog.Execute()) return false;
  // The ending is added only where the name has none: "letters" becomes "letters.PDF", while
  // "letters.pdf" stays. The question about replacing must come after this, as it concerns the
  // final name.
  mergedFile_ = dialog.FileName + (dialog.FileName.contains(".PDF", Qt::CaseInsensitive) ? "" : ".PDF");
  return !QFile::exists(mergedFile_) ||
         AskYesNo("Soubor\r" + mergedFile_ + "\r" + "již existuje. Přejete si ho nahradit", true);
}

bool Download::Ask() {
  // Receipts have neither copies nor a period: copies_ stays Both, dateColumn_ stays empty and the
  // result is always one file.
  if (given_.What == DownloadOf::Receipts) return AskFile();
  if (!AskCopies()) return false;
  const QDate today = Clock().date();
  // The answers come back by position: 0 is the choice of the period, 1 and 2 the day and time of
  // its start, 3 and 4 those of its end, 5 the folder. The preset runs from yesterday's midnight
  // to today's, so on 5 May it offers the whole of 4 May.
  const std::optional<QStringList> options =
      AskOptions(1, { given_.What == DownloadOf::Delivered ? "1" : "0", DateToText(today.addDays(-1)), "00:00:00",
                      DateToText(today), "00:00:00" });
  if (!options) return false;
  if (options->value(0) != "0") {
    dateColumn_ = options->value(0) == "1" ? "KDY" : "DATUMODESLANI";
    const auto moment = [&](int at) {
      return ParseDateTime(options->value(at) + " " + options->value(at + 1)).value_or(QDateTime());
    };
    values_ = { { "SINCE", moment(1) }, { "UNTIL", moment(3) } };
  }
  // Just one of folder_ and mergedFile_ gets set, and an empty folder_ later means merging. A
  // folder that was not chosen therefore has to cancel the run.
  if (options->value(5) != "1") return AskFile();
  folder_ = ChooseFolder("Zvolte složku pro export PDF", WorkDir).value_or("");
  return !folder_.isEmpty();
}

QString Download::Statement() const {
  QString wanted = "d.DORUCENKYID is not null";
  // The document may lie in the database or in the outside storage. The left join below keeps the
  // rows of the second kind, which need not have a row in DOCY.
  if (given_.What != DownloadOf::Receipts) wanted = "(y.DOCUMENT is not null or d.ULOZISTEID is not null)";
  if (given_.What == DownloadOf::Delivered) wanted += " and d.DATUMODESLANI is not null";
  if (given_.What == DownloadOf::Undelivered)
    wanted += " and d.DATUMODESLANI is null and d.DATUMVYPRAVENI is null and " + CallInForce("d");
  // A period given by the user replaces the exclusion of letters from former years, so that older
  // ones can be reached by naming their dates.
  if (!dateColumn_.isEmpty())
    wanted += " and d." + dateColumn_ + " between :SINCE and :UNTIL";
  else if (given_.What == DownloadOf::Undelivered && WorksOnApplications())
    wanted += " and not " + PostedInFormerYear("d");
  // The nvl keeps rows without a STAV; a bare comparison of null with 'S' would drop them.
  // Receipts come newest first, which TakeDocumentsOf relies on when it takes one of each type.
  return QString(R"(
      select d.* from DORUCOVANI d left join DOCY y on y.DOCID = d.DOCYID
       where d.%1IDENT = :IDENT and d.TYPSOUBORU in (%2) and nvl(d.STAV, '-') <> 'S' and %3
       order by d.ID %4)")
      .arg(AgendaLetter(), QuoteList(given_.Codes), wanted, given_.What == DownloadOf::Receipts ? "desc" : "");
}

// A document that holds the original and its duplicates is divided as its row says, else in halves.
void Download::Merge(const QByteArray& file, Dataset* dividedBy) {
  if (file.isEmpty()) return;
  PdfDocument document = PdfDocument::Read(file);
  const int pages = document.PageCount();
  // Without a row to divide by, the whole document is wanted.
  if (!dividedBy) return merged_.AppendPages(document);
  Dataset& row = *dividedBy;
  // A single page cannot be divided, and a row with "N" says that the file holds one document.
  // Both go in whole, whichever copy was chosen.
  if (pages == 1 || row["SDRUZENY"].Text() == "N") return merged_.AppendPages(document);
  // The original comes first in the file. With 6 pages and 4 recorded, pages 1 to 4 are the
  // original and 5 to 6 the duplicate. Without a recorded count 6 pages give 3 and 3, and 5 pages
  // give 2 and 3, since 2.5 is rounded to the even number. The clamp keeps a recorded count larger
  // than the file from asking for pages that are not there.
  const int original = !row["POCETSTRANO"].IsNull() && row["SDRUZENY"].AsFlag()
                           ? std::clamp(row["POCETSTRANO"].AsInt(), 0, pages)
                           : int(std::nearbyint(pages / 2.0));
  if (copies_ == Copies::Originals)
    merged_.AppendPages(document, 0, original);
  else
    merged_.AppendPages(document, original, pages - original);
}

void Download::Take(Dataset& row, const Addressee& person) {
  const int id = row["ID"].AsInt();
  if (given_.What == DownloadOf::Receipts) {
    Merge(ReadDeliveryPdf({ id, DeliveryPart::Receipt }));
    ++count_;
    return;
  }
  // With two files the first slot holds the duplicate and the second the original, so each is read
  // only if it is wanted.
  const bool twoDocuments = !row["DOCYID2"].IsNull() || !row["ULOZISTEID2"].IsNull();
  const bool combined = !twoDocuments && row["SDRUZENY"].AsFlag() && !row["POCETSTRANO"].IsNull();
  const bool inDatabase = row["ULOZISTEID"].IsNull(), undelivered = given_.What == DownloadOf::Undelivered;
  QByteArray duplicate, original;
  if (twoDocuments) {
    if (copies_ != Copies::Originals) duplicate = ReadDeliveryPdf({ id });
    if (copies_ != Copies::Duplicates) original = ReadDeliveryPdf({ .DeliveryId = id, .Slot = DocumentSlot::Second });
  } else if (combined && folder_.isEmpty()) {
    // One file holds both copies. It is read whole whatever was chosen, and Merge cuts out the
    // wanted part below.
    duplicate = ReadDeliveryPdf({ id });
  } else if (inDatabase && undelivered) {  // the only document is the original
    // If only duplicates are wanted, nothing is read and the row adds just the note below.
    if (copies_ != Copies::Duplicates) original = ReadDeliveryPdf({ id });
  } else {
    (!inDatabase && copies_ == Copies::Originals ? original : duplicate) = ReadDeliveryPdf({ id });
  }
  if (!twoDocuments && !combined && copies_ != Copies::Originals)
    notes_ << person.Line() + " : písemnost neobsahuje stejnopis";

  if (folder_.isEmpty()) {
    Merge(original);
    // The row is passed only when one copy is wanted out of a single file. Two separate files, or
    // the choice of both, are appended undivided.
    Merge(duplicate, twoDocuments || copies_ == Copies::Both ? nullptr : &row);
  } else {
    const QString name = folder_ + ExportFileName({ row["TYPSOUBORU"].Text(), row["ID"].Text(), row["DOCYID"].Text(),
                                                    person.Ident, person.Name() });
    if (!duplicate.isEmpty()) SaveFile(name, duplicate);
    // The last four characters, the ending, are replaced, so "x.PDF" gives "x - O.PDF". Without
    // the other name the original would overwrite the duplicate saved just before.
    if (!original.isEmpty()) SaveFile(name.chopped(4) + " - O.PDF", original);
  }
  // A row counts once even if both its files were taken, and not at all if nothing was read.
  count_ += !duplicate.isEmpty() || !original.isEmpty();
}

// The first reason found is returned and the later ones are not looked for. The age matters for
// studies only: on 15 May a letter made on 14 February is doubted, one made on 15 February is not.
QString DoubtAboutPosting(const OutgoingDocument& document, const QDate& made) {
  if (const QString why = WhyOutdated(document); !why.isEmpty()) return "písemnost už neodpovídá skutečnosti, " + why;
  if (NamesFormerAddress(document)) return "adresa se od vytvoření písemnosti změnila";
  const bool old = WorksOnStudies() && made < Clock().date().addMonths(-3);  // it may have been posted then
  return old ? "písemnost je ze dne " + DateToText(made) : QString();
}

void Download::TakeDocumentsOf(const Addressee& person) {
  values_["IDENT"] = person.Ident;
  QSet<QString> receiptsOf;  // only the newest of each type is taken
  for (Dataset& row : Rows(Statement(), values_)) {
    if (given_.What == DownloadOf::Receipts && receiptsOf.contains(row["TYPSOUBORU"].Text())) continue;
    // The type is noted before the receipt is read, so if the newest one fails, no older one takes
    // its place.
    receiptsOf << row["TYPSOUBORU"].Text();
    try {
      Take(row, person);
      if (given_.What != DownloadOf::Undelivered) continue;  // these are printed, and posted by hand
      const OutgoingDocument document = ReadOutgoingDocument(row["ID"].AsInt());
      // A doubted document only gets a note. It stays out of ready_, so the later question about
      // posting cannot stamp it as sent.
      if (const QString doubt = DoubtAboutPosting(document, row["KDY"].AsDay()); !doubt.isEmpty())
        notes_ << person.Line() + " : " + doubt;
      else if (IsOwnDocument(row) && CountsWhenPosted(document.Type))
        ready_ << document.Id;
    } catch (const Error& error) {
      // The failure belongs to this row alone; the loop goes on with the person's next document.
      notes_ << person.Line() + " : " + error.Text.simplified();
    } catch (const Abort&) {
      // Abort is caught here too, so that one document which could not be fetched does not end the
      // whole walk.
      notes_ << person.Line() + " : dokument se nepodařilo stáhnout";
    }
  }
}

// Elsewhere than at the university nobody else records what leaves on paper.
void Download::AskWhetherPosted() const {
  // A run that took duplicates only has put no originals into the user's hands, so there is
  // nothing to post.
  if (AtUniversity() || copies_ == Copies::Duplicates || ready_.isEmpty()) return;
  // No is the default because a yes stamps every document in ready_ as sent.
  const int answer = ShowMessageDlgCz(
      { .Caption = "Hromadné stažení písemností",
        .Text = QString("Počet uložených písemností, které čekají na odeslání: %1\r\n\r\nPosíláte je poštou? Po "
                        "odpovědi Ano se u nich zaznamená dnešní datum odeslání.")
                    .arg(ready_.size()),
        .Default = mrNo });
  if (answer != mrYes) return;
  // One time of the server is used for all, and the transaction records either the whole batch or
  // none of it.
  const QDateTime now = GetServerDateTime();
  DbTransaction together;
  for (const int id : ready_) RecordPosting(id, now);
  together.Commit();
  if (HostMainWindow) HostMainWindow->RefreshTabs();
}

void Download::Finish(const DocumentWalkEnd& end) {
  // In a run into a folder nothing is merged, so no file is written here. A walk that was stopped
  // still saves the pages gathered so far.
  if (merged_.PageCount() > 0) merged_.Save(mergedFile_);
  const QString result =
      count_ ? "Ukládání PDF dokumentu ukončeno" : "Nebyla nalezena žádná požadavaná data, PDF dokument nebyl vytvořen";
  ShowWalkReport(
      { .FailuresTitle = "Hromadné stažení písemností\r\n\r\n" + result, .Failures = notes_, .Done = result }, end);
  // After a stopped walk the batch is incomplete, so no posting is offered.
  if (!end.Stopped) AskWhetherPosted();
}

void BulkDownloadDocuments(Dataset& list, const BulkDownload& given) {
  if (!list.Active() || list.Empty() || (given.Warn && !MayRunOver(list, "Hromadné stažení písemností"))) return;
  Download download(given);
  if (!download.Ask()) return;
  // The walk is an argument of Finish and so is over before the merged file is saved and the
  // report shown.
  download.Finish(WalkDocumentList(list, { "Hromadné stažení písemností" },
                                   [&](const Addressee& person) { download.TakeDocumentsOf(person); }));
}
