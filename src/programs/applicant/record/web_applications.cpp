/*
 * Finds web applications by a filter and cancels, reopens or closes the selected one by changing
 * UPLATNA in WUCHA. Selection turns the filter fields into conditions, and Search runs them and
 * sets the count and the mail buttons. bProvestClick lets Refusal judge the stored row inside a
 * transaction, writes the change, then searches again and returns to the same application. The
 * same list serves the e-mail form and the window of sent e-mails, which moves its current row.
 */
#include "programs/applicant/record/web_applications.h"

#include "common/sql/sql_conditions.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/documents/mail/email_form.h"
#include "programs/applicant/record/web_application_emails.h"
#include "shell/base_window.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/program_pictures.h"
#include "shell/session_state.h"

namespace {
struct TFStorno : TVanteroForm {
  UI(TOraQuery, QWucha)
  DataSource DSWucha{ &QWucha };
  UI(TDBGrid, gWucha)
  UI(TEdit, eRC, ePrijmeni, eIdent, eObor, eCZV, eJazyk, eDruh)
  UI(TComboBox, cbJazyk, cbDruh)
  UI(TCheckBox, chbOtevrene, chbZavrene, chbStornovane)
  UI(TRadioGroup, rgAkce)
  UI(TLabel, LPocet)
  UI(TButton, bHledej, bProvest, bEmail, bEmaily, BZmiz)

  TFStorno(const QString& faculty, bool allowActions);

 private:
  // The order is that of the items in rgAkce and of the texts in bProvestClick, because the item
  // index is cast to this type. All three have to change together.
  enum Action { Cancelling, Reopening, Closing };

  void LayOut();
  Where Selection() const;
  void Search();
  QString Refusal(Action action);
  void bProvestClick(TComponent*);

  const QString faculty_;  // empty = any
};
}  // namespace

void TFStorno::LayOut() {
  const std::tuple<const char*, const char*, int> columns[] = {
    { "UIDENT", "Ident. č.", 60 }, { "UPLATNA", "Stav", 36 },     { "UPRIJMENI", "Příjmení", 110 },
    { "UJMENO", "Jméno", 80 },     { "URODC", "Rod.č.", 84 },     { "USKR", "Ak. rok", 50 },
    { "UFAK", "Fakulta", 52 },     { "UFST", "Fo", 26 },          { "UDRUH", "Dr", 26 },
    { "UOBOR", "Obor", 60 },       { "UCZV", "CŽV", 60 },         { "UDUZAVRENO", "Uzavření přihl.", 124 },
    { "UMAIL", "E-mail", 170 },    { "UTELEFON", "Telefon", 80 }, { "URMISTO", "Místo narození", 100 },
    { "ULICE", "Ulice", 110 },     { "CPORI", "Č.p.", 46 },       { "MESTO", "Město", 100 },
    { "PSC", "PSČ", 48 },          { "STAT", "Stát", 100 },       { "CJ", "Č.J.", 120 },
  };
  for (const auto& [field, title, width] : columns) gWucha.AddColumn(field, title, width);
  // Search reads the reference number, but the column stays hidden.
  gWucha.FindColumn("CJ")->SetVisible(false);
  gWucha.SetDataSource(&DSWucha);
  gWucha.SetRowSelect(true);
  // The grid cannot write; a state changes only through the update in bProvestClick, after
  // Refusal.
  QWucha.ReadOnly = true;
  rgAkce.SetItems({ "Stornovat (S)", "Otevřít ()", "Zavřít (A)" });
  rgAkce.SetColumns(3);
  const Item filter = Lines({
      { Label("Příjmení"), ePrijmeni, Label("RČ"), eRC, Row({ Label("Ident. č."), eIdent }) },
      { Label("Druh studia"), Coded(eDruh, cbDruh), Label("Obor"), eObor, Row({ Label("Běh kurzu CŽV"), eCZV }) },
      { Label("Jazyk výuky"), Coded(eJazyk, cbJazyk), Gap(0), Gap(0) },
  });
  Body({ filter,
         Row({ chbOtevrene("Otevřené (null)"), chbZavrene("Zavřené (A)"), chbStornovane("Stornované (S)"), Spring,
               bHledej("&Hledej") }),
         Fill(gWucha), Row({ LPocet, Spring, rgAkce(" Vybranou přihlášku "), bProvest("&Provést") }),
         Buttons({ bEmail("Odešli &e-mail"), bEmaily("&Seznam e-mailů") }, { BZmiz("&Zmiz") }) },
       1000, 580);
  AsksAtEscape = false;
  bHledej.SetDefault(true);
}

// The faculty limits the list only where there are several; otherwise it stays empty and Selection
// adds no condition for it.
TFStorno::TFStorno(const QString& faculty, bool allowActions)
    : TVanteroForm("FStorno", "Stornování el. přihlášek"), faculty_(IsMultiFaculty ? faculty : QString()) {
  LayOut();
  // Without permission the user can still search and send e-mails.
  SetEnabled({ rgAkce, bProvest }, allowActions);
  BindCodeList({ .Table = "DRUH", .CodeEdit = &eDruh, .Picker = &cbDruh });
  BindCodeList({ .Table = "JAZYKST", .CodeEdit = &eJazyk, .Picker = &cbJazyk });
  bHledej.OnClick = [this](TComponent*) { Search(); };
  // BindCodeList has put its own handler on this field, so this has to come after it and call it
  // first; otherwise the code and its picker would no longer follow each other. A changed kind of
  // study searches at once, whereas the other filter fields have no such handler here.
  eDruh.OnChange = [this, bound = eDruh.OnChange](TComponent* sender) {
    if (bound) bound(sender);
    Search();
  };
  ON(bProvest, Click);
  bEmail.OnClick = [this](TComponent*) {
    ShowEmailForm({ .List = &QWucha, .NameField = "UPRIJMENI", .MailField = "UMAIL" });
  };
  bEmaily.OnClick = [this](TComponent*) { ShowWebApplicationEmails(QWucha); };
  Search();
}

Where TFStorno::Selection() const {
  // A condition that is always true keeps the statement valid when no filter is filled in.
  Where where("1 = 1");
  // Blank fields add nothing. The text is trimmed and passed as a bound value, not written into
  // the SQL. Fields with "like" search by the beginning: 12 as the number finds 12, 120 and 1234.
  const auto add = [&](const QString& condition, const QString& typed) {
    if (!typed.trimmed().isEmpty()) AddCondition(where, { condition, { { "TYPED", typed.trimmed() } } });
  };
  add("UFAK = :TYPED", faculty_);
  add("URODC like :TYPED || '%'", eRC.Text());
  add("UVYJAZYK = :TYPED", eJazyk.Text());
  add("to_char(UIDENT) like :TYPED || '%'", eIdent.Text());
  add("UDRUH = :TYPED", eDruh.Text());
  add("UOBOR like :TYPED || '%'", eObor.Text().toUpper());
  add("UCZV like :TYPED || '%'", eCZV.Text().toUpper());
  if (const QString surname = ePrijmeni.Text().trimmed(); !surname.isEmpty())
    AddSearchCondition(where, { .Column = "UPRIJMENI", .Value = surname });
  // The ticked states widen the choice: open and cancelled together give "UPLATNA is null or
  // UPLATNA = 'S'".
  QStringList states;
  if (chbOtevrene.Checked()) states << "UPLATNA is null";
  if (chbZavrene.Checked()) states << "UPLATNA = 'A'";
  if (chbStornovane.Checked()) states << "UPLATNA = 'S'";
  AddCondition(where, states.join(" or "));
  return where;
}

void TFStorno::Search() {
  const Where where = Selection();
  QWucha.Close();
  // The address is chosen as a whole by UMESTOP. When it is filled, street, house number, postcode
  // and state come from the columns ending in P, even if one of them is empty, so two addresses
  // never mix. The max on CJ allows several matching rows in FISPODAT without failing the query.
  QWucha.SetSql(R"(
    select UIDENT, URODC, URMISTO, UPRIJMENI, UJMENO, UTELEFON, UMAIL, USKR, UFAK, UFST, UDRUH, UOBOR, UCZV, UPLATNA,
           UDUZAVRENO, nvl2(UMESTOP, UULICEP, UULICE) ULICE, nvl2(UMESTOP, UCPORIP, UCPORI) CPORI,
           nvl(UMESTOP, UMESTO) MESTO, nvl2(UMESTOP, UPSCP, UPSC) PSC,
           (select NAZEV from ZEM where KOD = nvl2(UMESTOP, USTATP, USTAT)) STAT,
           (select max(CJ) from FISPODAT d
             where d.UIDENT = w.UIDENT and d.SKR = USKR and d.FAKULTA = UFAK and d.ZDROJ = 'W') CJ
      from WUCHA w
     where )" + where.Sql() +
                    " order by UPRIJMENI, UJMENO, UIDENT",
                where.Values);
  // A failed reading shows CHYBA instead of a count and switches off the mail buttons, which need
  // a row.
  const bool read = OpenQuery(QWucha);
  LPocet.SetText("Počet: " + (read ? QString::number(QWucha.Count()) : "CHYBA"));
  SetEnabled({ bEmail, bEmaily }, read && !QWucha.Empty());
}

// By the row as it is stored now, which stays locked.
QString TFStorno::Refusal(Action action) {
  const QVariantMap key{ { "ID", QWucha["UIDENT"].Value() } };
  // The lock lasts as long as the transaction, so the caller must open one first and write within
  // it. A colleague then cannot change the state between this check and the update.
  const QString state = Value("select UPLATNA from WUCHA where UIDENT = :ID for update", key).toString();
  const QString advice = "se prosím obraťte na univerzitního správce Tevor.";
  // State F blocks all three actions.
  if (state == "F") return "Stav přihlášky \"náhradník\" nelze měnit.\r\nV případě omylu " + advice;
  // An application already taken over can still be closed, but neither cancelled nor reopened.
  if (action != Closing &&
      Value("select count(*) from PRIHLASKA where UWEBID = :ID", key, "Chyba při kontrole el. přihlášky").toInt() > 0)
    return "Operaci nelze provést. Přihláška byla převedena a je již evidována v Uchazeči.";
  // At the university a cancellation is final: S can be neither reopened nor closed here.
  // Elsewhere both are possible.
  if (action != Cancelling && state == "S" && AtUniversity())
    return "Se stornovanou přihláškou není možné dále nakládat.\r\nV případě stornování přihlášky omylem " + advice;
  return {};
}

void TFStorno::bProvestClick(TComponent*) {
  if (rgAkce.ItemIndex() < 0 || !QWucha.Active() || QWucha.Empty()) return;
  const auto action = Action(rgAkce.ItemIndex());
  const QString number = QWucha["UIDENT"].Text();
  // Picked by the action's number: item 1, Reopening, empties UPLATNA and also takes back the
  // applicant's flag UZRUSENO.
  const QStringList changes{ "UPLATNA = 'S'", "UPLATNA = null, UZRUSENO = 'N'", "UPLATNA = 'A'" };
  // Optional, so that it can be ended early: on a refusal the lock is released before the message
  // waits for the user.
  std::optional<DbTransaction> together(std::in_place);
  if (const QString refusal = Refusal(action); !refusal.isEmpty()) {
    together.reset();
    return void(ShowMsg(refusal));
  }
  Change("update WUCHA set " + changes[action] + " where UIDENT = :ID", { { "ID", number } },
         "Nepodařilo se provést požadovanou změnu");
  together->Commit();
  Search();
  // The changed application may no longer fit the filter. If only open ones are ticked, one just
  // cancelled drops out of the list and there is no row to return to.
  if (QWucha.Active()) QWucha.Locate({ "UIDENT" }, { number });
  gWucha.SetFocus();
}

void ShowWebApplicationCancellation(const QString& faculty, bool allowActions) {
  TFStorno(faculty, allowActions).ShowModal();
}

// Opened this way, the window is limited to the current faculty and allows the actions.
static const PictureIn picture('U', "FStorno", [](const QString&) { return new TFStorno(CurrentFaculty, true); });
