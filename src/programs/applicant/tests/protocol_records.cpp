// "Příprava protokolů...": gives every listed application its records in NUCHZKOUS, one for each part of the entrance
// examination and one for each partial exam, with the committee, the term and the points. Committees fill them in.
#include "common/feature_switches.h"
#include "common/sql/statements.h"
#include "common/text/text_functions.h"
#include "domain/applicants/applicant_records.h"
#include "domain/applicants/exam_summary.h"
#include "domain/applicants/exam_terms.h"
#include "domain/checks/error_lines_window.h"
#include "domain/rules/admission_parameters.h"
#include "programs/applicant/admission/common_exam_parts.h"
#include "programs/applicant/admission/decision_letter_storage.h"
#include "programs/applicant/admission/listed_applications.h"
#include "programs/applicant/window/applicant_window.h"
#include "programs/applicant/window/list_commands.h"
#include "shell/list_walk.h"
#include "shell/message_window.h"
#include "shell/progress_window.h"

namespace {

using PartialExams = std::array<QList<int>, kExamParts>;  // their keys by part

// What Prepare decides about one part of the examination and Store carries out. The two halves are
// independent: a part with empty Columns can still have Outdated records to delete.
struct PreparedPart {
  int Part = 0;
  QVariantMap Columns = {};  // of the committee and the term; empty = the part takes no place in the protocol
  QVariant Points = {};      // of the whole part
  QList<int> PartialExams = {};
  QList<int> Outdated = {};  // keys of records that are to be deleted; 0 is the one of the whole part
};

// Prepare and Store alternate for each listed application: Prepare reads, checks and asks, and
// leaves its result in parts_ and key_, which Store then writes. Both belong to one application
// and are replaced for the next, so Store may run only after a Prepare that returned true. The
// counts and lines_ add up over the whole walk for Report.
class ProtocolRun {
 public:
  explicit ProtocolRun(Dataset& list) : former_(OfFormerAdmissions(list)) {}
  bool Prepare(Dataset& listed);  // asks everything; false = there is nothing to write
  void Store() const;
  void Report(const WalkEnd& end) const;

 private:
  bool CheckPart(Dataset& application, PreparedPart& prepared, const QString& who);
  void FindOutdated(PreparedPart& prepared, QueryRows& records, bool former);
  const PartialExams& PartialExamsOf(int field);

  const QSet<QString> former_;  // whose field has other parts by now
  QVariantMap key_;             // of the application in NUCHZKOUS
  std::vector<PreparedPart> parts_;
  // Kept for the whole run, since many applications share a field. References into a std::map stay
  // valid when other fields are added, so PartialExamsOf can hand them out.
  std::map<int, PartialExams> ofFields_;
  // An application is lacking when no part at all could be prepared. One with a single refused
  // part gets a line in lines_ but is not counted here.
  int visited_ = 0, lacking_ = 0;
  QStringList lines_;
};

}  // namespace

const PartialExams& ProtocolRun::PartialExamsOf(int field) {
  const auto known = ofFields_.find(field);
  if (known != ofFields_.end()) return known->second;
  PartialExams& exams = ofFields_[field];
  const QString failure = "Chyba při načítání dílčích zkoušek";
  // Without codes the partial exams hang directly on the field and the number of the part. ZK
  // counts from 1 and the array from 0, so an exam of ZK 3 goes to index 2.
  if (!ExamPartsAreCoded) {
    for (Dataset& row : Rows(R"(
        select z.ZK, d.ID from FDOPARAMZK z join FDOPARAMDZK d on d.FZKID = z.ID
         where z.FID = :FID and z.ZK between 1 and 8 order by d.ID)",
                             { { "FID", field } }, failure))
      exams[size_t(row["ZK"].AsInt() - 1)] << row["ID"].AsInt();
    return exams;
  }
  QueryRows parameters = Rows("select * from FDOPARAM where FID = :FID", { { "FID", field } }, failure);
  for (int part = 1; part <= kExamParts; ++part) {
    const QString code = parameters["UZKCAST" + QString::number(part)].Text();
    // A part without a code keeps an empty list, so only the record of the whole part is made for
    // it.
    if (code.isEmpty()) continue;
    for (Dataset& row :
         Rows("select ID from UZKCASTIDZK where UZKKOD = :CODE order by ID", { { "CODE", code } }, failure))
      exams[size_t(part - 1)] << row["ID"].AsInt();
  }
  return exams;
}

bool ProtocolRun::CheckPart(Dataset& application, PreparedPart& prepared, const QString& who) {
  const int part = prepared.Part, term = AdmissionParams.Terms[part];
  // A part that does not count is no fault of the data, so it gets no line. Its Columns stay
  // empty, which makes FindOutdated look for records left from earlier.
  if (!AdmissionParams.Counted[part]) return false;
  const auto refuse = [&](const QString& why) {
    const QString name = DefaultIfEmpty(AdmissionParams.Names[part], AdmissionParams.ShortNames[part]);
    // The number is put in first and the three texts together in one call, so a percent sign
    // within a name or reason is not taken for a placeholder.
    lines_ << QString("%1. %2: %3 - %4").arg(lines_.size() + 1).arg(who, name, why);
    return false;
  };
  if (term == 0) return refuse("v parametrech oborů není zadán termín.");
  // A term out of range borrows the committee and the date of term 1, while TERMIN and the message
  // keep the number from the parameters.
  const TermColumns columns = GetTermColumns(term >= 1 && term <= kExamTerms ? term : 1);
  const QString number = "UZK" + QString::number(part);
  const bool recognised = application[number + "UZN"].AsFlag();
  // A recognised examination needs no date, but it does need a committee. DATUM is then written as
  // null.
  if (application[columns.Committee].IsNull() || (!recognised && application[columns.Date].IsNull())) {
    return refuse(QString("není zadána \"Zkušební komise\" nebo \"Den a hodina zkoušky\" (termín %1).").arg(term));
  }
  prepared.Points = application[number].Value();
  // The names are those of the placeholders in WriteRecord. Filling them is also what marks the
  // part as taking its place in the protocol.
  prepared.Columns = { { "KOMISE", application[columns.Committee].Value() },
                       { "DATUM", application[columns.Date].Value() },
                       { "TERMIN", QString::number(term) },
                       { "FAKULTA", application["UFAK"].Value() } };
  return true;
}

// A record that has been evaluated, printed or locked is deleted only when the user agrees. Those of another
// examination, which the applicant took before he got this field, make room for new ones.
void ProtocolRun::FindOutdated(PreparedPart& prepared, QueryRows& records, bool former) {
  bool evaluated = false;
  for (Dataset& record : records) {
    const int exam = record["ZKCAST"].AsInt();
    // Say part 2 has partial exams 11 and 12, and there are records 0, 11 and 15. Normally only 15
    // is outdated; if the part is left out of the protocol, or its records are of the former
    // field, all three are.
    const bool stays = !former && !prepared.Columns.isEmpty() && (exam == 0 || prepared.PartialExams.contains(exam));
    if (record["UZKCIS"].Text() != QString::number(prepared.Part) || stays) continue;
    prepared.Outdated << exam;
    // Points alone call for a question only with a former field. Otherwise a lock, an evaluation
    // or a print is needed, and without any of these the records go without asking.
    evaluated = evaluated || (former && !record["BODY"].IsNull()) || record["ZAMEK"].Text() == "1" ||
                !record["HODNOCENI"].IsNull() || !record["TISKZK"].IsNull() || !record["TISKPROT"].IsNull();
  }
  if (!evaluated) return;
  const QString what = former ? "Zk. %1 má záznam o zkoušce předchozího oboru."
                       : prepared.Columns.isEmpty()
                           ? "Zk. %1 nemá být do protokolu zahrnuta, ale existuje o ní starší záznam."
                           : "Některá dílčí zkouška zk. %1 nemá být do protokolu zahrnuta, ale "
                             "existuje o ní starší záznam.";
  if (AskYesNo(what.arg(prepared.Part) + " Má být smazán", true)) return;
  // One answer covers all outdated records of the part, so a refusal keeps even those not
  // evaluated. With a former field the part must also lose its Columns, or Store would overwrite
  // the very records the user wants to keep. In the other cases the valid records are still
  // written.
  prepared.Outdated.clear();
  if (former) prepared.Columns.clear();
}

bool ProtocolRun::Prepare(Dataset& listed) {
  // Thrown before the count, so these applications do not appear in the total that Report shows.
  if (former_.contains(listed["UIDENT"].Text())) throw LeftOut{ kOfFormerAdmission };
  ++visited_;
  parts_.clear();
  // The row is read again because the list may be older than the database; the checks below need
  // the present state.
  QueryRows application = ApplicationRow(listed["UIDENT"].Text());
  if (application.Empty()) throw LeftOut{ "přihlášku mezitím někdo smazal" };
  const QString who = listed["CJMENO"].Text() + " (přihláška " + listed["UIDENT"].Text() + ")";
  if (IsApplicantFileElsewhere(application["USPIS"].Text())) {
    ++lacking_;
    lines_ << QString("%1. %2: nelze generovat - přihláška je uzamčena pro úpravy").arg(lines_.size() + 1).arg(who);
    return false;
  }
  if (application["UZASTAVENEPRIJRIZ"].AsFlag()) {  // also whoever has withdrawn since he got his term
    ++lacking_;
    lines_ << QString("%1. %2: nelze generovat - přijímací řízení je zastavené").arg(lines_.size() + 1).arg(who);
    return false;
  }
  // CheckPart takes names, terms and counted parts from AdmissionParams, so those of this
  // application must be loaded before the loop.
  LoadParamsOfApplication(application);
  bool ready = false;
  for (int part = 1; part <= kExamParts; ++part) {
    // Added before the check, so that a refused part is also in parts_ and its old records are
    // looked up below. The reference holds only until the next part is added.
    PreparedPart& prepared = parts_.emplace_back(PreparedPart{ .Part = part });
    if (!CheckPart(application, prepared, who)) continue;
    prepared.PartialExams = PartialExamsOf(application["UFID"].AsInt())[size_t(part - 1)];
    ready = true;
  }
  // Leaves before FindOutdated: when no part is ready, existing records of the application stay as
  // they are and nothing is asked.
  if (!ready) {
    ++lacking_;
    return false;
  }
  key_ = { { "UIDENT", application["UIDENT"].Value() }, { "USKR", application["USKR"].Value() } };
  QueryRows records = Rows("select * from NUCHZKOUS where UIDENT = :UIDENT and USKR = :USKR", key_);
  std::map<int, QSet<int>> former;
  if (!records.Empty()) former = ProtocolsOfFormerField({ "a.UIDENT = :ID", { { "ID", key_["UIDENT"] } } });
  // An application without a former field gets an empty set here, so none of its parts counts as
  // former.
  const QSet<int> partsOfFormer = former[key_["UIDENT"].toInt()];
  for (PreparedPart& prepared : parts_) FindOutdated(prepared, records, partsOfFormer.contains(prepared.Part));
  return true;
}

// A locked record keeps its points, as does a partial exam: committees enter them there. So does one that its committee
// has put right after the points were taken over: the application never had these. The others get those of the
// application, unless it has none.
static void WriteRecord(const QVariantMap& key, const QVariantMap& columns, const QVariant& points,
                        const QString& failure) {
  QVariantMap values = columns;
  values.insert(key);
  values["BODY"] = points;
  // Only BODY is guarded; the date, committee, term and faculty are written even to a locked
  // record. Say the record has 40 and the application now 45: if the journal knows 40 for this
  // part, 45 is written. If the committee has changed it to 42, which the journal never had, 42
  // stays. The number of the part is put into the text because a column name cannot be bound.
  const int written = Change(QString(R"(
    update NUCHZKOUS
       set BODY = case when nvl(ZAMEK, '0') = '0' and :ZKCAST = 0
                            and (BODY is null or exists (select 1 from ZZZL_PRIHLASKA J
                                                          where J.UIDENT = :UIDENT and J.UZK%1 = NUCHZKOUS.BODY))
                       then nvl(:BODY, BODY) else BODY end,
           DATUM = :DATUM, KOMISE = :KOMISE, TERMIN = :TERMIN, FAKULTA = :FAKULTA
     where UIDENT = :UIDENT and USKR = :USKR and UZKCIS = :UZKCIS and ZKCAST = :ZKCAST)")
                                 .arg(key["UZKCIS"].toString()),
                             values, failure);
  // No row updated means that the record does not exist yet, so it is inserted, unlocked.
  if (written > 0) return;
  Change(R"(
    insert into NUCHZKOUS (UIDENT, USKR, UZKCIS, ZKCAST, ZAMEK, DATUM, BODY, KOMISE, TERMIN, FAKULTA)
    values (:UIDENT, :USKR, :UZKCIS, :ZKCAST, '0', :DATUM, :BODY, :KOMISE, :TERMIN, :FAKULTA))",
         values, failure);
}

void ProtocolRun::Store() const {
  // Held to the end of the transaction. It keeps other sessions from inserting the same record
  // between the update that finds nothing and the insert after it.
  Change("lock table NUCHZKOUS in share row exclusive mode");
  for (const PreparedPart& prepared : parts_) {
    QVariantMap key = key_;
    key["UZKCIS"] = QString::number(prepared.Part);
    const auto record = [&key](int exam) {
      key["ZKCAST"] = exam;
      return key;
    };
    // Deleting comes before writing. The record of a former field has the same key as the new one,
    // so WriteRecord would otherwise update it and could keep its old points and evaluation.
    for (const int exam : prepared.Outdated) {
      Change("delete from NUCHZKOUS where UIDENT = :UIDENT and USKR = :USKR and UZKCIS = :UZKCIS and ZKCAST = :ZKCAST",
             record(exam), "Chyba při mazání z NUCHZKOUS");
    }
    if (prepared.Columns.isEmpty()) continue;
    WriteRecord(record(0), prepared.Columns, prepared.Points, "Chyba při aktualizaci NUCHZKOUS (1)");
    // Partial exams get no points from the application, so a new record starts with empty BODY.
    for (const int exam : prepared.PartialExams)
      WriteRecord(record(exam), prepared.Columns, {}, "Chyba při aktualizaci NUCHZKOUS (2)");
  }
}

void ProtocolRun::Report(const WalkEnd& end) const {
  ShowWalkFaults(end);
  QString text = end.Why == WalkEnd::Finished ? "Příprava protokolů dokončena" : "Příprava protokolů přerušena";
  // With 3 lacking of 40 visited it says "3 / 40". The reasons follow in a window of their own.
  if (lacking_ > 0)
    text += QString("\r\n\r\n%1 / %2 uchazečů nemá dostatečná data\r\npro generování protokolu.")
                .arg(lacking_)
                .arg(visited_);
  ShowMsg(text);
  ShowErrorLines({ lines_, "Příprava protokolů - nedostatečná data" });
}

static void PrepareProtocols(TFUchazec& f) {
  f.ShowListTab();
  RefreshApplicantSelection();
  if (!TFPokrok::The().WaitForStart("Příprava protokolů", "Spusťte přípravu", OnListed("&Projít"))) return;
  TFPokrok::The().Step("Čekejte prosím, připravuji protokoly ...");
  // Created only after the refresh and the start, because the constructor reads the former
  // admissions from the list as it is then.
  ProtocolRun run(f.QUchaVyber);
  const ListWalk walk{ .Key = "UIDENT", .Name = NameOfListedApplicant, .Before = [&](Dataset& row) {
                        return run.Prepare(row);
                      } };
  run.Report(WalkInProgressWindow(f.QUchaVyber, walk, [&](Dataset&) { run.Store(); }));
}

// The constructor of this static object hands the function over at program start; the button gets
// its handler when the function is called with the window.
static const ApplicantCommands commands([](TFUchazec& f) {
  f.MGKomise.OnClick = Refreshing(PrepareProtocols, "Není komu generovat");
});
