// A bulk command is many single ones: ten people on whom the rules differ end in the same rows, whether each is edited
// or all are changed at once. Whoever the edit refuses is left out.
#include "common/sql/statements.h"
#include "domain/bulk_fill/bulk_fill_grid.h"
#include "domain/rules/dated_values.h"
#include "programs/student/bulk/batch_window.h"

static const QString kPeople =
    AlsoStudy(903,
              "SSTAV = 'A', SDSTAV = date '2026-11-02', SCVYSLSZ = '1', SARCPRIJMENI = 'Adam', SARCJMENO = 'Petr'") +
    AlsoStudy(904, "SSTAV = 'Z', SZSTAV = '3', SDSTAV = date '2026-11-02', SARCPRIJMENI = 'Adam', SARCJMENO = 'Petr'") +
    AlsoStudy(905, "SSTAV = 'P', SPSTAV = '1', SDOSTAV = date '2027-09-30'") + AlsoStudy(906, "SSTAV = 'O', SROC = 1") +
    AlsoStudy(907, "SNSTAV = 'S', SNROC = 3, SDNSTAV = date '2027-10-01'") +
    AlsoStudy(908, "SFINANCE = '7', SDFINANCE = date '2026-10-01', SVYOBEC = '900002', SDVYOBEC = date '2026-10-01'") +
    AlsoStudy(909, "SDFINANCE = date '2027-02-01', SDVYOBEC = date '2027-02-01'") +
    AlsoStudy(910, "SSTAV = 'X', SDSTAV = SDSTUPR, SDZAPIS = null") + R"(;
    update REFERENT set FAKULTA = null where KOD = 'REFH';
    insert into ZKOUS (ZIDENT, ZMARX, ZNSEM, ZPOVINN, ZSKR, ZSKR2, ZSEM, ZTYP, ZVYSL, ZSPLSEM, ZSPLCELK, ZDATUM)
    values (903, '00099', '1', 'SZINF', '2026', '2026', '1', 'P', '1', 'S', 'S', date '2026-11-02'))";

namespace {

struct People : BatchWindow {
  People() : BatchWindow(kPeople) {}

  void Edit(int study, const QString& column, const QVariantMap& typed) {
    LocateStudyInList(study);
    Dataset& row = FStudent->QStud1;
    if (row[column].Text() == typed[column].toString()) return;
    FStudent->MStEdit.Click();
    for (const auto& [name, value] : typed.asKeyValueRange()) {
      // Who has not begun has no past.
      if (name == column || !FindDatedValue(column) || row["SSTAV"].Text() != "X") row[name].Set(value);
    }
    FStudent->BStudPostRefresh.Click();
    if (FStudent->Editing()) FStudent->BStudCancel.Click();
  }
  void Fill(const QString& column, const QString& value) {
    QueryRows item = Rows("select * from FF where TYP = 'P' and VSELE = 'STUD' and SQL = :C", { { "C", column } });
    std::vector<FillItem> items{ FillItemOf(item) };
    items[0].Editable = true;
    const InWindow grid("FHromStud2", [&](TForm& form) {
      const InWindow common("FHroDtto", [&](TForm& dialog) {
        ::Fill(dialog, "Ekruh", value);
        Click(dialog, "BPracuj");
        Click(dialog, "BZmiz");
      });
      Click(form, "Tdtto");
      Click(form, "BKonec");
    });
    OpenBulkFillGrid(FillKind::Agenda, items);
  }
  // A line for each value that is filled, but who wrote it and when, and for each row of the history.
  static QSet<QString> Outcome() {
    QSet<QString> values;
    for (Dataset& study : Rows("select * from STUDIUM order by SIDENT")) {
      for (const Field* field : study.Fields()) {
        if (!field->IsNull() && field->Name != "SKDO" && field->Name != "SDT")
          values << study["SIDENT"].Text() + " " + field->Name + " " + field->Text();
      }
    }
    for (Dataset& row : Rows("select * from HIST order by HID")) {
      QStringList texts;
      for (const char* column : { "HIDENT", "HTYP", "HPODTYP", "HINFO", "HPOZN", "HDATUM", "HSKR", "HROC" })
        texts << row[column].Text();
      values << texts.join('|');
    }
    return values;
  }
};

std::string Only(const QSet<QString>& one, const QSet<QString>& other) {
  QStringList rest = (one - other).values();
  rest.sort();
  return rest.join('\n').toStdString();
}

}  // namespace

TEST_CASE("bulk filling ends in the same rows as the edits of the single studies") {
  const QDate today(2026, 12, 21);
  const struct {
    const char *Column, *Value;
    QVariantMap Typed;
  } cases[] = {
    { "SFINANCE", "7", { { "SFINANCE", "7" }, { "SDFINANCE", today } } },
    { "SVYOBEC", "900002", { { "SVYOBEC", "900002" }, { "SDVYOBEC", today } } },
    { "SREF", "REFH", { { "SREF", "REFH" } } },
    { "SREF", "REFU", { { "SREF", "REFU" } } },
    { "SPLAN", "NINF2020", { { "SPLAN", "NINF2020" } } },
    { "SROC", "3", { { "SROC", "3" } } },
    { "SROC", "9", { { "SROC", "9" } } },
    { "SSKR", "2027", { { "SSKR", "2027" } } },
    { "SDOSTAV", "30.6.2027", { { "SDOSTAV", QDate(2027, 6, 30) } } },
    { "SNSTAV", "O", { { "SNSTAV", "O" }, { "SDNSTAV", QDate(2027, 10, 1) } } },
    { "SPOZN", "dluží index", { { "SPOZN", "dluží index" } } },
  };
  for (const auto& one : cases) {
    CAPTURE(std::string(one.Column) + " = " + one.Value);
    QSet<QString> single, bulk;
    std::string said;
    {
      People people;
      for (int study = 901; study <= 910; ++study) people.Edit(study, one.Column, one.Typed);
      said = people.Main.Said.Take();
      single = people.Outcome();
    }
    {
      People people;
      people.Fill(one.Column, one.Value);
      said += "\n--\n" + people.Main.Said.Take();
      bulk = people.Outcome();
    }
    INFO(said);
    CHECK(Only(bulk, single) == "");
    CHECK(Only(single, bulk) == "");
  }
}

TEST_CASE("other bulk commands end in the same rows as their single siblings") {
  const QDate since(2026, 11, 1);
  const struct {
    const char* Name;
    std::function<void(People&, int study)> Single;
    std::function<void(People&)> Bulk;
  } commands[] = {
    { "place of teaching",
      [&](People& people, int study) {
        people.Edit(study, "SVYOBEC", { { "SVYOBEC", "900002" }, { "SDVYOBEC", since } });
      },
      [&](People& people) {
        const InWindow dialog("FObDatObec", [](TForm& form) {
          Fill(form, "eObor", "900002");
          Fill(form, "eDatum", "1.11.2026");
          Click(form, "bOK");
        });
        people.Run(people->MHromVyObec);
      } },
    { "next academic year",
      [](People& people, int study) {
        LocateStudyInList(study);
        people.Run(people->MStPriprava);
      },
      [](People& people) {
        people.Work(people->MHromPriprava, "FPripr2", [](TForm& form) { Untick(form, { "ChB1", "ChBNelze" }); });
      } },
  };
  for (const auto& command : commands) {
    CAPTURE(std::string(command.Name));
    QSet<QString> single, bulk;
    {
      People people;
      people.House.Run("delete from STUDIUM where SSTAV = 'X'");  // the edit may leave the day out
      people.List("1 = 1");
      for (int study = 901; study < 910; ++study) command.Single(people, study);
      single = people.Outcome();
    }
    {
      People people;
      people.House.Run("delete from STUDIUM where SSTAV = 'X'");
      people.List("1 = 1");
      LocateStudyInList(901);
      command.Bulk(people);
      bulk = people.Outcome();
    }
    CHECK(Only(bulk, single) == "");
    CHECK(Only(single, bulk) == "");
  }
}
