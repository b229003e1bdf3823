// The handlers of domain/agenda/list_commands for commands that take the applicant window.
#pragma once

#include "domain/agenda/list_commands.h"

struct TFUchazec;

using ApplicantCommand = std::function<void(TFUchazec& window)>;
Event WithApplication(const ApplicantCommand& command, const QString& refusal = "Není komu");
Event Refreshing(const ApplicantCommand& command, const QString& refusal = "Není komu");
