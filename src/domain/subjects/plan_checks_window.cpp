#include "domain/subjects/plan_checks_window.h"

#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/codelists/code_list_metadata.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"

// Each plan is read once, so plans that hold each other end, too.
static QStringList WithSubPlans(const QString& plan) {
  static const QString sql = R"(
    select distinct PLANKOD
      from KONTROLY, PLKONTR
     where PLANKOD is not null and KID = ID and LKOD = :PLAN
     order by PLANKOD)";
  QStringList plans{ plan };
  for (qsizetype i = 0; i < plans.size(); ++i) {
    for (Dataset& row : Rows(sql, { { "PLAN", plans[i] } })) {
      if (!plans.contains(row["PLANKOD"].Text())) plans << row["PLANKOD"].Text();
    }
  }
  return plans;
}

bool OpenPlanChecksQuery(Query& query, const QString& plan, const QStringList& selectList,
                         const QStringList& conditions) {
  QVariantMap plans;
  for (const QString& code : WithSubPlans(plan)) plans[QString("PLAN%1").arg(plans.size())] = code;
  QStringList sql{ "select distinct", selectList.isEmpty() ? "TERMIN" : selectList.join('\n'),
                   "from KONTROLY, PLKONTR" };
  sql << "where TERMIN is not null and KID = ID and LKOD in (:" + plans.keys().join(", :") + ')';
  if (!conditions.isEmpty()) sql << "and (" << conditions << ")";
  sql << (selectList.isEmpty() ? "order by TERMIN" : "order by TYP, TERMIN");
  query.Close();
  query.SetSql(sql.join('\n'), plans);
  return ExecQuery(query);
}

bool OpenPlanTermsQuery(Query& query, const QString& plan) {
  query.Close();
  query.SetSql(R"(
    select case when k.SEMESTR = '1' then k.ROCNIK || 'Z' else to_char(k.ROCNIK) end TERMIN
      from MV_PLAN2PLANY p join MV_KREDITY k on p.MV_PLAN_ID = k.MV_PLAN_ID and k.ROCNIK is not null
     where p.PLANY_KOD = :PLAN
    union
    select 'SZ'
      from MV_PLAN2PLANY p join MV_KREDITY k on p.MV_PLAN_ID = k.MV_PLAN_ID and k.SZZ_POVINN is not null
     where p.PLANY_KOD = :PLAN
    union
    select 'SZ'
      from MV_PLAN2PLANY p join MV_SZZ s on p.MV_PLAN_ID = s.MV_PLAN_ID
     where p.PLANY_KOD = :PLAN
     order by 1)",
               { { "PLAN", plan } });
  return ExecQuery(query);
}

namespace {

struct TFPlan : TVanteroForm {
  static constexpr int kYears = 10;
  UI(TLabel, LPlan, LVzdy)
  Numbered<TLabel, kYears> LRocnik{ "LRocnik" };
  Numbered<TShape, kYears> SZima{ "SZima" }, SRok{ "SRok" };
  UI(TListBox, LBOstatni)
  UI(TButton, BZmiz)

  explicit TFPlan(const QString& plan);

 private:
  void ShowTerm(const QString& term);
};

TFPlan::TFPlan(const QString& plan) : TVanteroForm("FPlan", "Úseky studia a kontroly st. plánu") {
  Items marks{ Label({}), Label("ZS"), Label("rok") };
  for (int year = 1; year <= kYears; ++year) {
    marks.insert(marks.end(), { LRocnik[year](QString("%1.r.").arg(year)), SZima[year], SRok[year] });
    for (TShape* mark : { &SZima[year], &SRok[year] }) {
      mark->SetGround(clLime);
      mark->SetWidth(16);
      mark->SetHeight(16);
      mark->SetHint(mark == &SRok[year] ? "kontrola po ročníku" : "kontrola po zimním semestru");
    }
    SetVisible({ LRocnik[year], SZima[year], SRok[year] }, false);
  }
  Body({ Row({ Label("Studijní plán"), LPlan(plan), Spring }),
         Fill(Row({ Col({ Row({ Grid(3, marks), Spring }), LVzdy("+ kontrola prováděná vždy"), Spring }), Gap(24),
                    Fill(Col({ Label("Ostatní kontroly studijního plánu"), Fill(LBOstatni) })) })),
         Buttons({}, { BZmiz("&Zmiz") }) },
       460, 300);
  LPlan.SetAccelerator(false);
  LPlan.SetBold();
  LVzdy.SetVisible(false);

  Query terms;
  if (!OpenPlanTermsQuery(terms, plan) || (terms.Empty() && !OpenPlanChecksQuery(terms, plan))) throw Abort();
  for (; !terms.Eof(); terms.Next()) ShowTerm(terms["TERMIN"].Text());
}

void TFPlan::ShowTerm(const QString& term) {
  const qsizetype digits = std::ranges::find_if_not(term, [](QChar one) { return one.isDigit(); }) - term.begin();
  const int year = term.left(digits).toInt();
  if (term == "VZDY") {
    LVzdy.SetVisible(true);
  } else if (digits == 0) {
    LBOstatni.Add(GetCodeName("KTERMIN", term));
  } else if (year >= 1 && year <= kYears) {
    SetVisible({ LRocnik[year], term.mid(digits, 1) == "Z" ? SZima[year] : SRok[year] }, true);
  }
}

}  // namespace

void ShowPlanChecks(const QString& plan) {
  if (!plan.trimmed().isEmpty()) TFPlan(plan.trimmed()).ShowModal();
}

static const Picture picture("FPlan",
                             [](const QString& plan) { return new TFPlan(plan.isEmpty() ? "BINF2020" : plan); });
