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
    /// <summary>For reading requests. They come from outside, so required texts must not be null and nesting is limited.</summary>
    private static readonly JsonSerializerOptions StrictOptions = new(Json.Options)
    {
        RespectNullableAnnotations = true,
        RespectRequiredConstructorParameters = true,
        MaxDepth = 32,
    };

    /// <summary>Runs the module's method with the player and the request, and returns its result.</summary>
    private readonly Func<Player, object?, object?> run;

    /// <summary>Null when the call takes no request.</summary>
    private readonly JsonTypeInfo? requestType;

    private Call(CallAttribute mark, Func<Player, object?, object?> run, Type? request, Type result)
    {
        Id = mark.Id;
        Developer = mark.Developer;
        Feature = mark.Feature;
        this.run = run;
        requestType = request == null ? null : StrictOptions.GetTypeInfo(request);
        // These options suit results, too: they leave out members that are null.
        ResultType = result == typeof(void) ? null : Json.RequestOptions.GetTypeInfo(result);
    }

    public string Id { get; }

    /// <inheritdoc cref="CallAttribute.Developer"/>
    public bool Developer { get; }

    /// <inheritdoc cref="CallAttribute.Feature"/>
    public E_SYSTEM_TYPE Feature { get; }

    /// <summary>Null when the call returns nothing.</summary>
    public JsonTypeInfo? ResultType { get; }

    public object? Run(Player player, ReadOnlySpan<byte> payload)
    {
        if (Feature != E_SYSTEM_TYPE.None) player.RequireOpen(Feature);
        if (requestType == null) return run(player, null);
        object request = JsonSerializer.Deserialize(payload, requestType) ?? throw new JsonException("The request is null.");
        return run(player, request);
    }

    /// <summary>Reads a request that no module answers, such as the login.</summary>
    public static T ReadRequest<T>(ReadOnlySpan<byte> payload) where T : class =>
        JsonSerializer.Deserialize<T>(payload, StrictOptions) ?? throw new JsonException("The request is null.");

    /// <summary>The calls of all modules by id.</summary>
    public static Dictionary<string, Call> FindAll(IEnumerable<Module> modules)
    {
        // Calls can't be static, but a static method is found as well, so that Make reports the mistake.
        const BindingFlags AllMethods = BindingFlags.Instance | BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic;
        var calls = new Dictionary<string, Call>();
        foreach (var module in modules)
            foreach (var method in module.GetType().GetMethods(AllMethods))
                if (method.GetCustomAttribute<CallAttribute>() is { } mark)
                    calls.Add(mark.Id, Make(module, method, mark));
        return calls;
    }

    private static Call Make(Module module, MethodInfo method, CallAttribute mark)
    {
        var parameters = method.GetParameters();
        if (method.IsStatic || parameters.Length is 0 or > 2 || parameters[0].ParameterType != typeof(Player))
            throw new InvalidOperationException(
                $"{module.GetType().Name}.{method.Name} must take a Player and at most one request, and must not be static.");
        var request = parameters.Length == 2 ? parameters[1].ParameterType : null;
        var result = method.ReturnType;
        var (adapterName, typeArguments) = (request != null, result != typeof(void)) switch
        {
            (false, false) => (nameof(AdaptAction), (Type[])[]),
            (true, false) => (nameof(AdaptActionWithRequest), [request!]),
            (false, true) => (nameof(AdaptFunction), [result]),
            (true, true) => (nameof(AdaptFunctionWithRequest), [request!, result]),
        };
        var adapter = typeof(Call).GetMethod(adapterName, BindingFlags.Static | BindingFlags.NonPublic)!;
        if (typeArguments.Length > 0) adapter = adapter.MakeGenericMethod(typeArguments);
        var run = (Func<Player, object?, object?>)adapter.Invoke(null, [module, method])!;
        return new(mark, run, request, result);
    }

    // The adapters give methods of all four signatures the same form. They use typed delegates, because invoking a method by reflection
    // takes longer than many of the calls.

    private static Func<Player, object?, object?> AdaptAction(Module module, MethodInfo method)
    {
        var call = method.CreateDelegate<Action<Player>>(module);
        return (player, _) =>
        {
            call(player);
            return null;
        };
    }

    private static Func<Player, object?, object?> AdaptActionWithRequest<TRequest>(Module module, MethodInfo method)
    {
        var call = method.CreateDelegate<Action<Player, TRequest>>(module);
        return (player, request) =>
        {
            call(player, (TRequest)request!);
            return null;
        };
    }

    private static Func<Player, object?, object?> AdaptFunction<TResult>(Module module, MethodInfo method)
    {
        var call = method.CreateDelegate<Func<Player, TResult>>(module);
        return (player, _) => call(player);
    }

    private static Func<Player, object?, object?> AdaptFunctionWithRequest<TRequest, TResult>(Module module, MethodInfo method)
    {
        var call = method.CreateDelegate<Func<Player, TRequest, TResult>>(module);
        return (player, request) => call(player, (TRequest)request!);
    }
}
