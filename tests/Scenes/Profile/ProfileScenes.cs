using Main;
using Toybox.Client;
using Toybox.Config;

namespace Toybox.Tests;

public sealed class ProfileScene : PlayerScene<BlogUI>
{
    protected override void Steps()
    {
        Step("the own card, with a long name", () =>
        {
            Player.Stage(40).Team(60).Await(static () => NetworkMgr.inst.updateDisplayName("一二三四五六七八九十百千", false));
            BlogUI.OpenOwn(E_SYSTEM_TYPE.Blog);
            Wait(500);
        });
        Open("avatars", "BlogUI.m_setHeadBtn");
        Step("back", () => Tap("HeadIconUI.m_closeBtn"));
        Open("another name", "BlogUI.m_renameBtn");
        Step("back", () => Tap("RenameUI.m_cancelBtn"));
        Open("settings", "BlogUI.m_settingBtn");
        Open("a gift code", "SetUI.m_cdkey");
        Step("somebody else's card", () =>
        {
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
