// "Přehled odstudovaných dob": the periods of the current study at its faculty, each with its state and its days.
#include "common/forms/rows_window.h"
#include "platform/ui/pictures.h"
#include "programs/student/window/main_window.h"
#include "shell/session_state.h"

namespace {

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
    OpenRows(R"(
      select f.NAZEV, trunc(rs.DATUM_DO) - trunc(rs.DATUM_OD) + 1 POCET, s.NAZEV STAV_PUV, rs.*
        from ROZPAD_STUDIA rs
        left join FAK f on f.KOD = rs.FAKULTA
        left join STAV s on s.KOD = rs.STAV_PUVODNI
       where rs.SIDENT = :STUDY and rs.FAKULTA = :FAK
       order by rs.DATUM_OD)",
             { { "STUDY", study }, { "FAK", faculty } }, "Nelze načíst data úseků studia");
  }
};

}  // namespace

static const StudentCommands commands([](TFStudent& f) {
  f.TRozpadStud.OnClick = [&f](TComponent*) {
    if (const int study = f.CurrentKey().toInt()) TFStudRozpad(study, f.QStudVyber["SFAK"].Text()).ShowModal();
  };
});

// The key of the picture is that of a study.
static const Picture picture("FStudRozpad", [](const QString& key) {
  return new TFStudRozpad(key.isEmpty() ? 1 : key.toInt(), CurrentFaculty);
});
