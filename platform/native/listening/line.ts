import { ListeningLine } from '../../../common/listening-line.ts';
import type { Message } from '../../../common/messages.ts';
import { type Call, type CallResult, Status } from '../../../common/service.ts';
import type { SignedInLine } from '../signed-in-line.ts';

/** Calls a method of the service's listening line. The answer is there when the status is OK. */
export type AskLine = <Q, A>(method: Call<Q, A>, request: Partial<Q>) => Promise<CallResult & { readonly answer?: A }>;

export const askThrough =
  (line: SignedInLine): AskLine =>
  async <Q, A>({ id, request: type, answer }: Call<Q, A>, request: Partial<Q>) => {
    const result = await line.call(ListeningLine.serviceId, id, type.encode(type.create(request)).finish());
    return result.status === Status.OK ? { ...result, answer: (answer as Message<A>).decode(result.payload ?? new Uint8Array()) } : result;
  };
