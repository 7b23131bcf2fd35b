import {
  type EnableRoutineTemplateRequest,
  EnableRoutineTemplateResponse,
  ListRoutinesResponse,
  Routine,
  RoutineEntry,
  RoutineError,
  UpdateRoutineStatusResponse,
} from '../common/services/routine.ts';
import type { Broker } from './broker.ts';
import type { ServiceContext } from './context.ts';
import { ROUTINE_TEMPLATES } from './routine-templates.ts';
import { migrate, prepareWrite, type Store } from './store.ts';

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
];

interface Row {
  readonly id: number;
  readonly name: string;
  readonly tagline: string;
  readonly goal: string;
  readonly icon: string;
  readonly trigger_text: string;
  readonly status: string;
  readonly created_at: number;
  readonly updated_at: number;
  readonly paused_at: number | null;
}

const toEntry = ({ id, name, tagline, goal, icon, trigger_text, status, created_at, updated_at, paused_at }: Row): RoutineEntry =>
  RoutineEntry.create({
    id: String(id),
    name,
    tagline,
    goal,
    icon,
    status,
    triggerText: trigger_text,
    createdAt: created_at,
    updatedAt: updated_at,
    pausedAt: paused_at ?? undefined,
    capabilities: { builtin: '', canPause: true, canDelete: true },
  });

/** The routines of all accounts. Every change emits its event before it is answered. */
export class Routines {
  readonly #store: Store;
  readonly #broker: Broker;

  constructor(store: Store, broker: Broker) {
    migrate(store, 'routines', MIGRATIONS);
    this.#store = store;
    this.#broker = broker;
  }

  /** What isn't deleted, the oldest first. */
  list(account: number): RoutineEntry[] {
    const rows = this.#store.prepare<[number], Row>("SELECT * FROM routine WHERE account = ? AND status <> 'closed' ORDER BY id");
    return rows.all(account).map(toEntry);
  }

  /** Makes a routine from a template, or answers the one that the same request has made before. */
  enable(account: number, { templateId, enableRequestId }: EnableRoutineTemplateRequest): RoutineEntry | undefined {
    const known = this.#store.prepare<[number, string], Row>('SELECT * FROM routine WHERE account = ? AND enable_request_id = ?');
    const made = known.get(account, enableRequestId);
    if (made) return toEntry(made);
    const template = ROUTINE_TEMPLATES.find((template) => template.templateId === templateId);
    if (!template) return undefined;
    const insert = prepareWrite<[object], Row>(
      this.#store,
      `INSERT INTO routine (account, template_id, enable_request_id, name, tagline, goal, icon, trigger_text, status, created_at, updated_at)
       VALUES (:account, :templateId, :enableRequestId, :name, :tagline, :goal, :icon, :triggerText, 'active', :time, :time) RETURNING *`,
    );
    return this.#broker.commit(() => this.#changed(account, '', insert({ ...template, account, enableRequestId, time: Date.now() })));
  }

  setStatus(account: number, id: string, status: string): RoutineEntry | undefined {
    const find = this.#store.prepare<[number, string], Row>("SELECT * FROM routine WHERE account = ? AND id = ? AND status <> 'closed'");
    const old = find.get(account, id);
    if (!old || old.status === status) return old && toEntry(old);
    const write = prepareWrite<[object], Row>(
      this.#store,
      'UPDATE routine SET status = :status, updated_at = :time, paused_at = :pausedAt WHERE id = :id RETURNING *',
    );
    const time = Date.now();
    return this.#broker.commit(() =>
      this.#changed(account, old.status, write({ id, status, time, pausedAt: status === 'paused' ? time : null })),
    );
  }

  #changed(account: number, fromStatus: string, row: Row | undefined): RoutineEntry | undefined {
    if (row) this.#broker.emit(account, 'sidekick', 'statusChanged', String(row.id), { fromStatus, toStatus: row.status });
    return row && toEntry(row);
  }
}

const OK = RoutineError.ROUTINE_ERROR_OK;
const INVALID = RoutineError.ROUTINE_ERROR_INVALID_INPUT;
const REJECTED = RoutineError.ROUTINE_ERROR_REJECTED;

export function routines({ store, broker, native, accountOf }: ServiceContext): void {
  const routines = new Routines(store, broker);
  native.add(Routine, {
    listRoutines: (_, { accessToken }) =>
      ListRoutinesResponse.create({ error: OK, routines: routines.list(accountOf(accessToken)), templates: [...ROUTINE_TEMPLATES] }),
    enableRoutineTemplate: (request, { accessToken }) => {
      const routine = request.enableRequestId ? routines.enable(accountOf(accessToken), request) : undefined;
      return EnableRoutineTemplateResponse.create(
        routine ? { error: OK, routineId: routine.id, status: routine.status } : { error: INVALID },
      );
    },
    updateRoutineStatus: ({ id, status }, { accessToken }) => {
      if (!['active', 'paused', 'closed'].includes(status)) return UpdateRoutineStatusResponse.create({ error: INVALID });
      const routine = routines.setStatus(accountOf(accessToken), id, status);
      return UpdateRoutineStatusResponse.create(routine ? { error: OK, routine } : { error: REJECTED });
    },
  });
}
