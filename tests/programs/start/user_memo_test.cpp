/*
 * Checks that notes, bookmarks, window places and role settings survive from one login to the
 * next, and that two programs open at once do not wipe out each other's notes. LoadUserMemo fills
 * the global windows and lists, the test changes them, and SaveUserMemo writes them back to UZMEMO
 * for the user and to XX for the role. The last case does the same for TExeProfil, which keeps its
 * values in EPROFIL.
 */
#include "programs/start/user_memo.h"

#include <doctest/doctest.h>

#include "common/sql/statements.h"
#include "common/workstation_settings.h"
#include "domain/filters/jump_window.h"
#include "programs/start/user_settings.h"
#include "shell/scratch_memo_window.h"
#include "shell/session_registration.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_house.h"

static TListBox& Bookmarks() { return TFSkok::The().GZalozky.LBZalozky; }

// The first step gives the role the cases rely on, the second puts back the globals that loading a
// memo fills. Without it, settings of one case would show up in the next.
static const HouseStep role(
    [] {
      CurrentRoleId = 2;
      RoleFaculty = "90010";
    },
    [] {
      CurrentRoleId = RoleRowId = 0;
      RoleFaculty.clear();
      RoleSettingList1 = RoleSettingList2 = {};
      UserStateLists.clear();
      RoleColor = clTeal;
      SqlVaultInfo = {};
      EmailPresetState = "F";
    });

TEST_CASE("Notes, places of windows and settings of a role come back at the next login") {
  // The memo is a row of sections, each a count of lines followed by the lines. This one has two
  // empty sections and a third with the single line "jiný program", which no part of this test
  // uses and which saving must therefore keep.
  TestHouse house(
      "INSERT INTO UZMEMO (UOIDENT, UMEMO) VALUES (2, '0' || CHR(13) || CHR(10) || '0' || CHR(13) || CHR(10) ||"
      " '1' || CHR(13) || CHR(10) || 'jiný program')");
  LoadUserMemo();
  CHECK(RoleRowId == 4);
  TFNotysek::The().Memo1.SetText("První poznámka\r\n\r\nTřetí řádek");
  OpenUserStateList("FStudent") << "TL-RD=120   80    901   635   ";
  SqlVaultInfo.Oblibene = "T";
  Bookmarks().SetItems({ "12345 Nová Jana" });
  RoleSettingList2 = { "Edit1:a", "Memo1:dva\r\nřádky" };
  EmailPresetState = "T";
  RoleColor = clMaroon;
  SaveUserMemo();

  // What was set is emptied in memory before the second load, so that the values compared
  // afterwards come from the database.
  TFNotysek::The().Memo1.SetText("");
  UserStateLists.clear();
  Bookmarks().SetItems({});
  RoleSettingList2.clear();
  EmailPresetState = "F";
  LoadUserMemo();
  CHECK(TFNotysek::The().Memo1.Text() == "První poznámka\r\n\r\nTřetí řádek");
  REQUIRE(UserStateLists.size() == 1);
  // The list was opened as "FStudent" and comes back under its name in capitals.
  CHECK(UserStateLists[0].Name == "FSTUDENT");
  CHECK(UserStateLists[0].Lines == QStringList{ "TL-RD=120   80    901   635   " });
  CHECK(SqlVaultInfo.Oblibene == "T");
  CHECK(Bookmarks().Items() == QStringList{ "12345 Nová Jana" });
  CHECK(RoleSettingList2.value(0) == "Edit1:a");
  CHECK(EmailPresetState == "T");
  CHECK(RoleColor == clMaroon);
  CHECK(house.Value("SELECT UMEMO FROM UZMEMO").contains("jiný program"));
  Bookmarks().SetItems({});  // the window outlives the test
}

TEST_CASE("What the user noted in one program stays when another one is closed after it") {
  TestHouse house;
  const auto open = [](const QString& notes, const QStringList& bookmarks) {  // a program, and what is done in it
    LoadUserMemo();
    TFNotysek::The().Memo1.SetText(notes);
    Bookmarks().SetItems(bookmarks);
  };
  open("dnes\r\nstaré", { "1 Nová", "2 Malý" });
  SaveUserMemo();
  const QString morning = house.Value("SELECT UMEMO FROM UZMEMO"),
                ofRole = house.Value("SELECT XMEMO FROM XX WHERE IDXX = 4");
  // Imitates a program opened in the morning and closed after another one. It sets aside what the
  // other saved, puts the morning's memos back, loads and edits them, restores the other's memos
  // and only then saves. SaveUserMemo thus meets a database that has changed since its own load.
  const auto closedMeanwhile = [&](const QString& notes, const QStringList& bookmarks) {
    const QString user = house.Value("SELECT UMEMO FROM UZMEMO"),
                  role = house.Value("SELECT XMEMO FROM XX WHERE IDXX = 4");
    Change("UPDATE UZMEMO SET UMEMO = :OLD", { { "OLD", morning } });
    Change("UPDATE XX SET XMEMO = :OLD WHERE IDXX = 4", { { "OLD", ofRole } });
    open(notes, bookmarks);
    Change("UPDATE UZMEMO SET UMEMO = :NEW", { { "NEW", user } });
    Change("UPDATE XX SET XMEMO = :NEW WHERE IDXX = 4", { { "NEW", role } });
    SaveUserMemo();
    // A repeated save must add nothing: lines merged by the first one may not appear twice.
    SaveUserMemo();  // as when the choice of another role is given up
    LoadUserMemo();
    return TFNotysek::The().Memo1.Text() + " / " + Bookmarks().Items().join(", ");
  };
  open("dnes\r\nstaré\r\nzavolat Novákovi", { "1 Nová", "2 Malý", "3 Novák" });
  SaveUserMemo();
  CHECK(closedMeanwhile("dnes\r\nstaré", { "1 Nová", "2 Malý" }) ==
        "dnes\r\nstaré\r\nzavolat Novákovi / 1 Nová, 2 Malý, 3 Novák");
  // Against the morning's state this program dropped "staré" and added "přihláška Malé", while the
  // other one added "zavolat Novákovi". Both additions and the deletion hold. Bookmarks go the
  // same way: 1 is dropped here, 3 comes from there, 4 from here.
  CHECK(closedMeanwhile("dnes\r\npřihláška Malé", { "2 Malý", "4 Malá" }) ==
        "dnes\r\nzavolat Novákovi\r\npřihláška Malé / 2 Malý, 3 Novák, 4 Malá");
  Bookmarks().SetItems({});
}

TEST_CASE("A memo that could not be read is not overwritten") {
  TestHouse house("INSERT INTO UZMEMO (UOIDENT, UMEMO) VALUES (2, '1' || CHR(13) || CHR(10) || 'důležité')");
  ShownMessages said;
  // An id that is not a number makes the load fail. The later save under the right id must keep
  // the stored line and put the new one after it.
  CurrentUserId = "není číslo";
  LoadUserMemo();
  CHECK(said.Take().find("Nepodařilo se načíst obsah notýsku.") == 0);
  CurrentUserId = "2";
  TFNotysek::The().Memo1.SetText("nové");
  SaveUserMemo();
  LoadUserMemo();
  CHECK(TFNotysek::The().Memo1.Text() == "důležité\r\nnové");
}

TEST_CASE("Settings of a program module are kept in groups") {
  TestHouse house;
  TExeProfil profile;
  profile.NactiZDB(4, "student");
  // Both kinds of quotes stand in the value, since it has to pass through SQL unharmed.
  profile.UlozHodnotu("tisk", "\"A4\" 'na výšku'");
  profile.Prefix = "okno";
  profile.UlozHodnotu("sirka", "640");
  profile.UlozDoDB();
  // A Prefix puts its name and a dash before the key, and the group gets a row of its own,
  // "okno-". The value saved before the Prefix was set stays outside it.
  CHECK(house.Rows("SELECT KLIC FROM EPROFIL WHERE IDXX = 4 AND MODUL = 'student' ORDER BY KLIC").join(',') ==
        "okno-,okno-sirka,tisk");

  TExeProfil next;
  next.NactiZDB(4, "student");
  CHECK(next.VratHodnotu("TISK") == "\"A4\" 'na výšku'");
  CHECK(next.HodnotaInt("okno-sirka", 5) == 640);
  // A value that is no number gives the default passed in, here 5.
  CHECK(next.HodnotaInt("tisk", 5) == 5);
  next.Prefix = "okno";
  // With a Prefix set only that group goes: of the three rows "okno-" and "okno-sirka" are deleted
  // and "tisk" remains.
  next.SmazHodnoty();
  next.UlozDoDB();
  CHECK(house.Value("SELECT COUNT(*) FROM EPROFIL") == "1");
}
