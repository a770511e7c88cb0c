using Xunit.Abstractions;
using Xunit.Sdk;

[assembly: TestCaseOrderer("Talveria.Tests.Lanes", "Talveria.Tests")]

namespace Talveria.Tests;

/// <summary>
/// Splits the tests among several processes, because the game's state is static and tests cannot run in parallel within one process.
/// The variable TEST_LANE, such as "2/6", tells a process which share to run.
/// </summary>
public sealed class Lanes(IMessageSink sink) : ITestCaseOrderer
{
    static readonly int[] s_lane = [.. (Environment.GetEnvironmentVariable("TEST_LANE") ?? "1/1").Split('/').Select(int.Parse)];

    /// <summary>
    /// Returns this process's share of a class. The offset from the class name keeps classes with a single case from all going to the first
    /// process.
    /// </summary>
    public IEnumerable<T> OrderTestCases<T>(IEnumerable<T> cases) where T : ITestCase =>
        new DefaultTestCaseOrderer(sink).OrderTestCases(cases).Where(static (test, index) =>
            (index + test.TestMethod.TestClass.Class.Name.Sum(static letter => letter)) % s_lane[1] == s_lane[0] - 1);
}
