// The runs of the control agent that concern the studies which a role sees.
#pragma once

// "12","15": runs that found studies of the condition, kept by the role.
QString GetMatchingCheckRuns(const QString& condition);
