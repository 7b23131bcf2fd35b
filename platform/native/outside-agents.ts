import { type Call, type CallResult, Status } from '../../common/service.ts';
import type { Implementation } from '../../common/service-host.ts';
import { GetAccessTokenError } from '../../common/services/auth.ts';
import { type AgentMethod, numberOf } from '../../common/services/outside-agents/outcomes.ts';
import { ExternalAgent } from '../../common/services/outside-agents/outside-agents.ts';
import type { Session } from './session.ts';
import type { SignedInLine } from './signed-in-line.ts';

const ANSWER_TIMEOUT_MS = 30_000;
const NO_ANSWER: CallResult = { status: Status.UNREACHABLE };
const NO_CONTENT = new Uint8Array();

type Methods = Implementation<typeof ExternalAgent, void>;

/**
 * Says in each method's own words that nobody is signed in, or that no answer came. What was asked may have been done then:
 * it is never asked again here.
 */
export function outsideAgentMethods(line: SignedInLine, session: Session, timeoutMs = ANSWER_TIMEOUT_MS): Methods {
  const ask = (name: AgentMethod) => async (request: unknown) => {
    const { id, request: question, answer } = ExternalAgent.methods[name] as Call<unknown, { error: number }>;
    let timer: NodeJS.Timeout | undefined;
    const timeout = new Promise<CallResult>((resolve) => {
      timer = setTimeout(resolve, timeoutMs, NO_ANSWER);
    });
    const call = line.call(ExternalAgent.serviceId, id, question.encode(request).finish());
    const { status, payload = NO_CONTENT } = await Promise.race([call, timeout]);
    clearTimeout(timer);
    if (status === Status.OK) return answer.decode(payload);
    const { error } = await session.accessToken();
    const isSignedOut = error === GetAccessTokenError.GET_ACCESS_TOKEN_ERROR_SIGNED_OUT;
    return answer.create({ error: numberOf(name, isSignedOut ? 'SIGNED_OUT' : 'UNAVAILABLE') });
  };
  const names = Object.keys(ExternalAgent.methods) as AgentMethod[];
  return Object.fromEntries(names.map((name) => [name, ask(name)])) as Methods;
}
