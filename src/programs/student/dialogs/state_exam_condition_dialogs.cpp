/*
 * Adds rows to SZZKOUS which say that a study has met the conditions of state examination
 * subjects. One dialog adds a single chosen subject with its deadline, the other lists the
 * subjects of the study's plan that have no row yet and adds the ticked ones without a deadline.
 * Both check the entries first, then open a transaction, lock the study, insert and commit. The
 * deadline and the test for an existing record are also offered to other code.
 */
#include "programs/student/dialogs/state_exam_condition_dialogs.h"

#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/subjects/subject_names.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/house.h"
#include "platform/ui/list_view.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"

// Counting by years needs three things at once: the rule permits it, the faculty is OrgFac08 and
// SKREDITNI is "N". That way is chosen before the length is tested, so a length of 0 months raises
// no Error there. ApplyCutoff matters only for the count by months.
StateExamDeadline DeadlineOfStudy(Dataset& study, const QDate& met, const DeadlineRule& rule) {
  const int id = study["SIDENT"].AsInt();
  const int months = GetFacultyParams(study["SFAK"].Text()).pmMesiceSZ;
  if (rule.MayCountByYears && SameCode(Settings().OrgFac08, study["SFAK"].Text()) && study["SKREDITNI"].Text() == "N") {
    return ComputeStateExamDeadlineByYear({ id, months, met, !study["SISP"].IsNull() });
  }
  if (months < 1) throw Error("V parametrech chybí údaj o limitu pro splnění SZ.");
  return ComputeStateExamDeadline(
      { .Study = id, .Months = months, .ConditionsMet = met, .ApplyCutoff = rule.ApplyCutoff });
}

// The count is true only for the moment of the query. TLhutaSZ therefore locks the study first, so
// that the answer still holds when it inserts.
void RequireNoConditionRecord(int study, const QString& subject) {
  const QVariant records =
      Value("select count(*) from SZZKOUS where SID = :STUDY and POVINN = :SUBJECT",
            { { "STUDY", study }, { "SUBJECT", subject } }, "Chyba při zjišťování jedinečnosti záznamu");
  if (records.toInt() > 0)
    throw Error("Záznam nelze uložit.\r\nZáznam o splněných podmínkách pro zadaný předmět již existuje.");
}

// Until the end of the transaction nobody else adds a record to the study.
static void LockConditions(int study) {
  // A record that does not exist yet cannot be locked, so the row of the study stands for all its
  // records. This works only among those who take the same lock, and only inside a transaction,
  // since the lock ends with it.
  Rows("select SIDENT from STUDIUM where SIDENT = :STUDY for update", { { "STUDY", study } });
}

namespace {

Item StudentLine(TLabel& label, const QString& name) {
  // Otherwise an ampersand in the name would be taken for the mark of an access key.
  label.SetAccelerator(false);
  label.SetBold();
  return Row({ Label("Student:"), label(name), Spring });
}

// ---- one record

struct TLhutaSZ : TVanteroForm {
  UI(TLabel, stStudent)
  UI(TEdit, EditPOVINN, EPovinn, EditVZNIK)
  UI(TSpeedButton, BPovinn)
  UI(TButton, BtnOK, BtnNavrat)

  TLhutaSZ(Dataset& study, const QString& studentName);

 private:
  void BtnOKClick(TComponent*);
  // Only a reference: the caller's row must outlive the dialog and stay on the same study, because
  // it is read again at OK.
  Dataset& study_;
};

TLhutaSZ::TLhutaSZ(Dataset& study, const QString& studentName)
    : TVanteroForm("LhutaSZ", "Ruční založení splnění podmínek SZ"), study_(study) {
  const Item fields = Lines({
      { Label("&Předmět"), Coded(EditPOVINN, EPovinn, BPovinn) },
      { Label("&Datum vzniku"), Row({ EditVZNIK, Spring }) },
  });
  Body({ StudentLine(stStudent, studentName), fields, Spring, Buttons({}, { BtnOK("&OK"), BtnNavrat("&Návrat") }) }, 520);
  EditPOVINN.SetMaxLength(10);
  EditPOVINN.SetLetters(Letters::Upper);
  EditVZNIK.SetMaxLength(10);
  // Offers subjects of the listed types that are valid in the current academic year, both limits
  // included: one valid from 2020 to 2024 is offered in 2024 but not in 2025.
  const Where stateExams{ "VPLATIOD <= :SKR and VPLATIDO >= :SKR and VTYP in ('1', '2', '3', 'D', 'I', 'M')",
                          { { "SKR", QString::number(GetFacultyParams().pmAktSkr) } } };
  BindCodeList({ .Table = "PREDM",
                 .CodeEdit = &EditPOVINN,
                 .NameEdit = &EPovinn,
                 .Picker = &BPovinn,
                 .Required = true,
                 .Condition = stateExams });
  ON(BtnOK, Click);
}

void TLhutaSZ::BtnOKClick(TComponent*) {
  if (!CheckCode({ EditPOVINN, "\"Předmět\"", true }, { .Table = "PREDM" })) return;
  if (!CheckDateEdit({ EditVZNIK, "\"Datum vzniku\"", true })) return;
  const int study = study_["SIDENT"].AsInt();
  const QString subject = TrimEntry(EditPOVINN);
  const QDate met = EnteredDate(EditVZNIK).date();
  // Worked out before the transaction, so that a faculty without a set length is refused before
  // anything is locked. This holds at a university too, although the result is then replaced by an
  // empty one.
  StateExamDeadline deadline = DeadlineOfStudy(study_, met);
  if (AtUniversity()) deadline = {};  // none runs there

  DbTransaction together;
  // The order matters: with the lock taken after the test, two users could both find no record and
  // both insert one.
  LockConditions(study);
  RequireNoConditionRecord(study, subject);
  const QVariantMap values{ { "STUDY", study },          { "SUBJECT", subject },    { "MET", met },
                            { "SINCE", deadline.Start }, { "UNTIL", deadline.End }, { "LOGIN", CurrentLogin } };
  Change(R"(
    insert into SZZKOUS (SID, TYP, POVINN, VZNIK, TERMINOD, TERMINDO, KDO, DT)
    values (:STUDY, 'RUC', :SUBJECT, :MET, :SINCE, :UNTIL, :LOGIN, sysdate))",
         values, "Chyba při ukládání záznamu");
  together.Commit();
  // Set only after the commit, so mrOk tells the caller that the record is there.
  ModalResult = mrOk;
}

// ---- the missing records of the plan

const QString kMissingSubjects = R"(
  select P_POVINN from table(fun_predmety_sz(:PLAN, :SKR))
  minus
  select POVINN from SZZKOUS where SID = :STUDY)";

// Stays open after a save, so that the remaining subjects can be added with another date. Added
// remembers for the caller that a save went through, however the window is closed later.
struct TFLhutaSZDopln : TVanteroForm {
  UI(TLabel, stStudent)
  UI(TListView, lvTyden)
  UI(TEdit, eDatum)
  UI(TButton, bOK, bNavrat)
  bool Added = false;

  TFLhutaSZDopln(Dataset& study, const QString& studentName);

 private:
  void LoadMissingConditionSubjects();
  void bOKClick(TComponent*);

  Dataset& study_;
  const int year_ = GetFacultyParams().pmAktSkr;
  // Built from study_ and year_, so it must be declared below them. The names are those of the
  // parameters in kMissingSubjects.
  const QVariantMap plan_{ { "PLAN", study_["SPLAN"].Text() },
                           { "SKR", QString::number(year_) },
                           { "STUDY", study_["SIDENT"].AsInt() } };
};

TFLhutaSZDopln::TFLhutaSZDopln(Dataset& study, const QString& studentName)
    : TVanteroForm("FLhutaSZDopln", "Doplnění evidence podmínek SZ"), study_(study) {
  Body({ StudentLine(stStudent, studentName), Fill(lvTyden), Row({ Label("&Datum splnění podmínek SZ"), eDatum, Spring }),
         Buttons({}, { bOK("&OK"), bNavrat("&Návrat") }) },
       580, 300);
  lvTyden.SetTicks(true);
  lvTyden.AddColumn("Předmět", 120);
  lvTyden.AddColumn("Název předmětu", 340);
  lvTyden.AddColumn("Ak. rok", 64);
  lvTyden.OnItemColors = [](const ListItem& item, int, Color&, Color& ink) {
    // Grey marks the subjects that will not be added.
    ink = item.Checked() ? clWindowText : clGrayText;
  };
  eDatum.SetMaxLength(10);
  ON(bOK, Click);
  LoadMissingConditionSubjects();
}

// Runs at the start and again after each save. It puts today's date back and ticks each subject
// found, so earlier choices are lost; with nothing left to add, OK is disabled.
void TFLhutaSZDopln::LoadMissingConditionSubjects() {
  eDatum.SetText(DateToText(Clock().date()));
  lvTyden.Clear();
  // The sorting is added here and not in the constant, because bOKClick uses the same text as a
  // subquery. MINUS returns each subject once.
  for (Dataset& row : Rows(kMissingSubjects + " order by 1", plan_)) {
    const QString code = row["P_POVINN"].Text();
    lvTyden.Add({ code, GetSubjectName(code, {}, year_), QString::number(year_) }).SetChecked(true);
  }
  bOK.SetEnabled(lvTyden.Count() > 0);
  ForgetTyping();
}

void TFLhutaSZDopln::bOKClick(TComponent*) {
  QStringList ticked;
  for (const auto& item : lvTyden.ListItems()) {
    if (item->Checked()) ticked << item->Caption();
  }
  if (ticked.isEmpty()) throw Error("Není nic vybráno");
  if (!CheckDateEdit({ eDatum, "\"Datum splnění podmínek SZ\"", true })) return;
  const QDate met = EnteredDate(eDatum).date();
  DeadlineOfStudy(study_, met);  // these records get none, but the faculty must have its rule

  // Selects from the missing subjects again instead of inserting the code directly. If A and B are
  // ticked and somebody has recorded A since the list was read, the insert for A adds no row and
  // only B is added.
  const QString insert = R"(
    insert into SZZKOUS (SID, POVINN, VZNIK, TYP, KDO, DT)
    select :STUDY, P_POVINN, :MET, 'RUC', :LOGIN, sysdate from (%1) where P_POVINN = :SUBJECT)";
  DbTransaction together;
  LockConditions(study_["SIDENT"].AsInt());
  for (const QString& subject : ticked) {
    QVariantMap values{ { "SUBJECT", subject }, { "MET", met }, { "LOGIN", CurrentLogin } };
    // Brings PLAN, SKR and STUDY for the subquery; STUDY also fills the column SID.
    values.insert(plan_);
    Change(insert.arg(kMissingSubjects), values, "Chyba při doplňování evidence podmínek SZ:");
  }
  together.Commit();
  Added = true;
  // The rows just added drop out of the list.
  LoadMissingConditionSubjects();
}

// The query lives on because the dialog keeps a reference to its row. The next call reopens the
// same query, so a dialog made earlier then sees the new study.
Dataset& PicturedStudy(const QString& key) {
  static Query* const study = new Query;
  study->Close();
  study->SetSql("select * from STUDIUM where SIDENT = :STUDY", { { "STUDY", key.isEmpty() ? "1" : key } });
  study->Open();
  return *study;
}

}  // namespace

bool AddStateExamConditionManually(Dataset& study, const QString& studentName) {
  return TLhutaSZ(study, studentName).ShowModal() == mrOk;
}

bool FillStateExamConditionRecords(Dataset& study, const QString& studentName) {
  TFLhutaSZDopln dialog(study, studentName);
  // The constructor has already read the list, so an empty one is known before the window is
  // shown.
  if (dialog.lvTyden.Count() == 0) return !ShowMsg("Neexistují žádné podmínky SZ pro doplnění");
  dialog.ShowModal();
  return dialog.Added;
}

// The key of the pictures is that of a study.
static const Picture one("LhutaSZ", [](const QString& key) { return new TLhutaSZ(PicturedStudy(key), "Jana Nová"); });
static const Picture missing("FLhutaSZDopln",
                             [](const QString& key) { return new TFLhutaSZDopln(PicturedStudy(key), "Jana Nová"); });
