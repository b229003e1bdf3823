// Whom the e-mail form and the SMS window address: one record, or the rows of an agenda that are listed.
#pragma once
#include "common/sql/row_helpers.h"
#include "shell/agenda_tables.h"

struct MailAudience {
  tCo Agenda = tbSTUD;
  QChar Prefix = 'S';       // of the agenda's columns
  QString Ident = {};       // of the one recipient; empty = all that are listed
  Where Condition() const;  // its text is Oracle SQL already
};

// The numbers are those of KOMU_ZPUSOB.
enum class AddressPreference { Faculty = 1, Private = 2, Both = 3 };

struct RecipientQuery {
  bool WithMail = true;   // else those who have no address
  bool PerPerson = true;  // else a row for each application
  AddressPreference Preference = AddressPreference::Private;
};
// Columns: MAIL, MAIL_KOPIE, PRIJMENI, JMENO, OIDENT, SIDENT, UIDENT, UWEBID, POPIS of an application, and STAV of a
// student: 0 he does not study, 1 he has interrupted, 2 he studies.
void BuildMailRecipientsSql(Query& query, const MailAudience& audience, const RecipientQuery& wanted);

bool AllRecipientsDoctoral(const MailAudience& audience);  // false also after a failure, which has been shown
