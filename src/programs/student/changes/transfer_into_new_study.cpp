// The study ends, and a new one takes over what belongs to it.
#include "domain/codelists/code_list_metadata.h"
#include "domain/fees/fee_context.h"
#include "domain/requests/study_requests.h"
#include "domain/rules/archive_names.h"
#include "domain/rules/carried_over.h"
#include "domain/rules/study_field_rules.h"
#include "domain/rules/study_state.h"
#include "domain/theses/thesis_annotation.h"
#include "domain/theses/thesis_requests.h"
#include "domain/validation/study_state_checks.h"
#include "platform/one_of.h"
#include "programs/student/changes/one_transfer.h"
#include "programs/student/record/study_post.h"
#include "programs/student/record/study_withdrawal.h"
#include "programs/student/theses/thesis_archiving.h"
#include "shell/faculty_parameters.h"

// Inserts each row anew with the changes that the function makes in its values.
static void CopyRows(const QString& table, QueryRows rows, const std::function<void(QVariantMap& values)>& change,
                     const QString& failure) {
  // Each row is first read into a map of values, so `change` works on a copy and the source row
  // stays as it was read.
  for (Dataset& row : rows) {
    QVariantMap values;
    for (const Field* field : row.Fields()) values[field->Name] = field->Value();
    change(values);
    // The keys of the map give both the column list and the named placeholders, so the two pair up
    // by name: with ZIDENT and ZMARX the text is insert into ZKOUS (ZIDENT, ZMARX) values
    // (:ZIDENT, :ZMARX). A column that `change` adds is inserted too, and one that it sets to an
    // empty QVariant goes in as null.
    const QStringList columns = values.keys();
    Change("insert into " + table + " (" + columns.join(", ") + ") values (:" + columns.join(", :") + ")", values,
           failure);
  }
}

// Works on study_, while InsertNewStudy fills the new row from before_. So neither the state Z nor
// the columns cleared here get into the new study.
void OneTransfer::EndOldStudy() {
  // A state that began on the day of the transfer or later is that of the new study, not the past of this one.
  BatchEdit edit(WasOn("SDSTAV") >= date_ ? BatchEdit::None : BatchEdit::Changes);
  study_["SDNOVAAKR"].Set(date_);
  SetPresentState(study_, { .State = "Z", .Since = date_, .Reason = asked_.Reason });
  EndWithStudy(study_);
  for (const char* column : kCeremonyColumns) study_[column].Clear();
  SetArchiveNames(study_);
  edit.Post();
}

// As when the plan of a study changes. Who is prepared for the next academic year keeps what that rests on.
void OneTransfer::ForgetVerdictsOfFormerPlan(Dataset& study) {
  // Compares the plan already set in the row with the former one, so it must run after
  // SetNewStudyFields, which assigns SPLAN. Without a former plan, or with the same one, nothing
  // is forgotten.
  if (Was("SPLAN").isEmpty() || study["SPLAN"].Text() == Was("SPLAN")) return;
  // This flag falls with the plan even when the condition below keeps the rest.
  if (study["SSMIPOSLSZ"].AsFlag()) study["SSMIPOSLSZ"].Set("N");
  // The two texts joined are empty only if both verdicts are, and then there is nothing to clear
  // or to report.
  if (!Was("SNSTAV").isEmpty() || (Was("SSPLNIL1") + Was("SSPLNIL2")).isEmpty() || IsYearJudgedBefore(before_, date_))
    return;
  for (const char* column : { "SSPLNIL1", "SDSPLNIL1", "SSPLNIL2", "SDSPLNIL2" }) study[column].Clear();
  notes_ << "Plnění studijních povinností bylo podle původního plánu, nové studium ho nemá.";
}

// What runs on begins anew in the new study. Its former days are those of the old one, and so is what is over.
static bool BeginsAnew(Dataset& study, const QDate& day, const char* since, const char* until, const char* kind) {
  // With day = 1 September: a period that ended on 31 August, or on 1 September itself, loses all
  // three values. One running since 1 March now begins on 1 September and gives true. One that
  // begins on 1 October stays as it is and gives false.
  if (const QDate end = study[until].AsDay(); !end.isNull() && end <= day) {
    for (const char* column : { since, until, kind }) study[column].Clear();
  }
  // A period cleared just above has no beginning any more, so it also ends here with false.
  if (study[since].IsNull() || study[since].AsDay() >= day) return false;
  study[since].Set(day);
  return true;
}

// Copies the former study whole, then takes out or replaces what cannot go along, and posts the
// row. The key it stores in newKey_ is what all the later moves and copies write, so none of them
// may come before it.
void OneTransfer::InsertNewStudy() {
  QueryRows study = Rows("select * from STUDIUM where SIDENT = 0");
  study.Insert();
  // Gives up the inserted row however the method is left, also when the error at the end is
  // thrown.
  const auto drop = qScopeGuard([&] { study.Cancel(); });
  for (const Field* field : before_.Fields()) study[field->Name].Set(field->Value());
  // Numbers and the file belong to one study only.
  for (const char* column : { "SCJ", "SSPIS", "SSPISJID", "SUZAVRENYSPIS", "SDIPL", "SDIPLM" }) study[column].Clear();
  study["SIDENT"].Set(0);
  // If the faculty has 2023 and the study already 2024, the new study begins in 2024. An empty
  // SSKR counts as 0, so the year of the faculty wins.
  const int year = std::max(GetFacultyParams().pmAktSkr, Was("SSKR").toInt());  // he may have advanced already
  for (const char* column : { "SSKR", "SROKP" }) study[column].Set(year);
  study["SDSTUPR"].Set(date_);
  study["SPOPRVE"].Set("N");
  SetNewStudyFields(study, {});
  if (facultyChanges_) {
    LeaveCeremonies(study);
    for (const char* column : { "SUSTAV", "SUSTAV2" }) {  // the edit of the study refuses them
      const QString department = Was(column);
      if (!department.isEmpty() && !CodeExists({ .Table = "USTAV", .Code = department, .Faculty = asked_.To.Faculty }))
        notes_ << "Ústav " + GetCodeName("USTAV", department) + " nová fakulta nemá. Opravte jej u nového studia.";
    }
  }
  // A date up to the transfer belongs to the old study, a later one is still to come and stays.
  // For a transfer on 15 September, 1 March is cleared and 1 October kept. A null date compares as
  // earlier, and clearing it changes nothing.
  for (const char* column : { "SDDRUHFST", "SDOBOR", "SDFINANCE", "SDVYOBEC" }) {
    if (study[column].AsDay() <= date_) study[column].Clear();
  }
  ForgetVerdictsOfFormerPlan(study);
  // SDZMSOCSTIP is also the column that BeginsAnew clears when the period is over, so it gets the
  // day of the transfer only if the period really goes on.
  if (BeginsAnew(study, date_, "SDSOCSTIP", "SDOSOCSTIP", "SDZMSOCSTIP")) study["SDZMSOCSTIP"].Set(date_);
  BeginsAnew(study, date_, "SDISP", "SDOISP", "SISP");
  ContinueState(study, date_);
  QStringList errors;
  // A negative key means that the row was not stored; the collected errors then become the text of
  // the exception, and Run takes the whole transfer back.
  newKey_ = PostStudyRecord(study, true, &errors);
  if (newKey_ < 0) throw Error(errors.join("\r\n"));
}

// Callers give only the study, the type and the texts; the day and the time of the change are the
// same for the whole transfer. The row is taken by value because its Errors points to a list that
// lives only during this call.
void OneTransfer::WriteHistory(HistoryRow row, const QString& failure) {
  QStringList errors;
  row.Since = date_;
  row.Changed = asked_.Started;
  row.Errors = &errors;
  if (InsertHistoryRow(row) < 0) throw Error("nepodařil se zápis do historie" + failure + "\r\n" + errors.join("\r\n"));
}

// The new study begins in the state in which the old one was on the day of the transfer.
void OneTransfer::RepeatLastState() {
  // The latest day comes first and, within one day, the highest HID, so the first row is the last
  // state that held.
  const auto states = [this](int study, const QString& condition) {
    return Rows("select * from PLATNA_HISTORIE where HIDENT = :STUDY and HTAB = 'S' and HTYP = 'S' and " + condition +
                    " order by HDATUM desc, HID desc",
                { { "STUDY", study }, { "DAY", date_ } }, "nepodařil se select do HIST");
  };
  // A state of the very day has come over with MoveHistory and already opens the new study; a
  // second one would double it.
  if (!states(newKey_, "HDATUM = :DAY").Empty()) return;
  // For a transfer on 1 September with states of 1 February and 10 September, the later row has
  // moved, and the one of 1 February is repeated for the new study with the date 1 September.
  QueryRows last = states(key_, "HDATUM < :DAY");
  if (last.Empty()) return;
  WriteHistory({ .Id = newKey_,
                 .Type = "S",
                 .Subtype = last["HPODTYP"].Text(),
                 .Year = last["HSKR"].Text(),
                 .YearOfStudy = last["HROC"].Text(),
                 .Info = last["HINFO"].Text(),
                 .Note = last["HPOZN"].Text() },
               ": stud. stav k datu převodu");
}

// Runs before WriteCrossReferences, which gives the old study a row dated with the day of the
// transfer. That row has to stay there, and this update goes by the same day.
void OneTransfer::MoveHistory() {
  QVariantMap values = Keys();
  values["DAY"] = date_;
  Change(
      "update HIST set HIDENT = :NEW_STUDY where HIDENT = :OLD_STUDY and HTAB = 'S' and HDATUM >= :DAY and HTYP <> 'N'",
      values, "nepodařil se přesun průběhu studia");
  // Only if the state changed after the transfer can the new study lack one for its first days.
  if (date_ < WasOn("SDSTAV")) RepeatLastState();
}

// Writes a pair of rows, each with the key of the other study in Info. Faculty and kind are named
// only where they change: with a new faculty and the same kind, the note reads "Pokračuje fak: X
// progr: Y obor: Z".
void OneTransfer::WriteCrossReferences() {
  const bool kindChanges = asked_.To.Kind != Was("SDRUH").left(1);
  const auto describe = [&](const QString& faculty, const QString& kind, const QString& programme) {
    return (facultyChanges_ ? "fak: " + faculty + " " : QString()) +
           (kindChanges ? GetCodeName("DRUH", kind) + " " : QString()) + "progr: " + programme;
  };
  WriteHistory({ .Id = key_,
                 .Type = "*",
                 .Info = QString::number(newKey_),
                 .Note = "Pokračuje " + describe(asked_.To.Faculty, asked_.To.Kind, asked_.Codes.Programme) +
                         " obor: " + asked_.To.Field },
               " k původnímu studiu: informace o pokračování studia");
  WriteHistory({ .Id = newKey_,
                 .Type = "*",
                 .Info = QString::number(key_),
                 .Note = "Převod z " + describe(Was("SFAK"), Was("SDRUH"), Was("SSTUPR")) + " oboru: " + Was("SOBOR") +
                         " zápis: " + Was("SDSTUPR") },
               ": informace o převodu");
}

// Names of tables and columns cannot be bound, so they are put into the text and must come from
// the code, as they do here. All rows of the old study go, whatever their date.
void OneTransfer::Move(const QString& table, const QString& column, const QString& what) {
  Change(QString("update %1 set %2 = :NEW_STUDY where %2 = :OLD_STUDY").arg(table, column), Keys(),
         "nepodařil se přesun " + what);
}

// For the subjects that go on in the new study. "" = of all years.
void OneTransfer::TakeSignUps(const QString& sinceYear) {
  static const struct {
    const char *Table, *Study, *Year, *What;
  } signUps[] = { { "PZAPIS", "PZSIDENT", "PZSKR", "předběžného zápisu" },
                  { "ROZVST", "RSSTUDENT", "RSSKR", "zápisu do rozvrhu" },
                  { "ZKTRMST", "STUDENT", "ZTSTSKR", "termínů zkoušek" } };
  QVariantMap values = Keys();
  values["YEAR"] = sinceYear;
  // From the year 2023 on, a row of 2022 stays with the old study, and so does one without a year.
  for (const auto& [table, study, year, what] : signUps)
    Change(QString("update %1 set %2 = :NEW_STUDY where %2 = :OLD_STUDY and (:YEAR is null or %3 >= :YEAR)")
               .arg(table, study, year),
           values, QString("nepodařil se přesun ") + what);
}

// Moving takes the rows away from the old study, copying leaves them there and gives the new study
// its own. The sign-ups are moved in both cases, as they can serve only one study.
void OneTransfer::TakeExams() {
  if (asked_.OfExams == StudyTransfer::LeaveExams) return;
  if (asked_.OfExams == StudyTransfer::MoveExams) {
    Move("ZKOUS", "ZIDENT", "zkoušek");
    return TakeSignUps({});
  }
  const bool presentToo = asked_.OfExams == StudyTransfer::CopyPassedAndPresentExams;
  const auto recognise = [this](QVariantMap& exam) {
    exam["ZIDENT"] = newKey_;
    if (IsOneOf(exam["ZSPLSEM"].toString(), "SU")) exam["ZSPLSEM"] = "U";
    exam["ZZACOU"] = QVariant();
  };
  // A subject of two semesters goes whole, also when only one of them lies in the present year.
  const QString taken = R"(
    select * from ZKOUS
     where ZIDENT = :STUDY
       and (ZSPLCELK = 'S' or ZMARX in (select p.ZMARX from ZKOUS p where p.ZIDENT = :STUDY and p.ZSKR = :SKR))
     order by ZSKR, ZSEM, ZMARX)";
  // Without the present year the value is null, and a comparison with null holds for no row. So
  // the same query then takes only the rows with ZSPLCELK = 'S'.
  const QString present = presentToo ? QString::number(GetFacultyParams().pmAktSkr) : QString();
  CopyRows("ZKOUS", Rows(taken, { { "STUDY", key_ }, { "SKR", present } }), recognise, "Nelze zkopírovat zkoušky");
  if (presentToo) TakeSignUps(present);
}

// Must run before HandOverOpenFees, which looks for the fees under the new key. Those left with
// the old study therefore keep their faculty.
void OneTransfer::TakeFees() {
  if (asked_.OfFees == StudyTransfer::LeaveFees) return;
  QVariantMap values = Keys();
  values["LOGIN"] = CurrentLogin;
  Change(QString("update POPLATKY set PIDENT = :NEW_STUDY, DKDO = :LOGIN, DDT = SYSDATE"
                 " where PIDENT = :OLD_STUDY and ") +
             kStudyFeeTypes + (asked_.OfFees == StudyTransfer::MoveOpenFees ? " and STAV in ('S', 'Z')" : ""),
         values, "nepodařil se přesun poplatků");
}

void OneTransfer::TakeWorks() {
  const auto own = [this](const QString& prefix, const QString& study) {
    // Captured by value, because the returned function is used after the parameters of `own` are
    // gone.
    return [=, this](QVariantMap& row) {
      row[prefix + "ID"] = 0;
      row[study] = newKey_;
      row[prefix + "KDO"] = CurrentLogin;
      row[prefix + "DT"] = asked_.Started;
    };
  };
  if (asked_.CopyTheses) {
    const QString taken =
        "select * from DIPL where DIDENT = :STUDY and Nvl(DTYP, '-') not in ('P', 'R', 'Z') order by DID";
    CopyRows("DIPL", OfOldStudy(taken), own("D", "DIDENT"), "Nelze zkopírovat Studentské práce");
    // Originals and copies are paired by position, not by key. Both lists therefore need the same
    // condition and the same order by DID, and the copies must have been inserted in that order.
    QueryRows copies = Rows(taken, { { "STUDY", newKey_ } });
    for (Dataset& thesis : OfOldStudy(taken)) {
      StoreAnnotationParts(copies["DID"].AsInt(), LoadAnnotation(thesis["DID"].AsInt(), thesis["DANOTACE"].Text()));
      notes_ << RequestsLeftBehind(thesis["DID"].AsInt());
      copies.Next();
    }
    QStringList errors;
    SyncThesisField(newKey_, { Was("SOBOR"), Was("SNOBOR1"), Was("SNOBOR2") },
                    { asked_.To.Field, asked_.Codes.Field1, asked_.Codes.Field2 }, errors);
    if (!errors.isEmpty()) throw Error(errors.join("\r\n"));
  }
  // Counted before the theses are archived, since afterwards none would be open.
  const int defended =
      Value("select count(*) from DIPL where DIDENT = :STUDY and DOBHAJOBA = 'O' and DUZAVRENO in ('V', 'X')",
            { { "STUDY", key_ } }, "Nepodařilo se zjistit obhájené práce")
          .toInt();
  // An ended study has no open thesis.
  const qsizetype open = ListActiveThesesOutside(key_, {}).size() + defended;
  ArchiveStudyTheses({ .Study = key_, .Reason = 'P', .Date = date_, .Notes = &notes_ });
  // The release has to happen even if the theses were copied; only the note depends on that. One
  // active, one defended and one released thesis give 3×.
  const qsizetype left = open + ReleaseStudentFromTheses(key_, &notes_);
  if (left > 0 && !asked_.CopyTheses) notes_ << QString("Studentské práce do nového studia nepřešly (%1×).").arg(left);
  if (asked_.CopyPublications) {
    CopyRows("PUBLIKACE", OfOldStudy("select * from PUBLIKACE where PUSIDENT = :STUDY order by PUID"),
             own("PU", "PUSIDENT"), "Nelze zkopírovat Publikace");
  }
  if (asked_.MoveAttachments &&
      !TransferAttachments({ .From = CarriedOver::FromStudy, .Owner = newKey_, .FormerOwner = key_ }))
    throw Error("nepodařil se přesun příloh");
}

// A request stays with the study for which it came, where nobody looks for it any more. Only that for a doctoral
// scholarship goes along with its decisions.
void OneTransfer::NameOpenRequest() {
  // An open request does not stop the transfer, it is only named in a note.
  if (const QString open = WhyRequestComesFirst(key_, Treated::Failed); !open.isEmpty())
    notes_ << "U původního studia zůstává: " + open + '.';
}

// Runs inside the transaction of Run, so an error in any step undoes all of them. The old study is
// ended first, then the new key is made, and after that come the moves. The withdrawal is last,
// when what goes along has already left the old study.
void OneTransfer::GoOnAsNewStudy() {
  NameOpenRequest();
  EndOldStudy();
  InsertNewStudy();
  MoveHistory();
  WriteCrossReferences();
  TakeExams();
  Move("STIP", "SIDENT", "stipendií");
  Move("STIPARCH", "SIDENT", "archivu stipendií");
  Move("WSTIP", "WIDENT", "návrhů stipendií");
  Move("DP_ROZHODNUTI", "SIDENT", "rozhodnutí o doktorském stipendiu");
  Move("DP_FINANCE", "SIDENT", "příjmů od institucí");
  Move("ZDRAVOMEZ", "ZOSIDENT", "specifických potřeb");
  Move("FDFORM", "SIDENT", "diagnostiky specifických potřeb");
  Change(
      "update SPREZKUMY set IDENT = :NEW_STUDY where IDENT = :OLD_STUDY"
      " and TYP in (select KOD from PRTYP where KMEN in ('E', 'EZ'))",
      Keys(), "nepodařil se přesun žádostí o doktorské stipendium");
  TakeFees();
  TakeWorks();
  // Goes by the clock of the database, not by the day of the transfer: a matriculation already
  // held stays with the old study. If LeaveCeremonies has taken the student off a term, that
  // happened before this step.
  Change("update IMAT2USA set SIDENT = :NEW_STUDY where SIDENT = :OLD_STUDY and DATIMAT > sysdate", Keys(),
         "nepodařil se přesun termínu imatrikulace");
  notes_ << WithdrawEndingStudy({ .Study = key_, .End = date_ });
}
