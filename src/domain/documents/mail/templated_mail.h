// E-mails made from a template of the database: the caller names it, fills its tags and lists the recipients. Notices
// to students, applicants and teachers go this way into the queue of the mail service.
#pragma once

struct MailTag {
  QString Tag = {}, Value = {};  // "<jmeno>"
};
struct TemplatedMail {
  QString Application = {}, Template = {}, Faculty = {};
  std::vector<MailTag> Tags = {};
  // What is known of each recipient: the lists are parallel, and any may be shorter.
  QStringList Persons = {}, Mails = {}, Studies = {}, Applications = {}, WebApplications = {};
  QStringList* Errors = nullptr;  // takes what went wrong; null = it is shown
};
bool SendMailNG(const TemplatedMail& mail);  // after the caller's own commit. False: nothing was queued
