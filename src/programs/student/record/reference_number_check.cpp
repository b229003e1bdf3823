/*
 * Counts the other studies in STUDIUM that have the entered number and lets the value pass only
 * when there are none.
 */
#include "programs/student/record/reference_number_check.h"

#include "common/sql/row_helpers.h"
#include "domain/validation/checked_item.h"
#include "shell/message_window.h"

bool CheckReferenceNumberUnique(TControl& edit, int study) {
  const QString number = EnteredText(edit);
  // A hidden or empty field passes without a query.
  if (!edit.Visible() || number.isEmpty()) return true;
  try {
    // The study's own row is left out; otherwise saving it again with an unchanged number would be
    // refused.
    if (SelectValues("STUDIUM", "count(*)",
                     { "SCJ = :NUMBER and SIDENT <> :STUDY", { { "NUMBER", number }, { "STUDY", study } } }) == "0")
      return true;
    return Refuse({ edit }, "Číslo jednací musí být jedinečné.");
  } catch (const Error& error) {
    ShowMsg("Chyba při zjišťování jedinečnosti čísla jednacího.\r\n" + error.Text);
    return false;
  }
}
