import { beforeEach, expect, it, vi } from 'vitest';
import { ERR_SHARE_TARGET_INVALID, ERROR_SHARE_GONE, ZeluApiError } from '../../../common/server/errors.ts';
import { configureZeluServerSdk } from '../../../common/server/runtime.ts';
import { createRoutineShareApi, createSharedRoutineApi, stopSharingRoutine } from './share-clients.ts';
import { isRoutineShared, noteRoutineShared, noteRoutinesRead, onRoutineShareWritten } from './shared-routines.ts';

const requests: string[] = [];
let reply: { status?: number; code?: number; data?: unknown };

beforeEach(() => {
  requests.length = 0;
  configureZeluServerSdk({
    apiBaseUrl: 'http://api',
    fetch: async (url, { method }) => {
      requests.push(`${method} ${url}`);
      const { status = 200, code = 0, data = null } = reply;
      return new Response(JSON.stringify({ code, message: '', data }), { status, headers: { 'Content-Type': 'application/json' } });
    },
  });
});

const outcome = (asked: Promise<unknown>) => asked.catch((error: Error) => error.name);

it.each([
  [
    { routine_status: 'added', added_routine_id: '7', chat_id: 5 },
    { kind: 'added', sidekickId: '7' },
  ],
  [
    { routine_status: 'added', added_routine_id: '', chat_id: 5 },
    { kind: 'chat', chatId: 5 },
  ],
  [{ routine_status: 'new', chat_id: '5' }, 'Error'],
])('takes %o for what has become of a shared routine', async (data, expected) => {
  reply = { data };
  expect(await outcome(createSharedRoutineApi().enable('token'))).toEqual(expected);
});

it.each([
  [{ status: 404, code: 1 }, 'SharedRoutineUnavailableError'],
  [{ status: 410, code: 1 }, 'SharedRoutineUnavailableError'],
  [{ code: ERROR_SHARE_GONE }, 'SharedRoutineUnavailableError'],
  [{ status: 500, code: 1 }, ZeluApiError.name],
  [{ data: { type: 'resource', snapshot: {} } }, 'SharedRoutineUnavailableError'],
])('opens a link that is answered with %o as %s', async (answer, name) => {
  reply = answer;
  expect(await outcome(createSharedRoutineApi().open('token'))).toBe(name);
});

it('reads a copy with examples that say something, and the link that there is', async () => {
  const samples = [
    { kind: 'poem', markdown: ' Hello ' },
    { kind: 'doc', markdown: ' ' },
  ];
  reply = { data: { snapshot_id: 's', snapshot: { name: 'Lisbon', samples }, existing_link: { share_url: '' } } };
  expect(await createRoutineShareApi().preview({ id: 'r' })).toMatchObject({
    name: 'Lisbon',
    samples: [{ kind: 'message', when: '', markdown: 'Hello', imageUrl: '' }],
    shared: false,
    link: null,
  });
});

it('tells a copy that is out of date from other failures', async () => {
  reply = { code: ERR_SHARE_TARGET_INVALID };
  expect(await outcome(createRoutineShareApi().createLink({ snapshotId: 's' }))).toBe('RoutineShareStaleError');
});

it('stops the links of one routine, whatever its id', async () => {
  const heard = vi.fn();
  const stop = onRoutineShareWritten(heard);
  noteRoutineShared('a/b', true);
  reply = { data: { shared: false } };
  await stopSharingRoutine('a/b');
  stop();
  expect(requests).toEqual(['DELETE http://api/share/routine/a%2Fb']);
  expect([isRoutineShared('a/b'), heard.mock.calls]).toEqual([
    false,
    [
      ['a/b', true],
      ['a/b', false],
    ],
  ]);
});

it('learns from what is read, and keeps what that doesn’t say', () => {
  noteRoutinesRead([{ id: 'a', shared: true }, { id: 'b' }]);
  noteRoutinesRead([{ id: 'a' }]);
  expect([isRoutineShared('a'), isRoutineShared('b')]).toEqual([true, false]);
});
