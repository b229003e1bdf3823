/*
 * Clicks the applicant window's two web access buttons against a test database and checks what
 * they leave in JOB_MAIL_TEXT and WUCHAMAIL. Rows are changed behind the open window, so the
 * letter has to carry the address stored at the click, not the one the window was opened with.
 */
#include "programs/applicant/record/open_applications.h"
#include "window_hand.h"

TEST_CASE("web access: the applicant is told his way in, and his registration never takes another person's address") {
  TestHouse house(kOpenApplications + R"(
    update PRIHLASKA set UMAIL = 'eva@stara.test' where UIDENT = 801;
    insert into WUCHAMAIL (ID, EMAIL, OIDENT) values (901, 'adam@posta.test', 812))");
  ApplicantWindow window({ "Ano" });
  LocateApplication(801);
  window->NastavActivePage(window->TSInfo);
  house.Run("update PRIHLASKA set UMAIL = 'eva@posta.test' where UIDENT = 801");  // a colleague corrects it
  window->TPristupPPR.Click();
  CHECK(window.Said.Take().ends_with("(garantovaný odkaz)."));
  CHECK(house.Value("select TEXT from JOB_MAIL_TEXT").contains("eva@posta.test a číslem osoby 811"));

  house.Run("insert into WUCHAMAIL (ID, EMAIL, OIDENT) values (902, 'stara@posta.test', 811)");
  RefreshApplicantSelection();
  const auto registered = [&](const QString& address) {
    const InWindow dialog("FOknoZadejMail", [&](TForm& form) { Fill(form, "eMail", address), Click(form, "bOK"); });
    window->TRegMail.Click();
    return house.Value("select EMAIL from WUCHAMAIL where OIDENT = 811");
  };
  CHECK(registered("Adam@posta.test") == "stara@posta.test");
  CHECK(window.Said.Take().c_str() == doctest::Contains("je zaregistrován jinou osobou"));
  CHECK(registered("nova@posta.test") == "nova@posta.test");
  CHECK(window->eRegMail.Text() == "nova@posta.test");
}
