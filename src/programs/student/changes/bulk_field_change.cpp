// Two corrections of all listed studies that keep their programme: another field, or another place of teaching. Without
// a date the new value holds from the beginning of the study.
#include "common/sql/transactions.h"
#include "common/text/dates_and_holidays.h"
#include "domain/checks/error_lines_window.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/rules/diploma_number.h"
#include "domain/rules/history_rows.h"
#include "domain/rules/state_register_codes.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_field_rules.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/study_record_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/ui/pictures.h"
#include "programs/student/bulk/listed_studies.h"
#include "programs/student/changes/field_change_dialog.h"
#include "programs/student/changes/graduation_followups.h"
#include "programs/student/window/list_refresh.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_datasets.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

namespace {

// Carries out the course common to both corrections. The derived dialog checks its input in Work,
// calls CheckDate and then Run; Run walks the list and hands each study to Correct, which asks
// WhyNotChanged and then lets Set write the new values.
struct BulkCorrection : FieldChangeDialog {
  UI(TEdit, e2Pozn)

  using FieldChangeDialog::FieldChangeDialog;

 protected:
  void LayOut(const Item& value);
  // Stores the entered day in date_. It has to come before Run, because Correct and HoldsLater
  // read date_, and a null date_ means that the value holds from the beginning.
  bool CheckDate();
  // The value to be replaced holds since a later day. That of the same day was an error.
  bool HoldsLater(Dataset& study, const char* since) const { return !date_.isNull() && study[since].AsDay() > date_; }
  void Run(const QString& what, const QString& stop);
  // An empty answer lets the study be changed. Another text leaves the study out and is shown to
  // the user behind the student's name, so it is worded as the rest of a sentence. It is asked
  // before the transaction opens.
  virtual QString WhyNotChanged(Dataset& study) = 0;
  // Called inside the transaction and the batch edit; Correct posts afterwards, so an
  // implementation just assigns fields.
  virtual void Set(Dataset& study) = 0;

  QDate date_;
  QStringList notes_;  // what else has changed

 private:
  void Correct(Dataset& study, const QDateTime& started);
};

void BulkCorrection::LayOut(const Item& value) {
  Body({ value, Label("Nevyplněné datum znamená opravu chyby (odjakživa)"), Lines({ { Label("Poznámka do Průběhu studia"), e2Pozn } }),
         LJmeno, Row({ Fill(Prubeh), LPrubeh }), RunButtons() },
       560);
  e2Pozn.SetMaxLength(60);
}

bool BulkCorrection::CheckDate() {
  if (!CheckDateEdit({ eDatum, "Datum změny" })) return false;
  date_ = EnteredDate(eDatum).date();
  // An entered day needs no question. An empty one rewrites the value from the beginning, so the
  // user has to confirm it.
  return !date_.isNull() ||
         Ask({ eDatum },
             "Datum změny smí být prázdné jen při změně od zápisu do stud. programu.\r\nOpravdu je to oprava chyby");
}

void BulkCorrection::Correct(Dataset& study, const QDateTime& started) {
  // A study with another field, kind, form or faculty throws Error and not LeftOut, which ends the
  // whole run without asking whether to go on. The faculty is named in the message when it is what
  // differs.
  if (!IsOfFirstField(study)) {
    throw Error(study["SFAK"].Text() != first_.Faculty ? "Končím. Student má jiný druh, FST, obor studia nebo fakultu"
                                                       : "Končím. Student má jiný druh, FST nebo obor studia");
  }
  // With the date 1 September, a study ended on 30 June or on 1 September itself is left out,
  // while one ended on 2 September goes on to the next test. Without a date the test is skipped,
  // because the correction then covers the whole study.
  if (!date_.isNull() && study["SDSTAV"].AsDay() <= date_ && IsEnded(study["SSTAV"].AsLetter()))
    throw LeftOut{ "absolvoval nebo zanechal před zadaným datem." };
  // The day of enrolment itself is accepted: for an enrolment on 1 October, 30 September is too
  // early and 1 October passes.
  if (!date_.isNull() && date_ < study["SDSTUPR"].AsDay())
    throw LeftOut{ "se zapsal(a) do studijního programu až " + DateToText(study["SDSTUPR"].AsDay()) };
  if (const QString why = WhyNotChanged(study); !why.isEmpty()) throw LeftOut{ why };

  // The commit comes after both the changed study and its history row, so that an error in either
  // one keeps the other from being committed.
  DbTransaction together;
  BatchEdit edit(BatchEdit::Changes);
  Set(study);
  edit.Post();
  QStringList errors;
  // Without a date the row is dated by the day on which the run started. An empty note writes no
  // row at all, and a negative result means that the insert failed, with the reasons collected in
  // errors.
  const HistoryRow note{ .Id = study["SIDENT"].AsInt(),
                         .Type = "*",
                         .Since = date_.isNull() ? started.date() : date_,
                         .Note = e2Pozn.Text().trimmed(),
                         .Changed = started,
                         .Errors = &errors };
  if (!note.Note.isEmpty() && InsertHistoryRow(note) < 0) throw Error(errors.join("\r\n"));
  together.Commit();
}

void BulkCorrection::Run(const QString& what, const QString& stop) {
  // Read once for the whole run, so the history rows of all the studies carry the same time of
  // change even when the walk lasts past midnight.
  const QDateTime started = GetServerDateTime();
  notes_.clear();
  const WalkEnd end = WalkStudies([&](Dataset& study) { Correct(study, started); });
  ShowBatchEnd("Změna " + what + (end.Why == WalkEnd::Finished ? " dokončena" : " přerušena") + stop, end);
  ShowErrorLines({ .Lines = notes_, .Caption = Caption() + ": co se ještě změnilo" });
}

// Changes the field while the study programme stays. Work fills to_ and codes_ once, before the
// walk, and Set writes the same values into each study.
struct TFObDatObor : BulkCorrection {
  TFObDatObor();

 private:
  bool Work() override;
  QString WhyNotChanged(Dataset& study) override;
  void Set(Dataset& study) override;

  ProgrammeKey to_;
  SimsCodes codes_;
};

TFObDatObor::TFObDatObor() : BulkCorrection("FObDatObor", "Hromadná změna oboru bez změny stud. programu") {
  LayOut(FieldLines("Nový obor"));
  eFidKod.SetText(first_.Fid);
  btFidObor.OnClick = [this](TComponent*) {
    // Offers fields of the same kind and form whose STUPR equals that of the present field. Nvl
    // turns a missing STUPR into '-' on both sides, because in SQL null = null is not true and two
    // fields without a programme would not match.
    PickField(
        { "DRUH = :OWN_KIND and FST = :OWN_FORM and OBOR in (select B.KOD from OBOR A, OBOR B"
          " where A.KOD = :OWN_FIELD and Nvl(A.STUPR, '-') = Nvl(B.STUPR, '-'))",
          { { "OWN_KIND", first_.Kind }, { "OWN_FORM", first_.Form }, { "OWN_FIELD", first_.Field } } });
  };
}

bool TFObDatObor::Work() {
  // The count is taken before the first look-up, so that WasReadSince below notices a failure in
  // Chosen or in the checks that follow it.
  const int failures = MainSession().Failures();
  to_ = Chosen();
  codes_ = {};
  if (to_.Fid.isEmpty() || to_.Fid == first_.Fid) return Refuse({ eObor }, "Zadejte nový obor studia");
  if (!CheckFieldOfStudy({ eObor, "OBOR", true }, first_, UsedFor::Students)) return false;
  // For degree kinds both programme codes of the new field must equal those of the current study,
  // otherwise this would be a change of programme. For other kinds codes_ stays empty, and Set
  // writes it that way.
  if (IsDegreeStudy(first_.Kind.left(1))) {
    if (!CheckSimsCodes(to_.Fid, FStudent->QStud1["SROKP"].AsInt(), AccreditedFor::Existence, codes_)) return false;
    if (codes_.Programme != firstProgramme_ || codes_.Programme2 != firstProgramme2_)
      return Refuse({ eObor }, "Změnou oboru se mění studijní program. Nic nedělám.");
  }
  // The date comes last, so the question about an empty date is not put to the user when something
  // else already forbids the change.
  if (!WasReadSince(failures) || !CheckDate()) return false;
  Run("oboru", ".");
  // Reached after an interrupted run too, so the dialog closes in both cases.
  return true;
}

QString TFObDatObor::WhyNotChanged(Dataset& study) {
  // A study with financing 13 may move to just one field, the one in the settings. A study without
  // it may not move to a field that requires this financing for its faculty and day of enrolment.
  if (study["SFINANCE"].Text() == "13") {
    if (to_.Field != Settings().Financing13FieldCode) return "má financování 13, nelze měnit obor na jiný";
  } else if (RequiresFinancing13(first_.Faculty, to_.Field, study["SDSTUPR"].AsDay())) {
    return "nelze měnit obor na " + to_.Field;
  }
  // A filled SDOBOR means that the field has already changed once. A value that holds from the
  // beginning would wipe out that change, so such a study needs a date.
  if (date_.isNull() && !study["SDOBOR"].IsNull()) return "už měl změnu oboru, nelze měnit \"odjakživa\".";
  // With SDOBOR on 1 October, the date 1 September leaves the study out, while 1 October replaces
  // the value.
  return HoldsLater(study, "SDOBOR") ? "má obor změněný později" : "";
}

void TFObDatObor::Set(Dataset& study) {
  // The new field goes in first, because the helpers below are handed the study itself.
  study["SFID"].Set(to_.Fid);
  study["SOBOR"].Set(to_.Field);
  study["SDOBOR"].Set(date_);
  // The old plan is read before FollowSpecialisation and PlanOfField run, since DescribePlanChange
  // needs both the old and the new one.
  const QString plan = study["SPLAN"].Text(), specialisation = FollowSpecialisation(study);
  study["SPLAN"].Set(PlanOfField(study));
  study["SNOBOR1"].Set(codes_.Field1);
  study["SNOBOR2"].Set(codes_.Field2);
  study["SCZV"].Set(codes_.Course);
  const QStringList stillPrinted{ codes_.Field1, codes_.Field2, "XXXXX" };
  // With the fields X and Y, a stored X or Y stays and Z is cleared. Without a second field the
  // value is cleared whatever it was.
  if (codes_.Field2.isEmpty() || !stillPrinted.contains(study["SDIPLOBOR"].Text())) study["SDIPLOBOR"].Clear();

  QStringList changes{ DescribePlanChange(plan, study["SPLAN"].Text()), specialisation,
                       FollowPartnerUniversities(study, first_.Fid) };
  if (study["SSTAV"].AsLetter() == 'A') {
    if (IsDegreeOrRigorous(study["SDRUH"].Text())) CompareTitleWithField(study, changes);
    changes << DiplomaDataSent(study["SIDENT"].AsInt());
  }
  // A helper with nothing to report gives an empty text, which would otherwise become an empty
  // line in the closing window.
  changes.removeAll(QString());
  for (const QString& change : changes)
    notes_ << LJmeno.Text() + " (ID studia " + study["SIDENT"].Text() + "): " + change;
}

struct TFObDatObec : BulkCorrection {
  TFObDatObec();

 private:
  bool Work() override;
  QString WhyNotChanged(Dataset& study) override;
  void Set(Dataset& study) override;

  // Taken from the study that was current at opening. Other listed studies may have another
  // municipality, since IsOfFirstField does not compare it.
  const QString firstTown_ = FStudent->QStud1["SVYOBEC"].Text();
};

// The controls of the field hold the municipality here.
TFObDatObec::TFObDatObec() : BulkCorrection("FObDatObec", "Obec výuky - hromadná změna") {
  LayOut(Lines({
      { Label("Obec výuky"), Coded(eObor, eFidNazev, btFidObor) },
      { Label("&Datum změny"), Row({ eDatum, Spring }) },
  }));
  SetVisible({ eFidKod, LDruh2, LFst2, LFak2, LFID_old }, false);
  btFidObor.SetHint({});
  // The base made this edit read-only and gave it its own key handler, because there the code
  // comes from the picker. Here the code is typed, so both are undone before BindCodeList takes
  // the controls over.
  eObor.SetReadOnly(false);
  eObor.OnKeyDown = {};
  eObor.SetText(firstTown_);
  BindCodeList({ .Table = "OBEC", .CodeEdit = &eObor, .NameEdit = &eFidNazev, .Picker = &btFidObor, .Required = true });
}

bool TFObDatObec::Work() {
  if (eObor.Text() == firstTown_) return Refuse({ eObor }, "Nemění se obec výuky. Nic nedělám.");
  if (!CheckCode({ eObor, "obec výuky", true }, { .Table = "OBEC" }) || !CheckDate()) return false;
  Run("obce výuky", {});
  return true;
}

QString TFObDatObec::WhyNotChanged(Dataset& study) {
  if (date_.isNull() && !study["SDVYOBEC"].IsNull()) return "už měl změněnou obec výuky, nelze měnit \"odjakživa\".";
  // Work compares the new code with the first study alone, so a study that already has it is found
  // here.
  if (study["SVYOBEC"].Text() == eObor.Text()) return "už má zadávanou obec výuky";
  return HoldsLater(study, "SDVYOBEC") ? "má obec výuky změněnou později" : "";
}

void TFObDatObec::Set(Dataset& study) {
  study["SVYOBEC"].Set(eObor.Text());
  study["SDVYOBEC"].Set(date_);
}

template <class Dialog>
void CorrectListedStudies(const QString& what) {
  if (!HasListedStudies("Není komu měnit " + what)) return;
  const bool faculties = Settings().TeachingPlaceQuestionInstallations.Contains(InstallationCode);
  const QString question =
      "Všichni ve filtru musí mít stejný obor, druh, formu studia%1.\r\nOpravdu chcete změnit všem studentům\r\nve filtru %2";
  if (!AskYesNo(question.arg(faculties ? "\r\na fakultu" : "", what), true)) return;
  // The constructor of the dialog copies its starting values from the current study, so the study
  // is reloaded before the dialog is created.
  ReloadCurrentStudy();
  Dialog dialog;
  dialog.ShowModal();
  RefreshIfListed(dialog.Changed ? QStringList("SOBOR") : QStringList());
}

template <class Dialog>
TForm* Pictured(const QString&) {
  // The dialog reads FStudent in its constructor, so the main window has to be set up first.
  Picture::All().at("FStudent")("1");
  return new Dialog;
}

}  // namespace

static const StudentCommands commands([](TFStudent& f) {
  f.MHromObor.OnClick = [](TComponent*) { CorrectListedStudies<TFObDatObor>("obor"); };
  f.MHromVyObec.OnClick = [](TComponent*) { CorrectListedStudies<TFObDatObec>("obec výuky"); };
});

static const Picture field("FObDatObor", Pictured<TFObDatObor>), town("FObDatObec", Pictured<TFObDatObec>);
