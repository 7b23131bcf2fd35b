import type { BridgeResult } from '../../common/bridge-result.ts';

/** What a request to the main process answered in place of success. */
export class NativeBridgeError extends Error {
  override readonly name: string = 'NativeBridgeError';
  readonly reason: string;

  constructor(reason: string, message: string) {
    super(message);
    this.reason = reason;
  }
}

/** The fields of an answer. A refusal is thrown, and so is a main process that isn't there. */
export async function requireAnswer<Fields>(request: Promise<BridgeResult<Fields> | undefined> | undefined): Promise<Fields> {
  const answer = await request;
  if (!answer) throw new NativeBridgeError('unavailable', 'There is no connection to the application');
  if (!answer.ok) throw new NativeBridgeError(answer.reason, answer.message);
  return answer;
}
