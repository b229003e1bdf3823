/*
 * Runs the modal window for one row of SPREZKUMY: a request of a student, whose IDENT is the
 * study, or the appeal of an applicant, with IDENT -1 and the application in UIDENT. OpenSPrezkumy
 * and OpenUPrezkumy pass an Opening, whose Application decides throughout which of the two kinds
 * is laid out, filled in and checked. The RecordEditor owns the cycle of adding, editing and
 * saving and calls back into the window: FillNew for a new row, Check and Store for a save, Saved
 * after it, UpdateButtons when the mode changes. UpdateButtons also notes the state before an
 * edit, against which Check and Saved later compare.
 */
#include "domain/requests/review_request_editor.h"

#include "common/feature_switches.h"
#include "common/forms/form_entries.h"
#include "common/program_kind.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/attachments/attachments.h"
#include "domain/documents/delivery/document_state.h"
#include "domain/requests/appealed_decision.h"
#include "domain/requests/review_request_pages.h"
#include "domain/requests/review_request_rules.h"
#include "domain/validation/date_year_checks.h"
#include "domain/validation/value_checks.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "platform/ui/pictures.h"
#include "shell/base_window.h"
#include "shell/faculty_parameters.h"
#include "shell/icon_message_windows.h"
#include "shell/record_editor.h"
#include "shell/rights.h"

namespace {

// Application alone tells the two kinds apart, so the opening of a student's request must leave it
// 0. With Id 0 the query finds no row, and the window begins a new one if MayAdd() agrees.
struct Opening {
  int Id = 0;
  int Study = 0, Application = 0;  // one of the two
  bool MayCreate = true, MayEdit = true, MayChangeState = true;
  QString Year = {}, Reference = {};
  QDate Received = {};  // null = today
};

struct TFESPrezkumy : TVanteroForm {
  UI(TOraQuery, QSPrez, QDokumenty)
  UI(TLabel, LOsoba)
  UI(TPanel, pEdit)
  UI(TDBEdit, EditTYP, EditSKR, EditSEM, EditOBDRZENO, EditCJFAK, EditCJREK, EditSTAV, EditDSTAV, EditVYSLEDEKF,
     EditVYSLEDEKR, EditDVYRIZENI, EditDNABYTI, EditDATA)
  UI(TComboBox, cbTyp, cbStav, cbVysledekF, cbVysledekR)
  UI(TDBLookupComboBox, cbPuvDoc)
  UI(TCheckBox, chbAktualni)
  UI(TPageControl, pcDetail)
  UI(TTabSheet, tsOduvodneni, tsPoznamky)
  UI(TDBMemo, MemoODUVODNENI, MemoPOZNAMKAF, MemoPOZNAMKAR)
  UI(TButton, bNova, bOprava, btnSmazat, bSoubor, bPrilohy, bPrijmout, bOK, bNavrat, bZmiz)

  int SavedState = -1;

  explicit TFESPrezkumy(const Opening& opening);
  // The 0 of an empty record is also what OpenSPrezkumy returns for "none", for example after a
  // deletion.
  int ShownId() { return QSPrez.Empty() ? 0 : QSPrez["ID"].AsInt(); }

 private:
  bool OfApplicant() const { return opening_.Application != 0; }
  // An appeal has no steps, whatever the switch says. For a request this decides the state in
  // which it starts, the button for accepting it and the tab of steps.
  bool HasSteps() const { return !OfApplicant() && IsFeatureOn(Feature::RequestSteps); }
  bool MayAdd() const;
  void LayOut();
  void ReadPerson();
  void OpenRequestQuery(int id);
  void FillNew();
  void UpdateButtons(bool editing);
  void LockForeignFields();
  bool ValidateRequest();
  bool Check();
  void RequireOnlyOne();
  void Store(QStringList& notes);
  void Saved();
  void Accept();
  void Delete();

  const Opening opening_;
  // In an installation of several faculties exactly one of the two flags is true. With a single
  // faculty this one is true in any case, and rectorate_ may be true beside it, so that one user
  // may then write both parts.
  const bool faculty_ = !IsMultiFaculty || !WorksForWholeInstallation();
  const bool rectorate_ = WorksForWholeInstallation();
  int person_ = 0;
  QString surname_, name_;
  // The state when editing began, empty for a new row. UpdateButtons sets it only on entering the
  // edit mode, so it outlives the save and Saved() can still read it.
  QString stateBefore_;
  DataSource documents_{ &QDokumenty };
  RequestLists lists_;
  std::optional<RequestReasons> reasons_;
  // Declared after the controls, the query and the other members because its initializer binds to
  // them, and members are constructed in the order of declaration. The callbacks capture this, so
  // the window must not be copied or moved.
  RecordEditor editor_{ { .Rows = QSPrez,
                          .Key = "ID",
                          .Ok = bOK,
                          .Cancel = bNavrat,
                          .New = &bNova,
                          .Edit = &bOprava,
                          .Fields = &pEdit,
                          .MayChange = [this] { return !OfApplicant() || QSPrez["STAV"].Text() != "6"; },
                          .Added = [this] { FillNew(); },
                          .Save = { .Check = [this] { return Check(); },
                                    .Store = [this](QStringList& notes) { Store(notes); },
                                    .Afterwards = [this] { Saved(); },
                                    .Failure = "Chyba při ukládání žádosti:" },
                          .Reopen = [this](const QString& id) { OpenRequestQuery(id.toInt()); },
                          .ModeChanged = [this](bool editing) { UpdateButtons(editing); } } };
};

TFESPrezkumy::TFESPrezkumy(const Opening& opening)
    : TVanteroForm("FESPrezkumy", opening.Application ? "Odvolání" : "Studentské žádosti"), opening_(opening) {
  // Must precede LayOut(), which takes the page of reasons from it. For a student's request it
  // stays empty, and the later code tests for that.
  if (OfApplicant()) reasons_.emplace(opening.Application);
  LayOut();
  ReadPerson();
  QSPrez.GuardedColumns = { "STAV", "VYSLEDEKF", "VYSLEDEKR" };
  QSPrez.SetSql("select * from SPREZKUMY where ID = :ID", { { "ID", opening.Id } });
  RunQuery(QSPrez, "Nepovedlo se načíst žádost");
  // An empty result is expected only for Id 0. Without this check OnShow would take a deleted
  // request for a new one and begin to enter it.
  if (opening.Id && QSPrez.Empty()) throw Error("Žádost mezitím smazal jiný uživatel.");
  cbPuvDoc.DataField = "IDPUVDOC";
  cbPuvDoc.SetList(&documents_, "ID", "POPIS");
  BindFields(*this, editor_.Source);  // the list boxes follow their record
  // An appeal gets no picker of types, as its row is always stored with the type "-".
  if (!OfApplicant()) BindCodeList({ .Table = "PRTYP", .CodeEdit = &EditTYP, .Picker = &cbTyp, .Required = true });
  if (!opening.Reference.isEmpty()) {  // from the filing office come the very types that nobody else may pick
    cbTyp.OnExit = [this](TComponent*) {
      const QString type = cbTyp.ItemIndex() < 0 ? QString() : GetComboCode("PRTYP", cbTyp);
      // Writes only a code that differs, and only during editing, so that merely passing through
      // the box leaves the record unchanged.
      if (QSPrez.Editing() && !type.isEmpty() && type != QSPrez["TYP"].Text()) QSPrez["TYP"].Set(type);
    };
  }
  BindCodeList({ .Table = "PRSTAV", .CodeEdit = &EditSTAV, .Picker = &cbStav, .Required = true });
  BindCodeList({ .Table = "PRVYSL", .CodeEdit = &EditVYSLEDEKF, .Picker = &cbVysledekF });
  BindCodeList({ .Table = "PRVYSL", .CodeEdit = &EditVYSLEDEKR, .Picker = &cbVysledekR });

  btnSmazat.OnClick = [this](TComponent*) { Delete(); };
  bPrijmout.OnClick = [this](TComponent*) { Accept(); };
  bSoubor.OnClick = [this](TComponent*) { SaveRequestFile(QSPrez, surname_); };
  bPrilohy.OnClick = [this](TComponent*) {
    ShowAttachments({ .OwnerKind = kAttachmentOfReview, .Owner = ShownId(), .Year = QSPrez["SKR"].Text() });
  };
  editor_.Start(opening.MayEdit);
  // Without a row the window goes straight to the entry of a new one. If MayAdd() refuses, it
  // stays empty and only shows the person.
  OnShow = [this] {
    if (QSPrez.Empty() && MayAdd()) editor_.Add();
  };
}

// Both kinds share the four middle lines. A request gets a line of type and term above them and
// one of its data below, an appeal gets the page of reasons as the first tab instead.
void TFESPrezkumy::LayOut() {
  std::vector<Items> lines{
    { Label("Obdrženo"), EditOBDRZENO, Label("Vyřízeno"), EditDVYRIZENI,
      Row({ Label("nabytí právní moci"), EditDNABYTI }) },
    { Label("Stav"), Coded(EditSTAV, cbStav), Label("Datum stavu"), EditDSTAV, chbAktualni("aktuální datum a čas") },
    { Label("Č.j. fakulta"), EditCJFAK, Label("Výsledek fakulty"), Coded(EditVYSLEDEKF, cbVysledekF) },
    { Label("Č.j. rektorát"), EditCJREK, Label("Výsledek rektorátu"), Coded(EditVYSLEDEKR, cbVysledekR) },
  };
  Items pages{ In(tsOduvodneni("Odůvodnění"), { Fill(MemoODUVODNENI) }),
                               In(tsPoznamky("Poznámky"),
       { Label("Poznámka fakulty"), Fill(MemoPOZNAMKAF), Label("Poznámka rektorátu"), Fill(MemoPOZNAMKAR) }) };
  if (OfApplicant()) {
    pages.insert(pages.begin(), reasons_->Page());
    ::SetVisible({ EditTYP, cbTyp, EditSKR, EditSEM, EditDATA, cbPuvDoc }, false);
  } else {
    lines.insert(lines.begin(), { Label("Typ žádosti"), Coded(EditTYP, cbTyp), Label("Akad. rok"), EditSKR,
                                  Row({ Label("semestr"), EditSEM }) });
    lines.push_back({ Label("Údaje žádosti"), EditDATA, Label("K písemnosti"), cbPuvDoc });
  }
  // All the pages of lists are added here for both kinds; RequestLists::Show later hides the tabs
  // that do not suit the record.
  for (const Item& page : lists_.Pages()) pages.push_back(page);
  Body({ LOsoba, Fill(In(pEdit, { Lines(lines), Fill(In(pcDetail, pages)) })),
         Flow({ bSoubor("Zobrazit sou&bor"), bPrilohy("Pří&lohy..."), bPrijmout("Při&jmout žádost") }),
         Buttons({ bNova("No&vá"), bOprava("O&prava"), btnSmazat("&Smazat") },
                 { bOK("&OK"), bNavrat("&Návrat"), bZmiz("&Zmiz") }) },
       900, 540);
  AsksAtEscape = false;  // the editor asks
  LOsoba.SetBold();
  LOsoba.SetAccelerator(false);
  for (TDBEdit* date : { &EditOBDRZENO, &EditDVYRIZENI, &EditDNABYTI }) date->SetWidth(86);
  EditDSTAV.SetWidth(140);
  for (TDBEdit* number : { &EditSKR, &EditSEM }) number->SetWidth(44);
  EditDATA.SetHint("Požadovaná forma studia, parametry oboru nebo kódy předmětů, podle typu žádosti");
  MemoODUVODNENI.SetFieldLabel("Odůvodnění");
  chbAktualni.SetChecked(true);
  chbAktualni.SetHint("Při změně stavu se jeho datum nastaví na okamžik uložení");
}

// Finds the person through the application or the study. person_ serves the history and the
// receipt mail, surname_ the saved file, name_ the heading and the deletion.
void TFESPrezkumy::ReadPerson() {
  QueryRows person =
      Rows(OfApplicant()
               ? "select OIDENT, OPRIJMENI, OJMENO from OSOBA join PRIHLASKA on UOIDENT = OIDENT where UIDENT = :ID"
               : "select OIDENT, OPRIJMENI, OJMENO from OSOBA join STUDIUM on SOIDENT = OIDENT where SIDENT = :ID",
           { { "ID", OfApplicant() ? opening_.Application : opening_.Study } });
  person_ = person["OIDENT"].AsInt();
  surname_ = person["OPRIJMENI"].Text();
  name_ = surname_ + " " + person["OJMENO"].Text();
  // The row from DUAL has PORADI 0 and so comes first: it is the blank choice of "no document".
  // The dispatches follow with the highest ID on top. For an appeal the study is 0 and the picker
  // is hidden.
  QDokumenty.SetSql(QString(R"(
    select d.ID, trim(d.CJ || ' ' || nvl(t.NAZEV, d.TYPSOUBORU)) POPIS, 1 PORADI
      from DORUCOVANI d left join TPISEMNOSTI t on t.KOD = d.TYPSOUBORU
     where d.SIDENT = :STUDY and %1 is not null and %2
    union all select null, null, 0 from DUAL
     order by 3, 1 desc)")
                        .arg(DayOfLeaving("d"), IsFirstDispatch("d")),
                    { { "STUDY", opening_.Study } });
  RunQuery(QDokumenty, "Nepovedlo se načíst písemnosti");
}

bool TFESPrezkumy::MayAdd() const {
  // An appeal that is already stored rules out another one. The row being inserted does not count,
  // or the window would take the new appeal itself for the first one.
  const bool second = OfApplicant() && !QSPrez.Empty() && QSPrez.State() != DatasetState::Insert;
  return opening_.MayCreate && opening_.MayEdit && faculty_ && CurrentRights.akSPrezkumy == 1 && !second;
}

// Reruns the query of the constructor with another id. The editor calls it to reopen a record, and
// Delete() to show what is left; an id that no longer exists gives an empty window, not an error.
void TFESPrezkumy::OpenRequestQuery(int id) {
  QSPrez.Close();
  QSPrez.Bind({ { "ID", id } });
  RunQuery(QSPrez, "Nepovedlo se načíst žádost");
  UpdateButtons(false);
}

void TFESPrezkumy::FillNew() {
  const QDateTime now = GetServerDateTime();
  // The -1 marks an appeal; RequireOnlyOne() counts by it together with UIDENT.
  QSPrez["IDENT"].Set(OfApplicant() ? -1 : opening_.Study);
  // Both results start with a letter that is none of M, N and V, by which AnswersAppeal()
  // recognizes answers.
  QSPrez["VYSLEDEKF"].Set("X");
  QSPrez["VYSLEDEKR"].Set("X");
  QSPrez["DSTAV"].Set(now);
  QSPrez["OBDRZENO"].Set(opening_.Received.isValid() ? opening_.Received : now.date());
  QSPrez["CJFAK"].Set(opening_.Reference);
  // With steps a new request waits until somebody accepts it by the button; without them it counts
  // as received at once.
  QSPrez["STAV"].Set(HasSteps() ? kRequestWaiting : kRequestReceived);
  // The term below concerns only requests of students, so an appeal is complete here.
  if (OfApplicant()) return QSPrez["UIDENT"].Set(opening_.Application);

  // The faculty's own term goes before that of the whole school, and within each the one that
  // began last. The trunc matters on the first day: with OD 15 September 8:00 and TODAY 15
  // September 0:00, the plain comparison would miss the term.
  QueryRows term = Rows(R"(
    select SKR, SEM from HAR
     where ENUM = 'AKADSEM' and FAK in (:FACULTY, :SCHOOL) and :TODAY between trunc(OD) and DDO
     order by decode(FAK, :FACULTY, 0, 1), OD desc)",
                        { { "FACULTY", CurrentFaculty }, { "SCHOOL", InstallationCode }, { "TODAY", now.date() } });
  const QString year = opening_.Year.isEmpty() ? QString::number(GetFacultyParams().pmAktSkr) : opening_.Year;
  // A running term wins even over the year that the caller gave. That year, or else the one from
  // the faculty parameters, serves only when HAR has no row for today.
  QSPrez["SKR"].Set(term.Empty() ? year : term["SKR"].Text());
  QSPrez["SEM"].Set(term["SEM"].Text());
}

// The faculty and the rectorate each write their own part of a request.
void TFESPrezkumy::LockForeignFields() {
  const bool isNew = QSPrez.State() == DatasetState::Insert;
  const auto lock = [](std::initializer_list<TDBEdit*> edits, TComboBox& combo) {
    for (TDBEdit* edit : edits) {
      edit->SetReadOnly(true);
      edit->SetGround(clWindow);
    }
    combo.SetEnabled(false);
    combo.SetGround(clWindow);
  };
  if (!faculty_) lock({ &EditCJFAK, &EditOBDRZENO, &EditVYSLEDEKF }, cbVysledekF);
  // A result of the rectorate cannot be entered together with a new request, not even by the
  // rectorate; it needs a later edit of the stored row.
  if (!rectorate_ || isNew) lock({ &EditCJREK, &EditVYSLEDEKR }, cbVysledekR);
  // The type is chosen once, at the entry. Other code, such as the list of subjects and the
  // question about a cancelled appeal, branches on it.
  if (!isNew) lock({ &EditTYP }, cbTyp);
  // The notes are switched in both directions, each by the flag of its own side.
  for (const auto& [memo, own] : { std::pair(&MemoPOZNAMKAF, faculty_), std::pair(&MemoPOZNAMKAR, rectorate_) }) {
    memo->SetReadOnly(!own);
    if (!own) memo->SetGround(clWindow);
  }
  (isNew && !OfApplicant() ? EditTYP : EditSTAV).SetFocus();
}

// Brings the whole window in line with the record. It runs on each change of mode and after each
// reopening, so whatever depends on the state or type of the record belongs here.
void TFESPrezkumy::UpdateButtons(bool editing) {
  // A row being inserted is not empty, but has no stored request behind it yet. Its id is
  // therefore taken as 0, and the steps and the history are asked for with that.
  const bool stored = !QSPrez.Empty() && QSPrez.State() != DatasetState::Insert;
  const int id = stored ? ShownId() : 0;
  LOsoba.SetText(name_ + (stored ? " - žádost č. " + QString::number(id) : editing ? " - nová žádost" : ""));
  bNova.SetVisible(MayAdd());
  bOprava.SetVisible(opening_.MayEdit && opening_.MayChangeState);
  btnSmazat.SetVisible(!OfApplicant() && opening_.MayEdit);
  bPrilohy.SetVisible(!OfApplicant() && opening_.MayEdit);
  bPrijmout.SetVisible(HasSteps() && opening_.MayEdit && stored && QSPrez["STAV"].Text() == kRequestWaiting);
  bSoubor.SetVisible(stored);
  chbAktualni.SetEnabled(editing);
  if (editing) {
    // Has to be taken before the user can change the state: Check() dates a change of state by it,
    // and Saved() decides about the receipt mail.
    stateBefore_ = stored ? QSPrez["STAV"].Text() : QString();
    LockForeignFields();
  } else {
    btnSmazat.SetEnabled(stored && MayDeleteRequest(QSPrez["STAV"].Text()));
    bPrilohy.SetEnabled(stored);
    bSoubor.SetEnabled(bool(FindRequestFile(QSPrez)));
  }
  if (reasons_) {
    // Reading the reasons again on each change of mode drops ticks and notes that were not saved,
    // and gives RequestReasons::Store() a fresh basis for noticing changes by colleagues.
    reasons_->Load();
    reasons_->SetEditing(editing && faculty_);
  }
  lists_.Show({ .Request = id,
                .Person = person_,
                .Steps = HasSteps(),
                .Subjects = IsFeatureOn(Feature::CoursesFromRequests) && stored && QSPrez["TYP"].Text() == "I" });
}

// Stops at the first check that refuses, so the user meets one message at a time. The order
// matters: the comparisons of days at the end rely on dates that have already passed their own
// checks.
bool TFESPrezkumy::ValidateRequest() {
  if (!OfApplicant() && !(CheckCodeListBinding(cbTyp, "Typ žádosti") && CheckAcademicYear({ EditSKR, "Akad. rok" }) &&
                          CheckIntRange({ EditSEM, "Semestr" }, 1, 2)))
    return false;
  // For legal force and the date of the state, which may lie ahead.
  const DateRule anyDay{ .Parts = DateParts::DateTime, .After = Future::Allowed };
  if (!CheckDateEdit({ EditOBDRZENO, "Obdrženo", true }, { .Parts = DateParts::DateTime }) ||
      !CheckDateEdit({ EditDVYRIZENI, "Vyřízeno" }, { .Parts = DateParts::DateTime }) ||
      !CheckDateEdit({ EditDNABYTI, "Nabytí právní moci" }, anyDay) || !CheckCodeListBinding(cbStav, "Stav") ||
      !CheckDateEdit({ EditDSTAV, "Datum stavu" }, anyDay) || !CheckCodeListBinding(cbVysledekF, "Výsledek fakulty") ||
      !CheckCodeListBinding(cbVysledekR, "Výsledek rektorátu"))
    return false;
  for (TDBEdit* edit : { &EditDNABYTI, &EditDSTAV }) {  // in January one of December is typed without its year
    const Field& day = *edit->BoundField();
    // Asks only about a date that was changed, so a stored day does not raise the question at each
    // later save.
    if (day.Changed() && !AcceptsComingDay({ *edit, edit->FieldLabel() }, day.AsDay())) return false;
  }
  const QDate received = QSPrez["OBDRZENO"].AsDay(), settled = QSPrez["DVYRIZENI"].AsDay();
  // The same day passes: received on 10 March, a settlement on 10 March is accepted and one on 9
  // March refused. An empty date of settlement is not compared.
  if (!settled.isNull() && settled < received)
    return Refuse({ EditDVYRIZENI }, "Žádost nemůže být vyřízena dříve, než byla obdržena.");
  // The appealed decision takes this day, too.
  const Field& inForce = QSPrez["DNABYTI"];
  // Unlike the settlement, this day is compared only when it was changed, so an older record with
  // an earlier day can still be saved.
  return !inForce.Changed() || inForce.IsNull() || inForce.AsDay() >= received ||
         Refuse({ EditDNABYTI }, "Rozhodnutí nemůže nabýt právní moci dříve, než byla žádost obdržena.");
}

// The student has appealed because he got the faculty's answer.
static bool AnswersAppeal(Dataset& request) {
  // A first answer of the rectorate beside an unchanged M or N of the faculty adds to the review
  // and overturns nothing, so Check() asks no question about it. With N of the faculty, X to V of
  // the rectorate is such an answer; N to V is not, since the rectorate had already answered.
  return request["VYSLEDEKR"].Changed() && !IsOneOf(request["VYSLEDEKR"].OldText(), "MNV") &&
         !request["VYSLEDEKF"].Changed() && IsOneOf(request["VYSLEDEKF"].Text(), "MN");
}

// The faculty itself refuses no appeal, and answers a request anew when it has cancelled its answer.
static bool RefusesAppeal(Dataset& request) {
  return request["VYSLEDEKR"].Changed() && request["VYSLEDEKR"].Text() == "N";
}

// Completes the record first, then validates it, then asks about consequences. A false at any
// point stops the save, but the values set here stay in the record.
bool TFESPrezkumy::Check() {
  const QDateTime now = GetServerDateTime();
  if (QSPrez["STAV"].Text() == kRequestNew) {  // whoever saves a request has received it
    QSPrez["STAV"].Set(kRequestReceived);
    if (QSPrez["OBDRZENO"].IsNull()) QSPrez["OBDRZENO"].Set(now.date());
  }
  // Stands after the switch from new to received above, so that this automatic change of state is
  // dated, too.
  if (chbAktualni.Checked() && QSPrez["STAV"].Text() != stateBefore_ && !QSPrez["DSTAV"].Changed())
    QSPrez["DSTAV"].Set(now);  // a date that was typed holds
  // Trimmed before the validation, so that the checks see the values as they will be stored.
  TrimDataSetFields(QSPrez);
  if (!ValidateRequest()) return false;
  if (const QString nothing = RefusesAppeal(QSPrez) ? WhyNothingIsContested(QSPrez) : QString();
      !nothing.isEmpty() && !AskYesNo(nothing + " Opravdu chcete odvolání zamítnout", true))
    return false;
  // A cancellation is looked at separately, because it can undo a decision although neither result
  // was touched.
  const bool otherResult = (QSPrez["VYSLEDEKF"].Changed() || QSPrez["VYSLEDEKR"].Changed()) && !AnswersAppeal(QSPrez);
  const bool cancelled = QSPrez["STAV"].Changed() && QSPrez["STAV"].Text() == kRequestCancelled;
  QString stands = otherResult || cancelled ? WhyReviewStands(ShownId()) : QString();
  // Puts its own sentence before whatever WhyReviewStands() found, so the question is asked even
  // if that found nothing; trimmed() then removes the space left at the end.
  if (cancelled && QSPrez["TYP"].Text() == "F" && IsGrantedInPart(QSPrez))  // a cancelled appeal contests nothing
    stands = ("Odvolání bylo vyhověno, po zrušení žádosti bude rozhodnutí o ukončení studia znovu platit. " + stands)
                 .trimmed();
  return stands.isEmpty() ||
         AskYesNo(stands + (cancelled ? " Opravdu chcete žádost zrušit" : " Opravdu chcete změnit výsledek žádosti"),
                  true);
}

// An application has one; a colleague may have begun it since the window was opened.
void TFESPrezkumy::RequireOnlyOne() {
  // Corrections of a stored appeal return here and take no lock.
  if (QSPrez.State() != DatasetState::Insert) return;
  // The lock must come before the count and last until the insert is committed. Otherwise two
  // windows could both count 0 and both insert; with it the second one waits, then counts 1 and is
  // refused.
  Change("lock table SPREZKUMY in share row exclusive mode");
  if (Value("select count(*) from SPREZKUMY where IDENT = -1 and UIDENT = :ID", { { "ID", opening_.Application } })
          .toInt() > 0)
    throw Error("Žádost mezitím založil jiný uživatel. Otevřete ji znovu.");
}

// Tells whether something already stated was altered. Filling an empty field does not count, nor
// does the loss of outer spaces: "" to "abc" and "abc " to "abc" give false, "abc" to "abd" or to
// "" gives true.
static bool StatesOtherwise(Dataset& request) {
  const auto corrected = [&](const char* column) {
    const QString before = request[column].OldText().trimmed();  // as every save trims it
    return !before.isEmpty() && request[column].Text().trimmed() != before;
  };
  return corrected("OBDRZENO") || corrected("DATA") || corrected("ODUVODNENI");
}

// The steps before Post() need the row as it is during editing: RequireOnlyOne() looks for the
// insert state, and StatesOtherwise() compares with the old texts. Sentences added to notes are
// handed back to the editor.
void TFESPrezkumy::Store(QStringList& notes) {
  if (OfApplicant()) {
    QSPrez["TYP"].Set("-");
    RequireOnlyOne();
  }
  UpdateAppealedDecision(QSPrez);
  if (const QString ended = EndedByFormerAnswer(QSPrez); !ended.isEmpty()) notes << ended;
  if (const QString holds = HoldsAfterReturn(QSPrez); !holds.isEmpty()) notes << holds;
  if (StatesOtherwise(QSPrez)) OutdateAnswers(ShownId());
  QSPrez["KDO"].Set(CurrentLogin);
  QSPrez["DT"].Set(GetServerDateTime());
  QSPrez.Post();
  // Skipped for the rectorate, to which UpdateButtons() keeps the reasons locked. A reason that a
  // colleague has changed meanwhile throws from here and so fails the save.
  if (reasons_ && faculty_) reasons_->Store();
}

void TFESPrezkumy::Saved() {
  SavedState = QSPrez["STAV"].AsInt();
  // The mail goes out only when a request that was still new gets saved, and not if it was
  // cancelled in the same step. A request entered in this window has an empty stateBefore_ and
  // sends none.
  if (stateBefore_ == kRequestNew && QSPrez["STAV"].Text() != kRequestCancelled) SendReceiptMail(QSPrez, person_);
}

// Takes the ordinary way of an edit and a save, so that Check(), Store() and Saved() apply as if
// the state had been picked by hand.
void TFESPrezkumy::Accept() {
  editor_.Edit();
  // The editor may decline to start the edit; writing the state without it would touch a record
  // that is not open for changes.
  if (!editor_.Editing()) return;
  QSPrez["STAV"].Set(kRequestReceived);
  editor_.Save();
}

void TFESPrezkumy::Delete() {
  // Kept because the record is needed again by its id at the end, when its row may be gone.
  const int id = ShownId();
  const QString stays = WhatStaysInStudy(id);
  if (!AskIcon((stays.isEmpty() ? stays : stays + "\r\n") + "Opravdu vymazat žádost")) return;
  try {
    DeleteRequest(QSPrez, name_);
  } catch (const Error& error) {
    ShowMsg(error.Text);
  }
  // Runs after a failure, too: a deleted request leaves the window empty, one that could not be
  // deleted is read afresh.
  OpenRequestQuery(id);
}

}  // namespace

int OpenSPrezkumy(const StudyRequest& request) {
  TFESPrezkumy window({ .Id = request.Id,
                        .Study = request.Study,
                        .MayCreate = request.NewAllowed,
                        .MayEdit = CurrentRights.akSPrezkumy == 1,
                        .Year = request.Year,
                        .Reference = request.Reference,
                        .Received = request.Received });
  window.ShowModal();
  // Reads the id from the record on display, so it is that of a request added in the window, or 0
  // once the shown one was deleted.
  return window.QSPrez.Active() ? window.ShownId() : 0;
}

int OpenUPrezkumy(const ApplicationRequest& request) {
  // MayEdit comes from the file of the application here, not from the user's right. Adding still
  // needs that right, as MayAdd() tests it for both kinds.
  TFESPrezkumy window({ .Id = request.Id,
                        .Application = request.Application,
                        .MayEdit = request.FileOpen,
                        .MayChangeState = request.MayChangeState });
  window.ShowModal();
  return window.SavedState;
}

// The key of the picture is that of a request; "U" shows a new appeal of the first application.
static const Picture picture("FESPrezkumy", [](const QString& key) {
  if (key == "U") return new TFESPrezkumy({ .Application = Value("select min(UIDENT) from PRIHLASKA").toInt() });
  // Takes the nearest student request from the given id upwards, so a key whose request was
  // deleted still gives a picture.
  QueryRows request =
      Rows("select ID, IDENT from SPREZKUMY where IDENT > 0 and ID >= :ID order by ID", { { "ID", key.toInt() } });
  // The query admits only a positive IDENT, so the max matters just when no row was found.
  return new TFESPrezkumy({ .Id = request["ID"].AsInt(), .Study = std::max(1, request["IDENT"].AsInt()) });
});
