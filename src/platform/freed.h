// Lets a smart pointer give an object of a C library back with the library's own function:
// std::unique_ptr<X509, Freed<X509_free>>.
#pragma once

template <auto Free>
struct Freed {
  template <class T>
  void operator()(T* object) const {
    Free(object);
  }
};
