namespace Toybox.Server;

public sealed class Beasts : Module
{
    public override void NewAccount(Player player) => player.Part<BeastPen>().beasts =
        [.. Tables.beastCfg.cfgData.OrderBy(row => row.id).Select(row => new HttpBeastInfo
        {
            beast_id = row.id, user_id = player.Uid,
            Tasks = [.. row.taskID.Split(':', StringSplitOptions.RemoveEmptyEntries).Select(id => new HttpTaskInfo { id = PubUtils.ToInt(id), unlocked = true })],
        })];

    [Call("beast.GetBeastInfo")]
    private List<HttpBeastInfo> All(Player player) => player.Look<BeastPen>().beasts;
}

[Part("beasts")]
public sealed class BeastPen
{
    public List<HttpBeastInfo> beasts = [];
}
