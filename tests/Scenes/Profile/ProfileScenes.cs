/*
 * Walks through the player's own profile card and the dialogs behind its buttons, then shows the
 * card of a second account. The avatar and name dialogs are closed before the card is tapped
 * again, while the settings stay open because the gift code is reached from them.
 */
using Main;
using Toybox.Client;
using Toybox.Config;

namespace Toybox.Tests;

/// <summary>Profile cards, and the dialogs that the player's own card opens.</summary>
public sealed class ProfileScene : PlayerScene<BlogUI>
{
    protected override void Steps()
    {
        Step("the player's own card, with a long name", () =>
        {
            Player.Stage(40).Team(level: 60).Await(static () => NetworkMgr.inst.updateDisplayName("一二三四五六七八九十百千", showSuc: false));
            BlogUI.OpenOwn(E_SYSTEM_TYPE.Blog);
            Wait(500);
        });
        Open("avatars", "BlogUI.m_setHeadBtn");
        Step("back", () => Tap("HeadIconUI.m_closeBtn"));
        Open("a new name", "BlogUI.m_renameBtn");
        Step("back", () => Tap("RenameUI.m_cancelBtn"));
        Open("settings", "BlogUI.m_settingBtn");
        Open("a gift code", "SetUI.m_cdkey");
        Step("another player's card", () =>
        {
            // The settings are left open by the steps above, so the other card starts from a
            // cleared screen.
            UIMgr.Ins.CloseAllView();
            using var other = Server.Login("另一位旅人甲");
            BlogUI.Open(HttpUser.Create(other.Call<ServerAccount>("user.Account").user));
            Wait(500);
        });
    }

    private void Open(string name, string button) => Step(name, () =>
    {
        Tap(button);
        Wait(500);
    });
}
