// While an application is edited, its fields keep those that depend on them in step.
#pragma once

// The language of instruction follows the field of study, and for an application on paper that of the e-mails too.
void NastavJazykVyukyPrihlasky();
void NastavAnglictinu(bool english);
void TakeFieldParameters(const QString& fid);  // faculty, kind, form and field, and what follows from them
void TakeHomeCountry(const QString& school, const QString& country);  // of a school at home; both are columns

enum class ApplicationAddress { Delivery, Payer };
void TakePostcode(ApplicationAddress address);  // tidies it and finds its district
void TakeCourse();                              // the year and the need of documents follow the course
void TakeFieldOfEnrolment();
void TakeSupervisor();  // his department, unless one is filled in
