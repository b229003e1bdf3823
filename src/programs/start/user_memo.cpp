#include "programs/start/user_memo.h"

#include "common/program_kind.h"
#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "common/text/text_functions.h"
#include "domain/filters/filter_loading.h"
#include "domain/filters/filter_saving.h"
#include "domain/filters/filter_slots.h"
#include "domain/filters/jump_window.h"
#include "shell/message_window.h"
#include "shell/scratch_memo_window.h"
#include "shell/session_registration.h"
#include "shell/session_state.h"

// A memo is a list of lines: five sections, each the number of its lines and then these.
using Memo = std::array<QStringList, 5>;

static Memo ReadMemo(const QString& text) {
  Memo memo;
  const QStringList lines = ShownLines(text).split('\n');
  int index = 0;
  for (QStringList& section : memo) ReadCountedStrings(lines, index, section);
  return memo;
}

static QString MemoText(const Memo& memo) {
  QStringList lines;
  for (const QStringList& section : memo) {
    // An item may hold several lines.
    const QStringList counted = section.isEmpty() ? section : ShownLines(section.join('\n')).split('\n');
    AddCountedStrings(lines, &counted);
  }
  return lines.join("\r\n");
}

// As this program last read or wrote them. What could not be read is not written back at the end: the stored memo
// stays, and new notes go behind the old ones.
static std::optional<Memo> userMemo, roleMemo;

// Who works with students and applicants has two programs open, and both keep these memos. Only what was changed in
// this one is written: else the last to be closed would bring back the notes of the morning.
static void TakeChanges(Memo& stored, const Memo& before, const Memo& now, size_t ofLines) {
  for (size_t i = 0; i < now.size(); ++i) {
    if (now[i] == before[i]) continue;
    if (i != ofLines || stored[i] == before[i]) {
      stored[i] = now[i];
      continue;
    }
    QStringList removed = before[i], added;  // both programs changed the lines
    for (const QString& line : now[i]) {
      if (!removed.removeOne(line)) added << line;
    }
    for (const QString& line : removed) stored[i].removeOne(line);
    stored[i] << added;
  }
}

static const QString notNeeded = "\r\nNa funkčnost programu to nebude mít vliv.";
static const QString presetBox = "chbPrednastavene:";

static TListBox& Bookmarks() { return TFSkok::The().GZalozky.LBZalozky; }

static QString ColorColumn() { return WorksOnApplications() ? "XCOLORU" : "XCOLORS"; }

static QString StoredUserMemo(const QString& lock = {}) {
  Query user;
  user.SetSql("SELECT UMEMO FROM UZMEMO WHERE UOIDENT = :ID" + lock);
  user.Params["ID"].Value = CurrentUserId;
  user.Open();
  return user.Empty() ? QString() : user["UMEMO"].Text();
}

static void LoadMemoOfUser() {
  Memo memo;
  SqlVaultInfo = {};
  userMemo.reset();
  try {
    memo = ReadMemo(StoredUserMemo());
    userMemo = memo;
  } catch (const DbError&) {
    ShowMsg("Nepodařilo se načíst obsah notýsku." + notNeeded);
  }
  TFNotysek::The().Memo1.SetLines(memo[0]);
  UserStateListsFromText(memo[1]);
  if (!memo[4].isEmpty()) SqlVaultInfo = { memo[4][0], memo[4].value(1) };
}

static void LoadMemoOfRole() {
  Memo memo;
  RoleColor = clTeal;
  RoleRowId = 0;
  roleMemo.reset();
  try {
    Query role;
    role.SetSql(
        R"(
          select XMEMO, XCOLORS, XCOLORU, IDXX
            from XX
           where XROLE = :ROLE and XOIDENT = :ID and XFAKULTA = :FACULTY and XREF = :REFERENT
             and XUSTAV = :DEPARTMENT)");
    role.Params = { { "ROLE", CurrentRoleId },
                    { "ID", CurrentUserId },
                    { "FACULTY", RoleFaculty },
                    { "REFERENT", RoleReferent.isEmpty() ? "---" : RoleReferent },
                    { "DEPARTMENT", RoleDepartment.isEmpty() ? "---" : RoleDepartment } };
    role.Open();
    if (!role.Empty()) {
      const Field& color = role[ColorColumn()];
      if (!color.IsNull()) {
        RoleColor = Color(color.AsInt());
      } else if (RunningProgram == 'O') {
        RoleColor = Color::Rgb(51, 158, 226);
      }
      RoleRowId = role["IDXX"].AsInt();
      memo = ReadMemo(role["XMEMO"].Text());
    }
    roleMemo = memo;
  } catch (const DbError&) {
    ShowMsg("Nepodařilo se načíst obsah záložek." + notNeeded);
  }
  Bookmarks().SetItems(memo[1]);
  if (!memo[2].isEmpty()) RoleSettingList1 = memo[2];  // else those of the role before go on
  if (!memo[3].isEmpty()) RoleSettingList2 = memo[3];
  EmailPresetState = memo[4].isEmpty() ? "F" : memo[4][0].mid(presetBox.size());
}

void LoadUserMemo() {
  LoadMemoOfUser();
  LoadMemoOfRole();
  LoadCurrentFilters();
}

static void SaveMemoOfUser() {
  constexpr size_t kNotes = 0;
  DbTransaction transaction;
  Memo memo = ReadMemo(StoredUserMemo(" FOR UPDATE"));
  const Memo before = userMemo.value_or(Memo());
  Memo now = before;  // the third and fourth section belong to other programs
  now[kNotes] = TFNotysek::The().Memo1.Lines();
  if (userMemo) {
    now[1] = UserStateListsToText();
    now[4] = { SqlVaultInfo.NeKlic, SqlVaultInfo.Oblibene };
  }
  TakeChanges(memo, before, now, kNotes);
  Query user;
  user.Params = { { "MEMO", MemoText(memo) }, { "ID", CurrentUserId } };
  user.SetSql("UPDATE UZMEMO SET UMEMO = :MEMO WHERE UOIDENT = :ID");
  user.Execute();
  if (user.RowsAffected() == 0) {
    user.SetSql("INSERT INTO UZMEMO (UMEMO, UOIDENT) VALUES (:MEMO, :ID)");
    user.Execute();
  }
  transaction.Commit();
  if (userMemo) userMemo = now;
}

static void SaveMemoOfRole() {
  constexpr size_t kBookmarks = 1;
  DbTransaction transaction;
  Query role;
  role.SetSql("SELECT XMEMO FROM XX WHERE IDXX = :ROLEROW FOR UPDATE");
  role.Params["ROLEROW"].Value = RoleRowId;
  role.Open();
  if (role.Empty()) return;
  Memo memo = ReadMemo(role["XMEMO"].Text());
  const Memo now{
    QStringList(), Bookmarks().Items(), RoleSettingList1, RoleSettingList2, { presetBox + EmailPresetState }
  };
  TakeChanges(memo, *roleMemo, now, kBookmarks);
  role.SetSql("UPDATE XX SET " + ColorColumn() + " = :COLOR, XMEMO = :MEMO WHERE IDXX = :ROLEROW");
  role.Params = { { "COLOR", RoleColor.Stored }, { "MEMO", MemoText(memo) }, { "ROLEROW", RoleRowId } };
  role.Execute();
  transaction.Commit();
  roleMemo = now;
}

void SaveUserMemo() {
  const auto save = [](const QString& failure, void (*part)()) {
    try {
      part();
    } catch (const Error& error) {
      if (!IsConnectionLost || !IsConnectionLostError(error.Text)) ShowMsg(failure + error.Text);
    }
  };
  save("Chyba 2 : ", SaveMemoOfUser);
  if (roleMemo) save("Chyba 4 : ", SaveMemoOfRole);
  SaveCurrentFilters();
}
