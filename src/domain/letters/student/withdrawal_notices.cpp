/*
 * Fills the wording of the letters NEZP01, NEZP02, PREK01 and SDELZS and prints them in one common
 * layout. For NEZP02, TakeNewestCall reads the student's newest VYZVYP call into a
 * WithdrawalNotice or says why no letter can be made. GenerateNEZP turns a notice into named
 * values for the text and adds what the notice lacks: calendar year, dean's gender and last day of
 * study. GenerateSDELZS needs little more than the day of delivery. Both end in PrintNotification,
 * where they differ in spacing and salutation.
 */
#include "domain/letters/student/withdrawal_notices.h"

#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/letters/czech_wording.h"
#include "domain/letters/engine/letter_frame.h"
#include "domain/letters/engine/letter_sample.h"
#include "domain/rules/study_history.h"
#include "platform/house.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

Wording DecisionAboutInterruption(bool interrupts) {
  return interrupts ? Wording{ "rozhodnutí o přerušení studia", "interruption" }
                    : Wording{ "rozhodnutí o ukončení přerušení studia", "termination of interruption" };
}

// A call that is older than a year was about an earlier interruption.
QString TakeNewestCall(const QString& study, WithdrawalNotice& notice) {
  // The highest SVID comes first, and that row is the one used. A bare <> 'S' would drop calls
  // whose state is null, hence the nvl. TERMIN is the closing date if there is one, otherwise the
  // enrolment date.
  QueryRows call = Rows(
      "select SVID, SVCJ, SVDT, SVPOZNAMKA, SVTEXT, nvl(SVDZAPISUDO, SVDZAPISU) as TERMIN, " + kDayOfCall + R"( as DEN
        from STUD2VYZVA v
       where SVKOD = 'VYZVYP' and SVSIDENT = :ID and nvl(SVSTAV, '-') <> 'S' and SVDT >= :SINCE
       order by SVID desc)",
      { { "ID", study }, { "SINCE", Clock().date().addYears(-1) } });
  if (call.Empty()) return "Nenalezena příslušná výzva";
  // One that the office has written itself came as a file, and names no call.
  const QVariant sent =
      Value(R"(
      select count(*)
        from DORUCOVANI
       where TYPSOUBORU = 'NEZP02' and SIDENT = :ID and DATUMODESLANI is not null and STORNO = 'N' and nvl(STAV, '-') <> 'S'
         and (POZNAMKA like :NOTE or POZNAMKA is null and KDY >= :CALLED))",
            { { "ID", study }, { "NOTE", "%IDVYZVY_" + call["SVID"].Text() }, { "CALLED", call["SVDT"].Value() } });
  // Only a letter that was sent and not cancelled blocks a new one. It belongs to this call if its
  // note ends in the call's key, or if it has no note and is no older than the call.
  if (sent.toInt() > 0) return "Písemnost NEZP02 již existuje";
  // A corrected call loses its letter until it is printed again.
  const QVariant waiting = Value(QString(R"(
      select count(*) from DORUCOVANI d
       where TYPSOUBORU = 'VYZVYP' and SIDENT = :ID and POZNAMKA = :CALL having count(nvl2(DOCYID, %1, DATUMODESLANI)) = 0)")
                                     .arg(DayOfLeaving("d")),
                                 { { "ID", study }, { "CALL", call["SVID"].Text() } });
  // The count comes back only when no delivery of the call has left. Two unsent deliveries give 2
  // and stop here; if one has left there is no row, and with no delivery at all the count is 0, so
  // both of these pass.
  if (waiting.toInt() > 0) return "Výzva ještě nebyla odeslána";
  notice.CallId = call["SVID"].Text();
  notice.OriginalTerm = call["SVPOZNAMKA"].Text().trimmed();
  notice.SubstituteTerm = DefaultIfEmpty(call["TERMIN"].Text().trimmed(), GetFacultyParams().pmNahrTermin);
  notice.CallReference = call["SVCJ"].Text().trimmed();
  notice.CallDate = DateToText(call["DEN"].AsDay());
  const Wording decision = DecisionAboutInterruption(call["SVTEXT"].AsInt() > 0);
  notice.DecisionType = decision.Czech;
  notice.DecisionTypeEn = decision.English;
  const bool complete = !notice.OriginalTerm.isEmpty() && !notice.SubstituteTerm.isEmpty() &&
                        !notice.CallReference.isEmpty() && !notice.CallDate.isEmpty();
  // The notice is filled even when something is missing, so a caller must go by the returned text
  // and not by the fields.
  return complete ? "" : "Nekompletní údaje pro NEZP02";
}

static QString YearAndNext(int year) { return QString("%1/%2").arg(year).arg(year + 1); }

// After the end of the summer semester the calendar is that of the next year. But the notice rests on a call, which has
// named the year of the same measure.
static QString CalendarYear(const QString& faculty, const QString& call) {
  // The kind must be tested, because SVTEXT of a VYZVYP call holds the type of decision and not a
  // year.
  const QVariant named =
      Value("select SVTEXT from STUD2VYZVA where SVID = :ID and SVKOD = 'VYZVYZ'", { { "ID", call.toInt() } });
  if (named.toInt() > 0) return YearAndNext(named.toInt());
  int year = GetFacultyParams(faculty).pmAktSkr;
  const std::optional<QDate> end = GetCalendarDate(
      { .Column = "DO", .Event = "AKADSEM", .Year = year, .Faculty = faculty, .Condition = "SEM = '2'" });
  if (!end) throw Error("Nepodařilo se přečíst harmonogram akademického roku.");
  // With pmAktSkr 2025 and a semester that ended on 30.6.2026, the year becomes 2026 from 1.7.2026
  // and prints as "2026/2027". An end without a date counts as passed.
  if (end->isNull() || *end < Clock().date()) ++year;
  // Applied after the step above, so for this one faculty 2026 goes back to 2025.
  if (SameCode(Settings().PreviousYearCalendarFaculty, faculty)) --year;
  return YearAndNext(year);
}

// The list of studies computes the day only for those that still run.
QString LastDayOfStudy(const LetterPerson& student) {
  // The listed value may carry a time after a blank; "30.9.2026 0:00" gives "30.9.2026".
  if (const QString listed = student["DMAXDOBASTUD"]; !listed.isEmpty()) return listed.section(' ', 0, 0);
  return DateToText(
      Value("select FUN_MAX_DELKA_STUDIA_DATUM(:ID) from dual", { { "ID", student["IDENT"].toInt() } }).toDate());
}

namespace {
struct Notification {
  int LinesBelowHead;
  QString Salutation;
  int LinesBelowRegards;
};
}  // namespace

static void PrintNotification(const LetterInputs& letter, const LetterWording& text, const Notification& form) {
  int y = BeginLetterWithHead(letter);
  PrintLineRepeated(form.LinesBelowHead - 2, y);
  PrintReferenceLine(text("reference"), letter.ReferenceNumber, PlaceAndToday(letter.Person["FAK"], letter.English), y);
  PrintTitle(text("subject"), y, { .LinesBelow = 2 });
  PrintParagraph(text(form.Salutation) + ",", y);
  PrintClosing(
      letter, y,
      { .Paragraphs = text.Paragraphs(letter.Code) << text("common.regards"), .LinesBelow = form.LinesBelowRegards });
}

// The term is kept with the Czech words of the call: "na 1.10.2026", "od 1.10.2026 do 5.10.2026".
static QString TermInEnglish(QString term) {
  // Both words are three characters long, which the fixed remove relies on. "od 1.10.2026 do
  // 5.10.2026" ends as "1.10.2026 - 5.10.2026".
  for (const char* word : { "na ", "od " }) {
    if (term.startsWith(word)) term.remove(0, 3);
  }
  return term.replace(" do ", " - ");
}

void GenerateNEZP(const LetterInputs& letter, const WithdrawalNotice& notice) {
  const QString faculty = letter.Person["FAK"];
  // Upper case lets the test below find the prepositions however they were typed. A bare date such
  // as "30.09.2026" contains none and leaves termHasPreposition false.
  const QString term = notice.OriginalTerm.toUpper();
  LetterWording text = WordingFor(letter, "withdrawal_notices");
  // The same names are handed over for each code; lastDay alone stays empty outside PREK01, as
  // finding it may cost a query.
  text.Add({ { "call", notice.CallReference },
             { "callDate", notice.CallDate },
             { "substituteTerm", notice.SubstituteTerm },
             { "term", letter.English ? TermInEnglish(notice.OriginalTerm) : notice.OriginalTerm },
             { "termHasPreposition", term.contains("NA") || term.contains("OD") || term.contains("DO") },
             { "decisionType", letter.English ? notice.DecisionTypeEn : notice.DecisionType },
             { "measure", notice.MeasureNumber },
             { "calendarYear", CalendarYear(faculty, notice.CallId) },
             { "deanWoman", GetDeanGender(faculty) == '2' },
             { "lastDay", letter.Code == "PREK01" ? LastDayOfStudy(letter.Person) : QString() } });
  PrintNotification(letter, text, { 5, "common.dearStudent", 1 });
}

void GenerateSDELZS(const LetterInputs& letter, const DeclaredWithdrawal& withdrawal) {
  LetterWording text = WordingFor(letter, "withdrawal_notices");
  // The form of study is fetched in English whatever the language of the letter, because the test
  // looks for "time", as in "full-time".
  text.Add({ { "delivered", withdrawal.Delivered },
             { "formHasTime", GetStudyFormText(letter.Person["FST"], { .English = true }).contains("time") } });
  PrintNotification(letter, text, { 2, "common.dear", 0 });
}

static void DrawSample(const LetterInputs& letter) {
  GenerateNEZP(letter, { .MeasureNumber = "7/2026",
                         .CallReference = "UZ/PřF/99812/2026",
                         .CallDate = "05.10.2026",
                         .SubstituteTerm = "26.10.2026",
                         .OriginalTerm = "30.09.2026",
                         .DecisionType = "rozhodnutí o přerušení studia",
                         .DecisionTypeEn = "interruption" });
}
static const LetterSample notEnrolled("NEZP01", {}, DrawSample);
static const LetterSample notEnrolledAgain("NEZP02", {}, DrawSample);
static const LetterSample outOfTime("PREK01", {}, DrawSample);
static const LetterSample declared("SDELZS", {},
                                   [](const LetterInputs& letter) { GenerateSDELZS(letter, { "14.12.2026" }); });
