import { capitalized, listed } from '../language/wording.ts';
import type { Portrait } from './documents.ts';
import type { PersonalFact } from './fact-forms.ts';

const FEWEST = 2;
/** More of them make no sentence that anybody likes to read. */
const MOST_OF_EACH = 4;

const MANY: Readonly<Record<string, string>> = { child: 'children', baby: 'babies' };

interface Phrase {
  readonly text: string;
  readonly values: readonly string[];
}

/** What is alike is said once: "are allergic to nuts and dust", "sons are called Leo and Max". */
function phrasesOf(facts: readonly PersonalFact[], kind: 'you' | 'your'): Phrase[] {
  const alike = new Map<string, string[]>();
  for (const { tells, value } of facts) {
    const phrase = (tells as Partial<Record<typeof kind, string>> | undefined)?.[kind];
    const beginning = phrase?.slice(0, phrase.length - value.length);
    if (beginning !== undefined) alike.set(beginning, [...(alike.get(beginning) ?? []), value].slice(0, MOST_OF_EACH));
  }
  const phrases = [...alike].map(([beginning, values]) => {
    const shared =
      values.length > 1 ? beginning.replace(/^(\p{L}+) is called/u, (_, who) => `${MANY[who] ?? `${who}s`} are called`) : beginning;
    return { text: shared + listed(values), values };
  });
  return phrases.slice(0, MOST_OF_EACH);
}

/** The paragraph that sums up how Zelu sees the user. All of it is known: what was filled in is highlighted. */
export function portraitOf(known: readonly PersonalFact[], topic: string | undefined): Portrait {
  // Where somebody lives and works says more of them than what they prefer.
  const sorted = known.toSorted((one, other) => Number(!one.only) - Number(!other.only));
  const you = phrasesOf(sorted, 'you');
  const your = phrasesOf(known, 'your');
  const values = [...you, ...your].flatMap((phrase) => phrase.values);
  if (values.length < FEWEST) return { text: '', highlights: [] };
  const isNew = topic !== undefined && !values.some((value) => value.toLowerCase() === topic.toLowerCase());
  const sentences = [
    you.length > 0 && `You ${listed(you.map(({ text }) => text))}.`,
    your.length > 0 && `${capitalized(listed(your.map(({ text }) => `your ${text}`)))}.`,
    isNew && `Lately you talked most about ${topic}.`,
  ];
  return { text: sentences.filter(Boolean).join(' '), highlights: [...values, ...(isNew ? [topic] : [])] };
}
