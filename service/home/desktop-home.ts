import { setImmediate as nextTurn } from 'node:timers/promises';
import type { DesktopHome, DesktopHomeInsight, DesktopHomeOutput, DesktopHomeRoutine, DesktopHomeTask } from '../../common/desktop-home.ts';
import type { HomeDeliveryItem } from '../../common/home-feed.ts';
import { dayOf, toWall } from '../../common/wall-clock.ts';
import type { ServiceContext } from '../context.ts';
import { now } from '../store.ts';
import { agendaDay } from './agenda.ts';
import { remindersOf } from './finished-tasks.ts';
import { readFeed, TOP } from './items.ts';

/** The home page for accounts without the feed. It shows the same, sorted by what it is. */

const MOST_TASKS = 6;
const MOST_ROUTINES = 4;
/** Of each routine; the others are counted. */
const MOST_OUTPUTS = 2;
const MOST_INSIGHTS = 12;
/** What is further down in the feed is no news. */
const MOST_READ = 300;
/** So many items are read before others get their turn. */
const SLICE = 20;

const dateOf = (time: number, timezone: string) => dayOf(toWall(time, timezone)).toISOString().slice(0, 10);

function toOutput({ delivery, title, summary, display_at, primary_artifact }: HomeDeliveryItem, timezone: string): DesktopHomeOutput {
  const target = primary_artifact?.target;
  return {
    ...{ output_id: delivery.kind === 'routine_delivery' ? delivery.delivery_id : delivery.task_id, title, markdown: summary ?? '' },
    ...{ created_at: display_at, output_date: dateOf(display_at, timezone) },
    ...(target?.kind === 'resource' ? { type: 'artifact', id: target.resource_id } : { type: 'message' }),
  };
}

/** `isRemoved` knows what the user has put aside. */
export async function desktopHome(
  account: number,
  timezone: string,
  context: ServiceContext,
  isRemoved: (item: string) => boolean,
): Promise<DesktopHome> {
  const tasks: DesktopHomeTask[] = remindersOf(account, context)
    .filter(({ reminder_id }) => !isRemoved(reminder_id))
    .flatMap(({ title, target }) => {
      const [task] = target.kind === 'task' ? context.tasks.some(account, [target.task_id]) : [];
      return task ? { id: String(task.id), title, kind: task.status, task: { status: task.status, triggered_at: task.updated_at } } : [];
    });
  const routines = new Map<string, HomeDeliveryItem[]>();
  const insights: DesktopHomeInsight[] = [];
  let read = 0;
  for (const { item } of readFeed({ account, zone: timezone }, TOP, context, isRemoved)) {
    if (++read > MOST_READ) break;
    if (read % SLICE === 0) await nextTurn();
    if (item.kind === 'insight') {
      const { insight_id, insight_type, title, summary, read_state } = item;
      insights.push({ insight_id, insight_type, title, summary: summary ?? '', is_read: read_state === 'read' });
    } else if (item.kind === 'task_result' && item.delivery.kind === 'task_result') {
      const task = { status: 'done', finished_at: item.display_at };
      tasks.push({ id: item.delivery.task_id, title: item.title, kind: 'completed', task });
    } else if (item.kind === 'routine_delivery' && item.delivery.kind === 'routine_delivery') {
      const { routine_id } = item.delivery;
      routines.set(routine_id, [...(routines.get(routine_id) ?? []), item]);
    }
  }
  const groups = [...routines].slice(0, MOST_ROUTINES).map(([id, items]): DesktopHomeRoutine => {
    const { name = '', icon = '' } = context.routines.find(account, id) ?? {};
    const outputs = items.slice(0, MOST_OUTPUTS).map((item) => toOutput(item, timezone));
    return { id, name, icon, outputs, more_count: items.length - outputs.length };
  });
  const { events, date, listening_entries, calendar_status } = agendaDay(account, dateOf(now(), timezone), timezone, context);
  return {
    tasks: { status: 'ok', items: tasks.slice(0, MOST_TASKS) },
    routine_updates: { status: 'ok', groups },
    insights: { status: 'ok', items: insights.slice(0, MOST_INSIGHTS) },
    agenda: { date, items: events, listening_entries, ...(calendar_status && { calendar_status }) },
  };
}
