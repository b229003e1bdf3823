/*
 * Ranks applicants in each examination by their points, stores the places and then their sum.
 * RankInExams goes through the examinations of one ranking within a transaction, and RankInExam
 * rewrites only the places that have changed. Late tests are placed by the stored places of the
 * others, so the others have to be ranked before them. CountOutdatedPlacesInExams checks later
 * whether stored places still agree with the points.
 */
#include "programs/applicant/admission/per_exam_ranking.h"

#include "common/sql/sql_dialect.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "domain/applicants/applicant_records.h"
#include "shell/organisation_settings.h"

const std::vector<ExamRanking>& ExamRankings() {
  static const std::vector<ExamRanking> all{
    { "VSESES% (Zk1-Bio, Zk2-Všeob)", "UOBOR like 'VSESES%'", 2 },
    { "PORAS% (Zk1-Bio, Zk2-Všeob)", "UOBOR like 'PORAS%'", 2 },
    { "VSEOB% (Zk1-Bio, Zk2-Soma, Zk3-Chem, Zk4-Fyz)", "UOBOR like 'VSEOB%'", 4 },
    { "ZUBNI% (Zk1-Bio, Zk2-Soma, Zk3-Chem, Zk4-Fyz)", "UOBOR like 'ZUBNI%'", 4 },
    { "NTmag (VSEOB% + ZUBNI%)", "(UOBOR like 'ZUBNI%' or UOBOR like 'VSEOB%') and UDOD = '6'", 4, true },
    { "NTbak (PORAS% + VSESES%)", "(UOBOR like 'VSESES%' or UOBOR like 'PORAS%') and UDOD = '6'", 2, true },
  };
  return all;
}

// For each kind and field: by points the highest place of all who have at least as many.
using PlacesByPoints = std::map<double, int>;

static QHash<QString, PlacesByPoints> PlacesOfOthers(int exam, Dataset& like) {
  QHash<QString, PlacesByPoints> places;
  QHash<QString, int> highest;
  for (Dataset& row :
       Rows(QString(R"(
         select UDRUH || '|' || UOBOR OBOR, UZK%1 BODY, UZK%1_PORADI PORADI from PRIHLASKA
          where USKR = :SKR and UFAK = :FACULTY and nvl(UDOD, '-') <> '6' and UZK%1 is not null
          order by BODY desc)")
                .arg(exam),
            { { "SKR", like["USKR"].Value() }, { "FACULTY", like["UFAK"].Value() } }, "Chyba hledani poradi pro NT")) {
    // The rows come with the most points first, so the running maximum covers all who have at
    // least as many. Another order would break the table.
    int& place = highest[row["OBOR"].Text()];
    place = std::max(place, row["PORADI"].AsInt());
    places[row["OBOR"].Text()][row["BODY"].AsNumber()] = place;
  }
  return places;
}

static int PlaceAmong(const PlacesByPoints& others, const Field& points) {
  // Finds the lowest points among the others that are not below his. With 90, 85 and 80 at places
  // 1, 2 and 3, a latecomer with 83 gets place 2, and one with 95 finds nobody and gets 1.
  const auto atLeast = points.IsNull() ? others.end() : others.lower_bound(points.AsNumber());
  return atLeast == others.end() ? 1 : std::max(atLeast->second, 1);
}

static void RankInExam(int exam, const QString& applicants, bool lateTest) {
  QueryRows rows = Rows(QString("select UIDENT, UDRUH || '|' || UOBOR OBOR, USKR, UFAK, UZK%1 BODY, UZK%1_PORADI PORADI"
                                " from PRIHLASKA where %2 order by USKR, UZK%1 desc nulls last, UIDENT")
                            .arg(exam)
                            .arg(applicants));
  QHash<QString, PlacesByPoints> others;
  QVariantList keys, places;
  QString before;
  std::optional<QString> year;
  int place = 0;
  for (Dataset& row : rows) {
    const Field& points = row["BODY"];
    if (year != row["USKR"].Text()) {  // the places of every year begin anew
      year = row["USKR"].Text();
      place = 0;
      // The table holds one year and faculty, so it is loaded again whenever the year changes.
      if (lateTest) others = PlacesOfOthers(exam, row);
    }
    if (lateTest) {
      place = PlaceAmong(others.value(row["OBOR"].Text()), points);
    } else if (place == 0 || points.Text() != before) {
      ++place;
    }
    before = points.Text();
    const QVariant now = points.IsNull() && !lateTest ? QVariant() : QVariant(place);
    // Unchanged places are not written.
    if (row["PORADI"].Text() == now.toString()) continue;
    keys << row["UIDENT"].Value();
    places << now;
  }
  if (keys.isEmpty()) return;
  // The two lists run parallel, each place beside its key. All selected applications take part in
  // the ranking, but only those that meet OpenFileCondition get a new place.
  Change(QString("update PRIHLASKA set UZK%1_PORADI = :PORADI where UIDENT = :ID and %2")
             .arg(exam)
             .arg(OpenFileCondition()),
         { { "PORADI", places }, { "ID", keys } }, QString("Nepovedlo se nastavit Uzk%1_poradi").arg(exam));
}

void RankInExams(const ExamRanking& ranking) {
  const QString applicants =
      "UFAK = " + SqlLiteral(Settings().PerExamRankingFaculty) + " and UDRUH in ('B', 'M') and " + ranking.Fields;
  DbTransaction together;
  for (int exam = 1; exam <= ranking.Exams; ++exam) RankInExam(exam, applicants, ranking.LateTest);
  // Runs after all examinations, since it adds up the places just written. A missing place counts
  // as 0: 3 and 5 with two empty ones give 8.
  Change(R"(
    update PRIHLASKA
       set UZK_PORADI = nvl(UZK1_PORADI, 0) + nvl(UZK2_PORADI, 0) + nvl(UZK3_PORADI, 0) + nvl(UZK4_PORADI, 0)
     where )" +
             applicants + " and " + OpenFileCondition(),
         {}, "Nepovedlo se nastavit uzk_poradi");
  together.Commit();
}

int CountOutdatedPlacesInExams(const QString& applicants) {
  constexpr int kExams = 4;
  QStringList outdated;
  for (int exam = 1; exam <= kExams; ++exam) {
    // Compares each applicant with the one before him in his year, faculty, kind and field. Equal
    // points need equal places, fewer points a later one: 90 and 85 at places 1 and 1 are
    // reported, at 1 and 3 not, because a ranking may span several fields. Groups without any
    // place are passed over.
    outdated << QString(R"(
      select UIDENT
        from (select UIDENT, POINTS, PLACE, max(PLACE) over (partition by GROUP_OF) LAST_PLACE,
                     lag(POINTS) over (partition by GROUP_OF order by POINTS desc, PLACE, UIDENT) BETTER,
                     lag(PLACE) over (partition by GROUP_OF order by POINTS desc, PLACE, UIDENT) PLACE_BEFORE
                from (select UIDENT, UZK%1 POINTS, nvl(UZK%1_PORADI, 0) PLACE,
                             USKR || '|' || UFAK || '|' || UDRUH || '|' || UOBOR GROUP_OF
                        from NUCHA where UZK%1 is not null and nvl(UDOD, '-') <> '6' and %2 and %3))
       where LAST_PLACE > 0
         and (PLACE = 0 or POINTS = BETTER and PLACE <> PLACE_BEFORE or POINTS < BETTER and PLACE <= PLACE_BEFORE))")
                    .arg(exam)
                    .arg(OpenFileCondition(), applicants);
  }
  // "union" drops duplicates, so an applicant outdated in two examinations counts once.
  return Value("select count(*) from (" + outdated.join(" union ") + ")", {},
               "Nepodařilo se zjistit, zda pořadí ve zkouškách odpovídá bodům")
      .toInt();
}
