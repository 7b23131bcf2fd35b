import { useMemo, useSyncExternalStore } from 'react';
import type { Disposer } from '../../../common/concurrency/disposers.ts';
import { onColorSchemeChange } from '../../ui/color-scheme.ts';
import type { Rgb, SwitchColors } from './toggle-renderer.ts';

/** A switch that is drawn needs the page's colours as numbers. */

/** Each with what stands in for it. */
const TOKENS: Readonly<Record<keyof SwitchColors, readonly string[]>> = {
  onColor: ['--zelu-switch-track-on', '--zelu-accent'],
  offColor: ['--zelu-default'],
  knobColor: ['--zelu-switch-thumb', '--zelu-foreground-on-color'],
  backdropFill: ['--zelu-overlay'],
};
const PROPERTY = /^var\((--[\w-]+)\)$/;

let sampler: OffscreenCanvasRenderingContext2D | null | undefined;
const known = new Map<string, Rgb | undefined>();

/** Any colour that a style sheet may hold. How clear it is doesn't count. */
function parseCssRgb(text: string): Rgb | undefined {
  if (!known.has(text)) known.set(text, sample(text));
  return known.get(text);
}

function sample(text: string): Rgb | undefined {
  if (!CSS.supports('color', text)) return undefined;
  sampler ??= new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true });
  if (!sampler) return undefined;
  sampler.clearRect(0, 0, 1, 1);
  sampler.fillStyle = text;
  sampler.fillRect(0, 0, 1, 1);
  const [red = 0, green = 0, blue = 0] = sampler.getImageData(0, 0, 1, 1).data;
  return [red / 255, green / 255, blue / 255];
}

/** Answers nothing where a colour is missing. */
function readSwitchPalette(element: Element, trackColor = ''): SwitchColors | undefined {
  const style = getComputedStyle(element);
  const colorOf = (names: readonly string[]) => names.map((name) => parseCssRgb(style.getPropertyValue(name))).find((color) => color);
  const palette = Object.fromEntries(Object.entries(TOKENS).map(([field, names]) => [field, colorOf(names)]));
  const property = PROPERTY.exec(trackColor)?.[1];
  const ownColor = property ? colorOf([property]) : parseCssRgb(trackColor);
  if (Object.values(palette).includes(undefined)) return undefined;
  return { ...(palette as unknown as SwitchColors), ...(ownColor && { offColor: ownColor }) };
}

function onTokensChange(listener: () => void): Disposer {
  const stopColorScheme = onColorSchemeChange(listener);
  const observer = new MutationObserver(listener);
  observer.observe(document.documentElement, { attributeFilter: ['class', 'style'] });
  return () => {
    stopColorScheme();
    observer.disconnect();
  };
}

export function useUiSwitchPalette(trackColor?: string): SwitchColors | undefined {
  const text = useSyncExternalStore(onTokensChange, () => JSON.stringify(readSwitchPalette(document.documentElement, trackColor)) ?? '');
  return useMemo(() => (text ? JSON.parse(text) : undefined), [text]);
}
