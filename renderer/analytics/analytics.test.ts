// @vitest-environment jsdom
import { afterEach, beforeEach, expect, it, vi } from 'vitest';

type Analytics = typeof import('./analytics.ts');

interface Sent {
  readonly event: string;
  readonly distinct_id: string;
  readonly properties: Readonly<Record<string, unknown>>;
}

const ID = `au_${'a'.repeat(32)}`;
let analytics: Analytics;
let sent: Sent[] = [];
let variants: string[] = [];

/** A page as it starts, with what earlier ones have left in the local storage. */
async function openPage(scope?: 'exceptions'): Promise<void> {
  vi.resetModules();
  analytics = await import('./analytics.ts');
  analytics.initAnalytics(scope);
}

const events = async () => {
  await vi.waitFor(() => expect(sent.at(-1)?.event).toBe('language_changed'));
  return sent.map(({ event }) => event).slice(0, -1);
};
const finish = () => analytics.trackEvent('language_changed');

beforeEach(async () => {
  [sent, variants] = [[], []];
  localStorage.clear();
  vi.stubGlobal('requestIdleCallback', (run: () => void) => setTimeout(run));
  vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
    if (init?.method === 'POST') sent.push(JSON.parse(String(init.body)));
    return Response.json({ data: url.includes(ID) ? { flags: { 'listening-proactive': 'treatment' } } : { flags: {} } });
  });
  vi.stubGlobal('zelu', {
    config: { apiBaseUrl: 'http://127.0.0.1:1/' },
    listening: { setProactiveVariant: async (variant: string) => variants.push(variant) },
  });
  vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  await openPage();
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

it('counts each feature once a day, and only while the user looks', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 5, 1, 23, 59) });
  const hasFocus = vi.spyOn(document, 'hasFocus').mockReturnValue(false);
  analytics.trackEvent('task_completed', { source: 'list' });
  hasFocus.mockReturnValue(true);
  analytics.trackEvent('task_completed', { source: 'list' });
  analytics.trackEvent('for_you_item_opened', { item_type: 'meeting_prep' });
  analytics.trackEvent('for_you_item_opened', { item_type: 'insight' });
  analytics.trackEvent('user_active', { feature: 'task', source: 'list' });
  analytics.trackEvent('insight_viewed');
  vi.setSystemTime(new Date(2026, 5, 2));
  analytics.trackEvent('user_active', { feature: 'task', source: 'two words' });
  finish();
  expect(await events()).toEqual([
    'task_completed',
    'task_completed',
    'user_active',
    'for_you_item_opened',
    'for_you_item_opened',
    'user_active',
    'insight_viewed',
    'user_active',
  ]);
  const active = sent.filter(({ event }) => event === 'user_active').map(({ properties: { feature, source } }) => [feature, source]);
  expect(active).toEqual([
    ['task', 'list'],
    ['insight', 'for_you_item_opened'],
    ['task', undefined],
  ]);
});

it('tells the route of a page, never its address, and the form of what it says of recaps', async () => {
  analytics.trackPageView('/memory/file/my-secret-plan');
  analytics.trackEvent('listening_recap_viewed', { chat_id: '1', token: 'mine' });
  analytics.trackEvent('listening_recap_viewed', { schema_version: 7 });
  finish();
  await events();
  const [view, recap, , own] = sent.map(({ properties }) => properties);
  expect(JSON.stringify(view)).not.toContain('secret');
  expect(view).toMatchObject({ target_screen: 'memory.file' });
  expect(recap).toMatchObject({ schema_version: 1, chat_id: '1', token: expect.stringMatching(/^\w{48}$/) });
  expect(own).toMatchObject({ schema_version: 7 });
});

it('reports as the user from their sign-in to their sign-out, also after a restart', async () => {
  const report = () => analytics.trackEvent('chat_panel_opened');
  report();
  expect(analytics.identifyAnalyticsUser({ analyticsUserId: 'au_1' })).toBe(false);
  expect(analytics.identifyAnalyticsUser({ analyticsUserId: ID })).toBe(true);
  expect(analytics.isAnalyticsUserIdentified(ID)).toBe(true);
  report();
  await vi.waitFor(() => expect(variants.at(-1)).toBe('treatment'));
  await openPage();
  report();
  // The session has ended while Zelu wasn't running.
  analytics.forgetEarlierUser();
  report();
  finish();
  await events();
  const [first, second, third, last] = sent.map(({ distinct_id }) => distinct_id);
  expect([second, third]).toEqual([ID, ID]);
  for (const id of [first, last]) expect(id).toMatch(/^anon_/);
  expect(last).not.toBe(first);
  await vi.waitFor(() => expect(variants.at(-1)).toBe(''));
});

it('reports failures alone where it was told so, with the last steps of a feed that never came to rest', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await openPage('exceptions');
  const { UpdateDepthDiagnostics } = await import('./update-depth.ts');
  const diagnostics = new UpdateDepthDiagnostics();
  diagnostics.markRender();
  diagnostics.record('layout', { is_pinned: true, last_top: Number.NaN, text: 'private' });
  analytics.trackEvent('message_sent');
  analytics.captureRendererException(new Error('Minified React error #1850'), { error_origin: 'feed' });
  analytics.captureRendererException(new Error('Minified React error #185; visit'), { error_origin: 'feed' });
  await vi.waitFor(() => expect(sent).toHaveLength(2));
  expect(sent[0]?.properties).not.toHaveProperty('update_depth_diagnostics');
  expect(sent[1]?.properties).toMatchObject({
    update_depth_diagnostics: { schema_version: 1, samples: [{ phase: 'layout', render_count: 1, metrics: { is_pinned: true } }] },
    error_message: 'Minified React error #185; visit',
  });
  expect(JSON.stringify(sent)).not.toContain('private');
});
