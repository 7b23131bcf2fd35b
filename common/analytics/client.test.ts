import { expect, it, vi } from 'vitest';
import { AnalyticsClient } from './client.ts';

const eventOf = (init: RequestInit | undefined) => (JSON.parse(String(init?.body)) as { event: string }).event;
const capture = (client: AnalyticsClient, ...events: string[]) => {
  for (const event of events) client.capture({ distinctId: 'a', event, properties: { text: 'private', source: 'home' } });
};

it('sends one report after another, cleaned, with what is its own', async () => {
  let isBusy = false;
  const bodies: string[] = [];
  const fetch = vi.fn(async (_: unknown, init?: RequestInit) => {
    expect(isBusy).toBe(false);
    isBusy = true;
    await null;
    isBusy = false;
    bodies.push(String(init?.body));
    return new Response();
  });
  const client = new AnalyticsClient({ baseUrl: 'http://127.0.0.1:1/', fetch, ownProperties: { token: 'key' } });
  capture(client, 'a', 'b', 'c');
  await client.flush();
  expect(bodies.map((body) => JSON.parse(body))).toMatchObject(['a', 'b', 'c'].map((event) => ({ event, distinct_id: 'a' })));
  expect(JSON.parse(bodies[0]!).properties).toEqual({ source: 'home', token: 'key' });
});

it('drops what waits when nobody is there, and tries again with the next report', async () => {
  const fetch = vi.fn(async () => Promise.reject(new TypeError('refused')));
  const client = new AnalyticsClient({ baseUrl: 'http://127.0.0.1:1/', fetch });
  capture(client, 'a', 'b', 'c');
  await client.flush();
  expect(fetch).toHaveBeenCalledTimes(1);
  capture(client, 'd');
  await client.flush();
  expect(fetch).toHaveBeenCalledTimes(2);
  expect(await client.readFeatureFlags('a')).toEqual({});
});

it('sends all at once when the page ends', () => {
  const sent: string[] = [];
  const fetch = vi.fn((_: unknown, init?: RequestInit) => {
    sent.push(eventOf(init));
    return new Promise<Response>(() => {});
  });
  const client = new AnalyticsClient({ baseUrl: 'http://127.0.0.1:1/', fetch });
  capture(client, 'a', 'b', 'c');
  client.sendRest();
  expect(sent).toEqual(['a', 'b', 'c']);
});

it.each(['https://api.zelu.example/', 'http://127.0.0.1.zelu.example/', 'http://localhost.example/', ''])(
  'sends nothing to "%s"',
  async (baseUrl) => {
    const fetch = vi.fn();
    const client = new AnalyticsClient({ baseUrl, fetch });
    capture(client, 'a');
    await client.readFeatureFlags('a');
    expect(fetch).not.toHaveBeenCalled();
  },
);
