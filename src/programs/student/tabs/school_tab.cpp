/*
 * Names the columns of some bound controls and lays out the page in three groups: the field of
 * study, admission with financing, and teaching with stays abroad. SchoolPage builds each group as
 * a local item and finally puts them into their panels inside one scroll box. No data source,
 * value or handler is set here, so the page shows nothing until other code connects it.
 */
#include "programs/student/tabs/school_tab.h"

SchoolTab::SchoolTab() {
  // Only the controls listed here get their column in this constructor; others on the page, such
  // as EditSFAK, do not. The names need not resemble each other: textDKcOd shows SDKCOD.
  editSObor.DataField = "SOBOR";
  editSFID.DataField = "SFID";
  chbSPoprve.DataField = "SPOPRVE";
  chbSNavaz.DataField = "SNAVAZ";
  chbPrukZdarma.DataField = "SPRUKZDARMA";
  chbSNePoplatky.DataField = "SNEPOPLATKY";
  DChBSPlusCSSZ.DataField = "SPLUSCSSZ";
  chbSKreditni.DataField = "SKREDITNI";
  DBTSDPlusCSSZ.DataField = "SDPLUSCSSZ";
  textDKcOd.DataField = "SDKCOD";
  textDKcKdy.DataField = "SDKCKDY";
  dbtMUS.DataField = "SMUS";
}

Item SchoolTab::SchoolPage() {
  // Faculty, kind and form have a code and a text but no button, while referent and
  // specialisations have a button as the third part of Coded.
  const Item field = In(gbFak("Obor studia"), {
    Lines({
      { LSFak("Fakulta"), Coded(EditSFAK, eSFak), LSRef("Referent"), Coded(EditSREF, ESRef, BTSRef) },
      { LSDruh("Druh studia"), Coded(EditSDRUH, eSDruh), LSFst("Forma"), Coded(EditSFST, eSFst),
        Row({ LSDDruhFST("od"), EditSDDruhFST }) },
      { LSObor("Obor"), editSObor, btFID, Row({ LSDObor("od"), EditSDObor, editSFID }),
        LSOborSpec("Specializace oboru"), Coded(editSOborSpec, eSOborSpec, btSOborSpec) },
      { LSSpec("Specializace"), Coded(editSSpec, eSSpec, btSSpec), LSSpecPul1("Nová specializace"),
        Coded(EditSSpecPul1, ESSpecPul1, BTSSpecPul1) },
      { LSStuprNazev("Stud. program"), Row({ LStupr, LStupr2 }) },
      { LOborSims("Obor SIMS"), Row({ LNObor1, LNObor2 }) } }),
    Row({ LExInstitut("Spolupracující instituce (0 zázn.)"), TDExInstitut("Externí instituce..."), LSFak2, LFak2,
          LSRef2, LRef2, TRef2, In(pSlucovani, { BtnSlucovaniStudii("Slučování studií") }), Spring }) });

  // chbMus is a plain check box and does not follow the record by itself, unlike dbtMUS beside it,
  // which is bound to SMUS. The check boxes in the Flow are bound, each with a label next to it
  // for its history.
  const Item admission = In(gbStupr("Přijetí a financování"), {
    Lines({
      { LSRokp("Rok přijetí"), EditSROKP, Row({ LSBeh("Běh přij. řízení"), EditSBEH }),
        LSDStupr("Zápis do st. programu"), EditSDSTUPR },
      { LSFinance("Financování"), Coded(EditSFINANCE, ESFinance, BTSFinance), Row({ LSDFinance("od"), EditSDFinance }),
        LSPopSml("Smlouva o poplatku"), EditSPopSml },
      { LSFinanceDok("Financ. doktorandů"), Coded(editSFinanceDok, eSFinanceDok, btSFinanceDok),
        Row({ LSDFinanceDok("od"), editSDFinanceDok }), LSCZV("Kurz CŽV"), Coded(EditSCZV, ESCZV, BTSCzv) },
      { LSVzdPredch("Předchozí vzdělání"), Coded(EditSVzdPredch, CBSVzdPredch), LSStatVzdPr("Stát předch. vzdělání"),
        Coded(EditSStatVzdPr, ESStatVzdPr, btSStatVzdPr) },
      { LSMUS("Meziuniverzitní st."), In(PanelChbMUS, { Spring, chbMus, Spring }), Row({ dbtMUS, LMUSNazev }),
        TMusSkol("VŠ..."), LSTypDipl("Typ diplomu"), Coded(editSTypDipl, cbSTypDipl) } }),
    Flow({ chbSPoprve("Poprvé na VŠ"), LSPoprve, chbSNavaz("Navazující st. program"), LSNavaz,
           chbPrukZdarma("Má nárok na průkaz zdarma"), LSPrukZdarma }),
    Row({ In(PanelSocka,
             { Row({ DChBSPlusCSSZ("Hlásí se k pojištění ČSSZ"), LSDPlusCSSZ("změna"), DBTSDPlusCSSZ, TDPlusCSSZ }) }),
             chbSNePoplatky("Nepočítat poplatky za studium"), Spring }),
    Row({ LOdKdyPlatit("Od kdy platit"), textDKcOd, TDKc, LDKcSpocteno("spočteno"), textDKcKdy,
          In(pSDPosPop, { Row({ LSDPosPop("Poslední poplatek generován"), EditSDPosPop }) }), Spring }) });

  // chbSTevorJazykEng is likewise a plain check box, so its state has to be set by code, whereas
  // chbSKreditni follows SKREDITNI. The small panels around parts of a line allow such a part to
  // be shown or hidden as a whole.
  const Item teaching = In(gbVyuka("Výuka a stáže"), {
    Lines({
      { LSVyObec("Místo výuky"), Coded(EditSVYOBEC, ESVyObec, BTSVyobec), Row({ LSDVyObec("od"), EditSDVyObec }),
        LSVyJazyk("Jazyk výuky"), Coded(EditSVyJazyk, CBSVyJazyk), Row({ LSDVyJazyk("od"), EditSDVyJazyk }) },
      { LSStaz("Typ stáže"), Coded(EditSStaz, cbSStaz), LSStazStat("Stát stáže"),
        Coded(EditSStazStat, ESStazStat, btSStazStat) },
      { LSStazSml("Smlouva"), Coded(EditSStazSml, ESStazSml, BTSStazSml), TSStazSml, LSPoStaz("Pozn. ke stáži"),
        EditSPoStaz } }),
    Row({ In(panelchbSTevorJazykEng, { Row({ chbSTevorJazykEng("Preferovaný jazyk angličtina"), LSTevorJazykEng }) }),
          In(PanelZobrKredit, { Row({ chbSKreditni("Kreditní studium"), LSKreditni }) }), In(PanelKredit, { LKredit }),
          Spring }),
    Row({ In(pStazePryc, { TStazNavrh("Návrhy na výjezd na stáž") }), TSmlouva("Smlouvy s VŠ"), Spring }) });

  // The order of the panels here is the order of the groups on the page.
  return In(TSSkola("Škola"),
            { In(sbSkola, { In(PanelFak, { field }), In(PanelStupr, { admission }), In(PanelVyuka, { teaching }),
                            Spring }) });
}
