import { join } from 'node:path';
import Database from 'better-sqlite3';
import { expect, it } from 'vitest';
import { ListeningLine, StoreSoundRequest } from '../common/listening-line.ts';
import type { Call } from '../common/service.ts';
import type { Speech } from '../service/listening/transcripts.ts';
import { signIn, startClient } from '../tests/support/account.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { MEETING } from '../tests/support/meeting.ts';
import { silence, speak } from '../tests/support/speech.ts';
import { until } from '../tests/support/wait.ts';
import { report } from './support.ts';

const BYTES_PER_MS = 32;
const SEGMENT_MS = 3000;
const ROUNDS = 2;

const journey = prepareJourneys({ withDesktop: false, withService: true });

/** What the stopped service holds, without the room that it will use again. */
function kilobytes(): number {
  const database = new Database(join(journey.home.serviceData, 'service.db'), { readonly: true });
  const [size, all, free] = ['page_size', 'page_count', 'freelist_count'].map((name) => Number(database.pragma(name, { simple: true })));
  database.close();
  return (Number(size) * (Number(all) - Number(free))) / 1000;
}

it('keeps little of a meeting', async () => {
  const { runtime, client, shutdown } = await startClient(journey.service, journey.home.userData);
  journey.endsWith(shutdown);
  await signIn(client, journey.service);
  await journey.service.stop();
  const before = kilobytes();
  await journey.restartService();

  const { begin, store, end } = ListeningLine.methods;
  const ask = async <Q, A>({ id, request }: Call<Q, A>, body: Partial<Q>) => {
    const send = () => runtime.call(ListeningLine.serviceId, id, request.encode(request.create(body)).finish());
    // The device finds the new service in its own time.
    await until(async () => (await send()).status === 0, 'the answer');
  };
  const [account, run] = [1, 'meeting'];
  await ask(begin, { account, run });
  const startedAt = Date.now();
  const speech = Buffer.concat(MEETING.flatMap((words) => [speak(words), silence(200)]));
  const sound = Buffer.concat(Array(ROUNDS).fill(speech));
  const segmentBytes = SEGMENT_MS * BYTES_PER_MS;
  for (let number = 0; number * segmentBytes < sound.length; number++) {
    const pcm = sound.subarray(number * segmentBytes, (number + 1) * segmentBytes);
    await ask(store, StoreSoundRequest.create({ account, run, number, startedAt: startedAt + number * SEGMENT_MS, pcm, isLast: true }));
  }
  const lengthMs = sound.length / BYTES_PER_MS;
  const transcript = () => journey.service.control<Speech[]>('transcript', { account, listening: 1 });
  await until(async () => ((await transcript()).at(-1)?.endMs ?? 0) > lengthMs - 5000, 'the last words', 240_000);
  await ask(end, { account, run });
  await until(async () => {
    const { items } = await client.recap.fetchRecapList({ chatId: '2', listeningId: '' });
    return items.some(({ status }) => status === 'ready');
  }, 'the recap');
  expect((await transcript()).length).toBeGreaterThan(ROUNDS * 5);
  await journey.service.stop();
  const value = (kilobytes() - before) / (lengthMs / 60_000);
  report({ name: "what a minute of meeting leaves in the service's data", value, unit: 'KB', most: 100 });
});
