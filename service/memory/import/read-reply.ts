import type { ImportedFact } from '../about-you.ts';

/** Finds the facts in what another AI has written about the user: one in each line or list item. */

// What ends these patterns takes any sign, so that none makes them try each way through a thousand spaces.
const ITEM = /^(?<indent>\s*)(?:[-*+•]|\d{1,3}[.)])\s+(?:\[[ x]\]\s+)?(?<text>.*)$/is;
const HEADING = /^#{1,6}\s+(?<text>.*)$/s;
/** A heading may end as it begins. */
const CLOSING_SIGNS = / #+$/;
/** Many write their headings as bold lines, or end them with a colon. */
const HEADING_LINE = /^(?:\*\*(?<bold>[^*]+?):?\*\*:?|(?<text>.{1,60}):)$/;
const NO_TEXT = /^(?:`{3,}.*|~{3,}.*|[-*_=\s]{3,})$/;
/** What the AI says to the user rather than about them. */
const TALK =
  /\?$|^(?:sure|certainly|of course|okay|here(?:['’]s| is| are)|based on|this is (?:all|everything)|that['’]s (?:all|everything)|i (?:do not|don['’]t|can['’]?t|cannot|have no|have ?n['’]t|currently)\b)/i;

const NEGATIONS = /\b(?:none|nothing|no|not|don['’]t|haven['’]t|unknown|n\/?a)\b/i;
/** Next to a negation, these say only that nothing is known. */
const SAYING_NOTHING = new Set(
  `none nothing no not unknown n a na there is are was were has have had been be i you the user them it t s don haven do know any anything other others else further more
  additional specific particular personal explicit relevant such and or yet so far currently at moment now here information info detail details data fact facts
  entry entries memory memories note notes record records preference preferences item items people person persons contact contacts relationship relationships
  known stored saved recorded mentioned shared provided specified stated given listed noted disclosed available found remembered applicable
  about on for in under to of my me this that topic section category heading area report share add`.split(/\s+/),
);

/** "None", "N/A", "Children: not mentioned", "No other information." But "no children" tells something, and "no nuts", too. */
const saysNothing = (text: string): boolean =>
  NEGATIONS.test(text) &&
  text
    .replace(/^[^:]{1,40}:/, '')
    .toLowerCase()
    .split(/\P{L}+/u)
    .every((word) => word === '' || SAYING_NOTHING.has(word));

/** What the AI offers to do next. It also stands in lists. */
const OFFER =
  /^(?:if you(?:['’]d| would)? (?:like|want|wish|prefer|need)\b.*\b(?:i can|i could|i['’]ll|let me|just|tell me|say)\b|(?:let me know|feel free|(?:would|do) you (?:like|want)|want me to|shall i|should i|i(?:['’]m| am) happy to|just (?:say|ask|tell me|let me know))\b|i (?:can|could) (?:also )?\p{L}+ (?:this|these|that|it|them|the list) )/iu;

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
      if (title)
        heading = plainText(typeof title === 'string' ? title : (title.bold ?? title.text ?? ''))
          .replace(CLOSING_SIGNS, '')
          .replace(/:$/, '');
      else if (!TALK.test(trimmed)) facts.push({ heading, text: plainText(trimmed) });
    }
  }
  return facts.filter(({ text }) => /\p{L}/u.test(text) && !saysNothing(text) && !OFFER.test(text));
}
