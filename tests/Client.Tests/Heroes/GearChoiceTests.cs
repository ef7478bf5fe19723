using Main;
using Toybox.Client;
using Toybox.Config;

namespace Toybox.Tests;

/// <summary>The hero has his own set, while there are pieces that would be better for any other hero.</summary>
public sealed class GearChoiceTests : PlayerTest
{
    private const int ChangE = 10401, Stranger = 20602, FirstOfBestGrade = 21, Slots = 4;

    private readonly string hero;

    public GearChoiceTests()
    {
        hero = Player.Stage(50).Hero(ChangE, level: 100);
        Player.Change(account =>
        {
            for (int slot = 1; slot <= Slots; slot++)
            {
                Add(account, $"own{slot}", slot, star: 5, ChangE);
                Add(account, $"lent{slot}", slot, star: 6, Stranger);
            }
        });
    }

    private static NetworkMgr Net => NetworkMgr.inst;
    private static string[] Own => [.. Enumerable.Range(1, Slots).Select(static slot => $"own{slot}")];

    private HttpRoleInfo Hero => Net.getRoleInfo(hero)!;

    [Fact]
    public void His_own_set_comes_first_and_is_left_for_nothing_better_alone()
    {
        Assert.True(Worth("lent1") > Worth("own1"));
        var picker = UIMgr.Ins.OpenView<SelectEquipUI>(view => view.onOpened(1, new(Hero)));
        Assert.Equal("own1", picker.m_equipData[0].id);
        Assert.True(Player.Await(() => Net.okUseEquip(hero)));
        Assert.Equal(Own, Hero.equipment);
        Assert.DoesNotContain(Own, UsefulStuff.checkEquipReplace);
    }

    [Fact]
    public void No_change_by_one_tap_makes_him_weaker()
    {
        foreach (string piece in Own) Assert.True(Player.Await(() => Net.useEquip(Net.m_httpEquipInfoDic![piece], hero)));
        for (int star = 7; star <= 15; star++)
        {
            Player.Change(account => Add(account, $"new{star}", 1, star, Stranger));
            double before = new RoleInfo(Hero).roleCE;
            bool isPromised = UsefulStuff.checkEquipReplace(Hero.equipment[0]);
            Assert.True(Player.Await(() => Net.okUseEquip(hero)));
            double after = new RoleInfo(Hero).roleCE;
            Assert.True(after >= before, $"{before} became {after} with a piece of {star} stars.");
            Assert.Equal(isPromised, after > before);
        }
    }

    private static double Worth(string uid) => new EquipInfo(Net.m_httpEquipInfoDic![uid]).calCE();

    private static void Add(Server.Player account, string uid, int slot, int star, int exclusive) => account.Gear.Add(uid,
        new() { id = uid, equipmentId = FirstOfBestGrade + slot - 1, position = slot, count = 1, star = star, advance = 2, exclusive = exclusive });
}
