#include "programs/student/checks/batch_computations.h"

#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/filters/filter_slots.h"
#include "domain/rules/study_codes.h"
#include "platform/house.h"
#include "platform/ui/pictures.h"
#include "programs/student/bulk/listed_studies.h"
#include "programs/student/checks/computed_values.h"
#include "programs/student/checks/computing_dialog.h"
#include "programs/student/checks/study_points.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_datasets.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

namespace {

using enum Computed;

struct TFStPrumB : ComputingDialog {
  bool StoredCurrent = false;
  explicit TFStPrumB(bool currentOnly);

 private:
  Computed What() const { return Computed(RGCo.ItemIndex()); }
  bool IsFulfilment() const { return IsWithin(What(), Fulfilment1, Fulfilment2); }
  bool IsMerit() const { return IsWithin(What(), MeritOfLastYear, MeritOfThisSemester); }
  bool CheckEntries() override;
  QVariantMap Compute(Dataset& study) override;
  QVariantMap ComputeFulfilment(Dataset& study);
  void Begin(ListWalk& walk) override;
  void End(const WalkEnd& end) override;
  void CountUnchecked(Dataset& study);
  void ComputeCurrent();
  void Activated() override { currentOnly_ ? TVanteroForm::Activated() : ComputingDialog::Activated(); }

  const bool currentOnly_;
  bool storeChecks_ = false;
  int ended_ = 0, advanced_ = 0;  // left out of a list without their names
  // A year of study of a plan: how many have passed it without any check. None = it is the last one.
  QMap<QString, std::optional<int>> unchecked_;
  QString lost_;  // the fulfilment or average that the present study had and has no longer
};

TFStPrumB::TFStPrumB(bool currentOnly) : ComputingDialog("FStPrumB"), currentOnly_(currentOnly) {
  RGCo.SetItems(ComputedCaptions());
  QStringList columns;
  for (int number = 1; number <= 8; ++number) columns << QString("Číslo %1").arg(number);
  RGKam.SetItems(columns);
  LayOut();
  RGCo.OnClick = [this](TComponent*) { RGKam.SetVisible(What() <= FeeAccount); };
  if (!currentOnly) return;
  SetVisible({ Prubeh, LPrubeh }, false);
  BPracuj.OnClick = [this](TComponent*) { ComputeCurrent(); };
}

// It may be left from another task, and this window does not show it.
static bool ConfirmFilterOfFees() {
  const QString filter = CurrentFilters[tbPOPLATKY].AktualniTextFiltr.trimmed();
  return filter.isEmpty() || AskYesNo("Stav účtu se spočítá jen z poplatků, které odpovídají jejich filtru:\r\n" +
                                          filter + "\r\nChcete pokračovat",
                                      true);
}

// "Splnil 2" lies beside "Splnil 1", which the winter is evaluated by. In the middle of the year nearly everybody would
// fail, and whom the dean has let go on would count as failing anew.
static bool ConfirmYearThatRuns() {
  const QDate today = Clock().date();
  const int year = today.month() < 5 ? today.year() - 1 : today.year();
  // Before, it is for the former year; who has advanced is left out.
  if (today < QDate(year, 12, 1)) return true;
  const int running = CountListed(
      "select count(*) from STUDIUM where SIDENT in (%1) and SSTAV in ('S', 'O', 'D') and SDRUH <> 'D' and SSKR = :YEAR",
      { { "YEAR", QString::number(year) } });
  return running == 0 ||
         AskYesNo(
             QString(
                 "Splnil 2 se počítá za celý akad. rok. Studia, kterým ještě neskončil: %1\r\nOpravdu ho chcete počítat")
                 .arg(running),
             true);
}

bool TFStPrumB::CheckEntries() {
  if (RGCo.ItemIndex() < 0) return RefuseChoice("Zaškrtněte, co chcete počítat");
  if (IsMerit() && Settings().ComplexScholarshipFaculties.Contains(CurrentFaculty)) {
    return !ShowMsg(
        "Z důvodů používání komplexního výpočtu prospěchových stipendií vaší fakultou byl zablokován hromadný výpočet stipendijního průměru.");
  }
  const bool points = IsWithin(What(), Obtained, ObtainedInEarlierYears) || What() == FailsWithoutOptionalCredits;
  if (points && !CheckPointsMode()) return false;
  if (IsMerit() && GetFacultyParams().pmStipPB == 0) {
    return RefuseChoice("Nelze počítat stip.průměr/body. Nastavte parametr, které zkoušky počítat");
  }
  if (What() == Fulfilment2 && !currentOnly_ && !ConfirmYearThatRuns()) return false;
  storeChecks_ =
      IsFulfilment() && !AskYesNo("Chcete počítat pouze splnil (tj. neukládat výsledek kontroly do tabulky)", true);
  if (What() <= FeeAccount && RGKam.ItemIndex() < 0)
    return RefuseChoice("Zaškrtněte, kam chcete spočtený údaj ukládat");
  return What() != FeeAccount || ConfirmFilterOfFees();
}

// A fulfilment may have been granted to one student, whatever his examinations say: the clerk can put it back.
static QString DescribeLostFulfilment(const QString& number, const QString& before, const QString& now) {
  const QString fromWorst = "NODSU";
  const auto rank = [&](const QString& code) { return fromWorst.indexOf(code); };
  if (rank(now) >= rank(before)) return {};
  const auto name = [](const QString& code) { return Quoted(GetCodeName("SPLNIL", code)); };
  return QString(": Splnil %1 bylo %2, nově je %3").arg(number, name(before), name(now));
}

void TFStPrumB::Begin(ListWalk& walk) {
  ComputingDialog::Begin(walk);
  lost_.clear();
  ended_ = advanced_ = 0;
  unchecked_.clear();
  walk.Stored = [this, stored = walk.Stored](Dataset& study) {
    stored(study);
    if (const QString lost = std::exchange(lost_, {}); !lost.isEmpty()) Notice(NameOfListedStudent(study) + lost);
  };
}

// The names of all graduates, or of all who have advanced, would hide those of the others.
void TFStPrumB::End(const WalkEnd& end) {
  if (ended_ > 0) Notice(QString("Studia, která už skončila a jejichž uložené plnění zůstává: %1").arg(ended_));
  if (advanced_ > 0)
    Notice(QString("Studia, která už postoupila do akad. roku, který ještě nelze vyhodnotit: %1").arg(advanced_));
  for (const auto& [year, count] : unchecked_.asKeyValueRange()) {
    if (count)
      Notice(QString("Plán %1: neexistuje kontrola plnění povinností, bez ní splnili: %2").arg(year).arg(*count));
  }
  ComputingDialog::End(end);
}

// The checks of a new plan may have been forgotten. Nobody goes on from the last year of study.
void TFStPrumB::CountUnchecked(Dataset& study) {
  const QString year = study["SPLAN"].Text() + ", " + study["SROC"].Text() + ". ročník";
  if (!unchecked_.contains(year)) {
    const int last =
        Value("select MAXROC from FDOPARAM where FID = :FIELD", { { "FIELD", study["SFID"].Value() } }).toInt();
    unchecked_[year] = study["SROC"].AsInt() < last ? std::optional(0) : std::nullopt;
  }
  if (std::optional<int>& count = unchecked_[year]) ++*count;
}

// What was decided while he studied is no longer computed. Of others nothing can be: what was typed stays.
QVariantMap TFStPrumB::ComputeFulfilment(Dataset& study) {
  const QString number = What() == Fulfilment1 ? "1" : "2";
  const bool stored = !study["SSPLNIL" + number].IsNull();
  if (stored && IsEnded(study["SSTAV"].Text())) {
    if (currentOnly_) throw LeftOut{ "už skončil studium; uložené plnění zůstává" };
    ++ended_;
    throw LeftOut{};
  }
  // Whoever has advanced was judged for his former year. The new one would count as failed, and he would be called.
  if (const int year = study["SSKR"].AsInt(); What() == Fulfilment2 && Clock().date() < QDate(year, 12, 1)) {
    if (currentOnly_)
      throw LeftOut{ QString("má akad. rok %1/%2, který ještě nelze vyhodnotit").arg(year).arg(year + 1) };
    advanced_ += study["SROKP"].AsInt() != year;  // nobody looks for new students there
    throw LeftOut{};
  }
  bool lacksChecks = false;
  const QString code = ComputeValue(What(), study, storeChecks_, &lacksChecks).toString();
  if (lacksChecks && code == "S" && What() == Fulfilment2 && !currentOnly_) CountUnchecked(study);
  if (stored && code.isEmpty()) throw LeftOut{ "nemá plnění, které lze spočítat; uložené zůstává" };
  lost_ = DescribeLostFulfilment(number, study["SSPLNIL" + number].Text(), code);
  return { { "SSPLNIL" + number, code }, { "SDSPLNIL" + number, code.isEmpty() ? QVariant() : Clock().date() } };
}

QVariantMap TFStPrumB::Compute(Dataset& study) {
  if (IsFulfilment()) return ComputeFulfilment(study);
  const QVariant value = ComputeValue(What(), study);
  // Of older years the system may hold no examinations, and the average was typed.
  if (What() == GraduationAverage && value.isNull() && !study["SABSPRUM"].IsNull())
    throw LeftOut{ "nemá zkoušky, ze kterých lze průměr spočítat; uložený zůstává" };
  // One that was put right for a graduate is on his diploma.
  const bool changed = What() == GraduationAverage && !study["SABSPRUM"].IsNull() && study["SABSPRUM"].Value() != value;
  lost_ = changed
              ? QString(": průměr při absolvování byl %1, nově je %2").arg(study["SABSPRUM"].Text(), value.toString())
              : QString();
  if (What() <= FeeAccount) return { { QString("SREZC%1").arg(RGKam.ItemIndex() + 1), value } };
  return { { IsMerit() ? "SSTIPB" : "SABSPRUM", value } };
}

void TFStPrumB::ComputeCurrent() {
  if (!CheckEntries()) return;
  try {
    const bool stored = StoreInStudy(FStudent->QStud1, ComputeFor(FStudent->QStud1["SIDENT"].Value()));
    StoredCurrent = StoredCurrent || stored;
  } catch (const LeftOut& left) {
    ShowMsg("Průměr nebyl spočten, student " + left.Why);
  }
}

}  // namespace

void ShowBatchComputations(bool currentOnly) {
  TFStudent& f = *FStudent;
  if (f.CurrentKey().isEmpty()) {
    ShowMsg("Není co počítat");
    return;
  }
  if (f.QZkous.Editing() && !PostPendingExamEdit()) return;
  if (!currentOnly) f.ShowListTab();
  TFStPrumB window(currentOnly);
  window.ShowModal();
  if (window.StoredCurrent) f.RefreshList();
}

static const StudentCommands commands([](TFStudent& f) {
  f.MHromPrumBod.OnClick = [](TComponent*) { ShowBatchComputations(false); };
  f.TPrumBod.OnClick = [](TComponent*) { ShowBatchComputations(true); };
});

static const Picture picture("FStPrumB", [](const QString&) { return new TFStPrumB(false); });
