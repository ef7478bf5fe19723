using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Server;

namespace Toybox.Tests;

/// <summary>A scene with summons.</summary>
public abstract class SummonScene : HouseScene<SummonUI>
{
    /// <summary>The tickets for the high pool and for the pools of camps.</summary>
    protected const int HighTicket = 204, CampTicket = 206;

    protected static SummonResult Result => UIMgr.Ins.getView<SummonResult>()!;
    protected static int HeroCount => Net.m_httpRoleInfo!.Count;

    /// <summary>Whether the results show this page: "hero" for a single one, or "list".</summary>
    protected static bool Shows(string page) => IsOpen<SummonResult>() && Result.m_state.SelectedPage == page;

    /// <summary>Skips the animation as soon as this is possible.</summary>
    protected void Skip()
    {
        WaitFor(() => Screen.m_skipBtn.visible);
        Tap(Screen.m_skipBtn);
        Wait(2500);
    }
}

/// <summary>The animation of a free summon that gives a hero with five stars, with a picture every 0.6 seconds.</summary>
public sealed class SummonFiveStarsScene : SummonScene
{
    /// <summary>The names of all sounds that were played.</summary>
    private readonly HashSet<string> playedSounds = [];

    protected override void Steps()
    {
        Step("the summon is free", () =>
        {
            // After so many summons without one, a hero with five stars is guaranteed.
            Player.Change(static account => account.Part<SummonState>().pools[SummonPools.High] = new() { begun = true, withoutLuck = 99 });
            Enter(E_SYSTEM_TYPE.Summon);
        });
        Step("summon", () => Tap(Screen.m_oneBtn));
        // After each step, the scene waits for 0.6 seconds.
        for (int i = 2; i <= 12; i++) Step($"{i * .6:0.0} s", RecordSounds);
        Until("the hero's card", () => Shows("hero") && Result.m_herald.visible);
        Until("all sounds were played", () => playedSounds.IsSupersetOf(["summon_charge", "summon_flash", "jingle_rare"])
            && playedSounds.Any(static sound => sound.StartsWith("joy_")));
        Step("the list of results", () => Tap(Result.m_block));
        Step("back on the summon screen", () => Tap(Result.m_okBtn));
        Until("the countdown to the next free summon runs, from 48 hours", () =>
            Screen.m_oneBtn.m_state.SelectedPage == "ticket" && Screen.m_freeTimeText.text.StartsWith("47:59:"));
    }

    private void RecordSounds() =>
        playedSounds.UnionWith(SoundManager.inst.mSoundServer.mPlayer!.Components.OfType<Engine.SoundPlayer>()
            .Select(static player => player.Clip?.Name ?? ""));
}

/// <summary>The countdown to the free summon ends while the screen is open. A summon at that moment must be free.</summary>
public sealed class SummonCountdownScene : SummonScene
{
    private const int SecondsLeft = 8;

    protected override void Steps()
    {
        Step("eight seconds before the free summon", () =>
        {
            long lastFree = Server.World.Clock.Now - (SummonStock.Row(SummonPools.High).freecd - SecondsLeft) * 1000L;
            Player.Item(HighTicket, 0).Change(account => account.Part<SummonState>().pools[SummonPools.High] = new() { lastFree = lastFree });
            Enter(E_SYSTEM_TYPE.Summon);
        });
        Until("the countdown is shown", () => Screen.m_freeTimeRoot.visible && !Screen.m_oneBtn.m_red.visible);
        Step("a tap on a locked pool", () => Tap(Screen.m_cSummonTagBtn));
        Until("the summon is free", () => Screen.curSummonType == SummonPools.High && Screen.m_oneBtn.m_state.SelectedPage == "free"
            && !Screen.m_freeTimeRoot.visible);
        Step("summon", () =>
        {
            // While the scene waited, only the game's clock ran on.
            Server.Advance(TimeSpan.FromSeconds(SecondsLeft));
            Tap(Screen.m_oneBtn);
        });
        Until("an epic hero", () => Shows("hero") && !Result.m_herald.visible);
    }
}

/// <summary>Summons of ten heroes: skipping the animation, summoning again, and missing tickets.</summary>
public sealed class SummonTenScene : SummonScene
{
    private int heroesBefore;

    protected override void Steps()
    {
        Step("a player with twenty tickets", () =>
        {
            Player.Stage(40).Item(HighTicket, 20).Item(E_ITEM_EASY.gem, 99_999);
            heroesBefore = HeroCount;
            Enter(E_SYSTEM_TYPE.Summon);
        });
        Step("ten heroes, with a double tap", () =>
        {
            Tap(Screen.m_tenBtn);
            Finger.Tap(new System.Numerics.Vector2(Screen.m_tenBtn.CanvasBox.MidX, Screen.m_tenBtn.CanvasBox.MidY));
        });
        Step("skip", Skip);
        Step("ten more", () =>
        {
            Tap(Result.m_againBtn);
            Skip();
        });
        Until("twenty heroes for twenty tickets", () => HeroCount == heroesBefore + 20 && Net.getItemCount(HighTicket) == 0);
        Step("another summon without tickets", () => Tap(Result.m_againBtn));
        Until("the shop offers the missing tickets", static () => UiKit.UiPath.FindOrNull("ShopBuyUI") != null);
        Step("the shop can't sell ten more today", () =>
        {
            Tap("ShopBuyUI.m_cancel");
            Player.Await(static () => NetworkShop.inst.OnBuy((int)ShopType.department, ShopRules.SummonTicket, 7));
            Player.Item(HighTicket, 0);
            UIMgr.Ins.CloseView<RewardUI>();
            Wait(600);
            Tap(Result.m_againBtn);
        });
    }
}

/// <summary>
/// Every card of a summon of ten. The player closes one after the other. Common heroes whom he already has are shown quickly.
/// </summary>
public sealed class SummonCardsScene : SummonScene
{
    protected override void Steps()
    {
        Step("the normal pool", () =>
        {
            Player.Item(SummonStock.Row(SummonPools.Normal).item, 11);
            Enter(E_SYSTEM_TYPE.Summon);
            Tap(Screen.m_nSummonTagBtn);
        });
        Step("the first card", () =>
        {
            Tap(Screen.m_tenBtn);
            WaitFor(() => Shows("hero"));
        });
        for (int i = 2; i <= 10; i++)
            Step($"card {i}", () =>
            {
                Tap(Result.m_block);
                Wait(50);
                WaitFor(() => Shows("hero"));
            });
        Step("the list of results", () =>
        {
            Tap(Result.m_block);
            Wait(1500);
        });
        Step("back on the summon screen", () => Tap(Result.m_okBtn));
        Until("the normal pool is still selected, in front of the portal", () =>
            Screen.curSummonType == SummonPools.Normal && Engine.Camera.Main == StartMgr.inst.mainCamera);
    }
}

/// <summary>The pool for friendship coins and those of the four camps, and a summon without room for the new heroes.</summary>
public sealed class SummonPoolsScene : SummonScene
{
    protected override void Steps()
    {
        Step("the pool for friendship coins", () =>
        {
            Player.Stage(40).Item(CampTicket, 12).Item(E_ITEM_EASY.friendPoint, 0).Item(E_ITEM_EASY.gem, 500);
            Enter(E_SYSTEM_TYPE.Summon);
            Tap(Screen.m_fSummonTagBtn);
        });
        Step("a summon without coins", () => Tap(Screen.m_oneBtn));
        Step("the pools of the camps", () =>
        {
            UIMgr.Ins.CloseView<itemFromWindow>();
            Tap(Screen.m_cSummonTagBtn);
        });
        Until("the pool of camp 3 is selected first", () => Screen.curSummonType == SummonPools.OfCamp(3));
        for (int i = 1; i <= 4; i++)
        {
            int camp = i;
            Step($"a hero of camp {camp}", () =>
            {
                TapAndWait($"SummonUI.m_camp{camp}");
                Tap(Screen.m_oneBtn);
                Skip();
                var drawn = UsefulStuff.toRoleCfg(Net.m_HttpResultItems![0].itemTypeId);
                if ((int)drawn.Camp != camp) throw new InvalidOperationException($"{drawn.name} is not of camp {camp}.");
                Tap(Result.m_okBtn);
            });
        }
        Step("no room for another hero", () =>
        {
            // A new player has room for 100 heroes. The purchase below adds room for five.
            AddHeroesUpTo(100);
            Tap(Screen.m_oneBtn);
        });
        Step("the price of more room", () => Tap("ttWindow.m_confirmBtn"));
        Step("with more room, the summon succeeds", () =>
        {
            TapAndWait("bbWindow.m_confirmBtn");
            Tap(Screen.m_oneBtn);
            Skip();
        });
        Step("the player prefers to dismiss heroes", () =>
        {
            AddHeroesUpTo(105);
            TapAndWait("SummonResult.m_againBtn");
            Tap("ttWindow.m_cancelBtn");
        });
        Until("the hero hall opens in place of the summon screens", static () =>
            IsOpen<HeroMgrUI>() && !IsOpen<SummonUI>() && !IsOpen<SummonResult>());
    }

    private void AddHeroesUpTo(int count) => Player.Change(account =>
    {
        const int skyScout = 10001;
        while (account.Heroes.Count < count) account.AddHero(skyScout);
    });
}
