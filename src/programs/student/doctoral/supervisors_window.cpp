// Who supervises a doctoral study and who advises on it, and from when to when. The study's own columns follow: they
// name the supervisor and the first consultant of today.
#include "common/forms/picker_key.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/rules/study_codes.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/house.h"
#include "platform/ui/pictures.h"
#include "programs/student/doctoral/study_supervisors.h"
#include "programs/student/exams/teacher_choice.h"
#include "programs/student/record/study_post.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_commands.h"
#include "shell/record_editor.h"
#include "shell/session_state.h"

namespace {

// The space at the end joins it to the next sentence in Check; Remove uses the text alone and
// trims it.
const QString kAppointed = "K této funkci byl vydán jmenovací dekret, lze ji jen ukončit. ";

// The grid and the fields work on QZam, and editor_ drives them: OK leads through Check to Store,
// deleting leads to Remove. Both end in CopyIntoStudy, which carries the change over to the study
// and its dissertation.
struct TFKonzultanti : TVanteroForm {
  UI(TOraQuery, QZam)
  UI(TDBGrid, GZam)
  UI(TPanel, pEdit)
  UI(TDBEdit, EditZAMKOD, EditUCTYP, EditDOD, EditDDO)
  UI(TEdit, eUcitel)
  UI(TBitBtn, btUcitel)
  UI(TComboBox, cbUcTyp)
  UI(TDBRadioGroup, rgTyp)
  UI(TButton, bNovy, bOprava, bSmazat, bOK, bNavrat, bZmiz)

  // The row of the study is that of the main window, which writes its history.
  TFKonzultanti(int study, Dataset* record, bool editable);

 private:
  void FillNew();
  void Choose();
  QString FacultyOfTeacher();
  bool IsAppointed();
  QString OverlapFault();
  QString OtherFunction();
  bool Check();
  void Store();
  void Remove();
  void CopyIntoStudy(const QStringList& functions);

  const int study_;
  // Null when there is no study row to follow; the list is then edited alone.
  Dataset* const record_;
  // Declared after the controls because it refers to them, and members are initialised in the
  // order of declaration.
  RecordEditor editor_{ { .Rows = QZam,
                          .Key = "ID",
                          .Ok = bOK,
                          .Cancel = bNavrat,
                          .New = &bNovy,
                          .Edit = &bOprava,
                          .Delete = &bSmazat,
                          .Grid = &GZam,
                          .Fields = &pEdit,
                          .FirstField = &EditZAMKOD,
                          .Added = [this] { FillNew(); },
                          .Save = { .Check = [this] { return Check(); }, .Store = [this](QStringList&) { Store(); } },
                          .Remove = [this] { Remove(); },
                          .ModeChanged = [this](bool editing) { rgTyp.SetEnabled(editing); } } };
};

TFKonzultanti::TFKonzultanti(int study, Dataset* record, bool editable)
    : TVanteroForm("FKonzultanti", "Školitelé a konzultanti"), study_(study), record_(record) {
  const Item fields = Lines({
      { Label("Učitel"), Coded(EditZAMKOD, eUcitel, btUcitel) },
      { Label("Funkce"), rgTyp },
      { Label("Typ učitele"), Coded(EditUCTYP, cbUcTyp) },
      { Label("Od"), EditDOD, Row({ Label("do"), EditDDO, Spring }) },
  });
  Body({ Fill(GZam), In(pEdit, { fields }),
         Buttons({ bNovy("No&vý"), bOprava("O&prava"), bSmazat("&Smazat") },
                 { bOK("&OK"), bNavrat("&Návrat"), bZmiz("&Zmiz") }) },
       720, 420);
  AsksAtEscape = false;  // the editor asks
  for (TDBEdit* date : { &EditDOD, &EditDDO }) date->SetWidth(86);
  rgTyp.DataField = "TYP";
  rgTyp.SetItems({ "školitel", "konzultant", "konzultant 2", "konzultant 3" });
  rgTyp.Values = { "S", "K", "K2", "K3" };
  rgTyp.SetColumns(4);
  eUcitel.SetReadOnly(true);
  EditZAMKOD.OnChange = [this](TComponent*) { eUcitel.SetText(GetCodeName("ZAM", EditZAMKOD.Text())); };
  OpenPickerByKey(EditZAMKOD, btUcitel);
  btUcitel.OnClick = [this](TComponent*) { Choose(); };

  QZam.AddCalculated("CFUNKCE", DataType::Text, 20);
  QZam.AddCalculated("CUCITEL", DataType::Text, 200);
  QZam.CalcFields = [this] {
    // Items and Values of rgTyp run in parallel: K2 stands at position 2 and gives "konzultant 2".
    // An unknown code has position -1 and leaves the column empty.
    QZam["CFUNKCE"].Set(rgTyp.Items().value(rgTyp.Values.indexOf(QZam["TYP"].Text())));
    QZam["CUCITEL"].Set(GetCodeName("ZAM", QZam["ZAMKOD"].Text()));
  };
  GZam.AddColumn("CFUNKCE", "Funkce", 110);
  GZam.AddColumn("ZAMKOD", "Kód", 70);
  GZam.AddColumn("CUCITEL", "Učitel", 280);
  GZam.AddColumn("DOD", "Od", 86);
  GZam.AddColumn("DDO", "Do", 86);
  QZam.SetSql("select * from ZAM2STUDIUM where SIDENT = :STUDY order by decode(TYP, 'S', 0, 1), TYP, DOD, ID",
              { { "STUDY", study } });
  QZam.GuardedColumns = { "ZAMKOD", "TYP", "DOD", "DDO" };  // whoever ends a function means this teacher's
  RunQuery(QZam, "Nepodařilo se načíst školitele a konzultanty");
  editor_.Start(editable);
  BindCodeList({ .Table = "TUCIT", .CodeEdit = &EditUCTYP, .Picker = &cbUcTyp });
}

void TFKonzultanti::FillNew() {
  QZam["SIDENT"].Set(study_);
  // Only a proposal, which the user can change in rgTyp before saving.
  QZam["TYP"].Set(QZam.Count() > 1 ? "K" : "S");
  QZam["DOD"].Set(Clock().date());
}

void TFKonzultanti::Choose() {
  if (const std::optional<QString> teacher = ChooseTeacher({ .Faculty = FacultyOfTeacher() }))
    QZam["ZAMKOD"].Set(*teacher);
}

// The study names its supervisor and first consultant itself, and takes those of its faculty only. Empty = any.
QString TFKonzultanti::FacultyOfTeacher() {
  // Choose limits the picker by this and Check the entered code, so both follow the same faculty.
  // It goes by the edited function: changing K to K2 lifts the limit.
  if (!QStringList{ "S", "K" }.contains(QZam["TYP"].Text())) return {};
  return Value("select SFAK from STUDIUM where SIDENT = :STUDY", { { "STUDY", study_ } }).toString();
}

bool TFKonzultanti::IsAppointed() {
  // Asks the database by the row's ID, so it judges the stored row and not the edit in progress.
  return Value("select count(*) from ZAM2STUDIUM s where s.ID = :ID and " + HasDecree(),
               { { "ID", QZam["ID"].AsInt() } }, "Nepodařilo se zjistit jmenovací dekret")
             .toInt() > 0;
}

// The text is empty when nobody else holds the function in the edited period.
QString TFKonzultanti::OverlapFault() {
  // An open end becomes the last day of 9999, so the query can compare it like any other. Two
  // periods meet when each begins no later than the other ends, both days included: against one
  // that ends on 31 January, a start on 31 January is refused and one on 1 February passes. The
  // row itself is left out by its ID.
  const QDate until = QZam["DDO"].IsNull() ? QDate(9999, 12, 31) : QZam["DDO"].AsDay();
  const QVariant other = Value(R"(
    select min(ZAMKOD) from ZAM2STUDIUM
     where SIDENT = :STUDY and TYP = :KIND and ID <> :ID
       and (DOD is null or trunc(DOD) <= :UNTIL) and (DDO is null or DDO >= :SINCE))",
                               { { "STUDY", study_ },
                                 { "KIND", QZam["TYP"].Text() },
                                 { "ID", QZam["ID"].AsInt() },
                                 { "SINCE", QZam["DOD"].AsDay() },
                                 { "UNTIL", until } });
  // Several holders are reduced to one by min, which gives null when there is none.
  if (other.isNull()) return {};
  return "V zadaném období už má tuto funkci " + GetCodeName("ZAM", other.toString()) + ".\r\nNejprve ji ukončete.";
}

// A dissertation names each person once: with one who stands there twice it cannot be saved. The text is empty when he
// has no other function.
QString TFKonzultanti::OtherFunction() {
  const QDate until = QZam["DDO"].IsNull() ? QDate(9999, 12, 31) : QZam["DDO"].AsDay();
  // The same test of periods as in OverlapFault, but for one teacher in whatever function. An
  // opponent has no period here, so he counts regardless of the dates.
  return Value(R"(
    select min(FUNCTION)
      from (select decode(TYP, 'S', 'školitel', 'konzultant') FUNCTION from ZAM2STUDIUM
             where SIDENT = :STUDY and ZAMKOD = :TEACHER and ID <> :ID
               and (DOD is null or trunc(DOD) <= :UNTIL) and (DDO is null or DDO >= :SINCE)
            union all
            select 'oponent disertační práce' from DIPL
             where DIDENT = :STUDY and DTYP = 'I' and nvl(DUZAVRENO, '-') not in ('V', 'W', 'X')
               and :TEACHER in (DOPONENT, DOPONENT2, DOPONENT3, DOPONENT4)))",
               { { "STUDY", study_ },
                 { "TEACHER", QZam["ZAMKOD"].Text() },
                 { "ID", QZam["ID"].AsInt() },
                 { "SINCE", QZam["DOD"].AsDay() },
                 { "UNTIL", until } })
      .toString();
}

bool TFKonzultanti::Check() {
  const CheckedItem from{ EditDOD, "Od", true };
  const CheckedItem to{ EditDDO, "Do" };
  // A decree names its teacher and his function.
  const bool another = QZam["ZAMKOD"].Changed() || QZam["TYP"].Changed();
  // Only a change of teacher or function is refused; the dates stay open, so that an appointed
  // teacher's function can be ended.
  if (another && IsAppointed())
    return Refuse({ EditZAMKOD }, kAppointed + "Nového učitele zadejte tlačítkem " + Quoted("Nový") + ".");
  // The chain stops at the first check that fails. The comparison and the queries below rely on
  // the dates having passed it.
  if (!CheckCode({ EditZAMKOD, "Učitel", true }, { .Table = "ZAM", .Faculty = FacultyOfTeacher() }) ||
      !CheckRadioGroupSelected(rgTyp, "Funkce") || !CheckCodeListBinding(cbUcTyp, "Typ učitele") ||
      !CheckDateEdit(from) || !CheckDateEdit(to, { .After = Future::Allowed }))
    return false;
  if (!QZam["DDO"].IsNull() && !CompareDateEdits(from, to, { .OrEqual = true })) return false;
  if (const QString overlap = OverlapFault(); !overlap.isEmpty()) return Refuse(from, overlap);
  // Asked only when the teacher or the function has changed, so moving a date does not repeat the
  // question. Unlike an overlap, two functions of one person may be confirmed.
  if (const QString other = another ? OtherFunction() : QString(); !other.isEmpty()) {
    const QString question = "%1 už je u studenta %2. Disertační práci pak nelze uložit.\r\nOpravdu má mít obě funkce";
    if (!Ask({ EditZAMKOD }, question.arg(GetCodeName("ZAM", QZam["ZAMKOD"].Text()), other))) return false;
  }
  // An end date that was not touched is not questioned again.
  return !QZam["DDO"].Changed() || AcceptsDeadline({ EditDDO, "Do" }, QZam["DDO"].AsDay());
}

// The study names those who hold a function today, so a row of other days changes nothing in it.
static bool HoldsToday(const QDate& since, const QDate& until) {
  const QDate today = Clock().date();
  // Both days count and a missing one leaves that side open. A function that starts tomorrow does
  // not hold yet; the study is left to take it later through FollowListsOfSupervisors.
  return (since.isNull() || since <= today) && (until.isNull() || today <= until);
}

void TFKonzultanti::Store() {
  Change("lock table ZAM2STUDIUM in share row exclusive mode");  // a colleague may have saved since the check
  // Oracle keeps the lock until the transaction ends, so nobody can add a row between this second
  // test and the post.
  if (const QString overlap = OverlapFault(); !overlap.isEmpty()) throw Error(overlap);
  QStringList functions;
  // Both the former and the new state count. If a consultant's open end is set to yesterday, only
  // the former one holds today and gives K; TakeListedSupervisors then finds nobody for K and
  // empties the consultant in the study. If K becomes K2 today, both are passed on.
  if (HoldsToday(QZam["DOD"].OldValue().toDate(), QZam["DDO"].OldValue().toDate())) functions << QZam["TYP"].OldText();
  if (HoldsToday(QZam["DOD"].AsDay(), QZam["DDO"].AsDay())) functions << QZam["TYP"].Text();
  if (QZam["ZAMKOD"].Changed() || QZam["TYP"].Changed()) QZam["JMENOVANI"].Clear();  // the former one's, not in force
  QZam["KDO"].Set(CurrentLogin);
  QZam["KDY"].Set(Clock());
  QZam.Post();
  CopyIntoStudy(functions);
}

void TFKonzultanti::Remove() {
  if (IsAppointed()) throw Error(kAppointed.trimmed());
  QStringList functions;
  // Has to be read before the row is deleted.
  if (HoldsToday(QZam["DOD"].AsDay(), QZam["DDO"].AsDay())) functions << QZam["TYP"].Text();
  QZam.Delete();
  CopyIntoStudy(functions);
}

void TFKonzultanti::CopyIntoStudy(const QStringList& functions) {
  if (!record_) return;
  Dataset& study = *record_;
  // TakeListedSupervisors compares the list with the columns of the study, so they are read afresh
  // first.
  study.Refresh();
  // Runs on every way out, also when an error is thrown, so the main window's row is not left in
  // an unfinished edit. After a successful post there is nothing to cancel.
  const auto leaveEdit = qScopeGuard([&study] {
    if (study.Editing()) study.Cancel();
  });
  TakeListedSupervisors(study, Clock().date(), functions);
  // The row is edited only if a column was set. A change of K2 or K3 goes to the dissertation
  // alone, as the study has no columns for them, and needs no post here.
  if (!study.Editing() || !std::ranges::any_of(study.Fields(), &Field::Changed)) return;
  QStringList notes;
  // A refused post becomes an error with its notes, so that Store and Remove do not end as if the
  // study had followed.
  if (PostStudyRecord(study, true, &notes) < 0) throw Error(notes.join("\r\n"));
}

}  // namespace

static const StudentCommands commands([](TFStudent& f) {
  f.BKonzultanti.OnClick = [&f](TComponent*) {
    const int study = RequireStudy();
    // The main window must not be editing, because CopyIntoStudy refreshes this same row and may
    // cancel its edit.
    const bool editable = f.MayWrite("SUCIT") && !IsEnded(f.QStud1["SSTAV"].Text()) && !f.Editing();
    TFKonzultanti(study, &f.QStud1, editable).ShowModal();
    // Done after each closing of an editable window, whether or not anything was saved.
    if (editable) RefreshStudyAndList();
  };
});

static const Picture picture("FKonzultanti", [](const QString&) {
  // Without a study row CopyIntoStudy returns at once, so this form leaves the study's columns
  // alone.
  return new TFKonzultanti(Value("select max(SIDENT) from ZAM2STUDIUM").toInt(), nullptr, true);
});
