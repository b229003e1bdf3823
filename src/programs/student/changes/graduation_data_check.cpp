/*
 * Shows what will be printed about a graduate and records that the user has confirmed it. FillFrom
 * loads one study and fills the window in a fixed order: ShowStudy decides whether confirming is
 * possible, and ShowThesis may then withdraw it. The window follows the main window, whose change
 * of row leads through FollowGraduationDataCheck back to FillFrom. Confirming reloads the data,
 * compares it with what was on the screen, and then completes the diploma number and the
 * confirmation in one transaction.
 */
#include "programs/student/changes/graduation_data_check.h"

#include "common/feature_switches.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/agenda/beside_list.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/rules/diploma_number.h"
#include "domain/rules/study_codes.h"
#include "domain/theses/thesis_web_module.h"
#include "platform/desktop/open_file.h"
#include "platform/ui/pictures.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_tabs.h"
#include "shell/debug_window.h"
#include "shell/message_window.h"
#include "shell/rights.h"
#include "shell/window_list_window.h"

namespace {

struct TFKontrAbs : TVanteroForm {
  UI(TOraQuery, qZkous, qPublik)
  DataSource dsZkous{ &qZkous }, dsPublik{ &qPublik };
  UI(TLabel, tDatNar, stFak, stDruh, stFst, stObor, stJmenoAbs, txtRozen)
  UI(TLabel, stDJazyk, stDNazev, LDCNazev, stDCNazev, stDANazev, LInfoDipl, LInfoDipl2)
  UI(TLabel, LKontrola, LInfoAbs, LInfoStudium)
  UI(TCheckBox, chbCVysl)
  UI(TGroupBox, pDipl, pZkous, pPublik)
  UI(TDBGrid, gZkous, gPublik)
  UI(TSpeedButton, Bprior, Bnext)
  UI(TButton, bPotvrd, bZobrazStudPrace, btest01, BZmiz)

  TFKontrAbs();
  void FillFrom(int study);

 private:
  void ShowStudy(Dataset& study);
  void OpenLists(Dataset& study);
  bool ShowAccreditation();
  void ShowThesis(const QString& kind, bool required);
  void Step(TControl& button);
  QStringList ShownData();
  void bPotvrdClick(TComponent*);
  void bZobrazStudPraceClick(TComponent*);

  // The study on display, its thesis and the file of that thesis. Both thesis_ and file_ are 0
  // when there is nothing to open.
  int study_ = 0, thesis_ = 0, file_ = 0;
};

// The one window that follows the main window. It is created at first use and filled again later;
// until then it is null.
TFKontrAbs* shown = nullptr;

TFKontrAbs::TFKontrAbs() : TVanteroForm("FKontrAbs", "Kontrola údajů pro doklady o absolvování") {
  const Item header = Lines({
      { Label("Jméno pro dodatek"), stJmenoAbs, Label("Datum narození"), tDatNar },
      { Label("Rodné příjmení"), txtRozen },
      { Label("Fakulta"), stFak, Label("Druh studia"), stDruh },
      { Label("Obor"), stObor, Label("Forma studia"), stFst },
  });
  const Item titles = Lines({
      { Label("Jazyk práce"), stDJazyk },
      { Label("Název v jazyce práce"), Fill(stDNazev) },
      { LDCNazev("Název práce česky"), Fill(stDCNazev) },
      { Label("Název práce AJ"), Fill(stDANazev) },
  });
  Body({ header, chbCVysl("Absolvoval s vyznamenáním"),
         In(pDipl("Závěrečná práce"),
            { titles,
              LInfoDipl("Je zapotřebí zkontrolovat, zda název práce odpovídá skutečnému názvu práce v její elektronické podobě!"),
              LInfoDipl2("Pro tento SP není dle akreditace povinná závěrečná práce.") }),
         Fill(In(pZkous("Seznam splněných SZ"), { Fill(gZkous) })),
         Fill(In(pPublik("Publikace, které mají být uvedeny na dodatku (jen doktorandi)"), { Fill(gPublik) })),
         Row({ LKontrola, LInfoAbs("Student nemá stud. stav \"absolvoval\"."),
               LInfoStudium("Nejedná se o studium B, M, N, D, R."), Spring }),
         Buttons({ Bprior, Bnext, bZobrazStudPrace("Zobrazit stud. p&ráci"), btest01("odblokuj") },
                 { bPotvrd("&Potvrdit správnost"), BZmiz("&Zmiz") }) },
       780, 600);
  ClosesWithMainWindow = true;
  AsksAtEscape = false;
  // Enter must not confirm by accident.
  bPotvrd.SetDefault(false);
  chbCVysl.SetEnabled(false);
  btest01.SetVisible(IsDebugSession);
  // Names and titles may contain "&", which is to be shown as a character and not taken as the
  // mark of a shortcut.
  for (TLabel* text : { &stJmenoAbs, &txtRozen, &stObor, &stDJazyk, &stDNazev, &stDCNazev, &stDANazev })
    text->SetAccelerator(false);
  for (TLabel* title : { &stDNazev, &stDCNazev, &stDANazev }) title->SetWordWrap(true);
  stJmenoAbs.SetBold();
  for (TLabel* note : { &LInfoDipl, &LInfoDipl2, &LInfoAbs, &LInfoStudium }) note->SetInk(clRed);
  Bprior.SetSymbol(Symbol::Up);
  Bprior.SetHint("Předchozí student (Ctrl+Nahoru)");
  Bnext.SetSymbol(Symbol::Down);
  Bnext.SetHint("Další student (Ctrl+Dolů)");

  gZkous.AddColumn("AKRSEM", "Rok-sem.", 64);
  gZkous.AddColumn("ZROC", "Ročník", 46);
  gZkous.AddColumn("POVINN", "Kód", 80);
  gZkous.AddColumn("PNAZEV", "Název předmětu", 260);
  gZkous.AddColumn("TYP", "Typ", 100);
  gZkous.AddColumn("ZVYSL", "Výsledek", 56);
  gZkous.AddColumn("ZDATUM", "Datum", 80);
  gZkous.SetDataSource(&dsZkous);
  gPublik.AddColumn("TYP", "Typ", 120);
  gPublik.AddColumn("PUROKV", "Rok", 44);
  gPublik.AddColumn("PUNAZEVCAST", "Název", 320);
  gPublik.AddColumn("PUIDOBD", "ID OBD", 70);
  gPublik.AddColumn("PUPOR", "Pořadí", 50);
  gPublik.AddColumn("PUVYZNAMNEPORADI", "Významné", 64);
  gPublik.SetDataSource(&dsPublik);
  qZkous.ReadOnly = qPublik.ReadOnly = true;

  ON(bPotvrd, Click);
  ON(bZobrazStudPrace, Click);
  Bprior.OnClick = [this](TComponent*) { Step(FStudent->Bprior); };
  Bnext.OnClick = [this](TComponent*) { Step(FStudent->Bnext); };
  // Lasts until the next FillFrom, which decides about the button anew.
  btest01.OnClick = [this](TComponent*) {
    bPotvrd.SetVisible(true);
    bPotvrd.SetEnabled(true);
  };
  KeepCommandsOnList(*this);
  OnKeyDown = [this](TComponent*, KeyStroke& key) {
    if (key.Code == keyF9 && key.Plain()) TFOkna::Ukaz(this);
    // Ctrl+Up and Ctrl+Down move between students even from a grid. The key code is set to zero as
    // it is read, so that the grid does not move its row as well; the old value chooses the
    // button.
    if (!key.Ctrl || (key.Code != keyUp && key.Code != keyDown)) return;
    (std::exchange(key.Code, 0) == keyUp ? Bprior : Bnext).Click();
  };
}

void TFKontrAbs::Step(TControl& button) {
  // The move is made by the button of the main window, and this window is refilled through the row
  // event. While the main window is editing, nothing moves.
  if (!FStudent->Editing()) button.Click();
  BringToFront();
}

void TFKontrAbs::ShowStudy(Dataset& study) {
  const bool surnameRequired = study["SDIPLRODNEPRIJ"].AsFlag();
  const bool surnameMissing = study["SROZEN"].IsNull();
  // A missing surname is marked red just when the documents require it. If it is missing but not
  // required, the text says both things in the normal colour.
  txtRozen.SetText((surnameMissing ? "Není vyplněno" : study["SROZEN"].Text()) +
                   (!surnameRequired ? "   (Není požadováno uvedení na dokladech.)"
                    : surnameMissing ? "   (Je požadováno uvedení na dokladech, NUTNO DOPLNIT!)"
                                     : "   (Je požadováno uvedení na dokladech.)"));
  txtRozen.SetInk(surnameRequired && surnameMissing ? clRed : clWindowText);
  tDatNar.SetText(study["SDATNAR"].Text());
  stFak.SetText(GetCodeName("FAK", study["SFAK"].Text()));
  stDruh.SetText(GetCodeName("DRUH", study["SDRUH"].Text()));
  stFst.SetText(GetCodeName("FST", study["SFST"].Text()));
  stObor.SetText(GetCodeName("OBOR", study["SOBOR"].Text()));
  chbCVysl.SetChecked(study["SCVYSL"].Text() == "1");

  const bool degree = IsDegreeOrRigorous(study["SDRUH"].Text());
  const bool graduated = degree && study["SSTAV"].Text() == "A";
  // Confirming needs the right, a degree or rigorous study in state A, and a day of that state not
  // earlier than ParAbsDOdPovtrzovat. A graduate of that very day can be confirmed.
  bPotvrd.SetVisible(CurrentRights.akKontrolaDiplom && graduated && study["SDSTAV"].AsDate() >= ParAbsDOdPovtrzovat);
  bPotvrd.SetEnabled(bPotvrd.Visible());
  LInfoStudium.SetVisible(!degree);
  LInfoAbs.SetVisible(degree && !graduated);
  // The visibility of this label also serves as a flag: bPotvrdClick asks before sending again
  // when it is shown.
  LKontrola.SetVisible(graduated && !study["SDKONTRTISKDIPL"].IsNull());
  LKontrola.SetText("Kontrolu provedl: " + study["SKDOKONTRTISKDIPL"].Text() +
                    "    Kontrola provedena dne: " + study["SDKONTRTISKDIPL"].Text());
}

void TFKontrAbs::OpenLists(Dataset& study) {
  qZkous.Close();
  // A subject can have several records with different validity, so the year of the exam has to lie
  // between VPLATIOD and VPLATIDO. The query uses study_, which FillFrom sets beforehand.
  qZkous.SetSql(R"(
    select ZSKR || '-' || ZSEM AKRSEM, ZROC, POVINN, PNAZEV, (select NAZEV from ZTYP t where t.KOD = k.ZTYP) TYP,
           ZVYSL, ZDATUM
      from ZKOUS k, POVINN p
     where ZPOVINN = POVINN and ZSKR between VPLATIOD and VPLATIDO and k.ZTYP in ('1', 'P', 'R', 'D', 'I')
       and ZSPLCELK = 'S' and ZIDENT = :STUDY
     order by ZSKR, ZSEM, POVINN)",
                { { "STUDY", study_ } });
  ExecQuery(qZkous, { .Caption = "Chyba (splněné SZ)" });

  qPublik.Close();
  pPublik.SetVisible(study["SDRUH"].Text() == "D");
  // For other kinds the query stays closed, and ShownData passes over it.
  if (!pPublik.Visible()) return;
  qPublik.SetSql(R"(
    select (select NAZEV from PUTYP t where t.KOD = p.PUTYP) TYP, PUROKV, PUNAZEVCAST, PUIDOBD, PUPOR, PUVYZNAMNEPORADI
      from PUBLIKACE p
     where PUSIDENT = :STUDY and PUTISK = 'T'
     order by PUPOR, PUID)",
                 { { "STUDY", study_ } });
  ExecQuery(qPublik, { .Caption = "Chyba (publikace)" });
}

// Returns whether the accreditation asks for a final thesis.
bool TFKontrAbs::ShowAccreditation() {
  Query accreditation;
  // DEN is the day on which the accreditation must be valid: SDSTAV for a programme code of five
  // characters, otherwise SDNOVAAKR or, without it, SDSTUPR. A missing limit is replaced by DEN
  // itself and so excludes nothing. Since "and" binds tighter than "or", kind R skips the
  // comparison of form and length. For the others DELKA is divided by five, so 30 matches a
  // DELKASEM of 6.
  accreditation.SetSql(R"(
    select fun_format_osoba(SARCTITUL, SARCJMENO, SARCPRIJMENI, SARCTITULZA) JMENO, a.KVAPRAC
      from (select s.*, decode(length(SSTUPR), 5, SDSTAV, nvl(SDNOVAAKR, SDSTUPR)) DEN
              from STUDIUM s where SIDENT = :STUDY) s, FDOPARAM f, AKRFDOPARAM a
     where f.FID = SFID and a.STUPR = SSTUPR and a.KOD_FAK = SFAK and a.OBOR1 = SNOBOR1
       and nvl(a.OBOR2, 'null') = nvl(SNOBOR2, 'null') and a.JAZYK = SVYJAZYK
       and a.DRUH = decode(SDRUH, 'R', f.RIGODRUHS, SDRUH)
       and (SDRUH = 'R' or a.FORMA = SFST and a.DELKASEM = to_number(f.DELKA) / 5)
       and DEN between nvl(a.OD_KDY_AKRED, DEN) and nvl(a.DO_KDY_AKRED, DEN)
       and DEN between nvl(a.PLATIOD, DEN) and nvl(a.PLATIDO, DEN)
     order by f.FST, a.AFID)",
                       { { "STUDY", study_ } });
  const bool read = ExecQuery(accreditation, { .Caption = "Chyba (MUS 1)" });
  stJmenoAbs.SetText(read ? accreditation["JMENO"].Text() : QString());
  // The thesis counts as required unless a record was read that says "N". When no record is found,
  // the titles are therefore still demanded.
  return !read || accreditation["KVAPRAC"].Text() != "N";
}

void TFKontrAbs::ShowThesis(const QString& kind, bool required) {
  // Translates the kind of study into the type of thesis in DIPL. M and N share one type, and the
  // letter D means different things on the two sides.
  static const QMap<QString, QString> thesisKinds{
    { "B", "B" }, { "D", "I" }, { "M", "D" }, { "N", "D" }, { "R", "G" }
  };
  Query thesis;
  // Kind R accepts two values of DOBHAJOBA. For the others the parameter repeats 'O', so one
  // statement serves both cases.
  thesis.SetSql(R"(
    select DID, DJAZYK, DNAZEV, DANAZEV, DCNAZEV from DIPL
     where DIDENT = :STUDY and DTYP = :TYP and DOBHAJOBA in ('O', :RECOGNISED))",
                { { "STUDY", study_ }, { "TYP", thesisKinds.value(kind) }, { "RECOGNISED", kind == "R" ? "U" : "O" } });
  // Exactly one thesis is accepted. With none or with two the titles stay empty, and a required
  // thesis then blocks confirming.
  const bool one = ExecQuery(thesis, { .Caption = "Chyba (DIPL 1.)" }) && thesis.Count() == 1;
  const auto text = [&](const char* column) { return one ? thesis[column].Text().trimmed() : QString(); };
  const bool foreign = one && text("DJAZYK") != "CZE";
  stDJazyk.SetText(GetCodeName("JAZYKST", text("DJAZYK")));
  stDNazev.SetText(text("DNAZEV"));
  stDCNazev.SetText(text("DCNAZEV"));
  stDANazev.SetText(text("DANAZEV"));
  SetVisible({ LDCNazev, stDCNazev }, foreign);
  LInfoDipl.SetVisible(one && required);
  LInfoDipl2.SetVisible(!required && thesisKinds.contains(kind));
  // A thesis in ENG needs all three titles, one in CZE only DNAZEV and DANAZEV. The button is just
  // disabled here and never enabled, so the decision made in ShowStudy stands.
  if (required && (text("DNAZEV").isEmpty() || text("DANAZEV").isEmpty() || (foreign && text("DCNAZEV").isEmpty())))
    bPotvrd.SetEnabled(false);

  thesis_ = text("DID").toInt();
  file_ = 0;
  // When this query fails, file_ stays 0 and just the button for the thesis is disabled; the rest
  // of the window remains usable. The order puts 'DTX' before 'TX'.
  Attempt([&] {
    file_ = Value("select FID from DIPL2DOC where DID = :ID and FTYP in ('DTX', 'TX') order by FTYP, FID",
                  { { "ID", thesis_ } }, "Chyba (DIPL 2.)")
                .toInt();
  });
  bZobrazStudPrace.SetEnabled(file_ != 0);
}

void TFKontrAbs::FillFrom(int study) {
  bPotvrd.SetEnabled(false);  // until it is known whom it would confirm
  QueryRows row = Rows("select * from STUD where SIDENT = :ID", { { "ID", study } });
  // Set after the read, so that a failed query leaves the old key together with a disabled button.
  // The lists and the thesis below are looked up by this key.
  study_ = study;
  ShowStudy(row);
  OpenLists(row);
  ShowThesis(row["SDRUH"].Text(), ShowAccreditation());
}

// Flattens everything on display into one list of texts, so that two states can be compared at
// once. An added, removed or reordered row makes the lists differ, just as a changed title does.
QStringList TFKontrAbs::ShownData() {
  QStringList texts{ chbCVysl.Checked() ? "A" : "N" };
  for (TOraQuery* list : { &qZkous, &qPublik }) {
    for (int row = 0; list->Active() && row < list->Count(); ++row) {
      const Dataset::RowScope scope(*list, row);
      for (const Field* field : list->Fields()) texts << field->Text();
    }
  }
  for (const TLabel* data : { &stJmenoAbs, &tDatNar, &txtRozen, &stFak, &stDruh, &stFst, &stObor, &stDJazyk, &stDNazev,
                              &stDCNazev, &stDANazev })
    texts << data->Text();
  return texts;
}

void TFKontrAbs::bPotvrdClick(TComponent*) {
  if (FStudent->Editing()) throw Error("Nejprve dokončete opravu v hlavním okně.");
  // The user confirms what she has read, and a colleague may have changed it since.
  const QStringList checked = ShownData();
  FillFrom(study_);
  if (ShownData() != checked) throw Error("Údaje absolventa se mezitím změnily. Zkontrolujte je prosím znovu.");
  if (LKontrola.Visible() &&
      !AskYesNo("Toto studium již bylo dříve odesláno k elektronickému zpracování.\r\nPřejete si data odeslat znovu?"))
    return;
  {
    DbTransaction together;
    // The row stays locked until the transaction ends, so two users confirming at once cannot both
    // find the diploma number empty.
    QueryRows study = Rows("select * from STUDIUM where SIDENT = :ID for update", { { "ID", study_ } });
    if (study["SDIPL"].IsNull()) {
      const QString number = FillDiplomaNumber(study);
      // A text that is not a number converts to 0, so length decides about it: "AB123" has five
      // characters and passes, "12" passes as a positive number, while "0" and "-1" are refused.
      if (number.toInt() <= 0 && number.size() <= 4) throw Error("Nelze potvrdit, chyba při generování čísla diplomu");
    }
    Query block;
    block.SetSql("BEGIN fce_nastav_tisk_dipl(:P_SIDENT, :P_LOGIN, :P_OUT); END;");
    block.Params = { { "P_SIDENT", study_ },
                     { "P_LOGIN", CurrentLogin },
                     { "P_OUT", {}, ParamDirection::Out, DataType::Number } };
    RunQuery(block, "Chyba (potvrzení)");
    // A negative answer is a refusal. It is thrown before the commit, so a number filled in above
    // is not committed either.
    if (const int answer = block.Params["P_OUT"].Value.toInt(); answer < 0)
      throw Error(QString("Chyba (potvrzení)\r\nDatabáze potvrzení odmítla (%1).").arg(answer));
    together.Commit();
  }
  // Refreshing the list can move the main window to another study and refill this one, which
  // changes study_.
  const int confirmed = study_;
  FStudent->QStud1.Close();
  FStudent->RefreshList(QString::number(confirmed));
  FollowGraduationDataCheck();
  // The refill may have enabled the button again. It is disabled for the study just confirmed, but
  // not for another one that has taken its place.
  if (study_ == confirmed) bPotvrd.SetEnabled(false);
}

void TFKontrAbs::bZobrazStudPraceClick(TComponent*) {
  const QString name = Value("select FNAZEV from DIPL2DOC where DID = :DID and FID = :FID",
                             { { "DID", thesis_ }, { "FID", file_ } }, "Chyba při přípravě souboru")
                           .toString();
  const QString path = DownloadThesisFile({ .Name = name, .Thesis = thesis_, .File = file_, .AskWhere = false });
  if (path.isEmpty()) throw Error("Soubor se nepodařilo připravit");
  OpenDocument(path);
}

}  // namespace

void FillGraduationDataCheck() {
  if (!shown) shown = new TFKontrAbs;
  // Filled before it is shown, so the data of the previous study does not appear first.
  shown->FillFrom(FStudent->CurrentKey().toInt());
  shown->Show();
}

void FollowGraduationDataCheck() {
  // A hidden window is not refilled at each move in the list; FillGraduationDataCheck does it when
  // the window is opened again.
  if (shown && shown->Visible() && FStudent) shown->FillFrom(FStudent->CurrentKey().toInt());
}

static const StudentCommands commands([](TFStudent& f) {
  f.bKontrAbs.OnClick = f.mKontrAbs.OnClick = [&f](TComponent*) {
    // The menu item and the debug window share this handler, so the state of the button decides
    // for them too.
    if (f.bKontrAbs.Enabled()) FillGraduationDataCheck();
  };
  if (TFLadeni* debugging = DebugWindow()) debugging->b1.OnClick = f.bKontrAbs.OnClick;
});

// Step relies on this: it clicks in the main window and leaves the refill to the row event.
static const StudyFollower follower([](StudyEvent event) {
  if (event == StudyEvent::Row) FollowGraduationDataCheck();
});

// The key of the picture is that of a study.
static const Picture picture("FKontrAbs", [](const QString& key) {
  // This window is not stored in shown, so it does not follow the main window. Without a key it
  // takes the highest SIDENT in state A.
  auto* window = new TFKontrAbs;
  window->FillFrom(key.isEmpty() ? Value("select max(SIDENT) from STUDIUM where SSTAV = 'A'").toInt() : key.toInt());
  return window;
});
