#pragma once
// Windows' interfaces for recognizing text that the headers of mingw-w64 lack. Identifiers and the order of the
// functions are Windows' own.
#include <windows.foundation.h>
#include <windows.globalization.h>
#include <windows.graphics.imaging.h>

namespace WindowsOcr {

struct Rect
{
    FLOAT x, y, width, height;
};

template <typename T>
struct VectorView : IInspectable
{
    virtual HRESULT STDMETHODCALLTYPE GetAt(UINT32 index, T **item) = 0;
    virtual HRESULT STDMETHODCALLTYPE get_Size(UINT32 *size) = 0;
};
template <typename T>
struct AsyncOperation : IInspectable
{
    virtual HRESULT STDMETHODCALLTYPE put_Completed(IUnknown *handler) = 0;
    virtual HRESULT STDMETHODCALLTYPE get_Completed(IUnknown **handler) = 0;
    virtual HRESULT STDMETHODCALLTYPE GetResults(T **results) = 0;
};

struct Word : IInspectable
{
    virtual HRESULT STDMETHODCALLTYPE get_BoundingRect(Rect *rect) = 0;
    virtual HRESULT STDMETHODCALLTYPE get_Text(HSTRING *text) = 0;
};
struct Line : IInspectable
{
    virtual HRESULT STDMETHODCALLTYPE get_Words(VectorView<Word> **words) = 0;
    virtual HRESULT STDMETHODCALLTYPE get_Text(HSTRING *text) = 0;
};
struct Result : IInspectable
{
    virtual HRESULT STDMETHODCALLTYPE get_Lines(VectorView<Line> **lines) = 0;
};
struct Engine : IInspectable
{
    virtual HRESULT STDMETHODCALLTYPE RecognizeAsync(ABI::Windows::Graphics::Imaging::ISoftwareBitmap *picture,
                                                     AsyncOperation<Result> **operation) = 0;
};
MIDL_INTERFACE("5bffa85a-3384-3540-9940-699120d428a8") EngineStatics : IInspectable
{
    virtual HRESULT STDMETHODCALLTYPE get_MaxImageDimension(UINT32 * pixels) = 0;
    virtual HRESULT STDMETHODCALLTYPE get_AvailableRecognizerLanguages(IInspectable * *languages) = 0;
    virtual HRESULT STDMETHODCALLTYPE IsLanguageSupported(ABI::Windows::Globalization::ILanguage * language,
                                                          boolean * supported) = 0;
    virtual HRESULT STDMETHODCALLTYPE TryCreateFromLanguage(ABI::Windows::Globalization::ILanguage * language,
                                                            Engine * *engine) = 0;
};

} // namespace WindowsOcr

__CRT_UUID_DECL(WindowsOcr::EngineStatics, 0x5bffa85a, 0x3384, 0x3540, 0x99, 0x40, 0x69, 0x91, 0x20, 0xd4, 0x28, 0xa8)
