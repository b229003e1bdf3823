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

static bool MaySee(Connection& database, const QVariant& user, const QVariant& roleLine) {
  const char right[] =
      R"(
      select count(*)
        from XX
        join ROLEPRAVA on PRID = XROLE and PRNAZEV = 'AKZDRAVOMEZ' and nvl(PRHODNOTA, '0') <> '0'
       where IDXX = :LINE and XOIDENT = :OWNER)";
  return OneValue(database, right, { { "LINE", roleLine }, { "OWNER", user } }).toInt() > 0;
}

// Of all the owners that are given.
static void Records(Connection& database, const QVariantList& arguments, RowSet& rows) {
  if (!MaySee(database, arguments[0], arguments[3])) return;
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

// A record that has another owner, too, is only taken off this one.
static StoredProcedure::Body DeleteOf(const QString& owner, const QString& other) {
  return [=](Connection& database, ParamList& params) {
    const ParamList record{ { "ID", params["P_ID"].Value } };
    Ask(database, QString("DELETE FROM ZDRAVOMEZ WHERE %1 = :ID AND %2 IS NULL").arg(owner, other), record);
    Ask(database, QString("UPDATE ZDRAVOMEZ SET %1 = NULL WHERE %1 = :ID").arg(owner), record);
  };
}

// What a person brought from the web belongs to the application made from it, and then to the study made from that.
static void Link(Connection& database, ParamList& params) {
  const ParamList person{ { "ID", params["P_OIDENT"].Value } };
  Ask(database,
      "UPDATE ZDRAVOMEZ SET ZOUIDENT = (SELECT MAX(UIDENT) FROM PRIHLASKA WHERE UWEBID = ZOUWEBID) "
      "WHERE ZOOIDENT = :ID AND ZOUIDENT IS NULL AND ZOUWEBID IS NOT NULL",
      person);
  Ask(database,
      "UPDATE ZDRAVOMEZ SET ZOSIDENT = (SELECT USIDENT FROM PRIHLASKA WHERE UIDENT = ZOUIDENT) "
      "WHERE ZOOIDENT = :ID AND ZOSIDENT IS NULL AND ZOUIDENT IS NOT NULL",
      person);
}

// 1 = it was missing. The person has yet to give it.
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
