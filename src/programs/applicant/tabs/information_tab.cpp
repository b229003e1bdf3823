/*
 * Builds the page with contacts, future study, notes, a file and services. InformationPage calls
 * Contact, StudyToCome and Services, adds two small groups of its own and nests them all in a
 * scroll box within the tab sheet. Each builder first sets what the layout cannot express, such as
 * the stored values of radio buttons, symbols, hints and visibility, and then returns the group
 * box with its controls placed in lines.
 */
#include "programs/applicant/tabs/information_tab.h"

// clang-format off
Item ApplicationInformationTab::Contact() {
  rgUUJakaAdr.SetItems({ "trvalá (osoba)", "doručovací (přihláška)" });
  // Pairs with the items by position: "trvalá (osoba)" stands for the value "T" and "doručovací
  // (přihláška)" for "2". Reordering one list without the other would change what a choice means
  // in the data.
  rgUUJakaAdr.Values = QStringList{ "T", "2" };
  rgUUJakaAdr.SetColumns(2);
  for (TDBEdit* prefix : { &EditUPredMobil, &EditUPredTelefon, &EditUPredTelefon2 }) prefix->SetWidth(44);
  // The prefix edits have no caption of their own on the page, since they stand between the
  // caption of the telephone and its number. The field label gives each a name that tells it from
  // the other two.
  EditUPredMobil.SetFieldLabel("Předvolba mobilu");
  EditUPredTelefon.SetFieldLabel("Předvolba telefonu");
  EditUPredTelefon2.SetFieldLabel("Předvolba telefonu 2");
  // Disabled, so the user sees both marks of a verified identity but cannot tick them.
  SetEnabled({ chbNIA, chbBankID }, false);
  TRegMail.SetSymbol(Symbol::Edit);
  TRegMail.SetHint("Oprava registračního e-mailu");
  TPristupPPR.SetSymbol(Symbol::CheckList);
  TPristupPPR.SetHint("Kontrola přístupu do Přijímacího řízení");
  // Each inner list is one line of cells. Row packs several controls into a single cell, which is
  // how the whole second telephone, with its label, fits behind the first.
  return In(gbKontakt("Doručovací adresa a kontakty"), {
    Lines({
      { AS_FIELD(UUliceP2, "Ulice"), AS_FIELD(UCPoriP2, "Číslo"), Row({ AS_FIELD(UBytP2, "byt") }) },
      { AS_FIELD(UMestoP2, "Město"), AS_FIELD(UPscP2, "PSČ"), btUPscP2, Row({ AS_FIELD(UDPosta, "Podací arch") }) },
      { AS_PICKED(UObecP2, "Obec"), AS_PICKED(UCObecP2, "Část obce") },
      { AS_PICKED(UKrOkP2, "Okres"), AS_PICKED(UStatP2, "Stát") },
      { AS_FIELD(UMail, "E-mail"), LRegMail("Registrační e-mail"), Row({ eRegMail, TRegMail, TPristupPPR }) },
      { LUMobil("Mobil"), Row({ EditUPredMobil, btUPredMobil, EditUMobil }),
        LUTelefon("Telefon"), Row({ EditUPredTelefon, btUPredTelefon, EditUTelefon, LUTelefon2("Telefon 2"),
                                    EditUPredTelefon2, btUPredTelefon2, EditUTelefon2 }) } }),
    Row({ rgUUJakaAdr("Kontaktní adresa"), Gap(12),
          Col({ chbUChMail("Chybný e-mail"),
                In(panelchbUTevorJazykEng, { chbUTevorJazykEng("Preferovaný jazyk angličtina") }) }), Spring,
          Label("Ověřená identita:"), chbNIA("NIA"), chbBankID("Bank ID") }) });
}

Item ApplicationInformationTab::StudyToCome() {
  for (TSpeedButton* teacher : { &TSkolitel1, &TSkolitel2 }) teacher->SetSymbol(Symbol::Person);
  TSkolitel1.SetHint("Zobrazení údajů o učiteli 1");
  TSkolitel2.SetHint("Zobrazení údajů o učiteli 2");
  TUIdImat.SetHint("Výběr z termínů imatrikulací");
  // Both edits have their place in the imatriculation panel below but start invisible, so the row
  // shows only the date beside the button.
  SetVisible({ eUIdImat, eUIdImatUSA }, false);
  // The imatriculation and the rigo rows sit in panels of their own, outside Lines, so each can be
  // treated as one control.
  return In(gbStudium("Budoucí studium"), {
    Lines({
      { AS_LISTED(UStav, "Budoucí studijní stav"), AS_FIELD(UDStav, "Stav od"), Row({ AS_FIELD(UDoStav, "do") }),
        Row({ AS_FIELD(URoc, "Ročník") }) },
      { AS_LISTED(UZapis, "Zápis (jen přijatí)"), AS_LISTED(UZapisU, "Zájem o zápis") },
      { AS_PICKED(UOborZapis, "Obor pro zápis"), Row({ LOborZapisKdo("Nastavil"), tUOborZapisKdo }),
        AS_LISTED(UDruhBudouci, "Druh budoucího studia") },
      { AS_PICKED(UUcit, "Učitel 1 (školitel)"), TSkolitel1, AS_PICKED(UUcit2, "Učitel 2"), TSkolitel2 },
      { AS_PICKED(UUstav, "Ústav - katedra"), AS_FIELD(UDatImat, "Imatrikulace") } }),
    In(pImatrikulace, { Row({ TUIdImat("Termín imatrikulace..."), eUDatImat, eUIdImat, eUIdImatUSA, LUIdImatKde,
                              LUIdImatKdy, stUDMail, Spring }) }),
    In(pRigo, { Row({ AS_LISTED(UKonecRigo, "Způsob zakončení rigo"),
                      chbUNeVedouciRigo("souhlasí s nejmenováním vedoucího"), Spring }) }) });
}

Item ApplicationInformationTab::Services() {
  rgUFakturaFirma.SetItems({ "firmě", "uchazeči" });
  // By position again: "A" bills the firm and "N" the applicant.
  rgUFakturaFirma.Values = QStringList{ "A", "N" };
  rgUFakturaFirma.SetColumns(2);
  TUAgentura.SetSymbol(Symbol::Mail);
  TUAgentura.SetHint("Kontakty na agenturu uchazeče");
  return In(gbSluzby("Služby a fakturace"), {
    Lines({
      { AS_LISTED(UZdravPoj, "Zdravotní pojištění"), AS_FIELD(UZdravPojCastka, "Cena pojištění"),
        Row({ AS_FIELD(UZdravPojDoba, "měsíců") }) },
      { AS_PICKED(UUbytStr, "Ubytování"), AS_FIELD(UUbytCastka, "Cena ubytování") },
      { AS_PICKED(USluzbyStr, "Další služby"), AS_FIELD(USluzbyCastka, "Cena služeb") },
      { AS_PICKED(UAgentura, "Agentura"), TUAgentura, Row({ AS_FIELD(UAgPoradi, "pořadí") }),
        AS_FIELD(UKurzCastka, "Cena kurzu"), Row({ AS_FIELD(UExpresDocCastka, "expresních dokumentů") }) },
      { AS_FIELD(UPlatceF, "Plátce"), AS_FIELD(UICF, "IČO"), Row({ AS_FIELD(UDICF, "DIČ") }),
        bDohledatDleICODIC("Dohledat dle IČO/DIČ") },
      { AS_FIELD(UUliceF, "Ulice plátce"), Row({ AS_FIELD(UCPoriF, "číslo") }), AS_FIELD(UMailF, "E-mail plátce") },
      { AS_FIELD(UMestoF, "Město plátce"), AS_FIELD(UPscF, "PSČ plátce"), btUPscF },
      { AS_PICKED(UKrOkF, "Okres plátce"), AS_PICKED(UStatF, "Stát plátce") } }),
    Row({ rgUFakturaFirma("Fakturovat"), chbUStudiumC("již studoval češtinu"), chbUStudiumA("již studoval angličtinu"),
          chbUVizum("bude žádat o vízum"), chbUExpresDoc("expresní dokumenty"), Spring }) });
}

Item ApplicationInformationTab::InformationPage() {
  MemoUPozn.SetHeight(44);
  // The note and the file are built before the other groups, but the list in the last line decides
  // their place: between StudyToCome and Services.
  const Item note = In(gbPoznamka("Poznámka"), { MemoUPozn, LZdrojInfo });
  const Item file = In(gbPomSoubor("Pomocný soubor pro PŘ"), {
    Row({ AS_FIELD(UFileName, "Soubor"), AS_FIELD(UFileWebId, "ID"), bNahrat("Nahrát/Upravit"), bOtevrit("Otevřít"),
          bStahnout("Stáhnout"), bSmazat("Vymazat") }) });
  return In(TSInfo("Informace"), { In(sbInfo, { Contact(), StudyToCome(), note, file, Services(), Spring }) });
}
// clang-format on
