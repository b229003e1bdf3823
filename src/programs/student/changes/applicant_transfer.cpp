/*
 * Turns one admitted application into a study, within a single transaction. The application is
 * locked and read, its study is derived and inserted, and everything that hangs on the application
 * then follows to the new key: attachments, letters, contact data, thesis, supervisors and
 * history. Messages, mails and the records service wait until after the commit. If just the
 * contact data cannot be written, the whole transaction is given up and, with the user's consent,
 * repeated without them.
 */
#include "programs/student/changes/applicant_transfer.h"

#include "common/feature_switches.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/mail/templated_mail.h"
#include "domain/rules/admission_parameters.h"
#include "domain/rules/carried_over.h"
#include "domain/rules/consents.h"
#include "domain/rules/duplicate_studies.h"
#include "domain/rules/history_rows.h"
#include "domain/rules/identifiers.h"
#include "domain/services/records_service/document_actions.h"
#include "domain/services/records_service/document_registration.h"
#include "domain/theses/thesis_assignment_rules.h"
#include "platform/one_of.h"
#include "programs/student/changes/applicant_study_row.h"
#include "programs/student/record/study_post.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/records_service_use.h"

QString ApplicantHeading(Dataset& selected) {
  QStringList words{ "Centrální ID osoby:" };
  for (const char* column : { "OIDOS", "OPRIJMENI", "OJMENO", "UDRUH", "UFST", "SOBOR", "UFAK" })
    words << selected[column].Text();
  return words.join(' ');
}

namespace {

// A type of its own, so that TransferApplicant can tell this failure from the others, which pass
// through it and end the transfer. By the time it is caught, the transaction has been left without
// a commit.
struct ContactDataFailed {  // the user may want the study all the same
  QString Cause;
};

struct Held {
  // Stays null if the history holds no row for the record.
  QDateTime Since;
  bool Changed = false;  // the record had other values before
};

// How long the record has had its present values; a correction of an error leaves no day of change.
Held HeldSince(const QString& table, const QString& key, int record, const QStringList& columns) {
  // Goes from the newest snapshot back as long as the values are the same, and keeps the time of
  // the oldest one in that run. Snapshots of 10 May (A), 3 May (A) and 1 April (B) give 3 May with
  // Changed set; without the last one they give 3 May with Changed unset.
  QStringList present;
  Held held;
  for (Dataset& snapshot : Rows(QString("select m.CAS, j.%1 from ZZZL_%2 j join LMT_MASTER m on m.MASTER_ID = "
                                        "j.MASTER_ID where j.%3 = :ID order by j.MASTER_ID desc")
                                    .arg(columns.join(", j."), table, key),
                                { { "ID", record } })) {
    QStringList values;
    for (const QString& column : columns) values << snapshot[column].Text();
    // On the first pass there is nothing to compare with, which the null Since shows.
    held.Changed = !held.Since.isNull() && values != present;
    if (held.Changed) break;
    present = values;
    held.Since = snapshot["CAS"].AsDate();
  }
  return held;
}

// A web application is taken over some time after he has sent it.
QDateTime StatedSince(Dataset& application, const QStringList& columns) {
  const Held held = HeldSince("PRIHLASKA", "UIDENT", application["UIDENT"].AsInt(), columns);
  const QDate received = application["UDPRIHL"].AsDay();
  // An unchanged statement is at least as old as the application, so it is dated to the midnight
  // after the day of receipt: received on 1 March and taken over on 5 March, it counts from 2
  // March. A value that was changed later keeps the time of its change.
  return held.Changed || !received.isValid() ? held.Since : std::min(held.Since, received.addDays(1).startOfDay());
}

// One attempt at transferring one application. Store does the database work, Announce tells about
// it afterwards. A second attempt needs a new object, as the key, the derived row and the warnings
// belong to the first.
class Transfer {
 public:
  Transfer(Dataset& selected, TransferRun& run) : selected_(selected), run_(run) {}
  bool Store(bool withContactData);
  void Announce();

 private:
  void InsertStudy();
  void LinkApplication();
  bool WasChangedSince(const QStringList& own, const QStringList& stated);
  bool HasAddressOfFormerStudy();
  QVariantMap ContactChanges(Dataset& person);
  void TransferApplicantContactData();
  bool MayTakeThesis(Dataset& thesis);
  void TransferThesis();
  void TransferSupervisors();
  void RemoveForeignMail();
  void WriteAdmissionHistory();
  void SendRecognitionRequestMail();
  QString Of(const QString& column) { return application_[column].Text(); }
  // Reads the derived row, whereas Of reads the application. A column that was not derived gives
  // an empty text.
  QString New(const char* column) const { return row_.Columns.value(column).toString(); }
  QString Name() const { return selected_["OJMENO"].Text() + " " + selected_["OPRIJMENI"].Text(); }
  bool Course() const { return run_.Choices.Who == AdmittedSet::PreparatoryCourse; }
  QVariantMap Keys() const { return { { "STUDY", study_ }, { "ID", selected_["UIDENT"].Value() } }; }

  Dataset& selected_;
  TransferRun& run_;
  // Read in Store with a lock and not refreshed later, so it shows the application as it was
  // before LinkApplication.
  Query application_;
  StudyOfApplicant row_;
  int study_ = 0, person_ = 0;
  // Gathered during the transaction and shown after it, so that no message box holds the locks.
  QStringList warnings_;
};

void Transfer::InsertStudy() {
  // Names and binds come from the same keys, so the two lists in the statement correspond.
  const QStringList columns = row_.Columns.keys();
  Query insert;
  // The key is given as 0; the real one comes back from ExecInsertReturning, and everything after
  // relies on it.
  insert.SetSql("insert into STUDIUM (SIDENT, " + columns.join(", ") + ") values (0, :" + columns.join(", :") + ")",
                row_.Columns);
  if (IsDebugAccount()) SaveDebugSql(insert, "prenos z uchazece_insert do STUDIUM", "txt");
  QStringList errors;
  study_ = ExecInsertReturning(insert, "SIDENT", &errors);
  if (study_ < 0) throw Error("Nepodařil se zápis do databáze (STUDIUM)\r\n" + errors.join("\r\n"));

  // A duplicate is only noted and does not stop the transfer.
  const QString duplicates = ListDuplicateStudies({ .Level = GetFacultyParams(Of("UFAK")).pmStudDupl,
                                                    .Study = study_,
                                                    .Person = person_,
                                                    .Faculty = Of("UFAK"),
                                                    .Programme = New("SSTUPR"),
                                                    .Kind = New("SDRUH"),
                                                    .Field = New("SOBOR"),
                                                    .Form = New("SFST") });
  if (!duplicates.isEmpty()) row_.Notes << "nově založené studium je duplicitní k ID studia " + duplicates + ".";
  // SetFacultyRules leaves the number blank for this faculty, unless reference numbers are used
  // there; for these two fields it is assigned here, once the study has its key.
  if (SameCode(Settings().MedicalStudentNumberFaculty, Of("UFAK")) &&
      QStringList{ "VSEOB", "ZUB.L." }.contains(New("SOBOR")))
    FillMedicalStudentNumber(study_);
}

void Transfer::LinkApplication() {
  // The course has a link of its own, so the application stays open for the transfer into the
  // study proper. In that second case a filled USPIS turns into P and an empty one stays empty.
  Change(Course() ? "update PRIHLASKA set USIDENTCZV = :STUDY where UIDENT = :ID"
                  : "update PRIHLASKA set USIDENT = :STUDY, USPIS = nvl2(USPIS, 'P', null) where UIDENT = :ID",
         Keys(), "Nepodařila se oprava v databázi (PRIHLASKA)");
  // All else waits in the course for the study that he is admitted to, unless it has begun before.
  if (Course() && !Of("USIDENT").isEmpty()) return;
  TransferAttachments({ .Owner = study_, .FormerOwner = application_["UIDENT"].AsInt(), .Year = Of("USKR") });
  QVariantMap letters = Keys();
  // Letters that went to the course before now move on to the proper study. Where there was no
  // course the value is null, the comparison with it never holds, and just the letters without a
  // study are taken.
  letters["COURSE"] = application_["USIDENTCZV"].Value();
  Change("update DORUCOVANI set SIDENT = :STUDY where UIDENT = :ID and (SIDENT is null or SIDENT = :COURSE)", letters);
  if (IsFeatureOn(Feature::MatriculationTerms)) {
    QVariantMap values = Keys();
    // Narrows the update to the year of the application, so terms of other years keep their study.
    values["SKR"] = Of("USKR");
    Change("update IMAT2USA set SIDENT = :STUDY where UIDENT = :ID and SKR = :SKR", values,
           "Nepodařila se změna imatrikulačních dat");
  }
  Change("update STUDIUM2SMLOUVA set SIDENT = :STUDY where UIDENT = :ID", Keys(),
         "Nepodařila se aktualizace dat (smlouvy se zahr. fakultami)");
}

// Somebody who has studied here may have told the office since he applied. What was taken from another application
// of his, there or for the former year, is no newer than that one.
bool Transfer::WasChangedSince(const QStringList& own, const QStringList& stated) {
  // Both lists have to name the same items in the same order, as they are compared in pairs below.
  // The answer is yes if the person's own data changed after the application stated its version.
  const Held told = HeldSince("OSOBA", "OIDENT", person_, own);
  const QDateTime applied = StatedSince(application_, stated);
  // Data with no earlier version in the history cannot have been changed, whatever their time.
  if (!told.Changed || told.Since <= applied) return false;
  QueryRows transferred = Rows(R"(
    select * from PRIHLASKA join OSOBA on OIDENT = UOIDENT
     where UOIDENT = :PERSON and USIDENT is not null and UIDENT <> :ID)",
                               { { "PERSON", person_ }, { "ID", Of("UIDENT") } });
  // If this application dates from 1 March and the person's data were written in June from another
  // one that stated them on 10 February, June does not count: the source is older, so the answer
  // is no.
  for (Dataset& other : transferred) {
    const auto same = [&](const QString& item, const QString& statement) {
      return other[item].Text() == other[statement].Text();
    };
    if (std::ranges::equal(own, stated, same) && StatedSince(other, stated) < applied) return false;
  }
  return true;
}

// Whoever had left when he applied lives no more in the hall, or where that study sent his letters.
bool Transfer::HasAddressOfFormerStudy() {
  // The last day on which one of his studies ended, by graduation or otherwise; null if none has.
  const QVariant left = Value("select max(SDSTAV) from STUDIUM where SOIDENT = :PERSON and SSTAV in ('A', 'Z')",
                              { { "PERSON", person_ } });
  return !left.isNull() && left.toDate() < application_["UDPRIHL"].AsDay() &&
         !WasChangedSince({ "OJAKAADR", "OKOLEJ", "OKOLPOKOJ", "OULICEP", "OCPORIP", "OMESTOP" }, { "UUJAKAADR" });
}

// Who studies already keeps what the office knows of him; the application only fills the gaps. Who is admitted
// elsewhere, too, and has not enrolled there yet, has told nobody more than his applications state.
QVariantMap Transfer::ContactChanges(Dataset& person) {
  // Looks for another study that is still alive. One without any state counts as alive because of
  // the '*', while N and X do not, as he has not enrolled there. The study just inserted is left
  // out, or nobody would be a newcomer.
  const QVariant studies =
      Value(R"(
    select max(SIDENT) from STUDIUM
     where SOIDENT = :PERSON and SIDENT <> :STUDY and coalesce(SSTAV, SNSTAV, '*') not in ('A', 'Z', 'N', 'X'))",
            { { "PERSON", person_ }, { "STUDY", study_ } }, "Nepodařilo se zjistit, zda osoba už studuje.");
  const bool newcomer = studies.isNull();
  const auto lacks = [&](const QString& column) { return person[column].IsNull(); };
  const auto states = [&](const QString& column) { return !Of(column).isEmpty(); };
  // Decides for a group of columns at once. Its first column tells whether there is a gap; a gap
  // may be filled for anybody, but existing data are replaced just for a newcomer who has not
  // changed them since he applied.
  const auto follows = [&](const QStringList& own, const QStringList& stated) {
    return lacks(own.first()) || (newcomer && !WasChangedSince(own, stated));
  };
  const QDate today = run_.Started.date();
  QVariantMap changes;

  // An address without its town, region or state is not taken at all.
  const bool takesAddress =
      states("UMESTOP2") && states("UKROKP2") && states("USTATP2") &&
      follows({ "OMESTOP", "OULICEP", "OCPORIP", "OPSCP" }, { "UMESTOP2", "UULICEP2", "UCPORIP2", "UPSCP2" });
  if (takesAddress) {
    // The whole address is replaced, with the empty items too, so that no mixture of two addresses
    // arises.
    for (const QString item : { "BYTP", "ULICEP", "CPORIP", "MESTOP", "PSCP", "OBECP", "COBECP", "KROKP", "STATP" })
      changes["O" + item] = Of("U" + item + "2");
    changes["ODADRP"] = today;
  }
  // Letters go on to come where he has asked for them as an applicant, unless they can go to a data box.
  const QString choice = person["OJAKAADR"].Text(), asked = takesAddress && Of("UUJAKAADR") == "2" ? "P" : "T";
  // With the choice T, an address taken over and UUJAKAADR of 2, the result is P. A choice of K or
  // P gives way only if it dates from a study that ended before he applied; any other choice is
  // respected.
  if (newcomer && lacks("ODS") && asked != choice &&
      (choice == "T" || (IsOneOf(choice, "KP") && HasAddressOfFormerStudy())))
    changes["OJAKAADR"] = asked;
  const std::pair<QString, QString> phones[] = { { "TELEF1", "TELEFON" },
                                                 { "TELEF2", "TELEFON2" },
                                                 { "MOBIL", "MOBIL" } };
  for (const auto& [item, stated] : phones) {
    // Each number is judged separately, and its prefix and day of change go along with it.
    if (!states("U" + stated) || !follows({ "O" + item }, { "U" + stated })) continue;
    changes.insert(
        { { "O" + item, Of("U" + stated) }, { "OPRED" + item, Of("UPRED" + stated) }, { "OD" + item, today } });
  }
  // Some installations keep the applicant's mail in a column apart from OMAIL.
  const QString mail = Settings().ApplicantMailInstallations.Contains(InstallationCode) ? "OUMAIL" : "OMAIL";
  const bool takesMail = states("UMAIL") && person[mail].Text() != Of("UMAIL") && follows({ mail }, { "UMAIL" });
  // The flag and the day of change belong to OMAIL, so they are not touched when the mail goes to
  // OUMAIL.
  if (takesMail && mail == "OMAIL") changes.insert({ { "OCHMAIL", Of("UCHMAIL") }, { "ODMAIL", today } });
  // Placed before the mail is added: a change of OUMAIL alone gives no reason of change, while one
  // of OMAIL has already left its day in the map.
  if (!changes.isEmpty()) changes["ODUVODZMEN"] = "P";
  if (takesMail) changes[mail] = Of("UMAIL");

  const QStringList school{ "ICO", "OBORSK", "RMAT" };
  const auto any = [&](auto test) { return std::ranges::any_of(school, test); };
  const bool stated = any([&](const QString& item) { return states("U" + item); });
  const bool incomplete = any([&](const QString& item) { return lacks("O" + item); });
  // An item that the person has and the application leaves empty counts as a difference here, too.
  const bool differs =
      any([&](const QString& item) { return !lacks("O" + item) && person["O" + item].Text() != Of("U" + item); });
  const bool newest = newcomer && !WasChangedSince({ "OICO", "OOBORSK", "ORMAT" }, { "UICO", "UOBORSK", "URMAT" });
  // A newcomer's school is overwritten unless he has changed it since. For the others gaps are
  // filled, provided that nothing they already have differs.
  if (stated && (newest || (incomplete && !differs))) {
    // An application that states only some of it, as the year alone, tells nothing against the rest.
    const bool another = any([&](const QString& item) {
      return states("U" + item) && !lacks("O" + item) && person["O" + item].Text() != Of("U" + item);
    });
    // If a stated item contradicts a known one, it is another school, and all four items are
    // replaced, even by empty ones. If the person has a school and the year 2020 and the
    // application states just 2020, the school stays.
    for (const QString& item : school + QStringList{ "STATSS" })
      if (another || states("U" + item)) changes["O" + item] = Of("U" + item);
  }
  return changes;
}

void Transfer::TransferApplicantContactData() {
  // The person is read anew: his other application may have been transferred since the selection.
  QueryRows person = Rows("select * from OSOBA where OIDENT = :ID", { { "ID", person_ } });
  QVariantMap changes = ContactChanges(person);
  if (changes.isEmpty()) return;
  // Where a person registry is in use, the change is written to STOSOBA, which FillStOsoba has to
  // prepare beforehand. Its failure is an ordinary error and stops the transfer instead of
  // offering to go on without contact data.
  if (UsesPersonRegistry) {
    if (FillStOsoba({ .Id = QString::number(person_), .ShowError = false }) == -1)
      throw Error("Nelze přejít do režimu opravy osobních údajů.");
    changes["OSTAVREPLIKACE"] = "X";
  }
  QStringList settings;
  // The list of assignments has to be finished before ID joins the map, or the update would try to
  // set a column of that name.
  for (const QString& column : changes.keys()) settings << column + " = :" + column;
  changes["ID"] = person_;
  try {
    Change(QString("update %1 set %2 where OIDENT = :ID")
               .arg(UsesPersonRegistry ? "STOSOBA" : "OSOBA", settings.join(", ")),
           changes);
  } catch (const Error& error) {
    throw ContactDataFailed{ error.Text };
  }
}

// A refusal keeps the thesis from the student but does not stop the transfer; the reason is shown
// after the commit.
bool Transfer::MayTakeThesis(Dataset& thesis) {
  const QString head = "Uchazeč (" + Name() + ", " + Of("UIDENT") + ") má navrženou práci, ";
  const QString tail = " Převod práce neproběhne.";
  // An empty result and a thesis with another student share one message, and this test has to
  // precede those that read the row.
  if (thesis.Empty() || !thesis["DIDENT"].IsNull()) {
    warnings_ << head + "kterou má už přidělenou jiný student nebo tato neexistuje." + tail;
    return false;
  }
  if (!CheckThesisLimits(thesis["DID"].AsInt(), ThesisStep::Save)) {
    warnings_ << head + "u které je překročen max. počet přidělených stud. prací pro vedoucího / oponenta." + tail;
    return false;
  }
  return CheckThesisSupervisorMatch(
      thesis,
      { .Kind = row_.Kind,
        .Supervisor = Of("UUCIT"),
        .Consultant = Of("UUCIT2"),
        .OtherSupervisor = head + "u které je uveden jiný vedoucí než školitel evidovaný u přihlášky." + tail,
        .OtherConsultant = head + "u které je uveden jiný konzultant než konzultant evidovaný u přihlášky." + tail });
}

void Transfer::TransferThesis() {
  if (Of("UDIPL").isEmpty()) return;
  const QVariantMap key{ { "DID", Of("UDIPL") } };
  // The lock holds until the commit, so the thesis cannot be given to somebody else between the
  // checks and the update.
  QueryRows thesis = Rows("select DID, DIDENT, DVEDOUCI, DKONZULT1, DFINANCEDOK from DIPL where DID = :DID for update",
                          key, "Nepodařil se dotaz na téma práce");
  if (MayTakeThesis(thesis)) {
    // A dissertation is locked to the teachers of the study, so those that its topic left open are his.
    const bool follows = row_.Kind == "D" && IsFeatureOn(Feature::DatedSupervisors);
    // The nvl keeps teachers already named in the topic. Where they are not to follow the study,
    // the binds are empty, which Oracle takes as null, so open places stay open.
    Change(R"(
      update DIPL
         set DIDENT = :STUDY, DKDO = :LOGIN, DDT = sysdate, DDZADANO = trunc(sysdate), DDPRIHLASEN = trunc(sysdate),
             DZAMEK = 'A', DOBOR = :OBOR, DNOBOR = :NOBOR, DVEDOUCI = nvl(DVEDOUCI, :SUPERVISOR),
             DKONZULT1 = nvl(DKONZULT1, :CONSULTANT)
       where DID = :DID)",
           { { "STUDY", study_ },
             { "SUPERVISOR", follows ? Of("UUCIT") : QString() },
             { "CONSULTANT", follows ? Of("UUCIT2") : QString() },
             { "LOGIN", CurrentLogin },
             { "OBOR", New("SOBOR") },
             { "NOBOR", New("SNOBOR1") },
             { "DID", Of("UDIPL") } },
           "Přidělení práce převáděnému uchazeči se nezdařilo");
    Change("delete from DIPLOBOR where DID = :DID", key, "Nepodařilo se odstranit práci z oboru prací");
  }
  const QString financing = thesis["DFINANCEDOK"].Text();
  // The financing is taken over only for kind D and if the form that the code list gives for it is
  // the form applied for.
  if (row_.Kind == "D" && !financing.isEmpty() && GetCodeListColumn("FINANCEDOK", financing, "FST") == Of("UFST")) {
    Change("update STUDIUM set SFINANCEDOK = :KOD where SIDENT = :STUDY", { { "KOD", financing }, { "STUDY", study_ } },
           "Uložení financování studia doktorandů převáděnému uchazeči se nezdařilo");
  }
}

void Transfer::TransferSupervisors() {
  const std::tuple<const char*, const char*, const char*> teachers[] = {
    { "UUCIT", "S", "Vytvoření záznamu o školiteli se nezdařilo" },
    { "UUCIT2", "K", "Vytvoření záznamu o konzultantovi se nezdařilo" },
  };
  for (const auto& [column, type, failure] : teachers) {
    // An application without one of the teachers simply gets no row for him.
    if (Of(column).isEmpty()) continue;
    Change("insert into ZAM2STUDIUM (SIDENT, ZAMKOD, TYP, KDO, KDY) values (:STUDY, :KOD, :TYP, :LOGIN, sysdate)",
           { { "STUDY", study_ }, { "KOD", Of(column) }, { "TYP", type }, { "LOGIN", CurrentLogin } }, failure);
  }
}

// There a student's address is the school's own, and his private one stands in another column.
void Transfer::RemoveForeignMail() {
  const QString mail = selected_["OMAIL"].Text().toLower();
  // The setting may be written with or without "@" and in any case, so both sides are brought to
  // the same shape before they are compared.
  const QString domain = Settings().StudentMailDomain.toLower().remove('@');
  // Without a configured domain every address would look foreign, so none is deleted then.
  if (mail.isEmpty() || domain.isEmpty() || mail.section('@', 1) == domain) return;
  Change("update OSOBA set OMAIL = null where OIDENT = :ID", { { "ID", person_ } }, "Nepodařilo se smazání e-mailu");
}

void Transfer::WriteAdmissionHistory() {
  // The field enrolled in may have another examination than the one applied for.
  if (!LoadAdmissionParams(DefaultIfEmpty(Of("UFID"), selected_["FID"].Text()), Of("UFAK")))
    throw Error("Nepodařilo se načíst parametry přijímacího řízení.");
  QStringList results;
  // Examinations without points are left out, so the note reads like "Zk.: A:45; B:50", with the
  // short names of those parts; with no points at all it is empty.
  for (int part = 1; part <= 8; ++part) {
    const QString points = Of("UZK" + QString::number(part));
    if (!points.isEmpty()) results << AdmissionParams.ShortNames[part] + ":" + points;
  }
  QStringList errors;
  // The row is dated 31 August of the year of admission, not the day of the transfer.
  const int row = InsertHistoryRow({ .Id = study_,
                                     .Type = "A",
                                     .Since = QDate(Of("USKR").toInt(), 8, 31),
                                     .Year = Of("USKR"),
                                     .YearOfStudy = "1",
                                     .Note = results.isEmpty() ? QString() : "Zk.: " + results.join("; "),
                                     .Changed = run_.Started,
                                     .Errors = &errors });
  if (row < 1) throw Error("Nepodařil se zápis do databáze (HIST)\r\n" + errors.join("\r\n"));
}

// Returns false if there is nothing to transfer, and throws on failure. In both cases the
// transaction ends without a commit and the database stays as it was.
bool Transfer::Store(bool withContactData) {
  DbTransaction together;
  // Empty if the application has its study already or if somebody else holds it locked at the
  // moment; "skip locked" avoids waiting for him. The lock keeps two users from creating two
  // studies of one application.
  application_.SetSql(QString("select * from PRIHLASKA where UIDENT = :ID and %1 is null for update skip locked")
                          .arg(Course() ? "USIDENTCZV" : "USIDENT"),
                      { { "ID", selected_["UIDENT"].Value() } });
  RunQuery(application_, "Nepodařilo se otevřít detail přihlášky uchazeče pro převod");
  if (application_.Empty()) return false;
  person_ = application_["UOIDENT"].AsInt();
  // Derived from the locked row, not from the selection, which may be out of date. An exception
  // here comes before anything is written.
  row_ = DeriveStudyOfApplicant(selected_, application_, run_);

  // Has to be the first write, as the steps below use the key it obtains.
  InsertStudy();
  LinkApplication();
  // Comes after the insert, because ContactChanges leaves the new study out by its key when it
  // looks for others.
  if (withContactData) TransferApplicantContactData();
  if (QStringList errors; !ResolvePersonalNumberClash(CurrentFaculty, study_, &errors))
    throw Error(errors.join("\r\n"));
  TransferThesis();
  if (IsFeatureOn(Feature::DatedSupervisors)) TransferSupervisors();
  if (IsFeatureOn(Feature::SpecificNeeds)) LinkSpecificNeeds(CarriedOver::FromApplication, person_);
  if (AtInstallation(Settings().InstallationD)) RemoveForeignMail();
  WriteAdmissionHistory();
  together.Commit();
  return true;
}

// The kind of request by which a student asks to have his thesis recognised; empty where it is filed on paper.
QString FindRecognitionRequestTemplate() {
  // A null VEREJNA counts as A. Forms of the faculty and of the whole installation both qualify.
  return Value(R"(
    select TYP from SPREZFORM
     where FAK in (:FACULTY, :INSTALLATION) and nvl(VEREJNA, 'A') = 'A' and JAZYK = 'CZE'
       and TYP = (select max(KOD) from PRTYP where KMEN = 'Y')
     order by FAK desc)",
               { { "FACULTY", CurrentFaculty }, { "INSTALLATION", InstallationCode } })
      .toString();
}

QString GetRecognitionPaperText() {
  const QVariant text =
      Value("select LDEF_CS from WLANG where LMODUL = 'prezkumy_st' and LNAME = 'warn.sablona' and LFAK = :FACULTY",
            { { "FACULTY", CurrentFaculty } });
  // The question marks make a missing text visible in the mail.
  return DefaultIfEmpty(text.toString(), "???");
}

void Transfer::SendRecognitionRequestMail() {
  const QString form = FindRecognitionRequestTemplate();
  // Either the link or the paper text is filled, never both: an electronic form leads straight to
  // the new request of this study, otherwise the mail explains how to file it on paper.
  const QString link = form.isEmpty()
                           ? QString()
                           : WebAppUrl + "/garantlink.php?gmodul=prezkumy_st&gscript=redir.php&glogin=true&gsident=" +
                                 QString::number(study_) + "&redir=zadost_new&newtyp=" + form;
  const QString paper = form.isEmpty() ? GetRecognitionPaperText() : QString();
  QStringList causes;
  const bool sent = SendMailNG({ .Application = "student",
                                 .Template = "stud_vyzva_uznani_rigo",
                                 .Faculty = CurrentFaculty,
                                 .Tags = { { "<typ_prace>", GetCodeName("KONECRIGO", Of("UKONECRIGO")) },
                                           { "<typ_prace_en>", GetCodeNameEn("KONECRIGO", Of("UKONECRIGO")) },
                                           { "<odkaz>", link },
                                           { "<odkaz_en>", link },
                                           { "<popis_papir>", paper },
                                           { "<popis_papir_en>", paper } },
                                 .Persons = { QString::number(person_) },
                                 .Studies = { QString::number(study_) },
                                 .Errors = &causes });
  // A failure is reported, not thrown, as the study has been stored by then.
  ShowMsg(sent ? "Studentovi (" + Name() + ") byl odeslán e-mail\r\nk podání žádosti o uznání zk./práce (RIGO)."
               : "Odeslání e-mailu studentovi (" + Name() +
                     ") k podání žádosti o uznání zk./práce (RIGO) se nezdařilo.");
}

// Notes, messages, mails and the records service follow the commit, and none of them takes the study back.
void Transfer::Announce() {
  const QString heading = ApplicantHeading(selected_);
  // The heading appears only above notes of its own, so an applicant without any leaves no entry
  // here.
  if (!row_.Notes.isEmpty()) run_.Notes << heading;
  for (const QString& note : row_.Notes) run_.Notes << "   - " + note;
  // Once set, it stays set for the rest of the run.
  run_.Financing6 = run_.Financing6 || New("SFINANCE") == "6";
  // The exchange is reached only when the town is empty, so the message appears at the first such
  // study of the run and not again.
  if (New("SVYOBEC").isEmpty() && !std::exchange(run_.TownWarned, true))
    ShowMsg("Našla se prázdná obec výuky. Doplňte obec výuky v Parametrech oborů i ve Studentovi");
  for (const QString& warning : warnings_) ShowMsg(warning);

  Attempt([&] {
    // The records service is called just when it is active and requires a file for this kind and
    // year. The year is that of the study, which for the course differs from the application's.
    if (!IsSpslActive() || IsSpisRequired({ .StudyType = row_.Kind, .StartYear = New("SSKR").toInt() }) != 1) return;
    const QString name = selected_["OPRIJMENI"].Text() + " " + selected_["OJMENO"].Text();
    OpenApplicantSpis({ .Name = name, .Ident = Of("UIDENT"), .WebId = Of("UWEBID") }, true);
  });
  if (IsFeatureOn(Feature::SpecificNeeds)) {
    // Messages about the consent go to the same notes as those above, with the heading passed
    // along.
    CreateSspConsent(
        { .Study = study_, .SendMail = run_.Choices.MailNeedsConsent, .Messages = &run_.Notes, .Heading = heading });
  }
  // Whoever is to defend a new thesis has none to be recognised.
  if (row_.Kind == "R" && !GetCodeListColumn("KONECRIGO", Of("UKONECRIGO"), "PRACE").isEmpty())
    Attempt([&] { SendRecognitionRequestMail(); });
}

}  // namespace

bool TransferApplicant(Dataset& selected, TransferRun& run) {
  // The second pass happens only after a failure of the contact data and the user's "yes". It
  // starts from scratch, since the first transaction was abandoned with everything in it.
  for (const bool withContactData : { true, false }) {
    Transfer transfer(selected, run);
    try {
      // Nothing was stored, so there is nothing to announce.
      if (!transfer.Store(withContactData)) return false;
    } catch (const ContactDataFailed& failure) {
      if (AtUniversity()) ShowMsg(failure.Cause);
      const QString name = selected["OJMENO"].Text() + " " + selected["OPRIJMENI"].Text();
      if (AskYesNo("Nepodařil se přenos osobních údajů (kontaktní adresa, email...) osoby: " + name +
                       ". Chcete pokračovat v převodu",
                   true))
        continue;
      // Declining ends more than this applicant: the exception leaves the function to its caller.
      throw Abort();
    }
    // Outside the try block, as the study is committed by now and must not be transferred a second
    // time.
    transfer.Announce();
    break;
  }
  return true;
}
