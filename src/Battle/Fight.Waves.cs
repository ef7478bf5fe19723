namespace Toybox.Battle;

public sealed partial class Fight
{
    public const int BannerMs = 1500;

    /// <summary>The fighters in the order in which they receive events of the whole fight: by the time they entered the field.</summary>
    private readonly List<BattleProperties> inCallOrder = [];
    private bool isPaused;

    public int curWave { get; private set; } = 1;
    public int maxWave => setup.Waves.Count;

    private void NextWave()
    {
        if (curWave <= maxWave) teams[1].CreateTeam(this, setup.Waves[curWave - 1]);
        rolesProp.Clear();
        rolesProp.AddRange(teams[0].rolesProp);
        rolesProp.AddRange(teams[1].rolesProp);

        inCallOrder.AddRange(teams[1].rolesProp);
        if (curWave == 1) inCallOrder.AddRange(teams[0].rolesProp);
    }

    /// <summary>Adds the buffs that fighters start with, from earlier fights or from the divine beast.</summary>
    private void GiveStartBuffs(FightTeam team)
    {
        foreach (var fighter in team.rolesProp)
            foreach (int id in fighter.build.Buffs)
                if (Tables.Buff(id) is { } buff) fighter.buffControl.AddBuff(buff, null, null, 0);
                else ReportProblem($"{fighter.Name} starts with the buff {id}, which is no row.");
    }

    /// <summary>Announces deaths. Called after a skill or the start of a round has done all its effects.</summary>
    internal void AnnounceDeaths()
    {
        for (int i = 0; i < inCallOrder.Count; i++) inCallOrder[i].CheckDead();
    }

    internal void OnDead(BattleProperties fighter)
    {
        if (!IsTest && teams[(int)fighter.side].CheckTeamDead()) OnSideFell(fighter.side);
    }

    /// <summary>A side can also lose without a death, when it had no fighters from the start.</summary>
    private void CheckFallenSides()
    {
        if (isGameFinish) return;
        if (teams[1].CheckTeamDead()) OnSideFell(TeamSide.OtherSide);
        if (teams[0].CheckTeamDead()) OnSideFell(TeamSide.OwnSide);
    }

    private void OnSideFell(TeamSide side)
    {
        isGameFinish = true;
        winner = teams[0].CheckTeamDead() ? TeamSide.OtherSide : TeamSide.OwnSide;
        Publish(new SideDefeated(side, curWave >= maxWave));
    }

    private IEnumerable<int> EnterNextWave()
    {
        Publish(new WaveWon(curWave));
        if (isPaused) yield return FightQueue.Paused;
        if (setup.AnnouncesEveryWave || curWave + 1 == maxWave) yield return Announce(curWave + 1);

        RecordFighters(teams[1]);
        inCallOrder.RemoveAll(fighter => fighter.side == TeamSide.OtherSide);
        globalBuff[(int)TeamSide.OtherSide].Clear();
        foreach (var counted in globalBuff[(int)TeamSide.All].Values) counted.RemoveAll(node => node.carrier.side == TeamSide.OtherSide);
        curWave++;
        NextWave();

        // The round goes on: its order starts again from the beginning, with the fighters who are left.
        actorOrder.RemoveAll(fighter => fighter.side == TeamSide.OtherSide);
        curOrderIndex = 0;
        isRoundOver = false;
        isGameFinish = false;
        Publish(new WaveBegan(curWave, teams[1].rolesProp));
        GiveStartBuffs(teams[1]);
        CheckFallenSides();
    }

    private int Announce(int wave)
    {
        Publish(new WaveAnnounced(wave, wave == maxWave, BannerMs));
        return BannerMs;
    }
}
