// The window "E-mail": one message to a student or applicant, to all of the filter in force, or to a list of addresses.
#pragma once
#include "shell/agenda_tables.h"

class Dataset;

struct EmailDraft {
  tCo Agenda = tbNic;  // whose rows are the recipients; tbNic = that of the main window's list
  QString Ident = {};  // of the one recipient; empty = all of the filter
  QString Subject = {}, Message = {}, AttachmentFile = {};
  bool Notice = false;        // the sender gets a confirmation
  bool ResultWanted = false;  // the window closes once the mail is queued
  // In place of an agenda: every row of the caller's list, with the columns of its name and its address.
  Dataset* List = nullptr;
  QString NameField = {}, MailField = {};
};
bool ShowEmailForm(const EmailDraft& draft);  // true: a result was wanted, and the mail is queued
