import type { ParseKeys } from 'i18next';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { SingleFlight } from '../../common/concurrency/single-flight.ts';
import type { AgentKeyCreation, AgentScope } from '../../common/outside-agents.ts';
import { type QueryResponse, useZeluQuery, zeluQueryOptions } from '../server/query.ts';
import { writeClipboardText } from '../ui/clipboard.ts';
import { confirm } from '../ui/dialogs/alert-queue.ts';
import { notify } from '../ui/notices/notify.ts';
import { useSteadyRecord } from '../use-steady-record.ts';
import {
  askExternalAgents,
  bridged,
  ExternalAgentError,
  isExternalAgentError,
  type McpStep,
  mcpFailureMessage,
  reportMcpFailure,
} from './external-agent.ts';
import {
  awaitExternalAgent,
  keyToSettings,
  mcpAccessHistoryQuery,
  mcpConnectionsQuery,
  mcpConnectOptionsQuery,
  mcpKeysQuery,
  mcpRevalidation,
  refreshExternalAgents,
  type SettingsMcpAccessRecord,
  type SettingsMcpAgent,
  type SettingsMcpConnection,
  type SettingsMcpKey,
} from './queries.ts';

export interface McpData {
  /** Revoked and expired ones too, the newest first. */
  readonly keys: readonly SettingsMcpKey[];
  /** Null when the history can't be read. */
  readonly records: readonly SettingsMcpAccessRecord[] | null;
  /** These three are there together, when there is any agent to connect. */
  readonly agents?: readonly SettingsMcpAgent[] | undefined;
  readonly connections?: readonly SettingsMcpConnection[] | undefined;
  readonly pastConnections?: readonly SettingsMcpConnection[] | undefined;
}

export type McpKeyLifetime = 'default' | 'untilRevoked';

/** A new key. The complete one is here only: it goes into no cache, log or report, and can't be had again. */
export interface McpKeyGrant {
  readonly key: SettingsMcpKey;
  readonly apiKey: string;
  readonly mcpUrl: string;
}

/** A message that lets one agent in, and when it ends. To be kept like a key. */
export interface McpConnectMessage {
  readonly message: string;
  readonly expiresAt: number;
}

export interface AgentSummary {
  readonly agentName: string;
  readonly scopes: readonly AgentScope[];
}

export type AgentCodeResult =
  ({ readonly ok: true } & AgentSummary) | { readonly ok: false; readonly reason: 'invalid-code' | 'rate-limited' | 'failed' };

export interface McpControls {
  readonly loading: boolean;
  /** The key or connection that is being ended, or `DISCONNECT_ALL_BUSY_ID`. */
  readonly busyKeyId: string | null;
  readonly creating: boolean;
  /** Answers null after it has told the user why there is no key. */
  onCreateKey?(name: string, lifetime: McpKeyLifetime): Promise<McpKeyGrant | null>;
  onRevokeKey?(key: SettingsMcpKey): void;
  onDisconnect?(connection: SettingsMcpConnection): void;
  onDisconnectAll?(): void;
  /** The message before it works no more. */
  onRequestConnectMessage?(agentId: string): Promise<McpConnectMessage | null>;
  onRefreshConnections?(): void;
  onLookupAgentCode?(code: string): Promise<AgentCodeResult>;
  onConnectAgentCode?(code: string): Promise<AgentCodeResult>;
  /** Answers whether the text is on the clipboard. */
  onCopyText?(text: string): Promise<boolean>;
}

export const DISCONNECT_ALL_BUSY_ID = '*';
const KEY_DAYS = 30;
/** So long an agent may take that was let in by its code. */
const COLLECT_MS = 60_000;
const NONE: readonly never[] = [];

const toBridgeLifetime = (lifetime: McpKeyLifetime): AgentKeyCreation['lifetime'] =>
  lifetime === 'untilRevoked' ? { kind: 'untilRevoked' } : { kind: 'days', days: KEY_DAYS };

/** The agents outside of Zelu that may read the user's memory, and how they are let in and out. */
export function useSettingsMcpKeys({ enabled }: { readonly enabled: boolean }) {
  const { t } = useTranslation();
  const { data, loading, error, refresh } = useMcpData(enabled);
  const [busyKeyId, setBusyKeyId] = useState<string | null>(null);
  const [creating, setCreating] = useState(false);
  const [disconnecting] = useState(() => new SingleFlight<void>());

  const fail = (step: McpStep, failure: unknown, fallbackKey: ParseKeys) => {
    reportMcpFailure(step);
    notify.error(mcpFailureMessage(failure, fallbackKey));
  };

  const onCreateKey = async (name: string, lifetime: McpKeyLifetime): Promise<McpKeyGrant | null> => {
    setCreating(true);
    try {
      const { key, ...secrets } = await askExternalAgents((agents) => agents.createMcpKey({ name, lifetime: toBridgeLifetime(lifetime) }));
      return { key: keyToSettings(key), ...secrets };
    } catch (failure) {
      const isUnknown = isExternalAgentError(failure) && failure.reason === 'unavailable';
      fail('create', failure, isUnknown ? 'settings.mcp.create.timedOut' : 'settings.mcp.create.failed');
      return null;
    } finally {
      setCreating(false);
      // Also after a failure: the key may be there all the same.
      void refresh();
    }
  };

  /** Ends one key or agent. One that has gone already is ended as well. */
  const end = async (id: string, isKey: boolean, name: string) => {
    setBusyKeyId(id);
    try {
      const result = await bridged<unknown>((agents) => (isKey ? agents.revokeMcpKey(id) : agents.endConnection(id)));
      if (!result.ok && result.reason !== 'not-found') throw new ExternalAgentError(result.reason, result.message);
      await refresh();
      notify.success(t(isKey ? 'settings.mcp.revoked' : 'settings.mcp.agents.disconnected', { name }));
    } catch (failure) {
      if (isKey) fail('revoke', failure, 'settings.mcp.revokeFailed');
      else fail('disconnect', failure, 'settings.mcp.agents.disconnectFailed');
    } finally {
      setBusyKeyId(null);
    }
  };
  const askToEnd = (id: string, isKey: boolean, name: string) => {
    const prefix = isKey ? 'settings.mcp.revokeConfirm' : 'settings.mcp.agents.disconnectConfirm';
    void confirm({
      tone: 'danger',
      layout: 'spacious',
      title: t(`${prefix}.title`, { name }),
      description: t(`${prefix}.description`),
      confirmLabel: t(`${prefix}.confirm`),
      action: () => end(id, isKey, name),
    });
  };

  const disconnectAll = async () => {
    setBusyKeyId(DISCONNECT_ALL_BUSY_ID);
    try {
      await askExternalAgents((agents) => agents.disconnectAllAgents());
      await refresh();
      notify.success(t('settings.mcp.agents.disconnectedAll'));
    } catch (failure) {
      fail('disconnect-all', failure, 'settings.mcp.agents.disconnectAllFailed');
      void refresh();
    } finally {
      setBusyKeyId(null);
    }
  };
  const askToDisconnectAll = async () => {
    await confirm({
      tone: 'danger',
      layout: 'spacious',
      title: t('settings.mcp.agents.disconnectAllConfirm.title'),
      description: t('settings.mcp.agents.disconnectAllConfirm.description'),
      confirmLabel: t('settings.mcp.agents.disconnectAllConfirm.confirm'),
      action: disconnectAll,
    });
  };

  const onCopyText = async (text: string) => {
    try {
      await writeClipboardText(text);
      return true;
    } catch (failure) {
      fail('copy', failure, 'settings.mcp.created.copyFailed');
      return false;
    }
  };

  const controls: McpControls = {
    loading,
    busyKeyId,
    creating,
    onCreateKey,
    onRevokeKey: ({ keyId, name }) => askToEnd(keyId, true, name),
    onDisconnect: ({ connectionId, kind, name }) => askToEnd(connectionId, kind === 'key', name),
    onDisconnectAll: () => void disconnecting.run(askToDisconnectAll),
    onRequestConnectMessage: requestConnectMessage,
    onRefreshConnections: refreshExternalAgents,
    onLookupAgentCode: (code) => agentCodeCall('lookup', code),
    async onConnectAgentCode(code) {
      const result = await agentCodeCall('connect', code);
      if (result.ok) void awaitExternalAgent(COLLECT_MS);
      return result;
    },
    onCopyText,
  };
  return { data, controls: useSteadyRecord(controls), error };
}

/** What the section shows. The record stays the same one until something in it changes. */
function useMcpData(enabled: boolean) {
  const options = zeluQueryOptions({ enabled, revalidate: mcpRevalidation });
  const keys = useZeluQuery(mcpKeysQuery, options);
  const history = useZeluQuery(mcpAccessHistoryQuery, options);
  const picker = useZeluQuery(mcpConnectOptionsQuery, zeluQueryOptions({ enabled }));
  const hasPicker = (picker.data?.length ?? 0) > 0;
  const connections = useZeluQuery(mcpConnectionsQuery, zeluQueryOptions({ enabled: enabled && hasPicker, revalidate: mcpRevalidation }));

  const data: McpData = useSteadyRecord({
    keys: keys.data ?? NONE,
    records: hasFailed(history) ? null : (history.data ?? NONE),
    ...(hasPicker &&
      connections.data && { agents: picker.data, connections: connections.data.active, pastConnections: connections.data.past }),
  });
  // The section has another form with agents than without, and shows only the one in which it stays.
  const hasForm = isSettled(picker) && (!hasPicker || isSettled(connections));
  return {
    data: enabled && keys.data && hasForm ? data : undefined,
    loading: !isSettled(keys) || !hasForm,
    error: keys.error === undefined ? null : mcpFailureMessage(keys.error, 'settings.mcp.unavailable'),
    refresh: () => Promise.allSettled([keys.mutate(), history.mutate(), connections.mutate()]),
  };
}

type Read = Pick<QueryResponse<unknown>, 'data' | 'error' | 'isRetrying'>;

/** While the service can't be reached, reads are repeated without an end. The user needn't wait for that. */
const hasFailed = ({ error, isRetrying }: Read) => error !== undefined || isRetrying;
const isSettled = (read: Read) => read.data !== undefined || hasFailed(read);

/** Not having such messages is no failure. */
const WITHOUT_MESSAGES: readonly string[] = ['not-found', 'unsupported', 'feature-disabled'];

async function requestConnectMessage(agentId: string): Promise<McpConnectMessage | null> {
  const result = await bridged((agents) => agents.createConnectCode(agentId));
  if (result.ok) {
    void awaitExternalAgent(result.value.expiresAt * 1000 - Date.now());
    return result.value;
  }
  if (!WITHOUT_MESSAGES.includes(result.reason)) reportMcpFailure('connect-code');
  return null;
}

/** Looks up whose code it is, or lets that agent in. What the user can do something about, the dialog says. */
export async function agentCodeCall(step: 'lookup' | 'connect', code: string): Promise<AgentCodeResult> {
  const result = await bridged<AgentSummary>((agents) =>
    step === 'lookup' ? agents.lookupAgentCode(code) : agents.connectAgentCode(code),
  );
  if (result.ok) {
    const { agentName, scopes } = result.value;
    return { ok: true, agentName, scopes };
  }
  const { reason, message } = result;
  if (reason === 'invalid-code' || reason === 'rate-limited') return { ok: false, reason };
  reportMcpFailure('agent-code');
  notify.error(mcpFailureMessage(new ExternalAgentError(reason, message), 'settings.mcp.agents.enterCode.failed'));
  return { ok: false, reason: 'failed' };
}
