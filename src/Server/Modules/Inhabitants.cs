using System.Globalization;

namespace Toybox.Server;

/// <summary>
/// The invented players of the world: they appear on the leaderboards and in the arena, write in the chat now and then, and answer private
/// messages.
/// </summary>
public sealed class Inhabitants : Module
{
    /// <summary>What inhabitants write in the world's chat room. A line is used only by inhabitants who have unlocked its feature.</summary>
    private static readonly (E_SYSTEM_TYPE About, string Text)[] Talk =
    [
        (E_SYSTEM_TYPE.Chat, "早上好，玩具们！[微笑]"),
        (E_SYSTEM_TYPE.Chat, "大家的主线打到哪里了？"),
        (E_SYSTEM_TYPE.Chat, "发条坏了，谁有备用的？"),
        (E_SYSTEM_TYPE.Chat, "新手求带，谢谢各位"),
        (E_SYSTEM_TYPE.Chat, "这个布偶也太可爱了吧[爱心]"),
        (E_SYSTEM_TYPE.Chat, "有没有人觉得城里的音乐很好听"),
        (E_SYSTEM_TYPE.Chat, "明天继续，晚安啦[睡觉]"),
        (E_SYSTEM_TYPE.Afk, "挂机回来，金币满满[金币]"),
        (E_SYSTEM_TYPE.Summon, "刚抽到一个新英雄，开心！[庆祝]"),
        (E_SYSTEM_TYPE.DailyGift, "今天签到拿到钻石了"),
        (E_SYSTEM_TYPE.Friend, "送了友情币，记得回我哦"),
        (E_SYSTEM_TYPE.Tower, "有人一起爬塔吗？"),
        (E_SYSTEM_TYPE.JJC, "今天的竞技场好热闹"),
        (E_SYSTEM_TYPE.Sync, "共鸣等级又升了一级"),
        (E_SYSTEM_TYPE.Explore, "在迷城里遇到医院了，救命了"),
        (E_SYSTEM_TYPE.WorldBoss, "世界头目快刷新了，集合集合"),
        (E_SYSTEM_TYPE.Phantom, "幻境越往后越难[大哭]"),
        (E_SYSTEM_TYPE.HeroTalent, "谁知道天赋书在哪里换？"),
        (E_SYSTEM_TYPE.EquipRemake, "终于凑齐一套专属装备！"),
        (E_SYSTEM_TYPE.RuneRemake, "法宝重铸看脸，我没有脸"),
    ];

    private static readonly string[] Answers =
    [
        "你好呀！[微笑]", "哈哈，是的", "我也这么想", "等我打完这一关再聊", "加油，你可以的！[加油]", "谢谢！", "真的吗？", "有空一起玩吧", "我也是刚开始玩不久", "好主意[点赞]",
    ];

    private readonly Lock gate = new();
    private readonly List<(long Due, string Speaker, string Listener)> answers = [];
    private readonly Dice dice = new();
    private long nextTalk;

    public override async Task Started()
    {
        World.Chat.Written += OnMessage;
        if (World.Settings.Seed is { } seed) dice.Seed(seed);
        // Messages that were still unanswered when the server stopped.
        var unanswered = World.Read(database => database.All(
            "SELECT DISTINCT sender, receiver FROM message WHERE unread = 1", row => (From: row.GetString(0), To: row.GetString(1))));
        foreach (var (from, to) in unanswered) OnMessage(from, to);
        int there = World.People.Values.Count(card => card.invented), wanted = World.Settings.Inhabitants;
        if (there >= wanted) return;
        var names = new HashSet<string>(World.People.Values.Select(card => card.name));
        var halves = Tables.Tables.Rows<GuideNameInfo>();
        await Task.WhenAll(Enumerable.Range(there, wanted - there).Select(number => Settle(number, wanted, NewName())).ToList());

        string NewName()
        {
            for (int attempt = 0; ; attempt++)
            {
                // New players are offered names built from these halves, so inhabitants use the halves in reverse order and take none of those names.
                string name = halves[dice.Range(0, halves.Count)].name2 + halves[dice.Range(0, halves.Count)].name1;
                if (attempt > 100) name += names.Count;
                if (names.Add(name)) return name;
            }
        }
    }

    public override void Tick()
    {
        long now = World.Clock.Now;
        if (World.Chat.HasListeners && World.Clock.IsDue(nextTalk))
        {
            if (nextTalk > 0) TalkToTheWorld();
            nextTalk = now + dice.Range(30_000, 120_000);
        }
        List<(long Due, string Speaker, string Listener)> due;
        lock (gate)
        {
            due = answers.FindAll(answer => World.Clock.IsDue(answer.Due));
            answers.RemoveAll(due.Contains);
        }
        foreach (var (_, speaker, listener) in due)
            if (World.Relations[listener, speaker].State != FriendShipState.Black)
                _ = World.Chat.SayTo(World.People[speaker], listener, Answers[dice.Range(0, Answers.Length)]);
    }

    private void TalkToTheWorld()
    {
        var awake = World.People.Values.Where(card => card.invented && World.IsOnline(card) && HasFeature(card, E_SYSTEM_TYPE.Chat)).ToList();
        if (awake.Count == 0) return;
        var speaker = awake[dice.Range(0, awake.Count)];
        var lines = Array.FindAll(Talk, line => HasFeature(speaker, line.About));
        World.Chat.Say(speaker, lines[dice.Range(0, lines.Length)].Text);
    }

    private bool HasFeature(Card inhabitant, E_SYSTEM_TYPE feature) => Tables.CheckSystemOpen((int)feature, inhabitant.stage);

    private void OnMessage(string from, string to)
    {
        if (!World.People[to].invented) return;
        lock (gate) answers.Add((World.Clock.Now + dice.Range(2_000, 8_000), to, from));
    }

    /// <summary>Creates an account like any other, but without a real player. The first ones are the strongest.</summary>
    private Task Settle(int number, int of, string name)
    {
        float progress = 1 - (number + 0.5f) / of;
        progress *= progress;
        long id = World.Accounts.NextId();
        string login = "~" + id.ToString(CultureInfo.InvariantCulture);
        return World.Accounts.Create(id, login, true,
            database => database.Execute("INSERT INTO account (id, name, invented, created) VALUES (?1, ?2, 1, ?3)", id, login, World.Clock.Now),
            player => FillAccount(player, name, progress, InhabitantGrowth.PaceOf(number)));
    }

    private void FillAccount(Player player, string name, float progress, InhabitantGrowth.Pace pace)
    {
        var profile = player.Profile;
        profile.displayName = name;
        var heads = Tables.playerHeadCfg.cfgData;
        profile.avatar = heads[dice.Range(0, heads.Count)].id;
        profile.lastOffline = profile.lastOnline = World.Clock.Now - dice.Range(0, 86_400) * 1000L;

        var heroes = Tables.roleCfg.cfgData.Where(row => row.IsHero).ToList();
        // The last inhabitants don't have a full line-up, so that even a new player finds a weaker opponent.
        foreach (var row in PubUtils.DisTurb(heroes).Take(progress < .02f ? 3 : 5)) player.AddHero(row.id);
        InhabitantGrowth.Grow(player, pace, World.Age);

        var card = player.Part<Card>();
        card.scores[Arena.Board] = Arena.FirstPoints + (int)(progress * 1500) + dice.Range(-50, 50);
    }
}
