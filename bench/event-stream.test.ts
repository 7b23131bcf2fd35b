import { it } from 'vitest';
import { consumeSse } from '../common/server/event-stream.ts';
import { median, report } from './support.ts';

const KIB = 1024;
const COUNT = 8000;

/** Reads so many pieces of 1 KiB, each given as its text, and answers the milliseconds that it took. */
async function timeToRead(pieceAt: (index: number) => string): Promise<number> {
  const encoder = new TextEncoder();
  let index = 0;
  const body = new ReadableStream({
    pull: (body) => (index < COUNT ? body.enqueue(encoder.encode(pieceAt(index++))) : body.close()),
  });
  const start = performance.now();
  await consumeSse(new Response(body), () => {});
  return performance.now() - start;
}

it('reads a large event as fast as many small ones', async () => {
  const small = `data: ${'x'.repeat(KIB - 8)}\n\n`;
  const piece = 'x'.repeat(KIB);
  const ratios: number[] = [];
  for (let each = 0; each < 5; each++) {
    const many = await timeToRead(() => small);
    ratios.push((await timeToRead((index) => (index === 0 ? `data: ${piece}` : piece))) / many);
  }
  report({ name: 'one event of 8 MB, against 8,000 of 1 KB', value: median(ratios), unit: 'times', most: 3 });
});
