import { anyOf, MONTHS, ORDINALS, WEEKDAYS } from '../language/date-words.ts';
import { holds } from '../language/phrases.ts';
import { saidFigures } from '../language/talk/said-figures.ts';
import { written } from '../language/talk/spoken-sentences.ts';
import { DAY_SECONDS, dayOf, fromWall, toWall } from '../language/wall-clock.ts';
import { isDateWord } from '../language/when.ts';
import { capitalized } from '../language/wording.ts';
import type { Session } from '../listening/sessions.ts';
import type { SpokenSentence } from '../recaps/statements.ts';
import { readAhead } from './dates-ahead.ts';

/**
 * Finds where a meeting gives something another day than it had: "It was the fourth." "So that's showing the ninth." People pass these days
 * on, so what isn't sure of both isn't told.
 */

/** Said of the old day. */
const IS_OFF = holds(
  `not happening, not coming, will not pour, is dead, is off, no longer, any more, can not on, ${WEEKDAYS.map((day) => `not ${day}`).join(', ')}, not today, not tomorrow, will not make it`,
);
/** Said of the new one. */
const IS_NEW = holds('now it is, is now, gone to, moves to, moved to, goes to, instead, brought forward to, pushed to, put back to');
/** Said between both. */
const MOVES = holds(
  'moved, move it, move that, moving it, postponed, delayed, rescheduled, rather move, has changed, have changed, slipped',
);

const A_DAY = `(?:${anyOf(WEEKDAYS)}|the (?:${anyOf(ORDINALS)}))`;
/** "It was the nineteenth", "you told me the fourth", "Tuesday it's finished, you said" */
const WAS = new RegExp(
  `(?<!\\p{L})(?:(?:was|were)(?: (?:due|meant|supposed)(?: to \\p{L}+)?(?: here)?)?|you told me|you said|(?:he|she|they)['’]d said)(?: (?:on|for))? (?:${A_DAY}|yesterday)|${A_DAY}.*, you (?:said|told me)(?!\\p{L})`,
  'iu',
);
const INSTEAD_OF = /(?<!\p{L})(?:instead of|rather than)(?!\p{L})/iu;
const AND_NOW = /(?<!\p{L})(?:and|but) now(?!\p{L})/iu;
/** "As of today, yes" and "today is Wednesday" give nothing another day. */
const TODAY = new RegExp(`(?<!\\p{L})(?:as of (?:today|now)|today(?:['’]s| is) ${anyOf(WEEKDAYS)})(?!\\p{L})`, 'giu');

const ANY_DAY = new RegExp(anyOf(WEEKDAYS), 'gu');
/** "Wednesday the tenth" says which one. */
const WITH_DATE = new RegExp(`(?:${anyOf(WEEKDAYS)}),? (?=the (?:${anyOf(ORDINALS)}))`, 'giu');
const ALONE = new RegExp(`\\b(?:the (?:${anyOf(ORDINALS)})(?=[,.?!]|$| (?:is|was)\\b)|yesterday)`, 'giu');
const IN_MONTH = new RegExp(`(?:${anyOf(MONTHS)})`, 'iu');
/** "The third", said on the fifth of what had been planned */
const RECENT_DAYS = 14;
const DAY_MS = DAY_SECONDS * 1000;

/** So many sentences before or after a change, somebody names the other day. */
const NEAR = 8;
/** "Next Tuesday" doesn't tell what comes then. */
const FEWEST_WORDS = 7;
/** So far back, somebody has said what it is about. */
const FAR = 12;
const POINTS = /(?<!\p{L})(?:it|that)(?!\p{L})/iu;
const BEGINS_POINTING = /^(?:(?:so|then|and|but),? )*(?:it|that|this|those|they)(?!\p{L})/iu;
/** "Then Hughes is not today" */
const NAME = new RegExp(`(?<=\\p{L} )(?!${[...WEEKDAYS, ...MONTHS].map(capitalized).join('|')})\\p{Lu}\\p{Ll}`, 'u');
/** So soon, "they've moved it" is said of a day. */
const JUST_BEFORE = 3;

/** As midnights, in milliseconds. */
function daysIn(text: string, { started_at, time_zone }: Session): number[] {
  const dated = text.replace(TODAY, '').replace(WITH_DATE, '');
  const figures = saidFigures(dated).flatMap((figure) => (figure.kind === 'day' ? [figure] : []));
  const alone = [...dated.matchAll(ALONE)].map(({ 0: found, index }) => ({ text: found, at: index }));
  const days = [...figures, ...alone]
    .toSorted((one, other) => one.at - other.at)
    .flatMap(({ text: day }) => {
      const at = /^yesterday$/i.test(day) ? started_at - DAY_SECONDS : readAhead(day, started_at, time_zone);
      return at === undefined ? [] : dayOf(toWall(at, time_zone)).getTime();
    });
  return [...new Set(days)];
}

/** Nothing where it isn't sure which day it was. */
function oldDay(text: string, session: Session): number | undefined {
  const today = dayOf(toWall(session.started_at, session.time_zone));
  // "Monday's not happening, they rang yesterday."
  const days = daysIn(text, session).filter((day) => WAS.test(text) || day >= today.getTime());
  const [day] = days;
  if (day === undefined || days.length > 1) return undefined;
  if (!WAS.test(text) || day < today.getTime()) return day;
  const isDate = new RegExp(anyOf(ORDINALS), 'iu').test(text);
  // "It was Friday" can be the last one, or the next.
  if (!isDate) return undefined;
  const before = new Date(day);
  before.setUTCMonth(before.getUTCMonth() - 1);
  return !IN_MONTH.test(text) && today.getTime() - before.getTime() <= RECENT_DAYS * DAY_MS ? before.getTime() : day;
}

const tell = (said: readonly SpokenSentence[]): string =>
  said
    .map((each, place) => {
      const isOther = each.speaker && each.speaker !== said[place - 1]?.speaker;
      return isOther ? `${place > 0 ? '– ' : ''}${each.speaker}: ${written(each)}` : written(each);
    })
    .join(' ');

export interface ChangedDate {
  /** As it was said: the old day, what became of it, and the new one. */
  readonly text: string;
  /** When the old day and the new one begin, in seconds. */
  readonly old: number;
  readonly day: number;
}

interface Change {
  readonly old: number;
  readonly day: number;
  readonly places: readonly number[];
}

export function changedDates(sentences: readonly SpokenSentence[], session: Session): ChangedDate[] {
  const texts = sentences.map(written);
  const days = texts.map((text) => daysIn(text, session));
  const today = dayOf(toWall(session.started_at, session.time_zone)).getTime();
  const speakers = sentences.map(({ speaker }) => speaker.toLowerCase()).join(' ');
  const thingsOf = (place: number) =>
    (sentences[place]?.things ?? []).filter((thing) => !isDateWord(thing) && !ORDINALS.includes(thing) && !speakers.includes(thing));
  /** What is asked, or depends on something, isn't settled. */
  const isAsked = (place: number) =>
    sentences[place]?.end === '?' || /(?<!\p{L})(?:if|might|could be|maybe|perhaps)(?!\p{L})/iu.test(texts[place] ?? '');
  /** "He's back on Wednesday" is about something else. */
  const goesOn = (place: number, from: number) => {
    const things = thingsOf(place);
    const before = sentences
      .slice(Math.max(0, from - JUST_BEFORE), from + 1)
      .flatMap((_, at) => thingsOf(Math.max(0, from - JUST_BEFORE) + at));
    return things.length === 0 || /(?<!\p{L})it(?!\p{L})/iu.test(texts[place] ?? '') || things.some((thing) => before.includes(thing));
  };

  /** "They can do Wednesday. Wednesday the tenth." */
  const inFull = (place: number): number => {
    const [weekday] = texts[place]?.toLowerCase().match(ANY_DAY) ?? [];
    const isDated = (each: number) =>
      weekday !== undefined && new RegExp(`${weekday},? (?:the )?(?:${anyOf(ORDINALS)})`, 'iu').test(texts[each] ?? '');
    return [place + 1, place + 2].find(isDated) ?? place;
  };

  function inOne(text: string, place: number): Change | undefined {
    const parts = INSTEAD_OF.test(text)
      ? text.split(INSTEAD_OF).toReversed()
      : AND_NOW.test(text) && WAS.test(text)
        ? text.split(AND_NOW)
        : [];
    const [old, day] = [oldDay(parts[0] ?? '', session), daysIn(parts[1] ?? '', session)];
    return old !== undefined && day[0] !== undefined && day.length === 1 ? { old, day: day[0], places: [place] } : undefined;
  }

  function changeAt(place: number): Change | undefined {
    const text = texts[place] ?? '';
    if (isAsked(place)) return undefined;
    const whole = inOne(text, place);
    if (whole) return whole;
    const own = days[place] ?? [];
    const isOld = IS_OFF.test(text) || WAS.test(text);
    if (!isOld && IS_NEW.test(text) && own.length === 1) {
      const before = texts.findLastIndex((_, at) => at < place && at >= place - NEAR && (days[at]?.length ?? 0) > 0);
      const old = before < 0 ? undefined : oldDay(texts[before] ?? '', session);
      return old !== undefined && own[0] !== undefined && goesOn(place, before) ? { old, day: own[0], places: [before, place] } : undefined;
    }
    if (!isOld && (!MOVES.test(text) || own.length > 0)) return undefined;
    const at =
      own.length > 0
        ? place
        : texts.findLastIndex((_, each) => each < place && each >= place - JUST_BEFORE && (days[each]?.length ?? 0) > 0);
    const old = at < 0 ? undefined : oldDay(texts[at] ?? '', session);
    if (old === undefined) return undefined;
    const isNew = (each: number) => !isAsked(each) && (days[each] ?? []).some((day) => day !== old && day >= today);
    const next = texts.findIndex((_, each) => each > place && each <= place + NEAR && isNew(each));
    const day = days[next]?.[0];
    const full = inFull(next);
    if (day !== undefined && day !== old && goesOn(next, place)) return { old, day: days[full]?.[0] ?? day, places: [at, place, full] };
    // "Next Tuesday." "You told me the fourth."
    const told = texts.findLastIndex((_, each) => each < place && each >= place - JUST_BEFORE && isNew(each));
    const earlier = days[told] ?? [];
    return WAS.test(text) && earlier.length === 1 && earlier[0] !== undefined ? { old, day: earlier[0], places: [told, place] } : undefined;
  }

  /** "The eleventh of March?" says what "I can't on the eleventh" is about. */
  function subjectOf(first: number, old: number): number {
    const near = [...texts.keys()].filter((each) => each < first && each >= first - FAR);
    const tells = (each: number) =>
      (texts[each] ?? '').split(' ').length >= FEWEST_WORDS && (isAsked(each) || !POINTS.test(texts[each] ?? ''));
    return (
      near.findLast((each) => days[each]?.includes(old) && tells(each)) ??
      near.findLast((each) => thingsOf(each).length > 0 && !POINTS.test(texts[each] ?? '')) ??
      near.findLast((each) => thingsOf(each).length > 0) ??
      -1
    );
  }

  const changed: ChangedDate[] = [];
  let told = -1;
  for (const place of texts.keys()) {
    const change = place > told ? changeAt(place) : undefined;
    if (!change || change.old === change.day) continue;
    const [old, day] = [change.old, change.day].map((each) => fromWall(new Date(each), session.time_zone)) as [number, number];
    if (changed.some((other) => other.old === old && other.day === day)) continue;
    const { places } = change;
    const first = Math.min(...places);
    const beginning = texts[first] ?? '';
    const isNamed = thingsOf(first).length > 0 || NAME.test(beginning);
    const isOpen = BEGINS_POINTING.test(beginning) || (!isNamed && beginning.split(' ').length < FEWEST_WORDS);
    const subject = isOpen ? subjectOf(first, change.old) : -1;
    if (isOpen && subject < 0) continue;
    // "Before the next meeting. When is that, the eleventh of March?"
    const isLed = POINTS.test(texts[subject] ?? '') && sentences[subject - 1]?.speaker === sentences[subject]?.speaker;
    const shown = [...places, subject, ...(isLed ? [subject - 1] : [])];
    changed.push({
      text: tell(sentences.filter((_, each) => shown.includes(each))),
      old,
      day,
    });
    told = Math.max(...places);
  }
  return changed;
}
