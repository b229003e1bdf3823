/*
 * Shows the courses of one faculty that have substitutes among their web applications, and turns a
 * chosen substitute into an ordinary web application. Moving in the upper grid loads the
 * substitutes of that course, and moving in the lower one rewrites the detail and enables the
 * buttons. Both ways of confirming go through Confirm, which asks, locks the course and changes
 * the state in one transaction. The plain one then reloads both lists, while the other closes the
 * window so that ShowCourseSubstitutes can return the number for the takeover.
 */
#include "programs/applicant/record/course_substitutes.h"

#include "common/sql/sql_conditions.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/sql/transactions.h"
#include "common/text/separated_text.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/mail/email_form.h"
#include "domain/persons/birth_numbers_and_addresses.h"
#include "programs/applicant/record/course_and_attachment_checks.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/program_pictures.h"
#include "shell/session_state.h"

namespace {
// The two queries depend on each other: qNahrada takes its course and year from the current row of
// qWucha, so a reload of the courses has to be followed by one of the substitutes.
struct TFNahradaCZV : TVanteroForm {
  UI(TOraQuery, qWucha, qNahrada)
  DataSource dsWucha{ &qWucha }, dsNahrada{ &qNahrada };
  UI(TDBGrid, gWucha, gNahrada)
  UI(TEdit, eZacKod)
  UI(TLabel, LKurz, LPocet)
  UI(TMemo, mDetail)
  UI(TCheckBox, chbHromadne)
  UI(TButton, bEmail, bPotvrdit, bPotvrditPrevest, BZmiz)

  explicit TFNahradaCZV(const QString& faculty);
  void LoadCourses();

 private:
  void AddColumns();
  void LoadSubstitutes();
  void Calculate();
  void ShowDetail();
  bool Confirm(const QString& what);
  void bPotvrditClick(TComponent*);
  void bEmailClick(TComponent*);

  // Limits both lists and the count of places; it stays the same as long as the window lives.
  const QString faculty_;
};
}  // namespace

void TFNahradaCZV::AddColumns() {
  using Column = std::tuple<const char*, const char*, int>;
  const Column ofCourses[] = {
    { "USKR", "Rok", 46 },           { "UBEH", "Běh", 36 },        { "UCZV", "Kód kurzu", 90 },
    { "NAZEV", "Název", 300 },       { "UDRUH", "Druh", 40 },      { "DRUHNAZ", "Název druhu", 200 },
    { "NAHRADA", "Náhradníků", 80 }, { "MAXPOC", "Kapacita", 64 },
  };
  const Column ofSubstitutes[] = {
    { "UIDENT", "ID přihl.", 60 },
    { "UPLATNA", "Stav", 36 },
    { "UDUZAVRENO", "Přihl. odeslána", 124 },
    { "CELEJMENO", "Jméno", 150 },
    { "URODC", "R.č.", 84 },
    { "CDATUMNAR", "Datum nar.", 80 },
    { "UOBCIDOS", "Id. v zemi obč.", 90 },
    { "COBC", "Občanství", 110 },
    { "CPOHL", "Pohl.", 44 },
    { "MOBIL", "Mobil", 84 },
    { "CTELEFON", "Telefon", 100 },
    { "UMAIL", "E-mail", 150 },
    { "UOP", "Č. OP", 80 },
    { "UCPAS", "Č. pasu", 80 },
    { "ULICE", "Ulice", 110 },
    { "UMESTO", "Město", 90 },
    { "UPSC", "PSČ", 48 },
    { "CSTAT", "Stát", 110 },
    { "JAZYKENG", "Prefer. AJ", 66 },
    { "UPOZNAMKA", "Pozn.", 110 },
    { "UZAMESTNANI", "Zaměstnání", 110 },
    { "UZASTUPCE", "Zástupce 1", 110 },
    { "UZASTUPCE2", "Zástupce 2", 110 },
  };
  for (const auto& [field, title, width] : ofCourses) gWucha.AddColumn(field, title, width);
  for (const auto& [field, title, width] : ofSubstitutes) gNahrada.AddColumn(field, title, width);
  // These five are not columns of the select. Calculate fills them from the codes and numbers that
  // the select returns, so a column dropped there would break them here.
  for (const char* field : { "CDATUMNAR", "COBC", "CPOHL", "CTELEFON", "CSTAT" })
    qNahrada.AddCalculated(field, DataType::Text, 80);
  qNahrada.CalcFields = [this] { Calculate(); };
  // The grids only show; the state of an application is changed by the update in Confirm alone.
  qWucha.ReadOnly = qNahrada.ReadOnly = true;
  gWucha.SetDataSource(&dsWucha);
  gNahrada.SetDataSource(&dsNahrada);
  for (TDBGrid* grid : { &gWucha, &gNahrada }) {
    grid->SetRowSelect(true);
    // Shows the whole text of a cell that is wider than its column.
    grid->OnCellHint = [](Field& field) { return field.Text(); };
  }
}

TFNahradaCZV::TFNahradaCZV(const QString& faculty)
    : TVanteroForm("FNahradaCZV", "Uchazeči kurzu CŽV - náhradníci"), faculty_(faculty) {
  AddColumns();
  eZacKod.SetMaxLength(10);
  gWucha.SetHeight(130);
  mDetail.SetHeight(104);
  mDetail.SetReadOnly(true);
  mDetail.SetFieldLabel("Údaje náhradníka");
  Body({ Row({ Label("Kurzy CŽV s náhradníky (webové přihlášky)"), Spring, Label("Kód kurzu začíná"), eZacKod }), gWucha,
         Row({ Fill(LKurz), LPocet }), Fill(gNahrada), mDetail,
         Buttons({ bEmail("Poslat &e-mail"), chbHromadne("hromadně") },
                 { bPotvrdit("&Potvrdit"), bPotvrditPrevest("Potvrdit a pře&vést"), BZmiz("&Zmiz") }) },
       960, 600);
  AsksAtEscape = false;
  bPotvrdit.SetHint(
      "Změní stav web. přihlášky z \"náhradník\" na \"odeslaná\".\r\nPOZOR! Po potvrzení záznam zmizí ze seznamu.");
  bPotvrditPrevest.SetHint("Změní stav web. přihlášky z \"náhradník\" na \"odeslaná\"\r\na převede ji do Uchazeče.");
  bEmail.SetHint("Otevře okno pro odeslání e-mailu.");
  chbHromadne.SetHint("Odešle e-mail všem náhradníkům vybraného kurzu.");

  eZacKod.OnChange = [this](TComponent*) { LoadCourses(); };
  // These handlers chain the window together: a course row loads its substitutes, a substitute row
  // shows its detail. The check box calls ShowDetail as well, because it decides when bEmail is
  // enabled.
  dsWucha.OnDataChange = [this](Field*) { LoadSubstitutes(); };
  dsNahrada.OnDataChange = [this](Field*) { ShowDetail(); };
  chbHromadne.OnClick = [this](TComponent*) { ShowDetail(); };
  ON(bPotvrdit, Click);
  ON(bEmail, Click);
  bPotvrditPrevest.OnClick = [this](TComponent*) {
    // The window closes only after a successful change. If the user declines or the change fails,
    // it stays open and no number is returned.
    if (Confirm(
            "se potvrdí a převede do Uchazeče.\r\n\r\nPokud převod přerušíte, lze pak přihlášku převést obvyklým způsobem z hlavního okna programu."))
      ModalResult = mrYes;
  };
}

void TFNahradaCZV::LoadCourses() {
  const QStringList key{ "UCZV", "USKR" };
  // Code and year are remembered before the query is closed, so that Locate can go back to the
  // same course after the reload. On the first run there is no row yet and both are empty.
  const QStringList current =
      qWucha.Active() ? QStringList{ qWucha["UCZV"].Text(), qWucha["USKR"].Text() } : QStringList{ "", "" };
  // Only courses with a limit and at least one application in state 'F' are listed. OWNER is empty
  // with a single faculty, and the course's own faculty is then not compared.
  Where where("w.UFAK = :FAK and w.UPLATNA = 'F' and c.MAXPOC is not null and c.FAKULTA = nvl(:OWNER, c.FAKULTA)",
              { { "FAK", faculty_ }, { "OWNER", IsMultiFaculty ? faculty_ : QString() } });
  if (const QString begun = eZacKod.Text().trimmed(); !begun.isEmpty())
    AddSearchCondition(where, { .Column = "UCZV", .Value = begun, .Kind = Match::BeginsWith });
  const Dataset::Hold hold(qWucha);
  qWucha.Close();
  // The join may find the code in more rows of CZV; distinct keeps an application from being
  // counted once for each of them.
  qWucha.SetSql(R"(
    select USKR, UBEH, UCZV, c.NAZEV, UDRUH, d.NAZEV DRUHNAZ, count(distinct w.UIDENT) NAHRADA, MAXPOC
      from WUCHA w join CZV c on c.KOD = UCZV and c.SKR = USKR left join DRUH d on d.KOD = UDRUH
     where )" + where.Sql() +
                    R"(
     group by USKR, UBEH, UCZV, c.NAZEV, UDRUH, d.NAZEV, MAXPOC
     order by USKR, UBEH, c.NAZEV, UCZV)",
                where.Values);
  RunQuery(qWucha, "Chyba při načítání dat (kurzy CŽV s náhradníky)");
  qWucha.Locate(key, current);
}

void TFNahradaCZV::LoadSubstitutes() {
  // Closed before the test, so that the substitutes of the former course do not stay on the screen
  // when no courses are open.
  qNahrada.Close();
  if (!qWucha.Active()) return;
  LKurz.SetText("Náhradníci kurzu CŽV: " + qWucha["UCZV"].Text() + " " + qWucha["NAZEV"].Text());
  // Builds the SQL of one telephone column. A missing prefix or +420 leaves the bare number,
  // another one is put before it, and no number gives null: prefix +421 with number 123 becomes
  // "+421 123", prefix +420 with the same number "123".
  const auto phone = [](const QString& name) {
    return QString("decode(nvl(UPRED%1, '+420'), '+420', U%1, nvl2(U%1, UPRED%1 || ' ' || U%1, null)) %1").arg(name);
  };
  // The order puts who sent his application first at the top, and the number decides between equal
  // times.
  qNahrada.SetSql("select " + phone("MOBIL") + ", " + phone("TELEFON") + ", " + phone("TELEFON2") + R"(,
           UIDENT, UPLATNA, UDUZAVRENO, URODC, UOBCIDOS, UOBC, UPOHL, UMAIL, UOP, UCPAS, UMESTO, UPSC, USTAT,
           UPOZNAMKA, UZAMESTNANI, UZASTUPCE, UZASTUPCE2, decode(USISJAZYKENG, 'T', 'AJ') JAZYKENG,
           trim(UTITUL || ' ' || UPRIJMENI || ' ' || UJMENO) || nvl2(UTITULZA, ', ' || UTITULZA, null) CELEJMENO,
           trim(UULICE || ' ' || UCPORI) ULICE, trim(UPSC || ' ' || UMESTO) MESTO
      from WUCHA
     where UCZV = :CZV and USKR = :SKR and UFAK = :FAK and UPLATNA = 'F'
     order by UDUZAVRENO, UIDENT)",
                  { { "CZV", qWucha["UCZV"].Text() }, { "SKR", qWucha["USKR"].Text() }, { "FAK", faculty_ } });
  const bool read = ExecQuery(qNahrada, { .Caption = "Chyba při načítání dat (náhradníci)" });
  // A failed query must not look like a course without substitutes, so the label then shows an
  // error instead of a count.
  LPocet.SetText("Počet: " + (read ? QString::number(qNahrada.Count()) : "CHYBA"));
}

// Runs for a row of qNahrada and writes only the five calculated fields; the others are just read.
void TFNahradaCZV::Calculate() {
  const auto of = [this](const char* column) { return qNahrada[column].Text(); };
  qNahrada["CDATUMNAR"].Set(BirthNumberToDateText(of("URODC")));
  qNahrada["COBC"].Set(GetCodeName("ZEM", of("UOBC")));
  qNahrada["CPOHL"].Set(GetCodeName("POHL", of("UPOHL")));
  qNahrada["CTELEFON"].Set(JoinFilled({ of("TELEFON"), of("TELEFON2") }));
  qNahrada["CSTAT"].Set(GetCodeName("ZEM", of("USTAT")));
}

void TFNahradaCZV::ShowDetail() {
  // Without a current row each value below is empty, so the detail is emptied and the confirming
  // buttons are disabled by the same code.
  const bool any = qNahrada.Active() && !qNahrada.Empty();
  const auto of = [&](const char* column) { return any ? qNahrada[column].Text() : QString(); };
  // Puts the label before a value only when there is one, so no label stands alone in the detail.
  const auto named = [&](const char* name, const char* column) {
    return of(column).isEmpty() ? QString() : name + of(column);
  };
  SetEnabled({ bPotvrdit, bPotvrditPrevest }, any);
  // A bulk e-mail needs just some substitute in the list, a single one needs the address of the
  // current row.
  bEmail.SetEnabled(chbHromadne.Checked() ? any : !of("UMAIL").isEmpty());
  mDetail.SetText(JoinFilled({ JoinFilled({ of("CELEJMENO"), named("r.č. ", "URODC"), named("nar. ", "CDATUMNAR"),
                                            of("CPOHL"), named("občanství: ", "COBC") }),
                               JoinFilled({ of("ULICE"), of("MESTO"), of("CSTAT") }),
                               JoinFilled({ of("UMAIL"), named("mobil: ", "MOBIL"), named("telefon: ", "CTELEFON"),
                                            of("JAZYKENG").isEmpty() ? "" : "Preferovaný jazyk angličtina." }),
                               JoinFilled({ named("Zaměstnání: ", "UZAMESTNANI"), named("Zástupce 1: ", "UZASTUPCE"),
                                            named("Zástupce 2: ", "UZASTUPCE2") }),
                               named("Poznámka: ", "UPOZNAMKA") },
                             "\n"));
}

// Asks and then changes state 'F' to 'A' for the current substitute. True means that exactly one
// row was changed; the lists are then left as they were, because the callers still read the
// current row.
bool TFNahradaCZV::Confirm(const QString& what) {
  const QString number = qNahrada["UIDENT"].Text();
  // Counted before the question and kept, as the count inside the transaction is compared with it.
  // A full course is only mentioned in the question; the user may still go on.
  const CoursePlaces places = PlacesOfCourse(qWucha["UCZV"].Text(), qWucha["USKR"].Text(), faculty_);
  const QString full = places.Full() ? QString("\r\n\r\nKapacita kurzu je naplněna (%1 z %2), nikdo místo neuvolnil.")
                                           .arg(places.Taken)
                                           .arg(places.Capacity)
                                     : QString();
  if (!AskYesNo("Webová přihláška " + number + "\r\n(" + qNahrada["CELEJMENO"].Text() + ") " + what + full +
                    "\r\nMám pokračovat",
                true))
    return false;
  const QVariantMap course{ { "CZV", qWucha["UCZV"].Text() }, { "SKR", qWucha["USKR"].Text() } };
  const QString failure = "Chyba při změně stavu web. přihlášky";
  std::optional<int> changed;  // none: a colleague has given a place away since the question
  {
    DbTransaction together;
    // Locks the rows of the course, so two users who confirm substitutes of the same course go one
    // after the other, and the second counts after the first has committed.
    Rows("select KOD from CZV where KOD = :CZV and SKR = :SKR for update", course, failure);
    // Compares with the number the user has seen, not with the capacity: if 19 were taken at the
    // question, 19 or 18 now let the change through and 20 stops it.
    if (PlacesOfCourse(qWucha["UCZV"].Text(), qWucha["USKR"].Text(), faculty_).Taken <= places.Taken) {
      QVariantMap values = course;
      values["ID"] = number;
      // The conditions on state and course repeat what the list showed. If the application has
      // changed meanwhile, no row matches and the count 0 is reported below.
      changed =
          Change("update WUCHA set UPLATNA = 'A' where UIDENT = :ID and UPLATNA = 'F' and UCZV = :CZV and USKR = :SKR",
                 values, failure);
    }
    // Also reached when nothing was changed; it ends the transaction and with it the lock on the
    // course.
    together.Commit();
  }
  // An empty `changed` is not equal to 1, so a lost place goes on to its own message.
  if (changed == 1) return true;
  ShowMsg(changed ? QString("Změna neprovedena, neočekávaný počet záznamů (%1)").arg(*changed)
                  : QString("Změna neprovedena, místo v kurzu mezitím obsadil jiný uživatel. Zopakujte ji."));
  // What the user saw no longer holds, so the courses are read again before another try.
  LoadCourses();
  return false;
}

void TFNahradaCZV::bPotvrditClick(TComponent*) {
  if (!Confirm(
          "se potvrdí.\r\n\r\nPo potvrzení zmizí z tohoto seznamu. Poté ji lze do Uchazeče převést obvyklým způsobem z hlavního okna programu."))
    return;
  // The order matters: the substitutes are reloaded first to tell whether any is left, and the
  // message names the course while its row is still there. Only then are the courses reloaded,
  // where a course without substitutes drops out.
  LoadSubstitutes();
  ShowMsg("Hotovo" +
          (qNahrada.Empty() ? "\r\n\r\nKurz " + qWucha["UCZV"].Text() + " už nemá žádného náhradníka" : QString()));
  LoadCourses();
}

void TFNahradaCZV::bEmailClick(TComponent*) {
  // In bulk the form gets the query itself as its list, so it works with the substitutes shown
  // here; otherwise it gets only the number of one web application.
  ShowEmailForm(chbHromadne.Checked() ? EmailDraft{ .List = &qNahrada, .NameField = "CELEJMENO", .MailField = "UMAIL" }
                                      : EmailDraft{ .Agenda = tbWUCHA, .Ident = qNahrada["UIDENT"].Text() });
}

QString ShowCourseSubstitutes(const QString& faculty) {
  TFNahradaCZV window(faculty);
  window.LoadCourses();
  if (window.qWucha.Empty()) {
    ShowMsg("Nenašel se žádný kurz CŽV s náhradníky");
    return {};
  }
  // The current row is still the confirmed one, since Confirm reloads nothing after a success.
  return window.ShowModal() == mrYes ? window.qNahrada["UIDENT"].Text() : QString();
}

static const PictureIn picture('U', "FNahradaCZV", [](const QString&) {
  // Here the window is made for the current faculty and returned even when it has no course to
  // show.
  auto* window = new TFNahradaCZV(CurrentFaculty);
  window->LoadCourses();
  return window;
});
