/*
 * Reads and changes the calls stored in STUD2VYZVA, registers them with the records service, and
 * walks through lists of students for bulk runs. A call has to be stored before RegisterCall,
 * which writes the number into its row. In SVSTAV an "S" marks a cancelled call, and the queries
 * for live calls take an empty state as not cancelled. The faults that WalkStudents collects are
 * in the form that ShowCallsReport takes.
 */
#include "domain/letters/calls/call_records.h"

#include "common/sql/locked_row.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/delivery/document_person.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/services/records_service/document_registration.h"
#include "platform/house.h"
#include "shell/list_walk.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/progress_window.h"
#include "shell/session_state.h"

StudentCall ReadStudentCall(const QString& callId) {
  QueryRows row = Rows("select * from STUD2VYZVA where SVID = :ID", { { "ID", callId.toInt() } });
  const auto text = [&](const char* column) { return row[column].Text(); };
  return { .Kind = text("SVKOD"),
           .StudyKey = text("SVSIDENT"),
           .State = text("SVSTAV"),
           .ReferenceNumber = text("SVCJ"),
           .Reason = text("SVDUVOD"),
           .ReasonEn = text("SVADUVOD"),
           .Days = text("SVDNYVYJADRENI"),
           .EnrolmentDate = text("SVDZAPISU"),
           .ClosingDate = text("SVDZAPISUDO"),
           .HoursFrom = text("SVHODINYOD"),
           .HoursTo = text("SVHODINYDO"),
           .Text = text("SVTEXT"),
           .Note = text("SVPOZNAMKA"),
           .Measure = text("SVOPATRENI"),
           .Place = text("SVZAPISMISTO"),
           .PlaceEn = text("SVZAPISMISTOEN"),
           .Pid = text("SVPID") };
}

// Of the newest call to the end of his present interruption. Somebody may be called twice, when one call was wrong.
static QDate TermOfCalls(const StudentCall& call, int except = 0) {
  // The first row counts, so the highest SVID wins. A call must date from the present state and
  // from no more than three months before its end: for a state from 1 February 2023 to 31 January
  // 2024, calls since 31 October 2023. Without an end the start alone decides. An `except` of 0
  // leaves out no call, and without a match the date is invalid.
  QueryRows newest = Rows(R"(
    select SVDZAPISUDO from STUD2VYZVA join STUDIUM on SIDENT = SVSIDENT
     where SIDENT = :STUDY and SVKOD = :KIND and nvl(SVSTAV, '-') <> 'S' and SVDZAPISUDO is not null and SVID <> :EXCEPT
       and SVDT >= SDSTAV and SVDT >= add_months(nvl(SDOSTAV, SDSTAV), -3)
     order by SVID desc)",
                          { { "STUDY", call.StudyKey }, { "KIND", call.Kind }, { "EXCEPT", except } });
  return DateOf(newest["SVDZAPISUDO"].Text());
}

// The new state must be stored before this runs, as both the call and the remaining calls are read
// from the table. Say an older call names 10 September and a newer one 20 September. Cancelling
// the newer moves the study from the 20th back to the 10th, and restoring it moves it forward
// again. If no other call is left, cancelling clears the day.
void FollowTermOfCall(const QString& callId) {
  const StudentCall call = ReadStudentCall(callId);
  const QDate last = DateOf(call.ClosingDate);
  if (call.Kind != "VYZVYP" || !AtUniversity() || !last.isValid()) return;
  const bool cancelled = call.State == "S";
  // A day that was typed at the study stays.
  const QDate before = cancelled ? last : TermOfCalls(call, callId.toInt());
  // The day changes only if it is still the one that the calls had set, so a typed 15 September
  // matches neither case. A restored call may also fill an empty day, but only while the state is
  // "P"; a cancelled one is taken back in any state.
  Change(R"(
    update STUDIUM set SDNTPRER = :NOW
     where SIDENT = :STUDY and (SSTAV = 'P' or :CANCELLED = 1)
       and (SDNTPRER = :BEFORE or :CANCELLED = 0 and SDNTPRER is null))",
         { { "STUDY", call.StudyKey },
           { "NOW", TermOfCalls(call) },
           { "BEFORE", before },
           { "CANCELLED", int(cancelled) } });
}

// Any kind but VYZVYZ gets the text for enrolling again, so call it for the two kinds of enrolment
// only.
void SetStandardReason(StudentCall& call) {
  call.State = "A";
  call.Reason = call.Kind == "VYZVYZ" ? "Výzva k zápisu do dalšího úseku studia" : "Výzva k opětovnému zápisu";
  call.ReasonEn.clear();
}

// After an entry for a list, corrections for single students are refused until a new call for one
// student takes the kind out of the set. From then on corrections are accepted again. Entries for
// a list are always accepted.
bool OfferedCalls::Take(const QString& kind, bool corrects, bool bulk) {
  if (corrects && !bulk && ofLists_.contains(kind)) return false;
  if (bulk)
    ofLists_ << kind;
  else
    ofLists_.remove(kind);
  return true;
}

QString RegisterCall(DocumentPerson& student, const QString& callId, const QString& kind, bool isNew) {
  const int id = callId.toInt();
  RegisteredDocument registered;
  // Runs on every way out, also when the registration throws, since the number is then still
  // empty. Once a number has come, the row stays even if the update below fails. `registered` has
  // to be declared before the guard, which reads it at the end.
  const auto forget = qScopeGuard([&] {
    if (isNew && registered.ReferenceNumber.isEmpty())
      Attempt([&] { Change("delete from STUD2VYZVA where SVID = :ID", { { "ID", id } }); });
  });
  registered = RegisterDocumentInSpsl({ .DocumentType = kind,
                                        .Name = "S" + student.Ident + " - Výzva: " + GetCodeName("TPISEMNOSTI", kind),
                                        .SourcePrefix = "STUD2VYZVA",
                                        .Ident = student.Ident,
                                        .WebId = student.Text("WEBID"),
                                        .DeliveryId = id });
  if (registered.ReferenceNumber.isEmpty()) return "Nepodařilo se ve spisovce zjisti ČJ výzvy " + registered.ErrorText;
  // A registration that brings no PID leaves the stored one in place.
  Change("update STUD2VYZVA set SVCJ = :CJ, SVPID = nvl(:PID, SVPID) where SVID = :ID",
         { { "CJ", registered.ReferenceNumber }, { "PID", registered.Pid }, { "ID", id } });
  return {};
}

// POZNAMKA of a delivery row holds the key of its call; the types keep out other documents with
// the same text there. Without a row min gives null, which becomes 0.
int FirstLetterOfCall(const QString& callId) {
  return Value("select min(ID) from DORUCOVANI where POZNAMKA = :ID and TYPSOUBORU in ('VYZVY', 'VYZVYZ', 'VYZVYP')",
               { { "ID", callId } })
      .toInt();
}

// The answer changes once the call has a letter: until then call 57 is known by its own table, as
// "STUD2VYZVA-", the faculty and "-57", and afterwards by its first delivery row.
QString CallSourceId(const QString& callId) {
  const int row = FirstLetterOfCall(callId);
  return row ? DocumentSourceId(row) : "STUD2VYZVA-" + CurrentFaculty + "-" + callId;
}

QString PersonLabel(DocumentPerson& person) { return person.Ident + " - " + person.Name(); }

// Letters are matched by student and kind, not by the key of the call, so any letter of that kind
// from the last month that is not cancelled rules the call out. The result is empty when there is
// none.
QString CallWithoutLetter(const QString& study, const QString& kind) {
  return Value(
             R"(
        select max(SVID) from STUD2VYZVA
         where SVSIDENT = :STUDY and SVKOD = :KIND and nvl(SVSTAV, 'A') = 'A' and SVDT >= :SINCE
           and not exists (select 1 from DORUCOVANI d
                            where d.SIDENT = SVSIDENT and d.TYPSOUBORU = SVKOD and d.KDY >= :SINCE and )" +
                 NotCancelled("d") + ")",
             { { "STUDY", study }, { "KIND", kind }, { "SINCE", Clock().date().addMonths(-1) } })
      .toString();
}

void CallsAfterCancellation::Add(DocumentPerson& student, const QString& kind) {
  const QVariant cancelled = Value(R"(
    select max(SVID) from STUD2VYZVA
     where SVSIDENT = :STUDY and SVKOD = :KIND and SVSTAV = 'S' and SVDT >= add_months(sysdate, -4))",
                                   { { "STUDY", student.Ident }, { "KIND", kind } });
  if (cancelled.isNull())
    AddOther();
  else
    students_ << PersonLabel(student);
}

void CallsAfterCancellation::Show() const {
  // A student with a new call but no cancelled one in the last four months also counts among the
  // others, so the message appears for a mixed run as well.
  if (students_.isEmpty() || !hasOthers_) return;
  ShowMsg(
      "Těmto studentům byla dřívější výzva stornována, a teď mají novou. Nemají-li ji dostat, stornujte ji:\r\n\r\n" +
          students_.join("\r\n"),
      { .Alignment = Align::Left, .AsMemo = true });
}

bool MayMakeCallsFor(const Dataset& list) {
  constexpr int kMany = 500;
  // Exactly 500 students pass without a question; 501 bring it up.
  return list.Count() <= kMany ||
         AskYesNo(QString("Hromadná akce je časově poměrně náročná a proto není doporučeno provádět ji pro více než %1 "
                          "studentů najednou. Přejete si pokračovat?")
                      .arg(kMany));
}

QStringList WalkStudents(Dataset& list, const QString& caption, const std::function<void(DocumentPerson&)>& step) {
  const auto name = [](Dataset& row) { return row["SIDENT"].Text() + " - " + PersonNameOf(&row); };
  TFPokrok::The().StartAtOnce(caption);
  WalkEnd end = WalkInProgressWindow(
      list, { .Key = "SIDENT", .StopAtFault = false, .InTransaction = false, .Name = name }, [&](Dataset& row) {
        const HeldRow claim("STUDIUM", row["SIDENT"].AsInt());  // a colleague may be calling the same people
        DocumentPerson student(row["SIDENT"].Text());
        // Somebody who no longer exists has no row to claim, and is left to the step. The claim is
        // held until the step has ended.
        if (student.Exists()) claim.Require();
        step(student);
      });
  // The note is added as a fault, so that an interrupted run without other faults is not reported
  // as done.
  if (end.Why != WalkEnd::Finished) end.Faults << "Akce byla přerušena, další studenti už zpracováni nebyli.";
  return end.Faults;
}

void ShowCallsReport(const QStringList& faults, const QString& title, const QString& done) {
  if (faults.isEmpty())
    ShowMsg(done);
  else
    ShowMsg(title + " pro následující studenty: \r\n\r\n" + faults.join("\r\n"),
            { .Alignment = Align::Left, .AsMemo = true });
}
