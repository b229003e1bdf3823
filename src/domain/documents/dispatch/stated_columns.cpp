/*
 * Finds out whether a letter still says what the records say. StatedByType lists, for types of
 * letters, a table, an SQL condition and the reason to show. WhyStatedOtherwise goes through the
 * entries for one type, and HasChanged puts the condition of each into a query on the delivery
 * row. The conditions share the aliases of that query: d is the delivery row, r the record as it
 * is now, and j the same record as the journal had it when the delivery row was made.
 */
#include "domain/documents/dispatch/stated_columns.h"

#include "common/program_kind.h"
#include "common/sql/statements.h"
#include "domain/applicants/exam_terms.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/delivery/ended_study.h"
#include "domain/fees/fee_letters.h"
#include "domain/letters/invitations/invitation.h"

// Builds a condition that is true when at least one column had a value at the time of the letter
// and has another now. decode treats two nulls as equal and a null as different from a value,
// which a plain <> would not. So 5 that became 7 or null counts, while null that became 5 does
// not, as the letter could not state it. The list must not be empty, or the brackets would hold
// nothing.
QString Moved(const QStringList& columns) {
  QStringList conditions;
  for (const QString& column : columns)
    conditions << QString("j.%1 is not null and decode(j.%1, r.%1, 0, 1) = 1").arg(column);
  return "(" + conditions.join(" or ") + ")";
}

// Needs both a change of the study since the letter and a fee that meets the condition now, so a
// study that was already in this state when the letter was made raises nothing. Joining the three
// columns compares them at once, and a null among them counts as an empty text. The fee is found
// through the delivery row, so the condition works with STUDIUM as the table.
QString HasStoppedBeforeFee() {
  return "decode(j.SSTAV || j.SDSTAV || j.SDOSTAV, r.SSTAV || r.SDSTAV || r.SDOSTAV, 0, 1) = 1"
         " and exists (select 1 from POPLATKY p where p.ID = d.POPLATEKID and " +
         kStoppedBeforeFee + ")";
}

QString EnrolmentMoved() { return Moved({ "UDAT5", "UMIS5", "UBUD5" }); }

// With three parts the columns are UZK1, UZK2 and UZK3. Points entered for the first time after
// the letter are no change, as Moved skips columns that were empty.
QString PointsMoved() {
  QStringList parts;
  for (int part = 1; part <= kExamParts; ++part) parts << "UZK" + QString::number(part);
  return Moved(parts);
}

// In SQL || binds tighter than the comparisons, so each side compares a pair of flags: "NA" then
// and "AA" now is true, "AA" both times is not. Without nvl two empty flags would join to null,
// and the comparison with 'AA' would not be true.
static const QString kDocumentsCame =
    "nvl(j.UVZDELANI, 'N') || nvl(j.UPODKLADY, 'N') <> 'AA' and r.UVZDELANI || r.UPODKLADY = 'AA'";

// The result must be one of these codes now, whatever it was when the letter was made; only the
// two flags are compared with the earlier state.
QString MissingDocumentsCame() { return "r.UVPR in ('10', '40', '50', '71', '79', '89') and " + kDocumentsCame; }

// A certificate counts for a part of the examination, to which he need not come any more.
static QString PartRecognised() {
  // Counts only while the letter has not left. An empty flag in the journal is read as N, so one
  // that went from null to A is found too.
  QStringList conditions;
  for (int part = 1; part <= kExamParts; ++part)
    conditions << QString("nvl(j.UZK%1UZN, 'N') <> 'A' and r.UZK%1UZN = 'A'").arg(part);
  return "d.DATUMODESLANI is null and (" + conditions.join(" or ") + ")";
}

// A decision that admits names of these what its faculty wants to be named.
static QString DoctoralDetailChanged() {
  // Covers an undispatched letter in a doctoral application that either has KLADNEROZH set to A or
  // is of a type other than ROZH with one of the two later results in favour.
  QStringList conditions;
  // Each pair joins a switch in PARAMS with the column it governs. A changed UUCIT matters only if
  // PAUCHPGSUCIT is A in the row for the faculty of the application.
  for (const auto& [named, column] :
       { std::pair("PAUCHPGSUCIT", "UUCIT"), std::pair("PAUCHPGSUSTAV", "UUSTAV"), std::pair("PAUCHPGSDIPL", "UDIPL") })
    conditions << QString("%1 = 'A' and %2").arg(named, Moved({ column }));
  return "r.UDRUH = 'D' and d.DATUMODESLANI is null and (d.KLADNEROZH = 'A'"
         " or d.TYPSOUBORU <> 'ROZH' and (r.UVPRDOPLNOVACI = 'A' or r.UVPRPREZKUM like 'D%'))"
         " and exists (select 1 from PARAMS where PATAG = r.UFAK and (" +
         conditions.join(" or ") + "))";
}

// The order of entries matters: the first one that applies supplies the reason, and a type may
// stand in several. The table of an entry decides what r and j are, so its condition may use only
// columns of that table, of d, or of its own subqueries. HasChanged appends the condition after an
// "and", so one that has "or" at its top level must bring its own brackets.
static const std::vector<StatedColumns>& StatedByType() {
  // All of these share one reason. A second date that was filled in only after the invitation does
  // not count, since it was empty in the journal.
  static const QStringList terms{ "UPDAT1",     "UPMIS1",     "UPBUD1",     "UPDAT2",     "UPMIS2",
                                  "UPBUD2",     "UUDAT1",     "UUMIS1",     "UUBUD1",     "UUDAT2",
                                  "UUMIS2",     "UUBUD2",     "UDAT5",      "UMIS5",      "UBUD5",
                                  "UPOZNDIST1", "UPOZNDIST2", "UPOZNDIST3", "UPOZNDIST4", "UPOZNDIST5" };
  // Types compare the same record differently. If 400 is paid on a fee of 1000, what remains falls
  // from 1000 to 600, which outdates VYZVP1 and VYZVP2, while ROZP compares ACASTKA alone and
  // still holds. For ROZH a change of UVPR from 90 to 91 is let through, but one from 90 to 10 is
  // not. For VYZVYZ and VYZVYP a new SDZAPIS must lie more than six months after the old one;
  // where there was none, the nvl makes any date count.
  static const std::vector<StatedColumns> all = {
    { { "SDELZS" }, "STUDIUM", Moved({ "SDSTAV" }), "den zanechání studia se od té doby změnil" },
    { kExaminationInvitations, "PRIHLASKA", Moved(terms), "termín přijímací zkoušky se od té doby změnil" },
    { kExaminationInvitations, "PRIHLASKA", PartRecognised(), "část přijímací zkoušky mu byla uznána" },
    { kExaminationInvitations + QStringList{ "VYZVOV", "VYZVPR", "SMLOUVA" }, "PRIHLASKA",
      "nvl(j.UZASTAVENEPRIJRIZ, 'N') <> 'A' and r.UZASTAVENEPRIJRIZ = 'A'", "přijímací řízení bylo zastaveno" },
    { { "USNENP", "USNEPP", "USNEZP", "USNEZR", "VYZVOV", "VYZVPR" },
      "PRIHLASKA",
      "exists (select 1 from DORUCOVANI s where s.UIDENT = r.UIDENT and s.TYPSOUBORU = 'ROZH'"
      " and s.DATUMODESLANI >= trunc(d.KDY) and " +
          NotCancelled("s") + ")",
      "rozhodnutí děkana už bylo odesláno" },
    { { "VYZVPR" }, "PRIHLASKA", kDocumentsCame, "podklady už byly dodány" },
    { { "USNENP", "USNEPP", "USNEZP", "USNEZR" },
      "PRIHLASKA",
      "j.UZASTAVENEPRIJRIZ = 'A' and nvl(r.UZASTAVENEPRIJRIZ, 'N') <> 'A'",
      "přijímací řízení už není zastaveno" },
    { { "USNENP" },
      "PRIHLASKA",
      "decode(j.UPLATBA, r.UPLATBA, 0, 1) = 1"
      " and r.UPLATBA in (select KOD from ZPUSOBPLATBY where ZAPLACENO = 'A')",
      "přihláška už je zaplacená" },
    // An absence is written only behind the letter that says it.
    { { "ROZH" },
      "PRIHLASKA",
      "(decode(j.UVPR, r.UVPR, 0, 1) = 1 and not (j.UVPR = '90' and r.UVPR = '91') or " + Moved({ "UZK" }) + ")",
      "výsledek přijímacího řízení nebo body se od té doby změnily" },
    { { "ROZH" },
      "PRIHLASKA",
      "d.DATUMODESLANI is null and " + Moved({ "UDUVODNELZEPR" }),
      "důvod nepřijetí se od té doby změnil" },
    { { "ROZH" },
      "PRIHLASKA",
      "exists (select 1 from DORUCOVANI s where s.UIDENT = r.UIDENT and s.TYPSOUBORU in ('ROZHD', 'ROZH2')"
      " and s.DATUMODESLANI is not null and " +
          NotCancelled("s") + ")",
      "pozdější rozhodnutí, které ho mění, už bylo odesláno" },
    { { "ROZH", "ROZHD", "ROZH2" },
      "PRIHLASKA",
      DoctoralDetailChanged(),
      "školitel, školicí pracoviště nebo téma se od té doby změnily" },
    { { "ROZHD" },
      "PRIHLASKA",
      "j.UVPRDOPLNOVACI <> 'X' and decode(j.UVPRDOPLNOVACI, r.UVPRDOPLNOVACI, 0, 1) = 1",
      "výsledek doplňovacího řízení se od té doby změnil" },
    { { "ROZH2" },
      "PRIHLASKA",
      "j.UVPRPREZKUM <> 'X' and decode(j.UVPRPREZKUM, r.UVPRPREZKUM, 0, 1) = 1",
      "výsledek odvolání se od té doby změnil" },
    { kEnrolmentInvitations, "PRIHLASKA", "nvl(j.UPRIJAT, 'N') <> 'A' and r.UPRIJAT = 'A'",
      "uchazeč už chybějící podklady dodal" },
    { kEnrolmentInvitations, "PRIHLASKA", EnrolmentMoved(), "termín zápisu se od té doby změnil" },
    { { "SMLOUVA" },
      "PRIHLASKA",
      Moved({ "UDROZH", "UDVPRDOPLNOVACI", "UDVPRPREZKUM" }),
      "datum rozhodnutí, které uvádí, se od té doby změnilo" },
    { { "USNENP", "USNEPP", "USNEZP", "USNEZR", "VYZVOV", "VYZVPR", "VYZVOPR" },
      "PRIHLASKA",
      Moved({ "UDPRIHL" }),
      "den podání přihlášky se od té doby změnil" },
    { { "ROZHOD", "USNEZPO", "SDELPNR" },
      "PRIHLASKA",
      Moved({ "UDROZH" }),
      "datum napadeného rozhodnutí se od té doby změnilo" },
    { { "ROZHOD" },  // it may uphold a refusal for too few of them
      "PRIHLASKA",
      "d.KLADNEROZH = 'N' and " + PointsMoved(),
      "body z přijímací zkoušky se od té doby změnily" },
    { { "ROZHOD" },
      "PRIHLASKA",
      "d.KLADNEROZH = 'N' and " + MissingDocumentsCame(),
      "uchazeč už chybějící podklady dodal" },
    { { "PREK01", "ROZP" }, "STUDIUM", Moved({ "SDSTUPR" }), "začátek studia se od té doby změnil" },
    { { "POZVPROM" }, "STUDIUM", Moved({ "SDDIPL" }), "termín promoce se od té doby změnil" },
    { { "POZVPROM" },  // one at the same hour may be in another hall
      "STUDIUM",
      "d.DATUMODESLANI is null and " + Moved({ "SIDDIPL" }),
      "termín promoce se od té doby změnil" },
    { { "POZVPROM" },
      "STUDIUM",
      "(j.SSTAV = 'A' and r.SSTAV <> 'A' or nvl(j.SDIPLNE, 'N') <> 'A' and r.SDIPLNE = 'A')",
      "student neabsolvoval, nebo se promoce nezúčastní" },
    { { "ROZS12", "ROZS12Z", "ROZSPHD", "ROZSPHDZ" },
      "STUDIUM",
      "(nvl(j.SSTAV, '-') not in ('A', 'Z') and r.SSTAV in ('A', 'Z')"
      " and exists (select 1 from DP_ROZHODNUTI x where x.ID_ROZHODNUTI = d.ID and x.OBDOBIOD > to_char(r.SDSTAV, 'YYYYMM')))",
      "studium skončilo dřív, než rozhodnutí začíná platit" },
    { { "ROZS04" },  // it may also be made for one who never had the claim
      "STUDIUM",
      "d.DATUMODESLANI is null and nvl(j.SSTIP, 'N') <> 'N' and nvl(r.SSTIP, 'N') = 'N'",
      "student už nemá nárok na prospěchové stipendium" },
    { { "ROZUKS" }, "STUDIUM", "j.SSTAV = 'Z' and r.SSTAV <> 'Z'", "ukončení studia bylo vráceno" },
    { { "ROZUKS" },
      "STUDIUM",
      "nvl(j.SSTAV, '-') <> 'Z' and r.SSTAV = 'Z' and r.SZSTAV = '" + kLeftByDeclaration + "'",
      "student mezitím studium zanechal" },
    { { "ROZUKS" },
      "STUDIUM",
      "exists (select 1 from STUD2VYZVA v join DORUCOVANI n on n.ID = v.SVIDDORUCSTORNO"
      " where v.SVSIDENT = r.SIDENT and v.SVKOD = 'VYZVY' and v.SVSTAV = 'S' and n.KDY >= d.KDY)"
      " and not exists (select 1 from DORUCOVANI c where c.SIDENT = r.SIDENT and c.TYPSOUBORU = 'VYZVY'"
      " and c.DATUMODESLANI >= add_months(d.KDY, -12) and " +
          NotCancelled("c") + ")",
      "výzva v řízení o ukončení studia byla stornována" },
    { { "ROZPOP" },
      "STUDIUM",
      "d.KLADNEROZH = 'A' and nvl(j.SSTAV, '-') not in ('A', 'P', 'Z') and r.SSTAV in ('A', 'Z')",
      "studium mezitím skončilo" },
    // By the rectorate, and the faculty has cancelled the answer that the refusal upholds.
    { { "ROZPOP", "ROZOPR", "ROZPUP", "ROZSP", "ROZUP" },
      "STUDIUM",
      "d.REKTORATNI = 'A' and d.KLADNEROZH = 'N'"
      " and exists (select 1 from DORUCOVANI o join DORUCOVANI n on n.SIDENT = o.SIDENT and n.POZNAMKA = to_char(o.ID)"
      " where o.ID_SPREZKUMY = d.ID_SPREZKUMY and nvl(o.REKTORATNI, 'N') <> 'A' and n.TYPSOUBORU = 'STORNO'"
      " and n.KDY >= d.KDY)"
      " and not exists (select 1 from DORUCOVANI o where o.ID_SPREZKUMY = d.ID_SPREZKUMY"
      " and nvl(o.REKTORATNI, 'N') <> 'A' and o.DATUMODESLANI is not null and " +
          NotCancelled("o") + ")",
      "fakulta stornovala rozhodnutí, proti kterému se student odvolal" },
    { { "PRODLVIZ" },
      "STUDIUM",
      "decode(j.SSTAV, r.SSTAV, 0, 1) = 1 and r.SSTAV in ('A', 'P', 'Z')",
      "student už nestuduje" },
    { { "VYZVYZ", "VYZVYP" },  // the advance puts the new enrolment in the place of last year's
      "STUDIUM",
      "(r.SDZAPIS > nvl(add_months(j.SDZAPIS, 6), r.SDZAPIS - 1) or j.SDZAPIS2 is null and r.SDZAPIS2 is not null"
      " or j.SDNZAPIS is null and r.SDNZAPIS is not null or decode(j.SSTAV, r.SSTAV, 0, 1) = 1)",
      "student se mezitím zapsal, nebo se změnil stav jeho studia" },
    { { "VYZVYZ", "VYZVYP" },
      "STUDIUM",
      "(nvl(j.SNSTAV, '-') <> 'P' and r.SNSTAV = 'P' or r.SSTAV = 'P' and r.SDOSTAV > j.SDOSTAV)",
      "studium bude přerušené" },
    { { "VYZVP1", "VYZVP2" },
      "POPLATKY",
      "(decode(j.ACASTKA - nvl(j.UHRAZENO, 0), r.ACASTKA - nvl(r.UHRAZENO, 0), 0, 1) = 1"
      " or j.STAV = 'S' and nvl(r.STAV, '-') <> 'S'"
      " or nvl(j.MINDSPLATNOSTI_NEUHRSPLAT, j.ASPLATNOST) <> nvl(r.MINDSPLATNOSTI_NEUHRSPLAT, r.ASPLATNOST) or " +
          Moved({ "MENA", "VARS", "SPECSYMB", "ASPLATNOST", "SP1SPLATNOSTR", "MINDSPLATNOSTI_NEUHRSPLAT", "ROK",
                  "PLATNOSTOD", "PLATNOSTDO", "CISJED", "ROZHODNUTI" }) +
          ")",
      "poplatek se od té doby změnil, byl uhrazen nebo zrušen" },
    { { "VYZVP1", "VYZVP2" },
      "POPLATKY",
      "exists (select 1 from DORUCOVANI z join DORUCOVANI n on n.SIDENT = z.SIDENT and n.POZNAMKA = to_char(z.ID)"
      " where z.POPLATEKID = r.ID and z.TYPSOUBORU = 'ROZP' and n.TYPSOUBORU = 'STORNO' and n.KDY >= d.KDY and not " +
          NotCancelled("z") + ")",
      "rozhodnutí o poplatku bylo stornováno" },
    { { "VYZVP1", "VYZVP2", "ROZP" },
      "STUDIUM",
      HasStoppedBeforeFee(),
      "studium skončilo dřív, než se student na období poplatku zapsal, nebo je po celé toto období přerušené" },
    { { "VYZVP2" },  // it says that his study will be suspended
      "STUDIUM",
      "nvl(j.SSTAV, '-') not in ('A', 'Z') and r.SSTAV in ('A', 'Z')",
      "studium mezitím skončilo" },
    { { "ROZP" },
      "STUDIUM",
      "decode(j.SSTAV || j.SDSTAV, r.SSTAV || r.SDSTAV, 0, 1) = 1 and r.SSTAV in ('A', 'Z')"
      " and exists (select 1 from POPLATKY p where p.ID = d.POPLATEKID and p.ROZHODNUTI > r.SDSTAV)",
      "studium skončilo dřív, než se o poplatku rozhodlo" },
    // The decision assesses the fee, whether it has been paid or not.
    { { "ROZP" },
      "POPLATKY",
      "(decode(j.ACASTKA, r.ACASTKA, 0, 1) = 1 or r.STAV in ('N', 'O', 'V', 'X')"
      " or r.STAV = 'F' and r.SP1STAV = 'X' and nvl(j.SP1STAV, '-') <> 'X' or " +  // will not be collected
          Moved({ "MENA", "VARS", "SPECSYMB", "ROK", "ROKPOPCENY", "ROZHODNUTI" }) +
          ")",
      "poplatek se od té doby změnil nebo byl zrušen" },
  };
  // Built on the first call and kept, so the references stay valid. Nothing about a particular
  // letter may go into its texts; the row comes in through :ID.
  return all;
}

// Serves the join to the journal as well as the one to the delivery row. A table used in
// StatedByType must be listed here, because an unknown one yields an empty name and a broken
// query.
static QString KeyOf(const QString& table) {
  static const QHash<QString, QString> keys{
    { "PRIHLASKA", "UIDENT" }, { "STUDIUM", "SIDENT" }, { "OSOBA", "OIDENT" }, { "POPLATKY", "ID" }
  };
  return keys[table];
}

// A letter of the student program about an application names the study that came from it.
static QString RecordOf(const StatedColumns& stated) {
  if (stated.Table == "PRIHLASKA" && WorksOnStudies()) return "r.USIDENT = d.SIDENT";
  const QString key = KeyOf(stated.Table);
  // Gives "r.UIDENT = d.UIDENT" for an application and "r.ID = d.POPLATEKID" for a fee, the one
  // table whose key has another name in the delivery row.
  return "r." + key + " = d." + (stated.Table == "POPLATKY" ? "POPLATEKID" : key);
}

// True when the query finds a row. Without a journal version for the time of the letter the joins
// find none and the answer is false, even for a condition that does not mention j.
bool HasChanged(const StatedColumns& stated, int deliveryId) {
  // The version in force at d.KDY began at that time or before, and its successor, if it has one,
  // came later. With versions from 8:00 and 10:00, a letter made at 9:00 is compared with the
  // first, and one made exactly at 10:00 with the second. The four texts are put in by a single
  // call of arg, so a percent sign inside a condition is not taken for a placeholder.
  return !Value(QString(R"(
                  select 1
                    from DORUCOVANI d
                    join %1 r on %3
                    join ZZZL_%1 j on j.%2 = r.%2
                    join LMT_MASTER m on m.MASTER_ID = j.MASTER_ID
                    left join LMT_MASTER n on n.MASTER_ID = j.NEXT_MASTER_ID
                   where d.ID = :ID and m.CAS <= d.KDY and (n.CAS is null or n.CAS > d.KDY) and %4)")
                    .arg(stated.Table, KeyOf(stated.Table), RecordOf(stated), stated.Changed),
                { { "ID", deliveryId } })
              .isNull();
}

// An empty text means that no entry for this type applies, which is also the answer for a type
// that has no entries.
QString WhyStatedOtherwise(const QString& type, int deliveryId) {
  for (const StatedColumns& stated : StatedByType()) {
    // The type is tested first, so the database is asked only about entries that concern this
    // letter, one query for each until one applies.
    if (stated.Types.contains(type) && HasChanged(stated, deliveryId)) return stated.Why;
  }
  return {};
}
