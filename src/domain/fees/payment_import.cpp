/*
 * Reads payments from a DBF table and stores each as a history row of type K for its study. Run
 * checks the school year, lets the user choose the table, has ReadPayments load it whole and then
 * hands the payments one by one to Import. A text returned by Import skips that payment, while an
 * exception ends the run; payments committed earlier stay. One server time, taken before the loop,
 * marks the rows of the run. The buttons' state tells whether a run goes on.
 */
#include "domain/fees/payment_import.h"

#include "common/sql/row_helpers.h"
#include "common/sql/statements.h"
#include "domain/rules/history_rows.h"
#include "domain/rules/study_codes.h"
#include "domain/validation/date_year_checks.h"
#include "platform/files/dbf_table.h"
#include "platform/typed_date.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/role_reach.h"

namespace {

// The fields stay as text, so that Import can judge each row alone and quote a bad value in its
// message.
struct ImportedPayment {
  QString Study, Amount, Day;
};

std::vector<ImportedPayment> ReadPayments(const QString& file) {
  std::optional<DbfTable> table;
  try {
    table = DbfTable::Load(file);
  } catch (const Error&) {
    throw Error("Tabulku " + file + " nelze otevřít");
  }
  if (table->Count() == 0) throw Error("Tabulka " + file + " je prázdná");
  const int study = table->FieldIndex("IDENT");
  const int amount = table->FieldIndex("KC");
  const int day = table->FieldIndex("DATUM");
  if (std::min({ study, amount, day }) < 0) throw Error("Tabulka " + file + " neobsahuje položky IDENT,KC,DATUM");
  std::vector<ImportedPayment> payments;
  for (int row = 0; row < table->Count(); ++row) {
    payments.push_back({ table->Text(row, study), table->Text(row, amount), table->Text(row, day) });
  }
  return payments;
}

struct TFKcImpo : TVanteroForm {
  UI(TEdit, ESkr)
  UI(TCheckBox, cbPrepsat)
  UI(TLabel, LStudent, LHotovo)
  UI(TButton, BPracuj, BPrerus, BZmiz)

  TFKcImpo();

 private:
  void Run();
  void SetRunning(bool running);
  QString Import(const ImportedPayment& payment, const QDateTime& begun);

  QStringList ended_;  // who got a payment though the study is over: the number may be mistyped
};

TFKcImpo::TFKcImpo() : TVanteroForm("FKcImpo", "Import plateb, zápis do průběhu studia") {
  Body({ Row({ Label("Školní rok platby"), ESkr, Spring }), cbPrepsat("Přepsat existující záznamy se stejným datumem"),
         Row({ Fill(LStudent), LHotovo }), Spring, Buttons({}, { BPracuj("&Načíst soubor..."), BPrerus("Přer&uš"), BZmiz("&Zmiz") }) },
       440, 150);
  AsksAtEscape = false;
  ESkr.SetMaxLength(4);
  ESkr.SetText(QString::number(GetFacultyParams().pmAktSkr));
  cbPrepsat.SetChecked(true);
  LStudent.SetAccelerator(false);
  SetRunning(false);
  BPracuj.OnClick = [this](TComponent*) { Run(); };
  BPrerus.OnClick = [this](TComponent*) { BPrerus.SetEnabled(false); };
  OnCloseQuery = [this] { return BZmiz.Enabled(); };
}

// The enabled state of BPrerus doubles as the stop signal: a click disables it, and Run looks at
// it before each payment. BZmiz is disabled meanwhile, and the close query asks for its state, so
// the window refuses to close during a run.
void TFKcImpo::SetRunning(bool running) {
  SetEnabled({ ESkr, cbPrepsat, BPracuj, BZmiz }, !running);
  BPrerus.SetEnabled(running);
}

// Returns why the row is passed over; empty when it was written. Throws what ends the run.
QString TFKcImpo::Import(const ImportedPayment& payment, const QDateTime& begun) {
  bool whole = false;
  const int id = payment.Study.toInt(&whole);
  if (!whole || id < 0) return "Chybná identifikace studenta: " + payment.Study;
  QueryRows study = Rows("select SPRIJMENI, SJMENO, SROC, SSTAV from STUD where SIDENT = :STUDY", { { "STUDY", id } });
  if (study.Empty() || !IsInReachOfRole(id)) return "Student s identifikací " + payment.Study + " neexistuje";
  const QString name = study["SPRIJMENI"].Text() + " " + study["SJMENO"].Text();
  const QString who = name + " (ID=" + payment.Study + ")";
  // Only the check matters here: the number is dropped and the text itself goes into the history.
  // 500 passes, 500,50 is refused.
  payment.Amount.toInt(&whole);
  if (!whole) return who + " - chybná částka " + payment.Amount;
  const QDate day = ReadTypedDate(payment.Day);
  if (day.isNull()) return who + " - chybný datum " + payment.Day;
  LStudent.SetText(name);
  // Deleting and writing share one transaction, so a failed insert does not leave the study
  // without its old row.
  DbTransaction together;
  if (cbPrepsat.Checked()) {
    // Rows with this run's time are spared, or a second payment of the same study on the same day
    // would delete the first: with 500 and 300 in one file for one day, both stay. Rows of earlier
    // runs go. The null test is needed because in SQL a comparison with null is never true, so
    // rows without a time would be left behind.
    Change(R"(
      delete from HIST
       where HIDENT = :STUDY and HTAB = 'S' and HTYP = 'K' and HDATUM = :PAID_ON and (HDT <> :BEGUN or HDT is null))",
           { { "STUDY", id }, { "PAID_ON", day }, { "BEGUN", begun } },
           "Výpočet přerušen. Nepodařilo se smazat již existující záznam " + who);
  }
  QStringList errors;
  const int written = InsertHistoryRow({ .Id = id,
                                         .Type = "K",
                                         .Since = day,
                                         .Year = ESkr.Text(),
                                         .YearOfStudy = study["SROC"].Text(),
                                         .Info = payment.Amount,
                                         .Note = "z FÚ",
                                         .Changed = begun,
                                         .Errors = &errors });
  if (written <= 0) {
    throw Error("Výpočet přerušen. Nepodařilo se zapsat. " + who + " - " + payment.Amount + " Kč\r\n" +
                errors.join("\r\n"));
  }
  together.Commit();
  if (IsEnded(study["SSTAV"].Text())) ended_ << who;
  return {};
}

void TFKcImpo::Run() {
  for (TLabel* label : { &LStudent, &LHotovo }) label->SetText({});
  if (!CheckAcademicYear({ ESkr, "Školní rok platby", true })) return;
  TOpenDialog dialog;
  dialog.FileName = "Platby";
  dialog.InitialDir = DocumentsDir;
  dialog.DefaultExt = "dbf";
  dialog.Filter = "DBF soubor|*.DBF;*.dbf|Libovolný soubor|*.*";
  if (!dialog.Execute()) return;
  const std::vector<ImportedPayment> payments = ReadPayments(dialog.FileName);
  const QDateTime begun = GetServerDateTime();
  SetRunning(true);
  // Runs on every way out, also when Import throws, so the form cannot stay locked.
  const auto end = qScopeGuard([this] {
    SetRunning(false);
    BZmiz.SetFocus();
  });
  int written = 0;
  ended_.clear();
  for (const ImportedPayment& payment : payments) {
    // The click on BPrerus arrives through ProcessMessages below, so a stop takes effect between
    // payments and not in the middle of one.
    if (!BPrerus.Enabled()) break;
    const QString fault = Import(payment, begun);
    fault.isEmpty() ? LHotovo.SetText(QString("Hotovo: %1").arg(++written)) : void(ShowMsg(fault + ". Nezapsalo se"));
    ProcessMessages();
  }
  if (!ended_.isEmpty()) ShowMsg("Zapsáno ke studiím, která už skončila. Ověřte jejich čísla: " + ended_.join(", "));
}

}  // namespace

void OpenPaymentsImport() { TFKcImpo().ShowModal(); }

static const Picture picture("FKcImpo", [](const QString&) { return new TFKcImpo; });
