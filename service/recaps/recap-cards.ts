import { RecapCard, RecapTodo } from '../../common/services/recap.ts';
import type { ServiceContext } from '../context.ts';
import type { Session } from '../listening/sessions.ts';
import { isWithin, type Stretch } from '../listening/stretch.ts';
import type { Recap, RecapName } from './recaps.ts';
import { minutesOf, stretchOf } from './stretches.ts';

type Sources = Pick<ServiceContext, 'chats' | 'tasks' | 'listenings' | 'recaps' | 'recapTodos' | 'topics'>;

/** Recaps as cards show them, with their to-dos and tasks as these are now. */
export class RecapCards {
  readonly #sources: Sources;

  constructor(sources: Sources) {
    this.#sources = sources;
  }

  /** As the pages read it; nothing where there is no such recap. */
  find(account: number, name: RecapName) {
    const { listenings, recaps } = this.#sources;
    const session = listenings.find(account, { chatId: name.chat });
    if (!session) return undefined;
    const recap = recaps.find(account, name) ?? (name.id ? undefined : unwritten(session));
    return recap && { shell: this.#shellOf(session, recap), content_ref: contentRefOf(recap) };
  }

  #shellOf(session: Session, recap: Recap) {
    const { recaps, recapTodos, topics } = this.#sources;
    const { account, chat, id, kind, status } = recap;
    const stretch = stretchOf(session, recap);
    const isEpisode = kind === 'episode';
    const episodes = id ? [] : recaps.list(account, chat).filter((each) => each.kind === 'episode');
    return {
      listening_chat_id: chat,
      recap_id: id || null,
      recap_kind: kind,
      episode_id: isEpisode ? id : null,
      status,
      failure_reason: recap.failure_reason || null,
      chat_status: session.end_at ? 'closed' : 'active',
      headline: recap.title || (id ? '' : this.#nameGivenTo(session)),
      summary: recap.summary,
      body: recap.body,
      content_state: recap.content_state || undefined,
      started_at: recap.started_at,
      end_at: recap.end_at || null,
      duration_minutes: minutesOf(session, recap),
      next_steps: recap.next_steps,
      todos: recapTodos.of(session, stretch),
      tasks: this.#tasksOf(session, stretch),
      episode_is_final: isEpisode,
      episode_refs: episodes.map(({ id, title, summary, started_at, end_at }) => {
        return { episode_id: id, recap_id: id, title, summary, started_at, end_at };
      }),
      topics: topics.ofSource({ account, kind: 'session', ref: String(chat) }).map(({ id, title }) => ({ id: String(id), title })),
      ...{ conclusions: [], insights: null },
    };
  }

  /** A session whose recap isn't there is called as its user has named it. */
  #nameGivenTo({ account, chat }: Session): string {
    const named = this.#sources.chats.find(account, chat);
    return named?.named_by === 'user' ? named.title : '';
  }

  /** The tasks that were begun in the session's chat meanwhile. */
  #tasksOf({ account, chat, started_at }: Session, stretch: Stretch): string[] {
    const tasks = this.#sources.tasks.ofChat(account, chat);
    return tasks.filter(({ created_at }) => isWithin(stretch, (created_at - started_at) * 1000)).map(({ id }) => String(id));
  }
}

type RecapCardData = NonNullable<ReturnType<RecapCards['find']>>;

/** What can be told of a session's recap before the session has ended. */
const unwritten = ({ account, id: listening, chat, started_at, end_at }: Session): Recap => ({
  ...{ key: 0, account, listening, chat, id: '', kind: 'session_full', status: 'processing', failure_reason: '', content_state: '' },
  ...{ title: '', summary: '', body: '', chapters: [], next_steps: [] },
  ...{ started_at, end_at, is_read: 0, is_edited: 0, updated_at: 0, updated_before: 0, title_before: '', content_version: 0 },
  ...{ notes: '', is_noted: 1 },
});

/** Names the version of a finished recap that somebody has before them. */
function contentRefOf({ chat, id, kind, status, content_version }: Recap) {
  if (status !== 'ready') return undefined;
  const recap_kind = kind === 'episode' || kind === 'manual' ? kind : 'session';
  return { listening_chat_id: chat, recap_kind, recap_id: id || null, content_version };
}

/** The same for the native service. */
export function toCardMessage(card: RecapCardData): RecapCard {
  const { shell, content_ref } = card;
  return RecapCard.create({
    ...{ recapId: shell.recap_id ?? '', recapKind: shell.recap_kind, episodeId: shell.episode_id ?? '', status: shell.status },
    ...{ headline: shell.headline, summary: shell.summary, body: shell.body, contentState: shell.content_state },
    ...{ chatStatus: shell.chat_status, listeningChatId: String(shell.listening_chat_id), failureReason: shell.failure_reason ?? '' },
    ...{ startedAt: shell.started_at, endAt: shell.end_at ?? 0, durationMinutes: shell.duration_minutes },
    ...{ nextSteps: [...shell.next_steps], tasks: shell.tasks, episodeIsFinal: shell.episode_is_final },
    todos: shell.todos.map(({ id_str, deadline_at, recurrence, created_at, updated_at, ...todo }) =>
      RecapTodo.create({
        ...todo,
        ...{ idStr: id_str, createdAt: created_at, updatedAt: updated_at },
        ...(deadline_at !== null && { deadlineAt: deadline_at }),
        ...(recurrence && { recurrence }),
      }),
    ),
    episodeRefs: shell.episode_refs.map(({ episode_id, recap_id, started_at, end_at, ...episode }) => {
      return { ...episode, episodeId: episode_id, recapId: recap_id, startedAt: started_at, endAt: end_at };
    }),
    topics: [...shell.topics],
    contentRefJson: content_ref ? JSON.stringify(content_ref) : '',
    cardJson: JSON.stringify(card),
  });
}
