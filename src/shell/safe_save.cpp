#include "shell/safe_save.h"

#include "common/sql/row_helpers.h"
#include "shell/message_window.h"

static bool Check(const SaveSteps& steps, Dataset::KeptEdit& typed) {
  if (!steps.Check) return true;
  const int failures = MainSession().Failures();
  QString cause;
  try {
    const bool passed = steps.Check();
    if (MainSession().Failures() == failures) return passed;
  } catch (const Abort&) {
    if (MainSession().Failures() == failures) return false;
  } catch (const Error& error) {
    cause = "\r\n" + error.Text;
  }
  typed.PutBack();  // the checks may have filled columns from an answer that never came
  ShowMsg("Záznam nebyl uložen, protože se jej nepodařilo zkontrolovat." + cause);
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
  try {
    row.StoreTypedText();
  } catch (const Error& error) {  // a text that its column cannot hold
    ShowMsg(error.Text);
    return false;
  }
  Dataset::KeptEdit typed(row);
  QStringList notes;
  if (!Check(steps, typed) || !Store(row, steps, typed, notes)) return false;
  if (!notes.isEmpty()) ShowMsg(notes.join("\r\n"));
  if (steps.Afterwards) Attempt(steps.Afterwards);
  return true;
}
