/*
 * Issues calls as previews, word processor documents or stored PDFs, for one student or for the
 * whole list, and makes the notices of cancellation. Run asks for the options, and Make takes each
 * student through ForStudent, which checks him, saves his call where the university keeps it, and
 * has a letter made for each call that Listed finds. Calls and notices then share CallDocument,
 * WritePdf and StoreCallDocument. A NotMade ends one letter or one student and is collected for
 * Report, while a RunBroken ends a bulk run.
 */
#include "domain/letters/calls/study_calls_run.h"

#include "common/private_folder.h"
#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/delivery/delivery_record.h"
#include "domain/documents/delivery/document_person.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/signing/signature_stamp.h"
#include "domain/letters/calls/call_correction.h"
#include "domain/letters/calls/call_records.h"
#include "domain/letters/calls/study_call_letters.h"
#include "domain/letters/calls/who_is_called.h"
#include "domain/letters/engine/letter_head_and_signature.h"
#include "domain/letters/options/enrolment_call_options.h"
#include "domain/letters/options/letter_file.h"
#include "domain/letters/options/letter_signers.h"
#include "domain/letters/print_graphics.h"
#include "domain/rules/dead_people.h"
#include "domain/services/data_boxes/data_box_checks.h"
#include "domain/services/records_service/document_registration.h"
#include "platform/house.h"
#include "shell/main_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

namespace {

// Caught for each call and for each student, so the rest of a bulk run goes on.
struct NotMade : Error {  // its text names the person already
  using Error::Error;
};

// One letter, a call or a notice, on its way to the output.
struct CallDocument {
  DocumentPerson& Person;
  // A copy, so the signers taken over for one student, or the action forced for a notice, do not
  // reach the next document.
  LetterOptions Options;
  QString Code;
  QString Key;  // of the call, or of the cancelled row
  QString ReferenceNumber, Pid;
  QDate Date;
  // A notice gets its own time. The letters of one run share the time that Make has taken.
  QString Stamp = GenerationTime();
  bool OfRectorate = false;

  QString What() const { return Code == "STORNO" ? "STORNO " : ""; }
  // The time goes down to milliseconds, so that two files made for the same call one after the
  // other get different names.
  QString FileName() const { return Key + "_VYZVA_" + FormatNow("yyyyMMdd_HHmmssz") + ".PDF"; }
  // The reason is put after the sentence that names the person and the call. Draw passes none when
  // there was no error text to show.
  NotMade Failure(const QString& verb, const QString& why) const {
    return NotMade(JoinFilled({ "Pro studenta " + PersonLabel(Person) + " se nepodařilo " + verb + " " + What() +
                                    "PDF pro výzvu s ID = " + Key,
                                why },
                              ": "));
  }
};
using Layout = std::function<void(const LetterInputs&)>;

// In a PDF an English letter is followed by its Czech version.
void Draw(CallDocument& document, const Layout& layout) {
  const LetterOptions& options = document.Options;
  const bool pdf = options.Action == LetterAction::Pdf;
  const LetterTarget onScreen =
      options.Action == LetterAction::Preview ? LetterTarget::Preview : LetterTarget::WordProcessor;
  // In a bulk run the signers depend on the student. They have to be set before the letter is
  // drawn, since both the signature and the signer's name are read from these options below.
  if (options.Bulk) TakeOwnSigners(document.Options, document.Person.Row, { .OfRectorate = document.OfRectorate });
  try {
    if (!CreateLetterPdf(
            { .Target = pdf ? LetterTarget::Pdf : onScreen, .Code = document.Code, .English = options.English }))
      throw Abort();
    // Two passes only for an English PDF: the first in English, the second in Czech on a new page.
    // A preview or a word processor document gets the chosen language alone. The signature is laid
    // over in each pass, so both versions bear it.
    for (int pass = 0; pass < (pdf && options.English ? 2 : 1); ++pass) {
      const bool english = options.English && pass == 0;
      if (pass > 0) NewLetterPage();
      if (IsLetterSigned(options)) SignatureOverlayText(OutputCanvas(), { .English = english });
      layout({ .Person = document.Person.Row,
               .Code = document.Code,
               .English = english,
               .OfRectorate = document.OfRectorate,
               .ReferenceNumber = document.ReferenceNumber,
               .Signer = options.Signer,
               .Logo = LoadReportPicture(
                   { .Faculty = CurrentFaculty, .Type = "L", .Date = DateToText(document.Date), .English = english }),
               .Stamp = document.Stamp });
    }
  } catch (const Error& error) {
    throw NotMade("Selhala příprava seznamu " + document.What() + "výzev pro studenta " + PersonLabel(document.Person) +
                  "\r\n" + error.Text);
  } catch (const Abort&) {
    // Reached when the output could not be opened or a step gave up without an error text, such as
    // a signatory that could not be loaded.
    throw document.Failure("připravit", {});
  }
}

void WritePdf(CallDocument& document, const Layout& layout, const QString& file) {
  // Set before anything is opened, so the output is closed on failure too. Draw stays outside the
  // try below, because its errors name the person already and would be wrapped twice.
  const auto close = qScopeGuard(CloseLetterOutput);
  Draw(document, layout);
  try {
    WriteLetterFile(document.Options, file, IsLetterSigned(document.Options));
  } catch (const RunBroken&) {
    // Passed on unchanged and caught before the general error. As a NotMade it would no longer end
    // a bulk run.
    throw;
  } catch (const Error& error) {
    throw document.Failure("připravit", error.Text);
  }
}

// `delivery` brings the file and says which row takes it. Returns that row.
int StoreCallDocument(const CallDocument& document, DeliveryToSave delivery) {
  // The caller chooses the file and the row, and the rest is filled in from the document. The note
  // holds the key of the call, by which its rows are found again when the letter is replaced or
  // the call cancelled.
  const SignatureChoice& signature = document.Options.Signature;
  delivery.Prefix = document.Person.Kind;
  delivery.PersonRow = &document.Person.Row;
  delivery.DocType = document.Code;
  delivery.Note = document.Key;
  delivery.Cj = document.ReferenceNumber;
  delivery.Pid = document.Pid;
  delivery.SignRef = signature.RefPersonId;
  delivery.SignDek = signature.DeanCode;
  delivery.SignZas = signature.ViceDeanCode;
  delivery.SendMail = "A";
  delivery.Combined = "N";
  delivery.ImportFileName = delivery.PdfFile.section('/', -1);
  // The error is not shown here but comes back in the result and is thrown with the person's name.
  // A bulk run would otherwise halt at a message for each student.
  delivery.ShowErrors = false;
  const SavedDelivery saved = SaveDeliveryRecord(delivery);
  if (!saved) throw document.Failure("uložit", saved.ErrorText);
  return saved.RowId;
}

// Holds one request from the dialog to the report. A preview runs Make while the dialog is still
// open, so Make may run several times on one object and has to reset what it collects.
class Calls {
 public:
  Calls(const CallsRun& asked, Dataset& list) : asked_(asked), list_(list) {}
  void Run();
  bool StudyChanged = false;

 private:
  bool Ask();
  void Make();
  bool DispatchedMeanwhile() const;
  void ForStudent(DocumentPerson& student);
  QString Save(DocumentPerson& student, QString id);
  QueryRows Listed(DocumentPerson& student, const QString& fresh) const;
  void MakeLetter(DocumentPerson& student, const QString& id, CallLetter letter);
  void SaveCallDelivery(const CallDocument& document, const QString& file) const;
  void Report();

  const CallsRun& asked_;
  Dataset& list_;
  // An existing call brings its own kind, and the requested code counts only for a new one.
  const QString code_ = asked_.Call ? (*asked_.Call)["TYPSOUBORU"].Text().toUpper() : asked_.Code;
  const QString callId_ = asked_.Call ? (*asked_.Call)["SVID"].Text() : QString();  // empty = a new call
  // The call as it was stored before the dialog. Make sets it against the entered values to build
  // the correction for the other students.
  const StudentCall before_ = callId_.isEmpty() ? StudentCall() : ReadStudentCall(callId_);
  const bool editable_ = !asked_.Call || (*asked_.Call)["DATUMODESLANI"].IsNull();
  // Remembered at the start, because list_ is walked through in a bulk run and its current row
  // then belongs to somebody else.
  const QString current_ = list_["SIDENT"].Text();
  LetterOptions options_;
  QString stamp_;
  QStringList failed_, wrongState_;
  std::optional<CallCorrection> correction_;
  // The calendar is asked once for each faculty. A missing term is kept as 0, so its message does
  // not come back for every student.
  std::map<QString, int> studyYears_;  // by faculty
  QSet<QString> dead_;                 // persons, in a bulk run
  CallsAfterCancellation again_;
};

bool Calls::Ask() {
  // An existing call without a key is refused here, because an empty callId_ means a new call
  // further on and would store a second one.
  if (!IsCallDocument(code_) || (asked_.Call && callId_.isEmpty()))
    throw Error("Nepodařilo se vyvolat formulář pro editaci výzvy (neznáme ID výzvy).");
  const QString referent = LetterPerson(list_)["REF"];
  options_ = ShowEnrolmentCallDialog({ .Code = code_,
                                       .CallId = DefaultIfEmpty(callId_, "-1"),
                                       .StudyId = current_,
                                       .ReferentCode = referent,
                                       .ReferentName = GetCodeName("REFERENT", referent),
                                       .Editable = editable_,
                                       .Preview = [this](const LetterOptions& options) {
                                         // The preview takes the values typed so far and leaves
                                         // the dialog open. What the dialog finally returns
                                         // replaces them.
                                         options_ = options;
                                         Make();
                                       } });
  // Only here is a call really issued: at the university, as a PDF, and not dispatched yet.
  // Previews and letters of dispatched calls are not held up by this check.
  const bool issues = AtUniversity() && editable_ && options_.Action == LetterAction::Pdf;
  if (const QString why = issues ? WhyNotCalledNow(options_.Call) : QString(); !why.isEmpty())
    return !ShowMsg("Výzvu nelze vystavit, " + why + ".");
  return options_.Action != LetterAction::Cancelled && (!options_.Bulk || MayMakeCallsFor(list_));
}

// The list may be older than another user's dispatch, and what has left is evidence.
bool Calls::DispatchedMeanwhile() const {
  // A new call cannot have left, and one that was known as dispatched when the window opened is
  // not changed by this run, so its letter may still be made.
  if (callId_.isEmpty() || !editable_) return false;
  const QVariant left = Value("select max(DATUMODESLANI) from PISEMNOSTI where SIDENT = :STUDY and SVID = :ID",
                              { { "STUDY", current_ }, { "ID", callId_.toInt() } });
  return !left.isNull();
}

void Store(DocumentPerson& student, const StudentCall& call, QString& id) {
  // SaveStud2Vyzva puts the key of a new call into id, which Save needs for the registration and
  // returns to its caller.
  if (!SaveStud2Vyzva(call, id)) throw NotMade("Pro studenta " + PersonLabel(student) + " se nepodařilo uložit výzvu");
}

// Stores the dialog's values as a new call, or in the call with this key. Returns its key.
QString Calls::Save(DocumentPerson& student, QString id) {
  const bool isNew = id.isEmpty(), service = IsSpslActiveStudent(true);
  // A copy of the dialog's values, so the student, the reason and the reference number set here do
  // not carry over to the next student in the list.
  StudentCall call = options_.Call;
  call.StudyKey = student.Ident;
  if (code_ != "VYZVY") SetStandardReason(call);
  // The stored number wins over the dialog's, which may be older than a registration made in the
  // meantime.
  if (service && !isNew) call.ReferenceNumber = ReadStudentCall(id).ReferenceNumber;
  const bool pending = DefaultIfEmpty(call.ReferenceNumber, kNumberPending) == kNumberPending;
  const bool registers = pending && service && student.FileRequired();
  // Only a number that is empty or pending is replaced. It stays empty when the service is active
  // but the student needs no file, and is pending when the call is about to be registered or no
  // service is active. A real number is kept.
  if (pending) call.ReferenceNumber = service && !registers ? QString() : kNumberPending;
  Store(student, call, id);
  // Registration needs the key, so the call is stored first and remains stored when this fails.
  // The failure is a RunBroken and stops a bulk run, so the same fault is not met again with each
  // student.
  if (const QString fault = registers ? RegisterCall(student, id, code_, isNew) : QString(); !fault.isEmpty())
    throw RunBroken(fault);
  return id;
}

// The calls that get a letter, with its date.
QueryRows Calls::Listed(DocumentPerson& student, const QString& fresh) const {
  const QString caption = "Chyba při načtení seznamu výzev pro: " + PersonLabel(student);
  // A single letter of an existing call is found by its key alone, so it can be made again even if
  // the call is cancelled or has left.
  if (!options_.Bulk && fresh.isEmpty()) {
    return Rows(
        "select p.SVID, max(nvl(v.SVDT, p.KDY)) DKDY from PISEMNOSTI p join STUD2VYZVA v on v.SVID = p.SVID"
        " where p.SIDENT = :STUDY and p.SVID = :ID group by p.SVID",
        { { "STUDY", student.Ident }, { "ID", callId_.toInt() } }, caption);
  }
  // A key of 0, which an empty `fresh` gives, means the recent calls of this kind, and any other
  // key just that call. The dispatch day is tested after grouping, because one dispatched row
  // excludes the whole call. In the where clause it would only drop that row and let the call
  // through by another.
  return Rows(R"(
      select p.SVID, max(nvl(v.SVDT, p.KDY)) DKDY
        from PISEMNOSTI p
        join STUD2VYZVA v on v.SVID = p.SVID
       where p.SIDENT = :STUDY and p.KOD = :KIND and nvl(p.SVSTAV, '-') <> 'S' and (:ID = 0 or p.SVID = :ID)
         and )" + kCallIsRecent +
                  R"(
       group by p.SVID
      having max(p.DATUMODESLANI) is null
       order by p.SVID)",
              { { "STUDY", student.Ident }, { "KIND", code_ }, { "ID", fresh.toInt() } }, caption);
}

void Calls::ForStudent(DocumentPerson& student) {
  // The set of dead persons is filled only for a bulk run, where it spares a query per student. A
  // single student is judged by WhyNotCalled alone.
  const QString why =
      dead_.contains(student.Text("OIDENT")) ? kPersonDied : WhyNotCalled(student, code_, options_.Bulk);
  if (!why.isEmpty()) {
    wrongState_ << PersonLabel(student) + ": " + why;
    return;
  }
  if (options_.Bulk && options_.Unverified.contains(student.Ident))
    throw NotMade(PersonLabel(student) + ": " + kDataBoxUnverified);
  // For a bulk run of new calls. A call that was stored without getting its letter is taken up
  // again under its old key instead of adding a second one, and only without such a call is it
  // asked whether the student has been called already.
  const bool issuesAll = AtUniversity() && options_.Bulk && callId_.isEmpty();
  const QString unwritten = issuesAll ? CallWithoutLetter(student.Ident, code_) : QString();
  if (const QString called = issuesAll && unwritten.isEmpty() ? WhyCalledAlready(student, code_) : QString();
      !called.isEmpty()) {
    again_.AddOther();
    throw NotMade(PersonLabel(student) + ": " + called);
  }
  // At the university a preview shows what is in the dialog and saves nothing. A new call has no
  // key yet and is drawn with "0" and today's date.
  const bool typed = AtUniversity() && options_.Action == LetterAction::Preview;
  if (typed && callId_.isEmpty()) return MakeLetter(student, "0", { options_.Call, Clock().date() });
  QString fresh;
  // Elsewhere nothing is saved here, and the letters are made from the calls that are stored
  // already.
  if (AtUniversity() && !typed) {
    if (callId_.isEmpty()) {
      fresh = Save(student, unwritten);
      if (options_.Bulk) again_.Add(student, code_);
    } else if (student.Ident != current_) {
      // In a bulk run from an existing call the others do not get its values as a whole. The
      // correction is applied to each of their own calls, and only the selected student's call
      // takes over the whole dialog.
      for (Dataset& row : Listed(student, {})) correction_->Apply(student, row["SVID"].Text());
    } else if (editable_) {
      Save(student, callId_);
    }
  }
  // Read after saving, so the date is that of the stored call. In a bulk run without a fresh key
  // this can be several calls of one student.
  for (Dataset& row : Listed(student, fresh)) {
    const QString id = row["SVID"].Text();
    const QDate date = row["DKDY"].IsNull() ? Clock().date() : row["DKDY"].AsDay();
    // Caught for each call, so one failed letter does not keep back the student's others. A
    // RunBroken passes through to Make.
    try {
      MakeLetter(student, id, { typed ? options_.Call : ReadStudentCall(id), date });
    } catch (const NotMade& failure) {
      failed_ << failure.Text;
    }
  }
}

void Calls::MakeLetter(DocumentPerson& student, const QString& id, CallLetter letter) {
  letter.CurrentYear = asked_.Year;
  // In a bulk run the office stays unset, and each letter shows that of the student's own
  // referent.
  if (!options_.Bulk) letter.Office = options_.Office;
  if (code_ == "VYZVYZ") {
    // try_emplace says whether the faculty is new, and only then is the calendar read.
    const auto [year, fresh] = studyYears_.try_emplace(student.Text("FAK"));
    if (fresh) year->second = CalendarYearOfStudy(student.Row);
    letter.StudyYear = year->second;
  }
  CallDocument document{
    student, options_, code_, id, letter.Call.ReferenceNumber, letter.Call.Pid, letter.Date, stamp_
  };
  const Layout layout = [&](const LetterInputs& inputs) { PrintCallLetter(inputs, letter); };
  // A preview or a word processor document ends here, without a delivery row and without a change
  // to the study.
  if (options_.Action != LetterAction::Pdf) {
    const auto close = qScopeGuard(CloseLetterOutput);
    Draw(document, layout);
    return FinishLetterOutput();
  }
  // Declared in this scope because the file is needed until SaveCallDelivery has stored it.
  const WorkFile file(document.FileName());
  WritePdf(document, layout, file.Path);
  // The last day is entered in the study only when the PDF has been written, so a letter that
  // fails before that leaves the study alone. An empty or unreadable closing date changes nothing.
  // StudyChanged tells the caller that the study's data are no longer those it has read.
  if (const QDate last = DateOf(letter.Call.ClosingDate); code_ == "VYZVYP" && AtUniversity() && last.isValid()) {
    Change("update STUDIUM set SDNTPRER = :DEN where SIDENT = :ID", { { "DEN", last }, { "ID", student.Ident } });
    StudyChanged = true;
  }
  SaveCallDelivery(document, file.Path);
  if (!options_.Bulk) ShowMsg("PDF bylo úspěšně uloženo.");
}

// A bulk run only marks the row for the records service; a single letter goes there at once.
void Calls::SaveCallDelivery(const CallDocument& document, const QString& file) const {
  DocumentPerson& student = document.Person;
  const QString& number = document.ReferenceNumber;
  // The letter belongs in the records service only if it has a real number, the service is active
  // for students and the number is one of this student's file.
  const bool filed =
      !number.isEmpty() && number != kNumberPending && IsSpslActiveStudent() && IsSpslReference(student.Ident, number);
  // A row that already waits for this student, kind and call is passed on as the one to save in,
  // so that a letter made again takes its place.
  const int waiting = VratIDzDorucovani({ .Ident = student.Ident, .DocType = code_, .Note = document.Key });
  const int row =
      StoreCallDocument(document, { .PdfFile = file, .RowId = waiting, .SpslSend = filed && options_.Bulk ? "A" : "" });
  QString error;
  // The row is stored by now, so a failure here is reported although the PDF has been saved.
  if (filed && !options_.Bulk &&
      !SendDocumentFileToSpsl({ .Ident = student.Ident,
                                .Surname = student.Text("PRIJMENI"),
                                .FirstName = student.Text("JMENO"),
                                .DeliveryId = row,
                                .DocumentType = code_,
                                .Description = GetCodeName("TPISEMNOSTI", code_) },
                              error))
    throw document.Failure("uložit", error);
}

void Calls::Report() {
  QStringList lines = failed_;
  if (!wrongState_.isEmpty()) lines << "\r\nNesprávny stav studia\r\n" << wrongState_;
  // A bulk run reports its end even without faults. A single letter reports only faults, since its
  // success has been announced already.
  if (options_.Bulk)
    ShowCallsReport(lines, "Nepovedlo se provést hromadné generování PDF", "Hromadná akce generování PDF ukončena");
  else if (!lines.isEmpty())
    ShowMsg(lines.join("\r\n"), { .AsMemo = !wrongState_.isEmpty() });
  correction_->ShowDifferent();
  again_.Show();
}

void Calls::Run() {
  if (!Ask()) return;
  if (DispatchedMeanwhile())
    ShowMsg("Výzva byla mezitím odeslána, nelze ji už změnit.");
  else
    Make();
}

void Calls::Make() {
  // Without this a second run would report the faults of an earlier preview again.
  for (QStringList* lines : { &failed_, &wrongState_ }) lines->clear();
  correction_.emplace(before_, options_.Call);
  again_ = {};
  stamp_ = GenerationTime();
  const auto step = [this](DocumentPerson& student) {
    try {
      ForStudent(student);
    } catch (const NotMade& failure) {
      failed_ << failure.Text;
    } catch (const RunBroken& broken) {
      failed_ << (options_.Bulk ? PersonLabel(student) + ": " : QString()) + broken.Text;
      // The fault is noted first, so the reason is in the list when the walk is given up. For a
      // single student there is nothing to stop, and Report shows the text.
      if (options_.Bulk) throw Abort();
    }
  };
  // Read once for the whole walk and anew with each run.
  dead_ = options_.Bulk ? DeadPeople() : QSet<QString>();
  if (options_.Bulk) {
    const QStringList others = WalkStudents(list_, "Generování PDF", step);
    failed_ << others;
  } else {
    DocumentPerson student(current_);
    step(student);
  }
  Report();
}

// The column is ID for a single document and SVID for a call. A call can have several rows, and
// the one with the lowest ID supplies the person, the date and the numbers.
void MakeNotice(const QString& column, int key, const LetterOptions& options) {
  QueryRows row = Rows(QString(R"(
      select %1IDENT IDENT, ID, SVID, KDY, SVCJ, SVPID, SVIDDORUCSTORNO, STORNOODESLANO
        from PISEMNOSTI
       where %2 = :ID
       order by ID)")
                           .arg(AgendaLetter(), column),
                       { { "ID", key } }, "Chyba při načtení seznamu výzev");
  DocumentPerson person(row["IDENT"].Text());
  if (!person.Exists()) throw Error("Stornovaná písemnost nebyla nalezena.");
  if (options.Bulk && options.Unverified.contains(person.Ident)) throw Error(kDataBoxUnverified);
  // A document that belongs to no call goes by its own row: its day is looked up separately, and
  // the row's ID takes the place of the call's key.
  const bool ofCall = !row["SVID"].IsNull();
  const QDate made = ofCall ? row["KDY"].AsDay() : DayOfDocument(row["ID"].AsInt());
  CallDocument document{ .Person = person,
                         .Options = options,
                         .Code = "STORNO",
                         .Key = row[ofCall ? "SVID" : "ID"].Text(),
                         .ReferenceNumber = row["SVCJ"].Text(),
                         .Pid = row["SVPID"].Text(),
                         .Date = made.isValid() ? made : Clock().date(),
                         .OfRectorate = IsDecisionOfRectorate(row["ID"].AsInt()) };
  // The notice is stored whatever action the options came with, so it has to be a PDF. The copy in
  // the document is changed, not the caller's.
  document.Options.Action = LetterAction::Pdf;
  const WorkFile file(document.FileName());
  try {
    // Written before the transaction begins, so a failed layout or signature leaves the database
    // as it was.
    WritePdf(
        document,
        [&](const LetterInputs& letter) { PrintCancellationNotice(letter, document.Date, options.Reason.Czech); },
        file.Path);
  } catch (const RunBroken& broken) {
    ShowMsg(broken.Text);
    // The text has been shown, and Abort carries none, so the caller stops without a second
    // message.
    throw Abort();
  }
  // Keys of calls and of rows may be equal, so a notice is never found by its note. That of a call which was restored
  // and is cancelled again is replaced while it has not left.
  const int waiting = ofCall && row["STORNOODESLANO"].IsNull() ? row["SVIDDORUCSTORNO"].AsInt() : 0;
  // The notice and the call's link to it are stored together. Without the link the day of
  // cancellation would be read from SVDT, and a repeated cancellation would add a second notice
  // instead of replacing the first.
  DbTransaction together;
  const int notice = StoreCallDocument(document, { .PdfFile = file.Path, .RowId = waiting, .ForceNew = waiting == 0 });
  if (ofCall) {
    Change("update STUD2VYZVA set SVIDDORUCSTORNO = :NOTICE where SVID = :ID",
           { { "NOTICE", notice }, { "ID", row["SVID"].AsInt() } });
  }
  together.Commit();
}

}  // namespace

bool GenerateEnrolmentCalls(const CallsRun& run) {
  // Without a window or a selected student there is nobody to call.
  if (!HostMainWindow || HostMainWindow->CurrentKey().isEmpty()) return false;
  Calls calls(run, *HostMainWindow->List());
  Attempt([&] { calls.Run(); });
  // Runs after the calls have ended or failed, and in an Attempt of its own, apart from their
  // errors.
  Attempt(StopAutoPinThread);
  return calls.StudyChanged;
}

void MakeCancellationNotice(int deliveryId, const LetterOptions& options) { MakeNotice("ID", deliveryId, options); }

void MakeCallCancellationNotice(const QString& callId, const LetterOptions& options) {
  // The call's key is text in the lists and a number in the database.
  MakeNotice("SVID", callId.toInt(), options);
}
