/*
 * Deletes a study together with the rows that depend on it, or tells why it must stay. Run checks
 * for obstacles, asks the user unless silent, and lets Remove do the work in one transaction. If
 * the records service keeps a file for the study, Remove is first run without a commit, then the
 * service is asked to remove the file, and only then is the deletion made final. Failures are
 * thrown as exceptions, which undo the open transaction, and DeleteStudyWithDependants turns them
 * into the result Failed.
 */
#include "programs/student/record/study_deletion.h"

#include "common/feature_switches.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "domain/calendar/open_terms.h"
#include "domain/fees/fee_context.h"
#include "domain/persons/foreign_contracts.h"
#include "domain/persons/specific_needs_summary.h"
#include "domain/services/records_service/document_registration.h"
#include "domain/services/records_service/service_gate.h"
#include "domain/services/records_service/soap_exchange.h"
#include "domain/staff/web_logins.h"
#include "programs/student/dialogs/enrolment_date_choice.h"
#include "programs/student/record/study_withdrawal.h"
#include "shell/faculty_parameters.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/role_reach.h"
#include "shell/session_state.h"

namespace {

// Serves one deletion. The row is read once, at construction, and is not read again after the
// questions; the counts in Refusal are queried afresh at each call. AskAboutEnrolments fills year_
// and target_ for RemoveEnrolments.
class Deletion {
 public:
  Deletion(int study, bool silent)
      : study_(study), silent_(silent), row_(Rows("select * from STUD where SIDENT = :ID", { { "ID", study } })) {}
  StudyDeletion Run(QStringList* notes);

 private:
  bool Has(const QString& rows) const;
  bool IsInsuredOnlyHere();
  QString FiledPapers() const;
  QString Refusal();
  bool AskAboutEnrolments();
  std::optional<SpslRequest> RequestToRemoveFile();
  void Remove(bool forGood);
  void RemoveEnrolments();
  void RemoveStays();
  void Write(const QString& table, const QString& statement, QVariantMap values = {}) const;
  void Delete(const QString& table, const QString& condition) const;
  void Unlink(const QString& table, const QString& column) const;

  const int study_;
  const bool silent_;
  QueryRows row_;
  QString year_;    // of the preliminary enrolments that may pass to another study
  int target_ = 0;  // that study
};

// The text goes into the statement as it is and holds a table with its condition. The study is
// passed as :ID, which the condition has to use.
bool Deletion::Has(const QString& rows) const {
  return Value("select count(*) from " + rows, { { "ID", study_ } }).toInt() > 0;
}

// True if this study is insured and is the only insured one of the person. With two insured
// studies the count is 2, and deleting one leaves the person insured through the other.
bool Deletion::IsInsuredOnlyHere() {
  return row_["SPOJIST"].AsLetter() == '+' &&
         Value("select count(*) from STUDIUM where SOIDENT = :ID and SPOJIST = '+'",
               { { "ID", row_["SOIDENT"].Value() } })
                 .toInt() == 1;
}

// Names the documents and attachments that the records service knows, and that did not come with the application.
QString Deletion::FiledPapers() const {
  if (!IsSpslActiveStudent()) return {};
  // Cancelled papers, with status S, do not count. The nvl keeps papers without a status in the
  // count, as SQL would drop them when comparing null with S.
  if (Has("PISEMNOSTI where SIDENT = :ID and nvl(CJ, SVCJ) is not null and UIDENT is null and nvl(SVSTAV, '*') <> 'S'"))
    return "neodstraněné/nevystornované písemnosti";
  const bool attached =
      Has("UPPRILOHA where UPSIDENT = :ID and UPSPSLCJ is not null and UPUIDENT is null and UPSTORNO is null");
  return attached ? "neodstraněné přílohy" : "";
}

// Empty when nothing stands in the way.
QString Deletion::Refusal() {
  // In a silent run the message may stand among those of other studies, so it starts with the
  // student's name.
  const QString name = silent_ ? row_["SPRIJMENI"].Text() + " " + row_["SJMENO"].Text() + " - " : QString();
  if (const QString papers = FiledPapers(); !papers.isEmpty()) {
    return name + "Nelze smazat, student má " + papers +
           ", které mu byly založeny až po založení studia. Akce přerušena.";
  }
  if (const QString why = WhyOutOfReach(study_); !why.isEmpty()) return name + why;
  // For someone merely admitted, now or as the next state, rows in the history are no obstacle.
  const bool onlyAdmitted = row_["SSTAV"].Text() == "X" || row_["SNSTAV"].Text() == "X";
  // The flag says whether a kind of row matters in this run. A silent run passes over history and
  // examinations, because Remove deletes them there. A new kind of row that must not vanish
  // belongs in this table; one that may vanish needs its own step in Remove.
  const std::tuple<bool, QString, QString> blockers[] = {
    { true, "stipendium", "STIP where SIDENT = :ID" },
    { true, "stipendium v archivu", "STIPARCH where SIDENT = :ID" },
    { true, "stud. práci", "DIPL where DIDENT = :ID" },
    { !AtUniversity(), "publikaci", "PUBLIKACE where PUSIDENT = :ID" },
    { true, "poplatky", "POPLATKY where PIDENT = :ID and nvl(STAV, '-') <> 'O' and " + kStudyFeeTypes },
    { true, "výzvy", "STUD2VYZVA where SVSIDENT = :ID and nvl(SVSTAV, '-') <> 'S'" },
    { !silent_ && !onlyAdmitted, "záznamy v průběhu studia",
      "HIST where HIDENT = :ID and HTAB = 'S' and HTYP <> 'A' and HTRIDA < '9'" },
    { !silent_, "zkoušky", "ZKOUS where ZIDENT = :ID" },
  };
  QStringList found;
  // Goes through all the kinds instead of stopping at the first, so that the user learns every
  // obstacle at once.
  for (const auto& [counts, name, rows] : blockers) {
    if (counts && Has(rows)) found << name;
  }
  if (found.isEmpty()) return {};
  return name + (silent_ ? "studium" : "Studium") + " nelze vymazat.\rMá " + found.join(", ");
}

// Returns false only if the user cancels the choice. If the faculty has no such enrolments or the
// study has none, it returns true without asking.
bool Deletion::AskAboutEnrolments() {
  const QString faculty = row_["SFAK"].Text();
  if (!SameCode(Settings().PreliminaryEnrolmentFaculty, faculty)) return true;
  year_ = QString::number(GetLastAcademicYear(faculty, { "WPREDMST", "WROZVST" }, GetFacultyParams(faculty).pmAktSkr));
  if (!Has("PZAPIS where PZSIDENT = :ID and PZVERSE = '1' and PZSKR = '" + year_ + "'")) return true;
  const std::optional<int> target = AskPreliminaryEnrolments(row_["SOIDENT"].AsInt(), study_);
  // A cancelled choice and a choice without a target both leave 0 here; the return value tells
  // them apart. With 0 nothing is moved and the enrolments are deleted.
  target_ = target.value_or(0);
  return target.has_value();
}

// None where the study keeps no file in the records service.
std::optional<SpslRequest> Deletion::RequestToRemoveFile() {
  const QString key = QString::number(study_);
  if (!IsSpslActiveStudent() ||
      IsSpisRequired({ .StudyType = row_["SDRUH"].Text(), .StartYear = row_["SSKR"].AsInt(), .Ident = key }) != 1)
    return {};
  // The maxima make each inner query return one value even if a code is missing or repeated.
  // Without an officer's number the text automat is sent.
  QueryRows owner = Rows(R"(
    select (select max(IDORG) from FAK where KOD = SFAK) IDORG,
           nvl((select max(to_char(SPISOIDOS)) from REFERENT where KOD = SREF), 'automat') SPISOIDOS
      from STUDIUM where SIDENT = :ID)",
                         { { "ID", study_ } });
  // The study has disappeared since its row was read.
  if (owner.Empty()) throw Error("Nepovedlo se najít studium.");
  return SpslRequest{ .Kind = SpslKind::DeleteTypedFile,
                      .PersonName = row_["SJMENO"].Text() + " " + row_["SPRIJMENI"].Text(),
                      .Params = { owner["IDORG"].Text(), row_["SIDOS"].Text(), key, owner["SPISOIDOS"].Text() },
                      .AcceptAlternative = true };
}

// Adds the study as :ID to the caller's values, so callers pass only the others. The map is a
// copy, and the caller's own stays as it was. The table name serves only the error text.
void Deletion::Write(const QString& table, const QString& statement, QVariantMap values) const {
  values["ID"] = study_;
  Change(statement, values, "Nepodařil se výmaz z databáze - " + table + ": ");
}

void Deletion::Delete(const QString& table, const QString& condition) const {
  Write(table, "delete from " + table + " where " + condition);
}

// For rows that outlive the study: only their reference to it is emptied.
void Deletion::Unlink(const QString& table, const QString& column) const {
  Write(table, QString("update %1 set %2 = null where %2 = :ID").arg(table, column));
}

// Moving comes before deleting, because the deletes below take whatever still belongs to this
// study.
void Deletion::RemoveEnrolments() {
  if (target_) {
    // A row moves only if the target has none for the same year, term and subject. If both studies
    // have subject A in term 1, the row of this study stays behind and is deleted.
    const QVariantMap values{ { "TARGET", target_ }, { "SKR", year_ } };
    // What the other study has already goes with this one.
    Write("PZAPIS", R"(
      update PZAPIS p set PZSIDENT = :TARGET
       where PZSIDENT = :ID and PZSKR = :SKR and PZVERSE = '1'
         and not exists (select 1 from PZAPIS x where x.PZSIDENT = :TARGET and x.PZSKR = p.PZSKR
                            and x.PZSEMZAC = p.PZSEMZAC and x.PZPOVINN = p.PZPOVINN))",
          values);
    Write("ROZVST", R"(
      update ROZVST r set RSSTUDENT = :TARGET
       where RSSTUDENT = :ID and RSSKR = :SKR
         and not exists (select 1 from ROZVST x where x.RSSTUDENT = :TARGET and x.RSSKR = r.RSSKR
                            and x.RSSEM = r.RSSEM and x.RSZPOVINN = r.RSZPOVINN))",
          values);
  }
  Delete("DOT_LOGIN", "DSIDENT = :ID");
  Delete("PZAPIS", "PZSIDENT = :ID");
  Delete("PZAPISK", "PKSIDENT = :ID");
  Delete("PZAPISKONTR", "PZSIDENT = :ID");
  Delete("ROZVST", "RSSTUDENT = :ID");
  // With the setting P the row remains and its student is replaced by a negative number from a
  // sequence, a different one for each row. It no longer points to the study but still counts as
  // an occupied place.
  if (GetWConfigValue({ .Module = "term_st2", .Name = "hlidat_obs", .Faculty = row_["SFAK"].Text() }) == "P") {
    Write("ZKTRMST", "update ZKTRMST set STUDENT = -ZKTRMST_GEN.NEXTVAL where STUDENT = :ID");  // its places stay taken
  } else {
    Delete("ZKTRMST", "STUDENT = :ID");
  }
  // This helper reports failure by its return value, so it is turned into an exception here to
  // undo the whole deletion.
  if (!DeleteWaitlists(study_)) throw Error("Nepodařil se výmaz z databáze - čekací listiny");
}

// Whoever was imported by mistake waits for the import again. In bulk those are deleted who never came.
void Deletion::RemoveStays() {
  // Has to come before the delete below, since STAZINFO is what shows which WSTUD rows were taken
  // over. They are matched by the same user and the same time.
  if (!silent_) {
    Write("WSTUD", R"(
      update WSTUD set STSTAV = '1', STKDO = :LOGIN, STDT = sysdate
       where STSTAV = 'P'
         and exists (select 1 from STAZINFO where SISIDENT = :ID and SIKDO = STKDO and SIDT = STDT
                        and (SITYP = 'P' or SISIDENT = STSIDENT)))",
          { { "LOGIN", CurrentLogin } });
  }
  Delete("STAZINFO", "SISIDENT = :ID");
}

// Everything happens in one transaction, and an exception anywhere leaves it without a commit.
// Steps that read a table stand before the step that empties it.
void Deletion::Remove(bool forGood) {
  DbTransaction together;
  // A colleague may have given the study a fee or a thesis while the user was asked.
  Rows("select SIDENT from STUDIUM where SIDENT = :ID for update", { { "ID", study_ } });
  // Under the lock an obstacle is thrown and not returned, which ends the transaction and brings
  // the text to the user as a failure.
  if (const QString refusal = Refusal(); !refusal.isEmpty()) throw Error(refusal);

  // Otherwise examinations would have stopped the deletion in Refusal, so there is nothing to
  // delete here.
  if (silent_) Delete("ZKOUS", "ZIDENT = :ID");
  RemoveEnrolments();
  RemoveStays();
  // The table also holds rows of other kinds under the same numbers, hence the condition on HTAB.
  Delete("HIST", "HIDENT = :ID and HTAB = 'S'");
  Delete("STUDTISK", "SIDENT = :ID");
  Delete("STUD2VYZVA", "SVSIDENT = :ID");
  Delete("RN_BOOKMARK", "SIDENT = :ID");
  if (IsFeatureOn(Feature::DatedSupervisors)) Delete("ZAM2STUDIUM", "SIDENT = :ID");
  Delete("GR_VYSLSTUD", "ID_STUDENTA = :ID");
  Delete("SOUHLAS2STUD", "SIDENT = :ID and TYP in (select KOD from SOUHLAS where VAZBA = 'S')");
  // What the study shares with an application stays the application's.
  for (const char* table : { "DORUCOVANI", "IMAT2USA" }) Delete(table, "SIDENT = :ID and UIDENT is null");
  // After the deletes above, the rows left in the first two tables are those with an application.
  // In the other order the deletes would no longer find their rows, as SIDENT would be empty.
  for (const char* table : { "DORUCOVANI", "IMAT2USA", "DOT_RESPONDENT", "ODPOVEDI" }) Unlink(table, "SIDENT");
  Unlink("UPPRILOHA", "UPSIDENT");
  // The application is released from the study, and its USPIS goes from P back to O; other values
  // stay.
  Write("PRIHLASKA", "update PRIHLASKA set USIDENT = null, USPIS = decode(USPIS, 'P', 'O', USPIS) where USIDENT = :ID");
  Unlink("PRIHLASKA", "USIDENTCZV");
  Unlink("WSTAZU", "USIDENT");
  // Abort carries no text, so the user sees no second message.
  if (!DeleteForeignContracts(study_)) throw Abort();  // it has said why
  Delete("STUDIUM", "SIDENT = :ID");
  if (IsFeatureOn(Feature::SpecificNeeds) && !DeleteSpecificNeeds('S', study_)) throw Abort();
  // The login is reconsidered after the study has gone. Any error from it undoes the deletion as
  // well.
  QStringList errors;
  UpdateStudentLoginValidity(row_["SOIDENT"].Text(), {}, &errors);
  if (!errors.isEmpty()) throw Error(errors.join("\r\n"));
  // A rehearsal in which nothing failed leaves without a commit, so its deletes are undone at the
  // end of the block.
  if (forGood || together.Failed()) together.Commit();
}

// The checks that need no answer come before the questions, apart from the insurance question, and
// nothing is written before the last question is answered.
StudyDeletion Deletion::Run(QStringList* notes) {
  const auto refuse = [&](const QString& text) {
    TellOrCollect(text, notes);
    return StudyDeletion::Refused;
  };
  if (row_.Empty()) return refuse("Nenašly se údaje o studiu - nic nemažu");
  if (IsInsuredOnlyHere()) {
    // Here the caller gets a result of its own and decides what to do; nothing is deleted and no
    // note is added.
    if (silent_) return StudyDeletion::Insured;
    if (!AskYesNo(
            "Student je pojištěn. Po smazání studia ho musíte \"ručně\" odhlásit z pojišťovny. Opravdu chcete studium smazat?"))
      return StudyDeletion::Refused;
  }
  if (const QString refusal = Refusal(); !refusal.isEmpty()) return refuse(refusal);
  // Warns if the application still counts as admitted, since the next transfer would create the
  // study again.
  const bool again = !silent_ && Has(QString("PRIHLASKA where USIDENT = :ID and ") + kStillAdmitted);
  const QString hint = again ? "Přihláška není v Uchazeči označena jako nezapsaná. Příští převod uchazečů z ní založí"
                               " studium znovu.\r\n\r\n"
                             : "";
  // The second question appears only after a yes to the first, and cancelling either leaves
  // everything as it was.
  if (!silent_ && !(AskYesNo(hint + "Opravdu chcete zničit všechny údaje o studiu", true) && AskAboutEnrolments()))
    return StudyDeletion::Refused;

  // The service cannot take a removal back, and nobody may wait for it behind our locks. So the deletion is rehearsed
  // before the file is given up.
  if (const std::optional<SpslRequest> request = RequestToRemoveFile()) {
    Remove(false);
    // Sent after the rehearsal's transaction has ended and before the final one starts, so no row
    // is locked while the service answers. A failed answer stops here with the study still in
    // place.
    const SpslAnswer answer = SendSpslRequest(*request);
    if (!answer) throw Error("Odstranění studentského spisu chyba " + answer.Status + ": " + answer.ErrorText);
  }
  // Repeats all the steps, including the lock and the check for obstacles, because the rehearsal
  // left nothing behind.
  Remove(true);
  return StudyDeletion::Deleted;
}

}  // namespace

// An Error brings its text to the user or into the notes, while an Abort has already been
// explained. Both give Failed, and neither reaches the caller as an exception.
StudyDeletion DeleteStudyWithDependants(int study, bool silent, QStringList* notes) {
  try {
    return Deletion(study, silent).Run(notes);
  } catch (const Error& error) {
    TellOrCollect(error.Text, notes);
  } catch (const Abort&) {
  }
  return StudyDeletion::Failed;
}
