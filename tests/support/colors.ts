import type { Locator } from 'playwright-core';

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

/** The texts in this part of a page that don't stand out from their ground. Pictures under a text aren't seen. */
export async function faintTexts(part: Locator, except?: string): Promise<string[]> {
  const texts = await part.evaluate((root, exception) => {
    const found = [];
    const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
    while (walker.nextNode()) {
      const element = walker.currentNode.parentElement;
      const text = walker.currentNode.textContent?.trim();
      if (!text || !element?.checkVisibility({ opacityProperty: true, visibilityProperty: true })) continue;
      if (element.closest('[aria-hidden="true"]') || (exception && element.closest(exception))) continue;
      const grounds: string[] = [];
      let opacity = 1;
      for (let each: Element | null = element; each; each = each.parentElement) {
        const style = getComputedStyle(each);
        grounds.unshift(style.backgroundColor);
        opacity *= Number(style.opacity);
      }
      found.push({ text, grounds, opacity, ink: getComputedStyle(element).color });
    }
    return found;
  }, except);
  return texts.flatMap(({ text, grounds, opacity, ink }) => {
    const ground = grounds.map(parse).reduce<Color>((below, { color, alpha }) => mix(color, below, alpha), [1, 1, 1]);
    const { color, alpha } = parse(ink);
    const ratio = contrast(mix(color, ground, alpha * opacity), ground);
    return ratio < 4.5 ? `${text}: ${ratio.toFixed(2)}` : [];
  });
}
