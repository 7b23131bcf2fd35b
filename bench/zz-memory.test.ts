import { readFileSync, writeFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { beforeAll, it } from 'vitest';
import { storeSession } from '../tests/support/account.ts';
import { prepareJourneys } from '../tests/support/journey.ts';
import { storeConversations } from '../tests/support/stored-chats.ts';
import { usedMemory } from './support.ts';

const journey = prepareJourneys({ withService: true, isContinued: true });
let page: Page;
const conversation = (count: number) =>
  Array.from({ length: count }, (_, index) => ({ role: index % 2 ? 'assistant' : 'user', text: `**Message ${index + 1}** of this chat.` }));

beforeAll(async () => {
  await storeSession(journey.service, journey.home);
  await storeConversations(journey, { Long: conversation(3000) });
  page = await journey.start().page();
});

async function drawAll(count: number): Promise<void> {
  const feed = [...document.querySelectorAll('[data-chat-feed]')].find((element) => element.clientHeight > 0);
  while (feed && feed.querySelectorAll('[data-chat-turn]').length < count) {
    feed.scrollTop = feed.scrollTop > 0 ? 0 : 1;
    await new Promise((resolve) => setTimeout(resolve, 20));
  }
}

it('memory', async () => {
  await page.locator('[data-chat-session-id]', { hasText: 'Long' }).click();
  await page.locator(`[data-chat-turn=answer]:visible`).first().waitFor();
  const session = await page.context().newCDPSession(page);
  const heap = async () => {
    await usedMemory(page);
    return (await session.send('Runtime.getHeapUsage')) as Record<string, number>;
  };
  const rss = () => {
    const pids = journey.application
      .processes()
      .filter(({ command }) => command.includes('--type=renderer'))
      .map(({ pid }) => pid);
    return pids.map((pid) => Number(/Private_Dirty:\s+(\d+)/.exec(readFileSync(`/proc/${pid}/smaps_rollup`, 'utf8'))?.[1]));
  };
  let t = Date.now();
  await page.evaluate(drawAll, 1000);
  const a = await heap();
  console.log(rss());
  console.log('1000 drawn', Date.now() - t);
  t = Date.now();
  await page.evaluate(drawAll, 3000);
  const b = await heap();
  console.log(rss());
  console.log('3000 drawn', Date.now() - t);
  for (const key of Object.keys(a)) console.log(key, ((b[key] ?? 0) - (a[key] ?? 0)) / 2000, b[key]);
  if (process.env.SNAP) {
    const chunks: string[] = [];
    session.on('HeapProfiler.addHeapSnapshotChunk', ({ chunk }) => void chunks.push(chunk));
    await session.send('HeapProfiler.takeHeapSnapshot', { reportProgress: false });
    writeFileSync('/tmp/h6.heapsnapshot', chunks.join(''));
  }
}, 600_000);
