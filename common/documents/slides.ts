import { DOMParser, type XmlElement, type XmlNode } from '@xmldom/xmldom/lib/index.js';
import JsZip from 'jszip';
import type { PreviewSlide, SlideDeck } from './content.ts';
import { unpackText } from './packed.ts';

/** Reads the texts of a slide deck. */

export const SLIDES_MAX = 100;
export const SLIDE_LINES_MAX = 50;
/** Slides are small: pictures and films are files of their own. */
const SLIDE_MAX_BYTES = 10 * 1024 * 1024;

const SLIDE_PATH = /^ppt\/slides\/slide(\d+)\.xml$/;

export async function slidesFromPptxBuffer(bytes: Uint8Array, mostSlides = SLIDES_MAX, mostLines = SLIDE_LINES_MAX): Promise<SlideDeck> {
  const numberOf = (path: string) => Number(SLIDE_PATH.exec(path)?.[1]);
  const entries = (await JsZip.loadAsync(bytes)).file(SLIDE_PATH).sort((a, b) => numberOf(a.name) - numberOf(b.name));
  let truncated = entries.length > mostSlides;
  const slides: PreviewSlide[] = [];
  for (const [place, entry] of entries.slice(0, mostSlides).entries()) {
    const xml = await unpackText(entry, SLIDE_MAX_BYTES);
    const [title, ...lines] = textRunsFromSlideXml(xml ?? '');
    truncated ||= xml === undefined || lines.length > mostLines;
    if (xml !== undefined) slides.push({ index: place + 1, ...(title && { title }), lines: lines.slice(0, mostLines) });
  }
  return { slides, truncated };
}

const fail = (message: string) => {
  throw new Error(message);
};
const parser = new DOMParser({ errorHandler: { warning() {}, error: fail, fatalError: fail } });

/** The paragraphs of one slide, each of which is one text, however many runs its letters are in. */
function textRunsFromSlideXml(xml: string): string[] {
  try {
    const paragraphs = Array.from(parser.parseFromString(xml, 'application/xml')?.getElementsByTagName('a:p') ?? []);
    return paragraphs.filter((paragraph) => !isFallback(paragraph)).flatMap((paragraph) => textOf(paragraph) || []);
  } catch {
    // The other slides can still be read.
    return [];
  }
}

const textOf = (paragraph: XmlElement): string =>
  Array.from(paragraph.getElementsByTagName('*'), ({ nodeName, textContent }) => {
    if (nodeName === 'a:br') return ' ';
    return nodeName === 'a:t' ? (textContent ?? '') : '';
  })
    .join('')
    .trim();

/** Says for older programs once more what stands before it. */
function isFallback({ parentNode }: XmlNode): boolean {
  for (let node = parentNode; node; node = node.parentNode) if (node.nodeName === 'mc:Fallback') return true;
  return false;
}
