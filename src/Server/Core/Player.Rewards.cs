namespace Toybox.Server;

public sealed partial class Player
{
    private static readonly string[] KindNames = ["", "道具", "英雄", "装备", "礼包", "法宝属性", "法宝"];

    /// <summary>
    /// Gives rewards and returns one line for each, ready for the client. Boxes are opened. Rewards are given in full, even above an item's
    /// cap.
    /// </summary>
    public List<HttpResultItem> Give(params IEnumerable<rewardItem> rewards) => GiveAll(rewards, new(Overflow.Kept));

    /// <summary>Gives goods that the player paid for, with money or with a box. Refuses the call when they don't fit under the item's cap.</summary>
    public List<HttpResultItem> GivePaid(params IEnumerable<rewardItem> goods) => GiveAll(goods, new(Overflow.Refused));

    /// <summary>Gives as much as fits under the item's cap. The rest is lost, so the client must ask the player first.</summary>
    public List<HttpResultItem> Fill(params IEnumerable<rewardItem> rewards) => GiveAll(rewards, new(Overflow.Lost));

    /// <summary>Opens reward boxes of this row and gives their contents.</summary>
    public List<HttpResultItem> Open(int box, int times = 1) => Give(BoxReward(box, times));

    public static rewardItem BoxReward(int box, int times) => new((int)rewardItem.RewardType.礼包4, box, times, 0);

    public HttpRoleInfo AddHero(int heroId, int star = 0)
    {
        var row = World.Tables.roleCfg[heroId];
        if (row.id == 0) throw new InvalidOperationException($"There is no hero {heroId}.");
        var hero = new HttpRoleInfo
        {
            id = NewUid(), heroId = heroId, name = row.name, quality = (int)row.Quality, camp = (int)row.Camp, job = (int)row.Type,
            level = 1, star = star > 0 ? star : Math.Max(1, row.star), equipments = [], runesDetail = [],
        };
        Heroes.Add(hero.id, hero);
        return hero;
    }

    /// <summary>Adds unworn pieces to their stack. Pieces of a row that favours heroes are stored one by one, each with a hero of its own.</summary>
    public void AddGear(int equipmentId, int count)
    {
        var row = World.Tables.equipCfg[equipmentId];
        if (row.id == 0) throw new InvalidOperationException($"There is no equipment {equipmentId}.");
        if (row.suitBox > 0)
        {
            for (int i = 0; i < count; i++)
            {
                string uid = NewUid();
                Gear.Add(uid, new() { id = uid, equipmentId = row.id, position = row.type, count = 1, exclusive = DrawExclusiveHero() });
            }
            return;
        }
        string key = row.id.ToString(System.Globalization.CultureInfo.InvariantCulture);
        if (Gear.Find(key) is { } stack) stack.count += count;
        else Gear.Add(key, new() { equipmentId = row.id, position = row.type, count = count });
    }

    /// <summary>
    /// Adds player experience. Each new level gives diamonds. Returns the experience that was used: at the last level, anything above it is
    /// lost.
    /// </summary>
    public long GainExperience(long amount)
    {
        long lost = 0;
        var profile = Profile;
        var levels = World.Tables.playerLevelCfg;
        long experience = profile.experience + Math.Max(0, amount);
        while (levels[profile.level] is { exp: > 0 } row && experience >= row.exp)
        {
            if (levels[profile.level + 1].id == 0)
            {
                lost = experience - row.exp;
                experience = row.exp;
                break;
            }
            experience -= row.exp;
            profile.level++;
            if (levels[profile.level].reward > 0) StoreItem(E_ITEM_EASY.gem, levels[profile.level].reward);
        }
        profile.experience = (int)experience;
        return Math.Max(0, amount) - lost;
    }

    /// <summary>A reward as the client reads it, with its name.</summary>
    public HttpResultItem ToResultItem(rewardItem reward)
    {
        var tables = World.Tables;
        return new()
        {
            itemType = reward.type, itemTypeId = reward.id, count = reward.count, itemValue = reward.value,
            itemTypeName = reward.type >= 0 && reward.type < KindNames.Length ? KindNames[reward.type] : "",
            itemName = reward.Type switch
            {
                rewardItem.RewardType.英雄2 => tables.roleCfg[reward.id].name,
                rewardItem.RewardType.装备3 => tables.equipCfg[reward.id].name,
                rewardItem.RewardType.符文6 => tables.runeInfoCfg[reward.id].name,
                rewardItem.RewardType.符文属性5 => tables.propInfoCfg[reward.id].name,
                _ => tables.itemCfg[reward.id].name,
            },
        };
    }

    /// <summary>The lines that <see cref="Give(IEnumerable{rewardItem})"/> would return for these rewards, without giving them.</summary>
    public List<HttpResultItem> Preview(IEnumerable<rewardItem> rewards)
    {
        List<HttpResultItem> lines = [];
        foreach (var reward in rewards) Add(reward, lines);
        return lines;
    }

    private List<HttpResultItem> GiveAll(IEnumerable<rewardItem> rewards, Delivery delivery)
    {
        foreach (var reward in rewards) GiveOne(reward, delivery, 0);
        return delivery.Lines;
    }

    private void GiveOne(rewardItem reward, Delivery delivery, int depth)
    {
        if (reward.count <= 0) return;
        long arrived = reward.count;
        switch (reward.Type)
        {
            case rewardItem.RewardType.道具1 when reward.id == E_ITEM_EASY.playerExp:
                arrived = GainExperience(reward.count);
                break;
            case rewardItem.RewardType.道具1:
                if (delivery.Overflow != Overflow.Kept)
                    arrived = Math.Min(reward.count, ItemCaps.FreeSpace(World.Tables, reward.id, Items.Held(reward.id)));
                if (arrived > 0) StoreItem(reward.id, arrived);
                break;
            case rewardItem.RewardType.英雄2:
                for (long i = 0; i < reward.count; i++) reward.value = AddHero(reward.id, reward.value).star;
                break;
            case rewardItem.RewardType.装备3:
                AddGear(reward.id, (int)reward.count);
                break;
            case rewardItem.RewardType.符文6:
                for (long i = 0; i < reward.count; i++) AddRune(reward.id);
                break;
            case rewardItem.RewardType.礼包4:
                for (long i = 0; i < reward.count; i++) OpenBox(reward.id, delivery, depth + 1);
                return;
            default:
                throw new InvalidOperationException($"A reward of kind {reward.type} can't be given.");
        }
        Refusal.If(delivery.Overflow == Overflow.Refused && arrived < reward.count, ItemCaps.OverCapMessage(World.Tables, reward.id));
        if (arrived > 0) Add(new(reward.type, reward.id, arrived, reward.value), delivery.Lines);
    }

    /// <summary>Equal lines become one, except heroes, which are shown one by one.</summary>
    private void Add(rewardItem reward, List<HttpResultItem> lines)
    {
        var same = reward.type == 2 ? null : lines.Find(line => line.itemType == reward.type && line.itemTypeId == reward.id);
        if (same != null) same.count += reward.count;
        else lines.Add(ToResultItem(reward));
    }

    private void OpenBox(int box, Delivery delivery, int depth)
    {
        if (depth > 8) throw new InvalidOperationException($"The reward box {box} holds itself.");
        foreach (var reward in Draw(box)) GiveOne(reward, delivery, depth);
    }

    /// <summary>What happens to items above their cap.</summary>
    private enum Overflow { Kept, Refused, Lost }

    private sealed record Delivery(Overflow Overflow)
    {
        public readonly List<HttpResultItem> Lines = [];
    }

    internal List<rewardItem> Draw(int box) => RewardDraw.Draw(World.Tables, box, World.Dice);

    /// <summary>A random index, weighted.</summary>
    internal int Pick(IReadOnlyList<int> weights) => RewardDraw.Pick(weights, World.Dice);
}
