/*
 * Tells from the running program and the user's rights whether only data boxes are open, and lists
 * the codes of the ways that are then closed.
 */
#include "domain/documents/dispatch/data_box_only.h"

#include "shell/rights.h"
#include "shell/session_state.h"

bool DispatchesToDataBoxOnly() { return RunningProgram == 'O' && CurrentRights.akUchPrezk == 2; }

bool MayGoByWebInstead(const QString& documentType) {
  return QStringList{ "INFOR", "VYZVOP", "VYJODB" }.contains(documentType, Qt::CaseInsensitive);
}

QStringList WaysClosedToRole(const QString& documentType) {
  if (!DispatchesToDataBoxOnly()) return {};
  QStringList codes{ "P", "S", "O", "R", "K", "U", "V", "L", "C", "M", "Z" };
  if (MayGoByWebInstead(documentType)) codes.removeOne("S");
  return codes;
}
