/*
 * Calls the database for accounts, central logins and password states, and keeps the register
 * POUZITO of values given out once. Database errors in the account and login calls become a
 * message and a false or empty result, so callers need no handler for them. IsValueUnused looks
 * for what RecordUsedValue has written, and both must use the same letter for the kind.
 */
#include "domain/persons/accounts_and_used_values.h"

#include "common/sql/sql_execution.h"
#include "common/text/text_functions.h"
#include "shell/message_window.h"

bool RunUserAdminProc(const AccountChange& change) {
  ParamList params{ { "P_DB_LOGIN", change.DbLogin },
                    { "P_OU_LOGIN", change.PersonLogin },
                    { "P_AKCE", change.Action },
                    { "P_HESLO", change.Password } };
  try {
    MainSession().Call("STDOWNER.PROC_USER_CAD", params);
    return true;
  } catch (const DbError& error) {
    ShowMsg("Akce " + change.Action + " pro login " + change.DbLogin + " se nezdařila: " + error.Text);
    return false;
  }
}

// ---- the central service

std::optional<QString> GetCasLogin(int personNumber) {
  if (personNumber == 0) return {};
  ParamList answer{ { "CISLO_OSOBY", personNumber } };
  try {
    MainSession().Call("PCKG_CAS.GET_LOGIN", answer);
  } catch (const DbError& error) {
    ShowMsg("Chyba volání procedury CAS login: " + error.Text);
    return {};
  }
  const auto text = [&](const char* name) { return answer[name].Value.toString(); };
  // An @ in the login becomes a slash: "a@b" gives "a/b".
  const QString reason = text("ERR_TXT"), state = text("ERR_STAV"), login = text("RESULT").replace('@', '/');
  // Success is the text "OK", or no text with the state "OK". Success without a login gives an
  // empty result and no message, whereas a warning is shown and also yields no login.
  if (reason == "OK" || (reason.isEmpty() && state == "OK")) return login.isEmpty() ? std::optional<QString>() : login;
  ShowMsg((state == "WARNING" ? "Varování!" : "Chyba!") + QString("\r\n\r\npckg_cas [Kod ") + text("ERR_KOD") +
          "]: " + reason);
  return {};
}

QString GetPasswordStatus(const QString& personNumber) {
  if (personNumber.isEmpty()) return "???";
  Query status;
  status.SetSql("SELECT STDOWNER.PKG_AUTH.GET_PASSWORD_STATUS(:NUMBER) AS JAK_CAS FROM DUAL");
  status.Params["NUMBER"].Value = personNumber;
  return ExecQuery(status, { .Caption = "Chyba při ověřování stavu hesla v CAS" }) ? status["JAK_CAS"].Text() : "???";
}

QString GetPasswordStatusText(const QString& personNumber) {
  static const QHash<QString, QString> texts = { { "EXPIRED", "Expirované" },    { "LOCKED", "Zamčené" },
                                                 { "VALID_INTERNAL", "Platné" }, { "VALID_EXTERNAL", "Platné" },
                                                 { "NOT_SET", "Nenastavené" },   { "???", "???" } };
  return texts.value(GetPasswordStatus(personNumber), "Nezjištěno");
}

// ---- values that were given to somebody once

static QString Letter(UsedValue kind) { return kind == UsedValue::Login ? "L" : "R"; }

bool IsValueUnused(const QString& value, UsedValue kind, bool showMessage) {
  const bool login = kind == UsedValue::Login;
  Query used;
  used.SetSql("SELECT COUNT(*) AS POCET FROM POUZITO WHERE HODNOTA = :VALUE AND TYP = :KIND");
  used.Params = { { "VALUE", value }, { "KIND", Letter(kind) } };
  // The value is free only if the query ran and counted 0. A failed query therefore counts as
  // used, so a value is not given out unchecked.
  if (ExecQuery(used, { .Caption = QString("Chyba při ověřování existence ") + (login ? "loginu" : "rodného kódu") }) &&
      used["POCET"].AsInt() == 0)
    return true;
  if (showMessage)
    ShowMsg(QString("Zadaný %1 nelze použít, byl již dříve přidělen jiné osobě").arg(login ? "login" : "rodný kód"));
  return false;
}

bool RecordUsedValue(const QString& value, UsedValue kind) {
  // A digit at this position marks a real birth number. False then means that nothing was to be
  // recorded, not that the insert failed.
  if (kind == UsedValue::BirthCode && GetCharAt(value, 9).isDigit()) return false;
  Query used;
  used.SetSql("INSERT INTO POUZITO (HODNOTA, TYP) VALUES (:VALUE, :KIND)");
  used.Params = { { "VALUE", value }, { "KIND", Letter(kind) } };
  return ExecQuery(
      used, { .Execute = true,
              .Caption = QString("Chyba při ukládání ") + (kind == UsedValue::Login ? "loginu" : "rodného kódu") });
}
