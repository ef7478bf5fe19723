namespace Toybox.Server;

// The choice of opponents, and what a fight changes for both sides.
public sealed partial class Arena
{
    private const int KeptFights = 30, CoinsForWin = 20, CoinsForLoss = 5;
    private const int MinStake = 4, LargestStake = 40;

    /// <summary>With a lead of this many points, a win is expected ten times as often as a loss.</summary>
    private const double TenfoldLead = 400;

    /// <summary>Each opponent on offer is drawn from this many players whose power fits best.</summary>
    private const int Candidates = 4;

    /// <summary>An opponent is offered only if his power is at most this share further from the wanted power than that of the closest one.</summary>
    private const double Tolerance = .1;

    private const int MaxRealOpponents = 2;
    private const int MinutesToFirstRaid = 20, MinutesBetweenRaids = 180;

    /// <summary>The power of the offered opponents, as shares of the player's power: from a hard fight to an easy one.</summary>
    private static readonly double[] Difficulties = [1.3, 1.1, .95, .8, .5];

    /// <summary>
    /// Opponents from easy to hard, different each time. There are few real players among the inhabitants, so they are chosen first.
    /// </summary>
    [Call("pointLeague.ChallengeList")]
    private List<ChallengePlayerInfo> Challengers(Player player)
    {
        var ranked = Ranked(player);
        var left = ranked.FindAll(card => card.id != player.Id);
        int power = player.ReadOnly<Card>().CE;
        List<Card> offer = [.. PubUtils.DisTurb(Nearest(left.Where(card => !card.invented), power)).Take(MaxRealOpponents)];
        left.RemoveAll(offer.Contains);

        List<double> open = [.. Difficulties];
        foreach (var real in offer) open.Remove(open.MinBy(share => Distance(real, power * share)));
        foreach (double share in open)
        {
            if (Draw(left, power * share) is not { } card) break;
            left.Remove(card);
            offer.Add(card);
        }
        return [.. offer.Select(card => Row(player, card, PlaceIn(ranked, card))).OrderBy(row => row.CE)];
    }

    [Call("pointLeague.EnemyFormation", Feature = E_SYSTEM_TYPE.JJC)]
    private FormationInfo EnemyFormation(Player player, EnemyId request) =>
        ArenaDefence.Of(World.ReadAccount(Opponent(request.enemyUid).Uid()) ?? throw new Refusal("没有找到这个对手"));

    [Call("pointLeague.Fight", Feature = E_SYSTEM_TYPE.JJC)]
    private ChallengeCallBack Fight(Player player, ChallengeInfo request)
    {
        Refusal.If(request.enemyUid == player.Uid, "不能挑战自己");
        var enemy = Opponent(request.enemyUid);
        var state = player.Part<ArenaState>();
        if (state.free > 0) state.free--;
        else player.Pay(ArenaRules.Ticket, 1);
        state.fights++;
        state.today++;
        if (state.nextRaid == 0) state.nextRaid = RandomTimeAfter(MinutesToFirstRaid);
        player.CountForTasks(E_TASK_TARGET.FightArena);
        if (request.success) player.CountForTasks(E_TASK_TARGET.WinArena);

        var before = Own(player);
        ApplyResult(player, before, Row(player, enemy, PlaceIn(Ranked(player), enemy)), request.success);
        var after = Own(player);
        var rewards = player.Give(new rewardItem(1, ArenaRules.Coin, request.success ? CoinsForWin : CoinsForLoss, 0));
        EnterForPrizes(player);
        return new()
        {
            success = request.success, rewards = rewards, totalFightCount = state.fights, freeChallengeCount = state.free,
            point = before.point, newPoint = after.point, pointChange = after.point - before.point,
            rank = before.rank, newRank = after.rank, rankChange = after.rank - before.rank,
        };
    }

    /// <summary>
    /// When the player looks at the arena, an inhabitant may have attacked him in the meantime. Combat power decides the fight, with some
    /// luck.
    /// </summary>
    private void SimulateDueRaid(Player player)
    {
        long due = player.ReadOnly<ArenaState>().nextRaid;
        if (due == 0 || due > World.Clock.Now) return;
        player.Part<ArenaState>().nextRaid = RandomTimeAfter(MinutesBetweenRaids);
        var ranked = Ranked(player);
        var own = player.ReadOnly<Card>();
        if (Draw(ranked.Where(card => card.invented), own.CE) is not { } raider) return;
        double chance = 1 / (1 + Math.Pow((double)DefenceOf(own) / Math.Max(1, raider.CE), 4));
        bool isWon = World.Dice.Range(0, 100) < 100 * chance;
        ApplyResult(player, Row(player, raider, PlaceIn(ranked, raider)), Row(player, own, PlaceIn(ranked, own)), isWon);
    }

    /// <summary>Updates points and fight history of both sides. The player is one of them.</summary>
    private void ApplyResult(Player player, ChallengePlayerInfo attack, ChallengePlayerInfo defense, bool hasAttackWon)
    {
        var (winner, loser) = hasAttackWon ? (attack, defense) : (defense, attack);
        double surprise = 1 / (1 + Math.Pow(10, (winner.point - loser.point) / TenfoldLead));
        int stake = Math.Max(MinStake, (int)Math.Round(LargestStake * surprise));
        var fight = new ArenaFight
        {
            winner = winner.uid, stake = stake,
            record = new()
            {
                attackUid = attack.uid, defendUid = defense.uid, createTime = World.Clock.Now,
                data = Json.Write(new BattleFrightData { attack = attack, defense = defense }),
            },
        };
        AddToHistory(player, fight);
        QueueResult(player, player.Uid == attack.uid ? defense.uid : attack.uid, news => news.fights.Add(fight));
    }

    private static void AddToHistory(Player side, ArenaFight fight)
    {
        bool hasWon = side.Uid == fight.winner;
        var card = side.Part<Card>();
        long points = card.scores.GetValueOrDefault(Board, FirstPoints);
        // A loss costs only half the stake, so that it pays to try.
        int change = hasWon ? fight.stake : -(int)Math.Min(points, fight.stake / 2);
        card.scores[Board] = points + change;
        if (card.invented) return;
        var state = side.Part<ArenaState>();
        var record = new IntegralFrightRecord
        {
            attackUid = fight.record.attackUid, defendUid = fight.record.defendUid, createTime = fight.record.createTime, data = fight.record.data,
            success = hasWon, pointChange = change,
        };
        state.history = [record, .. state.history.Take(KeptFights - 1)];
    }

    private long RandomTimeAfter(int minutes) => World.Clock.Now + World.Dice.Range(minutes, 2 * minutes) * TimeSpan.MillisecondsPerMinute;

    private Card? Draw(IEnumerable<Card> cards, double power)
    {
        var near = Nearest(cards, power);
        var fitting = near.FindAll(card => Distance(card, power) <= Distance(near[0], power) + Tolerance);
        return fitting.Count == 0 ? null : fitting[World.Dice.Range(0, fitting.Count)];
    }

    private static List<Card> Nearest(IEnumerable<Card> cards, double power) => [.. cards.OrderBy(card => Distance(card, power)).Take(Candidates)];

    private static double Distance(Card card, double power) => Math.Abs(Math.Log((DefenceOf(card) + 1) / (power + 1)));

    private sealed record EnemyId(string enemyUid);
}
