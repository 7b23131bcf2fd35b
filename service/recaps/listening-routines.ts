import type { Implementation } from '../../common/service-host.ts';
import {
  FetchRoutineListeningListResponse,
  FetchRoutineListeningResultsResponse,
  FetchRoutineListeningStartersResponse,
  type Recap,
  RoutineListeningListEntry,
  RoutineListeningResult,
  RoutineListeningStarter,
} from '../../common/services/recap.ts';
import type { RoutineEntry } from '../../common/services/routine/routine.ts';
import { todoCardData } from '../../common/todo-card.ts';
import type { ServiceContext } from '../context.ts';
import type { Caller } from '../gateway.ts';
import { NO_SUCH_LISTENING, type Session } from '../listening/sessions.ts';
import { isWithin, WHOLE_SESSION } from '../listening/stretch.ts';
import { type Output, quoteOf } from '../routines/outputs.ts';
import { starterOf } from '../routines/templates.ts';
import { stretchOf } from './stretches.ts';

const isTold = ({ state, type }: Output) => state === 'told' && type !== 'file';

type Methods = Implementation<typeof Recap, Caller>;

/** What routines do during a listening. */
export function listeningRoutines({ listenings, recaps, routines, todos, files, accountOf }: ServiceContext): Methods {
  const detailOf = (account: number, { type, object_id }: Output): Pick<RoutineListeningResult, 'type' | 'id' | 'title' | 'detailJson'> => {
    if (type === 'todo') {
      const { shell } = todoCardData(todos.some(account, [object_id]));
      const detailJson = JSON.stringify({ todo_id_strs: [object_id], shell });
      return { type: 'todo', id: object_id, title: shell.todos[0]?.content ?? '', detailJson };
    }
    const file = files.find(account, object_id);
    return { type: 'artifact', id: object_id, title: file?.name ?? '', detailJson: JSON.stringify({ res_type: file?.type }) };
  };

  const readText = async (account: number, id: string): Promise<string> => {
    const file = files.find(account, id);
    return (file && (await files.readText(account, file))) ?? '';
  };

  const toResult = async (account: number, chat: RoutineEntry['chatId'] | undefined, output: Output): Promise<RoutineListeningResult> => {
    const { id, type, object_id, message, created_at: createdAt } = output;
    const outputId = String(id);
    const quote = quoteOf(output);
    const isThing = type === 'todo' || type === 'file';
    const what = isThing ? detailOf(account, output) : { type: 'listening_message', id: outputId, title: quote };
    const place = message && chat ? { chatId: chat, msgId: message, chatType: 'routine_chat' } : {};
    const markdown = type === 'file' ? await readText(account, object_id) : quote;
    return RoutineListeningResult.create({ ...what, ...place, outputId, createdAt, markdown });
  };

  const toEntry = (routine: RoutineEntry, isAtWork: boolean, outputs: readonly Output[]): RoutineListeningListEntry => {
    const { id, name, tagline, icon, iconUrl, isBuiltin, status, chatId, lastOutputAt, pausedAt } = routine;
    const own = outputs.filter((output) => isTold(output) && String(output.routine) === id);
    const latest = own.toSorted((a, b) => a.created_at - b.created_at || a.id - b.id).at(-1);
    const unreadCount = own.filter(({ is_viewed }) => !is_viewed).length;
    return RoutineListeningListEntry.create({
      ...{ id, name, tagline, icon, iconUrl, isBuiltin, status, lastOutputAt, pausedAt, unreadCount },
      category: status === 'paused' ? 'paused' : isAtWork ? 'listening' : 'background',
      chatId: chatId || undefined,
      hasUnread: unreadCount > 0,
      latestOutput: latest && {
        runId: String(latest.listening),
        outputId: String(latest.id),
        title: quoteOf(latest),
        createdAt: latest.created_at,
      },
    });
  };

  /** No more results come once the session has ended and all that was found is told. */
  const isSettled = ({ end_at }: Session, outputs: readonly Output[]) => end_at > 0 && !outputs.some(({ state }) => state === 'found');

  return {
    fetchRoutineListeningResults: async ({ listeningId, recapId, routineId }, { accessToken }) => {
      const account = accountOf(accessToken);
      const session = listenings.find(account, { listeningId });
      if (!session || !listeningId) return FetchRoutineListeningResultsResponse.create({ error: NO_SUCH_LISTENING });
      const recap = recapId ? recaps.find(account, { chat: session.chat, id: recapId }) : undefined;
      if (recapId && !recap) return FetchRoutineListeningResultsResponse.create({ error: 'there is no such recap' });
      const outputs = routines.outputs.ofListening(session);
      const stretch = recap ? stretchOf(session, recap) : WHOLE_SESSION;
      const isWanted = ({ state, routine, start_ms }: Output) =>
        state === 'told' && (!routineId || String(routine) === routineId) && isWithin(stretch, start_ms);
      const told = outputs.filter(isWanted);
      const toGroup = async (id: string) => {
        const { name = '', chatId } = routines.find(account, id) ?? {};
        const own = told.filter(({ routine }) => String(routine) === id);
        return { routineId: id, name, items: await Promise.all(own.map((output) => toResult(account, chatId, output))) };
      };
      const groups = await Promise.all([...new Set(told.map(({ routine }) => String(routine)))].map(toGroup));
      const settlementStatus = isSettled(session, outputs) ? 'settled' : 'settling';
      return FetchRoutineListeningResultsResponse.create({ listeningId, recapId, routineId, groups, total: told.length, settlementStatus });
    },
    fetchRoutineListeningList: ({ listeningId }, { accessToken }) => {
      const account = accountOf(accessToken);
      const session = listeningId ? listenings.find(account, { listeningId }) : undefined;
      if (!session) return FetchRoutineListeningListResponse.create({ error: NO_SUCH_LISTENING });
      const outputs = routines.outputs.ofListening(session);
      const atWork = new Set(routines.atWork(account).map(({ id }) => id));
      const shown = routines.list(account).filter(({ status }) => status === 'active' || status === 'paused');
      return FetchRoutineListeningListResponse.create({
        listeningId,
        routines: shown.map((routine) => toEntry(routine, atWork.has(routine.id), outputs)),
      });
    },
    fetchRoutineListeningStarters: ({ limit }, { accessToken }) => {
      const account = accountOf(accessToken);
      const items = routines.atWork(account).flatMap(({ id: routineId, templateId, name }) => {
        const prompt = starterOf(templateId);
        return prompt ? RoutineListeningStarter.create({ routineId, name, prompt }) : [];
      });
      return FetchRoutineListeningStartersResponse.create({ items: listenings.open(account) ? items.slice(0, limit || undefined) : [] });
    },
  };
}
