import { beforeAll, expect, it } from 'vitest';
import type { PageDocument } from '../../../platform/desktop/api.ts';
import type { DesktopShell, PageWindow } from '../../../platform/desktop/shell.ts';
import { prepareJourneys } from '../../support/journey.ts';
import { openBlank, openShell, run } from '../../support/shell.ts';
import { until } from '../../support/wait.ts';

const journey = prepareJourneys({ isContinued: true });
let shell: DesktopShell;
let first: PageWindow;
let second: PageWindow;

beforeAll(async () => {
  shell = await openShell(journey);
  const bridgeScript = 'window.port = pagePort; window.words = processArguments;';
  first = openBlank(shell, { bridgeScript, scriptArguments: ['first'] });
  second = openBlank(shell, { bridgeScript, scriptArguments: ['second'] });
  await until(async () => (await run(first, 'words[0]')) === 'first' && (await run(second, 'words[0]')) === 'second', 'both pages');
});

it('answers each window its own requests, values intact', async () => {
  const stop = shell.handle('test.who', (payload: unknown, sender: PageDocument) => ({ payload, first: sender.window === first }));
  const ask = 'port.request("test.who", { bytes: new Uint8Array([7]), list: [undefined, null] })';
  const check = `${ask}.then(({ payload, first }) => [first, payload.bytes instanceof Uint8Array, payload.bytes[0], payload.list[0] === undefined, payload.list[1]])`;
  expect(await Promise.all([run(first, check), run(second, check)])).toEqual([
    [true, true, 7, true, null],
    [false, true, 7, true, null],
  ]);
  stop();
});

it('rejects what nobody answers, what a handler refuses and what can not be sent', async () => {
  const stop = shell.handle('test.refuse', () => {
    throw new Error('invalid_value');
  });
  const message = (request: string) => run(first, `${request}.then(() => 'answered', ({ message }) => message)`);
  // Nobody waits for a notice, so its failure must not end this process.
  await run(first, 'port.notice("test.refuse")');
  expect(await message('port.request("test.nobody")')).toBe('Nothing answers "test.nobody"');
  expect(await message('port.request("test.refuse")')).toBe('invalid_value');
  expect(await message('port.request("test.refuse", () => {})')).toBe("A function can't cross between page and main process");
  stop();
});

it('goes on after messages that are none', async () => {
  const stop = shell.handle('test.echo', (value: unknown) => value);
  const messages = [
    '',
    'null',
    '[]',
    '{"type":"request"}',
    '{"type":"notice","channel":{"toString":1},"payload":""}',
    '{"type":"notice","channel":"test.echo","payload":"{"}',
    '{"type":"request","id":1,"channel":"test.echo","payload":"1","sizes":[-1]}',
    '{"type":"request","id":1,"channel":"test.echo","payload":"1","sizes":{"length":1}}',
  ];
  await run(first, `${JSON.stringify(messages)}.forEach((detail) => dispatchEvent(new CustomEvent('zelu:page-message', { detail })))`);
  expect(await run(first, 'port.request("test.echo", "still here")')).toBe('still here');
  stop();
});

it('pushes to one window or to all', async () => {
  for (const window of [first, second]) await run(window, 'window.heard = []; port.listen("test.news", (value) => heard.push(value)); 0');
  first.push('test.news', 'one');
  shell.broadcast('test.news', 'all');
  await until(async () => (await run<string[]>(second, 'heard')).length > 0, 'the push');
  expect([await run(first, 'heard'), await run(second, 'heard')]).toEqual([['one', 'all'], ['all']]);
});

it('ends only the reloaded document', async () => {
  const ended: string[] = [];
  const old = first.document;
  old?.onEnd(() => ended.push('first'));
  const stop = second.document?.onEnd(() => ended.push('second'));
  first.reload();
  await until(() => first.document && first.document !== old, 'the new document');
  expect(ended).toEqual(['first']);
  expect(await run(first, 'words[0]')).toBe('first');
  stop?.();
});

it('gives inner frames no way to the main process', async () => {
  const frame = `new Promise((resolve) => {
    const frame = document.createElement('iframe');
    frame.src = '/~blank';
    frame.onload = () => resolve(['port', 'words', 'shell', 'zeluSend', 'zeluReceive'].filter((name) => name in frame.contentWindow));
    document.body.append(frame);
  })`;
  const own = first.document;
  expect(await run(first, frame)).toEqual([]);
  expect(first.document).toBe(own);
});

it('carries 50 MiB there and back, and pushes go on meanwhile', async () => {
  const stops = [
    shell.handle('test.echo', (bytes: Uint8Array) => bytes),
    // A word that goes back and forth all the time that the bytes travel.
    shell.handle('test.caption', () => second.push('test.caption', 'a few words')),
  ];
  const [captions, same] = await run<[number, boolean]>(
    second,
    `(async () => {
      let captions = 0;
      port.listen('test.caption', () => {
        captions++;
        port.notice('test.caption');
      });
      port.notice('test.caption');
      const sent = new Uint8Array(50 * 2 ** 20).fill(9);
      const back = await port.request('test.echo', sent);
      return [captions, back.length === sent.length && back.at(-1) === 9];
    })()`,
  );
  for (const stop of stops) stop();
  expect(same).toBe(true);
  expect(captions).toBeGreaterThan(5);
});
