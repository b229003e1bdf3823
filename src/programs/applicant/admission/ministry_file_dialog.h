// "Disketa pro UIV": which of the two yearly files for the ministry's statistics is to be made.
#pragma once

std::optional<bool> AskSpringMinistryFile();  // true: as of 31 March, without outcomes; none = cancelled
