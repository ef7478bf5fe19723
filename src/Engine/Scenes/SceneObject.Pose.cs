namespace Toybox.Engine;

/// <summary>
/// Coordinates are right-handed with y up, and an object looks along +z. Angles are in degrees and applied in the order z, x, y. Matrices
/// are multiplied from the left: point * local * parent.
/// </summary>
public sealed partial class SceneObject
{
    private Vector3 position, scale = Vector3.One, euler;
    private Quaternion rotation = Quaternion.Identity;
    private bool eulerKnown = true, worldKnown;
    private Matrix4x4 worldMatrix;

    public Vector3 Position
    {
        get => position;
        set
        {
            position = value;
            InvalidateWorld();
        }
    }

    public Vector3 Scale
    {
        get => scale;
        set
        {
            scale = value;
            InvalidateWorld();
        }
    }

    public Quaternion Rotation
    {
        get => rotation;
        set
        {
            rotation = Quaternion.Normalize(value);
            eulerKnown = false;
            InvalidateWorld();
        }
    }

    /// <summary>In degrees from 0 up to 360. Returns the angles that were set, not another combination for the same rotation.</summary>
    public Vector3 Angles
    {
        get
        {
            if (!eulerKnown)
            {
                euler = Rotations.ToAngles(rotation);
                eulerKnown = true;
            }
            return euler;
        }
        set
        {
            euler = Rotations.Wrap(value);
            eulerKnown = true;
            rotation = Rotations.FromAngles(value);
            InvalidateWorld();
        }
    }

    public Matrix4x4 World
    {
        get
        {
            if (!worldKnown)
            {
                worldMatrix = Matrix4x4.CreateScale(scale) * Matrix4x4.CreateFromQuaternion(rotation);
                worldMatrix.Translation = position;
                if (Parent != null) worldMatrix *= Parent.World;
                worldKnown = true;
            }
            return worldMatrix;
        }
    }

    public Vector3 WorldPosition
    {
        get => World.Translation;
        set => Position = Parent == null ? value : Parent.ToLocal(value);
    }

    public Quaternion WorldRotation
    {
        get => Parent == null ? rotation : Quaternion.Normalize(Parent.WorldRotation * rotation);
        set => Rotation = Parent == null ? value : Quaternion.Inverse(Parent.WorldRotation) * value;
    }

    public Vector3 WorldAngles
    {
        get => Parent == null ? Angles : Rotations.ToAngles(WorldRotation);
        set
        {
            if (Parent == null) Angles = value;
            else WorldRotation = Rotations.FromAngles(value);
        }
    }

    public Vector3 WorldScale
    {
        get
        {
            Vector3 result = scale;
            for (var above = Parent; above != null; above = above.Parent) result *= above.scale;
            return result;
        }
    }

    public Vector3 Forward => Vector3.Transform(Vector3.UnitZ, WorldRotation);
    public Vector3 Up => Vector3.Transform(Vector3.UnitY, WorldRotation);

    public Vector3 ToWorld(Vector3 local) => Vector3.Transform(local, World);

    public Vector3 ToLocal(Vector3 worldPoint) =>
        Matrix4x4.Invert(World, out var inverse) ? Vector3.Transform(worldPoint, inverse) : Vector3.Zero;

    public void LookAt(Vector3 worldPoint)
    {
        Vector3 to = worldPoint - WorldPosition;
        if (to.LengthSquared() > 1e-12f) WorldRotation = Rotations.LookRotation(to);
    }

    public void MoveForward(float distance) => WorldPosition += Forward * distance;

    private void InvalidateWorld()
    {
        // If this matrix isn't known, none below it is, because calculating one of those calculates this one, too.
        if (!worldKnown) return;
        worldKnown = false;
        foreach (var child in children) child.InvalidateWorld();
    }
}

/// <summary>Converts rotations between quaternions and angles in degrees.</summary>
public static class Rotations
{
    private const float Degree = MathF.PI / 180;

    public static Quaternion FromAngles(Vector3 degrees) =>
        Quaternion.CreateFromYawPitchRoll(degrees.Y * Degree, degrees.X * Degree, degrees.Z * Degree);

    public static Vector3 ToAngles(Quaternion q)
    {
        float sinX = Math.Clamp(2 * (q.W * q.X - q.Y * q.Z), -1, 1);
        float x = MathF.Asin(sinX), y, z;
        if (MathF.Abs(sinX) > .99999f)
        {
            // Looking straight up or down, y and z turn about the same axis.
            y = 2 * MathF.Atan2(q.Y, q.W);
            z = 0;
        }
        else
        {
            y = MathF.Atan2(2 * (q.W * q.Y + q.X * q.Z), 1 - 2 * (q.X * q.X + q.Y * q.Y));
            z = MathF.Atan2(2 * (q.W * q.Z + q.X * q.Y), 1 - 2 * (q.X * q.X + q.Z * q.Z));
        }
        return Wrap(new Vector3(x, y, z) / Degree);
    }

    /// <summary>The same angles from 0 up to 360.</summary>
    public static Vector3 Wrap(Vector3 degrees)
    {
        return new(WrapOne(degrees.X), WrapOne(degrees.Y), WrapOne(degrees.Z));

        static float WrapOne(float d)
        {
            d %= 360;
            // Rounding errors slightly below 0 count as 0, not as almost 360.
            if (d is < 0 and > -1e-4f) return 0;
            return d >= 0 ? d : d + 360;
        }
    }

    /// <summary>The rotation that makes +z point in a direction, without tilting sideways.</summary>
    public static Quaternion LookRotation(Vector3 direction)
    {
        Vector3 d = Vector3.Normalize(direction);
        float pitch = -MathF.Asin(Math.Clamp(d.Y, -1, 1));
        float yaw = MathF.Abs(d.X) + MathF.Abs(d.Z) < 1e-6f ? 0 : MathF.Atan2(d.X, d.Z);
        return Quaternion.CreateFromYawPitchRoll(yaw, pitch, 0);
    }
}
