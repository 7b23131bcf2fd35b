import type { Locator } from 'playwright-core';
import { expect } from 'vitest';

/** Red, green and blue, each from 0 to 1. */
export type Color = readonly [number, number, number];

/** So much of the first colour over the second. */
export const mix = (a: Color, b: Color, share: number) =>
  a.map((value, index) => value * share + (b[index] as number) * (1 - share)) as unknown as Color;

function luminance(of: Color): number {
  const [red, green, blue] = of.map((value) => (value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4)) as unknown as Color;
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

/** From 1 for equal colours to 21 for black on white. */
export function contrast(a: Color, b: Color): number {
  const [dark, light] = [luminance(a), luminance(b)].sort((one, other) => one - other) as [number, number];
  return (light + 0.05) / (dark + 0.05);
}

/** What the engine answers: "rgb(…)" with parts up to 255, or "color(srgb …)" with parts up to 1. */
function parse(text: string): { color: Color; alpha: number } {
  const [red = 0, green = 0, blue = 0, alpha = 1] = (text.match(/[\d.]+(e-\d+)?/g) ?? []).map(Number);
  const most = text.startsWith('rgb') ? 255 : 1;
  return { color: [red / most, green / most, blue / most], alpha };
}

/** What lies under a text, from the back to the front, and how much of the text shows. */
interface Ground {
  readonly colors: readonly string[];
  readonly opacity: number;
}

/** In a page: something fades or moves, and will come to its end. */
export const isFading = (): boolean =>
  document.getAnimations().some(({ playState, effect }) => playState === 'running' && effect?.getComputedTiming().endTime !== Infinity);

/**
 * The texts in this part of a page that don't stand out from their ground, in either theme. Pictures under a text aren't seen.
 * The page shows both themes for a moment, of which nothing is drawn.
 */
export async function faintTexts(part: Locator, except = ':disabled'): Promise<string[]> {
  // What still fades in is faint only for a moment.
  await expect.poll(() => part.evaluate(isFading)).toBe(false);
  const texts = await part.evaluate((root, exception) => {
    const page = document.documentElement;
    const before = { theme: page.dataset.zeluTheme, scheme: page.style.colorScheme };
    const still = document.head.appendChild(document.createElement('style'));
    still.textContent = '*, ::before, ::after { transition: none !important }';

    const shown = new Map<Element, string>();
    const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
    while (walker.nextNode()) {
      const element = walker.currentNode.parentElement;
      const text = walker.currentNode.textContent?.trim();
      if (!text || !element?.checkVisibility({ opacityProperty: true, visibilityProperty: true })) continue;
      if (!element.closest(`[aria-hidden="true"], ${exception}`)) shown.set(element, text);
    }

    const groundOf = (element: Element | null, known: Map<Element, Ground>): Ground => {
      if (!element) return { colors: [], opacity: 1 };
      const found = known.get(element);
      if (found) return found;
      const { backgroundColor, opacity } = getComputedStyle(element);
      const below = groundOf(element.parentElement, known);
      const colors = backgroundColor === 'rgba(0, 0, 0, 0)' ? below.colors : [...below.colors, backgroundColor];
      const ground = { colors, opacity: below.opacity * Number(opacity) };
      known.set(element, ground);
      return ground;
    };
    const found = ['light', 'dark'].flatMap((theme) => {
      page.dataset.zeluTheme = theme;
      page.style.colorScheme = theme;
      const known = new Map<Element, Ground>();
      return [...shown].map(([element, text]) => ({ theme, text, ink: getComputedStyle(element).color, ...groundOf(element, known) }));
    });

    if (before.theme) page.dataset.zeluTheme = before.theme;
    else delete page.dataset.zeluTheme;
    page.style.colorScheme = before.scheme;
    // The colours from before must be there again before anything can move to them.
    getComputedStyle(page).color;
    still.remove();
    return found;
  }, except);
  return texts.flatMap(({ theme, text, ink, colors, opacity }) => {
    const ground = colors.map(parse).reduce<Color>((below, { color, alpha }) => mix(color, below, alpha), [1, 1, 1]);
    const { color, alpha } = parse(ink);
    const ratio = contrast(mix(color, ground, alpha * opacity), ground);
    return ratio < 4.5 ? `${text} (${theme}): ${ratio.toFixed(2)}` : [];
  });
}
