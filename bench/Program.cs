using System.Diagnostics;
using System.Reflection;
using Talveria.Bench;

if (typeof(Game).Assembly.GetCustomAttribute<DebuggableAttribute>() is { IsJITOptimizerDisabled: true })
{
    Console.Error.WriteLine("Only a release build tells the truth: bench/run");
    return 2;
}

// Starts runs this program anew for each start that it times.
if (args is [.., "--start" or "--window", var data]) return Starts.Play(args[^2], data);

// bench [--fast] [name...]: runs the named comparisons, or all; fails when one breaks its limit.
Comparison[] all = [.. Wire.All, .. Paths.All, .. Frames.All, .. Starts.All];
var isFast = args.Contains("--fast");
string[] names = [.. args.Where(arg => arg != "--fast")];
if (names.Except(all.Select(one => one.Name)).FirstOrDefault() is { } unknown)
{
    Console.Error.WriteLine($"There is no comparison \"{unknown}\", only {string.Join(", ", all.Select(one => one.Name))}.");
    return 2;
}

var broken = 0;
foreach (var one in all)
    if ((names.Length == 0 || names.Contains(one.Name)) && !one.Run(isFast ? 2 : 10)) broken++;
return broken == 0 ? 0 : 1;
