// The members of the board that watches over the doctoral field of the current study, as they are today.
#include "common/forms/rows_window.h"
#include "common/sql/statements.h"
#include "platform/ui/pictures.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_commands.h"

namespace {

// The constructor reads the field from the given study and opens the members at once, so the study
// is not needed afterwards. The command then shows the window, or a message when no member was
// found.
struct TFOborovaRada : RowsWindow {
  // The field is named by the columns SFAK, SOBOR, SFST and SVYJAZYK.
  explicit TFOborovaRada(Dataset& study) : RowsWindow("FOborovaRada", "Oborová rada", "GOborovaRada") {
    Body({ Fill(Grid), Buttons({}, { BZmiz("&Zmiz") }) }, 860, 360);
    Grid.AddColumn("RADA", "Rada", 260);
    Grid.AddColumn("JMENO", "Člen", 240);
    Grid.AddColumn("FUNKCE", "Funkce", 110);
    Grid.AddColumn("PLATNOSTOD", "Od", 86);
    Grid.AddColumn("PLATNOSTDO", "Do", 86);
    // A field may have a board and a subordinate one, and the members of both are listed, the main
    // board first; who sits on both appears twice. A missing first or last day counts as
    // unlimited, and a membership that ends today is still shown. The numbers of the boards are
    // turned into text to match KOD.
    OpenRows(R"(
      select k.NAZEV RADA, nvl(z.NAZEV, u.UCIT) JMENO, u.PLATNOSTOD, u.PLATNOSTDO,
             case when u.FUNKCE in ('P', 'P2') then 'předseda' else 'člen' end FUNKCE
        from RADY4AKR r
        join KOMISE k on k.KOD in (to_char(r.KOMISE_OR), to_char(r.SUBKOMISE_OR))
        join KOMISE_UCIT u on u.KOMISE = k.KOD
        left join ZAM z on z.KOD = u.UCIT
       where r.FAKULTA = :FACULTY and r.OBOR = :FIELD and r.FORMA = :FORM and r.JAZYK = :LANGUAGE
         and trunc(sysdate) between nvl(trunc(u.PLATNOSTOD), trunc(sysdate)) and nvl(u.PLATNOSTDO, trunc(sysdate))
       order by case when k.KOD = to_char(r.KOMISE_OR) then 0 else 1 end, u.UPORADI, z.PRIJMENI, u.UCIT)",
             { { "FACULTY", study["SFAK"].Text() },
               { "FIELD", study["SOBOR"].Text() },
               { "FORM", study["SFST"].Text() },
               { "LANGUAGE", study["SVYJAZYK"].Text() } });
  }
};

}  // namespace

static const StudentCommands commands([](TFStudent& f) {
  f.TOborRada.OnClick = [&f](TComponent*) {
    // During an edit the check is left out, and the field is taken from QStud1 as it stands in the
    // edit.
    if (!f.Editing()) RequireStudy();
    TFOborovaRada(f.QStud1).ShowRowsOrSay("Oborová rada nenalezena.");
  };
});

static const Picture picture("FOborovaRada", [](const QString&) {
  // Only a doctoral study is of use here, so the first one is taken.
  QueryRows study = Rows("select * from STUDIUM where SDRUH = 'D' order by SIDENT");
  return new TFOborovaRada(study);
});
