import { writeFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { describeWriteFailure } from './write-failure.ts';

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
