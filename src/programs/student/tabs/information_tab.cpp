/*
 * Sets up the controls of the page and arranges them as a tree of nested items. The constructor
 * fixes what does not depend on any student; InformationPage gives the controls their captions and
 * places them. It builds five group boxes as local items and at the end puts each into its own
 * panel inside one scroll box. No data field and no handler is attached in this code, so a control
 * placed here still needs both from elsewhere.
 */
#include "programs/student/tabs/information_tab.h"

InformationTab::InformationTab() {
  lbChybyKOA.SetMinHeight(80);
  mUZvlastni.SetReadOnly(true);
  // InformationPage still places these two in the matriculation line, so hiding them here is what
  // keeps their keys off the page.
  for (TEdit* key : { &eSIdImat, &eSIdImatUSA }) key->SetVisible(false);
}

// The order of the groups on the page is decided by the return at the end, not by the order of
// these locals.
Item InformationTab::InformationPage() {
  const Item notices = In(gbOmluva("Upozornění a poznámky"), {
    Lines({
      { LSUcitInfo("Informace pro učitele"), MemoSUCITINFO },
      { LSPoznRek("Poznámka rektorátu"), MemoSPOZNREK },
      { LSDPosta("Datum pro podací arch"), EditSDPosta, TSNotes("Studentský notýsek"), LSMailFak("E-mail na fakultě"),
        EditSMailFak },
      { LSUpozorneni("Upozornit na změny"), Coded(EditSUpozorneni, ESUpozorneni, btSUpozorneni), LSWebId("Web ID"),
        editSWebId } }) });

  // EditSREZC counts from 1 to 8, in step with its declared size of 8. Another computed value
  // needs a larger size in the header as well as an entry here.
  const Item numbers = In(gbCisla("Průměry a pojištění"), {
    Lines({
      { LSPrumFSV("Průměr ke dni"), EditSPRUMFSV, Row({ LSDPrumFSV("ze dne"), EditSDPRUMFSV }),
        bbPrumKeDni("Průměr ke dni..."), TPrumBod("Průměry, body...") },
      { LSPojist("Pojištění"), EditSPOJIST, Tpojist("Výpočet pojištění") },
      { LSRezC("Vypočtené hodnoty"), EditSREZC[1], EditSREZC[2], EditSREZC[3], EditSREZC[4], EditSREZC[5], EditSREZC[6],
        EditSREZC[7], EditSREZC[8] } }) });

  // Coded joins the bound field that holds the code, a plain edit and a button into one entry of
  // the line. Row does the same for a label and its field.
  const Item supplement = In(gbDopl("Doplňující údaje"), {
    Lines({
      { LSSRez1("Dopl. údaj 1"), Coded(EditSSREZ1, ESSRez1, BTSSRez1), LSRezTxt1("Text 1"), EditSREZTXT1,
        Row({ LSDRez1("datum 1"), EditSDREZ1 }) },
      { LSSRez2("Dopl. údaj 2"), Coded(EditSSREZ2, ESSRez2, BTSSRez2), LSDRez2("Datum 2"), EditSDREZ2 },
      { LSSRez3("Dopl. údaj 3"), Coded(EditSSREZ3, ESSRez3, BTSSRez3), LSRezTxt3("Text 3"), EditSREZTXT3 } }) });

  const Item before = In(gbAbsVS("Předchozí absolvované studium"), {
    Lines({
      { LSAbsVS("Absolvovaná fakulta"), Coded(EditSABSVS, ESAbsVS, BTSAbsVS), LSAbsRok("Rok ukončení"), EditSAbsRok },
      { LSAbsStuPr("Studijní program"), Coded(EditSABSSTUPR, ESAbsStupr, BTSAbsStuPr) },
      { LSAbsNObor1("Obor 1"), Coded(EditSABSNOBOR1, ESAbsNObor1, BTSAbsNObor1), LSAbsNObor2("Obor 2"),
        Coded(EditSABSNOBOR2, ESAbsNObor2, BTSAbsNObor2) } }) });

  // The three decisions use the shorter form of Coded, with a combo box in place of the edit and
  // the button.
  const Item various = In(gbRuzne("Přijímací řízení, imatrikulace, specifické potřeby"), {
    Lines({
      { LSVPR("Rozhodnutí děkana"), Coded(EditSVPR, cbSVPR), LSVPRDop("V doplňovacím řízení"),
        Coded(EditSVPRDOPLNOVACI, CBSVPRDop) },
      { LSVPRPrezk("Rozhodnutí v odvolání"), Coded(EditSVPRPREZKUM, CBSVPRPrezk) },
      { LSIdImat("Imatrikulace"), eSDatImat, TSIdImat,
        Row({ LSIdImatKdy, LSIdImatKde, LSDMail("Info studentovi: "), stSDMail }),
        In(Panel6, { Row({ LSDatImat("datum"), EditSDATIMAT }) }), eSIdImat, eSIdImatUSA },
      { LSZdraviNavrh("Zdravotní omezení"), eSZdraviNavrh, TZdravOmez("Specifické potřeby"), Row({ LZdravOmez }) },
      { LUZvlastni("Z přihlášky"), mUZvlastni } }),
    Row({ TAkce("Akce studenta..."), Spring }) });

  return In(TSInfo("Informace"),
            { In(sbInfo, { In(PanelOmluva, { notices }), In(PanelCisla, { numbers }), In(PanelDopl, { supplement }),
                           In(PanelAbsVS, { before }), In(PanelRuzne, { various }),
                                                In(pKOA, { In(gbKOA("Kontrolní agent"),
                                                              { LChybyKOA("Nalezené chyby"), lbChybyKOA }) }),
                                                              Spring }) });
}
