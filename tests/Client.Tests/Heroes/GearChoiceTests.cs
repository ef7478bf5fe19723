using Main;
using Toybox.Client;
using Toybox.Config;

namespace Toybox.Tests;

/// <summary>
/// The choice of the best gear for a hero. The player has a set that is exclusive to her (pieces "own1" to "own4"), and pieces with more stars
/// that are exclusive to another hero ("other1" to "other4").
/// </summary>
public sealed class GearChoiceTests : PlayerTest
{
    private const int ChangE = 10401, MonkeyKing = 20602, Slots = 4;

    /// <summary>The row of the weapon of the highest grade. The other three kinds of gear follow it.</summary>
    private const int BestWeapon = 21;

    private readonly string hero;

    public GearChoiceTests()
    {
        hero = Player.Stage(50).Hero(ChangE, level: 100);
        Player.Change(account =>
        {
            for (int slot = 1; slot <= Slots; slot++)
            {
                Add(account, $"own{slot}", slot, star: 5, exclusive: ChangE);
                Add(account, $"other{slot}", slot, star: 6, exclusive: MonkeyKing);
            }
        });
    }

    private static NetworkMgr Net => NetworkMgr.inst;
    private static string[] ExclusiveSet => [.. Enumerable.Range(1, Slots).Select(static slot => $"own{slot}")];

    private HttpRoleInfo Hero => Net.getRoleInfo(hero)!;

    [Fact]
    public void The_exclusive_set_is_chosen_although_each_other_piece_is_stronger_by_itself()
    {
        Assert.True(Power("other1") > Power("own1"));
        var picker = UIMgr.Ins.OpenView<SelectEquipUI>(view => view.onOpened(position: 1, new(Hero)));
        Assert.Equal("own1", picker.m_equipData[0].id);
        Assert.True(Player.Await(() => Net.okUseEquip(hero)));
        Assert.Equal(ExclusiveSet, Hero.equipment);
        // No red dot proposes to replace a piece of the set.
        Assert.DoesNotContain(ExclusiveSet, UsefulStuff.checkEquipReplace);
    }

    [Fact]
    public void Putting_on_the_best_gear_never_makes_the_hero_weaker()
    {
        foreach (string piece in ExclusiveSet) Assert.True(Player.Await(() => Net.useEquip(Net.m_httpEquipInfoDic![piece], hero)));
        // With enough stars, a single weapon becomes better than the whole set.
        for (int star = 7; star <= 15; star++)
        {
            Player.Change(account => Add(account, $"new{star}", slot: 1, star, exclusive: MonkeyKing));
            double before = new RoleInfo(Hero).roleCE;
            bool hasRedDot = UsefulStuff.checkEquipReplace(Hero.equipment[0]);
            Assert.True(Player.Await(() => Net.okUseEquip(hero)));
            double after = new RoleInfo(Hero).roleCE;
            Assert.True(after >= before, $"{before} became {after} with a piece of {star} stars.");
            Assert.Equal(hasRedDot, after > before);
        }
    }

    /// <summary>The combat power of a piece by itself.</summary>
    private static double Power(string uid) => new EquipInfo(Net.m_httpEquipInfoDic![uid]).calCE();

    private static void Add(Server.Player account, string uid, int slot, int star, int exclusive) => account.Gear.Add(uid,
        new() { id = uid, equipmentId = BestWeapon + slot - 1, position = slot, count = 1, star = star, advance = 2, exclusive = exclusive });
}
