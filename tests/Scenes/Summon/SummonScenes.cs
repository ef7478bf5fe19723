using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Server;

namespace Toybox.Tests;

public abstract class SummonScene : HouseScene<SummonUI>
{
    protected const int HighTicket = 204, CampTicket = 206;

    protected static SummonResult Result => UIMgr.Ins.getView<SummonResult>()!;
    protected static int Heroes => Net.m_httpRoleInfo!.Count;

    protected static bool Shows(string page) => IsOpen<SummonResult>() && Result.m_state.SelectedPage == page;

    protected void Skip()
    {
        WaitFor(() => Screen.m_skipBtn.visible);
        Tap(Screen.m_skipBtn);
        Wait(2500);
    }
}

/// <summary>The animation of a free draw that gives a hero with five stars, with a picture every 0.6 seconds.</summary>
public sealed class SummonFiveStarsScene : SummonScene
{
    private readonly HashSet<string> heard = [];

    protected override void Steps()
    {
        Step("the draw is free", () =>
        {
            Player.Change(static account => account.Part<SummonState>().pools[SummonPools.High] = new() { begun = true, withoutLuck = 99 });
            Enter(E_SYSTEM_TYPE.Summon);
        });
        Step("summon", () => Tap(Screen.m_oneBtn));
        for (int i = 2; i <= 12; i++) Step($"{i * .6:0.0} s", Listen);
        Until("his card", () => Shows("hero") && Result.m_herald.visible);
        Until("all was heard", () => heard.IsSupersetOf(["summon_charge", "summon_flash", "jingle_rare"])
            && heard.Any(static sound => sound.StartsWith("joy_")));
        Step("the list", () => Tap(Result.m_block));
        Step("back", () => Tap(Result.m_okBtn));
        Until("the countdown runs", () => Screen.m_oneBtn.m_state.SelectedPage == "ticket" && Screen.m_freeTimeText.text.StartsWith("47:59:"));
    }

    private void Listen() =>
        heard.UnionWith(SoundManager.inst.mSoundServer.mPlayer!.Components.OfType<Engine.SoundPlayer>()
            .Select(static player => player.Clip?.Name ?? ""));
}

/// <summary>The countdown ends while the screen is open, and a draw in that moment must be free.</summary>
public sealed class SummonCountdownScene : SummonScene
{
    protected override void Steps()
    {
        Step("a few seconds are left", () =>
        {
            long lastFree = Server.World.Clock.Now - (SummonStock.Row(SummonPools.High).freecd - 8) * 1000L;
            Player.Item(HighTicket, 0).Change(account => account.Part<SummonState>().pools[SummonPools.High] = new() { lastFree = lastFree });
            Enter(E_SYSTEM_TYPE.Summon);
        });
        Until("not yet", () => Screen.m_freeTimeRoot.visible && !Screen.m_oneBtn.m_red.visible);
        Step("a locked pool", () => Tap(Screen.m_cSummonTagBtn));
        Until("free again", () => Screen.curSummonType == SummonPools.High && Screen.m_oneBtn.m_state.SelectedPage == "free"
            && !Screen.m_freeTimeRoot.visible);
        Step("summon", () =>
        {
            Server.Advance(TimeSpan.FromSeconds(8));
            Tap(Screen.m_oneBtn);
        });
        Until("an epic hero", () => Shows("hero") && !Result.m_herald.visible);
    }
}

public sealed class SummonTenScene : SummonScene
{
    private int before;

    protected override void Steps()
    {
        Step("twenty tickets", () =>
        {
            Player.Stage(40).Item(HighTicket, 20).Item(E_ITEM_EASY.gem, 99_999);
            before = Heroes;
            Enter(E_SYSTEM_TYPE.Summon);
        });
        Step("ten, with a double tap", () =>
        {
            Tap(Screen.m_tenBtn);
            Finger.Tap(new System.Numerics.Vector2(Screen.m_tenBtn.CanvasBox.MidX, Screen.m_tenBtn.CanvasBox.MidY));
        });
        Step("skip", Skip);
        Step("again", () =>
        {
            Tap(Result.m_againBtn);
            Skip();
        });
        Until("twenty heroes for twenty tickets", () => Heroes == before + 20 && Net.getItemCount(HighTicket) == 0);
        Step("too few tickets", () => Tap(Result.m_againBtn));
        Until("the shop offers them", static () => UiKit.UiPath.FindOrNull("ShopBuyUI") != null);
        Step("but has fewer left today", () =>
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

/// <summary>Every card of a draw, closed one by one. Common heroes that the player already has appear all at once.</summary>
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
        Step("ten", () =>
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
        Step("the list", () =>
        {
            Tap(Result.m_block);
            Wait(1500);
        });
        Step("back", () => Tap(Result.m_okBtn));
        Until("before the portal", () => Screen.curSummonType == SummonPools.Normal && Engine.Camera.Main == StartMgr.inst.mainCamera);
    }
}

public sealed class SummonPoolsScene : SummonScene
{
    protected override void Steps()
    {
        Step("friends", () =>
        {
            Player.Stage(40).Item(CampTicket, 12).Item(E_ITEM_EASY.friendPoint, 0).Item(E_ITEM_EASY.gem, 500);
            Enter(E_SYSTEM_TYPE.Summon);
            Tap(Screen.m_fSummonTagBtn);
        });
        Step("no coins", () => Tap(Screen.m_oneBtn));
        Step("camps", () =>
        {
            UIMgr.Ins.CloseView<itemFromWindow>();
            Tap(Screen.m_cSummonTagBtn);
        });
        Until("begin with the mortals", () => Screen.curSummonType == 6);
        for (int i = 1; i <= 4; i++)
        {
            int camp = i;
            Step($"one of camp {camp}", () =>
            {
                TapAndWait($"SummonUI.m_camp{camp}");
                Tap(Screen.m_oneBtn);
                Skip();
                var drawn = UsefulStuff.toRoleCfg(Net.m_HttpResultItems![0].itemTypeId);
                if ((int)drawn.Camp != camp) throw new InvalidOperationException($"{drawn.name} is not of camp {camp}.");
                Tap(Result.m_okBtn);
            });
        }
        Step("a full house", () =>
        {
            Player.Change(static account =>
            {
                while (account.Heroes.Count < 100) account.AddHero(10001);
            });
            Tap(Screen.m_oneBtn);
        });
        Step("buy room", () => Tap("ttWindow.m_confirmBtn"));
        Step("the draw goes through", () =>
        {
            TapAndWait("bbWindow.m_confirmBtn");
            Tap(Screen.m_oneBtn);
            Skip();
        });
        Step("or dismiss", () =>
        {
            Player.Change(static account =>
            {
                while (account.Heroes.Count < 105) account.AddHero(10001);
            });
            TapAndWait("SummonResult.m_againBtn");
            Tap("ttWindow.m_cancelBtn");
        });
        Until("in the hero hall", static () => IsOpen<HeroMgrUI>() && !IsOpen<SummonUI>() && !IsOpen<SummonResult>());
    }
}
