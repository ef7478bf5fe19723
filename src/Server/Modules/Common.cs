namespace Toybox.Server;

/// <summary>The clock of the server.</summary>
public sealed class Common : Module
{
    private long opened;

    public override async Task Started()
    {
        var opening = World.Load<Moment>("opened");
        if (opening == null) await World.Save("opened", opening = new(World.Clock.Now));
        opened = opening.timestamp;
    }

    /// <summary>The day changes when the claims of a day begin anew.</summary>
    [Call("common.servertime")]
    private MomentOfDay Time(Player player) => new(World.Clock.Now, World.Clock.Today);

    [Call("common.ServerOpenTime")]
    private Moment Opened(Player player) => new(opened);
}

public sealed record Moment(long timestamp);
public sealed record MomentOfDay(long timestamp, int day);
