/*
 * Lists, by date, the terms from AKCE_TERMIN for which one study or one application is signed on.
 */
#include "domain/calendar/person_reservations.h"

#include "common/forms/rows_window.h"
#include "common/sql/statements.h"
#include "platform/ui/pictures.h"

namespace {

struct TFAkceOsoby : RowsWindow {
  TFAkceOsoby(QChar kind, int record)
      : RowsWindow("FAkceOsoby", "Záznamy v databázi akcí (rezervační systém)", "GAkce") {
    Body({ Fill(Grid), Buttons({}, { BZmiz("&Zmiz") }) }, 620, 300);
    Grid.AddColumn("NAZEV", "Akce", 320);
    Grid.AddColumn("DATUM", "Termín", 130);
    Grid.AddColumn("CAS", "Čas", 130);
    // The text ends with the key column, so the " = :ID" that follows completes the join
    // condition. Any kind other than S is looked up among the applicants.
    const QString own = kind == 'S' ? "AKCE_STUD a on a.STUDENT" : "AKCE_UCHA a on a.UIDENT";
    OpenRows("select t.NAZEV, t.DATUM, a.CAS from AKCE_TERMIN t join " + own +
                 " = :ID and a.TEID = t.ID order by t.DATUM, t.ID",
             { { "ID", record } });
  }
};

}  // namespace

void OpenReservationRecords(QChar kind, int record) { TFAkceOsoby(kind, record).ShowModal(); }

static const Picture picture("FAkceOsoby", [](const QString& study) {
  // Without a study given, the lowest one that has a reservation is shown.
  return new TFAkceOsoby('S', study.isEmpty() ? Value("select min(STUDENT) from AKCE_STUD").toInt() : study.toInt());
});
