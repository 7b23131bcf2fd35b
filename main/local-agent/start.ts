import type { Application } from '../application.ts';
import { AgentContextBridge } from './context.ts';
import { DistributedAgentRuntime } from './runtime.ts';

/** Runs the agent that names who speaks in a meeting. */
export function startLocalAgent({
  userDataDirectory,
  auth,
  config,
  preferences,
  lifecycle,
  fetchWithSystemProxy,
  listening,
}: Application): DistributedAgentRuntime | undefined {
  // Without listening there is no meeting to observe.
  if (!listening) return undefined;
  const context = new AgentContextBridge(listening.supervisor, preferences);
  const runtime = new DistributedAgentRuntime({ userDataDirectory, auth, serverConfig: config, fetch: fetchWithSystemProxy, context });
  lifecycle.onFlush(() => runtime.dispose());
  runtime.activate();
  return runtime;
}
