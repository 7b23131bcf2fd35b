import { writeFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { setupI18n } from '../common/i18n/i18n.ts';
import { describeWriteFailure } from './write-failure.ts';

setupI18n([], { language: 'en' });

const failureOf = (path: string): unknown => {
  try {
    writeFileSync(path, 'text');
  } catch (failure) {
    return failure;
  }
  return undefined;
};

it.each([
  ['a full disk', () => failureOf('/dev/full'), 'The disk is full.'],
  ['a folder in the way', () => failureOf('/dev'), 'Not saved.'],
  ['a failure of our own', () => new Error('No page to print.'), 'No page to print.'],
])('tells users of %s without names of calls and files', (_, failure, text) => {
  expect(describeWriteFailure(failure(), 'Not saved.')).toBe(text);
});
