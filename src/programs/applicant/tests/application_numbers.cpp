// The number of an application, which its applicant writes on the answer sheet: "Generování čísla přihlášky..." gives
// it to the listed applications, "Hledání uchazečů podle čísla testů..." finds the application that has it.
#include "programs/applicant/tests/application_numbers.h"
#include "programs/applicant/admission/listed_applications.h"

#include "common/sql/statements.h"
#include "domain/agenda/agenda_list.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/filters/batch_dialog.h"
#include "domain/rules/identifiers.h"
#include "domain/validation/value_checks.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/list_commands.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

// Gives listed applications a number in USTCISLO and searches by such a number.
// CheckedApplicationNumber derives it from UIDENT and adds two check digits; depending on the
// faculty's settings, TFUCisloP counts up from a start value instead or leaves the work to
// GenerateRandomStudentNumbers. Except in that last case, CheckEntries records the numbers as they
// were, Begin fixes the row that counts as first, and Step relies on both to number one
// application at a time. TFUchKdo leaves its result in Found for the caller.
QString CheckedApplicationNumber(int application) {
  // For 12345 the digits are 0012345 and the sum is 11*1 + 7*2 + 5*3 + 3*4 + 2*5 = 62, so 97 - 62
  // = 35 gives 001234535.
  constexpr int kWeights[] = { 17, 13, 11, 7, 5, 3, 2 };
  const QString digits = QString::number(application).rightJustified(7, '0');
  int sum = 0;
  // Weighs the last seven digits; an eighth one in front is kept in the result but left out of the
  // sum.
  for (int i = 0; i < 7; ++i) sum += kWeights[i] * digits[digits.size() - 7 + i].digitValue();
  // The check value lies between 1 and 97, so two places suffice; a remainder of 0 gives 97 and
  // not 00.
  return digits + QString::number(97 - sum % 97).rightJustified(2, '0');
}

static constexpr int kLongestNumber = 10;  // PRIHLASKA.USTCISLO

// The applications of the user's faculty where there are several.
static QString OfOwnFaculty(QVariantMap& values) {
  // Returns before FAK is put among the values, so the parameter is bound only where the condition
  // is added. Callers run this before they pass the values to a query.
  if (!IsMultiFaculty || !IsFacultyView) return {};
  values["FAK"] = CurrentFaculty;
  return " and UFAK = :FAK";
}

// ---- generation

namespace {

struct TFUCisloP : BatchDialog {
  UI(TPanel, PFHS)
  UI(TEdit, EStart)

  explicit TFUCisloP(TFUchazec& main);

 private:
  bool CheckEntries() override;
  void AskAboutOtherNumbers();
  void Begin(ListWalk& walk) override;
  void Step(Dataset& listed) override;
  void End(const WalkEnd& end) override;
  void ProposeStart(const Where& kinds);
  bool RequireFreeNumbers();
  void RequireFree(const QString& number, int application) const;
  void GiveRandomNumbers();

  const bool sequential_ = SameCode(Settings().FacultySequentialApplicationNumbers, CurrentFaculty);
  const bool random_ = SameCode(Settings().FacultyRandomApplicationNumbers, CurrentFaculty);
  const QString first_;             // key of the row that gets the first number
  int firstRow_ = 0;                // where it stands
  // Keyed by UIDENT and filled in CheckEntries; Step and RequireFree compare with these numbers,
  // not with what the run has written since.
  std::map<int, QString> numbers_;  // of the listed applications, as they were
  QSet<QString> former_;            // applicants of earlier admissions that the list still holds
  bool keepsOthers_ = false;        // numbers that were not made here
};

}  // namespace

TFUCisloP::TFUCisloP(TFUchazec& main)
    : BatchDialog("FUCisloP", "Generování čísla přihlášky pro zkoušky"), first_(main.CurrentKey()) {
  Verb = "Očís&lovat";
  Body({ Label("Ukládá se do položky Číslo přihlášky"),
         In(PFHS, { Label("Ujistěte se, že používáte správný filtr a třídění!"),
                    Row({ Label("&Výchozí hodnota"), EStart, Spring }) }),
         RGod, RGzmena, Spring, Progress(), BatchButtons() },
       420);
  SetVisible({ RGod, RGzmena }, false);  // always the whole list
  PFHS.SetVisible(sequential_);
  EStart.SetMaxLength(kLongestNumber);
  Prepare();
  if (sequential_) ProposeStart({ "UDRUH = :KIND", { { "KIND", main.Listed("UDRUH") } } });
  // Replaces the action of the button, so CheckEntries, Begin and Step take no part when numbers
  // are random.
  if (random_) BPracuj.OnClick = [this](TComponent*) { GiveRandomNumbers(); };
}

void TFUCisloP::ProposeStart(const Where& kinds) {
  QVariantMap values = kinds.Values;
  const QString own = OfOwnFaculty(values);
  // Only numbers made of digits count, compared as numbers: of 99, 123 and A7 the greatest is 123
  // and the start becomes 124. With none at all max is null, which reads as 0, and the start is 1.
  const QVariant last = Value(
      "select max(case when REGEXP_LIKE(USTCISLO, '^[0-9]+$') then to_number(USTCISLO) end)"
      " from PRIHLASKA where USTCISLO is not null and " +
          kinds.Sql() + own,
      values);
  EStart.SetText(QString::number(last.toLongLong() + 1));
}

void TFUCisloP::GiveRandomNumbers() {
  if (!GenerateRandomStudentNumbers(CurrentFaculty)) return;
  BPracuj.SetEnabled(false);
  ShowMsg("Hotovo");
}

// Answer sheets are read in by the number, so two applicants of one year must not have the same. Another list may have
// been numbered since the start was proposed; the listed applications themselves get new numbers.
bool TFUCisloP::RequireFreeNumbers() {
  // The range covers every row: start 100 with 30 rows needs 100 to 129, even if some rows are
  // later left out.
  const qint64 first = EStart.Text().toLongLong(), last = first + List().Count() - 1;
  QVariantMap values{ { "FIRST", first }, { "LAST", last } };
  const QString own = OfOwnFaculty(values);
  int taken = 0;
  for (Dataset& other : Rows(R"(
         select UIDENT
           from PRIHLASKA
          where case when REGEXP_LIKE(USTCISLO, '^[0-9]+$') then to_number(USTCISLO) end between :FIRST and :LAST
            and (UDRUH, USKR) in (select UDRUH, USKR from NUCHA where )" +
                                 ShownListCondition() + ")" + own,
                             values)) {
    // Numbers held by the list itself do not block the range, whether they are up for replacement
    // or belong to applicants of earlier admissions.
    taken += !numbers_.contains(other["UIDENT"].AsInt()) && !former_.contains(other["UIDENT"].Text());
  }
  if (taken == 0) return true;
  // Puts a new start into EStart before the message is composed, so its last argument already
  // shows it, while first and last still name the refused range.
  ProposeStart({ "UDRUH in (select UDRUH from NUCHA where " + ShownListCondition() + ")" });
  return Refuse({ EStart }, QString("Z čísel %1 až %2 už %3 mají jiné přihlášky.\r\nVolná jsou čísla od %4.")
                                .arg(first)
                                .arg(last)
                                .arg(taken)
                                .arg(EStart.Text()));
}

void TFUCisloP::RequireFree(const QString& number, int application) const {
  Change("lock table PRIHLASKA in share row exclusive mode");  // a colleague may be numbering another list
  for (Dataset& other : Rows(R"(
         select o.UIDENT
           from PRIHLASKA o join PRIHLASKA a on a.UDRUH = o.UDRUH and a.USKR = o.USKR and a.UFAK = o.UFAK
          where a.UIDENT = :ID and o.UIDENT <> a.UIDENT and o.USTCISLO = :NUMBER)",
                             { { "ID", application }, { "NUMBER", number } })) {
    const auto listed = numbers_.find(other["UIDENT"].AsInt());  // it gets another number in this run
    // A listed application may hold the number from before the run, since it is due for another.
    // If it had a different one then, it has got this number since, and giving it out again would
    // make a duplicate.
    if (listed == numbers_.end() || listed->second != number)
      throw LeftOut{ "číslo " + number + " už má jiná přihláška" };
  }
}

// Whoever wrote the test under a spare number has got that by hand, and invitations name the present ones.
void TFUCisloP::AskAboutOtherNumbers() {
  const auto others = std::ranges::count_if(numbers_, [](const auto& listed) {
    return !listed.second.isEmpty() && listed.second != CheckedApplicationNumber(listed.first);
  });
  // Asked only if there are such numbers; the answer No sets the flag, with which Step keeps any
  // number already present.
  keepsOthers_ = others > 0 && !AskYesNo(QString("Počet přihlášek, které už mají jiné číslo: %1\r\n"
                                                 "Po odpovědi Ne jim zůstane. Chcete je přečíslovat")
                                             .arg(others),
                                         true);
}

bool TFUCisloP::CheckEntries() {
  numbers_.clear();
  former_ = OfFormerAdmissions(List());
  for (int row = 0; row < List().Count(); ++row) {
    const Dataset::RowScope scope(List(), row);
    if (!former_.contains(List()["UIDENT"].Text())) numbers_[List()["UIDENT"].AsInt()] = {};
  }
  // Numbers are read from the database anew, since the list on the screen may hold older ones;
  // rows that are not in the list are ignored.
  for (Dataset& row : Rows("select UIDENT, USTCISLO from NUCHA where " + ShownListCondition())) {
    const auto listed = numbers_.find(row["UIDENT"].AsInt());
    if (listed != numbers_.end()) listed->second = row["USTCISLO"].Text();
  }
  if (!sequential_) {
    AskAboutOtherNumbers();
    return true;
  }
  // Digits are checked first, because RequireFreeNumbers converts the text to a number without
  // testing it.
  if (!CheckDigits({ EStart, "výchozí hodnota", true }) || !RequireFreeNumbers()) return false;
  const auto numbered = std::ranges::count_if(numbers_, [](const auto& listed) { return !listed.second.isEmpty(); });
  return numbered == 0 || AskYesNo(QString("%1 přihlášek ve výběru má již vygenerované číslo přihlášky.\r\n"
                                           "Přesto chcete v generování pokračovat")
                                       .arg(numbered),
                                   true);
}

void TFUCisloP::Begin(ListWalk& walk) {
  Dataset& list = List();
  // Finds the row that was current when the window was created; the walk itself starts at the top,
  // and Step works out the offset.
  list.Locate({ "UIDENT" }, { first_ });
  firstRow_ = list.Row();
  walk.FromFirst = true;
  walk.Name = NameOfListedApplicant;
}

void TFUCisloP::Step(Dataset& listed) {
  if (former_.contains(listed["UIDENT"].Text())) throw LeftOut{ kOfFormerAdmission };
  const int application = listed["UIDENT"].AsInt(), rows = listed.Count();
  // With 10 rows and firstRow_ 7, row 7 gets place 0, row 9 place 2 and row 0 place 3. Adding rows
  // keeps the remainder from going negative. Since place depends on the row alone, an application
  // left out leaves a gap in the series.
  const int place = (listed.Row() - firstRow_ + rows) % rows;  // behind the last row the numbers go on at the first one
  const QString number =
      sequential_ ? QString::number(EStart.Text().toLongLong() + place) : CheckedApplicationNumber(application);
  if (numbers_[application] == number || (keepsOthers_ && !numbers_[application].isEmpty())) return;
  // Counting up can add a digit: 9999999999 plus 1 has eleven.
  if (number.size() > kLongestNumber) throw Error("Číslo " + number + " je příliš dlouhé.");
  if (sequential_) RequireFree(number, application);
  ChangeListedApplication(listed, [&](Dataset& row) { row["USTCISLO"].Set(number); });
}

void TFUCisloP::End(const WalkEnd& end) {
  ShowWalkFaults(end);
  if (end.Why != WalkEnd::Finished) return;
  BPracuj.SetEnabled(false);
  BZmiz.SetFocus();
}

// ---- search

namespace {

struct TFUchKdo : TVanteroForm {
  UI(TEdit, ECT)
  UI(TLabel, LJmeno, LRodC, LDruh, LFst, LObor)
  UI(TButton, BNajdi, BZmiz)
  int Found = -1;

  TFUchKdo();

 private:
  void Search();
  void ShowFound(const QStringList& texts);
};

}  // namespace

TFUchKdo::TFUchKdo() : TVanteroForm("FUchKdo", "Hledání podle čísel testů") {
  Body({ Row({ Label("Číslo &testu"), ECT, Spring }),
         Lines({ { Label("Jméno"), LJmeno },
                 { Label("Rodné číslo"), LRodC },
                 { Label("Druh studia"), LDruh },
                 { Label("Forma studia"), LFst },
                 { Label("Obor"), LObor } }),
         Spring, Buttons({}, { BNajdi("&Najdi"), BZmiz("&Zmiz") }) },
       420);
  AsksAtEscape = false;  // it only searches
  ECT.SetMaxLength(kLongestNumber);
  // A change of the text clears the shown person, who belonged to the former number.
  ECT.OnChange = [this](TComponent*) { ShowFound({}); };
  BNajdi.OnClick = [this](TComponent*) { Search(); };
}

void TFUchKdo::ShowFound(const QStringList& texts) {
  qsizetype i = 0;
  // value returns an empty text past the end of the list, so {} clears the five labels, and a
  // single text fills the name and clears the rest.
  for (TLabel* label : { &LJmeno, &LRodC, &LDruh, &LFst, &LObor }) label->SetText(texts.value(i++));
}

void TFUchKdo::Search() {
  const QString typed = ECT.Text().trimmed();
  const bool byResult = SameCode(Settings().FacultyResultCodeSearch, CurrentFaculty);
  bool isNumber = false;
  const double result = QString(typed).replace(',', '.').toDouble(&isNumber);
  // Reset first, so that a failed search does not leave the application of the one before for
  // FindByTestNumber.
  Found = -1;
  if (!typed.isEmpty() && (!byResult || isNumber)) {
    QVariantMap values{ { "NUMBER", byResult ? QVariant(result) : QVariant(typed) } };
    const QString own = OfOwnFaculty(values);
    // The latest year comes first, and that row is taken when several applications share the
    // number.
    QueryRows found =
        Rows("select UIDENT, UPRIJMENI, UJMENO, URODC, UDRUH, UFST, UOBOR from NUCHA where " +
                 QString(byResult ? "UREZC4" : "USTCISLO") + " = :NUMBER" + own + " order by USKR desc, UIDENT",
             values);
    if (!found.Empty()) {
      Found = found["UIDENT"].AsInt();
      ShowFound({ found["UPRIJMENI"].Text() + " " + found["UJMENO"].Text(), found["URODC"].Text(),
                  GetCodeName("DRUH", found["UDRUH"].Text()), GetCodeName("FST", found["UFST"].Text()),
                  found["UOBOR"].Text() });
    }
  }
  if (Found < 0) {
    const QString fault = "Číslo testu nenalezeno!";
    ShowFound({ fault });
    ShowMsg(fault);  // who looks at his paper would give the points to the applicant of before
  }
  ECT.SetFocus();
}

static void FindByTestNumber() {
  TFUchKdo window;
  window.ShowModal();
  if (window.Found >= 0) RefreshApplicantSelection({ .Application = window.Found, .Reopen = false });
}

static const ApplicantCommands commands([](TFUchazec& f) {
  f.MGOsCis.OnClick = WithApplication([](TFUchazec& main) { TFUCisloP(main).ShowModal(); }, "Není co počítat");
  f.MHledCTest.OnClick = [](TComponent*) { FindByTestNumber(); };
});

static const ApplicantPicture generation("FUCisloP", [](TFUchazec& main) { return new TFUCisloP(main); });
static const ApplicantPicture search("FUchKdo", [](TFUchazec&) { return new TFUchKdo; });
