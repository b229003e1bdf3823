// A house for the tests of fees: the code lists are loaded, and fees and payments are made in one line each.
#pragma once
#include <doctest/doctest.h>

#include "common/feature_switches.h"
#include "domain/codelists/code_list_metadata.h"
#include "domain/fees/fee_context.h"
#include "domain/fees/pairing.h"
#include "platform/ui/data_grid.h"
#include "shell/faculty_parameters.h"
#include "shell/organisation_settings.h"
#include "shown_messages.h"
#include "test_house.h"
#include "user_hand.h"

struct FeeHouse : TestHouse {
  // The fee's row has two instalments, until a test switches to any number of them.
  explicit FeeHouse(const QString& rows = {})
      : TestHouse("update KVIRREAL set STAV = 'N' where KVIR_ID = 15010;" + rows) {
    LoadCodeListMetadata("TSTUDENT");
    FeesAcademicYear = 2026;
  }
  ~FeeHouse() { AtModal = {}; }

  void Switch(int change, int step, const char* state = "A") {
    Run(QString("delete from KVIRREAL where KVIR_ID = %1 and KROK = %2;"
                "insert into KVIRREAL (KVIR_ID, KROK, STAV) values (%1, %2, '%3')")
            .arg(change)
            .arg(step)
            .arg(state));
    LoadFeatureList();
  }
  void SetParameters(const QString& assignments) {
    Run("update PARAMS set " + assignments);
    const QString folder = WorkDir;
    LoadFacultyParams();
    WorkDir = folder;
  }

  // An open fee that has all that a save asks for.
  void AddFee(int id, int payer, const QString& type, const QString& amount) {
    Run(QString(R"(
      insert into POPLATKY (ID, PIDENT, TYP, STAV, CASTKA, ACASTKA, SP1CASTKA, MENA, VARS, SPECSYMB, ROK, SP1STAV, SP1TYP,
                            VYROZUMENI, VZNIK, PLATNOSTOD, PLATNOSTDO, ASPLATNOST, SP1SPLATNOST, SP1SPLATNOSTR, CISJED)
      values (%1, %2, '%3', 'S', %4, %4, %4, 'CZK', '54', '%2', '2026', 'S', 'A', 'S', '01.10.2026', '01.10.2026',
              '30.09.2027', '30.11.2026', '30.11.2026', '30.11.2026', 'CJ%1'))")
            .arg(id)
            .arg(payer)
            .arg(type, amount));
  }
  // Credited on the day of December that its number ends in.
  void AddPayment(qint64 id, const QString& amount, const QString& faculty = "90010") {
    const bool back = amount.startsWith('-');
    Run(QString(
            "insert into FISPRIJ (ID, FAKULTA, CASTKA, ZNAMENKO, CASTKA_MENA, PRIPSANO, VAR_SMB, SPEC_SMB, NAZEV_UCTU)"
            " values (%1, '%2', %3, '%4', 'CZK', to_date('01.12.2026') + mod(%1, 20) - 1, '54', '1', 'Plátce')")
            .arg(id)
            .arg(faculty, amount.mid(back), back ? "-" : "+"));
  }

  QString All(const QString& query) { return Rows(query).join("; "); }
  QString Fee(int id, const QString& columns = "STAV, SP1STAV, UHRAZENO") {
    return All(QString("select %1 from POPLATKY where ID = %2").arg(columns).arg(id));
  }
  QString Links() { return All("select ID_FIS, ID_DLUH, POUZITO from FISMEZI order by 1, 2, DSPAROVANI"); }
  QString Instalments(int fee) {
    return All(
        QString("select CASTKA, UHRAZENO, STAV from POPSPLATKY where IDPOP = %1 order by DSPLATNOSTI, ID").arg(fee));
  }
};

// For windows whose type is their file's own.
template <class Control = TControl>
Control& Part(TForm& window, const char* name) {
  auto* found = dynamic_cast<Control*>(window.FindComponent(name));
  REQUIRE_MESSAGE(found, name);
  return *found;
}

inline QString Column(DataGrid& grid, const char* column) {
  QStringList values;
  for (int row = 0; grid.Data()->Active() && row < grid.Data()->Count(); ++row) {
    const Dataset::RowScope scope(*grid.Data(), row);
    values << (*grid.Data())[column].Text();
  }
  return values.join(' ');
}

// Opens a modal window, lets the user work in it, and closes it unless he has.
inline void WorkInWindow(const std::function<void()>& open, const std::function<void(TForm&)>& work) {
  bool shown = false;
  const auto before = std::exchange(AtModal, [&](TForm& window) {
    if (!std::exchange(shown, true)) work(window);
    window.ForgetTyping();
    if (window.Visible()) window.Close();
  });
  open();
  AtModal = before;
  CHECK(shown);
}

// The text of the Error that the action throws; empty when it goes through.
inline QString Refusal(const std::function<void()>& action) {
  try {
    action();
  } catch (const Error& error) {
    return error.Text;
  }
  return {};
}
