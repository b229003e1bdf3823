/*
 * Drives the scholarship and doctoral decision commands of the student window from the menu click
 * to the stored rows. Each test case builds a ScholarshipOffice from SQL, registers scripts by
 * form name for the dialogs that will open, runs a command, and compares the messages and the
 * tables with what is expected. A script has to be registered before the command that opens its
 * dialog, and it stays in force until it is replaced. Steps within a test case build on the rows
 * and the open month that earlier steps have left, so they cannot be reordered freely.
 */
#include <QScopedValueRollback>
#include <QTemporaryDir>

#include "colleague.h"
#include "common/sql/statements.h"
#include "domain/documents/bulk/document_deletion_and_export.h"
#include "domain/documents/delivery/decision_links.h"
#include "domain/documents/delivery/doctoral_decisions_and_reviews.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/documents/window/document_cancellation.h"
#include "domain/fees/scholarship_claims.h"
#include "domain/filters/filter_slots.h"
#include "domain/reports/window_scripts.h"
#include "platform/files/file_bytes.h"
#include "programs/student/record/regular_scholarships.h"
#include "programs/student/running_window.h"
#include "shell/rights.h"

namespace {

// The study 903 is another faculty's and is not listed.
struct ScholarshipOffice {
  // The order of the members matters: the house has to hold its rows before the window is built
  // over them, and members are destroyed in the reverse order. The window's one prepared answer,
  // "Ano", agrees to the questions that the commands ask.
  TestHouse House;
  RunningWindow Main{ { "Ano" } };
  WindowScripts Windows;
  explicit ScholarshipOffice(const QString& rows = {})
      : House(kStudies + R"(; delete from STIP; delete from STIPARCH; delete from WSTIP; delete from DP_ROZHODNUTI;
          delete from DP_DOPLATEK; delete from DP_FINANCE; insert into STIP_MESIC values ('90010', '202612');
          insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SSTAV) values (903, 911, '90020', 'B', 'S');)" +
              rows) {
    // The rights are given only after the window is up, but before a test clicks a command.
    // REQUIRE stops the test if the study 901 is not in the list, as the commands for a single
    // study work on the current record.
    CurrentRights.akStipendia = CurrentRights.akDP = 1;
    REQUIRE(Main->LocateRecord("901"));
  }
  // Click returns only after the scripted dialogs are closed, so Take has all that was said
  // meanwhile. It also empties the store: messages left over from an earlier direct Click would
  // otherwise turn up in this result. An empty string means that nothing was said.
  QString Run(TMenuItem& command) {
    command.Click();
    return QString::fromStdString(Main.Said.Take()).remove('\r');
  }
  // Columns are parted by a bar and rows by a space, and a null leaves its place empty. So "100| |
  // |9" is three rows of two columns: 100 and null, null and null, null and 9.
  QString Stored(const QString& query) { return House.Rows(query).join(' '); }
};

// The values have to come in the order type, amount, month, payout, as in "'PRO', 100, '202612',
// 'A'". The closing semicolon lets several grants be joined into one script; the table is STIP for
// current grants or STIPARCH for the archive.
QString Granted(const QString& table, int study, const QString& values) {
  return QString("insert into %1 (SIDENT, TYPSTIP, CASTKA, ROKMES, VYPLATIT) values (%2, %3);")
      .arg(table)
      .arg(study)
      .arg(values);
}

// Affects every study in the house, the unlisted 903 included. The yearly evaluations are emptied
// too, so a test that needs some has to insert them after this text.
const QString kDoctors = "update STUDIUM set SDRUH = 'D'; delete from PHD_ROCNI;";

// Without a letter there is only the decision: grade A, 20000, valid from 2026/11, for the request
// 70. With one, a ROZS12 letter of the same number is added and linked, so that 801 can stand for
// either of them. The letter text supplies two SQL values, the day of dispatch and the legal
// force: "sysdate, 'A'" has been sent and is in force, "null, 'N'" is neither.
QString Decision(int id, int study, const QString& letter = {}) {
  QString rows = QString(
                     "insert into DP_ROZHODNUTI (ID, SIDENT, SKR, HODNOCENI, CASTKA, PREPOCITAT, OBDOBIOD, ID_ZADOSTI)"
                     " values (%1, %2, '2026', 'A', 20000, 'N', '202611', 70);")
                     .arg(id)
                     .arg(study);
  if (letter.isEmpty()) return rows;
  return rows +
         QString(
             "insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, KDY, DATUMODESLANI, PRAVNIMOC) values (%1, %2, 'ROZS12', sysdate, %3);"
             "update DP_ROZHODNUTI set ID_ROZHODNUTI = ID where ID = %1;")
             .arg(id)
             .arg(study)
             .arg(letter);
}

}  // namespace

TEST_CASE("scholarships: one is granted within the year's limit and not for a closed month") {
  // The same person has 99000 from an ended study in the archive of 2026. With 1000 more the sum
  // is 100000 and is accepted, with 1001 it is 100001 and is refused, so the limit holds for the
  // person and not for the single study.
  ScholarshipOffice office(
      "insert into STUDIUM (SIDENT, SOIDENT, SFAK, SDRUH, SSTAV) values (904, 911, '90010', 'B', 'Z');" +
      Granted("STIPARCH", 904, "'PRO', 99000, '202603', 'A'"));
  office.Windows["FStipendia"] = [&](Window window) {
    // Returns what the form says to the attempt; empty means that it was saved. A refusal leaves
    // the entry open, which is why the next call can simply overwrite the month and the amount.
    const auto save = [&](const QString& month, const QString& amount) {
      window.TypeInto("EditROKMES", month);
      window.TypeInto("EditCASTKA", amount);
      window.Click("bOK");
      return QString::fromStdString(office.Main.Said.Take());
    };
    window.Click("bNovy");
    window.TypeInto("EditTYPSTIP", "PRO");
    window.TypeInto("EditZDROJ", "1001");
    CHECK(save("202613", "1000").contains("RRRRMM"));
    CHECK(save("202611", "1000").contains("jsou uzavřeny"));
    CHECK(save("202612", "1001").startsWith("Příliš velké stipendium"));
    CHECK(save("202612", "1000") == "");
    window.Click("bNovy");
    window.TypeInto("EditTYPSTIP", "UCE");
    window.TypeInto("EditZDROJ", "1001");
    office.House.Run("update STIP_MESIC set ROKMES = '202701'");  // a colleague closes the month
    // The month was still open when the entry was begun, so the refusal shows that the open month
    // is read again at the save.
    CHECK(save("202612", "1").contains("jsou uzavřeny"));
    office.House.Run("update STIP_MESIC set ROKMES = '202612'");
    // The refused entry is abandoned first and its messages are dropped, so that the form can
    // close and the check below finds only the first scholarship.
    window.Click("bNavrat");
    office.Main.Said.Take();
    window.Click("bZmiz");
  };
  office.Main->MStipDetail.Click();
  CHECK(office.Stored("select SIDENT, TYPSTIP, CASTKA, ROKMES, VYPLATIT, BANKA from STIP") ==
        "901|PRO|1000|202612|A|N");
  // The print dialog is cancelled, so no letter comes from it. The script below inserts the letter
  // 990 and its link itself before it clicks the button.
  office.Windows["frmTiskVyzvy"] = [](Window letter) { letter.Form.ModalResult = mrCancel; };
  office.Windows["FStipendia"] = [&](Window window) {
    office.House.Run(  // as the letter does
        "insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, KDY) values (990, 901, 'ROZS04', sysdate); update STIP set IDROZH = 990");
    window.Click("bRozhodnuti");
    window.Click("bOprava");
    window.TypeInto("EditCASTKA", "900");
    window.Click("bOK");
    window.Click("bZmiz");
  };
  office.Main->MStipDetail.Click();
  // A lowered amount marks the letter with X and also cuts the link to it: IDROZH is empty after
  // 900 has been saved.
  CHECK(office.Stored("select KLADNEROZH, CASTKA, IDROZH from DORUCOVANI, STIP where ID = 990") == "X|900|");
  // The mark and the link are put back, so the next change starts from a decided scholarship
  // again. This time the month and the payout change but not the amount, and the link to 990
  // survives although the letter is marked.
  office.House.Run("update DORUCOVANI set KLADNEROZH = null; update STIP set IDROZH = 990");
  office.Windows["FStipendia"] = [](Window window) {
    window.Click("bOprava");
    window.TypeInto("EditROKMES", "202701");  // is still the scholarship that was decided on
    window.Get<TDBCheckBox>("chbVyplatit").SetChecked(false);
    window.Click("bOK");
    window.Click("bZmiz");
  };
  office.Main->MStipDetail.Click();
  CHECK(office.Stored("select KLADNEROZH, VYPLATIT, ROKMES, IDROZH from DORUCOVANI, STIP where ID = 990") ==
        "X|N|202701|990");

  // No month is typed here. The command for additions offers 2026/11, the last closed month, and
  // stores the row in STIPARCH instead of STIP.
  office.Windows["FStipendia"] = [&](Window window) {
    window.Click("bNovy");
    window.TypeInto("EditTYPSTIP", "UCE");
    window.TypeInto("EditCASTKA", "300");
    window.TypeInto("EditZDROJ", "1001");
    window.Click("bOK");
    window.Click("bZmiz");
  };
  CHECK(office.Run(office.Main->MStipDodUpr) == "");
  // November falls outside the study in both cases: the first ended on 5 September, the second was
  // interrupted from 1 October until 1 December. Each pass also repeats the UCE of the same month,
  // so both objections appear. They are only questions, and "Ano" lets the row in, hence three UCE
  // rows in the archive at the end.
  for (const char* away :
       { "update STUDIUM set SSTAV = 'Z', SDSTAV = date '2026-09-05' where SIDENT = 901",
         "update STUDIUM set SSTAV = 'S', SDSTAV = date '2026-12-01' where SIDENT = 901;"
         "insert into HIST (HTAB, HTYP, HPODTYP, HIDENT, HDATUM) values ('S', 'S', 'P', 901, '01.10.2026')" }) {
    office.House.Run(away);
    const QString asked = office.Run(office.Main->MStipDodUpr);
    CHECK(asked.startsWith("Student v měsíci 2026/11 nestudoval."));
    CHECK(asked.contains("Student už stejné stipendium za měsíc 2026/11 má."));
  }
  CHECK(office.Stored("select TYPSTIP, ROKMES from STIPARCH order by ROKMES") ==
        "PRO|202603 UCE|202611 UCE|202611 UCE|202611");
}

TEST_CASE("scholarships: the payout and the account of a type chosen by mistake go with it") {
  ScholarshipOffice office(
      "insert into FISKJ (KOD, NAZEV, FAKULTA) values ('P9', 'Doktorandi', '90010');"
      "update TSTIP set VYPLATIT = 'N', DISPONENT = 'P9' where KOD = 'DOK'");
  // Types the given types one after the other and returns the account offered after the last of
  // them, followed by the stored row. An empty source leaves the offered account untouched.
  const auto enter = [&](const char* button, const QStringList& types, const QString& source) {
    QString offered;
    // The script refers to local variables of this call. That holds because the click below runs
    // the form to its end before the call returns, and the next call replaces the script.
    office.Windows["FStipendia"] = [&](Window window) {
      window.Click(button);
      for (const QString& type : types) window.TypeInto("EditTYPSTIP", type);
      window.TypeInto("EditCASTKA", "300");
      offered = window.Get<TEdit>("EditZDROJ").Text();
      if (!source.isEmpty()) window.TypeInto("EditZDROJ", source);
      window.Click("bOK");
      window.Click("bZmiz");
    };
    office.Main->MStipDetail.Click();
    return offered + " > " + office.Stored("select TYPSTIP, ZDROJ, VYPLATIT from STIP");
  };
  // DOK brings the account P9 and no payout. Changing to UCE within the same entry takes both
  // back, so the account is empty again before 1001 is typed.
  CHECK(enter("bNovy", { "DOK", "UCE" }, "1001") == " > UCE|1001|A");
  // The account of the type takes the place of the stored 1001, and the payout falls to N along
  // with it.
  CHECK(enter("bOprava", { "DOK" }, {}) == "P9 > DOK|P9|N");
  CHECK(enter("bOprava", { "UCE" }, "1001") == " > UCE|1001|A");
  CHECK(enter("bOprava", { "PRO" }, {}) == "1001 > PRO|1001|A");  // what was typed stays
}

TEST_CASE("scholarships: an addition to the archive can be taken back, but not what was paid out there") {
  // The order of the statements decides which rows are marked: the update without a condition
  // reaches only the rows inserted so far. So the first PRO has the number 7 of a paid
  // scholarship, both UCE have only the clerk in KDO, and the last PRO has neither.
  ScholarshipOffice office(Granted("STIPARCH", 901, "'PRO', 900, '202610', 'A'") + "update STIPARCH set STIPID = 7;" +
                           Granted("STIPARCH", 901, "'UCE', 9000, '202611', 'A'") +
                           Granted("STIPARCH", 902, "'UCE', 9000, '202611', 'A'") +
                           "update STIPARCH set KDO = 'REFERENT';" +
                           Granted("STIPARCH", 901, "'PRO', 900, '202609', 'A'"));  // archived without its number
  office.Windows["FStipendia"] = [](Window window) {
    window.Click("bSmazat");
    // After the UCE of 901 is gone, the row with the number 7 is current, and the last row is the
    // one without number and clerk. Neither may be deleted, so an empty STIPID alone is not enough
    // to make a row removable.
    CHECK_FALSE(window.Get<TButton>("bSmazat").Enabled());
    window.Get<TDBGrid>("GArch").Data()->Last();
    CHECK_FALSE(window.Get<TButton>("bSmazat").Enabled());
    window.Click("bZmiz");
  };
  office.Run(office.Main->MStipDodUpr);
  CHECK(office.Stored("select SIDENT, TYPSTIP from STIPARCH order by 1") == "901|PRO 901|PRO 902|UCE");
}

TEST_CASE("scholarships: what a student returns lowers the closed month, whether he studied or not") {
  // The study has ended and the 150000 are above the limit of 100000, so a new grant would meet
  // both objections. A return must meet neither of them.
  ScholarshipOffice office("update STUDIUM set SSTAV = 'Z', SDSTAV = date '2026-09-05' where SIDENT = 901;" +
                           Granted("STIPARCH", 901, "'PRO', 150000, '202611', 'A'"));  // more than the year's limit
  const auto enter = [&](TMenuItem& command) {
    office.Windows["FStipendia"] = [](Window window) {
      window.Click("bNovy");
      window.TypeInto("EditTYPSTIP", "PRO");
      window.TypeInto("EditCASTKA", "-1500");
      window.TypeInto("EditZDROJ", "1001");
      window.Get<TDBCheckBox>("chbVyplatit").SetChecked(false);  // it is not paid out, after all
      window.Click("bOK");
      // After a refusal the entry is still open and the form cannot be closed, so the entry has to
      // be abandoned first. After a successful save the button is enabled and this step is
      // skipped.
      if (!window.Get<TButton>("bZmiz").Enabled()) window.Click("bNavrat");
      window.Click("bZmiz");
    };
    return office.Run(command);
  };
  // A negative amount is refused for the open month and accepted without a question as an addition
  // to a closed one.
  CHECK(enter(office.Main->MStipDetail).contains("zadejte kladné číslo"));
  CHECK(enter(office.Main->MStipDodUpr) == "");
  // The return counts although its payout box was cleared: 150000 - 1500 = 148500 among the rows
  // with payout A. Stored with N, it would drop out of the sum and leave 150000.
  CHECK(office.Stored("select sum(CASTKA) from STIPARCH where SIDENT = 901 and VYPLATIT = 'A'") == "148500");
}

TEST_CASE("scholarships: one that is to be paid after all is checked like a new one, also against the other study") {
  for (const int study : { 901, 903 }) {
    // The scholarship to be edited has payout N, and an equal one with A exists in the same study
    // or in the study 903 of the same person. The source is filled in for both, so that a missing
    // one does not stop the save before the comparison.
    ScholarshipOffice office(Granted("STIP", 901, "'UCE', 500, '202612', 'N'") +
                             Granted("STIP", study, "'UCE', 500, '202612', 'A'") + "update STIP set ZDROJ = '1001'");
    office.Windows["FStipendia"] = [](Window window) {
      window.Click("bOprava");
      window.Get<TDBCheckBox>("chbVyplatit").SetChecked(true);
      window.Click("bOK");
      window.Click("bZmiz");
    };
    CHECK(office.Run(office.Main->MStipDetail)
              .contains(QString("Student už stejné stipendium za měsíc 2026/12 má") +
                        (study == 901 ? "." : " v jiném studiu (ID 903).")));
  }
}

TEST_CASE("scholarships: a social one that the student has in his other study at the same time is named") {
  ScholarshipOffice office(
      "update STUDIUM set SDSOCSTIP = date '2026-10-01', SDOSOCSTIP = date '2027-01-01' where SIDENT = 903");
  // The other study has its scholarship from 1 October 2026 to 1 January 2027. The end day is not
  // part of the period: one that starts on 1 January or ends on 1 October only touches it and is
  // not named, while one from 1 November overlaps.
  const std::tuple<const char*, const char*, bool> periods[] = { { "date '2026-11-01'", "null", true },
                                                                 { "date '2027-01-01'", "null", false },
                                                                 { "date '2026-09-01'", "date '2026-10-01'", false } };
  for (const auto& [since, until, named] : periods) {
    office.House.Run(
        QString("update STUDIUM set SDSOCSTIP = %1, SDOSOCSTIP = %2 where SIDENT = 901").arg(since, until));
    // Read anew in each pass, since the function gets the row and not the number of the study.
    QueryRows study = Rows("select * from STUDIUM where SIDENT = 901");
    CHECK(NameOtherSocialScholarship(study).contains("i ve studiu ID 903") == named);
  }
}

TEST_CASE("scholarships: whoever lowers or deletes one hears that the decision on it has been sent") {
  ScholarshipOffice office(Granted("STIP", 901, "'PRO', 1500, '202612', 'A'") + R"(
    insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, CJ, KDY, DATUMODESLANI) values (990, 901, 'ROZS04', 'C/1', sysdate, sysdate);
    update STIP set ZDROJ = '1001')");
  for (const bool deletes : { false, true }) {
    // The link is set again for each pass because lowering the amount in the first one cuts it.
    // Without it the deletion would have no sent decision to tell about.
    office.House.Run("update STIP set IDROZH = 990");
    office.Windows["FStipendia"] = [deletes](Window window) {
      window.Click(deletes ? "bSmazat" : "bOprava");
      if (!deletes) window.TypeInto("EditCASTKA", "900");
      if (!deletes) window.Click("bOK");
      window.Click("bZmiz");
    };
    CHECK(office.Run(office.Main->MStipDetail).contains("Rozhodnutí o tomto stipendiu C/1 už bylo odesláno"));
  }
  CHECK(office.Stored("select count(*) from STIP") == "0");
}

TEST_CASE("scholarships: sums and flags are written for the listed studies only") {
  // PRO is the only type with a column for its sum, the second one; the others lose theirs. The 9
  // put into SSTIP5 of all studies plays a leftover from an earlier run, and only the person of
  // 901 and 903 gets an account number.
  ScholarshipOffice office(
      "update TSTIP set SLOUPEC = case KOD when 'PRO' then 2 end; update TSTIP set VYPLATIT = 'N' where KOD = 'UCE';"
      "update STUDIUM set SSTIP5 = 9; update OSOBA set OUCET = '123' where OIDENT = 911;" +
      Granted("STIP", 901, "'PRO', 100, '202612', 'A'") + Granted("STIP", 901, "'PRO', 20, '202612', 'N'") +
      Granted("STIP", 902, "'UCE', 5, '202612', 'A'") + Granted("STIP", 903, "'UCE', 7, '202612', 'A'") +
      Granted("STIPARCH", 901, "'PRO', 3000, '202601', 'A'") + Granted("STIPARCH", 901, "'PRO', 1, '202512', 'A'"));
  const QString sums = "select SSTIP2, SSTIP5 from STUDIUM order by SIDENT";
  // Only the 5 of the listed study 902 are reported as having no column; the 7 of the unlisted 903
  // are not added.
  CHECK(office.Run(office.Main->MStipSoucty).endsWith("sloupec součtu: účelové stipendium (5 Kč)"));
  // Of 901's two grants only the 100 with payout A count, not the 20 with N. The old 9 is cleared
  // for the two listed studies and stays with 903.
  CHECK(office.Stored(sums) == "100| | |9");
  // A colleague may not have printed the payout yet.
  CHECK(office.Run(office.Main->MStipSouctyLim).contains("pro výstupy za měsíc 2026/12 (studií: 1)"));
  // The sum for the limit takes in the archive of the same calendar year: 100 + 3000 = 3100. The 1
  // from 2025/12 belongs to the year before and is left out.
  CHECK(office.Stored(sums) == "3100| | |9");
  // A month that is closed and not archived yet is summed with its additions.
  office.House.Run("update STIP_MESIC set ROKMES = '202701';" + Granted("STIPARCH", 901, "'PRO', 7, '202612', 'A'"));
  {
    // The command asks for a month first, so it needs two answers instead of the usual single one.
    // The block ends the life of this object before Run takes messages from the window's own store
    // again.
    const ShownMessages choice({ "2026/12", "Ano" });
    office.Main->MStipSouctyArch.Click();
  }
  // 100 from STIP and the addition of 7 from STIPARCH, both for 2026/12.
  CHECK(office.Stored(sums) == "107| | |9");
  {
    // With the list narrowed to 902, the sum of 901 can be neither rewritten nor cleared. It is
    // the one study reported as still holding the sum of another period. The selection is global
    // and is restored when the block ends.
    const QScopedValueRollback selection(QuickSelectionWhere, QString("SIDENT = 902"));
    CHECK(office.Run(office.Main->MStipSoucty).endsWith("z jiného období zůstaly u studií mimo seznam: 1"));
  }
  office.House.Run("update STIP_MESIC set ROKMES = '202612'");  // it is opened again, and its archive is paid
  office.Run(office.Main->MStipSoucty);
  // For the open month only STIP is summed, so the archived 7 is no longer added and 107 falls
  // back to 100.
  CHECK(office.Stored(sums) == "100| | |9");
  office.Run(office.Main->MStipAktual);
  office.Run(office.Main->MStipAktualB);
  // The rows are 901's two PRO, 902's UCE and 903's UCE. The bank flag is A where the person has
  // an account, and 902 has none. The payout of UCE follows its type to N, but the row of the
  // unlisted 903 keeps its A and an empty bank flag.
  CHECK(office.Stored("select VYPLATIT, BANKA from STIP order by STIPID") == "A|A N|A N|N A|");
  // Filters, lists and reports offer them, beside the average, and the right to a merit scholarship is filled in bulk.
  const QString offered = "select count(*), count(decode(HUSED, 'T', 1)) from FF where VSELE = 'STUD' and RUSED = 'T'";
  CHECK(office.Stored(offered + " and regexp_like(SQL, '^SSTIP[0-9B]*$')") == "12|1");
}

TEST_CASE("scholarships: the clerk hears who would be paid again before the flags follow their types") {
  // Only two of the four rows differ from the flag of their type: 901's PRO would turn to A and
  // 902's UCE to N. The other two agree with it already and are not counted.
  ScholarshipOffice office(
      "update TSTIP set VYPLATIT = 'A' where KOD = 'PRO'; update TSTIP set VYPLATIT = 'N' where KOD = 'UCE';" +
      Granted("STIP", 901, "'PRO', 1500, '202612', 'N'") + Granted("STIP", 901, "'UCE', 7, '202612', 'N'") +
      Granted("STIP", 902, "'PRO', 100, '202612', 'A'") + Granted("STIP", 902, "'UCE', 5, '202612', 'A'"));
  CHECK(office.Run(office.Main->MStipAktual)
            .contains("Nově se vyplatí: 1 (Černá Eva)\nNově se nevyplatí: 1 (Adam Petr)"));
}

TEST_CASE("scholarships: a payout that a colleague stops before the clerk agrees stays stopped") {
  ScholarshipOffice office("update TSTIP set VYPLATIT = 'A' where KOD = 'PRO';" +
                           Granted("STIP", 901, "'PRO', 100, '202612', 'A'") +
                           Granted("STIP", 902, "'PRO', 100, '202612', 'N'"));
  // The colleague steps in while the command is under way and turns 901 from A to N. The clerk was
  // asked only about 902, so only that row may change; an update of all PRO rows would pay 901
  // again.
  const Colleague other(office.House, "update STIP set VYPLATIT", [] {
    Change("update STIP set VYPLATIT = 'N' where SIDENT = 901");
    return "";
  });
  office.Run(office.Main->MStipAktual);
  CHECK(office.Stored("select VYPLATIT from STIP order by SIDENT") == "N A");
}

TEST_CASE(
    "scholarships: whoever sets the month hears that it opens closed ones, or closes some with unpaid proposals") {
  // One row of each kind should count when December is closed, both of the study 901. The others
  // are there to be left out: 902's proposal is taken over already and its grant is not paid, the
  // rows for 2027/01 stay open, and 903 belongs to another faculty.
  ScholarshipOffice office(
      R"(
    insert into WSTIP (WIDENT, ROKMES, WDP) select 901, '202612', null from DUAL union all select 901, '202701', null from DUAL
      union all select 902, '202612', sysdate from DUAL union all select 903, '202612', null from DUAL;)" +
      Granted("STIP", 901, "'PRO', 1, '202612', 'A'") + Granted("STIP", 902, "'PRO', 1, '202612', 'N'") +
      Granted("STIP", 902, "'PRO', 1, '202701', 'A'") + Granted("STIP", 903, "'PRO', 1, '202612', 'A'"));
  office.Windows["FStipendiaHrom"] = [](Window window) {
    // The open month goes back from 2026/12 to 2026/01 first, which opens closed months again, and
    // then forward to 2027/01, which closes the whole of 2026. The second message therefore
    // depends on the first setting having been accepted.
    for (const char* month : { "202601", "202701" }) {
      window.TypeInto("EMesic", month);
      window.Click("bNastavit");
    }
    window.Click("BZmiz");
  };
  CHECK(office.Run(office.Main->MStipHromVyp) ==
        "Měsíce od 2026/01 jsou už uzavřené a znovu se otevřou.\n"
        "Nastavit celé fakultě aktuální měsíc pro stipendia 2026/01 ?\n"
        "Návrhy stipendií, které ještě nebyly převzaty k výplatě a už se nevyplatí: 1\n"
        "Přeskočí se i měsíce, za které jsou přiznaná stipendia (1×). Zkontrolujte, zda jsou vyplacená.\n"
        "Nastavit celé fakultě aktuální měsíc pro stipendia 2027/01 ?");
}

TEST_CASE("scholarships: what was paid in a closed month stays as it is, and the clerk hears of it") {
  // The amounts 1, 2 and 3 serve as names for the rows in the checks below. Only the 1 lies in the
  // closed month 2026/11.
  ScholarshipOffice office(
      "update TSTIP set VYPLATIT = 'N' where KOD = 'PRO';" + Granted("STIP", 901, "'PRO', 1, '202611', 'A'") +
      Granted("STIP", 901, "'PRO', 2, '202612', 'A'") + Granted("STIP", 902, "'PRO', 3, '202612', 'A'"));
  const QString granted = "select CASTKA, VYPLATIT, BANKA from STIP order by CASTKA";
  office.Run(office.Main->MStipAktual);
  office.Run(office.Main->MStipAktualB);
  // The type no longer pays, so both December rows turn to N and get a bank flag. The November row
  // keeps its A and even its empty bank flag.
  CHECK(office.Stored(granted) == "1|A| 2|N|N 3|N|N");
  office.Windows["FStipendia"] = [&](Window window) {  // the newest month is the first
    // The first pass stands on the open 2026/12, then Last moves to the closed 2026/11, where both
    // buttons have to be disabled.
    for (const bool open : { true, false }) {
      CHECK(window.Get<TButton>("bSmazat").Enabled() == open);
      CHECK(window.Get<TButton>("bOprava").Enabled() == open);
      window.Get<TDBGrid>("GStip").Data()->Last();
    }
    window.Get<TDBGrid>("GStip").Data()->First();
    // The button was enabled by the month that the form knew. The deletion has to look at the
    // current month once more, and refuses.
    office.House.Run("update STIP_MESIC set ROKMES = '202701'");  // a colleague closes the month
    window.Click("bSmazat");
    CHECK(QString::fromStdString(office.Main.Said.Take()).contains("už uzavřen"));
    office.House.Run("update STIP_MESIC set ROKMES = '202612'");
    window.Click("bZmiz");
  };
  office.Main->MStipDetail.Click();
  // Of 901's two rows the open December one is deleted, and the November one, already paid, is
  // only named. The following call finds that same row still standing.
  CHECK(DeleteRegularScholarships(901, "202610").contains("od měsíce 2026/10 (1×)"));
  CHECK(ScholarshipsPaidInVain(901, "202610", QDate(2026, 12, 12)).contains("od 2026/10 (1×) zůstala zapsána"));
  CHECK(office.Stored(granted) == "1|A| 3|N|N");
  // An end or an interruption that is entered late: the months are in the archive, and nothing waits to be paid.
  office.House.Run("delete from STIP;" + Granted("STIPARCH", 901, "'PRO', 1, '202610', 'A'") +
                   Granted("STIPARCH", 901, "'PRO', 1, '202611', 'A'") +
                   Granted("STIPARCH", 901, "'UCE', 1, '202611', 'N'"));
  // Without a month the start is derived from the day. The month that has begun still counts as
  // studied, so 12 October leads to 2026/11, where one PRO is paid; the UCE with payout N is not
  // counted.
  CHECK(ScholarshipsPaidInVain(901, {}, QDate(2026, 10, 12)).contains("od 2026/11 (1×) zůstala zapsána"));
  // On the first day of a month nothing of it was studied, so October counts too, and two rows are
  // found.
  CHECK(ScholarshipsPaidInVain(901, {}, QDate(2026, 10, 1)).contains("od 2026/10 (2×) zůstala zapsána"));
  CHECK(ScholarshipsPaidInVain(901, {}, QDate(2026, 11, 2)) == "");
  // The -1 balances the paid 1 of November, so nothing is left over. It is deleted again below,
  // since the last check needs the month to be unbalanced.
  office.House.Run(Granted("STIPARCH", 901, "'PRO', -1, '202611', 'A'"));
  CHECK(ScholarshipsPaidInVain(901, {}, QDate(2026, 10, 12)) == "");  // he has paid it back
  office.House.Run("delete from STIPARCH where CASTKA < 0");
  office.House.Run(
      "update STUDIUM set SSTAV = 'P', SPSTAV = '1', SDSTAV = date '2026-12-05', SDOSTAV = date '2027-08-31' where SIDENT = 901");
  // The study was changed by SQL behind the window's back, so the list has to be read again before
  // the row is edited. The start of the interruption then moves from 5 December to 12 October, and
  // saving in the window has to give the same warning as the direct call.
  FStudent->RefreshList();
  office.Main->MStEdit.Click();
  office.Main->QStud1["SDSTAV"].Set(QDate(2026, 10, 12));
  office.Main.Said.Take();
  office.Main->BStudPostRefresh.Click();
  CHECK(QString::fromStdString(office.Main.Said.Take()).contains("od 2026/11 (1×) zůstala zapsána"));
}

TEST_CASE("scholarships: the check adds up all studies of a person, and finds one that has ended") {
  // The studies 901 and 903 belong to one person: 60000 + 40000 = 100000 just fits the limit. The
  // third grant is for September, before the study 902 ended on 5 October, and its 900000 in UCE
  // do not count towards the limit.
  ScholarshipOffice office(Granted("STIP", 901, "'PRO', 60000, '202612', 'A'") +
                           Granted("STIPARCH", 903, "'PRO', 40000, '202601', 'A'") +
                           Granted("STIP", 902, "'UCE', 900000, '202609', 'A'"));  // paid while he still studied
  office.House.Run("update STUDIUM set SSTAV = 'Z', SDSTAV = date '2026-10-05' where SIDENT = 902");
  CHECK(office.Run(office.Main->MStipKontr) == "Vše se zdá být v pořádku...");
  // One statement causes both faults: 60001 + 40000 = 100001 is over the limit, and 902's grant
  // moves to December, after the study has ended.
  office.House.Run("update STIP set CASTKA = CASTKA + 1, ROKMES = '202612'");
  const QTemporaryDir folder;
  // The check writes its findings to a file, so the name for the save dialog has to be ready
  // before the command runs.
  office.Windows.SavesAs(folder.filePath("chyby.txt"));
  office.Run(office.Main->MStipKontr);
  // Runs of white space are reduced to single spaces, so the comparisons do not depend on how the
  // lines are aligned.
  const QByteArray protocol = LoadFile(folder.filePath("chyby.txt")).simplified();
  CHECK(protocol.contains("Adam Petr, RC: studium (ID 902)"));
  CHECK(protocol.contains(" A: 100001 K"));
  office.House.Run("delete from STIP_MESIC");
  CHECK(office.Run(office.Main->MStipKontr).startsWith("Není znám aktuální měsíc pro stipendia, chyba 1"));
}

TEST_CASE("doctoral batches: a new evaluation sets the amount, but never that of a dispatched decision") {
  for (const char* batch : { "mniHromadnkontrolahodnocenOR1", "mniHromPrepocitDoplatkuDSP" }) {
    // 801 has no letter yet, and 802 has been sent. Both students have the same new evaluation,
    // which grants 50 percent, so the only difference that matters is the dispatch.
    ScholarshipOffice office(kDoctors + Decision(801, 901) + Decision(802, 902, "sysdate, 'N'") + R"(
      delete from MINMZDA; insert into MINMZDA (DOD, CASTKA) values (date '2026-01-01', 20000);
      insert into PHD_ROCNI (PLANID, SIDENT, ROK, TYP, KOHO, STAVOPERACE, HODN) select 9, SIDENT, '2026', '0', '2', 'SCHVA', '2' from STUDIUM;
      insert into PHD_STIP (PLANID, ROK, KOHO, PROCENTO) values (9, '2026', '2', 50))");
    const QString report = office.Run(*office.Main->MainMenu1.Find(batch));
    // The amount becomes 12000, half of the 24000 that grade A gives at the same minimum wage of
    // 20000. The sent decision keeps its grade, its amount and its N, while the changed one is
    // marked for recalculation.
    CHECK(office.Stored("select HODNOCENI, CASTKA, PREPOCITAT from DP_ROZHODNUTI order by ID") ==
          "C|12000|A A|20000|N");
    CHECK_MESSAGE(report.contains("hodnocení:\n901 - Černá Eva"), report);
    // Both batches correct the open decision, but only the first also names the sent ones that no
    // longer fit.
    const bool onlyChecks = QString(batch) == "mniHromadnkontrolahodnocenOR1";
    CHECK(report.contains("zvažte nové rozhodnutí:\n902 - Adam Petr") == onlyChecks);
    // The board approves the same grade anew: an amount that was typed stays.
    office.House.Run("update DP_ROZHODNUTI set CASTKA = 15000 where ID = 801; update PHD_ROCNI set DATUMOR = sysdate");
    CHECK(office.Run(*office.Main->MainMenu1.Find(batch)).contains("novému nastavení") == onlyChecks);
    // The approval date is newer but the grade is still C, so the typed 15000 is not calculated
    // over. DHODNOCENI is filled, which shows that the batch did go through the row.
    CHECK(office.Stored("select HODNOCENI, CASTKA, nvl2(DHODNOCENI, 1, 0) from DP_ROZHODNUTI where ID = 801") ==
          "C|15000|1");
  }
}

TEST_CASE("doctoral batches: incomes of a request are loaded once, and what cannot be loaded is reported") {
  QString form =
      "insert into WCONFIG (CMODUL, CNAME, CFAK, CVALUE) select 'zadosti', 'prijem_' || N, '90010', N"
      " from (select 'zacatek' N from DUAL union select 'plat' from DUAL union select 'schvaleno' from DUAL);";
  int id = 500;
  // The suffix __N ties fields to the Nth income of the request. Only the first is complete: the
  // second has no start, the third an unknown institution, the fourth is not approved, and the
  // fifth has an amount that is no number. The first one's "i1" is in lower case on purpose, as
  // the code is stored as I1.
  for (const QString& element :
       QString("vyberInstituci=i1 zacatek=1.10.2026 plat=8000 vyberInstituci__2=I1 vyberInstituci__3=?? "
               "zacatek__3=1.10.2026 vyberInstituci__4=I1 zacatek__4=1.1.2027 schvaleno__4=N "
               "vyberInstituci__5=I1 zacatek__5=1.2.2027 plat__5=9.000,-")
           .split(' ')) {
    form +=
        QString(
            "insert into SPREZFORM_PRVKY values (%1, 70, '%2'); insert into SPREZFORM_HODN (PRVEK, ZADOST, HODNOTA) values (%1, 70, '%3');")
            .arg(++id)
            .arg(element.section('=', 0, 0), element.section('=', 1));
  }
  ScholarshipOffice office(kDoctors + Decision(801, 901) + Decision(802, 902, "sysdate, 'N'") + form);
  // Loaded twice, and the report is taken from the second run: the single stored row shows that an
  // income already present is not added again, and the faults are still reported each time.
  office.Run(office.Main->mniHromadneNacteniPrijmu);
  const QString report = office.Run(office.Main->mniHromadneNacteniPrijmu);
  CHECK(office.Stored("select SIDENT, INSTITUCE, CASTKA from DP_FINANCE") == "901|I1|8000");
  // The loaded income marks 801 for recalculation. 802 names the same request 70, but it has been
  // sent, so it gets no income and keeps N.
  CHECK(office.Stored("select PREPOCITAT from DP_ROZHODNUTI order by ID") == "A N");
  for (const char* line : { "901 - Černá Eva: neznámý kód instituce", "částka \"9.000,-\" není číslo",
                            "stavu:\n902 - Adam Petr", "začátku:\n901", "schválení:\n901" })
    CHECK_MESSAGE(report.contains(line), report);

  // Whatever the clerk has corrected: the declared income comes beside his, and he hears of it.
  CHECK_FALSE(report.contains("přibyl další"));
  for (const char* corrected : { "CASTKA = 9000", "ODKDY = date '2026-09-01'" }) {
    // Either change makes the stored income differ from the declared one, which is therefore
    // loaded again. Only the corrected row is deleted afterwards, so the next pass starts with the
    // declared income alone.
    office.House.Run(QString("update DP_FINANCE set ") + corrected);
    CHECK(office.Run(office.Main->mniHromadneNacteniPrijmu).contains("zkontrolujte je:\n901 - Černá Eva"));
    office.House.Run("delete from DP_FINANCE where CASTKA = 9000 or ODKDY = date '2026-09-01'");
  }
  office.House.Run("delete from DP_FINANCE");
  CHECK(office.Run(office.Main->mniHromadneNacteniPrijmu).contains("načteny těmto studentům:\n901 - Černá Eva"));
}

TEST_CASE("doctoral batches: proposals copy the open months of the one active decision, and a second run adds none") {
  // 902 has a second decision that has not been sent, which keeps it out of the run. The
  // surcharges differ in CASTKA and VYPLATIT, 9000 and 8500.5, so that the checks show which of
  // them is copied.
  ScholarshipOffice office(kDoctors + Decision(801, 901, "sysdate, 'A'") + Decision(802, 902, "sysdate, 'A'") +
                           Decision(803, 902, "null, 'N'") + R"(
    delete from DP_MFVS; insert into DP_MFVS (FAKULTA, ROK, TYPSTIP) values ('90010', '2026', 'DOK');
    insert into DP_DOPLATEK (IDROZHODNUTI, ROKMESOD, CASTKA, VYPLATIT)
    select ID, M, 9000, 8500.5 from DP_ROZHODNUTI, (select '202611' M from DUAL union select '202612' from DUAL union select '202701' from DUAL))");
  const QString first = office.Run(office.Main->MHromGenerWStipDSP);
  CHECK(first.contains("(negenerovaly se návrhy): \n902 - Adam Petr"));
  CHECK(first.contains("už uzavřeny (návrhy se pro ně negenerovaly): \n901 - Černá Eva: 2026/11"));
  CHECK(office.Run(office.Main->MHromGenerWStipDSP).contains("žádné nové stipendium: 1"));
  // VYPLATIT is what is proposed. November is closed and gets no proposal, and the second run has
  // left the two open months single.
  CHECK(office.Stored("select WIDENT, TYPSTIP, ROKMES, CASTKA, IDROZH from WSTIP order by ROKMES") ==
        "901|DOK|202612|8500.5|801 901|DOK|202701|8500.5|801");

  // From January another decision holds; what is paid out stays, and a cancelled decision takes its proposals along.
  office.House.Run(Decision(804, 901, "sysdate, 'A'") + R"(
    update DP_ROZHODNUTI set OBDOBIOD = '202701' where ID = 804;
    insert into DP_DOPLATEK (IDROZHODNUTI, ROKMESOD, CASTKA, VYPLATIT) values (804, '202701', 5000, 5000);
    update WSTIP set WSCHVALENO = 'A', WKDOSCHVALIL = 1)");
  // The new decision takes over only from its own first month: December stays with 801 and keeps
  // its approval. January changes its amount from 8500.5 to 5000, so the approval given to the old
  // amount is dropped.
  LinkScholarshipsToDecision("901", "804", {});
  const QString proposals = "select ROKMES, CASTKA, IDROZH, WKDOSCHVALIL from WSTIP order by ROKMES";
  CHECK(office.Stored(proposals) == "202612|8500.5|801|1 202701|5000|804|");
  // The letter of an older decision, of this year or the last one, takes nothing from the newer ones.
  office.House.Run(Decision(701, 901, "sysdate, 'A'") +
                   "update DP_ROZHODNUTI set SKR = '2025', OBDOBIOD = '202510' where ID = 701");
  // Neither of them may take January back: 701 belongs to the year before, and 801 begins earlier
  // than 804.
  for (const char* older : { "701", "801" }) LinkScholarshipsToDecision("901", older, {});
  CHECK(office.Stored(proposals) == "202612|8500.5|801|1 202701|5000|804|");
  // December is marked as paid and all letters as cancelled. The run then removes the January
  // proposal, which has no valid decision any more, but not the paid row.
  office.House.Run("update WSTIP set WDP = sysdate where ROKMES = '202612'; update DORUCOVANI set STORNO = 'A'");
  CHECK(office.Run(office.Main->MHromGenerWStipDSP).contains("podle platných rozhodnutí: \n901 - Černá Eva"));
  CHECK(office.Stored(proposals) == "202612|8500.5|801|1");

  office.House.Run(R"(
    delete from WSTIP; delete from DP_ROZHODNUTI where ID not in (801, 802, 803); update DORUCOVANI set STORNO = 'N';
    update STUDIUM set SSTAV = 'P', SDSTAV = date '2027-01-10' where SIDENT = 901)");
  // The study is interrupted from 10 January, so January is not studied to its end and is left
  // out, while December is proposed.
  CHECK(office.Run(office.Main->MHromGenerWStipDSP).contains("na měsíce bez studia se návrhy negenerovaly): \n901"));
  CHECK(office.Stored(proposals) == "202612|8500.5|801|");
  // A proposal without a link to a decision was not made by a run. It is not deleted for the month
  // without study, but the clerk is told that it is still there.
  office.House.Run("insert into WSTIP (WIDENT, TYPSTIP, ROKMES, CASTKA) values (901, 'DOK', '202701', 8500.5)");
  CHECK(office.Run(office.Main->MHromGenerWStipDSP).contains("Černá Eva, dřívější návrhy na 2027/01 ale zůstaly"));
  office.House.Run(R"(
    delete from WSTIP; update STUDIUM set SSTAV = 'S' where SIDENT = 901;
    insert into HIST (HIDENT, HTAB, HTYP, HPODTYP, HTRIDA, HDATUM)
    values (901, 'S', 'S', 'P', '6', date '2026-12-05'))");
  // The interruption now lasts from 5 December to 10 January. December is broken off and gets
  // nothing; January is proposed although the student returned in the middle of it, since he
  // studies at its end.
  office.Run(office.Main->MHromGenerWStipDSP);
  CHECK(office.Stored(proposals) == "202701|8500.5|801|");
  office.House.Run("delete from WSTIP; delete from HIST where HIDENT = 901;" +
                   Granted("STIP", 901, "'DOK', 8500, '202701', 'A'") +
                   Granted("STIP", 901, "'PRO', 9, '202612', 'A'"));
  // A grant entered by hand blocks its month only if it has the type of the proposals: the DOK of
  // January does, the PRO of December does not.
  CHECK(office.Run(office.Main->MHromGenerWStipDSP)
            .contains("přiznané ručně (návrhy se pro ně negenerovaly): \n901 - Černá Eva: 2027/01"));
  CHECK(office.Stored(proposals) == "202612|8500.5|801|");
  // One that is paid already may name only its last month.
  office.House.Run("delete from STIP; update WSTIP set ROKMESOD = null, WDP = sysdate");
  // The December row has lost its ROKMESOD and is recognised by ROKMES alone. Otherwise the run
  // would propose the paid month a second time.
  office.Run(office.Main->MHromGenerWStipDSP);
  CHECK(office.Stored(proposals) == "202612|8500.5|801| 202701|8500.5|801|");
  office.House.Run("update WSTIP set ROKMESOD = null, WDP = null, WKDOSCHVALIL = 1");
  // Unpaid rows without a first month are kept as well, together with their approval.
  office.Run(office.Main->MHromGenerWStipDSP);
  CHECK(office.Stored(proposals) == "202612|8500.5|801|1 202701|8500.5|801|1");

  // Another decision is in force already, but begins only later.
  office.House.Run("delete from WSTIP;" + Decision(805, 901, "sysdate, 'A'") + R"(
    update DP_ROZHODNUTI set OBDOBIOD = '202701' where ID = 805;
    insert into DP_DOPLATEK (IDROZHODNUTI, ROKMESOD, CASTKA, VYPLATIT) values (805, '202701', 5000, 5000))");
  // 801 still has a surcharge for January, but 805 begins there, so each month comes from the
  // latest decision that has begun by then.
  office.Run(office.Main->MHromGenerWStipDSP);
  CHECK(office.Stored(proposals) == "202612|8500.5|801| 202701|5000|805|");

  // It is raised when the month has been paid out.
  office.House.Run("update WSTIP set WDP = sysdate; update STIP_MESIC set ROKMES = '202702'");
  CHECK_FALSE(office.Run(office.Main->MHromGenerWStipDSP).contains("2027/01"));
  // What the office has added since counts, and what the student has returned does not.
  for (const auto& [granted, added, left] :
       { std::tuple(6000, 0, true), { 6000, 1000, false }, { 5000, -6000, true } }) {
    CAPTURE(added);
    // The rows pile up in the archive over the three passes, beside the 5000 already paid. First
    // 5000 stand against 6000, then 5000 + 1000 cover the 6000, and at last the return of 6000
    // leaves nothing against 5000.
    office.House.Run(QString("update DP_DOPLATEK set VYPLATIT = %1 where IDROZHODNUTI = 805;"
                             "insert into STIPARCH (SIDENT, TYPSTIP, CASTKA, ROKMES, VYPLATIT, KDO)"
                             " values (901, 'DOK', %2, '202701', 'A', 'NOVA')")
                         .arg(granted)
                         .arg(added));
    CHECK(office.Run(office.Main->MHromGenerWStipDSP)
              .contains("už uzavřeny (návrhy se pro ně negenerovaly): \n901 - Černá Eva: 2027/01") == left);
    // The check for one decision has to agree with the batch: it names something exactly when the
    // batch reports the month as unpaid.
    CHECK((NamePaidOtherwise(805) == "") != left);
  }
  office.House.Run("delete from STIPARCH");

  // The academic year has changed: until its own decision begins, the former one grants the month.
  office.House.Run("delete from WSTIP; delete from DP_ROZHODNUTI; delete from DP_DOPLATEK;" +
                   Decision(806, 901, "sysdate, 'A'") + Decision(807, 901, "sysdate, 'A'") +
                   Decision(808, 902, "sysdate, 'A'") + R"(
    insert into DP_MFVS (FAKULTA, ROK, TYPSTIP) values ('90010', '2025', 'DOK');
    update STIP_MESIC set ROKMES = '202609'; update DP_ROZHODNUTI set SKR = '2025', OBDOBIOD = '202510' where ID <> 807;
    update DP_ROZHODNUTI set OBDOBIOD = '202610' where ID = 807;
    insert into DP_DOPLATEK (IDROZHODNUTI, ROKMESOD, VYPLATIT)
    select ID, decode(ID, 806, '202609', 807, '202610', '202608'), ID from DP_ROZHODNUTI)");
  // The only decision of 902 is of the year 2025, so for the open year he counts as a student
  // without one. 901 has 806 for the old year and 807 for the new one.
  CHECK(
      office.Run(office.Main->MHromGenerWStipDSP).contains("bez aktivních rozhodnutí (negenerovaly se návrhy): \n902"));
  office.House.Run("update STUDIUM set SFST = 'E' where SIDENT = 902");
  // The form of study was changed by SQL, so the list is read again. In the form E the student is
  // no longer expected to have a decision.
  office.Main->RefreshList("901");
  CHECK_FALSE(office.Run(office.Main->MHromGenerWStipDSP).contains("bez aktivních"));
  // Each surcharge pays the number of its own decision, so the amounts show that September came
  // from 806 and October from 807.
  CHECK(office.Stored(proposals) == "202609|806|806| 202610|807|807|");
  // A new type of the new year does not pay a month twice.
  office.House.Run("update DP_MFVS set TYPSTIP = 'UCE' where ROK = '2026'");
  // The proposals of type DOK have to stop a second set of type UCE for the same months.
  office.Run(office.Main->MHromGenerWStipDSP);
  CHECK(office.Stored(proposals) == "202609|806|806| 202610|807|807|");
  // Who returns after September has been paid out is still named when the new decision begins, or comes late.
  for (const auto& [first, month] : { std::pair("202610", "202610"), { "202610", "202611" }, { "202611", "202611" } }) {
    // September has no proposal and is closed in all three passes. The new decision begins in the
    // open month, a month before it, or only in November, and the month owed by the old decision
    // must be named each time.
    office.House.Run(QString("delete from WSTIP; update DP_ROZHODNUTI set OBDOBIOD = '%1' where ID = 807;"
                             "update STIP_MESIC set ROKMES = '%2'")
                         .arg(first, month));
    CHECK(office.Run(office.Main->MHromGenerWStipDSP).contains("901 - Černá Eva: 2026/09"));
  }
}

TEST_CASE("doctoral batches: October is proposed by the new decisions also while the faculty has the former year") {
  // The decision 802 starts in 2027/10, which is also the open month, while the studies stand in
  // the year 2026. The type of scholarship is set for 2027 only, so the proposal can come only by
  // way of the decision's own year.
  ScholarshipOffice office(kDoctors + Decision(801, 901, "sysdate, 'A'") + Decision(802, 901, "sysdate, 'A'") + R"(
    update DP_ROZHODNUTI set SKR = '2027', OBDOBIOD = '202710' where ID = 802; update STIP_MESIC set ROKMES = '202710';
    delete from DP_MFVS; insert into DP_MFVS (FAKULTA, ROK, TYPSTIP) values ('90010', '2027', 'DOK');
    insert into DP_DOPLATEK (IDROZHODNUTI, ROKMESOD, CASTKA, VYPLATIT) values (802, '202710', 9000, 9000))");
  office.Run(office.Main->MHromGenerWStipDSP);
  CHECK(office.Stored("select WIDENT, ROKMES, CASTKA from WSTIP") == "901|202710|9000");
}

TEST_CASE("doctoral batches: a run for the current month alone also names the closed ones that nobody has paid") {
  ScholarshipOffice office(kDoctors + Decision(801, 901, "sysdate, 'A'") + R"(
    delete from DP_MFVS; insert into DP_MFVS (FAKULTA, ROK, TYPSTIP) values ('90010', '2026', 'DOK');
    insert into DP_DOPLATEK (IDROZHODNUTI, ROKMESOD, CASTKA, VYPLATIT)
    select 801, M, 9000, 8500 from (select '202611' M from DUAL union select '202612' from DUAL union select '202701' from DUAL))");
  // The message hook is global, so its former value is kept and restored when the test ends, also
  // after a failed REQUIRE.
  const QScopedValueRollback answers(AtMessage);
  // The former hook is copied into the new one, since it still has to answer the message. The box
  // is ticked before it is called, because the command reads the choice once the message is
  // answered.
  AtMessage = [next = AtMessage](TForm& message, const QString& text) {
    if (text.contains("Souhlasíte"))
      dynamic_cast<TCheckBox&>(*message.FindComponent("cbPristeIgnorovat")).SetChecked(true);
    next(message, text);
  };
  CHECK(office.Run(office.Main->MHromGenerWStipDSP)
            .contains("už uzavřeny (návrhy se pro ně negenerovaly): \n901 - Černá Eva: 2026/11"));
  // The ticked box keeps 2027/01 out although it has a surcharge and is open.
  CHECK(office.Stored("select WIDENT, ROKMES from WSTIP") == "901|202612");
}

TEST_CASE(
    "doctoral batches: a closed month whose proposal nobody took over is named, but not those that a transfer took along") {
  // The proposals of the decision 802 stand at the study 903 and are taken over; those of 801
  // stand at 901 and are not. So November of 902 is settled through the other study, and November
  // of 901 is still owed.
  ScholarshipOffice office(kDoctors + Decision(801, 901, "sysdate, 'A'") + Decision(802, 902, "sysdate, 'A'") + R"(
    delete from DP_MFVS; insert into DP_MFVS (FAKULTA, ROK, TYPSTIP) values ('90010', '2026', 'DOK');
    update STUDIUM set SSTAV = 'Z', SDSTAV = date '2027-01-01' where SIDENT = 902;
    insert into DP_DOPLATEK (IDROZHODNUTI, ROKMESOD, CASTKA, VYPLATIT)
    select ID, M, 9000, 8500 from DP_ROZHODNUTI, (select '202611' M from DUAL union select '202612' from DUAL);
    insert into WSTIP (WIDENT, TYPSTIP, ROKMESOD, ROKMES, CASTKA, IDROZH, WDP)
    select decode(SIDENT, 902, 903, SIDENT), 'DOK', ROKMESOD, ROKMESOD, 8500, r.ID, decode(SIDENT, 902, sysdate)
      from DP_ROZHODNUTI r join DP_DOPLATEK on IDROZHODNUTI = r.ID)");
  const QString report = office.Run(office.Main->MHromGenerWStipDSP);
  CHECK_MESSAGE(report.endsWith("(návrhy se pro ně negenerovaly): \n901 - Černá Eva: 2026/11"), report);
  // The run adds nothing: December is covered already, for 902 by the proposal that moved to 903.
  CHECK(office.Stored("select WIDENT, ROKMES from WSTIP order by WIDENT, ROKMES") ==
        "901|202611 901|202612 903|202611 903|202612");
}

TEST_CASE("doctoral batches: who has ended is proposed the month that he studied to its end") {
  // The letters left twenty days ago, on 1 December, before either study ended. They were rightly
  // sent, so the months are left out only because of the end of the study.
  ScholarshipOffice office(kDoctors + Decision(801, 901, "sysdate - 20, 'A'") +
                           Decision(802, 902, "sysdate - 20, 'A'") +
                           R"(
    delete from DP_MFVS; insert into DP_MFVS (FAKULTA, ROK, TYPSTIP) values ('90010', '2026', 'DOK');
    update STUDIUM set SFST = 'D', SSTAV = 'A', SDSTAV = decode(SIDENT, 901, date '2027-01-02', date '2026-12-31');
    insert into DP_DOPLATEK (IDROZHODNUTI, ROKMESOD, CASTKA, VYPLATIT)
    select ID, M, 9000, 8500 from DP_ROZHODNUTI, (select '202612' M from DUAL union select '202701' from DUAL))");
  office.Run(office.Main->MHromGenerWStipDSP);
  // An end on 2 January leaves the whole of December, but nothing of January. An end on 31
  // December comes before that month is over, so 902 gets no proposal at all.
  CHECK(office.Stored("select WIDENT, ROKMES from WSTIP order by WIDENT, ROKMES") == "901|202612");
}

TEST_CASE(
    "doctoral batches: who has left the full-time form, or died, gets no more proposals by the decision from before") {
  // Both students start in the form D with the same surcharges, and nothing changes for 902. His
  // two rows in each check show that only the student concerned loses months.
  ScholarshipOffice office(kDoctors + Decision(801, 901, "sysdate - 20, 'A'") +
                           Decision(802, 902, "sysdate - 20, 'A'") +
                           R"(
    delete from DP_MFVS; insert into DP_MFVS (FAKULTA, ROK, TYPSTIP) values ('90010', '2026', 'DOK');
    update STUDIUM set SFST = 'D';
    insert into DP_DOPLATEK (IDROZHODNUTI, ROKMESOD, CASTKA, VYPLATIT)
    select ID, M, 9000, 8500 from DP_ROZHODNUTI, (select '202612' M from DUAL union select '202701' from DUAL))");
  office.House.Run("update STUDIUM set SFST = 'E', SDDRUHFST = date '2027-01-01' where SIDENT = 901");
  CHECK(office.Run(office.Main->MHromGenerWStipDSP)
            .contains("po změně prezenční formy se návrhy negenerovaly: \n901 - Černá Eva: 2027/01"));
  const QString proposals = "select WIDENT, ROKMES from WSTIP order by WIDENT, ROKMES";
  CHECK(office.Stored(proposals) == "901|202612 902|202612 902|202701");
  office.House.Run("update DORUCOVANI set DATUMODESLANI = sysdate + 1 where ID = 801");  // it left after the change
  office.Run(office.Main->MHromGenerWStipDSP);
  CHECK(office.Stored(proposals) == "901|202612 902|202612 902|202701");
  office.House.Run(R"(
    delete from WSTIP; update STUDIUM set SFST = 'D', SDDRUHFST = date '2027-02-01' where SIDENT = 901;
    insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HINFO, HDATUM) values (9, 901, 'S', 'M', 'F', 'E', date '2027-01-01'))");
  // The form E now stands only in the history, from 1 January to 1 February. January is therefore
  // still left out, although the current form is D again.
  office.Run(office.Main->MHromGenerWStipDSP);  // he has gone back to it
  CHECK(office.Stored(proposals) == "901|202612 902|202612 902|202701");
  office.House.Run(R"(
    delete from WSTIP; update HIST set HTYP = '*', HPODTYP = null, HINFO = '902', HPOZN = 'Převod z progr: D' where HID = 9;
    update STUDIUM set SFST = 'E', SDDRUHFST = null, SDSTUPR = date '2027-01-05' where SIDENT = 901)");  // a transfer
  // After a transfer there is no date of a change of form. The former form has to come from the
  // note in the history row, and the day from the start of the study, 5 January, so December stays
  // and January does not.
  office.Run(office.Main->MHromGenerWStipDSP);
  CHECK(office.Stored(proposals) == "901|202612 902|202612 902|202701");

  office.House.Run(
      "delete from WSTIP; update OSOBA set OZEMREL = 'A' where OIDENT = "
      "(select SOIDENT from STUDIUM where SIDENT = 901)");
  // With a death even December is left out, unlike after a change of form.
  CHECK(office.Run(office.Main->MHromGenerWStipDSP).contains("901 - Černá Eva: osoba zemřela"));
  CHECK(office.Stored(proposals) == "902|202612 902|202701");
}

TEST_CASE("doctoral decisions: unpaid proposals go to the decision in force at once, or with the last one") {
  for (const bool deleted : { false, true }) {
    // Each surcharge pays the number of its own decision, so an amount of 801 or 802 tells where a
    // proposal came from. November is marked as paid; 801 has surcharges but no proposals at
    // first. The PRO row refers to 802 too, but is not of the type that belongs to the decisions.
    ScholarshipOffice office(kDoctors + Decision(801, 901, "null, 'N'") + Decision(802, 901, "null, 'N'") +
                             Decision(803, 902, "null, 'N'") + R"(
      delete from DP_MFVS; insert into DP_MFVS (FAKULTA, ROK, TYPSTIP) values ('90010', '2026', 'DOK');
      insert into DP_DOPLATEK (IDROZHODNUTI, ROKMESOD, VYPLATIT)
      select ID, M, ID from DP_ROZHODNUTI, (select '202611' M from DUAL union select '202612' from DUAL);
      insert into WSTIP (WIDENT, TYPSTIP, ROKMESOD, ROKMES, CASTKA, IDROZH, WDP)
      select SIDENT, 'DOK', ROKMESOD, ROKMESOD, VYPLATIT, r.ID, decode(ROKMESOD, '202611', sysdate)
        from DP_ROZHODNUTI r join DP_DOPLATEK on IDROZHODNUTI = r.ID where r.ID <> 801;
      insert into WSTIP (WIDENT, TYPSTIP, ROKMESOD, CASTKA, IDROZH) values (901, 'PRO', '202612', 5, 802))");
    // Deleting and cancelling a letter have to lead to the same proposals, so both go through the
    // same checks.
    const auto lose = [&](int letter) {
      deleted ? GiveBackDocument(letter) : void(CancelDocument(letter));
      return office.Stored(
          "select ROKMESOD, CASTKA from WSTIP where WIDENT = 901 and TYPSTIP = 'DOK' order by ROKMESOD");
    };
    // The unpaid December goes over to 801 with that decision's amount; the paid November keeps
    // its 802.
    CHECK(lose(802) == "202611|802 202612|801");
    // No other decision is left to take December over, so it disappears. The paid month stays even
    // now.
    CHECK(lose(801) == "202611|802");
    // Both rows of the other student and the PRO row are untouched: 803 + 803 + 5 = 1611.
    CHECK(office.Stored("select count(*), sum(CASTKA) from WSTIP where WIDENT = 902 or TYPSTIP = 'PRO'") == "3|1611");
  }
}

TEST_CASE("doctoral decisions: who cancels one that has left hears how many unpaid proposals went with it") {
  for (const bool another : { false, true }) {  // which grants January only
    // Of the three proposals of 801, November is paid and two are not. The surcharge of 802 is
    // there in both passes, but it can count only when the decision 802 exists too.
    ScholarshipOffice office(kDoctors + Decision(801, 901, "sysdate, 'A'") +
                             (another ? Decision(802, 901, "sysdate, 'A'") : QString()) + R"(
      delete from DP_MFVS; insert into DP_MFVS (FAKULTA, ROK, TYPSTIP) values ('90010', '2026', 'DOK');
      insert into DP_DOPLATEK (IDROZHODNUTI, ROKMESOD, VYPLATIT) values (802, '202701', 9000);
      insert into WSTIP (WIDENT, TYPSTIP, ROKMESOD, CASTKA, IDROZH, WDP)
      select 901, 'DOK', M, 9000, 801, decode(M, '202611', sysdate)
        from (select '202611' M from DUAL union select '202612' from DUAL union select '202701' from DUAL))");
    // MakeNotice gets the number of the cancelled letter and inserts the notice in place of the
    // print dialog. The notice refers to that letter by its number in POZNAMKA.
    CancelDocuments(
        { .DocumentType = "ROZS12", .Idents = { "901" }, .DeliveryId = 801, .MakeNotice = [&](int id) {
           office.House.Run(
               QString("insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, POZNAMKA) values (990, 901, 'STORNO', %1)")
                   .arg(id));
         } });
    const std::string said = office.Main.Said.Take();
    // Alone, the decision loses December and January, so 2 are reported. With 802 in force January
    // moves over to it, and only 1 is lost.
    CHECK_MESSAGE(QString::fromStdString(said).contains(QString("návrhy stipendií: %1.").arg(another ? 1 : 2)), said);
    CHECK(office.Stored("select ROKMESOD from WSTIP order by ROKMESOD") == (another ? "202611 202701" : "202611"));
  }
}

TEST_CASE("scholarships: who cancels the decision on one hears that it stays granted") {
  // The letters get the numbers of the studies, so one loop variable can serve as study and as
  // letter. Both letters are sent; the grants differ in the payout flag only.
  ScholarshipOffice office(Granted("STIP", 901, "'PRO', 1, '202612', 'A'") +
                           Granted("STIP", 902, "'PRO', 1, '202612', 'N'") + R"(
    insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, KDY, DATUMODESLANI)
    select SIDENT, SIDENT, 'ROZS04', sysdate, sysdate from STIP;
    update STIP set IDROZH = SIDENT)");
  for (const int study : { 901, 902 }) {
    CancelDocuments({ .DocumentType = "ROZS04",
                      .Idents = { QString::number(study) },
                      .DeliveryId = study,
                      .MakeNotice = [&](int id) {
                        office.House.Run(QString("insert into DORUCOVANI (SIDENT, TYPSOUBORU, POZNAMKA)"
                                                 " values (%1, 'STORNO', %2)")
                                             .arg(study)
                                             .arg(id));
                      } });
    const std::string said = office.Main.Said.Take();
    // Only 901's scholarship will still be paid, so only there the clerk is told that it stays.
    // With payout N there is nothing to warn of.
    CHECK_MESSAGE(QString::fromStdString(said).contains("zůstávají (1×)") == (study == 901), said);
  }
}

TEST_CASE("doctoral income: what followed from an entry follows its correction, and what was typed stays") {
  // The minimum wage doubles from 10000 in 2025 to 20000 in 2026, so the amount reveals which year
  // was used. The open month is 2026/09, the last one of the academic year 2025, so that decisions
  // of either year can be entered.
  ScholarshipOffice office(kDoctors + R"(
    delete from MINMZDA; update STIP_MESIC set ROKMES = '202609';
    insert into MINMZDA (DOD, DDO, CASTKA) values (date '2025-01-01', date '2025-12-31', 10000);
    insert into MINMZDA (DOD, CASTKA) values (date '2026-01-01', 20000);
    insert into PHD_ROCNI (PLANID, SIDENT, ROK, TYP, KOHO, STAVOPERACE, HODN)
      select 9, SIDENT, ROK, '0', '2', 'SCHVA', '1' from STUDIUM, (select '2025' ROK from DUAL union select '2026' from DUAL))");
  // Opens the income window, clicks one button, changes one field of the dialog that follows, and
  // saves. The same script serves both dialogs, as the button decides which of them opens. The
  // arguments are copied into the scripts, which outlive the call.
  const auto enter = [&](const char* button, const char* field, const char* text) {
    office.Windows["FDSPRozhodnuti"] = office.Windows["FDSPDoplatek"] = [=](Window window) {
      window.TypeInto(field, text);
      window.Click("bOK");
    };
    office.Windows["FGStudPrijem"] = [=](Window window) {
      window.Click(button);
      window.Click("BZmiz");
    };
    office.Main->mniDoktStudPrijem.Click();
  };
  const auto decision = [&] { return office.Stored("select SKR, HODNOCENI, CASTKA from DP_ROZHODNUTI"); };
  enter("bNovyRozhodnuti", "EditSKR", "2025");
  // The stored amount is 1.2 times the minimum wage for grade A: 12000 from 10000, and 24000 from
  // 20000 after the year is changed. Grade C halves it to 12000.
  CHECK(decision() == "2025|A|12000");
  enter("bOpravaRozhodnuti", "EditSKR", "2026");
  CHECK(decision() == "2026|A|24000");
  enter("bOpravaRozhodnuti", "EditHODNOCENI", "C");
  CHECK(decision() == "2026|C|12000");
  enter("bOpravaRozhodnuti", "EditCASTKA", "7000");
  enter("bOpravaRozhodnuti", "EditSKR", "2025");
  // 7000 was typed, so the change of the year no longer calculates the amount, although the year
  // itself is saved.
  CHECK(decision() == "2025|C|7000");

  const auto surcharge = [&] { return office.Stored("select CASTKA, VYPLATIT from DP_DOPLATEK"); };
  enter("bNovyDoplatky", "EditCASTKA", "500");
  enter("bOpravaDoplatky", "EditCASTKA", "900");
  // VYPLATIT was never typed and moves with CASTKA from 500 to 900. After 300 is typed into it
  // below, a change of CASTKA to 800 leaves it alone.
  CHECK(surcharge() == "900|900");
  enter("bOpravaDoplatky", "EditVYPLATIT", "300");
  enter("bOpravaDoplatky", "EditCASTKA", "800");
  CHECK(surcharge() == "800|300");
}

TEST_CASE("doctoral income: a cancelled request is not offered to a decision, nor does it raise its amount") {
  // The request 71 is of the newer year but cancelled, as its state 9 says, while 70 is valid. The
  // dialog is confirmed without typing, so both stored values are the ones that it offered.
  ScholarshipOffice office(kDoctors + R"(
    update STUDIUM set SROKP = '2023'; delete from MINMZDA;
    insert into MINMZDA (DOD, CASTKA) values (date '2026-01-01', 20000);
    delete from SPREZKUMY; insert into SPREZKUMY (ID, IDENT, TYP, STAV, VYSLEDEKF, SKR) values
      (70, 901, 'E', '2', 'V', '2025'), (71, 901, 'E', '9', 'V', '2026'))");
  office.Windows["FDSPRozhodnuti"] = [](Window window) { window.Click("bOK"); };
  office.Windows["FGStudPrijem"] = [](Window window) {
    window.Click("bNovyRozhodnuti");
    window.Click("BZmiz");
  };
  for (const char* decided : { "70|17500", "71|24000" }) {
    office.Run(office.Main->mniDoktStudPrijem);
    CHECK(office.Stored("select ID_ZADOSTI, CASTKA from DP_ROZHODNUTI") == decided);
    // The state 2 makes the request 71 valid as well. In the second pass it is therefore the one
    // offered, and the amount changes with it.
    office.House.Run("delete from DP_ROZHODNUTI; update SPREZKUMY set STAV = '2'");
  }
}

TEST_CASE(
    "doctoral income: a corrected first month takes the earlier proposals along, and names what is paid already") {
  // Both students get the same three proposals, November marked as paid. Only the decision of 901
  // is corrected, so those of 902 show that nothing beyond it is touched.
  ScholarshipOffice office(kDoctors + Decision(801, 901, "null, 'N'") + Decision(802, 902, "null, 'N'") + R"(
    delete from DP_MFVS; insert into DP_MFVS (FAKULTA, ROK, TYPSTIP) values ('90010', '2026', 'DOK');
    insert into DP_DOPLATEK (IDROZHODNUTI, ROKMESOD, CASTKA, VYPLATIT)
    select ID, M, 9000, 9000 from DP_ROZHODNUTI,
           (select '202611' M from DUAL union select '202612' from DUAL union select '202701' from DUAL);
    insert into WSTIP (WIDENT, TYPSTIP, ROKMESOD, ROKMES, CASTKA, IDROZH, WDP)
    select SIDENT, 'DOK', ROKMESOD, ROKMESOD, VYPLATIT, r.ID, decode(ROKMESOD, '202611', sysdate)
      from DP_ROZHODNUTI r join DP_DOPLATEK on IDROZHODNUTI = r.ID)");
  office.Windows["FDSPRozhodnuti"] = [](Window window) {
    window.TypeInto("EditOBDOBIOD", "202701");
    window.Click("bOK");
  };
  office.Windows["FGStudPrijem"] = [](Window window) {
    window.Click("bOpravaRozhodnuti");
    window.Click("BZmiz");
  };
  CHECK(office.Run(office.Main->mniDoktStudPrijem).contains("Za 2026/11 už byla vyplacena jiná částka"));
  // December lies before the new first month and loses its proposal. November does too, but it is
  // paid, so the row stays and the clerk is told instead.
  CHECK(office.Stored("select ROKMESOD from WSTIP where WIDENT = 901 order by 1") == "202611 202701");
  CHECK(office.Stored("select count(*) from WSTIP where WIDENT = 902") == "3");

  // They are those of the decision before it.
  office.House.Run(Decision(700, 901, "null, 'N'") + R"(
    update DP_ROZHODNUTI set OBDOBIOD = '202612' where ID = 801; delete from WSTIP;
    insert into DP_DOPLATEK (IDROZHODNUTI, ROKMESOD, CASTKA, VYPLATIT) values (700, '202612', 7000, 7000);
    insert into WSTIP (WIDENT, TYPSTIP, ROKMESOD, ROKMES, CASTKA, IDROZH)
    select 901, 'DOK', ROKMESOD, ROKMESOD, VYPLATIT, 801 from DP_DOPLATEK where IDROZHODNUTI = 801 and ROKMESOD > '202611')");
  // The scripts from above are still registered and move the start of 801 to 2027/01 again.
  // December then falls back to the decision 700, and its proposal takes on that one's 7000.
  office.Run(office.Main->mniDoktStudPrijem);
  CHECK(office.Stored("select ROKMESOD, CASTKA, IDROZH from WSTIP order by 1") == "202612|7000|700 202701|9000|801");
}

TEST_CASE("doctoral income: who confirms a new decision hears which of its months were paid by the former one") {
  const QString proposed =
      "insert into WSTIP (WIDENT, TYPSTIP, ROKMESOD, CASTKA, IDROZH, WDP) values (901, 'DOK', '202612', 9000, 801, sysdate)";
  // Only the first row counts as paid to this student. If the second one, with payout N, or the
  // third, of the other student, were added, 9001 would differ from 9000 and the last case would
  // warn without reason.
  const QString byHand = Granted("STIPARCH", 901, "'DOK', 9000, '202612', 'A'") +
                         Granted("STIPARCH", 901, "'DOK', 1, '202612', 'N'") +
                         Granted("STIPARCH", 902, "'DOK', 1, '202612', 'A'");
  for (const auto& [paid, amount, told] : { std::tuple(proposed, "5000", true),
                                            { proposed, "9000", false },
                                            { byHand, "5000", true },
                                            { byHand, "9000", false } }) {
    ScholarshipOffice office(kDoctors + Decision(801, 901, "sysdate, 'A'") + R"(
      delete from DP_MFVS; insert into DP_MFVS (FAKULTA, ROK, TYPSTIP) values ('90010', '2026', 'DOK');
      insert into WSTIP (WIDENT, TYPSTIP, ROKMESOD, CASTKA, IDROZH, WDP) values (901, 'DOK', '202611', 7000, 801, sysdate);)" +
                             paid);
    // One script serves both dialogs; only the surcharge has an amount to type, and the decision
    // is saved as it was offered.
    office.Windows["FDSPRozhodnuti"] = office.Windows["FDSPDoplatek"] = [&](Window window) {
      if (window.Form.Name == "FDSPDoplatek") window.TypeInto("EditCASTKA", amount);
      window.Click("bOK");
    };
    office.Windows["FGStudPrijem"] = [](Window window) {
      for (const char* button : { "bNovyRozhodnuti", "bNovyDoplatky", "bPotvrdit", "BZmiz" }) window.Click(button);
    };
    const QString said = office.Run(office.Main->mniDoktStudPrijem);
    // The warning depends on the difference alone: 5000 against the paid 9000 is told, an equal
    // 9000 is not, whether the month was paid by a proposal or by hand.
    CHECK_MESSAGE(said.contains("Za 2026/12 už byla vyplacena jiná částka") == told, said);
    CHECK(office.Stored("select PREPOCITAT from DP_ROZHODNUTI order by ID") == "N N");
  }
}

TEST_CASE("doctoral income: who confirms the surcharges hears for which months of the decision there is none") {
  // Surcharges exist for 2027/08 and 2027/09, the last two months of the academic year. A decision
  // from August is complete; one from July lacks just its first month.
  for (const auto& [since, left] : { std::pair("202708", ""), { "202707", "Bez doplatku jsou 2027/07, za" } }) {
    ScholarshipOffice office(kDoctors + Decision(801, 901) +
                             QString(R"(
      update DP_ROZHODNUTI set PREPOCITAT = 'A', OBDOBIOD = '%1';
      insert into DP_DOPLATEK (IDROZHODNUTI, ROKMESOD, CASTKA, VYPLATIT)
      select 801, M, 1, 1 from (select '202708' M from DUAL union select '202709' from DUAL))")
                                 .arg(since));
    office.Windows["FGStudPrijem"] = [](Window window) {
      window.Click("bPotvrdit");
      window.Click("BZmiz");
    };
    const QString said = office.Run(office.Main->mniDoktStudPrijem);
    CHECK_MESSAGE(said.contains("Bez doplatku") == (*left != 0), said);
    // In the first case the expected text is empty, and this check holds for whatever was said;
    // there the line above does the work.
    CHECK_MESSAGE(said.contains(left), said);
  }
}

TEST_CASE("doctoral income: who confirms a decision hears that others have proposals for the whole year already") {
  // The hint needs a listed student other than the one being confirmed, with a proposal for a
  // later month than the open 2026/12. The other three rows each miss one condition: the month is
  // December, the study is of another faculty, or it is the same student.
  for (const auto& [study, month, told] : { std::tuple(902, "202701", true),
                                            { 902, "202612", false },
                                            { 903, "202701", false },
                                            { 901, "202701", false } }) {
    ScholarshipOffice office(kDoctors + Decision(801, 901) +
                             QString(R"(
      delete from DP_MFVS; insert into DP_MFVS (FAKULTA, ROK, TYPSTIP) values ('90010', '2026', 'DOK');
      update DP_ROZHODNUTI set PREPOCITAT = 'A';
      insert into DP_DOPLATEK (IDROZHODNUTI, ROKMESOD, VYPLATIT) select 801, '202612', 7 from DUAL union all
                                                                 select 801, '202701', 7 from DUAL;
      insert into WSTIP (WIDENT, TYPSTIP, ROKMESOD) values (%1, 'DOK', '%2'))")
                                 .arg(study)
                                 .arg(month));
    office.Windows["FGStudPrijem"] = [](Window window) {
      window.Click("bPotvrdit");
      window.Click("BZmiz");
    };
    const QString said = office.Run(office.Main->mniDoktStudPrijem);
    CHECK_MESSAGE(said.contains("Ostatní už mají návrhy stipendií na 2027/01") == told, said);
  }
}

TEST_CASE("doctoral income: the decision for the next academic year does not get the year that still runs") {
  ScholarshipOffice office(kDoctors);
  office.Windows["FDSPRozhodnuti"] = [&](Window window) {
    window.TypeInto("EditOBDOBIOD", "202710");
    window.Click("bOK");
    // The offered year 2026 ends with 2027/09, so October is refused and the dialog stays open.
    // The script only has to correct the year and save again.
    CHECK(QString::fromStdString(office.Main.Said.Take()).contains("končí měsícem 2027/09"));
    window.TypeInto("EditSKR", "2027");
    window.Click("bOK");
  };
  office.Windows["FGStudPrijem"] = [](Window window) {
    window.Click("bNovyRozhodnuti");
    window.Click("BZmiz");
  };
  CHECK(office.Run(office.Main->mniDoktStudPrijem) == "");
  CHECK(office.Stored("select SKR, OBDOBIOD from DP_ROZHODNUTI") == "2027|202710");

  office.House.Run("delete from DP_ROZHODNUTI; update STIP_MESIC set ROKMES = '202709'");
  // Here only the year is typed. The open month 2027/09 does not belong to 2027, so the first
  // month has to be moved on to October.
  office.Windows["FDSPRozhodnuti"] = [](Window window) {
    window.TypeInto("EditSKR", "2027");
    window.Click("bOK");
  };
  office.Run(office.Main->mniDoktStudPrijem);
  CHECK(office.Stored("select SKR, OBDOBIOD from DP_ROZHODNUTI") == "2027|202710");  // September is the former year's
}

TEST_CASE("doctoral income: the first decision of a year is offered from its October, however late it comes") {
  // One was enrolled conditionally until then, the other one was away.
  ScholarshipOffice office(kDoctors + R"(
    update STUDIUM set SDSTAV = date '2026-11-05' where SIDENT in (901, 902);
    insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HDATUM)
    select SIDENT, SIDENT, 'S', 'S', decode(SIDENT, 901, 'D', 'P'), date '2026-09-15' from STUDIUM where SIDENT in (901, 902))");
  office.Windows["FDSPRozhodnuti"] = [](Window window) { window.Click("bOK"); };
  office.Windows["FGStudPrijem"] = [](Window window) {
    // Two decisions are entered one after the other in the same window: the first shows the start
    // for a student without one, the second the start once there is one, which is the open month
    // 2026/12.
    for (int decision = 0; decision < 2; ++decision) window.Click("bNovyRozhodnuti");
    window.Click("BZmiz");
  };
  office.Run(office.Main->mniDoktStudPrijem);
  office.Main->LocateRecord("902");
  office.Run(office.Main->mniDoktStudPrijem);
  const QString offered = "select SIDENT, OBDOBIOD from DP_ROZHODNUTI order by ID";
  // For 901 the time before 5 November was a conditional enrolment and counts, so October is
  // offered. 902 was interrupted until then and begins with November.
  CHECK(office.Stored(offered) == "901|202610 901|202612 902|202611 902|202612");
  office.House.Run(R"(
    delete from DP_ROZHODNUTI where SIDENT = 902 and OBDOBIOD = '202612';
    insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, STAV) values (990, 902, 'ROZS12', 'S');
    update DP_ROZHODNUTI set ID_ROZHODNUTI = 990 where SIDENT = 902)");
  office.Run(office.Main->mniDoktStudPrijem);  // it was cancelled, and is entered anew
  // The cancelled decision does not count as the first one, so the new one is offered from
  // November again. The next one then starts in the open month as before.
  CHECK(office.Stored(offered) == "901|202610 901|202612 902|202611 902|202611 902|202612");

  office.House.Run(
      "delete from DP_ROZHODNUTI; update STUDIUM set SSTAV = 'X', SDSTUPR = date '2027-02-01' where SIDENT = 902");
  office.Run(office.Main->mniDoktStudPrijem);  // he is only admitted
  // The study begins on 1 February 2027, after the open month, so the first decision is offered
  // from that month and not from October.
  CHECK(office.Stored(offered) == "902|202702 902|202612");
}

TEST_CASE("doctoral income: a decision may be dispatched only while its surcharges are confirmed") {
  ScholarshipOffice office(kDoctors + "update STUDIUM set SDSTUPR = date '2026-12-01'");
  for (const char* dialog : { "FDSPRozhodnuti", "FDSPDoplatek" }) {
    office.Windows[dialog] = [](Window window) {
      // The amount is typed only where the dialog offers none. The second surcharge may come with
      // one already, and then it is saved as it was offered.
      if (window.Form.Name == "FDSPDoplatek" && window.Get<TEdit>("EditCASTKA").Text().isEmpty())
        window.TypeInto("EditCASTKA", "9000");
      window.Click("bOK");
    };
  }
  office.Windows["FGStudPrijem"] = [&](Window window) {
    for (const char* button : { "bNovyRozhodnuti", "bNovyDoplatky" }) window.Click(button);
    // Two conditions are traced in turn: the letter cannot be written before the surcharges are
    // confirmed, and a later change of them takes the confirmation back.
    CHECK_FALSE(window.Get<TButton>("bPisemnost").Enabled());
    window.Click("bPotvrdit");
    CHECK(window.Get<TButton>("bPisemnost").Enabled());
    office.House.Run(
        "insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, KDY) values (800, 901, 'ROZS12', sysdate);"
        "update DP_ROZHODNUTI set ID_ROZHODNUTI = 800;"
        "delete from DP_MFVS; insert into DP_MFVS (FAKULTA, ROK, TYPSTIP) values ('90010', '2026', 'DOK');"
        "insert into WSTIP (WIDENT, TYPSTIP, ROKMESOD, CASTKA, IDROZH) values (901, 'DOK', '202612', 12000, 800)");
    CHECK(IsDecisionValidForDispatch(800));
    // The new surcharge takes the confirmation away, so the letter 800 may no longer leave. The
    // linked proposal for December is brought into line at the same time, from 12000 to the 9000
    // of the surcharge.
    window.Click("bNovyDoplatky");
    CHECK_FALSE(IsDecisionValidForDispatch(800));
    CHECK(office.Stored("select CASTKA from WSTIP") == "9000");
    // The window still shows the decision as open when the letter is sent. The click on the delete
    // button has to notice it, refuse, and lock the buttons for the decision.
    office.House.Run("update DORUCOVANI set DATUMODESLANI = sysdate where ID = 800");
    window.Click("bSmazatDoplatky");
    CHECK_FALSE(window.Get<TButton>("bOpravaRozhodnuti").Enabled());
    window.Click("BZmiz");
  };
  CHECK(office.Run(office.Main->mniDoktStudPrijem).contains("Rozhodnutí už bylo vypraveno"));
  CHECK(office.Stored("select SKR, OBDOBIOD, HODNOCENI, sign(CASTKA) from DP_ROZHODNUTI") == "2026|202612|A|1");
  // Both surcharges are still there, so the refused deletion removed nothing. The second one was
  // offered for the month after the first.
  CHECK(office.Stored("select ROKMESOD, VYPLATIT from DP_DOPLATEK order by ROKMESOD") == "202612|9000 202701|9000");
}
