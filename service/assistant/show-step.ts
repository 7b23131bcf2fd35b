import type { Reply } from '../chat/reply.ts';

export interface Step<T> {
  readonly name: string;
  /** What the user reads while it runs. */
  readonly title: string;
  /** What came of it, in a few words. */
  readonly summarize?: (result: T) => string;
}

/** Shows what the assistant does while it does it. */
export async function withStep<T>(reply: Reply, { name, title, summarize }: Step<T>, run: () => T | Promise<T>): Promise<T> {
  const tool = { id: name, name, title };
  await reply.show({ ...tool, status: 'calling' });
  // The user may have pressed Stop meanwhile, and then nothing is done any more.
  reply.signal.throwIfAborted();
  const result = await run();
  await reply.show({ ...tool, status: 'finish', summary: summarize?.(result) });
  return result;
}
