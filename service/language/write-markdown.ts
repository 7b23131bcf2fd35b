/** Texts of the user within Markdown that the service writes. */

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

/** Pages make links of such addresses, with all that follows up to the next blank. */
const ADDRESS = /https?:\/\/|www\./i;

/** A text of the user in quotation marks, within which its own become single ones. No address in it takes the last mark along. */
export function inQuotes(text: string): string {
  const quoted = plain(text).replace(/“([^“”]*)”/g, '‘$1’');
  return ADDRESS.test(text) ? `“<quote>${quoted}</quote>”` : `“${quoted}”`;
}

/** A text of `plain` as it was, for places that draw no Markdown. */
export const readSigns = (text: string): string => text.replace(/&#(\d+);/g, (_, code: string) => String.fromCharCode(Number(code)));

/** What a line that the service has written looks like when it is drawn. */
export const asDrawn = (line: string): string => readSigns(line.replace(/\[([^\]]*)\]\([^)]*\)/g, '$1').replace(/<\/?quote>/g, ''));

export const quote = (text: string): string => `<quote>${plain(text)}</quote>`;

export interface Remark {
  readonly speaker?: string | undefined;
  readonly text: string;
}

/** "Ana: On Friday", for those who read and compare what was said. */
export const withSpeaker = ({ speaker, text }: Remark): string => (speaker ? `${speaker}: ${text}` : text);

interface Quoted {
  readonly text: string;
  readonly replies?: readonly Remark[];
  readonly source: string;
}

/** The same to be shown: who speaks stands before the quotation marks. */
export const quoteRemark = ({ speaker, text }: Remark): string => `${speaker ? `${plain(speaker)}: ` : ''}${quote(text)}`;

/** A quote, with what was said to it, that says below where it comes from. The source is a sentence in Markdown. */
export const quoteWithSource = ({ text, replies = [], source }: Quoted): string =>
  [quote(text), ...replies.map((reply) => `– ${quoteRemark(reply)}`), source].map((line) => `> ${line}`).join('  \n');

/** The begin of every link but those that open a page of the user's own things. */
const ACTING_LINK = /zelu:\/\/(?!(?:topics?|resource|capture|tasks?|sidekick|memory|todo|for-you)(?![\w%-]))/gi;

/** Links of Zelu act when they are clicked. Those of a text that may come from anywhere may only show something. */
export const withoutActingLinks = (markdown: string): string => markdown.replace(ACTING_LINK, 'zelu:&#47;/');

const MARKDOWN_FILE = /\.(?:md|markdown|mdx)$/i;

/** What a document of another program says: headings and lists begin like these, and tabs tell the cells of a table apart. */
export const documentText = (text: string): string =>
  text
    .split(/\n{2,}/)
    .map(documentParagraph)
    .join('\n\n');

function documentParagraph(text: string): string {
  const [, sign, heading = ''] = /^(#{1,6} )(.*)$/.exec(text) ?? [];
  if (sign) return sign + plain(heading);
  const lines = text.split('\n');
  if (text.includes('\t')) return tableOf(lines);
  return lines.map((line) => (line.startsWith('- ') ? `- ${plain(line.slice(2))}` : plain(line))).join('  \n');
}

function tableOf(lines: readonly string[]): string {
  const rows = lines.map((line) => line.split('\t').map(plain));
  const columns = Math.max(...rows.map(({ length }) => length));
  const write = (cells: readonly string[]) => `| ${Array.from({ length: columns }, (_, index) => cells[index] ?? '').join(' | ')} |`;
  const [header = [], ...body] = rows;
  return [write(header), `|${' --- |'.repeat(columns)}`, ...body.map(write)].join('\n');
}

/** A whole file as it is written. Markdown stays Markdown, and all else keeps its lines. */
export function wholeText(name: string, text: string): string {
  if (MARKDOWN_FILE.test(name)) return withoutActingLinks(text);
  const longest = (text.match(/`+/g) ?? []).reduce((most, { length }) => Math.max(most, length), 2);
  const fence = '`'.repeat(longest + 1);
  const language = /\.([a-z0-9]+)$/i.exec(name)?.[1] ?? '';
  return `${fence}${language}\n${text.replace(/\n$/, '')}\n${fence}`;
}
