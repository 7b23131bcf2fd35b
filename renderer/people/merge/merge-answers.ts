import type { PeopleMergeQuestion, PeopleMergeQuestionList } from './merge-questions.ts';

/**
 * Which questions wait while answers are on their way. The dialog moves on before an answer is saved, so that a failure can
 * come before or after the next pair is asked. Whoever is being asked about stays until that is answered: a "Yes" that was
 * meant for them must never reach others.
 */
export interface MergeAnswers {
  /** What the dialog asks now. It stays, even if the service doesn't ask it any more. */
  readonly asked?: PeopleMergeQuestion | undefined;
  readonly answered: ReadonlySet<string>;
  /** Their answers failed before the dialog moved on. */
  readonly unsaved: ReadonlySet<string>;
  /** Their answers failed later. They come back after all others. */
  readonly returned: readonly string[];
}

export const NO_ANSWERS: MergeAnswers = { answered: new Set(), unsaved: new Set(), returned: [] };

const without = <T>(set: ReadonlySet<T>, value: T): ReadonlySet<T> => new Set([...set].filter((each) => each !== value));

export const ask = (state: MergeAnswers, asked: PeopleMergeQuestion | undefined): MergeAnswers => ({ ...state, asked });

/** An answer is on its way. What became of an earlier one doesn't count any more. */
export const begin = (state: MergeAnswers, id: string): MergeAnswers => ({ ...state, unsaved: without(state.unsaved, id) });

export function fail(state: MergeAnswers, id: string): MergeAnswers {
  if (!state.answered.has(id)) return { ...state, unsaved: new Set([...state.unsaved, id]) };
  return { ...state, answered: without(state.answered, id), returned: [...state.returned.filter((each) => each !== id), id] };
}

/** The dialog moves on. */
export function finish(state: MergeAnswers, id: string): MergeAnswers {
  const isUnsaved = state.unsaved.has(id);
  const next = { ...state, unsaved: without(state.unsaved, id) };
  return isUnsaved ? next : { ...next, asked: undefined, answered: new Set([...state.answered, id]) };
}

/** The questions to ask, in their order. */
export function waitingQuestions(list: PeopleMergeQuestionList | undefined, state: MergeAnswers): readonly PeopleMergeQuestion[] {
  const { asked, answered, returned } = state;
  const listed = (list?.available ? list.questions : []).filter(({ id }) => !answered.has(id));
  const first = listed.find(({ id }) => id === asked?.id) ?? asked;
  const others = listed.filter(({ id }) => id !== first?.id);
  const place = ({ id }: PeopleMergeQuestion) => returned.indexOf(id);
  return [...(first ? [first] : []), ...others.toSorted((one, other) => place(one) - place(other))];
}

/** How many are left, with those that weren't sent. */
export function countRemaining(list: PeopleMergeQuestionList | undefined, { answered }: MergeAnswers, waiting: number): number {
  if (!list?.available) return waiting;
  return Math.max(waiting, list.total - list.questions.filter(({ id }) => answered.has(id)).length);
}
