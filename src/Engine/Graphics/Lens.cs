namespace Toybox.Engine;

public readonly record struct Ray(Vector3 Origin, Vector3 Direction)
{
    public Vector3 At(float distance) => Origin + Direction * distance;
}

/// <summary>From where and how a picture is taken.</summary>
public readonly record struct Lens(Matrix4x4 View, Matrix4x4 Projection, Vector3 Eye, Vector3 Right, Vector3 Up)
{
    private const float Degree = MathF.PI / 180;

    public Matrix4x4 ViewProjection => View * Projection;

    /// <summary>A factor on the width of outlines; 1 for views with perspective.</summary>
    public float InkScale { get; private init; } = 1;

    /// <param name="fieldOfView">Vertical, in degrees.</param>
    /// <param name="aspect">The picture's width divided by its height.</param>
    public static Lens Perspective(Vector3 eye, Vector3 target, float fieldOfView, float aspect, float near = .5f, float far = 200) =>
        Perspective(eye, target - eye, Vector3.UnitY, fieldOfView, aspect, near, far);

    public static Lens Perspective(Vector3 eye, Vector3 forward, Vector3 up, float fieldOfView, float aspect, float near, float far)
    {
        float yScale = 1 / MathF.Tan(fieldOfView * Degree / 2);
        return Make(eye, forward, up, new Matrix4x4(
            yScale / aspect, 0, 0, 0,
            0, yScale, 0, 0,
            0, 0, (far + near) / (near - far), -1,
            0, 0, 2 * far * near / (near - far), 0));
    }

    /// <summary>A projection without perspective: objects have the same size at any distance.</summary>
    // The shader makes outlines wider with the distance from the eye, which is always 1 in this projection. Their width is therefore a share of
    // the height.
    public static Lens Flat(Vector3 eye, Vector3 forward, Vector3 up, float width, float height, float near, float far) =>
        Make(eye, forward, up, new Matrix4x4(
            2 / width, 0, 0, 0,
            0, 2 / height, 0, 0,
            0, 0, 2 / (near - far), 0,
            0, 0, (far + near) / (near - far), 1)) with
        { InkScale = height * 2 };

    private static Lens Make(Vector3 eye, Vector3 forward, Vector3 up, Matrix4x4 projection)
    {
        forward = Vector3.Normalize(forward);
        bool looksAlongUp = MathF.Abs(Vector3.Dot(forward, Vector3.Normalize(up))) > .9999f;
        if (looksAlongUp) up = Vector3.UnitZ;
        Vector3 right = Vector3.Normalize(Vector3.Cross(forward, up));
        return new(Matrix4x4.CreateLookAt(eye, eye + forward, up), projection, eye, right, Vector3.Cross(right, forward));
    }

    /// <summary>Where a point appears: x and y from -1 to 1, y upwards; z is the distance in front of the eye, below 0 behind it.</summary>
    public Vector3 Project(Vector3 point)
    {
        Vector4 seen = Vector4.Transform(new Vector4(point, 1), View);
        Vector4 clip = Vector4.Transform(seen, Projection);
        // Never 0, also for a point beside the eye.
        float w = MathF.Abs(clip.W) < 1e-6f ? 1e-6f : clip.W;
        return new(clip.X / w, clip.Y / w, -seen.Z);
    }

    /// <summary>The line of sight through a point of the picture, x and y from -1 to 1.</summary>
    public Ray Through(float x, float y)
    {
        Matrix4x4.Invert(ViewProjection, out var back);
        Vector3 near = Unproject(new(x, y, -1, 1), back), far = Unproject(new(x, y, 1, 1), back);
        return new(near, Vector3.Normalize(far - near));
    }

    private static Vector3 Unproject(Vector4 clip, Matrix4x4 back)
    {
        Vector4 point = Vector4.Transform(clip, back);
        return new Vector3(point.X, point.Y, point.Z) / point.W;
    }
}
