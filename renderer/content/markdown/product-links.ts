import type { Link, Nodes, Root } from 'mdast';
import { parseMarkdownIntoBlocks } from 'streamdown/core';
import { isZeluDeepLink, parseDeepLink } from '../../ui/links/deep-link.ts';
import { parseMarkdown } from './parser.ts';

/**
 * Answers link to places in Zelu and mark what they quote. The renderer would drop both, one as an unknown scheme
 * and the other as HTML, so they travel through it as links to targets that only `markdownComponents` understands.
 * This needs the large parser: what belongs to the page's start imports it on demand.
 */

export const INLINE_QUOTE_SENTINEL_HREF = '#zelu-inline-quote';
/** Different in each page, so that no text from outside can name it and pass a link off as one of Zelu's. */
export const DEEPLINK_SENTINEL_PREFIX = `#zelu-deeplink-${crypto.randomUUID()}:`;

export const ZELU_QUOTE_OPEN_TAG = /^<quote(\s[^>]*)?>$/i;
export const ZELU_QUOTE_CLOSE_TAG = /^<\/quote\s*>$/i;

const LINK_MARKER = 'zelu://';
const TOPIC_MARKER = 'zelu://topic/detail';
const QUOTE_MARKER = '<quote';
const QUOTE_END_MARKER = '</quote';

export interface SourceRange {
  readonly start: number;
  readonly end: number;
}

export interface Replacement extends SourceRange {
  readonly text: string;
}

export interface QuotePair {
  readonly opening: SourceRange;
  readonly closing: SourceRange;
}

/** The text to draw in place of a complete one. Links that aren't followed stay as they are, and are drawn as unsafe. */
export function encodeZeluDeepLinks(source: string, isFollowed: (url: string) => boolean = isZeluDeepLink): string {
  return rewriteMarked(source, [LINK_MARKER, QUOTE_MARKER], (root, block) => [
    ...quoteRenderReplacements(root, block),
    // No link can hold another: one that holds a quote stays as it is, which passes over the quote.
    ...linkReplacements(root, block, ({ url }, raw) => (isFollowed(url) && rewriteInlineZeluLink(raw, url)) || raw),
  ]);
}

/** The text that the clipboard gets: quotes without their tags, and topics as "#" and their name. */
export function zeluMarkdownToCopyText(source: string): string {
  const hasTopics = source.toLowerCase().includes(TOPIC_MARKER);
  const markers = [QUOTE_MARKER, QUOTE_END_MARKER, ...(hasTopics ? [LINK_MARKER] : [])];
  return rewriteMarked(source, markers, (root, block) => [
    ...quoteCopyReplacements(root),
    ...(hasTopics ? linkReplacements(root, block, topicCopyText) : []),
  ]);
}

/** Reading markdown is slow, so only the blocks that hold a marker are read. */
function rewriteMarked(
  source: string,
  markers: readonly string[],
  replacementsOf: (root: Root, block: string) => readonly Replacement[],
): string {
  const isMarked = (text: string) => {
    const lowerCase = text.toLowerCase();
    return markers.some((marker) => lowerCase.includes(marker));
  };
  if (!isMarked(source)) return source;
  const blocks = parseMarkdownIntoBlocks(source);
  // Where the blocks aren't the source to the letter, the rest would be copied otherwise than written.
  const parts = blocks.join('') === source ? blocks : [source];
  return parts.map((part) => (isMarked(part) ? applyReplacements(part, replacementsOf(parseMarkdown(part), part)) : part)).join('');
}

// The tree

export function walkMarkdown(node: Nodes, visit: (node: Nodes) => void): void {
  visit(node);
  if ('children' in node) for (const child of node.children) walkMarkdown(child, visit);
}

export function sourceRange({ position }: Nodes): SourceRange | null {
  const start = position?.start.offset;
  const end = position?.end.offset;
  return start === undefined || end === undefined ? null : { start, end };
}

export function visibleMarkdownText(node: Nodes): string {
  switch (node.type) {
    case 'text':
    case 'inlineCode':
      return node.value;
    case 'break':
      return '\n';
    case 'image':
    case 'imageReference':
      return node.alt ?? '';
    default:
      return 'children' in node ? node.children.map(visibleMarkdownText).join('') : '';
  }
}

/** Replacements may overlap: the one that starts first counts. */
export function applyReplacements(source: string, replacements: readonly Replacement[]): string {
  let result = '';
  let cursor = 0;
  for (const { start, end, text } of [...replacements].sort((a, b) => a.start - b.start)) {
    if (start < cursor) continue;
    result += source.slice(cursor, start) + text;
    cursor = end;
  }
  return result + source.slice(cursor);
}

// Quotes

/** Tags pair among the children of one node: a quote never reaches beyond its paragraph. */
export function quotePairs(root: Nodes): QuotePair[] {
  const pairs: QuotePair[] = [];
  walkMarkdown(root, (node) => {
    if (!('children' in node)) return;
    let opening: Nodes | undefined;
    for (const child of node.children) {
      if (child.type !== 'html') continue;
      if (!opening) {
        if (ZELU_QUOTE_OPEN_TAG.test(child.value)) opening = child;
      } else if (ZELU_QUOTE_CLOSE_TAG.test(child.value)) {
        const ranges = [sourceRange(opening), sourceRange(child)];
        if (ranges[0] && ranges[1]) pairs.push({ opening: ranges[0], closing: ranges[1] });
        opening = undefined;
      }
    }
  });
  return pairs;
}

export function quoteRenderReplacements(root: Nodes, source: string): Replacement[] {
  return quotePairs(root).map(({ opening, closing }) => {
    const passage = escapeMarkdownLinkText(source.slice(opening.end, closing.start));
    return { start: opening.start, end: closing.end, text: `[${passage}](${INLINE_QUOTE_SENTINEL_HREF})` };
  });
}

/** The tags of quotes aren't drawn, so they aren't copied either, also not those of a quote over several paragraphs. */
export function quoteCopyReplacements(root: Nodes): Replacement[] {
  const replacements: Replacement[] = [];
  walkMarkdown(root, (node) => {
    const isTag = node.type === 'html' && (ZELU_QUOTE_OPEN_TAG.test(node.value) || ZELU_QUOTE_CLOSE_TAG.test(node.value));
    const range = isTag && sourceRange(node);
    if (range) replacements.push({ ...range, text: '' });
  });
  return replacements;
}

/** What markdown takes as written (escapes and code), the brackets that it doesn't, and a backslash that would escape the link's end. */
const LINK_TEXT_PARTS = /\\[!-/:-@[-`{-~]|(?<!`)(`+)(?!`).*?(?<!`)\1(?!`)|[[\]]|\\$/gs;

/** Escapes markdown for the brackets of a link, so that it looks there as it does elsewhere. */
export function escapeMarkdownLinkText(value: string): string {
  return value.replace(LINK_TEXT_PARTS, (part) => (part.length === 1 ? `\\${part}` : part));
}

export const isInlineQuoteSentinel = (href: string | undefined): boolean => href === INLINE_QUOTE_SENTINEL_HREF;

// Links

/** `textOf` answers what takes the place of a link, if anything does. */
function linkReplacements(root: Nodes, source: string, textOf: (link: Link, raw: string) => string | null): Replacement[] {
  const replacements: Replacement[] = [];
  walkMarkdown(root, (node) => {
    const range = node.type === 'link' && sourceRange(node);
    const text = range && textOf(node, source.slice(range.start, range.end));
    if (text) replacements.push({ ...range, text });
  });
  return replacements;
}

const topicCopyText = (link: Link, raw: string): string | null =>
  isTopicDeepLink(link.url) && rewriteInlineZeluLink(raw, link.url) ? `#${visibleMarkdownText(link)}` : null;

/** The place of the bracket that ends the text of a link, when its target follows at once. */
export function findInlineLinkTarget(raw: string): number | null {
  if (!raw.startsWith('[')) return null;
  let depth = 0;
  for (let index = 0; index < raw.length; index++) {
    if (raw[index] === '\\') index++;
    else if (raw[index] === '[') depth++;
    else if (raw[index] === ']' && --depth === 0) return raw[index + 1] === '(' ? index : null;
  }
  return null;
}

export function rewriteInlineZeluLink(raw: string, deepLink: string): string | null {
  const bracket = findInlineLinkTarget(raw);
  if (bracket === null) return null;
  const start = raw.length - raw.slice(bracket + 2).trimStart().length;
  if (!isZeluDeepLink(raw.slice(start))) return null;
  return raw.slice(0, start) + DEEPLINK_SENTINEL_PREFIX + encodeTarget(deepLink) + raw.slice(targetEnd(raw, start));
}

/** A target reaches to a blank, or to the first closing parenthesis that it didn't open. */
function targetEnd(raw: string, start: number): number {
  let depth = 0;
  for (let index = start; index < raw.length; index++) {
    const char = raw.charAt(index);
    if (char === '\\') index++;
    else if (char === '(') depth++;
    else if (/\s/.test(char) || (char === ')' && --depth < 0)) return index;
  }
  return raw.length;
}

/** Parentheses could end the link too early. */
const encodeTarget = (deepLink: string) => encodeURIComponent(deepLink).replaceAll('(', '%28').replaceAll(')', '%29');

export function decodeDeepLinkSentinel(href: string | undefined): string | undefined {
  if (!href?.startsWith(DEEPLINK_SENTINEL_PREFIX)) return undefined;
  try {
    const deepLink = decodeURIComponent(href.slice(DEEPLINK_SENTINEL_PREFIX.length));
    return isZeluDeepLink(deepLink) ? deepLink : undefined;
  } catch {
    return undefined;
  }
}

export function isTopicDeepLink(deepLink: string): boolean {
  const target = parseDeepLink(deepLink);
  return target?.kind === 'detail' && target.detail.type === 'topic';
}
