import type { Candidate, Terms } from './terms.ts';
import { BEGIN, END, textOf } from './tokens.ts';
import { likelihoodOf, type Token, type Writer, type Writing } from './writer.ts';

/** The user's own terms are rarely what a model of English writes first. They are tried where they could have been said. */

/** So many tokens could have been written in place of a term. */
const LONGEST = 12;
/** Words that are so likely for each of their tokens were said, however much a term sounds like them. */
const CERTAIN = -0.1;

/** Puts each term where the whole text is likelier with it, given what it has ahead of other words. */
export async function tryTerms(text: Writing, writer: Writer, terms: Terms): Promise<Writing> {
  for (let place = 0; place < text.tokens.length; place++) {
    const found = await termAt(place, text, writer, terms);
    if (!found) continue;
    text = found.text;
    place += found.length - 1;
  }
  return text;
}

async function termAt(place: number, text: Writing, writer: Writer, terms: Terms): Promise<{ text: Writing; length: number } | undefined> {
  const near = text.tokens[place]?.near;
  if (!near) return undefined;
  const following = text.tokens.slice(place, place + LONGEST).filter(({ token }) => token !== END);
  const words = textOf(following.map(({ token }) => token)).split(' ');
  for (const candidate of terms.candidates(near, words)) {
    const { tokens } = candidate;
    if (tokens.every((token, at) => text.tokens[place + at]?.token === token)) continue;
    const better = await textWith(candidate, place, text, writer);
    if (better) return { text: better, length: tokens.length };
  }
  return undefined;
}

/** The text with a term from a place on, if that makes it likelier. */
async function textWith({ tokens, bonus, behind }: Candidate, place: number, text: Writing, writer: Writer): Promise<Writing | undefined> {
  // What is written there already may be so certain that nothing can be likelier.
  const most = bonus - likelihood(text.tokens.slice(place, place + tokens.length + 2));
  if (behind >= most) return undefined;
  const step = await writer.read([text.tokens[place - 1]?.token ?? BEGIN, ...tokens.slice(0, -1)], text.memory.upTo(place));
  const term = tokens.map(
    (token, at): Token => ({ token, likelihood: likelihoodOf(step.logits(at), token), looks: step.looks(at), isTerm: true }),
  );
  if (-likelihood(term) >= most) return undefined;
  const rest = await writer.goOn({
    last: tokens.at(-1),
    memory: step.memory,
    guess: text.tokens.slice(place + 1).map(({ token }) => token),
    most: writer.most - place - tokens.length,
    isWhole: true,
  });
  const [before, after] = withoutCommonEnd(text.tokens.slice(place), [...term, ...rest.tokens]);
  const replaced = before.slice(0, tokens.length);
  if (likelihood(replaced) >= CERTAIN * replaced.length || likelihood(after) + bonus <= likelihood(before)) return undefined;
  // Who knows the term takes it for as likely as that, and not for something that nobody could understand.
  const known = term.map((each) => ({ ...each, likelihood: Math.min(0, each.likelihood + bonus / term.length) }));
  return { tokens: [...text.tokens.slice(0, place), ...known, ...rest.tokens], memory: rest.memory };
}

const likelihood = (tokens: readonly Token[]) => tokens.reduce((sum, { likelihood }) => sum + likelihood, 0);

function withoutCommonEnd(one: readonly Token[], other: readonly Token[]): [readonly Token[], readonly Token[]] {
  let same = 0;
  while (same < Math.min(one.length, other.length) && one.at(-1 - same)?.token === other.at(-1 - same)?.token) same++;
  return [one.slice(0, one.length - same), other.slice(0, other.length - same)];
}
