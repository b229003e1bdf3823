/*
 * Hooks into the edit of a study's row and derives its history from what the edit changed.
 * QStud1AfterEdit saves the values the row had, QStud1BeforePost adjusts columns that follow from
 * others, and QStud1AfterPost compares the written row with the saved values and lets
 * HistoryOfPost write a row for each difference that counts. The saved values therefore have to
 * last from the start of the edit until the post is over. SStudDataChange keeps buttons and labels
 * in step with the row on the screen.
 */
#include "programs/student/record/study_row_events.h"

#include "common/feature_switches.h"
#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/dates_and_holidays.h"
#include "common/text/text_functions.h"
#include "domain/checks/credit_sums.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/filters/filter_slots.h"
#include "domain/rules/credit_studies.h"
#include "domain/rules/dated_values.h"
#include "domain/rules/history_rows.h"
#include "domain/rules/state_exam_deadline.h"
#include "domain/rules/state_exam_result.h"
#include "domain/rules/study_averages.h"
#include "domain/rules/study_codes.h"
#include "domain/rules/study_field_rules.h"
#include "domain/rules/study_state.h"
#include "domain/validation/study_state_checks.h"
#include "platform/house.h"
#include "programs/student/changes/transfer_of_one_study.h"
#include "programs/student/doctoral/study_supervisors.h"
#include "programs/student/record/study_edit.h"
#include "programs/student/record/study_editability.h"
#include "programs/student/record/study_field_editors.h"
#include "programs/student/tabs/study_details_tab_buttons.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_tabs.h"
#include "shell/debug_window.h"
#include "shell/form_edit_modes.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"

constexpr int kAverageOfDatabase = 5;  // a kind of average, see AverageQuery

// During these two batches rows are saved and history is written even though the form itself is
// not in edit.
static bool PostedByBatch() { return BulkAdvanceInProgress || BulkStateChangeInProgress; }
// The value from before the edit, as text. After the post it is the only trace of what the row
// held.
static QString Saved(const char* column) { return GetSavedFieldValue(column); }

// ---- the edit begins

std::optional<int> CountOpenTheses() {
  // The Nvl counts a thesis with no DUZAVRENO as open; a bare "not in" would skip it. The caller
  // has to allow for a result without a number.
  return CountRows("DIPL",
                   { "DIDENT = :STUDY and Nvl(DUZAVRENO, '*') not in ('V', 'W', 'X')",
                     { { "STUDY", FStudent->QStud1["SIDENT"].Value() } } },
                   "Chyba při nastavování položky \"" + FStudent->LDiplObor.Caption() + "\"");
}

static void Lock(TDBEdit& edit) {
  edit.SetReadOnly(true);
  edit.SetGround(clWindow);
}

// What the study itself keeps from being changed, whatever the role may do.
static void LockFields(TFStudent& f) {
  Dataset& study = f.QStud1;
  const TParamsF& faculty = GetFacultyParams(study["SFAK"].Text());
  // The academic year cannot be changed while he studies in the current one. Both tests use the
  // saved values, so typing another state does not lift the lock.
  if (IsStudying(Saved("SSTAV")) && Saved("SSKR") == QString::number(StudyFacultyParams.pmAktSkr)) {
    Lock(f.EditSSkr);
  } else {
    // Undoes the lock that an earlier edit may have left on the same control. A Tag of -1 marks
    // the field as one that may be typed in.
    f.EditSSkr.SetReadOnly(f.EditSSkr.Tag != -1);
    f.EditSSkr.SetBold(false);
  }
  if (f.PanelDiplObor.Visible() && faculty.pmKDNObor) {
    // One open thesis is enough to disable the panel. If they could not be counted, it stays as it
    // was.
    if (const std::optional<int> theses = CountOpenTheses()) f.PanelDiplObor.SetEnabled(*theses == 0);
  }
  if (IsParenthoodInterruption(Saved("SSTAV"), Saved("SPSTAV"))) {
    ParenthoodRecordAtEdit =
        CheckParenthoodRecord(
            { .Person = study["SOIDENT"].AsInt(), .Start = DateOf(Saved("SDSTAV")), .End = DateOf(Saved("SDOSTAV")) })
            .Id;
  }
  // Both start equal, so WriteState sees a change of the record only if ParenthoodRecordNow is set
  // to something else during the edit.
  ParenthoodRecordNow = ParenthoodRecordAtEdit;
  if (!Settings().CeremonyResultFaculties.Contains(study["SFAK"].Text())) return;
  // The result comes from the term and replaces what the study holds, so the field is locked as
  // well. This happens after the values were saved and therefore counts as a change made by this
  // edit.
  if (const QString result = LoadTermStateExamResult(study["SIDENT"].AsInt()); !result.isEmpty()) {
    Lock(f.EditSCVyslSZ);
    study["SCVYSLSZ"].Set(result);
  }
}

static void QStud1AfterEdit() {
  TFStudent& f = *FStudent;
  Dataset& study = f.QStud1;
  NewStudyMode = false;
  // What the previous edit saved must go first, or this row could be compared with the values of
  // another study.
  FreeFieldValues(SavedRowValues);
  ParenthoodRecordAtEdit = ParenthoodRecordNow = 0;
  // This default and the next are set before the values are saved, so they do not look like
  // changes made by the user.
  if (study["SPLUSCSSZ"].IsNull()) study["SPLUSCSSZ"].Set("N");
  if (AtUniversity() && !IsDegreeStudy(study["SDRUH"].Text())) study["SNEPOPLATKY"].Set("A");
  // The conditions match those of WritesHistory: an edit begun neither on the form nor by a batch
  // needs no saved values. LockFields reads them and has to come later.
  if (f.Editing() || PostedByBatch()) SavedRowValues = SaveFieldValues(study);
  UprJazykVyuky();
  if (f.Editing()) LockFields(f);
}

static void QStud1AfterInsert() {
  NewStudyMode = true;
  // A bulk state change keeps the saved values even when it inserts a row, so WritesHistory can
  // still hold for that row.
  if (!BulkStateChangeInProgress) FreeFieldValues(SavedRowValues);
  FStudent->QStud1["SIDENT"].Set(0);
  UprJazykVyuky();
}

// ---- before it is written

// Graduates of one faculty get the next protocol number.
static void GiveProtocolNumber(Dataset& study) {
  // Only the first letter of the kind matters. The number is given at the step into a state with
  // A; a study that was already there, or that has a number, is left alone.
  const QString kind = study["SDRUH"].Text().left(1);
  if (NewStudyMode || !SameCode(Settings().ProtocolNumberFaculty, CurrentFaculty) || !SavedRowValues) return;
  if (!study["SSTAV"].Text().startsWith('A') || Saved("SSTAV").startsWith('A') || !IsBachelorOrMaster(kind) ||
      !study["SPROTOKOLABS"].Text().trimmed().isEmpty())
    return;
  // Kinds M and N share the series M, and the decode in the query below groups them in the same
  // way.
  const QString letter = kind == "B" ? "B" : "M";
  // Only one session at a time can hold this lock, so two saves cannot read the same highest
  // number and give it twice. Other sessions can still read the table, but their changes to it
  // wait.
  Change("lock table STUDIUM in share row exclusive mode");  // until the save that posts the row has committed
  // A number that somebody typed in another form, such as "B12/2020", is not part of the series. One whose graduation
  // was taken back keeps his.
  Query highest;
  highest.SetSql(R"(
    select max(to_number(substr(SPROTOKOLABS, 2, 7))) CISLO from STUDIUM
     where SFAK = :FACULTY and SSKR > '2013'
       and decode(SDRUH, 'B', 'B', 'M', 'M', 'N', 'M') = :LETTER
       and regexp_like(SPROTOKOLABS, '^.[0-9]+$'))");
  highest.Params = { { "FACULTY", CurrentFaculty }, { "LETTER", letter } };
  const MayFail optional;  // the study is saved without a number then
  if (!ExecQuery(highest, { .Caption = "Chyba při generování čísla protokolu" })) return;
  // The digits are filled up to six places: after B000041 comes 41 + 1 = 42, written as B000042.
  study["SPROTOKOLABS"].Set(letter + PadLeft(QString::number(highest["CISLO"].AsInt() + 1), 6, '0'));
}

// A new study posted from the form has no earlier values and so gets no history. AfterPost and
// some of the steps before the post rely on this test.
static bool WritesHistory() { return SavedRowValues && ((FStudent->Editing() && !NewStudyMode) || PostedByBatch()); }

// Where the list of supervisors is kept, one who was entered for a later day supervises the study once that has come. A
// graduate's is the one of his last day. A transfer sets those of the new faculty itself.
static void FollowListOfSupervisors(Dataset& study) {
  if (!WritesHistory() || TransferInProgress || IsEnded(Saved("SSTAV")) || !IsFeatureOn(Feature::DatedSupervisors))
    return;
  // A graduate whose last day was 30 June and who is saved on 10 July gets the supervisor of 30
  // June. An end that lies ahead is replaced by today, so nobody is taken before his day has come.
  const QDate today = Clock().date(), end = IsEnded(study["SSTAV"].Text()) ? study["SDSTAV"].AsDay() : today;
  TakeListedSupervisors(study, std::min(end, today));
}

// A course owes no study fees, but whoever becomes a regular student does, like those who were admitted as such.
static void ChargeRegularStudent(Dataset& study) {
  // The counterpart of QStud1AfterEdit, which sets A for what is not a degree study. Without this
  // step that A would stay after the change of kind.
  if (AtUniversity() && WritesHistory() && !IsDegreeStudy(Saved("SDRUH")) && IsDegreeStudy(study["SDRUH"].Text()))
    study["SNEPOPLATKY"].Set("N");
}

// A graduate is archived with the accreditation of his field, also when that is put right.
static void FollowArchivedField(Dataset& study) {
  // An empty SAFID means that nothing is archived yet, and it stays empty here.
  if (!study["SAFID"].IsNull() && study["SFID"].Changed())
    study["SAFID"].Set(GetFdoparamColumnById("AFID", study["SFID"].Text()));
}

// The order matters for the supervisor: the list may put in another one, and the department is
// then taken from whoever is in the row. Everything set here is written by the same post and
// compared with the saved values afterwards.
static void QStud1BeforePost() {
  if (!NewStudyMode && SavedRowValues) DropResultsOfFormerPlan(FStudent->QStud1);
  FollowListOfSupervisors(FStudent->QStud1);
  // Where the supervisor decides on the department, nobody can type it.
  if (!NewStudyMode && !TransferInProgress) TakeDepartmentOfSupervisor(FStudent->QStud1);
  GiveProtocolNumber(FStudent->QStud1);
  FollowArchivedField(FStudent->QStud1);
  ChargeRegularStudent(FStudent->QStud1);
}

// ---- after it was written: the history of what changed

namespace {

// Lives for one post. The Write methods compare saved and present values and only collect
// failures, so that one message can name them all; Report has to come last, because it turns them
// into an exception. It must be created while the saved values still exist.
class HistoryOfPost {
 public:
  explicit HistoryOfPost(Dataset& study)
      : study_(study), changed_(GetServerDateTime()), faculty_(GetFacultyParams(study["SFAK"].Text())) {}
  void WriteState();
  void WriteEndOfIndividualPlan();
  void WriteReferent();
  void WriteColumns();
  void MoveTheses();
  // Tells an advance from the states before and after, so a new year entered by hand on the form
  // is treated like one from the bulk advance.
  bool BeginsYear() const { return BeginsAcademicYear(ReadStateBeforeEdit(study_), ReadStudyState(study_)); }
  void WriteAdvance();
  void Report();

 private:
  struct Column;
  void Write(HistoryRow row, const QString& name);
  void Done(int id, const QString& name);
  void WriteYearResult(int number, const QString& average, const QString& credits);
  QString Now(const char* column) const { return study_[column].Text(); }
  bool Changed(const char* column) const { return Saved(column) != Now(column); }
  QDate Since(const char* dateColumn) const { return GetHistoryValidFrom(study_, 'S', dateColumn); }
  QString CurrentYear() const { return QString::number(faculty_.pmAktSkr); }

  Dataset& study_;
  // Read once from the server, so all the rows of one post bear the same time.
  const QDateTime changed_;
  const TParamsF& faculty_;
  QStringList written_, failed_, errors_;
};

// Takes a positive id as success. The last row written wins LastHistoryRow, which PostStudyRecord
// uses to show the history there.
void HistoryOfPost::Done(int id, const QString& name) {
  if (id > 0) {
    LastHistoryRow = id;
    written_ << name;
  } else {
    failed_ << name;
  }
}

// Fills in what all rows share; callers leave Id, Changed and Errors alone.
void HistoryOfPost::Write(HistoryRow row, const QString& name) {
  row.Id = study_["SIDENT"].AsInt();
  row.Changed = changed_;
  row.Errors = &errors_;
  Done(InsertHistoryRow(row), name);
}

void HistoryOfPost::WriteState() {
  // Forced is set where the state counts as new although it may look the same: in a bulk advance,
  // in the continuation of an existing study and when the present stay is taken over.
  const StateChange change{ .Before = ReadStateBeforeEdit(study_),
                            .Now = ReadStudyState(study_),
                            .Forced = BulkAdvanceInProgress || ContinuesExistingStudy || StudyEdit.TakesPresentStay(),
                            .ParenthoodChanged = ParenthoodRecordNow != ParenthoodRecordAtEdit };
  const int id = InsertStateHistory(
      { .Study = study_["SIDENT"].AsInt(), .Change = change, .Changed = changed_, .Errors = &errors_ });
  // Here 0 means that no row was called for, so it must not reach Done, which would take it for a
  // failure.
  if (id != 0) Done(id, "stud. stav");
  // At this installation the row is written but not mentioned in the message. A failure is still
  // reported.
  if (id > 0 && AtInstallation(Settings().InstallationC)) written_.removeLast();
}

void HistoryOfPost::WriteEndOfIndividualPlan() {
  const QString reason = Saved("SISP"), end = Saved("SDOISP");
  const QDate endBefore = DateOf(end), beganBefore = DateOf(Saved("SDISP")), begins = DateOf(Now("SDISP"));
  // A plan is replaced if it was removed or if the present one begins later. An edit that changes
  // only the reason or the end does not count as that.
  const bool replaced = !reason.isEmpty() && (Now("SISP").isEmpty() || beganBefore < begins);
  // Also goes on without a replacement if the saved end is not later than the present beginning,
  // since that period is closed.
  if (!replaced && (end.isEmpty() || endBefore > begins)) return;
  // For a plan that was to end on 31 August, a new one from 1 February gives 1 February as its
  // end. If the new one begins on 1 October, the old end of 31 August stands. A removed plan keeps
  // its end, too, and takes today only if it had none.
  const bool cutShort = !Now("SISP").isEmpty() && begins < endBefore;
  // One without an end would hold for ever.
  const QString openUntil = Now("SISP").isEmpty() ? DateToText(changed_.date()) : Now("SDISP");
  Write({ .Type = "I",
          .Subtype = reason,
          .Since = Since("SDISP"),
          .Info = cutShort ? Now("SDISP") : DefaultIfEmpty(end, openUntil) },
        "ukončení ISP");
}

// The row holds the former referent, so entering the first one writes nothing.
void HistoryOfPost::WriteReferent() {
  if (Saved("SREF").isEmpty() || !Changed("SREF")) return;
  Write({ .Type = "Z",
          .Subtype = "R",
          .Since = changed_.date(),
          .Year = CurrentYear(),
          .Info = Saved("SREF"),
          .Note = GetCodeName("REFERENT", Saved("SREF")) },
        "referent");
}

// A tracked column. What changed on a day that is known is a change (M), else a correction of today (N). So is another
// value since the same day: two cannot hold since then.
struct HistoryOfPost::Column {
  // The rules are bits and can be combined, as in Filled | Year.
  const char *Name, *Caption;
  enum {
    Filled = 1,       // only when there was a value
    Year = 2,         // the row names the current academic year
    Transferred = 4,  // a transfer dates it by its change of the field
    NotTransferred = 8,
    Teacher = 16,  // only together with its date
    FormerYear = 32
  };  // the row names the year in which the study was
  int Rules = 0;
  const char* Subtype = nullptr;  // of a column that has no date of its own
};

void HistoryOfPost::WriteColumns() {
  // While the study had not begun (X), its columns could change without leaving a trace.
  if (Now("SSTAV").isEmpty() || Saved("SSTAV") == "X") return;
  using C = Column;
  static const C columns[] = {
    { "SDRUH", "druh", C::Filled | C::Year, "D" },
    { "SFAK", "fakulta", C::Transferred, "K" },
    { "SSTUPR", "stud. program", C::Filled | C::Transferred, "P" },
    { "SDSTUPR", "zápis do st. programu", C::Filled | C::Year, "Z" },
    { "SFST", "FST" },
    { "SOBOR", "obor", C::Filled | C::NotTransferred },
    { "SUCIT", "učitel 1", C::Teacher },
    { "SUCIT2", "učitel 2", C::Teacher },
    { "SFINANCE", "financování", C::Filled },
    { "SSTAVPHDSTIP", "financování", C::Filled | C::FormerYear },
    { "SVYJAZYK", "jazyk výuky", C::Filled },
    { "SVYOBEC", "místo výuky", C::Filled },
  };
  for (const C& column : columns) {
    const QString before = Saved(column.Name);
    if (!Changed(column.Name) || (column.Rules & C::Filled && before.isEmpty()) ||
        (column.Rules & C::NotTransferred && TransferInProgress))
      continue;
    // Null for a column without a date of its own. The two teacher columns must be among the dated
    // values, because their rule reads value->Since.
    const DatedValue* value = FindDatedValue(column.Name);
    if (column.Rules & C::Teacher) {
      // The list of supervisors tells who they were.
      if (IsFeatureOn(Feature::DatedSupervisors) && !TransferInProgress) continue;
      const bool none = before.isEmpty() && Saved(value->Since).isEmpty();
      // A teacher changed without his date leaves no row, except in a transfer. Nothing is written
      // either if there was neither a teacher nor a date.
      if (none || (!Changed(value->Since) && !TransferInProgress)) continue;
    }
    // In a transfer with a known SDOBOR, the faculty and the programme are recorded as changes of
    // that day, not as corrections of today.
    const bool withField = column.Rules & C::Transferred && TransferInProgress && !Now("SDOBOR").isEmpty();
    HistoryRow row{ .Type = withField ? "M" : "N",
                    .Subtype = column.Subtype,
                    .Since = withField ? Since("SDOBOR") : changed_.date(),
                    .Info = before };
    if (value) {
      const QDate since = Since(value->Since);
      // If the value held since 1 September and the date now says 1 February, it was replaced and
      // Corrected stays empty. If the date is still 1 September, the old value was wrong and
      // Corrected is today.
      const bool replaced = DateOf(Now(value->Since)) > since;
      row = HistoryOf(
          { .Column = *value, .Value = before, .Since = since, .Corrected = replaced ? QDate() : changed_.date() });
    }
    // The years are added only now, because HistoryOf above replaces the whole row.
    if (column.Rules & C::Year) row.Year = CurrentYear();
    if (column.Rules & C::FormerYear) {
      row.Year = Saved("SSKR");
      row.YearOfStudy = Saved("SROC");
    }
    // SOBOR gets no row of its own in a transfer, so the former field is kept in the note of the
    // programme's row.
    if (TransferInProgress && QLatin1String(column.Name) == "SSTUPR")
      row.Note = "obor: " + Saved("SOBOR") + "*" + Saved("SNOBOR1") + "*" + Saved("SNOBOR2");
    Write(row, column.Caption);
  }
}

// The open theses follow the field. Those of another faculty are archived there.
void HistoryOfPost::MoveTheses() {
  const StudyFields before{ Saved("SOBOR"), Saved("SNOBOR1"), Saved("SNOBOR2") },
      now{ Now("SOBOR"), Now("SNOBOR1"), Now("SNOBOR2") };
  if (Changed("SFAK")) return;
  // Earlier steps may have left errors in the list, so only its growth tells whether this one
  // failed.
  const qsizetype known = errors_.size();
  SyncThesisField(study_["SIDENT"].AsInt(), before, now, errors_);
  if (errors_.size() > known) failed_ << "obor práce";
}

// Number: of the fulfilment that belongs to it; 0 = none.
void HistoryOfPost::WriteYearResult(int number, const QString& average, const QString& credits) {
  const QString column = "Splnil" + QString::number(number);
  const auto saved = [&](const QString& name) { return number == 0 ? QString() : GetSavedFieldValue(name); };
  // For number 1 the column is Splnil1, which gives SSplnil1 for the fulfilment and SDSplnil1 for
  // its date; mid(1) drops the first S. For number 0 both stay empty.
  const QString fulfilled = saved("S" + column), on = saved("SDS" + column.mid(1));
  // Nothing is written if there is no average, no credits and no fulfilment. Credits of "0" are
  // not empty and do lead to a row.
  if (Saved("SSTAV").isEmpty() || (average.isEmpty() && credits.isEmpty() && fulfilled.isEmpty())) return;
  QStringList notes;
  if (!credits.isEmpty()) notes << "body: " + credits;
  if (!fulfilled.isEmpty()) notes << column;
  Write({ .Type = "P",
          .Subtype = fulfilled,
          .Since = on.isEmpty() ? changed_.date() : DateOf(on),
          .Year = Saved("SSKR"),
          .YearOfStudy = Saved("SROC"),
          .Info = average,
          .Note = notes.join("; ") },
        "prům+body");
}

// A new academic year empties the dates of enrolment and the results of the year that ends.
void HistoryOfPost::WriteAdvance() {
  const std::tuple<const char*, const char*, QString> enrolments[] = { { "SDZAPIS", "1", "datum zápisu" },
                                                                       { "SDZAPIS2", "2", "datum zápisu do léta" } };
  // The saved dates are used with the saved year and year of study, because the row may already
  // hold those of the new year.
  for (const auto& [column, subtype, name] : enrolments) {
    if (!Saved(column).isEmpty())
      Write({ .Type = "D",
              .Subtype = subtype,
              .Since = DateOf(Saved(column)),
              .Year = Saved("SSKR"),
              .YearOfStudy = Saved("SROC") },
            name);
  }
  const int study = study_["SIDENT"].AsInt();
  const QString faculty = Now("SFAK");
  // Kind 2 goes by the year of study, any other by the academic year. Both are the saved ones,
  // that is of the year that ends.
  const auto period = [](int kind) { return Saved(kind == 2 ? "SROC" : "SSKR").toInt(); };
  QString average, credits;
  if (const int kind = faculty_.pmPostupHiPrum;
      kind == 1 ||
      (kind == 2 && CountExamRecords({ .Faculty = faculty, .Study = study, .Period = period(kind) }) == 0)) {
    // The average comes in hundredths: 153 stands for 1.53. Zero or less leaves the text empty, as
    // if there were none.
    const int value =
        ComputeStudyAverage({ .Study = study, .Faculty = faculty, .Period = period(kind), .Kind = kAverageOfDatabase });
    if (value > 0) average = FormatDecimal(2, true, value / 100.0);
  }
  if (const int kind = faculty_.pmPostupHiBody; kind == 1 || kind == 2)
    credits = QString::number(
        SumObtainedCredits({ .Study = study, .CreditMode = faculty_.pmBody, .Period = period(kind) }).Credits);
  const int fulfilment = faculty_.pmPostupHiSpln;
  // A setting of 3 stands for both fulfilments: one row for the first and one for the second, each
  // with the same average and credits.
  WriteYearResult(fulfilment == 3 ? 1 : fulfilment, average, credits);
  if (fulfilment == 3) WriteYearResult(2, average, credits);
}

// A study is saved with its whole history or not at all.
void HistoryOfPost::Report() {
  // The history counts as changed even if only a failure happened, and this has to be noted before
  // the throw.
  if (!written_.isEmpty() || !failed_.isEmpty()) CurrentFilters[tbHIST].Zmeneno = true;
  if (!failed_.isEmpty())
    throw Error("Nepodařil se zápis do historie: " + failed_.join(", ") + "\r\n" + errors_.join("\r\n"));
  if (written_.isEmpty() || !ReportHistoryWrites || !(FStudent->Editing() || BulkStateChangeInProgress)) return;
  const QString text = "Zápis do historie: " + written_.join(", ");
  // Handed over instead of simply shown, because PostStudyRecord has a transaction open around the
  // post and no window may appear in it.
  TellOrCollect(text, PostErrorList);
}

}  // namespace

// Reads the row as it was written and the values saved before it. All the writing comes before
// Report, so a failure in any step is known when it decides whether to throw.
static void QStud1AfterPost() {
  if (!WritesHistory()) return;
  HistoryOfPost history(FStudent->QStud1);
  history.WriteState();
  history.WriteEndOfIndividualPlan();
  history.WriteReferent();
  history.WriteColumns();
  history.MoveTheses();
  // The results of the year are recorded in a bulk advance, and otherwise only if the states show
  // that a new year has begun.
  if (BulkAdvanceInProgress || history.BeginsYear()) history.WriteAdvance();
  history.Report();
}

// ---- what follows the row on the screen

void ShowMusInfo() {
  // The name and the hint are emptied first, so a study without the tick keeps nothing of the one
  // shown before. It reads the check box, which SStudDataChange must have set for this row.
  TFStudent& f = *FStudent;
  f.LMUSNazev.SetText({});
  f.LMUSNazev.Hint.clear();
  if (f.chbMus.Checked()) {
    const QString name = GetCodeName("MUS", f.QStud1["SMUS"].Text());
    f.LMUSNazev.SetText(name);
    Query partners;
    partners.SetSql(
        R"(
          select s.*, z.NAZEV as NAZEV
            from STUDIUM2ZAHRVS s, ZAHRVS z
           where s.ZAHRVSKOD = z.KOD and s.SIDENT = :STUDY
           order by z.NAZEV)");
    partners.Params["STUDY"].Value = f.QStud1["SIDENT"].Value();
    // If the query fails, the name stays on the label and only the hint is missing.
    if (ExecQuery(partners, { .Caption = "Chyba při zjišťování dat MUS" })) {
      QString hint =
          "Úplný název : \n\r" + name + "\n\rPartnerské VŠ MUS (Celkem " + QString::number(partners.Count()) + ") :";
      for (; !partners.Eof(); partners.Next())
        hint += "\n" + partners["ZAHRVSKOD"].Text() + " - " + partners["NAZEV"].Text();
      f.LMUSNazev.Hint = hint;
    }
  }
  f.LMUSNazev.ShowHint = !f.LMUSNazev.Hint.isEmpty();
}

static void ShowStateMailButton(TFStudent& f) {
  const auto filled = [&](const char* column) { return !f.QStud1[column].IsNull(); };
  const bool stages = SameCode(Settings().FacultyCodeK, f.QStud1["SFAK"].Text()) &&
                      (f.QStud1["SETAPA"].Text().startsWith('U') || f.QStud1["SETAPA2"].Text().startsWith('U'));
  const bool summer = AtInstallation(Settings().SummerEnrolmentInstallationCode) && filled("SDZAPIS2");
  // Needs the right to write one of the two states, and a reason for a mail: SNSTAV is filled, the
  // state is U, SDZAPIS2 is filled at the summer installation, or a stage begins with U at faculty
  // K.
  f.bMailSStav.SetEnabled((f.MayWrite("SSTAV") || f.MayWrite("SNSTAV")) &&
                          (filled("SNSTAV") || f.QStud1["SSTAV"].Text() == "U" || summer || stages));
}

static void SStudDataChange() {
  TFStudent& f = *FStudent;
  Dataset& study = f.QStud1;
  // During an edit only the type of diploma is looked after: a programme whose code list
  // prescribes one disables the choice. The rest waits until the row is no longer in edit.
  if (study.Editing()) {
    const QString code = study["SMUS"].Text();
    if (!code.isEmpty() && !GetCodeListColumn("MUS", code, "TYPDIPL").isEmpty()) f.cbSTypDipl.SetEnabled(false);
    return;
  }
  if (!study.Active() || study.Empty()) return;
  const QString kind = study["SDRUH"].Text();
  if (IsFeatureOn(Feature::CreditsByKind)) {
    EnableAllowed({ f.MStKreditni }, CurrentRights.MayWrite(tbSTUD) && IsBachelorOrMaster(kind));
    KreditniSystem_Body();
  }
  // Set before TMusSkol and ShowMusInfo, which both go by this check box.
  f.chbMus.SetChecked(!study["SMUS"].IsNull());
  f.TMusSkol.SetEnabled(f.chbMus.Checked() && f.MayWrite("SSTAV"));
  f.TSmlouva.SetEnabled(!f.QStudVyber.Empty() && IsDegreeStudy(kind));
  ShowMusInfo();
  f.chbSTevorJazykEng.SetChecked(study["STEVORJAZYKENG"].Text() == "T");
  // Without a limit date the check of graduates stays disabled. With one, the day of the state
  // must not lie before it.
  f.bKontrAbs.SetEnabled(f.bKontrAbs.Visible() && !ParAbsDOdPovtrzovat.isNull() &&
                         study["SDSTAV"].AsDate() >= ParAbsDOdPovtrzovat);
  f.mKontrAbs.SetEnabled(f.bKontrAbs.Enabled());
  if (TFLadeni* debugging = DebugWindow()) debugging->b1.SetEnabled(f.bKontrAbs.Enabled());
  ShowStateMailButton(f);
}

// Connects the handlers above to the form's data set. All twelve columns that WriteColumns
// compares are guarded here, and one that is added there belongs in this list, too.
static const StudentCommands commands([](TFStudent& f) {
  // The history is derived from the values that these columns had when the edit began, and a graduation that is taken
  // back takes the check of its data with it.
  f.QStud1.GuardedColumns = { "SSTAV",  "SDSTAV",   "SDOSTAV",      "SSKR",     "SROC",    "SPSTAV",
                              "SZSTAV", "SSTAZ",    "SSTAZSTAT",    "SSTAZSML", "SCVYSL",  "SPOSTAV",
                              "SNSTAV", "SISP",     "SDISP",        "SDOISP",   "SREF",    "SDRUH",
                              "SFAK",   "SSTUPR",   "SDSTUPR",      "SFST",     "SOBOR",   "SUCIT",
                              "SUCIT2", "SFINANCE", "SSTAVPHDSTIP", "SVYJAZYK", "SVYOBEC", "SDKONTRTISKDIPL" };
  f.QStud1.AfterEdit = QStud1AfterEdit;
  f.QStud1.AfterInsert = QStud1AfterInsert;
  f.QStud1.BeforePost = QStud1BeforePost;
  f.QStud1.AfterPost = QStud1AfterPost;
  // An error is reported here and does not travel on into the code that raised the event.
  f.SStud.OnDataChange = [](Field*) {
    try {
      SStudDataChange();
    } catch (const Error& error) {
      ReportError(error);
    }
  };
});
