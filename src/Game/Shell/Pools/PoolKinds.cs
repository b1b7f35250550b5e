namespace Morvane.Game;

public sealed class ParticleSystemPool(Func<SceneObject, Particles> template) : GenericPool<Particles>(template);

public sealed class RectTransformPool(Func<SceneObject, UIRect> template) : GenericPool<UIRect>(template);

public sealed class SpritePool(Func<SceneObject, SpriteView> template) : GenericPool<SpriteView>(template);
