/*
 * Offers the terms of one ceremony in a grid and returns the chosen one. The constructor already
 * fills the grid, so a caller can tell before showing the window whether there is anything to
 * choose. Choose closes the window only if MayTakeRow accepts the row; the button for no term
 * gives the same modal result but leaves Chosen empty. Both public functions turn any other result
 * into no answer.
 */
#include "domain/ceremonies/ceremony_picker.h"

#include "common/program_kind.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"

namespace {

struct TermPicker : TVanteroForm {
  UI(TOraQuery, QTerminy)
  DataSource DSTerminy{ &QTerminy };
  UI(TDBGrid, GTerminy)
  UI(TShape, shVolny, shPlny, shNadLimit, shBezKapacity)
  UI(TLabel, LZmena, LUpozorneni)
  UI(TGroupBox, gbUpozorneni)
  UI(TCheckBox, chbNeucast)
  UI(TButton, bVybrat, bNic, bZmiz)
  ChosenTerm Chosen;

  TermPicker(const OfferedTerms& offered, const QString& present, bool holdsPlace = true);

 private:
  bool MayTakeRow();
  void Choose();

  const Ceremony of_;
  const QString held_;
  bool beyondLimit_ = false;
};

TermPicker::TermPicker(const OfferedTerms& offered, const QString& present, bool holdsPlace)
    : TVanteroForm(offered.Of == Ceremony::Matriculation ? "FImatrikulace" : "FPromoce",
                   offered.Of == Ceremony::Matriculation ? "Termíny imatrikulací" : "Termíny promocí"),
      of_(offered.Of),
      held_(holdsPlace ? present : QString()) {
  Body({ LZmena("Proběhla aktualizace přiřazeného \ntermínu imatrikulace z důvodu změny \njiným uživatelem / aplikací."),
         Fill(GTerminy), Legend({ Label("Barvy:"), shVolny, shPlny, shNadLimit, shBezKapacity }),
         chbNeucast("Nezúčastní &se"), In(gbUpozorneni("UPOZORNĚNÍ !"), { LUpozorneni }),
         Buttons({ bNic("N&ic") }, { bVybrat("&Vybrat"), bZmiz("&Zmiz") }) },
       660, 420);
  AsksAtEscape = false;
  const bool matriculation = offered.Of == Ceremony::Matriculation;
  const bool student = WorksOnStudies();
  LUpozorneni.SetText(QString("Po přiřazení %1 k termínu imatrikulace bude o tomto přiřazení %2\n")
                          .arg(student ? "studenta" : "uchazeče", student ? "student" : "uchazeč") +
                      "informován automaticky generovanou e-mailovou zprávou.\n"
                      "Při používání funkcí přirazování k termínům imatrikulací proto dbejte prosím\n"
                      "zvýšené opatrnosti !");
  LZmena.SetInk(clRed);
  LZmena.SetVisible(false);
  gbUpozorneni.SetVisible(matriculation);
  chbNeucast.SetVisible(!matriculation);

  const std::tuple<TShape&, Color, QString> legend[] = {
    { shVolny, clWhite, "Volná místa" },
    { shPlny, clSilver, "Obsazeno" },
    { shNadLimit, Color::Rgb(210, 166, 255), "Lze i nad kapacitu" },
    { shBezKapacity, Color::Rgb(236, 196, 196), "Bez kapacity" },
  };
  // The grid takes its row colours from these shapes, so the legend and the rows cannot differ.
  for (const auto& [shape, colour, words] : legend) {
    shape.SetGround(colour);
    shape.SetHint(words);
  }
  GTerminy.AddColumn("TOD_DEN", "Datum", 86, Align::Center);
  GTerminy.AddColumn("TOD_HOD", "Čas", 50, Align::Center);
  GTerminy.AddColumn("TUCEBNA", "Kód místnosti", 90, Align::Center);
  GTerminy.AddColumn("NAZEV_MISTNOSTI", "Název místnosti", 240);
  GTerminy.AddColumn("LIM_OBSAZ", "Limit (obsaz.)", 90, Align::Center);
  GTerminy.SetRowSelect(true);
  GTerminy.SetDataSource(&DSTerminy);
  // TSTAV is asked first, so Y gives the colour of shNadLimit whatever the numbers are. Otherwise,
  // of a limit of 40, 39 taken is still free and 40 is full, and a limit of 0 has its own colour.
  GTerminy.OnCellStyle = [this](Field&, CellStyle& style) {
    const int limit = QTerminy["LIMIT"].AsInt();
    const TShape& kind = QTerminy["TSTAV"].Text() == "Y"          ? shNadLimit
                         : limit == 0                             ? shBezKapacity
                         : QTerminy["OBSAZENOST"].AsInt() < limit ? shVolny
                                                                  : shPlny;
    style.Ground = kind.Ground();
  };
  bVybrat.OnClick = GTerminy.OnDblClick = [this](TComponent*) { Choose(); };
  bNic.ModalResult = mrOk;

  QTerminy.ReadOnly = true;
  OpenCeremonyTerms(QTerminy, offered);
  QTerminy.Locate({ "TIDTERMIN" }, { present });
  bVybrat.SetEnabled(!QTerminy.Empty());
}

// The checks go from what nobody can change to what the user may decide. A term without a year or
// a capacity is therefore refused even to the person who holds it.
bool TermPicker::MayTakeRow() {
  const auto refuse = [](const QString& text) { return !ShowMsg(text); };
  const QString year = QTerminy["SKR"].Text();
  const int limit = QTerminy["LIMIT"].AsInt();
  // SKR is computed from TOD, so it is empty for a term without a time, which the query lets
  // through.
  if (year.isEmpty()) {
    return refuse(
        "Nelze zjistit kapacitu místnosti. Zkontrolujte nastavení\rv Harmonogramu (zda existuje událost WPROMBLOK ke dni " +
        QTerminy["TOD_DEN"].Text() + ").\r\nTermín nelze použít.");
  }
  if (limit == 0) return refuse("Místnost nemá pro rok " + year + " stanovenou max. kapacitu.\r\nTermín nelze použít.");
  // Who has the term already holds one of its places, unless he does not come. Others may have taken some since the
  // window was opened.
  const QString term = QTerminy["TIDTERMIN"].Text();
  // The limit comes from the opened row, but the occupancy is counted anew. With a limit of 40, a
  // count of 39 passes and a count of 40 goes on to the next checks.
  if (chbNeucast.Checked() || term == held_ || CountCeremonyOccupancy(of_, term) < limit) return true;
  if (QTerminy["TSTAV"].Text() != "Y") return refuse("Tento termín je již obsazen. Vyberte jiný.");
  // The answer is kept for Choose, which must set it after TermOfRow, because that leaves
  // BeyondLimit false.
  return beyondLimit_ = AskYesNo("Kapacita tohoto termínu je již naplněna.\r\nChcete přesto použít tento termín", true);
}

void TermPicker::Choose() {
  // A double click arrives here even when the button is disabled, so the empty list is tested
  // again.
  if (QTerminy.Empty() || !MayTakeRow()) return;
  Chosen = TermOfRow(QTerminy);
  Chosen.BeyondLimit = beyondLimit_;
  ModalResult = mrOk;
}

}  // namespace

std::optional<ChosenTerm> PickMatriculationTerm(const QString& present, bool allowFull, bool showChangedNotice) {
  // Whoever may get full terms is taken for one person, whose present term needs no free place.
  const bool ofOnePerson = allowFull;
  TermPicker window({ .Of = Ceremony::Matriculation, .AllowFull = allowFull }, present, ofOnePerson);
  if (window.QTerminy.Empty()) {
    ShowMsg("Nenalezen žádný vhodný termín.");
    return {};
  }
  window.LZmena.SetVisible(showChangedNotice);
  if (window.ShowModal() != mrOk) return {};
  return window.Chosen;
}

// It opens also without a term: the graduate may give up his term, or say that he will not come.
std::optional<CeremonyChoice> PickCeremonyTerm(const QString& present, const QDate& stateDate,
                                               std::optional<bool> notAttending) {
  // Ceremonies on the day of stateDate itself are offered too, as the search begins at the start
  // of that day.
  const OfferedTerms offered{ .Of = Ceremony::Graduation, .From = stateDate.startOfDay(), .AllowFull = true };
  // An unknown attendance does not equal false, so only a graduate known to come holds a place in
  // the present term. For the others that term is checked against its limit, unless the box is
  // ticked.
  TermPicker window(offered, present, notAttending == false);
  window.chbNeucast.SetChecked(notAttending.value_or(false));
  if (window.ShowModal() != mrOk) return {};
  return CeremonyChoice{ window.Chosen, window.chbNeucast.Checked() };
}

static const Picture matriculations("FImatrikulace", [](const QString&) {
  return new TermPicker({ .Of = Ceremony::Matriculation, .AllowFull = true }, {});
});
static const Picture graduations("FPromoce", [](const QString&) {
  return new TermPicker({ .Of = Ceremony::Graduation, .AllowFull = true }, {});
});
