/*
 * Lets the user pick one band of a report, edit its items, and save or try out the result. Edited
 * bands go straight into the caller's report, while the name and the sort option stay in the
 * controls until Typed collects them. definition_ holds the state last stored and decides which
 * save buttons are enabled. Saving replaces it and then asks the caller whether its list shows the
 * report.
 */
#include "domain/reports/definition_dialog.h"

#include "domain/reports/item_editor.h"
#include "domain/reports/report_agendas.h"
#include "domain/reports/run_window.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/rights.h"

namespace {
using Listed = std::function<bool(int rid, const QString& name)>;

// Keeps a reference to the report, which must outlive the window, but its own copy of the
// definition.
struct TFTiskDef : TVanteroForm {
  UI(TLabel, LNazev, POprava)
  UI(TEdit, ENazev)
  UI(TRadioGroup, RGPruh, RGHlavaPata, RGGrupa)
  UI(TCheckBox, ChBUlozTrideni)
  UI(TButton, BTiskCo, BTiskTedHned, BUlozSest, BUlozJako, BZmiz)
  TFTiskDef(InformaceOSestavach& report, const ReportDefinition& definition, const Listed& listed);

 private:
  void ShowBands();
  void ShowButtons();
  void RGPruhClick(TComponent*);
  void BTiskCoClick(TComponent*);
  void SaveReport(bool asNew);
  ReportDefinition Typed() const;

  InformaceOSestavach& report_;
  ReportDefinition definition_;  // its name is that of the stored report
  const Listed listed_;
};
}  // namespace

TFTiskDef::TFTiskDef(InformaceOSestavach& report, const ReportDefinition& definition, const Listed& listed)
    : TVanteroForm("FTiskDef", "Oprava definice sestavy"), report_(report), definition_(definition), listed_(listed) {
  Body({ Lines({ { LNazev("Náz&ev"), ENazev } }),
         Row({ Fill(RGPruh("Komponenta sestavy")), Fill(RGHlavaPata("Část")), Fill(RGGrupa("Úroveň seskupení")) }),
         Row({ BTiskCo("&Definovat"), ChBUlozTrideni("U&ložit nastavené třídění"), Spring, POprava("Předpis neuložen!") }),
         Buttons({ BTiskTedHned("&Příprava tisku") }, { BUlozSest("&Uložit"), BUlozJako("Uložit &jako"), BZmiz("&Zmiz") }) },
       620);
  ENazev.SetMaxLength(200);
  ENazev.SetText(definition.Name);
  ChBUlozTrideni.SetChecked(definition.SaveSort);
  ChBUlozTrideni.SetHint("Seskupení se ukládají jen spolu s tříděním");
  POprava.SetBold();
  POprava.SetInk(clMaroon);
  POprava.SetVisible(false);
  BUlozSest.SetDefault(false);
  // Enter opens the band editor and does not save.
  BTiskCo.SetDefault(true);
  AsksAtEscape = false;
  ENazev.OnChange = [this](TComponent*) { ShowButtons(); };
  ON(RGPruh, Click);
  ON(BTiskCo, Click);
  // The trial run uses the name and sort option as typed, without storing them in definition_.
  BTiskTedHned.OnClick = [this](TComponent*) { RunStoredReport(report_, Typed()); };
  BUlozSest.OnClick = [this](TComponent*) { SaveReport(false); };
  BUlozJako.OnClick = [this](TComponent*) { SaveReport(true); };
  ShowBands();
  ShowButtons();
}

void TFTiskDef::ShowBands() {
  // The order must be that of BandKind, because the index of the chosen line is cast to it.
  QStringList bands{ "Pruh sestavy", "Pruh stránky", "Seskupení", "Detailní řádka" }, levels;
  // A paired agenda gets a fifth band after the detail line, named by the part of the caption
  // after the slash: "A/B" adds "B".
  if (report_.Agenda.Paired()) bands << QString(TableCaptions.at(report_.Chosen)).section('/', 1);
  // One line per group in the order of Groups, so that the chosen index can be used in
  // report_.Groups directly.
  for (const GroupLevel& group : report_.Groups) levels << group.Field.Name;
  RGPruh.SetItems(bands);
  RGHlavaPata.SetItems({ "Hlavička", "Patička" });
  RGGrupa.SetItems(levels);
  RGGrupa.SetItemIndex(levels.isEmpty() ? -1 : 0);
  RGPruh.SetItemIndex(int(BandKind::Detail));
}

void TFTiskDef::ShowButtons() {
  // Both ways of saving need the right and a name that is not blank.
  const bool may = CurrentRights.akTiskUloz && !ENazev.Text().trimmed().isEmpty();
  BUlozSest.SetEnabled(may && definition_.MaySave);
  // Saving as another report makes sense only for a stored one, and only under a name that differs
  // from the stored name.
  BUlozJako.SetEnabled(may && definition_.Rid != 0 && ENazev.Text() != definition_.Name);
}

void TFTiskDef::RGPruhClick(TComponent*) {
  const auto kind = BandKind(RGPruh.ItemIndex());
  // Detail bands have no foot. The choice is set back to the head before it is disabled, because
  // BTiskCoClick still reads it.
  if (kind >= BandKind::Detail) RGHlavaPata.SetItemIndex(0);
  RGHlavaPata.SetEnabled(kind < BandKind::Detail);
  RGGrupa.SetEnabled(kind == BandKind::Group && !report_.Groups.empty());
  // Without groups there is no group band to define, and BTiskCoClick would look for an entry of
  // an empty list.
  BTiskCo.SetEnabled(kind != BandKind::Group || !report_.Groups.empty());
}

void TFTiskDef::BTiskCoClick(TComponent*) {
  EditedSection section{ .Kind = BandKind(RGPruh.ItemIndex()), .Footer = RGHlavaPata.ItemIndex() == 1 };
  // Takes the level stored in the group, not the index of the line: with levels 0 and 2, the
  // second line edits level 2.
  if (section.Kind == BandKind::Group) section.Level = report_.Groups.at(RGGrupa.ItemIndex()).Level;
  const std::optional<QStringList> lines = EditBandItems(report_, section, definition_);
  // A cancelled editor leaves the report and the warning label unchanged.
  if (!lines) return;
  report_.SetSection(section.Kind, section.Level, section.Footer, *lines);
  if (section.Kind == BandKind::Group) ChBUlozTrideni.SetChecked(true);  // else the next save would leave it out
  // The label warns of changed bands until SaveReport hides it; a changed name alone does not show
  // it.
  POprava.SetVisible(true);
}

// Starts from definition_, so the number and the permission to save are carried over.
ReportDefinition TFTiskDef::Typed() const {
  ReportDefinition typed = definition_;
  typed.Name = ENazev.Text();
  typed.SaveSort = ChBUlozTrideni.Checked();
  return typed;
}

void TFTiskDef::SaveReport(bool asNew) {
  ReportDefinition typed = Typed();
  // Number 0 stands for a report that is not stored yet. It is set before the question about
  // groups, so that the question concerns the report about to be written.
  if (asNew) typed.Rid = 0;
  if (LosesGroups(typed, report_) &&
      !AskYesNo(
          "Uložená sestava má seskupení pro třídění, které se teď neukládá. Uložením se z ní seskupení i jejich součty vypustí; zůstanou v ní, když použijete \"Uložit jako\" s jiným názvem.\r\n\r\nOpravdu uložit",
          true))
    return;
  // From now on the window works with the saved report: after saving under a new name, the next
  // plain save goes to the new one. ShowButtons has to follow, as it compares the typed name with
  // this one.
  definition_ = SaveReportLayout(typed, report_);  // when it throws, the window stays as it is
  POprava.SetVisible(false);
  ShowButtons();
  // A report that the chooser lists leaves the window open for more work. Otherwise the user is
  // told how to find it, and the window closes.
  if (listed_(definition_.Rid, definition_.Name.trimmed())) return;
  ShowMsg(
      "Sestava se uložila, ale nespadá do nastaveného výběru. Změňte obsah pole \"Název obsahuje\" a zmáčkněte tlačítko \"Výběr\".");
  Close();
}

void EditReportDefinition(InformaceOSestavach& report, const ReportDefinition& definition, const Listed& listed) {
  TFTiskDef(report, definition, listed).ShowModal();
}

static const Picture picture("FTiskDef", [](const QString&) {
  // Static because the window keeps a reference to it and lives on after this function returns.
  static InformaceOSestavach report;
  SetAgendaPairState(report, tbSTUDZKOUS);
  BuildAgendaConditions(report, true);
  return new TFTiskDef(report, NewReportLayout(report), [](int, const QString&) { return true; });
});
