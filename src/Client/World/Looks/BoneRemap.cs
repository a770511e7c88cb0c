using System.Numerics;

namespace Talveria.Client.World;

/// <summary>Marks a skeleton that carries other models.</summary>
public sealed class BoneReference : Component
{
    public Model? Model => Node.Get<Model>();
}

/// <summary>A small thing that belongs to a part and hangs on one of its bones.</summary>
public sealed class BoneRemapAttachment
{
    public Func<Node>? Prefab { get; set; }

    /// <summary>The name of the bone.</summary>
    public string Parent { get; set; } = "";
    public Vector3 Position { get; set; }
    public Vector3 Rotation { get; set; }
}

/// <summary>A part that moves with the bones of whoever wears it, as far as they have the same names.</summary>
public sealed class BoneRemap : Component
{
    readonly List<Node> _created = [];

    public List<BoneRemapAttachment> Attachments { get; set; } = [];

    public void RemapBones(BoneReference? reference)
    {
        if (Node.Get<Model>() is not { } model || reference?.Model is not { } skeleton || model.Skeleton == skeleton) return;
        model.Skeleton = skeleton;
        RemoveAttachments();
        foreach (var attachment in Attachments)
        {
            if (attachment.Prefab?.Invoke() is not { } thing) continue;
            ObjectUtil.Attach(thing, model.Bone(attachment.Parent) ?? Node, attachment.Position, attachment.Rotation);
            _created.Add(thing);
        }
    }

    protected override void OnDisable()
    {
        if (Node.Get<Model>() is { } model) model.Skeleton = null;
        RemoveAttachments();
    }

    void RemoveAttachments()
    {
        foreach (var thing in _created) thing.Destroy();
        _created.Clear();
    }
}
