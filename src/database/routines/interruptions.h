// When a study was interrupted, as its history tells. Used by the routines on the length of studies and on results.
#pragma once
#include "platform/sql/connection.h"

struct Interruption {
  QDate From = {}, Until = {};  // Until is the first day after it
  QString Reason = {};          // PSTAV.KOD
};
// stateSince: when the present state began, which ends the last one of the history.
std::vector<Interruption> FormerInterruptions(Connection& database, const QVariant& study, const QDate& stateSince);
