namespace Morvane.Game;

public sealed class ParticleSystemPool(Func<SceneObject, Particles> template) : GenericPool<Particles>(template);

public sealed class SpritePool(Func<SceneObject, SpriteView> template) : GenericPool<SpriteView>(template);
