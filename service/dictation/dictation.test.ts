import { expect, it, vi } from 'vitest';
import { DictationIssueCode } from '../../common/services/dictation.ts';
import type { Heard } from '../recogniser/heard.ts';
import { Dictation } from './dictation.ts';

const utterance = (text: string) => [{ text, startMs: 0, endMs: 100, certainty: 0 }];

it('has a slow recogniser hear all that has come meanwhile at once, and the last of it without a draft', async () => {
  const heard: string[] = [];
  const answers: ((heard: Partial<Heard>) => void)[] = [];
  const take = (way: string) => (pcm: Uint8Array) => {
    heard.push(`${way} ${[...pcm]}`);
    return new Promise<Heard>((resolve) => answers.push((news) => resolve({ utterances: [], draft: '', settledMs: 0, ...news })));
  };
  const tell = vi.fn();
  const dictation = new Dictation({ hear: take('goes on'), finish: take('ends') }, tell);

  for (const part of [1, 2, 3]) dictation.hear(Uint8Array.of(part), false);
  answers[0]!({ utterances: [utterance('Good morning.')], draft: 'we' });
  await vi.waitFor(() => expect(heard).toEqual(['goes on 1', 'goes on 2,3']));
  dictation.hear(Uint8Array.of(4), false);
  dictation.hear(new Uint8Array(), true);
  answers[1]!({ draft: 'we will' });
  await vi.waitFor(() => expect(heard[2]).toBe('ends 4'));
  answers[2]!({ utterances: [utterance('We will see.')] });
  await vi.waitFor(() => expect(tell).toHaveBeenCalledTimes(3));
  expect(tell.mock.lastCall).toEqual([
    { committedText: 'Good morning. We will see.', partialText: '', issueCode: DictationIssueCode.DICTATION_ISSUE_CODE_OK },
  ]);
});
