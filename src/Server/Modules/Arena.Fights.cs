namespace Toybox.Server;

// The choice of opponents, and what a fight changes for both sides.
public sealed partial class Arena
{
    private const int MaxHistory = 30, CoinsForWin = 20, CoinsForLoss = 5;

    /// <summary>
    /// The points that the winner of a fight gets: the fewest against a much weaker opponent, the most against a much stronger one.
    /// </summary>
    private const int SmallestStake = 4, LargestStake = 40;

    /// <summary>With a lead of this many points, a win is expected ten times as often as a loss.</summary>
    private const double TenfoldLead = 400;

    /// <summary>Each opponent on offer is drawn from this many players whose power fits best.</summary>
    private const int Candidates = 4;

    /// <summary>
    /// An opponent is offered only if his power is at most this share further from the wanted power than that of the closest one.
    /// </summary>
    private const double Tolerance = .1;

    private const int MaxRealOpponents = 2;

    /// <summary>A raid is an inhabitant's attack on the player. The time to the next one is random, from this long to twice as long.</summary>
    private const int MinutesToFirstRaid = 20, MinutesBetweenRaids = 180;

    /// <summary>The power of the offered opponents, as shares of the player's power: from a hard fight to an easy one.</summary>
    private static readonly double[] Difficulties = [1.3, 1.1, .95, .8, .5];

    /// <summary>
    /// Opponents from easy to hard, different each time. There are few real players among the inhabitants, so they are chosen first.
    /// </summary>
    [Call("pointLeague.ChallengeList")]
    private List<ChallengePlayerInfo> OfferOpponents(Player player)
    {
        var cardsByPoints = CardsByPoints(player);
        var candidates = cardsByPoints.FindAll(card => card.id != player.Id);
        int power = player.ReadOnly<Card>().CE;
        var shuffledRealPlayers = PubUtils.DisTurb(Nearest(candidates.Where(card => !card.IsInhabitant()), power));
        List<Card> offered = [.. shuffledRealPlayers.Take(MaxRealOpponents)];
        candidates.RemoveAll(offered.Contains);

        // Each real player takes the difficulty that fits him best. Inhabitants get the others.
        List<double> openDifficulties = [.. Difficulties];
        foreach (var card in offered) openDifficulties.Remove(openDifficulties.MinBy(share => Distance(card, power * share)));
        foreach (double share in openDifficulties)
        {
            if (DrawNear(candidates, power * share) is not { } card) break;
            candidates.Remove(card);
            offered.Add(card);
        }
        return [.. offered.Select(card => RowOf(card, PlaceIn(cardsByPoints, card), reader: player)).OrderBy(row => row.CE)];
    }

    [Call("pointLeague.EnemyFormation", Feature = E_SYSTEM_TYPE.JJC)]
    private FormationInfo EnemyFormation(Player player, EnemyRequest request) =>
        ArenaDefence.Of(World.ReadAccount(Opponent(request.enemyUid).Uid()) ?? throw new Refusal("没有找到这个对手"));

    /// <summary>Takes the result of a fight, which the client has already run against the opponent's line-up.</summary>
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

        var before = OwnRow(player);
        ApplyResult(player, attacker: before, defender: RowOf(enemy, PlaceIn(CardsByPoints(player), enemy), reader: player), request.success);
        var after = OwnRow(player);
        var rewards = player.Give(Player.ItemReward(ArenaRules.Coin, request.success ? CoinsForWin : CoinsForLoss));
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
        long raidAt = player.ReadOnly<ArenaState>().nextRaid;
        if (raidAt == 0 || raidAt > World.Clock.Now) return;
        player.Part<ArenaState>().nextRaid = RandomTimeAfter(MinutesBetweenRaids);
        var cardsByPoints = CardsByPoints(player);
        var ownCard = player.ReadOnly<Card>();
        if (DrawNear(cardsByPoints.Where(card => card.IsInhabitant()), ownCard.CE) is not { } raider) return;

        // With equal power, each side wins half of the fights. Twice the power wins 16 fights for each one that is lost.
        double powerRatio = (double)DefenceOf(ownCard) / Math.Max(1, raider.CE);
        double raiderWinChance = 1 / (1 + Math.Pow(powerRatio, 4));
        bool hasRaiderWon = World.Dice.Range(0, 100) < 100 * raiderWinChance;
        ApplyResult(player, attacker: RowOf(raider, PlaceIn(cardsByPoints, raider), reader: player),
            defender: RowOf(ownCard, PlaceIn(cardsByPoints, ownCard), reader: player), hasRaiderWon);
    }

    /// <summary>Updates points and fight history of both sides. The player is one of them.</summary>
    private void ApplyResult(Player player, ChallengePlayerInfo attacker, ChallengePlayerInfo defender, bool hasAttackerWon)
    {
        var (winner, loser) = hasAttackerWon ? (attacker, defender) : (defender, attacker);
        // The less a win was expected, the more points it brings.
        double loserWinChance = 1 / (1 + Math.Pow(10, (winner.point - loser.point) / TenfoldLead));
        int stake = Math.Max(SmallestStake, (int)Math.Round(LargestStake * loserWinChance));
        var fight = new ArenaFight
        {
            winner = winner.uid, stake = stake,
            record = new()
            {
                attackUid = attacker.uid, defendUid = defender.uid, createTime = World.Clock.Now,
                data = Json.Write(new BattleFrightData { attack = attacker, defense = defender }),
            },
        };
        string otherUid = player.Uid == attacker.uid ? defender.uid : attacker.uid;
        AddFight(player, fight);
        QueueResult(player, otherUid, pending => pending.fights.Add(fight));
    }

    /// <summary>Changes the points of one player who took part in the fight, and adds it to his history.</summary>
    private static void AddFight(Player player, ArenaFight fight)
    {
        bool hasWon = player.Uid == fight.winner;
        var card = player.Part<Card>();
        long points = card.scores.GetValueOrDefault(PointsBoard, FirstPoints);
        // A loss costs only half the stake, so that it pays to try.
        int change = hasWon ? fight.stake : -(int)Math.Min(points, fight.stake / 2);
        card.scores[PointsBoard] = points + change;
        if (card.IsInhabitant()) return;
        var state = player.Part<ArenaState>();
        var record = new IntegralFrightRecord
        {
            attackUid = fight.record.attackUid, defendUid = fight.record.defendUid, createTime = fight.record.createTime, data = fight.record.data,
            success = hasWon, pointChange = change,
        };
        state.history = [record, .. state.history.Take(MaxHistory - 1)];
    }

    /// <summary>A time between this many minutes from now and twice as many.</summary>
    private long RandomTimeAfter(int minutes) => World.Clock.Now + World.Dice.Range(minutes, 2 * minutes) * TimeSpan.MillisecondsPerMinute;

    /// <summary>Draws one of the players whose defence is closest to a power; null when there are no players.</summary>
    private Card? DrawNear(IEnumerable<Card> cards, double power)
    {
        var nearest = Nearest(cards, power);
        var fitting = nearest.FindAll(card => Distance(card, power) <= Distance(nearest[0], power) + Tolerance);
        return fitting.Count == 0 ? null : fitting[World.Dice.Range(0, fitting.Count)];
    }

    private static List<Card> Nearest(IEnumerable<Card> cards, double power) => [.. cards.OrderBy(card => Distance(card, power)).Take(Candidates)];

    /// <summary>
    /// How much a player's defence differs from a power, as a ratio: half of it is as far away as twice as much. A small distance is about
    /// the share by which they differ. The added 1 only matters for a power of 0, which has no logarithm.
    /// </summary>
    private static double Distance(Card card, double power) => Math.Abs(Math.Log((DefenceOf(card) + 1) / (power + 1)));

    private sealed record EnemyRequest(string enemyUid);
}
