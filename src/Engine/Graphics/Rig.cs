namespace Toybox.Engine;

/// <summary>A part that can rotate around its pivot. Its parent must come before it in the list.</summary>
public readonly record struct Joint(string Name, int Parent, Vector3 Pivot);

/// <summary>The joints of a group of figures; 16 at most.</summary>
public sealed class Rig
{
    public const int MaxJoints = 16;

    public Rig(params Joint[] joints)
    {
        if (joints.Length > MaxJoints) throw new ArgumentException($"A rig has {MaxJoints} joints at most.");
        Joints = joints;
    }

    public Joint[] Joints { get; }

    /// <summary>The index of a joint; -1 if there is none of this name.</summary>
    public int this[string name] => Array.FindIndex(Joints, joint => joint.Name == name);
}

/// <summary>The pose of a figure: the movement of the whole figure, and the angles of its joints (pitch, yaw, roll in radians).</summary>
public sealed class Pose
{
    public Vector3 Move { get; set; }
    public Vector3 Turn { get; set; }

    /// <summary>The factor on the height. The width changes in the opposite direction, so that the figure keeps its volume.</summary>
    public float Squash { get; set; } = 1;
    public Vector3[] Angles { get; } = new Vector3[Rig.MaxJoints];

    /// <summary>Raises the upper body, for breathing.</summary>
    public float Lift { get; set; }

    /// <summary>Sets this pose between two others: t is 0 for the first one and 1 for the second.</summary>
    public void Set(Pose a, Pose b, float t)
    {
        Move = Vector3.Lerp(a.Move, b.Move, t);
        Turn = Vector3.Lerp(a.Turn, b.Turn, t);
        Squash = a.Squash + (b.Squash - a.Squash) * t;
        Lift = a.Lift + (b.Lift - a.Lift) * t;
        for (int i = 0; i < Angles.Length; i++) Angles[i] = Vector3.Lerp(a.Angles[i], b.Angles[i], t);
    }

    /// <summary>The transformation of the whole figure from its rest pose to this pose.</summary>
    public Matrix4x4 Root()
    {
        float width = 1 / MathF.Sqrt(Squash);
        var place = Matrix4x4.CreateScale(width, Squash, width) * Matrix4x4.CreateFromYawPitchRoll(Turn.Y, Turn.X, Turn.Z);
        place.Translation = Move;
        return place;
    }

    /// <summary>The second joint of every rig.</summary>
    private const int UpperBody = 1;

    /// <summary>Calculates the transformation of each joint in this pose.</summary>
    public void Fill(Rig rig, Matrix4x4[] joints)
    {
        for (int i = 0; i < rig.Joints.Length; i++)
        {
            var (_, parent, pivot) = rig.Joints[i];
            var turn = Matrix4x4.CreateFromYawPitchRoll(Angles[i].Y, Angles[i].X, Angles[i].Z);
            // Turns about the pivot instead of the origin.
            turn.Translation = pivot - Vector3.TransformNormal(pivot, turn) + new Vector3(0, i == UpperBody ? Lift : 0, 0);
            joints[i] = parent < 0 ? turn : turn * joints[parent];
        }
    }
}
