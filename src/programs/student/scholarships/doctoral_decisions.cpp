/*
 * Reads and writes the decision rows of DP_ROZHODNUTI and turns their monthly surcharges in
 * DP_DOPLATEK into scholarship proposals in WSTIP. An evaluation enters through
 * KontrolaHodnoceniOR, which has AmountForGrade price it; MarkForRecomputation later withdraws the
 * confirmation. The functions that take DspProposals look at one decision from different sides,
 * and the months a caller puts into Without are left out by InsertDspProposals. Months are
 * six-digit texts such as 202410, so comparing them as text gives the order of time. Nothing is
 * kept in memory between calls.
 */
#include "programs/student/scholarships/doctoral_decisions.h"

#include "common/feature_switches.h"
#include "common/sql/sql_execution.h"
#include "common/text/dates_and_holidays.h"
#include "domain/documents/delivery/doctoral_decisions_and_reviews.h"
#include "domain/fees/scholarship_claims.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "shell/faculty_parameters.h"

// A decision without a letter gets nulls from the left join, and the two case expressions turn
// them into VYPRAVENO = N and PLATNE = A. The text ends with a blank because callers append their
// where clause directly.
QString BuildDecisionsSelect() {
  return R"(
    select r.*, d.CJ, d.DATUMODESLANI, case when d.DATUMODESLANI is null then 'N' else 'A' end VYPRAVENO,
           case when nvl(d.STAV, 'A') = 'A' and nvl(d.STORNO, 'N') = 'N' then 'A' else 'N' end PLATNE
      from DP_ROZHODNUTI r left join DORUCOVANI d on d.ID = r.ID_ROZHODNUTI )";
}

// The cap comes from the year's minimum wage, SROKP of the study and its reviewed value. A and B
// get the cap, but at least the faculty's pmminindidsp. C gets half the cap without that floor, in
// whole crowns: a cap of 25001 gives 12500. Other grades, among them D and "-", give 0.
int AmountForGrade(const QString& grade, int year, int studyKey) {
  QueryRows study = Rows("select SROKP, SFAK from STUDIUM where SIDENT = :ID", { { "ID", studyKey } });
  Query wage;
  MinWageAmounts(year, wage);
  RunQuery(wage);
  const int reviewed = ReadFeeReviewValue("Max(skr)", QString::number(studyKey)).toInt();
  const int full = GetScholarshipCap(wage["CASTKAAKTROKNEW"].AsInt(), study["SROKP"].AsInt(), reviewed);
  if (IsOneOf(grade, "AB")) return std::max(full, GetFacultyParams(study["SFAK"].Text()).pmminindidsp);
  return grade == "C" ? full / 2 : 0;
}

// A year that is empty or not a number falls back to the current calendar year. The evaluation and
// the amount are written in one transaction, and an error text from the update leaves by an
// exception before the commit.
bool KontrolaHodnoceniOR(const EvaluatedDecision& decision) {
  const int year = decision.Year.toInt() ? decision.Year.toInt() : Clock().date().year();
  DbTransaction together;
  const CheckedEvaluation checked = UpdateDecisionEvaluation({ .Study = QString::number(decision.Study),
                                                               .Year = year,
                                                               .Grade = decision.Grade,
                                                               .DecisionId = QString::number(decision.Id) });
  if (!checked.ErrorText.isEmpty()) throw Error(checked.ErrorText);
  if (checked.Changed) {
    // The same grade may have been approved anew: an amount that was typed stays.
    const QString only = checked.NewGrade.toUpper() == decision.Grade ? " and CASTKA is null" : "";
    // With the same grade only an empty CASTKA is filled; with a different one it is overwritten.
    // A caller that passes "-" therefore gets the amount set for whatever real grade is found. The
    // new grade is put in capitals before the comparison, so decision.Grade has to come in
    // capitals too.
    Change("update DP_ROZHODNUTI set CASTKA = :AMOUNT where ID = :ID" + only,
           { { "AMOUNT", AmountForGrade(checked.NewGrade.toUpper(), year, decision.Study) }, { "ID", decision.Id } });
  }
  together.Commit();
  return checked.Changed;
}

// The test for dispatch is part of the update, so no dispatch can slip in between a check and the
// write. A decision that no longer exists also gives false. Moving KDY is what lets the
// confirmation in the window notice the change.
bool MarkForRecomputation(int decision) {
  return Change(R"(
    update DP_ROZHODNUTI set PREPOCITAT = 'A', KDY = sysdate
     where ID = :ID
       and not exists (select 1 from DORUCOVANI d where d.ID = DP_ROZHODNUTI.ID_ROZHODNUTI and d.DATUMODESLANI is not null))",
                { { "ID", decision } }) > 0;
}

std::vector<DeclaredIncome> ReadRequestIncomes(int request) {
  const QString institution = "vyberInstituci";
  const auto element = [](const char* name) {
    return GetWConfigValue({ .Module = "zadosti", .Name = name, .Faculty = CurrentFaculty });
  };
  const QString from = element("prijem_zacatek");
  const QString to = element("prijem_konec");
  const QString amount = element("prijem_plat");
  const QString approval = element("prijem_schvaleno");

  std::vector<DeclaredIncome> incomes;
  for (Dataset& group : Rows(R"(
         select p.KOD from SPREZFORM_HODN h join SPREZFORM_PRVKY p on p.ID = h.PRVEK
          where nvl(h.ZADOST, p.SABLONA) = :ID and p.KOD like 'vyberInstituci%'
          order by p.ID)",
                             { { "ID", request } })) {
    // The form repeats a group of elements, and what follows "vyberInstituci" tells the groups
    // apart. For the code vyberInstituci2 the suffix is "2", and the other elements are read under
    // their configured names with "2" added.
    const QString suffix = group["KOD"].Text().mid(institution.size());
    const auto value = [&](const QString& name) {
      // An element that is not named in the settings reads as empty instead of being looked up by
      // the bare suffix.
      if (name.isEmpty()) return QString();
      const char sql[] = "select nvl(HODNOTAUPR, HODNOTA) from table(pckg_szadosti.VRAT_HODNOTY(:ID, :ELEMENT))";
      return Value(sql, { { "ID", request }, { "ELEMENT", name + suffix } }).toString().trimmed();
    };
    const QString typed = value(amount);
    const std::optional<Money> read = ReadMoney(typed);
    // An amount that cannot be read stays empty and its text goes to NoNumber, so that it can be
    // shown. An approval that is missing or empty counts as given; just "N" denies it.
    incomes.push_back({ .Institution = value(institution),
                        .From = DateOf(value(from)),
                        .To = DateOf(value(to)),
                        .Amount = read,
                        .NoNumber = read ? QString() : typed,
                        .Approved = value(approval) != "N" });
  }
  return incomes;
}

QString DefaultDspScholarshipType(const QString& faculty, int year) {
  return Value("select TYPSTIP from DP_MFVS where FAKULTA = :FACULTY and ROK = :YEAR",
               { { "FACULTY", faculty }, { "YEAR", QString::number(year) } })
      .toString();
}

QStringList MonthsOfProposals(const DspProposals& proposals) {
  QStringList months;
  for (Dataset& row :
       Rows(R"(
         select distinct ROKMESOD from DP_DOPLATEK
          where IDROZHODNUTI = :DECISION and VYPLATIT > 0 and ROKMESOD between :SINCE and :UNTIL
          order by ROKMESOD)",
            { { "DECISION", proposals.Decision }, { "SINCE", proposals.FromMonth }, { "UNTIL", proposals.ToMonth } }))
    months << row["ROKMESOD"].Text();
  return months;
}

// The proposals (w) of a decision (r). A study that ended by a transfer has handed them over to the new one.
static const QString kItsProposals = "(w.WIDENT = r.SIDENT or w.IDROZH = r.ID_ROZHODNUTI)";

// The type may change with the academic year, and a month is paid under one of them.
QStringList MonthsGrantedByHand(const DspProposals& proposals) {
  // STIP and STIPARCH are searched together. A scholarship counts as covered by a proposal if its
  // month equals either month of that proposal: one with ROKMESOD 202410 and ROKMES 202412
  // accounts for scholarships in both.
  QStringList months;
  for (Dataset& row :
       Rows(R"(
         select distinct s.ROKMES
           from DP_ROZHODNUTI r
           join (select SIDENT, TYPSTIP, ROKMES from STIP union all select SIDENT, TYPSTIP, ROKMES from STIPARCH) s
             on s.SIDENT = r.SIDENT
          where r.ID = :DECISION and s.ROKMES between :SINCE and :UNTIL
            and s.TYPSTIP in (select TYPSTIP from DP_MFVS)
            and s.ROKMES in (select ROKMESOD from DP_DOPLATEK where IDROZHODNUTI = r.ID and VYPLATIT > 0)
            and not exists (select 1 from WSTIP w
                             where )" +
                kItsProposals + R"( and s.ROKMES in (w.ROKMESOD, w.ROKMES)
                               and w.TYPSTIP in (select TYPSTIP from DP_MFVS))
          order by s.ROKMES)",
            { { "DECISION", proposals.Decision }, { "SINCE", proposals.FromMonth }, { "UNTIL", proposals.ToMonth } }))
    months << row["ROKMES"].Text();
  return months;
}

// A proposal that nobody has taken over before its month was closed is not paid any more.
QStringList MonthsLeftUnpaid(const DspProposals& proposals) {
  // Two tests must both fail to find the money. No proposal that has WDP, or whose month is not
  // before FromMonth, covers VYPLATIT, and the doctoral scholarships of the month add up to less.
  // With 8000 to pay and no proposal, 5000 in STIP lists the month; a further 3000 in STIPARCH
  // takes it off.
  QStringList months;
  for (Dataset& row : Rows(R"(
         select distinct m.ROKMESOD
           from DP_ROZHODNUTI r join DP_DOPLATEK m on m.IDROZHODNUTI = r.ID
          where r.ID = :DECISION and m.VYPLATIT > 0 and m.ROKMESOD >= nvl(r.OBDOBIOD, m.ROKMESOD)
            and m.ROKMESOD < :SINCE
            and not exists (select 1 from WSTIP w
                             where )" +
                               kItsProposals + R"( and nvl(w.ROKMESOD, w.ROKMES) = m.ROKMESOD
                               and (w.WDP is not null or nvl(w.ROKMES, w.ROKMESOD) >= :SINCE)
                               and w.TYPSTIP in (select TYPSTIP from DP_MFVS) and )" +
                               kPaidOfProposal + R"( >= m.VYPLATIT)
            and nvl((select round(sum(s.CASTKA), 2)
                       from (select SIDENT, TYPSTIP, ROKMES, CASTKA from STIP
                             union all select SIDENT, TYPSTIP, ROKMES, CASTKA from STIPARCH) s
                      where s.SIDENT = r.SIDENT and s.ROKMES = m.ROKMESOD
                        and s.TYPSTIP in (select TYPSTIP from DP_MFVS)), 0) < m.VYPLATIT
          order by m.ROKMESOD)",
                           { { "DECISION", proposals.Decision }, { "SINCE", proposals.FromMonth } }))
    months << row["ROKMESOD"].Text();
  return months;
}

// A form holds from its month until that of the next one.
QStringList MonthsOfOtherForm(int study, const QStringList& months) {
  // Rows come in order of time and a later one overwrites an earlier one of the same month. The
  // current form from STUDIUM has no HID and sorts last, so it wins in its month.
  QMap<QString, QString> forms;
  for (Dataset& row : Rows(R"(
         select to_char(HDATUM, 'YYYYMM') SINCE, HINFO FORM, HID from PLATNA_HISTORIE
          where HIDENT = :STUDY and HTAB = 'S' and HTYP = 'M' and HPODTYP = 'F'
         union all select to_char(nvl(SDDRUHFST, SDSTUPR), 'YYYYMM'), SFST, null from STUDIUM where SIDENT = :STUDY
          order by SINCE, HID nulls last)",
                           { { "STUDY", study } }, "Nelze zjistit změnu formy studia"))
    forms[row["SINCE"].Text()] = row["FORM"].Text();
  QStringList others;
  for (const QString& month : months) {
    // upperBound finds the first change after the month, and the entry before it is the form in
    // force. With D since 202309 and K since 202502, month 202501 is D and 202502 is K. A month
    // before the first entry is not reported.
    const auto next = forms.upperBound(month);
    if (next != forms.begin() && !std::prev(next)->startsWith('D')) others << month;
  }
  return others;
}

int InsertDspProposals(const DspProposals& proposals) {
  // Without the lock two runs at once could both find no proposal for a month and both insert one.
  // It lasts until the transaction ends.
  Change("lock table WSTIP in share row exclusive mode");
  // Without goes in as one text with blanks between the months: for "202411 202412", instr finds
  // 202412 at position 8 and the month is skipped. An empty list is null to Oracle, which nvl
  // turns into 0, so that nothing is skipped.
  return Change(R"(
    insert into WSTIP (WIDENT, TYPSTIP, ROKMESOD, ROKMES, CASTKA, IDROZH, WSCHVALENO)
    select r.SIDENT, :TYPE, m.ROKMESOD, m.ROKMESOD, m.VYPLATIT, r.ID_ROZHODNUTI, :APPROVAL
      from DP_ROZHODNUTI r join DP_DOPLATEK m on m.IDROZHODNUTI = r.ID
     where r.ID = :DECISION and m.VYPLATIT > 0 and m.ROKMESOD between :SINCE and :UNTIL
       and m.ROKMESOD >= nvl(r.OBDOBIOD, m.ROKMESOD) and nvl(instr(:WITHOUT, m.ROKMESOD), 0) = 0
       and not exists (select 1 from WSTIP w where )" +
                    kItsProposals + R"( and w.TYPSTIP in (select TYPSTIP from DP_MFVS)
                         and nvl(w.ROKMESOD, w.ROKMES) = m.ROKMESOD))",
                { { "DECISION", proposals.Decision },
                  { "TYPE", proposals.Type },
                  { "SINCE", proposals.FromMonth },
                  { "UNTIL", proposals.ToMonth },
                  { "WITHOUT", proposals.Without.join(' ') },
                  { "APPROVAL", GetFacultyParams().pmWStipSchval ? "P" : "" } });
}
