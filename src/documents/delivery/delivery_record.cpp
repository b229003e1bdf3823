/*
 * Looks up in TPISEMNOSTI whether the MULTIKOD of a document type is A, in the rows of its program
 * or of all programs, and for one faculty's S also those of F.
 */
#include "documents/delivery/delivery_record.h"

#include "common/row_helpers.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

bool IsMultiKodAllowed(QChar programKind, const QString& documentType) {
  const bool others = programKind == 'S' && SameCode(Settings().FacultyCodeG, CurrentFaculty);  // this faculty also uses those of program F
  return SelectValues("TPISEMNOSTI", "MULTIKOD",
                      { "KOD = :KIND and (PROGRAM in ('*', :PROGRAM)" + QString(others ? " or PROGRAM = 'F')" : ")"), { { "KIND", documentType }, { "PROGRAM", QString(programKind) } } }) == "A";
}
