/*
 * Lays out the calls to a student and the notice that cancels a document. The sentences come from
 * a wording that is looked up by the letter's code, and the functions here supply the words that
 * fill it: the officer, the office, the call and what differs between schools. Both kinds of
 * letter share PrintOpening, which returns the height it has reached, and PrintBody, which goes on
 * from there to the signature. The objects at the end draw samples of the four letters with
 * invented data.
 */
#include "domain/letters/calls/study_call_letters.h"

#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "domain/calendar/open_terms.h"
#include "domain/letters/czech_wording.h"
#include "domain/letters/engine/letter_frame.h"
#include "domain/letters/engine/letter_sample.h"
#include "domain/letters/options/signatory.h"
#include "platform/house.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// From July on the coming 1 November counts, before that the last one: 15 March 2026 asks for 1
// November 2025, and 1 July 2026 for 1 November 2026. The year is read from the second to the
// fifth character of the term. An empty or unreadable term gives 0, and the message is shown.
int CalendarYearOfStudy(const LetterPerson& student) {
  const QDate today = Clock().date();
  const QDate november(today.month() > 6 ? today.year() : today.year() - 1, 11, 1);
  const int year = GetOpenTermsAt(student["FAK"], "AKADSEM", november).mid(1, 4).toInt();
  if (year == 0) ShowMsg("V harmonogramu chybí událost AKADSEM pro datum stud. stavu " + student["DSTAV"]);
  return year;
}

static bool AtSchoolC() { return AtInstallation(Settings().InstallationC); }

// These words depend on the school and not on the student. The notice needs no others, while a
// call adds those of its officer, office and dates.
static LetterWording CallWording(const LetterInputs& letter) {
  LetterWording text = WordingFor(letter, "study_calls");
  text.Add({ { "atB", AtInstallation(Settings().InstallationB) },
             { "atC", AtSchoolC() },
             { "placeC", Settings().PlacePhraseC.trimmed() },
             { "schoolC", DefaultIfEmpty(Settings().SchoolNameShortC, "WQZ") } });
  return text;
}

// School C has its own phrase for the place and spells the month out, as in "5 March 2026" or its
// Czech form. Elsewhere the place is that of the student's faculty in the letter's language,
// followed by the plain date.
static QString PlaceAndDate(const LetterInputs& letter, const LetterWording& text, const QDate& date) {
  if (AtSchoolC()) {
    return text("placeC") + " " +
           FormatDateTimeLang(letter.English, letter.English ? "d MMMM yyyy" : "d. MMMM yyyy", date.startOfDay());
  }
  const TParamsF& faculty = GetFacultyParams(letter.Person["FAK"]);
  return JoinFilled({ letter.English ? faculty.KdeTiskA : faculty.KdeTisk, DateToText(date) }, " ");
}

// School C greets in both languages, the university only in English and by title and name. An
// empty result means that the letter has no salutation, and PrintOpening then leaves the paragraph
// out.
static QString Salutation(const LetterInputs& letter) {
  const LetterPerson& person = letter.Person;
  if (AtSchoolC()) return DeclinePersonWord({ 19, person.Gender(), letter.English, true });
  if (!AtUniversity() || !letter.English) return {};
  return DeclinePersonWord({ 49, person.Gender(), true, true, JoinFilled({ person["TITUL"], person.Name() }, " ") });
}

// Everything above the body. Returns the y below it.
static int PrintOpening(const LetterInputs& letter, const LetterWording& text, const QDate& date) {
  constexpr int kDateColumn = 4;
  int y = BeginLetterWithHead(letter);
  PrintLineRepeated(2, y);
  const QString place = PlaceAndDate(letter, text, date);
  // The reference number goes on the same line as the place and date, so it is drawn with a copy
  // of y and only the date moves y on. It gets the width up to the start of the date, less one
  // line height as a gap: with a margin of 100, a date at 1200 and a line height of 50, that is
  // 1050. A notice of cancellation has no such line.
  if (int line = y; letter.Code != "STORNO") {
    PrintTextFitted(text("reference") + " " + letter.ReferenceNumber, line,
                    { PrintLeftMargin(), GetAlignedX(place, kDateColumn) - PrintLeftMargin() - LineHeight() });
  }
  PrintLetterLine(place, y, { .Code = kDateColumn });
  PrintLineRepeated(3, y);
  PrintTitle(text(letter.Code + "-subject"), y);
  if (const QString salutation = Salutation(letter); !salutation.isEmpty()) PrintParagraph(salutation + ",", y);
  return y;
}

static void PrintBody(const LetterInputs& letter, int y, const QStringList& paragraphs, const QDate& date) {
  PrintClosing(letter, y, { .Paragraphs = paragraphs, .LinesBelow = 5, .Signature = { DateToText(date) } });
}

// The title comes from the table of signatories where the school uses one, and falls back to the
// dean's when it is empty. If the signatory cannot be loaded, the letter is given up.
static QVariantMap WordsOfOfficer(const LetterInputs& letter) {
  const QString faculty = letter.Person["FAK"];
  const QChar gender = GetDeanGender(faculty);
  QString function;
  if (UsesSignatoryTable) {
    if (!LoadSignatory({ .Faculty = faculty })) throw Abort();
    function = letter.English ? SignatoryData.FceA : SignatoryData.Fce;
  }
  function = DefaultIfEmpty(function, DeclinePersonWord({ 91, gender, letter.English, true }));
  // An English title gets its article unless it has one: "Dean" becomes "The Dean", while "the
  // Dean" stays. The two entries below then differ only in the case of the first letter, for use
  // within a sentence and at its start.
  if (letter.English && !function.startsWith("the ", Qt::CaseInsensitive))
    function = "The " + SetFirstLetterCase(function, false);
  return { { "officer", SetFirstLetterCase(function, true) },
           { "Officer", SetFirstLetterCase(function, false) },
           { "dean2", DeclinePersonWord({ 92, gender }).toLower() } };
}

static QVariantMap WordsOfOffice(const LetterInputs& letter, const LetterWording& text, const CallLetter& call) {
  QueryRows referent = Rows(R"(
      select KONTAKTTISK, MISTOTISK, UREDKYTISK, AUREDKYTISK, ODDELENI, ODDELENI2, AODDELENI
        from REFERENT
       where KOD = :KOD)",
                            { { "KOD", letter.Person["REF"] } });
  const auto own = [&](const char* column) { return referent[column].Text().trimmed(); };
  // An office given with the call replaces the referent's as a whole, so a field left empty there
  // is not filled from the referent. The department does not depend on it and is read from the
  // referent, or else from the wording.
  const OfficeTexts office = call.Office.value_or(
      OfficeTexts{ own("KONTAKTTISK"), own("MISTOTISK"), { own("UREDKYTISK"), own("AUREDKYTISK") } });
  const QString hours = letter.English ? office.Hours.English : office.Hours.Czech;
  // English has one column for the department, which serves both forms. Czech has two.
  return { { "address", office.Address },
           { "room", office.Room },
           { "hours", hours },
           { "office", JoinFilled({ office.Address, hours, office.Room }) },
           { "department", DefaultIfEmpty(own(letter.English ? "AODDELENI" : "ODDELENI"), text("department")) },
           { "department2", DefaultIfEmpty(own(letter.English ? "AODDELENI" : "ODDELENI2"), text("department2")) } };
}

static QVariantMap WordsOfCall(const LetterInputs& letter, const CallLetter& given) {
  const StudentCall& call = given.Call;
  const QString faculty = letter.Person["FAK"];
  const bool again = letter.Code == "VYZVYP";
  // A first call can be answered by the form anywhere, a repeated one only at the faculties that
  // are set up for it. Elsewhere the form's address stays empty.
  const bool byForm = !again || Settings().ReEnrolmentFormUrlFaculties.Contains(faculty);
  // A positive number in Text takes precedence over the current year: "2026" gives "2026/2027",
  // while an empty Text with the current year 2025 gives "2025/2026".
  const int year = call.Text.toInt() > 0 ? call.Text.toInt() : given.CurrentYear;
  const auto both = [](int first) { return QString("%1/%2").arg(first).arg(first + 1); };
  QString reason = (letter.English ? call.ReasonEn : call.Reason).trimmed();
  if (reason.endsWith('.')) reason.chop(1);  // the sentence has its own
  const QString& term = call.Note;           // "na 1.9.2026"; where the calls have a window of their own, the day alone
  // A term that begins with a digit gets its preposition here, so "1.9.2026" becomes "na
  // 1.9.2026", while "od 01.12.2026 do 04.12.2026" stays as it is. An English place that is
  // missing falls back to the Czech one, and a study year of 0 to the year of the call.
  return { { "reason", reason },
           { "days", call.Days },
           { "daysWord", GetDaysWord(call.Days, letter.English) },
           { "date", call.EnrolmentDate },
           { "lastDay", call.ClosingDate },
           { "from", call.HoursFrom },
           { "to", call.HoursTo },
           { "measure", call.Measure },
           { "place", letter.English ? DefaultIfEmpty(call.PlaceEn, call.Place) : call.Place },
           { "callYear", both(year) },
           { "studyYear", both(given.StudyYear ? given.StudyYear : year) },
           { "term", !term.isEmpty() && term[0].isDigit() ? "na " + term : term },
           { "interrupted", call.Text.toInt() > 0 },
           { "again", again },
           { "form", byForm ? GetFacultyParams(faculty).pmURLZapis.trimmed() : QString() },
           { "programmeWord6", GetStudyProgrammeWord({ 6, letter.English }) },
           { "typeKnown", !GetStudyTypeText(letter.Person["DRUH"], { 2 }).isEmpty() },
           { "formHasTime", GetStudyFormText(letter.Person["FST"], { .English = true }).contains("time") } };
}

void PrintCallLetter(const LetterInputs& letter, const CallLetter& call) {
  // The general wording has to be there first, because WordsOfOffice takes its default departments
  // from it. The paragraphs are fetched last, when the words for them have been added.
  LetterWording text = CallWording(letter);
  text.Add(WordsOfOfficer(letter));
  text.Add(WordsOfOffice(letter, text, call));
  text.Add(WordsOfCall(letter, call));
  QStringList paragraphs = text.Paragraphs(letter.Code);
  // The calls to enrol share one ending. VYZVY has its whole text under its own code.
  if (letter.Code != "VYZVY") paragraphs << text.Paragraphs("ending");
  PrintBody(letter, PrintOpening(letter, text, call.Date), paragraphs, call.Date);
}

void PrintCancellationNotice(const LetterInputs& letter, const QDate& date, const QString& text) {
  int y = PrintOpening(letter, CallWording(letter), date);
  // Only what follows the last page break is kept together with the signature.
  const QString last = text.section("<NP>", -1);
  // The part before the last break is cut off by length and so keeps its "<NP>": "A<NP>B" prints
  // "A<NP>" here and leaves "B" for the signature's page. Without a break the last part equals the
  // whole text, and nothing is printed here.
  if (last != text) PrintFormattedParagraph(text.chopped(last.size()), y);
  PrintBody(letter, y, { last }, date);
}

static void DrawSample(const LetterInputs& letter) {
  // The repeated call gets "1" in Text and the others a year, because WordsOfCall reads Text both
  // as the year and as the sign of an interruption.
  const bool again = letter.Code == "VYZVYP";
  PrintCallLetter(letter, { .Call = { .Reason = "nezískání počtu kreditů potřebného pro zápis do dalšího úseku studia",
                                      .ReasonEn = "you have not gained the credits needed for the next unit of study",
                                      .Days = "15",
                                      .EnrolmentDate = "12.01.2027",
                                      .ClosingDate = "14.01.2027",
                                      .HoursFrom = "9:00",
                                      .HoursTo = "12:00",
                                      .Text = again ? "1" : "2026",
                                      .Note = "od 01.12.2026 do 04.12.2026",
                                      .Measure = "7/2026" },
                            .Date = Clock().date() });
}
// Nothing refers to these objects by name. Constructing them at program start hands the code and
// its drawing function to LetterSample.
static const LetterSample toComment("VYZVY", {}, DrawSample);
static const LetterSample toEnrol("VYZVYZ", {}, DrawSample);
static const LetterSample toEnrolAgain("VYZVYP", {}, DrawSample);
static const LetterSample notice("STORNO", {}, [](const LetterInputs& letter) {
  PrintCancellationNotice(
      letter, Clock().date(),
      "Písemnost č. j. UZ/99812/2026 Vám byla zaslána omylem. Považujte ji prosím za bezpředmětnou.");
});
