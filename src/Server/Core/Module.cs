namespace Toybox.Server;

/// <summary>
/// The server's rules for one feature: its calls, and what it does for new accounts, days and weeks. The server finds and creates all
/// modules by itself when it starts.
/// </summary>
public abstract class Module
{
    /// <summary>Set by <see cref="CreateAll"/>, right after the constructor.</summary>
    public World World { get; private set; } = null!;

    protected CfgMgr Tables => World.Tables;

    /// <summary>The rows of a table for which <see cref="Tables"/> has no member.</summary>
    protected List<T> RowsOf<T>() => Tables.Tables.Rows<T>();

    /// <summary>Creates one module of each class, in their <see cref="Order"/>.</summary>
    internal static List<Module> CreateAll(World world)
    {
        var moduleTypes = typeof(Module).Assembly.GetTypes().Where(type => type.IsSubclassOf(typeof(Module)) && !type.IsAbstract);
        var modules = moduleTypes.Select(type => (Module)Activator.CreateInstance(type)!).OrderBy(module => module.Order).ToList();
        foreach (var module in modules) module.World = world;
        return modules;
    }

    /// <summary>Modules with a lower number run first in the methods below.</summary>
    public virtual int Order => 0;

    /// <summary>Gives a new account its starting state.</summary>
    public virtual void NewAccount(Player player) { }

    /// <summary>
    /// Runs when a new day begins for this player: immediately if he is online, otherwise before his first call of that day. For a new
    /// account it runs after <see cref="NewAccount"/>.
    /// </summary>
    public virtual void NewDay(Player player) { }

    /// <summary>Runs when a new week begins for this player, before the <see cref="NewDay"/> of the same day.</summary>
    public virtual void NewWeek(Player player) { }

    /// <summary>Runs once, when the server has started and its accounts can be reached.</summary>
    public virtual Task Started() => Task.CompletedTask;

    /// <summary>Runs about once a second.</summary>
    public virtual void Tick() { }

    /// <summary>Runs as often as <see cref="Tick"/>, for work that stores something: the next module and the next tick wait for it.</summary>
    public virtual Task Advance() => Task.CompletedTask;
}
