import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { Generation } from '../../common/concurrency/generation.ts';
import type { AgentSignIn } from '../../common/outside-agents.ts';
import { type ERROR_KEY, takeAgentSignInRequest, useAgentSignInRequest } from './agent-sign-in.ts';
import { bridged, reportMcpFailure } from './external-agent.ts';
import { awaitExternalAgent, refreshExternalAgents } from './queries.ts';

type Step = 'read' | 'decide';
type Decision = 'approve' | 'deny';

export type AgentSignInState =
  | { readonly is: 'loading' }
  | { readonly is: 'ready'; readonly request: Omit<AgentSignIn, 'expiresAt'>; readonly deciding: Decision | null }
  | { readonly is: 'decided'; readonly approved: boolean }
  | { readonly is: 'error'; readonly reason: keyof typeof ERROR_KEY; readonly retry: boolean };

export interface AgentSignInProps {
  readonly open: boolean;
  readonly state: AgentSignInState;
  onApprove(): void;
  onDeny(): void;
  onRetry(): void;
  onClose(): void;
}

/** So long an agent may take to fetch its access once it was let in. */
const COLLECT_MS = 60_000;

/** A decision may have counted although it failed, so only reading is tried again. */
function errorState(reason: string, step: Step): AgentSignInState {
  const retry = step === 'read';
  if (reason === 'not-found') return { is: 'error', reason: 'expired', retry: false };
  if (reason === 'feature-disabled') return { is: 'error', reason: 'closed', retry: false };
  if (reason === 'rate-limited') return { is: 'error', reason, retry };
  return { is: 'error', reason: 'failed', retry: retry && reason === 'unavailable' };
}

function report(reason: string, step: Step): void {
  if (reason !== 'not-found' && reason !== 'feature-disabled') reportMcpFailure(`agent-sign-in ${step}`);
}

/** Asks the user about the agent whose link was opened last. A link that comes during a decision waits for its end. */
export function useAgentSignIn(): AgentSignInProps {
  const request = useAgentSignInRequest();
  const [open, setOpen] = useState(false);
  const [state, setState] = useState<AgentSignInState>({ is: 'loading' });
  const handoff = useRef<string>(undefined);
  const isDeciding = useRef(false);
  const parked = useRef<string>(undefined);
  /** Whatever is answered to an earlier request, or to one that was closed, is dropped. */
  const requests = useRef(new Generation());
  const isCurrent = useRef<() => boolean>(() => true);

  const read = async () => {
    const [own, asked] = [isCurrent.current, handoff.current];
    if (asked === undefined) return;
    setState({ is: 'loading' });
    const result = await bridged((agents) => agents.getAgentSignIn(asked));
    if (!own()) return;
    if (!result.ok) {
      report(result.reason, 'read');
      return setState(errorState(result.reason, 'read'));
    }
    const { expiresAt: _, ...shown } = result.value;
    setState({ is: 'ready', request: shown, deciding: null });
  };

  const load = (next: string) => {
    isCurrent.current = requests.current.next();
    handoff.current = next;
    setOpen(true);
    void read();
  };

  const follow = useEffectEvent((next: string) => {
    if (isDeciding.current) parked.current = next;
    else load(next);
  });
  useEffect(() => {
    if (!request) return;
    takeAgentSignInRequest(request);
    follow(request.handoff);
  }, [request]);

  const decide = async (decision: Decision) => {
    const [own, decided] = [isCurrent.current, handoff.current];
    if (decided === undefined || isDeciding.current || state.is !== 'ready') return;
    isDeciding.current = true;
    setState({ ...state, deciding: decision });
    const approved = decision === 'approve';
    const result = await bridged((agents) => agents.decideAgentSignIn(decided, approved));
    isDeciding.current = false;
    // One that was decided can't be read again.
    handoff.current = undefined;
    if (result.ok && approved) void awaitExternalAgent(COLLECT_MS);
    else refreshExternalAgents();
    if (!result.ok) report(result.reason, 'decide');

    const next = parked.current;
    parked.current = undefined;
    if (next !== undefined) return load(next);
    if (!own()) return;
    if (!result.ok) setState(errorState(result.reason, 'decide'));
    else if (approved && result.value.handBack === 'refused') setState({ is: 'error', reason: 'failed', retry: false });
    else setState({ is: 'decided', approved });
  };

  return {
    open,
    state,
    onApprove: () => void decide('approve'),
    onDeny: () => void decide('deny'),
    onRetry() {
      if (state.is === 'error' && state.retry) void read();
    },
    onClose() {
      if (isDeciding.current) return;
      isCurrent.current = requests.current.next();
      handoff.current = undefined;
      setOpen(false);
    },
  };
}
