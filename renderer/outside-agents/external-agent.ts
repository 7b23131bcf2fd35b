import type { ParseKeys } from 'i18next';
import type { ZeluApi } from '../../bridge/api.ts';
import { type BridgeResult, failure } from '../../common/bridge-result.ts';
import { i18n } from '../../common/i18n/i18n.ts';
import { captureRendererException } from '../analytics/analytics.ts';

/** How pages ask for what agents outside of Zelu may do, and what they say when that fails. No key, code or name is ever reported. */

/** A failure that the main process has answered. */
export class ExternalAgentError extends Error {
  override readonly name = 'ExternalAgentError';
  readonly reason: string;

  constructor(reason: string, message = '') {
    super(message || reason);
    this.reason = reason;
  }
}

export const isExternalAgentError = (value: unknown): value is ExternalAgentError =>
  typeof value === 'object' && value !== null && (value as { name?: unknown }).name === 'ExternalAgentError';

type ExternalAgentApi = ZeluApi['externalAgent'];

/** Always answers: a call that can't be made is "unavailable". */
export async function bridged<T>(
  call: (agents: ExternalAgentApi) => Promise<BridgeResult<{ value: T }>>,
): Promise<BridgeResult<{ value: T }>> {
  const agents = window.zelu?.externalAgent;
  if (!agents) return failure('unavailable', 'bridge unavailable');
  try {
    return await call(agents);
  } catch {
    return failure('unavailable', 'bridge call failed');
  }
}

/** The value, or the failure as an error. */
export function unwrap<T>(result: BridgeResult<{ value: T }>): T {
  if (!result.ok) throw new ExternalAgentError(result.reason, result.message);
  return result.value;
}

export const askExternalAgents = async <T>(call: Parameters<typeof bridged<T>>[0]): Promise<T> => unwrap(await bridged(call));

const FAILURE_KEYS = {
  'feature-disabled': 'settings.mcp.featureClosed',
  'rate-limited': 'settings.mcp.create.rateLimited',
} as const;

/** What the user reads of a failure; the fallback, where its reason says nothing that they could use. */
export function mcpFailureMessage(error: unknown, fallbackKey: ParseKeys): string {
  const key = isExternalAgentError(error) ? FAILURE_KEYS[error.reason as keyof typeof FAILURE_KEYS] : undefined;
  return i18n.t(key ?? fallbackKey);
}

export type McpStep =
  'create' | 'revoke' | 'disconnect' | 'disconnect-all' | 'connect-code' | 'agent-code' | 'copy' | `agent-sign-in ${string}`;

export const reportMcpFailure = (step: McpStep): void =>
  captureRendererException(new Error(`mcp ${step} failed`), { error_origin: 'settings-mcp' });
