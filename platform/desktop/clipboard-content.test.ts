import { hostname } from 'node:os';
import { expect, it } from 'vitest';
import { decodeHtml, filesIn, picturesIn } from './clipboard-content.ts';

it.each([
  ['file:///home/ada/A%20plan.md\r\nfile:///tmp/%C3%9C\r\n', ['/home/ada/A plan.md', '/tmp/Ü']],
  [`# a comment\nfile://${hostname()}/tmp/a\n`, ['/tmp/a']],
  ['file://elsewhere/tmp/a', ['file://elsewhere/tmp/a']],
  ['trash:///old.txt', ['trash:///old.txt']],
  ['https://zelu.example/a', undefined],
  ['', undefined],
])('reads the list %j', (list, files) => expect(filesIn(list)).toEqual(files));

it.each(['utf8', 'utf16le'] as const)('takes of a page in %s the pictures that it holds, and follows no address', (encoding) => {
  const html = `\uFEFF<p>Ü <img alt="a" src="data:image/png;base64,AQID"><img src='file:///etc/passwd'><img src="https://zelu.example/a.png">
    <img src=data:image/svg+xml;base64,AQ==><img src="data:image/jpeg;base64,BA==">`;
  expect(picturesIn(decodeHtml(Buffer.from(html, encoding)), 2)).toEqual([
    { name: 'image-1.png', data: Uint8Array.of(1, 2, 3) },
    { name: 'image-2.svg', data: Uint8Array.of(1) },
  ]);
});

it.each(['', '>'])('isn’t held up by a page of unfinished pictures that ends with "%s"', (end) => {
  const start = performance.now();
  expect(picturesIn('<img '.repeat(200_000) + end, 8)).toEqual([]);
  expect(performance.now() - start).toBeLessThan(1000);
});
