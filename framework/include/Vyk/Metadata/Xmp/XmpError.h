#pragma once

#include <Vyk/Foundation/Export.h>

#include <stdexcept>
#include <string>

constexpr int kXMPErr_BadParam = 4;
constexpr int kXMPErr_BadValue = 5;
constexpr int kXMPErr_BadSchema = 101;
constexpr int kXMPErr_BadXPath = 102;
constexpr int kXMPErr_TooLargeForJPEG = 110;
constexpr int kXMPErr_BadXML = 201;
constexpr int kXMPErr_BadXMP = 203;

/// An XMP property is absent, or a packet, path or value is malformed.
class VYK_API XMP_Error : public std::runtime_error
{
public:
    XMP_Error(int id, const std::string& message) : std::runtime_error(message), id_(id) {}

    int GetID() const { return id_; }
    const char* GetErrMsg() const { return what(); }

private:
    int id_;
};
