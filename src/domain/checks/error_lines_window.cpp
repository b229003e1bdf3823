/*
 * Shows lines of text in one window that serves several uses: plain findings, the protocol of a
 * check, the question whether to enrol in spite of errors, and the check of a numbered column. The
 * first constructor builds the controls and hides those that not every use needs; the other
 * constructors and the functions at the end show what their use needs before the window opens. The
 * user's decision comes back as the ModalResult of the button pressed.
 */
#include "domain/checks/error_lines_window.h"

#include "common/sql/statements.h"
#include "common/text/text_file_output.h"
#include "common/text/text_functions.h"
#include "domain/checks/check_results.h"
#include "domain/validation/value_checks.h"
#include "platform/ui/message_keys.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"

namespace {

constexpr int kLongestRange = 1'000'000;  // of numbers; each that is missing gives a line

struct TFChybyZapisu : TVanteroForm {
  UI(TListBox, LBChyby)
  UI(TLabel, LVykricniky, LRozsah, LRozsahDo)
  UI(TPanel, PStart)
  UI(TEdit, EMin, EMax)
  UI(TButton, BTisk, BRozbal, BKontrola, bUloz, BZapsat, BZapsatBezChyb, BEdit, BStorno, BZmiz)
  CheckProtocol Shown;
  NumberedColumn Numbered;

  TFChybyZapisu(const QString& caption, const QStringList& lines);
  explicit TFChybyZapisu(const CheckProtocol& protocol);
  explicit TFChybyZapisu(const EnrolmentQuestion& question);
  void bUlozClick(TComponent*);
  void BTiskClick(TComponent*);
  void BRozbalClick(TComponent*) { ShowSmallGroupResults(Shown.CheckedSubjects, Shown.Groups, LBChyby.SelectedItem()); }
  void BKontrolaClick(TComponent*);
};

TFChybyZapisu::TFChybyZapisu(const QString& caption, const QStringList& lines) : TVanteroForm("FChybyZapisu", caption) {
  Body({ Fill(LBChyby),
         LVykricniky(
             "! ! !  =  K zápisu takto označeného předmětu nedojde ani v případě, kdy zvolíte možnost zápisu s chybami"),
         In(PStart, { Row({ LRozsah("Kontrolovaný rozsah"), EMin, LRozsahDo("-"), EMax, BKontrola("&Kontroluj"),
                            Spring }) }),
         Buttons({ BTisk("&Tisk"), BRozbal("&Předměty malé skupiny"), bUloz("&Uložit") },
                 { BZapsat("&Zapsat i s chybami"), BZapsatBezChyb("Zapsat bez chyb"), BEdit("&Opravit zápis"),
                   BStorno("&Nezapisovat"), BZmiz("&Zmiz") }) },
       820, 600);
  // LBChyby and BZmiz stay visible, so with nothing added the window is a list with a button to
  // close it, as ShowLastCheckResult uses it.
  SetVisible({ LVykricniky, PStart, BTisk, BRozbal, bUloz, BZapsat, BZapsatBezChyb, BEdit, BStorno }, false);
  LBChyby.SetFont({ .Family = "Courier New", .Size = 8 });  // the lines are laid out in columns
  LBChyby.SetItems(lines);
  LVykricniky.SetInk(clRed);
  BTisk.SetSymbol(Symbol::Print);
  BTisk.SetHint("Tisk ");
  LBChyby.SetFieldLabel("Výpis");
  // Nine digits at most, so a bound fits into an int (999999999 is less than 2147483647) and the
  // difference of the two cannot overflow.
  for (TEdit* edit : { &EMin, &EMax }) edit->SetMaxLength(9);
  // These buttons have no Click handler: the value set here closes the window, and
  // AskEnrolWithErrors makes an answer of it.
  BZapsat.ModalResult = mrOk;
  BZapsatBezChyb.ModalResult = mrAll;
  BEdit.ModalResult = mrYes;
  BStorno.ModalResult = BZmiz.ModalResult = mrCancel;
  BZmiz.SetDefault(true);
  BZapsat.SetDefault(false);
  AsksAtEscape = false;
  ON(bUloz, Click);
  ON(BTisk, Click);
  ON(BRozbal, Click);
  ON(BKontrola, Click);
}

TFChybyZapisu::TFChybyZapisu(const CheckProtocol& protocol) : TFChybyZapisu(protocol.Caption, protocol.Lines) {
  Shown = protocol;
  SetVisible({ BTisk, BRozbal }, true);
}

TFChybyZapisu::TFChybyZapisu(const EnrolmentQuestion& question)
    : TFChybyZapisu(question.Errors.isEmpty() ? "Komentáře k zápisu" : "Chyby v zápisu", question.Errors) {
  // Errors come first, remarks below a rule. Without remarks the list stays as the first
  // constructor has set it.
  if (!question.Remarks.isEmpty())
    LBChyby.SetItems(question.Errors + QStringList{ QString(49, '=') } + question.Remarks);
  SetVisible({ BZapsat, BEdit, BStorno }, true);
  BZapsatBezChyb.SetVisible(question.OfferWithoutErrors);
  LVykricniky.SetVisible(FindPrefixInList(question.Errors, "!!! "));
  if (question.Errors.isEmpty()) BZapsat.SetText("&Zapsat");
  // Enter and Esc pass from the hidden BZmiz to visible buttons. Esc is BStorno, so the answer is
  // None; Enter is BZapsat only when there are no errors, and BEdit otherwise.
  BZmiz.SetVisible(false);
  BZmiz.SetDefault(false);
  BZmiz.SetCancel(false);
  BStorno.SetCancel(true);
  (question.Errors.isEmpty() ? BZapsat : BEdit).SetDefault(true);
}

// Saves what the list shows, then opens the file and closes the window. When the user leaves the
// dialog or the writing fails, the window stays open.
void TFChybyZapisu::bUlozClick(TComponent*) {
  TSaveDialog dialog;
  dialog.Title = "Uložit do souboru";
  dialog.Filter = "Textový|*.TXT|Libovolný|*.*";
  dialog.FileName = "CHYBY";
  dialog.DefaultExt = "TXT";
  dialog.InitialDir = DocumentsDir;
  if (!dialog.Execute()) return;
  try {
    WriteTextFile(dialog.FileName, LBChyby.Items());
  } catch (const Error& error) {
    ShowMsg("Nelze otevřít soubor " + dialog.FileName + "\n" + error.Text);
    return;  // the lines stay, to be saved elsewhere
  }
  OpenWithShell(dialog.FileName);
  ModalResult = mrCancel;
}

// Prints from Shown and not from the list box. Only the constructor for a protocol fills Shown,
// and only it makes this button visible.
void TFChybyZapisu::BTiskClick(TComponent*) {
  if (Shown.Lines.isEmpty()) {
    ShowMsg("Není co tisknout");
    return;
  }
  SaveListToTextFile(Shown.Lines, { .Kind = 2, .Cut250 = true });
}

// Counts the whole column in one statement and then walks the range in memory, so no number costs
// a query of its own. For the range 1 to 4 and the values 1, 2, 2, 4 it reports 2 as occurring
// twice and 3 as missing. Values outside the range are not reported.
QStringList CheckNumbers(const NumberedColumn& column, int first, int last) {
  const QString rule(27, '-');
  const QString sql = "select " + column.Column + " CHECKED_NUMBER, count(*) TIMES from " + column.Table +
                      (column.Condition.isEmpty() ? "" : " where " + column.Condition) + "\ngroup by " + column.Column;
  // The key is the value as text; the loop below looks a number up by its plain decimal form.
  QHash<QString, int> counts;
  try {
    for (Dataset& row : Rows(sql)) counts[row["CHECKED_NUMBER"].Text()] = row["TIMES"].AsInt();
  } catch (const DbError&) {
    // A failed statement becomes the result itself, so BKontrolaClick shows it in the list like
    // other findings.
    return { "Nelze zjistit počet záznamů s nevyplněnou položkou " + column.Column, rule, "Výpočet nebyl dokončen" };
  }
  QStringList lines;
  // Rows without a value count as an error too: their line makes the list non-empty, and that
  // decides the closing sentence.
  if (const int empty = counts.value({}))
    lines << "Počet záznamů s nevyplněnou položkou " + column.Column + " - " + QString::number(empty);
  for (int number = first; number <= last; ++number) {
    const int count = counts.value(QString::number(number));
    if (count == 1) continue;
    lines << FitToWidth(QString::number(number), 10, true) +
                 (count == 0 ? " - chybí" : " - počet výskytů = " + QString::number(count));
  }
  return lines + QStringList{ rule, lines.isEmpty() ? "Výpočet dokončen - bez chyb" : "Výpočet dokončen - s chybami" };
}

void TFChybyZapisu::BKontrolaClick(TComponent*) {
  if (!CheckDigits({ .Control = EMin, .Label = "kontrolovaný rozsah od", .Required = true }) ||
      !CheckDigits({ .Control = EMax, .Label = "kontrolovaný rozsah do", .Required = true }))
    return;
  const int first = EMin.Text().toInt(), last = EMax.Text().toInt();
  // The bounds must differ, so 5 to 5 is refused. A difference of exactly 1000000 still passes.
  if (first >= last || last - first > kLongestRange) {
    ShowMsgAndFocus(EMin, "Špatně nastavené hranice kontrolovaného rozsahu");
    return;
  }
  LBChyby.SetItems(CheckNumbers(Numbered, first, last));
}

}  // namespace

void ShowErrorLines(const ErrorLines& list) {
  if (list.Lines.isEmpty()) return;
  TFChybyZapisu window(list.Caption, list.Lines);
  window.bUloz.SetVisible(true);
  window.OnShow = [&] { window.BZmiz.SetDefault(true); };
  ShowMessageWindow(window, list.Caption + "\n\n" + list.Lines.join("\n"));
}

void ShowLastCheckResult(const QStringList& lines) {
  TFChybyZapisu("Poslední kontrola studijních povinností", lines).ShowModal();
}

void ShowCheckProtocol(const CheckProtocol& protocol) { TFChybyZapisu(protocol).ShowModal(); }

EnrolmentAnswer AskEnrolWithErrors(const EnrolmentQuestion& question) {
  TFChybyZapisu window(question);
  TakeNoHastyAnswer(window);  // Alt+Z also begins the enrolment of the next student
  const int answer = window.ShowModal();
  if (answer == mrOk) return EnrolmentAnswer::WithErrors;
  if (answer == mrAll) return EnrolmentAnswer::WithoutErrors;
  return answer == mrYes ? EnrolmentAnswer::Correct : EnrolmentAnswer::None;
}

void ShowNumberRangeCheck(const NumberedColumn& column) {
  TFChybyZapisu window("Zjištěné chyby", {});
  window.Numbered = column;
  window.PStart.SetVisible(true);
  // Enter runs the check in place of closing, so the user can try one range after another.
  window.BZmiz.SetDefault(false);
  window.BKontrola.SetDefault(true);
  window.OnShow = [&] { window.EMin.SetFocus(); };
  window.ShowModal();
}

// The key is a study and a term, as "12/SZA", or "zápis" for the question of an enrolment.
static const Picture picture("FChybyZapisu", [](const QString& key) {
  if (key == "zápis") {
    return new TFChybyZapisu(EnrolmentQuestion{ { "!!! INF101 Úvod do programování...neopakovatelný, splněn v 2025/1" },
                                                { "INF110 Principy počítačů   ...není vyučován" },
                                                true });
  }
  // An empty key takes the lowest study number that fits this condition; "12" alone takes study 12
  // with the term "1".
  const QString first = "select min(SIDENT) from STUDIUM where SROC = '2' and SPLAN is not null";
  const CheckedStudy study = LoadCheckedStudy(key.isEmpty() ? Value(first).toInt() : key.section('/', 0, 0).toInt());
  const TZkouskaKAM settings{ .KTermin = key.contains('/') ? key.section('/', 1) : "1",
                              .KRok = GetFacultyParams(study.Faculty).pmAktSkr };
  return new TFChybyZapisu(RunStudyCheck(study, "Student", settings).Protocol);
});
