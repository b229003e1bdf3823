/*
 * Runs GenerateGraduationCertificates over a list of studies and, with RunningProgram set to 'U',
 * over a list of applicants, then compares the closing message. The generation waits for a button
 * of the progress window, so each click is queued with Later before the call; queued afterwards it
 * would come too late.
 */
#include "domain/letters/student/graduation_certificates.h"

#include <doctest/doctest.h>

#include "shell/progress_window.h"
#include "shell/session_state.h"
#include "shown_messages.h"
#include "test_house.h"

TEST_CASE("certificates of earlier graduations: who got none is told") {
  TestHouse house;
  Query list;
  list.SetSql("select * from STUD order by SIDENT");
  list.Open();
  Later([] { TFPokrok::The().BPracuj.Click(); });
  ShownMessages said;
  GenerateGraduationCertificates(list);  // the web application, which makes them, is not there
  CHECK(
      said.Take() ==
      "Generování potvrzení o absolvování dokončeno, počet potvrzení: 0\n\nPro následující studenty nebylo generováno potvrzení:\n"
      "4 - Modelová Dita\n5 - Ukázkový Emil\n\nV Parametrech není nadefinována cesta k webu Tevor, není možné tisknout.");
  // The list stands on its first row again, so the same open query can serve the next run.
  CHECK(list.Row() == 0);
  Later([] { TFPokrok::The().BZmiz.Click(); });
  GenerateGraduationCertificates(list);
  CHECK(said.Take() == "Generování potvrzení o absolvování přerušeno, počet potvrzení: 0");

  RunningProgram = 'U';
  // Application 901 borrows the person of study 4 and is the only one left.
  house.Run(R"(delete from PRIHLASKA; insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UDRUH, USKR)
               select 901, SOIDENT, '90010', 'N', '2027' from STUDIUM where SIDENT = 4)");
  list.Close();
  list.SetSql("select * from NUCHA");
  list.Open();
  Later([] { TFPokrok::The().BPracuj.Click(); });
  GenerateGraduationCertificates(list);
  CHECK(QString::fromStdString(said.Take()).contains("Pro následující uchazeče nebylo generováno potvrzení:\n901 - "));
}
