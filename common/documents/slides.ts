import { DOMParser, type XmlElement, type XmlNode } from '@xmldom/xmldom/lib/index.js';
import JsZip from 'jszip';
import type { PreviewSlide, SlideDeck } from './content.ts';
import { unpackText } from './packed.ts';

/** Reads the texts of a slide deck. */

const SLIDES_MAX = 100;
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

/** The paragraphs of one slide, each of which is one text, however many runs its letters are in, and the rows of its tables. */
function textRunsFromSlideXml(xml: string): string[] {
  try {
    const elements = Array.from(parser.parseFromString(xml, 'application/xml')?.getElementsByTagName('*') ?? []);
    return elements
      .filter((element) => (element.nodeName === 'a:tr' || element.nodeName === 'a:p') && !isWithin(element, REPEATED))
      .flatMap((element) => (element.nodeName === 'a:tr' ? textOfRow(element) : textOf(element)) || []);
  } catch {
    // The other slides can still be read.
    return [];
  }
}

const textOfRow = (row: XmlElement): string =>
  Array.from(row.getElementsByTagName('a:tc'), (cell) => Array.from(cell.getElementsByTagName('a:p'), textOf).filter(Boolean).join(' '))
    .filter(Boolean)
    .join(' · ');

const textOf = (paragraph: XmlElement): string =>
  Array.from(paragraph.getElementsByTagName('*'), ({ nodeName, textContent }) => {
    if (nodeName === 'a:br') return ' ';
    return nodeName === 'a:t' ? (textContent ?? '') : '';
  })
    .join('')
    .trim();

/** What is read with its row, and what says for older programs once more what stands before it. */
const REPEATED = ['a:tr', 'mc:Fallback'];

function isWithin({ parentNode }: XmlNode, names: readonly string[]): boolean {
  for (let node = parentNode; node; node = node.parentNode) if (names.includes(node.nodeName)) return true;
  return false;
}
