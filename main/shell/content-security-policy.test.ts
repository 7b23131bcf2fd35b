import { expect, it } from 'vitest';
import { getContentSecurityPolicy } from './content-security-policy.ts';

function sources(policy: string, directive: string): string[] {
  const [, ...found] =
    policy
      .split('; ')
      .find((text) => text.startsWith(`${directive} `))
      ?.split(' ') ?? [];
  return found;
}

it('lets pages reach each server once, also over WebSocket', () => {
  const policy = getContentSecurityPolicy(false, ['https://a.test/api ', 'https://a.test', '', "'self'", 'http://127.0.0.1:8000/']);
  expect(sources(policy, 'connect-src')).toEqual([
    "'self'",
    'https://a.test',
    'wss://a.test',
    'http://127.0.0.1:8000',
    'ws://127.0.0.1:8000',
  ]);
});

it('opens more only to a development build', () => {
  const [product, development] = [getContentSecurityPolicy(false), getContentSecurityPolicy(true)];
  expect(sources(development, 'connect-src')).toEqual([
    ...sources(product, 'connect-src'),
    'ws:',
    'http://127.0.0.1:*',
    'http://localhost:*',
  ]);
  expect(sources(development, 'script-src')).toEqual([...sources(product, 'script-src'), 'chrome-extension:']);
});
