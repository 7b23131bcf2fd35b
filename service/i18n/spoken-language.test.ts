import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { expect, it, onTestFinished } from 'vitest';
import { ServiceFrame } from '../frame.ts';
import { AccountLanguages, keepLanguage, speakAsAsked, spokenLanguage } from './spoken-language.ts';
import { say, sayAsPages, sayInAll } from './texts.ts';

it('speaks the language of the request, and later that of the account', async () => {
  const store = new Database(':memory:');
  store.exec('CREATE TABLE migration (feature TEXT PRIMARY KEY, number INTEGER NOT NULL) STRICT');
  const languages = new AccountLanguages(store);
  expect(spokenLanguage()).toBe('en');

  const heard: string[] = [];
  let tell = () => {};
  const asked = speakAsAsked('de-AT', async () => {
    languages.note(1);
    tell = keepLanguage(() => heard.push(say('recap.ready')));
    await new Promise(setImmediate);
    return [say('recap.ready'), sayAsPages('recap.speaker', { index: 2 })];
  });
  // A request of another program names none.
  speakAsAsked(undefined, () => languages.note(1));
  speakAsAsked('ja', () => languages.note(2));

  expect(await asked).toEqual(['Rückblick fertig', 'Stimme 2']);
  tell();
  expect(heard).toEqual(['Rückblick fertig']);
  const restarted = new AccountLanguages(store);
  expect([1, 2, 3].map((account) => restarted.speakTo(account, () => say('recap.ready')))).toEqual([
    'Rückblick fertig',
    '要約ができました',
    'Recap ready',
  ]);
});

it('knows the language of pages that ask over the native line', () => {
  const directory = mkdtempSync(join(tmpdir(), 'zelu-language-'));
  const frame = new ServiceFrame({ directory, secret: '', origin: '' });
  const { identity, languages, accountOf } = frame;
  onTestFinished(() => {
    frame.close();
    rmSync(directory, { recursive: true });
  });
  const { account } = identity.accounts.enter({ email: 'ada@example.com' }, 'email');
  const { session } = identity.sessions.open(account, 'email', {});
  speakAsAsked('de', () => accountOf(identity.sessions.accessToken(session, '')));
  expect(languages.of(account)).toBe('de');
});

it('finds texts that were written in any language', () => {
  expect([...sayInAll('recap.ready')]).toContain('Récap prêt');
  expect(say('recap.ready', {}, 'zh-Hant-HK')).toBe(say('recap.ready', {}, 'zh-Hant'));
});
