/*
 * Builds the page about the field of study, the application itself and the requests made in it.
 * SchoolPage makes one group box for each of these, then sets symbols, hints and the initial
 * visibility, and nests the groups in a scroll box within the tab sheet. The controls are members
 * of the struct, so what is set after the groups are composed still concerns the controls placed
 * in them.
 */
#include "programs/applicant/tabs/school_tab.h"

Item ApplicationSchoolTab::SchoolPage() {
  // clang-format off
  const Item field = In(gbObor("Obor studia"), {
    Lines({
      { AS_NAMED(UFak, "Fakulta"), AS_PICKED(URef, "Referent") },
      { AS_NAMED(UDruh, "Druh studia"), AS_NAMED(UFst, "Forma studia") },
      { LUObor("Obor"), Coded(EditUObor, eUObor, btFID), AS_PICKED(USpec, "Zvolené zaměření") },
      { AS_LISTED(UVyJazyk, "Jazyk výuky"), AS_PICKED(UCZV, "Kurz CŽV") },
      { AS_LISTED(UZmenaFST, "Nabídka změny formy studia"), AS_FIELD(UDZmenaFST, "Datum vyjádření k nabídce") },
      { LStuprNazev("St. program"), Row({ LStupr, LStupr2 }), LNObor("Obor SIMS"), Row({ LNObor1, LNObor2 }) } }),
    Row({ TTema("Téma doktorské práce"), TSmlouva("Smlouvy s partnerskými VŠ"), LUFak2, LUFak2Kod,
          AS_FIELD(UFID, "FID"), Spring }) });

  // Row puts a secondary field into the same cell as the main one, so that the captions of the
  // main fields keep their columns from line to line.
  const Item application = In(gbPrihlaska("Přihláška"), {
    Lines({
      { AS_FIELD(UStCislo, "Číslo přihlášky"), Row({ AS_FIELD(UWebId, "ID web. přihlášky") }),
        AS_FIELD(UIdent, "ID přihlášky zaev."), Row({ AS_FIELD(USIdent, "ID studia") }) },
      { AS_FIELD(UDPrihl, "Datum přijetí přihlášky"), Row({ AS_FIELD(UDVznik, "založena") }),
        AS_FIELD(USkr, "Akad. rok"), Row({ AS_FIELD(UBeh, "běh") }) },
      { AS_FIELD(UCJ, "Číslo jednací / Číslo spisu"), LUSpis("Stav spisu"), LUSpisText },
      { AS_LISTED(UOdkud, "Odkud se hlásí"), AS_LISTED(UStyk, "Komunikace s uchazečem") },
      { AS_LISTED(UPlatba, "Zaplatil"), TUPlatba, AS_FIELD(USign, "Označení"), Row({ AS_FIELD(USignR, "ref.") }),
        Row({ AS_FIELD(UPraxe, "Praxe") }) },
      { AS_FIELD(UPodkladyPozn, "Poznámka k podkladům"), AS_FIELD(UZamekCV, "CV lze editovat do:"),
        Row({ AS_FIELD(UDDo_Podklady, "Smlouvu uzavřít do") }) } }),
    Row({ chbUPodklady("Dodal podklady"), LUPodkladyPrepocitat("nutno přepočítat"),
          chbUZamekUchaK("Změny z webu zakázány"), LJakZaplatil, Spring, TCV("Životopis a další dokumenty"),
          TAkce("Akce uchazeče") }) });

  // The buttons open with "..." beside the matter they belong to; the two labels at the end of the
  // row and the recomputing notice above are hidden further down.
  const Item requests = In(gbZadosti("Žádosti v přihlášce"), {
    Row({ chbUZvlastni("žádost o modifikaci podmínek"), TUZvlastni("Návrhy..."),
          chbUPrBezPr("žádost o přijetí bez PŘ"), chbUBonifikace("žádost o bonifikaci"), Spring,
          LUSouhlas("Udělil souhlas"), LUTiskPrihl("Přihláška vytištěna") }),
    Lines({ { AS_LISTED(UZdraviNavrh, "Specifické potřeby - návrh"), TZdravOmez("Evidence..."), Row({ LZdravOmez }) } }) });
  // clang-format on

  TUPlatba.SetSymbol(Symbol::Accept);
  TUPlatba.SetHint("Označí přihlášku za zaplacenou");
  btFID.SetHint("Výběr fak-druh-fst-obor z Parametrů oborů");
  TCV.SetHint("Uchazečův životopis a další dokumenty:\r\nživotopis, důvody modifikace podmínek, zájmy");
  TUZvlastni.SetHint("Návrhy na modifikaci podmínek");
  TZdravOmez.SetHint("Evidence specifických potřeb");
  TAkce.SetHint("Akce, na které je uchazeč přihlášen");
  // The edit and its label differ in type, so the element type has to be spelled out: a bare
  // braced list of unlike pointers would not compile here. Both get the hint, so it appears over
  // either.
  for (TControl* control : std::initializer_list<TControl*>{ &EditUZamekCV, &LUZamekCV })
    control->SetHint("Datum, do kterého smí uchazeč upravovat životopis, i když má změny z webu zakázány");
  LUDDo_Podklady.SetHint("Datum, do kterého musí přijatý uchazeč zaplatit poplatek za studium a uzavřít smlouvu");
  LUPodkladyPrepocitat.SetInk(clRed);
  // These labels state things that hold only for some applicants, so the page starts without them
  // although they have their places in the rows.
  SetVisible({ LUPodkladyPrepocitat, LUSouhlas, LUTiskPrihl }, false);
  return In(TSSkola("Škola"), { In(sbSkola, { field, application, requests, Spring }) });
}
