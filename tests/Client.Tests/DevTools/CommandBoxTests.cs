using Main;
using Toybox.Client;
using Toybox.Config;

namespace Toybox.Tests;

public sealed class CommandBoxTests : PlayerTest
{
    private readonly StartUI hub;

    public CommandBoxTests() => hub = OpenHub();

    private static long Gems => NetworkMgr.inst.getItemCount(E_ITEM_EASY.gem);

    [Fact]
    public void Every_twentieth_tap_toggles_the_controls_and_the_hidden_hub_comes_back_without_them()
    {
        TapCombatValue(19);
        Assert.False(hub.m_gmTool.visible);
        TapCombatValue(1);
        Assert.True(hub.m_gmTool.visible);
        TapCombatValue(20);
        Assert.False(hub.m_gmTool.visible);

        TapCombatValue(20);
        Tap(hub.m_testBtn);
        Tap(hub.m_MessageBtn);
        Assert.False(UIMgr.Ins.isOpen<StartUI>());
        Tap("BareWorldUI.m_backBtn");
        Assert.True(UIMgr.Ins.isOpen<StartUI>());
        Assert.False(hub.m_gmTool.visible);
    }

    [Fact]
    public void Commands_are_read_by_their_first_keyword_and_broken_ones_send_nothing()
    {
        (string Command, long Gain)[] cases =
        [
            ("additem 2 500", 500), ("additem 2", 1), ("additems 2 +3 x", 3), ("additem 2 -4", -4),
            ("additem  2 3", 0), ("additem 2 x", 0), ("additem 2 4294967297", 0), ("AddItem 2", 0), ("addhero 2 additem", 0), (" ", 0),
            ("""rpcTest~wallet.updateplayeritem~{"2":7}~ignored""", 7), ("rpcTest~wallet.updateplayeritem", 0),
            // A call's id must not be able to change the address.
            ("""rpcTest~wallet.updateplayeritem#~{"2":7}""", 0), ("""rpcTest~x/../wallet.updateplayeritem~{"2":7}""", 0),
        ];
        TapCombatValue(20);
        foreach (var (command, gain) in cases)
        {
            long before = Gems;
            Run(command);
            Assert.Equal((command, gain), (command, Gems - before));
        }

        Run("""rpcTest~wallet.updateplayeritem~{"2":-9223372036854775808}""");
        ExpectText("数量不正确");
    }

    private void TapCombatValue(int times)
    {
        Wait(600);
        for (int i = 0; i < times; i++) Tap(hub.m_ceText, thenMs: 50);
    }

    private void Run(string command)
    {
        Finger.Type(hub.m_gmTool.m_gmKeyText, command);
        Tap(hub.m_gmTool.m_duangBtn);
    }
}
