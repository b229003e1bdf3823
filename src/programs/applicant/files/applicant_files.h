// The menus "Spisová služba" and "Hromadné zpracování spisové služby" of the applicant window.
#pragma once

// Set by the window of incoming documents while it is docked: the attachment on which it stands; 0 = none.
inline std::function<int()> SelectedIncomingAttachment;
