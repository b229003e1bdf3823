// The commands of the student window that run the checks of obligations, for its current study or for all of its list,
// and the settings that these checks and new examinations share.
#pragma once

// Shows the dialog of the settings, unless it was shown before and `always` is false, and brings the tab of
// examinations in step with them. False: the user left it by "Návrat", and no examination may be made.
bool KamZkousky(bool always);
