// E-mails made from a template of the database: the caller names it, fills its tags and lists the recipients. Notices
// to students, applicants and teachers go this way into the queue of the mail service, in all three programs.
//
//   SendMailNG({ .Application = "student", .Template = "stud_sstav_abs", .Faculty = CurrentFaculty,
//                .Tags = { { "<obor>", field } }, .Persons = { person }, .Studies = { study } });
//
// Nothing here commits for the caller: queue a mail after the commit of what it tells about.
#pragma once

struct MailTag {
  QString Tag = {}, Value = {};  // Tag as it stands in the template: "<jmeno>"
};
struct TemplatedMail {
  QString Application = {}, Template = {}, Faculty = {};
  std::vector<MailTag> Tags = {};
  // What is known of each recipient: the lists are parallel, and any may be shorter.
  QStringList Persons = {}, Mails = {}, Studies = {}, Applications = {}, WebApplications = {}, Teachers = {};
  QString Sender = {}, SenderMail = {};  // a person and an address; without them the system sends
  QStringList* Errors = nullptr;         // takes what went wrong; null = it is shown
};
// Recipients who have died are left out. False: nothing was queued.
bool SendMailNG(const TemplatedMail& mail);

// The same mail once more, marked as a copy, for one address. It is filed with the first person and study of the mail.
bool SendMailNG_Kopie(const TemplatedMail& mail, const QString& address);
