/** What moves or resizes an element when a style sheet animates it. */
const GEOMETRY_PROPERTIES = [
  'transform',
  'translate',
  'scale',
  'width',
  'height',
  'left',
  'top',
  'gap',
  'columnGap',
  'rowGap',
  'marginLeft',
  'marginTop',
];

export interface LayoutAnimations {
  isRunning(): boolean;
  disconnect(): void;
}

const movesLayout = ({ effect }: Animation): boolean =>
  effect instanceof KeyframeEffect && effect.getKeyframes().some((frame) => GEOMETRY_PROPERTIES.some((property) => property in frame));

/** Knows whether an animation moves anything within an element, and tells of each that begins or ends. */
export function observeGlassLayoutAnimations(host: HTMLElement, invalidate: () => void): LayoutAnimations {
  const running = new Set<Animation>();
  const listening = new AbortController();
  const discover = (target: Element, options?: GetAnimationsOptions) => {
    if (target.closest('[data-glass-layer="plane"]')) return;
    for (const animation of target.getAnimations(options)) if (movesLayout(animation)) running.add(animation);
    invalidate();
  };
  for (const type of ['transitionrun', 'animationstart'])
    host.addEventListener(type, ({ target }) => discover(target as Element), { signal: listening.signal });
  for (const type of ['transitionend', 'transitioncancel', 'animationend', 'animationcancel'])
    host.addEventListener(type, invalidate, { signal: listening.signal });
  discover(host, { subtree: true });
  return {
    isRunning() {
      for (const animation of running) if (['finished', 'idle'].includes(animation.playState)) running.delete(animation);
      return [...running].some(({ playState, pending }) => playState === 'running' || pending);
    },
    disconnect() {
      listening.abort();
      running.clear();
    },
  };
}
