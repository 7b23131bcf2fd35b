import * as v from 'valibot';
import type { TaskDetailRecord, TaskRecord, TaskResource } from '../../common/server/api/tasks.ts';
import { SEARCHES } from '../assistant/searches/searches.ts';
import type { ServiceContext } from '../context.ts';
import { ApiFailure, NOT_FOUND, NOT_IMPLEMENTED } from '../http.ts';
import { optionalInteger, requiredText, text } from '../input.ts';
import { wordsOf } from '../language/language.ts';
import { toActivityRecord } from './activities.ts';
import { Collecting, searchesOf } from './collecting.ts';
import { describeGoal, summaryOf } from './describe-task.ts';
import { followUpsOf, NEXT_SEARCH } from './follow-ups.ts';
import { toTaskCard, wordsField } from './task-card.ts';
import { type Answers, TASK_VERBS, type Task, type TaskVerb, titleOfTask } from './tasks.ts';
import { keepWaitingTodos } from './waiting-todos.ts';

const MAX_PAGE = 100;
const MAX_ACTIVITY = 200;

const ById = v.object({ id_str: requiredText });
const DetailRequest = v.object({ id_str: requiredText, activity_limit: optionalInteger });
const FollowUp = v.object({ id_str: requiredText, follow_up_id: requiredText });
const ListRequest = v.object({ limit: optionalInteger, offset: optionalInteger });
const CardForm = v.object({ id_str: requiredText, form: v.record(text, v.unknown(), '"%s" is no form') });
const OtherAction = v.object({ id_str: requiredText, action: requiredText });

/** What the fields of the task's card mean. An answer to a plain question stands for the words to look for. */
function readAnswers(task: Task, form: Readonly<Record<string, unknown>>): Answers {
  const { places, answer = form[wordsField(task)] } = form;
  const chosen = Array.isArray(places) ? SEARCHES.map(({ name }) => name).filter((name) => places.includes(name)) : [];
  const subject = typeof answer === 'string' ? answer.replace(/\s+/g, ' ').trim() : '';
  return { ...(chosen.length > 0 && { places: chosen }), ...(wordsOf(subject).length > 0 && { subject }) };
}

/** What Zelu does for the user over a while. */
export function tasks(context: ServiceContext): void {
  const { agent, chats, files, tasks, topics, control } = context;
  keepWaitingTodos(context);
  const collecting = new Collecting(context, {
    takeFailure: () => control.take('failTask') === true,
    pace: () => control.get<number>('taskPace'),
  });
  collecting.resumeAll();

  const topicOf = ({ account, id }: Task) => topics.ofSource({ account, kind: 'task', ref: String(id) })[0];
  const toRecord = (task: Task): TaskRecord => {
    const file = files.find(task.account, task.resource);
    const topic = topicOf(task);
    return {
      id_str: String(task.id),
      status: task.status,
      title: titleOfTask(task),
      target: describeGoal(task, searchesOf(task)),
      refer_ids: {
        ...(task.parent !== null && { parent_task_id: String(task.parent) }),
        ...(topic && { topic_id: String(topic.id) }),
      },
      refer_context: {},
      create_scene: 'normal',
      created_at: task.created_at,
      updated_at: task.updated_at,
      ...(task.status === 'done' && { output_summary: summaryOf(task) }),
      output_resource_id_strs: file ? [file.id] : [],
      output_resource_name: file ? [file.name] : [],
      output_resource_type: file ? [file.type] : [],
    };
  };
  /** One that was deleted is named by its id alone. */
  const toResource = (account: number, id_str: string): TaskResource => {
    const file = files.find(account, id_str);
    return file ? { id_str, name: file.name, res_type: file.type, update_at: file.updated_at } : { id_str };
  };
  const act = (account: number, id: string, verb: TaskVerb) => {
    const task = tasks.act(account, id, verb);
    void collecting.work(task.id);
    return toRecord(task);
  };

  for (const verb of TASK_VERBS) agent.on(`POST /agent/task-${verb}`, ById, ({ account, body }) => act(account, body.id_str, verb));
  agent
    .on('POST /agent/task-action', OtherAction, ({ account, body: { id_str, action } }) => {
      const verb = TASK_VERBS.find((each) => each === action);
      if (!verb) throw new ApiFailure(NOT_IMPLEMENTED, `no task can do "${action}"`);
      return act(account, id_str, verb);
    })
    .on('POST /agent/task-card-form', CardForm, ({ account, body: { id_str, form } }) =>
      toRecord(tasks.answer(account, id_str, readAnswers(tasks.find(account, id_str), form))),
    )
    .on('POST /agent/task-card-data', ById, ({ account, body }) => {
      const task = tasks.find(account, body.id_str);
      return toTaskCard(task, files.find(account, task.resource)?.name, topicOf(task));
    })
    .on('POST /agent/task-list', ListRequest, ({ account, body: { limit = MAX_PAGE, offset = 0 } }) => ({
      task_list: tasks.list(account, { limit: Math.min(MAX_PAGE, Math.max(0, limit)), offset: Math.max(0, offset) }).map(toRecord),
    }))
    .on('POST /agent/task-detail', DetailRequest, ({ account, body: { id_str, activity_limit = MAX_ACTIVITY } }): TaskDetailRecord => {
      const task = tasks.find(account, id_str);
      const activity = tasks.activities.recent(task, Math.min(MAX_ACTIVITY, Math.max(0, activity_limit)));
      return {
        ...toRecord(task),
        chat_id: chats.findOfTask(account, id_str)?.id ?? 0,
        follow_ups: followUpsOf(task, context),
        activity: activity.map(toActivityRecord),
        resources: task.resource ? [toResource(account, task.resource)] : [],
      };
    })
    .on('POST /agent/task-follow-up', FollowUp, ({ account, body: { id_str, follow_up_id } }) => {
      const task = tasks.find(account, id_str);
      const isOffered = follow_up_id === NEXT_SEARCH && followUpsOf(task, context).some(({ id }) => id === follow_up_id);
      if (!isOffered) throw new ApiFailure(NOT_FOUND, 'there is no such follow-up');
      const next = tasks.followUp(task);
      void collecting.work(next.id);
      return { task: toRecord(next) };
    })
    .on('POST /agent/task-delete', ById, ({ account, body }) => {
      tasks.delete(account, body.id_str);
      return { deleted: true };
    });
}
