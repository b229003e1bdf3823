/*
 * Changes the date of enrolment into the programme, SDSTUPR, in the current study row. The
 * constructor notes the date and the state as they were on opening, and Save reloads the row and
 * refuses to go on if either has changed meanwhile. SaveRecord then runs ValidateEnrolmentDate and
 * the store step, which posts the study and adjusts the validity of the person's login. For
 * someone who is only admitted, the start of that state moves along with the enrolment.
 */
#include "programs/student/dialogs/enrolment_date_change.h"

#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "domain/rules/state_register_codes.h"
#include "domain/staff/web_logins.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/study_record_checks.h"
#include "platform/ui/pictures.h"
#include "programs/student/bulk/listed_studies.h"
#include "programs/student/record/study_post.h"
#include "programs/student/record/study_row_events.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_datasets.h"
#include "shell/organisation_settings.h"
#include "shell/record_editor.h"
#include "shell/saved_field_values.h"

namespace {

const char kCheckAfterwards[] =
    "Po provedení změny je třeba provést důkladnou kontrolu záznamu o studiu, včetně průběhu studia.";
const char kStateRegister[] =
    "U studentů, kteří jsou evidováni v matrice SIMS, neměňte druh studia, fakultu ani datum zápisu do studijního programu. "
    "Taková změna způsobí v matrice SIMS vznik nového studia a původní student bude mít neukončené studium.\r\n"
    "U matričních studentů založte nového studenta.\r\n"
    "Lze použít pro opravu u nematričních studentů nebo pro opravu chyby před prvním odesláním do matriky SIMS. Je-li už "
    "student v matrice SIMS a uděláte opravu, je to oprava \"od začátku studia\" a musí se na SIMS znovu poslat celá "
    "historie studenta.";

struct TFDruh_new : TVanteroForm {
  UI(TLabel, Memo1)
  UI(TEdit, editDStupr)
  UI(TButton, bOK, bCancel)

  TFDruh_new(Dataset& study, const QString& name);

 private:
  bool FitsFirstState();
  bool ValidateEnrolmentDate();
  bool Save();

  Dataset& study_;
  // This and state_ are read through study_, so they must stay declared after it. Save compares
  // both with the reloaded row.
  const QDate stored_ = study_["SDSTUPR"].AsDay();
  const QString state_ = study_["SSTAV"].Text();
};

TFDruh_new::TFDruh_new(Dataset& study, const QString& name)
    : TVanteroForm("FDruh_new", name + ": Změna data zápisu do stud. programu"), study_(study) {
  Body({ Row({ Label("&Datum zápisu do stud. programu"), editDStupr, Spring }), Memo1(AtUniversity() ? kCheckAfterwards : kStateRegister),
         Spring, Buttons({}, { bOK("&OK"), bCancel("&Návrat") }) },
       480);
  Memo1.SetWordWrap(true);
  editDStupr.SetMaxLength(10);
  editDStupr.SetText(study["SDSTUPR"].Text());
  bOK.OnClick = [this](TComponent*) {
    // The format is checked before the date is compared or saved. An unchanged date closes the
    // window without writing, and a failed save keeps it open.
    if (!CheckDateEdit({ editDStupr, "datum zápisu do st. programu - studia", true })) return;
    if (EnteredDate(editDStupr).date() == stored_ || Save()) ModalResult = mrOk;
  };
}

// Who is only admitted is so since his enrolment, and no other day is accepted. Null: he studies.
static const char* AdmittedSince(Dataset& study) {
  // Gives the column that holds the start of the admitted state. While there is no present state
  // the next one decides, and its date is in another column.
  if (study["SSTAV"].IsNull()) return study["SNSTAV"].Text() == "X" ? "SDNSTAV" : nullptr;
  return study["SSTAV"].Text() == "X" ? "SDSTAV" : nullptr;
}

// The first state, present or past, began with the enrolment or after it. A study that says otherwise already may be
// brought nearer to that.
bool TFDruh_new::FitsFirstState() {
  // Save moves the start of this state to the new date, so the two cannot disagree.
  if (AdmittedSince(study_)) return true;
  const QDate entered = EnteredDate(editDStupr).date();
  // The earliest day among the recorded states and the present one; min() passes over missing
  // days.
  const QDate first = Value(R"(
    select min(DAY) from (select HDATUM DAY from PLATNA_HISTORIE
                           where HIDENT = :STUDY and HTAB = 'S' and HTYP = 'S'
                           union all select SDSTAV from STUDIUM where SIDENT = :STUDY))",
                            { { "STUDY", study_["SIDENT"].Value() } })
                          .toDate();
  // With a first state from 1 October and a stored enrolment on 15 October, 10 October is accepted
  // although it is still too late, because it is not later than the stored day. 20 October is
  // refused.
  return first.isNull() || entered <= first || entered <= stored_ ||
         Refuse({ editDStupr },
                "Datum zápisu nesmí být větší než datum prvního studijního stavu (" + DateToText(first) + ").");
}

// SaveRecord calls this when the new date is already in the row but not yet posted. The day is
// taken from the edit.
bool TFDruh_new::ValidateEnrolmentDate() {
  if (!FitsFirstState()) return false;
  // Such a study skips the checks of the field and the programme below.
  if (study_["SDRUH"].IsNull() && study_["SFST"].Text() == "Z") return true;
  const QString fid = study_["SFID"].Text();
  SimsCodes codes;
  // The order matters: CheckSimsCodes fills codes, and the search for a duplicate reads the
  // programme from there.
  return FindFieldParams({ .Fid = fid }, UsedFor::Students, &editDStupr) &&
         CheckSimsCodes(fid, study_["SROKP"].AsInt(), AccreditedFor::Existence, codes) &&
         !CheckDuplicateProgramme({ .Faculty = study_["SFAK"].Text(),
                                    .Programme = codes.Programme,
                                    .Kind = study_["SDRUH"].Text(),
                                    .Person = study_["SOIDENT"].AsInt(),
                                    .Study = study_["SIDENT"].AsInt(),
                                    .Enrolled = EnteredDate(editDStupr).date(),
                                    .Purpose = DuplicateFor::ProgrammeEnrolmentChange });
}

bool TFDruh_new::Save() {
  ReloadCurrentStudy();  // a save that failed may have left its values in the row
  // The state decides whether a second date must move too, so a change of it by another user would
  // make this correction a different one.
  if (study_["SSTAV"].Text() != state_)
    return Refuse({ editDStupr }, "Studijní stav mezitím změnil jiný uživatel. Otevřete opravu znovu.");
  if (study_["SDSTUPR"].AsDay() != stored_)
    return Refuse({ editDStupr }, "Datum zápisu mezitím změnil jiný uživatel. Otevřete opravu znovu.");
  // This and the rollback below must live through SaveRecord. ReportHistoryWrites gets its former
  // value back when the method ends, on failure as well.
  const BatchEdit edit(BatchEdit::Changes);
  const QScopedValueRollback told(ReportHistoryWrites, true);
  study_["SDSTUPR"].Set(EnteredDate(editDStupr));
  // Copies the value just set, so that the enrolment and the start of the admitted state are the
  // same day.
  if (const char* since = AdmittedSince(study_)) study_[since].Set(study_["SDSTUPR"].Value());
  const auto store = [this](QStringList& notes) {
    QStringList said;
    // A negative result means that the study was not stored; its messages become the text of the
    // error. Otherwise they are passed on as notes, and the login is adjusted after the study has
    // been posted.
    if (PostStudyRecord(study_, true, &said) < 0) throw Error(said.join("\r\n"));
    notes += said;
    UpdateStudentLoginValidity(study_["SOIDENT"].Text(), {}, &notes);
  };
  const bool saved = SaveRecord(study_, { .Check = [this] { return ValidateEnrolmentDate(); }, .Store = store });
  if (!saved) editDStupr.SetFocus();
  return saved;
}

}  // namespace

bool ChangeEnrolmentDate(Dataset& study, const QString& name) {
  // Must come before the window is made, since its constructor takes the date and state to compare
  // from this row.
  study.Refresh();
  return TFDruh_new(study, name).ShowModal() == mrOk;
}

static const Picture picture("FDruh_new", [](const QString&) {
  // The main window's picture is made first, because the dialog works on its query and shows its
  // name label.
  Picture::All().at("FStudent")("1");
  return new TFDruh_new(FStudent->QStud1, FStudent->LidCJmeno.Caption());
});
