/*
 * Stores a listening session with the service and follows its recap, over plain HTTP through `ask`
 * and through the client's own methods. Both act for the same account, since `ask` borrows its
 * access token from `device`, which the setup hook signs in first.
 */
import { join } from 'node:path';
import { beforeAll, expect, it } from 'vitest';
import { SECRET_HEADER } from '../../common/gateway.ts';
import type { ZeluClient } from '../../main/native/client.ts';
import { startSignedInClient } from '../support/account.ts';
import { prepareJourneys } from '../support/journey.ts';
import { MEETING, storeSessionOf } from '../support/meeting.ts';
import { until } from '../support/wait.ts';

/** What the service writes of listening sessions. These tests build on each other. */

const journey = prepareJourneys({ withService: true, withDesktop: false, isContinued: true });
let device: ZeluClient;

beforeAll(async () => {
  device = await startSignedInClient(journey, join(journey.home.directory, 'device'));
});

/**
 * Asks the client for a token on each call instead of keeping one. The agent address must end in a
 * slash, as the path is appended directly. Callers get what is under `data`, or undefined if the
 * answer has no such field.
 */
async function ask<T>(path: string, body: object): Promise<T> {
  const { accessToken } = await device.auth.getAccessToken({});
  const headers = { [SECRET_HEADER]: journey.service.secret, Authorization: `Bearer ${accessToken}`, 'Content-Type': 'application/json' };
  const answer = await fetch(`${journey.service.agent}agent/${path}`, { method: 'POST', headers, body: JSON.stringify(body) });
  return ((await answer.json()) as { data: T }).data;
}

const shellOf = async (chatId: number) => {
  const { items } = await ask<any>('chat-listening-recap', { listening_chat_ids: [chatId] });
  return items[0]?.shell;
};
/**
 * The condition yields the shell itself once the status fits, so callers get the recap and not
 * just true. A chat without a recap gives undefined, and the wait goes on.
 */
const written = (chatId: number, status = 'ready') =>
  until(async () => {
    const shell = await shellOf(chatId);
    return shell?.status === status && shell;
  }, `a recap that is ${status}`);

it('x', async () => {
  const { chatId } = await storeSessionOf(journey.service, MEETING);
  console.log((await shellOf(chatId)).status);
  const shell = await written(chatId);
  console.log(JSON.stringify(shell, null, 1));
  console.log(JSON.stringify(await ask('chat-listening-artifact', { chat_id: chatId, include: ['summary', 'chat'] })));
  console.log(await device.recap.fetchRecapList({ chatId: String(chatId), listeningId: '' }));
  console.log(await device.recap.fetchRecapCards({ chatId: String(chatId), listeningId: '', recapIds: [] }));
});
