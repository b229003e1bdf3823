/*
 * Turns one search field into a piece of SQL and appends it to a Where that may already hold other
 * conditions. Unless the search is exact, the database strips case and accents from the column
 * while NormalizeSearchText does so for the value, and the two must keep giving the same form or
 * rows are missed.
 */
#include "common/sql_conditions.h"

#include "common/text_functions.h"
#include "shell/organisation_settings.h"
#include "shell/session_state.h"

static QString WithoutAccents(const QString& column) {
  if (!SameCode(Settings().TranslateSearchInstallation, InstallationCode)) return "UPPER(CONVERT(" + column + ", 'US7ASCII'))";
  return "TRANSLATE(UPPER(" + column +
         "), 'ŠŚŤŽŹŁĄŞŻĽŔÁÂĂÄĹĆÇČÉĘËĚÍÎĎĐŃŇÓÔŐÖŘŮÚŰÜÝŢšśťžźłąşżľŕáâăäĺćçčéęëěíîďđńňóôőöřůúűüýţ', "
         "'SSTZZLASZLRAAAALCCCEEEEIIDDNNOOOORUUUUYTsstzzlaszlraaaalccceeeeiiddnnooooruuuuyt')";
}

QString NormalizeSearchText(const QString& text, bool keep) { return keep ? text.trimmed() : RemoveDiacritics(text.trimmed().toUpper()); }

void AddSearchCondition(Where& where, const SearchCondition& search) {
  QString condition = search.Exact ? search.Column : WithoutAccents(search.Column);
  // The number of values already held keeps the names apart: with two in the Where, this one
  // becomes SEARCH_2.
  const QString name = "SEARCH_" + QString::number(where.Values.size()), value = NormalizeSearchText(search.Value, search.Exact);
  switch (search.Kind) {
    case Match::OneOf:
      condition += " in (" + search.Value + ")";
      break;
    case Match::Equals:
      condition += " = :" + name;
      where.Values[name] = value;
      break;
    default:
      condition += " like :" + name;
      where.Values[name] = (search.Kind == Match::Contains ? "%" : "") + value + "%";
  }
  where.Text += (where.Text.isEmpty() ? "" : " and ") + condition;
}
