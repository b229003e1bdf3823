// Who applied on the web for a course of lifelong learning when it was full. A confirmed substitute has an ordinary web
// application.
#pragma once

// Returns the number of the web application that is to be taken over at once; empty = none.
QString ShowCourseSubstitutes(const QString& faculty);
