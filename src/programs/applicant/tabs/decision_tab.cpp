/*
 * Builds the page with the decision on an application out of the controls that DecisionTab
 * declares. DecisionPage first sets up the controls, then places them in four group boxes and puts
 * these one below another in a scroll box on the tab sheet. Captions are given at the place of
 * layout, where a control called with a text takes it as its caption. Saving, counting characters
 * and reacting to clicks are not set up here.
 */
#include "programs/applicant/tabs/decision_tab.h"

Item DecisionTab::DecisionPage() {
  rgUVyslVerejny.SetItems({ "nezveřejnit", "jen 1. kolo", "jen body za zkoušky", "jen výsledky bez bodů",
                            "zveřejnit vše", "zveřejnit ihned" });
  // Paired with the items above by position: "nezveřejnit" stores N and "zveřejnit ihned" stores
  // I. Insert or move an entry in both lists alike.
  rgUVyslVerejny.Values = QStringList{ "N", "1", "B", "V", "A", "I" };
  rgUVyslVerejny.SetColumns(6);
  mDuvodR.SetReadOnly(true);
  for (TMemo* memo : std::initializer_list<TMemo*>{ &mDuvodR, &MemoUDuvodNelzePr, &MemoUDuvodNelzePrA })
    memo->SetHeight(52);
  MemoUDuvodNelzePr.SetFieldLabel("Důvod nepřijetí");
  MemoUDuvodNelzePrA.SetFieldLabel("Důvod nepřijetí anglicky");
  eUPoradi.SetWidth(86);
  stPrijat.SetBold();
  LUVprPrepocitat.SetInk(clRed);
  // Hidden from the start, though they have their places in the layout below.
  SetVisible({ LUVprPrepocitat, LZbyva01, LZbyva02 }, false);
  for (TLabel* counter : { &LZbyva01, &LZbyva02 }) counter->SetHint("Kolik znaků ještě zbývá");

  // clang-format off
  const Item decision = In(gbRozhodnuti("Přijímací řízení"), {
    Lines({
      { AS_LISTED(UVPR, "Rozhodnutí děkana v 1. stupni"), AS_FIELD(UDRozh, "Datum rozhodnutí"),
        Row({ LUPoradi("Pořadí"), eUPoradi }), chbUPrijat("Přijat") },
      { AS_LISTED(UDuvodZastaveni, "Důvod zastavení"), AS_FIELD(UDZastavenePrijRiz, "Datum zastavení"),
        chbUZastavenePrijRiz("Usnesení o zastavení řízení ") } }),
    Row({ LDuvodR("Zdůvodnění"), LUVprPrepocitat("Výsledek je nutno přepočítat"), Spring, stPrijat,
          stStavUIV }), mDuvodR,
    rgUVyslVerejny("Zveřejnění výsledků na webu") });

  // The two heading rows come before the two memos, so that each memo stands under its own heading
  // and counter.
  const Item reason = In(gbNelzePr("Nesplnění podmínek"), {
    Grid(2, { Row({ chbUNelzePr(" Uchazeč nebyl přijat, protože nesplnil podmínku"), Spring, LZbyva01 }),
              Row({ LUDuvodNelzePrA("anglicky"), Spring, LZbyva02 }), MemoUDuvodNelzePr, MemoUDuvodNelzePrA }) });

  const Item supplementary = In(gbDoplnovaci("Doplňovací řízení"), {
    Lines({ { AS_LISTED(UVPRDoplnovaci, "Rozhodnutí v doplňovacím řízení"),
              AS_FIELD(UDVPRDoplnovaci, "Datum rozhodnutí"), chbUDoplnovaci("Zařazen do doplňovacího řízení") } }) });

  const Item appeal = In(gbPrezkum("Odvolání"), {
    Row({ LPrezkumRizeni("Odvolací řízení"), chbUPrezkum("Bylo podáno odvolání"),
          chbUPrezkumPredan("Odvolání předáno rektorátu"), Spring,
          TPrezkum("VNITROFAKULTNÍ připomínkování odvolání"), bTiskStanDekOd("Stanovisko děkana k odvolání") }),
    Lines({
      { AS_LISTED(UVPRPrezkum, "Rozhodnutí o odvolání"), AS_FIELD(UDVPRPrezkum, "Datum rozhodnutí") },
      { AS_FIELD(UPrezkumPozn, "Poznámka k odvolání"), AS_FIELD(UPDPrijeti, "Datum přijetí odvolání na fakultu") },
      { LPripominkovani("Připomínkování odvolání"), ePripominkovani } }) });
  // clang-format on
  LPrezkumRizeni.SetVisible(false);  // messages tell the two dates of decisions apart by it
  // Names the conditions for the user only; nothing here enforces them.
  chbUPrezkumPredan.SetHint(
      "Odvolání lze předat, jen když jsou vyplněny \"Rozhodnutí děkana v 1. stupni\",\r\n"
      "\"Datum rozhodnutí\" a \"Číslo jednací / Číslo spisu\",\r\n"
      "je zaškrtnuto \"Bylo podáno odvolání\" a \"Rozhodnutí o odvolání\" dosud nepadlo.");
  return In(tsInfoVPR("Rozhodnutí"), { In(sbInfoVPR, { decision, reason, supplementary, appeal, Spring }) });
}
