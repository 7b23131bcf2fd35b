import * as v from 'valibot';
import type { ServiceContext } from '../context.ts';
import { ApiFailure, NOT_FOUND, NOT_IMPLEMENTED } from '../http.ts';
import { optionalText, requiredText, text } from '../input.ts';
import { CURSOR } from '../row-pages.ts';
import { writeIfRoom } from '../store.ts';
import { TopicAnswers } from './topic-answers.ts';

const MAX_PAGE = 100;
const LONGEST_TITLE = 200;

const ById = v.object({ topic_id: requiredText });
const cursor = v.pipe(
  optionalText,
  v.check((value) => !value || CURSOR.test(value), '"%s" is no cursor'),
);
const limit = (usual: number) => v.optional(v.pipe(v.number(), v.integer(), v.minValue(1), v.maxValue(MAX_PAGE)), usual);

const ListRequest = v.object({
  status: v.optional(text, 'active'),
  query: v.optional(text, ''),
  sort: v.optional(text, 'last_active_desc'),
  cursor,
  limit: limit(30),
});
const DetailRequest = v.object({
  topic_id: requiredText,
  tab: v.optional(v.picklist(['summary', 'task', 'files'], '"%s" is no tab'), 'summary'),
  cursor,
  limit: limit(20),
});
const CardRequest = v.object({ topic_id: requiredText, moment_id: v.nullish(text, '') });
const RenameRequest = v.object({
  topic_id: requiredText,
  title: v.pipe(requiredText, v.maxLength(LONGEST_TITLE, '"%s" is too long')),
});

/** What the user's work is about. */
export function topics(context: ServiceContext): void {
  const { agent, topics } = context;
  const answers = new TopicAnswers(context);
  const require = (account: number, id: string) => {
    const topic = topics.find(account, id);
    if (!topic) throw new ApiFailure(NOT_FOUND, 'This topic is gone.');
    return topic;
  };

  agent
    .on('POST /agent/topic-list', ListRequest, ({ account, body: { status, sort, query, ...request } }) => {
      if (status !== 'active' || sort !== 'last_active_desc')
        throw new ApiFailure(NOT_IMPLEMENTED, 'there is only the list of active topics');
      return answers.list(account, query, request);
    })
    .on('POST /agent/topic-detail', DetailRequest, ({ account, body: { topic_id, tab, ...request } }) => {
      const topic = require(account, topic_id);
      // First, or its page would show for a moment that it is new.
      writeIfRoom(() => topics.open(topic));
      return answers.detail(require(account, topic_id), tab, request);
    })
    .on('POST /agent/topic-card-detail', CardRequest, ({ account, body: { topic_id, moment_id } }) =>
      answers.cardDetail(require(account, topic_id), moment_id),
    )
    .on('POST /agent/topic-rename', RenameRequest, ({ account, body: { topic_id, title } }) => {
      topics.rename(require(account, topic_id), title);
      return { renamed: true };
    })
    .on('POST /agent/topic-delete', ById, ({ account, body }) => {
      // Another window may have done so already.
      const topic = topics.find(account, body.topic_id);
      if (topic) topics.forget(topic);
      return { deleted: true };
    });
}
