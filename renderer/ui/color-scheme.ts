import { useSyncExternalStore } from 'react';
import type { Disposer } from '../../common/concurrency/disposers.ts';

/** The colours in which the pages are drawn now, for what a style sheet can't draw. */

export type ColorScheme = 'light' | 'dark';

const DARK_SYSTEM = '(prefers-color-scheme: dark)';

export function effectiveColorScheme(): ColorScheme {
  const { zeluTheme } = document.documentElement.dataset;
  if (zeluTheme === 'light' || zeluTheme === 'dark') return zeluTheme;
  return globalThis.matchMedia?.(DARK_SYSTEM).matches ? 'dark' : 'light';
}

export function onColorSchemeChange(listener: () => void): Disposer {
  const theme = new MutationObserver(listener);
  theme.observe(document.documentElement, { attributeFilter: ['data-zelu-theme'] });
  const system = globalThis.matchMedia?.(DARK_SYSTEM);
  system?.addEventListener('change', listener);
  return () => {
    theme.disconnect();
    system?.removeEventListener('change', listener);
  };
}

export const useGlassColorScheme = (): ColorScheme => useSyncExternalStore(onColorSchemeChange, effectiveColorScheme);
