import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '../ui/controls/button.tsx';
import { SegmentedTabs } from '../ui/controls/segmented-tabs.tsx';
import { DialogChrome } from '../ui/dialogs/dialog-chrome.tsx';
import styles from './agents.module.css';
import { CopyButton } from './copy-button.tsx';
import { CopyableBlock } from './copyable-block.tsx';
import { Labelled } from './key-created-dialog.tsx';
import type { SettingsMcpAgent, SettingsMcpRoute } from './queries.ts';
import { formatRemaining, ROUTE_TAB_KEY } from './texts.ts';
import { type RouteCopy, useRouteCopy } from './use-route-copy.ts';
import type { McpControls } from './use-settings-mcp-keys.ts';

export interface AgentDialogProps {
  open: boolean;
  agent: SettingsMcpAgent;
  controls: McpControls;
  onClose(): void;
  onCreateKey?: (() => void) | undefined;
}

/** How to connect one agent, in each of its ways. */
export function McpAgentDialog({ open, agent, controls, onClose, onCreateKey }: AgentDialogProps) {
  const { t } = useTranslation();
  const [method, setMethod] = useState<SettingsMcpRoute['method']>();
  const [shown, setShown] = useState(agent);
  if (agent !== shown) {
    setShown(agent);
    setMethod(undefined);
  }
  const { name, routes } = agent;
  const route = routes.find((route) => route.method === method) ?? routes[0];
  const copy = useRouteCopy(agent, route, controls, open);
  if (!route) return null;
  const isMessage = route.method === 'message';
  return (
    <DialogChrome
      open={open}
      onClose={onClose}
      title={t('settings.mcp.agents.dialog.title', { name })}
      description={t('settings.mcp.agents.dialog.description')}
      showClose
      footer={
        route.method === 'key' ? (
          <Button variant="primary" disabled={!onCreateKey} onClick={onCreateKey}>
            {t('settings.mcp.createKey')}
          </Button>
        ) : (
          <CopyButton
            label={t(isMessage ? 'settings.mcp.agents.dialog.copyMessage' : 'settings.mcp.agents.dialog.copyAddress')}
            nextLabel={t(isMessage ? 'settings.mcp.agents.dialog.pasteMessage' : 'settings.mcp.agents.dialog.pasteAddress')}
            copied={copy.copied}
            pending={copy.isPreparing}
            disabled={!controls.onCopyText || copy.text === '' || copy.secondsLeft === 0}
            onCopy={() => void copy.copy()}
            onSettle={copy.settle}
          />
        )
      }
    >
      {routes.length > 1 && (
        <SegmentedTabs<SettingsMcpRoute['method']>
          tabs={routes.map(({ method }) => ({ id: method, label: t(ROUTE_TAB_KEY[method]) }))}
          activeId={route.method}
          label={t('settings.mcp.agents.dialog.howTo')}
          size="sm"
          appearance="outlined"
          onChange={setMethod}
        />
      )}
      {route.method !== 'key' && (
        <Labelled label={isMessage ? t('settings.mcp.agents.dialog.messageLabel', { name }) : t('settings.mcp.agents.dialog.addressLabel')}>
          <div className={styles.prepared} aria-busy={copy.isPreparing || undefined}>
            <CopyableBlock text={copy.text} tall={isMessage} onCopyText={controls.onCopyText} />
          </div>
          <Lifetime copy={copy} />
        </Labelled>
      )}
      <ol className={styles.steps}>
        {route.steps.map((step) => (
          <li key={step}>{step}</li>
        ))}
      </ol>
    </DialogChrome>
  );
}

/** How long the message still lets the agent in. */
function Lifetime({ copy: { secondsLeft, refresh, isPreparing } }: { copy: RouteCopy }) {
  const { t } = useTranslation();
  if (secondsLeft === null) return null;
  return (
    <p className={styles.lifetime}>
      {secondsLeft > 0 ? (
        t('settings.mcp.agents.dialog.expiresIn', { time: formatRemaining(secondsLeft) })
      ) : (
        <>
          {t('settings.mcp.agents.dialog.expired')}
          <Button size="sm" pending={isPreparing} onClick={refresh}>
            {t('settings.mcp.agents.dialog.renew')}
          </Button>
        </>
      )}
    </p>
  );
}
