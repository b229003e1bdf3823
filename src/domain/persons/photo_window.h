// "Fotografie studenta": the photograph of a person and the coupons of his card. It stays open beside the main window
// and follows its list.
#pragma once

struct PhotoSubject {
  int Person = 0;  // 0 = the list is empty
  QString BirthNumber = {}, Citizenship = {}, FirstName = {}, Surname = {};
  QString Faculty = {}, AdmissionYear = {}, Programme = {}, Kind = {};
  bool MayEdit = false;
};
enum class PhotoPanel { Photo, Coupons };

void ShowStudentPhoto(const PhotoSubject& subject, PhotoPanel panel);  // an open window keeps its other panel
void FollowWithPhotoWindow(const PhotoSubject& subject);               // a window that is not shown reads nothing
bool ShowCouponInEdit();  // brings the window to the front when it waits for the end of an edit
