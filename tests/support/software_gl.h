/*
 * Makes an OpenGL ES context current for as long as the object lives, and takes it down again in
 * the reverse order.
 */
#pragma once

#include <EGL/egl.h>
#include <EGL/eglext.h>

#include <stdexcept>

namespace kv {

// An OpenGL ES 3.0 context without a window, drawn by the processor.
class SoftwareGl {
public:
    SoftwareGl() {
        // Mesa reads this while it loads a driver, so it must be set before the display is
        // initialised.
        setenv("LIBGL_ALWAYS_SOFTWARE", "1", 1);
        display_ = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, nullptr, nullptr);
        eglInitialize(display_, nullptr, nullptr);
        eglBindAPI(EGL_OPENGL_ES_API);
        const EGLint kind[]{EGL_RENDERABLE_TYPE, EGL_OPENGL_ES3_BIT, EGL_NONE};
        EGLConfig config;
        EGLint count = 0;
        eglChooseConfig(display_, kind, &config, 1, &count);
        const EGLint version[]{EGL_CONTEXT_MAJOR_VERSION, 3, EGL_NONE};
        context_ = eglCreateContext(display_, config, nullptr, version);
        // There is no surface, so drawing needs a framebuffer object.
        if (!eglMakeCurrent(display_, nullptr, nullptr, context_))
            throw std::runtime_error("no OpenGL ES 3.0");
    }
    ~SoftwareGl() {
        // A context that is still current would only be marked for deletion.
        eglMakeCurrent(display_, nullptr, nullptr, nullptr);
        eglDestroyContext(display_, context_);
        eglTerminate(display_);
    }

private:
    EGLDisplay display_;
    EGLContext context_;
};

}  // namespace kv
