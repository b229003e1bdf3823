/*
 * Prints the Czech call VYZVOP and tells whether one has already left for an application.
 * GenerateVYZVOP works on its own copy of the inputs, fills the wording with the decision and the
 * mail address that FactsOfAppeal looks up, settles who signs, and then draws from top to bottom,
 * handing y from one step to the next. Office titles and names come from the row of CurrentFaculty
 * but the printed faculty name and footer from InstallationCode, so the two must agree while it
 * runs.
 */
#include "domain/letters/admission/comment_call.h"

#include <QScopedValueRollback>

#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/appeals/appeal_record.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/delivery/delivery_record.h"
#include "domain/letters/admission/admission_letter_frame.h"
#include "domain/letters/admission/application_of_letter.h"
#include "domain/letters/czech_wording.h"
#include "domain/letters/engine/letter_sample.h"
#include "shell/faculty_parameters.h"

// The query runs only where the code VYZVOP is allowed at all. A row without a state counts as
// sent: without nvl, null <> 'S' would not be true in SQL and the row would drop out.
bool WasCommentCallSent(const QString& application) {
  return !IsMultiKodAllowed('U', "VYZVOP") && !Value(R"(
      select 1 from DORUCOVANI
       where UIDENT = :ID and TYPSOUBORU = 'VYZVOP' and DATUMODESLANI is not null and nvl(STAV, '-') <> 'S')",
                                                     { { "ID", application } })
                                                   .isNull();
}

// The number of the decision in force comes first, and the CJ that the person's row carries stands
// in when that is empty.
static QVariantMap FactsOfAppeal(const LetterPerson& person) {
  static const QString kCaption = "Nelze otevřít dotaz pro tisk";
  const QString decision = DecisionInForce(person["IDENT"], kCaption)["CJ"].Text();
  const QVariant referent = ValidAppeal(person["IDENT"])["UPREFERENT"].Value();
  const QString mail = Value("select MAIL from ZAM where KOD = :CODE", { { "CODE", referent } }, kCaption).toString();
  return { { "decision", DefaultIfEmpty(decision, person["CJ"]) }, { "mail", mail } };
}

void GenerateVYZVOP(const LetterInputs& given) {
  LetterInputs letter = given;
  letter.English = false;
  const auto office = [](const char* column) { return GetCodeListColumn("FAK", CurrentFaculty, column); };
  const QString title = office("DEKANTITUL");
  LetterWording text = WordingFor(letter, "defect_notices");
  text.Add(FactsOfAppeal(letter.Person));
  text.Add({ { "deanWoman", GetCodeListColumn("FAK", letter.Person["FAK"], "DEKANPOHL") == "A" },
             { "Head", title.size() < 2 ? QString() : SetFirstLetterCase(title, false) },
             { "headWoman", GetDeanGender(InstallationCode) == '2' },
             { "rectorateAddress", GetCodeListColumn("FAK", InstallationCode, "ADRESATISK") } });
  // Both functions must be filled, although only the Czech one is printed. The name and the
  // function below follow this one flag, so a signer's name never stands above the deputy's
  // function.
  const bool named = !letter.Signer.Function.isEmpty() && !letter.Signer.FunctionEn.isEmpty();
  const QString deputy = named ? letter.Signer.Name : office("PRODEKAN");
  QStringList signature = { office("DEKAN"), title + " " + GetFacultyNameInCase(InstallationCode, { 2 }) };
  // Three empty lines part the head from the deputy. Without a deputy the signature ends after the
  // head's two lines.
  if (!deputy.isEmpty())
    signature += { "", "", "", "v z. " + deputy, named ? letter.Signer.Function : office("PRODEKANTITUL") };

  int y = BeginLetterWithHead(letter, { .ReferenceLine = true });
  LetterState.Layout.BodyLimit = 0.95;
  PrintLineRepeated(2, y);
  PrintTitle(text("commentTitle"), y, { .Code = kCentred });
  PrintParagraphs(text.Paragraphs("comment"), y);
  PrintLineRepeated(1, y);
  for (const QString& line : signature) PrintLetterLine(line, y, { .Code = 9, .Fraction = 1 });
  PrintAtFoot(StudyDepartmentFooter(InstallationCode, GetFacultyParams(InstallationCode)), y);
}

static const LetterSample sample("VYZVOP", { .Program = 'O' }, [](LetterInputs letter) {
  letter.Signer = { SignerKind::Named, "doc. Mgr. Eva Prorektorová, Ph.D.", "prorektorka pro studium", "Vice-Rector" };
  const QScopedValueRollback atRectorate(CurrentFaculty, InstallationCode);
  GenerateVYZVOP(letter);
});
