import { useTranslation } from 'react-i18next';
import { ControlGroup, SettingsEmptyNote } from '../settings/rows.tsx';
import styles from './agents.module.css';
import type { SettingsMcpAccessRecord, SettingsMcpConnection, SettingsMcpKey } from './queries.ts';
import { activityLabel, formatDateTime } from './texts.ts';

interface AccessHistoryProps {
  /** Null when they can't be read. */
  records: readonly SettingsMcpAccessRecord[] | null;
  keys: readonly SettingsMcpKey[];
  connections?: readonly SettingsMcpConnection[];
}

/** What keys and agents have read, also those that were ended. */
export function AccessHistory({ records, keys, connections = [] }: AccessHistoryProps) {
  const { t } = useTranslation();
  const names = new Map([
    ...keys.map(({ keyId, name }) => [keyId, name] as const),
    ...connections.map(({ connectionId, name }) => [connectionId, name] as const),
  ]);
  return (
    <ControlGroup title={t('settings.mcp.historyTitle')}>
      {records ? (
        <table className={styles.history}>
          <thead>
            <tr>
              <th scope="col">{t('settings.mcp.column.agent')}</th>
              <th scope="col">{t('settings.mcp.column.activity')}</th>
              <th scope="col" className={styles.count}>
                {t('settings.mcp.column.items')}
              </th>
              <th scope="col">{t('settings.mcp.column.time')}</th>
            </tr>
          </thead>
          <tbody>
            {records.map(({ keyId, operation, itemCount, createdAt }, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: a use has no name of its own, and the list is always replaced as a whole
              <tr key={index}>
                <td>{names.get(keyId) ?? t('settings.mcp.historyRemovedAgent')}</td>
                <td>{activityLabel(operation)}</td>
                <td className={styles.count}>{itemCount}</td>
                <td>{formatDateTime(createdAt)}</td>
              </tr>
            ))}
          </tbody>
        </table>
      ) : (
        <SettingsEmptyNote text={t('settings.mcp.historyUnavailable')} />
      )}
    </ControlGroup>
  );
}
