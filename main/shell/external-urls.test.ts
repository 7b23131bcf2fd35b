import { expect, it } from 'vitest';
import { isUserOpenableExternalUrl } from './external-urls.ts';

it.each([
  ['https://example.com', true],
  ['mailto:a@example.com', true],
  ['WhatsApp://send?text=a', true],
  ['file:///etc/passwd', false],
  ['zelu://task/t1', false],
  ['javascript:alert(1)', false],
  ['example.com', false],
  [undefined, false],
])('judges %s', (url, openable) => {
  expect(isUserOpenableExternalUrl(url)).toBe(openable);
});
