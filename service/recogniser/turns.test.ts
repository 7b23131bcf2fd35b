import { expect, it } from 'vitest';
import { Turns, type Urgency } from './turns.ts';

it('lets who speaks now go first, also between the steps of longer work', async () => {
  const turns = new Turns();
  const done: string[] = [];
  const work = async (name: string, urgency: Urgency) => {
    for (const step of [1, 2]) await turns.run(urgency, async () => void done.push(`${name}${step}`));
  };
  await Promise.all([work('recording', 'later'), work('clip', 'soon'), work('speech', 'now')]);
  expect(done.join(' ')).toBe('recording1 speech1 speech2 clip1 clip2 recording2');
});

it('goes on after a step that failed', async () => {
  const turns = new Turns();
  await expect(turns.run('now', () => Promise.reject(new Error('no')))).rejects.toThrow('no');
  expect(await turns.run('now', async () => 'next')).toBe('next');
});
