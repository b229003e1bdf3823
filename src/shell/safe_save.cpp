#include "shell/safe_save.h"

#include "common/sql/row_helpers.h"
#include "common/sql/row_reading.h"
#include "common/sql/sql_execution.h"
#include "common/text/text_functions.h"
#include "platform/ui/screen.h"
#include "shell/message_window.h"
#include "shell/record_editor.h"
#include "shell/session_state.h"

namespace {

qsizetype VisibleForms() { return std::ranges::count_if(Forms(), &TForm::Visible); }

// The checks of one save while they run. It keeps the cause of a failed statement, which a look-up may swallow.
struct RunningChecks {
  static inline RunningChecks* Innermost = nullptr;
  RunningChecks* const Outer = std::exchange(Innermost, this);
  const std::function<void(const DbError&)> OnErrorBefore = MainSession().OnError;
  const int FailuresBefore = MainSession().Failures();
  const qsizetype FormsBefore = VisibleForms();
  bool Withheld = false;
  QString Cause;

  RunningChecks() {
    MainSession().OnError = [this](const DbError& error) {
      if (MainSession().Failures() == FailuresBefore + 1) Cause = error.Text;
      if (OnErrorBefore) OnErrorBefore(error);
    };
  }
  ~RunningChecks() {
    MainSession().OnError = OnErrorBefore;
    Innermost = Outer;
  }
  RunningChecks(const RunningChecks&) = delete;
  bool Failed() const { return Withheld || MainSession().Failures() > FailuresBefore; }
};

}  // namespace

bool WithholdMessage() {
  RunningChecks* checks = RunningChecks::Innermost;
  if (!checks || !checks->Failed()) return false;
  if (VisibleForms() > checks->FormsBefore) return false;  // the user works in a dialog that the checks have opened
  return checks->Withheld = true;
}

// Without the connection every look-up finds nothing, and the checks would blame the data. Empty while it stands.
static QString LostConnection() {
  if (MainSession().Connected()) return {};
  const QString kept = "\r\nZáznam nebyl uložen, zadané hodnoty zůstávají v okně";
  return ConnectAllowed ? "Spojení s databází se přerušilo." + kept + ". Uložte je znovu."
                        : "ZTRATA SPOJENI S DB! (restartujte program)" + kept + ", dokud ho nezavřete.";
}

static bool RequireConnection() {
  if (!MainSession().Connected() && ConnectAllowed) {
    Query anything;
    anything.SetSql("select SYSDATE from DUAL");
    ExecQuery(anything, { .ShowError = false });  // connects again
  }
  const QString lost = LostConnection();
  if (!lost.isEmpty()) ShowMsg(lost);
  return lost.isEmpty();
}

static bool Check(Dataset& row, const SaveSteps& steps, Dataset::KeptEdit& typed) {
  if (!steps.Check) return true;
  QString cause;
  {
    RunningChecks checks;
    const std::unique_ptr<ReadAhead> ahead = ReadAheadAbout(row);
    try {
      const bool passed = steps.Check();
      if (!checks.Failed()) return passed;
    } catch (const Abort&) {
      if (!checks.Failed()) return false;
    } catch (const Error& error) {
      checks.Cause = error.Text;
    }
    cause = checks.Cause;
  }
  typed.PutBack();  // the checks may have filled columns from an answer that never came
  ShowMsg(DefaultIfEmpty(LostConnection(), "Záznam nebyl uložen, protože se jej nepodařilo zkontrolovat.\r\n" + cause));
  return false;
}

static bool Store(Dataset& row, const SaveSteps& steps, Dataset::KeptEdit& typed, QStringList& notes) {
  QString fault;
  {
    const Dataset::Hold hold(row);  // the controls never show a row that is taken back
    try {
      DbTransaction together;
      steps.Store ? steps.Store(notes) : row.Post();
      together.Commit();
      return true;
    } catch (const Abort&) {
    } catch (const Error& error) {
      fault = error.Text.contains(steps.Failure) ? error.Text : steps.Failure + "\r\n" + error.Text;
    }
    typed.PutBack();
  }
  if (!fault.isEmpty()) ShowMsg(fault);
  return false;
}

bool SaveRecord(Dataset& row, const SaveSteps& steps) {
  if (!RequireConnection()) return false;
  try {
    row.StoreTypedText();
  } catch (const Error& error) {  // a text that its column cannot hold
    ShowMsg(error.Text);
    return false;
  }
  if (TForm* form = ActiveForm()) NameFieldsByLabels(*form, row);  // for the message that a colleague was faster
  Dataset::KeptEdit typed(row);
  QStringList notes;
  if (!Check(row, steps, typed) || !Store(row, steps, typed, notes)) return false;
  if (!notes.isEmpty()) ShowMsg(notes.join("\r\n"));
  if (steps.Afterwards) Attempt(steps.Afterwards);
  return true;
}
