import { holds } from '../language/phrases.ts';
import { likelyKinds, type Weights } from '../language/regression.ts';
import { fold } from '../language/stem.ts';
import { groupOf } from '../language/word-groups.ts';
import { featuresOf as featuresOfWork } from './asked-work.ts';
import { isSchedule, meetingTimeOf } from './plan.ts';
import { readTimes } from './read-times.ts';
import { jobsNamedIn } from './read-work.ts';
import kinds from './standing-kinds.json' with { type: 'json' };
import isOne from './standing-orders.json' with { type: 'json' };

/**
 * Reads which messages want something told again and again without saying so by "every" and a time: "if he doesn't send it, let me know".
 * It is learned from what many people ask for, and from what they type all day that asks for nothing of that.
 */

/** In the order of the weights. */
export const STANDING = [
  'own-promises',
  'promises-of-others',
  'open',
  'dates',
  'status',
  'tasks',
  'agenda',
  'agenda todos',
  'todos',
  'decisions',
  'questions',
  'meetings',
  'watch',
  'touch',
  'beyond',
] as const;
export type Standing = (typeof STANDING)[number];

export interface StandingWeights {
  /** Whether it is such an order at all. */
  readonly isOne: Weights;
  /** What of all that it wants. */
  readonly kinds: Weights;
}

/** What somebody asks who wants to be told, in a few words that mean the same. */
const ASKS =
  holds(`tell/show/give/send/write/read/text/warn/poke/nudge/nag/ping/alert/remind me, let me know, want/like/need/have to know/hear/see, shout, say, list,
  keep an eye, keep track, keep me, watch, a list, a nudge, a poke, do me, do not let me, sum up`);
export const CONDITION = holds('if, when, whenever, once, as soon as, every time, each time, anybody, anyone, somebody, someone');
const WHAT = holds('what, who, whom, which, whatever, whoever, anything, everything, whose');

/** The form of an order that holds from then on: what it waits for, and that it wants to be told. */
function formOf(text: string): string {
  const { when, choices, unclear } = readTimes(text);
  const isTimed = when ?? choices?.[0];
  const time = isTimed ? (isSchedule(isTimed) ? 'schedule' : (meetingTimeOf(isTimed)?.side ?? 'other')) : unclear ? 'unclear' : 'none';
  return [time, ASKS.test(text) && 'asks', CONDITION.test(text) && 'if', WHAT.test(text) && 'what'].filter(Boolean).join(' ');
}

export function featuresOf(text: string): string[] {
  const words = fold(text.replace(/’/g, "'")).match(/[\p{L}]+/gu) ?? [];
  const groups = words.flatMap((word) => groupOf(word) ?? []);
  const form = formOf(text);
  return [
    ...new Set([
      ...featuresOfWork(text, jobsNamedIn(text)),
      ...groups.map((group) => `group ${group}`),
      `form ${form}`,
      ...form.split(' ').map((part) => `has ${part}`),
    ]),
  ];
}

const LEARNT: StandingWeights = { isOne: isOne as Weights, kinds: kinds as Weights };

/** What somebody most likely wants who wants to be told, and how likely it is that the message wants that at all. */
export function readStanding(text: string, { isOne, kinds }: StandingWeights = LEARNT) {
  const features = featuresOf(text);
  const likely = likelyKinds(features, kinds, STANDING.length);
  const most = Math.max(...likely);
  return { kind: STANDING[likely.indexOf(most)] as Standing, sure: most, share: likelyKinds(features, isOne, 2)[1] ?? 0 };
}

/** Whether a message wants to be told something from then on. */
export const isStanding = (text: string): boolean => (likelyKinds(featuresOf(text), LEARNT.isOne, 2)[1] ?? 0) > 0.5;
