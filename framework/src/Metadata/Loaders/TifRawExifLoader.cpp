/*
 * Finds the camera by its model in a small table, which supplies the sensor size. For a camera
 * outside the table the size comes from ReadExifSize instead.
 */
#include "Metadata/Loaders/TifRawExifLoader.h"

#include "Metadata/Exif/TagPaths.h"

#include <algorithm>
#include <string>

const TifRawCamera* FindTifRawCamera(const VYKExif& exif)
{
    static constexpr TifRawCamera kCameras[] = {
        {"Canon EOS-1D", {2496, 1662}, 288912},
        {"Canon EOS-1DS", {4082, 2718}, 289168},
    };
    const auto model = exif.GetTagValueIfPresent<std::string>(Tags::kModel);
    // A missing model is an empty optional and equals no entry. Names must match in full, so the
    // entry of the 1D doesn't catch a 1DS.
    const auto* camera = std::ranges::find(kCameras, model, &TifRawCamera::model);
    return camera == std::end(kCameras) ? nullptr : camera;
}

std::optional<Vyk::Size> VYKExifPrivateTagGenerator_TifRaw::GetImageSize() const
{
    const TifRawCamera* camera = FindTifRawCamera(exif_);
    return camera ? camera->sensor : ReadExifSize();
}
