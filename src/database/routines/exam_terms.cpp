// Sign-ups of students for terms of examinations. The programs sign students off; the web application also signs on.
#include "database/routines/answers.h"

enum { Done = 1, ClosedByCommittee = 6 };

constexpr char mine[] =
    " WHERE STUDENT = :STUDENT AND TERMIN = :TERM AND NVL(ZTSTZPOV, '-') = NVL(:SUBJECT, '-')"
    " AND NVL(ZTSTTYP, '-') = NVL(:KIND, '-')";

static void Change(Connection& database, ParamList& params) {
  const ParamList signUp{ { "STUDENT", params["PSIDENT"].Value },
                          { "TERM", params["TERM"].Value },
                          { "SUBJECT", params["PREDM"].Value },
                          { "KIND", params["TYPTERM"].Value } };
  const QVariant former = params["TERMOLD"].Value, assigned = former.isNull() ? params["TERM"].Value : former;
  const QString committee =
      "SELECT COUNT(*) FROM TERM_STUD WHERE SIDENT = :STUDENT AND TERM_ZTID = :TERM AND KOMISE IS NOT NULL";
  if (OneValue(database, committee, { { "STUDENT", params["PSIDENT"].Value }, { "TERM", assigned } }).toInt() > 0) {
    params["VYSLEDOK"].Value = ClosedByCommittee;
    return;
  }
  if (params["CODELAT"].Value.toString() == "D") {
    Ask(database, QString("DELETE FROM ZKTRMST") + mine, signUp);
  } else {
    ParamList before = signUp;
    before["TERM"].Value = former;
    Ask(database, QString("DELETE FROM ZKTRMST") + mine, before);
    ParamList row = signUp;
    row["SKR"].Value = params["SKR"].Value;
    row["SEM"].Value = params["SEM"].Value;
    Ask(database,
        "INSERT INTO ZKTRMST (STUDENT, TERMIN, ZTSTTYP, ZTSTZPOV, ZTSTSKR, ZTSTSEM, ZTSTCAS, ZTSTVERSE) "
        "SELECT :STUDENT, ZTID, :KIND, :SUBJECT, :SKR, :SEM, ZTDATUM, '1' FROM ZKTERMIN WHERE ZTID = :TERM",
        row);
  }
  params["VYSLEDOK"].Value = Done;
}

// Only the end of the study takes a student off his state examinations.
static void DeleteComing(Connection& database, ParamList& params) {
  Ask(database,
      "DELETE FROM ZKTRMST WHERE STUDENT = :PSIDENT AND TERMIN IN (SELECT ZTID FROM ZKTERMIN WHERE ZTDATUM > :PDATUM "
      "AND (NVL(ZTATR, '-') NOT IN ('1', '2', '3', 'S')"
      " OR EXISTS (SELECT 1 FROM STUDIUM WHERE SIDENT = STUDENT AND SSTAV IN ('A', 'Z')))) "
      "AND ZTSTZPOV = NVL(:PPREDMET, ZTSTZPOV) AND ZTSTSKR BETWEEN NVL(:ZSKR1, ZTSTSKR)"
      " AND NVL(:ZSKR2, ZTSTSKR) AND ZTSTSEM = NVL(:PZSEM, ZTSTSEM)",
      { params["PSIDENT"], params["PDATUM"], params["PPREDMET"], params["ZSKR1"], params["ZSKR2"], params["PZSEM"] });
}

static const std::vector<RoutineParam> change = { NumberIn("TERM"),      MaybeText("TYPTERM"), MaybeText("PREDM"),
                                                  MaybeText("SEM"),      MaybeText("SKR"),     NumberIn("PSIDENT"),
                                                  MaybeText("KDO"),      MaybeNumber("KAP"),   MaybeNumber("TERMOLD"),
                                                  MaybeText("SEMOLD"),   MaybeText("UCITEL"),  MaybeText("CODELAT"),
                                                  MaybeNumber("OIDENT"), NumberOut("VYSLEDOK") };
static const StoredProcedure newer("STUD_ZMEN_TERMIN", change, Change), older("STUD_ZAPIS_TERMIN", change, Change);
static const StoredProcedure coming("STUD_VYMAZ_BUDOUCI_TERMINY",
                                    { NumberIn("PSIDENT"),
                                      { "PDATUM", DataType::Date },
                                      MaybeText("PLOGIN"),
                                      MaybeText("PPREDMET"),
                                      MaybeText("ZSKR1"),
                                      MaybeText("ZSKR2"),
                                      MaybeText("PZSEM") },
                                    DeleteComing);
