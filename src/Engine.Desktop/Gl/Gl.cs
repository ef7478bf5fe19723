/*
 * Calls the graphics driver through function pointers. Load looks them up by name and has to run,
 * with a current OpenGL context, before anything else here is used. Most methods are thin wrappers
 * that fill in what is the same for all callers, such as the 2D texture target, and turn bools,
 * strings and spans into the bytes and pointers that the driver expects. The driver keeps the
 * state: a bind call decides which object later calls work on. Apart from Compile, which throws,
 * the wrappers don't check for errors; GetError has to be asked.
 */
using System.Text;

namespace Toybox.Desktop.Gl;

/// <summary>The OpenGL calls that the game uses, with their own names and numbers.</summary>
internal static unsafe partial class GL
{
    /// <summary>
    /// The numbers are OpenGL's own and go to the driver unchanged. Zero is a blend factor, but it
    /// also has the value of GL_NONE, which is how UseNoColors uses it.
    /// </summary>
    public const int
        Texture2D = 0x0DE1, Rgba8 = 0x8058, Rgba = 0x1908, Bgra = 0x80E1, UnsignedByte = 0x1401, UnsignedInt = 0x1405, Float = 0x1406,
        Depth24 = 0x81A6, Depth24Stencil8 = 0x88F0, DepthComponent = 0x1902, DepthAttachment = 0x8D00, DepthStencilAttachment = 0x821A,
        ColorAttachment0 = 0x8CE0, Framebuffer = 0x8D40, ReadFramebuffer = 0x8CA8, DrawFramebuffer = 0x8CA9, Renderbuffer = 0x8D41,
        MinFilter = 0x2801, MagFilter = 0x2800, WrapS = 0x2802, WrapT = 0x2803, Nearest = 0x2600, Linear = 0x2601,
        LinearMipmapLinear = 0x2703, ClampToEdge = 0x812F,
        ArrayBuffer = 0x8892, ElementArrayBuffer = 0x8893, PixelUnpackBuffer = 0x88EC, StaticDraw = 0x88E4, StreamDraw = 0x88E0, Triangles = 4,
        VertexShader = 0x8B31, FragmentShader = 0x8B30, CompileStatus = 0x8B81, LinkStatus = 0x8B82,
        Blend = 0x0BE2, CullFace = 0x0B44, DepthTest = 0x0B71, ScissorTest = 0x0C11, StencilTest = 0x0B90,
        Front = 0x0404, Back = 0x0405, CounterClockwise = 0x0901, Less = 0x0201, LessOrEqual = 0x0203, Always = 0x0207,
        Zero = 0, One = 1, SourceAlpha = 0x0302, OneMinusSourceAlpha = 0x0303, AddEquation = 0x8006,
        ColorBufferBit = 0x4000, DepthBufferBit = 0x0100, Renderer = 0x1F01, UnpackRowLength = 0x0CF2, UnpackAlignment = 0x0CF5,
        MaxSamples = 0x8D57, TextureUnit0 = 0x84C0;

    private static delegate* unmanaged<int, byte*> getString;
    /// <summary>
    /// The fields are grouped by signature. They are null until Load has run, and a call through a
    /// null pointer brings down the process instead of throwing something useful.
    /// </summary>
    private static delegate* unmanaged<int, void> enable, disable, activeTexture, useProgram, bindVertexArray, frontFace,
        blendEquation, cullFace, depthFunc, clear, linkProgram, compileShader, deleteShader, deleteProgram, generateMipmap, enableVertexAttribArray,
        drawBuffer, readBuffer;
    private static delegate* unmanaged<int, int, void> bindSampler, bindBuffer, bindTexture, bindFramebuffer, bindRenderbuffer,
        pixelStore, attachShader, detachShader, uniform1i;
    private static delegate* unmanaged<int> getError;
    private static delegate* unmanaged<int, int*, void> getInteger;
    /// <summary>
    /// The most samples that a renderbuffer can have with this driver. Load asks for it once, and
    /// RenderbufferStorage limits its requests to it.
    /// </summary>
    private static int maxSamples;
    /// <summary>
    /// OpenGL's booleans are single bytes, so these signatures have byte and the wrappers convert.
    /// </summary>
    private static delegate* unmanaged<byte, void> depthMask;
    private static delegate* unmanaged<byte, byte, byte, byte, void> colorMask;
    private static delegate* unmanaged<int, int, int, int, void> viewport, scissor, blendFuncSeparate, framebufferRenderbuffer, renderbufferStorage;
    private static delegate* unmanaged<float, float, float, float, void> clearColor;
    private static delegate* unmanaged<int, int*, void> genTextures, deleteTextures, genBuffers, deleteBuffers, genVertexArrays,
        deleteVertexArrays, genFramebuffers, deleteFramebuffers, genRenderbuffers, deleteRenderbuffers;
    private static delegate* unmanaged<int, int, int, void> texParameter;
    private static delegate* unmanaged<int, int, int, int, int, int, int, int, void*, void> texImage2D, texSubImage2D;
    private static delegate* unmanaged<int, int, int, int, int, void> framebufferTexture2D, renderbufferStorageMultisample;
    private static delegate* unmanaged<int, int, int, int, int, int, int, int, int, int, void> blitFramebuffer;
    private static delegate* unmanaged<int, int, int, int, int, int, void*, void> readPixels;
    /// <summary>
    /// The size is an nint because OpenGL declares it as wide as a pointer.
    /// </summary>
    private static delegate* unmanaged<int, nint, void*, int, void> bufferData;
    /// <summary>
    /// The last parameter is a pointer in OpenGL, but with a buffer bound it means an offset in
    /// bytes, hence nint.
    /// </summary>
    private static delegate* unmanaged<int, int, int, byte, int, nint, void> vertexAttribPointer;
    private static delegate* unmanaged<int, int, int, nint, void> drawElements;
    private static delegate* unmanaged<int, int, int, void> drawArrays;
    private static delegate* unmanaged<int, int> createShader;
    private static delegate* unmanaged<int> createProgram;
    private static delegate* unmanaged<int, int, byte**, int*, void> shaderSource;
    private static delegate* unmanaged<int, int, int*, void> getShaderiv, getProgramiv;
    private static delegate* unmanaged<int, int, int*, byte*, void> getShaderInfoLog, getProgramInfoLog;
    private static delegate* unmanaged<int, byte*, int> getUniformLocation;
    private static delegate* unmanaged<int, int, byte*, void> bindAttribLocation;
    private static delegate* unmanaged<int, int, float*, void> uniform1fv, uniform2fv, uniform3fv, uniform4fv;
    private static delegate* unmanaged<int, int, byte, float*, void> uniformMatrix4fv;
    private static delegate* unmanaged<void> finish;

    /// <summary>
    /// Fills all function pointers, then reads the driver's sample limit. The finder gets the name
    /// of a function and returns its address, or 0 if there is none. The first missing function
    /// ends the loading with an exception, so the pointers after it stay unset.
    /// </summary>
    public static void Load(Func<string, nint> find)
    {
        void* F(string name)
        {
            // Checking here makes an unsuitable driver fail at the start, with the name of the
            // function, and not at some later draw call.
            nint address = find(name);
            return address != 0 ? (void*)address : throw new NoWindowException($"The graphics driver has no {name}.");
        }

        // The compiler compares each cast with its field, but nothing compares it with the
        // driver's function. A wrong parameter list would corrupt the call, so a new entry must
        // match OpenGL's declaration exactly.
        getString = (delegate* unmanaged<int, byte*>)F("glGetString");
        enable = (delegate* unmanaged<int, void>)F("glEnable");
        disable = (delegate* unmanaged<int, void>)F("glDisable");
        activeTexture = (delegate* unmanaged<int, void>)F("glActiveTexture");
        useProgram = (delegate* unmanaged<int, void>)F("glUseProgram");
        bindVertexArray = (delegate* unmanaged<int, void>)F("glBindVertexArray");
        frontFace = (delegate* unmanaged<int, void>)F("glFrontFace");
        blendEquation = (delegate* unmanaged<int, void>)F("glBlendEquation");
        cullFace = (delegate* unmanaged<int, void>)F("glCullFace");
        depthFunc = (delegate* unmanaged<int, void>)F("glDepthFunc");
        clear = (delegate* unmanaged<int, void>)F("glClear");
        linkProgram = (delegate* unmanaged<int, void>)F("glLinkProgram");
        compileShader = (delegate* unmanaged<int, void>)F("glCompileShader");
        deleteShader = (delegate* unmanaged<int, void>)F("glDeleteShader");
        deleteProgram = (delegate* unmanaged<int, void>)F("glDeleteProgram");
        generateMipmap = (delegate* unmanaged<int, void>)F("glGenerateMipmap");
        enableVertexAttribArray = (delegate* unmanaged<int, void>)F("glEnableVertexAttribArray");
        drawBuffer = (delegate* unmanaged<int, void>)F("glDrawBuffer");
        readBuffer = (delegate* unmanaged<int, void>)F("glReadBuffer");
        bindSampler = (delegate* unmanaged<int, int, void>)F("glBindSampler");
        bindBuffer = (delegate* unmanaged<int, int, void>)F("glBindBuffer");
        bindTexture = (delegate* unmanaged<int, int, void>)F("glBindTexture");
        bindFramebuffer = (delegate* unmanaged<int, int, void>)F("glBindFramebuffer");
        bindRenderbuffer = (delegate* unmanaged<int, int, void>)F("glBindRenderbuffer");
        pixelStore = (delegate* unmanaged<int, int, void>)F("glPixelStorei");
        attachShader = (delegate* unmanaged<int, int, void>)F("glAttachShader");
        uniform1i = (delegate* unmanaged<int, int, void>)F("glUniform1i");
        depthMask = (delegate* unmanaged<byte, void>)F("glDepthMask");
        colorMask = (delegate* unmanaged<byte, byte, byte, byte, void>)F("glColorMask");
        viewport = (delegate* unmanaged<int, int, int, int, void>)F("glViewport");
        scissor = (delegate* unmanaged<int, int, int, int, void>)F("glScissor");
        blendFuncSeparate = (delegate* unmanaged<int, int, int, int, void>)F("glBlendFuncSeparate");
        framebufferRenderbuffer = (delegate* unmanaged<int, int, int, int, void>)F("glFramebufferRenderbuffer");
        renderbufferStorage = (delegate* unmanaged<int, int, int, int, void>)F("glRenderbufferStorage");
        clearColor = (delegate* unmanaged<float, float, float, float, void>)F("glClearColor");
        genTextures = (delegate* unmanaged<int, int*, void>)F("glGenTextures");
        deleteTextures = (delegate* unmanaged<int, int*, void>)F("glDeleteTextures");
        genBuffers = (delegate* unmanaged<int, int*, void>)F("glGenBuffers");
        deleteBuffers = (delegate* unmanaged<int, int*, void>)F("glDeleteBuffers");
        genVertexArrays = (delegate* unmanaged<int, int*, void>)F("glGenVertexArrays");
        deleteVertexArrays = (delegate* unmanaged<int, int*, void>)F("glDeleteVertexArrays");
        genFramebuffers = (delegate* unmanaged<int, int*, void>)F("glGenFramebuffers");
        deleteFramebuffers = (delegate* unmanaged<int, int*, void>)F("glDeleteFramebuffers");
        genRenderbuffers = (delegate* unmanaged<int, int*, void>)F("glGenRenderbuffers");
        deleteRenderbuffers = (delegate* unmanaged<int, int*, void>)F("glDeleteRenderbuffers");
        texParameter = (delegate* unmanaged<int, int, int, void>)F("glTexParameteri");
        texImage2D = (delegate* unmanaged<int, int, int, int, int, int, int, int, void*, void>)F("glTexImage2D");
        texSubImage2D = (delegate* unmanaged<int, int, int, int, int, int, int, int, void*, void>)F("glTexSubImage2D");
        framebufferTexture2D = (delegate* unmanaged<int, int, int, int, int, void>)F("glFramebufferTexture2D");
        renderbufferStorageMultisample = (delegate* unmanaged<int, int, int, int, int, void>)F("glRenderbufferStorageMultisample");
        blitFramebuffer = (delegate* unmanaged<int, int, int, int, int, int, int, int, int, int, void>)F("glBlitFramebuffer");
        readPixels = (delegate* unmanaged<int, int, int, int, int, int, void*, void>)F("glReadPixels");
        bufferData = (delegate* unmanaged<int, nint, void*, int, void>)F("glBufferData");
        vertexAttribPointer = (delegate* unmanaged<int, int, int, byte, int, nint, void>)F("glVertexAttribPointer");
        drawElements = (delegate* unmanaged<int, int, int, nint, void>)F("glDrawElements");
        drawArrays = (delegate* unmanaged<int, int, int, void>)F("glDrawArrays");
        createShader = (delegate* unmanaged<int, int>)F("glCreateShader");
        createProgram = (delegate* unmanaged<int>)F("glCreateProgram");
        shaderSource = (delegate* unmanaged<int, int, byte**, int*, void>)F("glShaderSource");
        getShaderiv = (delegate* unmanaged<int, int, int*, void>)F("glGetShaderiv");
        getProgramiv = (delegate* unmanaged<int, int, int*, void>)F("glGetProgramiv");
        getShaderInfoLog = (delegate* unmanaged<int, int, int*, byte*, void>)F("glGetShaderInfoLog");
        getProgramInfoLog = (delegate* unmanaged<int, int, int*, byte*, void>)F("glGetProgramInfoLog");
        getUniformLocation = (delegate* unmanaged<int, byte*, int>)F("glGetUniformLocation");
        bindAttribLocation = (delegate* unmanaged<int, int, byte*, void>)F("glBindAttribLocation");
        uniform1fv = (delegate* unmanaged<int, int, float*, void>)F("glUniform1fv");
        uniform2fv = (delegate* unmanaged<int, int, float*, void>)F("glUniform2fv");
        uniform3fv = (delegate* unmanaged<int, int, float*, void>)F("glUniform3fv");
        uniform4fv = (delegate* unmanaged<int, int, float*, void>)F("glUniform4fv");
        uniformMatrix4fv = (delegate* unmanaged<int, int, byte, float*, void>)F("glUniformMatrix4fv");
        detachShader = (delegate* unmanaged<int, int, void>)F("glDetachShader");
        getError = (delegate* unmanaged<int>)F("glGetError");
        finish = (delegate* unmanaged<void>)F("glFinish");
        getInteger = (delegate* unmanaged<int, int*, void>)F("glGetIntegerv");
        // This is the first real call to the driver, so it has to come after getInteger is set and
        // needs the context to be current.
        fixed (int* samples = &maxSamples) getInteger(MaxSamples, samples);
    }

    /// <summary>
    /// Copies the driver's text up to its terminating zero. If the driver returns null, as it does
    /// for an unknown name, the result is an empty string.
    /// </summary>
    public static string GetString(int name) => new((sbyte*)getString(name));
    public static void Enable(int what) => enable(what);
    public static void Disable(int what) => disable(what);
    public static void UseProgram(int program) => useProgram(program);
    public static void BindVertexArray(int array) => bindVertexArray(array);
    public static void BindBuffer(int target, int buffer) => bindBuffer(target, buffer);
    /// <summary>
    /// The unit stays active afterwards, so TexParameter, TexImage, TexPart and GenerateMipmap work
    /// on the texture that was bound last. Unit 2, for example, is 0x84C0 + 2 = 0x84C2.
    /// </summary>
    public static void BindTexture(int unit, int texture)
    {
        activeTexture(TextureUnit0 + unit);
        bindTexture(Texture2D, texture);
    }
    /// <summary>
    /// The target Framebuffer binds for reading and drawing at once; the Read and Draw targets bind
    /// only one side, so that a blit can copy between two framebuffers. Framebuffer 0 is the
    /// context's default one.
    /// </summary>
    public static void BindFramebuffer(int target, int framebuffer) => bindFramebuffer(target, framebuffer);
    /// <summary>From now on, triangles that are seen from this side aren't drawn.</summary>
    public static void CullSide(int side) => cullFace(side);
    public static void DepthFunc(int function) => depthFunc(function);
    public static void DepthMask(bool write) => depthMask(write ? (byte)1 : (byte)0);
    public static void ColorMask(bool write)
    {
        byte on = write ? (byte)1 : (byte)0;
        colorMask(on, on, on, on);
    }
    public static void Viewport(int x, int y, int width, int height) => viewport(x, y, width, height);
    /// <summary>
    /// The new value is source × its factor + target × its factor, with separate factors for color
    /// and alpha. With One and OneMinusSourceAlpha for alpha, .5 drawn over .5 gives .5 + .5 × .5 =
    /// .75.
    /// </summary>
    public static void BlendFunc(int source, int destination, int sourceAlpha, int destinationAlpha) =>
        blendFuncSeparate(source, destination, sourceAlpha, destinationAlpha);
    /// <summary>
    /// Sets the clear color each time, so nothing is left over from an earlier call; without
    /// arguments it is transparent black. The color and depth masks and the scissor apply to
    /// clearing, but the viewport doesn't.
    /// </summary>
    public static void Clear(int buffers, float r = 0, float g = 0, float b = 0, float a = 0)
    {
        clearColor(r, g, b, a);
        clear(buffers);
    }

    /// <summary>Clears a part of the target that begins at its left edge.</summary>
    public static void ClearPart(int buffers, int bottom, int width, int height)
    {
        // Clearing ignores the viewport, so only the scissor can limit it. It has to be off again
        // afterwards, or it would cut off all later drawing.
        scissor(0, bottom, width, height);
        enable(ScissorTest);
        Clear(buffers);
        disable(ScissorTest);
    }

    public static int NewTexture() => NewObject(genTextures);
    public static int NewBuffer() => NewObject(genBuffers);
    public static int NewVertexArray() => NewObject(genVertexArrays);
    public static int NewFramebuffer() => NewObject(genFramebuffers);
    public static int NewRenderbuffer() => NewObject(genRenderbuffers);
    /// <summary>
    /// The parameter is a copy on the stack, so its address can be taken without pinning. OpenGL
    /// ignores the number 0 here.
    /// </summary>
    public static void DeleteTexture(int texture) => deleteTextures(1, &texture);
    public static void DeleteBuffer(int buffer) => deleteBuffers(1, &buffer);
    public static void DeleteVertexArray(int array) => deleteVertexArrays(1, &array);
    public static void DeleteFramebuffer(int framebuffer) => deleteFramebuffers(1, &framebuffer);
    public static void DeleteRenderbuffer(int renderbuffer) => deleteRenderbuffers(1, &renderbuffer);

    /// <summary>
    /// All the glGen functions take a count and a place for the new numbers, so one method serves
    /// them all by asking for a single number.
    /// </summary>
    private static int NewObject(delegate* unmanaged<int, int*, void> generate)
    {
        int id;
        generate(1, &id);
        return id;
    }

    public static void TexParameter(int name, int value) => texParameter(Texture2D, name, value);
    /// <summary>
    /// Always fills mipmap level 0, without a border. Null pixels reserve the memory and leave its
    /// content undefined, which suits textures that are rendered into.
    /// </summary>
    public static void TexImage(int internalFormat, int width, int height, int format, int type, void* pixels) =>
        texImage2D(Texture2D, 0, internalFormat, width, height, 0, format, type, pixels);

    /// <summary>Uploads pixels into a part of the bound texture.</summary>
    /// <param name="rowLength">The width of the picture that the pixels are a part of.</param>
    public static void TexPart(int x, int y, int width, int height, int rowLength, int format, void* pixels)
    {
        // Tells the driver how far apart the rows are. For a part 16 pixels wide of a picture 64
        // wide, it reads 16 pixels and skips 48. The pointer must already be at the first pixel of
        // the part, because no offset is set here.
        pixelStore(UnpackRowLength, rowLength);
        texSubImage2D(Texture2D, 0, x, y, width, height, format, UnsignedByte, pixels);
        // 0 means that rows follow each other directly, which TexImage relies on.
        pixelStore(UnpackRowLength, 0);
    }
    /// <summary>
    /// Computes the smaller levels from level 0. They don't follow later uploads by themselves, so
    /// this is needed again after each change if the filter reads mipmaps.
    /// </summary>
    public static void GenerateMipmap() => generateMipmap(Texture2D);
    /// <summary>
    /// Works on the framebuffer that is bound for drawing, and attaches mipmap level 0.
    /// </summary>
    public static void AttachTexture(int attachment, int texture) => framebufferTexture2D(Framebuffer, attachment, Texture2D, texture, 0);
    public static void AttachRenderbuffer(int attachment, int renderbuffer) =>
        framebufferRenderbuffer(Framebuffer, attachment, Renderbuffer, renderbuffer);

    /// <summary>Says that the bound framebuffer has no colours, only depths. Strict drivers draw nothing into it otherwise.</summary>
    public static void UseNoColors()
    {
        // OpenGL stores both settings in the framebuffer, so one call after creating it is enough.
        drawBuffer(Zero);
        readBuffer(Zero);
    }

    /// <summary>
    /// Gives the renderbuffer its memory and leaves it bound. What it held before is lost.
    /// </summary>
    public static void RenderbufferStorage(int renderbuffer, int samples, int format, int width, int height)
    {
        bindRenderbuffer(Renderbuffer, renderbuffer);
        // Some virtual machines can't take as many samples as OpenGL 3.3 demands.
        samples = Math.Min(samples, maxSamples);
        // Requests for 0 or 1 samples take the plain call. So does a request for 4 if the driver's
        // limit is 1.
        if (samples > 1) renderbufferStorageMultisample(Renderbuffer, samples, format, width, height);
        else renderbufferStorage(Renderbuffer, format, width, height);
    }
    /// <summary>
    /// Copies from the framebuffer bound for reading to the one bound for drawing. Both areas have
    /// the same size, as OpenGL demands when it merges several samples into one pixel.
    /// </summary>
    public static void BlitColor(int width, int height) => blitFramebuffer(0, 0, width, height, 0, 0, width, height, ColorBufferBit, Nearest);
    /// <summary>
    /// The target's vertical range runs from height to 0, so the bottom row of the source lands at
    /// the top. OpenGL counts rows from the bottom, while most image formats start at the top.
    /// </summary>
    public static void BlitUpsideDown(int width, int height) => blitFramebuffer(0, 0, width, height, 0, height, width, 0, ColorBufferBit, Nearest);
    /// <summary>
    /// The caller provides width × height × 4 bytes. The lowest row comes first. The call waits
    /// until the drawing before it is done.
    /// </summary>
    public static void ReadPixels(int bottom, int width, int height, void* pixels) =>
        readPixels(0, bottom, width, height, Rgba, UnsignedByte, pixels);

    public static void BufferData<T>(int target, ReadOnlySpan<T> data, int usage) where T : unmanaged
    {
        // Replaces the whole content and size of the bound buffer. The length becomes an nint
        // before it is multiplied, so that in a 64-bit process large data doesn't overflow an int.
        // The pinning only has to last for the call, because the driver copies the data.
        fixed (T* first = data) bufferData(target, (nint)data.Length * sizeof(T), first, usage);
    }

    /// <summary>Describes where the vertices in the bound buffer have one of the shader's inputs.</summary>
    /// <param name="count">The number of values in each vertex.</param>
    /// <param name="normalized">Whether integers from 0 to 255 become numbers from 0 to 1.</param>
    /// <param name="stride">The size of a vertex, in bytes.</param>
    /// <param name="offset">The position of the input in the vertex, in bytes.</param>
    public static void Attribute(int index, int count, int type, bool normalized, int stride, int offset)
    {
        // An input that isn't enabled gets the same constant value for all vertices.
        enableVertexAttribArray(index);
        // The vertex array remembers the buffer that is bound to ArrayBuffer at this moment. So
        // both have to be bound before, and binding another buffer later doesn't change this
        // input.
        vertexAttribPointer(index, count, type, normalized ? (byte)1 : (byte)0, stride, offset);
    }

    /// <summary>
    /// Counts indexes, not triangles. They are 32 bits wide and come from the element buffer that
    /// belongs to the bound vertex array.
    /// </summary>
    public static void DrawElements(int count) => drawElements(Triangles, count, UnsignedInt, 0);
    /// <summary>
    /// Counts vertices, three for each triangle, from the start of the buffer.
    /// </summary>
    public static void DrawArrays(int count) => drawArrays(Triangles, 0, count);

    /// <summary>
    /// Covers the whole target with one large triangle. The shader computes its corners itself, but OpenGL still needs a vertex array, so this
    /// takes an empty one.
    /// </summary>
    public static void DrawFullScreen(int emptyArray)
    {
        bindVertexArray(emptyArray);
        DrawArrays(3);
    }

    /// <summary>
    /// Blocks until the driver has carried out all commands given so far.
    /// </summary>
    public static void Finish() => finish();

    /// <summary>The first error since the last call; 0 for none.</summary>
    public static int GetError() => getError();

    /// <summary>Resets all OpenGL state that the 2D library changes and that the drawing code here doesn't set itself.</summary>
    public static void Reset()
    {
        // A sampler bound to a unit overrules the texture's own settings, so the filters from
        // TexParameter would have no effect.
        for (int unit = 0; unit < 8; unit++) bindSampler(unit, 0);
        // Comes before other buffers are bound, since an element buffer would otherwise be
        // recorded in the array that the library left bound.
        bindVertexArray(0);
        bindBuffer(ArrayBuffer, 0);
        // While such a buffer is bound, the driver takes the pixel pointers of TexImage and
        // TexPart as offsets into it.
        bindBuffer(PixelUnpackBuffer, 0);
        pixelStore(UnpackRowLength, 0);
        // Rows start at multiples of 4 bytes, which is OpenGL's default. Pixels of four bytes fit
        // this at any width.
        pixelStore(UnpackAlignment, 4);
        // The factors given to BlendFunc are meant for adding source and target.
        blendEquation(AddEquation);
        // Decides which triangles count as front faces, and so what CullSide leaves out.
        frontFace(CounterClockwise);
        disable(ScissorTest);
        disable(StencilTest);
        ColorMask(true);
        DepthMask(true);
    }

    /// <param name="attributes">The vertex shader's inputs; their places in this list become their indexes.</param>
    public static int Compile(string vertex, string fragment, params string[] attributes)
    {
        // Both shaders are compiled first, then the inputs get their indexes, then the program is
        // linked. The caller owns the returned program and gives it to DeleteProgram in the end.
        int program = createProgram();
        List<int> shaders = [];
        foreach (var (kind, source) in ((int, string)[])[(VertexShader, vertex), (FragmentShader, fragment)])
        {
            int shader = createShader(kind), length, isCompiled;
            fixed (byte* text = Encoding.UTF8.GetBytes(source))
            {
                byte* first = text;
                // The length is passed because the bytes have no terminating zero. It must count
                // bytes, not characters: an é in a shader's comment takes two.
                length = Encoding.UTF8.GetByteCount(source);
                shaderSource(shader, 1, &first, &length);
            }
            compileShader(shader);
            // Compiling reports nothing by itself. The result has to be asked for, and the log
            // then says what the driver didn't accept.
            getShaderiv(shader, CompileStatus, &isCompiled);
            if (isCompiled == 0) throw new NotSupportedException("The graphics driver refuses a shader: " + LogOf(shader, getShaderInfoLog));
            attachShader(program, shader);
            // It only disappears when it is detached below.
            deleteShader(shader);
            shaders.Add(shader);
        }
        // Indexes only take effect at linking, so this has to come before it. The added '\0' ends
        // the name as C expects.
        for (int i = 0; i < attributes.Length; i++)
            fixed (byte* name = Encoding.ASCII.GetBytes(attributes[i] + '\0')) bindAttribLocation(program, i, name);
        linkProgram(program);
        // The linked program keeps its own code. Detaching drops the last hold on the shaders,
        // which are already marked for deletion, so the driver frees them now.
        foreach (int shader in shaders) detachShader(program, shader);
        int isLinked;
        getProgramiv(program, LinkStatus, &isLinked);
        if (isLinked == 0) throw new NotSupportedException("The graphics driver refuses a program: " + LogOf(program, getProgramInfoLog));
        return program;
    }

    /// <summary>
    /// Works for shaders and programs, because the two log functions have the same signature; the
    /// caller passes the one that fits its object.
    /// </summary>
    private static string LogOf(int shaderOrProgram, delegate* unmanaged<int, int, int*, byte*, void> read)
    {
        const int MaxLength = 1024;
        byte* text = stackalloc byte[MaxLength];
        int length;
        // The driver writes at most 1024 bytes, with the terminating zero, and cuts off a longer
        // log. The length it returns doesn't include that zero.
        read(shaderOrProgram, MaxLength, &length, text);
        return Encoding.UTF8.GetString(text, length);
    }

    /// <summary>
    /// A program that is still in use is only marked, and disappears when another one is used.
    /// </summary>
    public static void DeleteProgram(int program) => deleteProgram(program);

    /// <summary>
    /// Returns -1 for a name that the linked program doesn't have, also when the driver removed the
    /// uniform because nothing reads it. Setting a uniform at -1 does nothing.
    /// </summary>
    public static int UniformLocation(int program, string name)
    {
        fixed (byte* text = Encoding.ASCII.GetBytes(name + '\0')) return getUniformLocation(program, text);
    }

    /// <summary>
    /// All these overloads set a value in the program that is in use, so UseProgram comes first;
    /// the program then keeps the value. The C# type picks the OpenGL call and must fit the
    /// shader's type. A texture sampler takes this one, with the number of its unit.
    /// </summary>
    public static void Uniform(int location, int value) => uniform1i(location, value);
    public static void Uniform(int location, float value) => uniform1fv(location, 1, &value);
    /// <summary>
    /// A Vector2 is two floats in a row in memory, so its address can be passed as that of an
    /// array. The overloads for Vector3 and Vector4 work the same way.
    /// </summary>
    public static void Uniform(int location, Vector2 value) => uniform2fv(location, 1, (float*)&value);
    public static void Uniform(int location, Vector3 value) => uniform3fv(location, 1, (float*)&value);
    public static void Uniform(int location, Vector4 value) => uniform4fv(location, 1, (float*)&value);

    /// <summary>C# multiplies row vectors and the shader column vectors, so the matrix needs no transposing.</summary>
    public static void Uniform(int location, ReadOnlySpan<Matrix4x4> matrices)
    {
        // Several matrices fill an array in the shader, starting at the given location. The 0
        // tells OpenGL not to transpose.
        fixed (Matrix4x4* first = matrices) uniformMatrix4fv(location, matrices.Length, 0, (float*)first);
    }
}
