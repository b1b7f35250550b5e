namespace Morvane.Game;

public sealed class ParticleSystemPool(Func<SceneObject, Particles> factory) : GenericPool<Particles>(factory);

public sealed class SpritePool(Func<SceneObject, SpriteView> factory) : GenericPool<SpriteView>(factory);
