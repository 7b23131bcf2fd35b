import { lookUp, recordOf, textOf } from '../../../common/loose-values.ts';
import { LONGEST_MERGED_NAME, PEOPLE_QUESTIONS_PATH } from '../../../common/server/api/people.ts';
import { defineZeluQueryOperation } from '../../../common/server/operations.ts';
import { zeluServerSdk } from '../../../common/server/runtime.ts';
import { queryCache } from '../../server/query-cache.ts';
import { createZeluQueryKey, serializeKey } from '../../server/query-keys.ts';
import type { PersonListItem } from '../documents/people-list.ts';

/** Whether two people are one: what the service asks, and what the user answers. */

interface MergeMember {
  readonly name: string;
  /** What they are known for. */
  readonly description: string;
}

interface QuestionOf<Kind extends string> {
  readonly kind: Kind;
  readonly id: string;
  /** Why it is asked. */
  readonly reason: string;
}

export type PeopleMergeQuestion =
  | (QuestionOf<'merge'> & {
      readonly personIds: readonly [upper: string, lower: string];
      /** By id. Whoever the user has met only once is on no list. */
      readonly members: Readonly<Record<string, MergeMember>>;
      readonly proposedName: string;
    })
  /** Several names that may mean the same person. */
  | (QuestionOf<'samePerson'> & { readonly names: readonly string[] });

export interface PeopleMergeQuestionList {
  readonly available: boolean;
  readonly questions: readonly PeopleMergeQuestion[];
  /** How many there are in all, with those that weren't sent. */
  readonly total: number;
}

export interface PeopleMergeCardPerson {
  readonly id: string;
  readonly name: string;
  /** Whether there is a page about them. */
  readonly openable: boolean;
  readonly detail: string;
}

export interface PeopleMergeQuestionView {
  readonly id: string;
  /** The one who remains. */
  readonly upper: PeopleMergeCardPerson;
  readonly lower: PeopleMergeCardPerson;
  readonly reason: string;
}

const listOf = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : []);

function mapQuestion(raw: unknown): PeopleMergeQuestion[] {
  const item = recordOf(raw);
  const [id, reason, type] = [textOf(item.candidate_id), textOf(item.summary), textOf(item.candidate_type)];
  if (!id) return [];
  if (type === 'merge') {
    const [upper, lower] = listOf(item.target_person_ids).map(textOf).filter(Boolean);
    if (!upper || !lower) return [];
    const members = listOf(item.members)
      .map(recordOf)
      .map((member): [string, MergeMember] => {
        return [textOf(member.person_id), { name: textOf(member.display_name), description: textOf(member.description) }];
      });
    const proposedName = textOf(item.display_name);
    return [{ kind: 'merge', id, reason, personIds: [upper, lower], members: Object.fromEntries(members), proposedName }];
  }
  if (type !== 'identity' || textOf(item.review_kind) !== 'same_person') return [];
  const names = listOf(recordOf(item.same_person_review).members)
    .map((member) => textOf(recordOf(member).display_name))
    .filter(Boolean);
  return names.length < 2 ? [] : [{ kind: 'samePerson', id, reason, names }];
}

export function mapQuestions(answer: unknown): PeopleMergeQuestionList {
  const { items, pending_total } = recordOf(answer);
  const questions = listOf(items).flatMap(mapQuestion);
  const pending = typeof pending_total === 'number' && Number.isFinite(pending_total) ? pending_total : 0;
  return { available: true, questions, total: Math.max(pending, questions.length) };
}

/** The cards of a question, with what the list knows of the people. */
export function questionView(question: PeopleMergeQuestion, people: ReadonlyMap<string, PersonListItem>): PeopleMergeQuestionView {
  const { id, reason } = question;
  if (question.kind === 'samePerson') {
    const [upper, lower] = question.names.map((name, at) => ({ id: `${id}:${at}`, name, openable: false, detail: '' }));
    return { id, reason, upper: upper as PeopleMergeCardPerson, lower: lower as PeopleMergeCardPerson };
  }
  const cardOf = (personId: string, proposedName = ''): PeopleMergeCardPerson => {
    const [listed, member] = [people.get(personId), lookUp(question.members, personId)];
    const name = proposedName || listed?.name || member?.name || '';
    return { id: personId, name, openable: listed !== undefined, detail: listed?.headline || member?.description || '' };
  };
  const [upper, lower] = question.personIds;
  return { id, reason, upper: cardOf(upper, question.proposedName), lower: cardOf(lower) };
}

export const peopleQuestionsQuery = defineZeluQueryOperation('memory.peopleMergeQuestions', async () =>
  mapQuestions(await zeluServerSdk.http.post<unknown>(PEOPLE_QUESTIONS_PATH, {})),
);

const queryId = () => serializeKey(createZeluQueryKey(peopleQuestionsQuery));

/** Reads them anew for all who show them. */
export const readPeopleQuestions = () => queryCache.read(queryId(), peopleQuestionsQuery);

const ANSWER_TIMEOUT = { timeoutMs: 30_000 };

/** Sends an answer. `name` is what they are called together. */
export async function answerPeopleMergeQuestion({ kind, id }: PeopleMergeQuestion, same: boolean, name: string): Promise<void> {
  const request = { candidate_id: id };
  if (!same) return void (await zeluServerSdk.memory.personReject(request, ANSWER_TIMEOUT));
  const merged = [...name.trim()].slice(0, LONGEST_MERGED_NAME).join('').trim();
  const named = kind === 'merge' && merged ? { edited_display_name: merged } : {};
  await zeluServerSdk.memory.personConfirm({ ...request, ...named }, ANSWER_TIMEOUT);
}
