#pragma once

#include <Vyk/Core/CStyle/VYKImage.h>
#include <Vyk/Correction/Models/CalDataStore.h>
#include <Vyk/Correction/Models/CompositeModel.h>
#include <Vyk/Correction/Models/SensorUnits.h>

class CorAlgoOutputImageAllocator;
class CursorManager;

/// One correction, written by the host. It is prepared for an image, then run on the whole of it or on one
/// region after the other, by one thread at a time. Finish is called before it is deleted.
class VYK_API CorAlgo
{
public:
    CorAlgo(const CorAlgo&) = delete;
    CorAlgo& operator=(const CorAlgo&) = delete;
    virtual ~CorAlgo();

    /// The object that the data of its calibration record are read into.
    virtual CalAlgoData& GetAlgoData() = 0;

    /// Whether it changes the pixels of its input.
    virtual bool IsInPlace() const = 0;
    virtual bool Prepare(CompositeModel& model, const VYKImageInfo* info) = 0;

    /// False when there is nothing to do: Correct is left out and the image passes on.
    virtual bool Estimate(VYKImage* input, VYKImage*& output, const Vyk::Rect* outputROI) = 0;

    /// Must name its output, which stays its own or its allocator's. No region means the whole image.
    virtual bool Correct(VYKImage* input, VYKImage*& output, const Vyk::Rect* outputROI) = 0;
    virtual bool Finish() = 0;

    virtual bool IsROISupported() const { return false; }

    /// Whether it can write an image that has memory for the region only.
    virtual bool IsVFRSupported() const { return false; }

    /// What it reads to make a region; unless overridden, that region. What lies beyond the image is cut off.
    virtual bool ComputeInputROI(const Vyk::Rect& outputROI, Vyk::Rect& inputROI,
                                 const VYKImageInfo& inputInfo, const VYKImageInfo& outputInfo);

    // The engine calls none of the following; they are for the host.

    virtual bool ComputeOutputInfos(const VYKImageInfo& input, VYKImageInfo& output) const;
    virtual bool RegisterCursors(CursorManager*) { return true; }
    virtual std::uint32_t NeedsUpdate() const { return 0; }
    virtual void ReadCursors() {}
    virtual const void* GetPrecalcs(const void*) { return nullptr; }
    virtual bool SetPrecalcs(const void*) { return true; }
    virtual bool AllocateOutputImage(VYKImage*& output, const VYKImageInfo& info, const Vyk::Rect* outputROI,
                                     const Vyk::Rect* inputROI);

    CompositeModel& GetCompositeModel() { return compositeModel_; }
    const CompositeModel& GetCompositeModel() const { return compositeModel_; }

    /// That of the image being prepared or corrected; valid during these calls.
    const VYKExif* GetExif() const { return exif_; }
    void SetExif(const VYKExif* exif) { exif_ = exif; }

    /// Null outside of a run.
    CorAlgoOutputImageAllocator* GetOutputImageAllocator() const { return allocator_; }
    void SetOutputImageAllocator(CorAlgoOutputImageAllocator* allocator) { allocator_ = allocator; }

    unsigned int GetCorrectedDefectType() const { return defectType_; }
    void SetCreateEmbeddedCorrectionData(bool create) { createsEmbeddedData_ = create; }
    void SetConversionPixelUniteCapteur(const CConversionPixelUniteCapteur& conversion)
    {
        conversion_ = conversion;
    }

protected:
    CorAlgo() = default;

    void SetDefectType(unsigned int type) { defectType_ = type; }
    bool GetCreateEmbeddedCorrectionData() const { return createsEmbeddedData_; }
    const CConversionPixelUniteCapteur& GetConversionPixelUniteCapteur() const { return conversion_; }

private:
    friend struct AlgoEntry;

    const VYKExif* exif_ = nullptr;
    bool createsEmbeddedData_ = false;
    CConversionPixelUniteCapteur conversion_;
    CompositeModel compositeModel_;
    CorAlgoOutputImageAllocator* allocator_ = nullptr;
    unsigned int defectType_ = 0;
};

/// The host's function that makes the algorithm of an id with new; null when it has none.
using CorAlgoFactory = CorAlgo* (*)(unsigned int algoId);

/// What most algorithms need besides their Correct.
class VYK_API CCorAlgoBase : public CorAlgo
{
public:
    ~CCorAlgoBase() override;

    CalAlgoData& GetAlgoData() override { return m_AlgoData; }
    bool IsInPlace() const override { return false; }

    /// Calls Finish and ReadCursors.
    bool Prepare(CompositeModel& model, const VYKImageInfo* info) override;
    bool Estimate(VYKImage*, VYKImage*&, const Vyk::Rect*) override { return true; }
    bool Finish() override;
    bool IsROISupported() const override { return true; }

    /// The way to allocate for tiles: with IsVFRSupported only the region gets memory. The output is null or
    /// comes from an earlier call, is kept or replaced, and is the caller's to delete. Failure leaves it null
    /// and answers true all the same.
    bool AllocateOutputImage(VYKImage*& output, const VYKImageInfo& info, const Vyk::Rect* outputROI,
                             const Vyk::Rect* inputROI) override;

    /// Otherwise, and for an algorithm in place, the input region gets the memory.
    virtual bool UseOutputROIForVFRAllocation() const { return true; }

protected:
    /// A whole frame: the allocator's during a run, else m_OutputImage.
    bool AllocateOutputImage(const VYKImageInfo* info, VYKImage*& output);
    bool DeallocateOutputImage();

    VYKImage m_OutputImage;
    CalAlgoData m_AlgoData;
};
