import { anyOf, ORDINALS, WEEKDAYS } from '../language/date-words.ts';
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
  they have changed, has changed, will not make it, now it is, is now, not today, not tomorrow, ${WEEKDAYS.map((day) => `not ${day}`).join(', ')}`);
/** Said of the old day, after the new one. */
const WAS_TOLD = holds('you told me, was due, was meant to, were meant to, was supposed to, were supposed to');
/** So many sentences after the old day, the new one is named. */
const NEAR = 8;
/** The change is told right before it. */
const RIGHT_BEFORE = 3;
const ANY_DAY = new RegExp(anyOf(WEEKDAYS), 'gu');
/** "Wednesday the tenth" says which one. */
const WITH_DATE = new RegExp(`(?:${anyOf(WEEKDAYS)}),? (?=the (?:${anyOf(ORDINALS)}))`, 'giu');
const ALONE = new RegExp(`\\b(?:the (?:${anyOf(ORDINALS)})(?=[,.?!]|$)|yesterday)`, 'giu');

/** As midnights, in milliseconds. */
function daysIn(text: string, saidAt: number, timeZone: string): number[] {
  const said = [
    ...(text.match(ALONE) ?? []),
    ...saidFigures(text.replace(WITH_DATE, '')).flatMap((figure) => (figure.kind === 'day' ? figure.text : [])),
  ];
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
const FEWEST_WORDS = 6;

const JUST_AFTER = 2;
const weekdaysIn = (text: string): readonly string[] => text.toLowerCase().match(ANY_DAY) ?? [];

export interface ChangedDate {
  /** As it was said: the old day, what became of it, and the new one. */
  readonly text: string;
  /** When the new day begins, in seconds. */
  readonly day: number;
}

export function changedDates(sentences: readonly SpokenSentence[], { started_at, time_zone }: Session): ChangedDate[] {
  const texts = sentences.map(written);
  const days = texts.map((text) => daysIn(text, started_at, time_zone));
  const today = dayOf(toWall(started_at, time_zone)).getTime();
  const speakers = sentences.map(({ speaker }) => speaker.toLowerCase()).join(' ');
  const namesThing = ({ things }: SpokenSentence) =>
    things.some((thing) => !isDateWord(thing) && !ORDINALS.includes(thing) && !speakers.includes(thing));
  const isChange = (text: string) => CHANGES.test(text);
  /** "They can do Wednesday. Wednesday the tenth." */
  const inFull = (place: number) => {
    const [weekday] = weekdaysIn(texts[place] ?? '').slice(-1);
    const next = texts.slice(place + 1, place + 1 + JUST_AFTER).findIndex((text) => weekday && weekdaysIn(text).includes(weekday));
    return next < 0 || days[place + 1 + next]?.length === 0 ? place : place + 1 + next;
  };
  const changed: ChangedDate[] = [];
  let told = -1;
  for (const [at, said] of sentences.entries()) {
    const first = days[at]?.at(-1);
    if (at <= told || first === undefined || first < today || said.end === '?') continue;
    const from = Math.max(told + 1, at - NEAR);
    // "They rang yesterday" tells of no day that has changed.
    const isOld = (day: number, place: number) => day !== first && (day >= today || WAS_TOLD.test(texts[place] ?? ''));
    const old = days.findLastIndex((each, place) => place >= from && place <= at && each.some((day) => isOld(day, place)));
    const change = texts.findLastIndex((text, place) => place >= Math.max(from, at - RIGHT_BEFORE) && place <= at && isChange(text));
    if (old < 0 || change < 0) continue;
    const isToldBack = old < at && WAS_TOLD.test(texts[at] ?? '');
    const place = isToldBack ? at : inFull(at);
    const isNamed = [old, change, place].some((each) => sentences[each] && namesThing(sentences[each]));
    const isShort = (texts[old] ?? '').split(' ').length < FEWEST_WORDS;
    const subject = isShort && !isNamed ? sentences.slice(0, old).findLastIndex(namesThing) : -1;
    // "She'll tell me tomorrow. The opening has moved."
    const isBeside =
      old < change && sentences[change] !== undefined && namesThing(sentences[change]) && !(sentences[old] && namesThing(sentences[old]));
    const day = days[isToldBack ? old : place]?.at(-1) ?? first;
    changed.push({
      text: tell(sentences.filter((_, each) => [subject, isBeside ? place : old, change, place].includes(each))),
      day: fromWall(new Date(day), time_zone),
    });
    told = place;
  }
  return changed;
}
