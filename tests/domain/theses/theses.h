// Theses for the tests of the editor, the list and the student window.
#pragma once
#include "domain/codelists/code_list_metadata.h"
#include "programs/student/running_window.h"
#include "shell/faculty_parameters.h"

// Study 901 writes thesis 801. Thesis 802 is on offer, and 803 is the other faculty's. The database numbers a new
// thesis itself, so each carries its key in the officer's note until ThesisHouse gives it that key.
inline const QString kTheses = kStudies + R"(;
  delete from DIPL; delete from WCONFIG where CMODUL = 'dipl_uc';
  insert into DIPL (DPOZNREFER, DIDENT, DZAMEK, DFAK, DTYP, DSKR, DUSTAV, DNAZEV, DJAZYK, DFST, DVEDOUCI, DDVYPSANO,
                    DDPRIHLASEN, DDZADANO, DANOTACE)
  values ('801', 901, 'A', '90010', 'B', '2026', 'INF', 'Grafy', 'CZE', 'D', '00021', date '2026-09-01',
          date '2026-10-01', date '2026-10-10', 'a#@*@#b#@*@#c#@*@#d#@*@#e');
  insert into DIPL (DPOZNREFER, DFAK, DTYP, DSKR, DUSTAV, DNAZEV, DJAZYK, DVEDOUCI, DDVYPSANO)
  values ('802', '90010', 'B', '2026', 'INF', 'Stromy', 'CZE', '00021', date '2026-09-01');
  insert into DIPL (DPOZNREFER, DFAK, DTYP, DSKR, DUSTAV, DNAZEV, DJAZYK, DVEDOUCI, DDVYPSANO)
  values ('803', '90020', 'B', '2026', 'HIS', 'Hrady', 'CZE', '00022', date '2026-09-01');)";

inline QString ThesisConfig(const QString& name, const QString& value) {
  return "insert into WCONFIG (CMODUL, CNAME, CFAK, CVALUE) values ('dipl_uc', '" + name + "', '90010', '" + value +
         "');";
}

struct ThesisHouse : TestHouse {
  static inline const QString kKeys =
      "update DIPL set DID = To_Number(DPOZNREFER), DPOZNREFER = null where DPOZNREFER is not null;";

  explicit ThesisHouse(const QString& rows = {})
      : TestHouse(kTheses + kKeys + rows + (rows.isEmpty() || rows.endsWith(';') ? "" : ";") + kKeys) {
    LoadCodeListMetadata("TSTUDENT");
    CurrentRights.URec[tbDIPL] = 15;
    CurrentRights.UFiltr[tbDIPL].clear();
  }
  ~ThesisHouse() { AtModal = {}; }
  QString Thesis(int key, const QString& columns) {
    return Rows(QString("select %1 from DIPL where DID = %2").arg(columns).arg(key)).value(0);
  }
};
