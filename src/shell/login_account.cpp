/*
 * Turns a typed login into the name of its database account and recognises the administrators'
 * accounts.
 */
#include "shell/login_account.h"

#include "shell/organisation_settings.h"

QString LoginToDbUser(const QString& login) {
  const QString text = login.trimmed().toUpper();
  const auto slash = text.indexOf('/');
  if (slash < 0) return text;
  // With a known domain "novak/…" becomes the domain's letter and "_NOVAK"; an unknown one keeps
  // the whole text, slash included, in capitals.
  const QString letter = ValueOfCode(Settings().KnownLoginDomains.toUpper(), text.mid(slash + 1));
  return letter.isEmpty() ? text : letter + '_' + text.left(slash);
}

bool IsAdminAccount(const QString& login) { return CodeList{ "*SYSDBA*STDOWNER*" }.Contains(login.toUpper()); }
