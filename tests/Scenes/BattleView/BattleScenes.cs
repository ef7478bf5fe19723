using Main;
using Toybox.Battle;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.Scenes;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>From the formation screen through a won fight back to the hub. When the result is reported, the server can't be reached.</summary>
public sealed class FightScene : GalleryScene
{
    private static ReadyUI Ready => UIMgr.Ins.getView<ReadyUI>()!;
    private static BattleControl Field => BattleControl.Inst;

    private static UiObject? FirstBuff()
    {
        var view = (BuffViewExt)BattleControl.battleUIExt!.FindChild("BuffView")!;
        return view.m_ownList._children.Concat(view.m_otherList._children).Cast<BuffHeroListExt>()
            .SelectMany(static row => row.m_buffList._children.Concat(row.m_debuffList._children)).FirstOrDefault();
    }

    private static BuffInfoNodeExt? Popup() =>
        (BattleControl.battleUIExt!.FindChild("BuffView") as BuffViewExt)?._children.OfType<BuffInfoNodeExt>().FirstOrDefault();

    public override void Prepare() => OfflineGame.Prepare(stage: 3, [.. ReferenceTeam.Starters, 10002, 40401]);

    protected override void Steps()
    {
        Step("enter", () => StartMgr.inst.LoadBattleScene(OfflineGame.SceneKey, E_BATTLE_STAGE.Story));
        Until("the formation screen", () => UIMgr.Ins.isOpen<ReadyUI>() && !UiRoot.Ins.IsBlocked);
        Step("layouts", () => Tap(Ready.m_formSelect.m_formBtn));
        Step("choose the third", () => Tap(Ready.m_formSelect.m_form3));
        Until("it is placed", () => Ready.selectFormId == 2 && Field.teams[0].Roles.Select(role => role.Seat.seatId).SequenceEqual([1, 3, 4, 5, 7]));
        Step("which camp beats which", () => Tap(Ready.m_raceStrongerBtn));
        Step("close it", () => Tap(UIMgr.Ins.getView<RaceStrongerUI>()!.m_close));
        Step("beasts", () => Tap(Ready.m_beastSelect.m_beastSelectBtn));
        Step("only mortals", () => Tap(Ready.m_heroSelect.m_chooseRace.m_raceList.ChildAt(3)));
        Step("all heroes", () => Tap(Ready.m_heroSelect.m_chooseRace.m_raceList.ChildAt(0)));
        Step("take a hero out", () => Tap(Ready.m_heroSelect.m_herolist1.ChildAt(0)));
        Until("his seat is free", () => Field.teams[0].Roles.Count() == 4);
        Step("all at one tap", () => Tap(Ready.m_okformBtn));
        Until("five again", () => Field.teams[0].Roles.Count() == 5);
        Step("fight", () => Tap(Ready.m_fightBtn));
        Until("a blow has landed", () => Field.Roles.Any(role => role.prop is { } fighter && fighter.Totals.Taken > 0));
        Step("faster", () => BattleControl.battleUIExt!.m_spdBtn.SimulateClick());
        Until("an ultimate", () => BattleControl.battleUIExt!.m_draw.visible);
        Step("buffs", () => BattleControl.battleUIExt!.m_buffBtn.SimulateClick());
        Until("somebody has one", () => FirstBuff() != null, 60_000);
        Step("what it does", () => Tap(FirstBuff()!));
        Step("put it away", () => Tap(Popup()!.m_closeButton));
        Until("it is gone", () => Popup() == null);
        Until("won, and nothing lies over it",
            () => Field.Fight!.Result is { IsWin: true } && BattleControl.battleUIExt!.FindChild("BuffView") == null, 300_000);
        Until("the report didn't arrive", () => UIMgr.Ins.isOpen<FightOverUI>(), 60_000);
        Step("leave", () => Tap(UIMgr.Ins.getView<FightOverUI>()!.m_leave));
        Until("the field is gone", () => BattleControl.Current == null && !UIMgr.Ins.isOpen<BattleUI>() && UIMgr.Ins.isOpen<StartUI>());
    }
}
