// "Povyšování semestrů": once in a semester every running study of the faculty goes on to its next stage. Stage 21 is
// the first semester, 22 the second, and so on. The faculty's parameters remember the last promotion.
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "platform/ui/hourglass.h"
#include "platform/ui/pictures.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

namespace {

const QString kRunning = "SFAK = :FACULTY and Nvl(SFINANCE, '-') <> '11' and SSTAV not in ('A', 'Z', 'P', 'R', 'X')";
const QString kCounts = "regexp_like(SETAPA, '^[2-9][0-9]$')";  // semesters; new students come with the stage 0
const QString kStage = "case when " + kCounts + " then to_number(SETAPA) end";                   // else null
const QString kLastYear = "nvl((select nullif(MAXROC, 0) from FDOPARAM where FID = SFID), 99)";  // of the field

// Who studies longer stays in the last year of his field: another one could not be saved. Whom the advance has left
// behind goes up with it, or repeats the year.
QString YearOfStage(const QString& stage) {
  return "case when SDRUH in ('B', 'N') and SSKR < (select max(PAAKTSKR) from PARAMS where PATAG = SFAK) then SROC "
         "else to_char(least(ceil((" +
         stage + " - 20) / 2), " + kLastYear + ")) end";
}
// The year of study tells it: the advance has decided who goes up, repeats, or takes after an interruption the semester
// that he has left. Who studies longer than his field has years goes on counting, as does who began in summer.
QString StageBefore(const QString& semester) {
  const QString first = semester.endsWith('2') ? "19" : "18", year = semester.left(4);
  return QString(R"(
    case when nvl(SETAPA, '0') = '0' and SROC = '1' and SDSTUPR >= date '%3-01-01' then 20
         when regexp_like(SROC, '^[1-9]$')
              and (nvl(SETAPA, '0') = '0'
                   or %4 and SSKR = '%2' and (SSTAV = 'O' or SROC < to_char(%5) and to_char(SDSTUPR, 'MM') > '06'))
           then %1 + 2 * to_number(SROC)
         when %4 then to_number(SETAPA)
         when nvl(SETAPA, '0') = '0' then 20 end)")
      .arg(first, year, QString::number(year.toInt() + 1), kCounts, kLastYear);
}
// A year of study that was put right by hand, and the stage forgotten, would be lost unnoticed.
bool MayReplaceYears(const QString& faculty, const QString& newStage) {
  constexpr int kShown = 20;
  QStringList changed;
  for (Dataset& study : Rows("select SIDENT, SPRIJMENI, SJMENO, SROC, " + YearOfStage(newStage) +
                                 " FOLLOWING from STUD where " + kRunning +
                                 " and SSTAV <> 'O' and (SDRUH in ('B', 'N') or SOBOR in ('CZV1', 'CZV7'))"
                                 " and SROC not in (" +
                                 YearOfStage(kStage) + ", " + YearOfStage(newStage) + ") order by SPRIJMENI, SJMENO",
                             { { "FACULTY", faculty } }, "Nepodařilo se zjistit, komu se změní ročník.")) {
    const auto text = [&](const char* column) { return study[column].Text(); };
    changed << QString("%1 %2 %3: %4. -> %5.")
                   .arg(text("SIDENT"), text("SPRIJMENI"), text("SJMENO"), text("SROC"), text("FOLLOWING"));
  }
  const qsizetype more = changed.size() - kShown;
  if (more > 0) changed = changed.mid(0, kShown) << QString("a další (%1)").arg(more);
  return changed.isEmpty() || AskYesNo("Ročník neodpovídá etapě studia a podle ní se změní:\r\n" +
                                           changed.join("\r\n") + "\r\nOpravdu chcete pokračovat",
                                       true);
}

QString Shown(const QString& semester) {
  return semester.isEmpty() ? QString() : semester.left(4) + " / " + semester.mid(4);
}

struct TFHromPovySem : TVanteroForm {
  UI(TLabel, LPaPovysEtapa)
  UI(TButton, bEtapa, bRocnik, bZmiz)

  TFHromPovySem();

 private:
  void LoadPromotionState();
  void bEtapaClick(TComponent*);
  void bRocnikClick(TComponent*);

  QString faculty_, last_, next_;  // semesters as "20261"
};

TFHromPovySem::TFHromPovySem() : TVanteroForm("FHromPovySem", "Povyšování semestrů") {
  Body({ Row({ Label("Poslední etapa: "), LPaPovysEtapa, Spring }), bEtapa("Povýšení etapy"), bRocnik("Přepočet ročníku"),
         Buttons({}, { bZmiz("&Zmiz") }) },
       300);
  LPaPovysEtapa.SetBold();
  ON(bEtapa, Click);
  ON(bRocnik, Click);
  Attempt([this] { LoadPromotionState(); });
  bEtapa.SetEnabled(!next_.isEmpty());
  if (!next_.isEmpty()) bEtapa.SetText("Povýšení etapy na " + Shown(next_));
}

// A promotion is offered within thirty days of the beginning of the semester that follows the last one.
void TFHromPovySem::LoadPromotionState() {
  QueryRows state = Rows(R"(
    select PATAG, PAPOVYSETAPA,
           (select max(SKR || SEM) from HAR
             where ENUM = 'AKADSEM' and (:FACULTY is null or FAK = PATAG) and SKR = PAAKTSKR
               and OD between sysdate - 30 and sysdate + 30
               and PAPOVYSETAPA = decode(SEM, '2', SKR || '1', '1', to_char(to_number(SKR) - 1) || '2')) DUE
      from PARAMS where :FACULTY is null or PATAG = :FACULTY)",
                         { { "FACULTY", IsMultiFaculty ? CurrentFaculty : QString() } },
                         "Chyba při zjišťování posledního povýšení etapy");
  if (state.Empty()) return;
  faculty_ = state["PATAG"].Text();
  last_ = state["PAPOVYSETAPA"].Text();
  next_ = state["DUE"].Text();
  LPaPovysEtapa.SetText(Shown(last_));
}

void TFHromPovySem::bEtapaClick(TComponent*) {
  if (!MayReplaceYears(faculty_, StageBefore(next_) + " + 1")) return;
  {
    const Hourglass busy;
    DbTransaction together;
    const int marked = Change("update PARAMS set PAPOVYSETAPA = :NEXT where PATAG = :FACULTY and PAPOVYSETAPA = :LAST",
                              { { "NEXT", next_ }, { "FACULTY", faculty_ }, { "LAST", last_ } },
                              "Chyba při aktualizaci poslední navýšené etapy");
    if (marked == 0) throw Error("Etapu mezitím povýšil někdo jiný.");
    const QString stage = StageBefore(next_);
    Change(
        "update STUDIUM set SETAPA = to_char(" + stage + " + 1), SROC = " + YearOfStage(stage + " + 1") + " where " +
            kRunning + " and " + stage +
            " < case when SDRUH = 'B' then 32 when SDRUH = 'N' then 30 when SOBOR in ('CZV1', 'CZV7') then 40 else 0 end",
        { { "FACULTY", faculty_ } }, "Chyba při povyšování etapy");
    together.Commit();
  }
  LPaPovysEtapa.SetText(Shown(next_));
  bZmiz.SetFocus();
  bEtapa.SetEnabled(false);
  ShowMsg("HOTOVO");
}

void TFHromPovySem::bRocnikClick(TComponent*) {
  if (!MayReplaceYears(CurrentFaculty, kStage)) return;
  Change(
      "update STUDIUM set SROC = " + YearOfStage(kStage) + " where " + kRunning +
          " and SSTAV <> 'O' and (SDRUH in ('B', 'N') or SOBOR in ('CZV1', 'CZV7')) and SETAPA is not null and Nvl(SROC, '0') <> " +
          YearOfStage(kStage),
      { { "FACULTY", CurrentFaculty } }, "Chyba při přepočtu ročníku");
  bZmiz.SetFocus();
  ShowMsg("HOTOVO");
}

}  // namespace

static const StudentCommands commands([](TFStudent& f) {
  f.MPovyseniSem.OnClick = [](TComponent*) {
    TFHromPovySem().ShowModal();
    RefreshIfListed({ "SROC" });
  };
});

static const Picture picture("FHromPovySem", [](const QString&) { return new TFHromPovySem; });
