// "Odvolání - předání rektorátu...": a faculty marks the appeals that the rectorate shall decide.
#pragma once

bool ShowAppealHandOver();  // true when some were handed over: the list of applications is out of date
