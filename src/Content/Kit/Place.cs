namespace Toybox.Content.Kit;

/// <summary>Transformations for solids. Read products from left to right: first rotate, then move. Angles are in radians.</summary>
public static class Place
{
    public static Matrix4x4 Move(float x, float y, float z) => Matrix4x4.CreateTranslation(x, y, z);
    public static Matrix4x4 Move(Vector3 to) => Matrix4x4.CreateTranslation(to);
    public static Matrix4x4 Size(float all) => Matrix4x4.CreateScale(all);
    public static Matrix4x4 Size(float x, float y, float z) => Matrix4x4.CreateScale(x, y, z);
    public static Matrix4x4 Pitch(float angle) => Matrix4x4.CreateRotationX(angle);
    public static Matrix4x4 Yaw(float angle) => Matrix4x4.CreateRotationY(angle);
    public static Matrix4x4 Roll(float angle) => Matrix4x4.CreateRotationZ(angle);
}
