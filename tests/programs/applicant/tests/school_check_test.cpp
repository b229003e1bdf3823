/*
 * Checks the register of schools: its download into IZOBRMAT and the comparison of applications
 * with it. A local Partner answers for the ministry, and ParMsmtUrlUch has to point to it before a
 * download starts. The second test works through the FIzobrmat window and reads the marks it
 * leaves in USIGNR.
 */
#include "../workshop/partners/school_register.h"
#include "programs/applicant/applicant_window.h"
#include "programs/applicant/tests/school_register.h"
#include "window_hand.h"

TEST_CASE("register of schools: a download adds what is missing, and a damaged one changes nothing") {
  TestHouse house(
      "delete from IZOBRMAT; insert into IZOBRMAT (IZO, OBOR, RMAT) values ('900000010', '7941K41', '2027')");
  QByteArray archive = PackedRegister({ { "900000010", "7941K41", "2027" },
                                        { "900000010", "7941K41", "2026" },
                                        { "900000010", "7941K41", "2026" },
                                        { "900000028", "", "2026" } });
  // Holds archive by reference, so assigning a new one below changes what the next download gets.
  Partner ministry([&](const PartnerRequest&) { return PartnerAnswer{ .Body = archive }; });
  ParMsmtUrlUch = ministry.Address("/izobrmat.zip");
  const RegisterUpdate update = UpdateSchoolRegister({});
  CHECK(update.Read == 4);
  // Of the four lines the first is stored already, the third repeats the second and the last has
  // no OBOR, which leaves one to add.
  CHECK(update.Added == 1);
  CHECK(house.Rows("select RMAT from IZOBRMAT order by RMAT") == QStringList{ "2026", "2027" });
  CHECK(house.Value("select DATUM from MASTERS where TABULKA = 'IZOBRMAT' and FAKULTA = '90000'") != "");

  archive = PackedRegister({ { "900000010", "7941K41", "2025" } });
  // Flips one bit in the middle. The line of 2025 is new to the table, so the final count of 2
  // would change if it got in despite the error.
  archive[archive.size() / 2] ^= 1;
  CHECK_THROWS_AS(UpdateSchoolRegister({}), Error);
  ministry.Fail(PartnerFault::Cut);
  CHECK_THROWS_AS(UpdateSchoolRegister({}), Error);
  CHECK(house.Value("select count(*) from IZOBRMAT") == "2");
}

TEST_CASE("check of schools: applications are marked for an unknown combination and for a missing value") {
  // The leading semicolon ends the last statement of kApplications, so that more can follow.
  TestHouse house(kApplications + R"(;
    update PRIHLASKA set UICO = '900000010', UOBORSK = '7941K41', URMAT = decode(UIDENT, 801, '2027', 802, '2020', '1998');
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, UICO, URMAT) values (805, 811, '90010', '900000010', '2027');
    delete from IZOBRMAT;
    insert into IZOBRMAT (IZO, OBOR, RMAT) values ('900000010', '7941K41', '2027'))");
  const Partner ministry(AnswerAsSchoolRegister);
  ParMsmtUrlUch = ministry.Address("/izobrmat.zip");
  ApplicantWindow window({ "Ne", "Ano" });
  QString found;
  const InWindow check("FIzobrmat", [&](TForm& form) {
    Named<TRadioGroup>(form, "rgZacatek").SetItemIndex(0);
    Named<TRadioGroup>(form, "rgKam").SetItemIndex(1);
    Named<TCheckBox>(form, "CHBPrerus").SetChecked(false);
    Click(form, "bSpustit");
    found = Named(form, "MVysledek").Text();
  });
  window->MHromIZOKontrola.OnClick(nullptr);
  // 802 has the year 2020, which the register does not know, and gets X. 805 has no UOBORSK and
  // gets O.
  CHECK(house.Rows("select UIDENT, USIGNR from PRIHLASKA where USIGNR is not null order by UIDENT") ==
        QStringList{ "802|X", "805|O" });
  CHECK(found.contains("chybí údaje (obor)"));
  CHECK(found.contains("802, fak: 90010"));

  // "p" was entered by hand; 802 has been put right, and 801 is wrong now.
  house.Run(
      "update PRIHLASKA set URMAT = decode(UIDENT, 801, '2020', 802, '2027', URMAT) where UIDENT < 803;"
      "update PRIHLASKA set USIGNR = 'p' where UIDENT in (801, 803)");
  // 801 is now reported as wrong and still keeps its "p", while the X that the first run gave to
  // 802 is taken away.
  window->MHromIZOKontrola.OnClick(nullptr);
  CHECK(house.Rows("select UIDENT, USIGNR from PRIHLASKA where USIGNR is not null order by UIDENT") ==
        QStringList{ "801|p", "803|p", "805|O" });
  CHECK(found.contains("801, fak: 90010"));
}
