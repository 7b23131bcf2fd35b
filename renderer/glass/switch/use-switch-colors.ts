import { useSyncExternalStore } from 'react';
import type { Disposer } from '../../../common/concurrency/disposers.ts';
import { useUiSwitchPalette } from './switch-palette.ts';
import { canDrawSwitches, onSwitchesEnd } from './switch-stage.ts';
import type { SwitchColors } from './toggle-renderer.ts';

/** Who asks for one of these gets a plain switch: this one stretches, lets light through, and has colours of its own. */
const PLAIN = '(prefers-reduced-motion: reduce), (prefers-reduced-transparency: reduce), (forced-colors: active)';

const wantsPlain = (): boolean => matchMedia(PLAIN).matches;

function onWishChange(listener: () => void): Disposer {
  const wish = matchMedia(PLAIN);
  wish.addEventListener('change', listener);
  return () => wish.removeEventListener('change', listener);
}

/** The colours for a drawn switch, or nothing where there should be none. */
export function useSwitchColors(trackColor?: string): SwitchColors | undefined {
  const canDraw = useSyncExternalStore(onSwitchesEnd, canDrawSwitches);
  const isPlain = useSyncExternalStore(onWishChange, wantsPlain);
  const palette = useUiSwitchPalette(trackColor);
  return canDraw && !isPlain ? palette : undefined;
}
