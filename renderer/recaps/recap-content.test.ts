// @vitest-environment jsdom
import { beforeAll, expect, it } from 'vitest';
import { startI18n } from '../i18n/language.ts';
import { normalizeListeningRecapCardData } from './cards/recap-data.ts';
import { recapCardPart, recapHeaderMeta } from './recap-content.ts';

beforeAll(startI18n);

const read = (shell: object | undefined, { live = false, isRetrying = false, isEpisode = false } = {}) => {
  const content_ref = { listening_chat_id: 7, recap_kind: 'session', content_version: 1 };
  const card = shell && normalizeListeningRecapCardData({ shell: { listening_chat_id: 7, ...shell }, content_ref });
  return recapCardPart({ card, status: 'ready', isRetrying }, { live, isEpisode });
};

it.each([
  ['ready', { status: 'ready' }, {}, ['ready', 'ready', true]],
  ['being written', { status: 'processing' }, {}, ['ready', 'processing', false]],
  ['failed', { status: 'failed' }, {}, ['error', 'processing', false]],
  ['asked for again', { status: 'failed' }, { isRetrying: true }, ['ready', 'processing', false]],
  ['of a running session', { status: 'ready' }, { live: true }, ['ready', 'live', true]],
  ['not there', undefined, {}, ['ready', 'processing', false]],
])('tells how far a recap is that is %s', (_, shell, state, expected) => {
  const { content, viewedContent } = read(shell, state);
  expect([content.status, content.header.phase, viewedContent !== null]).toEqual(expected);
});

it('has a title for a recap without one, which names no tab', () => {
  expect([read({ headline: ' ' }), read({ headline: ' Budget ' })]).toMatchObject([
    { content: { header: { title: 'Listening session' } }, tabHeadline: null },
    { content: { header: { title: 'Budget' } }, tabHeadline: 'Budget' },
  ]);
});

it('names the stretch and the things of an episode only', () => {
  const shell = { started_at: 10, end_at: 20, tasks: ['t', 't', ' '], todos: [{ id_str: 'd', content: 'Call' }], episode_is_final: true };
  expect(read(shell, { isEpisode: true })).toMatchObject({
    episodeWindow: { startMs: 10_000, endMs: 20_000, isFinal: true },
    episodeItemIds: { taskIds: ['t'], todoIds: ['d'] },
    shellEndMs: 20_000,
  });
  expect(read(shell)).toMatchObject({ episodeWindow: null, episodeItemIds: null, shellEndMs: 20_000 });
  expect(read({ started_at: 10 }, { isEpisode: true })).toMatchObject({ episodeWindow: { endMs: null }, episodeItemIds: null });
});

const at = (time: string) => new Date(time).getTime() / 1000;
it.each([
  [at('2024-03-05T10:30'), at('2024-03-05T11:15'), 45, 'Tue, Mar 5, 2024 · 10:30 – 11:15 am · 45 min'],
  [at('2024-03-05T10:30'), null, 0, 'Tue, Mar 5, 2024 · 10:30 am'],
  [0, null, 0, ''],
])('writes when it was, from %d to %d', (started_at, end_at, duration_minutes, text) =>
  expect(recapHeaderMeta({ started_at, end_at, duration_minutes }).join(' · ')).toBe(text),
);
