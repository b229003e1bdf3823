// The choice of an attachment's type, and the window that lists the attachments of one owner (ShowAttachments).
#pragma once
#include "domain/documents/attachments/attachments.h"

struct AttachmentTypeQuestion {
  QString CurrentType = {};  // is no answer
  int OwnerKind = kAttachmentOfNoKind;
  bool OffersNoFile = false;
  NoFileBox NoFile = NoFileBox::Free;
  QString Caption = {};
  int RequestOrApplication = 0;  // as in NewAttachment
  bool MayCancel = true;
};
struct ChosenAttachmentType {
  QString Type = {};
  bool NoFile = false;
  int Request = 0;  // the one chosen from those of the application
};
std::optional<ChosenAttachmentType> ChooseAttachmentType(const AttachmentTypeQuestion& question);

QString AttachmentOwnerColumn(int ownerKind);  // of UPPRILOHA
