import { execFile } from 'node:child_process';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import type { TaughtWord } from './vocabulary.ts';

const run = promisify(execFile);

/** While the speaking program hangs, no new term would be learnt. */
const TIMEOUT_MS = 60_000;

/** The recogniser's alphabet. */
const PHONES = new Set('AA AE AH AO AW AY B CH D DH EH ER EY F G HH IH IY JH K L M N NG OW OY P R S SH T TH UH UW V W Y Z ZH'.split(' '));

/** The speaking program has one sound more, and marks pauses. */
const toPhones = (line: string): string =>
  line
    .toUpperCase()
    .split(/\s+/)
    .map((phone) => (phone === 'AX' ? 'AH' : phone))
    .filter((phone) => PHONES.has(phone))
    .join(' ');

/** How words sound, by the program that speaks them. What it can't speak has no phones. Fails where the program is missing. */
export async function pronounce(words: readonly string[]): Promise<TaughtWord[]> {
  if (words.length === 0) return [];
  const directory = await mkdtemp(join(tmpdir(), 'zelu-words-'));
  try {
    const file = join(directory, 'words.txt');
    await writeFile(file, `${words.join('\n\n')}\n`);
    const { stdout } = await run('flite', ['-ps', '-f', file, 'none'], { maxBuffer: 2 ** 26, timeout: TIMEOUT_MS });
    const lines = stdout.replace(/\n$/, '').split('\n');
    if (lines.length === words.length) return words.map((word, index) => ({ word, phones: toPhones(lines[index] as string) }));
    // It took one of them for several sentences.
    const [word = ''] = words;
    if (words.length === 1) return [{ word, phones: toPhones(lines.join(' ')) }];
  } finally {
    await rm(directory, { recursive: true, force: true });
  }
  const middle = Math.ceil(words.length / 2);
  return [...(await pronounce(words.slice(0, middle))), ...(await pronounce(words.slice(middle)))];
}
