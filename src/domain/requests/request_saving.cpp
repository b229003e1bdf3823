/*
 * Writes a request to the database together with the rows that depend on it. StoreRequest runs in
 * the caller's transaction: it completes the row, works out what has changed against the old
 * values, posts, and then carries the changes over to the application, the copied requests and the
 * letters. RegisterRequest follows once a new request is committed; it obtains the reference
 * number, keeps it in a transaction of its own and attaches the scan. An application that must
 * wait for a number is therefore marked as appealed in that second step, not in the first.
 */
#include "domain/requests/request_saving.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/appeals/appeal_record.h"
#include "domain/applicants/application_and_request_pdfs.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/requests/incoming_documents_rules.h"
#include "domain/services/records_service/document_registration.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// Written into the reasons of the refusal, and searched for there to tell that the refusal was
// already made.
static const QString kPremature = "předčasné odvolání";

// Leaves a column alone when it already holds the value, so that completing an unchanged row does
// not set it again.
static void Put(Dataset& row, const char* column, const QVariant& value) {
  if (row[column].Value() != value) row[column].Set(value);
}

// Such an appeal did not come through the records service, which would have marked the application.
static bool MarksApplication(Dataset& request) {
  // The tests must hold together: a request of type P without SPSLPODID, agenda S or U at a
  // university, and the faculty's parameter switched on. The row is read as it is now, so a type
  // just changed to P counts at once.
  return AtUniversity() && IsOneOf(AgendaLetter(), "SU") && GetFacultyParams(CurrentFaculty).pmSPSLPovolZADOSTP &&
         request["TYP"].Text() == "P" && request["SPSLPODID"].IsNull();
}

static void RefuseAsPremature(Dataset& request) {
  // The search for the phrase makes this happen once. On the next save the reasons already contain
  // it, and a result that the clerk has changed since then is not overwritten.
  if (RunningProgram == 'O' || !request["VADAPREDODV"].AsFlag() || request["TYP"].Text() != "P" ||
      request["ODUVODNENIZ"].Text().contains(kPremature))
    return;
  request["VYSLEDEKZ"].Set(kRefused);
  request["DVYSLEDEKZ"].Set(Clock().date());
  // With empty reasons the sum begins with a space, which trimmed() removes; otherwise the phrase
  // follows the text that is there.
  request["ODUVODNENIZ"].Set((request["ODUVODNENIZ"].Text() + ' ' + kPremature).trimmed());
}

static void TakeRefusalBack(Dataset& request) {
  // Acts only in the save that switches the flag off: the old value is A and the present one is
  // not set. A result that is no longer a refusal, or has no date, is left as it is.
  if (request["VADAPREDODV"].OldValue() != "A" || request["VADAPREDODV"].AsFlag() ||
      request["VYSLEDEKZ"].Text() != kRefused || request["DVYSLEDEKZ"].IsNull())
    return;
  request["VYSLEDEKZ"].Set(kUndecided);
  request["DVYSLEDEKZ"].Clear();
  request["ODUVODNENIZ"].Clear();
}

// Brings the dependent columns in line with the type and the flags before the row is posted. Of
// the two steps about a premature appeal at most one acts, since the first needs VADAPREDODV off
// and the second needs it on.
static void Complete(const RequestInHand& request) {
  Dataset& row = request.Row;
  if (MarksApplication(row)) {
    // The day of the review follows the day of receipt as long as the two were equal. When DZADOST
    // goes from 3 May to 4 May, a DPREZKUM of 3 May moves along, while one of 10 May stays. With
    // no day of receipt the present time is taken.
    if (row["DPREZKUM"].IsNull() || row["DPREZKUM"].Value() == row["DZADOST"].OldValue())
      Put(row, "DPREZKUM", row["DZADOST"].IsNull() ? QVariant(Clock()) : row["DZADOST"].Value());
    Put(row, "PREZKUM", "A");
  }
  TakeRefusalBack(row);
  RefuseAsPremature(row);
  const bool substitute = row["TYP"].Text() == "N";
  const SubstituteDetail& detail = request.Detail;
  // Both columns belong to type N. For another type they are emptied, so a request whose type was
  // changed keeps no choice or date from before.
  Put(row, "VYSLEDEKN", substitute ? QVariant(QString::number(detail.Chosen)) : QVariant());
  Put(row, "DVYSLEDEKN",
      substitute && detail.NamesDate() ? QVariant(TextToDate(detail.DateOfChoice()).startOfDay()) : QVariant());
  if (row["TYP"].Text() != "M") Put(row, "ZDRAVI", {});
  // A row that names itself in IDRODIC keeps it, and so does a copy that still follows its
  // original. As IsCopiedRequest looks at the type being saved, a copy changed from N to another
  // type loses its link here.
  if (row["IDRODIC"].Text() != row["ID"].Text() && !IsCopiedRequest(row)) Put(row, "IDRODIC", {});  // on its own now
  row["DT"].Set(GetServerDateTime());
  row["KDO"].Set(CurrentUserId);
}

// The columns are pasted into the statement as SQL, with their values bound by name. ID and WHO
// are filled in here, so a caller must not use these two names for values of its own.
static void MarkApplication(Dataset& request, const QString& columns, QVariantMap values) {
  values.insert({ { "ID", request["UIDENT"].Value() }, { "WHO", CurrentLogin } });
  Change("update PRIHLASKA set " + columns + ", UKDO = :WHO, UDT = sysdate where UIDENT = :ID", values);
  HoldBackAppealed({ "d.UIDENT = :ID", { { "ID", request["UIDENT"].Value() } } });
}

// One that came before the decision is no appeal against it, as when that is marked later.
static void MarkAppealed(Dataset& request) {
  // Relies on Complete having run on the same row, as that is what fills an empty DPREZKUM, from
  // which the application takes its UPDPRIJETI.
  if (!MarksApplication(request) || request["VADAPREDODV"].AsFlag()) return;
  MarkApplication(request, "UPREZKUM = 'A', UPDPRIJETI = :OBDRZENO", { { "OBDRZENO", request["DPREZKUM"].Value() } });
}

namespace {
// What a save changes of the application's own mark. Any other correction leaves it, or an appeal that was withdrawn
// would be lodged again by whoever notes that at its request.
struct AppealMarks {
  // Lodged asks for MarkAppealed, which still tests the type itself; Premature asks for the mark
  // to be worked out anew.
  bool Lodged, Premature;
  QVariant FormerDay;  // of an appeal whose day was put right
};
}  // namespace

// A new request does not stay without its number: the application is marked once it has got it.
static AppealMarks MarksChangedBy(const RequestInHand& request) {
  const auto changed = [&](const char* column) { return request.Row[column].Text() != request.Row[column].OldText(); };
  // A new request has no former day to replace, and one that does not mark the application has no
  // day there to correct.
  const bool otherDay = !request.Facts.IsNew && MarksApplication(request.Row) && changed("DZADOST");
  // A new request that waits for a number is left to KeepNumbers. For an existing one a changed
  // type is enough: from J to P the application gets marked, from P to J MarkAppealed finds that
  // it has nothing to do.
  return { .Lodged = request.Facts.IsNew ? !request.Facts.Numbered : changed("TYP"),
           .Premature = !request.Facts.IsNew && request.Facts.NewestAppeal && changed("VADAPREDODV"),
           .FormerDay = otherDay ? request.Row["DZADOST"].OldValue() : QVariant() };
}

static void WriteApplication(const RequestInHand& request, const AppealMarks& changed) {
  Dataset& row = request.Row;
  if (changed.Lodged) MarkAppealed(row);
  // The application's day is replaced only while it is still the former day of this request. If it
  // was 3 May and the request moves to 4 May, an application with 3 May follows, and one that
  // holds 1 May from elsewhere keeps it. The times are cut off on both sides.
  if (!changed.FormerDay.isNull())
    Change("update PRIHLASKA set UPDPRIJETI = :DAY where UIDENT = :ID and trunc(UPDPRIJETI) = trunc(:FORMER)",
           { { "DAY", row["DZADOST"].AsDay() }, { "ID", row["UIDENT"].Value() }, { "FORMER", changed.FormerDay } });
  // Without an appeal there is no day of its receipt, or the application cannot be saved any more.
  if (changed.Premature) {
    // Asked after the row is posted. A valid day keeps the application marked, and nvl lets a day
    // that it already has take precedence; without one both the mark and the day go.
    const QDate day = FirstAppealed(row["UIDENT"].Text());
    if (day.isValid())
      MarkApplication(row, "UPREZKUM = 'A', UPDPRIJETI = nvl(UPDPRIJETI, :OBDRZENO)", { { "OBDRZENO", day } });
    else
      MarkApplication(row, "UPREZKUM = 'N', UPDPRIJETI = null", {});
  }
  // UPREZKUM is a table here, while above it is a column of PRIHLASKA. Its row is found by the
  // reference number, so a request without one is passed over. This repeats at each save with the
  // flag on, not just when the flag changes.
  if (RunningProgram != 'O' && row["VADAPREDODV"].AsFlag() && row["TYP"].Text() == "P" && !row["CJZ"].IsNull()) {
    Change("update UPREZKUM set UPDPRIJETI = null where UPCJ = :CJ and UPUIDENT = :ID",
           { { "CJ", row["CJZ"].Value() }, { "ID", row["UIDENT"].Value() } });
  }
}

bool IsCopiedRequest(Dataset& request) {
  // The type and the link come from the row in hand, the rest from the table as stored. Requests
  // of other types, and those without a link, are answered without a query.
  return request["TYP"].Text() == "N" && !request["IDRODIC"].IsNull() &&
         !Value("select 1 from UZADOSTI z where ID = :ID and " + FollowsOriginal("z"),
                { { "ID", request["ID"].Value() } })
              .isNull();
}

void DetachCopies(int request) {
  // The original may name itself in IDRODIC; the test on ID leaves that link in place.
  Change("update UZADOSTI set IDRODIC = null where IDRODIC = :ID and ID <> :ID and TYP = 'N'", { { "ID", request } });
}

// Each has a decision of its own.
void WriteCopies(Dataset& row) {
  // Each name serves both as the column and as the name of its bound value. The type and the
  // reference number are not listed, so a copy keeps its own.
  static const char* const columns[] = { "STAV",        "DSTAV",         "DZADOST",      "VYSLEDEKZ",  "DVYSLEDEKZ",
                                         "ODUVODNENIZ", "POZNAMKAZ",     "PREZKUM",      "DPREZKUM",   "CJPR",
                                         "VYSLEDEKPR",  "DVYSLEDEKPR",   "ODUVODNENIPR", "POZNAMKAPR", "STAVPR",
                                         "DSTAVPR",     "TEXTPR",        "IDPDFPR",      "PREDANO",    "VADADUVODY",
                                         "VADAPLNAMOC", "VADAPODPIS",    "DNYVYJADRENI", "VYSLEDEKN",  "DVYSLEDEKN",
                                         "VADAPREDODV", "VADADUPLICITA", "TERMIN",       "KDO",        "DT" };
  // A copy must not write to its siblings: they follow the original only.
  if (RunningProgram == 'O' || IsCopiedRequest(row)) return;
  if (row["TYP"].Text() != "N") return DetachCopies(row["ID"].AsInt());
  QStringList set;
  QVariantMap values{ { "ID", row["ID"].Value() } };
  // Builds "STAV = :STAV, DSTAV = :DSTAV" and so on, so a column added to the list needs no other
  // change here.
  for (const QString column : columns) {
    set << column + " = :" + column;
    values[column] = row[column].Value();
  }
  Change("update UZADOSTI set " + set.join(", ") + " where IDRODIC = :ID and ID <> :ID", values);
}

// Its waiting letters speak of its type, some name its day, and the objection to a substitute term that term.
static void OutdateLetters(Dataset& row) {
  // A value filled in for the first time is no correction, as no letter can have named it before.
  const auto corrected = [&](const char* column) {
    const QString before = row[column].OldText();
    return !before.isEmpty() && row[column].Text() != before;
  };
  QString letters;
  // The widest case goes first. For a changed type the condition reads "TYPSOUBORU in
  // (TYPSOUBORU)", which holds for any letter that has a type. The list for a changed day contains
  // ROZHNT too, so a term corrected in the same save is covered.
  if (corrected("TYP"))
    letters = "TYPSOUBORU";
  else if (corrected("DZADOST"))
    letters = "'ROZHNT', 'VYZVOO', 'USNEZPO', 'SDELPNR'";
  else if (corrected("VYSLEDEKN") || corrected("DVYSLEDEKN"))
    letters = "'ROZHNT'";
  else
    return;
  // Letters already sent are left alone. As this runs before WriteCopies can detach anything, the
  // letters of the copies are still found through IDRODIC.
  Change(QString(R"(
    update DORUCOVANI set KLADNEROZH = 'X'
     where ID_ZADOSTI in (select ID from UZADOSTI where ID = :ID or IDRODIC = :ID) and DATUMODESLANI is null
       and TYPSOUBORU in (%1))")
             .arg(letters),
         { { "ID", row["ID"].Value() } });
}

namespace {
// What a save changes of an appeal against the answer to a request: that request's own, or one that came alone.
struct AppealOfAnswer {
  bool Result;
  QDate FormerDay;  // of its result, when that was put right
};
}  // namespace

static AppealOfAnswer AppealChangedBy(Dataset& row) {
  const auto changed = [&](const char* column) { return row[column].Text() != row[column].OldText(); };
  // A request of type J is itself the appeal, so its result counts as well as PREZKUM. The former
  // day stays invalid when the result had none before, and then no date is moved.
  const bool alone = row["TYP"].Text() == "J";
  return { changed("PREZKUM") || (alone && changed("VYSLEDEKZ")),
           alone && changed("DVYSLEDEKZ") ? row["DVYSLEDEKZ"].OldValue().toDate() : QDate() };
}

static void FollowAppealOfAnswer(Dataset& row, const AppealOfAnswer& changed) {
  if (changed.Result) {
    // Takes in the applications of the copies as well, since their rows were given the same values
    // just before.
    HoldBackAppealed({ "d.UIDENT in (select UIDENT from UZADOSTI where ID = :ID or IDRODIC = :ID)",
                       { { "ID", row["ID"].Value() } } });
  }
  if (!changed.FormerDay.isValid() || row["DVYSLEDEKZ"].IsNull()) return;
  // Only documents in force since exactly the former day move. When the result is corrected from 5
  // June to 6 June, those of 5 June follow and those of any other day stay.
  Change(R"(
    update DORUCOVANI set DATUMPRAVNIMOCI = :DAY
     where UIDENT = :ID and TYPSOUBORU in ('ROZHUP', 'ROZHNT', 'ROZHMO') and PRAVNIMOC = 'A'
       and trunc(DATUMPRAVNIMOCI) = :FORMER)",
         { { "DAY", row["DVYSLEDEKZ"].Value() }, { "ID", row["UIDENT"].Value() }, { "FORMER", changed.FormerDay } });
}

void StoreRequest(const RequestInHand& request) {
  if (request.Facts.IsNew) {  // two offices may enter the same request at once
    // The lock comes before the check and lasts until the caller's transaction ends. The second
    // office thus waits, and its check then sees the request that the first has committed.
    Change("lock table UZADOSTI in share row exclusive mode");
    const QString refusal = WhyNoSuchRequest(request.Row, OwnerOfRequest(request.Application), true);
    if (!refusal.isEmpty()) throw Error(refusal);
  }
  // Goes first because it may itself change PREZKUM, the result or the dates, which the
  // comparisons below have to notice. They in turn need the old values, so they stand before the
  // Post.
  Complete(request);
  const AppealMarks changed = MarksChangedBy(request);
  const AppealOfAnswer appeal = AppealChangedBy(request.Row);
  if (!request.Facts.IsNew) OutdateLetters(request.Row);
  request.Row.Post();
  WriteApplication(request, changed);
  if (!request.Facts.IsNew) WriteCopies(request.Row);
  FollowAppealOfAnswer(request.Row, appeal);
}

// ---- after the commit

void ClaimFilingOfficeRecord(const SpslId& record) {
  // Locking before looking makes a second user wait until the first has committed the record's
  // identifier, and the query then finds it. For this the caller must write SPSLPODID in the same
  // transaction.
  Change("lock table UZADOSTI in share row exclusive mode");
  if (!Value("select max(ID) from UZADOSTI where SPSLPODID = :ID and SPSLPODZDROJ = :SOURCE",
             { { "ID", record.Value }, { "SOURCE", record.Source } })
           .isNull())
    throw Error("Dokument mezitím převzal jiný uživatel.");
}

// A request from the filing office keeps the barcode that came with it, the sixth item; another
// one gets the Pid of its registration. value() gives an empty string when the list is shorter.
static void KeepNumbers(const RequestInHand& request, const RegisteredDocument& registered) {
  const bool received = !request.FilingOffice.isEmpty();
  QString columns = "CJZ = :CJ, SPSLJID = :JID";
  QVariantMap values{ { "ID", request.Row["ID"].Value() },
                      { "CJ", registered.ReferenceNumber },
                      { "JID", received ? request.FilingOffice.value(5) : registered.Pid } };
  if (received) {
    columns += ", SPSLPODID = :PODID, SPSLPODZDROJ = :ZDROJ";
    values.insert({ { "PODID", request.FilingOffice[0] }, { "ZDROJ", request.FilingOffice.value(1) } });
  }
  // The claim, the numbers and the mark of the application belong to one transaction, so the lock
  // taken by the claim lasts until the identifier is written.
  DbTransaction together;
  if (received) ClaimFilingOfficeRecord({ request.FilingOffice[0], request.FilingOffice.value(1) });
  Change("update UZADOSTI set " + columns + " where ID = :ID", values);
  // The counterpart of Lodged in MarksChangedBy: an application whose request waits for a number
  // is marked here, now that it has one.
  if (request.Facts.Numbered) MarkAppealed(request.Row);
  together.Commit();
}

bool RegisterRequest(const RequestInHand& request, QString& whyNot) {
  Dataset& row = request.Row;
  const QString type = row["TYP"].Text(), name = GetCodeName("TZADOSTI", type), ident = row["UIDENT"].Text();
  // Starts with the number typed by the clerk, which goes on to the attachment when the service
  // gives none.
  RegisteredDocument registered{ .ReferenceNumber = row["CJZ"].Text() };
  if (request.Facts.Numbered) {
    constexpr int kRequestDocument = 6;
    registered = RegisterDocumentInSpsl({ .DocumentType = AttachmentTypeOfRequest(type),
                                          .Name = AgendaLetter() + ident + " - Žádost: " + name,
                                          .SourcePrefix = "ZADOST",
                                          .Ident = ident,
                                          .WebId = request.Application["UWEBID"].Text(),
                                          .DeliveryId = row["ID"].AsInt(),
                                          .Incoming = true,
                                          .DocTypeKind = kRequestDocument,
                                          .Given = request.FilingOffice });
    whyNot = registered.ErrorText;
    // Nothing has been written yet at this point, so the caller can still delete the request.
    if (registered.ReferenceNumber.isEmpty()) return false;
  }
  const QStringList& office = request.FilingOffice;
  if (request.Facts.Numbered || !office.isEmpty()) KeepNumbers(request, registered);
  RequestPdf pdf{ .FileName = request.Scan,
                  .RequestId = row["ID"].Text(),
                  .RequestType = type,
                  .RequestTypeName = name,
                  .ReferenceNumber = registered.ReferenceNumber,
                  .Barcode = registered.Pid,
                  .FilingOffice = { { office.value(0), office.value(1) }, office.value(5) } };
  // From here on the request stays, also without its scan.
  bool stored = false;
  // stored remains false unless the call reports success, and the second attempt below depends on
  // that.
  Attempt([&] { stored = StoreRequestPdfAsAttachment(request.Application, pdf); });
  if (stored) return true;
  Attempt([&] {  // requests are listed by their attachments: it gets one without a file
    const bool listed =
        !Value("select min(UPPID) from UPPRILOHA where UPZADOST = :ID", { { "ID", row["ID"].Value() } }).isNull();
    // The exchange empties the file name and hands back the former one. If there was none, the
    // first attempt was already made without a file and is not repeated.
    if (!listed && !std::exchange(pdf.FileName, {}).isEmpty()) StoreRequestPdfAsAttachment(request.Application, pdf);
  });
  return true;
}

void MarkDefectiveRequest(int request) {
  QueryRows row = Rows("select * from UZADOSTI where ID = :ID", { { "ID", request } });
  if (row.Empty()) return;
  // The lowest UPPID is the first attachment. A request without attachments gives null here, and
  // then neither update touches a row.
  const QString first = " where UPPID = (select min(UPPID) from UPPRILOHA where UPZADOST = :ID)";
  if (HasRequestDefect(row)) {
    // Any mark that the attachment already bears has precedence over V.
    Change("update UPPRILOHA set UPSTORNO = 'V'" + first + " and UPSTORNO is null", { { "ID", request } });
    return;
  }
  // Takes back V and no other mark, and only when the application has no later request of the same
  // type. With requests 10 and 12 of one type, the mark at 10 stays although its defect is gone.
  Change("update UPPRILOHA set UPSTORNO = null" + first + R"( and UPSTORNO = 'V'
            and not exists (select 1 from UZADOSTI where UIDENT = :UIDENT and TYP = :TYP and ID > :ID))",
         { { "ID", request }, { "UIDENT", row["UIDENT"].Value() }, { "TYP", row["TYP"].Text() } });
}
