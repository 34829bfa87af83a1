#pragma once

#include <Vyk/Foundation/Export.h>

#include <memory>
#include <string>

class CPolynome_nd;

/// A text with one line for each term. False also for what could not be read back: no terms or no variables.
VYK_API bool CPolynome_nd_Save(const CPolynome_nd* polynomial, const std::string& path);

/// "#", ";" and "/" begin a comment. On failure nothing is left in the polynomial.
VYK_API bool CPolynome_nd_Load(std::unique_ptr<CPolynome_nd>& polynomial, const std::string& path,
                               bool singlePrecision);

/// A binary file; the seed chooses the words that fill it up.
VYK_API bool CPolynome_nd_SaveWithCryptage(const CPolynome_nd* polynomial, const std::string& path,
                                           unsigned int seed);

/// The caller deletes the polynomial. On failure the pointer stays.
VYK_API bool CPolynome_nd_LoadWithCryptage(CPolynome_nd** polynomial, const std::string& path,
                                           bool singlePrecision);
