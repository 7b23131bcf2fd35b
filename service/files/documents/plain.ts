import { decodeXML } from 'entities';
import type { SlideDeck, TableSheet } from '../../../common/documents/content.ts';

/** Documents as plain texts, in which only headings and lists have the signs of Markdown. */

const withoutTags = (html: string) => html.replace(/<[^>]*>/g, ' ').trim();

const paragraphs = (...texts: readonly string[]) => texts.filter(Boolean).join('\n\n');

/** Takes what the converter of Word documents makes, in which signs of the document itself are escaped. */
export function textOfWordHtml(html: string): string {
  const lines = html
    .replace(/<t[dh][^>]*>(.*?)<\/t[dh]>/gs, (_, cell: string) => `${withoutTags(cell)}\t`)
    .replace(/\t?<\/tr>/g, '\n')
    .replace(/<h([1-6])[^>]*>/g, (_, level: string) => `\n\n${'#'.repeat(Number(level))} `)
    .replace(/<li[^>]*>/g, '\n- ')
    .replace(/<br[^>]*>/g, '\n')
    .replace(/<\/(?:p|h[1-6]|table|ul|ol)>/g, '\n\n')
    .replace(/<[^>]*>/g, '');
  return decodeXML(lines.replace(/\n{3,}/g, '\n\n').trim());
}

export const textOfSheets = (sheets: readonly TableSheet[]): string =>
  paragraphs(
    ...sheets.map(({ name, rows }) => {
      const table = rows.map((row) => row.map((cell) => cell.replace(/\s+/g, ' ')).join('\t')).filter((row) => row.trim());
      return table.length > 0 ? paragraphs(sheets.length > 1 ? `# ${name}` : '', table.join('\n')) : '';
    }),
  );

export const textOfSlides = ({ slides }: SlideDeck): string =>
  paragraphs(...slides.map(({ title, lines }) => [title && `# ${title}`, ...lines].filter(Boolean).join('\n\n')));
