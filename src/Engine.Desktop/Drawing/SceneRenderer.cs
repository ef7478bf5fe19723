using Toybox.Desktop.Gl;

namespace Toybox.Desktop.Drawing;

/// <summary>Renders what a lens sees: solid objects, outlines, the sky, transparent objects, veils, sprites.</summary>
internal sealed class SceneRenderer : IDisposable
{
    [Flags]
    private enum Switches { None, JOINTS = 1, INK = 2, FADE = 4, SHADOWS = 8, SOFT = 16, PLAIN = 32 }

    private readonly ToyProgram?[] programs = new ToyProgram?[64];
    private readonly ShaderProgram sky = new("screen", [], "SKY"), veil = new("screen", [], "VEIL");
    private readonly SpriteRenderer sprites = new();
    private readonly int emptyArray = GL.NewVertexArray();
    private readonly Matrix4x4[] joints = new Matrix4x4[Rig.MaxJoints];
    private readonly bool softShadows;
    private readonly Queue<Switches> warmUp;
    private ShadowMap? shadows;
    private int pass;
    private Lens lens;
    private SceneLook look = new();
    private bool hasShadows, hasFog;

    public SceneRenderer(bool isSoftware)
    {
        softShadows = !isSoftware;
        // These shaders are first needed in the middle of a fight, so they are compiled before; one in each frame, so that no frame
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
        Begin(list, seenBy, look, inFog);
        target.Begin();
        GL.Clear(look.Sky.Length > 0 ? GL.DepthBufferBit : GL.DepthBufferBit | GL.ColorBufferBit);
        Draw(list);
        target.Resolve();
    }

    /// <summary>Compiles the shader of veils before a fight needs it.</summary>
    public void WarmUp() => veil.Use();

    /// <summary>Draws into a part of a picture that the caller clears and finishes.</summary>
    public void DrawInto(DrawList list, Lens seenBy, SceneLook look, RenderTarget target, SkiaSharp.SKRectI place)
    {
        Begin(list, seenBy, look, inFog: false);
        target.Begin(place);
        Draw(list);
    }

    private void Begin(DrawList list, Lens seenBy, SceneLook look, bool inFog)
    {
        (lens, this.look, hasFog, hasShadows) = (seenBy, look, inFog && Fog.Current.Enabled, look.Shadows != null);
        pass++;
        GL.Reset();
        if (look.Shadows is { } area) (shadows ??= new(softShadows ? 2048 : 1024)).Refresh(area, Vector3.Normalize(look.Sun), list.Casters, Meshes);
    }

    private void Draw(DrawList list)
    {
        GL.Enable(GL.DepthTest);
        GL.DepthFunc(GL.Less);
        GL.Enable(GL.CullFace);
        GL.Disable(GL.Blend);
        DrawSolids(list.Solids);
        if (look.Sky.Length > 0) DrawSky();
        GL.Enable(GL.Blend);
        GL.BlendFunc(GL.SourceAlpha, GL.OneMinusSourceAlpha, GL.One, GL.OneMinusSourceAlpha);
        foreach (var item in list.Soft) DrawSoft(item);
        foreach (var item in list.Veils) DrawVeil(item.Renderer.Material.GetColor(Material.Color));
        if (list.AboveVeils.Count > 0)
        {
            // The objects above the veils must not be hidden by the ground or by objects below the veils.
            if (list.Veils.Count > 0) GL.Clear(GL.DepthBufferBit);
            DrawSolids(list.AboveVeils);
        }
        sprites.Draw(list.Sprites, lens.ViewProjection);
        if (pass > 1 && warmUp.TryDequeue(out var next)) Program(next);
        GL.Disable(GL.Blend);
    }

    private void DrawSolids(List<DrawItem> items)
    {
        foreach (var item in items) Draw(item, Switches.None);
        if (look.Ink <= 0) return;
        GL.CullSide(GL.Front);
        foreach (var item in items)
            if (item.Renderer.Ink) Draw(item, Switches.INK);
        GL.CullSide(GL.Back);
    }

    private void DrawSoft(in DrawItem item)
    {
        if (item.Renderer.Material.Kind == MaterialKind.Soft)
        {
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
            GL.Uniform(program.Glow1, GlowOf(material, Material.Light2));
            GL.Uniform(program.Glow2, GlowOf(material, Material.Light1));
        }
        if (item.Joints == null) GL.Uniform(program.Place, [item.Place]);
        else
        {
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
        float most = Math.Max(1, Math.Max(light.X, Math.Max(light.Y, light.Z)));
        return new Vector3(light.X, light.Y, light.Z) / most * (1 + .12f * MathF.Log2(most));
    }

    private void Prepare(ToyProgram program)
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
        if (program["shadowMap"] < 0) return;
        GL.Uniform(program["shadowMap"], 1);
        GL.Uniform(program["shadowFloor"], look.ShadowFloor);
        GL.Uniform(program["shadowTexel"], 1.3f / shadows!.Size);
        GL.Uniform(program["sunLens"], [shadows.Lens]);
        GL.BindTexture(1, shadows.Texture);
    }

    private void DrawSky()
    {
        GL.DepthFunc(GL.LessOrEqual);
        GL.DepthMask(false);
        sky.Use();
        for (int i = 0; i < 6; i++)
        {
            var band = look.Sky[Math.Min(i, look.Sky.Length - 1)];
            var color = band.Color.ToVector();
            GL.Uniform(sky[$"bands[{i}]"], new Vector4(color.X, color.Y, color.Z, band.At));
        }
        DrawFullScreen();
        GL.DepthMask(true);
        GL.DepthFunc(GL.Less);
    }

    private void DrawVeil(Vector4 color)
    {
        GL.Disable(GL.DepthTest);
        veil.Use();
        GL.Uniform(veil["tint"], color);
        DrawFullScreen();
        GL.Enable(GL.DepthTest);
    }

    private void DrawFullScreen()
    {
        GL.BindVertexArray(emptyArray);
        GL.DrawArrays(3);
    }

    private ToyProgram Program(Switches how) => programs[(int)how] ??= new(how);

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

    private sealed class ToyProgram : IDisposable
    {
        private readonly ShaderProgram program;

        public ToyProgram(Switches how)
        {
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
        public int Pass { get; set; }
        public int this[string parameter] => program[parameter];
        public void Use() => program.Use();
        public void Dispose() => program.Dispose();
    }
}
