import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ControlGroup, GroupStack, ListRow, SettingsEmptyNote } from '../settings/rows.tsx';
import { SectionSkeleton } from '../settings/section-skeleton.tsx';
import { SKELETON } from '../settings/sections.ts';
import { Button } from '../ui/controls/button.tsx';
import { AccessHistory } from './access-history.tsx';
import { McpAgentList, McpConnectionList } from './agent-lists.tsx';
import styles from './agents.module.css';
import { CreateKeyDialog } from './create-key-dialog.tsx';
import { KeyCreatedDialog } from './key-created-dialog.tsx';
import { McpIntro } from './mcp-intro.tsx';
import type { SettingsMcpKey } from './queries.ts';
import { keyUsageLine } from './texts.ts';
import type { McpControls, McpData, McpKeyGrant } from './use-settings-mcp-keys.ts';

interface McpSectionProps {
  mcp: McpData | undefined;
  controls: McpControls;
}

/** Who else may read the user's memory. Its first sentence is the title of the settings. */
export function McpSection({ mcp, controls }: McpSectionProps) {
  const { creating, onCreateKey, onCopyText } = controls;
  const [isNaming, setNaming] = useState(false);
  /** The one place where the complete key is. */
  const [grant, setGrant] = useState<McpKeyGrant | null>(null);
  const startNaming = onCreateKey && (() => setNaming(true));
  return (
    <>
      {mcp?.agents ? (
        <AgentLayout mcp={mcp} controls={controls} onCreateKey={startNaming} />
      ) : (
        <KeyLayout mcp={mcp} controls={controls} onCreateKey={startNaming} />
      )}
      {onCreateKey && (
        <CreateKeyDialog
          open={isNaming}
          creating={creating}
          onCreate={onCreateKey}
          onCreated={(created) => {
            setNaming(false);
            setGrant(created);
          }}
          onClose={() => setNaming(false)}
        />
      )}
      <KeyCreatedDialog grant={grant} onCopyText={onCopyText} onClose={() => setGrant(null)} />
    </>
  );
}

interface LayoutProps<Data> {
  mcp: Data;
  controls: McpControls;
  onCreateKey: (() => void) | undefined;
}

/** Where there are agents to connect, keys stand among the connections. */
function AgentLayout({ mcp, controls, onCreateKey }: LayoutProps<McpData>) {
  const { t } = useTranslation();
  const { keys, records, agents = [], connections = [], pastConnections = [] } = mcp;
  return (
    <>
      <p className={styles.subtitle}>{t('settings.mcp.agents.subtitle')}</p>
      <GroupStack>
        {connections.length > 0 && <McpConnectionList connections={connections} agents={agents} controls={controls} />}
        <McpAgentList agents={agents} controls={controls} onCreateKey={onCreateKey} />
        {records?.length !== 0 && <AccessHistory records={records} keys={keys} connections={[...pastConnections, ...connections]} />}
      </GroupStack>
    </>
  );
}

function KeyLayout({ mcp, controls, onCreateKey }: LayoutProps<McpData | undefined>) {
  const { t } = useTranslation();
  if (!mcp && controls.loading) return <SectionSkeleton {...SKELETON.mcp} />;
  const active = mcp?.keys.filter(({ status }) => status === 'active');
  const create = onCreateKey && (
    <Button variant="primary" disabled={controls.creating} onClick={onCreateKey}>
      {t('settings.mcp.createKey')}
    </Button>
  );
  if (mcp && active?.length === 0) return <McpIntro action={create} />;
  return (
    <>
      <div className={styles.head}>
        <p className={styles.subtitle}>{t('settings.mcp.subtitle')}</p>
        {create}
      </div>
      {mcp && active ? (
        <GroupStack>
          <KeyList keys={active} controls={controls} />
          {mcp.records?.length !== 0 && <AccessHistory records={mcp.records} keys={mcp.keys} />}
        </GroupStack>
      ) : (
        <SettingsEmptyNote text={t('settings.mcp.unavailable')} />
      )}
    </>
  );
}

function KeyList({ keys, controls }: { keys: readonly SettingsMcpKey[]; controls: McpControls }) {
  const { t } = useTranslation();
  const { busyKeyId, onRevokeKey } = controls;
  return (
    <ControlGroup title={t('settings.mcp.keysTitle')}>
      {keys.map((key) => (
        <ListRow
          key={key.keyId}
          title={key.name}
          subtitle={`${t(`settings.mcp.status.${key.status}`)} · ${keyUsageLine(key)}`}
          subtitleLines={2}
          tone="neutral"
          action={
            onRevokeKey &&
            key.status === 'active' && (
              <Button
                size="compact"
                tone="danger"
                aria-label={`${t('settings.mcp.revoke')} — ${key.name}`}
                disabled={busyKeyId !== null}
                pending={busyKeyId === key.keyId}
                onClick={() => onRevokeKey(key)}
              >
                {t('settings.mcp.revoke')}
              </Button>
            )
          }
        />
      ))}
    </ControlGroup>
  );
}
