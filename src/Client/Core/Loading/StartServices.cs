using System.Reflection;

namespace Toybox.Client;

/// <summary>
/// The loading steps from the program's start to the hub, in their order: sound, assets and tables, login, data
/// of the server, data of the account, and the town. "TestBattle" replaces the steps after the tables in the test bench.
/// </summary>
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
        /// <summary>The latest start of the service; null before the first.</summary>
        private Task? latestStart;

        public LoadingStep Step => step;
        public int Order => order;
        public string Name => name;
        public bool IsDone => latestStart is { IsCompletedSuccessfully: true };

        /// <summary>Starts the service, unless it is running or done already.</summary>
        public Task Run()
        {
            bool hasFailed = latestStart is { IsFaulted: true } or { IsCanceled: true };
            if (latestStart == null || hasFailed) latestStart = Start();
            return latestStart;
        }

        private async Task Start()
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

    /// <summary>Whether the classes were searched for services, or must not be.</summary>
    private bool isSearchDone;

    public StartServices() { }

    /// <param name="findsAll">False uses only the services that are added, for tests.</param>
    public StartServices(bool findsAll) => isSearchDone = !findsAll;

    private void FindAll()
    {
        if (isSearchDone) return;
        isSearchDone = true;
        foreach (var type in typeof(StartServices).Assembly.GetTypes())
        {
            if (type.IsAbstract || !typeof(IStartService).IsAssignableFrom(type)) continue;
            var attribute = type.GetCustomAttribute<StartsInAttribute>();
            Add(attribute?.Step ?? LoadingStep.UserInfo, type.Name, () => InstanceOf(type).Init(), attribute?.Order ?? 0);
        }
    }

    public static StartServices Current => GameContext.Current.Get<StartServices>();

    /// <summary>
    /// Adds a service that has no class. Services with the same order run
    /// in parallel, and are started in the order in which they were added.
    /// </summary>
    public void Add(LoadingStep step, string name, Func<Task> start, int order = 0) => services.Add(new(step, order, name, start));

    /// <summary>Starts all services of a step, and reports which share of them is ready (0 to 1).</summary>
    public async Task Run(LoadingStep step, Action<float>? progress = null)
    {
        FindAll();
        var all = services.FindAll(service => service.Step == step);
        var groups = all.GroupBy(service => service.Order).OrderBy(group => group.Key);
        foreach (var group in groups) await GameTask.WhenAll(group.Select(RunAndReport));

        async Task RunAndReport(Service service)
        {
            await service.Run();
            progress?.Invoke(all.Count(static service => service.IsDone) / (float)all.Count);
        }
    }

    /// <summary>Calls GameContext.Current.Get&lt;type&gt;(), which returns the instance that the rest of the code uses.</summary>
    private static IStartService InstanceOf(Type type)
    {
        var get = typeof(GameContext).GetMethod(nameof(GameContext.Get))!.MakeGenericMethod(type);
        return (IStartService)get.Invoke(GameContext.Current, BindingFlags.DoNotWrapExceptions, binder: null, parameters: null, culture: null)!;
    }
}

/// <summary>A service that could not start.</summary>
public sealed class StartException(string service, Exception reason) : Exception(reason.Message, reason)
{
    /// <summary>The error text for the player. Messages of the server are shown without the service's name.</summary>
    public static string MessageOf(Exception failure) =>
        failure is StartException { InnerException: not ServerError } start ? $"{start.Service}：{start.Message}" : failure.Message;

    public string Service => service;
}
