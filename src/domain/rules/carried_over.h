// What goes with a person from the web application into the application, and on into the study: attachments and
// specific needs.
#pragma once

enum class CarriedOver { FromWebApplication = 1, FromApplication, FromStudy };
struct AttachmentTransfer {
  CarriedOver From = CarriedOver::FromApplication;
  int Owner = 0, FormerOwner = 0;
  QString Year = {};        // of the attachments; of a study's always that of new examinations
  QString InsertedBy = {};  // from the web only
};
bool TransferAttachments(const AttachmentTransfer& transfer);

bool LinkSpecificNeeds(CarriedOver from, int person);
