using System.Numerics;

namespace Talveria.Client.World;

/// <summary>Marks a skeleton that can move other models.</summary>
public sealed class BoneReference : Component
{
    public Model? Model => Node.Get<Model>();
}

/// <summary>An extra object of a part, attached to one of its bones.</summary>
public sealed class BoneRemapAttachment
{
    public Func<Node>? Prefab { get; set; }

    /// <summary>The name of the bone.</summary>
    public string Parent { get; set; } = "";
    public Vector3 Position { get; set; }
    public Vector3 Rotation { get; set; }
}

/// <summary>Lets a part move with its wearer's skeleton. Bones are matched by name.</summary>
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
            if (attachment.Prefab?.Invoke() is not { } instance) continue;
            ObjectUtil.Attach(instance, model.Bone(attachment.Parent) ?? Node, attachment.Position, attachment.Rotation);
            _created.Add(instance);
        }
    }

    protected override void OnDisable()
    {
        if (Node.Get<Model>() is { } model) model.Skeleton = null;
        RemoveAttachments();
    }

    void RemoveAttachments()
    {
        foreach (var instance in _created) instance.Destroy();
        _created.Clear();
    }
}
