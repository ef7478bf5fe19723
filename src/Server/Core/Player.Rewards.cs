namespace Toybox.Server;

// Giving things to the player. What takes items from him is in Player.Items.cs.
public sealed partial class Player
{
    /// <summary>A box that is nested deeper than this must contain itself.</summary>
    private const int MaxBoxDepth = 8;

    /// <summary>
    /// The Chinese name of each <see cref="rewardItem.RewardType"/>, by its number: item, hero, gear, reward box, rune property, rune.
    /// </summary>
    private static readonly string[] TypeNames = ["", "道具", "英雄", "装备", "礼包", "法宝属性", "法宝"];

    /// <summary>
    /// Gives rewards and returns one line for each, ready for the client. Boxes are opened. Rewards are given in full, even above an item's
    /// cap.
    /// </summary>
    public List<HttpResultItem> Give(params IEnumerable<rewardItem> rewards) => GiveAll(rewards, new(Overflow.Kept));

    /// <summary>
    /// Gives goods that the player paid for, with money or with a box. Refuses the call when they don't fit under the item's cap.
    /// </summary>
    public List<HttpResultItem> GivePaid(params IEnumerable<rewardItem> goods) => GiveAll(goods, new(Overflow.Refused));

    /// <summary>Gives as much as fits under the item's cap. The rest is lost, so the client must ask the player first.</summary>
    public List<HttpResultItem> GiveUpToCap(params IEnumerable<rewardItem> rewards) => GiveAll(rewards, new(Overflow.Lost));

    /// <summary>Opens reward boxes and gives their contents. The box is a row of the table "rewardbox".</summary>
    public List<HttpResultItem> Open(int box, int count = 1) => Give(BoxReward(box, count));

    /// <summary>Items as a reward, to be given or mailed.</summary>
    public static rewardItem ItemReward(int item, long count) => new((int)rewardItem.RewardType.道具1, item, count, 0);

    /// <summary>Boxes as a reward. They are opened when the reward is given.</summary>
    public static rewardItem BoxReward(int box, int count) => new((int)rewardItem.RewardType.礼包4, box, count, 0);

    /// <summary>Adds a hero of level 1. Without a star, he has that of his table row.</summary>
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

    /// <summary>
    /// Adds pieces that nobody wears. Equal pieces share a stack. Only exclusive gear is stored piece by piece, because for each piece it is
    /// drawn on which hero it is stronger.
    /// </summary>
    public void AddGear(int equipmentId, int count)
    {
        var row = World.Tables.equipCfg[equipmentId];
        if (row.id == 0) throw new InvalidOperationException($"There is no equipment {equipmentId}.");
        bool isExclusive = row.suitBox > 0;
        if (isExclusive)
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
    public long AddExperience(long amount)
    {
        long lost = 0;
        var profile = Profile;
        var levels = World.Tables.playerLevelCfg;
        long experience = profile.experience + Math.Max(0, amount);
        // "exp" is what a player needs to leave the level.
        while (levels[profile.level] is { exp: > 0 } level && experience >= level.exp)
        {
            var nextLevel = levels[profile.level + 1];
            bool isLastLevel = nextLevel.id == 0;
            if (isLastLevel)
            {
                lost = experience - level.exp;
                experience = level.exp;
                break;
            }
            experience -= level.exp;
            profile.level++;
            if (nextLevel.reward > 0) AddItem(E_ITEM_EASY.gem, nextLevel.reward);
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
            itemTypeName = reward.type >= 0 && reward.type < TypeNames.Length ? TypeNames[reward.type] : "",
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

    /// <summary>The reward that a line for the client describes, to give what the player was shown before.</summary>
    internal static rewardItem ToReward(HttpResultItem line) => new(line.itemType, line.itemTypeId, line.count, line.itemValue);

    /// <summary>
    /// Lines for the client that describe these rewards, without giving them. Unlike in <see cref="Give(IEnumerable{rewardItem})"/>, boxes
    /// aren't opened.
    /// </summary>
    public List<HttpResultItem> Preview(IEnumerable<rewardItem> rewards)
    {
        List<HttpResultItem> lines = [];
        foreach (var reward in rewards) AddLine(reward, lines);
        return lines;
    }

    private List<HttpResultItem> GiveAll(IEnumerable<rewardItem> rewards, Delivery delivery)
    {
        foreach (var reward in rewards) GiveOne(reward, delivery, boxDepth: 0);
        return delivery.Lines;
    }

    /// <param name="boxDepth">The number of boxes that had to be opened to get to this reward.</param>
    private void GiveOne(rewardItem reward, Delivery delivery, int boxDepth)
    {
        if (reward.count <= 0) return;
        long arrived = reward.count;
        int value = reward.value;
        switch (reward.Type)
        {
            case rewardItem.RewardType.道具1 when reward.id == E_ITEM_EASY.playerExp:
                arrived = AddExperience(reward.count);
                break;
            case rewardItem.RewardType.道具1:
                if (delivery.Overflow != Overflow.Kept)
                    arrived = Math.Min(reward.count, ItemCaps.FreeSpace(World.Tables, reward.id, Items.Held(reward.id)));
                if (arrived > 0) AddItem(reward.id, arrived);
                break;
            case rewardItem.RewardType.英雄2:
                // The client shows the hero with the star that he really got.
                for (long i = 0; i < reward.count; i++) value = AddHero(reward.id, star: reward.value).star;
                break;
            case rewardItem.RewardType.装备3:
                AddGear(reward.id, (int)reward.count);
                break;
            case rewardItem.RewardType.符文6:
                for (long i = 0; i < reward.count; i++) AddRune(reward.id);
                break;
            case rewardItem.RewardType.礼包4:
                for (long i = 0; i < reward.count; i++) OpenBox(reward.id, delivery, boxDepth + 1);
                return;
            default:
                throw new InvalidOperationException($"A reward of kind {reward.type} can't be given.");
        }
        Refusal.If(delivery.Overflow == Overflow.Refused && arrived < reward.count, ItemCaps.OverCapMessage(World.Tables, reward.id));
        if (arrived > 0) AddLine(new(reward.type, reward.id, arrived, value), delivery.Lines);
    }

    /// <summary>Equal lines become one, except heroes, which are shown one by one.</summary>
    private void AddLine(rewardItem reward, List<HttpResultItem> lines)
    {
        bool isHero = reward.Type == rewardItem.RewardType.英雄2;
        var same = isHero ? null : lines.Find(line => line.itemType == reward.type && line.itemTypeId == reward.id);
        if (same != null) same.count += reward.count;
        else lines.Add(ToResultItem(reward));
    }

    private void OpenBox(int box, Delivery delivery, int depth)
    {
        if (depth > MaxBoxDepth) throw new InvalidOperationException($"The reward box {box} contains itself.");
        foreach (var reward in Draw(box)) GiveOne(reward, delivery, depth);
    }

    /// <summary>What happens to items above their cap. "Refused": the whole call is refused, which takes back what it has given so far.</summary>
    private enum Overflow { Kept, Refused, Lost }

    /// <summary>How rewards are given, and the lines for the client about those that were given so far.</summary>
    private sealed record Delivery(Overflow Overflow)
    {
        public readonly List<HttpResultItem> Lines = [];
    }

    /// <summary>Draws the contents of a reward box without giving them.</summary>
    internal List<rewardItem> Draw(int box) => RewardDraw.Draw(World.Tables, box, World.Dice);

    /// <summary>A random index into the weights. An index with twice the weight is drawn twice as often.</summary>
    internal int Pick(IReadOnlyList<int> weights) => RewardDraw.Pick(weights, World.Dice);
}
