namespace Toybox.Config;

/// <summary>Sizes, names and times of the tower scene that the scene and the tower screen share.</summary>
public static class TowerPlan
{
    public const string Scene = "map4", Terrain = "Battle04_Terrain", FloorBox = "FloorBox", CameraRig = "CameraPosition_Ani";
    public const string NormalCabin = "Central_Elevator_1", EliteCabin = "Central_Elevator_2";

    /// <summary>The camera dives into the current cabin, where the fight is, and comes back out.</summary>
    public const string Dive = "Battle04_CPoisiton_AtoB", Return = "Battle04_CPoisiton_CtoA";

    /// <summary>The shaft sinks by one floor.</summary>
    public const string RideBlue = "Battle04_Moving_Blue", RideRed = "Battle04_Moving_Red";

    public const float FloorHeight = 30;
    /// <summary>The length of the clips <see cref="Dive"/> and <see cref="RideBlue"/>.</summary>
    public const double DiveSeconds = 1, RideSeconds = 3.35;
    /// <summary>The number of digits on the sign with the floor number.</summary>
    public const int Digits = 3;

    public static string DigitAnchor(int position) => $"LevelNumber{position}";
    public static string Digit(int digit) => $"Infinite{digit}";
    public static bool IsElite(int lv) => lv % 5 == 0;
}
