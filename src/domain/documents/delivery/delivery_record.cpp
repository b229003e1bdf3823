#include "domain/documents/delivery/delivery_record.h"

#include "common/sql/row_helpers.h"
#include "shell/not_built_yet.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

bool IsMultiKodAllowed(QChar programKind, const QString& documentType) {
  // This faculty also uses those of program F.
  const bool others = programKind == 'S' && SameCode(Settings().FacultyCodeG, CurrentFaculty);
  return SelectValues("TPISEMNOSTI", "MULTIKOD",
                      { "KOD = :KIND and (PROGRAM in ('*', :PROGRAM)" + QString(others ? " or PROGRAM = 'F')" : ")"),
                        { { "KIND", documentType }, { "PROGRAM", QString(programKind) } } }) == "A";
}

SavedDelivery SaveDeliveryRecord(const DeliveryToSave&) { NotBuiltYet("Písemnosti"); }
int VratIDzDorucovani(const UndispatchedRow&) { NotBuiltYet("Písemnosti"); }
bool IsCallDocument(const QString&) { NotBuiltYet("Písemnosti"); }
