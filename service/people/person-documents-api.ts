import type { AddressInfo } from 'node:net';
import { setTimeout as sleep } from 'node:timers/promises';
import * as v from 'valibot';
import {
  LONGEST_MERGED_NAME,
  PEOPLE_DELETE_PATH,
  PEOPLE_LIST_PATH,
  PEOPLE_MERGE_PATH,
  PEOPLE_QUESTIONS_PATH,
  PERSON_AVATAR_PATH,
  PERSON_CONFIRM_PATH,
  PERSON_EDIT_PATH,
  PERSON_PATH,
  PERSON_REJECT_PATH,
  PERSON_RENAME_PATH,
  type PeopleListAnswer,
  type PersonAvatarAnswer,
} from '../../common/server/api/people.ts';
import { ERROR_INVALID_FIELD } from '../../common/server/errors.ts';
import { isVisibleText } from '../../common/visible-text.ts';
import { isPicturePath, toPictureAddress, toPicturePath } from '../accounts/pictures.ts';
import type { ServiceContext } from '../context.ts';
import { ApiFailure } from '../http.ts';
import { boolean, integer, optionalInteger, optionalText, requiredText, text } from '../input.ts';
import { toPage } from '../row-pages.ts';
import { PeopleDiscovery } from './discovery.ts';
import { MergeQuestions } from './merge-questions.ts';

const USUAL_PAGE = 50;
const LONGEST_PAGE = 100;
const LONGEST_NAME = 200;
const LONGEST_HEADLINE = 200;

const name = v.pipe(requiredText, v.maxLength(LONGEST_NAME, '"%s" is too long'), v.check(isVisibleText, '"%s" is missing'));
/** Ids of people are numbers here, and texts for all others. */
const personId = v.pipe(requiredText, v.transform(Number), v.safeInteger('"%s" is no id'));
const personIds = v.pipe(v.array(personId), v.minLength(1, '"%s" is empty'));

const List = v.object({ cursor: v.nullish(text, null), limit: optionalInteger });
const Person = v.object({ person_id: personId });
const Edit = v.variant('action', [
  v.object({
    ...{ action: v.literal('replace'), person_id: requiredText, rev: text, text },
    headline: v.optional(v.pipe(text, v.maxLength(LONGEST_HEADLINE, '"%s" is too long'))),
    title: v.optional(v.pipe(text, v.maxLength(LONGEST_NAME, '"%s" is too long'))),
  }),
  v.object({ action: v.literal('resolve_conflict'), person_id: requiredText, rev: text, entry_id: requiredText, accept: boolean }),
]);
const Merge = v.object({ person_ids: personIds, target_person_id: personId });
const Question = v.object({ candidate_id: requiredText, edited_display_name: optionalText });

/** For changes of a document that come from elsewhere while somebody reads or edits it. */
const OutsideChange = v.object({
  account: integer,
  person_id: personId,
  text: optionalText,
  proposal: v.optional(v.object({ line: text, text })),
});

/** What Zelu knows about the people whom the user meets, who can read and change it. */
export function personDocuments(context: ServiceContext): void {
  const { agent, api, broker, control, guests, identity, people, personDocuments, promises } = context;
  const discovery = new PeopleDiscovery(context);
  const questions = new MergeQuestions(context);
  guests.begin();
  promises.begin();

  const toAddress = (path: string) => path && toPictureAddress(path, (api.http.address() as AddressInfo).port);
  const withPhoto = <T extends { readonly avatar: string }>(answer: T): T => ({ ...answer, avatar: toAddress(answer.avatar) });

  /** Operators can have the next answer to a question refused, so many milliseconds after it came. */
  const refuseLate = async () => {
    const milliseconds = control.take<number>('refusePeopleAnswerAfter');
    if (milliseconds === undefined) return;
    await sleep(milliseconds);
    throw new ApiFailure(50000, 'refused by the control interface', { status: 500 });
  };

  agent
    .on(`POST ${PEOPLE_LIST_PATH}`, List, ({ account, body: { cursor, limit } }): PeopleListAnswer => {
      personDocuments.update(account);
      const found = toPage(
        { limit: Math.min(Math.max(limit ?? USUAL_PAGE, 1), LONGEST_PAGE), cursor },
        (limit, after) => people.listed(account, limit, after),
        ({ met_at: time, id }) => ({ time, id }),
        (person) => withPhoto(personDocuments.card(person)),
      );
      return { people: found, discovery: discovery.of(account) };
    })
    .on(`POST ${PERSON_PATH}`, Person, ({ account, body }) => withPhoto(personDocuments.read(account, body.person_id)))
    .on(`POST ${PERSON_EDIT_PATH}`, Edit, ({ account, body }) =>
      withPhoto(body.action === 'replace' ? personDocuments.replace(account, body) : personDocuments.resolve(account, body)),
    )
    .on(`POST ${PEOPLE_DELETE_PATH}`, v.object({ person_ids: personIds }), ({ account, body }) => {
      for (const path of personDocuments.delete(account, body.person_ids)) identity.pictures.remove(account, path);
      return {};
    })
    .on(`POST ${PEOPLE_MERGE_PATH}`, Merge, ({ account, body }) => personDocuments.merge(account, body.person_ids, body.target_person_id))
    .on(`POST ${PERSON_RENAME_PATH}`, v.object({ person_id: personId, display_name: name }), ({ account, body }) => {
      personDocuments.rename(account, body.person_id, body.display_name);
      return {};
    })
    .on(
      `POST ${PERSON_AVATAR_PATH}`,
      v.object({ person_id: personId, avatar_url: requiredText }),
      ({ account, body }): PersonAvatarAnswer => {
        const path = toPicturePath(body.avatar_url);
        // Pages load a photo by itself: it comes from nowhere else.
        if (!isPicturePath(path)) throw new ApiFailure(ERROR_INVALID_FIELD, '"avatar_url" is no picture that was uploaded');
        const before = personDocuments.setAvatar(account, body.person_id, path);
        if (before && before !== path) identity.pictures.remove(account, before);
        return { person: { avatar: toAddress(path) } };
      },
    )
    .on(`POST ${PEOPLE_QUESTIONS_PATH}`, ({ account }) => questions.list(account))
    .on(`POST ${PERSON_CONFIRM_PATH}`, Question, async ({ account, body: { candidate_id, edited_display_name } }) => {
      await refuseLate();
      return questions.confirm(account, candidate_id, edited_display_name?.trim().slice(0, LONGEST_MERGED_NAME));
    })
    .on(`POST ${PERSON_REJECT_PATH}`, Question, async ({ account, body }) => {
      await refuseLate();
      questions.reject(account, body.candidate_id);
      return {};
    });

  api.onPrivate('POST /control/person', OutsideChange, ({ body: { account, person_id, text, proposal } }) =>
    broker.commit(() => {
      const { rev } = personDocuments.read(account, person_id);
      if (text !== undefined) personDocuments.replace(account, { action: 'replace', person_id: String(person_id), text, rev });
      if (proposal) personDocuments.propose(account, person_id, proposal.line, proposal.text);
    }),
  );
}
