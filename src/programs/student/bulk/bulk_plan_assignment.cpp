// "Hromadné přidělení plánu": each listed study gets its study plan, when exactly one plan fits it. Who has ended or
// may take the last part of the state examination keeps the plan by which he was examined. Who is here on a stay from
// abroad gets one by hand only.
#include "common/sql/row_helpers.h"
#include "common/text/counted_words.h"
#include "domain/rules/state_exam_recomputation.h"
#include "domain/rules/study_field_rules.h"
#include "domain/rules/visiting_students.h"
#include "platform/ui/hourglass.h"
#include "platform/ui/pictures.h"
#include "programs/student/bulk/listed_studies.h"
#include "programs/student/record/study_post.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

namespace {

struct TFHromPlan : TVanteroForm {
  UI(TLabel, LCelkem, LSPlanem, LBezPlanu, LPracuji)
  UI(TCheckBox, chbPrepsat)
  UI(TButton, BPracuj, BZmiz)

  TFHromPlan();

 private:
  int CountPlans();  // returns how many studies have one
  void ShowReached();
  void BPracujClick(TComponent*);
};

TFHromPlan::TFHromPlan() : TVanteroForm("FHromPlan", "Hromadné přidělení plánu") {
  Body({ LCelkem, LSPlanem, LBezPlanu, chbPrepsat("Přepsat již přidělené plány"),
         Label("Plán bude přidělen pouze studentům, kteří nemají určenu posledni část SZ."), LPracuji,
         Buttons({}, { BPracuj, BZmiz("&Zmiz") }) },
       440);
  AsksAtEscape = false;
  LPracuji.SetBold();
  LCelkem.SetText(QString("Počet studentů ve filtru celkem: %1   z toho: ").arg(FStudent->QStudVyber.Count()));
  chbPrepsat.SetVisible(CountPlans() > 0);
  chbPrepsat.OnClick = [this](TComponent*) { ShowReached(); };
  ShowReached();
  ON(BPracuj, Click);
}

int TFHromPlan::CountPlans() {
  const int with = CountListed("select count(SPLAN) from STUDIUM where SIDENT in (%1)");
  LSPlanem.SetText(QString("Studenti s přiděleným plánem: %1").arg(with));
  LBezPlanu.SetText(QString("Studenti bez plánu: %1").arg(FStudent->QStudVyber.Count() - with));
  return with;
}

static QString FittingPlans() {
  return QString(R"(
    from PLANY
   where DRUH = SDRUH and FST = SFST and OBOR = SOBOR and nvl(SPEC, '-') = nvl(SSPEC, '-')
     and SROKP between nvl(LOD, '1348') and nvl(LDO, '9999') and decode(KREDITNI, 'T', 'A', 'N') = nvl(SKREDITNI, 'N'))") +
         (IsMultiFaculty ? " and FAKULTA = SFAK" : "");
}

static QString FittingPlan() { return "(select max(KOD)" + FittingPlans() + ")"; }

// Which of the listed studies get another plan.
static QString Changed(bool overwrites) {
  return "SIDENT in (%1) and (select count(*)" + FittingPlans() +
         ") = 1 and nvl(SSMIPOSLSZ, 'N') <> 'A' and nvl(SSTAV, '-') not in ('A', 'Z') and not " + kVisitsProgramme +
         " and " + (overwrites ? "nvl(SPLAN, '-') <> " + FittingPlan() : QString("SPLAN is null"));
}

void TFHromPlan::ShowReached() {
  const int studies = CountListed("select count(*) from STUDIUM where " + Changed(chbPrepsat.Checked()));
  BPracuj.SetCaption("&Přidělit plán " + Counted(studies, { "studiu", "studiím", "studiím" }));
}

// Empty when nobody has another one. The dean may have given it to him.
static QString NameReplacedPlans(const QString& changed) {
  const ListedFew replaced = FindListed("STUDIUM where SPLAN is not null and " + changed);
  if (replaced.Count == 0) return {};
  QStringList lines{ QString("Počet studií ze seznamu, kterým se změní studijní plán: %1").arg(replaced.Count) };
  lines += replaced.Names;
  const int judged = CountListed(
      "select count(*) from STUDIUM where SPLAN is not null and SNSTAV is null and SSPLNIL2 is not null and " +
      changed);
  if (judged > 0) lines << QString("Vymaže se jim Splnil 2, vyhodnocené podle původního plánu: %1").arg(judged);
  return lines.join("\r\n");
}

void TFHromPlan::BPracujClick(TComponent*) {
  const bool overwrites = chbPrepsat.Checked();
  const QString plan = FittingPlan(), changed = Changed(overwrites);
  QString agreed;  // a colleague may give somebody a plan while the question stands
  for (QString told; overwrites && (told = NameReplacedPlans(changed)) != agreed; agreed = told) {
    if (!told.isEmpty() && !AskYesNo(told + "\r\nOpravdu je chcete změnit", true)) return;
  }
  LPracuji.SetText("Pracuji ...");
  LPracuji.Repaint();
  int given = 0;
  try {
    const Hourglass busy;
    DbTransaction together;
    std::vector<int> conditions;  // studies that have some for their state examination, or may get them by a first plan
    ReadListed(
        "select SIDENT, SFAK from STUDIUM where " + changed +
            " and (SIDENT in (select SID from SZZKOUS) or SPLAN is null and SIDENT in (select ZIDENT from ZKOUS))",
        [&](Dataset& study) {
          if (RecomputesStateExamConditions(study["SFAK"].Text())) conditions.push_back(study["SIDENT"].AsInt());
        });
    ChangeListed(kDropResultsOfFormerPlans + changed, {}, "Nepodařil se zápis do databáze: ");
    given =
        ChangeListed("update STUDIUM set SDT = :NOW, SKDO = :LOGIN, SPLAN = " + plan + " where " + changed,
                     { { "NOW", GetServerDateTime() }, { "LOGIN", CurrentLogin } }, "Nepodařil se zápis do databáze: ");
    for (const int study : conditions) RecalcStateExamConditions(study, false);
    together.Commit();
  } catch (const Error&) {
    LPracuji.SetText("CHYBA");
    throw;
  }
  LPracuji.SetText(QString("Hotovo, přiděleno plánů: %1").arg(given));
  BZmiz.SetFocus();
  SetEnabled({ BPracuj, chbPrepsat }, false);
  CountPlans();
}

}  // namespace

static const StudentCommands commands([](TFStudent& f) {
  f.MHromPlan.OnClick = [&f](TComponent*) {
    if (!HasListedStudies("Není komu přidělovat plán")) return;
    f.ShowListTab();
    TFHromPlan().ShowModal();
    RefreshIfListed({ "SPLAN" });
  };
});

static const Picture picture("FHromPlan", [](const QString&) {
  Picture::All().at("FStudent")("1");
  return new TFHromPlan;
});
