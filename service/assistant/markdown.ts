import type { StoredFile } from '../files/files.ts';
import { LARGEST_TEXT } from '../files/texts.ts';
import { addressOf, type Recap, titleOf } from '../recaps/recaps.ts';

/** Texts of the user within an answer, which is Markdown. */

/**
 * One line in which every sign stands for itself. Signs become character references: backslashes would show, since
 * what stands in quote tags is escaped once more before it is drawn.
 */
export function plain(text: string): string {
  return text
    .replace(/\s+/g, ' ')
    .trim()
    .replace(
      /[*`~[\]<>\\|]|&(?=#?\w+;)|(?<![\p{L}\p{N}])_|_(?![\p{L}\p{N}])|^[#+=-]|(?<=^\d{1,9})[.)]/gu,
      (sign) => `&#${sign.charCodeAt(0)};`,
    );
}

export const quote = (text: string): string => `<quote>${plain(text)}</quote>`;

export const fileLink = ({ id, name }: Pick<StoredFile, 'id' | 'name'>): string =>
  `[${plain(name)}](zelu://resource?${new URLSearchParams({ id, title: name })})`;

export const recapLink = (recap: Pick<Recap, 'chat' | 'id' | 'title'>): string => `[${plain(titleOf(recap))}](${addressOf(recap)})`;

/** Why a file can't be quoted, as the end of a sentence that has named it. */
export const unreadable = ({ size }: Pick<StoredFile, 'size'>): string =>
  size > LARGEST_TEXT ? 'it’s too long for me to read' : 'I can’t read it as text';

export const TODOS_LINK = '[to-dos](zelu://todo)';

/** "a, b and c". */
export const listed = (parts: readonly string[], last = 'and'): string =>
  parts.length < 2 ? parts.join('') : `${parts.slice(0, -1).join(', ')} ${last} ${parts.at(-1)}`;

/** The begin of every link but those that open a page of the user's own things. */
const ACTING_LINK = /zelu:\/\/(?!(?:topics?|resource|capture|tasks?|sidekick|memory|todo|for-you)(?![\w%-]))/gi;

const MARKDOWN_FILE = /\.(?:md|markdown|mdx)$/i;

/** A whole file as it is written. Markdown stays Markdown, and all else keeps its lines. */
export function wholeText(name: string, text: string): string {
  // Links of Zelu act when they are clicked. Those of a file, which may come from anywhere, may only show something.
  if (MARKDOWN_FILE.test(name)) return text.replace(ACTING_LINK, 'zelu:&#47;/');
  const longest = (text.match(/`+/g) ?? []).reduce((most, { length }) => Math.max(most, length), 2);
  const fence = '`'.repeat(longest + 1);
  const language = /\.([a-z0-9]+)$/i.exec(name)?.[1] ?? '';
  return `${fence}${language}\n${text.replace(/\n$/, '')}\n${fence}`;
}
