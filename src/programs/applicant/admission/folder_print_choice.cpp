/*
 * Asks what is to be printed of an application and turns the answer into query parameters and a
 * base name for the file. The dialog has two exclusive halves, the application with its protocols
 * and the record of how the examination went, and switching between them runs Enable, which greys
 * out the other half. Check validates the chosen half before OK may close the dialog. Choice then
 * reads the controls without testing them again.
 */
#include "programs/applicant/admission/folder_print_choice.h"

#include "common/feature_switches.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/house.h"
#include "programs/applicant/window/applicant_window.h"

namespace {

// The rows stand in the order of the items of rgKosilka, whose index picks the row in Choice.
// Application and Protocol are sent as prihlaska and typprot, where "0" leaves that part out.
constexpr struct {
  const char *Caption, *Application, *Protocol, *Name, *Hint;
} kPrints[] = {
  { "první strana přihlášky", "1", "0", "kosilka", "tisk pouze první strany přihlášky (košilka)" },
  { "celá přihláška", "D", "0", "prihlaska", "tisk celé přihlášky" },
  { "přihláška s protokolem", "1", "celk", "kosilka, protokol",
    "tisk pouze první strany přihlášky (košilka) s protokolem o všech zkouškách" },
  { "přihláška s protokolem pro ústní zkoušky", "1", "ust", "kosilka, protokol_ust",
    "tisk pouze první strany přihlášky (košilka) s protokolem pro ústní zkoušky" },
  { "celá přihláška s protokolem", "D", "celk", "prihlaska, protokol",
    "tisk celé přihlášky s protokolem o všech zkouškách" },
  { "celkový protokol", "0", "celk", "protokol", "tisk pouze protokolu o všech zkouškách" },
  { "protokol pro ústní zkoušky", "0", "ust", "protokol_ust", "tisk pouze protokolu pro ústní zkoušky" },
};
// The first two rows have "0" as their protocol and the rest have one. Adding or moving rows must
// keep this index right, since the own date is offered by it.
constexpr int kFirstWithProtocol = 2;

struct TFVyberTiskKP : TVanteroForm {
  UI(TRadioButton, rbKosilka, rbPrubeh)
  UI(TRadioGroup, rgKosilka, rgTisk, rgKolo, rgJaz)
  UI(TCheckBox, chbDatTisk, chbDruhaS)
  UI(TLabel, LDatTisk, LPocetOtaz)
  UI(TDateTimePicker, eDatTisk)
  UI(TEdit, ePocetOtaz)
  UI(TButton, bOK, bNavrat)

  explicit TFVyberTiskKP(bool withBlankPages);
  FolderPrintChoice Choice();

 private:
  // A tick left behind on a disabled box does not count.
  bool OwnDate() const { return chbDatTisk.Enabled() && chbDatTisk.Checked(); }
  void Enable();
  bool Check();
};

TFVyberTiskKP::TFVyberTiskKP(bool withBlankPages) : TVanteroForm("FVyberTiskKP", "Tisk košilky / protokolu") {
  Body({ Row({ Col({ rbKosilka("Košilka / Protokol"), rgKosilka(" Co tisknout "), rgTisk(" Doplňovat prázdné stránky "),
                     chbDatTisk("vlastní datum tisku"), Row({ LDatTisk("Datum tisku"), eDatTisk, Spring }), Spring }),
               Gap(16),
               Col({ rbPrubeh("Zápis o průběhu přijímací zkoušky"), rgKolo(" Tisk kol "),
                     chbDruhaS("komise na druhou stranu protokolu"),
                     Row({ LPocetOtaz("Počet předvyplněných otázek"), ePocetOtaz, Spring }), Spring }) }),
         rgJaz(" Jazyk tisku "), Buttons({}, { bOK("&OK"), bNavrat("&Návrat") }) });
  QStringList captions;
  for (const auto& print : kPrints) captions << print.Caption;
  rgKosilka.SetItems(captions);
  for (int item = 0; item < captions.size(); ++item) rgKosilka.SetItemHint(item, kPrints[item].Hint);
  rgTisk.SetItems({ "nedoplňovat", "pro tisk po 2 stránkách", "pro tisk po 4 stránkách" });
  rgKolo.SetItems({ "vše", "jen 1. kolo ", "jen 2. kolo" });
  rgJaz.SetItems({ "česky", "anglicky", "dvojjazyčně (čj + aj)" });
  rgJaz.SetColumns(3);
  // With an item always set here, Choice can use the indexes on its arrays without testing for -1.
  // A hidden rgTisk stays at 0 and so adds no parameter.
  for (TRadioGroup* group : { &rgKosilka, &rgTisk, &rgKolo, &rgJaz }) group->SetItemIndex(0);
  rgTisk.SetVisible(withBlankPages);
  rbKosilka.SetChecked(true);
  rbPrubeh.SetHint("tisk zápisu o průběhu přijímací zkoušky s potvrzením\r\nuchazeče, že je schopen zkoušku vykonávat");
  chbDatTisk.SetHint("Zadejte datum, pokud vám výchozí chování nevyhovuje.\r\nVyprázdněte pole pro vynechání.");
  eDatTisk.SetDate(Clock().date());
  ePocetOtaz.SetWidth(40);
  // Each of the two buttons clears the other here, and Enable then follows the new state.
  rbKosilka.OnClick = rbPrubeh.OnClick = [this](TComponent* sender) {
    (sender == &rbKosilka ? rbPrubeh : rbKosilka).SetChecked(false);
    Enable();
  };
  rgKosilka.OnClick = chbDatTisk.OnClick = [this](TComponent*) { Enable(); };
  bOK.OnClick = [this](TComponent*) {
    if (Check()) ModalResult = mrOk;
  };
  Enable();
}

void TFVyberTiskKP::Enable() {
  const bool folder = !rbPrubeh.Checked();
  rbKosilka.SetBold(folder);
  rbPrubeh.SetBold(!folder);
  SetEnabled({ rgKosilka, rgTisk }, folder);
  SetEnabled({ rgKolo, chbDruhaS, LPocetOtaz, ePocetOtaz }, !folder);
  // Must come before the next line, because OwnDate looks at whether this box is enabled.
  chbDatTisk.SetEnabled(folder && rgKosilka.ItemIndex() >= kFirstWithProtocol);
  SetEnabled({ LDatTisk, eDatTisk }, OwnDate());
}

bool TFVyberTiskKP::Check() {
  if (rbPrubeh.Checked()) {
    // The trimmed text is written back because Choice appends it as it stands. Empty is allowed
    // and leaves the parameter out; otherwise 1 to 99 is accepted.
    ePocetOtaz.SetText(ePocetOtaz.Text().trimmed());
    return ePocetOtaz.Text().isEmpty() || CheckIntRange({ ePocetOtaz, "\"Počet předvyplněných otázek\"" }, 1, 99);
  }
  return !OwnDate() || CheckDateEdit({ eDatTisk, "vlastní datum tisku" }, { .After = Future::Allowed });
}

// Each parameter begins with &, so the result continues a query already begun. Index 3 of
// rgKosilka in both languages, for 4 pages and without an own date, gives
// &prihlaska=1&typprot=ust&jazyk[]=cs&jazyk[]=en&groupby=4.
FolderPrintChoice TFVyberTiskKP::Choice() {
  FolderPrintChoice choice{ .Language = rgJaz.ItemIndex() };
  if (rbPrubeh.Checked()) {
    choice.Params = "&typprot=" + QStringList{ "zop", "1kolo", "2kolo" }[rgKolo.ItemIndex()];
    if (!ePocetOtaz.Text().isEmpty()) choice.Params += "&pocet_otazek=" + ePocetOtaz.Text();
    if (chbDruhaS.Checked()) choice.Params += "&komise_dalsi_str=1";
    choice.NameBase = "prubeh_prij_zk";
  } else {
    const auto& print = kPrints[rgKosilka.ItemIndex()];
    choice.Params = QString("&prihlaska=%1&typprot=%2").arg(print.Application, print.Protocol);
    if (OwnDate()) choice.Params += "&datum=" + eDatTisk.Text();
    // In a debug session index 2 gives "3_kosilka, protokol".
    choice.NameBase = (IsDebugSession ? QString("%1_").arg(rgKosilka.ItemIndex() + 1) : QString()) + print.Name;
    // Application is a char pointer, and the QString on the other side makes this compare texts
    // instead of addresses.
    choice.CoverSheet = print.Application != QString("0");
  }
  choice.Params += QStringList{ "&jazyk[]=cs", "&jazyk[]=en", "&jazyk[]=cs&jazyk[]=en" }[choice.Language];
  // Index 1 gives 2 and index 2 gives 4. Enable switches the group off for the record of the
  // examination, so an item still chosen there is ignored.
  if (rgTisk.Enabled() && rgTisk.ItemIndex() > 0)
    choice.Params += "&groupby=" + QString::number(2 * rgTisk.ItemIndex());
  return choice;
}

}  // namespace

std::optional<FolderPrintChoice> AskFolderPrintChoice(bool withBlankPages) {
  TFVyberTiskKP dialog(withBlankPages);
  // Leaving the dialog in any other way gives an empty optional, and the controls are not read.
  if (dialog.ShowModal() != mrOk) return {};
  return dialog.Choice();
}

static const ApplicantPicture picture("FVyberTiskKP", [](TFUchazec&) { return new TFVyberTiskKP(true); });
