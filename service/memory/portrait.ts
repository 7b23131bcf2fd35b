import { capitalized, listed } from '../language/wording.ts';
import type { Portrait } from './documents.ts';
import type { PersonalFact } from './personal-facts.ts';

const FEWEST = 2;
/** More of them make no sentence that anybody likes to read. */
const MOST_OF_EACH = 4;

/** The paragraph that sums up how Zelu sees the user. All of it is known: what was filled in is highlighted. */
export function portraitOf(known: readonly PersonalFact[], topic: string | undefined): Portrait {
  // Where somebody lives and works says more of them than what they prefer.
  const you = known
    .filter(({ tells }) => tells && 'you' in tells)
    .toSorted((one, other) => Number(!one.only) - Number(!other.only))
    .slice(0, MOST_OF_EACH);
  const your = known.filter(({ tells }) => tells && 'your' in tells).slice(0, MOST_OF_EACH);
  const told = [...you, ...your];
  if (told.length < FEWEST) return { text: '', highlights: [] };
  const phrases = (facts: readonly PersonalFact[]) => facts.flatMap(({ tells }) => (tells ? Object.values(tells) : []));
  const isNew = topic !== undefined && !told.some(({ value }) => value.toLowerCase() === topic.toLowerCase());
  const sentences = [
    you.length > 0 && `You ${listed(phrases(you))}.`,
    your.length > 0 && `${capitalized(listed(phrases(your).map((phrase) => `your ${phrase}`)))}.`,
    isNew && `Lately you talked most about ${topic}.`,
  ];
  return { text: sentences.filter(Boolean).join(' '), highlights: [...told.map(({ value }) => value), ...(isNew ? [topic] : [])] };
}
