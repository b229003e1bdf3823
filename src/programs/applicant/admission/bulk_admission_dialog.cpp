// "Hromadné přijetí" and "Hromadný výběr": the next applicants of the list get a result of the admission, or the mark
// of those who go on to the next round. When the user lets the run stop at each field of study, so many of every field
// do.
#include <QRegularExpression>
#include <QScopedValueRollback>

#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/agenda/agenda_list.h"
#include "domain/applicants/applicant_records.h"
#include "domain/applicants/exam_summary.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/filters/batch_dialog.h"
#include "domain/filters/filter_slots.h"
#include "domain/letters/dispatcher/admission_conditions.h"
#include "domain/reports/layout_lines.h"
#include "domain/rules/admission_parameters.h"
#include "domain/rules/admission_result_codes.h"
#include "domain/rules/application_result.h"
#include "domain/rules/study_codes.h"
#include "domain/validation/value_checks.h"
#include "programs/applicant/admission/common_exam_parts.h"
#include "programs/applicant/admission/half_field_ranking.h"
#include "programs/applicant/admission/listed_applications.h"
#include "programs/applicant/admission/questions_about_points.h"
#include "programs/applicant/record/application_before_post.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/application_list.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

// Whatever was decided before, the points decide anew.
static const QString kTakenBack = "90";

namespace {

struct Around {  // conditions on the last ones taken and on others, how these compare with them, and what is said
  QString Last, Others, Places, Points, Introduction;
};

struct TFUchPrij : BatchDialog {
  UI(TLabel, LCoToJe, LUchOd, LUchDo)
  UI(TEdit, eVPR, ePocet)

  TFUchPrij();
  static TFUchPrij& The();
  void Start(bool selects);

 private:
  const char* Column() const { return selects_ ? "UBODY1" : "UVPR"; }
  bool CheckEntries() override;
  int FirstRow() const { return RGod.ItemIndex() == 0 ? 0 : List().Row(); }
  int RowsAhead() const;
  bool ConfirmOrder();
  bool ConfirmRefusal();
  bool ConfirmPlaces();
  void Begin(ListWalk& walk) override;
  bool StaysAdmitted(const QString& result) const;
  QString WhyLeftOut(int application);
  void RequireSameField(Dataset& listed);
  bool Takes(Dataset& listed);
  void Step(Dataset& listed) override;
  std::vector<Around> AroundLast() const;
  void NameThoseAround() const;
  void End(const WalkEnd& end) override;

  bool selects_ = false;                   // marks those who go on
  bool sparesExceptions_ = false;          // refuses only who was admitted by the examination
  bool severalYears_ = false;              // the list still holds applicants of earlier admissions
  bool severalKinds_ = false;              // and those of courses beside the others
  std::optional<QString> confirmedOrder_;  // another one than by results; empty = that of their numbers
  bool chooses_ = false;                   // the best of more than it takes
  QString field_;                          // of the last one taken
  bool nextField_ = false;                 // the run has stopped before it
  QString whyLeftOut_;                     // the present applicant
  bool counted_ = false;                   // likewise
  bool holdsPlace_ = false;                // likewise, though he is left out
  QStringList last_;                       // who got the last place, in each group of the list
  ListShare share_;
};

TFUchPrij::TFUchPrij() : BatchDialog("FUchPrij", "Hromadné přijetí") {
  InOrder = true;
  Body({ Row({ Fill(RGzmena), Fill(RGod("Výpočet začít ")) }),
         Lines({ { LCoToJe, Row({ eVPR, Spring }) }, { Label("Počet &uchazečů"), Row({ ePocet, Spring }) } }),
         Row({ Label("Poslední skupina uchazečů:"), LUchOd, LUchDo, Spring }), Spring, Progress(), BatchButtons() },
       440);
  eVPR.SetMaxLength(4);
  ePocet.SetMaxLength(5);
  for (TLabel* surname : { &LUchOd, &LUchDo }) surname->SetAccelerator(false);
}

TFUchPrij& TFUchPrij::The() {
  static TFUchPrij* const window = new TFUchPrij;
  return *window;
}

void TFUchPrij::Start(bool selects) {
  selects_ = selects;
  share_ = {};
  confirmedOrder_.reset();
  Prepare();
  SetCaption(selects ? "Hromadný výběr" : "Hromadné přijetí");
  LCoToJe.SetText(selects ? "&Ozn. postupujících" : "&Výsledek přij. říz.");
  eVPR.SetText(selects ? "1" : "10");
  ePocet.SetText({});  // the next field has other places
  for (TLabel* surname : { &LUchOd, &LUchDo }) surname->SetText({});
  Show();
  ePocet.SetFocus();
}

// The column of the marks also holds percentiles and averages of an earlier study.
bool ConfirmOverwriting() {
  const int points = Value("select count(*) from NUCHA where (UBODY1 > 9 or UBODY1 <> trunc(UBODY1)) and " +
                               OpenFileCondition() + " and " + ShownListCondition(),
                           {}, "Nepodařilo se zjistit, co obsahují Body 1")
                         .toInt();
  return points == 0 ||
         AskYesNo(
             QString(
                 "Položka \"Body 1\" obsahuje jiné hodnoty než označení postupujících, například body (počet uchazečů: %1). Opravdu je chcete přepsat")
                 .arg(points),
             true);
}

// The result by which the list puts the best applicants of each field first; empty = by none.
QString ResultInOrder() {
  static const QStringList groups{ "UFAK", "UDRUH", "UFST", "UOBOR", "USTUPR", "UVYJAZYK", "USKR", "UBEH", "UVPR" };
  static const QRegularExpression result("^(UPORADI|UZK.*|UBODY.|UREZC.|UCPRS|UPRS6)$");
  const FilTrid& sort = CurrentFilters[tbNUCHA];
  for (const QString& line : sort.AktualniPolozkyTrideni) {
    const QString column = GetSortItemColumn(line).trimmed();
    if (groups.contains(column)) continue;
    const bool falls = sort.AktualniSQLTrideni.contains(column + " desc", Qt::CaseInsensitive);
    const bool worstFirst = column == "UPORADI" ? falls : column == "UZK" && !falls;
    return column.contains(result) && !worstFirst ? column : QString();
  }
  return {};
}
bool IsInOrderOfPlaces() { return ResultInOrder() == "UPORADI"; }

bool TFUchPrij::CheckEntries() {
  const bool valid = selects_ ? CheckIntRange({ eVPR, "označení postupujících", true }, 0, 9999)
                              : CheckCode({ eVPR, "výsledek přijímacího řízení", true }, { "VPR" });
  if (!valid || !CheckIntRange({ ePocet, "počet", true }, 1, 99999) || !ConfirmOutdatedResults() ||
      (IsInOrderOfPlaces() && !ConfirmOutdatedPlaces()) ||
      (selects_ && !(ConfirmOverwriting() && ConfirmMissingPoints(List(), true))))
    return false;
  if (RGod.ItemIndex() == 0)
    RefreshApplicantSelection();  // the order decides, and points may have been corrected since
  return ConfirmOrder() && (selects_ || (ConfirmRefusal() && ConfirmPlaces()));
}

// How many rows the next run may choose from: up to the end of the list or of its group.
int TFUchPrij::RowsAhead() const {
  const std::vector<int> watched = GetRadioSortFieldIndexes(List(), RGzmena);
  const int first = FirstRow();
  QStringList group;
  for (int row = first; row < List().Count(); ++row) {
    const Dataset::RowScope scope(List(), row);
    QStringList values;
    for (const int column : watched) values << List().Fields()[size_t(column)]->Text();
    if (row == first) group = values;
    if (values != group) return row - first;
  }
  return List().Count() - first;
}

// The list opens in the order of surnames, and its first ones are no better than the others. A field in which nobody
// has a place yet stands in that order, too.
bool TFUchPrij::ConfirmOrder() {
  const int wanted = ePocet.Text().toInt(), ahead = RowsAhead();
  const FilTrid& sort = CurrentFilters[tbNUCHA];
  const auto isRanked = [this] {
    const Dataset::RowScope first(List(), FirstRow());
    return !IsInOrderOfPlaces() || !List()["UPORADI"].IsNull();
  };
  chooses_ = wanted < ahead && !ResultInOrder().isEmpty() && isRanked();
  if (wanted >= ahead || chooses_ || confirmedOrder_ == sort.AktualniSQLTrideni) return true;
  if (!AskYesNo(
          QString(
              "Seznam není seřazen od nejlepších uchazečů podle bodů nebo pořadí (třídění: %1).\r\nOpravdu z něj chcete vybrat prvních %2 z %3")
              .arg(DefaultIfEmpty(QString(sort.AktualniTextTrideni).replace(",", ", "), "ID přihlášky"),
                   QString::number(wanted), QString::number(ahead)),
          true))
    return false;
  confirmedOrder_ = sort.AktualniSQLTrideni;
  return true;
}

// The rest of a course is refused from the first row on as easily as from the one after the last that was admitted. A
// bulk admission that is taken back this way was none of those whom the dean had admitted one by one.
bool TFUchPrij::ConfirmRefusal() {
  sparesExceptions_ = false;
  if (!IsRefusingResult(eVPR.Text())) return true;
  QHash<QString, bool> admitted;  // by the application; true: without the examination
  for (Dataset& one :
       Rows("select UIDENT, UVPR from NUCHA where UVPR in ('10', '40', '50', '71', '79', '89') and not " +
                DecisionDispatched("NUCHA.UIDENT") + " and " + ShownListCondition(),
            {}, "Nepodařilo se zjistit, kdo už je přijat"))
    admitted[one["UIDENT"].Text()] = IsGivenByHand(one["UVPR"].Text());
  int examined = 0, exceptions = 0;
  for (int row = FirstRow(); row < List().Count() && !admitted.isEmpty(); ++row) {
    const Dataset::RowScope scope(List(), row);
    if (const auto one = admitted.constFind(List()["UIDENT"].Text()); one != admitted.constEnd())
      ++(*one ? exceptions : examined);
  }
  const QString result = Quoted(GetCodeName("VPR", eVPR.Text()));
  if (examined > 0 &&
      !AskYesNo(
          QString("Počet uchazečů od začátku výpočtu, kteří už jsou přijati: %1\r\nOpravdu mají dostat výsledek %2")
              .arg(QString::number(examined), result),
          true))
    return false;
  sparesExceptions_ =
      exceptions > 0 &&
      !AskYesNo(
          QString(
              "Počet uchazečů, kteří už jsou přijati jinak než na základě přijímací zkoušky: %1\r\nPo odpovědi Ne zůstanou přijati. Mají výsledek %2 dostat i oni")
              .arg(QString::number(exceptions), result),
          true);
  return true;
}

// Where the order admits, each decision names the number of places.
bool TFUchPrij::ConfirmPlaces() {
  const int first = FirstRow();
  if (eVPR.Text() != "10" || first >= List().Count()) return true;
  const QScopedValueRollback params(AdmissionParams);  // of the application in the window
  const Dataset::RowScope scope(List(), first);
  LoadParamsOfApplication(List());
  const int places = AdmissionParams.ByOrder ? AdmissionParams.MaxApplicants.trimmed().toInt() : 0;
  const QString field = List()["UFID"].Text();
  int admitted = std::min(ePocet.Text().toInt(), RowsAhead());
  for (int row = 0; row < first; ++row) {
    const Dataset::RowScope before(List(), row);
    admitted += List()["UFID"].Text() == field && IsAdmittingResult(List()["UVPR"].Text());
  }
  return places == 0 || admitted <= places ||
         AskYesNo(
             QString(
                 "Děkan stanovil nejvyšší počet přijímaných uchazečů na %1, přijato by jich bylo až %2.\r\nChcete pokračovat")
                 .arg(places)
                 .arg(admitted),
             true);
}

bool Differ(Dataset& list, const auto& value) {
  QSet<QString> values;
  for (int row = 0; row < list.Count(); ++row) {
    const Dataset::RowScope scope(list, row);
    values << value(list);
  }
  return values.size() > 1;
}

void TFUchPrij::Begin(ListWalk& walk) {
  if (!share_.Begin(walk, List(), { eVPR.Text(), ePocet.Text() }))
    for (TLabel* surname : { &LUchOd, &LUchDo }) surname->SetText({});
  field_.clear();
  severalYears_ = Differ(List(), [](Dataset& listed) { return listed["USKR"].Text(); });
  severalKinds_ =  // elsewhere a study may begin as a course, and both are admitted alike
      AtUniversity() &&
      Differ(List(), [](Dataset& listed) { return IsDegreeStudy(listed["UDRUH"].AsLetter()) ? "A" : "N"; });
  last_.clear();
  walk.Name = NameOfListedApplicant;
  walk.Before = [this](Dataset& listed) { return Takes(listed); };
}

QString TurnedDown(const QString& result) {
  return "podle bodů a parametrů oboru má výsledek \"" + GetCodeName("VPR", result) + "\"";
}

// Whom the dean has admitted without the examination stands first in the order. He keeps that result, and his place.
bool TFUchPrij::StaysAdmitted(const QString& result) const {
  return !selects_ && eVPR.Text() == "10" && IsGivenByHand(result);
}

QString TFUchPrij::WhyLeftOut(int application) {
  const QString wanted = eVPR.Text();
  holdsPlace_ = false;
  QueryRows row = Rows("select * from PRIHLASKA where UIDENT = :ID", { { "ID", application } });
  if (row.Empty()) return {};
  if (severalYears_) {  // also who was admitted then takes no place now
    LoadParamsOfApplication(row);
    if (!LimitsHoldFor(row)) return kOfFormerAdmission;
  }
  // Those of courses have no points that could turn the result down, and places of their own.
  if (severalKinds_ && !selects_ && IsDegreeStudy(row["UDRUH"].AsLetter()) == IsResultOfCourses(wanted))
    return "o kurzech a o matričním studiu se rozhoduje zvlášť";
  const bool stopped = row["UZASTAVENEPRIJRIZ"].AsFlag();
  // Whom the dean has admitted without the examination stands first in the order, and would take the place of one who
  // sits it.
  if (const QString why = selects_ ? WhyNotExamined(row) : QString(); !why.isEmpty()) return why;
  if (row[Column()].Text() == wanted && !(selects_ && stopped)) return {};
  if (StaysAdmitted(row["UVPR"].Text()) && !stopped) return {};
  if (IsApplicantFileElsewhere(row["USPIS"].Text())) return "přihláška je uzamčena pro úpravy";
  if (stopped) return "přijímací řízení je zastavené";
  if (selects_) return {};
  if (sparesExceptions_ && IsGivenByHand(row["UVPR"].Text())) return "zůstává přijat(a)";
  if (const QString why = WhyResultStands(row); !why.isEmpty()) {
    LoadParamsOfApplication(row);
    holdsPlace_ = wanted == "10" && row["UVPR"].Text() == "30" && AdmissionParams.ByOrder;
    return why;
  }
  const QString result = ResultIfGiven(row, wanted);
  return result == wanted || wanted == kTakenBack ? QString() : TurnedDown(result);
}

// The places are those of one field. When fewer of it can be taken, or the list mixes several, the run would go on with
// the next one.
void TFUchPrij::RequireSameField(Dataset& listed) {
  const QString field = listed["UFID"].Text();
  const bool another = chooses_ && !field_.isEmpty() && field != field_;
  field_ = field;
  if (!another) return;
  chooses_ = false;  // asked once
  nextField_ = !AskYesNo(
      QString("Další v pořadí je z jiného oboru: %1 (%2)\r\nChcete do stejného počtu brát i uchazeče dalších oborů")
          .arg(NameOfListedApplicant(listed).section(": ", 1), listed["UOBOR"].Text()),
      true);
  if (nextField_) throw Abort();
}

// Who comes after the last one taken is only passed, up to the next group of the list. Who is left out takes no place.
// But when the order admits and somebody withdraws after the decisions have left, his place belongs to the next one,
// who was refused, and not to a latecomer behind him.
bool TFUchPrij::Takes(Dataset& listed) {
  const int wanted = ePocet.Text().toInt();
  share_.Reach(listed);
  counted_ = false;
  if (share_.Taken == wanted) return false;
  whyLeftOut_ = WhyLeftOut(listed["UIDENT"].AsInt());
  if (!whyLeftOut_.isEmpty() && !holdsPlace_) return true;
  RequireSameField(listed);
  const QString surname = listed["UPRIJMENI"].Text();
  counted_ = true;
  if (++share_.Taken == 1) LUchOd.SetText(surname);
  LUchDo.SetText("- " + surname);
  if (share_.Taken < wanted) return true;
  last_ << listed["UIDENT"].Text();
  if (RGzmena.ItemIndex() <= 0) Interrupt();
  return true;
}

// The rules of the field may turn a result down. Then the application stays as it was, and the user learns of it.
void TFUchPrij::Step(Dataset& listed) {
  if (!whyLeftOut_.isEmpty()) throw LeftOut{ whyLeftOut_ };
  const int application = listed["UIDENT"].AsInt();
  const QString value = eVPR.Text(), current = QString("select %1 from PRIHLASKA where UIDENT = :ID").arg(Column());
  const auto stored = [&] { return Value(current, { { "ID", application } }).toString(); };
  if (const QString result = stored(); result == value || StaysAdmitted(result)) return;
  ChangeListedApplication(listed, [&](Dataset& row) {
    const bool examinedAfterAll = !selects_ && IsGivenByHand(row["UVPR"].Text()) && !IsGivenByHand(value);
    row[Column()].Set(value);
    if (examinedAfterAll) TakeCommonParts(row);
  });
  if (const QString result = stored(); !selects_ && result != value && value != kTakenBack)
    throw LeftOut{ TurnedDown(result) };
}

// The last place may have gone to one of several who stand on it. Others behind may have been taken before, by a limit
// that the field has no more. Those whose refusal has left compete also when only latecomers are listed. Only the
// office can take more or fewer.
std::vector<Around> TFUchPrij::AroundLast() const {
  const QString listed = " and UIDENT in (select UIDENT from NUCHA where " + ShownListCondition() + ")";
  const QString last = "UIDENT in (" + DefaultIfEmpty(last_.join(", "), "0") + ")";
  if (selects_) {
    const int mark = eVPR.Text().toInt();
    return { { last, QString("nvl(UBODY1, 0) <> %1").arg(mark) + listed, "=", "=",
               "Stejně jako poslední vybraný se umístili i další uchazeči, kteří vybráni nejsou" },
             { last, QString("UBODY1 = %1").arg(mark) + listed, ">", "<",
               "Hůře než poslední vybraný se umístili i další uchazeči, kteří už vybráni jsou" } };
  }
  const QString admitted = last + " and UVPR in ('10', '40', '50', '71', '79', '89')";
  const QString undispatched = "UVPR = '10' and " + DayOfDispatch("PRIHLASKA.UIDENT") + " is null" + listed;
  // Latecomers may have places of their own, so those who were refused are compared by points, but at the faculty that
  // adds up places.
  const QString better = SameCode(Settings().PerExamRankingFaculty, CurrentFaculty) ? "<" : "";
  return { { admitted, "UVPR = '30'" + listed, "=", "=",
             "Stejně jako poslední přijatý se umístili i další uchazeči, kteří přijati nejsou" },
           { admitted, "UVPR = '10'" + listed, ">", "<",
             "Hůře než poslední přijatý se umístili i další uchazeči, kteří už přijati jsou" },
           { undispatched,
             "UVPR = '30' and nvl(UPRIJAT, 'N') <> 'A' and " + DayOfDispatch("NUCHA.UIDENT") + " is not null", better,
             ">", "Lépe než poslední přijatý se umístili i uchazeči, kterým už odešlo rozhodnutí o nepřijetí" } };
}

void TFUchPrij::NameThoseAround() const {
  const bool takes = selects_ ? eVPR.Text().toInt() > 0 : eVPR.Text() == "10";
  if (!takes || !QStringList{ "UPORADI", "UZK" }.contains(ResultInOrder())) return;
  for (const auto& [last, others, places, points, introduction] : AroundLast()) {
    QStringList named;
    const bool byPlaces = IsInOrderOfPlaces() && !places.isEmpty();
    for (Dataset& one :
         Rows(QString(R"(
           select UIDENT, UPRIJMENI, UJMENO
             from NUCHA
             join (select UFID FID, USKR SKR, nvl(UBEH, '1') BEH, max(UPORADI) MISTO, min(UZK) BODY
                     from PRIHLASKA where %1 group by UFID, USKR, nvl(UBEH, '1'))
               on FID = UFID and SKR = USKR and BEH = nvl(UBEH, '1')
            where %2 and nvl(UZASTAVENEPRIJRIZ, 'N') <> 'A' and %3
            order by UPRIJMENI, UJMENO, UIDENT)")
                  .arg(last, others, byPlaces ? "UPORADI " + places + " MISTO" : "UZK " + points + " BODY")))
      named << one["UPRIJMENI"].Text() + " " + one["UJMENO"].Text() + " (" + one["UIDENT"].Text() + ")";
    if (!named.isEmpty())
      ShowMsg(introduction + ":\r\n\r\n" + named.join("\r\n"), { .Alignment = Align::Left, .AsMemo = true });
  }
}

void TFUchPrij::End(const WalkEnd& end) {
  const bool finished = share_.Taken == ePocet.Text().toInt() && RGzmena.ItemIndex() <= 0;
  const bool undone = share_.End(end, List(), finished);
  if (undone && counted_) --share_.Taken;
  if (std::exchange(nextField_, false)) share_ = {};  // the next field has places of its own
  ShowWalkFaults(end);
  NameThoseAround();
  // Whoever presses Enter once more does not want to admit as many again.
  (finished && !undone ? static_cast<TControl&>(BZmiz) : ePocet).SetFocus();
}

void SelectApplicants(TFUchazec& f, int round) {
  f.ShowListTab();
  if (SameCode(Settings().HalfFieldFaculty, CurrentFaculty)) return OpenHalfFieldRanking(round);
  if (!f.HasRow()) return void(ShowMsg("Není z čeho vybírat"));
  if (!BroughtToFront(TFUchPrij::The())) TFUchPrij::The().Start(true);
}

}  // namespace

static const ApplicantCommands commands([](TFUchazec& f) {
  f.MHromPrij.OnClick = OpeningBatch(
      TFUchPrij::The, [] { TFUchPrij::The().Start(false); }, "Není koho přijímat");
  f.MVyber1.OnClick = [&f](TComponent*) { SelectApplicants(f, 1); };
  f.MVyber2.OnClick = [&f](TComponent*) { SelectApplicants(f, 2); };
  f.MVyber3.OnClick = [&f](TComponent*) { SelectApplicants(f, 3); };
});

static const ApplicantPicture picture("FUchPrij", [](TFUchazec&) {
  TFUchPrij::The().Start(false);
  return &TFUchPrij::The();
});
