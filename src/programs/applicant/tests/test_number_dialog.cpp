/*
 * A modal window stores a test number or bonus points in the applications of a person found by
 * birth number. Saving runs in one direction: the input is checked, Find reads the person's rows,
 * Choose narrows them to a Target, and one transaction writes the value to it. The selected radio
 * item and the current faculty decide together which column is written and how long the value may
 * be. A saved entry also adds a line to protocol_, which is offered for printing when the window
 * closes.
 */
#include "programs/applicant/tests/test_number_dialog.h"

#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/applicants/applicant_records.h"
#include "domain/letters/print_page_state.h"
#include "domain/validation/value_checks.h"
#include "platform/printing/printer.h"
#include "programs/applicant/tests/point_import_rules.h"
#include "programs/applicant/window/applicant_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/role_reach.h"
#include "shell/session_state.h"

namespace {

// Counts the records alone. Title, total and page number come on top of it, so a change here also
// changes the row height in PrintPages.
constexpr int kLinesOfPage = 65;

struct TFUchCisT : TVanteroForm {
  UI(TEdit, ERC, ECT)
  UI(TLabel, LZk)
  UI(TRadioGroup, RGZk)
  UI(TCheckBox, ChBDupl, ChBDotaz)
  UI(TButton, BUloz, BZmiz)
  int LastSaved = kNothingSaved;

  explicit TFUchCisT(const QStringList& exams);

 private:
  struct Target {
    QString Name, Description;
    std::vector<int> Applications;
  };
  // For this faculty the radio items select the kind and form of study in Find, so OfTests is
  // false for all of them and the value is stored as points.
  bool ManyTests() const { return SameCode(Settings().FacultyCodeE, CurrentFaculty); }
  bool OfTests() const { return RGZk.ItemIndex() == 0 && !ManyTests(); }
  void ShowKind();
  QueryRows Find() const;
  std::optional<Target> Choose(QueryRows& found) const;
  void BUlozClick(TComponent*);
  bool MayClose();

  QStringList protocol_;
};

TFUchCisT::TFUchCisT(const QStringList& exams) : TVanteroForm("FUchCisT", "Zadávání čísel testů/bonifikací") {
  Body({ RGZk("Z&kouška"), Lines({ { Label("&Rodné číslo"), Row({ ERC, Spring }) }, { LZk, Row({ ECT, Spring }) } }),
         ChBDupl, ChBDotaz("&Dotaz před uložením"), Spring, Buttons({}, { BUloz("&Uložit"), BZmiz("&Zmiz") }) },
       420);
  AsksAtEscape = false;
  ERC.SetMaxLength(10);
  // The tenth character completes the number and moves the focus on. With a shorter one the user
  // has to leave the field himself.
  ERC.OnChange = [this](TComponent*) {
    if (ERC.Text().size() == 10) ECT.SetFocus();
  };
  RGZk.SetColumns(2);
  RGZk.SetItems(exams);
  RGZk.OnClick = [this](TComponent*) { ShowKind(); };
  // ShowKind reads the selected index, so an item must be chosen before the call that ends the
  // constructor.
  RGZk.SetItemIndex(0);
  ChBDotaz.SetChecked(true);
  ON(BUloz, Click);
  OnCloseQuery = [this] { return MayClose(); };
  ShowKind();
}

// Has to run after a change of the radio group, because the caption set here is also the field
// name that BUlozClick passes to CheckDigits.
void TFUchCisT::ShowKind() {
  LZk.SetText(OfTests() ? "Číslo testu" : "Bonifikace");
  ECT.SetMaxLength(OfTests() ? 8 : 2);
  ChBDupl.SetText(OfTests() ? "&Shodná čísla testů u duplicitních přihlášek"
                            : "&Shodná bonifikace u duplicitních přihlášek");
}

// The person's applications of the newest year.
QueryRows TFUchCisT::Find() const {
  // The same condition stands in the outer query and in the subselect, so the newest year is the
  // newest among matching rows. With the third item of ManyTests, a person with a 'B' application
  // in 2021 and an 'M' one in 2020 gets the row of 2020.
  QString condition = "URODC = :RODC" + FacultyCondition("UFAK");
  if (ManyTests()) {
    condition += QString(" and UDRUH = '%1' and UFST = '%2'")
                     .arg(RGZk.ItemIndex() == 2 ? "M" : "B", RGZk.ItemIndex() == 1 ? "E" : "D");
  }
  return Rows("select UIDENT, UPRIJMENI, UJMENO, UOBOR, UDRUH, UUREZ1, UUREZ2, UOIDENT, USPIS from NUCHA where " +
                  condition + " and USKR = (select max(USKR) from NUCHA where " + condition + ") order by UIDENT",
              { { "RODC", ERC.Text() } });
}

std::optional<TFUchCisT::Target> TFUchCisT::Choose(QueryRows& found) const {
  // Name and description come from the row the cursor stands on, so they are read before the loop
  // below walks the rows.
  Target target{ .Name = found["UJMENO"].Text() + " " + found["UPRIJMENI"].Text(),
                 .Description = ChBDupl.Checked() ? PadOrCut(found["UUREZ1"].Text(), 6) + found["UUREZ2"].Text()
                                                  : found["UOBOR"].Text(),
                 .Applications = {} };
  QStringList choices;
  for (Dataset& row : found) {
    // A skipped row enters neither list. Choices and Applications therefore stay parallel, and an
    // index into one is valid in the other.
    if (!IsInReachOfRole(row["UIDENT"].Value())) continue;
    choices << PadOrCut(row["UOBOR"].Text(), 11) + PadOrCut(row["UDRUH"].Text(), 2) +
                   PadOrCut(row["UJMENO"].Text() + " " + row["UPRIJMENI"].Text(), 41) + row["UIDENT"].Text();
    target.Applications.push_back(row["UIDENT"].AsInt());
  }
  // Nothing is left to pick here, so a yes/no question is enough, and it is dropped when ChBDotaz
  // is off. Picking from the list further down counts as consent and asks nothing more.
  if (choices.size() == 1 || ChBDupl.Checked()) {
    const bool sure =
        !ChBDotaz.Checked() || AskYesNo(target.Name + " - uložit " + (OfTests() ? "číslo testu" : "bonifikaci"), true);
    return sure ? std::optional(target) : std::nullopt;
  }
  Beep();
  const int chosen = ChooseFromList({ .Items = choices, .Title = "Vyberte přihlášku" }).Index;
  if (chosen < 0) return {};
  // The first 11 characters are the padded UOBOR column built in the loop, so the width here must
  // match the one there.
  target.Description = choices[chosen].left(11).trimmed();
  target.Applications = { target.Applications[size_t(chosen)] };
  return target;
}

void TFUchCisT::BUlozClick(TComponent*) {
  const QString value = ECT.Text().trimmed();
  // The second item takes two values only. An empty field is refused here too, before the general
  // checks.
  if (RGZk.ItemIndex() == 1 && value != "0" && value != "50") return void(ShowMsg("Povolené hodnoty jsou 0 a 50"));
  if (!CheckFilled(ERC, "rodné číslo") || !CheckDigits({ ECT, LZk.Text(), OfTests() })) return;
  QueryRows found = Find();
  if (!SeesAny(found)) return void(Refuse({ ERC }, "Zadané rodné číslo nepatří žádnému uchazeči"));
  const std::optional<Target> target = Choose(found);
  if (!target) return;
  const QString failure = "Uchazeč " + target->Name + ": nepodařil se zápis do databáze";
  int changed = 0;
  DbTransaction together;
  for (const int application : target->Applications) {
    // The inserted text stands directly before "= :VALUE". For points the statement becomes "set
    // UVPRPREPOCITAT = 'A', UBODY2 = :VALUE", which sets the flag together with the points. A row
    // that fails OpenFileCondition is not an error, it just adds nothing to the count.
    changed += Change(QString("update PRIHLASKA set %1 = :VALUE where UIDENT = :ID and " + OpenFileCondition())
                          .arg(OfTests() ? "USTCISLO" : "UVPRPREPOCITAT = 'A', UBODY2"),  // points
                      { { "VALUE", value }, { "ID", application } }, failure);
  }
  together.Commit();
  if (changed == 0) return void(ShowMsg("Uchazeč " + target->Name + ": přihláška je uzamčena pro úpravy"));
  // A nonzero count proves that the loop ran, so front() has an element. Without the box the
  // target holds exactly one application.
  LastSaved = ChBDupl.Checked() ? -1 : target->Applications.front();
  protocol_ << PadOrCut(ERC.Text(), 12) + PadOrCut(target->Name, 42) + PadOrCut(value, OfTests() ? 9 : 3) +
                   target->Description;
  ForgetTyping();
  ERC.SetFocus();
}

// ---- the protocol

// The lines of each page, with its head and number.
std::vector<QStringList> PagesOf(const QStringList& lines) {
  std::vector<QStringList> pages;
  for (qsizetype from = 0; from < lines.size(); from += kLinesOfPage) {
    QStringList page{ "Protokol o zadaných číslech", "" };
    page << lines.mid(from, kLinesOfPage);
    // The total goes on the last page only. With 65 records the test 0 + 65 >= 65 already holds on
    // page one; with 70 it holds on the second page, which carries the remaining 5.
    if (from + kLinesOfPage >= lines.size()) page << QString("Počet záznamů: %1").arg(lines.size()) << "";
    pages.push_back(page << QString("Str. %1").arg(pages.size() + 1));
  }
  return pages;
}

void PrintPages(const std::vector<QStringList>& pages) {
  // The longest page has 2 + 65 + 2 + 1 = 70 lines, so 71 rows leave one free at the bottom.
  constexpr int kLinesOfPaper = kLinesOfPage + 6;
  PreparePrinter(false);
  Printer& printer = LetterPrinter();
  const int height = printer.PageSize().height() / kLinesOfPaper;
  for (size_t page = 0; page < pages.size(); ++page) {
    if (page > 0) printer.NewPage();
    // The fixed pitch keeps the columns padded with PadOrCut in line.
    printer.Page().SetFont({ .Family = "Courier New", .Size = 10, .Bold = true });
    for (int line = 0; line < pages[page].size(); ++line)
      printer.Page().DrawText(QPoint(0, line * height), pages[page][line]);
  }
  printer.End();
}

// An Error from the printer skips the clearing, so the lines are still there for another attempt.
// Answering no closes the window and the lines go with it.
bool TFUchCisT::MayClose() {
  if (protocol_.isEmpty() || !AskYesNo("Chcete vytisknout protokol o zadaných číslech", true)) return true;
  try {
    PrintPages(PagesOf(protocol_));
  } catch (const Error&) {
    return !ShowMsg("Tisk protokolu přerušen - chyba tiskárny");
  }
  protocol_.clear();
  return true;
}

}  // namespace

int OpenTestNumberEntry(const QStringList& exams) {
  TFUchCisT window(exams);
  window.ShowModal();
  return window.LastSaved;
}

static const ApplicantPicture picture("FUchCisT", [](TFUchazec& f) {
  return new TFUchCisT({ f.LUZk[1].Text(), f.LUZk[2].Text(), f.LUZk[3].Text() });
});
