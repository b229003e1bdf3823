// Names for the sets of study states (SSTAV, SNSTAV) and kinds of study (SDRUH) that many rules ask about.
// Each takes a code as a QString or a QChar, and is false for an empty one.
#pragma once
#include "platform/one_of.h"

// The student is enrolled: conditionally, repeating, with a divided year, regularly or on a stay abroad.
bool IsStudying(const auto& state) { return IsOneOf(state, "DORSV"); }
// The student is enrolled, or has closed the study and has only its final examinations left.
bool IsStudyingOrClosed(const auto& state) { return IsOneOf(state, "DORSUV"); }
// The student has graduated or left.
bool IsEnded(const auto& state) { return IsOneOf(state, "AZ"); }

// The study is a bachelor's, a master's or a follow-up master's.
bool IsBachelorOrMaster(const auto& kind) { return IsOneOf(kind, "BMN"); }
// The study is a bachelor's, a master's, a follow-up master's or a doctoral one.
bool IsDegreeStudy(const auto& kind) { return IsOneOf(kind, "BDMN"); }
// The study leads to a degree, or it is a rigorous procedure.
bool IsDegreeOrRigorous(const auto& kind) { return IsOneOf(kind, "BDMNR"); }
// The study has a field, and no course of lifelong learning.
bool HasNoCourse(const auto& kind) { return IsOneOf(kind, "26BDMNR"); }
// The study is one of lifelong learning.
bool IsLifelongKind(const auto& kind) { return IsOneOf(kind, "12456789CIOPUVZ"); }

// The examination (ZTYP) belongs to the end of a study: a part of the state examination, or a comprehensive one.
bool IsStudyEndExam(const auto& type) { return IsOneOf(type, "1DIMPR"); }
