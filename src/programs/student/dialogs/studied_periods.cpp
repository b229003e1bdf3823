// "Přehled odstudovaných dob": the periods of the current study at its faculty, each with its state and its days. They
// follow from the study's history, unless somebody cut the study into periods of ROZPAD_STUDIA.
#include "common/forms/rows_window.h"
#include "platform/ui/pictures.h"
#include "programs/student/window/main_window.h"
#include "shell/session_state.h"

namespace {

// One query in the constructor supplies the whole window, which changes nothing. It joins the
// periods cut by hand with those derived from the history, and the second part yields rows only if
// the study has no row in ROZPAD_STUDIA, at whatever faculty. The command opens the window modally
// for the current study.
struct TFStudRozpad : RowsWindow {
  TFStudRozpad(int study, const QString& faculty) : RowsWindow("FStudRozpad", "Přehled odstudovaných dob", "GRozpad") {
    Body({ Fill(Grid), Buttons({}, { BZmiz("&Zmiz") }) }, 720, 340);
    Grid.AddColumn("NAZEV", "Fakulta", 80);
    Grid.AddColumn("AKAD_ROK", "Ak. rok", 60, Align::Center);
    Grid.AddColumn("ROCNIK", "Roč.", 40);
    Grid.AddColumn("STAV_PUV", "Stud. stav", 160);
    Grid.AddColumn("DATUM_OD", "Od", 86, Align::Center);
    Grid.AddColumn("DATUM_DO", "Do", 86, Align::Center);
    Grid.AddColumn("POCET", "Dnů", 50);
    // Each state lasts until the day before the next one: from 1 October, followed by one from 15
    // February, it ends on 14 February and counts 137 days, both ends included. The present state
    // comes from STUDIUM with a very high number, so that it sorts last within its day, and it
    // runs to today. Of two changes on one day the first would end before it begins, and is
    // dropped.
    OpenRows(R"(
      select f.NAZEV, trunc(p.DATUM_DO) - trunc(p.DATUM_OD) + 1 POCET, s.NAZEV STAV_PUV, p.*
        from (select AKAD_ROK, ROCNIK, STAV_PUVODNI, DATUM_OD, DATUM_DO
                from ROZPAD_STUDIA
               where SIDENT = :STUDY and FAKULTA = :FAK
              union all
              select h.*
                from (select HSKR, HROC, HPODTYP, HDATUM,
                             nvl(lead(HDATUM) over (order by HDATUM, HID) - 1, trunc(sysdate)) HDO
                        from (select HID, HSKR, HROC, HPODTYP, HDATUM
                                from PLATNA_HISTORIE
                               where HIDENT = :STUDY and HTAB = 'S' and HTYP = 'S'
                              union all
                              select 999999999999, SSKR, SROC, SSTAV, SDSTAV from STUDIUM where SIDENT = :STUDY)) h
               where not exists (select 1 from ROZPAD_STUDIA where SIDENT = :STUDY)) p
        left join FAK f on f.KOD = :FAK
        left join STAV s on s.KOD = p.STAV_PUVODNI
       where p.DATUM_DO >= p.DATUM_OD and p.STAV_PUVODNI not in ('A', 'N', 'X', 'Z')
       order by p.DATUM_OD)",
             { { "STUDY", study }, { "FAK", faculty } }, "Nelze načíst data úseků studia");
  }
};

}  // namespace

static const StudentCommands commands([](TFStudent& f) {
  f.TRozpadStud.OnClick = [&f](TComponent*) {
    // An empty key becomes 0, and then no window opens.
    if (const int study = f.CurrentKey().toInt()) TFStudRozpad(study, f.QStudVyber["SFAK"].Text()).ShowModal();
  };
});

// The key of the picture is that of a study.
static const Picture picture("FStudRozpad", [](const QString& key) {
  return new TFStudRozpad(key.isEmpty() ? 1 : key.toInt(), CurrentFaculty);
});
