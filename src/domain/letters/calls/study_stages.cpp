#include "domain/letters/calls/study_stages.h"

#include <optional>

#include "common/sql/statements.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_state.h"
#include "platform/house.h"

// "N" is a conditional enrolment that somebody has entered, or what the preparation leaves undetermined until it gets a
// last day by hand. The preparation leaves the stamp of the last edit. From here on "N" is only the second, "D" the
// first.
static void TellConditionalEnrolments(Stages& stages) {
  QString before;
  bool typed = false;
  for (size_t n = 0; n < stages.size(); ++n) {
    const QString next = stages[n].NextState;
    const bool edited = n > 0 && stages[n].Stamp != stages[n - 1].Stamp;
    if (next != before) {
      typed = edited;
    } else if (n > 0 && stages[n].NextUntil != stages[n - 1].NextUntil) {
      typed = edited && stages[n].NextUntil.isValid();
    }
    if (next == "N" && typed) stages[n].NextState = "D";
    before = next;
  }
}

// What counted before the advance counts after it, until it is decided what becomes of him. Before December the new
// year can only have failed him wrongly.
static void KeepFormerYear(Stages& stages) {
  std::optional<Stage> former;
  for (Stage& now : stages) {
    if (!now.InFormerYear && !IsEnded(now.State)) former = now;
    now.InFormerYear = now.InFormerYear && former && former->Year < now.Year;
    if (!now.InFormerYear) continue;
    for (const int semester : { 0, 1 }) {
      Fulfilment& own = now.Semesters[semester];
      const bool tooSoon = own.Code == "N" && own.Judged < QDate(now.Year, 12, 1);
      if (own.Code.isEmpty() || tooSoon) own = former->Semesters[semester];
    }
    if (now.NextState.isEmpty()) {
      now.NextState = former->NextState;
      now.NextUntil = former->NextUntil;
    }
    now.Year = former->Year;
    now.State = former->State;
    now.Since = former->Since;
    now.Until = former->Until;
  }
}

// The advance makes that for the next academic year the one of the present.
static int LastEnrolmentOf(Dataset& row) {
  const int year = row["SSKR"].AsInt();
  const bool winter = !row["SDZAPIS"].IsNull(), summer = !row["SDZAPIS2"].IsNull();
  if (!row["SDNZAPIS"].IsNull()) return 3 * (year + 1);
  if (summer) return 3 * year + (winter ? 2 : 1);
  return winter ? 3 * year : 0;
}

Stages ReadStages(int study) {
  constexpr int kMonths = 13;  // a call lasts for a year
  Stages stages;
  for (Dataset& row : Rows(R"(
         select m.CAS, j.SDT, j.SSKR, j.SSTAV, j.SDSTAV, j.SDOSTAV, j.SNSTAV, j.SDONSTAV, j.SPLAN, case when j.SDOISP < sysdate then null else j.SISP end ISP,
                j.SSPLNIL1, j.SDSPLNIL1, j.SSPLNIL2, j.SDSPLNIL2, j.SDZAPIS, j.SDZAPIS2, j.SDNZAPIS
           from ZZZL_STUDIUM j
           join LMT_MASTER m on m.MASTER_ID = j.MASTER_ID
           left join LMT_MASTER n on n.MASTER_ID = j.NEXT_MASTER_ID
          where j.SIDENT = :STUDY and (n.CAS is null or n.CAS >= :SINCE)
          order by m.CAS, j.MASTER_ID)",
                           { { "STUDY", study }, { "SINCE", Clock().date().addMonths(-kMonths) } },
                           "Nepodařilo se zjistit, zda studium pokračuje")) {
    stages.push_back({ .Begun = row["CAS"].AsDate(),
                       .Stamp = row["SDT"].AsDate(),
                       .Year = row["SSKR"].AsInt(),
                       .State = row["SSTAV"].Text(),
                       .NextState = row["SNSTAV"].Text(),
                       .Plan = row["SPLAN"].Text(),
                       .IndividualPlan = row["ISP"].Text(),
                       .Since = row["SDSTAV"].AsDay(),
                       .Until = row["SDOSTAV"].AsDay(),
                       .NextUntil = row["SDONSTAV"].AsDay(),
                       .LastEnrolment = LastEnrolmentOf(row),
                       .Semesters = { { row["SSPLNIL1"].Text(), row["SDSPLNIL1"].AsDay() },
                                      { row["SSPLNIL2"].Text(), row["SDSPLNIL2"].AsDay() } },
                       .InFormerYear = IsUndetermined(row) });
  }
  TellConditionalEnrolments(stages);
  KeepFormerYear(stages);
  return stages;
}

const Stage& WhereNextStateBegins(const Stages& stages) {
  size_t entered = stages.size() - 1;
  while (entered > 0 && stages[entered - 1].NextState == stages.back().NextState) --entered;
  return stages[entered];
}

bool IsNextStateTyped(const Stages& stages) {
  const Stage& entered = WhereNextStateBegins(stages);
  return &entered != &stages.front() && entered.Stamp != (&entered - 1)->Stamp;
}

size_t WhereJudged(const Stages& stages, size_t n, int semester) {
  const Fulfilment& once = stages[n].Semesters[semester];
  const auto isSame = [&](const Fulfilment& other) { return other.Code == once.Code && other.Judged == once.Judged; };
  while (n > 0 && isSame(stages[n - 1].Semesters[semester])) --n;
  return n;
}

bool IsOfWholeList(const Stages& stages, size_t judged) {
  return judged > 0 && stages[judged].Stamp != stages[judged - 1].Stamp &&
         stages[judged].Stamp.addSecs(1) < stages[judged].Begun;
}
