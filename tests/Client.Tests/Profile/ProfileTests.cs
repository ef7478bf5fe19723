using System.Numerics;
using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Tests;

public sealed class ProfileTests : PlayerTest
{
    private static NetworkMgr Net => NetworkMgr.inst;

    [Fact]
    public void The_first_name_is_free_the_next_costs_what_it_says_and_a_taken_one_nothing()
    {
        using var other = Server.Login("另一位旅人甲");
        other.Call("user.UpdateDisplayName", new { newName = "先来的" });
        Player.Item(E_ITEM_EASY.gem, 150);
        (string Name, string Question, string Then, long Gems)[] tries =
            [("小满", "ccWindow", "小满", 150), ("先来的", "bbWindow", "小满", 150), ("大满", "bbWindow", "大满", 50)];
        foreach (var (name, question, then, gems) in tries)
        {
            var dialog = Open<RenameUI>();
            Finger.Type(dialog.m_inputText, name);
            Tap(dialog.m_okBtn);
            Tap(question + ".m_confirmBtn");
            Assert.Equal((then, gems), (Net.NickName, Net.getItemCount(E_ITEM_EASY.gem)));
        }
    }

    [Fact]
    public void Making_a_user_record_of_the_own_one_keeps_its_level()
    {
        UserInfo.Create(Net.GetUserInfo());
        Assert.Equal(1, Net.UserLv);
    }

    [Fact]
    public void Opening_the_settings_changes_nothing_and_a_choice_holds_from_the_next_start()
    {
        var program = GameContext.Current.Get<ProgramControl>();
        GameSettings.Current.Load();
        var settings = Open<SetUI>();
        Assert.Equal((true, 60, false), (settings.m_frame.selected, program.FrameRate, Preferences.HasKey("gameHighFrame")));

        Tap(settings.m_frame);
        Finger.Drag(settings.m_music, new Vector2(-300, 0));
        Tap(settings.m_copyID);
        Assert.Equal((30, Net.GetUserId()), (program.FrameRate, UiStage.Current.Clipboard.Text));

        program.FrameRate = 60;
        var restarted = new GameSettings();
        restarted.Load();
        Assert.Equal((30, 0f, .5f), (program.FrameRate, restarted.MusicValue, restarted.SoundValue));
    }

    [Fact]
    public void The_settings_come_back_however_the_gift_code_is_left()
    {
        foreach (bool byCross in new[] { true, false })
        {
            Open<SetUI>();
            Tap("SetUI.m_cdkey");
            Wait(500);
            if (byCross) Tap("SetCdkeyUI.m_dialog.m_closeButton");
            else Finger.Tap(new Vector2(360, 60));
            Wait(500);
            Assert.Equal((false, true), (UIMgr.Ins.isOpen<SetCdkeyUI>(), UIMgr.Ins.isOpen<SetUI>()));
        }
    }

    private T Open<T>() where T : UiComponent
    {
        var dialog = UIMgr.Ins.openDialog<T>();
        Wait(500);
        return dialog;
    }
}
