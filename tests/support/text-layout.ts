import type { Page } from 'playwright-core';
import { UI_LANGUAGE_CODES } from '../../common/i18n/languages.ts';

/**
 * Looks whether texts have as much room in other languages as in English: without a restart, and without leaving what
 * the page shows at the moment.
 */

const LANGUAGES = UI_LANGUAGE_CODES.filter((language) => language !== 'en');

interface ShownText {
  readonly text: string;
  /** Of the control, label or title that it stands in; nothing elsewhere, where a text may be as long as it likes. */
  readonly lines?: number;
  readonly isCut: boolean;
}

/** By the place of the text in the document. */
type ShownTexts = Readonly<Record<string, ShownText>>;

/** Runs in the page. */
function readTexts(): ShownTexts {
  const SHORT = 'button, a, label, summary, legend, th, dt, h1, h2, h3, h4, [role=heading], [role=tab], [role=option], [role^=menuitem]';
  const isHidden = (overflow: string) => overflow === 'hidden' || overflow === 'clip';
  const scrolls = (overflow: string) => overflow === 'auto' || overflow === 'scroll';

  /** Nobody sees these. */
  function isForScreenReaders(element: Element | null): boolean {
    return !!element && (getComputedStyle(element).clipPath === 'inset(50%)' || isForScreenReaders(element.parentElement));
  }

  const placeOf = (node: Node): string =>
    node.parentNode ? `${placeOf(node.parentNode)}/${[...node.parentNode.childNodes].indexOf(node as ChildNode)}` : '';

  /** Whether a part of the text lies where nobody can see or scroll to it, or outside its own button. */
  function isCut({ left, right, top, bottom }: DOMRect, parent: Element): boolean {
    for (let each: Element | null = parent; each && each !== document.body; each = each.parentElement) {
      const { overflowX, overflowY } = getComputedStyle(each);
      const box = each.getBoundingClientRect();
      const isButton = each.matches('button, [role=tab]');
      if ((isButton || isHidden(overflowX)) && (left < box.left - 1 || right > box.right + 1)) return true;
      if ((isButton || isHidden(overflowY)) && (top < box.top - 2 || bottom > box.bottom + 2)) return true;
      if (scrolls(overflowX) || scrolls(overflowY)) return false;
    }
    return left < -1 || right > innerWidth + 1;
  }

  const texts: Record<string, ShownText> = {};
  const walker = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  for (let node = walker.nextNode(); node; node = walker.nextNode()) {
    const text = node.nodeValue?.trim();
    const parent = node.parentElement;
    if (!text || !parent?.checkVisibility({ opacityProperty: true, visibilityProperty: true })) continue;
    const range = document.createRange();
    range.selectNodeContents(node);
    const rectangles = [...range.getClientRects()].filter(({ width }) => width > 0);
    const bounds = range.getBoundingClientRect();
    if (rectangles.length === 0 || parent.closest('svg') || isForScreenReaders(parent)) continue;
    const lines = new Set(rectangles.map(({ top }) => Math.round(top))).size;
    texts[placeOf(node)] = { text, isCut: isCut(bounds, parent), ...(parent.closest(SHORT) && { lines }) };
  }
  for (const field of document.querySelectorAll<HTMLInputElement>('input[placeholder]')) {
    const { font, paddingLeft, paddingRight } = getComputedStyle(field);
    const canvas = document.createElement('canvas').getContext('2d');
    if (!canvas || field.value || !field.checkVisibility({ opacityProperty: true, visibilityProperty: true })) continue;
    canvas.font = font;
    const room = field.clientWidth - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight);
    texts[placeOf(field)] = { text: field.placeholder, isCut: canvas.measureText(field.placeholder).width > room + 1 };
  }
  return texts;
}

/** Chooses a language as another window would, so that nothing on the page closes. */
export async function speak(page: Page, language: string): Promise<void> {
  await page.evaluate((language) => {
    localStorage.setItem('zelu.uiLanguageChoice', language);
    window.dispatchEvent(new StorageEvent('storage', { key: 'zelu.uiLanguageChoice' }));
  }, language);
  await page.waitForFunction((language) => document.documentElement.lang === language, language);
}

async function textsAfter(page: Page, milliseconds: number): Promise<ShownTexts> {
  await page.waitForTimeout(milliseconds);
  return page.evaluate(readTexts);
}

/** The texts once all that the page loads is there and stands still. */
async function settledTexts(page: Page): Promise<ShownTexts> {
  for (let last = ''; ; ) {
    const texts = await textsAfter(page, 250);
    const now = JSON.stringify(texts);
    if (now === last) return texts;
    last = now;
  }
}

function faultsIn(texts: ShownTexts, english: ShownTexts): string[] {
  // What the user has said stays as it is, and may stand in another place once the page has asked for its texts again.
  const cutInEnglish = new Set(Object.values(english).flatMap(({ text, isCut }) => (isCut ? text : [])));
  return Object.entries(texts).flatMap(([place, { text, lines = 0, isCut }]) => {
    const before = english[place];
    const words = `“${text}”${before ? ` (“${before.text}”)` : ''}`;
    if (isCut && !before?.isCut && !cutInEnglish.has(text)) return `${words} is cut off`;
    return before?.lines && lines > before.lines ? `${words} has ${lines} lines, not ${before.lines}` : [];
  });
}

/** What has less room than in English on the page as it is. */
export async function findTightTexts(page: Page): Promise<string[]> {
  const tight: [language: string, texts: ShownTexts][] = [];
  // The hint of a control would come and go.
  await page.mouse.move(0, 0);
  const before = await settledTexts(page);
  for (const language of LANGUAGES) {
    await speak(page, language);
    // The change may still move something, so only what stays is a fault.
    if (faultsIn(await textsAfter(page, 50), before).length > 0) tight.push([language, await settledTexts(page)]);
  }
  await speak(page, 'en');
  if (tight.length === 0) return [];
  // What has come to the page meanwhile has moved others.
  const after = await settledTexts(page);
  return tight.flatMap(([language, texts]) => {
    const faults = new Set(faultsIn(texts, after));
    return faultsIn(texts, before).flatMap((fault) => (faults.has(fault) ? `${language}: ${fault}` : []));
  });
}
