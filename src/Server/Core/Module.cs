namespace Toybox.Server;

/// <summary>
/// One file of the server's rules: the calls of one feature, and what it does at the great moments of an account.
/// Every class of this kind is found and made by itself when the server starts.
/// </summary>
public abstract class Module
{
    public World World { get; internal set; } = null!;

    protected CfgMgr Tables => World.Tables;

    internal static List<Module> AllOf(World world)
    {
        var kinds = typeof(Module).Assembly.GetTypes().Where(type => type.IsSubclassOf(typeof(Module)) && !type.IsAbstract);
        var modules = kinds.Select(type => (Module)Activator.CreateInstance(type)!).OrderBy(module => module.Order).ToList();
        foreach (var module in modules) module.World = world;
        return modules;
    }

    /// <summary>Modules with a lower number come first at the moments below.</summary>
    public virtual int Order => 0;

    /// <summary>Gives a new account its first things.</summary>
    public virtual void NewAccount(Player player) { }

    /// <summary>A new day or week has begun for this player: before the first call of it, at once when online, and for a new
    /// account after <see cref="NewAccount"/>.</summary>
    public virtual void NewDay(Player player) { }

    /// <summary>Comes before the <see cref="NewDay"/> of the same day.</summary>
    public virtual void NewWeek(Player player) { }

    /// <summary>Once, when the server has started and its accounts can be reached.</summary>
    public virtual Task Started() => Task.CompletedTask;

    /// <summary>About once a second.</summary>
    public virtual void Tick() { }

    /// <summary>As often as <see cref="Tick"/>, for work that stores something: the next module and the next tick wait for it.</summary>
    public virtual Task Advance() => Task.CompletedTask;
}
