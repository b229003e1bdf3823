/*
 * Reads the switches of this installation into FeatureFlags and answers from that list, without
 * asking the database again. LoadFeatureList must therefore run before FeatureState, which
 * otherwise finds nothing and gives an empty state. Settings from WCONFIG are not kept:
 * GetWConfigValue queries them at each call.
 */
#include "common/feature_switches.h"

#include "common/sql/sql_execution.h"
#include "shell/message_window.h"
#include "shell/session_state.h"

// The old list is cleared first, so after an error only the lines read until then remain, and the
// missing switches count as off.
void LoadFeatureList() {
  FeatureFlags.clear();
  try {
    Query query;
    query.SetSql("select KVIR_ID, KROK, STAV from KVIRREAL order by KVIR_ID");
    for (query.Open(); !query.Eof(); query.Next()) {
      FeatureFlags << query["KVIR_ID"].Text() + "-" + query["KROK"].Text() + "=" + query["STAV"].Text();
    }
  } catch (const Error& error) {
    ShowMsg("Chyba načítání KVIRREAL: " + error.Text);
  }
}

QString FeatureState(Feature feature, const QString& faculty) {
  // The same list builds the enum in the header, so the number of a Feature is the index of its
  // key here.
  static const char* const keys[] = {
#define SWITCH(name, key) key,
#include "common/feature_switches.inc"
#undef SWITCH
  };
  QString key = keys[int(feature)];
  // The third and fourth characters of the faculty code are added as a number, without a leading
  // zero: "11040" adds "4".
  if (!faculty.isEmpty()) key += QString::number(faculty.mid(2, 2).toInt());
  for (const QString& line : FeatureFlags) {
    // The "=" must follow the key directly, otherwise "12514-1" would also match the line
    // "12514-10=A".
    if (line.startsWith(key, Qt::CaseInsensitive) && line.mid(key.size(), 1) == "=") return line.mid(key.size() + 1);
  }
  return {};
}

// A missing row gives an empty string, but a row with a null value or a failed query gives
// key.Default. Without a Level the query is not limited by CLEVEL1. Each parameter is set together
// with the condition that uses it.
QString GetWConfigValue(const WConfigKey& key) {
  Query query;
  query.Sql = { "select CVALUE from WCONFIG where CMODUL = :MODULE and CNAME = :NAME" };
  query.Params["MODULE"].Value = key.Module;
  query.Params["NAME"].Value = key.Name;
  if (!key.Level.isEmpty()) {
    query.Sql << (key.LevelLike ? " and CLEVEL1 like :LEVEL1 || '%'" : " and CLEVEL1 = :LEVEL1");
    query.Params["LEVEL1"].Value = key.Level;
  }
  if (IsMultiFaculty) {
    query.Sql << " and CFAK = :FACULTY";
    query.Params["FACULTY"].Value = key.Faculty;
  }
  if (IsDebugAccount()) SaveDebugSql(query, "VratWConfig", "txt");
  if (!ExecQuery(query, { .ShowError = key.ShowError, .Caption = key.ErrorCaption })) return key.Default;
  if (query.Empty()) return {};
  return query["CVALUE"].IsNull() ? key.Default : query["CVALUE"].Text().trimmed();
}
