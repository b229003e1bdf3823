// Diploma numbers, and records of studies that are kept with others.
#include "domain/rules/graduation_documents.h"

#include <doctest/doctest.h>

#include "platform/data/query.h"
#include "shell/progress_window.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_house.h"

// Closing first lets one Query serve several cases, and opening it again reads the row as the last
// update left it.
static void OpenStudy(Query& study, int id) {
  study.Close();
  study.SetSql("select * from STUDIUM where SIDENT = :ID");
  study.Params["ID"].Value = id;
  study.Open();
}

TEST_CASE("diplomas: graduates without a number get the next one") {
  // As text, '2026/X9999' sorts after '2026/00041'. The expected 00042 shows that a number with a
  // letter in it does not push the series on.
  TestHouse house(
      "update STUDIUM set SDIPL = '2026/00041' where SIDENT = 1; update STUDIUM set SDIPL = '2026/X9999'"
      " where SIDENT = 2");
  Query study;
  // The first two cases lie on the two sides of a limit: a graduation on 2 January 2014 gets a
  // number, one on 1 January does not. All cases change the same study, and SDRUH is not set back,
  // so the case with 'C' has to stay last.
  for (const auto& [change, number] : { std::pair("SSTAV = 'A', SDSTAV = '02.01.2014'", "2026/00042"),
                                        { "SSTAV = 'A', SDSTAV = '01.01.2014'", "0" },
                                        { "SSTAV = 'S', SDSTAV = '01.07.2026'", "0" },
                                        { "SDRUH = 'C', SSTAV = 'A', SDSTAV = '01.07.2026'", "0" } }) {
    CAPTURE(change);
    house.Run(QString("update STUDIUM set SDIPL = null, %1 where SIDENT = 6").arg(change));
    OpenStudy(study, 6);
    CHECK(FillDiplomaNumber(study) == number);
  }
}

TEST_CASE("certificates of earlier graduations: who got none is told") {
  TestHouse house;
  Query list;
  list.SetSql("select * from STUD order by SIDENT");
  list.Open();
  // The click is queued before the call, because the call does its work in the progress window and
  // the messages are read right after it returns.
  Later([] { TFPokrok::The().BPracuj.Click(); });
  ShownMessages said;
  GenerateGraduationCertificates(list);  // the web application, which makes them, is not there
  CHECK(
      said.Take() ==
      "Generování potvrzení o absolvování dokončeno, počet potvrzení: 0\n\nPro následující studenty nebylo generováno potvrzení:\n"
      "4 - Modelová Dita\n5 - Ukázkový Emil\n\nV Parametrech není nadefinována cesta k webu Tevor, není možné tisknout.");
  // Going through the list leaves it on its first row again.
  CHECK(list.Row() == 0);
  // The other button breaks the work off, which changes the message from "dokončeno" to
  // "přerušeno".
  Later([] { TFPokrok::The().BZmiz.Click(); });
  GenerateGraduationCertificates(list);
  CHECK(said.Take() == "Generování potvrzení o absolvování přerušeno, počet potvrzení: 0");

  // With 'U' the same function works on applicants, and its message speaks of "uchazeče" instead
  // of "studenty". Application 901 takes its person from study 4, who got no certificate above
  // either.
  RunningProgram = 'U';
  house.Run(R"(delete from PRIHLASKA; insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UDRUH, USKR)
               select 901, SOIDENT, '90010', 'N', '2027' from STUDIUM where SIDENT = 4)");
  list.Close();
  list.SetSql("select * from NUCHA");
  list.Open();
  Later([] { TFPokrok::The().BPracuj.Click(); });
  GenerateGraduationCertificates(list);
  CHECK(QString::fromStdString(said.Take()).contains("Pro následující uchazeče nebylo generováno potvrzení:\n901 - "));
}

TEST_CASE("contracts with foreign universities stay with their other owner") {
  TestHouse house("delete from STUDIUM2SMLOUVA");
  // Rows 1 and 3 belong to study 1 alone, row 2 also has a UIDENT, and row 4 belongs to study 2.
  house.Run(
      "insert into STUDIUM2SMLOUVA (ID, SIDENT) values (1, 1); insert into STUDIUM2SMLOUVA (ID, SIDENT, UIDENT)"
      " values (2, 1, 3);"
      "insert into STUDIUM2SMLOUVA (ID, SIDENT) values (3, 1); insert into STUDIUM2SMLOUVA (ID, SIDENT) values (4, 2)");
  // The second argument narrows the deletion to one contract, so only row 3 goes. Without it, row
  // 1 is deleted, while row 2 only loses its SIDENT because its UIDENT still needs it.
  CHECK(DeleteForeignContracts(1, 3));
  CHECK(house.Rows("select ID from STUDIUM2SMLOUVA order by ID").join("") == "124");
  CHECK(DeleteForeignContracts(1));
  CHECK(house.Rows("select ID, SIDENT, UIDENT from STUDIUM2SMLOUVA order by ID").join(" ") == "2||3 4|2|");
}

TEST_CASE("micro-credentials: a graduation with a certificate is not cancelled without a question") {
  TestHouse house("update STUDIUM set SCZV = 'C1' where SIDENT = 1");
  Query study;
  OpenStudy(study, 1);
  CHECK(ProcessMicrocredentialRequest(Microcredential::Check, study));
  CHECK(ProcessMicrocredentialRequest(Microcredential::Submit, study));
  // State 'D' is what makes the check ask. The two prepared answers are used in turn: "Ne" makes
  // the first check return false, "Ano" lets the second one pass.
  house.Run("update CZV_MC_MUNI set STAV = 'D'");
  ShownMessages said({ "Ne", "Ano" });
  CHECK_FALSE(ProcessMicrocredentialRequest(Microcredential::Check, study));
  CHECK(ProcessMicrocredentialRequest(Microcredential::Check, study));
  CHECK(ProcessMicrocredentialRequest(Microcredential::Revoke, study));
  CHECK(house.Rows("select STAV, STAVTXT from CZV_MC_MUNI").join(" ") == "R|k revokaci");
}

TEST_CASE("attachments of e-mails: a file manager that does not answer is told") {
  TestHouse house;
  // Nothing is expected to listen on this port, so the request fails without a real server. An
  // empty attachment number gives an empty text, not a failure.
  WebAppUrl = "http://127.0.0.1:1";
  CHECK(MoveMailAttachmentToFileManager("").isEmpty());
  const QString failure = MoveMailAttachmentToFileManager("12");
  // The middle of the message is the reason given by the network layer, so only its beginning and
  // end are compared.
  CHECK(failure.startsWith("HTTP.get: chyba při přesouvání přílohy e-mailu [12] do souborového manažeru: "));
  CHECK(failure.endsWith("\r\nNepodařilo se přesunout přílohu e-mailu do souborového manažeru. [12]"));
  WebAppUrl.clear();
}
