import { object } from 'valibot';
import type { Disposer } from '../../common/concurrency/disposers.ts';
import { Listeners } from '../../common/concurrency/listeners.ts';
import { isEqual } from '../../common/equal.ts';
import { createLogger } from '../../common/logger.ts';
import { ERROR_INVALID_FIELD } from '../../common/server/errors.ts';
import type { Implementation } from '../../common/service-host.ts';
import {
  type Listening,
  type ListeningEffort,
  ListeningEffortError,
  ListeningEffortResponse,
  ListeningEffortStateEvent,
  UpdateListeningEffortRequest,
} from '../../common/services/listening.ts';
import type { Broker } from '../broker.ts';
import type { ServiceContext } from '../context.ts';
import type { Caller } from '../gateway.ts';
import { ApiFailure, NOT_FOUND as MISSING } from '../http.ts';
import { keepLanguage } from '../i18n/spoken-language.ts';
import { say } from '../i18n/texts.ts';
import { optionalText } from '../input.ts';
import { migrate, type Store } from '../store.ts';
import { type ListeningSessions, NO_SUCH_LISTENING, type Session } from './sessions.ts';

const logger = createLogger('service');

const {
  LISTENING_EFFORT_ERROR_OK: OK,
  LISTENING_EFFORT_ERROR_INVALID_ARGUMENTS: INVALID_ARGUMENTS,
  LISTENING_EFFORT_ERROR_NOT_FOUND: NOT_FOUND,
  LISTENING_EFFORT_ERROR_SESSION_ENDED: SESSION_ENDED,
  LISTENING_EFFORT_ERROR_UNAVAILABLE: UNAVAILABLE,
  LISTENING_EFFORT_ERROR_INTERNAL: INTERNAL,
} = ListeningEffortError;

const MIGRATIONS = [
  // Without a listening: what new ones begin with.
  `CREATE TABLE listening_effort (
    account INTEGER NOT NULL,
    listening INTEGER REFERENCES listening ON DELETE CASCADE,
    level TEXT NOT NULL,
    model TEXT NOT NULL,
    revision INTEGER NOT NULL,
    updated_at INTEGER NOT NULL
  ) STRICT;
  CREATE UNIQUE INDEX listening_effort_by_listening ON listening_effort (account, ifnull(listening, 0))`,
];

/** What the user can choose. */
interface Choice {
  readonly level: string;
  readonly model: string;
}

interface Row extends Choice {
  /** Rises from 1 with each change of a session's own; 0 for what new ones begin with. */
  readonly revision: number;
  readonly updated_at: number;
}

const STANDARD: Row = { level: 'balanced', model: 'thorough', revision: 0, updated_at: 0 };
/** At most about one contribution of the assistant in so many seconds; 0 for none. */
const PACES = { silent: 0, light: 120, balanced: 45, active: 15 };
const MODELS = ['quick', 'thorough'] as const;
const levels = Object.entries(PACES).map(([id, paceSeconds]) => ({ id, paceSeconds, isDefault: id === STANDARD.level }));
const offeredModels = () => MODELS.map((id) => ({ id, name: say(`effort.model.${id}`), isDefault: id === STANDARD.model }));

const isOffered = ({ level, model }: Partial<Choice>) =>
  (!level || levels.some(({ id }) => id === level)) && (!model || MODELS.some((id) => id === model));

/** How much the assistant does while it listens: in each session, and in those to come. */
export class ListeningEfforts {
  readonly #store: Store;
  readonly #broker: Broker;
  readonly #changes = new Listeners<[account: number]>((failure) => logger.error('A listener to the effort failed:', failure));

  constructor(store: Store, broker: Broker, sessions: Pick<ListeningSessions, 'onChange'>) {
    migrate(store, 'listening effort', MIGRATIONS);
    this.#store = store;
    this.#broker = broker;
    sessions.onChange((account) => this.#changes.emit(account));
  }

  /** Hears of each account in which another effort may hold now: the user has chosen it, or the session has changed. */
  onChange(listener: (account: number) => void): Disposer {
    return this.#changes.add(listener);
  }

  /** Without a session: what new ones begin with. */
  of(account: number, session?: Session): ListeningEffort {
    const { level, model, revision, updated_at: updatedAt } = this.#find(account, session);
    return { level, effectiveLevel: level, model, levels, models: offeredModels(), revision, updatedAt };
  }

  /** Seconds between two contributions of the assistant in a session: none once it has ended, endless at "silent" and once it is deleted. */
  paceOf(listening: number): number {
    const find = this.#store.prepare<[number], { level: keyof typeof PACES; end_at: number }>(
      'SELECT level, end_at FROM listening JOIN listening_effort ON listening_effort.listening = listening.id WHERE listening.id = ?',
    );
    const row = find.get(listening);
    if (!row || PACES[row.level] === 0) return Infinity;
    return row.end_at ? 0 : PACES[row.level];
  }

  /** Whether the user wants quick help in the session of that chat, rather than thorough one. */
  isQuick(chat: number): boolean {
    const find = this.#store.prepare<[number], Choice>(
      'SELECT level, model FROM listening_effort JOIN listening ON listening.id = listening_effort.listening WHERE listening.chat = ?',
    );
    return find.get(chat)?.model === 'quick';
  }

  /** Gives a new session what holds at this moment. */
  begin(session: Session): void {
    const row = this.#find(session.account, session);
    if (row.revision === 0) this.#put(session.account, row, session);
  }

  /** Holds at once in the session, and from then on in new ones. */
  change(account: number, change: Partial<Choice>, session?: Session): ListeningEffort {
    return this.#broker.commit(() => {
      this.#apply(account, change);
      const hasChanged = session !== undefined && this.#apply(account, change, session);
      const effort = this.of(account, session);
      if (hasChanged) {
        const [listeningId, chatId] = [String(session.id), String(session.chat)];
        this.#broker.emit(account, 'listening', 'effort', listeningId, { listeningId, chatId, cause: 'user', effort });
      }
      return effort;
    });
  }

  /** Answers false when nothing in it is new. */
  #apply(account: number, change: Partial<Choice>, session?: Session): boolean {
    const row = this.#find(account, session);
    const changed = { ...row, ...change };
    if (isEqual(changed, row)) return false;
    this.#put(account, changed, session);
    this.#broker.afterCommit(() => this.#changes.emit(account));
    return true;
  }

  #find(account: number, session?: Session): Row {
    const find = this.#store.prepare<[number, number | null], Row>(
      'SELECT level, model, revision, updated_at FROM listening_effort WHERE account = ? AND listening IS ?',
    );
    const own = session && find.get(account, session.id);
    return own ?? { ...(find.get(account, null) ?? STANDARD), revision: 0 };
  }

  #put(account: number, { level, model, revision }: Row, session?: Session): void {
    const put = this.#store.prepare(
      `INSERT INTO listening_effort (account, listening, level, model, revision, updated_at) VALUES (?, ?, ?, ?, ?, unixepoch())
       ON CONFLICT (account, ifnull(listening, 0)) DO UPDATE
       SET level = excluded.level, model = excluded.model, revision = excluded.revision, updated_at = excluded.updated_at`,
    );
    put.run(account, session?.id ?? null, level, model, revision + 1);
  }
}

type EffortMethods = Implementation<typeof Listening, Caller>;

/** Adds the HTTP paths, and answers the native methods. */
export function listeningEffort({ agent, control, identity, listenings, efforts, accountOf }: ServiceContext): EffortMethods {
  /** Runs it with the session that the request names, or without any. */
  const withSession = (
    account: number,
    listeningId: string,
    run: (session?: Session) => ListeningEffortResponse,
  ): ListeningEffortResponse => {
    if (!listeningId) return run();
    const session = listenings.find(account, { listeningId });
    return session ? run(session) : ListeningEffortResponse.create({ error: NOT_FOUND, message: NO_SUCH_LISTENING });
  };

  const fetch = (account: number, listeningId: string) =>
    withSession(account, listeningId, (session) => ListeningEffortResponse.create({ error: OK, effort: efforts.of(account, session) }));

  const update = (account: number, { listeningId, level, model }: UpdateListeningEffortRequest) =>
    withSession(account, listeningId, (session) => {
      const change = { ...(level && { level }), ...(model && { model }) };
      const refuse = (error: number, message: string) =>
        ListeningEffortResponse.create({ error, message, effort: efforts.of(account, session) });
      if (session?.end_at) return refuse(SESSION_ENDED, 'the listening has ended');
      if (!isOffered(change)) return refuse(INVALID_ARGUMENTS, 'there is no such level or model');
      if (control.take('refuseEffort')) return refuse(UNAVAILABLE, 'refused by the control interface');
      try {
        return ListeningEffortResponse.create({ error: OK, effort: efforts.change(account, change, session) });
      } catch (failure) {
        logger.error('A change of effort could not be stored:', failure);
        return refuse(INTERNAL, 'the change could not be stored');
      }
    });

  agent
    .on('POST /agent/listening-effort', object({ listening_id: optionalText }), ({ account, body }) =>
      toAnswer(fetch(account, body.listening_id ?? '')),
    )
    .on(
      'POST /agent/listening-effort-update',
      object({ listening_id: optionalText, level: optionalText, model: optionalText }),
      ({ account, body: { listening_id: listeningId, ...change } }) =>
        toAnswer(update(account, UpdateListeningEffortRequest.create({ listeningId, ...change }))),
    );

  return {
    fetchEffort: ({ listeningId }, { accessToken }) => fetch(accountOf(accessToken), listeningId),
    updateEffort: (request, { accessToken }) => update(accountOf(accessToken), request),
    subscribeEffort: (_, emit, { accessToken }, end) => {
      const account = accountOf(accessToken);
      const emitSignedIn = identity.sessions.whileOpen(accessToken, emit, end);
      let told: object | undefined;
      const tell = () => {
        const session = listenings.open(account);
        const state = { listeningId: session ? String(session.id) : '', ready: true, effort: efforts.of(account, session) };
        if (isEqual(state, told)) return;
        emitSignedIn(ListeningEffortStateEvent.create({ ...state, lastCause: told ? 'changed' : 'opened' }));
        told = state;
      };
      tell();
      return efforts.onChange(keepLanguage((changed) => void (changed === account && tell())));
    },
  };
}

/** For the HTTP paths, where a refusal carries the state in force as its data. */
function toAnswer({ error, message, effort }: ListeningEffortResponse) {
  const data = effort && {
    level: effort.level,
    effective_level: effort.effectiveLevel,
    model: effort.model,
    levels: effort.levels.map(({ id, paceSeconds, isDefault }) => ({ id, pace_seconds: paceSeconds, is_default: isDefault })),
    models: effort.models.map(({ id, name, isDefault }) => ({ id, name, is_default: isDefault })),
    revision: effort.revision,
    updated_at: effort.updatedAt,
  };
  if (error === OK) return data;
  throw new ApiFailure(error === NOT_FOUND ? MISSING : ERROR_INVALID_FIELD, message, { data });
}
