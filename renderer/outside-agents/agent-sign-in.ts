import { RequestSlot } from '../request-slot.ts';

/** The link of an agent that wants to be let in was opened. Whatever page is open, one dialog asks the user about it. */
export interface AgentSignInRequest {
  readonly handoff: string;
}

const slot = new RequestSlot<AgentSignInRequest>();

export const requestAgentSignIn = (handoff: string): void => slot.put({ handoff });
export const { take: takeAgentSignInRequest, useWaiting: useAgentSignInRequest } = slot;

/** Why an outside agent could not be signed in, in the words of its dialog. */
export const ERROR_KEY = {
  expired: 'settings.mcp.agents.signIn.expired',
  closed: 'settings.mcp.featureClosed',
  'rate-limited': 'settings.mcp.agents.enterCode.rateLimited',
  failed: 'settings.mcp.agents.enterCode.failed',
} as const;
