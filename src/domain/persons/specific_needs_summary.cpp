/*
 * Counts the specific needs shown in a caption and removes them together with their study or
 * application. Both counting functions go through CountNeeds, which gives no value when the user
 * lacks the right, no key is set or the query fails. The text then loses its numbers and the plain
 * count becomes 0, so a caller of the latter cannot tell a failure from a person without needs.
 */
#include "domain/persons/specific_needs_summary.h"

#include "common/sql/sql_execution.h"
#include "shell/rights.h"
#include "shell/session_registration.h"
#include "shell/session_state.h"

namespace {
struct NeedsCount {
  int All = 0, Approved = 0, NotApproved = 0;
};
}  // namespace

static std::optional<NeedsCount> CountNeeds(const NeedsQuestion& question) {
  if (!CurrentRights.akZdravOmez || (!question.Id && !question.Person && !question.WebApplication)) return {};
  Query needs;
  needs.SetSql(
      R"(
        select ZOSCHVALENO, count(*) ROW_COUNT
          from table(pkg_zdravomez.VratZdravOmezeni(:XOIDENT, null, null, :XXID, :SIDENT, :UIDENT, null, :UWEBID,
                                            :OIDENT))
         group by ZOSCHVALENO)");
  // A key that does not apply goes in as null, not as 0. The person is passed beside a study or
  // application too, but not for a web application.
  const auto given = [&](bool given, int key) { return given ? QVariant(key) : QVariant(); };
  const bool web = question.Kind == "PU";
  needs.Params = {
    { "XOIDENT", CurrentUserId },
    { "XXID", RoleRowId },
    { "SIDENT", given(question.Kind == "S", question.Id) },
    { "UIDENT", given(question.Kind == "U", question.Id) },
    { "UWEBID", given(web, question.WebApplication) },
    { "OIDENT", given(!web && question.Person, question.Person) },
  };
  if (IsDebugAccount()) SaveDebugSql(needs, "ZjistiZdravOmez", "txt");
  if (!ExecQuery(needs, { .Caption = "Chyba při zjišťování specifických potřeb" })) return {};
  NeedsCount count;
  for (; !needs.Eof(); needs.Next()) {
    const int rows = needs["ROW_COUNT"].AsInt();
    const QString approved = needs["ZOSCHVALENO"].Text();
    // Groups with another ZOSCHVALENO, null included, enter only All: A 2, N 1 and null 3 give All
    // 6 and the text (2/1).
    count.All += rows;
    if (approved == "A") count.Approved += rows;
    if (approved == "N") count.NotApproved += rows;
  }
  return count;
}

QString GetSpecificNeedsSummary(const NeedsQuestion& question) {
  const QString text = "Specifické potřeby ";
  const std::optional<NeedsCount> count = CountNeeds(question);
  return count ? text + QString("(%1/%2) ").arg(count->Approved).arg(count->NotApproved) : text;
}

int CountSpecificNeeds(const NeedsQuestion& question) { return CountNeeds(question).value_or(NeedsCount()).All; }

bool DeleteSpecificNeeds(QChar kind, int id) {
  if (kind != 'S' && kind != 'U') return false;
  Query block;
  // A procedure name cannot be a bind variable. It is one of two constants here, because any other
  // kind has already returned false.
  block.SetSql(QString("BEGIN pkg_zdravomez.%1(:XOIDENT, :ROLE, :XXID, :ID); END;")
                   .arg(kind == 'S' ? "DeleteSident" : "DeleteUident"));
  block.Params = { { "XOIDENT", CurrentUserId }, { "ROLE", CurrentRoleId }, { "XXID", RoleRowId }, { "ID", id } };
  return ExecQuery(block, { .Execute = true, .Caption = "Nepodařil se výmaz z databáze - ZDRAVOMEZ" });
}
