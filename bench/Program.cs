using System.Diagnostics;
using System.Reflection;
using Talveria.Bench;

if (typeof(Game).Assembly.GetCustomAttribute<DebuggableAttribute>() is { IsJITOptimizerDisabled: true })
{
    Console.Error.WriteLine("A debug build gives misleading times. Use bench/run.");
    return 2;
}

// Starts launches this program as a child process for each start that it times.
if (args is [.., "--start" or "--window", var data]) return Starts.Play(args[^2], data);

// bench [--fast] [name...]: runs the named comparisons, or all. Fails if one is too slow.
Comparison[] all = [.. Wire.All, .. Paths.All, .. Frames.All, .. Starts.All];
var isFast = args.Contains("--fast");
string[] names = [.. args.Where(arg => arg != "--fast")];
if (names.Except(all.Select(one => one.Name)).FirstOrDefault() is { } unknown)
{
    Console.Error.WriteLine($"There is no comparison \"{unknown}\", only {string.Join(", ", all.Select(one => one.Name))}.");
    return 2;
}

var failures = 0;
foreach (var comparison in all)
    if ((names.Length == 0 || names.Contains(comparison.Name)) && !comparison.Run(isFast ? 2 : 10)) failures++;
return failures == 0 ? 0 : 1;
