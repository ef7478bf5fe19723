namespace Toybox.Battle;

// The enemy's waves, and what happens when a side is defeated.
public sealed partial class Fight
{
    /// <summary>How long the fight waits for the banner before a wave.</summary>
    public const int BannerMs = 1500;

    /// <summary>The fighters in the order in which they are told about events: the first enemies, the player's side, later enemies.</summary>
    private readonly List<BattleProperties> inCallOrder = [];
    /// <summary>Set by <see cref="PauseAfterWave"/>, until <see cref="Resume"/>.</summary>
    private bool isPaused;

    public int curWave { get; private set; } = 1;
    public int maxWave => setup.Waves.Count;

    /// <summary>Places the enemies of the current wave. A fight without any waves has no enemies.</summary>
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
                if (Tables.Buff(id) is { } buff) fighter.buffControl.AddBuff(buff);
                else ReportProblem($"{fighter.Name} starts with the buff {id}, which doesn't exist.");
    }

    /// <summary>Announces new deaths. Called when all effects of a skill, or of the start of a round, have been applied.</summary>
    internal void AnnounceDeaths()
    {
        foreach (var fighter in inCallOrder) fighter.CheckDead();
    }

    internal void OnDead(BattleProperties fighter)
    {
        if (!IsTest && teams[(int)fighter.side].CheckTeamDead()) OnSideDefeated(fighter.side);
    }

    /// <summary>Finds defeats that no death announces: a side that has no fighters, or only dead ones, from the start.</summary>
    private void CheckDefeatedSides()
    {
        if (isGameFinish) return;
        if (teams[1].CheckTeamDead()) OnSideDefeated(TeamSide.OtherSide);
        if (teams[0].CheckTeamDead()) OnSideDefeated(TeamSide.OwnSide);
    }

    private void OnSideDefeated(TeamSide side)
    {
        isGameFinish = true;
        // If both sides are dead, the player loses.
        winner = teams[0].CheckTeamDead() ? TeamSide.OtherSide : TeamSide.OwnSide;
        Publish(new SideDefeated(side, IsLast: curWave >= maxWave));
    }

    private IEnumerable<int> EnterNextWave()
    {
        Publish(new WaveWon(curWave));
        if (isPaused) yield return FightQueue.Paused;
        if (setup.AnnouncesEveryWave || curWave + 1 == maxWave) yield return Announce(curWave + 1);

        // The end of the fight records only the last wave.
        RecordFighters(teams[1]);
        inCallOrder.RemoveAll(fighter => fighter.side == TeamSide.OtherSide);
        globalBuff[(int)TeamSide.OtherSide].Clear();
        foreach (var buffs in globalBuff[(int)TeamSide.All].Values) buffs.RemoveAll(node => node.carrier.side == TeamSide.OtherSide);
        curWave++;
        NextWave();

        // The round isn't over: the player's fighters act again, in the same order. The new enemies act from the next round on.
        actorOrder.RemoveAll(fighter => fighter.side == TeamSide.OtherSide);
        curOrderIndex = 0;
        isRoundOver = false;
        isGameFinish = false;
        Publish(new WaveBegan(curWave, teams[1].rolesProp));
        // After the event, so that the screen already shows the fighters who get the buffs.
        GiveStartBuffs(teams[1]);
        CheckDefeatedSides();
    }

    /// <summary>Shows the banner before a wave, and returns how long the fight must wait for it.</summary>
    private int Announce(int wave)
    {
        Publish(new WaveAnnounced(wave, IsLast: wave == maxWave, BannerMs));
        return BannerMs;
    }
}
