import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ControlGroup, ListRow } from '../settings/rows.tsx';
import { Button } from '../ui/controls/button.tsx';
import { McpAgentDialog } from './agent-dialog.tsx';
import { AgentLogo, mcpConnectionLogoId } from './agent-logo.tsx';
import styles from './agents.module.css';
import { McpEnterCodeDialog } from './enter-code-dialog.tsx';
import type { SettingsMcpAgent, SettingsMcpConnection } from './queries.ts';
import { connectionUsageLine, waysToConnect } from './texts.ts';
import type { McpControls } from './use-settings-mcp-keys.ts';

interface ConnectionListProps {
  connections: readonly SettingsMcpConnection[];
  agents: readonly SettingsMcpAgent[];
  controls: McpControls;
}

/** Who can read the memory now. */
export function McpConnectionList({ connections, agents, controls }: ConnectionListProps) {
  const { t } = useTranslation();
  const { busyKeyId, onDisconnect, onDisconnectAll } = controls;
  const isBusy = busyKeyId !== null;
  return (
    <ControlGroup
      title={t('settings.mcp.agents.connectedTitle')}
      action={
        onDisconnectAll &&
        connections.length > 0 && (
          <button type="button" className={styles.disconnectAll} disabled={isBusy} onClick={onDisconnectAll}>
            {t('settings.mcp.agents.disconnectAll')}
          </button>
        )
      }
    >
      {connections.map((connection) => {
        const { connectionId, kind, name } = connection;
        const isKey = kind === 'key';
        const label = t(isKey ? 'settings.mcp.revoke' : 'settings.mcp.agents.disconnect');
        return (
          <ListRow
            key={connectionId}
            leading={<AgentLogo id={mcpConnectionLogoId(connection, agents)} kind={isKey ? 'key' : undefined} />}
            title={name}
            subtitle={`${t(isKey ? 'settings.mcp.agents.status.key' : 'settings.mcp.agents.status.oauth')} · ${connectionUsageLine(connection)}`}
            subtitleLines={2}
            tone="neutral"
            action={
              onDisconnect && (
                <Button
                  size="compact"
                  tone="danger"
                  aria-label={`${label} — ${name}`}
                  disabled={isBusy}
                  pending={busyKeyId === connectionId}
                  onClick={() => onDisconnect(connection)}
                >
                  {label}
                </Button>
              )
            }
          />
        );
      })}
    </ControlGroup>
  );
}

interface AgentListProps {
  agents: readonly SettingsMcpAgent[];
  controls: McpControls;
  onCreateKey?: (() => void) | undefined;
}

/** Who can be let in, by each of their ways or by a code that they show. */
export function McpAgentList({ agents, controls, onCreateKey }: AgentListProps) {
  const { t } = useTranslation();
  const { onLookupAgentCode, onConnectAgentCode, onRefreshConnections } = controls;
  const [isEntering, setEntering] = useState(false);
  /** The agent's dialog, which begins anew with each opening. */
  const [dialog, setDialog] = useState({ agentId: '', opening: 0, open: false });
  const connecting = agents.find(({ id }) => id === dialog.agentId);
  const close = () => {
    setDialog({ ...dialog, open: false });
    onRefreshConnections?.();
  };
  return (
    <ControlGroup title={t('settings.mcp.agents.connectTitle')}>
      {agents.map((agent) => (
        <ListRow
          key={agent.id}
          leading={<AgentLogo id={agent.id} />}
          title={agent.name}
          subtitle={agent.description ?? waysToConnect(agent)}
          subtitleLines={2}
          tone="neutral"
          action={
            <Button
              size="compact"
              aria-label={`${t('settings.mcp.agents.connect')} — ${agent.name}`}
              onClick={() => setDialog({ agentId: agent.id, opening: dialog.opening + 1, open: true })}
            >
              {t('settings.mcp.agents.connect')}
            </Button>
          }
        />
      ))}
      {connecting && (
        <McpAgentDialog
          key={dialog.opening}
          open={dialog.open}
          agent={connecting}
          controls={controls}
          onClose={close}
          onCreateKey={
            onCreateKey &&
            (() => {
              close();
              onCreateKey();
            })
          }
        />
      )}
      {onLookupAgentCode && onConnectAgentCode && (
        <>
          <ListRow
            leading={<AgentLogo kind="code" />}
            title={t('settings.mcp.agents.enterCode.title')}
            subtitle={t('settings.mcp.agents.enterCode.helper')}
            subtitleLines={2}
            tone="neutral"
            action={
              <Button size="compact" onClick={() => setEntering(true)}>
                {t('settings.mcp.agents.enterCode.open')}
              </Button>
            }
          />
          <McpEnterCodeDialog
            open={isEntering}
            onLookup={onLookupAgentCode}
            onConnect={onConnectAgentCode}
            onClose={() => {
              setEntering(false);
              onRefreshConnections?.();
            }}
          />
        </>
      )}
    </ControlGroup>
  );
}
