using Toybox.Desktop.Gl;

namespace Toybox.Desktop.Drawing;

/// <summary>Renders what a lens sees: solid objects, outlines, the sky, transparent objects, veils, sprites.</summary>
internal sealed class SceneRenderer : IDisposable
{
    /// <summary>The variants of the shader for models. The names are those of its #ifdef lines.</summary>
    [Flags]
    private enum Switches
    {
        None,
        JOINTS = 1, // The model has moving parts.
        INK = 2, // Draws the outline of the model.
        FADE = 4, // The model is dissolving.
        SHADOWS = 8, // Static objects cast shadows on the model.
        SOFT = 16, // These shadows have soft edges.
        PLAIN = 32, // Without light and shade.
    }

    private const int SwitchCombinations = 64;

    // The texture unit of the shadow map.
    private const int ShadowUnit = 1;

    // The number of colours in the shader of the sky.
    private const int SkyBands = 6;

    // By the combination of switches; compiled on first use.
    private readonly ModelProgram?[] programs = new ModelProgram?[SwitchCombinations];
    private readonly ShaderProgram sky = new("screen", attributes: [], "SKY"), veil = new("screen", attributes: [], "VEIL");
    private readonly SpriteRenderer sprites = new();

    // A vertex array without vertices, which GL.DrawFullScreen needs.
    private readonly int emptyArray = GL.NewVertexArray();
    private readonly Matrix4x4[] joints = new Matrix4x4[Rig.MaxJoints];
    private readonly bool softShadows;
    private readonly Queue<Switches> warmUp;
    private ShadowMap? shadows;

    // Counts the pictures, so that each shader gets what is common to a picture only once.
    private int pass;
    private Lens lens;
    private SceneLook look = new();
    private bool hasShadows, hasFog;

    public SceneRenderer(bool isSoftware)
    {
        softShadows = !isSoftware;
        // Most of these shaders are first needed in the middle of a fight, so they are compiled before; one in each frame, so that no frame
        // takes long.
        warmUp = new([Switches.JOINTS, Switches.JOINTS | Switches.INK, Switches.JOINTS | Switches.FADE,
            Switches.JOINTS | Switches.INK | Switches.FADE,
            Switches.None, Switches.INK, Switches.PLAIN, Shadowed]);
    }

    public MeshCache Meshes { get; } = new();

    private Switches Shadowed => softShadows ? Switches.SHADOWS | Switches.SOFT : Switches.SHADOWS;

    /// <param name="inFog">Whether the game's fog applies to this picture.</param>
    public void Draw(DrawList list, Lens seenBy, SceneLook look, RenderTarget target, bool inFog)
    {
        // The target comes second, because Begin may draw a shadow map into another one.
        Begin(list, seenBy, look, inFog);
        target.Begin();
        // A sky covers the old colours anyway.
        GL.Clear(look.Sky.Length > 0 ? GL.DepthBufferBit : GL.DepthBufferBit | GL.ColorBufferBit);
        DrawAll(list);
        target.Resolve();
    }

    /// <summary>Compiles the shader of veils before a fight needs it.</summary>
    public void WarmUp() => veil.Use();

    /// <summary>The next picture with shadows then draws the shadow map again.</summary>
    public void ForgetShadows()
    {
        shadows?.Dispose();
        shadows = null;
    }

    /// <summary>Draws into a part of a picture that the caller clears and finishes.</summary>
    public void DrawInto(DrawList list, Lens seenBy, SceneLook look, RenderTarget target, SkiaSharp.SKRectI place)
    {
        Begin(list, seenBy, look, inFog: false);
        target.Begin(place);
        DrawAll(list);
    }

    private void Begin(DrawList list, Lens seenBy, SceneLook look, bool inFog)
    {
        (lens, this.look) = (seenBy, look);
        (hasFog, hasShadows) = (inFog && Fog.Current.Enabled, look.Shadows != null);
        pass++;
        GL.Reset();
        if (look.Shadows is not { } area) return;
        shadows ??= new ShadowMap(size: softShadows ? 2048 : 1024);
        shadows.Refresh(area, Vector3.Normalize(look.Sun), list.Casters, Meshes);
    }

    private void DrawAll(DrawList list)
    {
        GL.Enable(GL.DepthTest);
        GL.DepthFunc(GL.Less);
        GL.Enable(GL.CullFace);
        GL.Disable(GL.Blend);
        DrawSolids(list.Solids);
        if (look.Sky.Length > 0) DrawSky();
        GL.Enable(GL.Blend);
        GL.BlendFunc(GL.SourceAlpha, GL.OneMinusSourceAlpha, GL.One, GL.OneMinusSourceAlpha);
        foreach (var item in list.Soft) DrawTransparent(item);
        foreach (var item in list.Veils) DrawVeil(item.Renderer.Material.GetColor(Material.Color));
        if (list.AboveVeils.Count > 0)
        {
            // The objects above the veils must not be hidden by the ground or by objects below the veils.
            if (list.Veils.Count > 0) GL.Clear(GL.DepthBufferBit);
            DrawSolids(list.AboveVeils);
        }
        sprites.Draw(list.Sprites, lens.ViewProjection);
        // Creating a program compiles it. The first picture should appear quickly, so it compiles only what it needs.
        if (pass > 1 && warmUp.TryDequeue(out var next)) Program(next);
        GL.Disable(GL.Blend);
    }

    private void DrawSolids(List<DrawItem> items)
    {
        foreach (var item in items) Draw(item, Switches.None);
        if (look.Ink <= 0) return;
        // An outline is a slightly larger copy of the model, of which only the back is drawn. The model hides it except at its edges.
        GL.CullSide(GL.Front);
        foreach (var item in items)
            if (item.Renderer.Ink) Draw(item, Switches.INK);
        GL.CullSide(GL.Back);
    }

    private void DrawTransparent(in DrawItem item)
    {
        if (item.Renderer.Material.Kind == MaterialKind.Soft)
        {
            // Without writing depth, so that it doesn't hide what is drawn behind it later.
            GL.DepthMask(false);
            Draw(item, Switches.PLAIN);
            GL.DepthMask(true);
            return;
        }
        Draw(item, Switches.None);
        if (!item.Renderer.Ink || look.Ink <= 0) return;
        GL.CullSide(GL.Front);
        Draw(item, Switches.INK);
        GL.CullSide(GL.Back);
    }

    /// <param name="how">The switches that the caller needs. Those that depend on the object itself are added here.</param>
    private void Draw(in DrawItem item, Switches how)
    {
        var material = item.Renderer.Material;
        float visible = material.GetFloat(Material.Visible);
        if (item.Joints != null) how |= Switches.JOINTS;
        if (visible < 1 && (how & Switches.PLAIN) == 0) how |= Switches.FADE;
        if (hasShadows && item.Renderer.TakesShadow && (how & (Switches.INK | Switches.PLAIN)) == 0) how |= Shadowed;
        var program = Program(how);
        program.Use();
        if (program.Pass != pass) Prepare(program);
        GL.Uniform(program.Tint, material.GetColor(Material.Color));
        GL.Uniform(program.Flash, material.GetFloat(Material.Flash));
        if ((how & Switches.FADE) != 0) GL.Uniform(program.Visible, visible);
        if ((how & (Switches.INK | Switches.PLAIN)) == 0)
        {
            // The first glowing colour of a mesh is the second light of the material, and the other way round.
            GL.Uniform(program.Glow1, GlowOf(material, Material.Light2));
            GL.Uniform(program.Glow2, GlowOf(material, Material.Light1));
        }
        if (item.Joints == null) GL.Uniform(program.Place, [item.Place]);
        else
        {
            // All arrays of joints have the same length, even if a model has fewer joints.
            for (int i = 0; i < joints.Length; i++) joints[i] = item.Joints[i] * item.Place;
            GL.Uniform(program.Joints, joints);
        }
        Meshes.Draw(item.Mesh);
    }

    // Light far above 1 stays coloured instead of turning white.
    private static Vector3 GlowOf(Material material, string name)
    {
        if (!material.Has(name)) return Vector3.One;
        var light = material.GetColor(name);
        float strongest = Math.Max(1, Math.Max(light.X, Math.Max(light.Y, light.Z)));
        return new Vector3(light.X, light.Y, light.Z) / strongest * (1 + .12f * MathF.Log2(strongest));
    }

    /// <summary>Sets the parameters that are the same for the whole picture.</summary>
    private void Prepare(ModelProgram program)
    {
        program.Pass = pass;
        var fog = Fog.Current;
        GL.Uniform(program["lens"], [lens.ViewProjection]);
        GL.Uniform(program["eye"], lens.Eye);
        GL.Uniform(program["sun"], Vector3.Normalize(look.Sun));
        GL.Uniform(program["sunColor"], look.SunColor);
        GL.Uniform(program["shadeColor"], look.ShadeColor);
        GL.Uniform(program["rimColor"], look.RimColor);
        GL.Uniform(program["inkWidth"], look.Ink * lens.InkScale);
        GL.Uniform(program["fog"], new Vector4(fog.ScreenColor, hasFog ? look.FogAmount : 0));
        GL.Uniform(program["fogRange"], new Vector2(fog.Start, Math.Max(fog.End, fog.Start + .01f)));
        bool takesShadows = program["shadowMap"] >= 0;
        if (!takesShadows) return;
        GL.Uniform(program["shadowMap"], ShadowUnit);
        GL.Uniform(program["shadowFloor"], look.ShadowFloor);
        // The distance between two samples of a soft shadow: a little more than a pixel of the shadow map.
        GL.Uniform(program["shadowTexel"], 1.3f / shadows!.Size);
        GL.Uniform(program["sunLens"], [shadows.Lens]);
        GL.BindTexture(ShadowUnit, shadows.Texture);
    }

    private void DrawSky()
    {
        // The sky lies at the greatest depth, which is also the depth of an empty pixel.
        GL.DepthFunc(GL.LessOrEqual);
        GL.DepthMask(false);
        sky.Use();
        for (int i = 0; i < SkyBands; i++)
        {
            // If the look has fewer colours, the last one fills the rest.
            var band = look.Sky[Math.Min(i, look.Sky.Length - 1)];
            var color = band.Color.ToVector();
            GL.Uniform(sky[$"bands[{i}]"], new Vector4(color.X, color.Y, color.Z, band.At));
        }
        GL.DrawFullScreen(emptyArray);
        GL.DepthMask(true);
        GL.DepthFunc(GL.Less);
    }

    private void DrawVeil(Vector4 color)
    {
        GL.Disable(GL.DepthTest);
        veil.Use();
        GL.Uniform(veil["tint"], color);
        GL.DrawFullScreen(emptyArray);
        GL.Enable(GL.DepthTest);
    }

    private ModelProgram Program(Switches how) => programs[(int)how] ??= new(how);

    public void Dispose()
    {
        foreach (var program in programs) program?.Dispose();
        sky.Dispose();
        veil.Dispose();
        sprites.Dispose();
        shadows?.Dispose();
        Meshes.Dispose();
        GL.DeleteVertexArray(emptyArray);
    }

    /// <summary>One variant of the shader for models, with the locations of the parameters that differ from object to object.</summary>
    private sealed class ModelProgram : IDisposable
    {
        private readonly ShaderProgram program;

        public ModelProgram(Switches how)
        {
            // As text, an enum with flags lists their names: "JOINTS, INK".
            program = new("toy", MeshCache.Attributes, how == Switches.None ? [] : how.ToString().Split(", "));
            (Tint, Flash, Visible) = (program["tint"], program["flash"], program["visible"]);
            (Glow1, Glow2, Place, Joints) = (program["glow1"], program["glow2"], program["place"], program["joints"]);
        }

        public int Tint { get; }
        public int Flash { get; }
        public int Visible { get; }
        public int Glow1 { get; }
        public int Glow2 { get; }
        public int Place { get; }
        public int Joints { get; }

        /// <summary>The last picture whose common parameters this shader has.</summary>
        public int Pass { get; set; }
        public int this[string parameter] => program[parameter];
        public void Use() => program.Use();
        public void Dispose() => program.Dispose();
    }
}
