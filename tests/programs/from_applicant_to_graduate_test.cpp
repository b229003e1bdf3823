// One person's way through all three programs: an applicant from the web is refused, appeals, is admitted by the
// rectorate, studies and graduates. Every step is taken in the windows in which the offices take it.
#include <QScopedValueRollback>

#include "../workshop/partners/web_application.h"
#include "database/consistency.h"
#include "domain/documents/stored_pdfs.h"
#include "domain/documents/window/documents_window.h"
#include "domain/reports/window_scripts.h"
#include "domain/requests/incoming_documents.h"
#include "own_settings.h"
#include "programs/appeals/running_appeals_window.h"
#include "programs/applicant/record/open_applications.h"
#include "programs/start/role_choice.h"
#include "programs/student/exams/exam_results_window.h"
#include "programs/student/running_window.h"
#include "records_service_in_use.h"
#include "shell/session_registration.h"

namespace {

// Beata waits on the web and has paid. Everybody else studies or has applied already, and must stay as he is.
const QString kUniversity = kStudies + ";" + kOpenApplications + R"(
  update PARAMS set PAPOPLATKYPR = 'A', PASPSLPOVOLZADOSTP = 'A';
  update KVIRREAL set STAV = 'A' where KVIR_ID = 28007;
  delete from UPREZKUM; delete from UZADOSTI; delete from DORUCOVANI;
  insert into WUCHA (UIDENT, USKR, UPLATNA, UFAK, UFID, UDRUH, UFST, UOBOR, UBEH, URODC, UPOHL, UOBC, UPRIJMENI, UJMENO,
                     UTRVCR, UULICE, UCPORI, UMESTO, UPSC, UKROK, UOBEC, USTAT, URSTAT, UMAIL, UODKUD, URMAT, UICO, USTATSS, UDT)
  values (501, '2027', 'A', '90010', 1, 'B', 'D', 'BINF', '1', '0553150004', '2', '203', 'Webová', 'Beata',
          'A', 'Lipová', '7', 'Zkušebov', '90010', '9001', '900001', '203', '203', 'beata@posta.test', '2', '2027',
          '900000010', '203', date '2026-12-10');
  insert into UPPRILOHA (UPPID, UPUWEBID, UPSKR, UPPAPLIKACE) values (901, 501, '2027', 'DSS');
  insert into FISPRIJ (ID, FAKULTA, CASTKA, ZNAMENKO, CASTKA_MENA, PRIPSANO, VAR_SMB, SPEC_SMB, NAZEV_UCTU)
  values (1, '90010', 800, '+', 'CZK', date '2026-12-12', '41', '501', 'Webová Beata'))";

struct Way {
  TestHouse House{ kUniversity };
  const OwnSettings Kept;
  RecordsServiceInUse Service{ House };
  WebApplicationStandIn Web{ House.File() };
  WindowScripts In;
  // Taken before the first step and compared with a fresh Rest() at the end.
  const QString Others = Rest();
  const QStringList Contradicted = Contradictions(MainSession().Database());  // by the rows of the tests

  // What the offices keep of everybody else.
  QString Rest() {
    QStringList rows;
    // Bounded by keys instead of whole tables, because Beata's own study, application, fee, thesis
    // and exams are added to the same tables. The order by keeps the text the same for the same
    // rows.
    for (const char* query :
         { "* from STUDIUM where SIDENT in (901, 902) order by SIDENT",
           "* from PRIHLASKA where UIDENT between 801 and 805 order by UIDENT",
           "* from OSOBA where OIDENT in (811, 812, 813, 911, 912) order by OIDENT",
           "* from POPLATKY where ID <= 2 order by ID", "* from DIPL where DIDENT < 901 order by DID",
           "* from ZKOUS where ZIDENT < 901 order by ZIDENT, ZMARX, ZNSEM" })
      rows << House.Rows(QString("select ") + query);
    return rows.join('\n');
  }
  // Moves the whole setting to another academic year. It is called while no program window is
  // open, so the next window starts with the new date and parameters.
  void Begin(const QString& academicYear, const QString& now) {
    House.SetNow(now);
    House.Run("update PARAMS set PAAKTSKR = '" + academicYear + "'");
    // The row was changed by plain SQL, so the parameters have to be read again before the year of
    // the fees is set from them.
    RecordsServiceInUse::ReloadParameters();
    SetFeesAcademicYear();
  }
  // Takes the newest letter of the type. DORUCOVANI was emptied at the start, so what is found was
  // made on this way.
  QString Letter(const QString& type) {
    return TextOfPdf(
        StoredPdf(House.Value("select max(ID) from DORUCOVANI where TYPSOUBORU = '" + type + "'").toInt()));
  }
  // Finds Beata by her number on the web, which stays the same throughout, while UIDENT and
  // USIDENT are given out on the way. Joining several columns with || lets one comparison check
  // them together.
  std::string Application(const QString& columns) {
    return House.Value("select " + columns + " from PRIHLASKA where UWEBID = 501").toStdString();
  }
  // Goes from the application through USIDENT to the study and on to the person, so it finds a row
  // only once the application has been transferred to a study.
  std::string Study(const QString& columns) {
    return House
        .Value("select " + columns +
               " from STUDIUM, PRIHLASKA, OSOBA"
               " where SIDENT = USIDENT and OIDENT = SOIDENT and UWEBID = 501")
        .toStdString();
  }
};

// Fills the fields in the order given.
void Enter(TForm& form, const std::vector<std::pair<QString, QString>>& typed) {
  for (const auto& [field, text] : typed) Window{ form }.TypeInto(field, text);
}

// ---- the faculty's admission office

void TakeOverFromWeb(Way& way, ApplicantWindow& talmira) {
  // 501 is the UIDENT of her row in WUCHA and later the UWEBID of the application.
  way.In["FWebCislo"] = [](Window number) {
    number.TypeInto("eCislo", "501");
    number.Click("BOK");
  };
  way.In["FStudos"] = [](Window person) { person.Click("BOK"); };
  talmira->MStWNovy.Click();
  REQUIRE(talmira->Editing());
  // Enter stores the new application; up to here it is only being edited.
  Press("Enter");
  CHECK(talmira.Said.Take() == "");
  CHECK(talmira->Listed("CJMENO") == "Webová Beata");
  // UVPR 90, then N for UPLATBA and N for UPRIJAT. The bank already has her money, but the
  // application does not know of it until the payment is paired.
  CHECK(way.Application("UVPR || UPLATBA || UPRIJAT") == "90NN");
}

void TakeThePayment(Way& way, ApplicantWindow& talmira) {
  way.In["FParovaniVQ"] = [](Window pairing) {
    // The bank's row carries 501 as its specific symbol, her web number, so this search brings the
    // two together.
    pairing.Get<TRadioGroup>("rgDohledej").SetText("spec. symb.");
    pairing.Click("bHledejP");
    pairing.Click("bSparuj");
    pairing.Click("BKonec");
  };
  talmira->MPoplParovani.Click();
  CHECK(talmira.Said.Take() == "Párování bylo úspěšné.");
  talmira->NastavActivePage(talmira->TSPoplatky);
  // The 800 CZK received must leave nothing owing, and UPLATBA turns from N to A.
  CHECK(talmira->qPoplatky["CVYSEDLUHU"].Text() == "0,00");
  CHECK(way.Application("UPLATBA") == "A");
}

void AcceptTheCertificate(Way& way, ApplicantWindow& talmira) {
  talmira->NastavActivePage(talmira->tsPrilohy);
  // The attachment is found by its kind, because the approval applies to the current row.
  REQUIRE(talmira->FDokumenty->qPriloha.Locate({ "UPPAPLIKACE" }, { "DSS" }));
  talmira->FDokumenty->bSchval.Click();
  talmira->NastavActivePage(talmira->TSAbsVS);
  talmira->MStEdit.Click();
  // Approving the attachment does not replace the tick in the record itself, so both are done, and
  // "AA" asks for UPODKLADY and UVZDELANI together.
  ClickOn(talmira->chbUVzdelani);
  Press("Enter");
  // doctest evaluates INFO only when it has something to report, such as a failed check in the
  // same scope. While the checks pass, Take() is not run and the messages stay where they are.
  INFO(talmira.Said.Take());
  CHECK(way.Application("UPODKLADY || UVZDELANI") == "AA");
}

void ScoreTheExam(Way& way, ApplicantWindow& talmira) {
  talmira->NastavActivePage(talmira->TSZkousky);
  talmira->MStEdit.Click();
  Enter(*FUchazec, { { "EditUZk1", "12" }, { "EditUZk2", "8" } });
  Press("Enter");
  INFO(talmira.Said.Take());
  // 12 + 8 = 20 is the UZK; the second 20 is the UVPR, which has moved on from 90.
  CHECK(way.Application("UZK || ' ' || UVPR") == "20 20");
}

void Refuse(Way& way, ApplicantWindow& talmira) {
  way.In["FRozhOK"] = [](Window decision) {
    decision.TypeInto("eDatum2", "21.12.2026");
    decision.Click("btnPDF");
  };
  talmira->MTisk1Rozh.Click();
  talmira->NastavActivePage(talmira->tsPisemnosti);
  TFPisemnosti& documents = *talmira->FPisemnosti;
  // The letter is read back from the store under the ID of the row shown, so the test sees the PDF
  // as it was kept and not just a row about it.
  CHECK(TextOfPdf(StoredPdf(documents.Column("ID").toInt())).contains("Webová"));
  documents.btnDorucitPis.Click();
  // The column is filled by the delivery, so the refusal has really been sent before she appeals.
  CHECK(documents.Column("DATUMODESLANI") != "");
  INFO(talmira.Said.Take());
}

void ReceiveTheAppeal(Way& way, ApplicantWindow& talmira) {
  // A week after the refusal of 21 December; the request below carries the same day.
  way.House.SetNow("2026-12-28 10:00:00");
  // Names the file for the file dialog, so it has to be set before the script clicks
  // btnPripojitPDF.
  way.In.SavesAs(FileWith(PdfSaying("odvolání"), "odvolani.pdf"));
  way.In["FormZadosti"] = [](Window request) {
    Enter(request.Form, { { "EditTYP", "P" }, { "EditDZADOST", "28.12.2026" } });
    request.Click("btnPripojitPDF");
    request.Click("btnOK");
  };
  talmira->NastavActivePage(talmira->tsPrilohy);
  talmira->FDokumenty->btnFindZadost.Click();
  // The second half of the step: the recorded appeal is handed over in bulk. UPREZKUM and
  // UPREZKUMPREDAN are then both A, and UVPRPREZKUM stays X until the rectorate decides.
  way.In["FHrVypPrez"] = [](Window appeals) {
    appeals.Click("btnVse");
    appeals.Click("BPredat");
    appeals.Click("BZmiz");
  };
  talmira->MHromPrezkumPredan.Click();
  INFO(talmira.Said.Take());
  CHECK(way.Application("UPREZKUM || UPREZKUMPREDAN || UVPRPREZKUM") == "AAX");
}

// ---- the rectorate

void AdmitOnAppeal(Way& way) {
  // Sets CurrentFaculty to the code of the installation for this function and restores the faculty
  // on return, so the enrolment runs under it again. Declared before the window, it still holds
  // while the window is destroyed.
  const QScopedValueRollback rectorate(CurrentFaculty, InstallationCode);
  AppealsWindow quendol(3, 2, { "Ano" });
  // The rectorate opens the application by the key it got when taken over from the web, so the
  // appeal has to have been handed over under that same key.
  REQUIRE(quendol->LocateRecord(QString::fromStdString(way.Application("UIDENT"))));
  quendol->MStEdit.Click();
  // The referent is the lowest code in ZAM_BEZ_RC, so the value exists whatever the table holds.
  const QVariantMap decided{ { "UPDPRIJETIVESK", QDate(2026, 12, 28) },
                             { "UPREFERENT", way.House.Value("select min(KOD) from ZAM_BEZ_RC") },
                             { "UPDVYSLEDEK", QDate(2026, 12, 28) },
                             { "UPVYSLEDEK", "A" },
                             { "UPZVEREJNIT", "A" },
                             { "UIODUVOD", "Odvolání se vyhovuje." } };
  // QVariantMap is sorted by key, so UIODUVOD is set first and UPZVEREJNIT last, whatever the
  // order written above. A field that must follow another would need a different container.
  for (const auto& [column, value] : decided.asKeyValueRange()) quendol->QUPrezkum[column].Set(value);
  quendol->BUchaPostRefresh.Click();
  CHECK(quendol.Said.Take() == "");
  way.In["frmTiskVyzvy"] = [](Window signatory) {
    signatory.TypeInto("eProdekanVL", "Jan Malý");
    signatory.Click("btnTisk");
  };
  quendol->NastavActivePage(quendol->TSioduvod);
  quendol->btnPDF.Click();
  INFO(quendol.Said.Take());
  // The sentence was set as UIODUVOD above, so finding it proves that the newest decision is this
  // one and not the refusal.
  CHECK(way.Letter("ROZHOD").contains("Odvolání se vyhovuje."));
  // UVPRPREZKUM goes from X to R and UPRIJAT from N to A. The admission is what the transfer to a
  // study builds on.
  CHECK(way.Application("UVPRPREZKUM || UPRIJAT") == "RA");
}

// ---- the faculty's study office

void Enrol(Way& way, RunningWindow& korvel) {
  // The transfer creates the study and writes its key into USIDENT, so that key can be read only
  // after MUcha has been clicked.
  way.In["FUchStud"] = [](Window transfer) {
    transfer.Click("BPracuj");
    transfer.Click("BZmiz");
  };
  korvel->MUcha.Click();
  REQUIRE(korvel->LocateRecord(QString::fromStdString(way.Application("USIDENT"))));
  CHECK(korvel->QStud1["SSTAV"].Text() == "X");

  korvel->NastavActivePage(korvel->TSStav);
  korvel->MStEdit.Click();
  // A transferred study waits in state X; the date of enrolment and state S make her a student.
  Enter(*FStudent, { { "EditSDZapis", "4.10.2027" }, { "EditSSTAV", "S" } });
  Press("Enter");
  // Plans are assigned in bulk after the enrolment has been stored. The result "S1BINF2020" reads
  // as state S, year 1 and plan BINF2020.
  way.In["FHromPlan"] = [](Window plans) {
    plans.Click("BPracuj");
    plans.Click("BZmiz");
  };
  korvel->MHromPlan.Click();
  INFO(korvel.Said.Take());
  CHECK(way.Study("SSTAV || SROC || SPLAN") == "S1BINF2020");
}

// Shared by both ways of taking subjects: the command passed in decides whether they come from the
// plan or from a list of codes.
void TakeSubjects(Way& way, RunningWindow& korvel, TMenuItem& command, const QString& year) {
  // Captures by copy, because the script stays in way.In after this function has returned, when a
  // reference to year would no longer be valid.
  way.In["FZkKam"] = [=](Window settings) {
    settings.TypeInto("ESKR", year);
    settings.Click("BOk");
  };
  // Enrols the subjects even when the check of them has something to report.
  way.In["FChybyZapisu"] = [](Window findings) { findings.Click("BZapsat"); };
  korvel->NastavActivePage(korvel->TSZkousky);
  command.Click();
}

void Pass(Way& way, RunningWindow& korvel, const QString& subject, const QString& day) {
  way.In["FHromZk2"] = [=](Window window) {
    auto& results = static_cast<TFHromZk2&>(window.Form);
    // The bulk window lists several exams, and what is typed goes to the current row, so the
    // subject has to be found first.
    REQUIRE(results.qZk.Locate({ "ZPOVINN" }, { subject }));
    for (const auto& [column, text] : { std::pair{ "ZKVYSL", QString("1") }, { "ZKDATUM1", day } }) {
      results.GZk.SetCurrentColumn(*results.GZk.FindColumn(column));
      Type(text);
      // The typed text has to leave the cell before the next column becomes current, and Post()
      // below has to store the row before the window is closed.
      results.GZk.StoreTypedText();
    }
    results.qZk.Post();
    window.Click("BZmiz");
  };
  korvel->MZkVyplnovani.Click();
  INFO(korvel.Said.Take());
  // Back in the student window the result is read from its own data, which shows that it was
  // stored and read again.
  REQUIRE(korvel->QZkous.Locate({ "ZPOVINN" }, { subject }));
  CHECK(korvel->QZkous["ZVYSL"].Text() == "1");
}

void ChargeAndCall(Way& way, RunningWindow& korvel) {
  way.In["FPopEditVQ"] = [](Window fee) {
    // Sets the field behind the list instead of picking an item from it; the amount is then worked
    // out by the button for this type of fee.
    fee.Get<TDBLookupComboBox>("lcbTyp").BoundField()->Set("XROZLOZ");
    fee.Click("bXDejCastku");
    fee.Click("bOKbasic");
  };
  korvel->NastavActivePage(korvel->TSPoplatky);
  korvel->BPopNew.Click();
  // The same window opens a second time for the stored fee, now to print the call. This script
  // takes the place of the one above, so it may be set only after BPopNew has done its work.
  way.In["FPopEditVQ"] = [](Window fee) {
    fee.Click("btnTiskVyzva");
    fee.Click("bOKbasic");
  };
  // Replaces the script left by the appeal, which would type a signatory and press another button.
  way.In["frmTiskVyzvy"] = [](Window letter) { letter.Click("btnPDF"); };
  korvel->Bdetail.Click();
  INFO(korvel.Said.Take());
  // Nobody typed the 500 CZK, so the sum in the letter has to come from the fee stored in the
  // first round.
  CHECK(way.Letter("VYZVP1").contains("byl Vám vyměřen poplatek spojený se studiem ve výši 500 CZK"));
}

void WriteThesis(Way& way, RunningWindow& korvel) {
  // Used from inside the next window: BNova in DiplGrid opens DiplEdit, and BPridelit then assigns
  // the new thesis to the student.
  way.In["DiplEdit"] = [](Window thesis) {
    Enter(thesis.Form, { { "eDTyp", "B" },
                         { "eDSkR", "2029" },
                         { "eDCNazev", "Grafy" },
                         { "eDANazev", "Graphs" },
                         { "eDUstav", "INF" },
                         { "eDVedouci", "00021" } });
    thesis.Click("BtnOK");
  };
  way.In["DiplGrid"] = [](Window theses) {
    theses.Click("BNova");
    theses.Click("BPridelit");
  };
  korvel->NastavActivePage(korvel->TSDipl);
  korvel->BDiplNovy.Click();
  INFO(korvel.Said.Take());
  // Read from the student's own theses, so it holds only if the thesis was assigned and not merely
  // created.
  CHECK(korvel->QDiplS["NAZEV"].Text() == "Grafy");
}

void Graduate(Way& way, RunningWindow& korvel) {
  // Relies on the steps before: the thesis is written and the final exams have been passed.
  way.In["FEAbs"] = [](Window graduation) {
    Enter(graduation.Form, { { "EditSSKR", "2029" }, { "EditSDStav", "20.6.2030" }, { "EditSCVyslSZ", "1" } });
    graduation.Click("BtnOK");
  };
  korvel->MStAbsolv.Click();
  INFO(korvel.Said.Take());
  CHECK(way.Study("SSTAV || ' ' || OTITUL") == "A Bc.");
  korvel->NastavActivePage(korvel->TSDipl);
  // Graduation has to reach further than the study: the thesis gets its O, and the list of
  // students shows the new state without being refreshed by hand.
  CHECK(korvel->QDiplS["DOBHAJOBA"].Text() == "O");
  CHECK(korvel->QStudVyber["SSTAV"].Text() == "A");
}

}  // namespace

// The order of the steps is the order of the offices, and each builds on rows left by the one
// before, so a failure early on tends to bring others after it.
TEST_CASE("from applicant to graduate: refused, admitted on appeal, and a bachelor in the end") {
  // Declared outside the blocks, so the database outlives all the windows opened over it.
  Way way;
  {
    // The block closes the admission office's window before the rectorate opens its own.
    ApplicantWindow talmira({ "Ano" });
    RegisterDbSession();
    RoleReferent = "REFP";
    TakeOverFromWeb(way, talmira);
    TakeThePayment(way, talmira);
    AcceptTheCertificate(way, talmira);
    ScoreTheExam(way, talmira);
    Refuse(way, talmira);
    ReceiveTheAppeal(way, talmira);
  }
  AdmitOnAppeal(way);
  way.Begin("2027", "2027-10-04 09:00:00");
  {
    RunningWindow korvel({ "Ano" });
    Enrol(way, korvel);
    // INF101, passed further down, has to come from this step, since the later list of codes holds
    // only the two final exams.
    TakeSubjects(way, korvel, korvel->MZkNovaPlan, "2027");
    ChargeAndCall(way, korvel);
  }
  // The academic year is named after the year it begins in, so June 2030 still belongs to 2029.
  way.Begin("2029", "2030-06-20 16:00:00");
  RunningWindow korvel({ "Ano" });
  // A new window does not know whom the former one showed, so she has to be found again.
  REQUIRE(korvel->LocateRecord(QString::fromStdString(way.Application("USIDENT"))));
  WriteThesis(way, korvel);
  way.In["FZkouskyMemo"] = [](Window codes) {
    codes.Get<TMemo>("Memo1").SetLines({ "SZINF", "SZOBH" });
    codes.Click("BOKNeukazovat");
  };
  // MZkNovaPredm asks for the codes in FZkouskyMemo, so the script above has to be in place before
  // this call.
  TakeSubjects(way, korvel, korvel->MZkNovaPredm, "2029");
  // The date lies in the year in which the subject was taken, although the result is entered only
  // now.
  Pass(way, korvel, "INF101", "10.1.2028");
  Pass(way, korvel, "SZINF", "18.6.2030");
  Pass(way, korvel, "SZOBH", "20.6.2030");
  Graduate(way, korvel);
  // Nothing on the way may have touched anybody else's rows.
  CHECK(way.Rest().toStdString() == way.Others.toStdString());
  // The test data hold contradictions of their own, so the list is compared with the one from the
  // start and not with an empty one.
  CHECK(Contradictions(MainSession().Database()).join('\n').toStdString() == way.Contradicted.join('\n').toStdString());
}
