/*
 * Turns the rights of the signed-in user, his faculty, the installation and the feature switches
 * into what the student window shows and allows. SetupStudentWindow lays the rights on the fields
 * through the open study, applies the table that RightsRows works out, and then sets captions,
 * editability and the ceremony labels. The conditions are worked out only when it runs, so a
 * change of rights or faculty reaches the controls with the next run. Where no study was open, a
 * flag remembers it and SetUpStudyFieldsOnce repeats the setup as soon as one is.
 */
#include "programs/student/window/window_rights.h"

#include "common/feature_switches.h"
#include "common/program_kind.h"
#include "domain/rules/form_field_rights.h"
#include "programs/student/record/study_editability.h"
#include "programs/student/tabs/study_ceremony.h"
#include "programs/student/window/main_window.h"
#include "programs/student/window/study_header.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"
#include "shell/records_service_use.h"
#include "shell/rights.h"
#include "shell/session_state.h"

static void SetCaptions(TFStudent& f) {
  const bool schoolC = AtInstallation(Settings().InstallationC);
  f.MHromPosunU.SetCaption(schoolC ? "Posun zkoušek a státnic u uzavřených studií do nového akad. roku..."
                                   : "Posun státnic u uzavřených studií do nového akad. roku...");
  f.MImportDatStud.SetCaption(UsesPersonRegistry ? "Studenti - načtení kruhů ze souboru..."
                                                 : "Studenti - načtení dat ze souboru (kruh aj.) ...");
  // The rows below keep this button and BPublikOprava usable for everybody, so the caption is what
  // tells the user whether he will change the records or just look at them. Both wordings carry
  // the & before the same letter, so the Alt key does not change with the right.
  f.BHistOprava.SetText(CurrentRights.MayWrite(tbHIST) ? "&Oprava" : "Pr&ohlížení");
  f.BPublikOprava.SetText(CurrentRights.MayInsert(tbDIPL) ? "Oprava publikace" : "Prohlížení");
}

// A letter of the menu "Písemnosti" that changes the study's own records.
static std::vector<TComponent*> ContractOfStudy(TFStudent& f) {
  std::vector<TComponent*> found;
  // The letter is recognised by its Hint, compared exactly, because it is an item of a menu and
  // not a member of the form. An item whose Hint is changed drops out of its row in RightsRows
  // without any error; SStudVyberDataChange finds the letter "ROZUKS" in the same menu the same
  // way.
  std::ranges::copy_if(f.mniPsemnosti1.Items(), std::back_inserter(found),
                       [](const TMenuItem* item) { return item->Hint == "SMLOUVA"; });
  return found;
}

// Works out every condition first and then returns the table, so a condition shared by several
// rows has one definition. Nothing is applied to the controls here. Besides the rights it reads
// the state of the window at this moment: the check box chbMus and the faculty of the list's
// current row.
static std::vector<RightsRow> RightsRows(TFStudent& f) {
  const TPrava& r = CurrentRights;
  const OrganisationSettings& set = Settings();
  const TParamsF& faculty = GetFacultyParams();
  // Rights on single columns are asked of the window, rights on whole tables of CurrentRights. The
  // two are independent: a row that asks for writes("SPLAN") does not look at tbSTUD.
  const auto writes = [&](const char* column) { return f.MayWrite(column); };
  const auto reads = [&](const char* column) { return f.MayRead(column); };

  // These flags tell where the program runs, whereas SameCode with CurrentFaculty tells whom the
  // user works for. The two can differ: at installation C a user of a faculty with another code
  // has C true and notC true as well.
  const bool A = AtInstallation(set.UniversityInstallation), B = AtInstallation(set.InstallationB),
             C = AtInstallation(set.InstallationC), D = AtInstallation(set.InstallationD),
             E = AtInstallation(set.InstallationE), F = AtInstallation(set.InstallationF);
  // view narrows the bulk commands, such as MHromKonec or MHromObor, to the faculty view.
  // restricted widens many rows: joined by || it opens them without regard to the installation. In
  // the rows of MStazisti it narrows instead, since there A is needed too.
  const bool view = IsFacultyView, restricted = IsRestrictedMode;
  // The user works for it, not for a faculty.
  const bool wholeUniversity = SameCode(set.UniversityInstallation, CurrentFaculty);
  // Not the same as wholeUniversity, which compares one code with the user's faculty. This one
  // decides on MMSMTCZV and, in most installations, on the insurance runs; wholeUniversity decides
  // on social reports at A, on two fee commands and on the deletion of studies.
  const bool wholeInstallation = WorksForWholeInstallation();
  // Three grades of access to the fields. A user with reading level 1 and some right to write has
  // anyWrite and readsTwo but not readsMore; one with level 2 and no writing has readsMore and
  // readsTwo. readsTwo guards the bulk work on exams, where a right to write makes up for a lower
  // reading level.
  const bool anyWrite = r.StudPolozkyPsat != 0, readsMore = r.StudPolozkyCist > 1,
             readsTwo = r.StudPolozkyCist >= 2 || anyWrite;
  const bool group12 = r.MayReadGroup(12) || r.MayWriteGroup(12);
  // Any level other than 0 opens the scholarships for looking. The rows that write, MStipHromVyp
  // and MStipDodUpr, ask for level 1 exactly, so level 2 sees the details but cannot use those
  // two.
  const bool sql = r.akLibSelect || r.akCreaSelect, stipends = r.akStipendia != 0;
  // Inserting and writing are separate rights. New studies need the first and MStEdit needs the
  // second, while the contract letters accept either, since they may follow from a new study as
  // well as from a change.
  const bool writeStudies = r.MayWrite(tbSTUD), insertStudies = r.MayInsert(tbSTUD), insertExams = r.MayInsert(tbZKOUS),
             writeExams = r.MayWrite(tbZKOUS), readExams = r.MayRead(tbZKOUS);
  // Deletion needs the faculty view on top of the right to the table. A new fee needs the right to
  // insert and one of the installations A, B or C; in restricted mode it needs neither. At D,
  // then, the right to insert alone gives false.
  const bool deleteExams = view && r.MayDelete(tbZKOUS), writeTheses = r.MayWrite(tbDIPL),
             fees = r.MayWrite(tbPOPLATKY), newFee = (r.MayInsert(tbPOPLATKY) && (A || B || C)) || restricted;
  const bool state = writes("SSTAV"), nextState = writes("SNSTAV"), numbers = writes("SDIPL");
  // The one condition here that asks for the faculty view to be off. It shows mSDDiplOdebran, and
  // outside that view it also opens the invitations MTiskPozvProm and MTisk1PozvProm, which at A
  // are open in the view as well.
  const bool diplomaTaken = !view && writeStudies;
  // Generating exams takes the right to insert them, the faculty view and readsTwo together. Users
  // with akRef2 keep TZkRozvSt and MHromGenerZk but lose MHromStudZapisSZ, which hangs on
  // conditions.
  const bool generation = insertExams && view && readsTwo, conditions = generation && !r.akRef2;
  // Generation needs the user's right, a listed faculty and a faculty code other than that of
  // installation C. The last part reads as "at A only with the switch": everywhere else !A is
  // already true and OwnFeeRuns is not asked.
  const bool feeData = restricted || A || B || C,
             feeGeneration = r.akPoplGener && set.FeeGenerationFaculties.Contains(CurrentFaculty) &&
                             !SameCode(set.InstallationC, CurrentFaculty) && (!A || IsFeatureOn(Feature::OwnFeeRuns));
  // The conditional operator binds last inside the brackets, so !A || switch chooses between the
  // two answers. At A with UniversityFiles off the faculty view is enough; at A with it on, and at
  // every other installation, the user must work for the whole installation. Social reports go the
  // other way: at A they need wholeUniversity, elsewhere the right akPojistovna is enough.
  const bool insurance = r.akPojistovna && (!A || IsFeatureOn(Feature::UniversityFiles) ? wholeInstallation : view),
             insuranceCheck = r.akPojistovna || r.akPojistovnaKontrola,
             socialReports = r.akPojistovna && (wholeUniversity || !A);
  // On their second level scholarships and reviews are only looked at.
  const bool writesAnything = anyWrite || r.akStipendia == 1 || r.akSPrezkumy == 1 ||
                              std::ranges::any_of(r.URec, [](int may) { return may > 1; });
  // A right to write in any agenda is enough to make documents, even without akPisemnosti. A user
  // whose only right is akStipendia 2 has neither, so the document commands stay closed to him;
  // with akStipendia 1 they open.
  const bool documents = r.akPisemnosti || writesAnything;
  // codes, secondFaculty, markApplicants, promote and applicants are each used twice: for their
  // own command and, joined by ||, for MVypocty1, which therefore opens as soon as one of them
  // holds. That row takes akDuplicity without the faculty view, so it can be open while the
  // commands behind duplicates are closed.
  const bool codes = writes("SSTUPR"), secondFaculty = IsMultiFaculty && writes("SFAK"),
             duplicates = view && r.akDuplicity;
  // Marking applicants compares two tables, so both must be readable, but the right to write in
  // one of them is enough. promote borrows the right akDuplicity and holds only at the faculty
  // whose code is FacultyCodeK.
  const bool markApplicants = view && r.MayRead(tbSTUD) && r.MayRead(tbNUCHA) && (writeStudies || r.MayWrite(tbNUCHA)),
             stages = SameCode(set.FacultyCodeK, CurrentFaculty), promote = stages && r.akDuplicity,
             applicants = view && r.akUcha;
  // The same test as in ShowFindings, which leaves the findings empty where this row hides their
  // controls. Changed in one place only, the window would show an empty box or fill a hidden one.
  const bool agent = IsFeatureOn(Feature::ControlAgent) && set.ControlAgentFaculties.Contains(CurrentFaculty);
  // A class of 0 is read as "6", and because the comparison is strict it does not pass; 7 does.
  // The right to delete from tbHIST is needed in either case.
  const bool historyBack = r.MayDelete(tbHIST) && (r.akHTrida == 0 ? QString("6") : QString::number(r.akHTrida)) > "6";
  const bool notC = !SameCode(set.InstallationC, CurrentFaculty);

  // A control may stand in several rows: often one with Shown tells whether its faculty or
  // installation has it at all, and another whether this user may use it. To open such a control,
  // look for all its rows. Rows with a fixed true or false do not depend on the user. bbPlatby
  // depends on the faculty of the study in the list, not the user's, and takes an empty code where
  // the list has no row.
  return {
    // The study's header and fields
    { Rule::Shown, { &f.TRef2 }, r.akRef2 },
    { Rule::Usable, { &f.TRef2 }, writeStudies },
    { Rule::Shown, { &f.TZdravOmez, &f.LZdravOmez }, r.akZdravOmez != 0 || IsFeatureOn(Feature::SpecificNeeds) },
    { Rule::Shown, { &f.btFID }, reads("SFID") },
    { Rule::Picker, { &f.btFID }, writes("SFID") },
    { Rule::Shown, { &f.BTSPlan }, reads("SPLAN") },
    { Rule::Picker, { &f.BTSPlan }, writes("SPLAN") },
    { Rule::Picker, { &f.BTSUcit }, writes("SUCIT") },
    { Rule::Picker, { &f.btSOborSpec }, writes("SOBORSPEC") },
    { Rule::Picker, { &f.btSSpec }, writes("SSPEC") },
    { Rule::Picker, { &f.BTSSpecPul1 }, writes("SSPECPUL1") },
    { Rule::Picker, { &f.BTSCzv }, writes("SCZV") },
    { Rule::Shown, { &f.LidISP }, reads("SISP") },
    { Rule::Shown, { &f.LidEtapa }, reads("SETAPA") },
    { Rule::Shown, { &f.EidSskr }, reads("SSKR") },
    { Rule::Shown, { &f.LidSstav, &f.DBTsdstav }, reads("SSTAV") },
    { Rule::Shown, { &f.LidSnstav, &f.DBTsdnstav }, reads("SNSTAV") },
    { Rule::Shown, { &f.LidSobor, &f.DBTsobor, &f.LidSStuPr, &f.DBTsstupr, &f.LidSPlan, &f.DBTsplan }, reads("SOBOR") },
    { Rule::Usable, { &f.PanelCVysl1 }, false },

    // Tools
    { Rule::Shown, { &f.MHromGenerPraxe }, restricted || SameCode(set.PracticeFaculty, CurrentFaculty) },
    { Rule::Command, { &f.MHromGenerPraxe }, r.akTrmPraxe },
    { Rule::Shown,
      { &f.MZapisRL },
      set.TimetableFaculties.Contains(CurrentFaculty) || (C && set.TimetableTestAccounts.Contains(CurrentLogin)) },
    { Rule::Command, { &f.MZapisRL }, insertExams && view && readsTwo && (r.akMatrika || A) },
    { Rule::Shown, { &f.MImpoKc }, false },
    { Rule::Shown, { &f.NProSpravce }, restricted || A || B || C || D },
    { Rule::Shown, { &f.MSQLSkript, &f.MProSpravce }, restricted || B || C || D },
    { Rule::Shown, { &f.MSQLVault }, restricted || A || B || C },
    { Rule::Command, { &f.MSQLSkript, &f.MProSpravce, &f.MSQLVault }, sql },
    { Rule::Shown, { &f.MVytiZen }, view && (restricted || set.WorkloadFaculties.Contains(CurrentFaculty)) },
    { Rule::Command, { &f.MVytiZen, &f.MStat }, r.akStat },
    { Rule::Shown, { &f.MStKupony }, A },
    { Rule::Command, { &f.MStKupony }, group12 },
    { Rule::Shown, { &f.MVantero, &f.MTest }, restricted },
    { Rule::Shown, { &f.MPrehledZk }, restricted || E },
    { Rule::Shown, { &f.mOdmenyS }, A },
    { Rule::Command, { &f.mOdmenyS }, state },
    { Rule::Shown, { &f.mTabulkaSamoplatcu }, SameCode(set.SelfPayersFaculty, CurrentFaculty) },
    { Rule::TagOnly,
      { &f.MTiskPDFISP, &f.MHromTiskPDFISP, &f.MHromTiskISP, &f.MHromTiskRH, &f.mTiskPDFDoklad },
      false },

    // Studies
    { Rule::Command, { &f.MStEdit, &f.TStEdit, &f.MStEditOsoba, &f.MHromVlozSouhlasS }, writeStudies },
    { Rule::Shown, { &f.MHromFoto }, !ParOsFoto },
    { Rule::Command, { &f.MHromFoto }, !ParOsFoto && writeStudies },
    { Rule::Command, { &f.MDoplnMNarozeni }, writes("SRMISTO") },
    { Rule::Command,
      { &f.btnDopoctiCIndexu },
      writeStudies && IsFeatureOn(Feature::RandomNumbers) &&
          SameCode(set.FacultyRandomApplicationNumbers, CurrentFaculty) },
    { Rule::Command, { &f.MStAbsolv, &f.MStEditDruh, &f.MStKreditni }, state },
    { Rule::Shown, { &f.MHromKonec }, view },
    { Rule::Command, { &f.MHromKonec }, view && state },
    { Rule::Usable, { &f.TSCVysl, &f.TSCvyslSZ }, state },
    { Rule::Command,
      { &f.TSDZapis, &f.TSDZapis2, &f.TSDNZapis, &f.TDPlusCSSZ, &f.TDExInstitut, &f.TSIdDipl, &f.TSIdImat, &f.TMusSkol,
        &f.MHromTerminImat, &f.MHromTerminPromoce },
      state },
    { Rule::Usable, { &f.TMusSkol }, state && f.chbMus.Checked() },
    { Rule::Shown, { &f.MHromTerminPromoce }, view && !F },
    { Rule::RecordCommand, { &f.bMailSStav }, state || nextState },
    { Rule::Shown, { &f.mSDDiplOdebran }, diplomaTaken },
    { Rule::Command, { &f.mSDDiplOdebran }, diplomaTaken },
    { Rule::Command, { &f.MHromGenerWStipDSP }, view && r.akDP != 0 },
    { Rule::Shown, { &f.MTiskPozvProm, &f.MTisk1PozvProm, &f.MTisk1ZapisovyList }, A && view },
    { Rule::Command, { &f.MTiskPozvProm, &f.MTisk1PozvProm }, ((A && view) || diplomaTaken) && documents },
    { Rule::Shown, { &f.MHromDiplCis, &f.MHromDiplMCis }, !A },
    { Rule::Shown, { &f.MHromSDipl }, A },
    { Rule::Command, { &f.MHromDiplCis, &f.MHromDiplMCis, &f.MHromSDipl }, numbers },
    { Rule::Panel, { &f.PanelDiplObor }, writes("SDIPLOBOR") },
    { Rule::Command, { &f.MHromPlan }, writes("SPLAN") },
    { Rule::Shown, { &f.MStNovyStaz }, restricted || set.TraineeFaculties.Contains(CurrentFaculty) },
    { Rule::Command, { &f.MStNovy, &f.MStNovyStaz, &f.TStNovy, &f.MStNStupr }, insertStudies },
    { Rule::Shown, { &f.MStazisti }, restricted && A },
    { Rule::Command, { &f.MStazisti }, restricted && A },
    { Rule::Command, { &f.MHromNStupr, &f.MHromObor, &f.MHromVyObec }, insertStudies && view && r.akMatrika },
    { Rule::Command, { &f.TStazNavrh }, reads("SSTAZ") },
    { Rule::Command, { &f.MStZrus }, r.MayDelete(tbSTUD) && !wholeUniversity },
    { Rule::Command, { &f.MHromStudX }, view && r.akPojistovna && r.akUcha && (insertStudies || r.MayDelete(tbSTUD)) },
    { Rule::EditCommand,
      { &f.BtnSlucovaniStudii },
      writes("SOBOR") && SameCode(set.StudyMergeFaculty, CurrentFaculty) && IsFeatureOn(Feature::StudyMerging) },
    { Rule::Command, { &f.MPripravaNastav, &f.MStPriprava, &f.TStPriprava }, nextState },
    { Rule::Command, { &f.MHromPriprava, &f.MHromXnaS, &f.MHromSnaD }, view && nextState },
    { Rule::Command, { &f.MHromPostup, &f.MHromPostupPHD2 }, view && r.akStudPostup && faculty.pmSmiPostup },
    { Rule::Command, { &f.MHromPosunU }, view && insertExams },
    { Rule::Command, { &f.TSplnil, &f.TPrumBody }, reads("SSPLNIL1") },
    { Rule::Command, { &f.TPrumBod, &f.MHromPrumBod, &f.MHromPrumBodX }, view && writes("SSPLNIL1") },
    { Rule::Command, { &f.MStudPrumKeDni, &f.bbPrumKeDni }, writes("SPRUMFSV") },
    { Rule::Command, { &f.Tpojist }, writes("SPOJIST") },
    { Rule::Command, { &f.MHromKc, &f.TDKc }, writes("SDKCOD") },
    { Rule::Command, { &f.MStEmail, &f.MHromEmail, &f.MHromSMS }, r.akemaily },
    { Rule::Command, { &f.MRezSystem, &f.MHarmonogram }, anyWrite },
    { Rule::Command, { &f.MStOsoba, &f.MStFoto, &f.MStJinaVS, &f.MPodaciArch }, anyWrite || readsMore },
    { Rule::Command, { &f.MV11 }, (anyWrite || readsMore) && view },
    { Rule::Command,
      { &f.MVytizen1LF },
      (anyWrite || readsMore) && (B || SameCode(set.TeachingLoadFaculty, CurrentFaculty)) },
    { Rule::Usable,
      { &f.MTisk1AdrStitekTrv, &f.MTisk1AdrStitekKont, &f.MHromTiskAdrStitekTrv, &f.MHromTiskAdrStitekKont },
      reads("SPRIJMENI") && reads("SMESTO") },
    { Rule::Usable, { &f.MTisk1IdentStitek, &f.MHromTiskIdentStitek }, reads("SPRIJMENI") && reads("SRODC") },
    { Rule::Command, { &f.TOborRada }, group12 },
    { Rule::Command, { &f.MMSMTCZV }, anyWrite && wholeInstallation },
    { Rule::Command, { &f.MTinlib }, view && readsMore },
    { Rule::Command, { &f.TSkolitel1 }, reads("SUCIT") },
    { Rule::Command, { &f.TSkolitel2 }, reads("SUCIT2") },
    { Rule::Command, { &f.MHromKruhRozdel, &f.MImportDatStud }, writes("SKRUH") && writes("SNKRUH") },
    { Rule::Command, { &f.TZobrPlan }, reads("SPLAN") },
    { Rule::Command, { &f.MSkok, &f.MZalozky, &f.TZalozky, &f.MPridatZalozku }, reads("SPRIJMENI") },
    { Rule::Command, { &f.MHromVyplnovani }, r.akStudHrom },
    { Rule::Command, { &f.MHromZkous }, view && r.akZkousHrom && set.BulkGradeFaculties.Contains(CurrentFaculty) },

    // Documents. Who may change nothing in any agenda can look at them and save them, but makes and sends none.
    { Rule::Usable,
      { &f.mniPsemnosti1, &f.mniHromadndoruen1, &f.MOpakovaneDoruceniS, &f.mniHromadnrezervaceslajednacho1,
        &f.mniPotvrzeniPM, &f.mniHromadnimportpsemnosti1, &f.mniHromDodatElPodpis },
      documents },
    { Rule::Usable, ContractOfStudy(f), writeStudies || insertStudies },
    { Rule::Usable, { &f.MZaznamenaniDPMS }, writeStudies || insertStudies },
    { Rule::Usable, { &f.btnPRSE, &f.btnTiskPoplatku, &f.bSPTiskRozhodnuti }, documents },
    { Rule::Usable,
      { &f.Spisovsluba1, &f.mniHromadnzpracovnspisovsluby1, &f.mniZkontrolovatDS, &f.mniHromadnaKontrolaDS,
        &f.mniHromadnaVerifikaceDS },
      writeStudies },

    // Scholarships
    { Rule::Command, { &f.MStipendia1 }, stipends || r.akDP != 0 },
    { Rule::Command, { &f.MStipDetail, &f.MStipAktual, &f.MStipAktualB }, stipends },
    { Rule::Command, { &f.mniDoktStudPrijem }, r.akDP != 0 },
    { Rule::Command, { &f.MStipHromVyp, &f.MStipDodUpr }, r.akStipendia == 1 },
    { Rule::Command, { &f.MStipSoucty, &f.MStipSouctyArch, &f.MStipSouctyLim }, view && stipends },
    { Rule::Command, { &f.MStipKontr }, stipends && faculty.pmKontrPodmStip == "N" },
    { Rule::Shown, { &f.MStipSoucty }, stipends && (A || B) },
    { Rule::Shown,
      { &f.MStipDetail, &f.N16, &f.N17, &f.N18, &f.MStipSouctyArch, &f.MStipSouctyLim, &f.MStipAktual, &f.MStipDodUpr },
      stipends },
    { Rule::Shown, { &f.MStipAktualB }, stipends && view },
    { Rule::Shown, { &f.MStipKontr }, stipends && IsMultiFaculty },

    // Examinations
    { Rule::RecordCommand, { &f.MZkKam, &f.TZkKam }, readExams },
    { Rule::Command,
      { &f.MStKontrola, &f.MHromTiskKontr, &f.TKontrola, &f.MTiskPDFVyslZk, &f.MHromTiskPDFVyslZk },
      readExams },
    { Rule::Command, { &f.MZZpravy }, readExams && set.ExamReportFaculties.Contains(CurrentFaculty) },
    { Rule::Shown, { &f.bZkPDFSylabus, &f.MZkPDFSylabus }, A || B || C || D },
    // Away from the examinations their Alt letters belong to the menus and to "Návrat".
    { Rule::RecordCommand,
      { &f.MZkVyberVse, &f.MZkVyberNespl, &f.MZkVyberNesplSKR, &f.MZkVyberNesplSem, &f.MZkVyberZnak, &f.MZkOdVyber },
      true },
    { Rule::RecordCommand, { &f.MZkVyplnovani, &f.TZkVyplnovani }, readExams || writeExams },
    { Rule::RecordCommand, { &f.TJazykUroven, &f.MJazykUroven, &f.MZkZnak }, writeExams },
    { Rule::Usable, { &f.bZamekZapis, &f.bDalsiPokusZZ, &f.bDalsiPokusZK, &f.bMailSZ }, writeExams },
    { Rule::Command, { &f.TZkSplCelk, &f.MHromZkSplCelk, &f.TZkUznat }, writeExams },
    { Rule::Usable, { &f.bZapsatSZ }, writeExams },
    { Rule::Shown, { &f.bZapsatVseSZ, &f.bPrepocetSZ }, writeExams },
    { Rule::Shown, { &f.gbKLP }, SameCode(set.OrgFac08, CurrentFaculty) },
    { Rule::RecordCommand,
      { &f.MZkNovaUP,    &f.TZkNovaUp,    &f.MZkJednaNovaUP,   &f.TZkJednaNovaUP,  &f.MZkNovaPlan, &f.TZkNovaPlan,
        &f.MZkNovaPredm, &f.TZkNovaPredm, &f.MZkNovaRozdil,    &f.TZkNovaRozdil,   &f.MZkNovyCizi, &f.TZkNovyCizi,
        &f.MZkNovaPaste, &f.TZkNovaPaste, &f.MZkNovaPasteVysl, &f.MZkNovaPasteZap, &f.MZkEdit,     &f.TZkEdit,
        &f.MZkCopy,      &f.TZkCopy,      &f.MPosunZk,         &f.MZkNovaVolit,    &f.TZkNovaVolit },
      insertExams },
    { Rule::RecordCommand, { &f.MZkKopieSpl, &f.MZkKopieFak }, insertExams && !r.akRef2 },
    { Rule::Shown, { &f.MZkHromPosunP }, faculty.pmZkHPosunP },
    { Rule::RecordCommand, { &f.MZkHromPosunP }, insertExams },
    { Rule::Command, { &f.TZkRozvSt, &f.MHromGenerZk }, generation },
    { Rule::Command, { &f.MHromStudZapisSZ }, conditions },
    { Rule::Command,
      { &f.MHromStudPrepocetLhutSZ },
      readExams && writeExams && set.StateExamConditionInstallations.Contains(InstallationCode) },
    { Rule::RecordCommand, { &f.MZkCut, &f.TZkCut, &f.MZkDel, &f.TZkDel }, deleteExams },
    { Rule::Command, { &f.MHromMazatZk }, deleteExams && readsTwo },

    // History, theses, publications, plans
    { Rule::Usable, { &f.BHistOprava, &f.bDiplProhl, &f.BPublikOprava }, true },
    { Rule::Command, { &f.MPlany1, &f.MUcit }, true },
    { Rule::Usable, { &f.BHistNovy }, r.MayInsert(tbHIST) },
    { Rule::Usable, { &f.BHistZrus }, r.MayDelete(tbHIST) },
    { Rule::Shown, { &f.BHistZpet }, historyBack },
    { Rule::Usable,
      { &f.BDiplNovy, &f.BDiplZrus, &f.BDiplPotvrd, &f.btnArchivace, &f.btnFinalizace, &f.bDiplKopieStud,
        &f.bDiplKopieRigo },
      writeTheses },
    { Rule::Usable, { &f.bDiplOprava }, r.MayInsert(tbDIPL) },
    { Rule::Usable, { &f.BPublikNovy, &f.BPublikZrus }, writeTheses && !faculty.pmOBD },
    { Rule::Command, { &f.MBloky }, r.MayRead(tbBLOK) },
    { Rule::Command, { &f.MPredmety }, r.MayRead(tbPOVINN) },
    { Rule::Command, { &f.MDipl }, r.akDiplHrom },
    { Rule::Command, { &f.MOsved }, view && writeTheses },

    // Insurance
    { Rule::Command, { &f.MPojistKontrola }, insuranceCheck },
    { Rule::Command, { &f.MPojistVypocet, &f.MPojistVystup, &f.MPojistUzavreni }, insurance },
    { Rule::Command, { &f.MHlaseni }, socialReports },
    { Rule::Command, { &f.MPojist1 }, insuranceCheck || insurance || socialReports },

    // Fees
    { Rule::Shown, { &f.Bdetail, &f.BdataVypocet, &f.MPoplatky1 }, feeData },
    { Rule::Shown, { &f.BPopNew }, newFee },
    { Rule::Command, { &f.MNoveHrom }, newFee },
    { Rule::Shown, { &f.bOdstranit }, restricted || r.MayInsert(tbPOPLATKY) },
    { Rule::Shown, { &f.bTiskDohodaSpl, &f.MRefundaceFak }, A },
    { Rule::Shown,
      { &f.bbPlatby },
      set.PaymentsFaculties.Contains(f.QStudVyber.Active() && !f.QStudVyber.Empty() ? f.QStudVyber["SFAK"].Text()
                                                                                    : QString()) },
    { Rule::Shown, { &f.bKopie }, newFee && (C || (E && restricted)) },
    { Rule::Command, { &f.MSezPov1, &f.MPoplatky1 }, r.MayRead(tbPOPLATKY) },
    { Rule::Command, { &f.MHromVypln }, feeData || E || B },
    { Rule::Command, { &f.MSpustit1 }, restricted || feeGeneration },
    { Rule::Command, { &f.MHrPopl }, restricted || (fees && !A) },
    { Rule::Command, { &f.MHrPrezk }, restricted || (fees && wholeUniversity) },
    { Rule::Command, { &f.MRucPar }, restricted || fees },
    { Rule::Shown, { &f.MNactiPlatbyParovani }, restricted || C },
    { Rule::Command, { &f.MNactiPlatbyParovani }, fees },
    { Rule::Command, { &f.MOdkdy1 }, !A && notC },
    { Rule::Command, { &f.MZazSIMS1, &f.MPouziteSIMS1 }, notC },
    { Rule::Shown, { &f.chbSNePoplatky }, A || B || C },
    { Rule::Command, { &f.MRefundaceFak }, fees && wholeUniversity },
    { Rule::Usable, { &f.BsmazatChybu }, fees },

    // Computations
    { Rule::Command, { &f.MPrezkumystudia }, r.akSPrezkumy == 1 || r.akSPrezkumy == 2 },
    { Rule::Command, { &f.MHromStuprK }, codes },
    { Rule::Command, { &f.MHromFak2 }, secondFaculty },
    { Rule::Command, { &f.MDuplicity, &f.MHromVypLogin }, duplicates },
    { Rule::Command, { &f.MOznDupl }, markApplicants },
    { Rule::Command, { &f.MZkAfterPost }, promote },
    { Rule::Command, { &f.MUcha }, applicants },
    { Rule::Command, { &f.MMatrika }, r.akMatrika },
    { Rule::Command, { &f.MKontrola }, view && r.akImpoExpo },
    { Rule::Command,
      { &f.MVypocty1 },
      codes || secondFaculty || r.akDuplicity || markApplicants || promote || applicants || r.akMatrika },
    { Rule::Shown, { &f.MPovyseniSem }, stages },
    { Rule::Command, { &f.MPovyseniSem }, view && writeStudies },

    // What hangs on switches and the records service
    { Rule::Shown, { &f.bKOA, &f.bChybyKoa, &f.LChybyKOA, &f.lbChybyKOA, &f.pKOA }, agent },
    { Rule::Shown,
      { &f.LSUpozorneni, &f.EditSUpozorneni, &f.ESUpozorneni, &f.btSUpozorneni },
      IsFeatureOn(Feature::SupervisorWarnings) && SameCode(set.SupervisorWarningFaculty, CurrentFaculty) },
    { Rule::Shown, { &f.MNezpracovanaPodatelna, &f.mniN32 }, IsSpslActive() },
    { Rule::Shown, { &f.mniHromDodatElPodpis }, faculty.pmDodPodpis },
    { Rule::Command, { &f.mniHromGenerRozhDSP }, !(A && wholeUniversity) },
  };
}

// Seeing and editing differ. The row of LZdravOmez opens with any level above 0 or with the switch
// alone; editing needs level 2 and the switch together. Level 2 with the switch off can therefore
// look but not edit, and so can level 0 with it on.
bool MayEditSpecificNeeds() { return CurrentRights.akZdravOmez == 2 && IsFeatureOn(Feature::SpecificNeeds); }

// Starts as true so that SetUpStudyFieldsOnce does nothing before the first run of
// SetupStudentWindow, which alone sets the real value.
static bool fieldsAreSetUp = true;  // the rights on fields are laid on them through an open study

// May run with or without an open study, and more than once. The general rights on fields come
// first, then the exceptions and the table, so that what is more particular has the last word over
// them.
void SetupStudentWindow() {
  TFStudent& f = *FStudent;
  // Assigned on every run, not just raised: a run with the study closed takes the flag back to
  // false, and the fields are set up again at the next open study.
  fieldsAreSetUp = f.QStud1.Active();
  if (fieldsAreSetUp) {
    ApplyFieldGroupTags(f.QStud1, f.StudyFieldGroups);
    ApplyFieldRightsToForm(f.QStud1, f, CurrentRights.StudPolozkyCist, CurrentRights.StudPolozkyPsat);
  }
  // Comes after the rights on fields, so that the field is read-only for everybody, whatever right
  // those gave. Only installation C shows it as a white field; elsewhere it has the colour of the
  // form.
  const bool webId = AtInstallation(Settings().InstallationC);
  f.editSWebId.Tag = webId ? -1 : 99999;
  f.editSWebId.SetReadOnly(true);
  f.editSWebId.SetGround(webId ? clWhite : clBtnFace);
  ApplyRightsRows(RightsRows(f));
  SetCaptions(f);
  SetStudyEditability(false, false);
  UpdateControlAgentButton(true);

  NactiPromoce();
  // Empty when no study is open and also when the open record has no SIDENT. SIDDIPL is then not
  // read, but the calls below are still made with empty keys, so each label is handled on every
  // run.
  const QString sident = f.QStud1.Active() ? f.QStud1["SIDENT"].Text() : QString();
  NastavTerminPromoce({ .TermId = sident.isEmpty() ? QString() : f.QStud1["SIDDIPL"].Text(),
                        .Place = &f.LSIdDiplKde,
                        .Time = &f.LSIdDiplKdy });
  NastavDatTiskRozh(sident, &f.LDatTisk);
  NastavExInstitut(sident, f.LExInstitut);
}

// Does its work once after a setup without a study. It repeats the whole of SetupStudentWindow,
// not just the fields, and that run sets the flag, so later calls stop at the first test. Called
// while QStud1 is still closed it changes nothing and leaves the work for the next call.
void SetUpStudyFieldsOnce() {
  if (!fieldsAreSetUp && FStudent->QStud1.Active()) SetupStudentWindow();
}
