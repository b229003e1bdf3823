#include "domain/appeals/decision_printing.h"

#include <QTemporaryDir>

#include "common/sql/statements.h"
#include "domain/appeals/appeal_house.h"
#include "domain/letters/letter_house.h"
#include "platform/desktop/processes.h"
#include "platform/files/file_bytes.h"
#include "shell/organisation_settings.h"

static QString StoredDecision(const TestHouse& house, int application) {
  const QTemporaryDir folder;
  const QString file = folder.filePath("decision.pdf");
  const QString content = const_cast<TestHouse&>(house).Value(
      "select DOCUMENT from DOCY join DORUCOVANI on DOCID = DOCYID where TYPSOUBORU = 'ROZHOD' and UIDENT = " +
      QString::number(application));
  SaveFile(file, QByteArray::fromBase64(content.toLatin1()));
  return QString::fromUtf8(RunProgram({ .Program = "pdftotext", .Arguments = { "-raw", file, "-" } }).Output)
      .simplified();
}

TEST_CASE("appeal decisions: the list's get their PDFs, those that were dispatched are named") {
  AppealHouse house('U', { "Ano" }, R"(
    update UPREZKUM set UPDVYSLEDEK = date '2026-12-20', UPREFERENT = '00021';
    update UPREZKUM set UIODUVOD = 'neboť <B>4</B> body nestačí.' where UPID = 901;
    update UPREZKUM set UIOTISK = 'A', UIODUVOD = 'Celé <I>o</I>důvodnění.' || chr(13) || chr(10) || 'Druhý odstavec.' where UPID = 902;
    insert into DORUCOVANI (UIDENT, TYPSOUBORU, STORNO, DATUMODESLANI) values (803, 'ROZHOD', 'N', sysdate))");
  SettingsForTests().UniversityInstallation = "none";  // which has no records service
  QueryRows list = Rows("select UPID, UPUIDENT, JMENO from PREZKUMY order by UPID");
  CHECK(StoreDecisionsOfList(list));
  CHECK(house.Said.Take().ends_with("803 - Adam Petr: Nelze vygenerovat, již bylo odesláno"));
  LetterHouse::ExpectIn(StoredDecision(house.House, 801),
                        { "Č.j.: VQVESK/801", "Eva Černá", "Rozhodnutím děkana", "nesplnila, neboť 4 body nestačí.",
                          "č.j. UZ/801 se potvrzuje", "!Celé" });
  LetterHouse::ExpectIn(StoredDecision(house.House, 802),
                        { "Odůvodnění: Celé odůvodnění. Druhý odstavec. Poučení:", "!Rozhodnutím děkana (dále" });
}
