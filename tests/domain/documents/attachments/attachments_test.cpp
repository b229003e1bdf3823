/*
 * Runs the approval, rejection, sharing, insertion and download of attachments against a test
 * database and compares the rows afterwards. In the sharing tests an ApprovalChange carries the
 * attachment, the new value, the application and the key of the applications that share; the calls
 * read it and also report back in it, for example in LostElsewhere. One change object is reused
 * from step to step, so a check depends on the rows and fields left by the steps before it.
 * RunningProgram and the faculty parameters are set before the calls, because they steer how far a
 * change spreads.
 */
#include "domain/documents/attachments/attachments.h"

#include <doctest/doctest.h>

#include <QDir>

#include "../../../../workshop/partners/web_application.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/attachments/shared_attachments.h"
#include "failing_statement.h"
#include "platform/files/file_bytes.h"
#include "shell/faculty_parameters.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "user_hand.h"

// One person's applications 1 and 4 share their proofs; 2 is at another faculty, 3 of an earlier year.
static const QString kApplications = R"(
    update PRIHLASKA set UOIDENT = 1000007, UVZDELANI = 'N';
    update PRIHLASKA set USKR = '2026' where UIDENT = 3;
    update PARAMS set PAUCHVZDELANIDLEPRILOH = 'A';
    insert into UPPRILOHA (UPPID, UPUIDENT, UPSKR, UPPAPLIKACE, UPPNAZEVS, UPPTYPS, UPULOZISTEID)
    select 900 + UIDENT, UIDENT, USKR, 'DSS', 'maturita', 'pdf', '700' || UIDENT from PRIHLASKA where UIDENT <> 3)";

TEST_CASE("attachments: a shared proof is approved in all applications that share it, or in none") {
  TestHouse house(kApplications);
  const QString folder = WorkDir;
  LoadFacultyParams();
  WorkDir = folder;  // failed statements are written there
  ShownMessages said;
  // Gives one row per application as UIDENT|UVZDELANI|UPSCHVALENO|UPOVERENO|UPULOZISTEID. The left
  // join keeps application 3, which has no attachment, visible with empty columns.
  const auto state = [&] {
    return house
        .Rows(R"(select UIDENT, UVZDELANI, UPSCHVALENO, UPOVERENO, UPULOZISTEID
                           from PRIHLASKA left join UPPRILOHA on UPUIDENT = UIDENT and UPSKR = USKR order by 1)")
        .join(' ');
  };
  const QString before = state();
  RunningProgram = 'U';
  ApprovalChange change{ 901, "A", 1, { 1000007, "90010", "B" } };
  // Makes the first statement fail, then the second, and so on, until n exceeds the number of
  // statements and the approval succeeds. This tries every point at which the work could break
  // off.
  for (int n = 1;; ++n) {
    const FailingStatement failing(house, n);
    if (SetAttachmentApproved(change)) break;
    // A refusal must come from the planned failure; one with another cause would otherwise keep
    // the loop running for ever.
    REQUIRE(failing.Reached());
    // Nothing of the statements before the failed one may remain.
    CHECK(state() == before);
  }
  CHECK(change.OthersChanged);
  CHECK(SetAttachmentVerified(901, "O", change.Sharing));
  // Approval and verification reached 1 and 4 alike, although only 901 was named; 2 and 3 stay as
  // they were.
  CHECK(state() == "1|A|A|O|7001 2|N|||7002 3|N||| 4|A|A|O|7004");

  change.NewValue = "N";
  CHECK(SetAttachmentApproved(change));
  CHECK(state() == "1|N|N|O|7001 2|N|||7002 3|N||| 4|N|N|O|7004");
  CHECK(change.LostElsewhere == QStringList("4"));  // the user hears of it
  house.Run("update PRIHLASKA set USPIS = 'U' where UIDENT = 4");
  change.NewValue = "A";
  CHECK(SetAttachmentApproved(change));
  // With USPIS 'U', application 4 no longer takes part: 1 is approved again, while 4 keeps N in
  // both columns.
  CHECK(state() == "1|A|A|O|7001 2|N|||7002 3|N||| 4|N|N|O|7004");
  // The other one's education is foreign, and the faculty assesses it.
  house.Run("update PRIHLASKA set USPIS = 'O', UVZDELANI = 'N', UABSSS_ZAHRDOKLAD = decode(UIDENT, 4, '25')");
  CHECK(SetAttachmentApproved(change));
  // The decode has no default, so '25' is set for application 4 alone and null for the others. The
  // file of 4 is approved, but its UVZDELANI stays N and has to be decided separately.
  CHECK(state() == "1|A|A|O|7001 2|N|||7002 3|N||| 4|N|A|O|7004");
  house.Run("update PRIHLASKA set UVPRPREZKUM = 'D', UPODKLADY = 'A' where UIDENT = 4");  // admitted on its condition
  for (const char* value : { "N", "A" }) {
    change.NewValue = value;
    CHECK(SetAttachmentApproved(change));
    // Both values go through application 1 only; 4 keeps its N|A whichever way the proof is
    // switched.
    CHECK(state() == QString("1|%1|%1|O|7001 2|N|||7002 3|N||| 4|N|A|O|7004").arg(value));
  }
  RunningProgram = 'S';
  change.NewValue = "Z";
  CHECK(SetAttachmentApproved(change));
  // Under program 'S' the value lands on attachment 901 alone: UVZDELANI of 1 remains A and
  // application 4 is not touched.
  CHECK(state() == "1|A|Z|O|7001 2|N|||7002 3|N||| 4|N|A|O|7004");
}

TEST_CASE(
    "attachments: one proof of the education counts for the person's applications of both kinds, where they share it") {
  // Application 4 is made of kind 'M' and loses its own file, so it can be proven only through
  // application 1. PAUCHVZDSPOL decides whether that happens.
  for (const char* shares : { "A", "N" }) {
    TestHouse house(kApplications + R"(;
      update PRIHLASKA set UDRUH = 'M' where UIDENT = 4; delete from UPPRILOHA where UPPID = 904;
      update PARAMS set PAUCHVZDSPOL = ')" +
                    shares + "'");
    LoadFacultyParams();
    ShownMessages said;
    RunningProgram = 'U';
    const QString proven = "select UIDENT from PRIHLASKA where UVZDELANI = 'A' order by 1";
    ApprovalChange change{ 901, "A", 1, { 1000007, "90010", "B" } };
    REQUIRE(SetAttachmentApproved(change));
    // Only the first letter is compared: 'A' expects both applications to be proven, 'N' just the
    // one that was approved.
    CHECK(house.Rows(proven) == (*shares == 'A' ? QStringList{ "1", "4" } : QStringList{ "1" }));
    change.NewValue = "N";
    REQUIRE(SetAttachmentApproved(change));
    // Withdrawing the approval clears the education wherever the approval had set it, so no
    // application stays proven by a file that no longer counts.
    CHECK(house.Rows(proven) == QStringList{});
  }
}

TEST_CASE("attachments: a bad copy of a shared proof is rejected alone while another one is approved") {
  TestHouse house(kApplications + R"(;
    insert into UPPRILOHA (UPPID, UPUIDENT, UPSKR, UPPAPLIKACE, UPPNAZEVS, UPPTYPS)
    select 911, UPUIDENT, UPSKR, UPPAPLIKACE, 'lepší', 'pdf' from UPPRILOHA where UPPID = 901)");
  LoadFacultyParams();
  ShownMessages said;
  RunningProgram = 'U';
  // 911 is a second file in application 1 with a different name from 901. Approving it also
  // approves 904, the file of application 4, but leaves its neighbour 901 undecided.
  ApprovalChange change{ 911, "A", 1, { 1000007, "90010", "B" } };
  REQUIRE(SetAttachmentApproved(change));
  const QString approved = "select UPPID from UPPRILOHA where UPSCHVALENO = 'A' order by 1";
  const QString proven = "select UIDENT from PRIHLASKA where UVZDELANI = 'A' order by 1";
  CHECK(house.Rows(approved) == QStringList{ "904", "911" });  // nobody has looked at the other one
  change.Attachment = 901;
  // 901 was not approved, so rejecting it takes no approval away and the education stays proven by
  // 911.
  WriteAttachmentRejected(change);
  CHECK(house.Rows(approved) == QStringList{ "904", "911" });
  CHECK(house.Rows(proven) == QStringList{ "1", "4" });
  change.Attachment = 911;
  WriteAttachmentRejected(change);
  CHECK(house.Rows(approved) == QStringList{ "904" });  // another file
  CHECK(house.Rows(proven) == QStringList{ "4" });
  // Application 4 still rests on its approved 904, and the change reports it so that the caller
  // can know of it.
  CHECK(change.ApprovedElsewhere == QStringList{ "4" });
  // With equal names 904 counts as the same file as 911, so this time the rejection of 911 carries
  // over to it and both applications lose their proof.
  house.Run("update UPPRILOHA set UPPNAZEVS = 'lepší' where UPPID = 904");
  change.NewValue = "A";
  REQUIRE(SetAttachmentApproved(change));
  WriteAttachmentRejected(change);
  CHECK(house.Rows(approved) == QStringList{});
  CHECK(house.Rows(proven) == QStringList{});
  change.NewValue = "A";
  REQUIRE(SetAttachmentApproved(change));
  CHECK(house.Rows(approved) == QStringList{ "904", "911" });
  house.Run("update UPPRILOHA set UPSCHVALENO = null where UPPID = 904");  // handed in with a later application
  ApprovalChange later{ 904, "Z", 4, change.Sharing };
  REQUIRE(SetAttachmentApproved(later));
  // 904 had no approval when it was rejected, so the rejection stays with application 4. The
  // equally named 911 keeps its approval and application 1 its proof.
  CHECK(house.Rows(approved) == QStringList{ "911" });
  CHECK(house.Rows(proven) == QStringList{ "1" });
}

TEST_CASE(
    "attachments: the right proof that follows a wrong one reaches the other application, whose bad file stays bad") {
  // Application 4 has in turn no file, a rejected one and a cancelled one, none of which may be
  // approved in place of the right proof.
  for (const char* elsewhere : { "delete from UPPRILOHA where UPPID = 904",
                                 "update UPPRILOHA set UPPNAZEVS = 'index', UPSCHVALENO = 'Z' where UPPID = 904",
                                 "update UPPRILOHA set UPPNAZEVS = 'index', UPSTORNO = 'T' where UPPID = 904" }) {
    TestHouse house(kApplications + ";" + elsewhere);
    LoadFacultyParams();
    ShownMessages said;
    RunningProgram = 'U';
    ApprovalChange change{ 901, "Z", 1, { 1000007, "90010", "B" } };
    REQUIRE(SetAttachmentApproved(change));
    house.Run(R"(
      insert into UPPRILOHA (UPPID, UPUIDENT, UPSKR, UPPAPLIKACE, UPPNAZEVS, UPPTYPS)
      select 911, UPUIDENT, UPSKR, UPPAPLIKACE, 'vysvědčení', 'pdf' from UPPRILOHA where UPPID = 901)");
    change.Attachment = 911;
    change.NewValue = "A";
    REQUIRE(SetAttachmentApproved(change));
    // The row for application 4 bears the name of the new file 911, so the proof itself arrived
    // there and the old 'index' was not approved.
    CHECK(house.Rows("select UPUIDENT, UPPNAZEVS from UPPRILOHA where UPSCHVALENO = 'A' order by 1") ==
          QStringList{ "1|vysvědčení", "4|vysvědčení" });
    CHECK(house.Rows("select UIDENT from PRIHLASKA where UVZDELANI = 'A' order by 1") == QStringList{ "1", "4" });
  }
}

TEST_CASE("attachments: a cancelled compulsory one is asked for again, and the other applications are marked") {
  TestHouse house(kApplications);
  LoadCodeListMetadata("TSTUDENT");
  ShownMessages said;
  RunningProgram = 'U';
  SendAttachmentCancelledMail({ 1, "DSS", "maturita.pdf" });
  CHECK(said.Take().starts_with("Uchazeči byl odeslán e-mail o stornování přílohy (doklad o středním vzdělání)"));
  CHECK(house.Value("select KOMU_UIDENT from JOB_MAIL") == "1");
  const SharingApplications sharing{ 1000007, "90010", "B" };
  // The application passed as 1 is left out, so only 4 is marked. The second call returns 0
  // because 4 carries the mark already.
  CHECK(MarkSharedAttachmentRecompute(sharing, "DSS", 1) == 1);
  CHECK(house.Value("select UIDENT from PRIHLASKA where UPODKLADYPREPOCITAT = 'A'") == "4");
  CHECK(MarkSharedAttachmentRecompute(sharing, "DSS", 1) == 0);
}

TEST_CASE("attachments: a new one gets its name, its request and its parent") {
  TestHouse house(R"(
      update TYPYPRILOH set PARENT = 'T' where KOD = 'NTPZ';
      insert into UPPRILOHA (UPPID, UPUIDENT, UPPAPLIKACE, UPPARENT, UPZADOST)
      select 901, 1, 'PRIHL', 901, null from DUAL union all select 902, 1, 'NTPZ', 902, 2 from DUAL)");
  LoadCodeListMetadata("TSTUDENT");
  RunningProgram = 'U';
  ShownMessages said({ "Ano" });
  const QTemporaryDir folder;
  const QString file = folder.filePath("scan.final.PDF");
  SaveFile(file, "obsah");
  QString type;
  int request = 0;
  // Plays the user in the type window. It reads type and request by reference, so changing those
  // variables between the calls changes what is entered.
  AtModal = [&](TForm& window) {
    dynamic_cast<TEdit*>(window.FindComponent("eKod"))->SetText(type);
    dynamic_cast<TComboBox*>(window.FindComponent("cbZadost"))->SetItemIndex(request);
    Press("Enter");
  };
  const auto row = [&](int id) {
    return house
        .Rows("select UPPNAZEVS, UPPTYPS, UPPAPLIKACE, UPSKR, UPPARENT from UPPRILOHA where UPPID = " +
              QString::number(id))
        .value(0);
  };
  NewAttachment wanted{ .Owner = 1, .Year = "2027", .FileName = file, .RequestOrApplication = 1, .ScanAttached = true };
  type = "OBZ";
  // An Id of 0 means that nothing was inserted; the count at the end confirms that no row stayed
  // behind.
  CHECK(InsertAttachment(wanted).Id == 0);
  type = "ZIV";
  // Only the last dot separates the extension, which is stored in lower case: scan.final.PDF
  // becomes scan.final and pdf. Item 0 of the request box leads to parent 901.
  CHECK(row(InsertAttachment(wanted).Id) == "scan.final|pdf|ZIV|2027|901");
  request = 1;
  const int child = InsertAttachment(wanted).Id;
  // Item 1 selects request 2, whose attachment 902 becomes the parent.
  CHECK(row(child) == "scan.final|pdf|ZIV|2027|902");
  CHECK(row(InsertAttachment(
                { .Owner = 1, .Year = "2027", .Type = "ZIV", .NoFile = NoFileBox::AlwaysTicked, .Caption = "žádost" })
                .Id) == "bez souboru - žádost||ZIV|2027|901");
  CHECK(ChangeAttachmentType({ .Id = 902, .Type = "NTPZ" }));
  // Setting the type of 902 releases its child, even though 902 had the code NTPZ before.
  CHECK(row(child) == "scan.final|pdf|ZIV|2027|");
  CHECK(CountAttachments({ kAttachmentOfApplication, 1, "2027" }) == 3);
  // The hook refers to local variables of this test and must not outlive them.
  AtModal = {};
}

TEST_CASE("attachments: one in the storage is saved inside the folder, and a failed download saves nothing") {
  TestHouse house;
  WebApplicationStandIn web(house.File());
  house.Run("insert into UPPRILOHA (UPPID, UPPTYPS, UPULOZISTEID) values (901, 'txt', '" + web.Store("obsah") + "')");
  ShownMessages said;
  const QTemporaryDir folder;
  const ListedAttachment attachment{ .Id = 901, .Name = "../ven", .Extension = "txt" };
  // Only one request fails, so the second save below meets a working server.
  web.Server.Fail(PartnerFault::ErrorPage, 1);
  CHECK(SaveAttachmentAsFile(attachment, { folder.path() }) == "");
  // Hidden files are counted too, because the expected name .._ven.txt begins with a dot and a
  // leftover could otherwise go unnoticed.
  CHECK(QDir(folder.path()).isEmpty(QDir::Files | QDir::Hidden));
  // The slash in the name becomes an underscore, so ../ven cannot lead out of the chosen folder.
  CHECK(SaveAttachmentAsFile(attachment, { folder.path() }) == folder.filePath(".._ven.txt"));
  CHECK(LoadFile(folder.filePath(".._ven.txt")) == "obsah");
}
