// "Kontrola údajů pro doklady o absolvování": what the diploma and its supplement will say of the current study. The
// office's confirmation hands the study over to the printing of diplomas. The window follows the list while it is open.
#pragma once

void FillGraduationDataCheck();    // and shows it
void FollowGraduationDataCheck();  // a window that is not shown reads nothing
