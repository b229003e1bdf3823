/*
 * Composes and prints the letter to an applicant who has passed but must still prove something.
 * The facts of the decision are first turned into named values, by which the wording picks its
 * sentences. The paragraphs are then gathered in one Ending, the faculty's own texts last, and
 * only after that is the page laid out. LastDayForDocuments stands apart and derives a deadline
 * from the application.
 */
#include "domain/letters/admission/result_notification.h"

#include <QRegularExpression>

#include "common/text/separated_text.h"
#include "domain/letters/czech_wording.h"
#include "domain/rules/admission_result_codes.h"
#include "domain/rules/study_codes.h"
#include "platform/one_of.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"

// A document without a Czech name is left out, even from the English list.
static QString UnmetList(const DecisionFacts& facts, bool english) {
  QStringList names;
  for (const RequiredDocument& document : facts.Documents) {
    if (!document.Delivered && !document.Name.Czech.isEmpty())
      names << document.Name.In(english ? Language::English : Language::Czech);
  }
  return JoinWithAnd(names, english);
}

// What the field does not list as compulsory only the office's note names. It goes on after "jste" where it begins with
// "nepředložil" or the like, as the decisions need it, too, and not with the passive "nebyl doložen".
static QString UnlistedDocuments(const DecisionFacts& facts) {
  // The lookahead refuses "nebyl " and "nebyla ", so "nepředložil doklad" matches and "nebyl
  // doložen" does not. Without the Unicode option \w would stop at letters such as "ř", and
  // "nepředložil" would not match.
  static const QRegularExpression verb("^ne(?!byla? )\\w+la? ", QRegularExpression::UseUnicodePropertiesOption);
  // The note counts only when the list of documents is empty, so the letter never gets both. The
  // list is tested in Czech whatever the language of the letter.
  if (!UnmetList(facts, false).isEmpty() || !verb.match(facts.Reason).hasMatch()) return {};
  return facts.Reason.endsWith('.') ? facts.Reason.chopped(1) : facts.Reason;
}

// An empty paragraph stands for an empty line.
static void AddFacultyTexts(const DecisionFacts& facts, const LetterWording& text, DecisionPage::Ending& ending) {
  // The faculties are told apart by the codes in the settings. The first two have texts of their
  // own; the others get a line only if an enrolment address is known for them.
  const auto at = [&](const QString& setting) { return SameCode(setting, facts.Faculty); };
  const QVariantMap web = { { "web", EnrolmentAddressOf(facts.Faculty) } };
  const bool doctoral = facts.Kind == "D";
  QString line;
  if (at(Settings().FacultyCodeD)) {
    ending.Paragraphs << "" << text("bringAlong");
    if (!doctoral) line = text("bookDate");
  } else if (at(Settings().FacultyCodeE)) {
    ending.Paragraphs << "" << text("community");
    line = text("apologise");
  } else if (!EnrolmentAddressOf(facts.Faculty).isEmpty()) {
    // These tests do not exclude each other: if two settings held the same code, the later line
    // would replace the earlier one.
    if (at(Settings().FacultyCodeA)) line = text("enrolmentPage", web);
    if (at(Settings().FacultyCodeF) && !doctoral) line = text("enrolmentDates", web);
    if (at(Settings().FacultyCodeS)) line = text("admission_decision.enrolmentDetails", web);
    if (at(Settings().FacultyCodeT)) line = text("admission_decision.enrolmentBooking", web);
    if (at(Settings().FacultyCodeP)) line = "<B>" + text("admission_decision.enrolmentBooking", web) + "</B>";
  }
  // The mark belongs to the last paragraph, so it is set only when a closing line follows. Nothing
  // may be added to the paragraphs after this function, or the mark would fall on the wrong one.
  ending.LastIsMarked = !line.isEmpty();
  if (ending.LastIsMarked) ending.Paragraphs << "" << line;
}

// For USKR 2025 the day is 30 September 2025, or 31 March 2026 when UBEH is "2".
QDate LastDayForDocuments(Dataset& application) {
  const int year = application["USKR"].AsInt();
  return application["UBEH"].Text() == "2" ? QDate(year + 1, 3, 31) : QDate(year, 9, 30);
}

int PrintResultNotification(const LetterInputs& letter, const DecisionPrint& print, const DecisionFacts& facts,
                            const EnrolmentAppointment& enrolment) {
  constexpr int kRoomNumber = 10;  // characters; a longer one is a name
  const QString kind = facts.Kind.left(1);
  const bool lifelong = IsLifelongKind(kind);
  const bool ownRules = SameCode(Settings().FacultyCodeD, facts.Faculty);
  // The faculty with its own rules does not cite the act for kind N; in every other case missing
  // education is enough.
  const bool citesAct = facts.EducationMissing && !(ownRules && kind == "N");
  const bool supplementary = print.Kind == DecisionKind::Supplementary;
  // An average of the school may admit alone, too, and nobody is examined who comes from another study or a course.
  const bool passedNone = facts.NeededNoExamination() || (facts.Result == "10" && !facts.HasExamination) ||
                          facts.Result == "50" || facts.Result == "89";
  LetterWording text = DecisionWording(letter, "result_notification");
  // The year is cut from both ends, so "2025/2026" gives 2025 as the first year and 2026 as the
  // second.
  text.Add({ { "supplementary", supplementary },
             { "waivedForAll", facts.Result == "40" },
             { "waivedOnRequest", facts.Result == "71" },
             { "mayBeAdmitted", supplementary || IsRefusingResult(facts.Result) },  // as on appeal
             { "otherConditions", facts.Result == "79" || passedNone },
             { "educationMissing", facts.EducationMissing },
             { "secondary", IsOneOf(kind, "BM") },
             { "doctoral", kind == "D" },
             { "followUp", kind == "N" },
             { "graduatesExempt", citesAct && IsOneOf(kind, "DN") && !ownRules },
             { "unmet", UnmetList(facts, letter.English) },
             { "note", UnlistedDocuments(facts) },
             { "firstRun", letter.Person["BEH"] != "2" },
             { "firstYear", facts.Year.left(4) },
             { "secondYear", facts.Year.right(4) } });

  DecisionPage::Ending ending;
  // A reference and not a copy: what is added here and what AddFacultyTexts adds go into the same
  // list, in the order of the calls.
  QStringList& body = ending.Paragraphs;
  if (supplementary && !letter.English) body << text("supplementary");
  body << text("result");
  if (citesAct) body << text("educationCondition");
  // Extends the paragraph added last, which is the condition of education if there is one and
  // otherwise the result. The list cannot be empty here.
  body.last() = JoinFilled({ body.last(), text("alsoProve") }, " ");
  body << "" << text("documents");
  // The text is divided at the first star: "12.9.2025*10:30" gives the date "12.9.2025" and the
  // time "10:30". A room such as "B 214" has five characters and passes as a number, while one of
  // eleven is worded as a name.
  if (!enrolment.DateTime.isEmpty()) {
    body << ""
         << text("enrolment", { { "date", enrolment.DateTime.section('*', 0, 0) },
                                { "time", FormatTimeOfDay(enrolment.DateTime.section('*', 1), { letter.English }) },
                                { "room", enrolment.Room },
                                { "numbered", enrolment.Room.size() <= kRoomNumber },
                                { "building", enrolment.Building } });
  }
  AddFacultyTexts(facts, text, ending);
  ending.Signature = {
    JoinFilled({ letter.Signer.Name, print.Copy.IsConformedCopy() ? text("admission_decision.ownHand") : "" }, " "),
    letter.English ? letter.Signer.FunctionEn : letter.Signer.Function
  };

  // The text is complete before the layout begins. The function only reads it and opens a new
  // DecisionPage for the size it is given, so it gives the same words at any size.
  return LayOutDecision(print, 10, [&](int size) {
    DecisionPage page(letter, print, size);
    // A lifelong course has its reference number beside the addressee, and the separate reference
    // row is then switched off, so that the number is not asked for in both places.
    PrintDecisionAddressee(
        letter, lifelong ? QStringList{ text("admission_decision.reference"), letter.ReferenceNumber } : QStringList(),
        page.Y);
    page.ReferenceRow(!lifelong);
    page.Skip(2);
    PrintTitle(text("title"), page.Y);
    page.End(ending);
    if (GetFacultyParams(facts.Faculty).pmTiskDatumGenerovani != "A") PrintGeneratedStamp(letter.Stamp);
  });
}
