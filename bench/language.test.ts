import { it } from 'vitest';
import { languageReader } from '../service/language/reader.ts';
import { MEETING } from '../tests/support/meeting.ts';
import { report } from './support.ts';

it('keeps the language model small', async () => {
  const before = process.memoryUsage.rss();
  for (let time = 0; time < 50; time++) await languageReader.read(MEETING);
  const megabytes = (process.memoryUsage.rss() - before) / 2 ** 20;
  report({ name: 'memory that the service needs for the language model', value: megabytes, unit: 'MB', most: 60 });
});
