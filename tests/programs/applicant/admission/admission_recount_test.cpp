#include "programs/applicant/admission/admission_recount.h"

#include "common/sql/sql_conditions.h"
#include "programs/applicant/record/application_before_post.h"
#include "programs/applicant/record/open_applications.h"

static const QString kResults = "select UVPR, UZK, UPRIJAT from PRIHLASKA where UIDENT <= 804 order by UIDENT";

TEST_CASE("recount: the listed applications follow the new limit, except closed ones and one that fails") {
  TestHouse house(kOpenApplications + "update PRIHLASKA set UZK1 = 25, UZK2 = 20");
  ApplicantWindow window;
  REQUIRE(PracovniQuery({ "UIDENT = :ID", { { "ID", 801 } } }));
  CHECK(house.Rows(kResults) == QStringList{ "30|45|N", "90||N", "90||N", "90||N" });

  house.Run("update FDOPARAM set MINPRIJAT = 45; update PRIHLASKA set UPODKLADY = 'N' where UIDENT = 802");
  LocateApplication(805);
  CHECK(RecountApplications(window->QUchaVyber).Why == WalkEnd::Finished);
  CHECK(house.Rows(kResults) == QStringList{ "10|45|A", "10|45|N", "90||N", "90||N" });
  CHECK(window.Said.Take() == "");
}

TEST_CASE("post: points for school, the installation's reference number and the rectorate's record of an appeal") {
  TestHouse house(kOpenApplications + R"(
    update PARAMS set PAUCHZK8 = '1';
    update PRIHLASKA set UPRS1 = 95, UPRS2 = 120, UPRS3 = 130, UOBOR = 'B10', UPREZKUMPREDAN = 'A' where UIDENT = 801;
    update PRIHLASKA set UCJ = 'PA-0001-0041/SO-2027' where UIDENT = 803)");
  ApplicantWindow window;
  ChangeApplication(801);
  CHECK(house.Value("select UZK8 from PRIHLASKA where UIDENT = 801") == "125");
  window.Edit(801);
  CHECK((window->EditUZk[8].ReadOnly() && !window->EditUZk[7].ReadOnly()));  // nobody types what is computed
  EndApplicationEdit([] {});
  SettingsForTests().InstallationD = InstallationCode;
  ChangeApplication(801);
  CHECK(house.Value("select UCJ from PRIHLASKA where UIDENT = 801") == "PA-0001-0042/SO-2027");
  CHECK(house.Rows("select UPSKR, UPNEPLATNY from UPREZKUM where UPUIDENT = 801") == QStringList{ "2027|N" });
}

TEST_CASE("post: an admitted applicant owes one deposit, which is cancelled with his admission") {
  TestHouse house(
      kOpenApplications +
      "update PRIHLASKA set UOBOR = 'AVSEOB' where UIDENT = 801; delete from POPCENY where TYP = 'UDEPOZIT'");
  ApplicantWindow window({ "Ne", "Ano" });
  SettingsForTests().FacultyCodeE = "90010";
  const auto deposits = [&](const QString& result) {
    ChangeApplication(801, [=](Dataset& application) { application["UVPR"].Set(result); });
    return house.Rows("select CASTKA, STAV from POPLATKY where PIDENT = 801 and TYP = 'UDEPOZIT'").join(' ');
  };
  CHECK(deposits("71") == "");  // the default amount is declined
  CHECK(deposits("71") == "60000|S");
  CHECK(deposits("79") == "60000|S");
  CHECK(deposits("90") == "60000|O");
}
