using Main;
using Toybox.Client;
using Toybox.Config;

namespace Toybox.Tests;

/// <summary>The box in the hub into which developers type commands, such as "additem 2 500". Item 2 is diamonds.</summary>
public sealed class CommandBoxTests : PlayerTest
{
    private readonly StartUI hub;

    public CommandBoxTests() => hub = OpenHub();

    private static long Diamonds => NetworkMgr.inst.getItemCount(E_ITEM_EASY.gem);

    [Fact]
    public void Twenty_taps_on_the_combat_power_show_or_hide_the_developer_controls()
    {
        TapCombatPower(times: 19);
        Assert.False(hub.m_gmTool.visible);
        TapCombatPower(times: 1);
        Assert.True(hub.m_gmTool.visible);
        TapCombatPower(times: 20);
        Assert.False(hub.m_gmTool.visible);

        // One of the controls hides the hub. When it comes back, the controls are hidden.
        TapCombatPower(times: 20);
        Tap(hub.m_testBtn);
        Tap(hub.m_MessageBtn);
        Assert.False(UIMgr.Ins.isOpen<StartUI>());
        Tap("BareWorldUI.m_backBtn");
        Assert.True(UIMgr.Ins.isOpen<StartUI>());
        Assert.False(hub.m_gmTool.visible);
    }

    [Fact]
    public void Commands_change_the_number_of_diamonds_and_wrong_commands_change_nothing()
    {
        (string Command, long Gain)[] cases =
        [
            ("additem 2 500", 500), ("additem 2", 1), ("additem 2 -4", -4),
            // The name may have more letters, and words after the numbers don't count.
            ("additems 2 +3 x", 3),
            // Two spaces, not a number, too large a number, capital letters, no item but the text of another command, and no command.
            ("additem  2 3", 0), ("additem 2 x", 0), ("additem 2 4294967297", 0), ("AddItem 2", 0), ("addhero 2 additem", 0), (" ", 0),
            // Any call of the server, with its request.
            ("""rpcTest~wallet.updateplayeritem~{"2":7}~ignored""", 7), ("rpcTest~wallet.updateplayeritem", 0),
            // A call's id must not be able to change the address.
            ("""rpcTest~wallet.updateplayeritem#~{"2":7}""", 0), ("""rpcTest~x/../wallet.updateplayeritem~{"2":7}""", 0),
        ];
        TapCombatPower(times: 20);
        foreach (var (command, gain) in cases)
        {
            long before = Diamonds;
            Run(command);
            // With the command, so that a failure names it.
            Assert.Equal((command, gain), (command, Diamonds - before));
        }

        const string SmallestNumber = "-9223372036854775808";
        Run($$"""rpcTest~wallet.updateplayeritem~{"2":{{SmallestNumber}}}""");
        ExpectText("数量不正确");
    }

    private void TapCombatPower(int times)
    {
        // Lets the effects of the last tap end. The quick taps below don't wait for them.
        Wait(600);
        for (int i = 0; i < times; i++) Tap(hub.m_ceText, thenMs: 50);
    }

    private void Run(string command)
    {
        Finger.Type(hub.m_gmTool.m_gmKeyText, command);
        Tap(hub.m_gmTool.m_duangBtn);
    }
}
