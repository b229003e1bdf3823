// "Generování pořadí": the listed applications get their places by points. Equal ones share a range: of three that tie
// for the second place, each stands on 2 to 4. The ranking by the total is made of all listed applications, whatever
// the list's own order is; the one by a single examination follows the order that the user gave the list.
#include "common/sql/statements.h"
#include "domain/agenda/agenda_list.h"
#include "domain/applicants/applicant_records.h"
#include "domain/filters/batch_dialog.h"
#include "domain/filters/filter_slots.h"
#include "domain/rules/application_result.h"
#include "domain/validation/checked_item.h"
#include "platform/data/memory_table.h"
#include "programs/applicant/admission/listed_applications.h"
#include "programs/applicant/admission/per_exam_ranking.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/list_commands.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

namespace {

struct Ranked {
  QVariant Application = {};
  QString Name = {};
  double Points = 0;
  int Class = 0;              // of the result: admissible, below a minimum, undecided
  QStringList Division = {};  // where it changes, the places begin anew
  bool Absent = false;        // in the ranking by an examination: has not sat it
};

struct TFGenPor : BatchDialog {
  UI(TLabel, LPoradiOd, LLastPor, LLastPor2, LPriJm)
  UI(TEdit, EPoradiOd)
  UI(TCheckBox, chbNull)
  UI(TRadioGroup, RGUZk, rgUzkPoradiObory)
  UI(TPanel, pUZkPoradi)
  UI(TButton, Button1)
  TRadioGroup RGOd1{ "RGzmena" };

  TFGenPor();

 private:
  bool ByTotal() const { return RGUZk.ItemIndex() == 0; }
  QString PointsColumn() const;
  void ApplyRankingOptions();
  void CheckStart();
  void Button1Click(TComponent*);
  std::vector<Ranked> ReadByTotal() const;
  std::vector<Ranked> ReadInListOrder() const;
  bool IsSorted(const std::vector<Ranked>& ranked) const;
  void GivePlaces(const std::vector<Ranked>& ranked);
  bool CheckEntries() override;
  void Begin(ListWalk& walk) override;
  void Step(Dataset& step) override;
  void End(const WalkEnd& end) override;

  struct Places {  // written together
    QVariantList Applications = {}, First = {}, Last = {};
    QString LastName = {};
  };
  std::vector<Places> steps_;
  MemoryTable list_;  // a row for each of them
};

constexpr int kNever = 0, kAtField = 1;  // in RGOd1
constexpr double kBeforeAll = 1e9;       // points of who is admitted without the examination

bool HereOrAtInstallation(const CodeList& codes) {
  return codes.Contains(CurrentFaculty) || codes.Contains(InstallationCode);
}

TFGenPor::TFGenPor() : BatchDialog("FGenPor", "Generování pořadí", { .Stop = "RGprerusit", .Interrupt = "BPrerus" }) {
  Verb = "&Seřadit";
  const bool perExam = SameCode(Settings().PerExamRankingFaculty, CurrentFaculty);
  Body({ Row({ LPoradiOd("Pořadí generovat &od"), EPoradiOd, Spring }),
         Row({ Fill(RGOd1(" Začít od 1 při změně ")), Fill(RGUZk(" Počítat podle zkoušky ")) }),
         chbNull("Zrušit spočtené pořadí"),
         In(pUZkPoradi, { Label("Generování proběhne pro VŠECHNY Bc./Mgr. přihlášky vybraných oborů!!"),
                          rgUzkPoradiObory("Generovat pořadí pro jednotlivé zkoušky (UzkX_poradi)"),
                          Row({ Spring, Button1("&Generovat") }) }),
         Row({ Label("Pořadí:"), LLastPor("0"), Label("-"), LLastPor2("0"), Gap(16), Fill(LPriJm) }), Spring, Progress(),
         BatchButtons() },
       480);
  SetVisible({ RGod, RGzmena }, false);
  LPriJm.SetAccelerator(false);
  EPoradiOd.SetMaxLength(6);
  EPoradiOd.SetText("1");
  const bool startShown = IsRestrictedMode || HereOrAtInstallation(Settings().RankingStartNumberShown);
  SetVisible({ LPoradiOd, EPoradiOd }, startShown);
  QStringList exams{ "Celkem" };
  for (int exam = 1; exam <= 8; ++exam) exams << QString::number(exam);
  if (perExam) exams << "UZk_poradi";
  RGUZk.SetItems(exams);
  RGUZk.SetColumns(3);
  RGUZk.SetItemIndex(0);
  RGUZk.SetEnabled(HereOrAtInstallation(Settings().RankingByExamAllowed));
  QStringList rankings;
  for (const ExamRanking& ranking : ExamRankings()) rankings << ranking.Label;
  rgUzkPoradiObory.SetItems(rankings);
  pUZkPoradi.SetVisible(perExam);

  list_.AddField("ID", DataType::Number);
  list_.AddField("JMENO", DataType::Text, 200);
  Prepare(&list_);
  ApplyRankingOptions();
  chbNull.OnClick = RGUZk.OnClick = [this](TComponent*) { ApplyRankingOptions(); };
  EPoradiOd.OnExit = [this](TComponent*) { CheckStart(); };
  RGOd1.OnClick = [this](TComponent*) {
    if (RGOd1.ItemIndex() > kNever) EPoradiOd.SetText("1");
  };
  ON(Button1, Click);
}

QString TFGenPor::PointsColumn() const {
  return ByTotal() ? "UZK" : RGUZk.ItemIndex() <= 8 ? "UZK" + RGUZk.SelectedItem() : "UZK_PORADI";
}

// The places by the total begin anew in every field of study; for an examination the user says where.
void TFGenPor::ApplyRankingOptions() {
  if (ByTotal() && !chbNull.Checked()) {
    RGOd1.SetItems({ "Ne", "Obor studia", "Forma studia", "Druh studia", "Fakulta" });
    RGOd1.SetItemIndex(EPoradiOd.Text() == "1" ? kAtField : kNever);
  } else {
    FillSortRadioGroup(RGOd1);
  }
  RGOd1.SetEnabled(!ByTotal() && !chbNull.Checked());
  BPracuj.SetEnabled(true);
}

void TFGenPor::CheckStart() {
  if (EPoradiOd.Text().trimmed().toInt() <= 0) EPoradiOd.SetText("1");
  const bool fromOne = EPoradiOd.Text().trimmed() == "1";
  if (!fromOne) RGOd1.SetItemIndex(kNever);
  if (fromOne && !RGOd1.Enabled() && ByTotal() && !chbNull.Checked()) RGOd1.SetItemIndex(kAtField);
}

void TFGenPor::Button1Click(TComponent*) {
  if (!AskYesNo("Opravdu chcete vygenerovat poradi u jednotlivych zkousek vybraneho oboru", true)) return;
  const int chosen = rgUzkPoradiObory.ItemIndex();
  if (chosen < 0) return void(ShowMsg("Nezname obory..."));
  RankInExams(ExamRankings()[size_t(chosen)]);
  ShowMsg("Generovani poradi dokonceno.");
}

// ---- who is ranked

const char* const kClass = "decode(UVPR, '20', 1, '21', 1, '90', 2, '91', 2, 0) TRIDA";
const char* const kAbsent = "nvl2(UZK, 0, decode(UVPR, '20', 1, '21', 1, '90', 1, '91', 1, 0)) CHYBI";

// Who is admitted without an examination has no points, and stands before all others of his field: a descending order
// begins with NULL. Who has not sat it and is not admitted stands behind those who have.
std::vector<Ranked> TFGenPor::ReadByTotal() const {
  std::vector<Ranked> ranked;
  QStringList divisions = QStringList{ "UOBOR", "UFST", "UDRUH", "UFAK" }.mid(std::max(RGOd1.ItemIndex(), 1) - 1);
  divisions += { "USKR", "BEH" };  // the list may still hold the applicants of last year or of the first round
  for (Dataset& row :
       Rows(QString("select UIDENT, UPRIJMENI, UJMENO, UZK, UOBOR, UFST, UDRUH, UFAK, USKR, nvl(UBEH, '1') BEH, %1, %2"
                    " from NUCHA where %3 order by UFAK, UDRUH, UFST, UOBOR, USKR, BEH, TRIDA, CHYBI, UZK desc, UIDENT")
                .arg(kClass, kAbsent, ShownListCondition()))) {
    Ranked one{ row["UIDENT"].Value(), NameOfListedApplicant(row), row["UZK"].AsNumber(), row["TRIDA"].AsInt() };
    if (RGOd1.ItemIndex() > kNever) {
      for (const QString& column : divisions) one.Division << row[column].Text();
    }
    ranked.push_back(one);
  }
  return ranked;
}

// Points that are missing stand first in a falling order, and a sum of places without one of them is too good.
void PutAbsentLast(std::vector<Ranked>& ranked) {
  for (auto first = ranked.begin(); first != ranked.end();) {
    const auto last =
        std::find_if(first, ranked.end(), [&](const Ranked& one) { return one.Division != first->Division; });
    std::stable_partition(first, last, [](const Ranked& one) { return !one.Absent; });
    first = last;
  }
}

// An expression: others of his field have places in more examinations, as when a part of his answer sheet was not read.
QString LacksPlace() {
  constexpr int kRankedExams = 4;
  QStringList places, waived;
  for (int exam = 1; exam <= kRankedExams; ++exam) {
    places << QString("nvl2(UZK%1, nvl2(UZK%1_PORADI, 1, 0), 0)").arg(exam);
    waived << QString("nvl2(UZK%1, 0, decode(UZK%1UZN, 'A', 1, 0))").arg(exam);
  }
  const QString ranked = places.join(" + ");
  return "case when " + ranked + " + " + waived.join(" + ") + " < max(" + ranked +
         ") over (partition by UFID, USKR) then 'A' end";
}

std::vector<Ranked> TFGenPor::ReadInListOrder() const {
  RefreshApplicantSelection();  // its order may rest on points that have changed
  const bool byPlaces = PointsColumn() == "UZK_PORADI";
  QHash<int, Ranked> results;
  for (Dataset& row :
       Rows(QString("select UIDENT, UVPR, USKR, nvl(UBEH, '1') BEH, %1 BODY, %2, %3 BEZMISTA from NUCHA where %4")
                .arg(PointsColumn(), kClass, byPlaces ? LacksPlace() : "null", ShownListCondition()))) {
    Ranked& one = results[row["UIDENT"].AsInt()];
    one.Points = row["BODY"].AsNumber();
    one.Class = row["TRIDA"].AsInt();
    one.Division = { row["USKR"].Text(), row["BEH"].Text() };
    const QString result = row["UVPR"].Text();
    const bool none = byPlaces ? one.Points == 0 : row["BODY"].IsNull();
    if (!IsGivenByHand(result))
      one.Absent = none || (byPlaces && ((one.Class > 0 && result != "20") || row["BEZMISTA"].AsFlag()));
    else if (none)
      one.Points = byPlaces ? -kBeforeAll : kBeforeAll;
  }
  Dataset& list = FUchazec->QUchaVyber;
  const std::vector<int> divisions = GetRadioSortFieldIndexes(list, RGOd1);
  std::vector<Ranked> ranked;
  for (int row = 0; row < list.Count(); ++row) {
    const Dataset::RowScope scope(list, row);
    Ranked one = results.value(list["UIDENT"].AsInt());
    one.Application = list["UIDENT"].Value();
    one.Name = NameOfListedApplicant(list);
    for (const int column : divisions) one.Division << list.Fields()[size_t(column)]->Text();
    ranked.push_back(one);
  }
  // The order by points mixes last year's applicants with the present ones.
  std::ranges::stable_sort(ranked, {}, [](const Ranked& one) { return one.Division.mid(0, 2); });
  PutAbsentLast(ranked);
  return ranked;
}

// Points fall from one applicant to the next, and the sums of places rise.
bool TFGenPor::IsSorted(const std::vector<Ranked>& ranked) const {
  const double sign = PointsColumn() == "UZK_PORADI" ? -1 : 1;
  return std::ranges::adjacent_find(ranked, [sign](const Ranked& one, const Ranked& next) {
           return one.Division == next.Division && one.Class == next.Class && !next.Absent &&
                  sign * one.Points < sign * next.Points;
         }) == ranked.end();
}

// ---- their places

// Ties stay together, and some hundred applicants are written at once: each commit takes as long as many rows.
void TFGenPor::GivePlaces(const std::vector<Ranked>& ranked) {
  constexpr qsizetype kAtOnce = 500;
  const int start = std::max(EPoradiOd.Text().toInt(), 1);
  int place = start;
  for (size_t at = 0, next = 0; at < ranked.size(); at = next) {
    const Ranked& first = ranked[at];
    if (at > 0 && first.Division != ranked[at - 1].Division) place = start;
    while (next < ranked.size() && ranked[next].Points == first.Points && ranked[next].Class == first.Class &&
           ranked[next].Division == first.Division)
      ++next;
    const int last = place + int(next - at) - 1;
    if (steps_.empty() || steps_.back().Applications.size() >= kAtOnce) {
      list_.Append({ int(steps_.size()), first.Name });
      steps_.emplace_back();
    }
    for (; at < next; ++at) {
      steps_.back().Applications << ranked[at].Application;
      steps_.back().First << place;
      steps_.back().Last << last;
      steps_.back().LastName = ranked[at].Name;
    }
    place = last + 1;
  }
}

// A sum of places rests on those in each examination, which do not follow a corrected test.
bool ConfirmPlacesInExams() {
  const int outdated = CountOutdatedPlacesInExams(ShownListCondition());
  return outdated == 0 ||
         AskYesNo(
             QString(
                 "Počet uchazečů, jejichž pořadí v jednotlivých zkouškách neodpovídá bodům: %1\r\nNejprve ho vygenerujte znovu. Chcete přesto pokračovat")
                 .arg(outdated),
             true);
}

// Of a part of the field each run begins with the first place, and the admission by order and the letters would mix
// them. Latecomers compete also with those whose decisions have left, but for another round.
bool ConfirmPartOfField() {
  const QString field = "UFID || '/' || USKR || '/' || nvl(UBEH, '1')";
  // The condition on UFID alone excludes nobody: it lets the database use the index on it.
  const int others = Value("select count(*) from NUCHA where UPORADI is not null and UVPR in ('10', '30') and " +
                               field + " in (select " + field + " from NUCHA where " + ShownListCondition() +
                               ") and UFID in (select UFID from NUCHA where " + ShownListCondition() +
                               ") and UIDENT not in (select UIDENT from NUCHA where " + ShownListCondition() +
                               ") and " + OpenFileCondition(),
                           {}, "Nepodařilo se zjistit, kdo další z oboru má pořadí")
                         .toInt();
  return others == 0 ||
         AskYesNo(
             QString(
                 "Počet uchazečů stejného oboru, kteří už pořadí mají a v seznamu nejsou: %1\r\nSeznam by dostal vlastní pořadí od 1, které s jejich nelze porovnat. Chcete ho přesto generovat")
                 .arg(others),
             true);
}

bool TFGenPor::CheckEntries() {
  CheckStart();
  RGod.SetItemIndex(0);  // every run ranks all
  list_.Clear();
  steps_.clear();
  if (chbNull.Checked()) {
    const int placed = Value("select count(*) from NUCHA where UPORADI is not null and " + OpenFileCondition() +
                             " and " + ShownListCondition())
                           .toInt();
    list_.Append({ 0, "Zrušení pořadí" });  // one step for all
    return placed == 0 ||
           AskYesNo(QString("Počet uchazečů ze seznamu, kteří mají pořadí: %1\r\nOpravdu je chcete zrušit").arg(placed),
                    true);
  }
  if (ByTotal() && !(ConfirmOutdatedResults() && (EPoradiOd.Text() != "1" || ConfirmPartOfField()))) return false;
  if (PointsColumn() == "UZK_PORADI" && !ConfirmPlacesInExams()) return false;
  const std::vector<Ranked> ranked = ByTotal() ? ReadByTotal() : ReadInListOrder();
  GivePlaces(ranked);
  return ByTotal() || IsSorted(ranked) ||
         AskYesNo(
             "Seznam uchazečů není seřazen podle bodů z vybrané zkoušky, takže pořadí jim nebude odpovídat. Chcete ho přesto generovat",
             true);
}

void TFGenPor::Begin(ListWalk& walk) {
  walk.Name = [](Dataset& step) { return step["JMENO"].Text(); };
  walk.Count = nullptr;  // the steps are no applicants
  for (TLabel* label : { &LLastPor, &LLastPor2, &LPriJm }) label->SetText({});
  walk.Stored = [this](Dataset& step) {
    if (chbNull.Checked()) return;
    const Places& places = steps_[size_t(step["ID"].AsInt())];
    LLastPor.SetText(places.First.last().toString());
    LLastPor2.SetText(places.Last.last().toString());
    LPriJm.SetText(places.LastName);
  };
}

// Closed files keep their old places, and nobody else gets the ones that are theirs.
void TFGenPor::Step(Dataset& step) {
  const QString failure = "Nepodařilo se zapsat číslo pořadí";
  if (chbNull.Checked()) {
    Change("update PRIHLASKA set UPORADI = null, UPORADI2 = null where " + OpenFileCondition() +
               " and UIDENT in (select UIDENT from NUCHA where " + ShownListCondition() + ")",
           {}, failure);
    return;
  }
  const Places& places = steps_[size_t(step["ID"].AsInt())];
  Change("update PRIHLASKA set UPORADI = :PRVNI, UPORADI2 = :POSLEDNI where UIDENT = :ID and " + OpenFileCondition(),
         { { "PRVNI", places.First }, { "POSLEDNI", places.Last }, { "ID", places.Applications } }, failure);
}

void TFGenPor::End(const WalkEnd& end) {
  ShowWalkFaults(end);
  BPracuj.SetEnabled(end.Why != WalkEnd::Finished);  // until other options are chosen
  BZmiz.SetFocus();
}

}  // namespace

static const ApplicantCommands commands([](TFUchazec& f) {
  f.MPoradi.OnClick = WithApplication(
      [](TFUchazec& window) {
        window.ShowListTab();
        TFGenPor().ShowModal();
      },
      "Není co počítat");
});

static const ApplicantPicture picture("FGenPor", [](TFUchazec&) { return new TFGenPor; });
