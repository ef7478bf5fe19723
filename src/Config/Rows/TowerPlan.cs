namespace Toybox.Config;

/// <summary>Sizes, names and times of the tower scene that the scene and the tower screen share.</summary>
public static class TowerPlan
{
    /// <summary>The key of the scene, and the names of objects in it.</summary>
    public const string Scene = "map4", Terrain = "Battle04_Terrain", FloorBox = "FloorBox", CameraRig = "CameraPosition_Ani";
    public const string NormalCabin = "Central_Elevator_1", EliteCabin = "Central_Elevator_2";

    /// <summary>The clips in which the camera dives into the current cabin, where the fight is, and comes back out.</summary>
    public const string Dive = "Battle04_CPoisiton_AtoB", Return = "Battle04_CPoisiton_CtoA";

    /// <summary>The clips in which the shaft sinks by one floor: from a normal one, and from an elite one.</summary>
    public const string RideBlue = "Battle04_Moving_Blue", RideRed = "Battle04_Moving_Red";

    public const float FloorHeight = 30;
    /// <summary>The length of the clip <see cref="Dive"/>, and of a ride to the next floor.</summary>
    public const double DiveSeconds = 1, RideSeconds = 3.35;
    /// <summary>The number of digits on the sign with the floor number.</summary>
    public const int Digits = 3;

    /// <summary>The name of the object that holds a digit of the sign. Positions count from the left, from 0.</summary>
    public static string DigitAnchor(int position) => $"LevelNumber{position}";
    /// <summary>The asset key of a digit's model. The object made from it has the same name.</summary>
    public static string Digit(int digit) => $"Infinite{digit}";
    public static bool IsElite(int lv) => lv % 5 == 0;
}
