// The thesis editor's row: how it is read, which of its fields may be changed, and how it is saved.
#include "common/forms/form_entries.h"
#include "common/program_kind.h"
#include "common/sql/row_helpers.h"
#include "common/sql/sql_execution.h"
#include "common/sql/statements.h"
#include "common/text/separated_text.h"
#include "common/text/text_functions.h"
#include "domain/codelists/code_list_bindings.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/documents/mail/templated_mail.h"
#include "domain/requests/thesis_request_count.h"
#include "domain/rules/diploma_number.h"
#include "domain/rules/study_codes.h"
#include "domain/theses/thesis_requests.h"
#include "domain/theses/thesis_web_module.h"
#include "domain/theses/thesis_window.h"
#include "domain/validation/study_record_checks.h"
#include "platform/house.h"
#include "platform/one_of.h"
#include "shell/faculty_parameters.h"
#include "shell/icon_message_windows.h"
#include "shell/message_window.h"
#include "shell/organisation_settings.h"
#include "shell/record_editor.h"
#include "shell/rights.h"
#include "shell/safe_save.h"
#include "shell/session_state.h"

// Carries one DIPL row through the editor, from reading to saving. LoadThesis puts a stored, empty
// or copied row into Q1Dipl and then reads the student, whose data in student_ later narrow the
// code lists and decide some of the locks; so loading comes before BindCodeLists and LockFields.
// BtnOKClick hands SaveRecord three steps: the check, which also fills the row through FillRow,
// the storing in StoreThesis, and what follows a successful save. The pair annotation_ and
// storedAnnotation_ runs through all of this and tells whether the annotation was changed.
static const QStringList kConclusions = { "O", "D", "I" };  // DZAVER, in the order of rgDZaver

// ---- reading

void TDiplEdit::LoadThesis() {
  const QString notFound = "Nepodařilo se nalézt záznam o práci";
  const QString sql = "select * from DIPL where DID = :DID";
  Q1Dipl.SetSql(sql, { { "DID", Key() } });
  Q1Dipl.GuardedColumns = { "DIDENT", "DZAMEK", "DUZAVRENO", "DEXPORT" };
  RunQuery(Q1Dipl, notFound);
  readOnly_ = !opening_.Editable;
  if (opening_.Copy != ThesisCopy::None) {
    QueryRows source = Rows(sql, { { "DID", opening_.Thesis } }, notFound);
    if (source.Empty()) throw Error(notFound);
    // The source was read into rows of its own, so Q1Dipl can hold the new row, which must be in
    // insert state before PrepareCopy sets its fields.
    Q1Dipl.Insert();
    PrepareCopy(source);
  } else if (IsNew()) {
    Q1Dipl.Insert();
    // Who works for all faculties has to choose one; for the others the current faculty is preset,
    // and LockFields may close the field.
    if (!WorksForAllFaculties()) Q1Dipl["DFAK"].Set(CurrentFaculty);
    Q1Dipl["DDVYPSANO"].Set(Clock().date());
  } else {
    if (Q1Dipl.Empty()) throw Error(notFound);
    // An archived thesis stays read-only even when it was opened for correcting.
    readOnly_ = readOnly_ || IsArchivedThesis(Q1Dipl);
    // Both start equal; FillRow and StoreThesis later compare them to see whether the annotation
    // was edited.
    annotation_ = storedAnnotation_ = LoadAnnotation(Key(), Now("DANOTACE"));
    // The electronic date can be corrected but not entered here for the first time: without a
    // stored date the field stays locked.
    electronicEditable_ = !readOnly_ && !Now("DDODEVZDANIELEKTRONICKE").isEmpty();
    wasPublished_ = Now("DPOZVAT") == "T";
    ShowState();
    if (!readOnly_) Q1Dipl.Edit();
  }
  if (!readOnly_ && Now("DJAZYK").isEmpty()) Q1Dipl["DJAZYK"].Set("CZE");
  // The first button stands for an empty DZAMEK. indexOf gives -1 for it, so adding 1 selects 0,
  // while A selects 1 and Z selects 2.
  rgDZamek.SetItemIndex(int(QStringList{ "A", "Z" }.indexOf(Now("DZAMEK"))) + 1);
  // No shift here: an empty DZAVER gives -1, which leaves the group without a choice, and D gives
  // 1.
  rgDZaver.SetItemIndex(int(kConclusions.indexOf(Now("DZAVER"))));
  RGanotace.SetItemIndex(0);
  mAnotace.SetText(annotation_[0]);
  eCzvGarant.SetText(GetCodeName("ZAM", Now("DCZVGARANT")));
  printedCopyRequired_ =
      ThesisSetting({ .Name = "tistena_podoba_prace_povinne",
                      .Level = Now("DTYP"),
                      .LevelLike = true,
                      .Faculty = Now("DFAK"),
                      .Default = "1",
                      .ErrorCaption = "Chyba při zjišťování konf. parametru pro odevzdání tištěné podoby práce" }) ==
      "1";
  // Comes after the row is filled, because a copy may have received its study only in PrepareCopy.
  LoadStudent();
  LoadThesisFiles();
}

void TDiplEdit::LoadStudent() {
  eDStudent.SetText("     -   nepřidělena   -");
  // Without a study student_ and secondSupervisor_ are not touched, and the text for an unassigned
  // thesis stays.
  if (!Study()) return;
  QueryRows study = Rows(R"(
      select SPRIJMENI, SJMENO, SOIDENT, SSTUPR, SNOBOR1, SNOBOR2, SDIPLOBOR, SFST, SMUS
        from STUD
       where SIDENT = :ID)",
                         { { "ID", Study() } }, "Nepodařilo se zjistit jméno řešitele");
  eDStudent.SetText(study.Empty() ? "???" : study["SPRIJMENI"].Text() + " " + study["SJMENO"].Text());
  student_ = { study["SOIDENT"].Text(), study["SSTUPR"].Text(),    study["SNOBOR1"].Text(),
               study["SNOBOR2"].Text(), study["SDIPLOBOR"].Text(), study["SFST"].Text() };
  // Whether a second supervisor may be entered depends on the study's SMUS being in the faculty's
  // list; LockFields closes the field otherwise.
  secondSupervisor_ = IsInStarList(study["SMUS"].Text(), GetFacultyParams(Now("DFAK")).pmWVedouci2);
}

static QString GetThesisStateText(Dataset& thesis, const QString& studyState) {
  const auto is = [&](const char* column, const char* letters) { return IsOneOf(thesis[column].Text(), letters); };
  const auto lacks = [&](const char* column) { return thesis[column].IsNull(); };
  QStringList words;
  if (lacks("DDZADANO") && lacks("DIDENT")) words << "nezadaná";
  // Still in work: assigned, but neither handed in, finalised nor defended. The state of the study
  // then decides the word, so the same thesis turns from "řešená" to "nedokončená" once the study
  // has ended.
  if (!lacks("DZAMEK") && lacks("DUZAVRENO") && lacks("DDODFINALIZACE") && lacks("DOBHAJOBA"))
    words << (IsEnded(studyState) ? "nedokončená" : "řešená");
  if (is("DOBHAJOBA", "N")) words << "neobhájená";
  if (is("DOBHAJOBA", "O")) words << "obhájená";
  if (is("DOBHAJOBA", "U")) words << "uznaná";
  if (is("DUZAVRENO", "PSVW")) words << "odevzdaná";
  // The letters of the two tests overlap, so one value can give two words: N yields "neschválená,
  // neveřejná", V just the first and T just the second.
  if (is("DNEVEREJNA", "NV")) words << "neschválená";
  if (is("DNEVEREJNA", "NT")) words << "neveřejná";
  if (IsClosedThesis(thesis)) words << (IsArchivedThesis(thesis) ? "ARCHIVOVANÁ" : "FINALIZOVANÁ");
  return words.join(", ");
}

void TDiplEdit::ShowState() {
  QueryRows facts = Rows("select " + GetDiplomaRequestCountSql() + R"( DNEVEREJNE,
             (select count(*) from DIPLZADOSTI Z where Z.DID = D.DID) DNEVEREJNEALL,
             (select SSTAV from STUDIUM where SIDENT = D.DIDENT) SSTAV, N.NAZEV, N.POPISDATUM
        from DIPL D left join DIPLNEDOK N on N.KOD = D.DNEDOKONCENIDUVOD
       where D.DID = :DID)",
                         { { "DID", Key() } }, "Nepodařilo se nalézt záznam o práci");
  // A missing study state is reported, but the state text is still put together with an empty one.
  if (Study() && facts["SSTAV"].IsNull())
    ShowMsg("Zjišťování stavu stud. práce: chybí stud. stav pro zjištění stavu \"řešená\", \"nedokončená\" (sident: " +
            Now("DIDENT") + ")");
  QString text = GetThesisStateText(Q1Dipl, facts["SSTAV"].Text());
  // Asked before IsClosedThesis, so a thesis that is both gets the archived colour and the reason
  // for not being finished.
  if (IsArchivedThesis(Q1Dipl)) {
    pArchiv.SetGround(Color::Rgb(236, 196, 196));
    SetVisible({ LDNedokonceni, eDNedokonceniDuvod, LDDNedokonceni, eDDNEDOKONCENIDUVOD }, true);
    eDNedokonceniDuvod.SetText(facts["NAZEV"].Text());
    // The reason comes through a left join, so a thesis without one, or with a code that DIPLNEDOK
    // does not have, keeps the plain state text.
    if (!facts["NAZEV"].IsNull())
      text += "  -  " + facts["NAZEV"].Text() + "  -  " + facts["POPISDATUM"].Text() + ": " +
              Now("DDNEDOKONCENIDUVOD") + ".";
  } else if (IsClosedThesis(Q1Dipl)) {
    pArchiv.SetGround(clMoneyGreen);
  }
  pArchiv.SetText(text);
  pArchiv.SetVisible(!text.isEmpty());
  // The label follows the count from GetDiplomaRequestCountSql, while the button appears as soon
  // as DIPLZADOSTI has a row for the thesis.
  LDNeverejne.SetVisible(facts["DNEVEREJNE"].AsInt() > 0);
  bDiplZadost.SetVisible(facts["DNEVEREJNEALL"].AsInt() > 0);
  LDExcelentni.SetVisible(Now("DEXCELENTNI") == "T");
  LDKdo.SetText(Now("DKDO"));
  LDDT.SetText(Now("DDT"));
}

// ---- code lists and locks

static bool MayWidenChoice(Dataset& thesis) {
  // Installations outside the list may widen the choice freely; the listed ones just for a
  // recognised thesis, whose DOBHAJOBA is U.
  return !Settings().ThesisWideningLimited.Contains(InstallationCode) || thesis["DOBHAJOBA"].Text() == "U";
}

void TDiplEdit::BindSupervisor() {
  const TParamsF& faculty = GetFacultyParams(Now("DFAK"));
  bool isYear = false;
  // A DSKR that is not a number, an empty one included, falls back to the faculty's current year.
  // With pmDVedouciOd 2020 a thesis of 2019 can do without a supervisor, and one of 2020 needs him
  // if its type does.
  const int year = Now("DSKR").toInt(&isYear);
  BindCodeList(
      { .Table = "ZAM",
        .CodeEdit = &eDVedouci,
        .NameEdit = &eVedouci,
        .Picker = &btVedouci,
        .FacultyEdit = &eDFak,
        .Required = SupervisorRequiredFor(Now("DTYP")) && (isYear ? year : faculty.pmAktSkr) >= faculty.pmDVedouciOd,
        .AllowWiderChoice = MayWidenChoice(Q1Dipl) });
}

void TDiplEdit::BindCodeLists() {
  const auto combo = [](const char* table, TEdit& code, TComboBox& names, bool required) {
    BindCodeList({ .Table = table, .CodeEdit = &code, .Picker = &names, .Required = required });
  };
  combo("PTYP", eDTyp, cbDTyp, true);
  combo("FAK", eDFak, cbDFak, true);
  combo("FST", eDFST, cbDFST, false);
  combo("FINANCEDOK", eDFinanceDok, cbDFinanceDok, false);
  combo("JAZYK", eDJazyk, cbDJazyk, true);
  combo("JAZYK", eDJazykOrig, cbDJazykOrig, false);

  const auto picker = [this](CodeListBinding binding) {
    // The faculty of the thesis limits the choice unless the binding brings its own edit, as the
    // two fields of study do through fieldsOf.
    if (!binding.FacultyEdit) binding.FacultyEdit = &eDFak;
    binding.AllowWiderChoice = MayWidenChoice(Q1Dipl);
    BindCodeList(binding);
  };
  picker({ .Table = "USTAV", .CodeEdit = &eDUstav, .NameEdit = &eUstav, .Picker = &btUstav, .Required = true });
  picker({ "USTAV", &eDUstav2, &eUstav2, &btUstav2 });
  picker({ "ZAM", &eDPredseda, &ePredseda, &btPredseda });
  for (const Person& person : Persons()) picker({ "ZAM", &person.Code, &person.Name, &person.Picker });
  BindSupervisor();

  edVS.SetText(InstallationCode);
  TEdit* const fieldsOf =
      IsType("I") && Settings().DissertationFieldsBySchool.Contains(InstallationCode) ? &edVS : &eDFak;
  picker({ .Table = "OBOR",
           .CodeEdit = &eDObor,
           .NameEdit = &eObor,
           .Picker = &btObor,
           .FacultyEdit = fieldsOf,
           .Condition = "MATKA is null and KOD in (select OBOR from FDOPARAM where SPLATI is not null)" });
  // With a student the choice shrinks to the fields of his study. XXXXX is added when the
  // programme code has fewer than 6 characters: one of 5 adds it, one of 6 does not. Without a
  // student there is no condition.
  const Where ofStudy("KOD in (:OBOR1, :OBOR2, :ZAKLAD)",
                      { { "OBOR1", student_.Field1 },
                        { "OBOR2", student_.Field2 },
                        { "ZAKLAD", student_.Programme.size() < 6 ? "XXXXX" : "" } });
  picker({ .Table = "NOBORFAK",
           .CodeEdit = &eDNobor,
           .NameEdit = &eNObor,
           .Picker = &btNObor,
           .FacultyEdit = fieldsOf,
           .Condition = Study() ? ofStudy : Where() });
}

// The defence is planned in a term of a committee, which sets its date and its chairman.
bool TDiplEdit::Blokace() {
  // A term counts when its committee is the one that the student was put into and the subject is
  // valid in the year of the term. A thesis with an empty DZAMEK is not found, whatever terms it
  // has.
  return Value(R"(
      select count(*)
        from DIPL D
        join TERM_STUD S on S.DIPL = D.DID
        join ZKTERMIN T on T.ZTID = S.TERM_ZTID and T.DKOMISE = S.KOMISE
        join POVINN P on P.POVINN = S.POVINN and T.ZTSKR between P.VPLATIOD and P.VPLATIDO
       where D.DID = :DID and D.DZAMEK is not null and P.VTYP in ('D', 'P', 'R', 'I'))",
               { { "DID", Key() } }, "Chyba při hledání termínu obhajoby")
             .toInt() > 0;
}

void TDiplEdit::LockFields() {
  const auto lock = [](TEdit& code, TControl& picker) {
    code.SetReadOnly(true);
    picker.SetEnabled(false);
  };
  // A new thesis can be saved even when it was opened as not editable: its fields are then locked
  // below, but OK and Cancel stay.
  const bool saves = IsNew() || !readOnly_;
  SetVisible({ BtnOK, BtnCancel }, saves);
  btnZmiz.SetVisible(!saves);
  btnZmiz.SetDefault(!saves);
  BtnOK.SetDefault(saves);
  pObhajoba.SetVisible(IsNew() || Study());
  rgDZaver.SetVisible(IsNew() || IsType("G"));
  mErrAutor.SetReadOnly(true);
  for (TEdit* shown : std::initializer_list<TEdit*>{ &edDID, &eDStudent, &eDDPotvrzeno, &eDCzvGarant, &eCzvGarant,
                                                     &eDNedokonceniDuvod, &eDDNEDOKONCENIDUVOD })
    shown->SetReadOnly(true);
  edDOdevzdaniElektronicke.SetReadOnly(!electronicEditable_);
  if (IsMultiFaculty && !WorksForAllFaculties()) lock(eDFak, cbDFak);
  if (Study()) lock(eDTyp, cbDTyp);
  // With a single field of study there is nothing to choose from.
  if (Study() && student_.Field2.isEmpty()) lock(eDNobor, btNObor);
  // Without a student there is no defence to plan or announce.
  if (!Study()) SetEnabled({ btPredseda, chbPozvat, edDObhajoba, eDDPozvanka, eDMistn, eDPredseda }, false);

  if (readOnly_) {
    // Goes over whatever the window holds, so a new edit, memo, combo box or speed button is
    // locked without being named here. The radio group and the check box are of other classes and
    // are named after the loop.
    for (TComponent* component : Components) {
      if (auto* edit = dynamic_cast<TEdit*>(component)) edit->SetReadOnly(true);
      if (auto* memo = dynamic_cast<TMemo*>(component)) memo->SetReadOnly(true);
      if (dynamic_cast<TComboBox*>(component) || dynamic_cast<TSpeedButton*>(component))
        SetEnabled({ *component }, false);
    }
    SetEnabled({ rgDZaver, chbPozvat }, false);
    const TParamsF& faculty = GetFacultyParams(Now("DFAK"));
    // Runs after the sweep, so that the mail buttons it enables stay enabled in a window that is
    // otherwise locked.
    if (!IsNew() && CurrentRights.MayInsert(tbDIPL) && faculty.pmWRoleExtOponent && faculty.pmWMailExtOponent)
      SetUpOpponentMails();
    return;
  }
  // Reached for editable theses alone, because the read-only branch returns; it calls a database
  // procedure for each person entered.
  ApplyPersonRemovability();
  if (!secondSupervisor_) lock(EDVEDOUCI2, BTVedouci2);
  if (IsType("I") && IsFeatureOn(Feature::DatedSupervisors) && Study() &&
      IsAssigned()) {  // they follow the teachers of the study
    lock(eDVedouci, btVedouci);
    lock(eDKonzult1, btKonzult1);
    lock(eDKonzult2, btKonzult2);
    lock(eDKONZULT3, btKonzult3);
  }
  if (!IsNew() && Blokace()) {
    lock(eDPredseda, btPredseda);
    edDObhajoba.SetReadOnly(true);
  }
}

// ---- saving

// The state of handing in follows the date of the electronic copy.
static void FollowElectronicDate(Dataset& thesis) {
  Field& date = thesis["DDODEVZDANIELEKTRONICKE"];
  Field& state = thesis["DUZAVRENO"];
  const QString before = state.OldText();
  // Starts again from the stored state, because a save that failed may be repeated and must not
  // build on what the previous attempt set.
  state.Set(before);
  if (!date.Changed()) return;
  // After a No the old date returns and the state stays S, as it was reset above.
  if (before == "S" &&
      !AskYesNo("Opravdu chcete změnit datum odevzdání elektronické podoby\r\nu práce uzavřené studentem", true))
    return date.Set(date.OldValue());
  // From empty, P or S the state becomes P with a date and empty without one; so after a Yes, S
  // with another date turns into P. Other states, such as V or W, are left as they are.
  if (before.isEmpty() || IsOneOf(before, "PS")) state.Set(date.IsNull() ? "" : "P");
}

void TDiplEdit::FillRow() {
  TrimDataSetFields(Q1Dipl);
  StoreTitles();
  // Values typed while the thesis was of type M must not survive a change to another type.
  if (!IsType("M")) {
    for (const char* column : { "DPRELOZENYNAZEV", "DJAZYKORIGINALU", "DROZSAHPREKLADU", "DPOCETNORMOSTRAN" })
      Q1Dipl[column].Clear();
  }
  // No chosen button gives -1, for which value() returns an empty text. A rigorous copy of a type
  // D thesis shows button 1 and so gets its D back here; types other than G lose the conclusion.
  Q1Dipl["DZAVER"].Set(IsType("G") ? kConclusions.value(rgDZaver.ItemIndex()) : QString());
  if (!IsNew()) FollowElectronicDate(Q1Dipl);
  // The memo holds one part of the annotation at a time, so its text must return to that part
  // before the comparison below.
  annotation_[shownPart_] = mAnotace.Text();
  Field& column = Q1Dipl["DANOTACE"];
  // An untouched annotation gets its old text back, so the column does not count as changed.
  column.Set(IsNew() || annotation_ != storedAnnotation_ ? AnnotationColumn(annotation_) : column.OldText());
}

void TDiplEdit::StoreThesis() {
  const bool annotationChanged = IsNew() || annotation_ != storedAnnotation_;
  // Reading for update locks the row, so that its DANOTACE cannot change between this comparison
  // and the Post below.
  if (annotationChanged && !IsNew()) {  // the row's own check does not see parts that stand in their table
    const QString column =
        Value("select DANOTACE from DIPL where DID = :DID for update", { { "DID", Key() } }).toString();
    const ThesisAnnotation stored = LoadAnnotation(Key(), column);
    // The exchange keeps the fresh content and compares the one seen at loading. The error
    // therefore comes once per foreign change: a repeated save is measured against the newer
    // content and passes this check unless somebody has changed it again.
    if (std::exchange(storedAnnotation_, stored) != stored) throw Error("Anotaci mezitím změnil jiný uživatel.");
  }
  Q1Dipl["DKDO"].Set(CurrentLogin);
  Q1Dipl["DDT"].Set(GetServerDateTime());
  Q1Dipl.Post();
  // Uses the DID of the posted row, so it has to follow Post; the parts are written just when the
  // annotation differs.
  if (annotationChanged) StoreAnnotationParts(Q1Dipl["DID"].AsInt(), annotation_);
  StoreDiplomaField(Study(), diplomaField_);
  if (IsNew() && Study()) TakePassedDefence(Study());  // of a copy that was made only afterwards
}

void TDiplEdit::EmailZverejnenaPozvanka() {
  const bool queued =
      SendMailNG({ .Application = "student",
                   .Template = "stud_prace_verejna_pozv",
                   .Faculty = CurrentFaculty,
                   .Tags = { { "<typ_prace>", GetCodeName("PTYP", Now("DTYP")) },
                             { "<typ_prace_en>", GetCodeNameEn("PTYP", Now("DTYP")) },
                             { "<nazev>", Quoted(Now("DNAZEV")) },
                             { "<nazev_en>", Quoted(Now("DANAZEV")) },
                             { "<dat_obhaj>", Q1Dipl["DDOBHAJOBA"].AsDate().toString("dd.MM.yyyy HH:mm") } },
                   .Persons = { student_.Person },
                   .Studies = { Now("DIDENT") } });
  // The thesis is saved by now, so a mail that could not be queued is reported and nothing is
  // taken back.
  if (!queued) ShowError("Odeslání e-mailu o zveřejnění pozvánky na obhajobu stud. práce se nezdařilo.");
}

void TDiplEdit::BtnOKClick(TComponent*) {
  if (!LeaveFieldFor(BtnOK)) return;
  // Read before saving, while the old value is still the date that the published invitation named.
  // It stays invalid when nothing was published.
  const QDateTime announced = wasPublished_ ? Q1Dipl["DDOBHAJOBA"].OldValue().toDateTime() : QDateTime();
  // Set in check and used in afterwards: whether a field changed has to be asked after FillRow and
  // before the row is saved.
  bool retitled = false, reassigned = false, onDiploma = false;
  const auto check = [&] {
    if (!CheckThesis()) return false;
    FillRow();
    // Replacing a title counts, filling in an empty one does not: there was no earlier wording
    // that could have been passed on.
    retitled = Study() && std::ranges::any_of(Titles(), [this](const Title& one) {
                 return Q1Dipl[one.Column].Changed() && !Q1Dipl[one.Column].OldText().isEmpty();
               });
    const auto changed = [this](const char* column) { return Q1Dipl[column].Changed(); };
    onDiploma = retitled || (Study() && changed("DJAZYK") && !Q1Dipl["DJAZYK"].OldText().isEmpty());
    // These are the changes that can make a printed assignment outdated. The message itself also
    // needs such a print and a thesis not yet handed in.
    reassigned = !IsNew() && Now("DZAMEK") == "Z" &&
                 (retitled || changed("DVEDOUCI") || changed("DVEDOUCI2") || changed("DDTERMINODEVZDANI"));
    return true;
  };
  const auto afterwards = [&] {
    // A copy that was deleted again ends here: Saved is not set, and neither messages nor the
    // invitation follow.
    if (opening_.Copy == ThesisCopy::Rigorous && !FinishRigorousCopy()) return;
    Saved = Q1Dipl["DID"].AsInt();
    if (opening_.Copy != ThesisCopy::None && opening_.Copy != ThesisCopy::Offer) {
      if (const QString left = RequestsLeftBehind(opening_.Thesis); !left.isEmpty()) ShowMsg(left);
    }
    if (const QString sent = onDiploma ? DiplomaDataSent(Study()) : QString(); !sent.isEmpty()) ShowMsg(sent);
    if (reassigned && !IsHandedInThesis(Saved) && HasPrintedAssignment(Saved)) {
      ShowMsg(
          "Vytvořené zadání práce uvádí původní údaje. Nové vznikne, když práci vrátíte do stavu \"Práce zadána\" a znovu potvrdíte.");
    }
    // Who was told another time comes at that one.
    const QDateTime defence = Q1Dipl["DDOBHAJOBA"].AsDate();
    // A first publication is news whatever its date. After that a mail needs another time that is
    // still ahead: moving a coming defence from 9:00 to 10:00 sends one, saving it unchanged does
    // not.
    const bool news = !wasPublished_ || (defence != announced && defence > Clock());
    if (GetFacultyParams(Now("DFAK")).pmDiplMailPozv && IsType("BD") && news && Now("DPOZVAT") == "T")
      EmailZverejnenaPozvanka();
  };
  // The window gets its result just after a successful save; otherwise it stays open with what the
  // user entered.
  if (SaveRecord(Q1Dipl, { .Check = check,
                           .Store = [this](QStringList&) { StoreThesis(); },
                           .Afterwards = afterwards,
                           .Failure = IsNew() ? "Práci se nepodařilo uložit" : "Opravy se neuložily" }))
    ModalResult = mrOk;
}
