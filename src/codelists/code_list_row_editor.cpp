/*
 * Edits no row and answers "-1"; accreditation combinations are judged by the length of their
 * codes alone.
 */
#include "codelists/code_list_row_editor.h"

QString EditCodeListRow(const RowToEdit&) { return "-1"; }

// stupr needs at least 6 characters and nobor1 at least 10. An empty nobor2 passes, one of 1 to 9
// characters does not.
bool IsNewAccreditationCombination(const QString& stupr, const QString& nobor1, const QString& nobor2) { return stupr.size() > 5 && nobor1.size() > 9 && (nobor2.isEmpty() || nobor2.size() > 9); }
