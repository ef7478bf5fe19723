using System.Numerics;
using Main;
using Toybox.Client;
using Toybox.Config;
using Toybox.Engine;
using Toybox.UiKit;

namespace Toybox.Tests;

/// <summary>The player's name, settings and gift codes.</summary>
public sealed class ProfileTests : PlayerTest
{
    private static NetworkMgr Net => NetworkMgr.inst;

    [Fact]
    public void The_first_change_of_name_is_free_and_a_name_that_is_taken_costs_nothing()
    {
        using var other = Server.Login("另一位旅人甲");
        other.Call("user.UpdateDisplayName", new { newName = "先来的" });
        Player.Item(E_ITEM_EASY.gem, 150);
        const string free = "ccWindow", withPrice = "bbWindow";
        (string Name, string Question, string NameAfter, long GemsAfter)[] attempts =
            [("小满", free, "小满", 150), ("先来的", withPrice, "小满", 150), ("大满", withPrice, "大满", 50)];
        foreach (var (name, question, nameAfter, gemsAfter) in attempts)
        {
            var dialog = Open<RenameUI>();
            Finger.Type(dialog.m_inputText, name);
            Tap(dialog.m_okBtn);
            Tap(question + ".m_confirmBtn");
            Assert.Equal(nameAfter, Net.NickName);
            Assert.Equal(gemsAfter, Net.getItemCount(E_ITEM_EASY.gem));
        }
    }

    [Fact]
    public void Creating_an_entry_from_the_players_own_record_keeps_his_level()
    {
        UserInfo.Create(Net.GetUserInfo());
        Assert.Equal(1, Net.UserLv);
    }

    [Fact]
    public void Opening_the_settings_changes_nothing_and_changes_are_kept_for_the_next_start()
    {
        var program = GameContext.Current.Get<ProgramControl>();
        GameSettings.Current.Load();
        var settings = Open<SetUI>();
        Assert.True(settings.m_frame.selected);
        Assert.Equal(60, program.FrameRate);
        Assert.False(Preferences.HasKey("gameHighFrame"));

        // Switches the high frame rate off.
        Tap(settings.m_frame);
        // To the left end: silence.
        Finger.Drag(settings.m_music, new Vector2(-300, 0));
        Tap(settings.m_copyID);
        Assert.Equal(30, program.FrameRate);
        Assert.Equal(Net.GetUserId(), UiStage.Current.Clipboard.Text);

        program.FrameRate = 60;
        var restarted = new GameSettings();
        restarted.Load();
        Assert.Equal(30, program.FrameRate);
        Assert.Equal(0f, restarted.MusicValue);
        // Only the music was changed. This is the default.
        Assert.Equal(.5f, restarted.SoundValue);
    }

    [Fact]
    public void Both_ways_to_close_the_gift_code_dialog_lead_back_to_the_settings()
    {
        foreach (bool byButton in new[] { true, false })
        {
            Open<SetUI>();
            Tap("SetUI.m_cdkey");
            Wait(500);
            if (byButton) Tap("SetCdkeyUI.m_dialog.m_closeButton");
            // On the backdrop, above the dialog.
            else Finger.Tap(new Vector2(360, 60));
            Wait(500);
            Assert.False(UIMgr.Ins.isOpen<SetCdkeyUI>());
            Assert.True(UIMgr.Ins.isOpen<SetUI>());
        }
    }

    private T Open<T>() where T : UiComponent
    {
        var dialog = UIMgr.Ins.openDialog<T>();
        Wait(500);
        return dialog;
    }
}
