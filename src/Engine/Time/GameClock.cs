namespace Toybox.Engine;

/// <summary>
/// The clocks of one game, moved by its host once per frame. Game time is scaled by the battle speed; real time never
/// is. Seconds are kept as doubles, because a float clock gets too coarse after some hours.
/// </summary>
public sealed class GameClock
{
    /// <summary>A frame moves game time by at most this much, so that a stutter doesn't skip half a fight.</summary>
    public double MaxFrameSeconds { get; set; } = double.PositiveInfinity;

    private float timeScale = 1;
    private DateTimeOffset startedAt = DateTimeOffset.UnixEpoch;
    private TimeZoneInfo zone = TimeZoneInfo.Utc;

    public static GameClock Current => GameContext.Current.Get<GameClock>();

    /// <summary>Game time, and by how much this frame has moved it.</summary>
    public double Time { get; private set; }
    public double FrameSeconds { get; private set; }

    /// <summary>The same without the battle speed. It falls behind real time when a frame takes longer than <see cref="MaxFrameSeconds"/>.</summary>
    public double UnscaledTime { get; private set; }
    public double UnscaledFrameSeconds { get; private set; }
    public double RealTime { get; private set; }
    public long Frame { get; private set; }

    /// <summary>The factor from unscaled time to game time; 0 stops the game.</summary>
    public float TimeScale
    {
        get => timeScale;
        set => timeScale = float.IsFinite(value) ? Math.Max(0, value) : 1;
    }

    public DateTimeOffset UtcNow => startedAt.AddSeconds(RealTime);
    public DateTimeOffset LocalNow => TimeZoneInfo.ConvertTime(UtcNow, zone);
    public TimeZoneInfo Zone => zone;

    public void SetDate(DateTimeOffset now, TimeZoneInfo? localZone = null)
    {
        startedAt = now.ToUniversalTime().AddSeconds(-RealTime);
        if (localZone != null) zone = localZone;
    }

    /// <summary>Seconds of real time until a moment of game time; infinity while the game is stopped.</summary>
    public double RealSecondsUntil(double gameTime)
    {
        if (gameTime <= Time) return 0;
        return timeScale <= 0 ? double.PositiveInfinity : (gameTime - Time) / timeScale;
    }

    internal void Advance(double seconds)
    {
        RealTime += seconds;
        UnscaledFrameSeconds = Math.Min(seconds, MaxFrameSeconds);
        UnscaledTime += UnscaledFrameSeconds;
        FrameSeconds = UnscaledFrameSeconds * timeScale;
        Time += FrameSeconds;
        Frame++;
    }
}
