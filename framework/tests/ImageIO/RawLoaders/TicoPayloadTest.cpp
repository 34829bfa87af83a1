#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/ImageIO/RawLoaders/TicoPayload.h>

#include "Platform/TicoDecoder.h"
#include "Support/LogCapture.h"
#include "Support/RawPixels.h"

#include <numeric>

#include <gtest/gtest.h>

using namespace std::string_literals;
using Vyk::TicoDecoder;

namespace
{

/// Stands in for the library.
struct FakeTico
{
    static inline int callCount;
    static inline int failingCall;
    static inline int objectCount;

    static int Call() { return ++callCount == failingCall ? -7 : 0; }
    static TicoDecoder::Object* Create()
    {
        if (Call() != 0) return nullptr;
        return reinterpret_cast<TicoDecoder::Object*>(std::uintptr_t(++objectCount));
    }

    static constexpr TicoDecoder kDecoder{
        .createContextOptions = Create,
        .setThreadCount = [](auto*, unsigned int) { return Call(); },
        .createFormat = Create,
        .setFormat = [](auto*, int number) { return number == 5 ? Call() : -1; },
        .createDecodeOptions = Create,
        .setDecodeOptions = [](auto*, int, int) { return Call(); },
        .createDecoder = [](auto*) { return Create(); },
        .createGeometry = Create,
        .probe = [](auto*, std::size_t, const void*, auto*) { return Call(); },
        .validateOutput = [](auto*, auto*, auto*, auto*, auto*) { return Call(); },
        .getOutputSize = [](auto*, auto*) { return std::size_t(Call() == 0 ? 24 : 23); },
        .decode =
            [](auto*, auto*, auto*, std::size_t, const void*, std::size_t size, void* output, int, int) {
                auto* const samples = static_cast<std::uint16_t*>(output);
                std::iota(samples, samples + size / 2, std::uint16_t{100});
                return Call();
            },
        .release = [](auto*) { --objectCount; },
    };
};

TEST(TicoPayload, IsKnownByItsMark)
{
    const VykTest::LogCapture log;
    const auto isIpx = [](std::string data) {
        return IsIpxData({reinterpret_cast<const std::uint8_t*>(data.data()), data.size()});
    };
    const std::string mark = "CONTACT_INTOPIX";
    EXPECT_TRUE(isIpx(std::string(17, 'a') + mark));
    EXPECT_FALSE(isIpx(std::string(18, 'a') + mark));
    EXPECT_FALSE(isIpx(mark + std::string(16, 'a')));
    EXPECT_TRUE(log.Contains("IsIpxData: Compressed data size is too small."));
}

TEST(TicoPayload, TellsWhichCallFailed)
{
    const char* const messages[] = {
        "Failed to init ctx options.",
        "Failed to set thread count.",
        "Failed to init image format cfg.",
        "Failed to set image format.",
        "Failed to init image decode options.",
        nullptr,  // has no result that counts
        "Failed to init decoder.",
        "Failed to init image geometry.",
        "ipxcpucodec_dec_probe2 failed (error code -7)",
        "ipxcpucodec_dec_validate_output_config failed (error code -7)",
        "Unexpected output buffer size (expected 24, observed 23)",
        "Failed to decode image (error code -7)",
        nullptr,
    };
    Vyk::SetTicoDecoder(&FakeTico::kDecoder);
    VYKImageLocal image(4, 3, Vyk::kSampleType16s, Vyk::kSampleLayoutY);
    ASSERT_TRUE(VYKImage_Create(&image, ""));
    for (int call = 1; call <= static_cast<int>(std::size(messages)); ++call)
    {
        SCOPED_TRACE(call);
        const VykTest::LogCapture log;
        FakeTico::callCount = 0;
        FakeTico::failingCall = call;
        const char* const message = messages[call - 1];
        EXPECT_EQ(DecodeIpxData({}, image), message == nullptr);
        EXPECT_TRUE(!message || log.Contains(message));
        EXPECT_EQ(FakeTico::objectCount, 0);
    }
    EXPECT_EQ(VykTest::GetMosaic(image).samples.back(), 111);
    Vyk::SetTicoDecoder(nullptr);
}

}  // namespace
