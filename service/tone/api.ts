/*
 * Lets an account read and replace its tone instruction over two routes, both of which answer with
 * what the store then holds.
 */
import { check, object, pipe } from 'valibot';
import type { ToneSetting } from '../../common/server/api/settings.ts';
import type { ServiceContext } from '../context.ts';
import { text } from '../input.ts';

/** In characters as the user counts them. */
const MAX_LENGTH = 2000;

/**
 * Spreading counts code points, so an emoji that takes two UTF-16 units uses up one of the 2000.
 */
const instruction = pipe(
  text,
  check((value) => [...value].length <= MAX_LENGTH, '"%s" is too long'),
);

export function tone({ agent, tones }: ServiceContext): void {
  const answer = (account: number): ToneSetting => ({ tone_instruction: tones.of(account) });
  agent
    .on('GET /agent/tone', ({ account }) => answer(account))
    .on('POST /agent/tone', object({ tone_instruction: instruction }), ({ account, body }) => {
      tones.set(account, body.tone_instruction.trim());
      return answer(account);
    });
}
