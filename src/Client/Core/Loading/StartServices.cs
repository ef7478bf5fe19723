using System.Reflection;

namespace Toybox.Client;

/// <summary>The parts of the way from the program's start to the hub. Services of "Login" start when the player logs in.</summary>
public enum LoadingStep { BaseInfo, Resources, Login, GlobalInfo, UserInfo, Scene, TestBattle }

/// <summary>
/// Something that the loading pipeline starts. It is enough that the class exists: each one is found, and started in the step
/// that <see cref="StartsInAttribute"/> names.
/// </summary>
public interface IStartService
{
    Task Init();
}

/// <summary>When a service starts; without it, once the player is logged in. Those of a lower order are finished before.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class StartsInAttribute(LoadingStep step, int order = 0) : Attribute
{
    public LoadingStep Step => step;
    public int Order => order;
}

/// <summary>Everything that starts with the game, by step. What has started once is left alone when a step is tried again.</summary>
public sealed class StartServices
{
    private sealed class Service(LoadingStep step, int order, string name, Func<Task> start)
    {
        private Task? running;

        public LoadingStep Step => step;
        public int Order => order;
        public string Name => name;
        public bool IsDone => running is { IsCompletedSuccessfully: true };

        public Task Run() => running is { IsFaulted: false, IsCanceled: false } ? running : running = Named();

        private async Task Named()
        {
            try
            {
                await start();
            }
            catch (Exception e) when (e is not StartException)
            {
                throw new StartException(name, e);
            }
        }
    }

    private readonly List<Service> services = [];
    private bool areFound;

    public StartServices() { }

    /// <param name="findsAll">False knows only the services that are added.</param>
    public StartServices(bool findsAll) => areFound = !findsAll;

    private void FindAll()
    {
        if (areFound) return;
        areFound = true;
        foreach (var type in typeof(StartServices).Assembly.GetTypes())
        {
            if (type.IsAbstract || !typeof(IStartService).IsAssignableFrom(type)) continue;
            var when = type.GetCustomAttribute<StartsInAttribute>();
            Add(when?.Step ?? LoadingStep.UserInfo, type.Name, () => Instance(type).Init(), when?.Order ?? 0);
        }
    }

    public static StartServices Current => GameContext.Current.Get<StartServices>();

    /// <summary>Adds what has no class of its own. Services of one order start together, in the order in which they were added.</summary>
    public void Add(LoadingStep step, string name, Func<Task> start, int order = 0) => services.Add(new(step, order, name, start));

    /// <summary>Starts all services of a step, and tells how many of them are there (0 to 1).</summary>
    public async Task Run(LoadingStep step, Action<float>? progress = null)
    {
        FindAll();
        var all = services.FindAll(service => service.Step == step);
        foreach (var together in all.GroupBy(service => service.Order).OrderBy(group => group.Key))
            await GameTask.WhenAll(together.Select(Watched));

        async Task Watched(Service service)
        {
            await service.Run();
            progress?.Invoke(all.Count(static one => one.IsDone) / (float)all.Count);
        }
    }

    // The service that others find under its own name in the game's context.
    private static IStartService Instance(Type type) =>
        (IStartService)typeof(GameContext).GetMethod(nameof(GameContext.Get))!.MakeGenericMethod(type)
            .Invoke(GameContext.Current, BindingFlags.DoNotWrapExceptions, null, null, null)!;
}

/// <summary>A service that could not start.</summary>
public sealed class StartException(string service, Exception reason) : Exception(reason.Message, reason)
{
    /// <summary>What the player reads. The server's own words need no name before them.</summary>
    public static string Sentence(Exception failure) =>
        failure is StartException { InnerException: not ServerError } start ? $"{start.Service}：{start.Message}" : failure.Message;

    public string Service => service;
}
