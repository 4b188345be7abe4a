#pragma once
// Windows' interfaces for capturing windows and monitors that the headers of mingw-w64 lack, or have where C++ can't
// read them (windows.graphics.capture.interop.h). Identifiers and the order of the functions are Windows' own.
#include <windows.foundation.h>
#include <windows.graphics.capture.h>
#include <windows.graphics.directx.direct3d11.h>

#include <dxgi.h>

namespace WindowsCapture {

using ABI::Windows::Graphics::Capture::IGraphicsCaptureSession;
using ABI::Windows::Graphics::DirectX::DirectXPixelFormat;
using ABI::Windows::Graphics::DirectX::Direct3D11::IDirect3DDevice;
using ABI::Windows::Graphics::DirectX::Direct3D11::IDirect3DSurface;

struct Size
{
    INT32 width, height;
};

MIDL_INTERFACE("79c3f95b-31f7-4ec2-a464-632ef5d30760") Item : IInspectable
{
    virtual HRESULT STDMETHODCALLTYPE get_DisplayName(HSTRING * name) = 0;
    virtual HRESULT STDMETHODCALLTYPE get_Size(Size * size) = 0;
};

MIDL_INTERFACE("3628e81b-3cac-4c60-b7f4-23ce0e0c3356") ItemInterop : IUnknown
{
    virtual HRESULT STDMETHODCALLTYPE CreateForWindow(HWND window, REFIID iid, void **item) = 0;
    virtual HRESULT STDMETHODCALLTYPE CreateForMonitor(HMONITOR monitor, REFIID iid, void **item) = 0;
};

struct Frame : IInspectable
{
    virtual HRESULT STDMETHODCALLTYPE get_Surface(IDirect3DSurface **surface) = 0;
    virtual HRESULT STDMETHODCALLTYPE get_SystemRelativeTime(INT64 *time) = 0;
    virtual HRESULT STDMETHODCALLTYPE get_ContentSize(Size *size) = 0;
};

struct FramePool;
MIDL_INTERFACE("51a947f7-79cf-5a3e-a3a5-1289cfa6dfe8") FrameArrivedHandler : IUnknown
{
    virtual HRESULT STDMETHODCALLTYPE Invoke(FramePool * pool, IInspectable * nothing) = 0;
};

struct FramePool : IInspectable
{
    virtual HRESULT STDMETHODCALLTYPE Recreate(IDirect3DDevice *device, DirectXPixelFormat format, INT32 buffers,
                                               Size size) = 0;
    virtual HRESULT STDMETHODCALLTYPE TryGetNextFrame(Frame **frame) = 0;
    virtual HRESULT STDMETHODCALLTYPE add_FrameArrived(FrameArrivedHandler *handler, EventRegistrationToken *token) = 0;
    virtual HRESULT STDMETHODCALLTYPE remove_FrameArrived(EventRegistrationToken token) = 0;
    virtual HRESULT STDMETHODCALLTYPE CreateCaptureSession(Item *item, IGraphicsCaptureSession **session) = 0;
};
MIDL_INTERFACE("589b103f-6bbc-5df5-a991-02e28b3b66d5") FramePoolStatics : IInspectable
{
    virtual HRESULT STDMETHODCALLTYPE CreateFreeThreaded(IDirect3DDevice * device, DirectXPixelFormat format,
                                                         INT32 buffers, Size size, FramePool * *pool) = 0;
};

MIDL_INTERFACE("2c39ae40-7d2e-5044-804e-8b6799d4cf9e") SessionWithCursor : IInspectable
{
    virtual HRESULT STDMETHODCALLTYPE get_IsCursorCaptureEnabled(boolean * enabled) = 0;
    virtual HRESULT STDMETHODCALLTYPE put_IsCursorCaptureEnabled(boolean enabled) = 0;
};
MIDL_INTERFACE("f2cdd966-22ae-5ea1-9596-3a289344c3be") SessionWithBorder : IInspectable
{
    virtual HRESULT STDMETHODCALLTYPE get_IsBorderRequired(boolean * required) = 0;
    virtual HRESULT STDMETHODCALLTYPE put_IsBorderRequired(boolean required) = 0;
};
enum class AccessKind : INT32 { Borderless };
MIDL_INTERFACE("743ed370-06ec-5040-a58a-901f0f757095") AccessStatics : IInspectable
{
    virtual HRESULT STDMETHODCALLTYPE RequestAccessAsync(AccessKind kind, IInspectable * *operation) = 0;
};

MIDL_INTERFACE("a9b3d012-3df2-4ee3-b8d1-8695f457d3c1") DxgiAccess : IUnknown
{
    virtual HRESULT STDMETHODCALLTYPE GetInterface(REFIID iid, void **result) = 0;
};
using CreateDirect3D11DeviceFromDXGIDevice = HRESULT(WINAPI *)(IDXGIDevice *device, IInspectable **result);

} // namespace WindowsCapture

__CRT_UUID_DECL(WindowsCapture::Item, 0x79c3f95b, 0x31f7, 0x4ec2, 0xa4, 0x64, 0x63, 0x2e, 0xf5, 0xd3, 0x07, 0x60)
__CRT_UUID_DECL(WindowsCapture::ItemInterop, 0x3628e81b, 0x3cac, 0x4c60, 0xb7, 0xf4, 0x23, 0xce, 0x0e, 0x0c, 0x33, 0x56)
__CRT_UUID_DECL(WindowsCapture::FrameArrivedHandler, 0x51a947f7, 0x79cf, 0x5a3e, 0xa3, 0xa5, 0x12, 0x89, 0xcf, 0xa6,
                0xdf, 0xe8)
__CRT_UUID_DECL(WindowsCapture::FramePoolStatics, 0x589b103f, 0x6bbc, 0x5df5, 0xa9, 0x91, 0x02, 0xe2, 0x8b, 0x3b, 0x66,
                0xd5)
__CRT_UUID_DECL(WindowsCapture::SessionWithCursor, 0x2c39ae40, 0x7d2e, 0x5044, 0x80, 0x4e, 0x8b, 0x67, 0x99, 0xd4, 0xcf,
                0x9e)
__CRT_UUID_DECL(WindowsCapture::SessionWithBorder, 0xf2cdd966, 0x22ae, 0x5ea1, 0x95, 0x96, 0x3a, 0x28, 0x93, 0x44, 0xc3,
                0xbe)
__CRT_UUID_DECL(WindowsCapture::AccessStatics, 0x743ed370, 0x06ec, 0x5040, 0xa5, 0x8a, 0x90, 0x1f, 0x0f, 0x75, 0x70,
                0x95)
__CRT_UUID_DECL(WindowsCapture::DxgiAccess, 0xa9b3d012, 0x3df2, 0x4ee3, 0xb8, 0xd1, 0x86, 0x95, 0xf4, 0x57, 0xd3, 0xc1)
