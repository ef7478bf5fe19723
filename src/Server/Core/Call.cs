using System.Reflection;
using System.Text.Json;
using System.Text.Json.Serialization.Metadata;

namespace Toybox.Server;

/// <summary>Marks a method of a <see cref="Module"/> that answers a call: <c>T Name(Player player[, TRequest request])</c>.</summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class CallAttribute(string id) : Attribute
{
    public string Id => id;

    /// <summary>Only accounts with the developer right may use it.</summary>
    public bool Developer { get; set; }

    /// <summary>The call is refused while this feature is locked.</summary>
    public E_SYSTEM_TYPE Feature { get; set; }
}

/// <summary>A call as it is answered: reads the request, runs the method, and knows how its result is written.</summary>
internal sealed class Call
{
    /// <summary>Requests come from outside, so required texts must not be null and nesting is limited.</summary>
    private static readonly JsonSerializerOptions RequestOptions = new(Json.Options)
    {
        RespectNullableAnnotations = true,
        RespectRequiredConstructorParameters = true,
        MaxDepth = 32,
    };

    private readonly Func<Player, object?, object?> run;
    private readonly JsonTypeInfo? request;

    private Call(string id, bool developer, Func<Player, object?, object?> run, Type? request, Type result)
    {
        Id = id;
        Developer = developer;
        this.run = run;
        this.request = request == null ? null : RequestOptions.GetTypeInfo(request);
        Result = result == typeof(void) ? null : Json.RequestOptions.GetTypeInfo(result);
    }

    public string Id { get; }
    public bool Developer { get; }
    public E_SYSTEM_TYPE Feature { get; private init; }
    public JsonTypeInfo? Result { get; }

    public object? Run(Player player, ReadOnlySpan<byte> payload)
    {
        if (Feature != E_SYSTEM_TYPE.None) player.RequireOpen(Feature);
        if (request == null) return run(player, null);
        object body = JsonSerializer.Deserialize(payload, request) ?? throw new JsonException("The request is null.");
        return run(player, body);
    }

    public static T Read<T>(ReadOnlySpan<byte> payload) where T : class =>
        JsonSerializer.Deserialize<T>(payload, RequestOptions) ?? throw new JsonException("The request is null.");

    /// <summary>The calls of all modules by id.</summary>
    public static Dictionary<string, Call> Of(IEnumerable<Module> modules)
    {
        var calls = new Dictionary<string, Call>();
        foreach (var module in modules)
            foreach (var method in module.GetType().GetMethods(BindingFlags.Instance | BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic))
                if (method.GetCustomAttribute<CallAttribute>() is { } mark)
                    calls.Add(mark.Id, Make(module, method, mark));
        return calls;
    }

    private static Call Make(Module module, MethodInfo method, CallAttribute mark)
    {
        var parameters = method.GetParameters();
        if (method.IsStatic || parameters.Length is 0 or > 2 || parameters[0].ParameterType != typeof(Player))
            throw new InvalidOperationException($"{module.GetType().Name}.{method.Name} must take a Player and at most a request, and not be static.");
        var request = parameters.Length == 2 ? parameters[1].ParameterType : null;
        var types = new List<Type>();
        if (request != null) types.Add(request);
        bool answers = method.ReturnType != typeof(void);
        if (answers) types.Add(method.ReturnType);
        string adapter = (answers ? "Answer" : "Do") + (request == null ? "" : "With");
        var bind = typeof(Call).GetMethod(adapter, BindingFlags.Static | BindingFlags.NonPublic)!;
        if (types.Count > 0) bind = bind.MakeGenericMethod([.. types]);
        var run = (Func<Player, object?, object?>)bind.Invoke(null, [module, method])!;
        return new(mark.Id, mark.Developer, run, request, method.ReturnType) { Feature = mark.Feature };
    }

    // Typed delegates, because invoking by reflection costs more than many of the calls.

    private static Func<Player, object?, object?> Do(Module module, MethodInfo method)
    {
        var call = method.CreateDelegate<Action<Player>>(module);
        return (player, _) =>
        {
            call(player);
            return null;
        };
    }

    private static Func<Player, object?, object?> DoWith<TRequest>(Module module, MethodInfo method)
    {
        var call = method.CreateDelegate<Action<Player, TRequest>>(module);
        return (player, request) =>
        {
            call(player, (TRequest)request!);
            return null;
        };
    }

    private static Func<Player, object?, object?> Answer<TResult>(Module module, MethodInfo method)
    {
        var call = method.CreateDelegate<Func<Player, TResult>>(module);
        return (player, _) => call(player);
    }

    private static Func<Player, object?, object?> AnswerWith<TRequest, TResult>(Module module, MethodInfo method)
    {
        var call = method.CreateDelegate<Func<Player, TRequest, TResult>>(module);
        return (player, request) => call(player, (TRequest)request!);
    }
}
