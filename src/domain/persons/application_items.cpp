/*
 * Sorts the columns of a web application into groups of items and moves single items into the
 * person's row. The lists in ItemsOfGroup are the common source: GroupOfItem searches them,
 * PersonalItemsOf filters groups 1 to 8 by the columns present, and StudyItemLines writes out
 * group 0. CopyApplicationItem gets its target from PersonColumnOf, which also serves those who
 * compare the two rows.
 */
#include "domain/persons/application_items.h"

#include "common/text/text_functions.h"
#include "domain/persons/person_window_state.h"
#include "platform/data/dataset.h"
#include "shell/session_state.h"

// Empty text would come back as a list of one empty string, so the groups without items are
// written as {} below.
static QStringList Words(const QString& text) { return text.simplified().split(' '); }

// The group must lie between 0 and kItemGroups, as it is the index. The order within a list is
// also the order in which its items are compared and written out.
const QStringList& ItemsOfGroup(int group) {
  static const QStringList groups[kItemGroups + 1] = {
    Words(R"(
      FID POHL RODC TITULY FAK DRUH FST OBOR BEH ODKUD ABSVS ABSSTUPR ABSROK PRAXE REZTXT1 REZTXT2 REZTXT3 PDAT1
      ZIVOTOPIS ZVLASTNI ZVLASTNITXT PRBEZPR BYTP ULICEP MESTOP CPORIP PSCP KROKP OBECP STATP UREZ1 UREZ2 UREZ3
      UREZ4 UREZ5 CPRS CZV PRS1 PRS2 PRS3 PRS4 PRS5 PRS6 RMAT ICO OBORSK ABSNOBOR1 ABSNOBOR2 ZAJMY DIPL STATSS
      ABSSTATVS ABSTITUL ABSSTUPR_TEXT ABSVS_TEXT ABSROK_ZAHAJ ABSROK_UKONC ABSNOBOR1_TEXT ABSNOBOR2_TEXT DT
      ZDRAVINAVRH DRUHBUDOUCI STUDIUMC STUDIUMA VIZUM UBYTSTR ZDRAVPOJ ZDRAVPOJDOBA EXPRESDOC SLUZBYSTR AGENTURA
      ULICEF CPORIF MESTOF PSCF KROKF STATF PLATCEF ICF DICF MAILF FAKTURAFIRMA ZPRACOVANI CPREDCISLI CUCET CBANKA
      CMENA OTAZKA DUZAVRENO SOUHLAS IDMAT UCIT BONIFIKACE ABSSS_TEXT OBCIDOS SPEC PREDCHOZI_PHD PREDCHOZI_PHD_MES
      TELEFON PREDTELEFON TELEFON2 PREDTELEFON2 MOBIL PREDMOBIL MAIL ROKSS ABSSS_ZAHR ABSVS_ZAHR ABSSS_ZAHRDOKLAD
      ABSVS_ZAHRDOKLAD ABSSS_ZAHRDOKLADORIG ABSVS_ZAHRDOKLADORIG ABSVS_STUPVZD OBORZAPIS TEVORJAZYKENG KONECRIGO
      NEVEDOUCIRIGO)"),
    Words("PRIJMENI JMENO STREDJMENO ROZEN TITUL TITULZA"),
    Words("OP CPAS OBC TRVCR RMISTO RKROK RSTAT"),
    Words("BYT ULICE MESTO CPORI PSC KROK STAT OBEC"),
    Words("DS"),
    {},
    {},
    Words("OREZ1 SDELENI"),
    Words("ZASTUPCE ZASTUPCE2"),
  };
  return groups[group];
}

int GroupOfItem(const QString& item) {
  for (int group = 1; group <= kItemGroups; ++group) {
    if (ItemsOfGroup(group).contains(item)) return group;
  }
  return 0;
}

QString ApplicationValue(Dataset& application, const QString& item) {
  const Field* field = application.Active() ? application.FindField("U" + item) : nullptr;
  return field ? field->Text() : QString();
}

// A surname at birth is skipped when it repeats the surname, Nová and Nová, but not when it is
// empty beside a filled surname. An empty flat or street is kept, so that a shorter address can
// replace a longer one.
static bool IsSkippedEmptyApplicationField(Dataset& application, const QString& item) {
  const QString value = ApplicationValue(application, item);
  if (item == "ROZEN") return value == ApplicationValue(application, "PRIJMENI");
  return value.isEmpty() && Words("OBEC RMISTO RKROK RSTAT OP").contains(item);
}

QStringList PersonalItemsOf(Dataset& application) {
  QStringList items;
  for (int group = 1; group <= kItemGroups; ++group) {
    for (const QString& item : ItemsOfGroup(group)) {
      if (application.FindField("U" + item) && !IsSkippedEmptyApplicationField(application, item)) items << item;
    }
  }
  return items;
}

// OP lands in the first passport column when STOPXPAS is P, whatever passportColumn says; RMISTO
// simply becomes ORMISTO.
QString PersonColumnOf(Dataset& application, const QString& item, const QString& passportColumn) {
  if (item == "CPAS") return passportColumn;
  return item == "OP" && application["STOPXPAS"].Text() == "P" ? "OCPAS1" : "O" + item;  // the document is a passport
}

QString CopyApplicationItem(Dataset& application, const QString& item, Dataset& person, const QString& passportColumn) {
  const QString column = PersonColumnOf(application, item, passportColumn);
  // With the registry the row is left alone: either title item stores the joint TITULY in
  // KeptTitles, with the word NULL standing for no titles.
  if (UsesPersonRegistry && item.startsWith("TITUL")) {
    const QString titles = ApplicationValue(application, "TITULY");
    PersonState.KeptTitles = titles.isEmpty() ? "NULL" : titles;
    return column;
  }
  if (item == "DS") PersonState.KeptDataBoxId = ApplicationValue(application, item);
  person[column].Set(ApplicationValue(application, item));
  return column;
}

QStringList StudyItemLines(Dataset& application, bool ofIntern) {
  QStringList items = ofIntern ? Words("SKR SMLOUVA PHOTO IDENT PST_OD PST_DO") : QStringList();
  items += ItemsOfGroup(0);
  const QStringList personal = Words("TITULY POHL RODC OBCIDOS");
  QStringList lines;
  for (const QString& item : items) {
    const QString value = ApplicationValue(application, item);
    if (value.isEmpty() || personal.contains(item) || (ofIntern && item == "BEH")) continue;
    // UOBOR is padded with 25 spaces, so its value begins at the 31st character like the others.
    lines << PadOrCut("U" + item, 30) + value;
  }
  return lines;
}
