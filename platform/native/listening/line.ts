import { ListeningLine } from '../../../common/listening-line.ts';
import type { Message } from '../../../common/messages.ts';
import { type Call, type CallResult, Status } from '../../../common/service.ts';
import type { SignedInLine } from '../signed-in-line.ts';

/** Calls a method of the service's listening line. The answer is there when the status is OK. An aborted call answers at once. */
export type AskLine = <Q, A>(
  method: Call<Q, A>,
  request: Partial<Q>,
  signal?: AbortSignal,
) => Promise<CallResult & { readonly answer?: A }>;

export const askThrough =
  (line: SignedInLine): AskLine =>
  async <Q, A>({ id, request: type, answer }: Call<Q, A>, request: Partial<Q>, signal?: AbortSignal) => {
    const answered = line.call(ListeningLine.serviceId, id, type.encode(type.create(request)).finish());
    const result = await (signal ? Promise.race([answered, aborted(signal)]) : answered);
    return result.status === Status.OK ? { ...result, answer: (answer as Message<A>).decode(result.payload ?? new Uint8Array()) } : result;
  };

const aborted = (signal: AbortSignal): Promise<CallResult> =>
  new Promise((resolve) => {
    const answer = () => resolve({ status: Status.UNREACHABLE });
    if (signal.aborted) answer();
    else signal.addEventListener('abort', answer, { once: true });
  });
