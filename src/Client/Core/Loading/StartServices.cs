using System.Reflection;

namespace Toybox.Client;

/// <summary>The loading steps from the program's start to the hub. Services of "Login" start when the player logs in.</summary>
public enum LoadingStep { BaseInfo, Resources, Login, GlobalInfo, UserInfo, Scene, TestBattle }

/// <summary>
/// A service that the loading pipeline starts. No registration is needed: every class that
/// implements this is found, and started in the step that its <see cref="StartsInAttribute"/> names.
/// </summary>
public interface IStartService
{
    Task Init();
}

/// <summary>When a service starts; without this attribute, after the login. Services with a lower order finish first.</summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class StartsInAttribute(LoadingStep step, int order = 0) : Attribute
{
    public LoadingStep Step => step;
    public int Order => order;
}

/// <summary>All services that start with the game, by step. When a step is retried, services that have already started are skipped.</summary>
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

    /// <param name="findsAll">False uses only the services that are added.</param>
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

    /// <summary>Adds a service that has no class. Services with the same order run in parallel, started in the order in which they were added.</summary>
    public void Add(LoadingStep step, string name, Func<Task> start, int order = 0) => services.Add(new(step, order, name, start));

    /// <summary>Starts all services of a step, and reports which share of them is ready (0 to 1).</summary>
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

    // The shared instance that the rest of the code gets from the game's context.
    private static IStartService Instance(Type type) =>
        (IStartService)typeof(GameContext).GetMethod(nameof(GameContext.Get))!.MakeGenericMethod(type)
            .Invoke(GameContext.Current, BindingFlags.DoNotWrapExceptions, null, null, null)!;
}

/// <summary>A service that could not start.</summary>
public sealed class StartException(string service, Exception reason) : Exception(reason.Message, reason)
{
    /// <summary>The error text for the player. Messages of the server are shown without the service's name.</summary>
    public static string MessageOf(Exception failure) =>
        failure is StartException { InnerException: not ServerError } start ? $"{start.Service}：{start.Message}" : failure.Message;

    public string Service => service;
}
