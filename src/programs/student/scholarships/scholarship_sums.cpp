// The commands of the menu "Stipendia" that work on all listed studies at once: sums for reports, the flags of payout
// and bank, and the check of limits.
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/text_file_output.h"
#include "common/text/text_functions.h"
#include "domain/fees/money.h"
#include "domain/rules/study_values_at_date.h"
#include "programs/student/scholarships/current_scholarship_month.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_commands.h"
#include "shell/icon_message_windows.h"
#include "shell/rights.h"

// The loops run from 1 to this number and build the column names from it, so STUDIUM must have a
// column SSTIPn for each. A type whose SLOUPEC lies outside this range enters no sum and is named
// in the closing message instead.
static constexpr int kSumColumns = 10;
// A closed month lies in the first table until it is archived, with its additions in the second.
static const QString kBothTables =
    "(select SIDENT, TYPSTIP, CASTKA, VYPLATIT, ROKMES from STIP"
    " union all select SIDENT, TYPSTIP, CASTKA, VYPLATIT, ROKMES from STIPARCH)";

// Both commands that write flags call this first, before they read or ask anything. The sums and
// the check of limits do not call it.
static void RequireRightToWrite() {
  if (CurrentRights.akStipendia != 1) RefuseCommand("Nemáte právo měnit stipendia.");
}

// ---- sums into the columns SSTIP1 to SSTIP10

// Whoever is granted a new type, which may have no column yet, would be missing in the outputs.
static QString NameTypesWithoutColumn(const QString& months, const QString& table) {
  QStringList types;
  // Grouping is by the type's code, so the name has to come through max(). A type that is missing
  // in the code list, or has an empty SLOUPEC, counts as column 0 and is therefore reported.
  // Scholarships that are not to be paid are left out, as they are in the sums.
  for (Dataset& row : Rows("select nvl(max(t.NAZEV), p.TYPSTIP) TYP, sum(p.CASTKA) SOUCET from " + table +
                               " p left join TSTIP t on t.KOD = p.TYPSTIP where p.SIDENT in (" + ListedStudiesSql() +
                               R"() and nvl(p.VYPLATIT, 'A') <> 'N' and p.ROKMES like :MONTHS
                                    and nvl(t.SLOUPEC, 0) not between 1 and :COLUMNS
                              group by p.TYPSTIP order by 1)",
                           { { "MONTHS", months }, { "COLUMNS", kSumColumns } }))
    types << row["TYP"].Text() + " (" + MoneyText(row["SOUCET"].AsMoney()) + " Kč)";
  // The text starts with its own line break, so the caller can append it to the message whether or
  // not there is anything to report.
  return types.isEmpty() ? QString()
                         : "\r\nV součtech chybí typy, které nemají v číselníku sloupec součtu: " + types.join(", ");
}

// Who has left the list since, perhaps with his study, keeps the sum of another month and would be paid by it again.
static QString NameFormerSums(const QString& months, const QString& table, const QString& filled) {
  // Counted are studies of the faculty that have some sum, are not listed and have no scholarship
  // in the summed months. The test for null inside the last subquery matters: a single null in a
  // "not in" list would make the condition match no study, and the count would be 0.
  const int others =
      Value("select count(*) from STUDIUM where SFAK = :FACULTY and (" + filled + ") and SIDENT not in (" +
                ListedStudiesSql() + ") and SIDENT not in (select SIDENT from " + table +
                " where ROKMES like :MONTHS and SIDENT is not null)",
            { { "FACULTY", CurrentFaculty }, { "MONTHS", months } })
          .toInt();
  return others ? QString("\r\nPozor, součty z jiného období zůstaly u studií mimo seznam: %1").arg(others) : QString();
}

static QString SumColumn(int number) { return "SSTIP" + QString::number(number); }

// What belongs into the column.
static QString SumOf(int number, const QString& table) {
  // The subquery refers to the STUDIUM row of the statement around it, so it fits only where that
  // table stands under its own name and :MONTHS is bound. Without a matching payment the sum is
  // null, not 0, which is how an old sum gets cleared. The pattern 202405 matches that month
  // alone, 2024__ all months of the year.
  return QString(R"((select sum(p.CASTKA) from %1 p join TSTIP t on t.KOD = p.TYPSTIP
                      where p.SIDENT = STUDIUM.SIDENT and t.SLOUPEC = %2
                        and nvl(p.VYPLATIT, 'A') <> 'N' and p.ROKMES like :MONTHS))")
      .arg(table)
      .arg(number);
}

// A colleague may be about to print or to send what he has summed for the payout.
static QString NamePreparedOutputs() {
  // A study counts as prepared when at least one of its columns is filled and all ten equal what
  // the current month would give now. One differing column is enough to leave it out.
  const QString month = GetCurrentScholarshipMonth();
  QStringList filled, same;
  for (int number = 1; number <= kSumColumns; ++number) {
    filled << SumColumn(number) + " is not null";
    // An empty column and a month without payment must count as equal. Without nvl the comparison
    // with null would fail and drop nearly every study, since few fill all ten columns.
    same << "nvl(" + SumColumn(number) + ", 0) = nvl(" + SumOf(number, "STIP") + ", 0)";
  }
  const int prepared = Value("select count(*) from STUDIUM where SIDENT in (" + ListedStudiesSql() + ") and (" +
                                 filled.join(" or ") + ") and " + same.join(" and "),
                             { { "MONTHS", month } })
                           .toInt();
  return prepared ? QString(
                        "\r\nPřepíšou se součty připravené pro výstupy za měsíc %1 (studií: %2)."
                        " Před výstupem je připravte znovu.")
                        .arg(MonthText(month))
                        .arg(prepared)
                  : QString();
}

// The months are a pattern. Studies without an old sum and without a payment are not written.
static void SumScholarships(const QString& months, const QString& table = kBothTables) {
  // All ten columns are set by one statement, so a study cannot end up with some columns of the
  // old period and some of the new one. The texts for the closing message are collected before the
  // update runs.
  QStringList sums, filled, columns;
  for (int number = 1; number <= kSumColumns; ++number) {
    columns << SumColumn(number);
    filled << columns.last() + " is not null";
    sums << columns.last() + " = " + SumOf(number, table);
  }
  // A listed study is written if it has an old sum or a scholarship in the months. One with 2000
  // in SSTIP3 and nothing in the new months gets SSTIP3 emptied. One with neither stays untouched
  // and is not counted.
  const QString sql = "update STUDIUM set " + sums.join(", ") + " where SIDENT in (" + ListedStudiesSql() + ") and (" +
                      filled.join(" or ") + " or SIDENT in (select SIDENT from " + table +
                      " where ROKMES like :MONTHS))";
  // Of the list as it is now.
  const QString left = NameTypesWithoutColumn(months, table) + NameFormerSums(months, table, filled.join(" or "));
  int studies = 0;
  // The number of written studies comes out of the lambda through the captured variable and is
  // read for the message below.
  ShowWaitAndRun("Sčítání stipendií.", [&] {
    studies = Change(sql, { { "MONTHS", months } }, "Chyba při sčítání stipendií");
  });
  RefreshIfListed(columns);
  ShowMsg("Součty stipendií byly přepočteny. Počet studií: " + QString::number(studies) + left);
}

static bool Agrees(const QString& text, const QString& period) {
  return AskYesNo(text.trimmed() + "\r\n" + period + "\r\nSouhlasíte", true);
}

// What the archive holds of a month that was opened again has been paid.
static void SumCurrentMonth() {
  // The month serves as a pattern without wildcards. This is the only sum that passes STIP as its
  // table, the other two take the default and read the archive as well.
  const QString month = RequireScholarshipMonth();
  if (Agrees("Budou se sčítat aktuální stipendia do hlavní tabulky. ", "Měsíc: " + MonthText(month)))
    SumScholarships(month, "STIP");
}

static void SumArchivedMonth() {
  ListChoice months{ .Title = "Měsíc z archivu" };
  // The union is given the name STIP so that the condition kMonthStillOpen, used elsewhere on that
  // table, fits here too. Negated, it leaves the closed months. Those not yet moved to the archive
  // are offered as well, because both tables are read.
  for (Dataset& row : Rows("select distinct ROKMES from " + kBothTables + " STIP where SIDENT in (" +
                           ListedStudiesSql() + ") and not " + kMonthStillOpen + " order by ROKMES desc"))
    months.Items << MonthText(row["ROKMES"].Text());
  if (months.Items.isEmpty()) RefuseCommand("Vybraná studia nemají v archivu žádné stipendium.");
  // An index outside the list yields an empty text, and then nothing is asked or summed.
  QString month = months.Items.value(ChooseFromList(months).Index);
  // The list holds months in their displayed form, but ROKMES has no slash. It is taken out only
  // when the sum starts, so 2024/05 is shown in the question and 202405 is searched for.
  if (!month.isEmpty() &&
      Agrees("Budou se sčítat stipendia z archivu do hlavní tabulky.", "Měsíc: " + month + NamePreparedOutputs()))
    SumScholarships(month.remove('/'));
}

static void SumCalendarYear() {
  // The year is that of the current scholarship month, not of today. From 202405 comes 2024 and
  // the pattern 2024__, where each underscore stands for one character. Months of that year after
  // the current one are summed too if something is granted in them.
  const QString year = RequireScholarshipMonth().left(4);
  if (Agrees("Budou se sčítat aktuální a archivovaná stipendia do hlavní tabulky.",
             "Kalendářní rok: " + year + NamePreparedOutputs()))
    SumScholarships(year + "__");
}

// ---- flags

static void UpdateScholarshipPayout() {
  // The work goes in three steps: read the scholarships whose flag differs from their type, ask
  // with the numbers and some names, then write only those rows that are still as they were read.
  RequireRightToWrite();
  // Among them are those whose payout the office has stopped, or allowed, one by one. They were changed last.
  QVariantList ids, formerPayouts, payouts;
  // It holds only names for the question. What is written comes from the three lists above, which
  // get one entry each per row and must stay equally long.
  std::map<QString, QStringList> names;  // by the new payout
  // An empty flag is compared as '-', so it differs from any flag of the type and gets filled in.
  // A type whose own flag is empty changes nothing, since a comparison with null is not true. The
  // latest changed come first, so the shortened list of names starts with them.
  for (Dataset& row :
       Rows("select STIPID, STIP.VYPLATIT FORMER, t.VYPLATIT PAYOUT, OPRIJMENI || ' ' || OJMENO JMENO"
            " from STIP join TSTIP t on t.KOD = TYPSTIP"
            " left join OSOBA on OIDENT = (select SOIDENT from STUDIUM where STUDIUM.SIDENT = STIP.SIDENT)"
            " where nvl(STIP.VYPLATIT, '-') <> t.VYPLATIT and SIDENT in (" +
            ListedStudiesSql() + ") and " + kMonthStillOpen + " order by STIP.KDY desc nulls last, JMENO")) {
    const QString former = row["FORMER"].Text(), payout = row["PAYOUT"].Text();
    ids << row["STIPID"].Value();
    formerPayouts << former;
    payouts << payout;
    // A row that goes from empty to "A" is written but not named, because it is paid before and
    // after. The final count can therefore be higher than the two numbers in the question
    // together.
    if (DefaultIfEmpty(former, "A") != payout) names[payout] << row["JMENO"].Text();  // an empty one is paid
  }
  const auto name = [&](const QString& payout) {
    constexpr int kNamed = 10;
    QStringList few = names[payout];
    // The count is taken before the list is shortened. For 12 names the text is "12", then the
    // first ten and an ellipsis in brackets, and for none it is just "0".
    const QString count = QString::number(few.size());
    if (few.size() > kNamed) few = few.first(kNamed) << "…";
    return few.isEmpty() ? count : count + " (" + few.join(", ") + ")";
  };
  const QString question =
      "Aktualizace vyplácení stipendií podle číselníku typů stipendií\r\nNově se vyplatí: %1\r\nNově se nevyplatí: "
      "%2\r\nSouhlasíte";
  if (!AskYesNo(question.arg(name("A"), name("N")), true)) return;
  // A payout that a colleague has stopped while the question stood stays stopped.
  const int changed = Change(
      "update STIP set VYPLATIT = :PAYOUT, KDO = :WHO, KDY = sysdate where STIPID = :ID"
      " and nvl(VYPLATIT, '-') = nvl(:FORMER, '-') and " +
          kMonthStillOpen,
      { { "PAYOUT", payouts }, { "WHO", CurrentLogin }, { "ID", ids }, { "FORMER", formerPayouts } },
      "Aktualizace vyplácení.");
  // A row that was read but not written had its flag changed, was deleted or had its month closed
  // in the meantime. With 12 read and 11 written, 1 is reported.
  const int left = int(ids.size()) - changed;
  ShowMsg("Počet změněných stipendií: " + QString::number(changed) +
          (left ? QString("\r\nMezitím je změnil jiný uživatel, a zůstala tak: %1").arg(left) : QString()));
}

// Whatever the answer is, nobody is paid through the bank without an account.
static void UpdateScholarshipBankFlag() {
  RequireRightToWrite();
  const bool forAll =
      AskYesNo("Chcete nastavit příznak \"Výplata bankou\" u všech stipendií, kde je vyplněn účet v bance", true);
  // The text in account completes the condition on OUCET. Rows that already have the flag are
  // skipped, so the count and the marks of who and when cover real changes only. An empty flag
  // counts as different from both.
  const auto set = [](const QString& flag, const QString& account) {
    return Change(
        "update STIP set BANKA = :FLAG, KDO = :WHO, KDY = sysdate where nvl(BANKA, '-') <> :FLAG"
        " and SIDENT in (select SIDENT from STUDIUM join OSOBA on OIDENT = SOIDENT where OUCET " +
            account + ") and SIDENT in (" + ListedStudiesSql() + ") and " + kMonthStillOpen,
        { { "FLAG", flag }, { "WHO", CurrentLogin } }, "Chyba při aktualizaci položky Banka u přiznaných stipendií");
  };
  // Commit comes after both updates, so an error in the second one does not leave the first
  // committed alone.
  DbTransaction together;
  // The two updates touch different people, those without an account and those with one. No row is
  // counted twice in the sum.
  int changed = set("N", "is null");
  if (forAll) changed += set("A", "is not null");
  together.Commit();
  ShowMsg("Počet změněných stipendií: " + QString::number(changed));
}

// ---- limits

// Limits hold for a person, over all his studies.
static QHash<int, QStringList> ExceededLimitsByPerson(const QString& year) {
  // All studies are read, not only the listed ones, because a person's other study may use up the
  // limit. Types without a group in TSTIPNAD have no limit, nor have groups whose maximum is empty
  // or negative. Rounding to two places keeps tiny fractions from counting as an excess: 15000.00
  // against a limit of 15000 passes, 15000.01 does not.
  const QString sql = R"(
    select s.SOIDENT, n.KOD, n.MAXSTIP, sum(p.CASTKA) SOUCET
      from %1 p
      join STUDIUM s on s.SIDENT = p.SIDENT
      join TSTIP t on t.KOD = p.TYPSTIP
      join TSTIPNAD n on n.KOD = t.STIPX
     where nvl(p.VYPLATIT, 'A') <> 'N' and p.ROKMES like :MONTHS and n.MAXSTIP >= 0
     group by s.SOIDENT, n.KOD, n.MAXSTIP
    having round(sum(p.CASTKA), 2) > n.MAXSTIP
     order by n.KOD)";
  QHash<int, QStringList> findings;
  // The rows come one per person and group, so somebody who exceeds two groups gets two lines
  // under the same key.
  for (Dataset& row : Rows(sql.arg(kBothTables), { { "MONTHS", year + "__" } },
                           "Nepodařilo se načíst limity stipendií, výpočet bude ukončen.")) {
    findings[row["SOIDENT"].AsInt()] << "  skupina stipendií " + row["KOD"].Text() + ": " +
                                            MoneyText(row["SOUCET"].AsMoney()) + " Kč, limit " +
                                            MoneyText(row["MAXSTIP"].AsMoney()) + " Kč (příliš vysoké)";
  }
  return findings;
}

static void CheckLimitsAndConditions(TFStudent& f) {
  // Limits and granted scholarships are each read once for everybody and then looked up per listed
  // study. What does run per row is the test of activity, for those with a scholarship, and the
  // reading of the birth number, for those with a finding.
  const QString current = RequireScholarshipMonth();
  const QString year = current.left(4);
  // From 202405 this leaves "05". As text it keeps its zero in the finding, as a number it becomes
  // 5 for the test of activity.
  const QString month = current.mid(4);
  const QHash<int, QStringList> exceeded = ExceededLimitsByPerson(year);
  QSet<int> granted;
  // Only what is to be paid from the current month on counts, so a study with older scholarships
  // alone is not tested for activity.
  for (Dataset& row : Rows("select distinct SIDENT from STIP where nvl(VYPLATIT, 'A') <> 'N' and ROKMES >= :MONTH",
                           { { "MONTH", current } }))
    granted << row["SIDENT"].AsInt();

  QStringList protocol;
  Dataset& list = f.QStudVyber;
  for (int row = 0; row < list.Count(); ++row) {
    const Dataset::RowScope scope(list, row);
    const int study = list["SIDENT"].AsInt();
    // The limits were found per person, so they appear under each of his studies that is listed.
    QStringList findings = exceeded.value(list["SOIDENT"].AsInt());
    if (granted.contains(study) && !WasStudyActiveInMonth(study, month.toInt(), year.toInt())) {
      findings
          << QString("  studium (ID %1) neumožňuje vypsat stipendium, v daném měsíci a roce (%2/%3) student nestudoval")
                 .arg(study)
                 .arg(month, year);
    }
    if (findings.isEmpty()) continue;
    const QString birthNumber =
        Value("select ORODC from OSOBA where OIDENT = :ID", { { "ID", list["SOIDENT"].AsInt() } }).toString();
    // Without the right to read the field the line keeps its label "RC:" but no number follows it.
    const QString shown = f.MayRead("SRODC") ? birthNumber : QString();
    // The empty entry separates one study from the next in the text file. Diacritics are removed
    // from the heading line only, the findings keep theirs.
    protocol << "" << RemoveDiacritics(list["SPRIJMENI"].Text() + " " + list["SJMENO"].Text() + ", RC: " + shown)
             << findings;
  }
  if (protocol.isEmpty()) {
    ShowMsg("Vše se zdá být v pořádku...");
  } else {
    SaveListToTextFile(protocol, { .Kind = 1, .Cut250 = true });
  }
}

// Only the check reads the main window's list, so its handler alone captures the window. The
// others get the listed studies through ListedStudiesSql when they run.
static const StudentCommands commands([](TFStudent& f) {
  f.MStipSoucty.OnClick = [](TComponent*) { SumCurrentMonth(); };
  f.MStipSouctyArch.OnClick = [](TComponent*) { SumArchivedMonth(); };
  f.MStipSouctyLim.OnClick = [](TComponent*) { SumCalendarYear(); };
  f.MStipAktual.OnClick = [](TComponent*) { UpdateScholarshipPayout(); };
  f.MStipAktualB.OnClick = [](TComponent*) { UpdateScholarshipBankFlag(); };
  f.MStipKontr.OnClick = [&f](TComponent*) { CheckLimitsAndConditions(f); };
});
