import { anyOf, ORDINALS } from '../language/date-words.ts';
import { holds } from '../language/phrases.ts';
import { saidFigures } from '../language/talk/said-figures.ts';
import { written } from '../language/talk/spoken-sentences.ts';
import { DAY_SECONDS, dayOf, fromWall, toWall } from '../language/wall-clock.ts';
import { isDateWord, readWhen } from '../language/when.ts';
import type { Session } from '../listening/sessions.ts';
import type { SpokenSentence } from '../recaps/statements.ts';

/** Finds where a meeting gives something another day than it had: "It was the fourth." "So that's showing the ninth." */

/** Said where a day doesn't hold any more. */
const CHANGES =
  holds(`moved, move it, move that, moves to, moving it, pushed, push it, put back, postponed, delayed, brought forward, bring it forward, slipped, slips,
  shifted, rescheduled, gone to, no longer, instead, not happening, was meant to, were meant to, was supposed to, were supposed to, was due, you told me, rather move,
  they have changed, has changed, will not make it, now it is, is now`);
/** So many sentences after the old day, the new one is named. */
const NEAR = 8;
/** The change is told right before it. */
const RIGHT_BEFORE = 3;
const ALONE = new RegExp(`\\b(?:the (?:${anyOf(ORDINALS)})(?=[,.?!]|$)|yesterday)`, 'giu');

/** As midnights, in milliseconds. */
function daysIn(text: string, saidAt: number, timeZone: string): number[] {
  const said = [...(text.match(ALONE) ?? []), ...saidFigures(text).flatMap((figure) => (figure.kind === 'day' ? figure.text : []))];
  return said.flatMap((day) => {
    const at = /^yesterday$/i.test(day) ? saidAt - DAY_SECONDS : readWhen(day, saidAt, timeZone)?.at;
    return at === undefined ? [] : dayOf(toWall(at, timeZone)).getTime();
  });
}

const tell = (said: readonly SpokenSentence[]): string =>
  said
    .map((each, place) => {
      const isOther = each.speaker && each.speaker !== said[place - 1]?.speaker;
      return isOther ? `${place > 0 ? '– ' : ''}${each.speaker}: ${written(each)}` : written(each);
    })
    .join(' ');

/** "Next Tuesday" doesn't tell what comes then. */
const FEWEST_WORDS = 4;

export interface ChangedDate {
  /** As it was said: the old day, what became of it, and the new one. */
  readonly text: string;
  /** When the new day begins, in seconds. */
  readonly day: number;
}

export function changedDates(sentences: readonly SpokenSentence[], { started_at, time_zone }: Session): ChangedDate[] {
  const days = sentences.map((said) => daysIn(written(said), started_at, time_zone));
  const today = dayOf(toWall(started_at, time_zone)).getTime();
  const speakers = sentences.map(({ speaker }) => speaker.toLowerCase()).join(' ');
  const namesThing = ({ things }: SpokenSentence) => things.some((thing) => !isDateWord(thing) && !speakers.includes(thing));
  const changed: ChangedDate[] = [];
  let told = -1;
  for (const [place, said] of sentences.entries()) {
    const day = days[place]?.at(-1);
    if (day === undefined || day < today || said.end === '?') continue;
    const from = Math.max(told + 1, place - NEAR);
    // "They rang yesterday" tells of no day that has changed.
    const isOld = (each: number, at: number) => each !== day && (each >= today || CHANGES.test(written(sentences[from + at] ?? said)));
    const old = days.slice(from, place + 1).findLastIndex((each, at) => each.some((other) => isOld(other, at)));
    const change = sentences.slice(Math.max(from, place - RIGHT_BEFORE), place + 1).findLastIndex((each) => CHANGES.test(written(each)));
    if (old < 0 || change < 0) continue;
    const places = [from + old, Math.max(from, place - RIGHT_BEFORE) + change, place];
    const isShort = (sentences[from + old]?.words ?? '').split(' ').length < FEWEST_WORDS;
    const subject = isShort ? sentences.slice(0, from + old).findLastIndex(namesThing) : -1;
    const quoted = sentences.filter((_, at) => at === subject || places.includes(at));
    changed.push({ text: tell(quoted), day: fromWall(new Date(day), time_zone) });
    told = place;
  }
  return changed;
}
