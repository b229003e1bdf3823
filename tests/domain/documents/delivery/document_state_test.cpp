/*
 * Checks three rules about stored documents, each on a fresh TestHouse database: whether a row is
 * the faculty's or the rectorate's own, how far a cancellation reaches, and by which name the
 * records service knows a document. The first test puts the SQL condition beside the row-by-row
 * check, so that both have to pick the same rows. The other two change rows or globals and compare
 * what is read afterwards with what was expected or read before.
 */
#include "domain/documents/delivery/document_state.h"

#include "common/program_kind.h"
#include "domain/documents/stored_pdfs.h"
#include "records_service_in_use.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

TEST_CASE("each faculty and the rectorate have their own documents, by the rule as by the condition") {
  const struct {
    char Program;
    bool Faculties, Rectorate;
    QString Own;
  } cases[] = { { 'S', true, false, "1 3" },
                { 'S', true, true, "2" },
                { 'U', true, false, "1 3" },
                { 'O', true, true, "2" },
                { 'S', false, false, "1 2 3" } };
  for (const auto& given : cases) {
    INFO(given.Program, given.Faculties, given.Rectorate);
    TestHouse house(kNoDeliveries);
    for (const int id : { 1, 2, 3 }) StoreDelivery(id, "ROZS", PdfSaying("a"));
    // The decode gives row 1 'N', row 2 'A' and row 3 null. The expected "1 3" therefore says that
    // a null REKTORATNI counts as the faculty's, and the last case that without faculties the
    // column does not matter.
    house.Run("update DORUCOVANI set REKTORATNI = decode(ID, 2, 'A', 3, null, 'N')");
    RunningProgram = given.Program;
    IsMultiFaculty = given.Faculties;
    // Only the rectorate cases set CurrentFaculty, and the third case, which follows one of them,
    // expects the faculty's rows. It relies on a new TestHouse starting with another value.
    if (given.Rectorate) CurrentFaculty = InstallationCode;
    CHECK(house.Rows("select ID from DORUCOVANI d where " + OwnDocuments("d") + " order by ID").join(' ') == given.Own);
    QStringList own;
    for (Dataset& row : Rows("select * from DORUCOVANI order by ID")) {
      if (IsOwnDocument(row)) own << row["ID"].Text();
    }
    CHECK(own.join(' ') == given.Own);
  }
}

TEST_CASE("a document and its repetitions are cancelled together, and what is only marked does not leave") {
  TestHouse house(kNoDeliveries);
  const QString repeats = "SPSLVYPRAVENI = 'K', SPSLVYPRAVENIIDENT = 'PISEMNOST-90010-1-v%1'";
  StoreDelivery(1, "ROZUP", PdfSaying("a"), "SPSLVYPRAVENI = 'K'");
  StoreDelivery(2, "ROZUP", PdfSaying("a"), repeats.arg(2));
  StoreDelivery(3, "ROZUP", PdfSaying("a"), repeats.arg(3));
  // 11 and 12 catch a match on the beginning of the identifier, as PISEMNOST-90010-1 is also the
  // start of PISEMNOST-90010-11-v2. 13 belongs to another study.
  StoreDelivery(11, "ROZUP", PdfSaying("b"), "SPSLVYPRAVENI = 'K'");
  StoreDelivery(12, "ROZUP", PdfSaying("b"), "SPSLVYPRAVENI = 'K', SPSLVYPRAVENIIDENT = 'PISEMNOST-90010-11-v2'");
  StoreDelivery(13, "ROZUP", PdfSaying("c"), "SIDENT = 2, SPSLVYPRAVENI = 'K'");
  // The group is cancelled once from the original and once from a repetition, and the update puts
  // the rows back in between.
  for (const int cancelled : { 1, 2 }) {
    house.Run("update DORUCOVANI set STAV = null, SPSLVYPRAVENI = 'K'");
    CancelDocument(cancelled);
    CHECK(house.Rows("select ID, STAV, SPSLVYPRAVENI from DORUCOVANI order by ID").join(' ') ==
          "1|S| 2|S| 3|S| 11||K 12||K 13||K");
  }
  house.Run("update DORUCOVANI set STAV = decode(ID, 1, 'S')");  // as an earlier program left it
  // The decode leaves rows 2 and 3 without a STAV, so IsCancelled has to find them through row 1.
  CHECK((IsCancelled(1) && IsCancelled(2) && IsCancelled(3)));
  CHECK_FALSE((IsCancelled(11) || IsCancelled(12) || IsCancelled(13)));
}

TEST_CASE("the records service's name of a document outlives a change of the faculty and of the agenda") {
  TestHouse house(kNoDeliveries + "update PRIHLASKA set UFAK = '90010' where UIDENT = 3");
  const RecordsServiceInUse service(house);
  StoreDelivery(1, "ROZUP", PdfSaying("a"), "CJ = 'VQUZ/1/2026-1'");
  StoreDelivery(2, "VYZVY", PdfSaying("a"), "POZNAMKA = '7'");
  StoreDelivery(3, "POZVZAP", PdfSaying("a"), "UIDENT = 3, CJ = 'VQUZ/3/2026-1'");
  StoreDelivery(4, "ROZUP", PdfSaying("a"), "REKTORATNI = 'A', CJ = 'VQVESK/4/2026-1'");
  StoreDelivery(5, "ROZUP", PdfSaying("a"), "CJ = 'VQUZ/5/2026-1', SPSLPODID = 'P5', SPSLPODZDROJ = 'TmapEss'");
  // 6 is a repetition of 1: its -v2 is dropped and it gets the name of 1.
  StoreDelivery(6, "ROZUP", PdfSaying("a"), "SPSLVYPRAVENIIDENT = 'PISEMNOST-90010-1-v2'");
  const auto names = [] {
    QStringList known;
    for (int id = 1; id <= 6; ++id) {
      const SpslId document = SpslDocumentOf(id);
      known << document.Value + " " + document.Source;
    }
    return known;
  };
  const QStringList before = names();
  CHECK(before == QStringList{ "PISEMNOST-90010-1 TEVORSTUDENT", "STUD2VYZVA-90010-7 TEVORSTUDENT",
                               "PISEMNOST-90010-3 TEVORPRIHLASKA", "PISEMNOST-" + InstallationCode + "-4 TEVORSTUDENT",
                               "P5 TmapEss", "PISEMNOST-90010-1 TEVORSTUDENT" });
  // The identifiers are kept before the faculty codes change, because names() then runs with 90020
  // in both tables and in CurrentFaculty and still has to return 90010.
  KeepDocumentIdentifiers('S', 1);
  KeepDocumentIdentifiers('U', 3);
  house.Run("update STUDIUM set SFAK = '90020'; update PRIHLASKA set UFAK = '90020'");
  CurrentFaculty = "90020";
  CHECK(names() == before);
}
