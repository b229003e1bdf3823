/*
 * Ties the code fields of the applicant window to the code tables behind them and to the controls
 * that open a choice. One function returns full bindings with table, name field and faculty, the
 * other bare pairs of field and button. Both build their result anew on each call and fill it with
 * pointers into the window they were given, so it must not outlive that window.
 */
#include "programs/applicant/record/application_code_lists.h"

#include "programs/applicant/window/applicant_window.h"

// COMBO("STYK", UStyk) becomes EditUStyk and cbUStyk of the window f, which must be in scope under
// that name. The designators have to keep the member order of CodeListBinding.
#define COMBO(table, column) .Table = table, .CodeEdit = &f.Edit##column, .Picker = &f.cb##column
// A picker also has a name field: UICO gives EditUICO, eUICO and btUICO.
#define PICKER(table, column) \
  .Table = table, .CodeEdit = &f.Edit##column, .NameEdit = &f.e##column, .Picker = &f.bt##column

std::vector<CodeListBinding> ApplicationCodeLists(TFUchazec& f) {
  // The binding keeps the faculty field itself, not the text it holds at this moment.
  TEdit* faculty = &f.EditUFak;
  std::vector<CodeListBinding> bindings{
    { COMBO("JAZYKST", UVyJazyk), .Required = true },
    { COMBO("STYK", UStyk) },
    { COMBO("ZMENAFST", UZmenaFST) },
    { COMBO("ODKUD", UOdkud) },
    { COMBO("ZPUSOBPLATBY", UPlatba), .Required = true },
    { COMBO("ZDRAVI", UZdraviNavrh) },
    { COMBO("TZASTAVENEPR", UDuvodZastaveni) },
    { COMBO("VZD", UVzd) },
    { COMBO("ZAPIS", UZapis) },
    { COMBO("ZAPISU", UZapisU) },
    { COMBO("KONECRIGO", UKonecRigo) },
    { COMBO("NSTAV", UStav) },
    { COMBO("VPR", UVPR), .Required = true },
    { COMBO("VPRP", UVPRPrezkum), .Required = true },
    { COMBO("VDR", UVPRDoplnovaci), .Required = true },
    { COMBO("DOD", UDod) },
    { COMBO("DRUH", UDruhBudouci) },
    { COMBO("TZPOJ", UZdravPoj) },
    { PICKER("VYSKOLA_EXE", UAbsVS) },
    { PICKER("STUPR", UAbsStupr) },
    { PICKER("NOBOR", UAbsNObor1) },
    { PICKER("NOBOR", UAbsNObor2) },
    { PICKER("ZEM", UAbsStatVS) },
    { PICKER("ZEM", UStatSS) },
    { PICKER("ZEM", UStatP2) },
    { PICKER("ZEM", UStatF) },
    { PICKER("ICO", UICO) },
    { PICKER("SSOBORK", UOborSK) },
    { PICKER("KROK", UKrOkP2) },
    { PICKER("KROK", UKrOkF) },
    { PICKER("AGENTURA", UAgentura) },
    { PICKER("REFERENT", URef), .FacultyEdit = faculty, .Required = true },
    { PICKER("USTAV", UUstav), .FacultyEdit = faculty },
    { PICKER("USTAV", UUbytStr), .FacultyEdit = faculty },
    { PICKER("USTAV", USluzbyStr), .FacultyEdit = faculty },
    { .Table = "PREDVOLBY", .CodeEdit = &f.EditUPredMobil, .Picker = &f.btUPredMobil },
    { .Table = "PREDVOLBY", .CodeEdit = &f.EditUPredTelefon, .Picker = &f.btUPredTelefon },
    { .Table = "PREDVOLBY", .CodeEdit = &f.EditUPredTelefon2, .Picker = &f.btUPredTelefon2 },
  };
  // Each of the five has a table of its own: k = 3 binds UREZ3 to the fields at index 3.
  for (int k = 1; k <= 5; ++k) {
    bindings.push_back({ .Table = "UREZ" + QString::number(k),
                         .CodeEdit = &f.EditUURez[k],
                         .NameEdit = &f.eUURez[k],
                         .Picker = &f.btUURez[k],
                         .FacultyEdit = faculty });
  }
  // Here the terms share one table and differ just in their fields, counted from 1 up to and
  // including kExamTerms.
  for (int term = 1; term <= kExamTerms; ++term) {
    bindings.push_back({ .Table = "MISTN",
                         .CodeEdit = &f.EditUMis[term],
                         .NameEdit = &f.eUMis[term],
                         .Picker = &f.btUMis[term],
                         .FacultyEdit = faculty });
  }
  return bindings;
}

std::vector<std::pair<TEdit*, TControl*>> PickersOfTheirOwn(TFUchazec& f) {
// OWN(USpec) pairs EditUSpec with btUSpec; no table is named for these.
#define OWN(column) { &f.Edit##column, &f.bt##column }
  std::vector<std::pair<TEdit*, TControl*>> pickers{
    OWN(USpec),
    OWN(UCZV),
    OWN(UUcit),
    OWN(UUcit2),
    OWN(UAbsSS_ZahrDoklad),
    OWN(UAbsVS_ZahrDoklad),
    OWN(UAbsVS_StupVzd),
    OWN(UOborZapis),
    OWN(UObecP2),
    OWN(UCObecP2),
    OWN(UPscP2),
    OWN(UPscF),
  };
  for (int term = 1; term <= kExamTerms; ++term) pickers.emplace_back(&f.EditUKomise[term], &f.btUKomise[term]);
  return pickers;
}
