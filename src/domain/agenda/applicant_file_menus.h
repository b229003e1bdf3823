// The commands of the applicant and appeals windows on applicants' files in the records service, in the menus "Spisová
// služba" and "Hromadné zpracování spisové služby", and those on data boxes.
#pragma once
#include "domain/applicants/filing_documents.h"
#include "platform/ui/forms.h"

// Found by their names; a window need not have them all. `attachment` is the selected incoming one, 0 = none.
void ConnectApplicantFileMenus(TForm& window, const std::function<int()>& attachment);

void AllowFiling(TMenuItem& item, bool applies);  // which others have enabled; it is seen while documents go there
bool MayFileAttachment(int attachment);           // not once it has a reference number

AttachmentFiling AttachmentsOf(Dataset& application);
// Asks before a run over the list; first about its length, when the service is asked about many.
bool ConfirmLongRun(const QString& longRun, const QString& run);
// The handler of a command over the list: after the question, on the tab with the list, which is then read again.
Event AfterQuestion(const QString& question, const std::function<void()>& work);
