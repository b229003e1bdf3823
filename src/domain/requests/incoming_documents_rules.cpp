/*
 * Decides what may be done with incoming documents, in two layers. OfferedCommands goes by the
 * program, the user's rights and role and the kind of host, and settles what is shown;
 * AllowedCommands builds a RowRules over the current row and settles what can be pressed. The
 * layers are not joined here: a command may be allowed and yet not offered, so the caller has to
 * ask both.
 */
#include "domain/requests/incoming_documents_rules.h"

#include "common/program_kind.h"
#include "common/sql/sql_execution.h"
#include "domain/applicants/filing_documents.h"
#include "domain/requests/request_rules.h"
#include "domain/services/records_service/service_gate.h"
#include "platform/one_of.h"
#include "shell/organisation_settings.h"
#include "shell/rights.h"

bool HasPrivilegedAttachmentRole() {
  const int role = Settings().PrivilegedAttachmentRoleId;
  // An id of 0 in the settings means that there is no such role, and it must not match a current
  // role of 0.
  return role != 0 && role == CurrentRoleId;
}

bool IsRequestCopy(Dataset& row) {
  // A copy points to a request other than itself: IDRODIC 5 on request 8 is a copy, IDRODIC 8 on
  // request 8 is not, nor is a null.
  return row["TYPZADOSTI"].Text() == "N" && !row["IDRODIC"].IsNull() && row["IDRODIC"].Text() != row["ID"].Text();
}

static int DefectCount(Dataset& row, std::initializer_list<const char*> columns) {
  // A number and not just yes or no, because MayCall has to tell one defect from several.
  return int(std::ranges::count_if(columns, [&](const char* column) { return row[column].AsFlag(); }));
}

bool HasRequestDefect(Dataset& row) {
  return DefectCount(row, { "VADADUVODY", "VADAPLNAMOC", "VADAPODPIS", "VADAPREDODV", "VADADUPLICITA" }) > 0;
}

IncomingCommands OfferedCommands(const IncomingFacts& facts) {
  const TPrava& rights = CurrentRights;
  const bool appeals = RunningProgram == 'O', applicants = WorksOnApplications();
  const bool privileged = HasPrivilegedAttachmentRole(), changes = rights.akPrichoziDok;
  // Restrains program O alone, where it takes akUchPrezk of at least 2 or the privileged role; in
  // the other programs it is true.
  const bool onAppeals = !appeals || rights.akUchPrezk >= 2 || privileged;
  IncomingCommands offered;
  // In program O the right to incoming documents is not enough for these three, but the privileged
  // role opens them in any program.
  offered.Add = offered.ChangeType = offered.Cancel = (changes && !appeals) || privileged;
  offered.Note = (changes || rights.akUchZaplatil) && onAppeals;
  offered.Approve = changes && applicants && !facts.OfAppeal;
  offered.Verify = changes && !appeals;
  offered.Download = changes || rights.akUchZaplatil;
  offered.Photo = offered.Decision = !appeals;
  offered.NewRequest = applicants;
  offered.CorrectRequest = offered.CallDefects = applicants && onAppeals;
  offered.CallComment = appeals;
  offered.ReturnToOffice = !appeals && IsSpslActiveApplicant();
  return offered;
}

namespace {

// Lives for one call of AllowedCommands. It keeps references to the row and the facts, so it must
// not outlast them.
class RowRules {
 public:
  RowRules(Dataset& row, const IncomingFacts& facts) : row_(row), facts_(facts) {}

  IncomingCommands Allowed() const {
    IncomingCommands may;
    may.Add = editable_;
    may.NewRequest = IsFacultyView && facts_.FileHere && (rights_.akUchPrezk != 0 || rights_.akPrichoziDok);
    // Adding and a new request need no row, so they are settled before an empty or closed list
    // ends the matter.
    if (!listed_) return may;
    AllowAttachmentCommands(may);
    may.CorrectRequest = Has("UPZADOST") && MayCorrect();
    may.CallDefects = may.CorrectRequest && !copy_ && MayCall();
    may.CallComment = RunningProgram == 'O' && rights_.akUchPrezk >= 2;
    may.Decision = RunningProgram == 'U' && IsDebugAccount() && Has("UPZADOST");
    may.ReturnToOffice = MayReturn();
    return may;
  }

 private:
  // Without a row every column reads as empty, so Has gives false and the query is not touched.
  QString Text(const char* column) const { return listed_ ? row_[column].Text().trimmed() : QString(); }
  bool Has(const char* column) const { return !Text(column).isEmpty(); }

  void AllowAttachmentCommands(IncomingCommands& may) const {
    const bool incoming = rights_.akPrichoziDok, service = IsSpslActiveApplicant();
    const bool viewer = incoming || (WorksOnApplications() && rights_.akUchZaplatil && type_ == "R");
    const bool changes = incoming || HasPrivilegedAttachmentRole();
    const bool content = row_["UPPSOUBORI"].AsInt() == 1 || Has("UPPTYPS");
    const bool valid = Text("UPSTORNO") != "T";
    // While the service is active, the ODVROZ attachment of a request can be neither given another
    // type nor cancelled.
    const bool decision = service && Has("UPZADOST") && Text("UPPAPLIKACE") == "ODVROZ";
    may.ChangeType = changes && content && valid && editable_ && !decision && !copy_;
    may.Download = viewer && content && valid;
    may.Note = viewer && editable_ && valid && !copy_;
    may.Approve = may.Verify = incoming && editable_ && valid;
    may.Photo =
        incoming && valid && Text("UPPAPLIKACE") == "FOTO" && (row_["UPPSOUBORI"].AsInt() == 1 || Has("UPULOZISTEID"));
    may.Cancel = changes && !decision && !copy_ && (!facts_.OfAppeal || rights_.akUchPrezk == 3) &&
                 !(Has("UPZADOST") && Has("SPSLPODIDP"));
    if (!service || !Has("UPSPSLCJ")) return;
    // The added semicolon lets the last entry match too: "12;-1" becomes "12;-1;" and is found,
    // while "-15" becomes "-15;" and is not.
    const bool beingFiled = (Text("UPSPSLCJ") + ';').contains("-1;");
    may.ChangeType = may.ChangeType && !beingFiled;
    // The earlier answer can only be narrowed here. A value in UPSTORNO refuses the command that
    // also restores, so a cancelled attachment with a number from the service stays cancelled.
    may.Cancel = may.Cancel && !beingFiled && !Has("UPSTORNO") && !Has("SPSLPODIDP");
  }

  bool MayCorrect() const {
    if (!facts_.FileHere) return false;
    if (type_ == "R" && HasPrivilegedAttachmentRole()) return true;
    if (RunningProgram == 'O' && type_ == "P" && rights_.akPrichoziDok && rights_.akUchPrezk > 1) return true;
    // Stands before the general rights, which would otherwise let type F through.
    if (type_ == "F") return false;
    const bool reviewing = Has("CJPR") && IsFacultyReviewingRequest(facts_.Faculty, type_);
    // A request under review at the faculty goes by akUchPrezk, the others by akPrichoziDok. Type
    // R is kept out of the latter and left to the last line.
    if (reviewing ? rights_.akUchPrezk != 0 : rights_.akPrichoziDok && type_ != "R") return true;
    return WorksForWholeInstallation() && type_ == "R" && rights_.akUchZaplatil;
  }

  bool MayCall() const {
    if (type_ == "U") return true;
    if (!IsOneOf(type_, "PR")) return false;
    // In program O two of these three defects refuse the call. With just one, the test below finds
    // it and allows the call.
    if (RunningProgram == 'O' && DefectCount(row_, { "VADADUVODY", "VADAPLNAMOC", "VADAPODPIS" }) > 1) return false;
    return HasRequestDefect(row_);
  }

  bool MayReturn() const {
    const QString attachment = Text("UPPAPLIKACE");
    if (RunningProgram == 'O' || !IsSpslActiveApplicant() || !IsSpslActive(facts_.Faculty) || copy_ ||
        (rights_.akUchPrezk == 0 && !rights_.akPrichoziDok) || attachment.isEmpty() || attachment == "PRIHL" ||
        Text("UPSTORNO") == "V")
      return false;
    const bool parent = Text("RODIC") == "T", requestFiled = Has("SPSLPODID") && Has("SPSLPODZDROJ");
    // An appeal can go back while it is under review and not yet handed over. The return itself
    // asks the database again, as this row may be out of date.
    if (parent && requestFiled && type_ == "P")
      return Text("PREZKUM") == "A" && Text("PREDANO") != "A" && Has("UPZADOST");
    if (parent) return requestFiled && IsRequestAttachmentType(attachment, type_);
    // A row that is not a parent goes by its own record, SPSLPODIDP, and not by that of the
    // request.
    return Has("SPSLPODIDP") && Has("SPSLPODZDROJP") &&
           IsSeparateRequestAttachment({ attachment, type_, Text("UPZADOST"), Text("SPSLPODIDP") });
  }

  Dataset& row_;
  const IncomingFacts& facts_;
  const TPrava& rights_ = CurrentRights;
  // The order of these members matters: they are set as declared, and type_ and copy_ rely on
  // listed_ to keep them from reading a row that is not there.
  const bool listed_ = row_.Active() && !row_.Empty();
  const bool editable_ = !facts_.OfAppeal || rights_.akUchPrezk >= 2;
  // Only the first letter counts, so a longer code such as "P1" is treated as P.
  const QString type_ = Text("TYPZADOSTI").left(1);
  const bool copy_ = listed_ && IsRequestCopy(row_);
};

}  // namespace

IncomingCommands AllowedCommands(Dataset& row, const IncomingFacts& facts) { return RowRules(row, facts).Allowed(); }
