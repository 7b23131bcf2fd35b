import { AGENTS, type MemoryImportAgent, type MemoryImportOptions } from '../../../common/memory-import.ts';
import { findMacApplication, openMacApplication } from '../../../platform/desktop/mac-applications.ts';
import { platform } from '../../../platform/desktop/system.ts';

/** The applications of the agents. Only on a Mac can Zelu tell which of them are there, and open them. */

const MAC_APPS: Readonly<Record<MemoryImportAgent, { readonly bundleIdentifier: string; readonly names: readonly string[] }>> = {
  claude_code: { bundleIdentifier: 'com.anthropic.claudefordesktop', names: ['Claude.app'] },
  codex: { bundleIdentifier: 'com.openai.codex', names: ['Codex.app', 'ChatGPT.app'] },
};

const findApp = (agent: MemoryImportAgent) => findMacApplication(MAC_APPS[agent].bundleIdentifier, MAC_APPS[agent].names);

export async function getMemoryImportOptions(): Promise<MemoryImportOptions> {
  switch (platform()) {
    case 'win32':
      return { agents: AGENTS, opensApp: false };
    case 'darwin': {
      const paths = await Promise.all(AGENTS.map(findApp));
      return { agents: AGENTS.filter((_, index) => paths[index]), opensApp: true };
    }
    default:
      return { agents: [], opensApp: false };
  }
}

/** Answers whether the agent is open; elsewhere than on a Mac, that is left to the user. */
export async function openMemoryImportApp(agent: MemoryImportAgent, signal: AbortSignal): Promise<boolean> {
  if (platform() !== 'darwin') return true;
  const path = await findApp(agent);
  signal.throwIfAborted();
  if (path) await openMacApplication(path, signal);
  return path !== undefined;
}
