import * as v from 'valibot';
import type { RecapSnapshot } from '../../bridge/contract/recaps.ts';
import { type BridgeResult, failure } from '../../common/bridge-result.ts';
import { captureMainException } from '../analytics/analytics.ts';
import { answerRequest, guarded } from '../bridge/answers.ts';
import { decimalId, nonBlankString } from '../bridge/payload.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import type { ZeluClient } from '../native/client.ts';
import { registerRoutineListeningIpc } from './routine-requests.ts';

/** The pages' requests for the recaps of a listening, which they name by its chat. */

const ofChat = { chatId: decimalId };
/** Without an id it is the recap of the whole session. */
const EditTarget = v.object({ ...ofChat, recapId: v.optional(nonBlankString) });
const Edit = v.object({
  ...EditTarget.entries,
  title: v.string(),
  summary: v.string(),
  body: v.string(),
  updatedAt: v.pipe(v.number(), v.safeInteger(), v.minValue(0)),
});

/** The refusals of an edit that pages tell apart. */
const EDIT_REASONS = new Set(['invalid', 'not_found', 'not_ready', 'legacy', 'conflict']);

/** Without an id, the service finds the listening by its chat. */
const listeningId = '';

export function registerRecapIpc(requests: RequestRegistry, { recap, timeline }: Pick<ZeluClient, 'recap' | 'timeline'>): void {
  /** The text as it is stored, with the time that an edit of it has to name. */
  async function readForEdit({
    chatId,
    recapId = '',
  }: v.InferOutput<typeof EditTarget>): Promise<BridgeResult<{ snapshot: RecapSnapshot }>> {
    const list = await recap.fetchRecapList({ listeningId, chatId });
    if (list.error) return failure('rejected', list.error);
    // Read before the text: if the recap is changed in between, the edit fails instead of overwriting that change.
    const row = list.items.find((item) => item.recapId === recapId);
    if (!row) return failure('not_found', 'recap not found');
    if (row.status !== 'ready') return failure('not_ready', 'recap is not ready');

    const { error, cards } = await recap.fetchRecapCards({ listeningId, chatId, recapIds: recapId ? [recapId] : [] });
    if (error) return failure('rejected', error);
    const card = cards.find((candidate) => candidate.recapId === recapId);
    if (!card) return failure('not_found', 'recap card not found');
    if (card.status !== 'ready') return failure('not_ready', 'recap is not ready');
    return { ok: true, snapshot: { title: card.headline, summary: card.summary, body: card.body, updatedAt: row.updatedAt } };
  }

  requests.handle('recap.resolveListeningChat', async (listening: unknown) => {
    if (!v.is(decimalId, listening) || Number(listening) === 0) return undefined;
    try {
      const { error, cards } = await recap.fetchRecapCards({ listeningId: listening, chatId: '', recapIds: [] });
      const chat = Number(cards[0]?.listeningChatId);
      return !error && Number.isSafeInteger(chat) && chat > 0 ? chat : undefined;
    } catch (error) {
      captureMainException(error, { error_origin: 'recap-resolve-listening-chat' });
      return undefined;
    }
  });
  answerRequest(requests, 'recap.fetchList', v.object(ofChat), 'invalid recap list request', async ({ chatId }) => {
    const { error, items } = await recap.fetchRecapList({ listeningId, chatId });
    return error ? failure('rejected', error) : { ok: true, items };
  });
  answerRequest(
    requests,
    'recap.recapNow',
    v.object(ofChat),
    'invalid recap-now request',
    guarded('recap-now', async ({ chatId }) => {
      const { error, reason, status, recapId } = await recap.recapNow({ listeningId, chatId });
      if (error) return { ...failure('rejected', error), ...(reason && { rejectionReason: reason }) };
      return { ok: true, status, recapId };
    }),
  );
  answerRequest(requests, 'recap.readForEdit', EditTarget, 'invalid recap edit target', readForEdit);
  answerRequest(
    requests,
    'recap.edit',
    Edit,
    'invalid recap edit request',
    async ({ recapId = '', updatedAt: expectedUpdatedAt, ...edit }) => {
      const { error, reason, ...saved } = await recap.editRecap({ ...edit, listeningId, recapId, expectedUpdatedAt });
      if (error) return failure(EDIT_REASONS.has(reason) ? reason : 'rejected', error);
      const { title, summary, body, updatedAt } = saved;
      return { ok: true, snapshot: { title, summary, body, updatedAt } };
    },
  );
  registerRoutineListeningIpc(requests, { recap, timeline });
}
