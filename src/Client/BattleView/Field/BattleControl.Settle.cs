using Main;

namespace Toybox.Client;

// The end of a fight: the final state of the field, the report, and the way out when the report fails.
public sealed partial class BattleControl
{
    /// <summary>How long the field is shown before the result appears; the story has a shorter pause.</summary>
    private const double ResultPauseMs = 1500, StoryPauseMs = 750;

    /// <summary>Shows every fighter in his final state, after a part of the fight was skipped.</summary>
    private void ShowOutcome()
    {
        if (Fight is not { } fight) return;
        battleCameraControl.maskControl?.Off();
        foreach (var projectile in effectBox!.Children.ToArray()) projectile.Destroy();
        Bind(fight.teams[0], isNew: false);
        Bind(fight.teams[1], isNew: false);
        foreach (var role in Roles)
        {
            role.Seat.ResetPlace();
            // As it is outside of ultimates.
            Light(role, isTop: false, isBarBright: true);
            // "prop" is the fighter in the rules. The role itself still shows the state before the skip.
            if (role.prop!.isDead) role.Die();
            else if (role.isDead) role.Revive();
        }
        battleUIExt?.EndHurts();
        battleUIExt?.HideDraw();
        battleUIExt?.ShowRound(fight.curRound, fight.maxRound, fight.actorOrder);
        // Does nothing if the skipped part has only led to a pause between two waves.
        OnBattleSettle().Forget("the end of a fight");
    }

    /// <summary>Shows and reports the end of the fight, once.</summary>
    private async Task OnBattleSettle()
    {
        if (isOut || Fight?.Result is not { } result) return;
        isOut = true;
        GameClock.Current.TimeScale = 1;
        battleCameraControl.maskControl?.Off();
        battleUIExt?.PlayEnd();
        foreach (var role in Roles)
            if (!role.isDead && role.side == result.Winner) role.roleModControl.playAnimation("Victory");
        // Modes where only damage counts have no defeat.
        bool isDefeat = mode is ChallengeBattle challenge ? challenge.IsWon(result) == false : !result.IsWin;
        SoundManager.inst.Play(_eSoundLayer.Effect, isDefeat ? "jingle_defeat" : "jingle_victory");
        // Reported while the closing dialogue plays, not after it: the win counts even if the player closes the game meanwhile.
        await Report(result, CheckPlotFinish(Fight, result));
    }

    /// <summary>Plays the closing dialogue (the plot), then pauses. Cancelled when the player has left the field meanwhile.</summary>
    private async Task CheckPlotFinish(Fight fight, FightResult result)
    {
        if (result.IsWin) await BattleStory.Ins.Play(StartMgr.inst.stage, atEnd: true);
        await GameTask.Delay(StartMgr.inst.stage == E_BATTLE_STAGE.Story ? StoryPauseMs : ResultPauseMs);
        if (Fight != fight) throw new OperationCanceledException();
    }

    /// <summary>Reports the result to the server. When that fails, the player can retry or leave, so he never gets stuck in a battle.</summary>
    /// <param name="closing">Completes when the result may be shown.</param>
    public async Task Report(FightResult result, Task closing)
    {
        try
        {
            await NetworkMgr.inst.ReportOnce(result, () => mode!.Report(result, closing));
        }
        catch (Exception e)
        {
            // WhenAny only waits: unlike "await closing", it throws nothing if the player has left.
            await Task.WhenAny(closing);
            if (closing.IsCanceled) return;
            Log.Warning($"The result of a fight was not reported: {e.Message}");
            UIMgr.Ins.OpenView<FightOverUI>(view => view.onOpened(result));
        }
    }
}
