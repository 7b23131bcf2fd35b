import { isDeepStrictEqual } from 'node:util';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import type { UiLanguageCode } from '../../common/i18n/languages.ts';
import { createLogger } from '../../common/logger.ts';
import { ChatRoutineReference } from '../../common/services/chat/chat.ts';
import { type EnableRoutineTemplateRequest, RoutineEntry } from '../../common/services/routine/routine.ts';
import type { Broker } from '../broker.ts';
import type { Chat, Chats } from '../chat/chats.ts';
import { say, sayAsPages } from '../i18n/texts.ts';
import { shorten } from '../language/wording.ts';
import { migrate, now, prepareWrite, type Store } from '../store.ts';
import { RoutineOutputs } from './outputs.ts';
import { calendarTimeOf, describeWhen, isSchedule, labelWhen, type RoutinePlan, whenIn } from './plan.ts';
import { begun, lastTime, nextTime } from './schedule.ts';
import { RoutineSettingStore } from './settings.ts';
import { RoutineShares } from './shares.ts';
import { LISTENING_TEMPLATES, PLANS, ROUTINE_TEMPLATES, type Template, textsOf } from './templates.ts';

const logger = createLogger('service');

const MIGRATIONS = [
  `CREATE TABLE routine (
    id INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL,
    template_id TEXT NOT NULL,
    enable_request_id TEXT NOT NULL,
    name TEXT NOT NULL,
    tagline TEXT NOT NULL,
    goal TEXT NOT NULL,
    icon TEXT NOT NULL,
    trigger_text TEXT NOT NULL,
    status TEXT NOT NULL,
    created_at INTEGER NOT NULL,
    updated_at INTEGER NOT NULL,
    paused_at INTEGER,
    UNIQUE (account, enable_request_id)
  ) STRICT`,
  'CREATE INDEX chat_by_routine ON chat (account, routine_id)',
  // Times are in seconds.
  `ALTER TABLE routine ADD COLUMN plan TEXT NOT NULL DEFAULT '';
  ALTER TABLE routine ADD COLUMN next_at INTEGER;
  ALTER TABLE routine ADD COLUMN since INTEGER NOT NULL DEFAULT 0;
  ALTER TABLE routine ADD COLUMN ran_at INTEGER;
  CREATE INDEX routine_by_next ON routine (next_at) WHERE next_at IS NOT NULL;
  CREATE INDEX routine_after_meetings ON routine (account) WHERE status = 'active' AND plan ->> 'when' = 'after-meetings';
  CREATE TABLE routine_clock (account INTEGER PRIMARY KEY, time_zone TEXT NOT NULL) STRICT`,
  "CREATE INDEX routine_before_meetings ON routine (account) WHERE status = 'active' AND plan ->> 'when' = 'before-meetings'",
  "CREATE INDEX routine_beside_meetings ON routine (account) WHERE status = 'active' AND plan ->> '$.when.side' IS NOT NULL",
];

interface Row {
  readonly id: number;
  readonly account: number;
  readonly template_id: string;
  readonly name: string;
  readonly tagline: string;
  readonly goal: string;
  readonly icon: string;
  readonly trigger_text: string;
  readonly status: string;
  readonly created_at: number;
  readonly updated_at: number;
  readonly paused_at: number | null;
  readonly plan: string;
  /** When it is to run next, if it goes by the clock. */
  readonly next_at: number | null;
  /** Its next run tells what has happened from here on. */
  readonly since: number;
  readonly ran_at: number | null;
}

/** A routine to be, as somebody has described it. */
export interface NewRoutine {
  readonly name: string;
  readonly tagline: string;
  /** What it is for, in the words of the user or of the makers. */
  readonly goal: string;
  readonly icon: string;
  readonly plan: RoutinePlan;
  /** Empty for one that the user wrote. */
  readonly templateId?: string;
}

/** A routine that works by itself. */
export interface ActiveRoutine extends Pick<Row, 'account' | 'since' | 'next_at'> {
  readonly id: string;
  readonly templateId: string;
  readonly name: string;
  /** When it works, as the user reads it. */
  readonly triggerText: string;
  readonly plan: RoutinePlan;
}

const planOf = ({ plan }: Pick<Row, 'plan'>): RoutinePlan => JSON.parse(plan);

const toActive = (row: Row): ActiveRoutine => {
  const { id, account, template_id: templateId, name, since, next_at } = row;
  const plan = planOf(row);
  return { id: String(id), account, templateId, name, triggerText: labelWhen(plan.when), since, next_at, plan };
};

/** Instructions can be as long as a letter. In lists, their beginning is enough. */
const LONGEST_GOAL = 300;

/** The routine that every account has, by its template. */
const TODOS = 'todo';
const TODOS_REQUEST = `builtin ${TODOS}`;
const textsOfTodos = () => ({
  name: sayAsPages('task.group.inbox'),
  tagline: say('routine.todos.tagline'),
  goal: say('routine.todos.goal'),
  icon: 'list-checks',
});
const builtinOf = ({ template_id }: Row) => (template_id === TODOS ? TODOS : '');

const capabilitiesOf = (row: Row) => {
  const isThere = row.status !== 'closed';
  return { builtin: builtinOf(row), canPause: isThere, canDelete: isThere && builtinOf(row) === '' };
};

/** A routine with its chat and with what it has told last. */
interface Listed extends Row {
  readonly chat_id: number | null;
  readonly told_at: number | null;
  readonly is_viewed: number | null;
}

/** Without the plus sign, all chats would be looked through for each routine. */
const LISTED = `SELECT routine.*, output.created_at AS told_at, output.is_viewed,
    (SELECT id FROM chat WHERE account = routine.account AND routine_id = CAST(routine.id AS TEXT) AND type = 'routine_chat'
     ORDER BY +is_listed DESC, id LIMIT 1) AS chat_id
  FROM routine LEFT JOIN routine_output AS output ON output.id = (
    SELECT id FROM routine_output WHERE routine = routine.id AND state = 'told' AND type <> 'file' ORDER BY created_at DESC, id DESC LIMIT 1)`;

/** Until the user takes it, a suggestion is in the language that they speak now. */
function namesOf({ name, tagline, goal, status, template_id }: Row): Pick<RoutineEntry, 'name' | 'tagline'> {
  const template = status === 'draft' ? ROUTINE_TEMPLATES.find(({ templateId }) => templateId === template_id) : undefined;
  if (template?.goal !== goal) return { name, tagline };
  const texts = textsOf(template.templateId);
  return { name: texts.name, tagline: texts.tagline };
}

function toEntry(row: Listed, shared: ReadonlySet<number>, language: UiLanguageCode): RoutineEntry {
  const { id, goal, icon, status, created_at, updated_at, paused_at, next_at } = row;
  return RoutineEntry.create({
    id: String(id),
    ...namesOf(row),
    goal: shorten(goal, LONGEST_GOAL),
    icon,
    status,
    triggerText: whenIn(language, planOf(row).when),
    createdAt: created_at,
    updatedAt: updated_at,
    pausedAt: paused_at ?? undefined,
    lastRunAt: row.ran_at ?? undefined,
    lastOutputAt: row.told_at ?? undefined,
    unviewed: row.is_viewed === 0,
    nextRunAt: next_at === null ? undefined : next_at * 1000,
    chatId: row.chat_id ?? 0,
    shared: shared.has(id),
    capabilities: capabilitiesOf(row),
    isBuiltin: builtinOf(row) !== '',
  });
}

/** Its name is in the language of this moment. What it is told to do can be read again, and so stays English. */
function fromTemplate({ templateId, goal, icon, plan }: Template): NewRoutine {
  const { name, tagline } = textsOf(templateId);
  return { templateId, name, tagline, goal, icon, plan };
}

/** The routines of all accounts. Every change emits its event before it is answered. */
export class Routines {
  /** What they have found. */
  readonly outputs: RoutineOutputs;
  readonly settings: RoutineSettingStore;
  /** What their users give away. */
  readonly shares: RoutineShares;
  readonly #store: Store;
  readonly #broker: Broker;
  readonly #chats: Chats;
  readonly #changes = new Listeners<[account: number, id: string]>((failure) => logger.error('A listener to routines failed:', failure));

  constructor(store: Store, broker: Broker, chats: Chats) {
    migrate(store, 'routines', MIGRATIONS);
    this.outputs = new RoutineOutputs(store);
    this.settings = new RoutineSettingStore(store);
    this.shares = new RoutineShares(store);
    this.#store = store;
    this.#broker = broker;
    this.#chats = chats;
    this.#planOld();
  }

  /** Hears of each routine whose state has changed. */
  onChange(listener: (account: number, id: string) => void): Disposer {
    return this.#changes.add(listener);
  }

  /** What isn't deleted, the oldest first. Pages name their language, in which they show when each of them works. */
  list(account: number, language: UiLanguageCode = 'en'): RoutineEntry[] {
    const rows = this.#store.prepare<[number], Listed>(
      `${LISTED} WHERE routine.account = ? AND routine.status <> 'closed' ORDER BY routine.id`,
    );
    const shared = this.shares.sharedOf(account);
    return rows.all(account).map((row) => toEntry(row, shared, language));
  }

  /** The routines that the user has of the makers' templates, by template. Drafts are none yet. */
  ofTemplates(account: number): ReadonlyMap<string, string> {
    const find = this.#store.prepare<[number], Pick<Row, 'id' | 'template_id'>>(
      "SELECT id, template_id FROM routine WHERE account = ? AND template_id <> '' AND status IN ('active', 'paused') ORDER BY id",
    );
    return new Map(find.all(account).map(({ id, template_id }) => [template_id, String(id)]));
  }

  /** Also one that was deleted: what it has made is still there. */
  find(account: number, id: string, language: UiLanguageCode = 'en'): RoutineEntry | undefined {
    const row = this.#store.prepare<[number, string], Listed>(`${LISTED} WHERE routine.account = ? AND routine.id = ?`).get(account, id);
    return row && toEntry(row, this.shares.sharedOf(account), language);
  }

  /** Those that work while the user listens: one for each template, and all that the user wrote. */
  atWork(account: number): ActiveRoutine[] {
    // Only those with a time of their own can be many.
    const rows = this.#store.prepare<[number], Row>(
      "SELECT * FROM routine WHERE account = ? AND status = 'active' AND next_at IS NULL ORDER BY id",
    );
    const active = rows
      .all(account)
      .map(toActive)
      .filter(({ plan }) => plan.when === 'while-listening');
    const isFirst = ({ templateId }: ActiveRoutine, place: number) =>
      templateId === '' || active.findIndex((other) => other.templateId === templateId) === place;
    return active.filter(isFirst);
  }

  /** Those of all accounts that work beside the meetings of the calendar. */
  besideMeetings(): ActiveRoutine[] {
    const find = this.#store.prepare<[], Row>(
      `SELECT * FROM routine WHERE status = 'active' AND plan ->> 'when' = 'before-meetings'
       UNION ALL SELECT * FROM routine WHERE status = 'active' AND plan ->> '$.when.side' IS NOT NULL ORDER BY account`,
    );
    return find
      .all()
      .map(toActive)
      .filter(({ plan }) => calendarTimeOf(plan));
  }

  /** The one of all accounts that has waited longest for its time to come. */
  due(time: number): ActiveRoutine | undefined {
    const find = this.#store.prepare<[number], Row>(
      "SELECT * FROM routine WHERE next_at <= ? AND status = 'active' ORDER BY next_at, id LIMIT 1",
    );
    const row = find.get(time);
    return row && toActive(row);
  }

  /** When the next one is due. */
  nextTime(): number | undefined {
    return this.#store.prepare<[], number>('SELECT min(next_at) FROM routine WHERE next_at IS NOT NULL').pluck().get() ?? undefined;
  }

  /** What it is told to do, whole, and what was read in that. */
  instructionsOf(account: number, id: string): Pick<NewRoutine, 'goal' | 'plan'> | undefined {
    const row = this.#row(account, id);
    return row && { goal: row.goal, plan: planOf(row) };
  }

  findActive(account: number, id: string): ActiveRoutine | undefined {
    const row = this.#row(account, id);
    return row?.status === 'active' ? toActive(row) : undefined;
  }

  /** Sets a routine that goes by the clock to its first time after that one. */
  setNext({ account, id, plan: { when } }: ActiveRoutine, after: number): void {
    if (!isSchedule(when)) return;
    this.#store.prepare('UPDATE routine SET next_at = ? WHERE id = ?').run(nextTime(when, after, this.timeZoneOf(account)), id);
  }

  /** Notes up to when a routine has told what it found. After meetings, that doesn't matter: each of them has its own run. */
  noteRun({ id, plan }: ActiveRoutine, time: number): void {
    const write = this.#store.prepare('UPDATE routine SET ran_at = :time, since = iif(:isPlanned, :time, since) WHERE id = :id');
    write.run({ id, time, isPlanned: Number(isSchedule(plan.when)) });
  }

  /** For operators who don't want to wait. */
  setNextTime(account: number, time: number, id?: string): void {
    const write = this.#store.prepare(
      'UPDATE routine SET next_at = :time WHERE account = :account AND id = ifnull(:id, id) AND next_at IS NOT NULL',
    );
    write.run({ account, time, id: id ?? null });
  }

  /** Turns on those that work while the user listens, each unless the account has or had one of its kind. */
  enableForListening(account: number): void {
    const known = this.#store.prepare<[number, string]>('SELECT id FROM routine WHERE account = ? AND template_id = ?');
    for (const template of LISTENING_TEMPLATES) {
      if (!known.get(account, template.templateId))
        this.create(account, fromTemplate(template), `listening ${template.templateId}`, 'active');
    }
  }

  /** The routine that shows to-dos in its chat when they are due. Every account has it from the start. */
  forTodos(account: number): RoutineEntry {
    return this.create(account, { ...textsOfTodos(), templateId: TODOS, plan: { when: 'todo-due', jobs: [] } }, TODOS_REQUEST, 'active');
  }

  /** Calls that routine what the language of its user calls it now: nobody has named it, or turned it on. */
  nameTodos(account: number): void {
    const known = this.#madeBy(account, TODOS_REQUEST);
    const texts = textsOfTodos();
    if (known && known.tagline !== texts.tagline) this.instruct(account, String(known.id), { ...texts, plan: planOf(known) });
  }

  /** Makes a routine from a template, or answers the one that the same request has made before. */
  enable(account: number, { templateId, enableRequestId }: EnableRoutineTemplateRequest): RoutineEntry | undefined {
    const made = this.#madeBy(account, enableRequestId);
    if (made) return this.#entryOf(made);
    const template = ROUTINE_TEMPLATES.find((template) => template.templateId === templateId);
    return template && this.create(account, fromTemplate(template), enableRequestId, 'active');
  }

  /** Makes a routine, or answers the one that the same request has made before. */
  create(account: number, routine: NewRoutine, requestId: string, status: 'active' | 'draft'): RoutineEntry {
    const made = this.#madeBy(account, requestId);
    if (made) return this.#entryOf(made);
    const { templateId = '', plan: asked, ...texts } = routine;
    const plan = this.#begun(account, asked);
    const insert = prepareWrite<[object], Row>(
      this.#store,
      `INSERT INTO routine
         (account, template_id, enable_request_id, name, tagline, goal, icon, trigger_text, status, created_at, updated_at, plan, next_at, since)
       VALUES
         (:account, :templateId, :requestId, :name, :tagline, :goal, :icon, :triggerText, :status, :time, :time, :plan, :next_at, :since)
       RETURNING *`,
    );
    const row = {
      ...{ ...texts, ...this.#timesOf(account, plan, status), account, templateId, requestId, status, time: Date.now() },
      triggerText: describeWhen(plan.when),
      plan: JSON.stringify(plan),
    };
    return this.#broker.commit(() => this.#changed('', insert(row)));
  }

  /** The user's own routine of that kind, or a draft of one that waits for their word. */
  draft(account: number, template: Template, requestId: string): RoutineEntry {
    const own = this.#store.prepare<[number, string], Row>(
      "SELECT * FROM routine WHERE account = ? AND template_id = ? AND status <> 'closed' ORDER BY status = 'draft', id DESC LIMIT 1",
    );
    const known = own.get(account, template.templateId);
    return known ? this.#entryOf(known) : this.create(account, fromTemplate(template), requestId, 'draft');
  }

  /** Drafts of the first of these templates that the user has never had. Each is made once: one that was deleted stays away. */
  suggest(account: number, templates: readonly string[], limit: number): RoutineEntry[] {
    const hadBefore = this.#store.prepare<[number, string]>(
      "SELECT 1 FROM routine WHERE account = ? AND template_id = ? AND status <> 'draft' LIMIT 1",
    );
    const wanted = templates.filter((id) => !hadBefore.get(account, id)).slice(0, limit);
    return wanted.flatMap((id) => {
      const template = ROUTINE_TEMPLATES.find(({ templateId }) => templateId === id);
      return template ? this.create(account, fromTemplate(template), `suggested ${id}`, 'draft') : [];
    });
  }

  /** Notes that the user has seen an output, and tells the other windows. Answers whether there is such an output. */
  markViewed(account: number, id: string, runId: string, output: string): boolean {
    return this.#broker.commit(() => {
      const isKnown = this.outputs.view(account, id, runId, output);
      if (!isKnown) return false;
      this.#broker.emit(account, 'sidekick', 'cardUi', id);
      const chat = this.#chats.findOfRoutine(account, id);
      const [last] = chat ? this.#chats.messages.recent(chat, 1) : [];
      // Elsewhere the user has read all that is new in the chat.
      if (last?.id === String(this.outputs.find(account, output)?.message)) this.#markChatRead(account, id);
      return true;
    });
  }

  setStatus(account: number, id: string, status: string): RoutineEntry | undefined {
    const old = this.#row(account, id);
    if (!old || old.status === 'closed' || (status === 'closed' && builtinOf(old))) return undefined;
    if (old.status === status) return this.#entryOf(old);
    const write = prepareWrite<[object], Row>(
      this.#store,
      `UPDATE routine SET status = :status, updated_at = :time, paused_at = :pausedAt, next_at = :next_at, since = :since,
         name = :name, tagline = :tagline
       WHERE id = :id RETURNING *`,
    );
    const time = Date.now();
    const pausedAt = status === 'paused' ? time : null;
    const plan = planOf(old);
    const times = this.#timesOf(account, plan, status);
    // Who wants to know what is new also wants what was new in the pause.
    const since = [old.status, status].includes('paused') && isSchedule(plan.when) && plan.jobs.includes('news') ? old.since : times.since;
    const row = { ...times, since, ...namesOf(old), id, status, time, pausedAt };
    return this.#broker.commit(() => this.#changed(old.status, write(row)));
  }

  /** Gives a routine other instructions, with what was read in them. Its time goes on where that stays the same. */
  instruct(account: number, id: string, { plan: asked, ...texts }: Omit<NewRoutine, 'templateId'>): RoutineEntry | undefined {
    const old = this.#row(account, id);
    if (!old || old.status === 'closed') return undefined;
    const plan = this.#begun(account, asked);
    const { when } = planOf(old);
    const times = isDeepStrictEqual(when, plan.when) ? old : this.#timesOf(account, plan, old.status);
    // What it hasn't told yet comes at its new time.
    const since = isSchedule(when) && isSchedule(plan.when) ? Math.min(old.since, times.since) : times.since;
    const write = prepareWrite<[object], Row>(
      this.#store,
      `UPDATE routine SET name = :name, tagline = :tagline, goal = :goal, icon = :icon, plan = :plan, trigger_text = :triggerText,
         next_at = :next_at, since = :since, updated_at = :time
       WHERE id = :id RETURNING *`,
    );
    const row = {
      ...texts,
      id,
      next_at: times.next_at,
      since,
      plan: JSON.stringify(plan),
      triggerText: describeWhen(plan.when),
      time: Date.now(),
    };
    return this.#broker.commit(() => {
      const chat = this.#chats.findOfRoutine(account, id);
      if (chat?.title === old.name && texts.name !== old.name) this.#chats.change(chat, { title: texts.name });
      return this.#changed(old.status, write(row));
    });
  }

  /** The zone that the user's device has named last; empty where none has. */
  timeZoneOf(account: number): string {
    const find = this.#store.prepare<[number], string>('SELECT time_zone FROM routine_clock WHERE account = ?').pluck();
    return find.get(account) ?? '';
  }

  /** Sets the clocks of an account's routines to where its user is now. */
  setTimeZone(account: number, timeZone: string): void {
    if (timeZone === '' || timeZone === this.timeZoneOf(account)) return;
    const rows = this.#store.prepare<[number, number], Row>('SELECT * FROM routine WHERE account = ? AND next_at > ?');
    const write = this.#store.prepare('UPDATE routine SET next_at = :next_at WHERE id = :id');
    this.#broker.commit(() => {
      this.#store.prepare('INSERT OR REPLACE INTO routine_clock (account, time_zone) VALUES (?, ?)').run(account, timeZone);
      // What is due already still runs.
      for (const row of rows.all(account, now()))
        write.run({ next_at: this.#timesOf(account, planOf(row), row.status).next_at, id: row.id });
    });
  }

  /** The routine's own chat, which begins anew when the user has deleted it. A deleted routine gets none any more. */
  openChat(account: number, id: string): Chat | undefined {
    const row = this.#row(account, id);
    return row && this.#openChat(row);
  }

  /** Notes that the user has seen all that a routine has told, in its chat or elsewhere. */
  markRead(account: number, id: string): void {
    this.#broker.commit(() => {
      this.#markChatRead(account, id);
      if (this.outputs.viewAll(account, id)) this.#broker.emit(account, 'sidekick', 'cardUi', id);
    });
  }

  /** How a chat names the routine that it belongs to. One that has outlived its routine may have a name of its own. */
  referTo({ account, routine_id, title }: Pick<Chat, 'account' | 'routine_id' | 'title'>): ChatRoutineReference | undefined {
    const row = routine_id === '' ? undefined : this.#row(account, routine_id);
    const name = row?.status === 'closed' && title ? title : row?.name;
    return row && ChatRoutineReference.create({ routineId: routine_id, name, capabilities: capabilitiesOf(row) });
  }

  #markChatRead(account: number, id: string): void {
    const chat = this.#chats.findOfRoutine(account, id);
    if (chat?.is_unread) this.#chats.change(chat, { is_unread: 0 });
  }

  #openChat(row: Row): Chat | undefined {
    const { account, name, status } = row;
    const routineId = String(row.id);
    const chat = this.#chats.findOfRoutine(account, routineId);
    if (chat?.is_listed || status === 'closed') return chat;
    if (chat) return this.#chats.change(chat, { title: name, is_listed: 1, active_at: now() });
    return this.#chats.create(account, { type: 'routine_chat', title: name, routineId, isListed: true });
  }

  #row(account: number, id: string): Row | undefined {
    return this.#store.prepare<[number, string], Row>('SELECT * FROM routine WHERE account = ? AND id = ?').get(account, id);
  }

  #madeBy(account: number, requestId: string): Row | undefined {
    const find = this.#store.prepare<[number, string], Row>('SELECT * FROM routine WHERE account = ? AND enable_request_id = ?');
    return find.get(account, requestId);
  }

  /** Routines that were made before there were plans get those of their templates. */
  #planOld(): void {
    const rows = this.#store.prepare<[], Row>("SELECT * FROM routine WHERE plan = ''").all();
    const write = this.#store.prepare('UPDATE routine SET plan = :plan, next_at = :next_at, since = :since WHERE id = :id');
    for (const { id, account, template_id, status } of rows) {
      const plan = PLANS.get(template_id) ?? { when: 'while-listening', jobs: [] };
      write.run({ ...this.#timesOf(account, plan, status), plan: JSON.stringify(plan), id });
    }
  }

  #begun(account: number, plan: RoutinePlan): RoutinePlan {
    return isSchedule(plan.when) ? { ...plan, when: begun(plan.when, now(), this.timeZoneOf(account)) } : plan;
  }

  /** One that begins, or begins again, makes up nothing. Its first run looks back as far as every other. */
  #timesOf(account: number, { when }: RoutinePlan, status: string): Pick<Row, 'next_at' | 'since'> {
    const time = now();
    if (status !== 'active' || !isSchedule(when)) return { next_at: null, since: time };
    const timeZone = this.timeZoneOf(account);
    return { next_at: nextTime(when, time, timeZone), since: lastTime(when, time, timeZone) };
  }

  #changed(fromStatus: string, row: Row | undefined): RoutineEntry {
    if (!row) throw new Error('The routine was not written');
    const { id, account, status } = row;
    const chat = status === 'active' ? this.#openChat(row) : this.#chats.findOfRoutine(account, String(id));
    if (fromStatus === status) this.#broker.emit(account, 'sidekick', 'cardUi', String(id));
    else this.#broker.emit(account, 'sidekick', 'statusChanged', String(id), { fromStatus, toStatus: status });
    this.#broker.afterCommit(() => {
      // The list of chats says what can be done with the routine.
      if (chat) this.#chats.announce(chat);
      this.#changes.emit(account, String(id));
    });
    return this.#entryOf(row);
  }

  #entryOf({ account, id }: Row): RoutineEntry {
    const entry = this.find(account, String(id));
    if (!entry) throw new Error('The routine is gone');
    return entry;
  }
}
