import * as v from 'valibot';
import { type BridgeResult, failure } from '../../common/bridge-result.ts';
import { answerRequest } from '../bridge/answers.ts';
import { decimalId, nonBlankString } from '../bridge/payload.ts';
import type { RequestRegistry } from '../bridge/requests.ts';
import type { ZeluClient } from '../native/client.ts';

/** The pages' requests for what routines do during a listening. */

const MAX_STARTERS = 20;

const ofListening = { chatId: decimalId, listeningId: v.optional(decimalId) };
/** The list is that of a whole listening: a recap in the request is a mistake of the page. */
const FetchRoutineList = v.object({ ...ofListening, recapId: v.optional(v.never()) });
const FetchRoutineResults = v.object({ ...ofListening, recapId: v.optional(nonBlankString), routineId: v.optional(nonBlankString) });
const FetchRoutineStarters = v.object({ limit: v.pipe(v.number(), v.integer(), v.minValue(1), v.maxValue(MAX_STARTERS)) });

export function registerRoutineListeningIpc(requests: RequestRegistry, { recap, timeline }: Pick<ZeluClient, 'recap' | 'timeline'>): void {
  async function findListening(request: {
    chatId: string;
    listeningId?: string | undefined;
  }): Promise<BridgeResult<{ listeningId: string }>> {
    if (request.listeningId !== undefined) return { ok: true, listeningId: request.listeningId };
    const { chatId } = request;
    // Any row names its listening.
    const query = { listeningId: '', chatId, objectType: '', beforeSeq: 0, limit: 1, seqs: [] };
    const { error, listeningId } = await timeline.fetchTimelineRows(query);
    if (error) return failure('rejected', error);
    return v.is(decimalId, listeningId) ? { ok: true, listeningId } : failure('unavailable', 'could not resolve listening id');
  }

  answerRequest(requests, 'recap.fetchRoutineList', FetchRoutineList, 'invalid routine list request', async (request) => {
    const found = await findListening(request);
    if (!found.ok) return found;
    const { listeningId } = found;
    const { error, routines } = await recap.fetchRoutineListeningList({ listeningId });
    return error ? failure('rejected', error) : { ok: true, listeningId, routines };
  });
  answerRequest(requests, 'recap.fetchRoutineStarters', FetchRoutineStarters, 'invalid routine starters request', async (request) => {
    const { error, items, pending } = await recap.fetchRoutineListeningStarters(request);
    return error ? failure('rejected', error) : { ok: true, items, pending };
  });
  answerRequest(
    requests,
    'recap.fetchRoutineResults',
    FetchRoutineResults,
    'invalid routine results request',
    async ({ recapId, routineId, ...request }) => {
      const found = await findListening(request);
      if (!found.ok) return found;
      const { listeningId } = found;
      const all = { all: true, cursor: '', offset: 0, limit: 0 };
      const { error, groups, settlementStatus } = await recap.fetchRoutineListeningResults({ ...all, listeningId, recapId, routineId });
      return error ? failure('rejected', error) : { ok: true, listeningId, groups, settlementStatus };
    },
  );
}
