/*
 * Ties each agenda table's number to its database name and to the Czech caption that the user
 * sees, and finds the number again from a name. The two arrays run in parallel and are indexed by
 * tCo, so a table's place must be the same in the enum and in both arrays: tbZKOUS is 2,
 * TableNames[2] is "ZKOUS" and TableCaptions[2] is "Zkoušky". A table put in the middle would
 * shift the numbers of those behind it.
 */
#include "filters/agenda_tables.h"

// clang-format off
const std::array<const char*, 89> TableNames = {
  "STUD", "HIST", "ZKOUS", "POVINN", "BLOK", "DIPL", "PREZKUMY", "VYTIZEN", "NUCHA", "NUCHA2TERMINY", "AKCE_TERMIN",
  "UPPRILOHA", "ODVOSTUD", "ODVONUCHA", "POPCENY", "POPLATKY", "WUCHA", "AUCHA", "STIP", "STIPARCH", "KUPONY",
  "UCIT", "ZAM", "OBOR", "ICO", "FDOPARAM", "RSTIP", "STIP_PHD_NAROK", "OSVED", "MATRIKA", "MCHYBY", "SOCKA",
  "ZZPRAVY", "NUCHSTAT", "NUCHPOCT", "VYTIZENA", "VYTIZENARCH", "ZKTERMIN", "UPREZKUM", "SPREZKUMY", "UZADOSTI",
  "VZDELANIPRED", "SOUHLAS2STUD", "POPREZKUM", "POPRCHAT", "POPULEVY", "SELECTY", "FISPRIJ", "FISMEZI", "FISKURZY",
  "SZZKOUS", "STATNICETERMINY", "HAR", "HARFY", "PRUCHODY", "PLAN_PREDMETY", "PLAN_PREDMETY_PV", "PLAN_PREDMETY_SZ",
  "PLAN_PODPLAN", "PSKUP", "PREQ", "PLANY", "KONTROLY", "SULOZENE", "PUBLIKACE", "JAZYKST", "JAZYKP", "STUDZAM",
  "NUCHTEST", "FILTRSEZNAM", "PAMELA", "PZAPIS", "SZTERMINY2AKR", "NUCHODPOVED", "FDPFILTRSZN", "ZKTRMDET",
  "ZKTRMST", "ZKTRMPOV", "DORUCOVANI", "OSOBA2RODIC", "STUD2PODMINKA", "STAZ2STUD", "SULOZ", "FDOP2PRILOHY",
  "DIPLZADOSTI", "SPREZKUMY2REF", "PRAXE_STUD", "DP_FINANCE", "ZDRAVOMEZ"
};

// A caption does not identify a table: "Termíny zkoušek" stands both at 37 (ZKTERMIN) and at 76
// (ZKTRMST). Look tables up by name. The size is written out, so an entry left out would leave a
// null pointer at the end instead of stopping the build.
const std::array<const char*, 89> TableCaptions = {
  "Studenti", "Průběh studia", "Zkoušky", "Předměty", "Bloky předmětů", "Studentské práce", "Nová odvolání",
  "Výkaz vytíženosti", "Uchazeči", "Uchazeči pro tisk prezenčních listin", "Termíny událostí",
  "Přílohy k přihláškám a studiím", "Odvolání k rektorovi - studenti", "Odvolání k rektorovi - uchazeči",
  "Výše poplatků", "Poplatky", "Přihlášky ke studiu", "Uchazeči (archiv)", "Přiznaná stipendia",
  "Vyplacená stipendia", "Kupóny", "Učitelé", "Zaměstnanci", "Obory", "IZO stř.škol", "Parametry oborů",
  "Sumář stipendií", "Nárok na stipendium - PGS", "Osvědčení o SZ", "Matrika", "Chyby v matrice", "Hlášení ČSSZ",
  "Zkušební zprávy", "Statistika písemných zk.", "Počty uchazečů", "Výkaz vytíženosti (arch.)",
  "Archiv výkazů vytíženosti", "Termíny zkoušek", "Odvolání uchazečů", "Přezkumy studia", "Žádosti uchazečů",
  "Uznání vzdělání", "Evidence souhlasů studentů", "Přezkumy poplatků", "Přezkumy popl.-komunikace",
  "Poplatky-OR 04/2007", "Uložené SQL dotazy", "Přijaté platby", "Použité platby", "Denní kurzy",
  "Plnění podmínek SZ", "Termíny zkoušek k záznamům o plnění podmínek SZ", "Harmonogram AR",
  "Filtry k harmonogramu AR", "Doporučené průchody", "Doporučené průchody 2", "Doporučené průchody 2 - PV",
  "Doporučené průchody 2 - SZ", "Plány - Podplány", "Skupiny předmětů", "Rekvizity předmětů", "Studijní plány",
  "Kontroly", "Nedoručená pošta", "Publikace", "Jazyk SIMS", "Jazyk pro texty", "Úvazky studentů",
  "Odpovědi z testů", "Seznam filtrů", "Anotace, sylaby atd.", "Předběžné zápisy", "Harmonogram SZ",
  "Odpovědi na anketní otázky", "Přiřazení filtrů k parametrům oborů", "Studenti na termínech zkoušek",
  "Termíny zkoušek", "Povinnosti termínů zkoušek", "Doručení písemností studentů a uchazečů",
  "Uznaná doba rodičovství", "Evidence lhůt podmíněného vyloučení ze studia", "Oznámení o stážích studentů",
  "Nedoručené zásilky", "Typy příloh k přihláškám", "Žádosti u stud. prací", "Přiřazení referentů k odvoláním",
  "Praxe studenta", "Podklady pro výpočet doktorandského stipendia", "Evidence specifických potřeb"
};
// clang-format on

tCo GetTableIndex(const QString& name) {
  // The whole name must match, so "STUD" gives 0 and is not confused with "STUDZAM", which gives
  // 67.
  for (size_t table = 0; table < TableNames.size(); ++table) {
    // The names are plain ASCII, so they can be compared as Latin-1 without building a QString for
    // each.
    if (name.compare(QLatin1String(TableNames[table]), Qt::CaseInsensitive) == 0) return tCo(table);
  }
  // This value lies far outside both arrays, so a caller must test for it before using the result
  // as an index. An empty name ends here too.
  return tbNic;
}
