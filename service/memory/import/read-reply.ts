import type { ImportedFact } from '../about-you.ts';

/** Finds the facts in what another AI has written about the user: one in each line or list item. */

const ITEM = /^(?<indent>\s*)(?:[-*+•]|\d{1,3}[.)])\s+(?:\[[ x]\]\s+)?(?<text>.*)$/i;
const HEADING = /^#{1,6}\s+(?<text>.*?)\s*#*$/;
/** Many write their headings as bold lines, or end them with a colon. */
const HEADING_LINE = /^(?:\*\*(?<bold>[^*]+?):?\*\*:?|(?<text>.{1,60}):)$/;
const NO_TEXT = /^(?:`{3,}.*|~{3,}.*|[-*_=\s]{3,})$/;
/** What the AI says to the user rather than about them. */
const TALK =
  /\?$|^(?:sure|certainly|of course|okay|here(?:['’]s| is| are)|let me know|feel free|based on|this is (?:all|everything)|that['’]s (?:all|everything)|i (?:do not|don['’]t|can['’]?t|cannot|have no|have ?n['’]t|currently)\b)/i;

/**
 * A line without its Markdown. What comes from outside isn't parsed as such: a line of a thousand signs could keep the
 * parser busy for minutes.
 */
const plainText = (line: string): string =>
  line
    .replace(/!?\[([^[\]]*)\]\([^()\s]*\)/g, '$1')
    .replace(/\*\*|(?<!\w)__|__(?!\w)|`+/g, '')
    .replace(/(?<![\w*])([*_])(?=\S)([^*_]*\S)\1(?![\w*])/g, '$2')
    .replace(/\\([!-/:-@[-`{-~])/g, '$1')
    .replace(/\s+/g, ' ')
    .trim();

interface LeadIn {
  readonly indent: number;
  readonly text: string;
}

export function readReply(reply: string): ImportedFact[] {
  const facts: { heading: string; text: string }[] = [];
  let heading = '';
  /** "Children:", which belongs to each of the items within it. */
  let leadIn: LeadIn | undefined;
  /** Whether the next line may go on with the last item. */
  let isItem = false;
  for (const line of reply.split(/\r?\n/)) {
    const trimmed = line.trim();
    const item = ITEM.exec(line)?.groups;
    const last = facts.at(-1);
    if (!trimmed || NO_TEXT.test(trimmed)) {
      isItem = false;
    } else if (item) {
      const indent = item.indent?.length ?? 0;
      const text = plainText(item.text ?? '');
      if (leadIn && indent <= leadIn.indent) leadIn = undefined;
      isItem = !text.endsWith(':');
      if (isItem && text) facts.push({ heading, text: leadIn ? `${leadIn.text} ${text}` : text });
      else if (text) leadIn = { indent, text };
    } else if (isItem && last && /^\s{2,}/.test(line)) {
      last.text = `${last.text} ${plainText(trimmed)}`;
    } else {
      isItem = false;
      leadIn = undefined;
      const title = HEADING.exec(trimmed)?.groups?.text ?? HEADING_LINE.exec(trimmed)?.groups;
      if (title) heading = plainText(typeof title === 'string' ? title : (title.bold ?? title.text ?? '')).replace(/:$/, '');
      else if (!TALK.test(trimmed)) facts.push({ heading, text: plainText(trimmed) });
    }
  }
  return facts.filter(({ text }) => /\p{L}/u.test(text));
}
