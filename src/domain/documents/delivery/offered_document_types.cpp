/*
 * Adds program F to a condition on document types, but only for kind S at the faculty that the
 * settings hold as FacultyCodeG.
 */
#include "domain/documents/delivery/offered_document_types.h"

#include "common/program_kind.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

QString ProgramFilterExtra(QChar kind, const QString& alias) {
  if ((kind.isNull() ? AgendaLetter() : kind) != 'S' || !SameCode(Settings().FacultyCodeG, CurrentFaculty)) return {};
  return " or (" + alias + (alias.isEmpty() || alias.endsWith('.') ? "" : ".") + "PROGRAM = 'F') ";
}
