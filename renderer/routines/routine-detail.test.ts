/*
 * Checks how service messages for routine details and the library are read, mostly through the
 * normalizing functions alone. One test goes through `fetchSidekickDetail` with a stubbed bridge,
 * to see which refusals become a closed routine and which become an error.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { failure } from '../../common/bridge-result.ts';
import {
  FetchRoutineDetailResponse,
  FetchRoutineLibraryResponse,
  RoutineEntry,
  RoutineLibrarySample,
  RoutineLibraryTemplate,
  RoutineOutput,
  RoutineOutputGroup,
} from '../../common/services/routine/routine.ts';
import { normalizeRoutineLibrary } from './models.ts';
import { fetchSidekickDetail } from './routine-data.ts';
import { normalizeRoutineDetail, routineOutput } from './routine-detail.ts';

// Takes the stubbed `window` away again after each test.
afterEach(() => void vi.unstubAllGlobals());

// The later rows are about ids: an empty `outputId` gives way to `id`, and 0, -1 and 2 ** 53
// become null, the last being one more than the largest safe integer.
it.each<[Partial<RoutineOutput>, object]>([
  [{ type: 'capture' }, { type: 'artifact' }],
  [{ type: 'poem' }, { type: 'artifact', cards: [] }],
  [
    { type: 'poem', cardsJson: ['[{"a":1},{"a":2}]', '{"a":3}', '{'] },
    { type: 'card', cards: [{ a: 1 }, { a: 2 }, { a: 3 }] },
  ],
  [
    { id: 'todo', outputId: '' },
    { id: 'todo', entityId: 'todo', markdown: null },
  ],
  [
    { chatId: 7, msgId: 0 },
    { chatId: 7, messageId: null },
  ],
  [
    { chatId: -1, msgId: 2 ** 53 },
    { chatId: null, messageId: null },
  ],
])('reads the output %o', (fields, expected) => {
  expect(routineOutput(RoutineOutput.create(fields))).toMatchObject(expected);
});

// The third group has neither id, so both names are made from its index, 2. The second lends its
// run id to the group.
it('names each run, also where the service doesn’t', () => {
  const outputs = [{ groupId: 'g', runId: 'r' }, { runId: 'r' }, {}].map((fields) => RoutineOutputGroup.create(fields));
  const detail = normalizeRoutineDetail(FetchRoutineDetailResponse.create({ routine: RoutineEntry.create({ id: 'a' }), outputs }));
  expect(detail.outputs.map(({ id, runId }) => [id, runId])).toEqual([
    ['g', 'r'],
    ['r', 'r'],
    ['routine-group-2', 'routine-run-2'],
  ]);
});

// The stub reads `reason` when it is called, so changing the variable is enough to change the
// second answer.
it('takes a refused routine for a deleted one, and nothing else', async () => {
  let reason = 'rejected';
  vi.stubGlobal('window', { zelu: { routine: { fetchDetail: async () => failure(reason, '') } } });
  const closed = { proactive: { id: 'a', name: '', status: 'closed' }, outputs: [], pagination: { limit: 1, offset: 2, hasMore: false } };
  expect(await fetchSidekickDetail('a', 1, 2)).toMatchObject(closed);
  reason = 'invalid';
  await expect(fetchSidekickDetail('a')).rejects.toThrow('Routine detail failed: invalid');
});

// Of the three samples the message alone is expected to stay, though its markdown is blank; the
// unknown kind and the empty doc go.
it('reads the library, without examples that it can’t show', () => {
  const samples = [
    { kind: 'message', markdown: ' ' },
    { kind: 'poem', markdown: 'Roses' },
    { kind: 'doc', markdown: '' },
  ].map((fields) => RoutineLibrarySample.create(fields));
  // "Template" with a capital isn't the known word and is expected to come out as "chat".
  const templates = [{ enableMode: 'template', routineId: 'r', samples }, { enableMode: 'Template' }];
  const library = FetchRoutineLibraryResponse.create({ templates: templates.map((fields) => RoutineLibraryTemplate.create(fields)) });
  expect(normalizeRoutineLibrary(library).templates).toMatchObject([
    { goal: '', routineId: 'r', library: { enableMode: 'template', samples: [{ kind: 'message' }] } },
    { routineId: null, library: { enableMode: 'chat', samples: [] } },
  ]);
});
