import { useState } from 'react';
import { onDemand } from '../workspace/page-state/on-demand.tsx';
import { useAgentSignIn } from './use-agent-sign-in.ts';

const McpAgentSignInDialog = onDemand(async () => (await import('./agent-sign-in-dialog.tsx')).McpAgentSignInDialog);

/** The one dialog of the workspace for agents that want to be let in, over whatever is open. */
export function AgentSignInHost() {
  const signIn = useAgentSignIn();
  const [wasOpened, setOpened] = useState(signIn.open);
  if (signIn.open && !wasOpened) setOpened(true);
  return wasOpened && <McpAgentSignInDialog {...signIn} />;
}
