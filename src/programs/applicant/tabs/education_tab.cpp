/*
 * Builds the page on previous education: a check box for the proof of it, then one group for the
 * secondary school and one for the university. The row of school averages is put together first,
 * in a loop, because it goes into the secondary group as a finished list. The AS_ macros each
 * yield a label and its input as two neighbouring items of a line.
 */
#include "programs/applicant/tabs/education_tab.h"

Item EducationTab::EducationPage() {
  Items averages{ LPrumery("Průměry ze SŠ:") };
  // The index runs from 1 to 6. The first five are school years, labelled "1. ročník" to "5.
  // ročník", and the sixth is "Maturita".
  for (int year = 1; year <= 6; ++year) {
    averages.insert(averages.end(),
                    { LUPrS[year](year < 6 ? QString("%1. ročník").arg(year) : "Maturita"), EditUPrS[year] });
    EditUPrS[year].SetWidth(44);
  }
  EditUCPrS.SetWidth(44);
  EditUPrS[6].SetHint("Dvojklik při opravě otevře výpočet průměru z maturitních známek");
  // Must come after the loop, so that the overall average follows the yearly ones; the spring at
  // the end takes up the rest of the row.
  averages.insert(averages.end(), { AS_FIELD(UCPrS, "SŠ průměr"), TZnamkySS("Známky se střední školy"), Spring });

  // clang-format off
  const Item secondary = In(gbSS("Střední škola"), {
    Lines({
      { AS_PICKED(UICO, "IZO SŠ"), AS_PICKED(UStatSS, "Stát SŠ") },
      { AS_PICKED(UOborSK, "Obor SŠ (KKOV)"), AS_LISTED(UVzd, "Typ SŠ") },
      { AS_FIELD(URMat, "Rok maturity"), Row({ AS_FIELD(URokSS, "Rok zahájení SŠ") }), AS_FIELD(UIdMat, "ID u maturity") },
      { AS_PICKED(UAbsSS_Zahr, "Absolvovaná SŠ (zahraniční)"), AS_FIELD(UAbsSS_Text, "Název zahraniční SŠ") },
      { AS_PICKED(UAbsSS_ZahrDoklad, "Způsob prokázání zahr. SŠ vzdělání"),
        AS_FIELD(UAbsSS_ZahrDokladOrig, "Originální název dokladu o zahr. SŠ vzdělání") } }),
    Row(averages) });

  // Row joins a label and its input into a single item, so the year of beginning shares the line
  // with the year of ending.
  const Item university = In(gbVS("Vysoká škola"), {
    Lines({
      { AS_PICKED(UAbsVS, "Absolvovaná fakulta - VŠ"), AS_PICKED(UAbsStatVS, "Stát VŠ") },
      { AS_PICKED(UAbsStupr, "Studijní program"), AS_FIELD(UAbsRok, "Rok ukončení"),
        Row({ AS_FIELD(UAbsRok_Zahaj, "zahájení") }) },
      { AS_PICKED(UAbsNObor1, "Obor 1"), AS_PICKED(UAbsNObor2, "Obor 2") },
      { AS_PICKED(UAbsVS_Zahr, "Absolvovaná VŠ (zahraniční)"), AS_FIELD(UAbsVS_Text, "Název zahraniční VŠ") },
      { AS_FIELD(UAbsStupr_Text, "Program na zahraniční VŠ"), AS_PICKED(UAbsVS_StupVzd, "Stupeň vzdělání") },
      { AS_FIELD(UAbsNObor1_Text, "Obor 1 na zahraniční VŠ"), AS_FIELD(UAbsNObor2_Text, "Obor 2 na zahraniční VŠ") },
      { AS_FIELD(UAbsTitul, "Dosažený titul"), AS_FIELD(UAbsRok_Ukonc, "Předpokládané ukončení") },
      { AS_PICKED(UAbsVS_ZahrDoklad, "Způsob prokázání zahr. VŠ vzdělání"),
        AS_FIELD(UAbsVS_ZahrDokladOrig, "Originální název dokladu o zahr. VŠ vzdělání") } }),
    Row({ chbUPredchozi_PhD("již studoval doktorské studium"), AS_FIELD(UPredchozi_PhD_Mes, "Doktor. stip."),
          Label("měsíců"), Spring }) });
  // clang-format on
  EditUPredchozi_PhD_Mes.SetMaxLength(3);
  // The check box stands above both groups, as it concerns the education as a whole.
  return In(TSAbsVS("Předchozí vzdělání"),
            { In(sbAbsVS, { chbUVzdelani("Předchozí vzdělání řádně doloženo"), secondary, university, Spring }) });
}
