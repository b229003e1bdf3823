// Makes the photograph that somebody handed in as an attachment the one of his person's record.
#pragma once

struct AttachedPhoto {
  int Attachment = 0;
  int Ident = 0;  // of the study or application; counts without a person
  int Person = 0;
  QString BirthNumber = {};
};
bool SavePhotoFromAttachment(const AttachedPhoto& photo);  // a failure has been shown
