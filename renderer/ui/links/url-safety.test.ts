import { expect, it } from 'vitest';
import { isSafeHref, isSafeImageSrc, safeUrlTransform } from './url-safety.ts';

const PIXEL = 'image/png;base64,AAAA';

it.each([
  [isSafeHref, true, ['https://a.example', 'HTTP://A.EXAMPLE', '  https://a.example ', 'mailto:a@b.example', 'tel:+4912', '#top']],
  [isSafeHref, true, ['/a/b', './a', '../a', 'notes/today', '?q=1', 'a b/c:d']],
  [isSafeHref, false, [undefined, null, '', '  ', '\u0001', 'vbscript:x', 'data:text/html,x', 'file:///etc/passwd', 'zelu://task/t1']],
  [isSafeHref, false, ['javascript:alert(1)', 'JAVASCRIPT:alert(1)', 'java\tscript:alert(1)', 'java\nscript:x', '\u0001java script:x']],
  [isSafeHref, false, ['//a.example', '\\a.example', '/\\a.example', '/\t/a.example', '\\\\a.example', ' / /a.example']],
  [isSafeImageSrc, true, [`data:${PIXEL}`, 'DATA:IMAGE/JPEG;base64,AAAA', '/a.png', 'a.png', './a.png', 'https://a.example/a.png']],
  [isSafeImageSrc, false, ['data:image/svg+xml;base64,AAAA', 'data:image/png,AAAA', 'blob:x', 'file:///a.png', '//a.example/a.png']],
  [isSafeImageSrc, false, [undefined, '', 'mailto:a@b.example', 'java\tscript:x']],
])('%o answers %s for %j', (isSafe, answer, urls) => {
  expect(urls.map(isSafe)).toEqual(urls.map(() => answer));
});

it.each([
  [' https://a.example ', 'href', ' https://a.example '],
  ['javascript:x', 'href', ''],
  ['http://a.example/a.png', 'src', 'http://a.example/a.png'],
  [`data:${PIXEL}`, 'src', `data:${PIXEL}`],
  [`data:${PIXEL}`, 'href', ''],
])('keeps or empties %j for %s', (url, attribute, result) => {
  expect(safeUrlTransform(url, attribute)).toBe(result);
});
