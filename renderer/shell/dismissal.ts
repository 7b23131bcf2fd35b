import { useEffect, useEffectEvent } from 'react';
import { hasOpenLayer, isInLayer } from './open-layers.ts';

/** A press beside an open surface closes it, and so does Escape, which then means nothing else. Menus and dialogs come first. */
export function useDismissal(isOpen: boolean, isInside: (target: Element) => boolean, close: () => void): void {
  const press = useEffectEvent(({ target }: Event) => {
    if (!(target instanceof Element && isInside(target)) && !isInLayer(target)) close();
  });
  const pressKey = useEffectEvent((event: KeyboardEvent) => {
    if (event.key !== 'Escape' || event.isComposing || event.defaultPrevented || hasOpenLayer()) return;
    event.preventDefault();
    event.stopPropagation();
    close();
  });
  useEffect(() => {
    if (!isOpen) return;
    const onPress = (event: Event) => press(event);
    const onKey = (event: KeyboardEvent) => pressKey(event);
    document.addEventListener('pointerdown', onPress, true);
    window.addEventListener('keydown', onKey, true);
    return () => {
      document.removeEventListener('pointerdown', onPress, true);
      window.removeEventListener('keydown', onKey, true);
    };
  }, [isOpen]);
}
