// The month for which a faculty grants scholarships now. Months are texts "YYYYMM"; earlier ones count as closed.
#pragma once
#include "shell/session_state.h"
struct CheckedItem;

QString GetCurrentScholarshipMonth(const QString& faculty = CurrentFaculty);  // empty = none is set
QString RequireScholarshipMonth();  // of the user's faculty; without one the command is refused
void SetCurrentScholarshipMonth(const QString& faculty, const QString& month);

QDate FirstDayOfMonth(const QString& month);  // null for a text that is no month
// The condition on STIP: earlier months have been paid out.
inline const QString kMonthStillOpen = R"(
  STIP.ROKMES >= nvl((select m.ROKMES from STIP_MESIC m join STUDIUM s on s.SFAK = m.FAKULTA where s.SIDENT = STIP.SIDENT),
                     STIP.ROKMES))";
QString MonthText(const QString& month);   // "2026/12"
bool CheckMonth(const CheckedItem& item);  // it must be filled; "2026/12" is taken, too
