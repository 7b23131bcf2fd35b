import type { Application } from '../application.ts';
import { askAgentApproval } from './approval.ts';
import { AgentContextBridge } from './context.ts';
import { DistributedAgentRuntime } from './runtime.ts';

/** Runs the agent that names who speaks in a meeting. Without listening there is none to observe. */
export function startLocalAgent(application: Application): DistributedAgentRuntime | undefined {
  const { userDataDirectory, auth, config, preferences, lifecycle, fetchWithSystemProxy, listening, desktop, main } = application;
  if (!listening) return undefined;
  const runtime = new DistributedAgentRuntime({
    userDataDirectory,
    auth,
    serverConfig: config,
    fetch: fetchWithSystemProxy,
    context: new AgentContextBridge(listening.supervisor, preferences),
    askApproval: (request) => askAgentApproval(request, desktop, () => main.focus()),
  });
  lifecycle.onFlush(() => runtime.dispose());
  runtime.activate();
  return runtime;
}
