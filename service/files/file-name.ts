import { shorten } from '../language/wording.ts';

const LONGEST = 80;

/** What a Markdown file is called, so that it can be saved under its name everywhere. The time "5:30" becomes "5.30". */
export const fileNameOf = (title: string): string =>
  `${shorten(
    title
      .replace(/(?<=\d):(?=\d)/g, '.')
      .replace(/[\\/:*?"<>|\s\p{Cc}]+/gu, ' ')
      .trim() || 'Untitled',
    LONGEST,
  )}.md`;
