// Records of specific needs of applicants and students. Only roles with the right on them see any.
#include "database/routines/answers.h"

static const std::vector<ResultColumn> columns = {
  { .Name = "ZOID", .Type = DataType::Number },
  { .Name = "ZOOIDENT", .Type = DataType::Number },
  { .Name = "ZOUWEBID", .Type = DataType::Number },
  { .Name = "ZOUIDENT", .Type = DataType::Number },
  { .Name = "ZOSIDENT", .Type = DataType::Number },
  { .Name = "ZOZDRAVI", .Size = 10 },
  { .Name = "ZOSCHVALENO", .Size = 1 },
  { .Name = "ZODPREZKOUSENI", .Type = DataType::Date },
  { .Name = "ZOPOZDRAVI", .Size = 4000 },
};

// Returns 0 without the right, 1 for reading and 2 for writing.
static int RightOf(Connection& database, const QVariant& user, const QVariant& roleLine) {
  const char right[] =
      R"(
      select max(decode(PRHODNOTA, '2', 2, 1))
        from XX
        join ROLEPRAVA on PRID = XROLE and PRNAZEV = 'AKZDRAVOMEZ' and nvl(PRHODNOTA, '0') <> '0'
       where IDXX = :LINE and XOIDENT = :OWNER)";
  return OneValue(database, right, { { "LINE", roleLine }, { "OWNER", user } }).toInt();
}

// Of all the owners that are given.
static void Records(Connection& database, const QVariantList& arguments, RowSet& rows) {
  if (RightOf(database, arguments[0], arguments[3]) == 0) return;
  ParamList owners;
  QStringList conditions;
  for (const auto& [column, argument] :
       { std::pair("ZOSIDENT", 4), { "ZOUIDENT", 5 }, { "ZOUWEBID", 7 }, { "ZOOIDENT", 8 } }) {
    if (arguments.value(argument).isNull()) continue;
    owners[column].Value = arguments[argument];
    conditions << QString("%1 = :%1").arg(column);
  }
  if (conditions.isEmpty()) return;
  const QString sql =
      "SELECT ZOID, ZOOIDENT, ZOUWEBID, ZOUIDENT, ZOSIDENT, ZOZDRAVI, ZOSCHVALENO, ZODPREZKOUSENI, ZOPOZDRAVI"
      " FROM ZDRAVOMEZ WHERE " +
      conditions.join(" AND ");
  const std::shared_ptr<RowSet> found = Ask(database, sql, owners);
  for (int row = 0; row < found->Count(); ++row) {
    for (int column = 0; column < int(columns.size()); ++column) rows.AddCell(found->Cell(row, column));
    rows.EndRow();
  }
}

static void DiagnosticForms(Connection& database, const QVariantList& arguments, RowSet& rows) {
  if (RightOf(database, arguments[0], arguments[3]) == 0) return;
  const char sql[] = R"(
    select SIDENT, DZALOZENI, DIAGNOSTIK, DPDF, SOUHLAS, DSOUHLAS, SOUHLASUCIT, UCITINFOSSP
      from FDFORM
     where SIDENT = :STUDY)";
  const std::shared_ptr<RowSet> found = Ask(database, sql, { { "STUDY", arguments[4] } });
  for (int row = 0; row < found->Count(); ++row) {
    for (int column = 0; column < int(found->Columns.size()); ++column) rows.AddCell(found->Cell(row, column));
    rows.EndRow();
  }
}

// Runs a statement on one record for a user who may write. It binds the named parameters of the procedure.
static ParamList WriteRecord(Connection& database, ParamList& params, const QString& sql, const QString& bound) {
  if (RightOf(database, params["P_XOIDENT"].Value, params["P_XXID"].Value) < 2)
    throw Error("Nemáte právo měnit specifické potřeby.");
  ParamList values;
  for (const QString& name : bound.split(' ')) {
    values[name].Value = params[name].Value;
    values[name].Direction = params[name].Direction;
  }
  if (database.Run(sql, values).Changed == 0) throw Error("Záznam mezitím změnil jiný uživatel.");
  return values;
}

static void InsertRecord(Connection& database, ParamList& params) {
  const char sql[] = R"(
    insert into ZDRAVOMEZ (ZOOIDENT, ZOUWEBID, ZOUIDENT, ZOSIDENT, ZOZDRAVI, ZOSCHVALENO, ZODPREZKOUSENI, ZOPOZDRAVI)
    values (:P_OIDENT, :P_UWEBID, :P_UIDENT, :P_SIDENT, :P_ZDRAVI, :P_SCHVALENO, :P_DPREZKOUSENI, :P_POZDRAVI)
    returning ZOID into :P_ID)";
  const char bound[] = "P_OIDENT P_UWEBID P_UIDENT P_SIDENT P_ZDRAVI P_SCHVALENO P_DPREZKOUSENI P_POZDRAVI P_ID";
  params["P_ID"].Value = WriteRecord(database, params, sql, bound)["P_ID"].Value;
}

static void UpdateRecord(Connection& database, ParamList& params) {
  const char sql[] = R"(
    update ZDRAVOMEZ
       set ZOZDRAVI = :P_ZDRAVI, ZOSCHVALENO = :P_SCHVALENO, ZODPREZKOUSENI = :P_DPREZKOUSENI, ZOPOZDRAVI = :P_POZDRAVI
     where ZOID = :P_ID)";
  WriteRecord(database, params, sql, "P_ZDRAVI P_SCHVALENO P_DPREZKOUSENI P_POZDRAVI P_ID");
}

// A record that has been diagnosed stays.
static void DeleteRecord(Connection& database, ParamList& params) {
  WriteRecord(database, params, "delete from ZDRAVOMEZ where ZOID = :P_ID and ZODPREZKOUSENI is null", "P_ID");
}

// A record that has another owner, too, is only taken off this one. A web application may be registered again, perhaps
// for another person.
static StoredProcedure::Body DeleteOf(const QString& owner, const QString& other) {
  return [=](Connection& database, ParamList& params) {
    const ParamList record{ { "ID", params["P_ID"].Value } };
    Ask(database, QString("DELETE FROM ZDRAVOMEZ WHERE %1 = :ID AND %2 IS NULL AND ZOUWEBID IS NULL").arg(owner, other),
        record);
    Ask(database,
        QString("UPDATE ZDRAVOMEZ SET %1 = NULL, ZOOIDENT = NVL2(%2, ZOOIDENT, NULL) WHERE %1 = :ID").arg(owner, other),
        record);
  };
}

// What a person brought from the web belongs to the application made from it, and then to the study made from that. The
// web knows him only by his web application until then.
static void Link(Connection& database, ParamList& params) {
  const ParamList person{ { "ID", params["P_OIDENT"].Value } };
  Ask(database,
      "UPDATE ZDRAVOMEZ SET ZOOIDENT = :ID, "
      "ZOUIDENT = (SELECT MAX(UIDENT) FROM PRIHLASKA WHERE UWEBID = ZOUWEBID AND UOIDENT = :ID) "
      "WHERE ZOUIDENT IS NULL AND ZOUWEBID IN (SELECT UWEBID FROM PRIHLASKA WHERE UOIDENT = :ID)",
      person);
  Ask(database,
      "UPDATE ZDRAVOMEZ SET ZOSIDENT = (SELECT USIDENT FROM PRIHLASKA WHERE UIDENT = ZOUIDENT) "
      "WHERE ZOOIDENT = :ID AND ZOSIDENT IS NULL AND ZOUIDENT IS NOT NULL",
      person);
}

// 1 = it was missing. The person has yet to give it. Who has no specific needs in the study is not asked for any.
static QVariant CreateConsent(Connection& database, const QVariantList& arguments) {
  ParamList consent{ { "STUDY", arguments[3] }, { "AUTHOR", arguments[0] } };
  return database
      .Run(
          R"(
            insert into SOUHLAS2STUD (OIDENT, SIDENT, FAKULTA, TYP, ZOBRUCITELI, KDO, DT)
            select SOIDENT, decode(VAZBA, 'S', SIDENT), decode(VAZBA, 'F', SFAK), KOD, ZOBRUCITELI, :AUTHOR,
                   sysdate
              from STUDIUM, SOUHLAS
             where SIDENT = :STUDY and KOD = 'SSP'
               and exists (select 1 from ZDRAVOMEZ where ZOSIDENT = SIDENT)
               and not exists (select 1 from SOUHLAS2STUD c
                                where c.OIDENT = SOIDENT and c.TYP = KOD
                                  and (VAZBA = 'O' or c.SIDENT = STUDIUM.SIDENT or c.FAKULTA = SFAK)))",
          consent)
      .Changed;
}

static const std::vector<RoutineParam> deleting = { NumberIn("P_XOIDENT"), NumberIn("P_ROLE"), NumberIn("P_XXID"),
                                                    NumberIn("P_ID") };
static const StoredTable records("PKG_ZDRAVOMEZ.VRATZDRAVOMEZENI",
                                 { NumberIn("P_XOIDENT"), MaybeText("P_2"), MaybeText("P_3"), NumberIn("P_XXID"),
                                   MaybeNumber("P_SIDENT"), MaybeNumber("P_UIDENT"), MaybeText("P_7"),
                                   MaybeNumber("P_UWEBID"), MaybeNumber("P_OIDENT") },
                                 columns, Records);
static const StoredProcedure ofStudy("PKG_ZDRAVOMEZ.DELETESIDENT", deleting, DeleteOf("ZOSIDENT", "ZOUIDENT"));
static const StoredProcedure ofApplication("PKG_ZDRAVOMEZ.DELETEUIDENT", deleting, DeleteOf("ZOUIDENT", "ZOSIDENT"));
static const StoredProcedure linking("PKG_ZDRAVOMEZ.VAZBAZDRAVOMEZENI", { NumberIn("P_OIDENT") }, Link);
static const StoredFunction consent("PKG_ZDRAVOMEZ.ZALOZSOUHLAS",
                                    { NumberIn("P_XOIDENT"), MaybeText("P_2"), NumberIn("P_XXID"), NumberIn("P_SIDENT"),
                                      MaybeNumber("P_MAIL") },
                                    DataType::Number, CreateConsent);
static const StoredTable forms("PKG_ZDRAVOMEZ.VRATFDFORM",
                               { NumberIn("P_XOIDENT"), MaybeText("P_2"), MaybeText("P_3"), NumberIn("P_XXID"),
                                 NumberIn("P_SIDENT") },
                               { { .Name = "SIDENT", .Type = DataType::Number },
                                 { .Name = "DZALOZENI", .Type = DataType::Date },
                                 { .Name = "DIAGNOSTIK", .Type = DataType::Number },
                                 { .Name = "DPDF", .Type = DataType::Date },
                                 { .Name = "SOUHLAS", .Size = 1 },
                                 { .Name = "DSOUHLAS", .Type = DataType::Date },
                                 { .Name = "SOUHLASUCIT", .Size = 1 },
                                 { .Name = "UCITINFOSSP", .Size = 4000 } },
                               DiagnosticForms);

static std::vector<RoutineParam> OfUser(std::vector<RoutineParam> own) {
  own.insert(own.begin(), { NumberIn("P_XOIDENT"), MaybeNumber("P_ROLE"), NumberIn("P_XXID") });
  return own;
}
static const RoutineParam diagnosed{ "P_DPREZKOUSENI", DataType::Date };
static const StoredProcedure inserting("PKG_ZDRAVOMEZ.INSERTZDRAVOMEZENI",
                                       OfUser({ NumberIn("P_OIDENT"), NumberIn("P_UWEBID"), NumberIn("P_UIDENT"),
                                                NumberIn("P_SIDENT"), TextIn("P_ZDRAVI"), TextIn("P_SCHVALENO"),
                                                diagnosed, TextIn("P_POZDRAVI"), NumberOut("P_ID") }),
                                       InsertRecord);
static const StoredProcedure updating("PKG_ZDRAVOMEZ.UPDATEZDRAVOMEZENI",
                                      OfUser({ TextIn("P_ZDRAVI"), TextIn("P_SCHVALENO"), diagnosed,
                                               TextIn("P_POZDRAVI"), NumberIn("P_ID") }),
                                      UpdateRecord);
static const StoredProcedure removing("PKG_ZDRAVOMEZ.DELETEZDRAVOMEZENI", OfUser({ NumberIn("P_ID") }), DeleteRecord);
