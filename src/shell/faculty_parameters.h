// The parameters of every faculty: academic years, rules of examinations and averages, addresses, switches of mails
// and prints. Nearly every window asks GetFacultyParams; the fields stand in faculty_parameters.inc.
#pragma once
#include "shell/session_state.h"

// Values numbered from First to Last, also by letters ('A' to 'F'). A number outside reads as an empty value.
template <class Type, int First, int Last>
class NumberedValues {
 public:
  NumberedValues() = default;
  explicit NumberedValues(const Type& each) { all_.fill(each); }
  const Type& operator[](int number) const {
    static const Type none{};
    return number >= First && number <= Last ? all_[number - First] : none;
  }
  const Type& operator[](QChar letter) const { return (*this)[int(letter.unicode())]; }
  void Set(int number, const Type& value) { all_.at(number - First) = value; }

 private:
  std::array<Type, Last - First + 1> all_{};
};

// A null date means that none is set. The initial values are those of an installation without parameters.
struct TParamsF {
#define NUMBER(field, column, whenEmpty, without) int field = without;
#define WHOLE(field, column, without) int field = without;
#define TEXT(field, column, without) QString field = without;
#define LETTER(field, column, without) QChar field = without;
#define FLAG(field, column, yes, without) bool field = without;
#define YESNO(field, column, without) bool field = without;
#define DAY(field, column, without) QDate field = without;
#define OWN(type, field, value, without) type field = without;
#define NUMBERED(type, field, first, last, value, without) NumberedValues<type, first, last> field{ without };
#include "shell/faculty_parameters.inc"
#undef NUMBER
#undef WHOLE
#undef TEXT
#undef LETTER
#undef FLAG
#undef YESNO
#undef DAY
#undef OWN
#undef NUMBERED
};

// Returns the first faculty's record when the code has none of its own. A later load changes it in its place.
const TParamsF& GetFacultyParams(const QString& faculty = CurrentFaculty);
void ClearFacultyParams();
void LoadFacultyParams();    // also the session values that follow from the parameters; throws DbError
void ReloadFacultyParams();  // the folders stay those of the login
// Loads again if a faculty has changed something since, and now and then for what other tables tell. Over studies
// false, and nothing is loaded, when one of the user's faculties has turned to another academic year or semester, or
// enrols subjects in another year: what was set for the former one does not fit any more.
bool FollowFacultyParams();
// Set by a main window, which keeps a copy for its current record: takes it anew.
inline std::function<void()> RenewParamsOfRecord;
