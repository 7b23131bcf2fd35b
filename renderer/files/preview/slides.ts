import type { PreviewSlide } from './media-content.ts';

/** Reads the texts of a slide deck. */

export const SLIDES_MAX = 100;
export const SLIDE_LINES_MAX = 50;

const SLIDE_PATH = /^ppt\/slides\/slide(\d+)\.xml$/;

export async function slidesFromPptxBuffer(bytes: Uint8Array): Promise<{ slides: PreviewSlide[]; truncated: boolean }> {
  const { default: JsZip } = await import('jszip');
  const numberOf = (path: string) => Number(SLIDE_PATH.exec(path)?.[1]);
  const entries = (await JsZip.loadAsync(bytes)).file(SLIDE_PATH).sort((a, b) => numberOf(a.name) - numberOf(b.name));
  let truncated = entries.length > SLIDES_MAX;
  const slides: PreviewSlide[] = [];
  for (const entry of entries.slice(0, SLIDES_MAX)) {
    const [title, ...lines] = textRunsFromSlideXml(await entry.async('text'));
    truncated ||= lines.length > SLIDE_LINES_MAX;
    slides.push({ index: slides.length + 1, ...(title && { title }), lines: lines.slice(0, SLIDE_LINES_MAX) });
  }
  return { slides, truncated };
}

/** The texts of one slide without those that only repeat the one before. */
function textRunsFromSlideXml(xml: string): string[] {
  const slide = new DOMParser().parseFromString(xml, 'application/xml');
  if (slide.querySelector('parsererror')) return [];
  const runs = Array.from(slide.getElementsByTagName('a:t'), ({ textContent }) => textContent?.trim() ?? '');
  return runs.filter((run, index) => run && run !== runs[index - 1]);
}
