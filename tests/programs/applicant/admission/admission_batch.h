// The running applicant window for tests of its batches: applicants to "BINF" stand in the order of their keys.
#pragma once
#include "domain/filters/quick_selection_list.h"
#include "programs/applicant/applicant_window.h"
#include "shell/organisation_settings.h"
#include "user_hand.h"
#include "window_hand.h"

// Applicant N has the person 1000 + N, unless the changes say otherwise.
inline QString Applicant(int key, const QString& surname, const QString& changes = "USKR = USKR") {
  return QString(R"(;
    insert into OSOBA (OIDENT, OPRIJMENI, OJMENO, OOBC, ODATNAR) values (1000 + %1, '%2', 'Jan', '203', date '2008-01-01' + %1);
    insert into PRIHLASKA (UIDENT, UOIDENT, UFAK, USPIS, UFID, UDRUH, UFST, UOBOR, USTUPR, UVYJAZYK, USKR, UPLATBA, UVPR,
                           UVZDELANI, UPODKLADY, UPRIJAT)
    values (%1, 1000 + %1, '90010', 'O', 1, 'B', 'D', 'BINF', 'B9001', 'CZE', '2027', 'N', '90', 'A', 'A', 'N');
    update PRIHLASKA set %3 where UIDENT = %1)")
      .arg(QString::number(key), surname, changes);
}

struct AdmissionBatch {
  TestHouse House;
  std::optional<ApplicantWindow> Main;  // is reset before another program starts
  const InWindow Unexpected{ {}, {} };  // is cancelled

  explicit AdmissionBatch(const QString& applicants, const QStringList& answers = { "Ano" })
      : House("delete from PRIHLASKA; delete from DORUCOVANI; update PARAMS set PAUCHJAKZK = '2', PAUCHZK8 = '0'" +
              applicants),
        Main(std::in_place, answers) {
    SortBy({ "UIDENT" });
  }
  TFUchazec* operator->() { return FUchazec; }

  void SortBy(const QStringList& columns) {
    FilTrid& slot = CurrentFilters[tbNUCHA];
    slot.AktualniSQLTrideni = columns.join(", ");
    slot.AktualniPolozkyTrideni.clear();
    for (const QString& column : columns) {
      slot.AktualniPolozkyTrideni << column.leftJustified(54) + column;
      const QString offered = "select IUSED from FF where TYP = 'P' and VSELE = 'NUCHA' and SQL = '%1'";
      REQUIRE(House.Value(offered.arg(column.section(' ', 0, 0))) == "T");
    }
    SetOpenQUchaVyber();
  }
  // What the user is told meanwhile.
  std::string Run(auto& command) {
    const std::string errors = ErrorsShown([&] { command.Click(); });
    ProcessMessages();
    return Main->Said.Take() + errors;
  }
  // For a window that stays open beside the main one. Without a command it works on in the open one.
  std::string Work(TMenuItem* command, const QString& name, const std::function<void(TForm&)>& choose) {
    if (command) command->Click();
    TForm* window = FindForm(name);
    REQUIRE(window);
    choose(*window);
    return Run(Named(*window, "BPracuj"));
  }
  std::string WorkInModal(TMenuItem& command, const QString& name, const std::function<void(TForm&)>& choose) {
    const InWindow window(name, [&](TForm& form) {
      choose(form);
      Click(form, "BPracuj");
    });
    return Run(command);
  }
  std::string Applications(const QString& columns) {
    return House.Rows("select " + columns + " from PRIHLASKA order by UIDENT").join(' ').toStdString();
  }
};

inline void Choose(TForm& form, const QString& list, int item) { Named<TList>(form, list).SetItemIndex(item); }
inline void Tick(TForm& form, const QStringList& boxes, bool ticked = true) {
  for (const QString& box : boxes) Named<TCheckBox>(form, box).SetChecked(ticked);
}
