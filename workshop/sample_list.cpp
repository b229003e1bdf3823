// A window such as the programs have them, with a list whose columns the user arranges: ./dev shot SampleList list.png.
#include "platform/ui/pictures.h"
#include "shell/base_window.h"

namespace {
struct SampleList : TVanteroForm {
  UI(TMainMenu, MainMenu1)
  UI(TMenuItem, MList, MRefresh)
  UI(TDBGrid, GStudies)
  UI(TLabel, LSurname, LNumber, LSince)
  UI(TDBEdit, EditOPRIJMENI, EditSSTCISLO, EditSDSTAV)
  UI(TButton, BClose)
  UI(TOraQuery, QStudies)
  DataSource DSStudies{ &QStudies };
  SampleList();
};
}  // namespace

SampleList::SampleList() : TVanteroForm("SampleList", "Přehled studií") {
  MainMenu1.Add(MList("&Seznam", { MRefresh("&Obnovit", "F5") }));
  Body({
    Fill(GStudies),
    Lines({
      { LSurname("&Příjmení"), EditOPRIJMENI, LNumber("Číslo studenta"), EditSSTCISLO, LSince("Stav od"),
        EditSDSTAV } }),
    Buttons({}, { BClose("&Zavřít") }) }, 760, 480);
  // Only the first row spells out std::tuple: the compiler takes the element type of the list from
  // it, and the braced rows are converted to that type.
  for (const auto& [field, title, width] : { std::tuple("SSTCISLO", "Číslo", 70),
                                             { "OPRIJMENI", "Příjmení", 130 },
                                             { "OJMENO", "Jméno", 100 },
                                             { "SOBOR", "Obor", 110 },
                                             { "SROC", "Ročník", 55 },
                                             { "SSTAV", "Stav", 45 },
                                             { "SDSTAV", "Stav od", 80 } })
    GStudies.AddColumn(field, title, width);
  // The state is read from the query and not from the cell passed in, so every cell of a study in
  // state "P" gets the same ground. This counts on the query standing on the row being painted.
  GStudies.OnCellStyle = [this](Field&, CellStyle& style) {
    if (QStudies["SSTAV"].Text() == "P") style.Ground = Color::Rgb(250, 236, 190);
  };
  GStudies.SetDataSource(&DSStudies);
  BindFields(*this, DSStudies);
  EditSSTCISLO.SetMaxLength(10);
  EditSDSTAV.SetMaxLength(10);
  MRefresh.OnClick = [this](TComponent*) { QStudies.Refresh(); };
  BClose.OnClick = [this](TComponent*) { Close(); };
  // SIDENT as the last key gives namesakes a fixed order. The join leaves out a study whose
  // SOIDENT finds no person.
  QStudies.SetSql(
      "select STUDIUM.*, OPRIJMENI, OJMENO from STUDIUM join OSOBA on OIDENT = SOIDENT"
      " order by OPRIJMENI, OJMENO, SIDENT");
  // The rows are read when the window is shown, not when it is built, and released on closing, so
  // showing it again reads them anew.
  OnShow = [this] { QStudies.Open(); };
  OnClose = [this] { QStudies.Close(); };
}

static const Picture picture("SampleList", [](const QString&) { return new SampleList; });
