import { describe, expect, it } from 'vitest';
import { clampCooldownSeconds, cooldownFromMessage, isValidEmail, normalizeCode } from './email-code.ts';
import { authFailureMessage, gatewayAuthErrorMessage, sendCodeErrorMessage } from './login-messages.ts';
import { firstNavigation, navigateTo } from './use-entry-navigation.ts';

const t = ((key: string) => key) as never;

it.each([
  [' ann@example.com ', true],
  ['ann@localhost', false],
  ['ann@.com', false],
  ['ann@example.', false],
  ['ann@@example.com', false],
  ['an n@example.com', false],
])('judges the address "%s"', (address, valid) => {
  expect(isValidEmail(address)).toBe(valid);
});

it('reads codes and waiting times from what comes along', () => {
  expect(['12-34 56', 'a1b2', '123456789', 'none'].map(normalizeCode)).toEqual(['123456', '12', '123456', '']);
  expect([0, 12.7, 1000, -3].map(clampCooldownSeconds)).toEqual([0, 12, 600, 0]);
  expect(['Try again in 45 seconds.', 'wait 7s', '请在30秒后重试', 'error 500', '5 sections'].map(cooldownFromMessage)).toEqual([
    45,
    7,
    30,
    undefined,
    undefined,
  ]);
});

describe('failure texts', () => {
  it.each([
    ['provider', 'google', 'auth.login.alert.googleFailed'],
    ['provider', 'apple', 'auth.login.alert.appleFailed'],
    ['superseded', 'google', 'auth.error.generic'],
    ['not-configured', 'google', 'auth.error.notConfigured'],
  ] as const)('%s of %s', (reason, provider, text) => {
    expect(authFailureMessage({ reason }, t, provider)).toBe(text);
  });

  it('words the codes of the service, and takes a failure of the browser for the network', () => {
    expect([10005, 10009, 10010, 1, undefined].map((code) => gatewayAuthErrorMessage(code, t))).toEqual([
      'auth.error.incorrectOrExpiredCode',
      'auth.error.tooFrequent',
      'auth.error.registrationNotAllowed',
      'auth.error.gateway',
      'auth.error.gateway',
    ]);
    expect(sendCodeErrorMessage({ code: 10005 }, t)).toBe('auth.error.incorrectOrExpiredCode');
    expect(sendCodeErrorMessage(new DOMException('gone', 'AbortError'), t)).toBe('auth.error.network');
    expect(sendCodeErrorMessage(new Error('x'), t)).toBe('auth.error.network');
  });
});

it('goes back to a screen of the stack and pushes any other under a new key', () => {
  const pushed = navigateTo(navigateTo(firstNavigation('landing'), 'email'), 'code');
  expect(pushed).toMatchObject({ currentKey: 2, transition: 'push', nextKey: 3 });
  const popped = navigateTo(pushed, 'landing');
  expect(popped).toMatchObject({ entries: [{ key: 0 }], currentKey: 0, transition: 'pop' });
  expect(navigateTo(popped, 'provider')).toMatchObject({ currentKey: 3, transition: 'push' });
  expect(navigateTo(popped, 'landing')).toBe(popped);
});
