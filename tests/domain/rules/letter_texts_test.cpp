// What letters say of programmes, boards and documents.
#include "domain/rules/letter_texts.h"

#include <doctest/doctest.h>

#include "common/feature_switches.h"
#include "domain/codelists/code_list_metadata.h"
#include "shell/session_state.h"
#include "test_house.h"

TEST_CASE("letters: names of programme and field") {
  TestHouse house(R"(
      update OBOR set APRO1 = 'první', APRO2 = 'druhý' where KOD = 'NINF';
      insert into STUPR (KOD, NAZEV, ANAZEV) values ('B0613A140', 'Nová informatika', 'New Computer Science'))");
  LoadCodeListMetadata("TSTUDENT");
  struct Case {
    ProgrammeNameQuestion Question;
    bool OwnNames;
    const char* Text;
  };
  // The expected text is the word for the programme, its name, the word for the field and its
  // name. Field 9001R000 leaves the last two empty, and so does programme B0613A140 even when a
  // field is given. Case 2 declines the two words but not the names. APRO1 and APRO2 are added to
  // the field's name, joined by a dash.
  for (const Case& c : {
           Case{ { .Fid = "1", .Programme = "B9001", .Field = "9001R001" },
                 false,
                 "Studijní program|Informatika|Studijní obor|Obecná informatika" },
           Case{ { .Fid = "1", .Programme = "B9001", .Field = "9001R000" }, false, "Studijní program|Informatika||" },
           Case{ { .Fid = "1", .Programme = "B9001", .Field = "NINF", .Case = 2 },
                 false,
                 "Studijního programu|Informatika|Studijního oboru|Obecná informatika první - druhý" },
           Case{ { .Fid = "1", .Programme = "B9001", .Field = "9001R001", .EnglishName = "Own", .English = true },
                 true,
                 "Study programme|Computer Science|Field of study|Own" },
           Case{ { .Fid = "1", .Programme = "B0613A140", .Field = "9001R001", .Name = " Vlastní " },
                 false,
                 "Studijní program|Vlastní||" },
           Case{ { .Fid = "1", .Programme = "B0613A140" }, false, "Studijní program|Nová informatika||" },
           Case{ { .Programme = "B0613A140", .English = true }, false, "Study programme|New Computer Science||" },
       }) {
    // The flag is set anew in each round, so no case inherits it from the one before. It is on for
    // the case with the English name "Own"; " Vlastní " is used without it, and trimmed.
    FeatureFlags = QStringList{ c.OwnNames ? "17383-0=A" : "" };
    const ProgrammeFieldNames names = GetProgrammeFieldNames(c.Question);
    CHECK(QStringList{ names.ProgrammeWord, names.Programme, names.FieldWord, names.Field }.join("|") == c.Text);
  }
  // The extra text comes last, so its own comma would end the description if StripComma did not
  // take it away.
  CHECK(GetStudyDescription({ .Record = 1, .Extra = "v angličtině,", .StripComma = true })
            .endsWith("studia, v angličtině"));
  CHECK(GetStudyDescription({ .Record = 1, .OfApplication = true, .Variant = 2, .English = true })
            .startsWith("Computer Science - General Computer Science ("));
}

TEST_CASE("letters: who chairs the board") {
  // The term of 00012 ended in 2020, so that teacher must not appear in the results. An empty
  // PLATNOSTDO, as 00013 has, means that the office still lasts.
  TestHouse house(
      "insert into KOMISE_UCIT (KOMISE, UCIT, FUNKCE, UPORADI) values ('1', '00013', 'P', null);"
      "insert into KOMISE_UCIT (KOMISE, UCIT, FUNKCE, PLATNOSTDO) values ('1', '00012', 'P', '01.01.2020');"
      "insert into RADY4AKR (FAKULTA, FORMA, OBOR, JAZYK, KOMISE_OR, SUBKOMISE_OR)"
      " values ('90010', 'D', 'DINF', 'CZE', 1, 2)");
  // The expected name is put together from ZAM, so the test does not depend on who the teachers
  // are. Trim removes the space left by an empty title in front, and Nvl2 adds the comma only when
  // a title follows the name.
  const auto name = [&](const char* teacher) {
    return house.Value(
        QString("select Trim(TITULPRED || ' ' || JMENO || ' ' || PRIJMENI) || Nvl2(TITULZA, ', ' || TITULZA, '')"
                " from ZAM where KOD = '%1'")
            .arg(teacher));
  };
  CHECK(GetBoardChairName({ .Faculty = "90010", .Field = "DINF" }) == name("00021") + ", " + name("00013"));
  CHECK(GetBoardChairName({ .Record = 5 }) == name("00013"));  // of the field's own part of the board
  // Where no chair is found the result is an empty text.
  CHECK(GetBoardChairName({ .Record = 1 }).isEmpty());
}

TEST_CASE("letters: documents and earlier programmes") {
  TestHouse house("update PRIHLASKA set UABSVS_ZAHRDOKLAD = null, UABSSS_ZAHRDOKLAD = null");
  // The state is written as the digit of Kind followed by the letter of Recognised, so "1A" is
  // kind 1, recognised.
  const auto state = [] {
    const ForeignDocument document = GetForeignDocumentState(1);
    return QString::number(document.Kind) + document.Recognised;
  };
  CHECK(state() == "0N");
  // A document in UABSSS_ZAHRDOKLAD gives kind 1. It counts as recognised only through a row of
  // earlier education with the same document, here '25', whose school is the same or not filled
  // in. School 4 against 3 therefore leaves N.
  house.Run("update PRIHLASKA set UABSSS_ZAHRDOKLAD = '25', UABSSS_ZAHR = 3 where UIDENT = 1");
  house.Run(
      "insert into VZDELANIPRED (PUOIDENT, PUFAK, PUSKR, PVYSL, PDOKLAD, PZAHRSKOLA)"
      " values (1000007, '90010', '2027', 'A', '25', 4)");
  CHECK(state() == "1N");  // of another school
  house.Run("update VZDELANIPRED set PZAHRSKOLA = 3");
  CHECK(state() == "1A");
  house.Run("update VZDELANIPRED set PZAHRSKOLA = null");  // he had named it in words
  CHECK(state() == "1A");
  // The other document is still filled in, but this one goes before it and makes the kind 2.
  house.Run("update PRIHLASKA set UABSVS_ZAHRDOKLAD = '60' where UIDENT = 1");
  CHECK(state().startsWith("2"));

  // A document counts as dispatched once it has DATUMVYPRAVENI, and stops counting when STORNO is
  // set, even though the date stays.
  house.Run("insert into DORUCOVANI (ID, SIDENT, TYPSOUBORU, DATUMVYPRAVENI) values (900, 1, 'VYZVY', null)");
  CHECK_FALSE(HasDispatchedDocument("VYZVY", 1, QDate(2026, 1, 1)));
  house.Run("update DORUCOVANI set DATUMVYPRAVENI = SYSDATE where ID = 900");
  CHECK(HasDispatchedDocument("VYZVY", 1, QDate(2026, 1, 1)));
  house.Run("update DORUCOVANI set STORNO = 'A' where ID = 900");
  CHECK_FALSE(HasDispatchedDocument("VYZVY", 1, QDate(2026, 1, 1)));

  // Rows 910 and 911 have the same day and become one change: K brings the faculty, P the
  // programme and the field. Row 912 is a change of its own, and row 913 is left out because of
  // its class 7. That makes two, the newest first.
  house.Run(
      "insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HINFO, HDATUM)"
      " values (910, 1, 'S', 'M', 'K', '90020', '01.09.2024');"
      "insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HINFO, HPOZN, HDATUM)"
      " values (911, 1, 'S', 'M', 'P', 'B9002', 'BHIS', '01.09.2024');"
      "insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HINFO, HDATUM)"
      " values (912, 1, 'S', 'M', 'P', 'B9003', '01.09.2025');"
      "insert into HIST (HID, HIDENT, HTAB, HTYP, HPODTYP, HINFO, HDATUM, HTRIDA)"
      " values (913, 1, 'S', 'M', 'P', 'B9004', '01.10.2025', '7')");
  Query changes;
  REQUIRE(OpenStudyTransferHistory(changes, 1) == 2);
  CHECK(changes["STUPR"].Text() == "B9003");
  changes.Next();
  CHECK(changes["FAKULTA"].Text() + changes["OBORY"].Text() == "90020BHIS");

  // The filter is stored with double quotes and comes back unchanged inside brackets, so it can be
  // joined to other conditions.
  house.Run("update REFERENT set FILTR_WUCHA = 'UDRUH = \"B\"' where KOD = 'REFP'");
  LoadCodeListMetadata("TSTUDENT");
  RoleReferent = "REFP";
  CHECK(GetReferentFilterCondition() == "(UDRUH = \"B\")");
  // Without a role the condition is quite empty, not a pair of empty brackets, which would not be
  // valid SQL.
  RoleReferent.clear();
  CHECK(GetReferentFilterCondition().isEmpty());
}
