/*
 * Runs the history tab of the student window against a test database and compares the rows of
 * HIST, and what the user is told, with expected text. A shared fixture opens study 902 on that
 * tab, and its Enter drives the editor window by a script, for a new row or a correction. Tests of
 * cancelling and restoring press the tab's buttons directly and set the user's class in
 * CurrentRights first. What is expected later in a test builds on the rows its earlier steps left.
 */
#include "domain/codelists/code_list_combos.h"
#include "domain/reports/window_scripts.h"
#include "programs/student/record/history_editor.h"
#include "programs/student/record/history_row_window.h"
#include "programs/student/running_window.h"

static const HouseStep noHistory([] {}, [] { HistoryEditor().QHist.Close(); });  // it outlives the window

namespace {

using Entries = std::vector<std::pair<const char*, const char*>>;  // control and text, or "LIST:code" for a combo box

// Members are built in this order and destroyed in reverse, so the database exists before the
// window opens and is still there when it closes. Rows passed in are run after kStudies, before
// the window reads anything.
struct HistoryTabOpen {  // of the study 902
  TestHouse House;
  RunningWindow Main;
  WindowScripts Windows;
  explicit HistoryTabOpen(const QString& rows = {}) : House(kStudies + ";" + rows), Main({ "Ano" }) {
    REQUIRE(Main->LocateRecord("902"));
    Main->NastavActivePage(Main->TSPrubeh);
  }
  // Without a kind it corrects the current row. Returns what the user was told.
  std::string Enter(std::optional<HistoryKind> kind, const Entries& entries) {
    // The script has to be in place before the button below is clicked, since the click opens the
    // editor. It refers to the arguments of this call, so each Enter installs its own.
    Windows["FHistEdit"] = [&](Window editor) {
      if (kind) editor.Get<TRadioGroup>("RGvyber").SetItemIndex(int(*kind));
      // This is only a default: the entries follow it and may overwrite it, as those with another
      // EditDatum do.
      if (kind) editor.Get<TEdit>("EditDatum").SetText("1.3.2026");
      for (const auto& [name, text] : entries) {
        if (auto* combo = dynamic_cast<TComboBox*>(&editor.Get<TControl>(name))) {
          REQUIRE(SelectComboCode(QString(text).section(':', 0, 0), QString(text).section(':', 1), *combo));
          // "STAV:P" is split into the list STAV and the code P. The handler is then called here,
          // so that whatever the editor does on a choice has happened before the next entry is
          // filled in.
          if (combo->OnChange) combo->OnChange(combo);
        } else {
          editor.Get<TControl>(name).SetText(text);
        }
      }
      if (editor.Get<TButton>("BtnOK").Visible()) editor.Click("BtnOK");
      // A refused entry leaves the editor open, and a row that cannot be corrected may show no OK
      // button. Leaving by BtnNavrat ends the window in both cases, so the click that opened it
      // can return.
      if (editor.Form.ModalResult != mrOk) editor.Click("BtnNavrat");
    };
    (kind ? Main->BHistNovy : Main->BHistOprava).Click();
    return Main.Said.Take();
  }
  // Columns are separated by bars and a null leaves nothing between them, so an empty table gives
  // an empty text. HSKR is not among the columns, which lets a test change it and still expect the
  // same result.
  QString Stored() {
    return House.Rows("select HTAB, HIDENT, HTYP, HPODTYP, HINFO, HPOZN, HTRIDA from HIST order by HID").join('\n');
  }
};

}  // namespace

TEST_CASE("history: each kind of row is entered, and comes back unchanged from a correction") {
  using enum HistoryKind;
  // The third member is the whole stored row. An end date or a state code lands in HINFO: 1.6.2026
  // becomes 01.06.2026 and 276 becomes *276. The apostrophe in d'Arc has to pass through the SQL
  // unharmed.
  const std::tuple<HistoryKind, Entries, const char*> cases[] = {
    { State, { { "CBstav", "STAV:S" }, { "EditDo", "1.6.2026" } }, "S|902|S|S|01.06.2026||6" },
    { State, { { "CBstav", "STAV:V" }, { "EStat", "276" } }, "S|902|S|V|*276||6" },
    { Field, { { "editObor", "BINF" }, { "EPozn", "dříve" } }, "S|902|M|O|BINF|dříve|6" },
    { Form, { { "CBstav", "FST:E" } }, "S|902|M|F|E||6" },
    { Referent, { { "editObor", "REFP" } }, "S|902|Z|R|REFP||2" },
    { Points, { { "CBstav", "SPLNIL:S" }, { "EHodnota", "150" } }, "S|902|P|S|150||4" },
    { Note, { { "EPozn", "d'Arc" } }, "S|902|*|||d'Arc|1" },
    { Admission,
      { { "EHodnota", "1,2" }, { "EZkousky", "85 b." } },
      "S|902|A|||SŠ prům.: 1,2                 Přij.: 85 b.|2" },
    { Payment, { { "EHodnota", "-500" } }, "S|902|K||-500||4" },
  };
  for (const auto& [kind, entries, stored] : cases) {
    // A fresh database for each kind keeps HIST at one row, which the correction and the single
    // value read below rely on.
    HistoryTabOpen tab;
    CHECK(tab.Enter(kind, entries) == "");
    CHECK(tab.Stored() == QString(stored));
    CHECK(tab.Enter({}, { { "EditSkr", "2025" } }) == "");
    CHECK(tab.Stored() == QString(stored));
    // Proves that the correction was really written and not just skipped: the 2025 typed into
    // EditSkr is there, followed by the user and a zero.
    CHECK(tab.House.Value("select HSKR || HKDO || HSIMS from HIST") == "2025REFERENT0");
  }
}

TEST_CASE("history: the end of an individual plan can be taken back") {
  HistoryTabOpen tab;
  tab.Enter(HistoryKind::Isp, { { "CBstav", "ISP:R" }, { "EditDo", "1.6.2026" } });
  CHECK(tab.Stored() == "S|902|I|R|01.06.2026||4");
  CHECK(tab.Enter({}, { { "EditDo", "" } }) == "");
  CHECK(tab.Stored() == "S|902|I|R|||4");

  // The row changes behind the window's back, which still holds it without a note. The correction
  // must then be refused and name the present value instead of overwriting it.
  tab.House.Run("update HIST set HPOZN = 'kolega'");
  const std::string refused = ErrorsShown([&] { tab.Enter({}, { { "EPozn", "x" } }); });
  CHECK_MESSAGE(refused.find("Poznámka: nyní \"kolega\"") != std::string::npos, refused);
}

TEST_CASE("history: what is refused leaves no row") {
  using enum HistoryKind;
  HistoryTabOpen tab;
  // The cases below keep a bare pointer into this array, so it has to live as long as they do.
  const QByteArray district = tab.House.Value("select min(KOD) from KROK").toUtf8();
  // Several cases sit exactly on a limit: an end on 1.3.2026 equals the default start, and
  // 14.9.2026 equals the date of the current state that the message quotes. Equal dates are
  // refused too. All cases share one database, so a row wrongly stored by any of them would show
  // in the check for an empty table below.
  const std::tuple<HistoryKind, Entries, const char*> cases[] = {
    { State, {}, "studijní stav" },
    { State, { { "CBstav", "STAV:S" }, { "EditSkr", "2027" } }, "Akad. rok" },
    { State, { { "CBstav", "STAV:S" }, { "EditDo", "1.3.2026" } }, "Datum od" },
    { State, { { "CBstav", "STAV:S" }, { "EditDatum", "14.9.2026" } }, "před aktuálním stavem (14.09.2026)" },
    { State, { { "CBstav", "STAV:S" }, { "EditDatum", "14.9.2025" } }, "před zápisem do studijního programu" },
    { Referent, { { "editObor", "REFH" } }, "Referent" },  // of another faculty
    { Note, { { "EditDatum", "" } }, "Datum" },
    { District, { { "editObor", district.data() } }, "odjakživa" },
  };
  for (const auto& [kind, entries, told] : cases) {
    const QString said = QString::fromStdString(tab.Enter(kind, entries));
    CHECK_MESSAGE(said.contains(told), said);
  }
  // With the address dated 1 March, the default date of 1 March is still refused and 28 February
  // is accepted. The row then belongs to the person, O and 912, not to the study.
  tab.House.Run("update OSOBA set ODADR = date '2026-03-01' where OIDENT = 912");
  CHECK(tab.Enter(District, { { "editObor", district.data() } }).starts_with("Datum platnosti \"od\""));
  CHECK(tab.Stored() == "");
  CHECK(tab.Enter(District, { { "editObor", district.data() }, { "EditDatum", "28.2.2026" } }) == "");
  CHECK(tab.Stored().startsWith("O|912|Z|K|"));
}

TEST_CASE("history: a row is cancelled in steps, restored and deleted, as far as the user's class goes") {
  HistoryTabOpen tab(R"(
    insert into HIST (HID, HTAB, HIDENT, HTYP, HPODTYP, HTRIDA, HDT) values (1, 'S', 902, 'M', 'N', '6', date '2026-01-01');
    insert into HIST (HID, HTAB, HIDENT, HTYP, HPODTYP, HTRIDA) values (2, 'S', 901, 'M', 'N', '6'))");
  // The steps build on each other, so their order matters. Class 5 cannot touch a row of class 6;
  // class 6 raises it to 7 and gets no further; class 9 raises it to 9 and can bring it back to 6;
  // class 0 deletes it. The second digit is the row of study 901, which must stay 6 throughout.
  const struct {
    int UsersClass;
    TButton& Button;
    const char* Classes;
    Color Ground;
  } steps[] = {
    { 5, tab.Main->BHistZrus, "66", clWindow },
    { 6, tab.Main->BHistZrus, "76", tab.Main->shLegPrubeh02.Ground() },
    { 6, tab.Main->BHistZrus, "76", tab.Main->shLegPrubeh02.Ground() },
    { 9, tab.Main->BHistZrus, "96", tab.Main->shLegPrubeh01.Ground() },
    { 9, tab.Main->BHistZpet, "66", clAqua },
    { 0, tab.Main->BHistZrus, "6", clWindow },
  };
  for (const auto& step : steps) {
    CAPTURE(&step - steps);
    CurrentRights.akHTrida = step.UsersClass;
    step.Button.Click();
    CHECK(tab.House.Rows("select HTRIDA from HIST order by HID").join("") == step.Classes);
    CellStyle style;
    tab.Main->GHist.OnCellStyle(HistoryEditor().QHist["HROC"], style);
    CHECK(style.Ground == step.Ground);
  }
  tab.Main.Said.Take();
  // Row 1 is deleted and row 2 belongs to another study, so there is nothing left here to open.
  Press("Enter");
  CHECK(tab.Main.Said.Take() == "Není co");
}

TEST_CASE("history: the length of study that a graduate's supervisors are rewarded for follows his interruptions") {
  // From 1 October 2025 to 1 October 2026 there are 365 days. The interruption entered below
  // starts on 1 March and the stored state S follows on 11 March, which takes off 10 days and
  // leaves 355. Both studies have a reward, but only that of 902 may change.
  HistoryTabOpen tab(R"(
    update STUDIUM set SDRUH = 'D', SSTAV = 'A', SDSTUPR = date '2025-10-01', SDSTAV = date '2026-10-01';
    delete from ODMENA; insert into ODMENA (ID, ODELKA, OSUMA) select SIDENT, 365, 20000 from STUDIUM;
    insert into HIST (HID, HTAB, HIDENT, HTYP, HPODTYP, HDATUM, HTRIDA) values (1, 'S', 902, 'S', 'S', date '2026-03-11', '6'))");
  const QString lengths = "select ODELKA from ODMENA order by ID";
  const auto says = [](int from, int to) {
    return QString("Délka studia pro odměnu školitelů se změnila z %1 na %2 dní. Zkontrolujte výši odměny.")
        .arg(from)
        .arg(to)
        .toStdString();
  };
  CHECK(tab.Enter(HistoryKind::State, { { "CBstav", "STAV:P" }, { "CBduvod", "PSTAV:1" } }) == says(365, 355));
  CHECK(tab.House.Rows(lengths) == QStringList{ "365", "355" });
  CurrentRights.akHTrida = 6;
  // The cancel button works on the current row, so the interruption has to be found first.
  // Cancelling gives the 10 days back and restoring takes them off again.
  REQUIRE(HistoryEditor().QHist.Locate({ "HPODTYP" }, { "P" }));
  tab.Main->BHistZrus.Click();
  CHECK(tab.Main.Said.Take().ends_with(says(355, 365)));
  tab.Main->BHistZpet.Click();
  CHECK(tab.Main.Said.Take() == says(365, 355));
}

TEST_CASE("history: whoever enters a forgotten interruption hears which of its months have been paid") {
  // Only March is to be reported. February precedes the interruption, April was paid and taken
  // back so its sum is zero, May is marked N, and June is when the student is studying again.
  HistoryTabOpen tab(R"(
    update STUDIUM set SSTAV = 'S', SDSTUPR = date '2025-09-01', SDSTAV = date '2026-06-01' where SIDENT = 902;
    insert into STIPARCH (SIDENT, TYPSTIP, CASTKA, ROKMES, VYPLATIT) values
      (902, 'PRO', 1, '202602', 'A'), (902, 'PRO', 1, '202603', 'A'), (902, 'PRO', 1, '202604', 'A'),
      (902, 'PRO', -1, '202604', 'A'), (902, 'PRO', 1, '202605', 'N'), (902, 'PRO', 1, '202606', 'A'))");
  CHECK(tab.Enter(HistoryKind::State, { { "CBstav", "STAV:S" }, { "EditDatum", "1.9.2025" } }) == "");
  CHECK(tab.Enter(HistoryKind::State, { { "CBstav", "STAV:P" } }) ==
        "Student má stipendium i za měsíce, kdy podle průběhu nestudoval: 2026/03. Zkontrolujte, zda mu náleží.");
}

TEST_CASE("history: a cancelled state does not come back to the day of another, which no edit would survive") {
  HistoryTabOpen tab(R"(
    insert into HIST (HID, HTAB, HIDENT, HTYP, HPODTYP, HDATUM, HTRIDA) values (1, 'S', 902, 'S', 'P', date '2026-03-01', '7');
    insert into HIST (HID, HTAB, HIDENT, HTYP, HPODTYP, HDATUM, HTRIDA) values (2, 'S', 902, 'S', 'S', date '2026-03-01', '6'))");
  // Row 1 is a cancelled interruption of class 7 on the same day as the valid row 2. Restoring it
  // is refused, yet its note can still be corrected while it stays cancelled. Once row 2 moves to
  // another day, the same button succeeds.
  CurrentRights.akHTrida = 6;
  ShowStudyHistoryAt(1);
  tab.Main->BHistZpet.Click();
  CHECK(tab.Main.Said.Take() == "Dne 01.03.2026 už podle průběhu studia začal jiný studijní stav.");
  CurrentRights.akHTrida = 7;
  CHECK(tab.Enter({}, { { "EPozn", "omyl" } }) == "");
  CHECK(tab.House.Rows("select HTRIDA, HPOZN from HIST order by HID").join(' ') == "7|omyl 6|");
  tab.House.Run("update HIST set HDATUM = date '2025-10-01' where HID = 2");
  tab.Main->BHistZpet.Click();
  CHECK(tab.House.Value("select HTRIDA from HIST where HID = 1") == "6");
}

TEST_CASE("history: an admission that was stored without padding keeps its results") {
  HistoryTabOpen tab(R"(
    insert into HIST (HID, HTAB, HIDENT, HTYP, HDATUM, HTRIDA, HPOZN)
      values (1, 'S', 902, 'A', date '2026-03-01', '2', 'SŠ prům.: 1,25 Přij.: M 45, F 30'))");
  // Nothing is typed, so the editor only takes the text apart and puts it together again. One
  // space fewer follows 1,25 than follows 1,2 in the first test, so the second part starts at the
  // same column. The comma inside the results must not split them.
  CHECK(tab.Enter({}, {}) == "");
  CHECK(tab.Stored() == "S|902|A|||SŠ prům.: 1,25                Přij.: M 45, F 30|2");
}

TEST_CASE("history: rows that the user may only look at") {
  HistoryTabOpen tab(R"(
    insert into HIST (HID, HTAB, HIDENT, HTYP, HPODTYP, HTRIDA) values (1, 'S', 902, 'M', 'N', '6');
    insert into HIST (HID, HTAB, HIDENT, HTYP, HPODTYP, HTRIDA) values (2, 'S', 902, 'Z', '?', '2'))");
  const QString before = tab.Stored();
  // Row 1 has class 6, above the user's 5, and is refused for lack of rights. Row 2 has class 2,
  // so its refusal has another cause and another message.
  CurrentRights.akHTrida = 5;
  ShowStudyHistoryAt(1);
  CHECK(tab.Enter({}, { { "EPozn", "x" } }) == "Nemáte právo opravovat tento záznam");
  ShowStudyHistoryAt(2);
  CHECK(tab.Enter({}, {}) == "Záznam nelze opravovat");
  CHECK(tab.Stored() == before);
}
