/*
 * Reads and sets the month stored for a faculty in STIP_MESIC, and checks, converts and formats
 * month texts. FirstDayOfMonth() decides what counts as a month, and CheckMonth() relies on it for
 * what the user typed.
 */
#include "programs/student/scholarships/current_scholarship_month.h"

#include "common/sql/row_merging.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "domain/validation/checked_item.h"
#include "programs/student/window/study_commands.h"

QString GetCurrentScholarshipMonth(const QString& faculty) {
  return Value("select ROKMES from STIP_MESIC where FAKULTA = :FACULTY", { { "FACULTY", faculty } }).toString();
}

QString RequireScholarshipMonth() {
  const QString month = GetCurrentScholarshipMonth();
  if (month.isEmpty())
    RefuseCommand(
        "Není znám aktuální měsíc pro stipendia, chyba 1 (nebyl zadán, nebo byla přerušena archivace, nebo nemáte správnou roli, nebo jsou porušená data). Výpočet nebude spuštěn.");
  return month;
}

void SetCurrentScholarshipMonth(const QString& faculty, const QString& month) {
  DbTransaction together;
  MergeRow("STIP_MESIC", { { "FAKULTA", faculty } }, { { "ROKMES", month } });
  together.Commit();
}

QDate FirstDayOfMonth(const QString& month) {
  const QDate day = month.size() == 6 ? QDate::fromString(month + "01", "yyyyMMdd") : QDate();
  // An invalid QDate has the year 0, so "202613" fails the range just as a month before 1990 does.
  return day.year() >= 1990 && day.year() <= 2099 ? day : QDate();
}

QString MonthText(const QString& month) { return month.left(4) + "/" + month.mid(4); }

bool CheckMonth(const CheckedItem& item) {
  const QString month = EnteredText(item.Control).remove('/');
  if (month.isEmpty()) return RefuseEmpty(item);
  if (FirstDayOfMonth(month).isNull())
    return Refuse(item, "\"" + item.Label + "\": zadejte rok a měsíc ve tvaru RRRRMM");
  // The entry is written back without its slash: "2026/12" becomes "202612", the form that
  // FirstDayOfMonth() and MonthText() take.
  WriteEntry(item.Control, month);
  return true;
}
